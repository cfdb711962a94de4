/*
 * Handles what a file command asks and decides about names: the superelements to take, the record
 * form behind a kind number, the split of a typed name into prefix and own name, and the name
 * offered for a new file. The two functions that move text to the prefix change both strings
 * together, so that joining them still gives the same file. moveLeadToPrefix does so only when a
 * file with the longer prefix is found. WRDATE stands apart: it builds its lines from the program
 * banner and stores them as a record.
 */
#include "workspace/file_choices.h"

#include <algorithm>

#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "database/results/result_status.h"
#include "database/results/text_groups.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/dates_and_identification.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/replaced_files.h"
#include "kiftool/superelement_lists.h"
#include "platform/byte_files.h"
#include "platform/file_names.h"
#include "workspace/main_settings.h"
#include "workspace/program_banner.h"
#include "workspace/selected_files.h"

namespace quandel {

RememberedNames REMEMBEREDNAMES;

namespace {

// Indexed by the number of the file kind, so entry 0 belongs to no kind: entry 6, femFormatted, is
// T1 and entry 14, ansys, is file.
constexpr std::array<std::string_view, 15> firstNames = {"",        "R1", "R1", "R1", "RESULTS",
                                                         "RESULTS", "T1", "T1", "T1", "T1",
                                                         "T1",      "R1", "R1", "",   "file"};

}  // namespace

// All four commands start from the same names, and each then has a list of its own to change.
RememberedNames::RememberedNames() {
  for (NamesByKind* names : {&open, &read, &write, &merge})
    std::ranges::copy(firstNames, names->begin());
}

// Takes one answer at a time until ALL, END or a question that gives no answer, which keeps the
// keys chosen so far. ALL replaces them by the whole list: "3 ALL" on {4, 7, 9} gives all three.
void SELSUP(std::span<const int> LIST, std::vector<int>& SEL) {
  enum Answer { key = 0, all = 1, end = 2 };
  SEL.clear();
  for (int usual = all;;) {
    NumberOrWord answer;
    if (!askNumberOrWord(answer, {0, usual}, "SELECT SUPERELEMENTS (GIVE KEYS)", {"ALL", "END"}))
      return;
    if (answer.word == all) {
      SEL.assign(LIST.begin(), LIST.end());
      if (SEL.empty()) SEL.push_back(0);
      return;
    }
    if (answer.word == end) {
      if (!SEL.empty()) return;
      say(asError, "NO SUPERELEMENTS SELECTED");
      return;
    }

    // From the first key on, legal or not, an empty answer means END instead of ALL. Otherwise
    // Return behind "2" would select everything.
    usual = end;
    const int place = answer.number;
    // Without a hierarchy, key 1 is the only legal one and stands for reference 0. LIST has no
    // place to look up then, and the message gives 1 as the maximum, not 0.
    const bool isWholeFile = LIST.empty() && place == 1;
    if (!isWholeFile && (place < 1 || place > std::ssize(LIST))) {
      say(asError, "ILLEGAL VALUE, MIN = 1, MAX= $$$$", std::max<std::size_t>(LIST.size(), 1));
      NEWTRY(1);
      continue;
    }
    const int reference = isWholeFile ? 0 : LIST[place - 1];
    // A key given twice counts once, and the order of typing is kept: "2 2 3 END" on {4, 7, 9}
    // gives {7, 9}.
    if (std::ranges::find(SEL, reference) == SEL.end()) SEL.push_back(reference);
  }
}

void GETFXT(int KIND, std::string& EXT, std::string& FORM) {
  EXT = fileKind(KIND).extension;
  FORM = fileKind(KIND).form;
}

// The two foreign kinds answer UNFORMATTED here, while GETFXT gives their own form, such as
// IEEE-UNFORMATTED.
std::string_view resultsFileKind(int kind) {
  const bool isForeign = kind == ieeeUnformatted || kind == vaxUnformatted;
  return fileKind(isForeign ? kiuUnformatted : kind).form;
}

bool isInterfaceFile(int kind) {
  return kind == kifFormatted || kind == kiuUnformatted || kind == femFormatted ||
         kind == ieeeUnformatted || kind == vaxUnformatted;
}

// A .FEM file is an interface file, too, but is named as a model and not as results.
FileOf contentOf(int kind) {
  return isInterfaceFile(kind) && kind != femFormatted ? FileOf::Results : FileOf::Model;
}

void moveFolderToPrefix(std::string& prefix, std::string& name) {
  // Without a separator find_last_of gives npos, and adding 1 wraps it to 0. With prefix "A" and
  // name "runs/R1" the two become "Aruns/" and "R1".
  const std::size_t begin = name.find_last_of("/\\") + 1;
  if (begin == 0) return;
  prefix = std::string(trimmed(prefix)) + name.substr(0, begin);
  name.erase(0, begin);
}

namespace {

// WRITE puts the superelements of SHIP-R10 into R5H2 when there is no SHIP-R5H2.
bool areWrittenTogether(std::string_view top, std::string_view part) {
  return factsOfOutput(resolveFileName(part).path).name == nameOfOutput(resolveFileName(top).path);
}

}  // namespace

// Tries the lead on every superelement of the list and those above it. Written stops at the first
// file found; Read and Merged go on until one has a counterpart without the lead that differs in
// its contents, which is told once.
void moveLeadToPrefix(int kind, std::span<const int> list, std::string& prefix,
                      std::string& ownName, FilesAre files) {
  const std::size_t at = placeOfLetter(contentOf(kind), ownName);
  if (at == ownName.npos || at == 0) return;
  const std::string longer = std::string(trimmed(prefix)) + ownName.substr(0, at);
  bool isThere = false;
  std::string ofOthers;  // a file without the lead, which this model may have with another one
  std::vector<int> superelements(list.begin(), list.end());
  const std::vector<int> above = superelementsAbove(list);
  superelements.insert(superelements.end(), above.begin(), above.end());
  for (const int reference : superelements) {
    const std::string name = superelementFile(contentOf(kind), hierarchyType(reference), reference);
    std::string with, without;
    FILNAM(longer, name, fileKind(kind).extension, with);
    FILNAM(prefix, name, fileKind(kind).extension, without);
    const ResolvedName file = resolveFileName(with), other = resolveFileName(without);
    // An unclear name counts as a file that is there, so the lead is moved for it as well.
    if (!file.exists && !file.isUnclear) {
      if (ofOthers.empty() && other.exists) ofOthers = without;
      continue;
    }
    isThere = true;
    if (files == FilesAre::Written) break;
    if (!other.exists || haveSameContents(file.path, other.path)) continue;
    if (files == FilesAre::Merged) {
      say(asNote, "NOTE: {} IS MERGED, NOT {}.", with, without);
    } else {
      say(asNote,
          {"WARNING: {} GOES WITH THIS MODEL.", "         {} IS ANOTHER ONE, AND IS NOT READ."},
          with, without);
    }
    break;
  }
  // Prefix and name stay as they were. The news is held back for output, and for a file that was
  // written together with the one named here.
  if (!isThere) {
    const std::string top =
        std::string(trimmed(prefix)) + ownName + std::string(fileKind(kind).extension);
    if (files != FilesAre::Written && !ofOthers.empty() && !areWrittenTogether(top, ofOthers))
      say(asNews,
          {"{} HAS NO SUPERELEMENTS WITH ITS PREFIX:",
           "{} IS TAKEN, WHICH MAY BE ANOTHER MODEL'S."},
          top, ofOthers);
    return;
  }
  prefix = longer;
  ownName.erase(0, at);
}

bool tellOtherCase(std::string_view name) {
  const std::vector<std::string> others = namesInOtherCase(name);
  for (const std::string& other : others)
    say(asNews, {"{} IS READ, AND NOT {}.", "THEIR NAMES DIFFER IN CAPITALS ALONE."},
        resolveFileName(name).path, other);
  return !others.empty();
}

std::string nameToOffer(std::string_view prefix, const std::string& ownName,
                        std::string_view extension) {
  const auto isUsed = [&](const std::string& name) {
    return wasUsed(fullFileName(prefix, name, extension));
  };
  // An unattended command gets the name unchanged, even if it was used.
  if (commandIsUnattended() || !isUsed(ownName)) return ownName;
  // Behind one that was offered so before comes the next one.
  const std::size_t dash = ownName.find_last_not_of("0123456789");
  // A number behind a dash counts as ours only if the name in front of it was used, too. With R1
  // and R1-2 used, R1-3 is offered; with RUN-7 used but not RUN, it is RUN-7-2.
  const bool isNumbered = dash != ownName.npos && dash > 0 && ownName[dash] == '-' &&
                          dash + 1 < ownName.size() && isUsed(ownName.substr(0, dash));
  const std::string stem = isNumbered ? ownName.substr(0, dash) : ownName;
  int number = 2;
  while (isUsed(stem + "-" + std::to_string(number))) ++number;
  return stem + "-" + std::to_string(number);
}

void WRDATE() {
  std::string name, title, version, item4, item5, date;
  PRGBAN(name, title, version, item4, item5, date);
  constexpr int lineCount = 4;
  std::vector<std::string> lines;
  IDLINS(name, version, date, lineCount, lines);
  constexpr std::array identity = {1, 0};
  const int status = PTXT73("DATE", identity, 0, "", 0, lines, lineCount);
  // A negative status is the failure. It is told here, since the caller gets no result to look at.
  if (status >= 0) return;
  std::string reason;
  ETXT73(status, reason);
  say(asError, {"ERROR: THE DATE RECORD COULD NOT BE WRITTEN.", reason});
}

}  // namespace quandel
