#include "foundation/utility/replaced_files.h"

#include <algorithm>
#include <cerrno>
#include <deque>
#include <filesystem>
#include <sstream>
#include <utility>
#include <vector>

#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/text/text_fields.h"
#include "platform/file_marks.h"
#include "platform/file_names.h"
#include "platform/processes.h"
#include "platform/record_files.h"

namespace quandel {

OutputFacts RUNNINGOUTPUT;
FilesOfRun FILESOFRUN;

namespace {

namespace fs = std::filesystem;

bool isThere(const std::string& path) {
  std::error_code ignored;
  return fs::exists(fs::symlink_status(path, ignored));
}

OutputFacts named(OutputFacts output, const std::string& path) {
  if (!output.isKnown()) output.name = nameOfOutput(path);
  return output;
}

// Each number in the names of the folders becomes a 0.
std::string withoutFolderNumbers(const std::string& path) {
  const std::size_t name = path.find_last_of('/') + 1;
  std::string text;
  for (std::size_t at = 0; at < path.size(); ++at) {
    const bool isDigit = at < name && path[at] >= '0' && path[at] <= '9';
    if (!isDigit) text += path[at];
    if (isDigit && !text.ends_with('0')) text += '0';
  }
  return text;
}

void giveMark(const std::string& path, const OutputFacts& facts, const std::string& name) {
  const std::string size = facts.bytes == 0 ? "" : std::to_string(facts.bytes) + '\n',
                    mark = facts.command + '\n' + facts.source + '\n' + facts.name + '\n' + size;
  if (facts == OutputFacts{} || markFile(path, mark, name) != 0) unmarkFile(path);
}

void noteWritten(const std::string& path, const OutputFacts& output) {
  noteUsed(path);
  const bool isAgain = !FILESOFRUN.written.insert(path).second;
  // What is written for another file is told with that one.
  if (isAgain && isUnattended() && named(output, path).name == nameOfOutput(path))
    FILESOFRUN.writtenOver.insert(path);
}

// --- backups --------------------------------------------------------------------------------

// A file whose name a new one takes.
struct ReplacedFile {
  FormerFile former;
  std::string backup = {};
  bool isNewBackup = false, isMoved = false, isTold = false;
};

// Gives it its second name; it has both until the new file takes the first.
bool keep(ReplacedFile& file, int number) {
  const std::string& path = file.former.path;
  file.backup = path + endingOfBackup(number);
  file.isNewBackup = !isThere(file.backup);
  if (linkFile(path, file.backup) != 0) return false;
  file.isMoved = !isThere(path);
  markOutput(file.backup, file.former.facts);
  return true;
}

void takeBack(const ReplacedFile& file) {
  const auto& [path, facts, bytes] = file.former;
  if (file.isMoved) {
    (void)renameFile(file.backup, path);
  } else if (file.isNewBackup) {
    (void)removeFile(file.backup);
  }
  markOutput(path, facts);
}

// Chooses backups for files that are replaced together. The path of one that can't be kept: then
// all are as before; empty when all are.
std::string keepAll(std::vector<ReplacedFile>& files, const OutputFacts& output) {
  std::vector<FormerFile> formers;
  for (const ReplacedFile& file : files) formers.push_back(file.former);
  const int number = numberOfBackups(formers);
  for (std::size_t at = 0; at < files.size(); ++at) {
    files[at].isTold = isNewsOfBackup(formers[at], number, named(output, formers[at].path));
    if (keep(files[at], number)) continue;
    for (std::size_t done = 0; done < at; ++done) takeBack(files[done]);
    return formers[at].path;
  }
  return {};
}

// --- telling --------------------------------------------------------------------------------

std::string listOf(const std::vector<std::string>& names) {
  constexpr std::size_t longest = 1500;  // a message has no room for more
  std::string list;
  for (std::size_t at = 0; at < names.size(); ++at) {
    if (at > 0 && list.size() + names[at].size() > longest)
      return list + " AND " + std::to_string(names.size() - at) + " MORE";
    list += (at == 0 ? "" : ", ") + names[at];
  }
  return list;
}

void tellKept(std::span<const ReplacedFile> files, const OutputFacts& output) {
  if (!MSGCOM.initialised) return;
  std::vector<std::string> paths, backups;
  for (const ReplacedFile& file : files) {
    if (!file.isTold) continue;
    paths.push_back(file.former.path);
    backups.push_back(file.backup);
  }
  if (paths.size() > 1)
    say(asNews, {"WARNING: {} FILES ARE REPLACED. THOSE THAT HAD THEIR NAMES ARE KEPT AS:", "{}"},
        paths.size(), listOf(backups));
  if (paths.size() == 1)
    say(asNews,
        {isThere(paths[0]) ? "WARNING: {} IS REPLACED. THE FILE THAT HAD THIS NAME IS KEPT AS:"
                           : "WARNING: {} IS KEPT AS:",  // nothing takes its place yet
         "{}"},
        paths[0], backups[0]);

  // Parts of a model and the like, which another output has, too. Once that is so, it is no news.
  const bool isAgain = std::ranges::any_of(files, [&](const ReplacedFile& file) {
    return areOfOneKind(file.former.facts, named(output, file.former.path));
  });
  for (const ReplacedFile& file : files) {
    const std::string &other = file.former.facts.name, own = named(output, file.former.path).name;
    if (other.empty() || other == own || (isAgain && paths.empty())) continue;
    return say(asNews, "WARNING: WHO READS OR USES {} GETS FILES OF {} NOW.", other, own);
  }
}

}  // namespace

// --- marks ----------------------------------------------------------------------------------

std::string nameOfOutput(const std::string& path) { return fs::path(path).stem().string(); }

bool areOfOneKind(const OutputFacts& one, const OutputFacts& other) {
  return one.isKnown() && one.command == other.command && one.name == other.name &&
         withoutFolderNumbers(one.source) == withoutFolderNumbers(other.source);
}

OutputFacts factsOfOutput(const std::string& path) {
  OutputFacts facts;
  std::istringstream mark(markOfFile(path));
  for (std::string* line : {&facts.command, &facts.source, &facts.name}) std::getline(mark, *line);
  mark >> facts.bytes;  // 0 when it is not there
  return facts;
}

void markOutput(const std::string& path, const OutputFacts& facts) { giveMark(path, facts, path); }

bool isKeptFromWriting(const std::string& path) {
  std::error_code unknown;
  const fs::file_status status = fs::status(path, unknown);
  constexpr auto anybody =
      fs::perms::owner_write | fs::perms::group_write | fs::perms::others_write;
  return fs::is_regular_file(status) &&
         ((status.permissions() & anybody) == fs::perms::none || !mayAccess(path, Access::Write));
}

// --- backups --------------------------------------------------------------------------------

FormerFile formerFile(const std::string& path) {
  std::error_code unknown;
  const std::uintmax_t bytes = fs::file_size(path, unknown);
  const OutputFacts facts = factsOfOutput(path);
  return {path, facts, facts.bytes != 0 ? facts.bytes : unknown ? 0 : bytes};
}

std::string endingOfBackup(int number) {
  return number == 1 ? ".bak" : ".bak" + std::to_string(number);
}

bool mayBecomeBackup(const FormerFile& file, int number) {
  const std::string backup = file.path + endingOfBackup(number);
  std::error_code unknown;
  if (!isThere(backup)) return true;
  if (!fs::is_regular_file(fs::symlink_status(backup, unknown)) || isKeptFromWriting(backup))
    return false;
  constexpr int firstReplaced = 2;  // where nobody knows whose they are
  if (hasNoMarks(backup)) return number >= firstReplaced;
  constexpr int fraction = 50;  // outputs differ by their date, for instance
  const FormerFile there = formerFile(backup);
  // An older one may have been put aside for some nights.
  const bool isNewer =
      fs::last_write_time(file.path, unknown) >= fs::last_write_time(backup, unknown);
  return isNewer && areOfOneKind(there.facts, file.facts) &&
         file.bytes >= there.bytes - there.bytes / fraction;
}

int numberOfBackups(std::span<const FormerFile> files) {
  int number = 1;
  while (!std::ranges::all_of(
      files, [&](const FormerFile& file) { return mayBecomeBackup(file, number); }))
    ++number;
  return number;
}

bool isNewsOfBackup(const FormerFile& file, int number, const OutputFacts& next) {
  return !isThere(file.path + endingOfBackup(number)) &&
         (number > 1 || !areOfOneKind(file.facts, next));
}

// --- new files ------------------------------------------------------------------------------

std::string giveNames(std::span<const FinishedFile> files, const OutputFacts& output) {
  // Waits for its turn with so many files at most: a program can have some 1000 files open.
  constexpr std::size_t mostHeld = 200;
  std::deque<HeldFile> held;
  std::vector<ReplacedFile> replaced;
  std::vector<bool> wasThere;
  for (const auto& [written, path] : files) {
    if (isKeptFromWriting(path)) return path;
    if (held.size() < mostHeld && (held.empty() || !held.back().hasWaitedInVain()))
      held.emplace_back(path);
    if (!written.empty()) {
      // Of two runs at the same time the one that began to write later may be the first to get
      // here.
      std::error_code ignored;
      fs::last_write_time(written, fs::file_time_type::clock::now(), ignored);
      giveMark(written, named(output, path), path);
    }
    wasThere.push_back(isThere(path));
    FormerFile former = formerFile(path);
    if (former.bytes > 0) replaced.push_back({std::move(former)});
  }
  std::string failed = keepAll(replaced, output);
  if (!failed.empty()) return failed;
  for (std::size_t at = 0; at < files.size(); ++at) {
    const auto& [written, path] = files[at];
    const int failure = written.empty() ? removeFile(path)
                        : wasThere[at]  ? renameFile(written, path)
                                        : nameNewFile(written, path);
    // Another program was faster: what it has written there is kept like any other file.
    const bool isDone = failure == EEXIST ? giveNames(files.subspan(at, 1), output).empty()
                                          : failure == 0 || (written.empty() && failure == ENOENT);
    if (!isDone && failed.empty()) failed = path;
    if (!isDone || written.empty()) continue;
    noteWritten(path, output);
    ++FILESOFRUN.namesGiven;
  }
  tellKept(replaced, output);
  return failed;
}

bool putAside(const std::string& path, const OutputFacts& output) {
  const FinishedFile former{{}, path};
  return !isThere(path) || giveNames({&former, 1}, output).empty();
}

void noteOutput(const std::string& path, const OutputFacts& output) {
  markOutput(path, named(output, path));
  noteWritten(path, output);
}

// --- what this run has read and written -----------------------------------------------------

void noteUsed(const std::string& path) { FILESOFRUN.used.insert(lowerCase(path)); }

bool wasUsed(std::string_view name) {
  return FILESOFRUN.used.contains(lowerCase(whereWritten(name)));
}

void tellWrittenOver() {
  if (FILESOFRUN.writtenOver.empty()) return;
  std::string names;
  for (const std::string& path : FILESOFRUN.writtenOver)
    names += (names.empty() ? "" : ", ") + path;
  say(asNews, "WARNING: WRITTEN SEVERAL TIMES, THE LAST ONE COUNTS: {}", names);
  FILESOFRUN.writtenOver.clear();
}

}  // namespace quandel
