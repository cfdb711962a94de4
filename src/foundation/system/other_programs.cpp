#include "foundation/system/other_programs.h"

#include <algorithm>
#include <filesystem>
#include <vector>

#include "foundation/system/named_entries.h"
#include "foundation/system/program_runner.h"
#include "foundation/text/text_fields.h"
#include "platform/file_names.h"
#include "platform/processes.h"

namespace quandel {

namespace {

// The path under which this file can be started, if it is there and may be read.
std::optional<std::string> programFile(std::string_view path) {
  const std::string found = resolveFileName(path).path;
  std::error_code failed;
  if (!FileAccess(found, "x") || !std::filesystem::is_regular_file(found, failed)) {
    return std::nullopt;
  }
  return found;
}

std::string versionItem(std::string_view key) {
  return GetVersionText("VERSION_0", key).value_or("");
}

// What the status list is told of this program; nothing when the suite's manager asks.
std::string statusListOptions() {
  const std::string program = versionItem("PROGRAM");
  if (program.empty() || equalIgnoringCase(program, "KAVEL MANAGER")) return {};
  std::string version = versionItem("VERSION");
  version.resize(std::min(version.find(' '), version.size()));
  if (version.starts_with('V')) version.erase(0, 1);
  const bool released = !version.empty() && version[0] != 'D' && version[0] != 'M';
  return "/program=" + program + (released ? "/version=" + version : "");
}

}  // namespace

std::optional<std::string> GetHomeDir() {
  if (auto home = GetIniString("General", "VESTHALL_HOME", "vesthall.ini")) return home;
  return GetIniString("Kavel", "KAVEL_HOME", "kavel.ini");
}

std::optional<std::string> GetBinDir() {
  const std::optional<std::string> home = GetHomeDir();
  return home ? std::optional<std::string>(*home + "/bin/") : std::nullopt;
}

std::optional<std::string> FindProgram(bool USEENV, std::string_view NAME) {
  if (USEENV) {
    const std::optional<std::string> path = environmentValue("KAVEL_" + std::string(NAME));
    if (path) {
      if (auto found = programFile(*path)) return found;
    }
  }
  const std::string file = lowerCase(NAME);
  for (const std::string& folder : {executableFolder(), GetBinDir().value_or("")}) {
    if (folder.empty()) continue;
    for (const char* extension : {".exe", ""}) {
      if (auto found = programFile(folder + file + extension)) return found;
    }
  }
  return std::nullopt;
}

int SpawnProgram(std::string_view FILE, std::string_view ARGS, bool NOWAIT) {
  if (FILE.empty()) return 0;
  std::vector<std::string> arguments;
  if (!ARGS.empty()) arguments.emplace_back(ARGS);
  return runExecutable(FILE, arguments, !NOWAIT);
}

int StartProgram(std::string_view, std::string_view FILE, std::string_view ARGS, int, bool NOWAIT) {
  return SpawnProgram(FILE, ARGS, NOWAIT);
}

void RunCommand(std::string_view COMMAND, bool NOWAIT) { runShellCommand(COMMAND, !NOWAIT); }

int RunCommandF(std::string_view COMMAND) { return runShellCommand(trimmed(COMMAND), true); }

int RunStatusList() {
  std::optional<std::string> program = FindProgram(false, "STATUS_MOTIF");
  if (!program) program = FindProgram(false, "status");
  if (!program) return 1;
  return StartProgram("Status List", *program, statusListOptions(), 0, true) < 0 ? 1 : 0;
}

std::optional<std::string> GetVersionText(std::string_view NAME, std::string_view KEY) {
  NamedRoutine entry;
  if (KEY.empty() || FindNamedEntry(NAME, entry) != 0) return std::nullopt;
  std::string item;
  GETVRS(NAME, KEY, item);
  return std::string(trimmed(item));
}

void CallRegistered(std::string_view NAME) {
  int status = CallByName(trimmed(NAME));
  CALSTA(2, status);
}

int ChangeDir(std::string_view PATH) { return !PATH.empty() && changeWorkingFolder(PATH); }

std::optional<std::string> GetCurDir() {
  std::string folder = workingFolder();
  return folder.empty() ? std::nullopt : std::optional<std::string>(std::move(folder));
}

int FileAccess(std::string_view PATH, std::string_view MODE) {
  if (PATH.empty()) return 0;
  const bool read = MODE.find_first_of("RrXx") != MODE.npos;
  const bool write = MODE.find_first_of("Ww") != MODE.npos;
  if (read && write) return mayAccess(PATH, Access::ReadWrite);
  if (read) return mayAccess(PATH, Access::Read);
  return mayAccess(PATH, write ? Access::Write : Access::Exists);
}

std::optional<std::string> PathDir(std::string_view PATH) {
  const std::size_t last = PATH.find_last_of("/\\");
  return last == PATH.npos ? std::nullopt : std::optional<std::string>(PATH.substr(0, last + 1));
}

void ErrnoText(int ERRNO, std::string& TEXT) { TEXT = systemErrorText(ERRNO); }

}  // namespace quandel
