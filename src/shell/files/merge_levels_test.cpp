// MERGE into several superelements: all at once, or one after the other as their files arrive.
#include <map>
#include <set>

#include "foundation/messages/run_outcome.h"
#include "testing/file_commands.h"
#include "testing/random_rounds.h"
#include "testing/three_levels.h"

namespace quandel {
namespace {

using Numbers = std::vector<float>;

// Gives the tests their files and looks into the stored results. Files without a prefix are the
// model for READ, those with a prefix such as T are an analysis for MERGE. A displacement is the
// value of its case plus the number of its superelement, 304 for value 300 in superelement 4, so a
// result in the wrong place shows. The keys 1, 2 and 3 of MERGE stand for superelements 4, 5 and
// 3.
class MergeLevels : public FileCommands {
 protected:
  void writeFiles(const std::string& prefix, const std::vector<LevelCase>& cases,
                  const std::vector<int>& without = {}) {
    for (const auto& [name, text] : threeLevelFiles(cases, without)) write(prefix + name, text);
  }
  static std::string fileName(const std::string& prefix, int type, int superelement) {
    // The top, superelement 1, has no H part: type 9 gives R9.KIF, while type 7 of superelement 3
    // with prefix T gives TR7H3.KIF.
    return prefix + "R" + std::to_string(type) +
           (superelement == 1 ? "" : "H" + std::to_string(superelement)) + ".KIF";
  }
  // Leaves two cases in the model, so that the next free reference is 3. The files of T lie ready
  // but are not merged yet. RUNOUTCOME is cleared at the end, so that a later look at exitStatus
  // sees what MERGE did and not what READ left.
  void readModel() {
    writeFiles("", {{1, 1, 100}, {2, 1, 200}});
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
    writeFiles("T", {{1, 1, 300}, {2, 1, 400}});
    RUNOUTCOME = {};
  }
  static float displacement(int superelement, int reference) {
    // The last number of the record is the movement. A missing record gives 0, which the tests
    // take for no result, so a test must not use a case that moves by 0.
    const Numbers record = stored(superelement, "RVNODDIS", {reference, 1});
    return record.empty() ? 0 : record.back();
  }
  static float runOf(int superelement, int reference) {
    // The record holds its length, the reference, the run and then the case, so index 2 is the
    // run. The model has run 1 and the first merged analysis run 2; 0 means that the reference is
    // not listed.
    const Numbers record = stored(superelement, "RDRESREF", {reference});
    return record.empty() ? 0 : record[2];
  }
};

// Superelement 5 has more load cases than the others, so that no two of them end alike.
TEST_F(MergeLevels, ACaseHasTheSameNumbersWhereverItIsMerged) {
  const auto file = [](int type, int superelement, bool isWave) {
    std::string text = levelModel(type, superelement, {{1, 1, isWave ? 300.0 : 100.0}});
    const std::string load = card("BNLOAD", {1, 1, 0, 0, 1, 6, 1, 0, 0, 0, 0, 0});
    std::string more = isWave ? card("WDRESREF", {10, 1, 1, 2, 1, 1, 0.5, 2, 1, 0.25}) : "";
    // Superelement 5 gets loads 2 to 5 besides its first one. The next number that is free
    // everywhere is then 6, and the checks below expect it in superelements 3 and 4 as well.
    for (double number = 2; !isWave && superelement == 5 && number < 6; ++number)
      more += card("BNLOAD", {number, 1, 0, 0, 1, 6, 1, 0, 0, 0, 0, 0});
    return text.insert(text.find("RDNODRES"), more);
  };
  for (const bool isWave : {false, true}) {
    for (const std::string choice : {"ALL", "2 END|1 END|3 END", "1 3 END|2 END"}) {
      // Begins with superelements that have no cases. The loop below replaces the files of 3, 4
      // and 5, so the top lists a case just because MERGE brings it there.
      writeFiles("", {});
      writeFiles("T", {});
      for (const auto& [type, superelement] : {std::pair{7, 3}, {8, 4}, {8, 5}}) {
        const std::string name = "R" + std::to_string(type) + "H" + std::to_string(superelement);
        write(name + ".KIF", file(type, superelement, false));
        write("T" + name + ".KIF", isWave ? file(type, superelement, true)
                                          : levelModel(type, superelement, {{1, 1, 300}}));
      }
      ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
      RUNOUTCOME = {};
      std::istringstream keys(choice);
      // Splits the choice at the bars: "1 3 END|2 END" becomes two commands, ALL stays one.
      for (std::string some; std::getline(keys, some, '|');)
        ASSERT_EQ(run("MERGE KIF ' ' TR9 " + some), 0) << output.text();
      EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << output.text();
      // Without waves the model has one case and the next is 2. A wave has the number of its load,
      // and as loads up to 5 are taken, both become 6.
      const int reference = isWave ? 6 : 2;  // of a wave: behind the load cases, too
      for (const int superelement : {3, 4, 5}) {
        const std::string what = choice + " " + std::to_string(superelement);
        EXPECT_EQ(runOf(superelement, reference), 2) << what;
        EXPECT_EQ(displacement(superelement, reference), 300 + superelement) << what;
        EXPECT_EQ(stored(superelement, "RBLODCMB", {reference}).at(4), 6) << what;
        EXPECT_EQ(stored(superelement, "BNLOAD", {6, 1}).size(), 13U) << what;
      }
      EXPECT_EQ(runOf(1, reference), 2);
      // Several commands may bring the same case to the top. A second entry would stand at the
      // next reference.
      EXPECT_EQ(runOf(1, reference + 1), 0) << "the top lists it once";
    }
  }
}

// Each superelement counts its loads by itself; the last one has no loads of the first case.
TEST_F(MergeLevels, ACaseHasOneLoadCaseWhereverItsLoadsAreCounted) {
  // The same three cases for all superelements but the last, which lacks the one with 300. The
  // last number of a case is its load: value 500 has load 3 in superelement 1, but load 1 in 3 and
  // 4. After MERGE it must have one number for all of them.
  const std::map<int, std::vector<LevelCase>> analysis = {
      {1, {{1, 1, 300, 1, 1}, {2, 1, 400, 1, 2}, {3, 1, 500, 1, 3}}},
      {2, {{1, 1, 300, 1, 3}, {2, 1, 400, 1, 1}, {3, 1, 500, 1, 2}}},
      {3, {{1, 1, 300, 1, 2}, {2, 1, 400, 1, 5}, {3, 1, 500, 1, 1}}},
      {4, {{3, 1, 500, 1, 1}, {2, 1, 400, 1, 3}, {1, 1, 300, 1, 4}}},
      {5, {{2, 1, 400, 1, 1}, {3, 1, 500, 1, 2}}}};
  for (const std::string choice : {"ALL", "1 END|2 END|3 END", "3 END|2 1 END"}) {
    writeFiles("", {{1, 1, 100}, {2, 1, 200}});
    for (const std::vector<double>& one : threeLevels) {
      const int reference = int(one[0]), type = int(one[1]);
      const std::string name = "TR" + std::to_string(type);
      write((reference == 1 ? name : name + "H" + std::to_string(reference)) + ".KIF",
            levelModel(type, reference, analysis.at(reference)));
    }
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
    std::istringstream keys(choice);
    for (std::string some; std::getline(keys, some, '|');)
      ASSERT_EQ(run("MERGE KIF ' ' TR9 " + some), 0) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << output.text();
    std::map<float, float> loadCases;  // by the values of their cases
    for (const int superelement : {4, 5, 3, 2, 1}) {
      // The keys choose superelements of the first level. Results of 1 and 2 come with ALL.
      if (choice != "ALL" && superelement < 3) continue;
      int cases = 0;
      // References 1 and 2 are the cases of the model. The range goes well beyond the merged ones
      // because a superelement may have gaps, which the next line skips.
      for (int reference = 3; reference < 20; ++reference) {
        if (displacement(superelement, reference) == 0) continue;
        const std::string what = choice + " " + std::to_string(superelement);
        const Numbers behind = stored(superelement, "RBLODCMB", {reference});
        ASSERT_EQ(behind.size(), 7U) << what;
        const float value = displacement(superelement, reference) - float(superelement);
        // The first superelement with this value sets its load number, as try_emplace keeps what
        // is there already; the others must name the same. 504 in superelement 4 and 505 in 5 both
        // lead to value 500.
        const float load = loadCases.try_emplace(value, behind[4]).first->second;
        EXPECT_EQ(behind[4], load) << what << " " << value;
        const Numbers force = stored(superelement, "BNLOAD", {int(behind[4]), 1});
        ASSERT_EQ(force.size(), 13U) << what;
        // A stored BNLOAD has one number in front of the twelve of its card, so the force at index
        // 6 of the card is found at index 7.
        EXPECT_EQ(force[7], value) << what;
        ++cases;
      }
      EXPECT_EQ(cases, superelement == 5 ? 2 : 3) << choice;
    }
    EXPECT_EQ(loadCases.size(), 3U) << choice;
  }
}

// The records of a file in another order: sorted by name, or as they come.
std::string shuffled(RandomRounds& random, const std::string& file) {
  // IEND stays behind the records, whatever order they get.
  const std::size_t end = file.find("IEND");
  std::vector<std::string> records;
  std::istringstream lines(file.substr(0, end));
  for (std::string line; std::getline(lines, line);) {
    // A line that begins with a blank goes on with the record above it, so a record of several
    // lines moves as a whole. The first line of the file has to begin with a name, or there would
    // be no record to add to.
    if (!line.starts_with(' ')) records.emplace_back();
    records.back() += line + "\n";
  }
  const bool isSorted = random.chance(50);
  random.journal += isSorted ? "sorted by name\n" : "shuffled\n";
  if (isSorted) {
    // The first eight characters are the name. The stable sort leaves records of the same name in
    // the order in which they came.
    std::ranges::stable_sort(records, {}, [](const auto& one) { return one.substr(0, 8); });
  } else {
    random.shuffle(records);
  }
  std::string text;
  for (const std::string& one : records) text += one;
  return text + file.substr(end);
}

// Two analyses come in any order, whole or by superelement. Each superelement lists the cases and
// counts the loads by itself, and may lack some. Node 1 is pushed by the value by which it moves.
// The records of a file may stand in any order, too.
TEST_F(MergeLevels, EachCaseKeepsItsLoadsInAnyOrder) {
  for (RandomRounds random(40); random.next();) {
    // What has to be found at the end. Each find takes its value out of the set, so a value that
    // comes twice or from elsewhere fails at once, and one that is lost remains in the set. The
    // values are whole numbers, which a float holds exactly.
    std::map<int, std::set<float>> expected, forces;  // values by superelement
    for (const std::vector<double>& one : threeLevels) {
      const int superelement = int(one[0]), type = int(one[1]);
      std::vector<LevelCase> cases;
      // Each superelement draws its own number of cases, so the free references differ between
      // them from the start. Three cases are listed backwards, with 300, 200 and 100.
      for (int i = random.draw(1, 3); i > 0; --i) cases.push_back({i, 1, 100.0 * i});
      random.journal +=
          std::to_string(superelement) + " has " + std::to_string(cases.size()) + " cases\n";
      for (const LevelCase& its : cases) {
        expected[superelement].insert(float(its.value));
        forces[superelement].insert(float(its.value));
      }
      write(fileName("", type, superelement), levelModel(type, superelement, cases));
    }
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
    std::vector<std::string> commands;
    std::map<float, float> weights;
    bool areBehindWaves = false;
    for (const std::string prefix : {"S", "T"}) {
      const bool areWaves = random.chance(20), haveWeight = !areWaves && random.chance(40);
      // Keeps the values of the two analyses apart. S has its weight at 1000, a load alone at 1001
      // and its cases at 1100 to 1400; T has the same from 2000 on. A value thus tells where it
      // comes from.
      const double base = prefix == "S" ? 1000 : 2000;
      areBehindWaves = areBehindWaves || (areWaves && prefix == "S");
      // Drawn once for the analysis, since its superelements have to share the same cases.
      const int count = random.draw(1, 4);
      for (const std::vector<double>& one : threeLevels) {
        const int superelement = int(one[0]), type = int(one[1]);
        std::vector<int> cases, loads = {1, 2, 3, 4, 5, 6, 7};
        for (int i = 1; i <= count; ++i) {
          // Case 1 is in every superelement, while the others are missing now and then.
          if (i == 1 || random.chance(80)) cases.push_back(i);
        }
        if (random.chance(50)) random.shuffle(cases);
        // Cases take the first four entries, a load alone takes index 5 and the weight index 6.
        // Shuffling changes the numbers, but no two of these uses can meet in one number.
        if (random.chance(60)) random.shuffle(loads);
        std::string text = card("RDNODRES", {4, 1, 1, 1}), values;
        const auto force = [&](double load, double value) {
          forces[superelement].insert(float(value));
          return card("BNLOAD", {load, 1, 0, 0, 1, 6, value, 0, 0, 0, 0, 0});
        };
        if (haveWeight) text += force(loads[6], base);
        if (!areWaves && random.chance(30)) {
          text += force(loads[5], base + 1);
          random.journal += prefix + " load alone: " + std::to_string(loads[5]) + "\n";
        }
        double reference = 0;
        random.journal += prefix + std::to_string(superelement) + (areWaves ? " waves" : "") + ":";
        for (const int i : cases) {
          ++reference;
          // A wave names the load with its own reference, other cases the one drawn for them.
          const double value = base + i * 100, load = areWaves ? reference : loads[i - 1];
          random.journal += " " + std::to_string(i) + " with " + std::to_string(int(load));
          if (haveWeight) random.journal += "+" + std::to_string(loads[6]);
          // The reference counts the places in this file, and i is the case. With the order 3, 1
          // case 3 has reference 1 here and may have another one in the next superelement, so the
          // reference can't identify a case.
          text += force(load, value) + card("RDRESREF", {7, reference, 1, double(i), 1, 0, 0});
          if (areWaves) text += card("WDRESREF", {7, reference, 1, 1, 1, 1, value});
          std::vector<double> behind = {7, reference, 0, 1, load, 1, 0};
          if (haveWeight) {
            // The weight is a second load: three more numbers make the length 10 instead of 7, and
            // the count at index 3 becomes 2.
            behind.insert(behind.end(), {double(loads[6]), 1, 0});
            behind[0] = 10;
            behind[3] = 2;
          }
          text += card("RBLODCMB", behind);
          values += card("RVNODDIS", {6, reference, 1, 1, 0, value + superelement});
          expected[superelement].insert(float(value));
          if (haveWeight) weights[float(value)] = float(base);
        }
        random.journal += "\n";
        std::string file = levelModel(type, superelement, {});
        file.insert(file.find("IEND"), text + values);
        if (random.chance(50)) file = shuffled(random, file);
        write(fileName(prefix, type, superelement), file);
      }
      std::vector<std::string> some = {"1", "2", "3"};
      random.shuffle(some);
      // Either one command for the whole analysis or three, one for each key, in the shuffled
      // order.
      if (random.chance(30)) {
        commands.push_back("MERGE KIF ' ' " + prefix + "R9 ALL");
      } else {
        for (const std::string& key : some)
          commands.push_back("MERGE KIF ' ' " + prefix + "R9 " + key + " END");
      }
    }
    const bool areMixed = random.chance(20);
    // Commands of S and T may now alternate, so that an analysis goes on after another one has
    // come in between.
    if (areMixed) random.shuffle(commands);
    for (const std::string& command : commands) {
      random.journal += command + "\n";
      ASSERT_EQ(run(command), 0) << random.journal << output.text();
    }
    std::map<float, Numbers> loadsOf;
    for (const int superelement : {3, 4, 5}) {
      std::set<float>& values = expected[superelement];
      for (int reference = 1; reference < 99; ++reference) {
        const float moved = displacement(superelement, reference);
        if (moved == 0) continue;
        const float value = moved - float(superelement);
        // Erases 1 when the value belongs here and was not met before; 0 means a foreign or a
        // repeated result.
        EXPECT_EQ(values.erase(value), 1U) << value << " in " << superelement;
        Numbers behind = stored(superelement, "RBLODCMB", {reference});
        ASSERT_EQ(behind.size(), weights.contains(value) ? 10U : 7U) << random.journal;
        // The reference is taken out before comparing, as this is about the loads alone.
        behind[1] = 0;
        // The first superelement with this value stores its loads, and the later ones must have
        // the same. After mixed commands, or when S had waves, this is not asked: the condition is
        // true before loadsOf is touched.
        EXPECT_TRUE(areMixed || areBehindWaves ||
                    loadsOf.try_emplace(value, behind).first->second == behind)
            << value << " has other loads in " << superelement << ": "
            << testing::PrintToString(behind) << " for " << testing::PrintToString(loadsOf[value]);
        const auto pushed = [&](float load) {
          const Numbers force = stored(superelement, "BNLOAD", {int(load), 1});
          return force.size() == 13 ? force[7] : 0;
        };
        EXPECT_EQ(pushed(behind[4]), value) << superelement;
        // With ten numbers the second load stands at index 7, and it must still push with the
        // weight of its own analysis.
        EXPECT_TRUE(behind.size() == 7 || pushed(behind[7]) == weights[value]) << superelement;
      }
      EXPECT_TRUE(values.empty()) << "lost in " << superelement;
      // Goes through the loads themselves, so that those which no result names are found as well.
      for (int load = 1; load < 99; ++load) {
        const Numbers force = stored(superelement, "BNLOAD", {load, 1});
        if (force.empty()) continue;
        EXPECT_EQ(forces[superelement].erase(force[7]), 1U) << force[7] << " in " << superelement;
      }
      EXPECT_TRUE(forces[superelement].empty()) << "loads lost in " << superelement;
    }
    EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << output.text();
    // EXPECT lets a round go on. This ends the test after the first round that failed and shows
    // how that one was drawn.
    ASSERT_FALSE(HasFailure()) << random.journal;
  }
}

// The loads are in the model already. Case 2 has another reference in the superelement that comes
// later, and is no other result there.
TEST_F(MergeLevels, ResultsWithoutLoadsFindThemWhereverTheyAreListed) {
  writeFiles("", {});
  std::string model = levelModel(7, 3, {});
  // Each load pushes with its own number, 1 or 2, and they stand in superelement 3 of the model
  // before any result comes.
  for (const double load : {1, 2})
    model.insert(model.find("IEND"), card("BNLOAD", {load, 1, 0, 0, 1, 6, load, 0, 0, 0, 0, 0}));
  write("R7H3.KIF", model);
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
  const auto withoutLoads = [](std::string text) {
    // Relies on cards of twelve numbers having the same length, whatever the numbers are. The loop
    // ends when no BNLOAD is left.
    for (std::size_t at; (at = text.find("BNLOAD")) != text.npos;)
      text.erase(at, card("BNLOAD", std::vector<double>(12, 1)).size());
    return text;
  };
  writeFiles("T", {});
  write("TR8H4.KIF", withoutLoads(levelModel(8, 4, {{2, 1, 400, 1, 1}})));
  // Case 2 is the first one in superelement 4 and names load 1 there, but here it is the second
  // and names load 2. What key 1 brought must not change the loads of superelement 3.
  write("TR7H3.KIF", withoutLoads(levelModel(7, 3, {{1, 1, 300, 1, 1}, {2, 1, 400, 1, 2}})));
  ASSERT_EQ(run("MERGE KIF ' ' TR9 1 END"), 0) << output.text();
  ASSERT_EQ(run("MERGE KIF ' ' TR9 3 END"), 0) << output.text();
  EXPECT_FALSE(output.has("THEY REFER TO NONE")) << output.text();
  for (int reference = 1; reference < 9; ++reference) {
    const float value = displacement(3, reference);
    if (value == 0) continue;
    const Numbers behind = stored(3, "RBLODCMB", {reference});
    ASSERT_EQ(behind.size(), 7U) << reference;
    // 303 belongs to the first case and to load 1, 403 to the second and to load 2.
    EXPECT_EQ(behind[4], value < 400 ? 1 : 2);
  }
}

// The results behind them name these.
TEST_F(MergeLevels, LoadsAloneHaveTheSameNumbersWhereverTheyAreMerged) {
  // Once with an empty model and once with a case in it, so that the numbers begin behind
  // different ones.
  for (const int former : {0, 1}) {
    writeFiles("", std::vector<LevelCase>(former));
    writeFiles("T", {});
    for (const auto& [type, superelement] : {std::pair{7, 3}, {8, 4}, {8, 5}}) {
      std::string text = levelModel(type, superelement, {});
      for (const double load : {1, 2})
        text.insert(text.find("IEND"), card("BNLOAD", {load, 1, 0, 0, 1, 6, load, 0, 0, 0, 0, 0}));
      write(fileName("T", type, superelement), text);
    }
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
    // The same files are merged twice, and the second time their loads need new numbers.
    for (const int analysis : {0, 1}) {
      for (const char* key : {"2", "1", "3"})
        ASSERT_EQ(run(std::string("MERGE KIF ' ' TR9 ") + key + " END"), 0) << output.text();
      for (const int superelement : {3, 4, 5}) {
        for (const int load : {1, 2}) {
          // With one former case the first round gives loads 2 and 3, the second 4 and 5. The
          // force still tells the load's number in its file.
          const int number = former + 2 * analysis + load;
          EXPECT_EQ(stored(superelement, "BNLOAD", {number, 1}).at(7), load) << superelement;
        }
      }
    }
  }
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << output.text();
}

// Another superelement has a case of this number that is no wave, in its next run.
TEST_F(MergeLevels, AWaveKeepsTheNumberOfItsLoadBehindAnotherAnalysis) {
  readModel();
  writeFiles("T", {{1, 1, 300}});
  // Superelement 4 now has the merged case at 3, while superelement 5 still ends at 2.
  ASSERT_EQ(run("MERGE KIF ' ' TR9 1 END"), 0) << output.text();
  std::string text = levelModel(8, 5, {{1, 1, 500}});
  const std::string isNone = card("RDRESREF", {7, 1, 1, 1, 1, 0, 0});
  // Makes the case a wave by replacing its entry with a longer one and its wave data. The card
  // must stand in the text exactly like this, as replace throws when find gives no place.
  text.replace(text.find(isNone), isNone.size(),
               card("RDRESREF", {10, 1, 1, 1, 1, 0, 1, 7, 1, 0.25}) +
                   card("WDRESREF", {7, 1, 1, 1, 2, 1, 0.25}));
  write("TR8H5.KIF", text);
  ASSERT_EQ(run("MERGE KIF ' ' TR9 2 END"), 0) << output.text();
  // Number 3 is free in superelement 5 but taken in 4, so the wave moves to 4, together with its
  // load and its wave data.
  EXPECT_EQ(displacement(5, 4), 505) << output.text();
  EXPECT_EQ(stored(5, "RBLODCMB", {4}).at(4), 4);
  EXPECT_EQ(stored(5, "BNLOAD", {4, 1}).at(7), 500);
  EXPECT_EQ(stored(5, "WDRESREF", {4}).back(), 0.25);
}

TEST_F(MergeLevels, RunsThatOthersHaveAreNamed) {
  readModel();
  // Keys of one command come together and are not told about each other.
  ASSERT_EQ(run("MERGE KIF ' ' TR9 1 2 END"), 0) << output.text();
  EXPECT_FALSE(output.has("NOTE: THE SUPERELEMENTS WITH KEY")) << output.text();
  writeFiles("X", {{1, 1, 500}, {2, 1, 600}, {3, 1, 700}});
  ASSERT_EQ(run("MERGE KIF ' ' XR9 3 END"), 0) << output.text();
  EXPECT_TRUE(output.has("THE SUPERELEMENTS WITH KEY 1, 2 HAVE A RUN 2 ALREADY.")) << output.text();
  // The cases of X have references 3, 4 and 5 here, and the last one is in run 2, as T is in the
  // others.
  EXPECT_EQ(runOf(3, 5), 2);
  // It is another analysis; the case that the others lack stays.
  ASSERT_EQ(run("CHANGE RESULTCASE-NUMBER 3 END 1 2 0 1 9 0 2 2 0 2 9 0 END"), 0);
  ASSERT_EQ(run("MERGE KIF ' ' TR9 3 END"), 0) << output.text();
  EXPECT_TRUE(output.has("HAVE SUCH CASES AS RUN 2, WHICH IS MISSING HERE.")) << output.text();
  // Six numbers name a case before and after: "1 10 0 1 2 0" takes case 1 from run 10 to run 2.
  // The results of T had come as run 10, behind the 9 given above, and now agree with the other
  // superelements.
  ASSERT_EQ(run("CHANGE RESULTCASE-NUMBER 3 END 1 10 0 1 2 0 2 10 0 2 2 0 END"), 0);
  for (const int superelement : {3, 4, 5}) {
    EXPECT_EQ(runOf(superelement, 3), 2) << superelement;
    EXPECT_EQ(displacement(superelement, 3), 300 + superelement) << superelement;
    EXPECT_EQ(displacement(superelement, 4), 400 + superelement) << superelement;
  }
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << output.text();
}

// Run 2 of superelement 4 has another case, whose reference the new ones can't have.
TEST_F(MergeLevels, ChosenSuperelementsGoOnTogether) {
  readModel();
  writeFiles("X", {{5, 1, 500}});
  ASSERT_EQ(run("MERGE KIF ' ' XR9 1 END"), 0) << output.text();
  ASSERT_EQ(run("MERGE KIF ' ' TR9 3 2 END"), 0) << output.text();
  for (const int superelement : {3, 5}) {
    // Reference 3 is free in 3 and 5, but superelement 4 has the case of X there. Both leave it
    // empty and go on at 4 and 5.
    EXPECT_EQ(runOf(superelement, 3), 0) << superelement;
    EXPECT_EQ(runOf(superelement, 4), 2) << superelement;
    EXPECT_EQ(displacement(superelement, 4), 300 + superelement) << superelement;
    EXPECT_EQ(displacement(superelement, 5), 400 + superelement) << superelement;
  }
  EXPECT_EQ(displacement(4, 3), 504);
}

// Where there are results those of another analysis are missed.
TEST_F(MergeLevels, AMissingFileAboveTheFirstLevelIsTold) {
  for (const bool hasResults : {true, false}) {
    // Superelements 1 and 2 are those above the first level, so the second round has no results
    // there that could be missed.
    writeFiles("", {{1, 1, 100}}, hasResults ? std::vector<int>{} : std::vector{1, 2});
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
    writeFiles("T", {{1, 1, 300}});
    std::filesystem::remove("TR5H2.KIF");
    // There is no file for TR10, so the top is missing too, while TR9 has one and lacks just
    // superelement 2.
    for (const std::string top : {"TR10", "TR9"}) {
      RUNOUTCOME = {};
      (void)run("MERGE KIF ' ' " + top + " ALL");
      EXPECT_EQ(output.has("... MERGE OF SUPERELEMENT IS SKIPPED."), hasResults) << output.text();
      EXPECT_EQ(output.has("THE HIGHEST LEVEL HAS RESULTS"), hasResults && top == "TR10");
      EXPECT_EQ(RUNOUTCOME.exitStatus, hasResults ? 1 : 0) << output.text();
    }
  }
  RUNOUTCOME = {};
}

// Those of the model are in the same folder.
TEST_F(MergeLevels, AFileThatHasNotArrivedIsNotReplacedByAnotherOne) {
  readModel();
  std::filesystem::remove("TR7H3.KIF");
  ASSERT_EQ(run("MERGE KIF ' ' TR9 1 END"), 0) << output.text();
  EXPECT_EQ(displacement(4, 3), 304);
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0);
  // R7H3.KIF of the model would fit superelement 3, but it is not of this analysis. The command
  // has to fail and leave reference 3 empty.
  EXPECT_EQ(run("MERGE KIF ' ' TR9 3 END"), -1) << output.text();
  EXPECT_EQ(displacement(3, 3), 0);
  RUNOUTCOME = {};
}

TEST_F(MergeLevels, TheTopDoesNotTakeResultsOfAnother) {
  readModel();
  // Names the file of superelement 4 as the top. Its results are right for superelement 4 and
  // arrive there, but superelement 1 must not get them.
  ASSERT_EQ(run("MERGE KIF T R8H4 ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("BELONGS TO ANOTHER SUPERELEMENT.")) << output.text();
  EXPECT_EQ(displacement(4, 3), 304);
  EXPECT_EQ(displacement(1, 3), 0);
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
  RUNOUTCOME = {};
}

TEST_F(MergeLevels, TheTopMayBeTheHierarchyAloneAndWhatIsAbsentIsNamed) {
  writeFiles("", {{1, 1, 100}});
  // Superelement 2 has no data.
  std::filesystem::remove("R5H2.KIF");
  (void)run("READ KIF ' ' R9 ALL");
  writeFiles("T", {{1, 1, 300}});
  std::string hierarchy;
  for (std::vector<double> numbers : threeLevels) {
    // The length goes in front and counts itself: five numbers become six, beginning with 6.
    numbers.insert(numbers.begin(), double(numbers.size() + 1));
    hierarchy += card("HIERARCH", numbers);
  }
  write("TR9.KIF", hierarchy + endCard(1));
  // TR5H2.KIF is there, but the model has no superelement 2 to take it. Once the file is removed,
  // the same command succeeds.
  EXPECT_EQ(run("MERGE KIF ' ' TR9 ALL"), -1);
  EXPECT_TRUE(output.has("IT HAS TYPE 5, INDEX 1. READ OF THE WHOLE MODEL BRINGS IT."))
      << output.text();
  EXPECT_FALSE(output.has("COULD NOT BE MERGED")) << output.text();
  std::filesystem::remove("TR5H2.KIF");
  EXPECT_EQ(run("MERGE KIF ' ' TR9 ALL"), 0) << output.text();
  EXPECT_EQ(displacement(4, 3), 304);
  // WRITE adds the list of all cases. Results of its own would be lost.
  const std::string list = card("RDRESREF", {7, 1, 1, 1, 1, 0, 0});
  write("TR9.KIF", hierarchy + list + endCard(1));
  EXPECT_EQ(run("MERGE KIF ' ' TR9 ALL"), 0) << output.text();
  // One displacement is enough to refuse the file: without an IDENT record it does not say whose
  // result this is.
  write("TR9.KIF", hierarchy + list + card("RVNODDIS", {6, 1, 1, 1, 0, 9}) + endCard(1));
  EXPECT_EQ(run("MERGE KIF ' ' TR9 ALL"), -1);
  EXPECT_TRUE(output.has("NO IDENT RECORD")) << output.text();
}

}  // namespace
}  // namespace quandel
