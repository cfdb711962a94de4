#include "foundation/utility/replaced_files.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <filesystem>
#include <memory>
#include <unordered_map>

#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/case_list.h"
#include "foundation/utility/model_sketch.h"
#include "platform/byte_files.h"
#include "platform/file_marks.h"
#include "platform/file_names.h"
#include "platform/processes.h"
#include "platform/record_files.h"

namespace quandel {

OutputFacts RUNNINGOUTPUT;
FilesOfRun FILESOFRUN;

namespace {

namespace fs = std::filesystem;

// A file of this run, as it is left now.
void noteLeft(const std::string& path, const OutputFacts& output) {
  std::error_code unknown;
  FILESOFRUN.outputs[path] = {fs::file_size(path, unknown), fs::last_write_time(path, unknown),
                              output};
  noteUsed(path);
}

// What is known of an output of this run that is still as it was left; null for any other file.
const OutputFacts* outputOfRun(const std::string& path) {
  const auto output = FILESOFRUN.outputs.find(path);
  std::error_code unknown;
  const bool isLeft = output != FILESOFRUN.outputs.end() &&
                      output->second.bytes == fs::file_size(path, unknown) &&
                      output->second.time == fs::last_write_time(path, unknown);
  return isLeft ? &output->second.facts : nullptr;
}

// --- marks ----------------------------------------------------------------------------------

constexpr std::string_view named = "NAMED", unfinished = "UNFINISHED";

std::string markFor(const OutputFacts& facts) {
  const auto endOf = [](const std::string& path) {
    constexpr std::size_t longest = 200;  // the end of a path tells most
    return path.substr(std::max(path.size(), longest) - longest);
  };
  const std::string_view state = facts.isNamed ? named : facts.isUnfinished ? unfinished : "";
  return facts.command + '\n' + endOf(facts.source) + '\n' + (facts.hasResults ? "RESULTS" : "") +
         '\n' + facts.model + '\n' + facts.cases + '\n' + endOf(facts.goesWith) + '\n' +
         std::string(state);
}

std::string takeLine(std::string_view& text) {
  const std::size_t end = std::min(text.find('\n'), text.size());
  const std::string line(text.substr(0, end));
  text.remove_prefix(std::min(end + 1, text.size()));
  return line;
}

OutputFacts factsIn(std::string_view mark) {
  OutputFacts facts;
  facts.isKnown = !mark.empty();
  facts.command = takeLine(mark);
  facts.source = takeLine(mark);
  facts.hasResults = takeLine(mark) == "RESULTS";
  facts.model = takeLine(mark);
  facts.cases = takeLine(mark);
  facts.goesWith = takeLine(mark);
  const std::string state = takeLine(mark);
  facts.isNamed = state == named;
  facts.isUnfinished = state == unfinished;
  return facts;
}

// Where an attribute has little room, the list of cases is only known to be the same one again.
void giveMark(const std::string& path, OutputFacts facts, const std::string& name) {
  if (markFile(path, markFor(facts), name) == 0 || facts.cases.empty()) return;
  facts.cases = digestOfCases(facts.cases);
  (void)markFile(path, markFor(facts), name);
}

bool isDigit(char c) { return c >= '0' && c <= '9'; }

// Whether a text begins with a date of this form: Y, M and D are digits, "-" is any separator.
bool beginsWithDate(std::string_view text, std::string_view form) {
  int year = 0, month = 0, day = 0;
  if (text.size() < form.size() || (text.size() > form.size() && isDigit(text[form.size()])))
    return false;
  for (std::size_t at = 0; at < form.size(); ++at) {
    if (form[at] == '-' ? std::string_view("-_./").find(text[at]) == std::string_view::npos
                        : !isDigit(text[at]))
      return false;
    if (form[at] == '-') continue;
    int& number = form[at] == 'Y' ? year : form[at] == 'M' ? month : day;
    number = 10 * number + (text[at] - '0');
  }
  return year >= 1900 && year < 2100 && month >= 1 && month <= 12 && day >= 1 && day <= 31;
}

bool isSameButForDates(const std::string& one, const std::string& other) {
  return one == other || withoutDates(one) == withoutDates(other);
}

// Whether the newer one has all that the older one had. Marks of earlier versions tell less.
bool isOlderOutput(const OutputFacts& older, const OutputFacts& newer) {
  const bool hasModels = !older.model.empty() && !newer.model.empty(),
             areAlone = older.goesWith.empty() || newer.goesWith.empty();
  return older.command == newer.command && isSameButForDates(older.source, newer.source) &&
         (newer.hasResults || !older.hasResults) &&
         (!hasModels ||
          (areOfOneModel(older.model, newer.model) && hasCasesOf(newer.cases, older.cases))) &&
         (areAlone || isSameButForDates(older.goesWith, newer.goesWith)) &&
         (older.isUnfinished || !newer.isUnfinished);
}

// The same, wherever the two models were read from; lists that are too long to be compared say
// nothing.
bool hasAllOf(OutputFacts older, const OutputFacts& newer) {
  older.source = newer.source;
  if (isDigestOfCases(older.cases) || isDigestOfCases(newer.cases)) older.cases = newer.cases;
  return isOlderOutput(older, newer);
}

// --- backups --------------------------------------------------------------------------------

// Whether one that goes to a backup may replace what is there: never what the user was told of.
bool isOlderBackup(const OutputFacts& there, const OutputFacts& former) {
  return there.isKnown && former.isKnown && !there.isNamed && isOlderOutput(there, former);
}

bool isThere(const std::string& path) {
  std::error_code ignored;
  return fs::exists(fs::symlink_status(path, ignored));
}

bool isSameFile(const std::string& one, const std::string& other) {
  std::error_code ignored;
  return fs::equivalent(one, other, ignored);
}

// What a former file finds at the name of a backup.
// A folder with a new name for each night says nothing of the model: of one model so many outputs
// from other places are named and stay, then the last one replaces the one before.
constexpr int mostOfOneModel = 8;
enum class Place { Free, OlderOutput, SameContents, Taken };

Place placeAt(const std::string& backup, const std::string& former, int number, bool hasMarks,
              const OutputFacts& output) {
  std::error_code ignored;
  if (!isThere(backup)) return Place::Free;
  if (!fs::is_regular_file(fs::symlink_status(backup, ignored))) return Place::Taken;
  if (isSameFile(former, backup)) return Place::SameContents;
  const OutputFacts there = factsOfOutput(backup), facts = factsOfOutput(former);
  constexpr int lastWithoutMarks = 2;
  const bool isOlder =
      isOlderBackup(there, facts) ||
      (number > mostOfOneModel && there.isKnown && !there.isNamed && hasAllOf(there, facts)) ||
      (!hasMarks && number == lastWithoutMarks);
  if (isOlder && (there.isUnfinished || !output.isUnfinished) && !isKeptFromWriting(backup) &&
      !FILESOFRUN.kept.contains(backup))
    return Place::OlderOutput;
  const bool isEqual = fs::file_size(former, ignored) == fs::file_size(backup, ignored) &&
                       haveSameContents(former, backup);
  return isEqual ? Place::SameContents : Place::Taken;
}

// The ending that all former files can take, and what each finds there.
struct Backups {
  std::string ending;
  std::vector<Place> places;
};

Backups backupsFor(std::span<const std::string> formers, bool hasMarks, const OutputFacts& output) {
  for (int number = 1;; ++number) {
    Backups backups{endingOfBackup(number), {}};
    for (const std::string& former : formers) {
      backups.places.push_back(placeAt(former + backups.ending, former, number, hasMarks, output));
      if (backups.places.back() == Place::Taken) break;
    }
    if (backups.places.empty() || backups.places.back() != Place::Taken) return backups;
  }
}

// The file that has the name of a new output.
struct FormerFile {
  enum Kind { None, OfThisRun, OlderOutput, SomebodyElses } kind = None;
  std::string path, backup = {};
  std::unique_ptr<HeldFile> held = {};  // nobody else replaces it meanwhile
  OutputFacts facts = {};               // when it is an output, as it was left
  bool isThere = false, isMoved = false, isNewBackup = false;
  bool isShared = false;  // an output that has this name for every model: the command tells it
  bool isNamed = false;   // the user is told where it is, and it stays there
};

FormerFile formerFile(const std::string& path, const OutputFacts& output, bool isHeld) {
  FormerFile former{.path = path};
  if (isHeld) former.held = std::make_unique<HeldFile>(path);
  former.isThere = isThere(path);
  std::error_code none;
  if (const auto bytes = fs::file_size(path, none); none || bytes == 0) return former;
  former.facts = factsOfOutput(path);
  const OutputFacts* const own = outputOfRun(path);
  const bool isOlder = own ? isOlderOutput(*own, output) : isOlderOutput(path, output);
  former.kind = !isOlder ? FormerFile::SomebodyElses
                : own    ? FormerFile::OfThisRun
                         : FormerFile::OlderOutput;
  former.isShared = !output.sharedNames.empty() && !sourceOfOutput(path).empty() &&
                    fs::path(path).filename().string().starts_with(output.sharedNames);
  return former;
}

// Where several models come through one name night by night, each one is named once. The user
// knows then: later ones go to backups of their own, which are replaced.
bool wasNamedBefore(const std::string& path, const OutputFacts& former) {
  if (!former.isKnown) return false;
  for (int number = 1, ofOneModel = 0;; ++number) {
    const std::string backup = path + endingOfBackup(number);
    if (!isThere(backup)) return false;
    const OutputFacts there = factsOfOutput(backup);
    if (!there.isNamed || !hasAllOf(there, former)) continue;
    if (isOlderOutput(there, former) || ++ofOneModel == mostOfOneModel) return true;
  }
}

// Gives the former file its second name; it has both until the new one takes the first.
bool keep(FormerFile& former, Place place) {
  former.isNewBackup = place == Place::Free;
  OutputFacts facts = place == Place::SameContents ? factsOfOutput(former.backup) : former.facts;
  if (place != Place::SameContents && linkFile(former.path, former.backup) != 0) return false;
  former.isMoved = !isThere(former.path);
  facts.isNamed = facts.isNamed || former.isNamed;
  if (facts.isKnown) giveMark(former.backup, facts, former.backup);
  return true;
}

void takeBack(const FormerFile& former) {
  if (former.isMoved) {
    (void)renameFile(former.backup, former.path);
  } else if (former.isNewBackup) {
    (void)removeFile(former.backup);
  }
  if (former.facts.isKnown) giveMark(former.path, former.facts, former.path);
}

// --- telling --------------------------------------------------------------------------------

void tellKept(std::span<const FormerFile> formers, bool hasMarks, const OutputFacts& output) {
  if (!MSGCOM.initialised) return;
  const FormerFile* shared = nullptr;
  for (const FormerFile& former : formers) {
    const bool isOfRun = former.kind == FormerFile::OfThisRun,
               isOther = former.kind == FormerFile::SomebodyElses;
    if (isOfRun && output.isUnattended && !former.isShared)
      FILESOFRUN.writtenOver.insert(former.path);
    if (isOfRun && !output.isUnattended)
      say(asNote, "NOTE: {} REPLACES THE ONE THAT THIS RUN HAS WRITTEN BEFORE.", former.path);
    if (former.backup.empty() || isOfRun) continue;
    if (isOther) FILESOFRUN.kept.insert(former.backup);
    const bool isFirst = former.backup == former.path + endingOfBackup(1);
    if (!former.isNamed && !former.isShared && former.isNewBackup && !isFirst)
      say(asNote, {"NOTE: {}.bak STAYS. THE LAST OUTPUT IS NOW:", "{}"}, former.path,
          former.backup);
    if (former.isNamed && former.isShared) shared = &former;
    // Without marks nobody knows what was replaced: it is told while there are new names for it.
    if (!former.isNamed || former.isShared || (!hasMarks && !former.isNewBackup)) continue;
    const bool isReplaced = isThere(former.path);  // else it only goes to its backup
    say(asNews,
        {isReplaced ? "WARNING: {} IS REPLACED. THE FILE THAT HAD THIS NAME IS KEPT AS:"
                    : "WARNING: {} IS KEPT AS:",
         "{}"},
        former.path, former.backup);
  }
  if (shared == nullptr) return;
  // Where a command file makes them for many models, the first line says enough.
  say(std::exchange(FILESOFRUN.hasToldShared, true) ? asNote : asNews,
      "WARNING: THE {} FILES OF {} ARE REPLACED, AND KEPT AS {} FILES.", output.sharedNames,
      shared->facts.source, shared->backup.substr(shared->path.size()));
}

// Waits for its turn with so many files at most: a program can have some 1000 files open.
constexpr std::size_t mostHeld = 200;

// Chooses backups for former files and gives them their second names. The path of one that can't be
// kept: then all are as before; empty when all are.
std::string keepAll(std::vector<FormerFile>& formers, bool hasMarks, const OutputFacts& output) {
  std::vector<FormerFile*> kept;
  std::vector<std::string> paths;
  const auto hasBackup = [](const std::string& path) {
    return isThere(path + endingOfBackup(1)) || isThere(path + endingOfBackup(2));
  };
  for (FormerFile& former : formers) {
    former.isNamed =
        former.kind == FormerFile::SomebodyElses && !wasNamedBefore(former.path, former.facts);
    const bool isNeeded = former.kind > FormerFile::OfThisRun ||
                          (former.kind == FormerFile::OfThisRun && !hasBackup(former.path));
    if (!isNeeded) continue;
    kept.push_back(&former);
    paths.push_back(former.path);
  }
  const Backups backups = backupsFor(paths, hasMarks, output);
  for (std::size_t at = 0; at < kept.size(); ++at) {
    kept[at]->backup = paths[at] + backups.ending;
    if (keep(*kept[at], backups.places[at])) continue;
    for (std::size_t done = 0; done < at; ++done) takeBack(*kept[done]);
    return kept[at]->path;
  }
  return {};
}

}  // namespace

std::string withoutDates(std::string text) {
  constexpr std::array<std::string_view, 4> forms = {"YYYYMMDD", "YYYY-MM-DD", "DDMMYYYY",
                                                     "DD-MM-YYYY"};
  for (std::size_t at = 0; at < text.size(); ++at) {
    if (at > 0 && isDigit(text[at - 1])) continue;
    const auto* const form = std::ranges::find_if(forms, [&](std::string_view candidate) {
      return beginsWithDate(std::string_view(text).substr(at), candidate);
    });
    if (form != forms.end()) text.replace(at, form->size(), "DATE");
  }
  return text;
}

std::string endingOfBackup(int number) {
  return number == 1 ? ".bak" : ".bak" + std::to_string(number);
}

bool isOlderOutput(const std::string& path, const OutputFacts& output) {
  const OutputFacts older = factsOfOutput(path);
  return older.isKnown && isOlderOutput(older, factsIn(markFor(output)));
}

OutputFacts factsOfOutput(const std::string& path) { return factsIn(markOfFile(path)); }

bool isOlderBackup(const std::string& backup, const std::string& former) {
  return isOlderBackup(factsOfOutput(backup), factsOfOutput(former));
}

bool wasNamedBefore(const std::string& path) { return wasNamedBefore(path, factsOfOutput(path)); }

std::string backupEnding(std::span<const std::string> paths, const OutputFacts& output) {
  return backupsFor(paths, std::ranges::none_of(paths, hasNoMarks), output).ending;
}

bool isKeptFromWriting(const std::string& path) {
  std::error_code unknown;
  const fs::file_status status = fs::status(path, unknown);
  constexpr auto anybody =
      fs::perms::owner_write | fs::perms::group_write | fs::perms::others_write;
  return fs::is_regular_file(status) &&
         ((status.permissions() & anybody) == fs::perms::none || !mayAccess(path, Access::Write));
}

std::string giveNames(std::span<const FinishedFile> files, const OutputFacts& output) {
  if (files.empty()) return {};
  bool hasMarks = true;
  std::vector<FormerFile> formers;
  const auto mayHold = [&] {
    const bool isInVain =
        !formers.empty() && formers.back().held && formers.back().held->hasWaitedInVain();
    return formers.size() < mostHeld && !isInVain;
  };
  bool isHeld = true;
  for (const FinishedFile& file : files) {
    isHeld = isHeld && mayHold();
    if (isKeptFromWriting(file.path)) return file.path;
    const std::string& present = file.written.empty() ? file.path : file.written;
    hasMarks = hasMarks && !hasNoMarks(present);
    // Without a mark it counts as somebody else's.
    if (!file.written.empty()) giveMark(file.written, output, file.path);
    formers.push_back(formerFile(file.path, output, isHeld));
  }
  std::string failed = keepAll(formers, hasMarks, output);
  if (!failed.empty()) return failed;
  for (std::size_t k = 0; k < files.size(); ++k) {
    const auto& [written, path] = files[k];
    const int failure = written.empty()      ? removeFile(path)
                        : formers[k].isThere ? renameFile(written, path)
                                             : nameNewFile(written, path);
    // Another program was faster: what it has written there is kept like any other file.
    const bool isDone = failure == EEXIST ? giveNames(files.subspan(k, 1), output).empty()
                                          : failure == 0 || (written.empty() && failure == ENOENT);
    if (!isDone && failed.empty()) failed = path;
    if (!isDone || written.empty()) continue;
    noteLeft(path, output);
    ++FILESOFRUN.namesGiven;
  }
  tellKept(formers, hasMarks, output);
  return failed;
}

bool putAside(const std::string& path, const OutputFacts& output) {
  const FinishedFile former{{}, path};
  return !isThere(path) || giveNames({&former, 1}, output).empty();
}

void noteOutput(const std::string& path, const OutputFacts& output) {
  giveMark(path, output, path);
  noteLeft(path, output);
}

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
