/*
 * Translates groups 9, 19, 20, 30 and 35 of an old results file into records of result cases, load
 * factors, wave attributes, displacements and beam forces. RESF09 must come first, because it
 * stores the RDRESREF records and sets the valueKinds flags that the other groups read back
 * through casesOfResults and readValueLists. Groups 30 and 35 share a pattern: entries that
 * describe nodes or elements, then the lists of case values, then the results case by case. The
 * results carry no node or element number, so their meaning rests on the entries read before them.
 */
#include <algorithm>
#include <numbers>

#include "foundation/elements/kavel_types.h"
#include "kiftool/whole_record.h"
#include "operations/translate/translators.h"

namespace quandel {
namespace {

constexpr float fullCircle = 6.2831855F;
// Bounds the references that RESF09 hands out over its whole group, not per analysis.
constexpr int mostResultCases = 1000000;

enum AnalysisCode { eigenvalue = 1 };

// kind becomes the code of the case's attribute; valueKind names the list, 1 to 4, that later
// fills in the attribute's value.
struct CaseKind {
  int kind = 0;
  int valueKind = 0;  // of the value lists, 0: none
};
// Codes 2, 6 and 7 share value list 1 with code 1 but get another attribute. A positive code
// without a branch keeps the attribute of the analysis before it and has no list: code 9 after
// code 3 gives {timeInstant, 0}. Zero or less gives {0, 0}.
CaseKind kindOfCase(int analysisCode, int previousKind) {
  using namespace caseAttribute;
  switch (analysisCode) {
    case 1:
      return {responseFrequency, 1};
    case 2:
    case 6:
    case 7:
      return {excitationFrequency, 1};
    case 3:
    case 5:
      return {timeInstant, 2};
    case 8:
      return {angle, 3};
    case 4:
      return {loadParameter, 4};
    default:
      return {analysisCode <= 0 ? 0 : previousKind, 0};
  }
}

// The component numbers 1 to `count` of nodal results.
void describeComponents(Translation& translation, int count) {
  // The count itself is the reference, so groups 19 and 30 may describe the same count and the
  // second call stores nothing.
  RDNODRES components{{.reference = count}};
  for (int i = 1; i <= count; ++i) components.codes.push_back(i);
  translation.storeWhenMissing(components);
}

// Runs of values, each with its length in front.
class ValueRuns {
 public:
  ValueRuns(RealGroup& words, std::vector<float> list) : words_(words), list_(std::move(list)) {}
  // Gives the next value and steps over the length in front of each run: the list 2, 0.5, 0.7, 1,
  // 0.9 yields 0.5, 0.7, 0.9. An exhausted list or a length below 1 refuses the group and yields
  // 0.
  float next() {
    if (inRun_ == 0) {
      inRun_ = at_ < list_.size() ? nearestInteger(list_[at_++]) : 0;
      if (inRun_ < 1) words_.refuse("THE LIST OF RESULT CASE VALUES IS TOO SHORT.");
    }
    // A run may claim more values than the list has, so the end is tested again after its length
    // was read.
    if (!words_ || at_ == list_.size()) {
      words_.refuse("THE LIST OF RESULT CASE VALUES IS TOO SHORT.");
      return 0;
    }
    --inRun_;
    return list_[at_++];
  }

 private:
  RealGroup& words_;
  std::vector<float> list_;
  std::size_t at_ = 0;
  // Values still to come in the current run; at 0, next() reads a length first.
  int inRun_ = 0;
};

// Those that the case has already count once.
void addAttributes(Translation& translation, int reference,
                   std::initializer_list<CaseAttribute> attributes) {
  const Record* stored = translation.find("RDRESREF", {reference});
  if (stored == nullptr) return;
  // find() hands out one shared buffer, so the record is decoded into a local one before it is
  // changed and written back.
  auto record = recordAs<RDRESREF>(*stored);
  for (const CaseAttribute& attribute : attributes) {
    if (std::ranges::find(record.attributes, attribute) == record.attributes.end())
      record.attributes.push_back(attribute);
  }
  translation.rewrite(reference, record);
}

}  // namespace

// The cases are collected before the caller's loop starts, so that loop can call find() and
// rewrite() as it goes. The second member is the number of values per component, 2 for a complex
// case and 1 for a real one; the clamp keeps odd flags within these two.
std::vector<CaseOfResults> casesOfResults(Translation& translation) {
  std::vector<CaseOfResults> cases;
  for (const int reference : storedReferences("RDRESREF")) {
    if (const Record* record = translation.find("RDRESREF", {reference}))
      cases.push_back({reference, 1 + std::clamp(recordAs<RDRESREF>(*record).complexFlag, 0, 1)});
  }
  return cases;
}

// Reads triples of old number, analysis code and number of cases, and numbers the cases from 1
// through all triples. The triples (7, 2, 3) and (8, 1, 2) give references 1 to 3 with old number
// 7, then 4 and 5 with old number 8. Attribute values stay 0 until the value lists of a later
// group fill them in.
int RESF09(Translation& TRANSLATION) {
  IntegerGroup words(TRANSLATION, 9);
  // Flags left from before would make readValueLists expect lists that do not belong to these
  // cases.
  TRANSLATION.superelement.valueKinds = {};
  int reference = 0;
  CaseKind kind;
  while (words.left() >= 3) {
    // Declarators are initialised from left to right, so the three calls take the words in file
    // order.
    const int oldNumber = words.next(), code = words.next(), count = words.next();
    if (!words) break;
    // Tested by subtraction because reference + count could overflow an int. With 999990 cases
    // stored, a count of 10 passes and 11 is refused.
    if (count < 0 || count > mostResultCases - reference)
      return words.refuse(std::to_string(count) + " RESULT CASES OF ONE ANALYSIS.");
    kind = kindOfCase(code, kind.kind);
    if (kind.valueKind > 0) TRANSLATION.superelement.valueKinds[kind.valueKind] = true;
    const bool isComplex = code == 2 || code == 6;
    for (int i = 1; i <= count && words; ++i) {
      RDRESREF record{.reference = ++reference, .run = 1, .number = oldNumber, .analysis = code};
      record.complexFlag = isComplex ? 1 : 0;
      // The index i restarts at 1 for each triple, unlike the reference. A code of 0 or less
      // leaves the case without an attribute for RRFVAL to fill.
      if (code >= 1) record.attributes = {{kind.kind, i, 0}};
      TRANSLATION.store(record);
    }
  }
  return words.end("IS TRANSLATED.");
}

// Spreads one list over the matching attributes, in the order in which casesOfResults gives the
// cases; a case without a match takes no value. KIND 1 also matches excitation frequencies, since
// kindOfCase sends both sorts of frequency to list 1.
void RRFVAL(Translation& TRANSLATION, RealGroup& WORDS, int KIND) {
  std::vector<float> list;
  // The first word counts itself, so a length of 6 leaves 5 words to read. Widening before the
  // subtraction avoids an int overflow.
  WORDS.append(list, std::int64_t{WORDS.integer()} - 1);
  ValueRuns values(WORDS, std::move(list));
  for (const CaseOfResults& resultCase : casesOfResults(TRANSLATION)) {
    const Record* found = TRANSLATION.find("RDRESREF", {resultCase.reference});
    if (found == nullptr) return;
    auto record = recordAs<RDRESREF>(*found);
    bool isChanged = false;
    for (CaseAttribute& attribute : record.attributes) {
      if (attribute.code != KIND &&
          (KIND != 1 || attribute.code != caseAttribute::excitationFrequency))
        continue;
      // Frequencies are stored as angular ones: 10 in the list becomes 62.83. Values of other
      // kinds are taken over unchanged.
      attribute.value = (KIND == 1 ? fullCircle : 1.0F) * values.next();
      isChanged = true;
    }
    if (isChanged) TRANSLATION.rewrite(resultCase.reference, record);
  }
}

// A list is expected only for the kinds that RESF09 flagged, in rising order. It must be read even
// if an earlier group already gave the values, because the results start behind the last list.
void readValueLists(Translation& translation, RealGroup& words, int lastKind) {
  for (int kind = 1; kind <= lastKind && words; ++kind) {
    if (translation.superelement.valueKinds[kind]) RRFVAL(translation, words, kind);
  }
}

// Takes a set of factors for each eigenvalue case and passes over cases of other analyses without
// reading words for them. When too few words remain for a further set, the loop ends and the
// remaining cases get no RDMLFACT record.
int RESF19(Translation& TRANSLATION) {
  RealGroup words(TRANSLATION, 19);
  if (words.isEmpty()) return words.end("IS EMPTY.");
  const int count = words.count(1);
  if (words && count == 0) return words.refuse("NO LOAD FACTORS FOR A MODE.");
  describeComponents(TRANSLATION, count);
  for (const CaseOfResults& resultCase : casesOfResults(TRANSLATION)) {
    if (words.left() < count) break;
    const Record* found = TRANSLATION.find("RDRESREF", {resultCase.reference});
    if (found == nullptr || recordAs<RDRESREF>(*found).analysis != eigenvalue) continue;
    // The second number has to be the reference, which Translation::store checks against the
    // largest one allowed.
    std::vector<float> record = {0, static_cast<float>(resultCase.reference),
                                 static_cast<float>(count)};
    words.append(record, count);
    if (words) TRANSLATION.store("RDMLFACT", std::move(record));
  }
  return words.end("IS TRANSLATED.");
}

int RESF20(Translation& TRANSLATION) {
  RealGroup words(TRANSLATION, 20);
  if (words.isEmpty()) return words.end("IS EMPTY.");
  // Result cases by their number in the old file: those of a wave have one for all its frequencies.
  std::vector<std::pair<int, int>> references;
  for (const CaseOfResults& resultCase : casesOfResults(TRANSLATION)) {
    if (const Record* found = TRANSLATION.find("RDRESREF", {resultCase.reference}))
      references.emplace_back(recordAs<RDRESREF>(*found).number, resultCase.reference);
  }
  // equal_range below needs the pairs in order of the old number; cases that share a number then
  // lie side by side.
  std::ranges::sort(references);

  const int blocks = words.count(2);
  for (int block = 1; block <= blocks && words; ++block) {
    std::int64_t wordsLeft = std::int64_t{words.integer()} - 2;
    // The file has degrees, the attribute gets radians: 90 becomes 1.5708.
    const float angle = words.next() * fullCircle / 360.0F;
    for (int part = 1; wordsLeft > 0 && words; ++part) {
      const int partWords = words.integer();
      const float value = words.next();
      wordsLeft -= partWords;
      if (words && (partWords < 3 || wordsLeft < 0))
        return words.refuse("PART " + std::to_string(part) + " OF DIRECTION " +
                            std::to_string(block) + " HAS " + std::to_string(partWords) +
                            " WORDS.");
      for (int i = 3; i < partWords && words; ++i) {
        const int oldNumber = words.integer();
        if (!words) break;
        // The range can hold several cases, as RESF09 gives one old number to every case of a
        // triple. If references 1 to 3 have old number 7, a single 7 here reaches all three.
        const auto found =
            std::ranges::equal_range(references, oldNumber, {}, &std::pair<int, int>::first);
        if (found.empty())
          return words.refuse("RESULT CASE " + std::to_string(oldNumber) + " IS NOT KNOWN.");
        for (const auto& [number, reference] : found)
          addAttributes(TRANSLATION, reference,
                        {{caseAttribute::waveDirection, block, angle},
                         {caseAttribute::waveHeight, part, value}});
      }
    }
  }
  return words.end("IS TRANSLATED.");
}

// --- displacements --------------------------------------------------------------------------

int RESF30(Translation& TRANSLATION) {
  // The nodes vector built from the entries decides how many words of each case belong to which
  // node, so it must be complete before the first case is read.
  RealGroup words(TRANSLATION, 30);
  if (words.isEmpty()) return words.end("IS EMPTY.");
  int nodeCount = TRANSLATION.superelement.nodes;
  // Without a node count, the highest GNODE reference serves; gaps in that numbering then count as
  // nodes too.
  if (nodeCount == 0) nodeCount = TRANSLATION.largestReference("GNODE");

  struct Node {
    int components = 0;
    int isTurned = 0;  // 1: its results have axes of their own
  };
  constexpr int mostComponents = 6;
  std::vector<Node> nodes;
  for (int j = 1; j <= nodeCount && words; ++j) {
    words.skip(1);
    const int transformation = words.integer();
    Node node;
    node.isTurned = words.integer();
    if (node.isTurned == 1) {
      // The cosines are read even when a stored BNDOF makes them unnecessary, because the
      // component count stands behind them.
      std::vector<float> cosines;
      words.append(cosines, 9);
      if (words && (transformation < 1 || transformation > nodeCount))
        return words.refuse("NODE " + std::to_string(j) + " HAS AXES " +
                            std::to_string(transformation) + ".");
      if (words && TRANSLATION.find("BNDOF", {j}) == nullptr) {
        BNTRCOS axes{.number = transformation};
        std::ranges::copy(cosines, axes.cosines.begin());
        TRANSLATION.store(axes);
        const float reference = transformation;
        TRANSLATION.store("BNDOF", {4, reference, reference, reference});
      }
    }
    node.components = words.integer();
    // The bounds also protect isUsed, which is indexed with this count and has places for 0 to 6.
    if (words && (node.components < 0 || node.components > mostComponents))
      return words.refuse("NODE " + std::to_string(j) + " HAS " + std::to_string(node.components) +
                          " COMPONENTS.");
    nodes.push_back(node);
  }
  readValueLists(TRANSLATION, words, 4);

  TRANSLATION.prepareTwoReferences("RVNODDIS");
  std::array<bool, mostComponents + 1> isUsed{};
  for (const CaseOfResults& resultCase : casesOfResults(TRANSLATION)) {
    for (std::size_t j = 0; j < nodes.size() && words; ++j) {
      const Node& node = nodes[j];
      RVNODDIS record{{resultCase.reference, int(j + 1), node.components, node.isTurned, {}}};
      // A node with 3 components takes 3 words in a real case and 6 in a complex one. With 0
      // components it takes none, but its record is still stored.
      words.append(record.values, std::int64_t{node.components} * resultCase.valuesEach);
      if (words) TRANSLATION.store(record);
      isUsed[node.components] = true;
    }
  }
  for (int count = 1; count <= mostComponents; ++count) {
    if (isUsed[count]) describeComponents(TRANSLATION, count);
  }
  return words.end("IS TRANSLATED.");
}

// --- beam forces ----------------------------------------------------------------------------

int RESF35(Translation& TRANSLATION) {
  RealGroup words(TRANSLATION, 35);
  if (words.isEmpty()) return words.end("IS EMPTY.");
  struct Entry {
    int element = 0;
    std::int64_t values = 0;  // of a real result
  };
  std::vector<Entry> entries;
  TRANSLATION.prepareTwoReferences("RDPOINTS");
  const int elements = TRANSLATION.elements();
  for (int i = 0; i < TRANSLATION.superelement.beamEntries && words; ++i) {
    words.skip(1);
    const int element = words.integer(), points = words.count(1);
    words.skip(points);
    const int components = words.integer();
    if (words && (element < 1 || element > elements || components < 0))
      return words.refuse("FORCES OF ELEMENT " + std::to_string(element) + " ARE ILLEGAL.");
    // Kept for a real result and doubled later for a complex one: 2 points with 6 components take
    // 12 or 24 words per case.
    entries.push_back({element, std::int64_t{points} * components});
    // A layout that is already stored is kept, so an element with several entries is described
    // once.
    if (words && TRANSLATION.find("RDPOINTS", {1, element}) == nullptr) {
      const RDPOINTS layout = beamPoints(TRANSLATION, 35, element);
      // find() answers null for a failure as well as for a missing record, so the layout may be
      // stored only after this test.
      if (!words) return translationEnded;
      TRANSLATION.store(layout);
    }
  }
  describeBeamCoordinates(TRANSLATION);
  // Lists 3 and 4, for angles and load parameters, are not expected in this group.
  readValueLists(TRANSLATION, words, 2);

  TRANSLATION.prepareTwoReferences("RVFORCES");
  for (const CaseOfResults& resultCase : casesOfResults(TRANSLATION)) {
    for (const Entry& entry : entries) {
      RVFORCES record{{resultCase.reference, entry.element, 1, kavelBeam, {}}};
      words.append(record.values, entry.values * resultCase.valuesEach);
      if (!words) return translationEnded;
      TRANSLATION.store(record);
    }
  }
  TRANSLATION.storeWhenMissing(RDFORCES{{kavelBeam, {1, 2, 3, 10, 11, 12}}});
  return words.end("IS TRANSLATED.");
}

}  // namespace quandel
