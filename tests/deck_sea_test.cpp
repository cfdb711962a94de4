// Random seas of SACS decks are converted: waves, currents and marine growth in the wave-load input
// must be those of the deck's own cards.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <algorithm>
#include <numbers>
#include <optional>
#include <random>

#include "testing/model_sums.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using namespace sums;

// Columns count from 1 and both ends belong to the field, so 31 to 40 is substr(30, 10). A blank
// field gives 0. The card must reach at least to the column before the first one, or substr
// throws.
double numberIn(const std::string& card, std::size_t first, std::size_t last) {
  return std::strtod(card.substr(first - 1, last - first + 1).c_str(), nullptr);
}

// By halving: 2 pi / T is the root of g k tanh(k d).
double lengthOf(double period, double depth) {
  // g k tanh(k d) falls as the length grows, so a value below the squared frequency means that the
  // length is too long. In deep water a period of 10 s gives about 156 m, far inside the starting
  // bounds.
  constexpr double gravity = 9.80665;
  const double frequency = 2 * std::numbers::pi / period;
  double shortest = 0.001, longest = 1.0E5;
  for (int i = 0; i < 200; ++i) {
    const double length = (shortest + longest) / 2, number = 2 * std::numbers::pi / length;
    const bool isTooLong = gravity * number * std::tanh(number * depth) < frequency * frequency;
    (isTooLong ? longest : shortest) = length;
  }
  return shortest;
}

// What the converted input must show for one load case, with a start and step given as a length
// already turned into degrees.
struct Wave {
  double period, start, step, kinematics, current;  // positions in degrees or s
  double stretching;                                // -1: constant in the crest
};

// The constructor writes the cards and notes at the same time what they mean, so text, waves and
// growth belong together. The same seed gives the same deck.
class Sea {
 public:
  Sea(unsigned seed, bool isMetric) : random_(seed), foot_(isMetric ? 1 : 0.3048) {
    // In the deck's own unit: 20 is 20 m in a metric deck but 6.096 m in an English one.
    depth_ = whole(20, 150);
    std::string ldopt = "LDOPT";
    // The English deck leaves the density of water blank; the test then expects 64.2 * 0.0160185,
    // about 1.028 t/m3.
    place(ldopt, 17, isMetric ? "   1.025" : "        ");
    place(ldopt, 25, isMetric ? "   7.85 " : "  490.00");
    place(ldopt, 33, columns(-depth_, 8, 2) + columns(depth_, 8, 2));
    place(ldopt, 53, isMetric ? "MN" : "EN");
    put(ldopt);
    put("GRUP");
    put("GRUP LG1          60.00 2.000 20.508.00035.50 1");
    put("MEMBER");
    put("MEMBER    1   2 LG1");
    put("JOINT");
    // The lower joint stands on the mudline and is fixed, the upper one is 10 units above level 0.
    for (const double z : {-depth_, 10.0}) {
      std::string joint = z < 0 ? "JOINT   1" : "JOINT   2";
      place(joint, 12, "   0.00   0.00" + columns(z, 7, 2));
      if (z < 0) place(joint, 55, "111111");
      put(joint);
    }
    makeGrowth(isMetric ? 0.01 : 0.0254);
    put("LOAD");
    for (int loadCase = 1; loadCase <= 5; ++loadCase) makeWave(loadCase);
    put("END");
  }

  std::string text;
  std::vector<Wave> waves;
  // Heights above the mudline and the growth there, away from where it changes at once, in m.
  std::vector<std::pair<double, double>> growth;

 private:
  // Rounding to a multiple of the step lets the card hold the whole value, so that what is typed
  // and what is expected agree.
  double number(double from, double to, double step) {
    return std::round(std::uniform_real_distribution(from, to)(random_) / step) * step;
  }
  int whole(int from, int to) { return std::uniform_int_distribution(from, to)(random_); }
  void put(const std::string& card) { text += card + "\n"; }

  // Zones are stacked from the mudline upwards, sometimes with bare gaps between them. The factor
  // fine turns a thickness on the card into m.
  void makeGrowth(double fine) {
    struct Zone {
      double bottom, top, thickness;
      bool varies;  // up to the next one
    };
    std::vector<Zone> zones;
    double level = whole(0, 1) * number(1, 5, 0.5);
    for (int i = 0; i < 4; ++i) {
      // The last zone never varies, because it has no next one whose thickness it could run to.
      const bool varies = i < 3 && whole(0, 2) == 0;
      zones.push_back({level, level + number(1, 5, 0.5), number(1, 9, 0.5), varies});
      // A zone that varies ends where the next one begins, so there is no gap after it.
      level = zones.back().top + (varies ? 0 : whole(0, 1) * number(1, 5, 0.5));
    }
    put("MGROV");
    for (const Zone& zone : zones) {
      std::string card = "MGROV";
      place(card, 9, columns(zone.bottom, 8, 2));
      if (!zone.varies) place(card, 17, columns(zone.top, 8, 2));
      place(card, 25, columns(zone.thickness, 8, 2));
      put(card);
    }
    for (std::size_t i = 0; i < zones.size(); ++i) {
      const Zone& zone = zones[i];
      const double last = zone.varies ? zones[i + 1].thickness : zone.thickness;
      // In a metric deck, a zone from 2 to 4 whose thickness runs from 3 to 5 gives 0.032 m at 2.2
      // m, 0.040 m at 3.0 m and 0.048 m at 3.8 m.
      for (const double share : {0.1, 0.5, 0.9}) {
        growth.emplace_back((zone.bottom + share * (zone.top - zone.bottom)) * foot_,
                            (zone.thickness + share * (last - zone.thickness)) * fine);
      }
      // The middle of a gap must be bare. Below the first zone, the gap starts at the mudline.
      const double below = i == 0 ? 0 : zones[i - 1].top;
      if (zone.bottom > below) growth.emplace_back((below + zone.bottom) / 2 * foot_, 0);
    }
  }

  void makeWave(int loadCase) {
    put("LOADCN" + columns(loadCase, 4, 0));
    const double period = number(4, 16, 0.01), length = lengthOf(period, depth_ * foot_);
    const bool byLength = whole(0, 3) == 0;
    const char unit = "LDT"[whole(0, 2)];
    const double start = number(-20, 20, 0.5), step = number(1, 9, 0.5);
    // Start and step are lengths for L, degrees for D and seconds for T; only lengths are
    // converted. With a wave of 100 m, a step of 5 is 18 degrees in a metric deck and 5.49 degrees
    // in feet.
    const double toDegrees = unit == 'L' ? 360 * foot_ / length : 1;
    Wave wave{period,
              start * toDegrees,
              step * toDegrees,
              whole(0, 2) == 0 ? 1 : number(0.7, 1, 0.001),
              whole(0, 2) == 0 ? 1 : number(0.7, 1, 0.001),
              0};
    std::string card = "WAVE";
    // A factor of 1 stays blank on the card. Others lose their leading zero, 0.850 becoming .850,
    // to fit the four columns before AIRY.
    if (wave.kinematics != 1) place(card, 5, columns(wave.kinematics, 5, 3).substr(1));
    place(card, 9, "AIRY" + columns(5, 6, 2));
    // One wave in four gives its length instead of its period, which the converter must then find
    // itself.
    if (byLength) {
      place(card, 31, columns(length / foot_, 8, 3));
    } else {
      place(card, 25, columns(period, 6, 2));
    }
    place(card, 39, columns(whole(0, 359), 6, 1));
    place(card, 51, std::string(1, unit) + columns(start, 7, 1) + columns(step, 6, 1));
    place(card, 67, "18MM");
    put("WAVE");
    put(card);

    const std::string stretching = std::array{"", "CN", "LN"}[whole(0, 2)];
    // Blank and CN both stand for a current that is constant in the crest.
    wave.stretching = stretching == "LN" ? 0 : -1;
    std::string current = "CURR";
    place(current, 9, "    0.00    0.50   30.00");
    if (wave.current != 1) place(current, 41, columns(wave.current, 8, 3));
    place(current, 60, stretching);
    put("CURR");
    put(current);
    put("CURR       20.00    1.00");
    waves.push_back(wave);
  }

  std::mt19937 random_;
  const double foot_;  // or 1 m
  double depth_ = 0;
};

struct DeckSeas : TemporaryFolder, testing::WithParamInterface<unsigned> {};

// The output is in metres for every deck, so the expected values are in m, whatever unit the cards
// use.
TEST_P(DeckSeas, AreThoseOfTheCards) {
  const Sea sea(GetParam(), GetParam() % 2 == 0);
  write("DECK.INP", sea.text);
  write("run.jnl", "CONVERT SACS DECK METER KILONEWTON ' ' 1\nEXIT\n");
  const int status = std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>&1");
  ASSERT_EQ(WEXITSTATUS(status), 0) << read("output") << read("DECK.LOG") << sea.text;

  std::vector<std::string> waves, options;
  std::vector<std::pair<double, double>> profile;
  std::istringstream lines(read("sacstmp_BREKA.INP"));
  for (std::string line; std::getline(lines, line);) {
    // Short lines are filled up with blanks, so that the fields read below exist in each of them.
    line.resize(90, ' ');
    if (line.starts_with("CONS")) {
      const double density = GetParam() % 2 == 0 ? 1.025 : 64.2 * 0.0160185;  // blank on the card
      EXPECT_NEAR(numberIn(line, 31, 40), density, 0.001);
    }
    // The blank after SEA keeps the SEAOPT lines out of this list.
    if (line.starts_with("SEA ")) waves.push_back(line);
    if (line.starts_with("SEAOPT")) options.push_back(line);
    if (line.starts_with("MGRW           -1.00")) {
      profile.emplace_back(numberIn(line, 21, 30), numberIn(line, 31, 40));
    }
  }
  ASSERT_EQ(waves.size(), sea.waves.size());
  for (std::size_t i = 0; i < waves.size(); ++i) {
    const Wave& wave = sea.waves[i];
    SCOPED_TRACE(waves[i] + "\n" + options[i]);
    EXPECT_NEAR(numberIn(waves[i], 31, 40), wave.period, 0.002);
    EXPECT_NEAR(numberIn(waves[i], 41, 50), wave.start, 0.02);
    EXPECT_NEAR(numberIn(waves[i], 51, 60) + numberIn(waves[i], 61, 70), wave.step, 0.01);
    EXPECT_NEAR(numberIn(options[i], 21, 25), wave.kinematics, 1E-6);
    EXPECT_NEAR(numberIn(options[i], 31, 35), wave.current, 1E-6);
    EXPECT_EQ(numberIn(options[i], 36, 40), wave.stretching);
  }
  for (const auto& [height, thickness] : sea.growth) {
    // The thickness is interpolated between the first point at or above the height and the one
    // before it, so both must exist.
    const auto above = std::ranges::find_if(
        profile, [height = height](const auto& point) { return point.first >= height; });
    ASSERT_TRUE(above != profile.begin() && above != profile.end()) << height;
    const auto [low, first] = *(above - 1);
    const auto [high, last] = *above;
    // Levels are whole centimetres, and two of them never the same.
    const double slope = (last - first) / (high - low);
    // A level may be off by 0.015 m, which matters more where the growth changes quickly. With
    // 0.06 m of change per metre, the tolerance is 0.0001 + 0.0009 = 0.001 m.
    EXPECT_NEAR(first + slope * (height - low), thickness, 1E-4 + 0.015 * std::abs(slope))
        << height;
  }
  if (HasFailure()) std::printf("%s\n", sea.text.c_str());
}

// The upper end is not included: seeds 1 to 12, the even ones metric.
INSTANTIATE_TEST_SUITE_P(RandomDecks, DeckSeas, testing::Range(1U, 13U));

}  // namespace
}  // namespace quandel
