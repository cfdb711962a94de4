// Random SACS decks are converted: forces and moments of each load case, and the weight of the
// steel, must be those of the deck's own cards.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <array>
#include <cmath>
#include <cstdlib>
#include <map>
#include <random>
#include <sstream>
#include <string>
#include <vector>

#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using Vector = std::array<double, 3>;
Vector operator+(const Vector& a, const Vector& b) {
  return {a[0] + b[0], a[1] + b[1], a[2] + b[2]};
}
Vector operator-(const Vector& a, const Vector& b) {
  return {a[0] - b[0], a[1] - b[1], a[2] - b[2]};
}
Vector operator*(const Vector& a, double factor) {
  return {a[0] * factor, a[1] * factor, a[2] * factor};
}
Vector cross(const Vector& a, const Vector& b) {
  return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}
double length(const Vector& a) { return std::hypot(a[0], a[1], a[2]); }

// Forces, and moments about the origin.
struct Sum {
  Vector force{}, moment{};
  void add(const Vector& at, const Vector& f) {
    force = force + f;
    moment = moment + cross(at, f);
  }
  // A load on the stretch from a to b, whose intensity changes from first to last.
  void addLine(const Vector& a, const Vector& b, const Vector& first, const Vector& last) {
    const double span = length(b - a);
    add(a + (b - a) * (1.0 / 3), first * (span / 2));  // two triangles
    add(a + (b - a) * (2.0 / 3), last * (span / 2));
  }
};

// --- the deck -------------------------------------------------------------------------------

std::string columns(double value, int width, int decimals) {
  char text[40];
  std::snprintf(text, sizeof text, "%*.*f", width, decimals, value);
  return text;
}
void place(std::string& card, std::size_t column, const std::string& text) {
  if (card.size() < column - 1 + text.size()) card.resize(column - 1 + text.size(), ' ');
  card.replace(column - 1, text.size(), text);
}

struct DeckMember {
  int a, b;
  Vector end1, end2;  // with offsets, m
};

class Deck {
 public:
  explicit Deck(unsigned seed) : random_(seed) {}

  std::string text;
  std::map<int, Sum> loads;  // kN and m, by load case
  double mass = 0;           // t

  void make() {
    text = "LDOPT       \n";
    std::string ldopt = "LDOPT";
    place(ldopt, 17, "    1.03    7.85  -50.00   50.00");
    place(ldopt, 53, "MN");
    text = ldopt + "\nGRUP\n";
    // LG2 has two segments.
    addGroup("LG1", 80, 2.0, 0);
    addGroup("LG2", 60, 1.5, 2.0);
    addGroup("LG2", 50, 1.0, 0);
    makeJoints();
    makeMembers();
    text += "LOAD\n";
    for (int loadCase = 1; loadCase <= 3; ++loadCase) makeLoads(loadCase);
    text += "END\n";
  }

 private:
  double number(double from, double to) {  // with two decimals, as on the cards
    return std::round(std::uniform_real_distribution(from, to)(random_) * 100) / 100;
  }
  int whole(int from, int to) { return std::uniform_int_distribution(from, to)(random_); }

  void addGroup(const std::string& label, double diameter, double wall, double segment) {
    std::string card = "GRUP";
    place(card, 6, label);
    place(card, 18, columns(diameter, 6, 2) + columns(wall, 6, 3));
    place(card, 31, "20.508.00035.50");
    place(card, 47, "1");
    place(card, 71, " 7.850");
    if (segment > 0) place(card, 77, columns(segment, 4, 1));
    text += card + "\n";
    constexpr double pi = 3.14159265358979;
    const double inner = diameter - 2 * wall;
    area_[label].push_back({segment, pi / 4 * (diameter * diameter - inner * inner) / 10000});
  }

  void makeJoints() {
    text += "JOINT\n";
    for (int i = 0; i < 12; ++i) {
      const Vector at{number(-30, 30), number(-30, 30), 10.0 * i + number(0, 5)};
      joints_.push_back(at);
      std::string card = "JOINT";
      place(card, 7, columns(i + 1, 4, 0));
      place(card, 12, columns(at[0], 7, 2) + columns(at[1], 7, 2) + columns(at[2], 7, 2));
      if (i == 0) place(card, 55, "111111");
      text += card + "\n";
    }
  }

  void makeMembers() {
    text += "MEMBER\n";
    for (int i = 0; i + 1 < static_cast<int>(joints_.size()); ++i) {
      const bool hasOffsets = whole(0, 2) == 0;
      const std::string label = whole(0, 1) == 0 ? "LG1" : "LG2";
      std::string card = "MEMBER" + std::string(hasOffsets ? "1" : "0");
      place(card, 8, columns(i + 1, 4, 0) + columns(i + 2, 4, 0));
      place(card, 17, label);
      text += card + "\n";
      DeckMember member{i, i + 1, joints_[i], joints_[i + 1]};
      if (hasOffsets) {
        std::string offsets = "MEMBER OFFSETS";
        std::string numbers;
        for (Vector* end : {&member.end1, &member.end2}) {
          for (double& coordinate : *end) {
            const double offset = std::round(number(-40, 40));  // cm
            numbers += columns(offset, 6, 1);
            coordinate += offset / 100;
          }
        }
        place(offsets, 36, numbers);
        text += offsets + "\n";
      }
      double rest = length(member.end2 - member.end1);
      for (const auto& [segment, area] : area_[label]) {
        const double here = segment > 0 ? segment : rest;
        mass += here * area * 7.85;
        rest -= here;
      }
      members_.push_back(member);
    }
  }

  void makeLoads(int loadCase) {
    std::string card = "LOADCN";
    place(card, 7, columns(loadCase, 4, 0));
    text += card + "\n";
    Sum& sum = loads[loadCase];
    for (int i = 0; i < 12; ++i) {
      const int kind = whole(0, 3);
      if (kind == 0) {
        addJointLoad(sum);
      } else {
        addMemberLoad(sum, kind);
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
    text += card + "\n";
    sum.add(joints_[joint], force);
    sum.moment = sum.moment + moment;
  }

  // Either joint may come first: positions count from that end.
  void addMemberLoad(Sum& sum, int kind) {
    const DeckMember& member = members_[whole(0, static_cast<int>(members_.size()) - 1)];
    const bool isReversed = whole(0, 1) == 1, isInMemberAxes = whole(0, 2) == 0;
    const int from = isReversed ? member.b : member.a, to = isReversed ? member.a : member.b;
    const Vector start = isReversed ? member.end2 : member.end1;
    const Vector along = (isReversed ? member.end1 : member.end2) - start;
    const double span = length(along);
    const Vector x = (member.end2 - member.end1) * (1 / span);
    const int axis = isInMemberAxes ? 0 : whole(0, 2);
    Vector direction{};
    direction[axis] = 1;
    if (isInMemberAxes) direction = x;

    const double position = number(0.5, 4), value = number(-50, 50);
    std::string numbers, more;
    const auto at = [&](double distance) { return start + along * (distance / span); };
    std::string word = "CONC";
    if (kind == 1) {
      numbers = columns(position, 7, 2) + columns(value, 7, 2);
      sum.add(at(position), direction * value);
    } else if (kind == 2) {
      const double loaded = whole(0, 1) == 0 ? 0 : number(1, 4), last = whole(0, 2) * 10.0;
      numbers = columns(position, 7, 2) + columns(value, 7, 2) + columns(loaded, 7, 2) +
                columns(last, 7, 2);
      sum.addLine(at(position), at(loaded > 0 ? position + loaded : span), direction * value,
                  direction * last);
      word = "UNIF";
    } else {
      more = columns(position, 7, 2) + columns(value, 7, 2);
      sum.moment = sum.moment + direction * value;
      word = "MOMT";
    }
    std::string card = "LOAD";
    place(card, 6, std::string(1, "XYZ"[axis]));
    place(card, 8, columns(from + 1, 4, 0) + columns(to + 1, 4, 0));
    place(card, 17, numbers);
    if (!more.empty()) place(card, 46, more);
    place(card, 61, (isInMemberAxes ? "MEMB " : "GLOB ") + word);
    text += card + "\n";
  }

  std::mt19937 random_;
  struct Segment {
    double length, area;
  };
  std::map<std::string, std::vector<Segment>> area_;
  std::vector<Vector> joints_;
  std::vector<DeckMember> members_;
};

// --- the model ------------------------------------------------------------------------------

class Model {
 public:
  explicit Model(const std::string& file) {
    std::istringstream lines(file);
    std::string name;
    for (std::string line; std::getline(lines, line);) {
      const bool isNew = !line.starts_with("        ");
      if (isNew) {
        name = line.substr(0, line.find(' '));
        records_[name].emplace_back();
      }
      const bool isText = !isNew && line.find('E') == std::string::npos;
      for (std::size_t at = 8; !isText && at + 16 <= line.size(); at += 16)
        records_[name].back().push_back(std::strtod(line.substr(at, 16).c_str(), nullptr));
    }
    for (const auto& one : records_["GCOORD"]) nodes_[one[0]] = {one[1], one[2], one[3]};
    for (const auto& one : records_["GECCEN"]) offsets_[one[0]] = {one[1], one[2], one[3]};
    for (const auto& one : records_["GELMNT1"]) ends_[one[1]] = {nodes_[one[4]], nodes_[one[5]]};
    for (const auto& one : records_["GELREF1"]) {
      section_[one[0]] = one[8];
      material_[one[0]] = one[1];
      // A list of the ends' offsets follows behind a list of their releases.
      std::size_t next = 12;
      if (one[9] == -1) next += 2;
      for (int end = 0; end < 2; ++end) {
        const double offset = one[10] == -1 ? one[next + end] : one[10];
        if (offset > 0) ends_[one[0]][end] = ends_[one[0]][end] + offsets_[offset];
      }
    }
  }

  std::map<int, Sum> loads() {
    std::map<int, Sum> sums;
    for (const auto& one : records_["BNLOAD"]) {
      Sum& sum = sums[static_cast<int>(one[0])];
      sum.add(nodes_[one[4]], {one[6], one[7], one[8]});
      sum.moment = sum.moment + Vector{one[9], one[10], one[11]};
    }
    for (const auto& one : records_["BELOAD1"]) {
      Sum& sum = sums[static_cast<int>(one[0])];
      const auto& [end1, end2] = ends_[one[4]];
      const double span = length(end2 - end1);
      const Vector a = end1 + (end2 - end1) * (one[5] / span);
      const Vector b = end2 + (end1 - end2) * (one[6] / span);
      const Vector first{one[9], one[10], one[11]}, last{one[12], one[13], one[14]};
      constexpr double moment = 4;
      if (one[1] == moment) {
        sum.moment = sum.moment + (first + last) * (length(b - a) / 2);
      } else {
        sum.addLine(a, b, first, last);
      }
    }
    return sums;
  }

  double mass() {
    std::map<double, double> area, density;
    for (const auto& one : records_["GBEAMG"]) area[one[0]] = one[2];
    for (const auto& one : records_["MISOSEL"]) density[one[0]] = one[3];
    double sum = 0;
    for (const auto& [element, ends] : ends_) {
      sum += length(ends[1] - ends[0]) * area[section_[element]] * density[material_[element]];
    }
    return sum;
  }

 private:
  std::map<std::string, std::vector<std::vector<double>>> records_;
  std::map<double, Vector> nodes_, offsets_;
  std::map<double, std::array<Vector, 2>> ends_;
  std::map<double, double> section_, material_;
};

struct DeckSums : TemporaryFolder, testing::WithParamInterface<unsigned> {};

TEST_P(DeckSums, AreThoseOfTheCards) {
  Deck deck(GetParam());
  deck.make();
  write("DECK.INP", deck.text);
  write("run.jnl", "CONVERT SACS DECK METER KILONEWTON ' ' 1\nEXIT\n");
  const int status = std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>&1");
  ASSERT_EQ(WEXITSTATUS(status), 0) << read("output") << read("DECK.LOG") << deck.text;

  Model model(read("T1.FEM"));
  std::map<int, Sum> found = model.loads();
  for (const auto& [loadCase, expected] : deck.loads) {
    for (int i = 0; i < 3; ++i) {
      EXPECT_NEAR(found[loadCase].force[i], expected.force[i], 0.01) << "load case " << loadCase;
      EXPECT_NEAR(found[loadCase].moment[i], expected.moment[i], 0.1) << "load case " << loadCase;
    }
  }
  EXPECT_NEAR(model.mass() / deck.mass, 1, 1E-4);
  if (HasFailure()) std::printf("%s\n", deck.text.c_str());
}

INSTANTIATE_TEST_SUITE_P(RandomDecks, DeckSums, testing::Range(1U, 13U));

}  // namespace
}  // namespace quandel
