// TRANSFORM as an engineer uses it: a run reads a pipe and turns its stresses, another one writes
// them.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <array>
#include <cmath>
#include <cstdlib>
#include <map>
#include <numbers>
#include <sstream>

#include "platform/number_editing.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

class TransformRun : public TemporaryFolder {
 protected:
  // Each run is a process of its own, so only files carry anything from one to the next. With
  // /dev/null as input no question can wait for an answer. The file output is overwritten by each
  // run, so a failed check has to print it before the next one.
  static int run(const std::string& commands) {
    write("run.jnl", commands);
    const int status = std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>&1");
    return WEXITSTATUS(status);
  }
  // A line holds four numbers of 16 columns behind 8 columns for the name, which are blank from
  // the second line on: 13 numbers take 4 lines. The name must be padded to 8, or be empty where
  // the caller has put it in front already, as in "RDPOINTS" + card("", ...).
  static std::string card(const std::string& name, const Numbers& numbers) {
    std::string text;
    for (std::size_t i = 0; i < numbers.size(); ++i) {
      if (i % 4 == 0) text += (i == 0 ? "" : "\n") + (i == 0 ? name : std::string(8, ' '));
      text += exponentColumns(numbers[i], 16, 8, 1);
    }
    return text + "\n";
  }
  // The records of a group on a file of cards, by their first two references.
  static std::map<std::pair<int, int>, Numbers> records(const std::string& file,
                                                        const std::string& name) {
    std::map<std::pair<int, int>, Numbers> found;
    std::istringstream lines(read(file));
    Numbers* record = nullptr;
    for (std::string line; std::getline(lines, line);) {
      // A start behind the end makes substr throw, so a line shorter than 8 characters is cut at
      // its end and gives no numbers.
      std::istringstream columns(line.substr(std::min<std::size_t>(line.size(), 8)));
      Numbers numbers;
      for (double number = 0; columns >> number;) numbers.push_back(number);
      // A line without 8 leading blanks begins a new record. The header of a group starts with -4
      // and fails the test for a positive first number; record is then null, which skips any lines
      // that continue it. The pointer into the map stays good while others are added, as a
      // std::map does not move its elements.
      if (!line.starts_with("        ")) {
        const bool isWanted = line.starts_with(name) && numbers.size() == 4 && numbers[0] > 0;
        record = isWanted ? &found[{int(numbers[1]), int(numbers[2])}] : nullptr;
      }
      if (record != nullptr) record->insert(record->end(), numbers.begin(), numbers.end());
    }
    return found;
  }
};

TEST_F(TransformRun, StressesOfAPipeAreGivenAroundAndAlongIt) {
  constexpr int elements = 12, cases = 2;
  constexpr double aroundIt = 100, alongIt = 40, radius = 2;
  // The header that both groups share: its length as a negative number, the 2 references, and how
  // far each of them goes, here 2 load cases and 12 elements.
  const std::string twoReferences = card("", {-4, 2, cases, elements});
  std::string model = card("IDENT   ", {1, 1, 3, 0}), points = "RDPOINTS" + twoReferences,
              stresses = "RVSTRESS" + twoReferences;
  for (int e = 1; e <= elements; ++e) {
    const double angle = 2 * std::numbers::pi * e / elements, c = std::cos(angle),
                 s = std::sin(angle);
    model += card("GELMNT1 ", {100.0 + e, 1.0 * e, 24, 0, 1, 2, 3, 4});
    points +=
        card("RDPOINTS", {13, 1, 1.0 * e, 0, 24, 1, 10101, 0, 0, 1, 7, radius * c, radius * s});
    // The pipe runs along x; the direction around it is (0, -s, c).
    for (int load = 1; load <= cases; ++load) {
      // The stresses stand in the order xx, yy, zz, xy, xz, yz. Element 1 is at 30 degrees, so for
      // load 2 the 200 around the pipe become 200 * 0.25 = 50 for yy, 150 for zz and -86.6 for yz.
      stresses +=
          card("RVSTRESS", {11, 1.0 * load, 1.0 * e, 1, 1, alongIt * load, aroundIt * load * s * s,
                            aroundIt * load * c * c, 0, 0, -aroundIt * load * s * c});
    }
  }
  for (int load = 1; load <= cases; ++load)
    model += card("RDRESREF", {7, 1.0 * load, 1, 1.0 * load, 1, 0, 0});
  model += card("RDSTRESS", {9, 1, 6, 1, 2, 3, 4, 5, 6});
  write("PIPE.KIF", model + points + stresses + card("IEND    ", {0, 0, 0, 0}));

  ASSERT_EQ(run("OPEN KIN ' ' W NEW\nREAD KIF ' ' PIPE ALL\n"
                "TRANSFORM CYLINDRICAL 0 0 0 X-AXIS END\nEXIT\n"),
            0)
      << read("output");
  // A second process opens the data base read-only, so the numbers checked below have been stored
  // by the first run and not just held in its memory.
  ASSERT_EQ(run("OPEN KIN ' ' W OLD READ-ONLY\nWRITE KIF ' ' OUT ALL\nEXIT\n"), 0)
      << read("output");

  const auto turned = records("OUT.KIF", "RVSTRESS");
  ASSERT_EQ(turned.size(), std::size_t{elements * cases}) << read("output");
  for (const auto& [references, record] : turned) {
    const auto& [load, element] = references;
    ASSERT_GE(record.size(), 11U);
    // This number refers to a list of components. The model brought list 1; the turned stresses
    // must refer to 97, and the check of RDSTRESS below makes sure that this list is on the file
    // too.
    EXPECT_EQ(record[4], 97);
    // Radial, around the pipe, along it, and no shear.
    const Numbers expected = {0, aroundIt * load, alongIt * load, 0, 0, 0};
    // Numbers pass through single precision on the way, where neighbours near 200 are about 1.5e-5
    // apart; 1e-4 leaves room for that.
    for (std::size_t i = 0; i < expected.size(); ++i)
      EXPECT_NEAR(record[5 + i], expected[i], 1e-4) << "case " << load << ", element " << element;
  }
  EXPECT_EQ(records("OUT.KIF", "RDPOINTS").size(), std::size_t{elements}) << "and none of before";
  EXPECT_EQ(records("OUT.KIF", "RDSTRESS").count({97, 6}), 1U);

  // The journal repeats the command.
  const std::string journal = read("QUANDEL.JNL");
  EXPECT_NE(journal.find("TRANSFORM CYLINDRICAL 0"), journal.npos) << journal;
}

// A stress that differs along all axes, at a place that is on none: the directions are those that
// docs/commands.md names, and the signs of shear follow from them.
TEST_F(TransformRun, DirectionsAndSignsAreThoseOfThePage) {
  using Vector = std::array<double, 3>;
  // The digits of a value are its row and column, and no two components are equal, so a mixed-up
  // pair can't go unnoticed.
  const std::array<Vector, 3> stress = {{{11, 12, 13}, {12, 22, 23}, {13, 23, 33}}};
  const std::string model =
      card("IDENT   ", {1, 1, 3, 0}) + card("GELMNT1 ", {1, 1, 24, 0, 1, 2, 3, 4}) +
      card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}) + card("RDSTRESS", {9, 1, 6, 1, 2, 3, 4, 5, 6}) +
      card("RDPOINTS", {13, 1, 1, 0, 24, 1, 10101, 0, 0, 1, 0.6, 0.8, std::sqrt(3.0)}) +
      card("RVSTRESS", {11, 1, 1, 1, 1, 11, 22, 33, 12, 13, 23});
  write("POINT.KIF", model + card("IEND    ", {0, 0, 0, 0}));

  // The place is 1 from the z axis, and 60 degrees above the ground as seen from the origin.
  const double c = 0.5, s = std::sqrt(0.75);
  // Both sets of axes are right-handed: outwards cross anticlockwise is up, and fromCentre cross
  // toThePole is clockwise. Turning a single axis round would change the sign of two of the three
  // shears.
  const Vector outwards = {0.6, 0.8, 0}, anticlockwise = {-0.8, 0.6, 0}, up = {0, 0, 1},
               fromCentre = {0.6 * c, 0.8 * c, s}, toThePole = {-0.6 * s, -0.8 * s, c},
               clockwise = {0.8, -0.6, 0};
  const std::map<std::string, std::array<Vector, 3>> systems = {
      {"CYLINDRICAL", {outwards, anticlockwise, up}},
      {"SPHERICAL", {fromCentre, toThePole, clockwise}}};
  for (const auto& [system, axes] : systems) {
    ASSERT_EQ(run("READ KIF ' ' POINT ALL\nTRANSFORM " + system +
                  " 0 0 0 Z-AXIS END\nWRITE KIF ' ' OUT ALL\nEXIT\n"),
              0)
        << read("output");
    const Numbers turned = records("OUT.KIF", "RVSTRESS").at({1, 1});
    constexpr std::array<std::array<int, 2>, 6> order = {
        {{0, 0}, {1, 1}, {2, 2}, {0, 1}, {0, 2}, {1, 2}}};
    for (std::size_t k = 0; k < order.size(); ++k) {
      double expected = 0;
      // The stress between two axes is the first axis times the tensor times the second. For
      // CYLINDRICAL, value 1 is 0.36 * 11 + 2 * 0.48 * 12 + 0.64 * 22 = 29.56, and value 4, the
      // first shear, is 1.92.
      for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
          expected += axes[order[k][0]][i] * stress[i][j] * axes[order[k][1]][j];
      EXPECT_NEAR(turned.at(5 + k), expected, 1e-4) << system << ", value " << k + 1;
    }
  }
}

// The points of the second element can't be read: the first one's stresses were turned by then.
TEST_F(TransformRun, ThatFailsHalfWayChangesNothing) {
  // Kept apart because its bytes are looked for in W.KIN later. The 2 in third place, the element,
  // is what tells it from the record of the first element.
  const Numbers lastPoints = {13, 1, 2, 0, 24, 1, 10101, 0, 0, 1, 0, 3, 1};
  std::string model = card("IDENT   ", {1, 1, 3, 0}) + card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}) +
                      card("RDSTRESS", {9, 1, 6, 1, 2, 3, 4, 5, 6});
  for (double e = 1; e <= 2; ++e) model += card("GELMNT1 ", {100 + e, e, 24, 0, 1, 2, 3, 4});
  model += "RDPOINTS" + card("", {-4, 2, 1, 2}) +
           card("RDPOINTS", {13, 1, 1, 0, 24, 1, 10101, 0, 0, 1, 0, 3, 1}) +
           card("RDPOINTS", lastPoints) + "RVSTRESS" + card("", {-4, 2, 1, 2});
  for (double e = 1; e <= 2; ++e)
    model += card("RVSTRESS", {11, 1, e, 1, 1, 11, 22, 33, 12, 13, 23});
  write("R1.KIF", model + card("IEND    ", {0, 0, 0, 0}));
  ASSERT_EQ(run("OPEN KIN ' ' W NEW\nREAD KIF ' ' R1 ALL\nEXIT\n"), 0) << read("output");

  std::string file = read("W.KIN"), stored;
  // The search expects a record as a row of 4-byte floats without gaps. These numbers are whole
  // and small enough to be exact in single precision, so the bytes can match.
  for (const double number : lastPoints) {
    const auto single = static_cast<float>(number);
    stored.append(reinterpret_cast<const char*>(&single), sizeof single);
  }
  const std::size_t at = file.find(stored);
  ASSERT_NE(at, file.npos);
  // The first four bytes are those of the 13, the length. As replace changes file itself, the last
  // check compares W.KIN with the damaged contents, byte for byte.
  write("W.KIN", file.replace(at, 4, 4, '\0'));  // a record without a length
  EXPECT_EQ(run("OPEN KIN ' ' W OLD WRITE\nTRANSFORM CYLINDRICAL 0 0 0 Z-AXIS END\n"
                "WRITE KIF ' ' OUT ALL\nEXIT\n"),
            1);
  EXPECT_NE(read("output").find("THE WORKING FILE IS AS IT WAS BEFORE."), std::string::npos)
      << read("output");
  EXPECT_EQ(read("W.KIN"), file);
}

}  // namespace
}  // namespace quandel
