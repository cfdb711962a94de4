/*
 * Starts other programs and answers questions about the environment, this process and the machine.
 * Both run functions end in start(), which spawns the program and, if asked, gets its exit code
 * from waitFor(). Process marks rest on /proc: the start time read by startOf() and the mark of
 * the computer's start tell a process from a later one with the same number. Texts about the user
 * and the machine pass through tidy(). Failures come back as values, such as -1, 0 or an empty
 * text.
 */
#include "platform/processes.h"

#include <array>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <sstream>
#include <system_error>

#include <fcntl.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <net/if_arp.h>
#include <netpacket/packet.h>
#include <pwd.h>
#include <signal.h>
#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/file_names.h"

namespace quandel {

namespace {

int waitFor(pid_t process) {
  int status = 0;
  // A signal handler may cut the waiting short; that is no failure, so it is tried again.
  while (waitpid(process, &status, 0) < 0) {
    if (errno != EINTR) return -1;
  }
  // As in the shell, SIGPIPE with its number 13 gives 141.
  return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

// `words` is a copy because argv needs writable texts that live until the spawn. The PATH is not
// searched, and words[0] is only the name that the program sees as its own.
int start(const std::string& path, std::vector<std::string> words, bool wait) {
  std::vector<char*> argv;
  for (std::string& word : words) {
    if (word.find('\0') != word.npos) return -1;  // the system would run something else
    argv.push_back(word.data());
  }
  argv.push_back(nullptr);

  posix_spawnattr_t attributes;
  posix_spawn_file_actions_t actions;
  posix_spawnattr_init(&attributes);
  posix_spawn_file_actions_init(&actions);
  // The signals that this program ignores are none of the other one's business.
  sigset_t usual;
  // Handlers fall back to the default by themselves when a program is started, but ignored signals
  // stay ignored; hence this list.
  sigemptyset(&usual);
  sigaddset(&usual, SIGPIPE);
  sigaddset(&usual, SIGXFSZ);
  sigaddset(&usual, SIGHUP);
  posix_spawnattr_setsigdefault(&attributes, &usual);
  short flags = POSIX_SPAWN_SETSIGDEF;
  // Ctrl-C reaches the terminal's foreground group, which the new group is not. A program outside
  // that group would be stopped when it reads the terminal, so it gets /dev/null.
  if (!wait) {
    flags |= POSIX_SPAWN_SETPGROUP;  // a group of its own
    posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
  }
  posix_spawnattr_setflags(&attributes, flags);

  pid_t process = -1;
  const int failed =
      posix_spawn(&process, path.c_str(), &actions, &attributes, argv.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  posix_spawnattr_destroy(&attributes);
  if (failed) return -1;
  return wait ? waitFor(process) : 0;
}

// For texts that end up in short fields of files: one line, no blanks at the ends.
std::string tidy(std::string text) {
  for (char& c : text) {
    // Without the cast the bytes of UTF-8 letters could be negative and would be taken for control
    // characters.
    if (static_cast<unsigned char>(c) < ' ' || c == 127) c = ' ';
  }
  const std::size_t first = text.find_first_not_of(' ');
  // For a text of blanks alone, substr would throw at position npos.
  if (first == text.npos) return {};
  return text.substr(first, text.find_last_not_of(' ') - first + 1);
}

std::string withLastSlash(std::string folder) {
  // An empty folder stays empty: with a slash, "unknown" would become the root.
  if (!folder.empty() && folder.back() != '/') folder += '/';
  return folder;
}

}  // namespace

int runExecutable(std::string_view path, const std::vector<std::string>& arguments, bool wait) {
  const std::string found = resolveFileName(path).path;
  std::vector<std::string> words = {found};
  words.insert(words.end(), arguments.begin(), arguments.end());
  return start(found, std::move(words), wait);
}

int runShellCommand(std::string_view command, bool wait) {
  // Behind "--" a command that begins with a dash is still a command and not an option of the
  // shell.
  return start("/bin/sh", {"sh", "-c", "--", std::string(command)}, wait);
}

std::optional<std::string> environmentValue(std::string_view name) {
  // getenv needs a zero at the end, which a string_view need not have. A variable that is set but
  // empty gives an empty text, not nullopt.
  const char* value = std::getenv(std::string(name).c_str());
  return value ? std::optional<std::string>(value) : std::nullopt;
}

std::string workingFolder() {
  std::error_code failed;
  return std::filesystem::current_path(failed).string();
}

bool changeWorkingFolder(std::string_view path) {
  const std::string found = resolveFileName(path).path;
  return chdir(found.c_str()) == 0;
}

bool mayAccess(std::string_view path, Access wanted) {
  // F_OK has no bits of its own, so Exists asks only for the name. access() judges by the real
  // user, not the effective one.
  int how = F_OK;
  if (wanted == Access::Read || wanted == Access::ReadWrite) how |= R_OK;
  if (wanted == Access::Write || wanted == Access::ReadWrite) how |= W_OK;
  return access(resolveFileName(path).path.c_str(), how) == 0;
}

std::string systemErrorText(int errorNumber) {
  return std::generic_category().message(errorNumber);
}

std::string executableFolder() {
  std::error_code failed;
  // On failure the path is empty, and so is the answer.
  const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", failed);
  return withLastSlash(program.parent_path().string());
}

std::string homeFolder() {
  const char* home = std::getenv("HOME");
  if (home && *home) return withLastSlash(home);
  const passwd* user = getpwuid(getuid());
  return user && user->pw_dir ? withLastSlash(user->pw_dir) : std::string();
}

int processNumber() { return getpid(); }

namespace {

std::string contentsOf(const std::string& path) {
  // Files in /proc report a size of 0, so this reads up to the end. A file that can't be opened
  // gives an empty text.
  std::ifstream file(path);
  return {std::istreambuf_iterator<char>(file), {}};
}

// When it was started, in the system's own count; 0 when there is no such process, or it has ended
// and nobody has asked for its status.
long long startOf(long long process) {
  const std::string facts = contentsOf("/proc/" + std::to_string(process) + "/stat");
  // The program's name stands in brackets and may hold anything. Behind it the state comes first,
  // the start is the 20th fact.
  std::istringstream behindName(facts.substr(facts.rfind(')') + 1));
  // When the process is gone the text is empty: rfind gives npos, one more is 0, and the failed
  // extraction below leads to the answer 0.
  std::string state, fact;
  behindName >> state;
  // The state was the first fact, so 19 more readings leave the 20th in `fact`.
  for (int i = 1; i < 20; ++i) behindName >> fact;
  return behindName && state != "Z" && state != "X" ? std::atoll(fact.c_str()) : 0;
}

// Another one after each start of the computer.
long long computerMark() {
  const std::string boot = contentsOf("/proc/sys/kernel/random/boot_id");
  return static_cast<long long>(std::hash<std::string>()(boot));
}

}  // namespace

ProcessMark thisProcess() { return {getpid(), startOf(getpid()), computerMark()}; }

bool isRunningBeside(const ProcessMark& process) {
  // A start of 0 has to be refused, as startOf() also gives 0 for a missing process and the two
  // would match.
  return process.number > 0 && process.number != getpid() && process.start != 0 &&
         process.computer == computerMark() && startOf(process.number) == process.start;
}

double secondsSinceStart() {
  const long long ticks = startOf(getpid()), ticksOfSecond = sysconf(_SC_CLK_TCK);
  timespec sinceBoot = {};
  if (ticks == 0 || clock_gettime(CLOCK_BOOTTIME, &sinceBoot) != 0) return 0;
  constexpr double nanosecond = 1e-9;
  // The start is counted in whole ticks since boot, so one more is taken off to stay below the
  // true time. With 100 ticks a second and a start at tick 5000, 60 s after boot gives 60 - 50.01
  // = 9.99.
  return sinceBoot.tv_sec + sinceBoot.tv_nsec * nanosecond -
         static_cast<double>(ticks + 1) / static_cast<double>(ticksOfSecond);
}

std::string userName() {
  const passwd* user = getpwuid(getuid());
  if (user && user->pw_name && *user->pw_name) return tidy(user->pw_name);
  return tidy(environmentValue("USER").value_or(""));
}

std::string computerName() {
  // Zeroed, so that a failing uname() leaves an empty text.
  utsname facts{};
  uname(&facts);
  const std::string full = facts.nodename;
  return tidy(full.substr(0, full.find('.')));  // without the domain
}

std::string processorType() {
  utsname facts{};
  uname(&facts);
  return tidy(facts.machine);
}

std::string systemVersion() {
  utsname facts{};
  uname(&facts);
  const std::string release = facts.release;  // such as 6.1.0-18-amd64
  const std::size_t minor = release.find('.');
  // The search goes on behind the first dot: "6.1.0-18-amd64" is cut at the second dot and gives
  // "6.1". Without any dot the whole release stays.
  const std::size_t end = minor == release.npos ? minor : release.find_first_of(".-", minor + 1);
  return tidy(std::string(facts.sysname) + ' ' + release.substr(0, end));
}

std::optional<unsigned long long> networkAddress() {
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return std::nullopt;
  std::optional<unsigned long long> found;
  for (const ifaddrs* one = all; one; one = one->ifa_next) {
    if (!one->ifa_addr || one->ifa_addr->sa_family != AF_PACKET) continue;
    const auto* link = reinterpret_cast<const sockaddr_ll*>(one->ifa_addr);
    // Loopback and many tunnels have another type or length of address.
    if (link->sll_hatype != ARPHRD_ETHER || link->sll_halen != 6) continue;
    unsigned long long address = 0;
    // The first byte is shifted the furthest: 02 00 00 00 00 01 becomes 0x020000000001.
    for (int i = 0; i < 6; ++i) address = address << 8 | link->sll_addr[i];
    if (address == 0) continue;
    // A bridge or tunnel made by software counts only when there is no device.
    std::error_code failed;
    const bool device =
        std::filesystem::exists(std::string("/sys/class/net/") + one->ifa_name + "/device", failed);
    // The first address found is kept as a reserve; the first with a device replaces it and ends
    // the search.
    if (device || !found) found = address;
    if (device) break;
  }
  freeifaddrs(all);
  return found;
}

}  // namespace quandel
