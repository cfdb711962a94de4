/*
 * Turns the plates of a deck into element records, then into records that tie these elements to a
 * material and a thickness. Corner names become joints, shapes too thin for an element are flagged
 * in the model, and crossed corners are put in order. The flag set by putPlateElements decides
 * which plates putPlateReferences and plateElements see, so the elements have to be put first.
 * Both writers count internal numbers up from the number of members in the order of PLATELIST, and
 * this shared order makes a reference meet its element.
 */
#include "converters/deck/writer/plate_writer.h"

#include <algorithm>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/material_lookup.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"
#include "converters/deck/writer/node_writer.h"
#include "foundation/mathematics/space_vectors.h"

namespace quandel::deck {

namespace {

// The position of a letter is the type number that indexes counts and PlateElements::ofType, so
// the order must not change.
constexpr std::string_view plateTypeLetters = "IMSXY";
enum PlateSetOption { allMembranes = 1, setsOfTypes = 2 };  // CONVERSIONRUN.PLATESETOPT

// The index of its plate type; 0, isotropic, for a plate without group or type.
int plateType(const DeckModel& model, const Plate& plate) {
  const int row = plateGroupRow(model, plate);
  if (row == 0) return 0;
  const std::string_view type = trimmedBoth(model.PGRUPLIST(row).type.view());
  // Asking for a single letter keeps a text such as "MS" from matching as a piece of the list,
  // where find would give 1.
  const auto index = type.size() == 1 ? plateTypeLetters.find(type) : std::string_view::npos;
  return index == std::string_view::npos ? 0 : index;
}

// With sets, M and S alone (types 1 and 2) become membranes; I, X and Y do not.
bool isMembrane(int type) {
  const int option = CONVERSIONRUN.PLATESETOPT;
  return option == allMembranes || (option == setsOfTypes && (plateTypeLetters[type] == 'M' ||
                                                              plateTypeLetters[type] == 'S'));
}

int elementType(int nodes, bool isMembrane) {
  if (nodes == 3) return isMembrane ? 3 : 25;
  return isMembrane ? 9 : 24;
}

// From the line through a and b.
float distance(const Vector& point, const Vector& a, const Vector& b) {
  const Vector along = b - a;
  // The share of point - a along the line is taken away and the rest is measured. For (500, 0.05,
  // 0) and a line from the origin to (1000, 0, 0) the share is 500000 / 1000000 = 0.5, which
  // leaves 0.05.
  const float square = dot(along, along);
  // Two equal points give no direction, and the division below would be by 0.
  if (square == 0) return length(point - a);
  return length(point - a - along * (dot(point - a, along) / square));
}

bool hasEqualCorners(const std::array<int, 4>& joints, int nodes) {
  return nodes == 3 && (joints[0] == joints[1] || joints[0] == joints[2] || joints[1] == joints[2]);
}

std::string plateText(const Plate& plate) {
  std::string text = "PLATE " + plate.name.text();
  for (const JointName& corner : plate.corner) text += corner.text();
  return text;
}

// Without sets of them, plates of the other types are like isotropic ones.
void nameLostTypes(const std::array<int, 5>& counts) {
  if (CONVERSIONRUN.PLATESETOPT == setsOfTypes) return;
  // Starts behind I, which loses nothing by being written as isotropic.
  for (std::size_t type = 1; type < counts.size(); ++type) {
    if (counts[type] == 0) continue;
    nameLeftOut(Output::check,
                {"Warning: " + std::to_string(counts[type]) + " plate(s) of PGRUP type " +
                 plateTypeLetters[type] + " are written as ordinary isotropic plates."});
  }
}

}  // namespace

bool PLTEDGECHK(const Corners& CORNERS, int NODES, float TOLERANCE) {
  if (NODES != 3 && NODES != 4) return false;
  for (int i = 0; i < NODES; ++i) {
    // The remainder leads from the last corner back to the first, so the closing edge is measured,
    // too.
    if (length(CORNERS[(i + 1) % NODES] - CORNERS[i]) < TOLERANCE) return true;
  }
  return false;
}

bool PLTDIAGCHK(const Corners& CORNERS, int NODES, float TOLERANCE) {
  const auto& [a, b, c, d] = CORNERS;
  if (NODES == 3) return distance(c, a, b) < TOLERANCE;
  if (NODES != 4) return false;
  // The ends of the shorter diagonal are measured against the longer one. With corners (-100,
  // -100), (1000, 0), (500, 500) and (0, 1000) the diagonals are about 849 and 1414 long, and the
  // third corner lies on the longer one: degenerate, although no edge is short.
  if (length(c - a) <= length(d - b)) {
    return distance(a, b, d) < TOLERANCE || distance(c, b, d) < TOLERANCE;
  }
  return distance(b, a, c) < TOLERANCE || distance(d, a, c) < TOLERANCE;
}

int findCorners(const DeckModel& model, const Plate& plate, PlateCorners& corners) {
  // A blank or zero fourth name makes a triangle. The assignment also clears what an earlier plate
  // left, so the fourth joint of a triangle is 0.
  corners = {.count = plate.corner[3].blank() || plate.corner[3] == "    0" ? 3 : 4};
  for (int i = 0; i < corners.count; ++i) {
    int joint = 0;
    if (FINDJOINT(plate.corner[i], model, joint, plateText(plate)) != 0) return -1;
    corners.joint[i] = finalJoint(model, joint);  // the members there have moved, too
    // The place is that of the final joint, so the shape is judged as the element will have it and
    // not as the card names it.
    corners.at[i] = model.JOINTLIST(corners.joint[i]).at;
  }
  return 0;
}

bool areCrossed(const PlateCorners& corners) {
  const auto& [a, b, c, d] = corners.at;
  // Compares the normals at the second and third corner. Round a unit square both point the same
  // way and the product is 1; with the last two corners exchanged the normals are -1 and 1, and
  // the product is -1.
  return corners.count == 4 && dot(cross(a - b, c - b), cross(b - c, d - c)) < 0;
}

void putPlateTableHead() {
  put(Output::check, "");
  put(Output::check, "Relation table: SACS PLATE BY CORNER JOINTS - Velto element data");
  put(Output::check, "   SACS                                Velto                End nodes");
  put(Output::check,
      "   Joint1   Joint2   Joint3   Joint4   Element number      Type    Node1    Node2    Node3"
      "    Node4");
  put(Output::check, std::string(99, '-'));
}

void putPlateTableRow(const DeckModel& model, int plate, int nodes,
                      const std::array<int, 4>& joints) {
  std::string row, numbers;
  for (int i = 0; i < nodes; ++i) {
    row += "    " + model.JOINTLIST(joints[i]).name.text();
    numbers += "   " + integerColumns(externalNode(model, joints[i]), 6);
  }
  // A triangle lacks one joint column of 4 + 5 characters, so it needs 7 + 9 = 16 spaces to keep
  // the element numbers aligned.
  row += std::string(nodes == 4 ? 7 : 16, ' ') +
         integerColumns(model.MEMBERLIST.size() + plate, 10) + "  Shell_" + std::to_string(nodes) +
         "n" + numbers;
  put(Output::check, row);
}

bool isDegenerateShape(const PlateCorners& corners) {
  constexpr float tolerance = 0.1F;  // mm
  return hasEqualCorners(corners.joint, corners.count) ||
         PLTEDGECHK(corners.at, corners.count, tolerance) ||
         PLTDIAGCHK(corners.at, corners.count, tolerance);
}

// Goes by the flag that leaveOutDegenerate sets, so the count holds only after the shapes have
// been checked.
int plateElements(const DeckModel& model) {
  const auto isElement = [](const Plate& plate) { return !plate.isDegenerate; };
  return static_cast<int>(std::ranges::count_if(model.PLATELIST, isElement));
}

void leaveOutDegenerate(DeckModel& model, int plate) {
  sayLeftOut(messages::degeneratePlate, plate, " ", plateText(model.PLATELIST(plate)));
  model.PLATELIST(plate).isDegenerate = true;
}

int putPlateElements(DeckModel& model, PlateElements& elements) {
  const int count = model.PLATELIST.size();
  int internal = model.MEMBERLIST.size();
  std::array<int, 5> counts{};
  if (CONVERSIONRUN.REPORTFLAG && count > 0) putPlateTableHead();
  for (int k = 1; k <= count; ++k) {
    const Plate& plate = model.PLATELIST(k);
    const int type = plateType(model, plate);
    PlateCorners corners;
    // A missing joint ends the run of plates here; records of earlier plates have been put by
    // then.
    if (findCorners(model, plate, corners) != 0) return -1;
    if (isDegenerateShape(corners)) {
      leaveOutDegenerate(model, k);
      continue;
    }
    const int nodes = corners.count;
    auto& joints = corners.joint;
    // Only the joints change places. corners.at keeps the order of the card and no longer matches
    // them.
    if (areCrossed(corners)) std::swap(joints[2], joints[3]);
    // The external number follows the row of the plate, the internal one the elements put so far.
    // With one member and a degenerate first plate, the second plate gets 3 and 2.
    putRecord(GELMNT1{.number = model.MEMBERLIST.size() + k,
                      .internal = ++internal,
                      .type = elementType(nodes, isMembrane(type)),
                      .nodes = {joints.begin(), joints.begin() + nodes}});
    if (CONVERSIONRUN.REPORTFLAG) putPlateTableRow(model, k, nodes, joints);
    ++counts[type];
    if (CONVERSIONRUN.PLATESETOPT == setsOfTypes) elements.ofType[type].push_back(internal);
  }
  nameLostTypes(counts);
  return 0;
}

void putPlateReferences(const DeckModel& model) {
  // The geometry numbers of plate groups start behind two for each section: with one section,
  // group 1 has number 3.
  const int sections = 2 * model.SECTIONLIST.size();
  int element = model.MEMBERLIST.size(), withoutThickness = 0;
  for (int k = 1; k <= model.PLATELIST.size(); ++k) {
    const Plate& plate = model.PLATELIST(k);
    if (plate.isDegenerate) continue;
    const int group = plateGroupRow(model, plate);
    int material = 0;
    if (group != 0) {
      const PlateGroup& row = model.PGRUPLIST(group);
      material = FINDMATER(model, materialOf(row));
      if (row.thickness == 0) ++withoutThickness;
    } else {
      nameLeftOut(Output::check,
                  {"Warning: PGRUP " + plate.group.text() + " of plate " + std::to_string(k) +
                   " not found. The thickness of the first one is used."});
    }
    // Reached by a plate without a group as well, so such a plate is named twice. The first
    // material stands in, which keeps the record complete.
    if (material == 0) {
      sayLeftOut(messages::materialNotFound, k, " ", plateText(plate));
      material = 1;
    }
    putRecord(GELREF1{
        .element = ++element, .material = material, .section = {sections + std::max(group, 1)}});
  }
  if (withoutThickness > 0) {
    nameLeftOut(Output::check, {"Warning: " + std::to_string(withoutThickness) +
                                " plate(s) have no thickness, and so no stiffness and weight."});
  }
}

}  // namespace quandel::deck
