/*
 * Answers PRINT: it asks what to show, lists the superelements, lets the user select among them
 * and writes the chosen data for each. MPRINT leads the way and has to make a superelement current
 * with selectSuperelement before one of the show functions runs, as those read from the current
 * one. Result cases go record by record to PRTRCS, which also gets all cases of the superelement,
 * to name the parts of a combination. The loops over stored data ask TRMNAT, so that the user can
 * break off a long list.
 */
#include "shell/set/print_command.h"
#include "foundation/messages/run_outcome.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "database/results/case_attributes.h"
#include "database/results/fetch_record.h"
#include "database/results/read_in_sequence.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "database/results/text_groups.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/damaged_data.h"
#include "kiftool/result_records.h"
#include "kiftool/superelement_lists.h"
#include "kiftool/whole_record.h"
#include "operations/copy/load_cases.h"
#include "operations/result_cases.h"
#include "platform/number_editing.h"
#include "shell/program_entry.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/working_file.h"

namespace quandel {
namespace {

// The numbers are the places in the menu of MPRINT, counted from 1, and an answer is used as an
// item without translation. Both lists must keep the same order.
enum PrintItem {
  superelements = 1,
  resultPoints,
  loadCases,
  resultCases,
  history,
  setNames,
  records
};

// Offered at the next PRINT.
struct PrintDefaults {
  int item = superelements;
  int detail = 2;  // of the question that follows the item
};
PrintDefaults printDefaults;

// --- lines ----------------------------------------------------------------------------------

int refuse(std::string_view reason) {
  say(asError, reason);
  return -1;
}

// --- what a superelement holds --------------------------------------------------------------

// Makes a superelement current, 0 the first one, and returns its reference. False when it has no
// data.
bool selectSuperelement(int& reference) {
  // Without a data base there is nothing to select from, and the reference stays as it came.
  if (!inputFile().isDataBase()) return false;
  const int status = CSEL73(reference);
  // A damaged superelement still counts as selected, so that its readable data are shown after the
  // warning. With another status, only 0 is a success.
  if (status != pointerTableCorrupted) return status == 0;
  say(asError,
      {"SOME DATA OF THE SUPERELEMENT WITH REFERENCE $$$$$$$$ ARE DAMAGED,",
       "THEY ARE MISSING IN THE LIST."},
      reference);
  return true;
}

// Whether a text has a name is told by `nameCount`, not by an empty `name`.
struct TextRecord {
  std::string name;
  int nameCount = 0;
  std::vector<std::string> lines;
};
bool readText(std::string_view group, int reference, TextRecord& text) {
  int lineCount = 0;
  const int status = GTXT73(group, std::array{reference}, 1, text.name, text.nameCount,
                            std::numeric_limits<int>::max(), text.lines, lineCount);
  // Brings the list to the count that was reported. A negative count would turn into a huge size
  // here, so it is taken as 0.
  text.lines.resize(std::max(lineCount, 0));
  return status == 0;
}

// Calls `showOne` for each text of the group with its reference, until the user interrupts.
template <class ShowOne>
void forEachText(std::string_view group, ShowOne showOne) {
  for (const int reference : storedReferences(group)) {
    if (TRMNAT()) return;
    TextRecord text;
    // A text that cannot be read is passed over, without a blank line in its place.
    if (!readText(group, reference, text)) continue;
    showOne(reference, text);
    say(asText, " ");
  }
}

// The type is asked for without naming a superelement, so the right one must be current by now.
void showHead(int reference) {
  say(asText, " ");
  say(asText, "SUPERELEMENT TYPE $$$$$$$$ REFERENCE $$$$$$$$", identifiedType(), reference);
}

// Goes by the numbers that addStored has collected and not by the texts: a load case that has only
// loads is listed too, with an empty name.
void showLoadCases(int superelement) {
  showHead(superelement);
  say(asText, "     LLC  Name & text ");
  LoadCases cases;
  (void)isUsable(cases.addStored(), "WDRESREF");  // it tells why not
  for (const auto& [number, attributes] : cases.all()) {
    if (TRMNAT()) return;
    TextRecord text;
    const bool hasName = readText("TDLOAD", number, text) && text.nameCount > 0;
    say(asText, "LLC:$$$$$$$$ Name:  {}", number, hasName ? text.name : "");
    // The text goes in as an argument. In a pattern each $ stands for a column, and a text such as
    // "Costs 5 $ a day" has to keep its own.
    for (const std::string& line : text.lines) say(asText, "Text:  {}", line);
    say(asText, " ");
  }
}

void showTexts(std::string_view group, int superelement) {
  showHead(superelement);
  forEachText(group, [](int, const TextRecord& text) {
    if (text.nameCount > 0) say(asText, "{}", text.name);
    for (const std::string& line : text.lines) say(asText, "{}", line);
  });
}

// The cases are collected before the loop, because a combination may refer to a case that comes
// later in the list.
void showResultCases(int superelement, int withAttributes) {
  showHead(superelement);
  int isFirst = 1;
  ResultCases cases;
  (void)isUsable(cases.addStored(), "RDRESREF");
  for (const int reference : storedReferences("RDRESREF")) {
    if (TRMNAT()) return;
    Record record;
    // A record that cannot be fetched takes no line. `isFirst` stays 1 then, so the head of the
    // table still comes before the first case that is shown.
    if (fetchWhole("RDRESREF", {reference}, record) != 0) continue;
    bool isCombined = false;
    // What is missing stands in the list.
    (void)PRTRCS(isFirst, withAttributes, record, isCombined, cases);
    isFirst = 0;
  }
  // Still 1 only if not one record was shown.
  if (isFirst == 1) say(asText, "NO RESULTCASES");
}

// A record as an Interface File has it: its name and four numbers in a line.
void showRecord(std::string_view name, std::span<const float> numbers) {
  // A full line has 8 columns for the name and 4 * 16 for the numbers, 72 in all. Six numbers give
  // a line of four and a line of two.
  constexpr std::size_t perLine = 4;
  constexpr int columns = 16;
  std::string title = padded(name, 8);
  for (std::size_t i = 0; i < numbers.size(); i += perLine) {
    std::string line = title;
    for (const float number : numbers.subspan(i, std::min(perLine, numbers.size() - i))) {
      line += exponentColumns(number, columns, 8, 1);
    }
    say(asText, line);
    // From the second line on, spaces of the same width stand in place of the name.
    title.assign(title.size(), ' ');
  }
}

// SFIR73 sets the start and each readWhole takes the next record. A status above 0 means that
// there are no more, one below 0 that reading failed.
void showRecords(std::string_view group, int superelement) {
  showHead(superelement);
  std::string name(group);
  std::vector<float> record;
  int status = SFIR73(name, 0), shown = 0;
  while (status == 0 && !TRMNAT()) {
    int length = 0;
    status = readWhole(baseReading, name, record, length).status;
    if (status != 0) break;
    // Number 1 is the length, which these records do not have on a file.
    if (length > 1) showRecord(group, std::span(record).first(length).subspan(1));
    // Counts what was read, even a record with nothing behind its length, so that the message
    // about no records comes only if there were none.
    ++shown;
  }
  // A failure is told even when some records were shown before it. The plain end is worth a
  // message only when nothing came.
  if (status < 0) refuse("ERROR: NOT ALL RECORDS COULD BE READ.");
  if (status > 0 && shown == 0) say(asText, "NO RECORDS OF TYPE $$$$$$$$", group);
}

// --- result cases ---------------------------------------------------------------------------

constexpr std::array<std::string_view, 11> analysisTypes = {"Static linear",
                                                            "Free Harmonic (Eigenvalues)",
                                                            "Forced linear harmonic (F-dom)",
                                                            "Forced linear arbitrary(F-dom)",
                                                            "Static non-linear",
                                                            "Forced non-lin. arbitr.(T-dom)",
                                                            "Quasi-static linear",
                                                            "Forced lin. periodic non-harm.",
                                                            "Axissymmetric",
                                                            "Linear Buckling",
                                                            "Gust Wind response"};

// A code that has no name is shown as a number.
template <std::size_t size>
std::string nameOf(int code, const std::array<std::string_view, size>& names) {
  // Codes count from 0 like the array: 2 gives "Forced linear harmonic (F-dom)", while 17 lies
  // behind the 11 names and gives "17".
  const bool isNamed = code >= 0 && code < static_cast<int>(size) && !names[code].empty();
  return isNamed ? std::string(names[code]) : std::to_string(code);
}

// With as many digits as the columns hold.
std::string valueColumns(float value) {
  constexpr std::size_t columns = 10;
  std::array<char, 40> text;
  // Without a number of digits, to_chars writes the shortest text that reads back as the same
  // float.
  std::size_t length =
      std::to_chars(text.begin(), text.end(), value, std::chars_format::general).ptr - text.begin();
  // Takes one digit less each time until the text fits. -0.12345678 has 11 characters; 9 digits
  // give 12, 8 give 11, and with 7 it becomes -0.1234568, which fills the 10 columns.
  for (int digits = 9; length > columns && digits > 0; --digits) {
    length =
        std::to_chars(text.begin(), text.end(), value, std::chars_format::general, digits).ptr -
        text.begin();
  }
  return rightAligned(std::string(text.data(), length), columns);
}

void showAttributes(const RDRESREF& result) {
  for (const CaseAttribute& attribute : result.attributes) {
    say(asText, "            $$$$$$$$$$$$$$$$$$$$$$$$$= {}  (NO: $$$$$)",
        attributeName(attribute.code), valueColumns(attribute.value), attribute.number);
  }
}

// Returns 0 once the contributions are listed, else the status of the RDRESCMB record, which
// PRTRCS hands on to its caller.
int showContributions(int reference, const ResultCases& cases) {
  Record combination;
  const int status = fetchWhole("RDRESCMB", {reference}, combination);
  if (!isUsable(status, "RDRESCMB", reference)) return status;
  // With these the record is just not there, which is told in the list itself, at the place of the
  // contributions.
  if (status == recordNotEstablished || status == referenceOutsideTable ||
      status == noPointerTable) {
    say(asFault, "            Contribution not defined.");
    return status;
  }
  // The phase is held in radians and shown in degrees: 3.1415927 is printed as 180.
  constexpr float degrees = 180.0F / 3.1415927F;
  for (const BasicCase& basic : recordAs<RDRESCMB>(combination).cases) {
    const std::string factor = valueColumns(basic.factor),
                      phase = valueColumns(basic.phase * degrees);
    const RDRESREF* const one = cases.at(basic.reference);
    // A part that refers to no known case keeps its line with factor and phase, and the parts
    // behind it are still listed.
    if (one == nullptr) {
      say(asText, "            Contribution  MISSING         Factor {} {}", factor, phase);
      continue;
    }
    say(asText, "            Contribution $$$$$$$$ Run $$$ Factor {} {}", one->number, one->run,
        factor, phase);
    // Number and run are enough to name a case unless another one shares them. Then the attributes
    // follow, as the only thing that tells the two apart.
    if (cases.fitting({.number = one->number, .run = one->run, .attributes = {}}).size() > 1)
      showAttributes(*one);
  }
  return 0;
}

}  // namespace

// Returns -1 after a refusal or a failed list, and 0 otherwise, also when a question ends without
// a choice. Result points come from WORKSTATE and are shown before the checks for data, which the
// other items must pass.
int MPRINT() {
  const Words menu = {"SUPERELEMENTS", "KALDRIN-SELECTION", "LOADCASES", "RESULTCASES",
                      "HISTORY",       "SET-NAMES",         "RECORD"};
  const Words attributeMenu = {"INCLUDING-ATTRIBUTES", "EXCLUDING-ATTRIBUTES"};
  const Words recordMenu = {"BELOAD1", "BNLOAD", "BGRAV",  "BNBCD",  "BNDISPL",
                            "BNDOF",   "BNINCO", "BNMASS", "BNTEMP", "BNTRCOS"};
  int item = printDefaults.item;
  if (!askAlternative(item, printDefaults.item, "PRINT", menu)) return 0;
  // Kept before the checks below, so the next PRINT offers this item even if it is refused now.
  printDefaults.item = item;
  if (item == resultPoints) {
    PRTPTS();
    return 0;
  }
  if (!WORKINGFILE.hasData) return refuse("ERROR: NO INPUT DATA READ.");
  int top = 0;
  if (!selectSuperelement(top)) return refuse("ERROR: NO DATA AVAILABLE, USE READ-COMMAND.");

  std::vector<int> list, selected;
  constexpr int hierarchyTop = 1;
  if (GESLST(hierarchyTop, list) != 0) return -1;  // it has told why
  if (KIFLST(-1, list) != 0) return -1;
  // The superelements are listed by now, as the user selects from them for the other items. This
  // item needs no more than that.
  if (item == superelements) return 0;

  std::string_view group;
  if (item == resultCases || item == records) {
    const bool asksForRecords = item == records;
    const Words& details = asksForRecords ? recordMenu : attributeMenu;
    int answer = 1;
    if (!askAlternative(answer, std::max(printDefaults.detail, 1),
                        asksForRecords ? "PRINT RECORD" : "PRINT RESULTCASES", details)) {
      return 0;
    }
    printDefaults.detail = 2 - answer;
    // Answers count from 1, the list from 0. For result cases the group is set too, but only
    // showRecords uses it.
    group = details[answer - 1];
  }

  SELSUP(list, selected);
  for (std::size_t i = 0; i < selected.size() && !TRMNAT(); ++i) {
    // A copy, since selectSuperelement can change the reference it is given.
    int reference = selected[i];
    if (!selectSuperelement(reference)) {
      // The number is the place in the selection, from 1. The superelements after it are still
      // shown.
      say(asText, "SELECTION NUMBER: $$$, NO DATA FOUND", i + 1);
      continue;
    }
    switch (item) {
      case loadCases:
        showLoadCases(reference);
        break;
      case resultCases:
        showResultCases(reference, printDefaults.detail);
        break;
      case history:
        showTexts("DATE", reference);
        break;
      case setNames:
        showTexts("TDSETNAM", reference);
        break;
      // Only `records` gets here: superelements and result points have returned above.
      default:
        showRecords(group, reference);
    }
  }
  // The loop leaves the last selected superelement current. With 0 the first one is current again
  // for the commands that follow.
  top = 0;
  (void)CSEL73(top);  // it was there before
  return 0;
}

// COMBINED is set in each call. Anything but 0 comes back only for a combined case with ATTRIBUTES
// 1, because the contributions are not looked up otherwise.
int PRTRCS(int FIRSTLINE, int ATTRIBUTES, const Record& RECORD, bool& COMBINED,
           const ResultCases& CASES) {
  const RDRESREF result = recordAs<RDRESREF>(RECORD);
  const bool withAttributes = ATTRIBUTES == 1;
  COMBINED = result.isCombined();
  if (FIRSTLINE == 1) {
    say(asText, " ");
    say(asText, "       RESULT ! RUN ! TYPE    ! ANALYSIS TYPE ");
    say(asText, "        CASE  ! NO. !         !               ");
    say(asText, std::string(62, '-'));
  }
  TextRecord text;
  if (readText("TDRESREF", result.reference, text) && text.nameCount == 1) {
    if (withAttributes) say(asText, " ");
    constexpr std::size_t nameColumns = 55;
    say(asText, "Name : " + std::string(nameColumns, '$'), text.name);
    for (const std::string& line : text.lines) {
      if (withAttributes) say(asText, "Text : {}", line);
    }
  }
  // A flag other than 0 or 1 shows as ERROR in its column, and the case is listed all the same.
  const std::string_view numbers = result.complexFlag == 0   ? "Real"
                                   : result.complexFlag == 1 ? "Complex"
                                                             : "ERROR";
  say(asText, "$$$$$: $$$$$$ ! $$$ ! $$$$$$$ ! $$$$$$$$$$$$$$$$$$$$$$$$$$$$$$",
      result.isCombined() ? "Comb." : "Basic", result.number, result.run, numbers,
      nameOf(result.analysisType(), analysisTypes));
  if (!withAttributes) return 0;

  showAttributes(result);
  return result.isCombined() ? showContributions(result.reference, CASES) : 0;
}

void PRTPTS() {
  constexpr std::array<std::string_view, 3> titles = {"GAUSSIAN: ", "ELEMENT : ", "NODAL   : "};
  constexpr std::size_t perLine = 5;
  for (std::size_t kind = 0; kind < titles.size(); ++kind) {
    const int count = WORKSTATE.resultPointCounts[kind];
    std::string line(titles[kind]);
    // Ends at the count or at the end of the table of names, whichever comes first.
    for (std::size_t i = 0; static_cast<int>(i) < count && i < WORKSTATE.resultPointNames.size();
         ++i) {
      // The line is broken once, before the sixth name; the next one starts with spaces as wide as
      // the title.
      if (i == perLine) {
        say(asText, line);
        line.assign(titles[kind].size(), ' ');
      }
      line += padded(WORKSTATE.resultPointNames[i][kind], 8) + ' ';
    }
    // A kind with no selected results takes no line, not even its title.
    if (count > 0) say(asText, line);
  }
}

}  // namespace quandel
