/*
 * Asks the user for combined result cases, sums of basic cases with a factor and a phase, and
 * stores them in the superelements of the working file. combineAll first gathers superelements,
 * cases and names in WorkingCases, then calls combine until the user ends or something fails. Each
 * round fills a Combination from the answers, and writeCombination stores it under one new
 * reference wherever the basic cases exist. The steps steer each other by NextCombination. After a
 * stored combination the lists in memory are brought up to date, because the next round checks its
 * answers against them.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "cmdinput/choices.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "database/results/fetch_record.h"
#include "database/results/pointer_tables.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "database/results/text_groups.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/text/text_fields.h"
#include "kiftool/damaged_data.h"
#include "kiftool/record_reader.h"
#include "kiftool/whole_record.h"
#include "operations/attribute_question.h"
#include "operations/copy/result_case_gathering.h"
#include "operations/create/create_commands.h"
#include "operations/create/result_case_attributes.h"
#include "operations/known_cases.h"
#include "operations/name_question.h"
#include "operations/sum_attributes.h"
#include "workspace/selected_files.h"
#include "workspace/superelement_access.h"

namespace quandel {
namespace {

constexpr std::string_view combinationCommand = "RESCMB";

// --- what is defined ------------------------------------------------------------------------

struct Contribution {
  RDRESREF resultCase;
  // The phase is in radians; askFactor converts it from the degrees that are typed.
  float factor = 0, phase = 0;
};
// The answers of one round. combine starts each round with a new one, so nothing of a refused
// destination is carried over.
struct Combination {
  std::string name, description;
  // False for a blank name too. Then no TDRESREF text is stored and the list of names stays as it
  // is.
  bool isNamed = false;
  // complexFlag is 0 for a real sum and 1 for a complex one.
  int number = 0, run = 0, complexFlag = 0;
  std::vector<Contribution> contributions;
};

struct Superelement {
  int reference = 0, type = 0, index = 0;
  bool isList = false;  // the top one has the cases of all others, and perhaps results of some
  const ResultCases* cases = nullptr;  // when first needed
};

// Filled by findCases and shared by all rounds. It doesn't own the lists that it points to. cases
// and names are used without a check, so nothing may run on it before findCases has returned true.
struct WorkingCases {
  std::vector<Superelement> superelements;
  ResultCases* cases = nullptr;  // of all superelements
  CaseNames* names = nullptr;
  bool hasFailed = false;  // a combination was stored nowhere
  bool hasNewCases = false;

  // Null when they can't be read; the user is told when that matters.
  const ResultCases* casesOf(Superelement& superelement) const {
    ResultCases* found = nullptr;
    // A list once found is kept, while a failed search is tried again at the next call. The search
    // may select another superelement, so a caller that is about to write must select its own
    // again.
    if (superelement.cases == nullptr &&
        !findKnown(workingFile.unit, std::array{superelement.reference}, found))
      superelement.cases = found;
    return superelement.cases;
  }
  // Of cases that superelements have under one reference, `cases` knows those of the first alone;
  // one that they have under several comes once.
  std::vector<const RDRESREF*> fitting(const CaseAddress& address) {
    std::vector<const RDRESREF*> found = cases->fitting(address);
    std::set<std::vector<std::pair<int, int>>> known;
    // Two cases count as one when the codes and numbers of their attributes agree in the same
    // order; the values are not compared. With a single superelement nothing is dropped, and cases
    // that look alike stay ambiguous.
    std::erase_if(found, [&](const RDRESREF* one) {
      std::vector<std::pair<int, int>> attributes;
      for (const CaseAttribute& own : one->attributes)
        attributes.emplace_back(own.code, own.number);
      return superelements.size() > 1 && !known.insert(std::move(attributes)).second;
    });
    // The common list is enough for one superelement or for settled lists. Otherwise finding
    // nothing there proves nothing, and the superelements' own lists are tried.
    const bool isComplete = superelements.size() == 1 || SETTLEDCASES[workingFile.unit].areSettled;
    // Stops at the first superelement with a match, so that matches from different lists are never
    // mixed.
    for (std::size_t i = 0; i < superelements.size() && found.empty() && !isComplete; ++i) {
      if (const ResultCases* own = casesOf(superelements[i])) found = own->fitting(address);
    }
    return found;
  }
};

// Without a hierarchy the model tells its type itself. False after a report.
bool describe(int reference, Superelement& superelement) {
  RecordReader reader;
  HIERARCH place;
  int status = reader.fetch(place, {reference});
  if (status == 0) {
    superelement = {reference, place.type, place.index};
    return true;
  }
  // Only a missing pointer table leads on to IDENT. Any other failure goes to isUsable as a
  // negative status, whatever its sign was.
  if (status != noPointerTable) return isUsable(-std::abs(status), "HIERARCH", reference);
  IDENT identification;
  status = reader.fetch(identification, {1});
  superelement = {reference, identification.type, 0};
  return isUsable(status, "IDENT");
}

// False after a report.
bool readCases(const std::vector<int>& references, WorkingCases& working) {
  const ServiceStatus cases = findKnown(workingFile.unit, references, working.cases);
  // A ServiceStatus is true on failure, so the names are looked for only when the cases were
  // found.
  const ServiceStatus names =
      cases ? ServiceStatus{} : findKnown(workingFile.unit, references, working.names);
  if (!cases && !names) return true;
  // Selecting the superelements one by one lets a damaged one be reported by its own reference.
  // Only if all can be selected is the group blamed.
  for (const int reference : references) {
    int selected = reference;
    if (!isUsable(CSEL73(selected), "SUPERELEMENT", reference)) return false;
  }
  return isUsable(-std::abs(cases ? cases.status : names.status), cases ? "RDRESREF" : "TDRESREF");
}

// False when there is nothing to combine, after a message.
bool findCases(WorkingCases& working) {
  SuperelementList there;
  const ServiceStatus failure = listSuperelements(workingFile.unit, there);
  // A failure that isMissing recognises is no reason to stop: the work goes on with whatever
  // references the list has.
  if (failure && !isMissing(failure) && !isUsable(-std::abs(failure.status), "SUPERELEMENT"))
    return false;
  const std::vector<int> references = there.all();
  for (const int reference : references) {
    Superelement& superelement = working.superelements.emplace_back();
    if (!describe(reference, superelement)) return false;
    superelement.isList = there.hasTopAbove() && reference == there.top;
  }

  // Also true when there are no references at all. The message waits until readCases is through,
  // so that unreadable data is reported rather than emptiness.
  const bool isEmpty =
      std::ranges::none_of(references, [](int reference) { return hasSuperelement(reference); });
  if (!readCases(references, working)) return false;
  if (isEmpty) {
    say(asError, "ALL SUPERELEMENTS ARE EMPTY, USE READ COMMAND.");
    return false;
  }
  const std::size_t count = working.cases->all().size();
  if (count == 0) {
    say(asHarmless, "NO RESULTS EXIST.");
    return false;
  }
  if (count == 1) {
    say(asText, "THERE IS 1 RESULTCASE REGISTERED.");
  } else {
    say(asText, "THERE ARE $$$$ RESULTCASES REGISTERED.", count);
  }
  return true;
}

// --- questions ------------------------------------------------------------------------------

enum class NextCombination { Continue, Again, End, Fail };  // End: of the list, or by the user

// ANSWERS: how many were given.
bool askRun(int& run, std::string_view prompt) {
  return askInteger(run, 1, prompt, {.least = 1}, {"NEGATIVE RUN NUMBER IS IMPOSSIBLE"});
}

// The values follow the order of the words NAME and END in the menu, counted from 1, with 0 for a
// number. Menu and enum must change together.
enum NameOrEnd { numberGiven = 0, nameWanted = 1, ended = 2 };
// The menus that also take a number.
bool askNameOrNumber(int& answer, int& number, int usual, std::string_view prompt) {
  answer = ended;
  NumberOrWord chosen;
  if (!askNumberOrWord(chosen, {usual, ended}, prompt, {"NAME", "END"})) return false;
  answer = chosen.word;
  // After NAME or END the caller's number is left alone; for a named destination askDestination
  // asks for it separately.
  if (answer == numberGiven) number = chosen.number;
  return true;
}

NextCombination refuseCase(std::initializer_list<std::string_view> reason, int answers) {
  // The count must cover each answer that led to the refused one, so the callers keep track of how
  // many questions they have asked.
  refuseAnswers(asHarmless, reason, answers);
  return NextCombination::Again;
}

NextCombination askDestination(WorkingCases& working, Combination& combination) {
  // A damaged file may have a case of the highest number.
  const int nextNumber =
      std::min(working.cases->highestNumber(), std::numeric_limits<int>::max() - 1) + 1;
  // Counts the answers for a refusal: 1 for a number alone, 4 for NAME, the name, the description
  // and the number. The run adds one more further down.
  int answer = ended, answers = 1;
  if (!askNameOrNumber(answer, combination.number, nextNumber, "COMBINATION RESULTCASE") ||
      answer == ended)
    return NextCombination::End;
  if (answer == nameWanted) {
    if (!askFreeName(combination.name, "", "COMBINATION NAME", *working.names) ||
        !askCaseText(combination.description, "", "Description"))
      return NextCombination::End;
    combination.isNamed = !isBlank(combination.name);
    if (!askInteger(combination.number, nextNumber, "COMBINATION RESULTCASE NUMBER"))
      return NextCombination::End;
    answers += 3;
  }
  // 0 is refused here as well.
  if (combination.number < 1) {
    refuseAnswers(asHarmless, {"NEGATIVE COMBINATION RESULTCASE NUMBER IS IMPOSSIBLE"}, answers);
    return NextCombination::Again;
  }
  if (!isCaseNumber(combination.number)) {
    refuseAnswers(asHarmless, {"THE LARGEST RESULTCASE NUMBER IS 16777216."}, answers);
    return NextCombination::Again;
  }
  if (!askRun(combination.run, "RUN NUMBER FOR DESTINATION RESULTCASE"))
    return NextCombination::End;
  // The address has no attributes, so number and run alone decide. A number in use can be taken
  // again under another run.
  if (!working.fitting({combination.number, combination.run, {}}).empty())
    return refuseCase({"COMBINATION RESULTCASE ALREADY EXISTS.",
                       "PLEASE ENTER DIFFERENT RESULTCASE OR RUN NUMBER(S)."},
                      answers + 1);
  int kind = 1;
  if (!askAlternative(kind, 1, "REAL OR COMPLEX DESTINATION", {"REAL", "COMPLEX"}))
    return NextCombination::End;
  // The menu counts from 1 and the flag from 0: REAL gives 0, COMPLEX gives 1.
  combination.complexFlag = kind - 1;
  return NextCombination::Continue;
}

// Which one of several cases with the same number and run is meant: none after an abort or
// a failure.
const RDRESREF* askOccurrence(WorkingCases& working, CaseAddress address,
                              const std::vector<const RDRESREF*>& matches) {
  // What tells the first one from the next is offered.
  std::vector<CaseAttribute> usual;
  // If the first match has numbers 1 and 3 for two codes and the second has 1 and 4, the attribute
  // with 3 is offered. Only the first two matches are compared, so the offer need not single out
  // one of three.
  if (matches.size() > 1) {
    for (const CaseAttribute& attribute : matches[0]->attributes) {
      const CaseAddress first{address.number, address.run, {attribute}};
      if (usual.empty() && !fits(*matches[1], first)) usual = {attribute};
    }
  }
  // Goes round until exactly one case fits or the question is given up. The null pointer then
  // makes askNumberedCase answer End.
  for (;;) {
    // Set again for each attempt, because the question overwrites the attributes with the answer
    // that was refused.
    address.attributes = usual;
    int answers = 0;
    const bool isAnswered = askAttributes(
        "BASIC RESULTCASE OCURRENCE IDENTIFICATION", address,
        [&](const CaseAddress& one) { return working.fitting(one); }, answers);
    if (!isAnswered) return nullptr;
    // The first and only one has no attribute when nothing needs to tell it from others.
    const bool isFirst = address.attributes.size() == 1 && address.attributes[0].code == 0 &&
                         address.attributes[0].number == 1;
    if (isFirst && matches.size() == 1 && matches[0]->attributes.empty()) return matches[0];
    const std::vector<const RDRESREF*> found = working.fitting(address);
    if (found.size() == 1) return found.front();
    const std::string_view reason =
        found.empty() ? "NO SUCH OCCURRENCE FOUND" : "BASIC RESULTCASE IS NOT UNIQUE";
    refuseAnswers(asHarmless, {reason}, answers);
  }
}

NextCombination refuseCombined() {
  say(asError,
      {"CANNOT USE COMBINED RESULTCASESIN FURTHER COMBINATIONS.", "COMBINATION COMMAND ABORTED"});
  // Fail ends the whole command, whereas a combined case chosen by its name is only refused and
  // can be replaced.
  return NextCombination::Fail;
}

NextCombination askNamedCase(const WorkingCases& working, const RDRESREF*& basic,
                             int& usualNumber) {
  std::string name;
  if (!askText(name, "", "CONTRIBUTION NAME")) return NextCombination::End;
  // The two answers are the word NAME and the name itself.
  constexpr int answers = 2;
  std::string_view refusal;
  basic = caseCalled(name, *working.cases, *working.names, refusal);
  if (basic == nullptr) return refuseCase({refusal}, answers);
  // Set before the test for a combined case, so that the number of a refused one is offered next
  // as well.
  usualNumber = basic->number;
  if (!basic->isCombined()) return NextCombination::Continue;
  return refuseCase({"Cannot use combined resultcase in further combinations."}, answers);
}

NextCombination askNumberedCase(WorkingCases& working, const RDRESREF*& basic, int number) {
  int run = 1;
  if (!askRun(run, "RUN NUMBER FOR BASIC RESULTCASE")) return NextCombination::End;
  const std::vector<const RDRESREF*> matches = working.fitting({number, run, {}});
  if (matches.empty()) return refuseCase({"BASIC RESULTCASE SPECIFIED IS NOT FOUND."}, 2);
  const auto isCombined = [](const RDRESREF* one) { return one->isCombined(); };
  // Gives up at once only when no basic case is among the matches. From a mixture the user may
  // still pick a basic one, so the chosen case is tested again at the end.
  if (std::ranges::all_of(matches, isCombined)) return refuseCombined();
  basic = askOccurrence(working, {number, run, {}}, matches);
  if (basic == nullptr) return NextCombination::End;
  return basic->isCombined() ? refuseCombined() : NextCombination::Continue;
}

// In a sum of real cases a phase can only turn the sign. Any other one is hardly meant: "1,5" gives
// the factor 1 and the phase 5.
bool askFactor(Contribution& contribution, bool isComplexSum) {
  for (;;) {
    float degrees = 0;
    if (!askReal(contribution.factor, 1, "BASIC RESULTCASE FACTOR") ||
        !askReal(degrees, 0, "BASIC RESULTCASE PHASE ANGLE (DEGREES)"))
      return false;
    // 90 degrees become about 1.5708. The test below uses the degrees, since multiples of 180 are
    // exact there but not in radians.
    contribution.phase = degrees / 360.0F * 6.2831855F;
    const bool isComplex = isComplexSum || contribution.resultCase.complexFlag != 0;
    // A complex sum or a complex basic case takes any angle. Otherwise 0, 180, -180 and 360 pass,
    // while 5 is refused and both questions come again.
    if (isComplex || std::fmod(degrees, 180.0F) == 0) return true;
    refuseAnswers(asHarmless,
                  {"THE PHASE ANGLE OF A REAL RESULTCASE IN A REAL SUM MUST BE 0 OR 180.",
                   "A COMMA ENDS AN ANSWER: FACTORS HAVE A POINT, AS IN 1.5"},
                  2);
  }
}

// All basic cases, until END.
NextCombination askContributions(WorkingCases& working, Combination& combination) {
  for (int usualNumber = 1;;) {
    int answer = ended, number = usualNumber;
    if (!askNameOrNumber(answer, number, usualNumber, "BASIC RESULTCASE NUMBER"))
      return NextCombination::End;
    if (answer == ended) return NextCombination::Continue;
    const RDRESREF* chosen = nullptr;
    // A typed number becomes the next offer even if the case turns out not to exist.
    if (answer == numberGiven) usualNumber = number;
    const NextCombination next = answer == nameWanted ? askNamedCase(working, chosen, usualNumber)
                                                      : askNumberedCase(working, chosen, number);
    // Only this basic case is dropped; the contributions gathered so far stay.
    if (next == NextCombination::Again) continue;
    if (next != NextCombination::Continue) return next;
    // Copies the record, so that the contribution doesn't depend on the list that `chosen` points
    // into.
    Contribution contribution{*chosen};
    if (!askFactor(contribution, combination.complexFlag != 0)) return NextCombination::End;
    combination.contributions.push_back(std::move(contribution));
  }
}

// --- storing --------------------------------------------------------------------------------

// The basic cases' records in the selected superelement, which may have them under other
// references. Those that it lacks are left out. False after a report.
bool readBasics(const WorkingCases& working, const Combination& combination,
                Superelement& superelement, std::vector<RDRESREF>& records) {
  RecordReader reader;
  for (const Contribution& one : combination.contributions) {
    RDRESREF there;
    const int status = reader.fetch(there, {one.resultCase.reference});
    if (!isUsable(status, "RDRESREF", one.resultCase.reference)) return false;
    // One reference may stand for different cases in different superelements, so the record counts
    // only if it is the same case. Otherwise the superelement's own list is searched for it.
    if (status != 0 || !isSameCase(there, one.resultCase)) {
      const ResultCases* own = working.casesOf(superelement);
      const RDRESREF* same = own == nullptr ? nullptr : sameCase(*own, one.resultCase);
      // The gap shows only in the length of `records`, which writeCombination compares with the
      // number of contributions.
      if (same == nullptr) continue;
      there = *same;
    }
    // The top one lists cases of which it may have no results, so being listed is not enough
    // there.
    if (!superelement.isList || hasValues(there.reference)) records.push_back(there);
  }
  return true;
}

RDRESREF caseRecord(const Combination& combination, int reference,
                    const std::vector<RDRESREF>& basics) {
  RDRESREF record{.reference = reference,
                  .run = combination.run,
                  .number = combination.number,
                  .complexFlag = combination.complexFlag};
  // Works from the basic cases as this superelement has them, which is why the record is made anew
  // for each superelement.
  describeSum(record, basics);
  return record;
}

// A record that must be new. 0 or a negative status.
template <class Fields>
int storeNew(const Fields& fields) {
  constexpr std::string_view group = Fields::datatype;
  Record record;
  if (!pack(fields, record)) return -referenceTooLarge;
  // A group that IDGW73 doesn't find is set up with PTAB73 before its first record is written.
  if (IDGW73(group).group == nullptr) {
    const int status = PTAB73(group, std::array{0, 0, 0}, 1);
    if (status < 0) return status;
  }
  const int status = storeWhole(group, record.cells().first(record.length()));
  // referenceOutsideTable passes as success. Any other positive status becomes -recordNotWritten,
  // so that callers can take everything below 0 as failure.
  return status == referenceOutsideTable ? 0 : status > 0 ? -recordNotWritten : status;
}

int storeCombination(const Combination& combination, const std::vector<RDRESREF>& basics,
                     const RDRESREF& resultCase) {
  const int reference = resultCase.reference;
  RDRESCMB definition{reference, combination.complexFlag, {}};
  // The two lists are matched by position, so `basics` must have an entry for each contribution in
  // the same order. The reference is the one used in this superelement; factor and phase are the
  // same for all.
  for (std::size_t i = 0; i < basics.size(); ++i) {
    const Contribution& one = combination.contributions[i];
    definition.cases.push_back({basics[i].reference, one.factor, one.phase});
  }
  int status = storeNew(definition);
  // Stored after the definition, so that a failed definition leaves no result case without one.
  if (status == 0) status = storeNew(resultCase);
  if (status != 0 || !combination.isNamed) return status;
  const bool isDescribed = !isBlank(combination.description);
  // Positive results of PTXT73 are cut to 0, so only negative ones count as failure.
  return std::min(PTXT73("TDRESREF", std::array{reference}, 1, combination.name, 1,
                         {combination.description}, isDescribed ? 1 : 0),
                  0);
}

// `written`: to how many superelements; `stored`: as the last one has it. False when the file takes
// nothing.
bool writeCombination(WorkingCases& working, const Combination& combination, int& written,
                      RDRESREF& stored) {
  // One above the highest known reference, worked out once so that all superelements get the
  // combination under the same one.
  const int reference = working.cases->highestReference() + 1;
  say(asText, {" ", "CREATING COMBINED RESULTCASE DEFINITION:"});
  for (Superelement& superelement : working.superelements) {
    int selected = superelement.reference;
    const int found = CSEL73(selected);
    if (!isUsable(found, "SUPERELEMENT", superelement.reference)) return false;
    // A superelement that isn't there is skipped without a message and not counted in `written`.
    if (found == referenceNotFound) continue;
    std::vector<RDRESREF> basics;
    if (!readBasics(working, combination, superelement, basics)) return false;
    // It is normal for the top one to have no results of its own, so this passes without the note
    // below.
    if (basics.empty() && superelement.isList) continue;
    if (basics.size() < combination.contributions.size()) {
      // Of a superelement that has some of them the sums would be missed.
      say(basics.empty() ? asNote : asLost(1),
          {"NOTE: COMBINATION IGNORED FOR", "      SUPERELEMENT TYPE $$$$$$, INDEX $$$.",
           "      SOME OR ALL BASIC RESULTS REFERENCED DID NOT EXIST."},
          superelement.type, superelement.index);
      continue;
    }
    // Looking for them may have selected another superelement.
    const ServiceStatus again = useSuperelement(workingFile.unit, selected);
    if (!isUsable(again.status, "SUPERELEMENT", superelement.reference)) return false;
    stored = caseRecord(combination, reference, basics);
    const int status = storeCombination(combination, basics, stored);
    // Tested before the general check, because a file that can't be written gets its own message
    // and the command is not given up through giveUpCommand.
    if (status == -writingNotAllowed) {
      say(asError, {"ERROR: NOT allowed to write on results file.",
                    "       Results combination is Ignored."});
      return false;
    }
    // If the third superelement fails, the combination must not remain in the first two, so the
    // command goes back to the saved data.
    if (!isUsable(status, "RDRESCMB", reference) || !savedSuperelement(superelement.reference)) {
      returnToSavedData(combinationCommand);
      giveUpCommand();  // all superelements have it, or none
      return false;
    }
    say(asText, "COMBINATION WRITTEN TO SUPERELEMENT TYPE $$$$$$, INDEX $$$", superelement.type,
        superelement.index);
    ++written;
  }
  return true;
}

// --- the command ----------------------------------------------------------------------------

// One combination. Fail ends the command.
NextCombination combine(WorkingCases& working) {
  Combination combination;
  if (const NextCombination next = askDestination(working, combination);
      next != NextCombination::Continue)
    return next;
  if (const NextCombination next = askContributions(working, combination);
      next != NextCombination::Continue)
    return next;
  // Happens when END is the first answer to the question for basic cases.
  if (combination.contributions.empty()) {
    say(asError, "COMBINATION IGNORED: ZERO BASIC RESULTCASES REFERENCED.");
    return NextCombination::Again;
  }
  int written = 0;
  RDRESREF stored;
  if (!writeCombination(working, combination, written, stored)) return NextCombination::Fail;
  say(asText, "COMBINED RESULTCASE $$$$$$ WRITTEN TO $$$$ SUPERELEMENT(S).", combination.number,
      written);
  // Being stored nowhere doesn't stop the dialogue, but hasFailed makes the command return -1 in
  // the end, even if later rounds succeed.
  if (written == 0) {
    working.hasFailed = true;
    return NextCombination::Again;
  }
  working.hasNewCases = true;
  // With both lists updated, the next round takes a higher reference and finds this number, run
  // and name in use.
  if (combination.isNamed) working.names->rename(stored.reference, combination.name);
  working.cases->set(stored);
  return NextCombination::Continue;
}

int combineAll() {
  WorkingCases working;
  if (!findCases(working)) return -1;
  NextCombination next = NextCombination::Continue;
  while (next == NextCombination::Continue || next == NextCombination::Again)
    next = combine(working);
  // The case lists are renewed once after the last round rather than after each, and not at all
  // when nothing was stored or the command is given up.
  if (working.hasNewCases && !RUNOUTCOME.givesUpCommand && renewCaseLists(workingFile.unit) != 0)
    return -1;
  // Only an end chosen by the user can give 0. A Fail gives -1 even if earlier rounds stored their
  // combinations.
  return next == NextCombination::End && !working.hasFailed ? 0 : -1;
}

}  // namespace

int RESCMB() {
  useWorkingFile(combinationCommand);
  // The status is held back until the top superelement is selected again, which is done after a
  // failure too. If that selection fails, a successful command still returns -1.
  const int status = combineAll();
  return useTopSuperelement() ? status : -1;
}

}  // namespace quandel
