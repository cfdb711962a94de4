// Nodes, elements and what belongs to them. What the model Interface File brought stays; node and
// element numbers must then be the same in both files: results must not come to other parts.
#include <algorithm>
#include <array>

#include "foundation/elements/element_types.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_comparison.h"
#include "kiftool/superelement_lists.h"
#include "operations/translate/translators.h"

namespace quandel {
namespace {

// An entry of groups 10 and 12, as the references of an element.
void storeReferences(Translation& translation, int element, const std::vector<int>& values) {
  // A single value is kept as the common one. Otherwise -1 stands in its place and the list
  // follows.
  GELREF1 references{.element = element};
  if (values.size() == 1)
    references.section.common = values[0];
  else
    references.section = {-1, values};  // one for each node
  translation.store(references);
}

// Reads an entry: its word count, the element and the values. False when it cannot be right.
bool readReferences(IntegerGroup& words, int elements, int& element, std::vector<int>& values) {
  // The count includes itself and the element, so an entry of 5 words has 3 values.
  const int wordCount = words.next();
  element = words.next();
  // Callers use the same vector for all entries.
  values.clear();
  if (words && (wordCount < 2 || element < 1 || element > elements)) {
    words.refuse("ENTRY OF " + std::to_string(wordCount) + " WORDS FOR ELEMENT " +
                 std::to_string(element) + " IS ILLEGAL.");
  }
  // A count below 2 has ended the translation by now, and the answer is false. The subtraction is
  // done in 64 bits so that it cannot overflow for a very low count.
  words.append(values, std::int64_t{wordCount} - 2);
  return bool(words);
}

// What the model has otherwise now than when it was analysed. The results are translated all the
// same.
class OtherParts {
 public:
  // Differences are only counted, and the first is kept, so that tell gives one message for the
  // group in place of one for each part.
  void note(int number) {
    if (count_++ == 0) first_ = number;
  }
  void tell(std::string_view text) const {
    if (count_ == 0) return;
    say(asLost(count_), {text, "THE RESULTS ARE THOSE OF THE FORMER MODEL."}, count_, first_);
  }

 private:
  int count_ = 0, first_ = 0;
};

}  // namespace

// Each word is the external number of a node and its position is the internal one. Without GNODE
// records they are made from the words; otherwise each number must equal that of the model, as
// results are assigned by internal number.
int RESF03(Translation& TRANSLATION) {
  IntegerGroup words(TRANSLATION, 3);
  // Asked before the loop, because the first GNODE stored would change the answer.
  const bool isChecked = TRANSLATION.hasRecords("GNODE");
  const int count = words.left();
  for (int node = 1; node <= count && words; ++node) {
    const int number = words.next();
    if (!isChecked) {
      TRANSLATION.store(GNODE{.number = number, .internal = node, .freedoms = 0, .directions = 0});
      continue;
    }
    const Record* record = TRANSLATION.find("GNODE", {node});
    const int inModel = record == nullptr ? 0 : recordAs<GNODE>(*record).number;
    // A failed search may have ended the translation; then the loop ends without a message about
    // differing numbers. A node that the model lacks does get the message, with 0 as its number.
    if (!words || (record != nullptr && inModel == number)) continue;
    say(asError,
        {"INCONSISTENCY DETECTED BETWEEN INPUT INTERFACE", "AND OLD RESULT INTERFACE FILE.",
         "IENOD (RES): $$$$$$$, NODEXT (FEM): $$$$$$$",
         "PLEASE CHECK: ONE OF THE FILES MAY BE UNOPTIMIZED.",
         "              ALSO CHECK PREFIX & NAME(S) OF FILES."},
        number, inModel);
    // The user has just been told the reason, so the translation ends without another message.
    return TRANSLATION.endSilently();
  }
  TRANSLATION.superelement.nodes = count;
  return words.end(isChecked ? "IS CHECKED." : "IS TRANSLATED.");
}

// Keeps the external element numbers for RESF06, which makes the element records from them, so
// this group must be read first. No record is stored here.
int RESF04(Translation& TRANSLATION) {
  IntegerGroup words(TRANSLATION, 4);
  const bool isChecked = TRANSLATION.hasRecords("GELMNT1");
  std::vector<int>& numbers = TRANSLATION.superelement.elementNumbers;
  words.append(numbers, words.left());
  // Without elements from a model there is nothing to compare, and the loop is not entered.
  for (int element = 1; isChecked && element <= std::ssize(numbers) && words; ++element) {
    const int number = numbers[element - 1];
    const Record* record = TRANSLATION.find("GELMNT1", {element});
    const int inModel = record == nullptr ? 0 : recordAs<GELMNT1>(*record).number;
    if (!words || (record != nullptr && inModel == number)) continue;
    say(asError,
        {"INCONSISTENCY DETECTED BETWEEN INPUT INTERFACE", "AND OLD RESULT INTERFACE FILE.",
         "IELEXT (RES): $$$$$$$, ELNO (FEM): $$$$$$$",
         "PLEASE CHECK PREFIX & NAME(S) OF FILES SPECIFIED."},
        number, inModel);
    return TRANSLATION.endSilently();
  }
  return words.end(isChecked ? "IS CHECKED." : "IS TRANSLATED.");
}

int RESF05(Translation& TRANSLATION) {
  // The words must still be read past, so that the reader gets to the next group.
  return IntegerGroup(TRANSLATION, 5).skipRest("IS IGNORED.");
}

// An entry holds only a type and its nodes. Its position leads to the number that RESF04 kept, and
// the type tells how many nodes follow. Other nodes than in the model end the translation, while
// another type is only noted.
int RESF06(Translation& TRANSLATION) {
  IntegerGroup words(TRANSLATION, 6);
  const bool isChecked = TRANSLATION.hasRecords("GELMNT1");
  const std::vector<int>& numbers = TRANSLATION.superelement.elementNumbers;
  const int lastNode = TRANSLATION.largestReference("GNODE");
  std::vector<int> nodes;
  OtherParts otherTypes;
  for (int element = 1; element <= std::ssize(numbers) && words; ++element) {
    const int type = words.next();
    int nodeCount = 0;
    // Without a node count the start of the next entry could not be found, so an unknown type ends
    // the translation.
    if (ELTNND(type, nodeCount) != 0 || nodeCount < 0)
      return words.refuse("ELEMENT TYPE " + std::to_string(type) + " IS NOT KNOWN.");
    nodes.clear();
    words.append(nodes, nodeCount);
    if (!words) break;
    // Node references are internal numbers and must lie within the GNODE records, which group 3 or
    // the model has provided.
    const bool isKnown =
        std::ranges::all_of(nodes, [&](int node) { return node >= 1 && node <= lastNode; });
    if (!isKnown)
      return words.refuse("ELEMENT " + std::to_string(element) + " HAS AN UNKNOWN NODE.");
    if (!isChecked) {
      const int number = numbers[element - 1];
      TRANSLATION.store(
          GELMNT1{.number = number, .internal = element, .type = type, .nodes = nodes});
      continue;
    }
    const Record* record = TRANSLATION.find("GELMNT1", {element});
    // An element that the model lacks does not fit either. In the record the nodes begin at field
    // 6.
    bool fits = record != nullptr;
    for (std::size_t i = 0; i < nodes.size() && fits; ++i)
      fits = record->integer(6 + i) == nodes[i];
    if (fits && recordAs<GELMNT1>(*record).type != type) otherTypes.note(numbers[element - 1]);
    if (fits || !words) continue;
    say(asError, {"INCONSISTENCY BETWEEN INPUT INTERFACE", "AND RESULT FILE."});
    return TRANSLATION.endSilently();
  }
  otherTypes.tell(
      "{} ELEMENTS HAVE ANOTHER TYPE IN THE INPUT INTERFACE FILE, THE FIRST ONE IS {}.");
  return words.end(isChecked ? "IS CHECKED." : "IS TRANSLATED.");
}

int RESF07(Translation& TRANSLATION) {
  RealGroup words(TRANSLATION, 7);
  const bool isChecked = TRANSLATION.hasRecords("GCOORD");
  OtherParts elsewhere;
  // One word stands ahead of the coordinates.
  words.skip(1);
  // One or two words too many end the loop, and words.end then refuses them as left over.
  for (int node = 1; words.left() >= 3; ++node) {
    // The three declarations are carried out from left to right, so x, y and z get their words in
    // the order of the file.
    const float x = words.next(), y = words.next(), z = words.next();
    if (!words) break;
    if (!isChecked) {
      TRANSLATION.store(GCOORD{.node = node, .x = x, .y = y, .z = z});
      continue;
    }
    const Record* record = TRANSLATION.find("GCOORD", {node});
    // A node without coordinates in the model has nothing to be compared with.
    if (record == nullptr) continue;
    const auto inModel = recordAs<GCOORD>(*record);
    if (!isSamePlace({x, y, z}, {inModel.x, inModel.y, inModel.z})) elsewhere.note(node);
  }
  elsewhere.tell(
      "{} NODES LIE ELSEWHERE IN THE INPUT INTERFACE FILE, THE FIRST IS INTERNAL NODE {}.");
  // The group is called ignored although it was compared: the coordinates of the model stay.
  return words.end(isChecked ? "IS IGNORED." : "IS TRANSLATED.");
}

// The group holds one matrix of 16 words for each step on the way to the superelement. Each is
// stored as HSUPTRAN under the reference of its step, and the product of all as RSUPTRAN. The
// HIERARCH records must exist, as the parent is taken from them.
int RESF08(Translation& TRANSLATION, int IHREF) {
  constexpr int size = 4, matrixWords = size * size;
  std::vector<int> route;
  const Record* superelement = TRANSLATION.find("HIERARCH", {IHREF});
  const int parent = superelement == nullptr ? 0 : recordAs<HIERARCH>(*superelement).parent;
  RealGroup words(TRANSLATION, 8);
  if (words && KIFRUT(IHREF, parent, 1, route) != 0)
    return words.refuse("THE WAY TO SUPERELEMENT " + std::to_string(IHREF) + " IS NOT KNOWN.");

  // Starting from the unit matrix, a group without matrices yields a unit RSUPTRAN.
  std::vector<float> fromTop(matrixWords);
  MIDENT(fromTop, size, size);
  for (std::size_t place = 0; words.left() >= matrixWords; ++place) {
    // Steps beyond the route, and references below 1, count as reference 1.
    const int reference = std::max(place < route.size() ? route[place] : 1, 1);
    std::vector<float> matrix;
    words.append(matrix, matrixWords);
    if (!words) break;
    std::vector<float> product(matrixWords);
    // The matrix just read is the first factor, and the order matters. The product is formed
    // before the test for a stored HSUPTRAN, because a shared matrix still belongs to the whole
    // way. It needs a vector of its own while fromTop is a factor.
    MMULT(matrix, fromTop, product, size, size, size);
    fromTop = product;

    // Superelements that hang below the same one share its transformation.
    if (TRANSLATION.find("HSUPTRAN", {reference}) != nullptr) continue;
    std::vector<float> record = {0, static_cast<float>(reference)};
    record.insert(record.end(), matrix.begin(), matrix.end());
    TRANSLATION.store("HSUPTRAN", std::move(record));
    // The HIERARCH record is changed to point to the matrix, which has the same reference as the
    // superelement.
    const Record* found = TRANSLATION.find("HIERARCH", {reference});
    if (found == nullptr) continue;
    auto below = recordAs<HIERARCH>(*found);
    below.transformation = reference;
    TRANSLATION.rewrite(reference, below);
  }
  // Holds the whole way down to the superelement in one matrix.
  std::vector<float> record = {0, 1};
  record.insert(record.end(), fromTop.begin(), fromTop.end());
  TRANSLATION.store("RSUPTRAN", std::move(record));
  return words.end("IS TRANSLATED.");
}

int RESF10(Translation& TRANSLATION) {
  IntegerGroup words(TRANSLATION, 10);
  if (words.isEmpty()) return words.end("IS EMPTY.");
  // References that the model brought are kept, and the whole group is passed over.
  if (TRANSLATION.hasRecords("GELREF1")) return words.skipRest("IS IGNORED.");
  const int elements = TRANSLATION.elements();
  std::vector<int> values;
  // The number of entries comes from data group 2, so RESF02 must have run. If it does not agree
  // with the words, the group is refused as too short or for words left over.
  for (int i = 0, element = 0; i < TRANSLATION.superelement.beamEntries && words; ++i) {
    if (readReferences(words, elements, element, values))
      storeReferences(TRANSLATION, element, values);
  }
  return words.end("IS TRANSLATED.");
}

int RESF12(Translation& TRANSLATION) {
  IntegerGroup words(TRANSLATION, 12);
  if (words.isEmpty()) return words.end("IS EMPTY.");
  const int elements = TRANSLATION.elements();
  std::vector<int> values;
  // No number of entries is known here, so the group is read until its words are used up.
  for (int element = 0; words.left() > 0;) {
    // The entry is read before the search, since its words must be passed in any case. An element
    // that already has references, from the model or group 10, keeps them.
    if (readReferences(words, elements, element, values) &&
        TRANSLATION.find("GELREF1", {element}) == nullptr)
      storeReferences(TRANSLATION, element, values);
  }
  return words.end("IS TRANSLATED.");
}

int RESF13(Translation& TRANSLATION) {
  RealGroup words(TRANSLATION, 13);
  if (words.isEmpty()) return words.end("IS EMPTY.");
  if (TRANSLATION.hasRecords("GELTH")) return words.skipRest("IS IGNORED.");
  // Each item takes two words, a section number and a thickness.
  const int count = words.count(2);
  if (words && count == 0) say(asText, "DATA GROUP $$ IS EMPTY.", 13);
  for (int i = 0; i < count && words; ++i) {
    // Whole numbers stand as reals in this group and are rounded to the nearest integer.
    const int section = words.integer();
    const float thickness = words.next();
    // After a failure both values are 0 and must not become a record.
    if (words) TRANSLATION.store(GELTH{.number = section, .thickness = thickness});
  }
  return words.end("IS TRANSLATED.");
}

}  // namespace quandel
