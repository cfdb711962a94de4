/*
 * Asks what SET may select within results, namely result cases, layers, results of points, nodal
 * averages and frame settings, and keeps the answers. For result cases, SELRES turns answers into
 * `Steps`, spreads them into single entries and stores the selection after every specification;
 * SELINT matches them with the results only at END. Layers are gathered locally and handed to
 * KIFLAY at END. The other answers go straight into WORKSTATE or into two variables here that
 * AVFTYP and PFROFF read and write. A question that returns false was broken off, and the caller
 * then returns with whatever was stored before.
 */
#include "shell/set/set_selections.h"

#include <algorithm>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "database/results/result_status.h"
#include "foundation/elements/element_types.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/result_definitions.h"
#include "operations/attribute_question.h"
#include "shell/set/result_case_selection.h"
#include "workspace/main_settings.h"

namespace quandel {
namespace {

constexpr std::string_view zeroStep = "ZERO VALUE UNSUITABLE, PLEASE RESPECIFY.";

void refuseValue(int level, std::string_view reason, int value) {
  say(level, reason, value);
  NEWTRY(1);
}

// Offers no default, and asks again as long as `reason` of the answer is not empty.
template <class Reason>
bool askNumber(int& answer, std::string_view prompt, Reason reason) {
  for (;;) {
    if (!askInteger(answer, noDefault, prompt)) return false;
    const std::string_view refusal = reason(answer);
    if (refusal.empty()) return true;
    refuseAnswers(asHarmless, {refusal});
  }
}
std::string_view anyNumber(int) { return {}; }
std::string_view notZero(int number) { return number == 0 ? zeroStep : std::string_view(); }
std::string_view positive(int number) {
  return number <= 0 ? "NEGATIVE OR ZERO VALUE UNSUITABLE, PLEASE RESPECIFY." : std::string_view();
}

// The numbers first, first + increment, ... up to last.
struct Steps {
  // Wider than the answers, so that last - first + increment cannot overflow for any three int
  // values.
  long long first = 0, last = 0, increment = 1;
  // 1 to 5 by 2 gives (4 + 2) / 2 = 3, and 5 to 1 by -2 gives (-4 - 2) / -2 = 3. A group that runs
  // away from its end, as 5 to 1 by 1, comes out negative and counts as empty. The increment must
  // not be 0.
  long long count() const { return std::max((last - first + increment) / increment, 0LL); }
  // For a place below count() the value lies between first and last, so it fits an int.
  int at(long long place) const { return first + place * increment; }
};

struct StepPrompts {
  std::string_view first, last, increment;
};
// `reason` checks first and last only. The increment may be negative but never 0, because count()
// divides by it. `steps` is unchanged when a question is broken off.
template <class Reason>
bool askSteps(Steps& steps, const StepPrompts& prompts, Reason reason) {
  int first = 0, last = 0, increment = 0;
  if (!askNumber(first, prompts.first, reason) || !askNumber(last, prompts.last, reason) ||
      !askNumber(increment, prompts.increment, notZero)) {
    return false;
  }
  steps = {first, last, increment};
  return true;
}

// The values are the places in groupMenu, with 0 for a typed number, so the two must be changed
// together.
enum GroupAnswer { single = 0, group = 1, all = 2, end = 3 };
const Words groupMenu = {"GROUP", "ALL", "END"};

// --- result cases ---------------------------------------------------------------------------

// GROUP, ALL or END; or one number above 0.
bool askCases(int& answer, int usual, Steps& cases) {
  constexpr StepPrompts prompts{"FIRST RESULT CASE ", "LAST  RESULT CASE ",
                                "RESULT CASE INCREMENT"};
  for (;;) {
    NumberOrWord chosen;
    if (!askNumberOrWord(chosen, {0, usual}, "SELECT RESULT CASE(S) TO STORE", groupMenu))
      return false;
    answer = chosen.word;
    // First and last may be 0 or negative here. SELRES takes a group whose first number is not
    // above 0 as a choice of all cases.
    if (answer == group) return askSteps(cases, prompts, anyNumber);
    // Stands for ALL: SELRES knows it by the first number, which is not positive.
    cases = {-1, -1, 1};
    if (answer != single) return true;
    const int number = chosen.number;
    cases = {number, number, 1};
    if (number > 0) return true;
    refuseValue(2, "ILLEGAL (NON-POSITIVE) VALUE : $$$$$$$$ ", number);
  }
}

struct Occurrences {
  int attribute = allAttributes, number = 0;  // as answered, and offered next time
  bool isAll() const { return attribute == allAttributes && number == 0; }
};
// Turns the answer into codes. A single one becomes a group of one: attribute 5 with occurrence 3
// gives 5000003, and no attribute with number 0 gives `any`. A group holds plain occurrence
// numbers. `answer` lives in SELRES, so that the last choice is offered for the next cases.
bool askOccurrences(Occurrences& answer, Steps& codes) {
  constexpr StepPrompts prompts{"FIRST OCCURRENCE", "LAST  OCCURRENCE", "OCCURRENCE INCREMENT"};
  // A number typed after a group is an occurrence, not another group.
  if (answer.attribute == attributeGroup) answer.attribute = allAttributes;
  SELRAT("SELECT RESULT OCCURRENCE(S) (IN CASE OF SEVERAL)", answer.attribute, answer.number);
  if (TRMNAT()) return false;
  if (answer.attribute == attributeGroup) return askSteps(codes, prompts, anyNumber);
  // More would be taken for an occurrence of another attribute.
  while (answer.number >= attributeFactor ||
         (answer.attribute != allAttributes && answer.number < 0)) {
    refuseAnswers(asError, {"ILLEGAL VALUE, MIN = 0, MAX= 999999"});
    if (!askInteger(answer.number, 0, "OCCURRENCE")) return false;
  }
  const int code =
      answer.isAll() ? SelectedCase::any : occurrenceCode(answer.attribute, answer.number);
  codes = {code, code, 1};
  return true;
}

// ALL and a typed 0 both end as `any`; a negative number is refused and asked for again.
bool askRun(int& run) {
  for (;;) {
    NumberOrWord answer;
    if (!askNumberOrWord(answer, {0, 1}, "SELECT RUN NUMBER (IN CASE OF SEVERAL)", {"ALL"}))
      return false;
    run = answer.word == 1 ? 0 : answer.number;
    if (run >= 0) break;
    refuseValue(2, "ILLEGAL (NON-POSITIVE) VALUE : $$$$$$$$ ", run);
  }
  if (run == 0) run = SelectedCase::any;
  return true;
}

// False when the user interrupted it.
bool addCases(ResultCaseSelection& selection, const Steps& cases, const Steps& occurrences,
              int run) {
  constexpr long long mostCases = 1000000;
  // Capping one factor just above the limit keeps the product within long long, where two counts
  // of about 4000000000 each would overflow it. The cap does not change the outcome, since one
  // case with 1000001 occurrences is already too many.
  const long long wanted = cases.count() * std::min(occurrences.count(), mostCases + 1);
  if (wanted + std::ssize(selection.cases) > mostCases) {
    say(asError, {"MAX NO. OF SELECTED RESULT CASES = $$$$$$$ ", "(LAST SPECIFICATION IGNORED)."},
        mostCases);
    // Nothing has been added yet, so earlier specifications stand, and true lets SELRES go on
    // asking.
    return true;
  }
  for (long long i = 0; i < cases.count(); ++i) {
    for (long long k = 0; k < occurrences.count(); ++k) {
      selection.cases.push_back({cases.at(i), occurrences.at(k), run});
    }
    // An empty group of occurrences adds nothing, and an empty list must go on meaning all.
    selection.all = selection.cases.empty();
    if (occurrences.first != SelectedCase::any || occurrences.last != SelectedCase::any) continue;
    say(asText, "Selection $$ Resultcase $$$$ Occurrence $$$$$$$$  Run $$$$",
        selection.cases.size(), cases.at(i), 0, run);
    // The cases added up to here stay in the selection, and SELRES still stores them.
    if (TRMNAT()) return false;
  }
  return true;
}

// --- layers ---------------------------------------------------------------------------------

constexpr std::size_t mostLayers = 300;

// Keeps the layers in the order in which they were given, without sorting; KIFLAY judges the order
// later. A list that was full beforehand brings a mere note, while one that fills up midway is
// reported as a loss.
void addLayers(std::vector<int>& layers, const Steps& steps) {
  if (layers.size() >= mostLayers) {
    return say(asText,
               {"NOTE: LAYER SPECIFICATION LIST IS FULL.", "      (LAST SPECIFICATION ACCEPTED).",
                "      MAX NO. OF SELECTED LAYERS = $$$$ "},
               mostLayers);
  }
  for (long long i = 0; i < steps.count(); ++i) {
    const int layer = steps.at(i);
    // Comes before the check for space, so that a layer which is already in a full list is not
    // reported as lost.
    if (std::ranges::find(layers, layer) != layers.end()) continue;
    if (layers.size() >= mostLayers) {
      // Leaving at the first lost layer also keeps a huge group short: 1 to 2000000000 by 2 stops
      // at 601.
      return say(
          asLost(1),
          {"WARNING: LAYER SPECIFICATION LIST IS FULL.", "         (LAST SPECIFICATION IGNORED).",
           "          MAX NO. OF SELECTED LAYERS = $$$$ ",
           "          IGNORED FROM LAYER NO. $$$$$$$$$$ ON"},
          mostLayers, layer);
    }
    layers.push_back(layer);
  }
}

bool askLayers(int& answer, int usual, bool hasSome, Steps& steps) {
  constexpr StepPrompts prompts{"FIRST LAYER ", "LAST  LAYER ", "LAYER INCREMENT "};
  for (;;) {
    const std::string_view prompt =
        hasSome ? "SELECT MORE LAYERS TO STORE" : "SELECT LAYERS TO STORE";
    NumberOrWord chosen;
    if (!askNumberOrWord(chosen, {0, usual}, prompt, groupMenu)) return false;
    answer = chosen.word;
    if (answer == group) {
      if (!askSteps(steps, prompts, positive)) return false;
      // KIFLAY wants increasing layers, so 9 to 1 by -2 becomes 1 to 9 by 2.
      if (steps.increment < 0) steps = {steps.last, steps.first, -steps.increment};
      return true;
    }
    if (answer != single) return true;
    const int layer = chosen.number;
    steps = {layer, layer, 1};
    const std::string_view reason = positive(layer);
    if (reason.empty()) return true;
    refuseAnswers(asHarmless, {reason});
  }
}

// END without any layer means all of them. Otherwise the status of KIFLAY decides: layers 2 and 4
// followed by the group 1 to 5 make 2 4 1 3 5, which it refuses.
int keepLayers(const std::vector<int>& layers) {
  if (layers.empty()) return KIFLAY(-1, {});
  const int status = KIFLAY(layers.size(), layers);
  if (status != 0) {
    say(asError, {"LAYERS MUST BE GIVEN IN INCREASING ORDER.", "ALL LAYERS ARE SELECTED."});
  }
  return status;
}

// --- results of points ----------------------------------------------------------------------

// The names of the results that are selected for one kind of points.
class ResultNames {
 public:
  explicit ResultNames(int kind) : kind_(kind) {}
  void switchOn(const std::string& name) {
    // find() gives count() for a name that is not there. A name already present, or one that meets
    // a full table, changes nothing.
    if (find(name) == count() && count() < std::ssize(WORKSTATE.resultPointNames))
      at(count()++) = name;
  }
  // Closes the gap with the last name, so the order may change: without A, the list A B C becomes
  // C B. The names must stay gapless, as find() looks only at the first count() places.
  void switchOff(const std::string& name) {
    const int place = find(name);
    if (place == count()) return;
    std::string& last = at(count() - 1);
    at(place) = last;
    last.clear();
    --count();
  }

 private:
  int& count() { return WORKSTATE.resultPointCounts[kind_ - 1]; }
  std::string& at(int place) { return WORKSTATE.resultPointNames[place][kind_ - 1]; }
  int find(const std::string& name) {
    int place = 0;
    while (place < count() && at(place) != name) ++place;
    return place;
  }
  std::size_t kind_;
};

struct PointKind {
  std::string_view name;
  Words results;  // DEFAULT-SELECTION stands before them and END behind
};
// The order matters: the place of a kind, counted from 1, selects its column in WORKSTATE. The
// names must equal the words that the SELECT menu passes to SETPTS.
const std::vector<PointKind> pointKinds = {
    {"GAUSSIAN",
     {"G-STRAIN", "G-STRESS", "P-STRESS", "D-STRESS", "R-STRESS", "B-STRESS", "G-FORCE",
      "S-FORCE"}},
    {"ELEMENT",
     {"G-STRAIN", "G-STRESS", "D-STRESS", "R-STRESS", "G-FORCE", "S-FORCE", "B-LOAD", "S-LOAD"}},
    {"NODAL", {"DISPLACE", "VELOCITY", "ACCEL", "G-STRESS"}},
};

// --- nodal averages and frame post-processing -----------------------------------------------

struct ElementFilter {
  int allTypes = 1;          // 1: included
  std::map<int, int> flags;  // of single types
};
ElementFilter elementFilter;

int ignoredResults = 0;

// The element types that can have a nodal average, in the order of their numbers.
std::vector<std::pair<int, std::string>> averagedTypes() {
  constexpr int lastType = 100;
  enum ElementClass { contact = 6, beam = 9 };
  std::vector<std::pair<int, std::string>> types;
  // Types without a usable class or name are skipped, so a place in the result is not the type
  // number; hence the pairs.
  for (int type = 1; type <= lastType; ++type) {
    int elementClass = 0;
    std::string name;
    if (ELTCLS(type, elementClass) != 0 || elementClass < 1 || elementClass > beam ||
        elementClass == contact)
      continue;
    if (ELTNAM(1, type, name) == 0 && name != "*UNDEFINED") types.emplace_back(type, trimmed(name));
  }
  return types;
}

void askTolerance() {
  float tolerance = WORKSTATE.nodalAverageTolerance;
  if (!askReal(tolerance, tolerance, "Enter angle tolerance (degrees) for nodal average ")) return;
  if (tolerance >= 0.0F && tolerance <= 180.0F) {
    WORKSTATE.nodalAverageTolerance = tolerance;
  } else {
    say(asError, "Tolerance value ignored, should be [0.,180.]");
  }
  WRTLOG();
}

void askElementType() {
  const auto types = averagedTypes();
  Words menu;
  for (const auto& [type, name] : types) menu.push_back(name);
  menu.emplace_back("ALL");
  const int allTypes = menu.size();
  int answer = allTypes;
  if (!askAlternative(answer, allTypes, "Specify element type, or ALL element types", menu)) return;

  enum Inclusion { include = 1, exclude = 2 };
  // Type 0 addresses all types in AVFTYP, and stays when ALL was chosen.
  int type = 0, usual = include, flag = 0;
  if (answer != allTypes) {
    type = types[answer - 1].first;
    AVFTYP(2, type, flag);
    // Offers the opposite of the present state, so that an empty answer switches the type over.
    usual = flag == 1 ? exclude : include;
  }
  if (!askAlternative(answer, usual, "INCLUDE or EXCLUDE element type(s)", {"INCLUDE", "EXCLUDE"}))
    return;
  flag = answer == include ? 1 : 0;
  AVFTYP(1, type, flag);
}

void askSwitch(int& setting, std::string_view prompt) {
  // A setting other than 1 is offered as OFF, but is replaced only when the question is answered.
  int answer = setting;
  if (!askAlternative(answer, setting == 1 ? 1 : 2, prompt, {"ON", "OFF"})) return;
  setting = answer;
  WRTLOG();
}

void askIgnoredResults() {
  int usual = 0, count = 0;
  PFROFF(1, usual);
  if (!askInteger(count, usual, "Number of initial resultcases to ignore ")) return;
  if (count < 0) {
    say(asError, {"Number of resultcases must be greater than zero.", "Given value is ignored:"},
        count);
  } else {
    PFROFF(2, count);
  }
  WRTLOG();
}

}  // namespace

int SELRES(int SLOT) {
  ResultCaseSelection selection;
  // Clears the former selection at once: whoever breaks off at the first question is left with all
  // result cases.
  storeSelection(SLOT, selection);
  Occurrences occurrences;
  for (int usual = all;; usual = end) {
    int answer = usual, run = 0;
    Steps cases, codes;
    if (!askCases(answer, usual, cases)) return 0;
    // Only END leads to the matching; after a break-off the stored entries keep the reference -1.
    if (answer == end) return SELINT(SLOT);
    if (!askOccurrences(occurrences, codes) || !askRun(run)) return 0;
    const bool wantsAll = cases.first <= 0;
    // A later ALL also drops the cases that were chosen before it. Occurrence and run have been
    // asked for by then, but play no part.
    if (wantsAll) selection = {};
    const bool goesOn = wantsAll || addCases(selection, cases, codes, run);
    // Stored in every round, so that breaking off at a later question loses only the unfinished
    // specification.
    storeSelection(SLOT, selection);
    if (storageFailed()) return -1;  // the command loop reports it
    if (wantsAll || !goesOn) return 0;
  }
}

// Selects all layers before asking, so that a break-off leaves that state and not the former list.
// The new list takes effect only at END.
int SELLAY() {
  (void)KIFLAY(-1, {});
  std::vector<int> layers;
  for (int usual = all;; usual = end) {
    int answer = usual;
    Steps steps;
    if (!askLayers(answer, usual, !layers.empty(), steps)) return 0;
    if (answer == all) return KIFLAY(-1, {});
    if (answer == end) return keepLayers(layers);
    addLayers(layers, steps);
  }
}

void SETPTS(std::string_view POINTKIND) {
  const auto kind = std::ranges::find(pointKinds, trimmed(POINTKIND), &PointKind::name);
  if (kind == pointKinds.end()) MSGSYSERR("SETPTS");
  const int number = kind - pointKinds.begin() + 1;
  Words menu = {"DEFAULT-SELECTION"};
  menu.insert(menu.end(), kind->results.begin(), kind->results.end());
  menu.emplace_back("END");
  constexpr int initialNames = 1;
  const int leave = menu.size();
  for (int usual = initialNames;; usual = leave) {
    int answer = usual, state = 1;
    if (!askAlternative(answer, usual, kind->name, menu)) return;
    if (answer == leave) break;
    if (answer == initialNames) {
      // Sets the names of this kind afresh, and the menu goes on, so that single results can then
      // be switched from there.
      useInitialResultPoints(number);
      continue;
    }
    if (!askAlternative(state, 1, "ON OR OFF", {"ON", "OFF"})) return;
    const std::string& name = menu[answer - 1];
    if (state == 1) {
      ResultNames(number).switchOn(name);
    } else {
      ResultNames(number).switchOff(name);
    }
  }
  WRTLOG();
}

int SETAVF() {
  enum Filter { elementType = 1, tolerance = 2 };
  int answer = tolerance;
  if (!askAlternative(answer, tolerance, "Specify type of filter for nodal average ",
                      {"ELEMENT-TYPE", "TOLERANCE"})) {
    return 0;
  }
  if (answer == tolerance) {
    askTolerance();
  } else {
    askElementType();
  }
  return 0;
}

// Option 2 reads into FLAG and option 1 stores from it. A flag of a single type goes before the
// common one. Storing for type 0 replaces the common flag and drops the single ones: after
// excluding all and then including type 24, only 24 takes part.
void AVFTYP(int OPTION, int ELEMENTTYPE, int& FLAG) {
  ElementFilter& filter = elementFilter;
  if (OPTION == 2) {
    const auto found = filter.flags.find(ELEMENTTYPE);
    FLAG = found == filter.flags.end() ? filter.allTypes : found->second;
  } else if (OPTION == 1 && ELEMENTTYPE == 0) {
    filter = {FLAG, {}};
  } else if (OPTION == 1) {
    filter.flags[ELEMENTTYPE] = FLAG;
  }
}

int SETTFR() {
  enum Item { elementForces = 1, nodalDisplacement, fatigue, initialResults, leave };
  const Words menu = {"ELEMENT-FORCES", "NODAL-DISPLACEMENT", "FATIGUE-INTERPRETATION",
                      "IGNORE-INITIAL-RESULTS", "END"};
  // Bound by position, so the order of the four entries must stay as it is; the third is not
  // changed here.
  auto& [displacementSwitch, interpretation, unused, forcesSwitch] = WORKSTATE.tormaline;
  for (;;) {
    int item = leave;
    if (!askAlternative(item, leave, "Set TORMALINE", menu)) return 0;
    switch (item) {
      case elementForces:
        askSwitch(forcesSwitch, "Set TORMALINE element forces");
        break;
      case nodalDisplacement:
        askSwitch(displacementSwitch, "Set TORMALINE nodal displacement");
        break;
      case fatigue: {
        // The place of END in this menu, which leaves the interpretation as it was.
        constexpr int unchanged = 4;
        int answer = unchanged;
        if (!askAlternative(answer, unchanged, "Set TORMALINE fatigue-interpretation",
                            {"NONE", "DETERMINISTIC", "FREQUENCY-DOMAIN", "END"})) {
          return 0;
        }
        if (answer != unchanged) interpretation = answer;
        WRTLOG();
        break;
      }
      case initialResults:
        askIgnoredResults();
        break;
      default:
        return 0;
    }
    if (TRMNAT()) return 0;
  }
}

// COUNT works both ways: option 1 fills it with the kept number, option 2 keeps the number it
// holds. The range is checked by askIgnoredResults, not here.
void PFROFF(int OPTION, int& COUNT) {
  if (OPTION == 1) {
    COUNT = ignoredResults;
  } else if (OPTION == 2) {
    ignoredResults = COUNT;
  } else {
    say(asError, "PFROFF: Illegal option IOPT=$$$$$, LCOFF=$$$$$", OPTION, COUNT);
  }
}

}  // namespace quandel
