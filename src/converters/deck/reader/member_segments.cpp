/*
 * Gives each member the values of its group, and divides it into several members when its group
 * has more than one row. The lengths on the group rows are first fitted to the member; then joints
 * are made between the segments, the first segment takes over the member's row, and the others are
 * added at the end of the table. SEGLOADS finally gets the rows of the segments in order along the
 * member. Joints, axes and global offsets have to be ready before, as the division reads MEMGEOM
 * and adds a row to it for each new member.
 */
#include "converters/deck/reader/member_segments.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <string>
#include <vector>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/materials_and_axes.h"
#include "converters/deck/reader/member_lookup.h"
#include "converters/deck/reader/segment_loads.h"
#include "converters/deck/run_state.h"
#include "foundation/mathematics/space_vectors.h"
#include "foundation/text/text_fields.h"

namespace quandel::deck {

namespace {

// Values from -0.5 to just short of -1.5 round to -1 and count as not given; 0 is a value.
bool isNone(float value) { return std::lround(value) == -1; }

// What the member's card gave holds over its group, but for what an override card gave the group.
void takeGroupValues(Member& member, const Group& group) {
  member.waveWidth = group.waveWidth;
  member.diameter = group.diameter;
  member.hydro = group.hydro;
  member.buoyancyArea = group.buoyancyArea;
  // A group density above 0 replaces that of the member's card; a negative one only fills in where
  // the card gave none, which is -1.
  if (member.density == -1) {
    member.density = std::abs(group.density);
  } else if (group.density > 0) {
    member.density = group.density;
  }
  const std::string_view flooding = group.flooding.trimmed();
  // The group's "GF" fills in where the card has no letter, while its "F" or "N" replaces the
  // card's. A member with 0 stays 0 under "GF" but becomes 1 under "F".
  if (member.flooding == -1) {
    member.flooding = flooding == "GF" || flooding == "F" ? 1 : 0;
  } else if (flooding == "F" || flooding == "N") {
    member.flooding = flooding == "F" ? 1 : 0;
  }
  for (int i = 0; i < 2; ++i) {
    if (isNone(member.lengthFactor[i]) && !isNone(group.lengthFactor[i])) {
      member.lengthFactor[i] = group.lengthFactor[i];
    }
  }
  member.withoutMarineGrowth |= group.withoutMarineGrowth;
  if (member.gapType == 0) member.gapType = group.gapType;
}

// One object serves the whole deck, since the last joint name has to carry over from member to
// member. firstGroup_, start_ and span_ belong to the member in hand and are set again for each
// one that needs them.
class Segmentation {
 public:
  explicit Segmentation(DeckModel& model)
      : model_(model), loads_(model), keepsJointLine_(CONVERSIONRUN.CONCEPTOPT == 1) {}

  int divide(int row) {
    Member& member = model_.MEMBERLIST(row);
    firstGroup_ = model_.GROUPLIST.find(member.group);
    if (firstGroup_ == 0) {
      SACSMSG(messages::groupOfMemberNotFound, 0,
              std::string(trimmed(member.end[0].view())) + member.end[1].text());
      return -1;
    }
    // The next line mixes in the values of the first group row. Later segments need the card's own
    // values, to combine them with their own rows.
    const Member asRead = member;
    takeGroupValues(member, model_.GROUPLIST(firstGroup_));
    member.nextSegment = -1;
    const std::vector<float> lengths = segmentLengths(member, model_.MEMGEOM(row));
    return lengths.size() < 2 ? 0 : divide(row, asRead, lengths);
  }

 private:
  const Group& group(std::size_t segment) const {  // from 0
    return model_.GROUPLIST(firstGroup_ + segment);
  }

  // The lengths of the segments that the member gets; less than 2: it stays whole.
  std::vector<float> segmentLengths(const Member& member, const MemberGeometry& geometry) const {
    std::vector<float> lengths;
    for (int row = firstGroup_;
         row <= model_.GROUPLIST.size() && model_.GROUPLIST(row).label == member.group; ++row) {
      lengths.push_back(model_.GROUPLIST(row).segmentLength);
    }
    // The lengths are divided by later on, so a member without length stays whole.
    if (lengths.size() < 2 || geometry.jointDistance <= 0 || geometry.flexibleLength <= 0) {
      return {};
    }
    const float available = geometry.flexibleLength;
    constexpr float shortest = 1.0E-10F;  // below it the card gives no length
    const auto isOpen = [](float length) { return length < shortest; };
    if (std::ranges::none_of(lengths, isOpen)) {
      // A sum within 1% of the member, or of 1 as typed, needs no warning. Both are still scaled,
      // so that the segments end exactly at the member's end.
      if (!fill(lengths, available)) nameScaled(member, "have another length than");
      scale(lengths, available);
      return lengths;
    }
    const float tolerance = CONVERSIONRUN.MINMEMBLEN;
    float sum = 0;
    std::size_t used = 0;
    // Rows that would begin at or within the tolerance of the member's end are dropped, but the
    // first one is always taken.
    while (used < lengths.size() && (used == 0 || sum < available - tolerance)) {
      sum += lengths[used++];
    }
    lengths.resize(used);
    const auto open = std::ranges::count_if(lengths, isOpen);
    // Open segments share what the typed ones leave: 3000, 0 and 2000 on a member of 10000 become
    // 3000, 5000 and 2000.
    const float rest = open == 0 ? 0 : (available - sum) / open;
    // When nothing is left for them, open segments get the tolerance as a length, so that they
    // take part in the scaling below.
    std::ranges::replace_if(lengths, isOpen, rest > 0 ? rest : tolerance);
    // Without open segments the last one may reach past the end. Of 6000, 5000 and 0 on a member
    // of 10000 the first two are used, and the second gets the 4000 that remain, because only the
    // joint at 6000 is made from these lengths.
    const bool fits = rest > 0 || (open == 0 && sum - lengths.back() < available);
    if (used > 1 && !fits) {
      nameScaled(member, "are longer than");
      scale(lengths, available);
    }
    return lengths;
  }

  static float sumOf(const std::vector<float>& lengths) {
    return std::accumulate(lengths.begin(), lengths.end(), 0.0F);
  }
  static void scale(std::vector<float>& lengths, float available) {
    const float factor = available / sumOf(lengths);
    for (float& length : lengths) length *= factor;
  }

  // Whether typed lengths make up the member, or are its parts: then their sum is 1 on the cards.
  bool fill(const std::vector<float>& lengths, float available) const {
    constexpr float rounding = 0.01F;
    // Fractions have been converted like lengths: with a factor of 1000, 0.3 and 0.7 arrive as 300
    // and 700, and their sum is compared with 1000.
    const float one = model_.units.coarse;
    const float sum = sumOf(lengths);
    return std::abs(sum - available) <= rounding * available ||
           std::abs(sum - one) <= rounding * one;
  }

  static void nameScaled(const Member& member, std::string_view reason) {
    nameLeftOut(Output::check, {"Warning: The segments of GRUP " + member.group.text() + " " +
                                std::string(reason) + " member " + member.end[0].text() + " " +
                                member.end[1].text() + ". They are scaled to it."});
  }

  int divide(int row, const Member& asRead, const std::vector<float>& lengths) {
    const int added = lengths.size() - 1;
    // Room is checked in both tables before anything is added, so a full table doesn't leave a
    // member half divided.
    if (model_.JOINTLIST.size() + added > model_.JOINTLIST.limit()) {
      SACSMSG(messages::tooManyDivisionJoints);
      return -1;
    }
    if (model_.MEMBERLIST.size() + added > model_.MEMBERLIST.limit()) {
      SACSMSG(messages::tooManyDivisionMembers);
      return -1;
    }
    // A copy, because the row is overwritten by the first segment while the later ones still need
    // the whole member's offsets and releases.
    Member whole = model_.MEMBERLIST(row);  // as it was, with the values of its first segment
    for (int end = 0; end < 2; ++end) {
      if (FINDJOINT(whole.end[end], model_, whole.deckEnd[end]) != 0) return -1;
    }
    // Has to come before the loop, which replaces the geometry of the whole member in this row by
    // that of its first segment.
    const std::vector<JointName> newJoints = makeJoints(row, whole, lengths);
    std::vector<int> segments{row};
    // The rows that the loop is going to fill: no other members are added in between.
    for (int k = 1; k <= added; ++k) segments.push_back(model_.MEMBERLIST.size() + k);
    for (int k = 0; k <= added; ++k) {
      Member member = k == 0 ? whole : laterSegment(whole, asRead, k);
      if (k > 0) member.end[0] = newJoints[k - 1];
      if (k < added) member.end[1] = newJoints[k];
      member.nextSegment = k < added ? segments[k + 1] : -1;
      // Releases stay at the two ends of the whole member; the joints between segments are rigid.
      member.release[0] = k == 0 ? whole.release[0] : std::array<int, 6>{};
      member.release[1] = k == added ? whole.release[1] : std::array<int, 6>{};
      setOffsets(member, whole, k == 0, k == added);
      // The axes are the same along the member; measure replaces just the lengths.
      MemberGeometry geometry = model_.MEMGEOM(row);
      measure(member, geometry);
      if (k == 0) {
        model_.MEMBERLIST(row) = member;
        model_.MEMGEOM(row) = geometry;
      } else {
        (void)model_.MEMBERLIST.add(member);  // room was made sure of
        (void)model_.MEMGEOM.add(geometry);
      }
    }
    return SEGLOADS(model_, loads_, segments);
  }

  // The joints between the segments, on the line between the offset ends of the member (for
  // concepts on that between its joints).
  std::vector<JointName> makeJoints(int row, const Member& member,
                                    const std::vector<float>& lengths) {
    start_ = model_.JOINTLIST(member.deckEnd[0]).at;
    span_ = model_.JOINTLIST(member.deckEnd[1]).at - start_;
    Vector from = start_, along = model_.MEMGEOM(row).axis[0];
    if (keepsJointLine_) {
      // Stretches positions on the flexible length to the line between the joints: with 8000
      // between the ends and 10000 between the joints, a division at 2000 gets its joint at 2500.
      along = span_ * (1.0F / model_.MEMGEOM(row).flexibleLength);
    } else if (member.offsetKind == 1) {
      from = start_ + member.offset[0];
      along = unit(span_ + member.offset[1] - member.offset[0]);
    }
    std::vector<JointName> names;
    float position = 0;
    // The last length makes no joint, as its segment ends at the member's own second joint.
    for (std::size_t k = 0; k + 1 < lengths.size(); ++k) {
      position += lengths[k];
      names.push_back(freeJointName());
      (void)model_.JOINTLIST.add({names.back(), from + along * position});  // there is room
    }
    return names;
  }

  // Goes on from the last name given, beginning with 10001, and skips names that the deck has
  // itself.
  JointName freeJointName() {
    JointName name;
    do {
      name = JointName::right(std::to_string(++lastJointName_));
    } while (model_.JOINTLIST.find(name) != 0);
    return name;
  }

  // What a segment behind the first one has of the member and of its own group row.
  Member laterSegment(const Member& whole, const Member& asRead, int place) const {
    Member member;
    member.end = whole.end;
    member.cardEnd = whole.cardEnd;
    member.referenceJoint = whole.referenceJoint;
    member.group = whole.group;
    member.deckEnd = whole.deckEnd;
    member.segment = place + 1;
    member.orientation = whole.orientation;
    member.chordAngle = whole.chordAngle;
    member.codeLength = whole.codeLength;
    // These three come from the card and not from `whole`, where the first segment's group row has
    // already filled them in or replaced them.
    member.density = asRead.density;
    member.flooding = asRead.flooding;
    member.withoutMarineGrowth = asRead.withoutMarineGrowth;
    member.gapType = whole.gapType;
    takeGroupValues(member, group(place));
    return member;
  }

  void setOffsets(Member& member, const Member& whole, bool isFirst, bool isLast) const {
    member.offsetKind = whole.offsetKind;
    member.offset = whole.offset;
    if (whole.offsetKind != 1) return;
    // The new joints are on the joint line here, so each end gets the offset that the member has
    // at that place. With 0 at the first joint and 200 at the second, an end at 4000 of 10000 gets
    // 0.6 * 0 + 0.4 * 200 = 80.
    if (keepsJointLine_) {
      for (int end = 0; end < 2; ++end) {
        const float g = length(place(member.end[end]) - start_) / length(span_);
        member.offset[end] = whole.offset[0] * (1 - g) + whole.offset[1] * g;
      }
      return;
    }
    // The new joints are already on the line between the offset ends, so an inner end needs no
    // offset.
    if (!isFirst) member.offset[0] = {};
    if (!isLast) member.offset[1] = {};
    constexpr float shortest = 0.1F;
    const float size = std::hypot(length(member.offset[0]), length(member.offset[1]));
    // A segment between two new joints ends up here with no offsets. The first segment keeps its
    // offset kind, however small the offsets are.
    if (!isFirst && size <= shortest) {
      member.offsetKind = 0;
      member.offset = {};
    }
  }

  // For joints in the table: divide has looked up the member's own, and makeJoints has added the
  // new ones.
  const Vector& place(const JointName& joint) const {
    return model_.JOINTLIST(model_.JOINTLIST.find(joint)).at;
  }
  void measure(const Member& member, MemberGeometry& geometry) const {
    measureMember(place(member.end[0]), place(member.end[1]), member, geometry);
  }

  DeckModel& model_;
  LoadsByMember loads_;
  const bool keepsJointLine_;
  int lastJointName_ = 10000;
  int firstGroup_ = 0;       // of the member being divided
  Vector start_{}, span_{};  // its first joint, and from there to its second one
};

}  // namespace

// Stops at the first member that fails; those before it stay divided.
int SEGMENTMEMB(DeckModel& MODEL) {
  const int count = MODEL.MEMBERLIST.size();  // new segments are not visited again
  Segmentation segmentation(MODEL);
  for (int i = 1; i <= count; ++i) {
    if (const int status = segmentation.divide(i); status != 0) return status;
  }
  // Comes after the last member, because the sign tells takeGroupValues whether a density replaces
  // that of the card. Made positive earlier, each group density would do so.
  for (Group& group : MODEL.GROUPLIST) group.density = std::abs(group.density);
  return 0;
}

}  // namespace quandel::deck
