/*
 * Creates a file of wave responses from typed answers. createInterface opens the file, takes a
 * superelement, has RSTORF gather the dynamic cases and lets ResponseFile write the front;
 * writeAllResponses then repeats askType and respond until one of them stops. respond asks for an
 * element or node, reads what the waves offer for it, asks for points and component, and hands
 * over to write, which reads each case again and stores the values. ResponseDialogue holds the
 * state between the questions. Its cases must not change once begin has run, as their places are
 * the numbers in the file.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "foundation/elements/element_types.h"
#include "foundation/elements/kavel_types.h"
#include "foundation/elements/result_components.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/file_opening.h"
#include "operations/create/case_results.h"
#include "operations/create/create_commands.h"
#include "operations/create/dynamic_case_order.h"
#include "operations/create/model_choices.h"
#include "operations/create/point_layouts.h"
#include "operations/create/response_file.h"
#include "operations/create/result_case_attributes.h"
#include "operations/create/stress_measures.h"
#include "platform/io_status.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"

namespace quandel {
namespace {

constexpr std::string_view responseCommand = "CRTORF";

// --- values ---------------------------------------------------------------------------------

constexpr int allPoints = -1;

// What the user wants of an element or node.
struct PointChoice {
  enum Depth { atPoint, midplane, surface };  // through the thickness
  int point = 1;
  bool isEvery = false;    // one response for each point
  bool isLargest = false;  // one response: the point with the largest value in each case
  Depth depth = atPoint;
  int offered = 1;  // points that waves have
  bool isNode = false;
  bool isSolid = false;
};
// The points that the record of a case has.
struct CasePoints {
  int count = 1;
  // With eight points in two layers it is -4 or 4.
  int offset = 0;  // points in a layer; negative for the midplane, positive for the surface
};

// With an offset, the value comes from the point and its partner in the other layer, real and
// imaginary part each for itself. Stresses of 100 and 20 at such a pair give 60 in the midplane
// and 60 + 80 sqrt(3) / 2 = 129.28 at the surface beside the 100.
ComplexValue componentAt(const CaseResults& results, int component, int point,
                         const CasePoints& points) {
  ComplexValue own;
  (void)results.value(point, component, own);  // the point was checked when it was chosen
  if (points.offset == 0) return own;
  ComplexValue paired;
  (void)results.value(pairedPoint(point, points.offset, points.count), component, paired);
  return {static_cast<float>(throughThickness(own.re, paired.re, points.offset)),
          static_cast<float>(throughThickness(own.im, paired.im, points.offset))};
}

// Points are compared by amplitude, but the real and imaginary part are kept as they stand: of 5
// and 1 + 9i the second is larger, with 9.06. When all values are zero the point stays 0.
ResponseValue largestComponent(const CaseResults& results, int component,
                               const CasePoints& points) {
  ResponseValue largest;
  double magnitude = 0;
  for (int point = 1; point <= points.count; ++point) {
    const ComplexValue value = componentAt(results, component, point, points);
    const double size = std::hypot(double{value.re}, double{value.im});
    // Written this way round, the test also passes over a NaN, and the first of equal points
    // stays.
    if (!(size > magnitude)) continue;
    magnitude = size;
    largest = {point, value.re, value.im};
  }
  return largest;
}

// POINT may come in as allPoints. It is a copy, in which VMSMAX or PSTMAX leaves the point it
// found.
ResponseValue stressMeasure(const CaseResults& results, int measure, int point,
                            const CasePoints& points, bool isSolid) {
  int used = 0;
  std::vector<int> map;
  (void)STRMAP(results.components(), used, map);
  StressMaximum maximum;
  const int components = map.size(), complexFlag = results.isComplex() ? 1 : 0;
  if (measure == equivalentStressCode) {
    VMSMAX(results.numbers(), point, points.count, components, used, map, complexFlag,
           points.offset, maximum);
  } else {
    // A spatial set of components counts like a solid: a shell record with all six has a third
    // normal stress, which can be the principal one.
    PSTMAX(results.numbers(), point, points.count, components, used, map, complexFlag,
           points.offset, maximum, isSolid || isSpatial(results.components()));
  }
  // If no point was found, allPoints must not reach the file, so -1 becomes 0.
  return {std::max(point, 0), maximum.VRE, maximum.VIM};
}

// A measure goes first, because its code can be that of a stored component, and it looks for its
// largest value by itself. A component of a node is stored with point 0.
ResponseValue valueOf(const CaseResults& results, const Response& response, int point,
                      const PointChoice& choice, const CasePoints& points) {
  if (response.isMeasure)
    return stressMeasure(results, response.component, choice.isLargest ? allPoints : point, points,
                         choice.isSolid);
  if (choice.isLargest) return largestComponent(results, response.component, points);
  const ComplexValue value = componentAt(results, response.component, point, points);
  return {choice.isNode ? 0 : point, value.re, value.im};
}

// --- the dialogue ---------------------------------------------------------------------------

// Stop: ended by the user, or the file cannot be written.
enum class NextResponse { Continue, Stop };

// What waves have of an element or node: some may have other points and components than the first
// one, or none.
struct OfferedWaves {
  std::vector<int> components{};  // those of the first wave in front
  PointLayout layout{};           // with the points of all
  bool hasLayout = false;

  bool areComplete(bool isNode) const { return !components.empty() && (isNode || hasLayout); }
  void add(const CaseResults& results, const PointLayout* points) {
    // The menu becomes the union over the waves. Codes of later ones go behind, so the usual
    // answer 1 remains a component of the first wave that has results.
    for (const int component : results.components()) {
      if (std::ranges::find(components, component) == components.end())
        components.push_back(component);
    }
    if (points == nullptr) return;
    // The first layout gives the element type; later ones can only raise the points and layers.
    // Four points in one layer and eight in two make eight in two.
    if (!hasLayout) layout = *points;
    layout.points = std::max(layout.points, points->points);
    layout.layers = std::max(layout.layers, points->layers);
    hasLayout = true;
  }
};

// Keeps what outlives a single question: the cases, the lists of elements and nodes, the last one
// chosen and the failures. With hasFailed set the command returns -1, even when later responses
// are written.
struct ResponseDialogue {
  ResponseFile& output;
  std::vector<DynamicCase> cases{};
  std::vector<RDRESREF> withoutWave{};
  std::set<int> lost{};  // those of them that have results which were asked for
  std::array<std::vector<NumberedPart>, 3> parts{};  // by kind, read when first needed
  std::array<int, 3> lastPart{};
  bool hasFailed = false;  // told

  NextResponse askType(int& resultType, int& usual) const;
  NextResponse askPart(Response& response);
  NextResponse askPoints(const PointLayout& layout, PointChoice& points, int& answers) const;
  NextResponse fail() {
    hasFailed = true;
    return NextResponse::Stop;
  }
  NextResponse askComponent(Response& response, const OfferedWaves& offered) const;
  NextResponse findOffered(const Response& response, CaseResults& results,
                           OfferedWaves& offered) const;
  NextResponse write(const Response& response, const PointChoice& choice, CaseResults& results);
  void refuse(const Response& response, const PointChoice& choice, const RDRESREF& resultCase,
              int status);
  void tellMissing(const Response& response, const std::vector<const RDRESREF*>& missing) const;
  void tellLost() const;
  NextResponse respond(int resultType);
};

// USUAL comes from the first wave at the first question. After any answer it is END, so an empty
// answer then ends the dialogue.
NextResponse ResponseDialogue::askType(int& resultType, int& usual) const {
  Words menu;
  for (const ResultType& type : responseTypes) menu.emplace_back(type.name);
  menu.emplace_back("END");
  for (;;) {
    if (!askAlternative(resultType, usual, "SELECT TYPE OF RESULT", menu))
      return NextResponse::Stop;
    usual = menu.size();
    if (resultType == usual) return NextResponse::Stop;
    if (hasRecords(responseTypes[resultType - 1].definition)) return NextResponse::Continue;
    say(asHarmless, "NO SUCH RESULTS EXIST, PLEASE RESPECIFY.");
    NEWTRY(1);
  }
}

// The list of a kind is kept after it was read. A number that is not in it is asked again; only an
// accepted one becomes the next offer.
NextResponse ResponseDialogue::askPart(Response& response) {
  const PointKind kind = response.type().kind;
  const bool isNode = kind == nodePoint;
  std::vector<NumberedPart>& list = parts[kind];
  if (list.empty()) {
    if (EXTLST(kind, list) != 0) return fail();
    lastPart[kind] = list.empty() ? 1 : list.front().external;
  }
  for (;;) {
    if (!askInteger(response.external, lastPart[kind],
                    isNode ? "SELECT NODE NUMBER" : "SELECT ELEMENT NUMBER"))
      return NextResponse::Stop;
    response.internal = internalNumber(list, response.external);
    if (response.internal > 0) break;
    say(asHarmless, isNode ? "NODE DOES NOT EXIST, PLEASE RESPECIFY."
                           : "ELEMENT DOES NOT EXIST, PLEASE RESPECIFY.");
    NEWTRY(1);
  }
  lastPart[kind] = response.external;
  return NextResponse::Continue;
}

// ANSWERS grows by those given.
NextResponse ResponseDialogue::askPoints(const PointLayout& layout, PointChoice& points,
                                         int& answers) const {
  // The words have the numbers of their places in the menu; 0 stands for an answer that is a
  // number.
  enum Answer { onePoint = 0, every = 1, largest = 2, midplane = 3, surface = 4 };
  int dimension = 0;
  const bool isSurface = ELTDIM(layout.elementType, dimension) == 0 && dimension == 2;
  points.isSolid = dimension == 3;
  // Curved ones have points inside the thickness.
  Words menu = {"ALL", "MAX"};
  // Midplane and surface are formed from pairs of points, so they need exactly two layers.
  if (isSurface && layout.layers == 2) {
    menu.emplace_back("Midplane");
    if (layout.elementType == kavelTriangle6 || layout.elementType == kavelQuadrilateral8)
      menu.emplace_back("Surface-point");
  }

  std::string_view prompt = "SELECT INTEGRATION POINT/STATION NUMBER";
  for (;;) {
    NumberOrWord answer;
    if (!askNumberOrWord(answer, {1}, prompt, menu)) return NextResponse::Stop;
    // Each accepted word or number counts, as respond gives the sum to NEWTRY when the element has
    // to be asked again.
    ++answers;
    switch (answer.word) {
      case every:
        points.isEvery = true;
        return NextResponse::Continue;
      case largest:
        points.isLargest = true;
        return NextResponse::Continue;
      case midplane:
      case surface:
        // Only the depth is settled by this answer. The menu shrinks to ALL and MAX and the
        // question comes again, so MIDPLANE 5 and MIDPLANE MAX are possible, but no second depth.
        points.depth = answer.word == midplane ? PointChoice::midplane : PointChoice::surface;
        prompt = "POINT NUMBER";
        menu.resize(2);
        continue;
      default:
        break;
    }
    points.point = answer.number;
    if (points.point >= 1 && points.point <= layout.points) return NextResponse::Continue;
    say(asHarmless, "POINT DOES NOT EXIST, MIN=1, MAX= $$$$.", layout.points);
    NEWTRY(1);
    // The refused number no longer counts, while a word for the depth before it still does.
    --answers;
  }
}

// Names and codes run in parallel, stored components first. With three stored stresses, answer 4
// is VON-MISES and answer 5 PRINCIPAL.
NextResponse ResponseDialogue::askComponent(Response& response, const OfferedWaves& offered) const {
  const std::vector<int>& components = offered.components;
  std::vector<int> codes = components;
  Words menu = componentNames(response.type().componentType, codes);
  int used = 0;
  std::vector<int> map;
  (void)STRMAP(codes, used, map);
  if (response.resultType == Response::stresses && used > 0) {
    menu.insert(menu.end(), {"VON-MISES", "PRINCIPAL"});
    codes.insert(codes.end(), {equivalentStressCode, principalStressCode});
  }
  for (;;) {
    int answer = 1;
    if (!askAlternative(answer, 1, "SELECT RESULT COMPONENT", menu)) return NextResponse::Stop;
    response.component = codes[answer - 1];
    // Told by the place in the menu and not by the code, as a stored component can have the code
    // of a measure.
    response.isMeasure = answer > std::ssize(components);
    if (!response.isMeasure || std::ranges::none_of(components, isBeamStress))
      return NextResponse::Continue;
    say(asHarmless, "NO {} OF BENDING AND SHEAR STRESSES OF BEAMS, PLEASE RESPECIFY.",
        menu[answer - 1]);
    NEWTRY(1);
  }
}

// The points of the record in RESULTS. False when it has not all that is wanted.
bool findPoints(const CaseResults& results, const PointChoice& choice, PointLayouts& layouts,
                CasePoints& points) {
  if (choice.isNode) return results.points() > 0;
  // The layout is the one that this record names, which may differ from the offered one; if it is
  // not found, the record's own count of points holds.
  const PointLayout* layout = layouts.find(results.layout());
  points.count = layout != nullptr ? layout->points : results.points();
  if (choice.depth != PointChoice::atPoint) {
    if (layout == nullptr || layout->layers != 2) return false;
    points.offset = points.count / 2 * (choice.depth == PointChoice::midplane ? -1 : 1);
  }
  // A point through the thickness needs its partner too, so the record must then be complete. A
  // record with two of eight points can still serve for point 2, but not for ALL or MAX.
  const bool needsAll = choice.isEvery || choice.isLargest || points.offset != 0;
  return results.points() >= (needsAll ? points.count : choice.point) &&
         (choice.isEvery || choice.isLargest || choice.point <= points.count);
}

// The menu is a union over the waves, so this case may lack the component, or have beam stresses
// that rule out the measure.
bool hasComponent(const CaseResults& results, const Response& response) {
  if (!response.isMeasure) return results.hasComponent(response.component);
  int used = 0;
  std::vector<int> map;
  (void)STRMAP(results.components(), used, map);
  return used > 0 && std::ranges::none_of(results.components(), isBeamStress);
}

// A record that can't be read is no missing one.
void ResponseDialogue::refuse(const Response& response, const PointChoice& choice,
                              const RDRESREF& resultCase, int status) {
  say(asError,
      {"{}", "RESULTCASE $$$$$$ RUN $$$$ REFERENCE $$$$$$",
       "ERROR: ITS VALUES CAN'T BE READ. NO RESPONSE OF {} {} IS WRITTEN."},
      ETXT73(status), resultCase.number, resultCase.run, resultCase.reference, response.type().name,
      response.external);
  hasFailed = true;
  // ALL on an element with eight offered points skips eight numbers, other choices one.
  output.responses += choice.isEvery ? choice.offered : 1;  // the next ones keep their numbers
}

void ResponseDialogue::tellMissing(const Response& response,
                                   const std::vector<const RDRESREF*>& missing) const {
  if (missing.empty()) return;
  // The responses are stored only after this, so the number of the first one is still one ahead.
  sayOfCases(asLost(missing.size()), "WARNING: {} WAVES HAVE NO VALUE FOR {} {}, RESPONSE {}:",
             {missing.size(), response.type().name, response.external, output.responses + 1},
             missing);
}

void ResponseDialogue::tellLost() const {
  std::vector<const RDRESREF*> leftOut;
  for (const RDRESREF& one : withoutWave) {
    if (lost.contains(one.reference)) leftOut.push_back(&one);
  }
  if (leftOut.empty()) return;
  sayOfCases(asLost(leftOut.size()),
             "WARNING: {} RESULT CASES ARE MISSING IN THE RESPONSES:", {leftOut.size()}, leftOut,
             {"NOTHING TELLS DIRECTION AND FREQUENCY OF THEIR WAVES."});
}

// Reads all cases before it stores anything: a record that cannot be read drops the whole
// response, and the number of points is known only at the end. After such a refusal the answer is
// Continue, so the next question follows.
NextResponse ResponseDialogue::write(const Response& response, const PointChoice& choice,
                                     CaseResults& results) {
  // The outer index is the point, the inner one the case. An empty entry means that the case has
  // no value there.
  std::vector<std::vector<std::optional<ResponseValue>>> values;  // of each point in each case
  // ofOthers serves the search alone. layouts gets only records whose values are used, so that
  // refused records and cases without a wave do not enter the comparison of places and axes.
  PointLayouts layouts(response.internal), ofOthers(response.internal);
  NodeAxes nodeAxes(response.internal);
  std::vector<const RDRESREF*> missing;
  std::vector<std::size_t> pointsOf(cases.size());
  // Each call reads into the same RESULTS, so values have to be taken before the next one.
  const auto find = [&](const RDRESREF& resultCase, CasePoints& points, int& status) {
    status = results.read(resultCase, response.internal);
    return status == 0 && hasComponent(results, response) &&
           findPoints(results, choice, ofOthers, points);
  };
  int status = 0;
  for (std::size_t k = 0; k < cases.size(); ++k) {
    if (TRMNAT()) return NextResponse::Stop;
    const RDRESREF& resultCase = cases[k].resultCase;
    CasePoints points;
    if (!find(resultCase, points, status)) {
      // A negative status is a failure; otherwise this case merely has no such value.
      if (status >= 0) continue;
      refuse(response, choice, resultCase, status);
      return NextResponse::Continue;
    }
    if (choice.isNode)
      nodeAxes.add(results.hasOwnAxes());
    else
      (void)layouts.find(results.layout());
    // A single point, or MAX, makes the range one long, and it lands in row 0 whatever its number.
    const int first = choice.isEvery ? 1 : choice.point,
              last = choice.isEvery ? points.count : choice.point;
    pointsOf[k] = last - first + 1;
    while (values.size() < pointsOf[k]) values.emplace_back(cases.size());
    for (int point = first; point <= last; ++point)
      values[point - first][k] = valueOf(results, response, point, choice, points);
  }
  // A second loop, because a later case can still add rows. With four points in case 1 and eight
  // in case 2, only now is it clear that case 1 lacks four.
  for (std::size_t k = 0; k < cases.size(); ++k) {
    const RDRESREF& resultCase = cases[k].resultCase;
    const bool isKnown = !missing.empty() && missing.back()->reference == resultCase.reference;
    // At least one row is expected, so that all cases are told when none has a value.
    if (pointsOf[k] < std::max<std::size_t>(values.size(), 1) && !isKnown)
      missing.push_back(&resultCase);
  }
  tellMissing(response, missing);
  for (const RDRESREF& one : withoutWave) {
    CasePoints points;
    // Nothing is written from these cases. The search overwrites RESULTS, which the values above
    // no longer need.
    if (find(one, points, status)) lost.insert(one.reference);
  }
  // Midplane and surface take two points and ALL may take more, so 0 is passed instead of one
  // point. MAX is left out, as it names its point in each case.
  const bool isOnePoint = !choice.isEvery && choice.depth == PointChoice::atPoint;
  if (!choice.isLargest && !layouts.placesAgree(isOnePoint ? choice.point : 0))
    tellOtherPlaces(response.external);
  // Equivalent and principal stresses do not depend on the axes.
  const bool haveSameAxes =
      response.isMeasure ||
      (choice.isNode ? nodeAxes.agree(response.component)
                     : layouts.axesAgree(response.type().componentType, response.component));
  if (!haveSameAxes) tellOtherAxes(choice.isNode ? "NODE" : "ELEMENT", response.external);
  if (values.empty()) ++output.responses;  // the next ones keep their numbers
  for (const auto& ofPoint : values) {
    if (!output.store(response, cases, ofPoint)) return NextResponse::Stop;
  }
  return NextResponse::Continue;
}

NextResponse ResponseDialogue::findOffered(const Response& response, CaseResults& results,
                                           OfferedWaves& offered) const {
  PointLayouts layouts(response.internal);
  const bool isNode = response.type().kind == nodePoint;
  // All waves are read, since a later one may have more points or components. Records that fail
  // here are passed over; write meets them again and refuses them.
  for (const DynamicCase& one : cases) {
    if (TRMNAT()) return NextResponse::Stop;
    if (results.read(one.resultCase, response.internal) == 0 && results.points() > 0)
      offered.add(results, isNode ? nullptr : layouts.find(results.layout()));
  }
  // Taken when no wave names a layout that is found. If this one is absent too, hasLayout stays
  // false and respond asks for another element.
  constexpr int usualLayout = 1;
  if (isNode || offered.hasLayout) return NextResponse::Continue;
  if (const PointLayout* usual = layouts.find(usualLayout)) offered.add(results, usual);
  return NextResponse::Continue;
}

// The responses of one choice of type, element or node, points and component.
NextResponse ResponseDialogue::respond(int resultType) {
  Response response{resultType};
  CaseResults results(response.type());
  const bool isNode = response.type().kind == nodePoint;
  for (;;) {
    if (askPart(response) == NextResponse::Stop) return NextResponse::Stop;
    OfferedWaves offered;
    if (findOffered(response, results, offered) == NextResponse::Stop) return NextResponse::Stop;
    // The element or node is the first answer; those of askPoints are added, so that all of them
    // are asked again together.
    int answers = 1;
    PointChoice choice{.offered = std::max(offered.layout.points, 1), .isNode = isNode};
    if (offered.hasLayout && askPoints(offered.layout, choice, answers) == NextResponse::Stop)
      return NextResponse::Stop;
    if (offered.areComplete(isNode)) {
      if (askComponent(response, offered) == NextResponse::Stop) return NextResponse::Stop;
      return write(response, choice, results);
    }
    say(asHarmless, isNode ? "Results not available for node, please respecify."
                           : "Results not available for element, please respecify.");
    NEWTRY(answers);
  }
}

// Groups the cases by the keys of both values, so that waves which differ only by rounding fall
// together. The keys come from WaveValues, as in the numbering of begin.
void tellRepeatedWaves(const std::vector<DynamicCase>& cases) {
  const WaveValues directions(cases, &DynamicCase::direction),
      frequencies(cases, &DynamicCase::frequency);
  std::map<std::pair<int, int>, std::vector<const DynamicCase*>> byWave;
  for (const DynamicCase& one : cases) {
    std::vector<const DynamicCase*>& same =
        byWave[{directions.keyOf(one.direction.value), frequencies.keyOf(one.frequency.value)}];
    // A case may stand there by itself and by its load case.
    if (same.empty() || same.back()->resultCase.reference != one.resultCase.reference)
      same.push_back(&one);
  }
  for (const auto& [wave, same] : byWave) {
    std::vector<const RDRESREF*> resultCases;
    for (const DynamicCase* one : same) resultCases.push_back(&one->resultCase);
    tellRepeatedValue("WAVE",
                      "DIRECTION " + MessageValue(same.front()->direction.value).plain() +
                          ", FREQUENCY " + MessageValue(same.front()->frequency.value).plain(),
                      resultCases);
  }
}

// Offers stresses if the first wave has them, else forces, else displacements. Needs at least one
// case, which createInterface has checked.
void writeAllResponses(ResponseDialogue& dialogue) {
  // What the first wave has.
  int usual = Response::displacements;
  for (const int type : {Response::forces, Response::stresses}) {
    if (hasResultsOf(dialogue.cases.front().resultCase.reference, responseTypes[type - 1].results))
      usual = type;
  }
  for (;;) {
    int resultType = usual;
    if (dialogue.askType(resultType, usual) == NextResponse::Stop) return;
    if (dialogue.respond(resultType) == NextResponse::Stop) return;
  }
}

// Asks for the file and creates it. False when there is none; STATUS tells whether that is a
// failure.
bool createFile(bool isTorf, std::string& prefix, int& status) {
  std::string extension, form, name = "G1";
  GETFXT(isTorf ? femFormatted : kifFormatted, extension, form);
  // Stays 0 when the user leaves a question, and becomes -1 only if the file cannot be opened.
  status = 0;
  if (!askFilePrefix(prefix, prefix,
                     isTorf ? "GLOBAL RESPONSE FILE PREFIX" : "HYDRODYNAMIC RESPONSE FILE PREFIX"))
    return false;
  name = nameToOffer(prefix, name, extension);
  if (!askFileName(name, name,
                   isTorf ? "GLOBAL REPONSE FILE NAME" : "HYDRODYNAMIC RESPONSE FILE NAME"))
    return false;
  const int unit = WORKSTATE.interfaceWrite;
  const int io = OPENRF(unit, prefix, name, extension, "NEW", form);
  if (io != ioSuccess) {
    say(asError, {"ERROR, UNABLE TO OPEN NEW FILE, IOSTAT= $$$$$$", "{}", "FILE NAME = {}"}, io,
        IOSTXT(io), fullFileName(prefix, name, extension));
    status = -1;
    return false;
  }
  if (!isTorf) selectFiles(responseCommand, workingFile, {unit, resultsFileKind(kifFormatted)});
  return true;
}

int createInterface(bool isTorf, std::string& prefix) {
  int status = 0;
  if (!createFile(isTorf, prefix, status)) return status;
  ResponseFile output{CreatedFile(WORKSTATE.interfaceWrite,
                                  isTorf ? CreatedFile::Form::Cards : CreatedFile::Form::Records),
                      isTorf};
  ResponseDialogue dialogue{output};
  std::optional<int> superelement;
  status =
      chooseSuperelement("SUPERELEMENT RESULTS DOES NOT EXIST, PLEASE RESPECIFY.", superelement);
  if (superelement) status = RSTORF(dialogue.cases, dialogue.withoutWave);
  if (superelement && status == 0) {
    if (dialogue.cases.empty()) {
      output.file.abandon("NO RELEVANT DYNAMIC RESULTS FOUND, COMMAND TERMINATED.");
    } else if (output.begin(dialogue.cases)) {
      tellRepeatedWaves(dialogue.cases);
      writeAllResponses(dialogue);
      dialogue.tellLost();
      // A dialogue in which no response was asked for leaves a file with the waves alone, which is
      // kept. One whose responses all came out without a record is abandoned.
      if (output.responses > 0 && output.written == 0)
        output.file.abandon("NONE OF THE RESPONSES COULD BE WRITTEN.");
    }
  }
  if (status != 0) output.file.abandon("THE RESULTS COULD NOT BE READ.");
  // finish stands first in the condition, so it runs even after a failure was told.
  return output.file.finish(output.written, CreatedFile::Parts::Together) && !dialogue.hasFailed
             ? status
             : -1;
}

}  // namespace

int CRTORF(int MODE, std::string& PREFIX) {
  useWorkingFile(responseCommand);
  const int status = createInterface(MODE == torfResponses, PREFIX);
  useWorkingFile(responseCommand);
  // The superelement chosen in the dialogue is left whatever the outcome; if that fails, -1
  // replaces the status.
  return useTopSuperelement() ? status : -1;
}

}  // namespace quandel
