/*
 * Collects the distinct materials of the groups, and works out the axes and lengths of each
 * member. For the axes one AxesStep goes through the members in row order: it finds the end
 * joints, sets the axes, uses them to turn local offsets into global ones, then sets the axes
 * again and measures the member. The members themselves change on the way, in their offsets and
 * chord angles. measureMember leaves the axes alone and takes only global offsets into account, so
 * local ones have to be converted before it.
 */
#include "converters/deck/reader/materials_and_axes.h"

#include <cmath>
#include <string>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/material_lookup.h"
#include "converters/deck/reader/member_lookup.h"
#include "converters/deck/run_state.h"
#include "foundation/mathematics/space_vectors.h"
#include "foundation/mathematics/vectors_and_matrices.h"

namespace quandel::deck {

namespace {

enum OffsetKind { globalOffsets = 1, localOffsets = 2 };
enum Orientation { chordAngle = 1, referenceJoint = 2, angleAndJoint = 3 };

// Works on one member at a time: compute leaves the positions of its joints in from_ and to_, and
// setAxes reads them there.
class AxesStep {
 public:
  explicit AxesStep(DeckModel& model) : model_(model) {}

  int compute(int row) {
    Member& member = model_.MEMBERLIST(row);
    int a = 0, b = 0;
    const std::string name = memberText(member);
    if (FINDJOINT(member.end[0], model_, a, name) != 0 ||
        FINDJOINT(member.end[1], model_, b, name) != 0) {
      return -1;
    }
    from_ = model_.JOINTLIST(a).at;
    to_ = model_.JOINTLIST(b).at;
    const float degrees = member.chordAngle;
    MemberGeometry geometry;
    if (const int status = setAxes(member, geometry); status != 0) return status;
    if (member.offsetKind == localOffsets) {
      // The first axes come from the line between the joints, since local offsets don't count in
      // setAxes. With x along global Y, a local offset (100, 0, 0) becomes (0, 100, 0).
      const auto& [x, y, z] = geometry.axis;
      for (Vector& offset : member.offset) {
        offset = x * offset[0] + y * offset[1] + z * offset[2];
      }
      member.offsetKind = globalOffsets;
      member.chordAngle = degrees;  // the offsets may turn the member: its axes are found again
      if (const int status = setAxes(member, geometry); status != 0) return status;
    }
    measureMember(from_, to_, member, geometry);
    (void)model_.MEMGEOM.add(geometry);  // it takes as many rows as MEMBERLIST
    return 0;
  }

 private:
  int setAxes(Member& member, MemberGeometry& geometry) {
    auto& [x, y, z] = geometry.axis;
    Vector along = to_ - from_;
    if (member.offsetKind == globalOffsets) along = along + member.offset[1] - member.offset[0];
    if (length(along) > 0) {
      x = unit(along);
    } else {
      remark(member, "has no length");
      x = {1, 0, 0};
    }
    // The default comes first: it stays when the reference joint gives no direction, and it is
    // what a chord angle alone turns.
    setDefaultOrientation(geometry);
    const int orientation = member.orientation;
    if (orientation == referenceJoint || orientation == angleAndJoint) {
      int row = 0;
      if (const int status = FINDJOINT(member.referenceJoint, model_, row, memberText(member));
          status != 0) {
        return status;
      }
      Vector towards = model_.JOINTLIST(row).at - from_;  // from a point on the member's axis
      if (member.offsetKind == globalOffsets) towards = towards - member.offset[0];
      constexpr float nearestDirection = 1.0E-5F;  // closer to the axis is on it
      const Vector across = cross(towards, x);
      // The length of the cross product is that of `towards` times the sine of its angle to x, so
      // the limit holds for near and distant joints alike. A reference joint right at the member's
      // start gives 0 > 0 and is refused too.
      if (length(across) > nearestDirection * length(towards)) {
        // This puts z in the plane of x and the reference joint, on the joint's side. With x = (0,
        // 1, 0) and the joint straight above the start, y is (-1, 0, 0) and z is (0, 0, 1).
        y = unit(across);
        z = cross(x, y);
      } else {
        remark(member, "has its reference joint on its axis");
      }
    }
    if (orientation == chordAngle || orientation == angleAndJoint) {
      ROTAXES(member.chordAngle, geometry, geometry.axis);
    }
    // The default y and z of a sloping member are shorter than 1: x = (0.6, 0, 0.8) gives y = (0,
    // 0.6, 0) and z = (-0.48, 0, 0.36), which become (0, 1, 0) and (-0.8, 0, 0.6) here.
    for (Vector& axis : geometry.axis) axis = unit(axis);
    return 0;
  }

  // Expects x to be set. Y is level and z points upwards, except for a vertical member: there
  // (-x[1], x[0], 0) would have next to no length, so z is global Y instead.
  static void setDefaultOrientation(MemberGeometry& geometry) {
    auto& [x, y, z] = geometry.axis;
    constexpr float tolerance = 1.0E-6F;
    if (std::abs(std::abs(x[2]) - 1.0F) <= tolerance) {
      z = {0, 1, 0};
      y = cross(z, x);
    } else {
      y = {-x[1], x[0], 0};
      z = cross(x, y);
    }
  }

  static void remark(const Member& member, std::string_view fault) {
    nameLeftOut(Output::check,
                {"Warning: Member " + member.end[0].text() + " " + member.end[1].text() + " " +
                 std::string(fault) + ". Default axes are used."});
  }

  DeckModel& model_;
  Vector from_{}, to_{};  // the joints of the member
};

}  // namespace

// Member groups come before plate groups, which settles the numbers of the materials. The sign of
// a group's density is dropped, so -7.85E-9 and 7.85E-9 share a row.
int SORTMATER(DeckModel& MODEL) {
  const auto take = [&MODEL](const Material& material) {
    if (FINDMATER(MODEL, material) != 0) return true;
    if (MODEL.MATTABLE.add(material) != 0) return true;
    SACSMSG(messages::tooManyAllowedMaterials, MODEL.MATTABLE.limit());
    return false;
  };
  for (const Group& group : MODEL.GROUPLIST) {
    if (!take({group.youngsModulus, group.yieldStress, std::abs(group.density)})) return -1;
  }
  for (const PlateGroup& group : MODEL.PGRUPLIST) {
    if (!take(materialOf(group))) return -1;
  }
  return 0;
}

// To be run once on a deck: a second run would take the radians for degrees. The new table is
// filled in member order, so MEMGEOM(i) belongs to MEMBERLIST(i). At the first member that fails
// the run stops, and the later ones have no row.
int CALCLOCAXES(DeckModel& MODEL) {
  MODEL.MEMGEOM = Table<MemberGeometry>(MODEL.MEMBERLIST.limit());
  AxesStep step(MODEL);
  for (int i = 1; i <= MODEL.MEMBERLIST.size(); ++i) {
    if (const int status = step.compute(i); status != 0) return status;
  }
  return 0;
}

void measureMember(const Vector& a, const Vector& b, const Member& member,
                   MemberGeometry& geometry) {
  geometry.jointDistance = length(b - a);
  geometry.flexibleLength = geometry.jointDistance;
  geometry.endDistance = {};
  if (member.offsetKind != globalOffsets) return;
  // Measured from joint A: far from the origin the offsets would lose digits.
  const Vector joint = b - a;
  const std::array<Vector, 2> end{member.offset[0], joint + member.offset[1]};
  // With joints 2000 apart and offsets of 100 and -100 along the member, its ends are at 100 and
  // 1900 and this is 1800.
  geometry.flexibleLength = length(end[1] - end[0]);
  Vector foot;
  float distance = 0, along = 0;  // 0 at the first end, 1 at the second
  PNTLIN(Vector{}, end[0], end[1], 3, foot, distance, along);
  // The distance along the member from its end to the foot of the joint: positive when the offset
  // shortens the member, negative when it lengthens it. In the example joint A is at along = -100
  // / 1800, which gives +100.
  geometry.endDistance[0] = std::copysign(length(end[0] - foot), along > 0 ? -1.0F : 1.0F);
  PNTLIN(joint, end[0], end[1], 3, foot, distance, along);
  geometry.endDistance[1] = std::copysign(length(end[1] - foot), along < 1 ? -1.0F : 1.0F);
}

}  // namespace quandel::deck
