/*
 * Runs the TRANSFORM command, from its questions to the turned stresses in the working file. The
 * dialogue collects the local system, its reference and the selection in TRANSFORMSETTINGS, which
 * outlives the command and supplies the next run's proposals. TRMAIN then goes through the chosen
 * superelements twice: first to plan a task for each one that has stresses to turn, then to hand
 * the tasks to TRSTRS. No stress is changed before the whole plan stands, so an unreadable
 * superelement stops the command early. Much of the work applies to the current superelement,
 * which CSEL73 has to select first. GSUPID and SELKND at the end answer questions about
 * superelement names and result kinds.
 */
#include "operations/transform/transform_command.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <utility>

#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "kiftool/damaged_data.h"
#include "kiftool/record_reader.h"
#include "kiftool/superelement_lists.h"
#include "kiftool/whole_record.h"
#include "operations/transform/element_sets.h"
#include "operations/transform/matrix_kernels.h"
#include "operations/transform/point_axes.h"
#include "operations/transform/stress_transformation.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"
#include "workspace/working_file.h"

namespace quandel {

// Shared by the dialogue, the planning and SELKND, and kept from one TRANSFORM to the next.
// chosenIn and setChosenIn note the model that a choice belongs to, so that it isn't taken over
// into another one.
TransformSettings TRANSFORMSETTINGS;

namespace {

constexpr std::string_view routine = "TRMAIN";

// ---- The dialogue

enum Option { cartesian = 1, cylindrical, spherical, reference, selectElements, end };

using Vector = std::array<float, 3>;

// Three real values; nothing after an abort.
std::optional<Vector> askVector(const std::array<std::string_view, 3>& prompts) {
  Vector vector{};
  for (std::size_t i = 0; i < vector.size(); ++i) {
    // The components gather in a local vector, so an abort at the second question leaves no half
    // vector behind.
    if (!askReal(vector[i], 0.0F, prompts[i])) return {};
  }
  return vector;
}

// `answers` grows by those that were given.
std::optional<Vector> askDirection(std::string_view prompt, int usual, int& answers) {
  constexpr int given = 4;
  int answer = 0;
  if (!askAlternative(answer, usual, prompt, {"X-AXIS", "Y-AXIS", "Z-AXIS", "VECTOR"})) return {};
  // VECTOR costs four answers, the choice itself and three components; an axis costs one. With x'
  // as an axis and y' as a vector the count is 5, which askCartesian passes on when it refuses
  // them.
  answers += answer == given ? 4 : 1;
  if (answer == given)
    return askVector({"X-direction component", "Y-direction component", "Z-direction component"});
  Vector axis{};
  // Alternatives count from 1, components from 0: Y-AXIS is answer 2 and gives (0, 1, 0).
  axis[answer - 1] = 1.0F;
  return axis;
}

Vector sum(const Vector& a, const Vector& b) { return {a[0] + b[0], a[1] + b[1], a[2] + b[2]}; }

// Each of the following asks for what an option needs, and changes nothing before it has all. False
// after an abort.

bool askCartesian(int usual) {
  constexpr float tolerance = 1.0E-5F;
  constexpr Vector origin{};
  // Asks for both directions again until LOCSYS can build axes from them; x' and y' along the same
  // line, for one, define no system. The settings are written after that check, so refused
  // directions don't get into them.
  for (;;) {
    int answers = 0;
    const auto x = askDirection("x'Axis direction", usual, answers);
    if (!x) return false;
    const auto y = askDirection("y'Axis direction", usual, answers);
    if (!y) return false;
    std::array<float, 12> axes{};
    if (LOCSYS(origin, *x, *y, tolerance, axes) == 0) {
      TransformSettings& settings = TRANSFORMSETTINGS;
      settings.systemKind = cartesianSystem;
      // With the origin as P1 the two directions are at the same time the points P2 and P3.
      settings.P1 = origin;
      settings.P2 = *x;
      settings.P3 = *y;
      return true;
    }
    refuseAnswers(asError, {"LOCAL COORDINATE SYSTEM UNDEFINED."}, answers);
  }
}

bool askCylindrical(int usual) {
  TransformSettings& settings = TRANSFORMSETTINGS;
  const auto point = askVector({"X-coordinate", "Y-coordinate", "Z-coordinate"});
  if (!point) return false;
  int answers = 0;
  const auto direction = askDirection("Axial direction", usual, answers);
  if (!direction) return false;
  settings.systemKind = cylindricalSystem;
  settings.P1 = *point;
  // The system is defined by points, so the direction is added to the point on the axis: (1, 2, 0)
  // with Z-AXIS gives P2 = (1, 2, 1). P3 isn't set for a cylinder.
  settings.P2 = sum(*point, *direction);
  return true;
}

bool askSpherical(int usual) {
  TransformSettings& settings = TRANSFORMSETTINGS;
  const auto centre =
      askVector({"Centrum X-coordinate", "Centrum Y-coordinate", "Centrum Z-coordinate"});
  if (!centre) return false;
  int answers = 0;
  const auto direction = askDirection("Polar direction", usual, answers);
  if (!direction) return false;
  settings.systemKind = sphericalSystem;
  settings.P1 = *centre;
  // The polar direction goes into P3, not into P2 as the axis of a cylinder does.
  settings.P3 = sum(*centre, *direction);
  return true;
}

bool askReference() {
  constexpr int topLevel = 1, local = 2;
  bool& isTopLevel = TRANSFORMSETTINGS.isTopLevel;
  int answer = 0;
  if (!askAlternative(answer, isTopLevel ? topLevel : local, "Reference system",
                      {"GLOBAL-TOPLEVEL", "LOCAL-SUPERELEMENT"}))
    return false;
  isTopLevel = answer == topLevel;
  // Tells the END of the dialogue that the journal has a REFERENCE already.
  TRANSFORMSETTINGS.isReferenceGiven = true;
  return true;
}

// `available`: the first-level superelements of the working file; a file without a hierarchy has
// none, but one of number 0.
void choose(const std::vector<int>& selected, const std::vector<int>& available) {
  TransformSettings& settings = TRANSFORMSETTINGS;
  settings.superelements = selected;
  // An empty list would mean no work at all; 0 stands for the one superelement of a file without a
  // hierarchy.
  if (settings.superelements.empty()) settings.superelements = {0};
  // Model and list are kept with the choice, so that TRMAIN can see later whether it still fits.
  settings.chosenIn = WORKINGMODEL;
  settings.chosenFrom = available;
}

bool askSuperelements(const std::vector<int>& available) {
  if (KIFLST(-1, available) != 0) return false;
  std::vector<int> selected;
  SELSUP(available, selected);
  // An empty selection ends the command as an abort does; the earlier choice stays.
  if (TRMNAT() || selected.empty()) return false;
  choose(selected, available);
  return true;
}

// Leads through the options and proposes the next one each time: after a system the reference,
// then the selection, then END. The answers go to TRANSFORMSETTINGS; the object itself keeps what
// holds for this run, namely whether an element set was named and whether anything was selected.
// It refers to the list of superelements without copying it, so the list has to outlive it.
class Dialogue {
 public:
  explicit Dialogue(const std::vector<int>& available) : available_(available) {}
  // True when the stresses are to be transformed, false when the user ended the command.
  bool run() {
    for (;;) {
      int option = 0;
      if (!askAlternative(option, usual_, "Option",
                          {"CARTESIAN", "CYLINDRICAL", "SPHERICAL", "REFERENCE", "SELECT", "END"}))
        return false;
      // A settled option is logged at once, and the question comes again. An abort within it ends
      // the dialogue.
      if (option != end) {
        if (!settle(option)) return false;
        WRTLOG();
        continue;
      }
      // END is accepted once a system is known, be it from an earlier run; otherwise it is refused
      // and the question is repeated.
      if (TRANSFORMSETTINGS.systemKind != noSystem) {
        // The runs of a journal are run again as one: the one before may leave another reference.
        if (!std::exchange(TRANSFORMSETTINGS.isReferenceGiven, true))
          replaceEchoedItem("REFERENCE LOCAL-SUPERELEMENT END");
        WRTLOG();
        return true;
      }
      refuseAnswers(asHarmless, {"New local coordinate system", "must be specified first."});
    }
  }
  bool usesSet() const { return usesSet_; }
  bool hasSelected() const { return hasSelected_; }

 private:
  bool settle(int option) {
    // Taken before the next line overwrites the proposal, as the questions of the systems get the
    // old one.
    const int before = usual_;
    // Relies on the order of Option, in which the three systems come first. Set before the switch,
    // because askSelection may replace it.
    usual_ = option <= spherical ? reference : selectElements;
    switch (option) {
      case cartesian:
        return askCartesian(before);
      case cylindrical:
        return askCylindrical(before);
      case spherical:
        return askSpherical(before);
      case reference:
        return askReference();
      default:
        return askSelection();
    }
  }
  bool askSelection() {
    int answer = 0;
    if (!askAlternative(answer, usualSelection_, "Select", {"ELEMENT-SET", "SUPERELEMENT"}))
      return false;
    if (answer == superelement) {
      if (!askSuperelements(available_)) return false;
      hasSelected_ = true;
      // With superelements chosen nothing is left to ask but the system, if there is none yet.
      // After an element set SELECT stays the proposal, now with SUPERELEMENT.
      usual_ = TRANSFORMSETTINGS.systemKind != noSystem ? end : cartesian;
      usualSelection_ = elementSet;
      return true;
    }
    std::string& name = TRANSFORMSETTINGS.setName;
    // The earlier name is both the proposal and the place of the answer.
    if (!askText(name, name, "SELECTION-SET-NAME")) return false;
    usesSet_ = hasSelected_ = true;
    usualSelection_ = superelement;
    return true;
  }

  enum Selection { elementSet = 1, superelement };
  const std::vector<int>& available_;
  // The kind of the earlier system serves as an option number here, so both numberings have to
  // agree for the three systems.
  int usual_ =
      TRANSFORMSETTINGS.systemKind != noSystem ? TRANSFORMSETTINGS.systemKind : cylindrical;
  int usualSelection_ = elementSet;
  bool usesSet_ = false, hasSelected_ = false;
};

// ---- The superelements

struct Points {
  Vector P1, P2, P3;
};

using Transformation = std::array<float, 16>;  // 4 x 4, column by column

// Reads number 3 to 18 of a record. Its status.
int fetchTransformation(std::string_view group, int reference, Transformation& matrix) {
  Record record;
  const int status = fetchWhole(group, {reference}, record);
  constexpr std::size_t inFront = 2;
  // The copy needs 2 + 16 = 18 cells, also when the record that was read is shorter.
  record.reserveCells(inFront + matrix.size());
  // With another status the matrix keeps what it had, so callers have to look at the status first.
  if (status == 0) std::copy_n(record.cells().begin() + inFront, matrix.size(), matrix.begin());
  return status;
}

// Known and Guessed lead to a task, the latter with a note. Missing leaves one superelement as it
// is while the others go on; Unreadable stops the whole command.
enum class Axes { Known, Guessed, Missing, Unreadable };

// From the axes of the top superelement to those of the current one, as the hierarchy has it: the
// product of all transformations on the way down. Where none is named, two are taken to be the
// same. Unreadable: it was told.
Axes transformationInHierarchy(int superelement, Transformation& fromTop) {
  constexpr std::size_t size = 4;
  // Starts as the identity, which is also the answer for superelement 0 and for a file without a
  // hierarchy. The product is formed in double and rounded to float once, at the end.
  std::array<double, size * size> product{};
  for (std::size_t i = 0; i < size; ++i) product[i * size + i] = 1;
  bool isGuess = false;
  // References already visited. A hierarchy that leads back into itself would otherwise keep the
  // loop going forever.
  std::set<int> passed;
  RecordReader reader;
  for (int reference = superelement; reference > 0;) {
    HIERARCH place;
    const int status = reader.fetch(place, {reference});
    if (!isUsable(status, HIERARCH::datatype, reference)) return Axes::Unreadable;
    if (status == noPointerTable) break;  // a model of one part
    // Reached with a record that isn't there or with a superelement met for the second time; in
    // both cases the way to the top is unknown.
    if (status != 0 || !passed.insert(reference).second) return Axes::Missing;
    reference = place.parent;
    if (reference == 0) break;  // nothing is above the top one
    if (place.transformation == 0) {
      // The identity is assumed for this step, so the product stays as it is and the walk goes on
      // with the parent.
      isGuess = true;
      continue;
    }
    Transformation matrix{};
    const int found = fetchTransformation("HSUPTRAN", place.transformation, matrix);
    if (!isUsable(found, "HSUPTRAN", place.transformation)) return Axes::Unreadable;
    if (found != 0) return Axes::Missing;
    // A copy, because product is overwritten while it is being multiplied.
    const std::array<double, size* size> below = product;
    for (std::size_t column = 0; column < size; ++column) {
      for (std::size_t row = 0; row < size; ++row) {
        // New product = below * matrix, both column by column. The walk goes upwards, so the
        // matrix of a higher level is multiplied on the right and acts on a point first: for 1
        // below 2 below the top it is T1 * T2.
        double& sum = product[column * size + row] = 0;
        for (std::size_t k = 0; k < size; ++k)
          sum += below[k * size + row] * matrix[column * size + k];
      }
    }
  }
  std::ranges::copy(product, fromTop.begin());
  return isGuess ? Axes::Guessed : Axes::Known;
}

// The definition points in the current superelement's coordinates.
Axes findPoints(int superelement, Points& points) {
  const TransformSettings& settings = TRANSFORMSETTINGS;
  points = {settings.P1, settings.P2, settings.P3};
  // Points given in the superelement's own system are used as they are.
  if (!settings.isTopLevel) return Axes::Known;
  Transformation fromTop{};
  const int status = fetchTransformation("RSUPTRAN", 1, fromTop);
  if (!isUsable(status, "RSUPTRAN", 1)) return Axes::Unreadable;
  // The superelement's own record from the top level comes first; the hierarchy is asked when
  // there is none.
  const Axes axes = status == 0 ? Axes::Known : transformationInHierarchy(superelement, fromTop);
  if (axes == Axes::Missing || axes == Axes::Unreadable) return axes;
  constexpr std::size_t size = 4;
  for (Vector* point : {&points.P1, &points.P2, &points.P3}) {
    // The fourth component 1 lets the translation act too. P1 is moved together with the others,
    // so the differences between the points, which hold the directions, are turned but not
    // shifted.
    const std::array<float, size> given = {(*point)[0], (*point)[1], (*point)[2], 1.0F};
    std::array<float, size> moved{};
    MXMUL4(fromTop, size, size, size, given, moved, 1);
    std::copy_n(moved.begin(), point->size(), point->begin());
  }
  return axes;
}

// What a superelement has to transform, looked up before anything is changed.
struct Task {
  int superelement = 0;
  int cases = 0, alternatives = 0;  // the largest references of result cases and stress points
  int set = 0;                      // of elements, 0 all
  Points points;
};

// Whether the current superelement has results that are to be transformed. False in `isRead` after
// a report.
bool hasResults(Task& task, bool& isRead) {
  int records = 0;
  // Besides the count this sets task.cases, the highest result case, up to which TRSTRS will go.
  isRead = isUsable(RECCNT("RDRESREF", records, task.cases), "RDRESREF");
  if (!isRead) return false;
  if (records > 0) {
    say(asText, "... FOUND $$$$$ RESULTCASE(S)", records);
    return true;
  }
  say(asText, "... NO RESULTS FOUND.");
  // Without result cases the superelement still counts when it has surface loads and S-LOAD is
  // among the element results. task.cases is then not raised by any case.
  int surfaceLoads = 0, isSelected = 0;
  isRead = isUsable(RECCNT("BEUSLO", records, surfaceLoads), "BEUSLO");
  // Also switches TRANSFORMSETTINGS.pointKind to ELEMENT.
  SELKND("ELEMENT", "S-LOAD", isSelected);
  return isRead && surfaceLoads > 0 && isSelected > 0;
}

// What TRANSFORM is to do. Some superelements can't be turned, as nobody knows how they stand, and
// of some it is a guess.
struct Plan {
  std::vector<Task> tasks;
  std::vector<int> withoutAxes, withGuess;
};

void tellAxes(const Plan& plan) {
  const auto listed = [](const std::vector<int>& references) {
    std::string text;
    // Puts a comma in front of each number but the first: 3 and 7 become "3, 7".
    for (const int one : references) text += (text.empty() ? "" : ", ") + std::to_string(one);
    return text;
  };
  if (!plan.withGuess.empty()) {  // as the hierarchy has it when it names none
    say(asHarmless,
        {"NOTE: SUPERELEMENTS WITHOUT A TRANSFORMATION FROM THE TOP LEVEL: {}",
         "      THEIR AXES ARE TAKEN TO BE THOSE OF THE ONE ABOVE THEM."},
        listed(plan.withGuess));
  }
  if (!plan.withoutAxes.empty()) {
    say(asLost(plan.withoutAxes.size()),
        {"WARNING: A TRANSFORMATION FROM THE TOP LEVEL IS MISSING, AND NOTHING TELLS HOW THESE",
         "SUPERELEMENTS STAND: {}", "THEIR STRESSES KEEP THEIR AXES."},
        listed(plan.withoutAxes));
  }
}

// Adds a task when there are stresses and all that is needed to turn them. False after a report.
bool planSuperelement(int superelement, bool usesSet, Plan& plan) {
  // Without data in the working file it has no results either.
  Task task{superelement};
  if (!isUsable(CSEL73(task.superelement), "SUPERELEMENT", superelement)) return false;
  bool isRead = true;
  int member = 0, records = 0;
  if (!hasResults(task, isRead)) return isRead;
  // A set that this superelement doesn't have is no error, as another one may have it.
  // transformAll reports it when no task comes of any.
  if (usesSet && TRSETS(TRANSFORMSETTINGS.setName, task.set, 0, member) != 0) return true;
  // RECCNT counts the point records and finds their highest alternative; checkStresses then
  // overwrites records with the number of stress records, which is what the next test looks at.
  if (!isUsable(RECCNT("RDPOINTS", records, task.alternatives), "RDPOINTS") ||
      checkStresses(records) != 0)
    return false;
  if (records == 0) return true;
  const Axes axes = findPoints(superelement, task.points);
  if (axes == Axes::Missing) {
    plan.withoutAxes.push_back(superelement);
  } else {
    plan.tasks.push_back(task);
  }
  // A guessed superelement has its task already; this list serves the note of tellAxes.
  if (axes == Axes::Guessed) plan.withGuess.push_back(superelement);
  return axes != Axes::Unreadable;
}

// False after a report. Records are turned in their place: what was turned is given up then.
bool transformSuperelement(const Task& task) {
  // A copy, since CSEL73 takes its argument by reference and the task is constant.
  int current = task.superelement;
  if (!isUsable(CSEL73(current), "SUPERELEMENT", current)) return false;
  // The numbers come from the planning pass, so nothing may add result cases or stress points in
  // between.
  const int status = TRSTRS(task.cases, task.alternatives, TRANSFORMSETTINGS.systemKind, task.set,
                            task.points.P1, task.points.P2, task.points.P3);
  // Data groups may be new.
  if (status == 0 && savedSuperelement(current)) return true;
  // Reached when the turning broke off or the result could not be saved.
  returnToSavedData(routine);
  giveUpCommand();
  return false;
}

int transformAll(const std::vector<int>& superelements, bool usesSet) {
  Plan plan;
  // Refers to the list inside plan, so it shows the tasks added below.
  const std::vector<Task>& tasks = plan.tasks;
  int done = 0;
  for (const int superelement : superelements) {
    say(asText, "SUPERELEMENT LOOP TRMAIN ISLCT $$$$$$$$.", ++done);
    // One superelement that can't be read refuses the whole command, which costs nothing here, as
    // no record has been changed yet.
    if (!planSuperelement(superelement, usesSet, plan)) {
      say(asError, "NOTHING IS TRANSFORMED.");
      return -1;
    }
  }
  tellAxes(plan);
  for (const Task& task : tasks)
    if (TRMNAT() || !transformSuperelement(task)) return -1;
  if (!useTopSuperelement()) return -1;
  // The reasons for an empty list go from the special to the general: missing axes, which tellAxes
  // has explained, then a set without stresses, then no stresses at all.
  if (tasks.empty() && !plan.withoutAxes.empty()) {
    say(asError, "NOTHING IS TRANSFORMED.");
  } else if (tasks.empty() && usesSet) {
    say(asError,
        {"NO STRESSES ARE FOUND IN ELEMENTS OF THIS SET, NOTHING IS TRANSFORMED.", "SET = {}"},
        TRANSFORMSETTINGS.setName);
  } else if (tasks.empty()) {
    say(asError, "NO STRESSES ARE FOUND, NOTHING IS TRANSFORMED.");
  }
  return tasks.empty() ? -1 : 0;
}

}  // namespace

int TRMAIN() {
  constexpr std::string_view noData = "ERROR: No input data read, use READ command.";
  if (!WORKINGFILE.hasData && WORKINGFILE.mode == scratchFile) {
    say(asError, noData);
    return -1;
  }
  if (!mayChangeWorkingFile("TRANSFORM command cannot be used.")) return -1;

  useWorkingFile(routine);
  int top = 0;
  const int selected = CSEL73(top);
  if (selected == referenceNotFound) {  // a new working file
    say(asError, noData);
    return -1;
  }
  // isUsable lets a positive status pass, as for a group that isn't there. The sign is forced here
  // so that any status but 0 is refused.
  if (!isUsable(-std::abs(selected), "SUPERELEMENT")) return -1;
  std::vector<int> available;
  if (GESLST(1, available) != 0) return -1;
  TransformSettings& settings = TRANSFORMSETTINGS;
  Dialogue dialogue(available);
  const bool isReady = dialogue.run();
  // An element set holds for one run. The note appears when the last one was chosen in this model
  // and nothing was selected this time.
  if (isReady && !dialogue.hasSelected() && settings.setChosenIn == WORKINGMODEL) {
    say(asNews,
        {"NOTE: THE ELEMENT SET {} WAS CHOSEN FOR THE TRANSFORM BEFORE ALONE.",
         "      THIS ONE TURNS THE STRESSES OF ALL ELEMENTS."},
        settings.setName);
  }
  // A run without a set clears the mark, so the note doesn't come again. A dialogue that was ended
  // without naming a set leaves it.
  if (isReady || dialogue.usesSet()) settings.setChosenIn = dialogue.usesSet() ? WORKINGMODEL : 0;
  if (!isReady) return 0;

  // The earlier choice is used again if it was made in this model and from the same list;
  // otherwise all superelements are taken. An empty list becomes {0} in choose.
  if (settings.superelements.empty() || settings.chosenIn != WORKINGMODEL ||
      settings.chosenFrom != available)
    choose(available, available);
  return transformAll(settings.superelements, dialogue.usesSet());
}

int GSUPID(int IHREF, std::string& NAME, int& INDEX) {
  RecordReader reader;
  // Index 1 is set beforehand for a superelement without a hierarchy record; its type then comes
  // from IDENT.
  HIERARCH superelement{.index = 1};
  if (reader.fetch(superelement, {IHREF}) != 0) {
    IDENT identification;
    if (!isUsable(reader.fetch(identification, {1}), "IDENT")) return -1;
    superelement.type = identification.type;
  }
  const int type = superelement.type;
  INDEX = superelement.index;
  // Without a type there is no index either: the name is SEL and INDEX 0. Type 12 gives the name
  // T12. On -1 both arguments are left unchanged.
  if (type < 1) INDEX = 0;
  NAME = type < 1 ? "SEL" : "T" + std::to_string(type);
  return 0;
}

void SELKND(std::string_view POINTKIND, std::string_view RESKIND, int& FOUND) {
  constexpr std::array<std::string_view, 3> pointKinds = {"GAUSSIAN", "ELEMENT", "NODAL"};
  constexpr std::size_t averagedSurface = 3;
  const auto kind = std::ranges::find(pointKinds, POINTKIND);
  // Columns count from 0, so ELEMENT is 1. An unknown POINTKIND keeps the column of the last call,
  // which is then used below.
  if (kind != pointKinds.end())
    TRANSFORMSETTINGS.pointKind = static_cast<int>(kind - pointKinds.begin());
  if (RESKIND == "AVERAGED-SURFACE") {
    // At least 1, even when nothing is counted: 0 gives 1, 5 gives 5. FOUND is therefore more than
    // a yes or no here, unlike below.
    FOUND = std::max(1, WORKSTATE.resultPointCounts[averagedSurface]);
    return;
  }
  const std::size_t column = TRANSFORMSETTINGS.pointKind;
  // Keeps the count within the table of names, as first() must not be asked for more rows than
  // there are.
  const std::size_t count =
      std::clamp(WORKSTATE.resultPointCounts[column], 0, int(WORKSTATE.resultPointNames.size()));
  const auto names = std::span(WORKSTATE.resultPointNames).first(count);
  FOUND =
      std::ranges::any_of(names, [&](const auto& row) { return row[column] == RESKIND; }) ? 1 : 0;
}

}  // namespace quandel
