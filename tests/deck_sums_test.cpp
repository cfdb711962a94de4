// Random SACS decks are converted: forces and moments of each load case, the weight of the steel,
// the stiffness of the springs, the factors of the combinations and the drag and inertia
// coefficients must be those of the deck's own cards. A pile stands in the lowest leg.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <algorithm>
#include <numbers>
#include <random>

#include "testing/model_sums.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using namespace sums;

// What one of the deck's units is in m, kN and t.
struct Units {
  const char* code;
  // Coordinates and distances along members are in coarse units; cross sections, joint offsets and
  // plate thicknesses are in fine ones.
  double coarse, fine;  // of lengths
  // steel is the number typed on the cards, and density turns it into t/m3: 490 * 0.0160185 is
  // 7.849.
  double force, moment, density, steel;
  double spring, turningSpring;
  std::string_view modulus;  // of steel, five columns
};
constexpr Units metric{"MN", 1, 0.01, 1, 1, 1, 7.85, 1, 1, "20.50"};
// Moments are in kg cm and springs in kg per cm: 0.00980665 / 0.01 = 0.980665 kN/m.
constexpr Units kilograms{"ME", 1,    0.01,     0.00980665,   0.0000980665,
                          1,    7.85, 0.980665, 0.0000980665, "2090."};
constexpr Units english{"EN",      0.3048, 0.0254,     4.44822,        4.44822 * 0.0254,
                        0.0160185, 490,    0.17512677, 0.000112984788, "29.00"};

struct DeckMember {
  // The number on the card is one more. The pile has 90 and 91 here, which are no places in the
  // list of joints.
  int a, b;           // places of its joints, from 0
  Vector end1, end2;  // with offsets, m
  // Kept for each segment, in the order of the group's cards, because later density cards may
  // change only some of them.
  std::vector<double> segmentMass;
};

// Each step writes cards and adds what they mean, in kN, m and t, to the public fields. These are
// complete only after make(). The units are held by reference and must outlive the deck.
class Deck {
 public:
  Deck(unsigned seed, const Units& units) : random_(seed), units_(units) {}

  // The converter is then expected to end with status 1 instead of 0.
  bool losesReleases = false;  // of a member that is removed
  std::string text;
  SumsByCase loads;                // kN and m
  double mass = 0;                 // t
  std::array<double, 6> spring{};  // of joint 2, kN/m and kNm; 0: it is fixed there
  int pile = 0;                    // its element
  SumsByCase pileLoads;
  std::vector<double> pileCoefficients;  // in the order of the CDIX card
  std::map<std::string, std::map<std::string, double>> combinations;  // factors of load cases

  // The order matters: members need the segments of the groups and the places of the joints,
  // plates need the joints, and overrides and loads need the finished members.
  void make() {
    std::string ldopt = "LDOPT";
    place(ldopt, 17, "    1.03    7.85  -50.00   50.00");
    place(ldopt, 53, units_.code);
    put(ldopt);
    makeGroups();
    makeJoints();
    makeMembers();
    makePlates();
    makeOverrides();
    put("LOAD");
    for (int loadCase = 1; loadCase <= 3; ++loadCase) makeLoads(loadCase);
    makeCombinations();
    put("END");
  }

 private:
  double number(double from, double to) {  // with two decimals, as on the cards
    return std::round(std::uniform_real_distribution(from, to)(random_) * 100) / 100;
  }
  int whole(int from, int to) { return std::uniform_int_distribution(from, to)(random_); }
  void put(const std::string& card) { text += card + "\n"; }

  // --- sections -----------------------------------------------------------------------------

  // Diameter and wall of a tube, or the name of a section.
  struct Shape {
    std::string section;
    double diameter = 0, wall = 0;
  };

  // The wall times the circumference at its middle: a tube of 60 by 2 has pi * 2 * 58 = 364.4.
  static double pipeArea(double diameter, double wall) {
    return std::numbers::pi * wall * (diameter - wall);
  }

  // A length of 0 is left blank on the card and means the rest of the member.
  void putGroup(const std::string& label, const Shape& shape, double length, char mark = ' ') {
    std::string card = "GRUP";
    place(card, 6, label);
    place(card, 9, std::string(1, mark));
    place(card, 10, shape.section);
    if (shape.section.empty()) {
      place(card, 18, columns(shape.diameter, 6, 2) + columns(shape.wall, 6, 3));
    }
    place(card, 31, std::string(units_.modulus) + "8.00035.50");
    place(card, 47, "1");
    place(card, 71, columns(units_.steel, 6, 2));
    if (length > 0) place(card, 77, columns(length, 4, 1));
    put(card);
  }

  // The area comes from the caller in squared fine units and is stored in m2. Calls for one label
  // must follow the order of its segments along the member.
  void addGroup(const std::string& label, const Shape& shape, double length, double area) {
    putGroup(label, shape, length);
    segments_[label].push_back({length * units_.coarse, area * units_.fine * units_.fine});
  }

  // A segment between two tubes has their mean size. Two cards alone are one segment, in a longer
  // group each card is one.
  void addTapers(const std::string& label, const Shape& begin, const Shape& end, double length) {
    putGroup(label, begin, length, 'B');
    putGroup(label, end, length, 'E');
    const double area = pipeArea((begin.diameter + end.diameter) / 2, (begin.wall + end.wall) / 2);
    // With a length, both cards add a segment of that length: LG3 has two of 1.5 and then the
    // rest. Without one, as in LG1, a single segment fills the member.
    for (int i = 0; i < (length > 0 ? 2 : 1); ++i) {
      segments_[label].push_back({length * units_.coarse, area * units_.fine * units_.fine});
    }
  }

  void addSection(const std::string& name, const std::string& kind, const std::string& properties,
                  std::array<double, 4> d) {
    std::string card = "SECT";
    place(card, 6, name);
    place(card, 16, kind);
    place(card, 19, properties);
    place(card, 50,
          columns(d[0], 6, 2) + columns(d[1], 5, 2) + columns(d[2], 6, 2) + columns(d[3], 5, 2));
    put(card);
  }

  void makeGroups() {
    put("SECT");
    addSection("CONE", "CON", "", {60, 2, 80, 0});
    addSection("BEAM", "WF", "", {30, 2, 60, 1.5});
    addSection("BOXED", "BOX", "", {50, 1.5, 40, 2});
    // The area that counts is the typed 300, not the 20 by 10 of the dimensions.
    addSection("BAR", "PRI", " 300.0 20000.0 10000.0 10000.0", {20, 0, 10, 0});
    put("GRUP");
    addTapers("LG1", {"", 70, 1}, {"", 90, 3}, 0);
    addGroup("LG2", {"", 60, 2}, 2, pipeArea(60, 2));  // a cone between two tubes
    // The cone runs from 60 to 80, so its mean diameter is 70.
    addGroup("LG2", {"CONE"}, 1.5, pipeArea(70, 2));
    addGroup("LG2", {"", 80, 2}, 0, pipeArea(80, 2));
    addTapers("LG3", {"", 40, 1}, {"", 60, 2}, 1.5);
    addGroup("LG3", {"", 60, 2}, 0, pipeArea(60, 2));
    // Two flanges of 30 by 2 and a web of 60 - 2 * 2 = 56 by 1.5 make 204.
    addGroup("LG4", {"BEAM"}, 0, 2 * 30 * 2 + 56 * 1.5);
    // Outside less inside: 50 - 2 * 2 = 46 and 40 - 2 * 1.5 = 37, which leaves 298.
    addGroup("LG5", {"BOXED"}, 2.5, 50 * 40 - 46 * 37);
    addGroup("LG5", {"BAR"}, 0, 300);
    addGroup("W.B", {"", 30, 1}, 0, pipeArea(30, 1));
    addGroup("PIL", {"", 50, 3}, 0, pipeArea(50, 3));
  }

  // --- joints, members, plates --------------------------------------------------------------

  void putJoint(const Vector& whole, const Vector& fine, const std::string& fixity) {
    // A coordinate is the sum of a coarse and a fine part. The joint is stored first, so the size
    // of the list is its number on the card.
    joints_.push_back(whole * units_.coarse + fine * units_.fine);
    std::string card = "JOINT", numbers;
    place(card, 7, columns(static_cast<double>(joints_.size()), 4, 0));
    for (const double value : whole) numbers += columns(value, 7, 2);
    for (const double value : fine) numbers += columns(value, 7, 2);
    place(card, 12, numbers);
    // Joints 91 and 92 repeat the places of joints 1 and 2. The copy is made before the fixity is
    // typed, so the pile's own joints carry none.
    if (joints_.size() <= 2) {  // the pile has joints of its own there
      std::string ofPile = card;
      place(ofPile, 7, columns(static_cast<double>(pileJoint + joints_.size()), 4, 0));
      put(ofPile);
    }
    place(card, 55, fixity);
    put(card);
  }

  void makeJoints() {
    put("JOINT");
    // At least 10 m, typed as 10 or as 33 feet. Random heights take away at most 5 units, so even
    // with offsets a member is longer than the fixed segments of its group, 3.5 at most.
    const double storey = std::ceil(10 / units_.coarse);
    Vector at{};
    for (int i = 0; i < 12; ++i) {
      at = {number(-30, 30), number(-30, 30), storey * i + number(0, 5)};
      putJoint(at, {number(-9, 9), 0, 0}, i <= 1 ? "111111" : "");
      if (i == 1) putSpring();
    }
    // The next one stands so close to the last one that both become one joint.
    const Vector last = joints_.back();
    // Recovers the random fine part of the last joint's x, so that the next two joints stand at
    // the same x.
    const double offset = (last[0] - at[0] * units_.coarse) / units_.fine;
    putJoint(at, {offset, 0, 0.2}, "");
    // The close joint was typed 0.2 fine units higher, but the merged one keeps the earlier place.
    // Making both equal lets makeMembers find the member of no length by plain comparison.
    joints_.back() = last;
    putJoint({at[0], at[1], at[2] + storey}, {offset, 0, 0}, "");  // right above
  }

  void putSpring() {
    std::string card = "JOINT   2", numbers;
    for (int i = 0; i < 6; ++i) {
      // The first direction has a spring in every deck, so the test can insist on a spring record.
      // Blank and 0 both leave 0 here, which stands for fixed.
      const int kind = i == 0 ? 2 : whole(0, 3);  // blank, 0, or a spring
      const double stiffness = kind < 2 ? 0 : whole(10, 9000);
      numbers += kind == 0 ? std::string(7, ' ') : columns(stiffness, 6, 0) + ".";
      spring[i] = stiffness * (i < 3 ? units_.spring : units_.turningSpring);
    }
    place(card, 12, numbers);
    place(card, 55, "ELASTI");
    put(card);
  }

  // The members form a chain, each from one joint to the next, followed by the pile.
  void makeMembers() {
    put("MEMBER");
    for (int i = 0; i + 1 < static_cast<int>(joints_.size()); ++i) {
      // True only between the two joints that become one. Its cards are still written, but it adds
      // no mass and no element.
      const bool isShort = joints_[i] == joints_[i + 1];
      const bool hasOffsets = !isShort && whole(0, 2) == 0;
      const int group = whole(1, 6);
      const std::string label = group == 6 ? "W.B" : "LG" + std::to_string(group);
      std::string card = "MEMBER" + std::string(hasOffsets ? "1" : "0");
      place(card, 8, columns(i + 1, 4, 0) + columns(i + 2, 4, 0));
      place(card, 17, label);
      if (group == 6 || whole(0, 3) == 0) {
        place(card, 23, "000000000111");
        // Releases typed on the member of no length go with it.
        losesReleases |= isShort;
      }
      const bool hasSecondCard = whole(0, 2) == 0, isSecondLast = whole(0, 1) == 0;
      const std::string second = "MEMB2                                         2.50";
      if (hasSecondCard) place(card, 16, "A");
      put(card);
      // If there are offsets too, the second card comes before or after them, so both orders are
      // tried.
      if (hasSecondCard && !(hasOffsets && isSecondLast)) put(second);
      if (isShort) continue;
      DeckMember member{i, i + 1, joints_[i], joints_[i + 1]};
      if (hasOffsets) {
        std::string offsets = "MEMBER OFFSETS", numbers;
        for (Vector* end : {&member.end1, &member.end2}) {
          for (double& coordinate : *end) {
            const double offset = whole(-40, 40);
            numbers += columns(offset, 6, 1);
            // Moves the end itself, so the length, the mass and the places of loads below follow
            // the offset ends.
            coordinate += offset * units_.fine;
          }
        }
        place(offsets, 36, numbers);
        put(offsets);
        if (hasSecondCard && isSecondLast) put(second);
      }
      // Measured between the offset ends. In LG2, a metric member of 10 m has segments of 2, 1.5
      // and 6.5 m, the last taking what is left.
      double rest = length(member.end2 - member.end1);
      for (const auto& [segment, area] : segments_[label]) {
        const double here = segment > 0 ? segment : rest;
        // For a metric tube of 60 by 2, 0.036442 m2 * 7.85 is 0.286 t per metre, or 0.572 t for a
        // segment of 2 m.
        member.segmentMass.push_back(here * area * units_.steel * units_.density);
        mass += member.segmentMass.back();
        rest -= here;
      }
      members_.push_back(member);
    }
    const double before = mass;
    // Members of no length make the joints of the pile and of its leg one.
    put("MEMBER   91  92 PIL");
    put("MEMBER   91   1 W.B");
    put("MEMBER    2  92 W.B");
    mass +=
        length(joints_[1] - joints_[0]) * segments_["PIL"][0].area * units_.steel * units_.density;
    // The pile comes last, so the count of members is also its element number. Members of no
    // length were not counted. The place 90 marks it as the pile in later steps.
    members_.push_back({pileJoint, pileJoint + 1, joints_[0], joints_[1], {mass - before}});
    pile = static_cast<int>(members_.size());
  }

  // The group and the member give one coefficient each, or the member factors; the table all
  // others.
  void makeOverrides() {
    put("CDM");
    // Both diameters have the same coefficients, so the expected values do not depend on the
    // pile's diameter.
    for (const double diameter : {10, 300}) {
      put("CDM   " + columns(diameter, 6, 1) + "  0.70  0.10  1.70  0.20  0.70  0.10  1.70  0.20");
    }
    const double drag = number(0.8, 1.5), inertia = number(1.8, 2.5);
    const bool isFactor = whole(0, 1) == 0;  // what the card leaves blank is the factor 0 then
    std::string ofGroup = "GRPOV", ofMember = "MEMOV    91  92";
    place(ofGroup, 16, "PIL");
    place(ofGroup, 53, columns(drag, 4, 2));
    place(ofMember, 53, " 0.0");
    place(ofMember, 61, columns(inertia, 4, 2));
    if (isFactor) place(ofMember, 77, "F");
    pileCoefficients = {drag, 0.1, 0.7, inertia, 0.2, 1.7};
    // Everything left at 0 multiplies to 0, even the drag of the group. An inertia of 2.00 becomes
    // 3.40 with the 1.70 of the table.
    if (isFactor) pileCoefficients = {0, 0, 0, inertia * 1.7, 0, 0};

    // The pile has another cross section for its weight.
    const double area = number(50, 300), ofSection = segments_["PIL"][0].area;
    place(ofMember, 21, "  0.00" + columns(area, 7, 2));
    // The mass already holds the pile with its tube, so only the difference is added. The tube has
    // 442.96; a typed area of 221.48 would give 0.5 - 1 and take half of the mass away.
    mass += members_[pile - 1].segmentMass[0] * (area * units_.fine * units_.fine / ofSection - 1);
    for (const std::string& card : {std::string("GRPOV"), ofGroup, std::string("MEMOV"), ofMember})
      put(card);
    for (const DeckMember& member : members_) {
      // The pile is left out, as it already has its own override card.
      if (member.a < pileJoint) makeDensities(member);
    }
  }

  // A card for all segments, and perhaps one from the second segment on.
  void makeDensities(const DeckMember& member) {
    // No more cards than segments, since each further card starts one segment later.
    const int cards = std::min(whole(0, 2), static_cast<int>(member.segmentMass.size()));
    std::vector<double> factor(member.segmentMass.size(), 1);
    for (int first = 0; first < cards; ++first) {
      const double density = whole(0, 2) * units_.steel;  // 0 changes nothing
      std::string card = "MEMOV";
      place(card, 8, columns(member.a + 1, 4, 0) + columns(member.b + 1, 4, 0));
      place(card, 21, columns(density, 6, units_.steel < 100 ? 2 : 1));
      put(card);
      // A later card replaces the earlier one from its own segment on. With three segments, cards
      // of twice the steel and then once give the factors 2, 1, 1; if the second says 0, all three
      // stay 2.
      if (density > 0) std::fill(factor.begin() + first, factor.end(), density / units_.steel);
    }
    // The steel is already in the mass, so a factor of 1 adds nothing.
    for (std::size_t i = 0; i < factor.size(); ++i) mass += member.segmentMass[i] * (factor[i] - 1);
  }

  void makePlates() {
    put("PGRUP");
    std::string group = "PGRUP";
    place(group, 7, "P01");
    place(group, 11, "  1.50I " + std::string(units_.modulus) + "  0.3");
    place(group, 73, columns(units_.steel, 8, 2));
    put(group);
    put("PLATE");
    for (int i = 0; i < 4; ++i) {
      const bool hasGroup = whole(0, 1) == 0;
      // The corners come from three separate ranges of joints, so they are never the same. The
      // joint that merges is not among them.
      const int a = whole(0, 3), b = whole(4, 7), c = whole(8, 11);
      std::string card = "PLATE";
      place(card, 7, "PL0" + std::to_string(i));
      place(card, 12, columns(a + 1, 4, 0) + columns(b + 1, 4, 0) + columns(c + 1, 4, 0));
      // A fourth corner that repeats the third one still means a triangle, so the area below holds
      // for both forms.
      if (whole(0, 1) == 0) place(card, 24, columns(c + 1, 4, 0));
      if (hasGroup) {
        place(card, 28, "P01");
      } else {
        place(card, 33, "  2.50");
        place(card, 48, "  " + std::string(units_.modulus) + " 0.30");
        place(card, 70, columns(units_.steel, 5, units_.steel < 100 ? 2 : 1));
      }
      put(card);
      // The thickness is 1.5 from the group or 2.5 from the plate's own card, in fine units.
      mass += triangleArea(joints_[a], joints_[b], joints_[c]) * (hasGroup ? 1.5 : 2.5) *
              units_.fine * units_.steel * units_.density;
    }
  }

  // --- loads --------------------------------------------------------------------------------

  void makeLoads(int loadCase) {
    std::string card = "LOADCN";
    place(card, 7, columns(loadCase, 4, 0));
    put(card);
    Sum& sum = loads[loadCase];
    for (int i = 0; i < 15; ++i) {
      // 0 is a load on a joint; 1, 2 and 3 are a point load, a distributed load and a moment on a
      // member.
      const int kind = whole(0, 3);
      if (kind == 0) {
        addJointLoad(sum);
      } else {
        addMemberLoad(loadCase, kind);
      }
    }
  }

  void addJointLoad(Sum& sum) {
    const int joint = whole(0, static_cast<int>(joints_.size()) - 1);
    const Vector force{number(-90, 90), number(-90, 90), number(-90, 90)};
    const Vector moment{number(-90, 90), number(-90, 90), number(-90, 90)};
    std::string card = "LOAD";
    place(card, 8, columns(joint + 1, 4, 0));
    place(card, 17,
          columns(force[0], 7, 2) + columns(force[1], 7, 2) + columns(force[2], 7, 2) +
              columns(moment[0], 7, 2));
    place(card, 46, columns(moment[1], 7, 2) + columns(moment[2], 7, 2));
    place(card, 61, "GLOB JOIN");
    put(card);
    sum.add(joints_[joint], force * units_.force);
    // A typed moment is added directly, because it does not depend on the place of the joint.
    sum.moment = sum.moment + moment * units_.moment;
  }

  // A unit vector of the member's own axes: y is horizontal, and z points upwards. That of an
  // upright member points along global Y.
  static Vector memberAxis(const DeckMember& member, int axis) {
    const Vector along = member.end2 - member.end1, x = along * (1 / length(along));
    if (axis == 0) return x;
    // Without this case, the horizontal part would be divided by nearly 0. For x = (0, 0, 1) and y
    // = (1, 0, 0), the cross product is (0, 1, 0).
    const bool isUpright = std::hypot(x[0], x[1]) < 0.001;
    const Vector y =
        isUpright ? Vector{1, 0, 0} : Vector{-x[1], x[0], 0} * (1 / std::hypot(x[0], x[1]));
    return axis == 1 ? y : cross(x, y);
  }

  // A value of a distributed load, which may be 0, typed or not.
  double loadValue(std::string& numbers) {
    const int kind = whole(0, 3);
    const double value = kind > 1 ? number(-50, 50) : 0;
    // Blank or typed, the field takes seven columns, so that the next one stays in its place.
    numbers += kind == 0 ? std::string(7, ' ') : columns(value, 7, 2);
    return value;
  }

  // Either joint may come first: positions count from that end, but the axes stay.
  void addMemberLoad(int loadCase, int kind) {
    // Collected on its own first, because a load on the pile counts in two sums.
    Sum sum;
    const DeckMember& member = members_[whole(0, static_cast<int>(members_.size()) - 1)];
    const bool isReversed = whole(0, 1) == 1, isInMemberAxes = whole(0, 1) == 0;
    const int from = isReversed ? member.b : member.a, to = isReversed ? member.a : member.b;
    const Vector start = isReversed ? member.end2 : member.end1;
    const Vector end = isReversed ? member.end1 : member.end2;
    // As long as one coarse unit in m, so that distances can be used as typed: at(3) is 0.9144 m
    // from the start in an English deck.
    const Vector along = (end - start) * (units_.coarse / length(end - start));
    const int axis = whole(0, 2);
    Vector direction{};
    direction[axis] = 1;
    // Uses the member's own order of joints even if the card names them the other way round.
    if (isInMemberAxes) direction = memberAxis(member, axis);

    std::string numbers;
    const double position = whole(0, 3) == 0 ? 0 : number(0.5, 4);
    numbers = position == 0 ? std::string(7, ' ') : columns(position, 7, 2);
    const auto at = [&](double distance) { return start + along * distance; };
    std::string word = "CONC";
    if (kind == 1) {
      const double value = number(-50, 50);
      numbers += columns(value, 7, 2);
      sum.add(at(position), direction * (value * units_.force));
    } else if (kind == 2) {
      // From force per coarse unit to kN/m: 4.44822 / 0.3048 = 14.594 for an English deck.
      const double intensity = units_.force / units_.coarse;
      // The calls append to the card in its own order: first value, loaded length, last value. A
      // blank length means up to the end of the member.
      const double first = loadValue(numbers), loaded = whole(0, 1) == 0 ? 0 : number(1, 4);
      numbers += loaded == 0 ? std::string(7, ' ') : columns(loaded, 7, 2);
      const double last = loadValue(numbers);
      sum.addLine(at(position), loaded > 0 ? at(position + loaded) : end,
                  direction * (first * intensity), direction * (last * intensity));
      word = "UNIF";
    } else {
      const double value = number(-50, 50);
      numbers += columns(value, 7, 2);
      // A moment adds the same to the sum wherever it stands, so its position is only typed on the
      // card.
      sum.moment = sum.moment + direction * (value * units_.moment);
      word = "MOMT";
    }
    std::string card = "LOAD";
    place(card, 6, std::string(1, "XYZ"[axis]));
    place(card, 8, columns(from + 1, 4, 0) + columns(to + 1, 4, 0));
    place(card, kind == 3 ? 46 : 17, numbers);
    // Global axes may be left unsaid, while the member's own axes must be named.
    if (isInMemberAxes || whole(0, 1) == 0) place(card, 61, isInMemberAxes ? "MEMB" : "GLOB");
    place(card, 66, word);
    put(card);
    loads[loadCase].addTimes(sum, 1);
    if (member.a == pileJoint) pileLoads[loadCase].addTimes(sum, 1);
  }

  // Each one has the load cases and the combination before it. A factor may be blank or 0.
  void makeCombinations() {
    put("LCOMB");
    for (int number = 1; number <= 3; ++number) {
      const std::string name = "CB" + std::to_string(number);
      std::map<std::string, double>& factors = combinations[name];
      std::string card = "LCOMB";
      place(card, 7, name);
      for (int k = 0; k <= 3; ++k) {
        if (k == 0 && number == 1) continue;
        const std::string component = k == 0 ? "CB" + std::to_string(number - 1) : columns(k, 4, 0);
        place(card, 12 + 10 * k, component);
        const int kind = whole(0, 3);  // blank, 0, or two factors
        // Kinds 1, 2 and 3 type 0, 0.75 and 1.5. Kind 0 leaves the field blank, which counts as 1.
        if (kind > 0) place(card, 16 + 10 * k, columns(0.75 * (kind - 1), 6, 2));
        const double factor = kind == 0 ? 1 : 0.75 * (kind - 1);
        if (k > 0) {
          factors["LC_" + std::to_string(k)] += factor;
        } else {
          for (const auto& [loadCase, inner] : combinations[component]) {
            factors[loadCase] += factor * inner;
          }
        }
      }
      put(card);
    }
  }

  // Counted from 0, so the cards say 91 and 92, well above the numbers of the other joints.
  static constexpr int pileJoint = 90;  // and the next one
  std::mt19937 random_;
  const Units& units_;
  struct Segment {
    double length, area;  // length 0: the rest
  };
  std::map<std::string, std::vector<Segment>> segments_;
  std::vector<Vector> joints_;
  std::vector<DeckMember> members_;
};

// The factors of load cases in the combinations of the script, which add up cases and combinations.
std::map<std::string, std::map<std::string, double>> factorsIn(const std::string& script) {
  std::map<std::string, std::map<std::string, double>> factors;
  std::istringstream lines(script);
  for (std::string line; std::getline(lines, line);) {
    const std::size_t call = line.find(".addCase("), comma = line.find(',');
    if (call == std::string::npos) continue;
    const std::string added = line.substr(call + 9, comma - call - 9);
    const double factor = std::stod(line.substr(comma + 1));
    std::map<std::string, double>& sum = factors[line.substr(0, call)];
    const auto inner = factors.find(added);
    // A name that has no factors of its own so far is taken as a load case. Otherwise its cases
    // are added, each with the product of both factors.
    if (inner == factors.end()) {
      sum[added] += factor;
    } else {
      for (const auto& [loadCase, own] : inner->second) sum[loadCase] += factor * own;
    }
  }
  return factors;
}

struct DeckSums : TemporaryFolder, testing::WithParamInterface<unsigned> {};

TEST_P(DeckSums, AreThoseOfTheCards) {
  // Seeds divisible by 4 are in kilograms, other even ones metric and odd ones English.
  // Independently of that, every third seed is converted to feet and kips.
  const bool isMetric = GetParam() % 2 == 0, isInFeet = GetParam() % 3 == 0;
  const bool isInKilograms = GetParam() % 4 == 0;
  Deck deck(GetParam(), isInKilograms ? kilograms : isMetric ? metric : english);
  deck.make();
  write("DECK.INP", deck.text);
  write("run.jnl", std::string("CONVERT SACS DECK ") +
                       (isInFeet ? "FEET KIP" : "METER KILONEWTON") + " ' ' 1\nEXIT\n");
  const int status = std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>&1");
  // A warning about lost releases is the one case in which status 1 is right.
  ASSERT_EQ(WEXITSTATUS(status), deck.losesReleases ? 1 : 0)
      << read("output") << read("DECK.LOG") << deck.text;

  const std::string coefficients = read("sacstmp_BREKA.INP");
  std::string expected = "CDIX      " + columns(deck.pile, 9, 0) + ".";
  place(expected, 42, "  1.     ");
  for (const double value : deck.pileCoefficients) expected += columns(value, 5, 3);
  // The line breaks on both sides make the whole line count, with its columns and without anything
  // after them.
  EXPECT_NE(coefficients.find("\n" + expected + "\n"), std::string::npos) << expected;
  EXPECT_EQ(coefficients.find("CDIX"), coefficients.rfind("CDIX")) << "no other member has any";
  auto factors = factorsIn(read("sacstmp_CMB.JS"));
  for (const auto& [name, ofCases] : deck.combinations) {
    for (const auto& [loadCase, factor] : ofCases) {
      EXPECT_NEAR(factors[name][loadCase], factor, 1E-3) << name << loadCase;
    }
  }

  const double tolerance = isInKilograms ? 0.002 : isMetric ? 0.2 : 4;  // kips are large loads
  WrittenModel model(read("T1.FEM"));
  SumsByCase found = model.loads();
  if (isInFeet) {
    constexpr double kip = 4.4482216, foot = 0.3048;
    // Brought back to kN and m before the comparison; a moment needs both factors.
    for (auto& [loadCase, sum] : found) sum = {sum.force * kip, sum.moment * (kip * foot)};
  }
  expectSums(deck.loads, found, tolerance);
  // The checks below compare with kN, m and t as they stand, so they need output in metres and
  // kilonewtons.
  if (isInFeet) return;
  // A copy, so that the model keeps all its loads. What remains in it are the element loads of the
  // pile, without any loads on joints.
  Records onPile = model.records();
  std::erase_if(onPile["BELOAD1"], [&](const auto& one) { return one[4] != deck.pile; });
  onPile["BNLOAD"].clear();
  expectSums(deck.pileLoads, model.loadsOf(onPile), tolerance);
  EXPECT_NEAR(model.mass() / deck.mass, 1, 1E-4);
  const Records& records = model.records();
  ASSERT_TRUE(records.contains("MGSPRNG"));
  std::size_t place = 2;  // of the diagonal in the lower triangle, column by column
  // The columns of the triangle have 6, 5, 4, 3, 2 and 1 values, so the diagonal stands at 2, 8,
  // 13, 17, 20 and 22.
  for (std::size_t i = 0; i < 6; place += 6 - i++) {
    const double stiffness = deck.spring[i];
    // For a fixed direction the tolerance is 0 too, so the stiffness must be exactly 0 and the
    // flag below 1.
    EXPECT_NEAR(records.at("MGSPRNG")[0].at(place), stiffness, 1E-4 * stiffness) << i;
    EXPECT_EQ(records.at("BNBCD").back().at(2 + i), stiffness > 0 ? 0 : 1) << i;
  }
  if (HasFailure()) std::printf("%s\n", deck.text.c_str());
}

// Seeds 1 to 24 meet each of the three unit systems with both kinds of output.
INSTANTIATE_TEST_SUITE_P(RandomDecks, DeckSums, testing::Range(1U, 25U));

}  // namespace
}  // namespace quandel
