// Random StruCAD*3D decks are converted: forces and moments of each load case and combination, and
// the weight of the steel, must be those of the deck's own cards.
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
  char letter;
  double coarse, fine;  // of lengths
  double size;          // of dimensions of sections and of thicknesses
  double force, momentArm, density, steel;
};
// In each system `steel` times `density` comes to about 7.85 t/m3: 7850 * 0.001, 77 * 0.1019368 =
// 7.849 and 490 * 0.0160185 = 7.849.
constexpr Units unitSystems[] = {
    {'M', 1, 0.01, 0.01, 0.01, 0.01, 0.001, 7850},
    {'S', 1, 0.01, 0.001, 1, 0.001, 0.1019368, 77},
    {'U', 0.3048, 0.0254, 0.0254, 4.44822, 0.0254, 0.0160185, 490},
};

// The joints are indices from 0 into the deck's list; the cards count from 1, hence the "+ 1"
// wherever they are written.
struct StrucadMember {
  int a, b;
  Vector end1, end2;  // with offsets, m
};

// Writes the cards and, with the same random numbers, adds up in kN, m and t what they amount to.
// The expected sums thus owe nothing to the converter. The seed fixes the sequence of draws, so a
// new draw in the middle changes everything that is drawn after it.
class StrucadDeck {
 public:
  StrucadDeck(unsigned seed, const Units& units) : random_(seed), units_(units) {}

  std::string text;
  SumsByCase loads, combinations;  // kN and m
  double mass = 0;                 // t

  // The order matters: members need the segments of their groups and the joints, plates the
  // joints, loads the joints and members, and combinations the finished sums of the load cases.
  void make() {
    text = std::string("A jacket\nUNITI ") + units_.letter + "\n";
    makeGroups();
    makeJoints();
    makeMembers();
    makePlates();
    for (int loadCase = 1; loadCase <= 3; ++loadCase) makeLoads(loadCase);
    makeCombinations();
    text += "END\n";
  }

 private:
  double number(double from, double to) {  // with two decimals, as on the cards
    // Rounding comes before the number is used, so the card and the expected sum have the same
    // value.
    return std::round(std::uniform_real_distribution(from, to)(random_) * 100) / 100;
  }
  int whole(int from, int to) { return std::uniform_int_distribution(from, to)(random_); }
  void put(const std::string& card) { text += card + "\n"; }

  // --- sections -----------------------------------------------------------------------------

  // Sizes are in cm here, and areas in cm2.
  std::string size(double centimetres, int width, int decimals) const {
    // From cm by way of m to the deck's unit: 2.54 cm become 1 inch, and 2 cm become 2 with letter
    // M but 20 with letter S.
    return columns(centimetres / 100 / units_.size, width, decimals);
  }
  static double pipeArea(double diameter, double wall) {
    // The exact area of a ring, as the wall runs along a circle of diameter minus wall: 80 and 2
    // cm give pi * 2 * 78 = 490.1 cm2.
    return std::numbers::pi * wall * (diameter - wall);
  }

  // Called again with the same label, this appends the next segment along the member. An empty
  // `section` means a pipe with its sizes on the card. `segment` is in the deck's coarse unit, and
  // 0 leaves the field blank: that segment takes the rest. `area` must be worked out by the
  // caller, as it serves the expected weight only.
  void addGroup(const std::string& label, const std::string& section, double diameter, double wall,
                double segment, double area) {
    std::string card = "GRUP";
    place(card, 6, label);
    place(card, 10, section);
    if (section.empty()) place(card, 18, size(diameter, 6, 2) + size(wall, 6, 3));
    place(card, 71, columns(units_.steel, 6, 1));
    if (segment > 0) place(card, 77, columns(segment, 4, 2));
    put(card);
    segments_[label].push_back({segment * units_.coarse, area / 10000});
  }

  void addSection(const std::string& name, const std::string& kind, std::array<double, 4> d) {
    std::string card = "SECT";
    place(card, 6, name);
    place(card, 16, kind);
    place(card, 50, size(d[0], 6, 1) + size(d[1], 5, 2) + size(d[2], 6, 1) + size(d[3], 5, 2));
    put(card);
  }

  void makeGroups() {
    // Whole inches and millimetres, so that the cards hold them exactly.
    const double step = units_.letter == 'U' ? 2.54 : 2;
    addSection("CONE", "CON", {30 * step, step, 40 * step, 0});
    addSection("BEAM", "WF", {15 * step, step, 30 * step, step});
    addGroup("LG1", "", 40 * step, step, 0, pipeArea(40 * step, step));
    addGroup("LG2", "", 30 * step, step, 2, pipeArea(30 * step, step));
    // The ring's area grows in proportion to the diameter, so the mean of 30 and 40 gives the
    // cone's exact mean area.
    addGroup("LG2", "CONE", 0, 0, 1.5, pipeArea(35 * step, step));
    addGroup("LG2", "", 40 * step, step, 0, pipeArea(40 * step, step));
    // Two flanges of 15 by 1 and a web of 30 - 2 = 28 by 1, in steps: 58 squares.
    addGroup("LG3", "BEAM", 0, 0, 0.75, (2 * 15 + 28) * step * step);  // parts of the member
    addGroup("LG3", "", 30 * step, step, 0.25, pipeArea(30 * step, step));
    // Both segments of LG3 have a length and none takes the rest, so the two numbers count as
    // proportions. They must add up to 1.
    segments_["LG3"][0].share = 0.75;
    segments_["LG3"][1].share = 0.25;
  }

  // --- joints, members, plates --------------------------------------------------------------

  void makeJoints() {
    put("JOINT");
    // 10 m, or 33 feet as 10 / 0.3048 is rounded up. With at most 5 units of scatter, neighbouring
    // joints stay far enough apart for the fixed 2 and 1.5 of LG2 to fit in and leave a rest.
    const double storey = std::ceil(10 / units_.coarse);
    for (int i = 0; i < 12; ++i) {
      // Within braces the draws are made from left to right; as arguments of a function their
      // order would be open, and a seed could give different decks.
      const Vector whole{number(-30, 30), number(-30, 30), storey * i + number(0, 5)};
      const Vector fine{number(-9, 9), 0, number(-9, 9)};
      // A joint's place is the sum of two parts: 10 feet and 6 inches make 3.048 + 0.1524 = 3.2004
      // m.
      joints_.push_back(whole * units_.coarse + fine * units_.fine);
      std::string card = "JOINT", numbers;
      place(card, 7, columns(i + 1, 4, 0));
      for (const double value : whole) numbers += columns(value, 7, 2);
      for (const double value : fine) numbers += columns(value, 7, 2);
      place(card, 12, numbers);
      if (i == 0) place(card, 55, "111111");
      put(card);
    }
  }

  // Local y and z of a member without offsets, turned by its chord angle.
  static std::array<Vector, 3> axesOf(const Vector& along, double degrees) {
    // `along` must not be vertical, as y is horizontal and would then have no length. The turn is
    // about x: at 90 degrees y goes to z, and z to -y.
    const Vector x = along * (1 / length(along));
    Vector y{-x[1], x[0], 0};
    y = y * (1 / length(y));
    const Vector z = cross(x, y);
    const double angle = degrees * std::numbers::pi / 180;
    return {x, y * std::cos(angle) + z * std::sin(angle),
            z * std::cos(angle) - y * std::sin(angle)};
  }

  void makeMembers() {
    put("MEMBER");
    // The members form a chain from the first joint to the last, eleven for twelve joints.
    for (int i = 0; i + 1 < static_cast<int>(joints_.size()); ++i) {
      const int offsetKind = whole(0, 2);  // 1 global, 2 local axes
      const std::string label = "LG" + std::to_string(whole(1, 3));
      const double angle = whole(0, 3) * 30;
      std::string card = "MEMBER" + std::to_string(offsetKind);
      place(card, 8, columns(i + 1, 4, 0) + columns(i + 2, 4, 0));
      place(card, 17, label);
      // About one member in three gets this field; the expected sums do not depend on it.
      if (whole(0, 2) == 0) place(card, 23, "000000000011");
      if (angle > 0) place(card, 36, columns(angle, 6, 2));
      put(card);
      StrucadMember member{i, i + 1, joints_[i], joints_[i + 1]};
      if (offsetKind > 0) {
        // The axes come from the joints themselves, since the offsets are measured in them and
        // cannot take part in defining them.
        const auto axes = axesOf(joints_[i + 1] - joints_[i], angle);
        std::string offsets = "MEMBER OFFSETS", numbers;
        for (Vector* end : {&member.end1, &member.end2}) {
          for (int k = 0; k < 3; ++k) {
            const double offset = whole(-15, 15);
            numbers += columns(offset, 6, 1);
            Vector direction{};
            direction[k] = 1;
            // The numbers on the card look the same for both kinds; the digit behind MEMBER
            // decides whether they run along global or local axes.
            if (offsetKind == 2) direction = axes[k];
            *end = *end + direction * (offset * units_.fine);
          }
        }
        place(offsets, 36, numbers);
        put(offsets);
      }
      // Steel reaches from offset end to offset end, so the distance between the joints would give
      // a wrong weight.
      const double span = length(member.end2 - member.end1);
      double rest = span;
      for (const Segment& segment : segments_[label]) {
        // A share goes before a length, and a segment with neither takes what is left, so it has
        // to come last. In metres, a 10 m member of LG2 has 2, 1.5 and 6.5.
        const double here = segment.share > 0    ? segment.share * span
                            : segment.length > 0 ? segment.length
                                                 : rest;
        mass += here * segment.area * units_.steel * units_.density;
        rest -= here;
      }
      members_.push_back(member);
    }
  }

  void makePlates() {
    const double step = units_.letter == 'U' ? 2.54 : 2;
    std::string group = "PGRUP";
    place(group, 7, "P01");
    place(group, 11, size(step, 6, 2));
    place(group, 73, columns(units_.steel, 8, 2));
    put(group);
    put("PLATE");
    for (int i = 0; i < 4; ++i) {
      const bool hasGroup = whole(0, 1) == 0;
      // The three ranges do not overlap, so a plate has three different corners.
      const int a = whole(0, 3), b = whole(4, 7), c = whole(8, 11);
      std::string card = "PLATE";
      place(card, 7, "PL0" + std::to_string(i));
      place(card, 12, columns(a + 1, 4, 0) + columns(b + 1, 4, 0) + columns(c + 1, 4, 0));
      // A fourth corner equal to the third still makes a triangle, and the area below holds for
      // both ways of writing it.
      if (whole(0, 1) == 0) place(card, 24, columns(c + 1, 4, 0));
      if (hasGroup) {
        place(card, 28, "P01");
      } else {
        place(card, 33, size(2 * step, 6, 2));
        place(card, 55, " 0.30");
      }
      put(card);
      // Without a density the usual one holds.
      const double usual = units_.letter == 'M' ? 7854 : units_.steel;
      // Thickness is in cm, hence the division by 100: with letter M, a plate of the group weighs
      // 0.001 * 2 * 7850 / 100 = 0.157 t per m2.
      mass += triangleArea(joints_[a], joints_[b], joints_[c]) * units_.density *
              (hasGroup ? step * units_.steel : 2 * step * usual) / 100;
    }
  }

  // --- loads --------------------------------------------------------------------------------

  void makeLoads(int loadCase) {
    std::string card = "LOADCN";
    place(card, 7, columns(loadCase, 4, 0));
    put(card);
    Sum& sum = loads[loadCase];
    for (int i = 0; i < 12; ++i) {
      if (whole(0, 2) == 0) {
        addJointLoad(sum);
      } else {
        addMemberLoad(sum);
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
    // The last two moments start at column 46, not straight after the first four fields, which end
    // at column 44.
    place(card, 46, columns(moment[1], 7, 2) + columns(moment[2], 7, 2));
    place(card, 61, "GLOB JOIN");
    put(card);
    sum.add(joints_[joint], force * units_.force);
    // The card's moment does not depend on where the joint is, so it is added as it stands, next
    // to the force at its point.
    sum.moment = sum.moment + moment * (units_.force * units_.momentArm);
  }

  // Positions count along the member from the joint that is named first.
  void addMemberLoad(Sum& sum) {
    const StrucadMember& member = members_[whole(0, static_cast<int>(members_.size()) - 1)];
    const bool isReversed = whole(0, 1) == 1;
    // Joints and ends are exchanged together, so that `from` still belongs to `start`.
    const int from = isReversed ? member.b : member.a, to = isReversed ? member.a : member.b;
    const Vector start = isReversed ? member.end2 : member.end1;
    const Vector end = isReversed ? member.end1 : member.end2;
    const Vector x = (end - start) * (1 / length(end - start));
    // The joint's foot on the line between the offset ends is the zero of the positions. If an
    // offset moves the start 0.15 m along the member, a position of 2 m lies 1.85 m from that
    // start.
    const Vector foot = start + x * dot(joints_[from] - start, x);
    const auto at = [&](double distance) { return foot + x * (distance * units_.coarse); };
    const int axis = whole(0, 2);
    Vector direction{};
    direction[axis] = units_.force;

    // A force may stand on the rigid end, too. A load without a start begins at the offset end.
    const bool isAtEnd = whole(0, 4) == 0;
    const double position = isAtEnd ? 0 : number(2, 5), value = number(-50, 50);
    std::string numbers = columns(position, 7, 2) + columns(value, 7, 2);
    std::string word = "CONC";
    if (whole(0, 2) == 0) {
      sum.add(at(position), direction * value);
    } else {
      // A loaded length of 0 on the card means up to the member's far end.
      const double loaded = whole(0, 1) == 0 ? 0 : number(1, 4);
      const bool isEven = whole(0, 2) == 0;  // without a value at its end
      const double last = isEven ? value : whole(0, 2) * 10;
      numbers += columns(loaded, 7, 2) + (isEven ? "" : columns(last, 7, 2));
      const Vector begin = isAtEnd ? start : at(position);
      // A line load is given per coarse unit of length: one kip per foot is 4.44822 / 0.3048 =
      // 14.59 kN/m.
      direction = direction * (1 / units_.coarse);
      sum.addLine(begin, loaded > 0 ? begin + x * (loaded * units_.coarse) : end, direction * value,
                  direction * last);
      word = "UNIF";
    }
    std::string card = "LOAD";
    place(card, 6, std::string(1, "XYZ"[axis]));
    place(card, 8, columns(from + 1, 4, 0) + columns(to + 1, 4, 0));
    place(card, 17, numbers);
    place(card, 61, "GLOB " + word);
    put(card);
  }

  void makeCombinations() {
    for (int number = 1; number <= 2; ++number) {
      std::string card = "LDCOMB";
      place(card, 8, "C0" + std::to_string(number));
      for (int k = 1; k <= 3; ++k) {
        const bool isWhole = whole(0, 3) == 0;  // a blank factor
        // From -150 to 150 percent in steps of 50, with 0 among them. A blank field counts as 100.
        const double percent = isWhole ? 100 : whole(-3, 3) * 50;
        if (!isWhole) place(card, 1 + 10 * k, columns(percent, 7, 2));
        // The three pairs are ten columns apart: the first factor starts at column 11 with its
        // load case at 19, the second at 21 and 29.
        place(card, 9 + 10 * k, columns(k, 2, 0));
        combinations[number].addTimes(loads[k], percent / 100);
      }
      put(card);
    }
  }

  std::mt19937 random_;
  // The deck refers to the units and does not copy them, so they must outlive it; the test passes
  // an entry of the constant table.
  const Units& units_;
  struct Segment {
    double length, area;  // length 0: the rest
    double share = 0;     // of the member, when every segment has a length
  };
  std::map<std::string, std::vector<Segment>> segments_;
  std::vector<Vector> joints_;
  std::vector<StrucadMember> members_;
};

struct StrucadDeckSums : TemporaryFolder, testing::WithParamInterface<unsigned> {};

TEST_P(StrucadDeckSums, AreThoseOfTheCards) {
  // Seeds 1, 2 and 3 take S, U and M in turn, so the 18 decks give six to each system.
  const Units& units = unitSystems[GetParam() % std::size(unitSystems)];
  StrucadDeck deck(GetParam(), units);
  deck.make();
  write("DECK.S3D", deck.text);
  write("run.jnl", "CONVERT STRUCAD DECK METER KILONEWTON ' ' 1\nEXIT\n");
  // The program runs as a process of its own. Its input is empty, so that it cannot wait for an
  // answer, and what it prints is kept for the failure message.
  const int status = std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>&1");
  ASSERT_EQ(WEXITSTATUS(status), 0) << read("output") << read("DECK.CHK") << deck.text;

  WrittenModel model(read("T1.FEM"));
  const double tolerance = units.letter == 'U' ? 2 : 0.1;  // kips per foot are large loads
  expectSums(deck.loads, model.loads(), tolerance);
  // Combinations are read from a file of their own, but summed with the model of T1.FEM, which has
  // the geometry.
  Records combined = recordsOf(read("DECK.CMB"));
  // A combination adds three cases with factors of up to 1.5, and their rounding errors with them.
  expectSums(deck.combinations, model.loadsOf(combined), 2 * tolerance);
  // The weight differs from deck to deck, so the ratio is compared, to one part in ten thousand.
  EXPECT_NEAR(model.mass() / deck.mass, 1, 1E-4);
  if (HasFailure()) std::printf("%s\n", deck.text.c_str());
}

// The upper end of the range is left out: the seeds are 1 to 18.
INSTANTIATE_TEST_SUITE_P(RandomDecks, StrucadDeckSums, testing::Range(1U, 19U));

}  // namespace
}  // namespace quandel
