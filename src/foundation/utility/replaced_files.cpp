#include "foundation/utility/replaced_files.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <sstream>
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

// --- marks ----------------------------------------------------------------------------------

constexpr std::string_view named = "NAMED";

std::string textOf(const std::set<std::uint32_t>& losses) {
  std::string text;
  for (const std::uint32_t kind : losses) text += std::to_string(kind) + ' ';
  return text;
}

// Commands that brought and lost the same stand together, those with losses first. Where there is
// no room for all, some tell enough: what they lost counts until they are given again.
std::string textOf(const Intakes& intakes) {
  constexpr std::size_t longest = 1500;
  std::map<std::pair<std::set<std::uint32_t>, int>, std::string, std::greater<>> alike;
  for (const auto& [command, intake] : intakes) alike[{intake.losses, intake.loadFiles}] += command;
  std::string text;
  for (const auto& [intake, commands] : alike) {
    const auto& [losses, loadFiles] = intake;
    const std::string begin =
        std::to_string(loadFiles) + ' ' + std::to_string(losses.size()) + ' ' + textOf(losses);
    const std::size_t used = std::min(text.size() + begin.size(), longest),
                      room = (longest - used) / lengthOfDigest;
    if (room == 0) break;
    text += begin + commands.substr(0, room * lengthOfDigest) + ' ';
  }
  return text;
}

std::string markFor(const OutputFacts& facts) {
  const auto endOf = [](const std::string& path) {
    constexpr std::size_t longest = 200;  // the end of a path tells most
    return path.substr(std::max(path.size(), longest) - longest);
  };
  std::string mark;
  for (const std::string& line :
       {facts.command, endOf(facts.source), std::string(facts.hasResults ? "RESULTS" : ""),
        facts.model, facts.cases, facts.goesWith, std::string(facts.isNamed ? named : ""),
        facts.steps, std::to_string(facts.loadFiles), std::to_string(facts.together),
        textOf(facts.losses), textOf(facts.intakes)})
    mark += line + '\n';
  return mark;
}

std::string takeLine(std::string_view& text) {
  const std::size_t end = std::min(text.find('\n'), text.size());
  const std::string line(text.substr(0, end));
  text.remove_prefix(std::min(end + 1, text.size()));
  return line;
}

// Marks of earlier versions end before the last lines.
OutputFacts factsIn(std::string_view mark) {
  OutputFacts facts;
  const bool isUnmarked = mark.empty();
  facts.command = takeLine(mark);
  facts.isKnown = !isUnmarked && facts.command != byHand;
  facts.source = takeLine(mark);
  facts.hasResults = takeLine(mark) == "RESULTS";
  facts.model = takeLine(mark);
  facts.cases = takeLine(mark);
  facts.goesWith = takeLine(mark);
  facts.isNamed = takeLine(mark).starts_with(named);
  facts.steps = takeLine(mark);
  facts.loadFiles = std::atoi(takeLine(mark).c_str());
  facts.together = std::atoi(takeLine(mark).c_str());
  std::istringstream losses(takeLine(mark));
  for (std::uint32_t kind = 0; losses >> kind;) facts.losses.insert(kind);
  std::istringstream intakes(takeLine(mark));
  for (int loadFiles = 0, count = 0; intakes >> loadFiles >> count;) {
    Intake intake{loadFiles};
    for (std::uint32_t kind = 0; count > 0 && intakes >> kind; --count) intake.losses.insert(kind);
    std::string commands;
    intakes >> commands;
    for (std::size_t at = 0; at < commands.size(); at += lengthOfDigest)
      facts.intakes[commands.substr(at, lengthOfDigest)] = intake;
  }
  return facts;
}

// Where an attribute has little room, the list of cases is only known to be the same one again.
void giveMark(const std::string& path, OutputFacts facts, const std::string& name) {
  if (markFile(path, markFor(facts), name) == 0) return;
  facts.cases = digestOfCases(facts.cases);
  if (markFile(path, markFor(facts), name) != 0) unmarkFile(path);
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

// --- files that others are written for ------------------------------------------------------

constexpr char betweenNames = '\t';

// Whether all names of the list `some` are in the list `all`.
bool hasNamesOf(const std::string& all, const std::string& some) {
  const std::string list = betweenNames + all + betweenNames;
  std::istringstream names(some);
  for (std::string name; std::getline(names, name, betweenNames);)
    if (list.find(betweenNames + name + betweenNames) == list.npos) return false;
  return true;
}

std::string joinedNames(const std::string& names, const std::string& name) {
  return hasNamesOf(names, name) ? names : names + betweenNames + name;
}

// --- files of this run ----------------------------------------------------------------------

// A file of this run, as it is left now.
void noteLeft(const std::string& path, const OutputFacts& output) {
  std::error_code unknown;
  FILESOFRUN.outputs[path] = {fs::file_size(path, unknown), fs::last_write_time(path, unknown),
                              factsIn(markFor(output))};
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

// --- backups --------------------------------------------------------------------------------

bool isThere(const std::string& path) {
  std::error_code ignored;
  return fs::exists(fs::symlink_status(path, ignored));
}

bool isSameFile(const std::string& one, const std::string& other) {
  std::error_code ignored;
  return fs::equivalent(one, other, ignored);
}

// A folder with a new name for each night says nothing of the model: of one model so many outputs
// from other places are named and stay, then the last one replaces the one before.
constexpr int mostOfOneModel = 8;

// Whether a file that goes to its backup of this number may replace the one that is there.
bool mayReplaceBackup(const OutputFacts& there, const OutputFacts& former, int number) {
  const Succession succession = successionOf(there, former);
  return !there.isNamed && (succession == Succession::Whole ||
                            (succession == Succession::Elsewhere && number > mostOfOneModel));
}

// What a former file finds at the name of a backup.
enum class Place { Free, OlderOutput, SameContents, Taken };

Place placeAt(const std::string& backup, const std::string& former, const OutputFacts& there,
              int number, bool hasMarks) {
  std::error_code ignored;
  if (!isThere(backup)) return Place::Free;
  if (!fs::is_regular_file(fs::symlink_status(backup, ignored))) return Place::Taken;
  if (isSameFile(former, backup)) return Place::SameContents;
  constexpr int firstReplaced = 2;  // where nobody knows whose they are
  const bool isOlder = mayReplaceBackup(there, factsOfOutput(former), number) ||
                       (!hasMarks && number >= firstReplaced);
  if (isOlder && !isKeptFromWriting(backup) && !FILESOFRUN.kept.contains(backup))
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

Backups backupsFor(std::span<const std::string> formers, bool hasMarks) {
  for (int number = 1;; ++number) {
    Backups backups{endingOfBackup(number), {}};
    int replaced = 0, together = 0;
    for (const std::string& former : formers) {
      const std::string backup = former + backups.ending;
      const OutputFacts there = factsOfOutput(backup);
      backups.places.push_back(placeAt(backup, former, there, number, hasMarks));
      if (backups.places.back() == Place::Taken) break;
      replaced += backups.places.back() == Place::Free ? 0 : 1;
      together = std::max(together, there.together);
    }
    // Those of an output that had more files stay together.
    const bool isTaken = !backups.places.empty() && backups.places.back() == Place::Taken;
    if (!isTaken && replaced >= together) return backups;
  }
}

// The file that has the name of a new output.
struct FormerFile {
  enum Kind { None, OfThisRun, OlderOutput, SomebodyElses } kind = None;
  std::string path, backup = {};
  std::unique_ptr<HeldFile> held = {};  // nobody else replaces it meanwhile
  OutputFacts facts = {};               // when it is an output, as it was left
  bool isThere = false, isMoved = false, isNewBackup = false;
  bool isShared = false;      // an output that has this name for every model: the command tells it
  bool isNamed = false;       // the user is told where it is, and it stays there
  bool isTaken = false;       // it was written for another output, too
  std::string goesWith = {};  // what the new file is written for
};

FormerFile formerFile(const FinishedFile& file, const OutputFacts& output, bool isHeld) {
  const std::string& path = file.path;
  FormerFile former{.path = path, .goesWith = output.goesWith};
  if (isHeld) former.held = std::make_unique<HeldFile>(path);
  former.isThere = isThere(path);
  std::error_code none;
  if (const auto bytes = fs::file_size(path, none); none || bytes == 0) return former;
  former.facts = factsOfOutput(path);
  const OutputFacts *const own = outputOfRun(path), &older = own ? *own : former.facts;
  OutputFacts newer = factsIn(markFor(output));
  const bool isForOther =
      !older.goesWith.empty() && !newer.goesWith.empty() && older.goesWith != newer.goesWith;
  if (isForOther && !file.written.empty() && haveSameContents(file.written, path))
    former.goesWith = newer.goesWith = joinedNames(older.goesWith, newer.goesWith);
  bool isOlder = successionOf(older, newer) == Succession::Whole;
  // Where a command file writes the other output again, it has lost nothing at the end.
  if (!isOlder && isForOther && output.isUnattended) {
    newer.goesWith.clear();
    isOlder = former.isTaken = successionOf(older, newer) == Succession::Whole;
  }
  former.kind = !isOlder                 ? FormerFile::SomebodyElses
                : own && !former.isTaken ? FormerFile::OfThisRun
                                         : FormerFile::OlderOutput;
  former.isShared = !output.sharedNames.empty() && !sourceOfOutput(path).empty() &&
                    fs::path(path).filename().string().starts_with(output.sharedNames);
  return former;
}

// All backups of a file. Some numbers may be missing: files that go to their backups together get
// one that is free for all of them.
std::vector<std::string> backupsOf(const std::string& path) {
  constexpr int farEnough = 30;  // no backup behind so many missing ones
  std::vector<std::string> backups;
  for (int number = 1, last = 0; number <= last + farEnough; ++number) {
    const std::string backup = path + endingOfBackup(number);
    if (!isThere(backup)) continue;
    backups.push_back(backup);
    last = number;
  }
  return backups;
}

// Where several models come through one name night by night, each one is named once. The user
// knows then: later ones go to backups of their own, which are replaced.
bool wasNamedBefore(const std::string& path, const OutputFacts& former) {
  if (!former.isKnown) return false;
  int ofOneModel = 0;
  return std::ranges::any_of(backupsOf(path), [&](const std::string& backup) {
    const OutputFacts there = factsOfOutput(backup);
    const Succession succession = successionOf(there, former);
    if (!there.isNamed || succession == Succession::None) return false;
    return succession == Succession::Whole || ++ofOneModel == mostOfOneModel;
  });
}

// Gives the former file its second name; it has both until the new one takes the first. `together`:
// the files that get this ending.
bool keep(FormerFile& former, Place place, int together) {
  former.isNewBackup = place == Place::Free;
  const bool isSame = place == Place::SameContents;
  if (!isSame && linkFile(former.path, former.backup) != 0) return false;
  // One that is the user's own stays so, and so does one that he was told of.
  const OutputFacts there = isSame ? factsOfOutput(former.backup) : former.facts;
  OutputFacts facts = there.isKnown && !there.isNamed ? former.facts : there;
  former.isMoved = !isThere(former.path);
  facts.together = together;
  noteBackup(former.path, former.backup, facts, facts.isNamed || former.isNamed);
  if (isSame && there.isNamed) former.isNamed = false;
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

void tellBackup(const std::string& path, const std::string& backup) {
  const bool isReplaced = isThere(path);  // else it only goes to its backup
  say(asNews,
      {isReplaced ? "WARNING: {} IS REPLACED. THE FILE THAT HAD THIS NAME IS KEPT AS:"
                  : "WARNING: {} IS KEPT AS:",
       "{}"},
      path, backup);
}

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
    if (isOther || former.isTaken) FILESOFRUN.kept.insert(former.backup);
    if (former.isTaken) FILESOFRUN.taken.emplace_back(former.path, former.backup);
    const bool isFirst = former.backup == former.path + endingOfBackup(1);
    if (!former.isNamed && !former.isShared && former.isNewBackup && !isFirst)
      say(asNote, {"NOTE: {}.bak STAYS. THE LAST OUTPUT IS NOW:", "{}"}, former.path,
          former.backup);
    if (former.isNamed && former.isShared) shared = &former;
    // Without marks nobody knows what was replaced: it is told while there are new names for it.
    if (!former.isNamed || former.isShared || (!hasMarks && !former.isNewBackup)) continue;
    tellBackup(former.path, former.backup);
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
std::string keepAll(std::vector<FormerFile>& formers, bool hasMarks) {
  // Those of one folder get one ending. In a folder of another day there may be none to replace.
  std::map<fs::path, std::vector<FormerFile*>> folders;
  for (FormerFile& former : formers) {
    former.isNamed =
        former.kind == FormerFile::SomebodyElses && !wasNamedBefore(former.path, former.facts);
    const bool isNeeded = former.kind > FormerFile::OfThisRun ||
                          (former.kind == FormerFile::OfThisRun && backupsOf(former.path).empty());
    if (isNeeded) folders[fs::path(former.path).parent_path()].push_back(&former);
  }
  std::vector<const FormerFile*> done;
  for (const auto& [folder, kept] : folders) {
    std::vector<std::string> paths;
    for (const FormerFile* former : kept) paths.push_back(former->path);
    const Backups backups = backupsFor(paths, hasMarks);
    for (std::size_t at = 0; at < kept.size(); ++at) {
      kept[at]->backup = paths[at] + backups.ending;
      if (!keep(*kept[at], backups.places[at], static_cast<int>(kept.size()))) {
        for (const FormerFile* former : done) takeBack(*former);
        return kept[at]->path;
      }
      done.push_back(kept[at]);
    }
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

std::string shortDigest(const std::string& text) {
  constexpr int bitsOfLetter = 6;
  std::size_t number = std::hash<std::string>()(text);
  std::string digest;
  for (; digest.size() < lengthOfDigest; number >>= bitsOfLetter)
    digest += static_cast<char>('0' + number % (1 << bitsOfLetter));
  return digest;
}

Intake sumOf(const Intakes& intakes) {
  Intake sum;
  for (const auto& [command, intake] : intakes) {
    sum.loadFiles += intake.loadFiles;
    sum.losses.insert(intake.losses.begin(), intake.losses.end());
  }
  return sum;
}

Succession successionOf(const OutputFacts& older, const OutputFacts& newer) {
  // Files that are written before the model is known, such as a report of what is wrong with it,
  // tell none.
  const bool haveModels = !older.model.empty() && !newer.model.empty(),
             hasCases = !haveModels || hasCasesOf(newer.cases, older.cases),
             areComparable = !isDigestOfCases(older.cases) && !isDigestOfCases(newer.cases);
  const bool hasAll =
      older.isKnown && newer.isKnown && older.time <= newer.time &&
      older.command == newer.command && (newer.hasResults || !older.hasResults) &&
      newer.loadFiles >= older.loadFiles && std::ranges::includes(older.losses, newer.losses) &&
      (!haveModels || areOfOneModel(older.model, newer.model)) && (hasCases || !areComparable);
  if (!hasAll) return Succession::None;
  const bool isSame = hasCases && older.steps == newer.steps &&
                      isSameButForDates(older.source, newer.source) &&
                      (newer.goesWith.empty() || hasNamesOf(newer.goesWith, older.goesWith));
  return isSame ? Succession::Whole : Succession::Elsewhere;
}

bool isOlderOutput(const std::string& path, const OutputFacts& output) {
  return successionOf(factsOfOutput(path), factsIn(markFor(output))) == Succession::Whole;
}

OutputFacts factsOfOutput(const std::string& path) {
  OutputFacts facts = factsIn(markOfFile(path));
  std::error_code unknown;
  if (facts.isKnown) facts.time = fs::last_write_time(path, unknown);
  return facts;
}

bool isOlderBackup(const std::string& backup, const std::string& former) {
  return mayReplaceBackup(factsOfOutput(backup), factsOfOutput(former), 1);
}

void noteBackup(const std::string& former, const std::string& backup, OutputFacts facts,
                bool isNamed) {
  facts.isNamed = isNamed;
  if (facts.isKnown) {
    giveMark(backup, facts, backup);
  } else {
    unmarkFile(backup);
  }
  if (FILESOFRUN.movedAside.insert(former).second) FILESOFRUN.kept.insert(backup);
}

std::string backupEnding(std::span<const std::string> paths) {
  return backupsFor(paths, std::ranges::none_of(paths, hasNoMarks)).ending;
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
  std::vector<OutputFacts> facts;  // of the new ones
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
    formers.push_back(formerFile(file, output, isHeld));
    facts.push_back(output);
    facts.back().goesWith = formers.back().goesWith;
    // Without a mark it counts as somebody else's.
    if (!file.written.empty()) giveMark(file.written, facts.back(), file.path);
  }
  std::string failed = keepAll(formers, hasMarks);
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
    noteLeft(path, facts[k]);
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

void noteInput(const std::string& path) {
  noteUsed(path);
  const OutputFacts facts = factsIn(markOfContents(path));
  Intake& inputs = FILESOFRUN.inputs;
  inputs.loadFiles = std::max(inputs.loadFiles, facts.loadFiles);  // each part tells those of all
  inputs.losses.insert(facts.losses.begin(), facts.losses.end());
}

bool wasUsed(std::string_view name) {
  return FILESOFRUN.used.contains(lowerCase(whereWritten(name)));
}

void tellWrittenOver() {
  for (const auto& [path, backup] : std::exchange(FILESOFRUN.taken, {})) {
    const OutputFacts there = factsOfOutput(backup);
    if (hasNamesOf(factsOfOutput(path).goesWith, there.goesWith) || wasNamedBefore(path, there))
      continue;
    noteBackup(path, backup, there, true);
    tellBackup(path, backup);
  }
  if (FILESOFRUN.writtenOver.empty()) return;
  std::string names;
  for (const std::string& path : FILESOFRUN.writtenOver)
    names += (names.empty() ? "" : ", ") + path;
  say(asNews, "WARNING: WRITTEN SEVERAL TIMES, THE LAST ONE COUNTS: {}", names);
  FILESOFRUN.writtenOver.clear();
}

}  // namespace quandel
