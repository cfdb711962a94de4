/*
 * Gathers the code-check data of a member from its own row and from its group into pairs of code
 * and value, and writes them as one SPROCODE record. NEEDCODECHK comes first, once for each
 * segment, and collects the lengths of the groups in an array that the caller keeps between the
 * calls. WRITSPROCODE then takes that array together with one segment, whose own data go before
 * those of the groups in most places.
 */
#include "converters/deck/writer/code_check_properties.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"

namespace quandel::deck {

namespace {

enum Parameter {
  lengthY = 600,
  lengthZ = 601,
  factorY = 603,
  factorZ = 604,
  otherClass = 606,
  classY = 608,
  unsupportedY = 610,
  unsupportedZ = 611,
  unsupported = 612,
  coneLength = 613,
  tension = 615
};

// The class of the element's group, 0 when the code checked has none.
int classOf(const DeckModel& model, int element) {
  const int row = model.GROUPLIST.find(model.MEMBERLIST(element).group);
  if (row == 0 || !(model.usesStressModifiers() || model.CODECHECK == "NS")) return 0;
  const long code = std::lround(model.GROUPLIST(row).classCode);
  // Codes outside 1 to 7 count as no class.
  return code >= 1 && code <= 7 ? code : 0;
}

class Parameters {
 public:
  void add(int code, float value) {
    pairs_.push_back(code);
    pairs_.push_back(value);
  }
  // Those that a card gives.
  void addGiven(int code, float value, float factor = 1) {
    // A value of -1 stands for one not given, whereas 0 is written like any other.
    if (std::lround(value) != -1) add(code, value * factor);
  }
  void addLengths(float member, bool isTubular, const GroupLengths& group, float factor) {
    const auto [first, second, third, cone] = group;
    // A length of the member itself goes before that of the group.
    const auto memberOr = [&](float length) { return (member > 0 ? member : length) * factor; };
    // Tubular members have one unsupported length for both directions, and a cone length if there
    // is one. With a cone length alone, the unsupported length is left out.
    if (isTubular && (third > 0 || member > 0 || cone > 0)) {
      if (third > 0 || member > 0) add(unsupported, memberOr(third));
      if (cone > 0) add(coneLength, cone * factor);
      return;
    }
    const bool hasFirst = first > 0 || member > 0;
    if (hasFirst) add(unsupportedY, memberOr(first));
    // The second length of the group goes before the member's, unlike the first. Without it the z
    // direction repeats y: a first length of 5 alone gives 5 for both.
    if (second > 0 || hasFirst) add(unsupportedZ, second > 0 ? second * factor : memberOr(first));
    if (third > 0) add(unsupported, third * factor);
  }
  void write(int concept_) const {
    if (pairs_.empty()) return;
    const int count = pairs_.size() / 2;
    // The length grows by a card of four for every two pairs after the first two: one or two pairs
    // give 8, three or four 12, nine or ten 24.
    fem::SPROCODE record{.length = 8 + 4 * ((std::max(count, 2) - 1) / 2),
                         .number = concept_,
                         .count = count,
                         .parameters = pairs_};
    constexpr int longest = 23;  // of ten pairs: the last card has three numbers then
    // Zeros fill the list up to the record's length less its first three values: three pairs have
    // 6 numbers and get 12 - 3 = 9. Ten pairs, the most that WRITSPROCODE can add, take exactly
    // 20; more would be cut off.
    record.parameters.resize(std::min(record.length, longest) - 3);
    putRecord(record, LastCard::open);
  }

 private:
  std::vector<double> pairs_;
};

}  // namespace

bool NEEDCODECHK(const DeckModel& MODEL, int ELEMENT, GroupLengths& LENGTHS) {
  const Member& member = MODEL.MEMBERLIST(ELEMENT);
  const auto isGiven = [](float value) { return value > -1; };
  bool isNeeded = std::ranges::any_of(member.lengthFactor, isGiven) ||
                  std::ranges::any_of(member.checkLength, isGiven) || member.codeLength > 0 ||
                  classOf(MODEL, ELEMENT) > 0 || MODEL.OPTCOL33 == 'B';
  const int row = MODEL.GROUPLIST.find(member.group);
  // Without a group only the member's own data and the option count.
  if (row == 0) return isNeeded;
  for (std::size_t i = 0; i < LENGTHS.size(); ++i) {
    const float length = MODEL.GROUPLIST(row).checkLength[i];
    // Lengths not given leave the array as it is, so those of an earlier segment's group stay, and
    // a later group replaces only what it gives itself.
    if (!(length > 0)) continue;
    LENGTHS[i] = length;
    isNeeded = true;
  }
  return isNeeded;
}

void WRITSPROCODE(const DeckModel& MODEL, int CONCEPT, int ELEMENT, bool TUBULAR,
                  const GroupLengths& LENGTHS) {
  const Member& member = MODEL.MEMBERLIST(ELEMENT);
  Parameters list;
  list.addGiven(lengthY, member.checkLength[0], MODEL.LENFAC);
  list.addGiven(lengthZ, member.checkLength[1], MODEL.LENFAC);
  list.addGiven(factorY, member.lengthFactor[0]);
  list.addGiven(factorZ, member.lengthFactor[1]);
  constexpr int classOfItsOwn = 7;
  if (const int code = classOf(MODEL, ELEMENT); code > 0) {
    // Classes 1 to 6 go in pairs by integer division: 1 and 2 give 1, 3 and 4 give 2, 5 and 6 give
    // 3, written under 608 and 609. Class 7 gives 1 under 606 and 607.
    const int first = code == classOfItsOwn ? otherClass : classY;
    const float value = code == classOfItsOwn ? 1.0F : (code + 1) / 2;
    list.add(first, value);
    list.add(first + 1, value);
  }
  list.addLengths(member.codeLength, TUBULAR, LENGTHS, MODEL.LENFAC);
  if (!TUBULAR && MODEL.OPTCOL33 == 'B') list.add(tension, 1);
  list.write(CONCEPT);
}

}  // namespace quandel::deck
