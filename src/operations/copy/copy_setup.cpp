// SET COPY: where COPY takes its data from, and what it copies over what.
#include <algorithm>
#include <array>
#include <filesystem>
#include <map>
#include <numeric>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "database/results/result_files.h"
#include "database/results/scratch_slots.h"
#include "database/storage/md_file_table.h"
#include "database/storage/storage_parameters.h"
#include "foundation/messages/message_library.h"
#include "operations/attribute_question.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/copy_plan.h"
#include "operations/copy/copy_settings.h"
#include "operations/copy/datatype_kinds.h"
#include "operations/copy/load_cases.h"
#include "operations/copy/source_cases.h"
#include "operations/known_cases.h"
#include "platform/file_names.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"
#include "workspace/superelement_access.h"
#include "workspace/working_file.h"

namespace quandel {
namespace {

constexpr std::string_view setupRoutine = "SETCOP";

using Lines = std::initializer_list<std::string_view>;
// The status of a command that was turned down as a whole, after a message. A failure to read the
// destination gives -1 instead, as in askProtection. Refusals of single cases are dropped inside
// the dialogues, which go on with the next question.
constexpr int refused = 1;

// What was asked will not be done.
template <class... Numbers>
int refuse(Lines lines, Numbers... numbers) {
  say(asLost(1), lines, numbers...);
  return refused;
}

// The same of what was answered last, when further answers are wanted: those that follow would be
// taken for answers to other questions.
template <class... Numbers>
void refuseAndAskAgain(int answers, Lines lines, Numbers... numbers) {
  (void)refuse(lines, numbers...);
  // The count covers the whole address given so far: 1 for a load-case number alone, 2 for a
  // result case with its run, and more where attributes were asked for.
  NEWTRY(answers);
}

// Run and attributes of a case whose number is known; `cases` are those that it can be one of.
// ANSWERS: how many there are, with the number.
bool askRunAndOccurrence(CaseAddress& asked, std::string_view which, const ResultCases& cases,
                         int& answers, bool isNew = false) {
  // The run already in `asked` is the default, so callers can fill it first: takeOne offers the
  // run of the source case for the destination.
  if (!askInteger(asked.run, asked.run, "Run number, " + std::string(which))) return false;
  answers = 2;
  const FindCases find = [&](const CaseAddress& address) { return cases.fitting(address); };
  const std::string occurrence = "Occurrence number, " + std::string(which);
  // The place of a copy need not exist yet, so it has a question of its own; otherwise the
  // attributes are to find a case that is there.
  return isNew ? askNewAttributes(occurrence, asked, find, answers)
               : askAttributes(occurrence, asked, find, answers);
}

// Asks for an integer or one of the words; 0 is the integer.
int askCase(std::string_view prompt, const Words& words, int& number) {
  NumberOrWord answer;
  // END is the last word in each list passed here, so the size of the list is its number: 2 for
  // ALL, END and 3 for ALL, CLEAR, END. An abort thus ends a dialogue just as END does.
  if (!askNumberOrWord(answer, noDefault, prompt, words)) return words.size();  // as END
  if (answer.word == 0) number = answer.number;
  return answer.word;
}

// --- the source file ------------------------------------------------------------------------

// What is written to a file while it is also read from would reach the reader in parts.
bool isWorkingFile(std::string_view name) {
  // Compares the files and not their names, so another spelling or a link to the working file is
  // recognised. An error, such as a file that does not exist, counts as "not the same" and leaves
  // the matter to OPEN73.
  const MdFileEntry* file = mdFile(copyDestination);
  std::error_code ignored;
  return file != nullptr && file->isOpen() &&
         std::filesystem::equivalent(resolveFileName(file->name).path, resolveFileName(name).path,
                                     ignored);
}

// Sets source to copySource after success and to 0 when opening fails. A user who ends the command
// at one of the questions keeps the source that was open.
int openSource(int& source) {
  if (WORKINGFILE.mode == scratchFile) {
    say(asHarmless, {"Copy destination is a scratch working file.",
                     "First use \"OPEN KIN-DIRECT-ACCESS <prefix> <name> NEW\",",
                     "then \"READ\": OPEN drops what the scratch file holds."});
  }
  // Nothing can be copied into such a file, so this ends before the questions, while a scratch
  // file only draws the message above.
  if (WORKINGFILE.mode == readOnlyFile) {
    return refuse({"Copy destination file has READ-ONLY status.",
                   "Use \"OPEN KIN-DIRECT-ACCESS ... \"", "to open or create a file for writing."});
  }
  std::string prefix, name, extension, form;
  GETPFX(prefix);
  if (!askFilePrefix(prefix, prefix, "File prefix, copy source file")) return 0;
  if (!askFileName(name, "R1", "File name, copy source file")) return 0;
  GETFXT(kinDirectAccess, extension, form);

  // The file and those that go on where it is full.
  constexpr std::array sourceChain = {copySource, 7, 8, 9};
  // From here the former source is given up, whatever becomes of the new one, since the requests
  // name cases of the old file. The call has to come before source is cleared: its old value tells
  // whether there was one.
  forgetCopyRequests(source != 0);
  source = 0;
  std::string status = "READ";
  const std::string fullName = fullFileName(prefix, name, extension);
  // Tested before EXTC73 and OPEN73, so that neither is called for a file in use. Only RESULTS
  // coming back from OPEN73 is success; whatever else status holds ends in the message below.
  if (isWorkingFile(fullName)) {
    status = "IN USE";
  } else if (EXTC73(sourceChain) < 0) {
    status = "ERROR";
  } else {
    OPEN73(copySource, prefix, name, extension, status);
  }
  if (status == "RESULTS") {
    tellOtherCase(fullName);
    source = copySource;
    return 0;
  }
  constexpr std::string_view failure = "CANNOT OPEN OR USE SPECIFIED FILE",
                             answer = "FILE NOT OPENED, STATUS= {}", file = "FILE NAME = {}";
  // The reason is one more placeholder, so the lines and the arguments of the two messages have to
  // be kept in step.
  if (status == "ERROR" && !MDFILES.refusal.empty()) {
    say(asError, {failure, answer, "       {}", file}, status, MDFILES.refusal, fullName);
  } else {
    say(asError, {failure, answer, file}, status, fullName);
  }
  return refused;
}

// The second question comes only if the first was answered, and ending either is no error.
int askTolerances() {
  // What was answered before the user ends the command stays.
  (void)(askReal(WORKSTATE.absoluteTolerance, WORKSTATE.absoluteTolerance, "Absolute Tolerance") &&
         askReal(WORKSTATE.relativeTolerance, WORKSTATE.relativeTolerance, "Relative tolerance"));
  return 0;
}

// --- protection -----------------------------------------------------------------------------

bool hasSource(int source, std::string_view hint) {
  if (source != 0) return true;
  (void)refuse({"Copy source file must be defined.", hint});
  return false;
}

// As readAll.
template <class Table>
int readFile(int file, Table& table) {
  return readAll(file, setupRoutine, table);
}
// For a pointer of this type, overload resolution prefers this function to the template, so
// readSource and readBothFiles can serve all tables with the same call. The caller gets a pointer
// to a table and does not delete it.
int readFile(int file, ResultCases*& table) { return findAllKnown(file, setupRoutine, table); }
int readFile(int file, SourceCases*& table) { return findSourceCases(file, setupRoutine, table); }

// 0 or the status of SETCOP.
template <class Table>
int readSource(int source, Table& table) {
  // An empty source is refused here for all callers, as it has no case to choose from. Other
  // statuses pass through unchanged.
  const int found = readFile(source, table);
  return found == fileIsEmpty ? refuse({"No superelements with data on source file."}) : found;
}

// What is protected at the end is what the user says last of it.
void protect(std::set<int>& unprotected, int reference, bool isProtected) {
  // The set holds only what was given free, so a case that nobody has mentioned is protected.
  if (isProtected) {
    unprotected.erase(reference);
  } else {
    unprotected.insert(reference);
  }
}

int askProtection(int source) {
  enum Answer { integer = 0, all, end };
  if (!hasSource(source, "Use \"SET COPY SOURCE\" command")) return refused;
  constexpr std::string_view hint = "Use \"OPEN KIN ... \"";
  if (WORKINGFILE.mode == scratchFile) {
    say(asText,
        {"Copy destination is a scratch working file.", hint, "If you want to keep your work."});
  }
  // Only a message: this command changes COPYSETTINGS and not the destination file.
  if (WORKINGFILE.mode == readOnlyFile) {
    say(asHarmless, {"Copy destination file has READ-ONLY status.", hint,
                     "To open or create a file for writing."});
  }
  ResultCases *inSource = nullptr, *cases = nullptr;
  LoadCases loads;
  if (const int status = readSource(source, inSource); status != 0) return status;
  const int found = readFile(copyDestination, cases);
  // There must be cases to protect, so an empty destination ends the command here, while the
  // dialogues for requests accept one.
  if (found == fileIsEmpty) return refuse({"No superelements with data on destination file."});
  if (found != 0 || readAll(copyDestination, setupRoutine, loads) != 0) return -1;

  // Each round settles one case, and ALL is the last round. END or an ended question returns at
  // once and keeps what earlier rounds have set.
  for (int answer = integer; answer != all;) {
    CaseAddress asked;
    answer = askCase("Resultcase number, destination resultcase (or ALL,END)", {"ALL", "END"},
                     asked.number);
    if (answer == end) return 0;
    std::vector<const RDRESREF*> chosen;
    if (answer == integer) {
      int answers = 0;
      if (!askRunAndOccurrence(asked, "destination resultcase", *cases, answers)) return 0;
      chosen = cases->fitting(asked);
      // Exactly one case has to fit. If two share number 1 and run 1 and the answers don't tell
      // them apart, neither is changed. `answer` is still integer after continue, so the loop goes
      // on.
      if (chosen.size() != 1) {
        refuseAndAskAgain(answers,
                          {chosen.size() > 1 ? "Destination resultcase spec. NOT UNIQUE: {} {} {}"
                                             : "Destination resultcase NOT FOUND: {} {} {}"},
                          asked.number, asked.run, asked.occurrence());
        continue;
      }
    }
    // PROTECTED is the default, so a user who just accepts it gives nothing free.
    int protection = 1;
    if (!askAlternative(protection, protection, "PROTECTED or UNPROTECTED",
                        {"PROTECTED", "UNPROTECTED"}))
      return 0;
    const bool isProtected = protection == 1;
    for (const RDRESREF* one : chosen)
      protect(COPYSETTINGS.unprotectedCases, one->reference, isProtected);
    if (answer != all) continue;
    // Only ALL reaches the load cases; an answer with a number changes result cases alone.
    for (const auto& [reference, one] : cases->all())
      protect(COPYSETTINGS.unprotectedCases, reference, isProtected);
    for (const auto& [number, attributes] : loads.all())
      protect(COPYSETTINGS.unprotectedLoads, number, isProtected);
  }
  return 0;
}

// --- which cases to copy --------------------------------------------------------------------

constexpr std::string_view ignoredLine = "SET COPY request is ignored.";
constexpr std::string_view notTwice = "cannot copy twice to same destination.";
constexpr std::string_view attributeFirst = "Specify attribute type before occurrence.";
constexpr std::string_view appended = "COPY will append it to existing data.";
constexpr std::string_view overwritten = "COPY will overwrite existing data.";

// Whether the two files can be looked into, and what both have. 0 or the status of SETCOP.
template <class SourceTable, class Table>
int readBothFiles(int source, SourceTable& inSource, Table& there) {
  if (const int status = readSource(source, inSource); status != 0) return status;
  const int found = readFile(copyDestination, there);
  if (found == fileIsEmpty) say(asHarmless, "No superelements with data on destination file.");
  // New cases can go to an empty destination, so min turns a positive status into 0 and passes a
  // negative one on.
  return std::min(found, 0);
}

// RESULTCASES.
class ResultCaseDialogue {
 public:
  // list_ refers to COPYSETTINGS.resultCases itself, so what was accepted stays when the user ends
  // the dialogue. takeAll and takeOne return false only for an abort; after a refusal the next
  // round follows.
  int run(int source) {
    if (const int status = readBothFiles(source, inSource_, there_); status != 0) return status;
    for (;;) {
      enum Answer { integer = 0, all, clear, end };
      CaseAddress asked;
      const int answer = askCase("Resultcase number, source resultcase (or CLEAR,END)",
                                 {"ALL", "CLEAR", "END"}, asked.number);
      if (answer == end) return 0;
      if (answer == clear) {
        list_ = {};
        // wanted_ and replaced_ follow the list by position and have to go with it; otherwise
        // isAskedFor would still compare with requests that are gone.
        forgetAsked();
        COPYSETTINGS.earlierLoads = {};
        continue;
      }
      if (!(answer == all ? takeAll() : takeOne(asked))) return 0;
    }
  }

 private:
  bool takeAll() {
    int run = lastRun_;
    if (!askInteger(run, lastRun_, "Run number, destination resultcase")) return false;
    // Set before the run is checked: after a refusal the earlier requests stay, and the list
    // counts as begun even if it is empty.
    list_.isBegun = true;
    if (!isCaseNumber(run)) {
      (void)refuse({faultText(AddressFault::OutsideRange), ignoredLine}, 0, run, 0);
      return true;
    }
    list_.requests.clear();
    forgetAsked();
    std::map<std::pair<int, int>, int> counts;  // by number and run
    // Three modes with number 5 and run 1 give a count of 3, so each gets its full address as the
    // one to replace. A case that is alone with its number and run keeps an address without
    // attributes.
    for (const auto& [reference, one] : inSource_->all()) ++counts[{one.number, one.run}];
    for (const auto& [reference, one] : inSource_->all()) {
      // The run of the last source case becomes the default when ALL is given again.
      lastRun_ = one.run;
      CaseRequest request{one, one, {one.number, run, {}}};
      request.wanted.run = run;
      // Those that share their number, such as the modes of an eigenvalue analysis, replace the
      // same ones.
      if (counts[{one.number, one.run}] > 1) request.replaced = fullAddress(request.wanted);
      list_.requests.push_back(std::move(request));
    }
    // settleAll takes refused requests out of the list, but returns one goal for each request that
    // was there. This copy keeps the old positions, so asked[i] and goals[i] belong together.
    const std::vector<CaseRequest> asked = list_.requests;
    const std::vector<PlannedCase> goals = settleAll();
    for (std::size_t i = 0; i < goals.size(); ++i) {
      const int number = asked[i].source.number;
      if (goals[i].refusal == CaseRefusal::Cases) {
        refuseCombination({number, asked[i].source.run, {}});
      } else if (goals[i].refusal == CaseRefusal::Place) {
        (void)refuse({"Destination resultcase is not unique  : {} {} 0", ignoredLine}, number, run);
      } else if (goals[i].isNew) {
        say(asText, {"Destination resultcase does not exist : {} {} 0", appended}, number, run);
      } else {
        say(asHarmless, "Destination resultcase already exist  : {} {} 0", number, run);
        sayWhetherProtected(goals[i].reference);
      }
    }
    return true;
  }

  // Where each request goes. Those that are refused leave the list, and their places to the others.
  std::vector<PlannedCase> settleAll() {
    // left[i] is the original position of the request now at i. If the second of three is refused,
    // left becomes 0, 2, and the next round writes its two results to goals[0] and goals[2];
    // goals[1] keeps its refusal.
    std::vector<PlannedCase> goals(list_.requests.size());
    std::vector<std::size_t> left(goals.size());
    std::iota(left.begin(), left.end(), std::size_t{0});
    // Ends when a round refuses nothing. Each further round has at least one request fewer, so it
    // can't go on for ever.
    for (bool isSettled = false; !isSettled;) {
      const std::vector<PlannedCase> found =
          settlePlaces(*there_, list_.requests, COPYSETTINGS.unprotectedCases);
      for (std::size_t i = 0; i < found.size(); ++i) goals[left[i]] = found[i];
      std::size_t place = 0;
      // Ignores its argument and counts its calls instead: erase_if asks once for each element, in
      // order. With place back at 0, the second pass removes the same positions from left, which
      // keeps it in step with the list.
      const auto isRefused = [&](const auto&) {
        return found[place++].refusal != CaseRefusal::None;
      };
      isSettled = std::erase_if(list_.requests, isRefused) == 0;
      place = 0;
      std::erase_if(left, isRefused);
    }
    return goals;
  }

  static void refuseCombination(const CaseAddress& one) {
    (void)refuse({"Source resultcase is combination,", "cannot copy: {} {} {}", ignoredLine},
                 one.number, one.run, one.occurrence());
  }
  static void sayWhetherProtected(int reference) {
    if (COPYSETTINGS.unprotectedCases.contains(reference)) {
      say(asHarmless, {"Destination resultcase is unprotected,", overwritten});
    } else {
      say(asHarmless, "Destination resultcase is protected,");
    }
  }

  // False after an abort.
  bool takeOne(CaseAddress asked) {
    int answers = 0;
    if (!askRunAndOccurrence(asked, "source resultcase", *inSource_, answers)) return false;
    const std::vector<const RDRESREF*> found = inSource_->fitting(asked);
    // Sources that are ambiguous, missing or combined are refused before the destination is asked
    // for, so only answers about the source are given back.
    if (found.size() > 1) {
      refuseAndAskAgain(answers, {"Source resultcase is not unique: {} {} {}", attributeFirst},
                        asked.number, asked.run, asked.occurrence());
      return true;
    }
    if (found.empty()) {
      refuseAndAskAgain(answers, {"Source resultcase not found: {} {} {}", ignoredLine},
                        asked.number, asked.run, asked.occurrence());
      return true;
    }
    if (found.front()->isCombined()) {
      refuseCombination(asked);
      NEWTRY(answers);
      return true;
    }

    // Run and attributes of the source are offered for the destination; the number has no default.
    CaseAddress wanted{0, asked.run, asked.attributes};
    if (!askInteger(wanted.number, noDefault, "Resultcase number, destination resultcase"))
      return false;
    if (!askRunAndOccurrence(wanted, "destination resultcase", *there_, answers, true))
      return false;
    (void)request(*found.front(), asked, wanted);
    return true;
  }

  // The request joins the list only after every check. A refusal leaves the requests as they were,
  // though the list then counts as begun.
  int request(const RDRESREF& source, const CaseAddress& asked, const CaseAddress& wanted) {
    list_.isBegun = true;
    CaseRequest request{source, source, wanted};
    const AddressFault fault = giveAddress(request.wanted, asked, wanted);
    if (fault == AddressFault::WhichAttribute) return refuse({attributeFirst, ignoredLine});
    if (fault != AddressFault::None)
      return refuse({faultText(fault), ignoredLine}, wanted.number, wanted.run,
                    wanted.occurrence());
    const CaseToReplace found = caseToReplace(*there_, request, {});
    if (found.isOneOfSeveral)
      return refuse({"Destination resultcase is not unique  : {} {} {}", ignoredLine},
                    wanted.number, wanted.run, wanted.occurrence());
    // Asked before this request is in the list, or it would be found to be its own rival.
    const bool isTaken = isAskedFor(request.wanted, found.reference);
    // Reference 0 stands for a case that the destination does not have, which will be appended.
    // Any other is replaced, so it must be unprotected and not the goal of another request.
    if (found.reference == 0) {
      if (isTaken)
        return refuse({"Destination resultcase already specified: {} {} {}", notTwice, ignoredLine},
                      wanted.number, wanted.run, wanted.occurrence());
      say(asText, {"Destination resultcase does not exist : {} {} {}", appended}, wanted.number,
          wanted.run, wanted.occurrence());
    } else {
      say(asHarmless, "Destination resultcase already exist  : {} {} {}", wanted.number, wanted.run,
          wanted.occurrence());
      if (isTaken)
        return refuse({"Destination resultcase already specified,", notTwice, ignoredLine});
      if (!COPYSETTINGS.unprotectedCases.contains(found.reference))
        return refuse({"Destination resultcase is protected,", ignoredLine});
      sayWhetherProtected(found.reference);
    }
    list_.requests.push_back(std::move(request));
    return 0;
  }

  // Whether another request goes to the same place.
  bool isAskedFor(const RDRESREF& wanted, int reference) {
    // Catches up with requests added since the last call, including those of an earlier SET COPY.
    // The size of wanted_ is the next position to take, and using it as the reference keeps
    // entries distinct; with equal references the size would not grow and the loop would not end.
    while (wanted_.all().size() < list_.requests.size()) {
      const CaseRequest& other = list_.requests[wanted_.all().size()];
      replaced_.insert(caseToReplace(*there_, other, {}).reference);
      RDRESREF placed = other.wanted;
      placed.reference = wanted_.all().size();
      wanted_.set(placed);
    }
    // replaced_ may contain 0 from requests for new cases, so 0 is not looked up: two new cases
    // collide only through their addresses.
    return !wanted_.notToldApart(wanted).empty() ||
           (reference != 0 && replaced_.contains(reference));
  }
  void forgetAsked() {
    wanted_ = {};
    replaced_.clear();
  }

  RequestList<CaseRequest>& list_ = COPYSETTINGS.resultCases;
  SourceCases* inSource_ = nullptr;
  // there_ starts at an empty table, so it can be searched before a table of the destination is
  // known.
  ResultCases none_, *there_ = &none_;
  int lastRun_ = 1;  // of the source case taken last
  // The places of the requests, and the cases that they replace.
  ResultCases wanted_;
  std::set<int> replaced_;
};

// LOADCASES.
class LoadCaseDialogue {
 public:
  int run(int source) {
    if (const int status = readBothFiles(source, inSource_, there_); status != 0) return status;
    // Only negative statuses stop the dialogue, so an empty destination passes here as it does in
    // readBothFiles.
    if (readAll(copyDestination, setupRoutine, results_) < 0 ||
        readAll(copyDestination, setupRoutine, taken_) < 0)
      return -1;
    for (;;) {
      enum Answer { integer = 0, all, clear, end };
      int number = 0;
      const int answer = askCase("Loadcase number, source loadcase (or CLEAR,END)",
                                 {"ALL", "CLEAR", "END"}, number);
      if (answer == end) return 0;
      if (answer == clear) {
        list_ = {};
        continue;
      }
      // ALL does not end the dialogue: single requests may follow and are added to its list.
      if (answer == all) takeAll();
      if (answer == integer && !takeOne(number)) return 0;
    }
  }

 private:
  // A load case of waves goes on counting behind those of the destination.
  LoadRequest requestFor(int source, int destination) const {
    LoadRequest request{
        .source = source, .destination = destination, .isNew = !there_.has(destination)};
    const std::vector<CaseAttribute>& attributes = inSource_.all().at(source);
    // A load case without attributes is not one of waves, and its attribute and occurrence stay 0.
    if (attributes.empty()) return request;
    request.attribute = attributes.front().code;
    const int highest = there_.highestOccurrence(request.attribute);
    // If the destination goes up to 5, wave 2 of the source becomes 7. If it has none of this
    // attribute, occurrence stays 0 and the wave keeps the number it has in the source.
    if (highest > 0) request.occurrence = attributes.front().number + highest;
    return request;
  }

  void takeAll() {
    // Replaces the whole list, so giving ALL twice does not request everything twice.
    list_ = {.isBegun = true};
    // A wave has the number of its load case and of its result case.
    const bool hasWaves = std::ranges::any_of(
        inSource_.all(), [](const auto& loadCase) { return !loadCase.second.empty(); });
    // New numbers follow the last one taken: after 12, source load cases 3 and 7 become 13 and 14.
    // A single wave among them is enough to start all of them behind taken_.last().
    int destination = hasWaves ? taken_.last() : taken_.lastLoadCase();
    for (const auto& [number, attributes] : inSource_.all()) {
      list_.requests.push_back(requestFor(number, ++destination));
      list_.requests.back().isOfAll = true;
      say(asText, {"Destination loadcase does not exist : {} {}", appended}, destination,
          list_.requests.back().occurrence);
    }
  }

  // False after an abort.
  bool takeOne(int number) {
    // Needed before request, where at() throws for a number that the source does not have.
    if (!inSource_.has(number)) {
      refuseAndAskAgain(1, {"Source loadcase not found: {}", ignoredLine}, number);
      return true;
    }
    int wanted = 0;
    if (!askInteger(wanted, noDefault, "loadcase number, destination loadcase")) return false;
    (void)request(number, wanted);
    return true;
  }

  int request(int source, int wanted) {
    list_.isBegun = true;
    if (!isCaseNumber(wanted))
      return refuse({"Loadcase {}: the number must lie between 1 and 16777216.", ignoredLine},
                    wanted);
    const bool isWave = !inSource_.all().at(source).empty();
    const bool isOfWave = there_.has(wanted) && !there_.all().at(wanted).empty();
    // A wave may replace a wave of the destination, whose result case has the same number;
    // isOfWave lets that pass. Otherwise the number must be free of result cases.
    if (isWave && !isOfWave && results_.at(wanted) != nullptr)
      return refuse(
          {"Loadcase {}: a wave can't have the number of another resultcase.", ignoredLine},
          wanted);
    const auto known = std::ranges::find(list_.requests, wanted, &LoadRequest::destination);
    const bool isTaken = known != list_.requests.end();
    // With superelements noted, the load case in the destination is the one that this request
    // brought, so it counts as free without SET COPY PROTECTION.
    const bool hasCome = isTaken && !known->superelements.empty();  // by an earlier COPY
    const bool isFree =
        !there_.has(wanted) || hasCome || COPYSETTINGS.unprotectedLoads.contains(wanted);
    // The list already holds this very pair, so a repetition is accepted without a second entry.
    if (isTaken && isFree && known->source == source) {  // who copies in steps may repeat it
      say(asText, "Destination loadcase already specified: {}", wanted);
      return 0;
    }
    LoadRequest request = requestFor(source, wanted);
    if (there_.has(wanted)) {
      say(asHarmless, "Destination loadcase already exist  : {}", wanted);
      // Past this line the number is not taken, so hasCome is false too, and isFree can only mean
      // that the user gave the load case free.
      if (isTaken)
        return refuse({"Destination loadcase already specified,", notTwice, ignoredLine});
      if (!isFree) return refuse({"Destination loadcase is protected,", ignoredLine});
      say(asHarmless, {"Destination loadcase is unprotected,", overwritten});
      // requestFor has counted on as for an additional wave, but this one takes the place of
      // another.
      request.occurrence = 0;  // that of the source
    } else {
      if (isTaken)
        return refuse({"Destination loadcase already specified: {}", notTwice, ignoredLine},
                      wanted);
      say(asText, {"Destination loadcase does not exist : {} {}", appended}, wanted,
          request.occurrence);
    }
    list_.requests.push_back(std::move(request));
    return 0;
  }

  RequestList<LoadRequest>& list_ = COPYSETTINGS.loadCases;
  LoadCases inSource_, there_;
  ResultCases results_;  // of the destination
  TakenCaseNumbers taken_;
};

int askRequests(int source, bool ofLoads) {
  if (!hasSource(source, "Use \"SET COPY SOURCE\"")) return refused;
  if (WORKINGFILE.mode == scratchFile) {
    say(asHarmless, {"Copy destination is a scratch working file.",
                     "To keep results use \"OPEN KIN-DIRECT-ACCESS\" before \"READ\""});
  }
  // Refused before a dialogue starts, so the list of requests stays as it is.
  if (WORKINGFILE.mode == readOnlyFile) {
    return refuse({"Copy destination file has READ-ONLY status.",
                   "Use \"OPEN KIN-DIRECT-ACCESS ... \"", "to open or create a file for writing."});
  }
  // The dialogue and its tables last for this command only; the requests live on in COPYSETTINGS.
  return ofLoads ? LoadCaseDialogue().run(source) : ResultCaseDialogue().run(source);
}

}  // namespace

void COPVER() {
  enum State { off = 1, on };
  Words names;
  for (const Datatype& datatype : KIFDICT()) {
    if (isModelDatatype(datatype)) names.emplace_back(datatype.name);
  }
  int choice = 0;
  if (!askAlternative(choice, noDefault, "Select KAVEL Interface File datatype", names)) return;
  const std::string& name = names[choice - 1];
  int isOn = 0;
  // VERSWT tells 1 for on and 0 for off, while the question counts its words from 1. So 1 becomes
  // `on`, which is 2, the second word, and is turned back before it is set.
  VERSWT(2, name, isOn);
  int state = isOn == 1 ? on : off;
  if (!askAlternative(state, state, "Switch datatype verification OFF/ON", {"OFF", "ON"})) return;
  isOn = state == on ? 1 : 0;
  VERSWT(1, name, isOn);
  // Switching BNBCD off takes the two others along, with isOn at 0. Switching it on leaves them as
  // they are.
  if (name != "BNBCD" || state != off) return;
  for (const std::string_view alsoOff : {"RDNODREA", "RDNODBOC"}) VERSWT(1, alsoOff, isOn);
}

int SETCOP(int& COPYSRC) {
  // Has to come first: requests settled for another model must not decide the default below, nor
  // be added to.
  renewCopySettings();
  // The values are the positions of the words in the question below, counted from 1, so a new word
  // needs the same place in both.
  enum Item { protection = 1, resultCases, sourceFile, tolerance, verification, loadCases };
  const bool hasRequests = COPYSETTINGS.resultCases.isBegun || COPYSETTINGS.loadCases.isBegun;
  // Without a source the default is SOURCE-FILE, since protection and both kinds of requests are
  // refused until there is one.
  const int usual = COPYSRC == 0 ? sourceFile : hasRequests ? protection : resultCases;
  int item = usual, status = 0;
  if (!askAlternative(
          item, usual, "SET COPY",
          {"PROTECTION", "RESULTCASES", "SOURCE-FILE", "TOLERANCE", "VERIFICATION", "LOADCASES"})) {
    return 0;
  }
  switch (item) {
    case protection:
      status = askProtection(COPYSRC);
      break;
    case resultCases:
      status = askRequests(COPYSRC, false);
      break;
    case sourceFile:
      status = openSource(COPYSRC);
      break;
    case tolerance:
      status = askTolerances();
      break;
    case verification:
      COPVER();
      break;
    default:
      status = askRequests(COPYSRC, true);
      break;
  }
  // Other commands find the working file as they left it.
  int top = 0;
  (void)useFirstSuperelement(copyDestination, top);  // it may still be empty
  return status;
}

}  // namespace quandel
