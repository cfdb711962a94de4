/*
 * Makes series of results over time steps, frequencies or load parameters and writes them to a new
 * file. CRSERI has the superelement and the file chosen; nested questions then lead from the
 * domain to the type of results, the point and the component, and END goes back one level. For a
 * component, the values of the sorted cases are stored as ordinate, the matching abscissa is
 * stored or reused, and the definition that joins the two comes last. The counters in SeriesFile
 * number all three, and hasRefused carries a refusal on to the final status.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "database/results/exact_numbers.h"
#include "database/results/fetch_record.h"
#include "database/results/pointer_tables.h"
#include "database/results/read_in_sequence.h"
#include "database/results/superelement_selection.h"
#include "foundation/elements/result_components.h"
#include "foundation/messages/message_library.h"
#include "kiftool/damaged_data.h"
#include "kiftool/record_copy.h"
#include "kiftool/result_definitions.h"
#include "kiftool/whole_record.h"
#include "operations/create/case_results.h"
#include "operations/create/create_commands.h"
#include "operations/create/created_file.h"
#include "operations/create/model_choices.h"
#include "operations/create/point_layouts.h"
#include "operations/create/result_case_attributes.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"
#include "workspace/write_dialogue.h"

namespace quandel {
namespace {

constexpr std::string_view command = "CRSERI";

// The order is that of the menu: askType takes answer n for row n - 1, so answer 4 is
// NODAL-DISPLACEMENT. The nodal rows share RDNODRES and differ in the group of their values and in
// the component type.
constexpr ResultType resultTypes[] = {
    {"ELEMENT-STRESS", "RDSTRESS", "RVSTRESS", 4, elementPoint},
    {"ELEMENT-STRAIN", "RDSTRAIN", "RVSTRAIN", 5, elementPoint},
    {"ELEMENT-FORCE", "RDFORCES", "RVFORCES", 6, elementPoint},
    {"NODAL-DISPLACEMENT", "RDNODRES", "RVNODDIS", 1, nodePoint},
    {"NODAL-VELOCITY", "RDNODRES", "RVNODVEL", 2, nodePoint},
    {"NODAL-ACCELERATION", "RDNODRES", "RVNODACC", 3, nodePoint},
};

struct Domain {
  const char* name;
  int attribute;
};
// makeAllSeries offers these in this order and takes answer n for entry n - 1. findDomains passes
// over attributes that are not listed here.
constexpr Domain domains[] = {{"TIME-STEPS", caseAttribute::timeInstant},
                              {"RESPONSE-FREQUENCIES", caseAttribute::responseFrequency},
                              {"LOAD-PARAMETERS", caseAttribute::loadParameter}};

// --- the file -------------------------------------------------------------------------------

// Copies a data group of the model into the file. NREC: its records.
int CPYGRP(std::string_view NAME, int& NREC) {
  // The answer is 0 also when there is nothing to copy, because the group is unknown or has no
  // records: a model need not have every group that begin asks for.
  NREC = 0;
  const KnownGroup known = IDGR73(NAME);
  if (known.group == nullptr) return 0;
  const GroupSize size = groupSize(NAME);
  NREC = size.records;
  if (size.status != 0 || NREC <= 0) return 0;
  RecordCopier copier(SingleFamily::Base);
  return copyDataGroup(copier, *known.group);
}

// A series: what it is of, and where its values stand.
struct RDSERIES {
  static constexpr std::string_view datatype = "RDSERIES";
  int number = 0;
  int partKind = 0, part = 0;  // an element or a node, by its internal number
  int point = -1;              // of an element
  int attribute = 0;           // of the result cases, which is the abscissa
  int componentType = 0, component = 0;
  float smallest = 0, largest = 0;  // abscissa
  int values = 0;
  int abscissa = 0, ordinate = 0;  // of RVABSCIS and RVORDINA
  static void inOrder(auto& self, auto& cells) {
    // The order of these calls is the order of the cells in the record, with an unused one in
    // second place. Moving a member here changes the layout of the file; moving its declaration
    // does not.
    cells(self.number);
    cells.unused();
    cells(self.partKind, self.part, self.point, self.attribute, self.componentType, self.component);
    cells(self.smallest, self.largest, self.values, self.abscissa, self.ordinate);
  }
};

struct SeriesFile {
  CreatedFile file;
  // The three run apart. `series` rises only when a series is complete, so its numbers have no
  // gaps. `ordinate` rises with each component that is tried, and `abscissa` with each question
  // for a domain, so numbers of these may be missing in the file.
  int series = 0, abscissa = 0, ordinate = 0;  // used last

  bool copy(std::string_view group) {
    int records = 0;
    return file.check(CPYGRP(group, records));
  }
  bool createTable(std::string_view group) {
    return file.check(PTAB73(group, std::array{1, 1, 0}, 2));
  }
  bool begin() {
    // The first step that fails ends the chain, and createSeries then asks for no series at all.
    if (!copy("IDENT") || !copy("DATE")) return false;
    WRDATE();
    return copy("GNODE") && copy("GCOORD") && copy("GELMNT1") && createTable("RVABSCIS") &&
           createTable("RVORDINA");
  }
  // Values in as many records as they need. Those that belong together, `width` of them, stay
  // together.
  bool storeValues(std::string_view group, int identity, float complexFlag,
                   const std::vector<float>& values, std::size_t width) {
    constexpr std::size_t longest = 1024, inFront = 4;
    // Rounded down to a multiple of `width`, so that a real part is never parted from its
    // imaginary part. For widths 1 and 2 the room is 1020; a width of 8 would give 127 * 8 = 1016.
    const std::size_t room = (longest - inFront) / width * width;
    int part = 0;
    for (std::size_t at = 0; at < values.size(); at += room) {
      const std::size_t count = std::min(room, values.size() - at);
      // The first cell is the length of the record, these four cells included. 2500 real values
      // give parts 1, 2 and 3 with the lengths 1024, 1024 and 464.
      std::vector<float> record = {static_cast<float>(inFront + count),
                                   static_cast<float>(identity), static_cast<float>(++part),
                                   complexFlag};
      const auto first = values.begin() + at;
      record.insert(record.end(), first, first + count);
      if (!file.store(group, std::move(record))) return false;
    }
    return true;
  }
};

// --- one series -----------------------------------------------------------------------------

struct Abscissa {
  int number = 0, values = 0;
  float smallest = 0, largest = 0;
};

// The result cases of a domain in the order of its attribute.
struct Pass {
  // Made anew for each domain that is chosen. `cases` must keep its order once SRTRES has filled
  // it, because the keys of `abscissas` are places in it; the empty key stands for a series that
  // has all cases.
  int attribute = 0;
  std::string_view domain;
  std::vector<RDRESREF> cases;
  // Those in the file already, by the places of the cases that are left out.
  std::map<std::vector<std::size_t>, Abscissa> abscissas;
  // One complex case is enough to make all series of the pass complex, since every value of a
  // series needs the same width.
  bool isComplex() const {  // of real cases the imaginary part is 0
    return std::ranges::any_of(cases, [](const RDRESREF& one) { return one.complexFlag == 1; });
  }
};

float abscissaOf(const Pass& pass, const RDRESREF& resultCase) {
  int code = pass.attribute, number = 0;
  float value = 0;
  RESATR(code, resultCase, number, value);
  return value;
}

void tellRepeatedValues(const Pass& pass, std::string_view domain) {
  std::map<float, std::vector<const RDRESREF*>> byAbscissa;
  // Grouped by exactly equal values. Groups with a single case are handed on as well, so
  // tellRepeatedValue has to sort those out.
  for (const RDRESREF& one : pass.cases) byAbscissa[abscissaOf(pass, one)].push_back(&one);
  for (const auto& [value, cases] : byAbscissa) tellRepeatedValue(domain, value, cases);
}

bool isSameAbscissa(float one, float other) {  // of two analyses that have added up their steps
  // The tolerance is relative: 100 and 100.0009 are the same, as 0.0009 is below 0.001, but 100
  // and 100.002 are not. Two zeros agree, while 0 and any tiny other value do not.
  return std::abs(one - other) <= 0.00001F * std::max(std::abs(one), std::abs(other));
}

// A sum has a time of its own when its cases differ in nothing but their numbers. Cases of the same
// time can differ in the direction of their waves: the user may look for their sum among them.
// KNOWN: sums that were told.
void tellSumsWithout(const Pass& pass, std::set<int>& known) {
  // Looks for combined cases that the pass does not have although at least one of their basic
  // cases is in it. A sum of cases at 1.0 and 1.0 is expected to be there and told as news. One of
  // cases at 1.0 and 2.0, or with a basic case outside the pass, gets just a note.
  std::map<int, float> abscissas;
  for (const RDRESREF& one : pass.cases) abscissas[one.reference] = abscissaOf(pass, one);
  std::vector<RDRESREF> sums;
  const int status = forEachResultCase([&](const Record& record) {
    auto one = recordAs<RDRESREF>(record);
    if (one.isCombined() && !abscissas.contains(one.reference)) sums.push_back(std::move(one));
  });
  if (status != 0) return;  // it was told
  std::vector<const RDRESREF*> expected, others;
  // `sums` must not grow from here on, since `expected` and `others` point into it.
  for (const RDRESREF& sum : sums) {
    Record definition;
    if (fetchWhole(RDRESCMB::datatype, {sum.reference}, definition) != 0) continue;
    std::vector<float> own;
    const std::vector<BasicCase> cases = recordAs<RDRESCMB>(definition).cases;
    for (const BasicCase& basic : cases) {
      if (const auto found = abscissas.find(basic.reference); found != abscissas.end())
        own.push_back(found->second);
    }
    // The order of the two tests matters: a sum without any basic case in this domain is not
    // entered in `known`, so that it can still be told for another domain.
    if (own.empty() || !known.insert(sum.reference).second) continue;
    const bool haveSame = own.size() == cases.size() && std::ranges::all_of(own, [&](float one) {
                            return isSameAbscissa(one, own.front());
                          });
    (haveSame ? expected : others).push_back(&sum);
  }
  for (const auto& [meaning, leftOut] :
       {std::pair(asNews, &expected), std::pair(asNote, &others)}) {
    if (leftOut->empty()) continue;
    sayOfCases(meaning, "NOTE: SERIES OVER {} LEAVE OUT {} SUMS:", {pass.domain, leftOut->size()},
               *leftOut, {"THEIR CASES DIFFER, AND SO THEY HAVE NO SUCH VALUE OF THEIR OWN."});
  }
}

// The working file may have times with more digits than the series will have.
void noteLostTimes(const Pass& pass) {
  // Does something only for time instants, and only when the group is stored in double precision;
  // otherwise no digits get lost.
  constexpr std::size_t firstCard = 4;
  std::string group(RDRESREF::datatype);
  const DataGroup* stored = IDGR73(group).group;
  if (pass.attribute != caseAttribute::timeInstant || stored == nullptr || !stored->isDouble())
    return;
  if (SFIR73(group, 0) != 0) return;
  std::vector<double> record;
  for (int length = 0; readWhole(doubleReading, group, record, length).status == 0;) {
    // Records that end with the first card have no attributes to note. The test also makes sure
    // that record[2] and the part behind the first card exist.
    if (length <= static_cast<int>(firstCard)) continue;
    EXACTNUMBERS.beginTimes(-1, group, record[2]);
    EXACTNUMBERS.noteTimes(group, std::span(record).first(length).subspan(firstCard));
  }
}

struct Point {
  // The external number is what the user types and what messages show; results are read by the
  // internal one. `resultPoint` stays 1 for a node, which is never asked for it.
  int externalNumber = 0, internalNumber = 0;
  int resultPoint = 1;
};

// Stored, AllZero, Missing and Refused let the dialogue go on with the next component; BrokenOff
// and NotWritten end the command. Only Stored promises a complete ordinate in the file.
enum class Collected { Stored, AllZero, Missing, Refused, BrokenOff, NotWritten };

Collected refuseSeries(const RDRESREF& resultCase) {
  say(asError,
      {"ERROR: RESULTCASE $$$$$$ RUN $$$$ REFERENCE $$$$$$ HAS NO SUCH VALUE,",
       "       NO SERIES CREATED."},
      resultCase.number, resultCase.run, resultCase.reference);
  return Collected::Refused;
}

// What the values of a series have together.
struct SeriesMeaning {
  // Both are set up for the same internal number, but SERVAL fills just one of them: `axes` for a
  // node, `layouts` for an element.
  PointLayouts layouts;  // of an element
  NodeAxes axes;
  std::vector<std::size_t> leftOut{};  // places of the cases without the value

  explicit SeriesMeaning(int internalNumber) : layouts(internalNumber), axes(internalNumber) {}
};

// Collects a component over all cases that have it as ordinate IORD.
Collected SERVAL(CaseResults& results, const Pass& pass, const ResultType& type, const Point& point,
                 int component, int IORD, SeriesFile& output, SeriesMeaning& meaning) {
  // Decided for the whole pass before the first value, because a real case among complex ones must
  // add its imaginary 0, too.
  const bool isComplex = pass.isComplex();
  std::vector<float> values;
  bool hasValue = false;
  for (std::size_t k = 0; k < pass.cases.size(); ++k) {
    if (TRMNAT()) return Collected::BrokenOff;
    ComplexValue value;
    const int status = results.read(pass.cases[k], point.internalNumber);
    // A negative status gives up the whole series, while a positive one, or a component that is
    // not there, only leaves out this case.
    if (status < 0) return refuseSeries(pass.cases[k]);
    if (status != 0 || !results.value(point.resultPoint, component, value)) {
      // Places are added in rising order, which the binary search in SERABS relies on. Of five
      // cases with none for the third, leftOut is {2} and four values remain.
      meaning.leftOut.push_back(k);
      continue;
    }
    if (type.kind == nodePoint) {
      meaning.axes.add(results.hasOwnAxes());
    } else {
      (void)meaning.layouts.find(results.layout());
    }
    values.push_back(value.re);
    if (isComplex) values.push_back(value.im);
    hasValue = hasValue || value.re != 0 || value.im != 0;
  }
  // Has to come before the test for zeros: without any value hasValue is false as well, and the
  // series would be told as being all zero.
  if (values.empty()) return Collected::Missing;
  if (!hasValue) return Collected::AllZero;
  const bool isStored =
      output.storeValues("RVORDINA", IORD, isComplex ? 1.0F : 0.0F, values, isComplex ? 2 : 1);
  return isStored ? Collected::Stored : Collected::NotWritten;
}

void tellMeaning(const Pass& pass, const ResultType& type, const Point& point, int component,
                 const SeriesMeaning& meaning) {
  // Cases may give their components in different axes, or the same point number at different
  // places. The series is made all the same, and the user is told what its values don't have in
  // common.
  const bool haveSameAxes = type.kind == nodePoint
                                ? meaning.axes.agree(component)
                                : meaning.layouts.axesAgree(type.componentType, component);
  if (!meaning.layouts.placesAgree(point.resultPoint)) tellOtherPlaces(point.externalNumber);
  if (!haveSameAxes)
    tellOtherAxes(type.kind == nodePoint ? "NODE" : "ELEMENT", point.externalNumber);
  if (meaning.leftOut.empty()) return;
  const RDRESREF& first = pass.cases[meaning.leftOut.front()];
  say(asLost(meaning.leftOut.size()),
      {"WARNING: {} OF {} {} HAVE NO SUCH VALUE, THE SERIES GOES ON WITHOUT THEM.",
       "THE FIRST ONE: RESULTCASE $$$$$$ RUN $$$$ REFERENCE $$$$$$"},
      meaning.leftOut.size(), pass.cases.size(), pass.domain, first.number, first.run,
      first.reference);
}

// The abscissa of the cases that are not left out; null when it can't be written.
const Abscissa* SERABS(Pass& pass, const std::vector<std::size_t>& leftOut, SeriesFile& output) {
  // Series that leave out the same cases share one abscissa. If the first series is complete, the
  // second lacks place 3 and the third is complete again, two abscissas are written and the third
  // series points to the first one.
  const auto [known, isNew] = pass.abscissas.try_emplace(leftOut);
  Abscissa& abscissa = known->second;
  if (!isNew) return &abscissa;
  std::vector<float> values;
  for (std::size_t k = 0; k < pass.cases.size(); ++k) {
    if (!std::ranges::binary_search(leftOut, k)) values.push_back(abscissaOf(pass, pass.cases[k]));
  }
  // `values` can't be empty, which minmax requires: SERVAL answers Stored only when at least one
  // case was not left out.
  const auto [smallest, largest] = std::ranges::minmax(values);
  // The entry just made is counted already. The first abscissa of a pass takes the number that
  // makeAllSeries has set aside, and each further one raises it.
  if (pass.abscissas.size() > 1) ++output.abscissa;
  abscissa = {output.abscissa, int(values.size()), smallest, largest};
  // The pointer stays good while other entries are added, as a std::map does not move its
  // elements. After a failure the command ends, so the entry that was not written is not used
  // again.
  return output.storeValues("RVABSCIS", abscissa.number, 0, values, 1) ? &abscissa : nullptr;
}

bool storeDefinition(const Pass& pass, const Abscissa& abscissa, const ResultType& type,
                     const Point& point, int component, SeriesFile& output) {
  return output.file.store(RDSERIES{.number = output.series,
                                    .partKind = type.kind,
                                    .part = point.internalNumber,
                                    .point = type.kind == nodePoint ? -1 : point.resultPoint,
                                    .attribute = pass.attribute,
                                    .componentType = type.componentType,
                                    .component = component,
                                    .smallest = abscissa.smallest,
                                    .largest = abscissa.largest,
                                    .values = abscissa.values,
                                    .abscissa = abscissa.number,
                                    .ordinate = output.ordinate});
}

// --- the dialogue ---------------------------------------------------------------------------

enum class Next { Continue, Back, Stop };  // Stop: ended by the user, or the file cannot be written

struct Dialogue {
  SeriesFile& output;
  // The index is the PointKind. Reading the list once serves all later questions for points of
  // that kind.
  std::array<std::vector<NumberedPart>, 3> parts{};  // by kind, read when first needed
  // Stays set once a series or step was refused: the command then answers -1, even if other series
  // were written.
  bool hasRefused = false;
  std::set<int> sumsLeftOut{};         // their references
  std::vector<std::string> allZero{};  // series that are not made

  Next askType(int& resultType);
  Next askPoint(PointKind kind, Point& point);
  Next makeSeries(Pass& pass, const ResultType& type, const Point& point);
  Next create(Pass& pass, const ResultType& type, const Point& point, CaseResults& results,
              int component, const std::string& name);
  void tellAllZero() const;
};

Next Dialogue::askType(int& resultType) {
  Words menu;
  for (const ResultType& type : resultTypes) menu.emplace_back(type.name);
  menu.emplace_back("END");
  for (;;) {
    if (!askAlternative(resultType, noDefault, "SELECT TYPE OF RESULTS", menu)) return Next::Stop;
    // Answers count from 1, so the last one, END, equals the size of the menu.
    if (resultType == std::ssize(menu)) return Next::Back;
    if (hasRecords(resultTypes[resultType - 1].results)) return Next::Continue;
    say(asHarmless, "NO SUCH RESULTS DATA FOUND.");
    NEWTRY(1);
  }
}

Next Dialogue::askPoint(PointKind kind, Point& point) {
  const bool isNode = kind == nodePoint;
  std::vector<NumberedPart>& list = parts[kind];
  // A list that can't be read ends the command, since no external number could be turned into an
  // internal one.
  if (list.empty() && EXTLST(kind, list) != 0) {
    hasRefused = true;
    return Next::Stop;
  }
  for (;;) {
    NumberOrWord answer;
    if (!askNumberOrWord(answer, noDefault, isNode ? "SELECT NODE" : "SELECT ELEMENT NUMBER",
                         {"END"}))
      return Next::Stop;
    if (answer.word != 0) return Next::Back;
    point = {answer.number, internalNumber(list, answer.number)};
    if (point.internalNumber > 0) break;
    say(asHarmless, isNode ? "NODE DOES NOT EXIST" : "ELEMENT DOES NOT EXIST");
    NEWTRY(1);
  }
  if (isNode) return Next::Continue;
  // The number is taken as typed. Its range is known only after the results have been looked at,
  // so makeSeries checks it.
  const bool isAnswered = askInteger(point.resultPoint, noDefault, "SELECT RESULT POINT NUMBER");
  return isAnswered ? Next::Continue : Next::Stop;
}

Next Dialogue::create(Pass& pass, const ResultType& type, const Point& point, CaseResults& results,
                      int component, const std::string& name) {
  constexpr std::size_t shownName = 9;
  // Raised before anything is known about the values and not taken back when no series comes of
  // it.
  ++output.ordinate;
  // For point 2 of element 7 this begins with "ELEMENT-STRESS 7 2 "; for a node the point is left
  // out.
  const std::string title =
      std::string(type.name) + " " + std::to_string(point.externalNumber) + " " +
      (type.kind == nodePoint ? "" : std::to_string(point.resultPoint) + " ") + name;
  SeriesMeaning meaning(point.internalNumber);
  switch (SERVAL(results, pass, type, point, component, output.ordinate, output, meaning)) {
    case Collected::Stored:
      break;
    case Collected::AllZero:
      say(asHarmless, "ALL VALUES FOR ( $$$$$$$$$) ARE = 0.0, NO SERIES CREATED.",
          name.substr(0, shownName));
      allZero.push_back(title);
      return Next::Continue;
    case Collected::Missing:
      say(asLost(pass.cases.size()),
          {"WARNING: NONE OF {} {} HAS A VALUE FOR", "{}.",
           "NO SERIES CREATED, THE NEXT ONE TAKES ITS NUMBER."},
          pass.cases.size(), pass.domain, title);
      return Next::Continue;
    case Collected::Refused:
      hasRefused = true;
      return Next::Continue;
    case Collected::BrokenOff:
    case Collected::NotWritten:
      return Next::Stop;
  }
  tellMeaning(pass, type, point, component, meaning);
  const Abscissa* abscissa = SERABS(pass, meaning.leftOut, output);
  if (abscissa == nullptr) return Next::Stop;
  // Raised only now, behind all exits without a series, so that the next one takes the number. The
  // definition follows its ordinate and abscissa, and so refers to nothing that is not in the
  // file.
  ++output.series;
  if (!storeDefinition(pass, *abscissa, type, point, component, output)) return Next::Stop;
  say(asText, "SERIES CREATED FOR ( $$$$$$$$$) WITH IDENT = $$$$$$.", name.substr(0, shownName),
      output.series);
  return Next::Continue;
}

// Whoever goes by the numbers of series takes the next one for it.
void Dialogue::tellAllZero() const {
  constexpr std::size_t mostNames = 15;
  if (allZero.empty()) return;
  std::vector<std::string_view> lines = {"NOTE: {} SERIES ARE NOT MADE, ALL THEIR VALUES ARE 0.",
                                         "      THE NEXT ONES HAVE TAKEN THEIR NUMBERS:"};
  std::vector<MessageValue> values = {allZero.size()};
  for (const std::string& name : allZero) {
    // `values` has the total in front, so the limit is passed after 15 names. Of 18 series, 15 are
    // named and "AND 3 MORE." follows; exactly 15 are all named. Each line with a {} needs its
    // value, in the same order.
    if (values.size() > mostNames) {
      lines.push_back("AND {} MORE.");
      values.push_back(allZero.size() - mostNames);
      break;
    }
    lines.push_back("{}");
    values.push_back(name);
  }
  say(asNews, lines, values);
}

// What a series can be of: some cases may have other components than the first one, or none.
struct OfferedResults {
  std::vector<int> components;  // those of the first case in front
  int points = 0;

  void add(const CaseResults& results) {
    // Collects the union over the cases. A component keeps the place where it was first met, and
    // `points` is the largest number that any case has.
    if (results.points() == 0) return;
    points = std::max(points, results.points());
    for (const int component : results.components()) {
      if (std::ranges::find(components, component) == components.end())
        components.push_back(component);
    }
  }
};

OfferedResults findOffered(CaseResults& results, const Pass& pass, const ResultType& type,
                           const Point& point) {
  std::set<int> references;
  for (const RDRESREF& one : pass.cases) references.insert(one.reference);
  // A sum has what its first case has, and need not be formed for this.
  const auto repeatsOther = [&](const RDRESREF& one) {
    // Only a sum whose first basic case is in the pass itself is skipped, as that case is looked
    // at anyway. If the definition can't be fetched, the sum is read like any other case.
    Record sum;
    if (!one.isCombined() || fetchWhole(RDRESCMB::datatype, {one.reference}, sum) != 0)
      return false;
    const std::vector<BasicCase> cases = recordAs<RDRESCMB>(sum).cases;
    return !cases.empty() && references.contains(cases.front().reference);
  };
  const std::size_t defined = definedComponents(type).size();
  OfferedResults offered;
  for (const RDRESREF& one : pass.cases) {
    if (TRMNAT()) return {};
    // A case that can't be read offers nothing here and is no error yet; SERVAL reports it when a
    // series needs it.
    if (repeatsOther(one) || results.read(one, point.internalNumber) != 0) continue;
    offered.add(results);
    // Ends early once every defined component was seen and the wanted point exists. With a point
    // that is too high, all cases are looked at, so the maximum told by makeSeries holds for all
    // of them.
    if (offered.components.size() >= defined && point.resultPoint <= offered.points) break;
  }
  return offered;
}

// Series of the components of one point, until END.
Next Dialogue::makeSeries(Pass& pass, const ResultType& type, const Point& point) {
  CaseResults results(type);
  const bool isNode = type.kind == nodePoint;
  OfferedResults offered = findOffered(results, pass, type, point);
  // findOffered also comes back empty when the user breaks off. Without this test that would be
  // told as missing results.
  if (TRMNAT()) return Next::Stop;
  if (offered.components.empty()) {
    say(asHarmless, isNode ? "Results not available for node, please respecify."
                           : "Results not available for element, please respecify.");
    // One answer is to be given again for a node, two for an element, whose point was asked as
    // well.
    NEWTRY(isNode ? 1 : 2);
    return Next::Back;
  }
  // Only an element can fail here: a node has point 1, and components are offered only by cases
  // that have points.
  if (point.resultPoint < 1 || point.resultPoint > offered.points) {
    say(asHarmless, "POINT DOES NOT EXIST, MIN=1, MAX= $$$$.", offered.points);
    NEWTRY(2);
    return Next::Back;
  }

  const std::vector<int>& components = offered.components;
  Words menu = componentNames(type.componentType, components);
  menu.emplace_back("END");
  for (int usual = 1;;) {
    int answer = usual;
    if (!askAlternative(answer, usual, "SELECT RESULT COMPONENT", menu)) return Next::Stop;
    if (answer == std::ssize(menu)) return Next::Back;
    // Offers the next component, so that plain defaults walk through all of them. With three
    // components, END is the fourth entry and is offered after the last one.
    usual = answer + 1;
    const int chosen = answer - 1;
    if (create(pass, type, point, results, components[chosen], menu[chosen]) == Next::Stop)
      return Next::Stop;
  }
}

// All series of one domain. Answers Stop when the command is to end.
Next SERMAK(Dialogue& dialogue, Pass& pass) {
  // The outer loop goes over types and the inner one over points. END for a point leads back to
  // the types, END for a type back to the domains. Back from makeSeries, after END or missing
  // results, asks for another point.
  for (;;) {
    int resultType = 1;
    if (const Next next = dialogue.askType(resultType); next != Next::Continue) return next;
    const ResultType& type = resultTypes[resultType - 1];
    for (;;) {
      Point point;
      const Next next = dialogue.askPoint(type.kind, point);
      if (next == Next::Stop) return next;
      if (next == Next::Back) break;
      if (dialogue.makeSeries(pass, type, point) == Next::Stop) return Next::Stop;
    }
  }
}

// Which domains the cases of the superelement have; false after a report.
bool findDomains(std::vector<int>& found) {
  found.clear();
  const int status = forEachResultCase([&](const Record& record) {
    for (const CaseAttribute& attribute : recordAs<RDRESREF>(record).attributes) {
      // A code is entered once, however many cases have it.
      const bool isKnown = std::ranges::find(found, attribute.code) != found.end();
      if (!isKnown &&
          std::ranges::find(domains, attribute.code, &Domain::attribute) != std::end(domains))
        found.push_back(attribute.code);
    }
  });
  return status == 0;
}

void makeAllSeries(Dialogue& dialogue, const std::vector<int>& present) {
  Words menu;
  for (const Domain& domain : domains) menu.emplace_back(domain.name);
  menu.emplace_back("END");
  const int end = menu.size();
  for (int usual = 1;;) {
    WRTLOG();
    // Sets aside a number for the abscissa of this pass; SERABS raises it further only for series
    // that leave out other cases.
    ++dialogue.output.abscissa;
    int answer = usual;
    if (!askAlternative(answer, usual, "SELECT DOMAIN FOR RESULT SERIES", menu)) return;
    if (answer == end) return;
    const Domain& domain = domains[answer - 1];
    Pass pass{.attribute = domain.attribute, .domain = domain.name};
    if (std::ranges::find(present, domain.attribute) == present.end()) {
      std::string there = "THERE ARE";
      for (const Domain& one : domains) {
        if (std::ranges::find(present, one.attribute) != present.end())
          there += " " + std::string(one.name);
      }
      refuseAnswers(asHarmless, {"NO SUCH RESULTCASE DATA FOUND.", there});
      // Offers the domain behind the refused one; after the third this is END.
      usual = answer + 1;
      continue;
    }
    // Fills the cases in the order of their values. It has to come before the reports below, which
    // go through these cases.
    if (SRTRES(pass.attribute, byValue, {}, pass.cases) != 0) {
      dialogue.hasRefused = true;
      return;
    }
    say(asText, "FOUND $$$$$ {}", pass.cases.size(), domain.name);
    tellRepeatedValues(pass, domain.name);
    tellSumsWithout(pass, dialogue.sumsLeftOut);
    noteLostTimes(pass);
    if (SERMAK(dialogue, pass) == Next::Stop) return;
    // One domain is usually enough, so END is offered after it.
    usual = end;
  }
}

int createSeries(std::string& prefix) {
  std::optional<int> superelement;
  if (const int status =
          chooseSuperelement("SUPERELEMENT IS EMPTY, PLEASE RESPECIFY.", superelement);
      status != 0 || !superelement)
    return status;
  std::vector<int> present;
  // Looked up before the file is asked for: without a suitable case no file is opened.
  if (!findDomains(present)) return -1;
  if (present.empty()) {
    say(asError, {"ERROR: SERIES GO OVER TIME STEPS, FREQUENCIES OR LOAD PARAMETERS.",
                  "       NO RESULT CASE OF THIS SUPERELEMENT HAS ONE."});
    return -1;
  }
  int destination = 1;
  if (!askAlternative(destination, 1, "DESTINATION FILE FOR SERIES DATA", {"NEW-FILE"})) return 0;
  int kind = kiuUnformatted, ofPart = 0;
  if (KIFOPW(kind, prefix, ofPart, OfferedFiles::InterfaceFiles) != 0) return -1;
  if (TRMNAT()) return 0;

  int selected = *superelement;  // the file dialogue looked into another one
  SeriesFile output{CreatedFile(WORKSTATE.interfaceWrite)};
  Dialogue dialogue{output};
  dialogue.hasRefused = !isUsable(CSEL73(selected), "SUPERELEMENT", *superelement);
  if (!dialogue.hasRefused && output.begin()) makeAllSeries(dialogue, present);
  // Told also when the user has broken off, because the numbers of the series already written are
  // affected as well.
  dialogue.tellAllZero();
  if (output.series == 0) output.file.abandon("NO SERIES CREATED.");
  // finish stands in front so that the file is closed off even after a refusal, which then still
  // turns the answer into -1.
  return output.file.finish(output.series, CreatedFile::Parts::Alone) && !dialogue.hasRefused ? 0
                                                                                              : -1;
}

}  // namespace

int CRSERI(std::string& PREFIX) {
  useWorkingFile(command);
  const int status = createSeries(PREFIX);
  // The dialogue may have left another file or superelement selected. Both are set back whatever
  // the status is, and failing to do so gives -1 even after success.
  useWorkingFile(command);
  return useTopSuperelement() ? status : -1;
}

}  // namespace quandel
