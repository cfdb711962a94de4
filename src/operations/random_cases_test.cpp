// Result cases are made, merged, copied, renamed, renumbered and combined in any order, in two data
// base files with two superelements each, and compared with a plain list of them.
#include <algorithm>
#include <cstdlib>
#include <map>
#include <random>
#include <set>

#include "database/results/text_groups.h"
#include "foundation/messages/run_outcome.h"
#include "kiftool/result_records.h"
#include "operations/known_cases.h"
#include "testing/file_commands.h"

namespace quandel {
namespace {

// Plays rounds of randomly drawn result-case commands against two database files and keeps the
// expected outcome in plain lists. step() draws one method by weight; that method sends command
// lines through command() and changes list() by the rules the commands should follow. compare()
// then reads the working file back and sets it against list(), superelement by superelement.
// `current` decides which list and file are meant, so open() has to come before anything that uses
// list(). When a command is given up at its end, step() puts the former list back.
constexpr int superelements = 2;  // their references are 2 and 3
constexpr int waveDirection = 5, excitationFrequency = 7, staticLoadVector = 10;

struct ListedCase {
  // Stays the same through renumbering and when another case is copied over this one, because
  // `factors` of combinations are keyed by it.
  int id = 0;  // by which combinations know their cases
  int run = 1, number = 1, analysis = 1;
  std::vector<CaseAttribute> attributes;
  std::string name;
  std::array<bool, superelements> isThere{true, true};
  std::array<float, superelements> displacement{}, force{};
  int nodes = 1;  // that have displacements
  bool isComplex = false, hasVelocity = false, isCopied = false;
  int component = 1;  // of the displacements
  bool isWave = false, hasLoads = true;
  float frequency = 0;           // of the wave
  std::map<int, float> factors;  // by the ids of the cases in a combination

  bool isCombined() const { return analysis >= RDRESREF::combined; }
  bool isEverywhere() const { return isThere[0] && isThere[1]; }
  // What a record of this case holds behind its five leading numbers: one value, or two when
  // complex, the second a fixed 0.5.
  std::vector<double> valuesOf(int superelement) const {
    std::vector<double> values = {displacement[superelement]};
    if (isComplex) values.push_back(0.5);
    return values;
  }
  std::string attributeWords() const {
    std::string words;
    for (const CaseAttribute& one : attributes) {
      words += one.code == waveDirection         ? " WAVE-DIRECTION-NUMBER "
               : one.code == excitationFrequency ? " EXCITATION-FREQUENCY-NUMBER "
                                                 : " STATIC-LOADVECTOR-NUMBER ";
      words += std::to_string(one.number);
    }
    // A case without attributes still has to answer the question for them, hence the 0. Number 3
    // of run 1 becomes " 3 1 0" in words().
    return words.empty() ? " 0" : words;
  }
  std::string words() const {
    return " " + std::to_string(number) + " " + std::to_string(run) + attributeWords();
  }
  // As a check names it.
  std::string identity() const { return words() + " type " + std::to_string(analysis); }
};
using CaseList = std::vector<ListedCase>;

// Whether users can name the one without the other.
bool differ(const ListedCase& one, const ListedCase& other) {
  if (one.run != other.run || one.number != other.number) return true;
  // With equal run and number, a shared attribute code with unequal numbers is needed to tell two
  // cases apart. Direction 1 and direction 2 differ; a case without attributes differs from
  // neither of them, so it takes the place of both.
  return std::ranges::any_of(one.attributes, [&](const CaseAttribute& mine) {
    return std::ranges::any_of(other.attributes, [&](const CaseAttribute& its) {
      return its.code == mine.code && its.number != mine.number;
    });
  });
}

class RandomCases : public FileCommands {
 protected:
  std::mt19937 random;
  std::array<CaseList, 2> lists;  // of A.KIN and B.KIN
  int current = 0;
  int lastId = 0;
  // Whether files have waves and missing loads, definitions with other numbers, and values in
  // double precision.
  bool areManifold = false;
  // step() sets failsNext, and the first changing command uses it up. hasFailed stays set until
  // the next step, so that the callers can still see it.
  bool failsNext = false, hasFailed = false;  // the command that changes cases
  std::string journal;                        // for failures

  // Both ends are included. The standard leaves the algorithm of the distribution open, so one
  // seed may give other draws with another standard library.
  int draw(int from, int to) { return std::uniform_int_distribution<int>(from, to)(random); }
  bool chance(int percent) { return draw(1, 100) <= percent; }
  CaseList& list() { return lists[current]; }
  static std::string nameOf(int file) { return file == 0 ? "A" : "B"; }

  void command(const std::string& line) {
    const bool isChange = line.starts_with("MERGE") || line.starts_with("CHANGE") ||
                          line.starts_with("CREATE") || line.starts_with("COPY");
    // The exchange is reached for changing commands alone. OPEN, WRITE or SET lines that a step
    // sends first leave failsNext as it is for the command that matters.
    const bool isGivenUp = isChange && std::exchange(failsNext, false);
    if (isGivenUp) journal += "(given up at its end:) ";
    journal += line + "\n";
    (void)run(line);
    (void)TRMNAT();
    // Has to stand between the run and save(), so that what is saved is the state after giving up.
    if (isGivenUp) giveUpCommand();
    hasFailed = hasFailed || isGivenUp;
    save();
    journal += output.text();
  }

  // --- files ---

  ListedCase newCase(int number, int run) {
    // Names and values come from the running number, so that a mixed-up record shows whose it is.
    // Case 7 is "N7.", with displacements 700 and 701 and forces -7 and -7.25. Floats hold these
    // exactly, which lets the comparisons ask for equality.
    ListedCase one;
    one.id = ++lastId;
    one.number = number;
    one.run = run;
    one.name = "N" + std::to_string(lastId) + ".";
    one.frequency = static_cast<float>(lastId);
    for (int i = 0; i < superelements; ++i) {
      one.displacement[i] = static_cast<float>(100 * lastId + i);
      one.force[i] = static_cast<float>(-lastId - 0.25 * i);
    }
    one.nodes = draw(1, 2);
    one.isComplex = chance(30);
    one.hasVelocity = chance(30);
    if (areManifold) {
      one.component = draw(1, 3);
      one.isWave = chance(20);
      // A wave needs a load case to belong to, so it is never drawn without loads.
      one.hasLoads = one.isWave || chance(70);
    }
    return one;
  }
  CaseList newCases() {
    CaseList cases;
    // Numbers run upwards without a gap, so cases of one set can't collide: start 3 and count 3
    // give 3, 4 and 5.
    for (int number = draw(1, 3), count = draw(1, 3); count > 0; --count, ++number) {
      if (chance(60)) {
        cases.push_back(newCase(number, draw(1, 2)));
        // At most one superelement loses the case; the other one still has it.
        if (chance(15)) cases.back().isThere[draw(0, 1)] = false;
        continue;
      }
      // Waves from two directions with two frequencies.
      for (const int direction : {1, 2}) {
        for (const int frequency : {1, 2}) {
          cases.push_back(newCase(number, 1));
          cases.back().attributes = {{waveDirection, direction, 45.0F * direction},
                                     {excitationFrequency, frequency, 0.5F * frequency}};
        }
      }
    }
    return cases;
  }
  // Definition 1 is component 1 in one file, 2 or 3 in another.
  struct Numbering {
    int definition = 0, loadCase = 0;  // how far they are from component and result case
    bool isWide = false;
    // Maps components 1 to 3 onto definitions 1 to 3 without repeating one. With `definition` 2,
    // each component keeps its own number; with 0, components 1, 2, 3 become definitions 2, 3, 1.
    double definitionOf(int component) const { return (component + definition) % 3 + 1; }
  };
  Numbering newNumbering(const CaseList& cases) {
    if (!areManifold) return {2, 0, false};
    const bool hasWaves = std::ranges::any_of(cases, &ListedCase::isWave);
    // Wave cards carry the reference of the result case as their number, so load cases may not be
    // shifted away from it when there are waves.
    return {draw(0, 2), hasWaves ? 0 : draw(0, 2), chance(40)};
  }
  static std::string valueCard(std::string_view name, double reference, double node,
                               double definition, const std::vector<double>& values) {
    // The first number counts all of them, itself included: five leading ones and the values, thus
    // 6 for a real value and 7 for a complex one.
    std::vector<double> numbers = {5.0 + values.size(), reference, node, definition, 0};
    numbers.insert(numbers.end(), values.begin(), values.end());
    return card(name, numbers);
  }
  std::string cardsOf(const CaseList& cases, int superelement, Numbering numbering) const {
    constexpr double alike = 1000;  // the sum of all numbers: loads differ in nothing else
    std::string text = card("IDENT", {1, 5.0 + 2 * superelement, 3, 0}) +
                       card("GNODE", {1, 1, 6, 123456}) + card("GNODE", {2, 2, 6, 123456}) +
                       card("GCOORD", {1, 0.5, 0, 0}) + card("GCOORD", {2, 1.5, 0, 0}) +
                       card("BLDEP", {2, 1, 1, 1, 3, 3, 1, 0}) +
                       card("BNMASS", {1, 6, 50, 50, 50, 0, 0, 0});
    for (int component = 1; component <= 3; ++component)
      text += card("RDNODRES", {4, numbering.definitionOf(component), 1, double(component)});
    int reference = 0;
    for (const ListedCase& one : cases) {
      const double r = ++reference;
      // Stands after the reference has been counted up, so that a case missing here leaves a gap.
      // The same case then has the same reference in both superelements and at the top, which
      // compare() checks.
      if (!one.isThere[superelement]) continue;
      std::vector<double> numbers = {7.0 + 3 * one.attributes.size(),
                                     r,
                                     double(one.run),
                                     double(one.number),
                                     double(one.analysis),
                                     double(one.isComplex),
                                     double(one.attributes.size())};
      for (const CaseAttribute& attribute : one.attributes)
        numbers.insert(numbers.end(),
                       {double(attribute.code), double(attribute.number), attribute.value});
      // For the third case and a shift of 2, result case 3 refers to load case 5. The RBLODCMB
      // card is written even when the case has no loads; it then points to a load case without
      // BNLOAD.
      const double load = r + numbering.loadCase;
      text += card("RDRESREF", numbers) + card("RBLODCMB", {7, r, 0, 1, load, 1, 0});
      if (one.hasLoads)
        text += card("BNLOAD",
                     {load, 1, 0, 0, 1, 6, one.force[superelement],
                      areManifold ? alike - std::abs(one.force[superelement]) : 0, 0, 0, 0, 0});
      if (one.isWave)
        text += card("WDRESREF", {7, r, 1, 1, 1, 1, one.frequency}) +
                card("W1EXFORC", {4, 1, r, 10 * one.frequency});
      const std::vector<double> values = one.valuesOf(superelement);
      // Collected apart because wideCards() may convert them as a whole, while the velocities
      // below keep the ordinary form.
      std::string displacements;
      for (double node = 1; node <= one.nodes; ++node)
        displacements +=
            valueCard("RVNODDIS", r, node, numbering.definitionOf(one.component), values);
      text += numbering.isWide ? wideCards(displacements) : displacements;
      if (one.hasVelocity)
        text += valueCard("RVNODVEL", r, 1, numbering.definitionOf(one.component), values);
      text += card("TDRESREF", {4, r, 100.0 + one.name.size(), 0}) + "        " + one.name + "\n";
    }
    return text + endCard();
  }
  // The top superelement's own results.
  static double topDisplacement(const ListedCase& one) { return one.displacement[0] + 0.125; }
  static std::string topCardsOf(const CaseList& cases) {
    std::string text = card("GNODE", {1, 1, 6, 123456}) + card("RDNODRES", {4, 1, 1, 1});
    // Counts each case, also those that one superelement lacks, to agree with the references in
    // cardsOf().
    int reference = 0;
    for (const ListedCase& one : cases)
      text += valueCard("RVNODDIS", ++reference, 1, 1, {topDisplacement(one)});
    return text;
  }
  void writeFiles(const CaseList& cases) {
    const Numbering numbering = newNumbering(cases);
    // The HIERARCH cards give the two superelements the references 2 and 3, which is why index i
    // of the lists is read back as superelement i + 2. The file names are fixed, so a set must be
    // read before the next one is written.
    write("R9.KIF", card("IDENT", {2, 9, 3, 0}) +
                        card("HIERARCH", {10, 1, 9, 1, 2, 0, 0, 2, 2, 3}) +
                        card("HIERARCH", {8, 2, 5, 1, 1, 0, 1, 0}) +
                        card("HIERARCH", {8, 3, 7, 1, 1, 0, 1, 0}) +
                        (areManifold ? topCardsOf(cases) : "") + endCard(1));
    write("R5H2.KIF", cardsOf(cases, 0, numbering));
    write("R7H3.KIF", cardsOf(cases, 1, numbering));
  }

  // --- commands ---

  void readNew() {
    // An empty list is drawn too, so that later steps also meet files without any results. READ
    // replaces the contents, hence the assignment instead of append().
    list() = chance(15) ? CaseList() : newCases();
    writeFiles(list());
    command("READ KIF ' ' R9 ALL");
  }
  void open(int file, const std::string& how = "OLD WRITE") {
    // Set before the command, because from here on list() has to mean the file that is being
    // opened.
    current = file;
    command("OPEN KIN ' ' " + nameOf(file) + " " + how);
  }
  void append(CaseList added) {
    int lastRun = 0;
    for (const ListedCase& one : list()) lastRun = std::max(lastRun, one.run);
    std::map<int, int> ids;
    // The right side is evaluated first, so the former id is still the key when the new one is
    // stored. All ids have to be known before the factors are translated below, since a
    // combination refers to other cases of the list.
    for (ListedCase& one : added) one.id = ids[one.id] = ++lastId;
    for (ListedCase& one : added) {
      // Added runs go behind the highest run that is here: with runs 1 and 2 present, added run 1
      // becomes 3. No added case can therefore clash with one that was here.
      one.run += lastRun;
      std::map<int, float> factors;
      for (const auto& [id, factor] : one.factors) factors[ids[id]] = factor;
      one.factors = factors;
      list().push_back(one);
    }
  }
  void merge() {
    const CaseList added = newCases();
    writeFiles(added);
    command("MERGE KIF ' ' R9 ALL");
    append(added);
  }
  // The whole of the other file comes as well, with its combinations.
  void writeAndMerge() {
    const int here = current;
    const std::string kind = chance(50) ? "KIU" : "KIF";
    open(1 - here, "OLD READ");
    command("WRITE " + kind + " w_ R9 ALL");
    // Taken while the other file is open; after open(here) list() is the list that receives them.
    const CaseList written = list();
    open(here);
    command("MERGE " + kind + " w_ R9 ALL");
    append(written);
  }
  // list() stays untouched: writing and reading back, into the same file or a new one, must give
  // what was there.
  void writeAndRead() {
    const std::string kind = chance(50) ? "KIU" : "KIF";
    command("WRITE " + kind + " w_ R9 ALL");
    if (chance(50)) open(current, "NEW");
    command("READ " + kind + " w_ R9 ALL");
  }

  // Null when nothing fits. The pointer leads into the list itself, so it lasts only until that
  // list grows or is assigned.
  ListedCase* pick(CaseList& cases, bool mayBeCombined) {
    std::vector<ListedCase*> candidates;
    for (ListedCase& one : cases) {
      if (mayBeCombined || !one.isCombined()) candidates.push_back(&one);
    }
    return candidates.empty() ? nullptr : candidates[draw(0, std::ssize(candidates) - 1)];
  }
  bool isTaken(const ListedCase& wanted, const ListedCase* former = nullptr) {
    return std::ranges::any_of(list(), [&](const ListedCase& other) {
      // `former` is recognised by its address, so it has to be an element of list() and not a
      // copy. This lets a case keep the place it already has.
      return &other != former && !differ(other, wanted);
    });
  }
  // Works on a copy that keeps id, name and values; only the address may change. The draws can
  // also give the old address again.
  ListedCase elsewhere(ListedCase one) {
    if (chance(70)) one.number = draw(1, 6);
    if (chance(50)) one.run = draw(1, 4);
    for (CaseAttribute& attribute : one.attributes) {
      if (chance(40)) attribute.number = draw(1, 4);
    }
    return one;
  }

  // Superelements that have it or no results at all.
  bool isChangeable(const ListedCase& one) {
    for (int i = 0; i < superelements; ++i) {
      const auto isThere = [i](const ListedCase& other) { return other.isThere[i]; };
      // If the case is missing in superelement 3 while other cases are there, the change is
      // expected to be refused everywhere. If superelement 3 has no cases at all, it doesn't
      // hinder.
      if (!isThere(one) && std::ranges::any_of(list(), isThere)) return false;
    }
    return true;
  }

  void renumber() {
    ListedCase* one = pick(list(), true);
    if (one == nullptr) return;
    const ListedCase wanted = elsewhere(*one);
    // The command is sent whether or not it can succeed. Where the place is taken or a
    // superelement lacks the case, the list stays as it is, and compare() then checks that the
    // file did too.
    command("CHANGE RESULTCASE-NUMBER ALL" + one->words() + wanted.words() + " END");
    if (isChangeable(*one) && !isTaken(wanted, one)) *one = wanted;
  }
  void rename() {
    ListedCase* one = pick(list(), true);
    if (one == nullptr) return;
    const std::string name = "M" + std::to_string(++lastId) + ".";
    command("CHANGE RESULTCASE-NAME ALL" + one->words() + " " + name + " '' END");
    if (isChangeable(*one)) one->name = name;
  }
  void combine() {
    // Most combinations get a number beyond those drawn elsewhere, such as 57 when lastId is 7;
    // the others use 1 to 3 to run into cases that are there.
    ListedCase sum = newCase(chance(80) ? 50 + lastId : draw(1, 3), draw(1, 2));
    std::vector<const ListedCase*> basics;
    std::string answers;
    for (int left = draw(1, 3); left > 0; --left) {
      const ListedCase* one = pick(list(), false);
      if (one == nullptr) return;
      // A case drawn twice is left out the second time, so a combination may end with fewer parts
      // than were drawn, but no part is named twice.
      if (sum.factors.contains(one->id)) continue;
      const int factor = draw(1, 9);
      sum.factors[one->id] = static_cast<float>(factor);
      answers += one->words() + " " + std::to_string(factor) + " 0";
      basics.push_back(one);
      // A sum exists only where all its parts do. With one part missing in each superelement, it
      // exists in neither.
      for (int i = 0; i < superelements; ++i) sum.isThere[i] = sum.isThere[i] && one->isThere[i];
    }
    // The top superelement has them all, and the sum of what no other one has.
    if (areManifold && !sum.isThere[0] && !sum.isThere[1]) return;
    sum.name.clear();
    if (chance(50)) sum.name = "S" + std::to_string(lastId) + ".";
    const std::string place = std::to_string(sum.number) + " " + std::to_string(sum.run);
    command("CREATE RESULT-COMBINATION " + (sum.name.empty() ? "" : "NAME " + sum.name + " '' ") +
            place + " REAL" + answers + " END END");
    // Stricter than differ(): an equal run and number are enough to refuse a combination, whatever
    // attributes the other case has.
    const bool isThere = std::ranges::any_of(list(), [&](const ListedCase& other) {
      return other.run == sum.run && other.number == sum.number;
    });
    if (isThere || (!sum.isThere[0] && !sum.isThere[1])) return;
    // The parts are looked up in list(), and the pointers in `basics` lead there as well;
    // push_back comes last because it may move them.
    describeSum(sum, list());
    list().push_back(sum);
  }
  // At least one part has to be in `cases`, because the attributes are taken from the first one
  // found. Parts with equal attributes that are all real or all complex pass their attributes on;
  // otherwise the sum gets a static load vector with its own number, such as 57 for number 57.
  static void describeSum(ListedCase& sum, const CaseList& cases) {
    const ListedCase* first = nullptr;
    bool areAlike = true;
    for (const ListedCase& one : cases) {
      if (!sum.factors.contains(one.id)) continue;
      if (first == nullptr) first = &one;
      areAlike =
          areAlike && one.attributes == first->attributes && one.isComplex == first->isComplex;
    }
    sum.analysis = RDRESREF::combined + (areAlike ? 1 : 0);
    sum.attributes = areAlike ? first->attributes
                              : std::vector<CaseAttribute>{{staticLoadVector, sum.number, 0}};
  }

  void openSource() {
    command("SET COPY SOURCE-FILE ' ' " + nameOf(1 - current) + " END");
    // Each file numbers the definitions of results in its own way.
    if (areManifold) command("SET COPY VERIFICATION RDNODRES OFF END");
  }
  // What acts in both superelements, by load case; and the result cases that refer to it.
  struct StoredLoad {
    std::array<std::vector<float>, superelements> forces;
    std::vector<float> wave;
    std::set<std::string> cases;
    // Loads that are missing in one superelement or belong to a wave are not used for renumbering
    // by LOADCASES.
    bool isPlain() const { return wave.empty() && !forces[0].empty() && !forces[1].empty(); }
    // Leaves `cases` out: the same loads count as equal even when other result cases refer to
    // them.
    bool operator==(const StoredLoad& other) const {
      return forces == other.forces && wave == other.wave;
    }
  };
  using StoredLoads = std::map<int, StoredLoad>;
  static StoredLoads storedLoads() {
    StoredLoads loads;
    for (int i = 0; i < superelements; ++i) {
      for (const StoredCase& one : storedCases(i + 2)) {
        const auto behind = stored(i + 2, "RBLODCMB", {one.reference});
        // The fifth number of RBLODCMB is the load case. The entry is made even if no loads follow
        // for it; such entries are removed at the end.
        if (behind.size() > 4) loads[int(behind[4])].cases.insert(one.listed.identity());
      }
      useWorkingFile("TEST");
      int selected = i + 2;
      // storedReferences() is not told a superelement, so the right one has to be selected first.
      EXPECT_EQ(CSEL73(selected), 0);
      for (const int load : storedReferences("BNLOAD")) {
        std::vector<float> force = stored(i + 2, "BNLOAD", {load, 1});
        // Clears the number of the load case within its own record, so that equal forces under
        // different numbers compare as equal.
        if (force.size() > 1) force[1] = 0;
        loads[load].forces[i] = force;
        std::vector<float> wave = stored(i + 2, "WDRESREF", {load});
        // Of a wave only the last number, its frequency, is kept, because the record also holds
        // numbers of its own.
        if (!wave.empty()) loads[load].wave = {wave.back()};
      }
    }
    std::erase_if(loads, [](const auto& one) {
      return one.second.forces[0].empty() && one.second.forces[1].empty();
    });
    return loads;
  }
  // A load case changes only where LOADCASES names it, and none comes that is here.
  void compareLoads(const StoredLoads& before, const StoredLoads& source,
                    const std::map<int, int>& asked) {
    const StoredLoads now = storedLoads();
    std::set<int> renewed;
    // First the load cases that were asked for: each must now hold what the source has under its
    // old number. Their numbers are exempt from the two checks below.
    for (const auto& [load, number] : asked) {
      renewed.insert(number);
      EXPECT_TRUE(now.contains(number) && now.at(number) == source.at(load)) << load << number;
    }
    for (const auto& [load, content] : before) {
      EXPECT_TRUE(renewed.contains(load) || (now.contains(load) && now.at(load) == content))
          << "load case " << load << " has changed";
    }
    for (const auto& [load, content] : now) {
      // A load case under a new number must bring new contents. If the same forces were here
      // before under a number that was not renewed, that one should have been used. Waves are
      // exempt.
      const bool isNew = !before.contains(load) && !renewed.contains(load);
      const auto isSame = [&](const auto& one) {
        return one.second == content && !renewed.contains(one.first);
      };
      EXPECT_FALSE(isNew && content.wave.empty() && std::ranges::any_of(before, isSame))
          << "load case " << load << " was here already";
    }
  }

  // All superelements together, or one after the other.
  void copyParts(const std::string& what) {
    // A command that is given up has to be the whole copy: of two commands, the first would be
    // given up and the second carried out.
    const bool areTogether = areManifold || failsNext || chance(50);  // the top has own results
    const bool isFirstFirst = chance(50);
    if (areTogether) return command("COPY ALL" + what);
    for (const bool isFirst : {isFirstFirst, !isFirstFirst})
      command((isFirst ? "COPY 1 1" : "COPY 2 2") + what);
    command("SET COPY PROTECTION ALL PROTECTED");
    // Both commands use the same list of result cases, so it may be cleared only after the second
    // one.
    command("SET COPY RESULTCASES CLEAR END");
  }

  // One or two cases of the other file, new ones or in place of one that is there.
  void copy() {
    // Bound before open() changes `current`, so it goes on meaning the other file while the two
    // are opened in turn.
    CaseList& source = lists[1 - current];
    const int here = current;
    open(1 - here, "OLD READ");
    // storedLoads() reads the working file, so each of the two calls needs its own file open.
    const StoredLoads loadsOfSource = storedLoads();
    open(here);
    const StoredLoads before = storedLoads();
    openSource();
    std::map<int, int> asked;
    if (chance(30) && !loadsOfSource.empty() && !before.empty()) {
      const auto any = [&](const StoredLoads& loads) {
        return std::next(loads.begin(), draw(0, std::ssize(loads) - 1));
      };
      const auto load = any(loadsOfSource), there = any(before);
      // A wave can't have the number of another result case.
      if (load->second.isPlain() && there->second.isPlain()) asked[load->first] = there->first;
      // Perhaps one that another load would get.
      TakenCaseNumbers taken;
      EXPECT_EQ(readAll(workingFile.unit, "TEST", taken), 0);
      // Beyond the last number in use: with 12 as the last one, the draw gives 13 to 16. This
      // replaces the choice of a load case that is there.
      if (load->second.isPlain() && chance(40)) asked[load->first] = taken.last() + draw(1, 4);
    }
    if (!asked.empty()) {
      command("SET COPY PROTECTION ALL UNPROTECTED END");
      const auto [load, number] = *asked.begin();
      command("SET COPY LOADCASES " + std::to_string(load) + " " + std::to_string(number) +
              " END END");
      // Lifting the protection for the load case has freed the result cases too. They are
      // protected again one by one, because the loop below counts on a place in use being refused
      // unless its case was freed by itself.
      for (const ListedCase& one : list())
        command("SET COPY PROTECTION" + one.words() + " PROTECTED END END");
    }
    // Changes are collected in a copy while list() stays as it was. The commands so far are only
    // settings, and the pointers from pick() and the positions found in list() have to stay valid.
    CaseList result = list();
    bool isAny = false;
    std::set<int> overwritten, arrived;
    for (int left = draw(1, 2); left > 0; --left) {
      const ListedCase* one = pick(source, false);
      if (one == nullptr) return;
      ListedCase wanted = elsewhere(*one);
      ListedCase* replaced = chance(40) ? pick(list(), false) : nullptr;
      const auto codes = [](const ListedCase& some) {
        std::vector<int> all;
        for (const CaseAttribute& attribute : some.attributes) all.push_back(attribute.code);
        return all;
      };
      // A case can take the place of another only with the same attribute codes in the same order,
      // since the numbers are carried over by position, and only if both exist in all
      // superelements.
      if (replaced != nullptr &&
          (codes(*replaced) != codes(*one) || !one->isEverywhere() || !replaced->isEverywhere()))
        replaced = nullptr;
      if (replaced != nullptr) {
        wanted.number = replaced->number;
        wanted.run = replaced->run;
        for (std::size_t i = 0; i < wanted.attributes.size(); ++i)
          wanted.attributes[i].number = replaced->attributes[i].number;
        command("SET COPY PROTECTION" + replaced->words() + " UNPROTECTED END");
      }
      command("SET COPY RESULTCASES" + one->words() + wanted.words() + " END");
      const auto isThere = [&](const CaseList& cases) {
        return std::ranges::find_if(
            cases, [&](const ListedCase& other) { return !differ(other, wanted); });
      };
      const auto place = isThere(list());
      if (place != list().end() && replaced == nullptr) continue;  // protected
      // A free place is asked for again when an earlier case of this loop already went there; an
      // occupied one when its id is already among the overwritten ones.
      const bool isAskedFor = place == list().end() ? isThere(result) != result.end()
                                                    : !overwritten.insert(place->id).second;
      if (isAskedFor) continue;  // nothing can be copied twice to one place
      isAny = wanted.isCopied = true;
      if (place == list().end()) {
        wanted.id = ++lastId;
        result.push_back(wanted);
      } else {
        // The id of the replaced case is kept, so combinations that contain it now contain the
        // copied one.
        wanted.id = place->id;
        // The position was found in list() but also fits `result`, which begins as its copy and
        // only grows at its end.
        result[place - list().begin()] = wanted;
      }
      arrived.insert(wanted.id);
    }
    copyParts(asked.empty() ? " RESULTS" : " ALL");  // what no case needs comes with ALL alone
    // With no case to copy, nothing is expected to come, not even the load case; compareLoads()
    // then demands that all loads are unchanged.
    if (!isAny) asked.clear();
    if (isAny) {
      for (ListedCase& sum : result) {
        if (!sum.isCombined()) continue;
        ListedCase former = sum, renewed = sum;
        describeSum(former, list());
        describeSum(renewed, result);
        // Compares the description before with the one after, not with the sum itself: renumbering
        // may have given the sum other attribute numbers, which must stay unless its parts have
        // really changed in kind.
        if (former.attributes != renewed.attributes || former.analysis != renewed.analysis) {
          sum.attributes = renewed.attributes;
          sum.analysis = renewed.analysis;
        }
      }
      list() = result;
    }
    for (const auto& [load, number] : asked) {
      if (!before.contains(number)) continue;
      // Cases that stay have other loads now.
      for (ListedCase& one : list()) {
        // Cases are found by the identity they had when `before` was read. Those that have just
        // arrived are passed over, since they bring the loads of their own source case.
        if (!before.at(number).cases.contains(one.identity()) || arrived.contains(one.id)) continue;
        one.isCopied = true;
        for (int i = 0; i < superelements; ++i) {
          const std::vector<float>& force = loadsOfSource.at(load).forces[i];
          if (force.size() > 7) one.force[i] = force[7];
        }
      }
    }
    // After a command that was given up the expectations above don't hold; step() puts the old
    // list back, and compare() checks against that.
    if (!hasFailed) compareLoads(before, loadsOfSource, asked);
  }

  void step() {
    using Step = void (RandomCases::*)();
    // The weights have to add up to 100, the upper end of the draw, or the search below could run
    // past the last entry.
    constexpr std::pair<Step, int> steps[] = {
        {&RandomCases::readNew, 4},       {&RandomCases::merge, 15},
        {&RandomCases::writeAndMerge, 6}, {&RandomCases::writeAndRead, 8},
        {&RandomCases::copy, 22},         {&RandomCases::copyAll, 3},
        {&RandomCases::renumber, 20},     {&RandomCases::rename, 8},
        {&RandomCases::combine, 14}};
    // A draw of 4 leaves 0 after the first weight and chooses readNew; 5 leaves 1, goes on and
    // chooses merge, as do all up to 19.
    int at = draw(1, 100);
    const auto* chosen = steps;
    while ((at -= chosen->second) > 0) ++chosen;
    const CaseList before = list();
    failsNext = chance(15) && chosen->first != &RandomCases::copyAll;  // into an empty file
    hasFailed = false;
    (this->*chosen->first)();
    // Steps without a changing command, such as readNew, haven't used it up, and it must not reach
    // a later step.
    failsNext = false;
    if (!hasFailed) return;
    // Relies on each step ending with the file open that it began with. lastId is not taken back,
    // so no id is used twice.
    list() = before;
    // copy() may have lifted the protection before its command was given up; later steps count on
    // places in use being refused.
    command("SET COPY PROTECTION ALL PROTECTED");
  }

  // Everything comes into a new file, as one run: of cases that only their runs told apart the
  // first one.
  void copyAll() {
    const CaseList& source = lists[1 - current];
    if (source.empty() || std::ranges::any_of(source, &ListedCase::isCombined)) return;
    // Which one is the first is not known here of waves: they have the numbers of their loads.
    if (areManifold && std::ranges::any_of(source, [&](ListedCase one) {
          return std::ranges::any_of(source, [&](const ListedCase& other) {
            // `one` is a copy, so its run can be set to that of the other: if they no longer
            // differ, only the run told them apart.
            one.run = other.run;
            return other.id != one.id && !differ(one, other);
          });
        }))
      return;
    open(current, "NEW");
    const int run = draw(1, 3);
    openSource();
    command("SET COPY RESULTCASES ALL " + std::to_string(run) + " END");
    command("COPY ALL RESULTS");
    list().clear();
    for (ListedCase one : source) {
      one.run = run;
      one.id = ++lastId;
      one.isCopied = true;
      // Checked against those taken so far, so the first wins. If number 3 is in runs 1 and 2 of
      // the source, the one that comes first in the list stays.
      if (!isTaken(one)) list().push_back(one);
    }
  }

  // --- comparison ---

  struct StoredCase {
    // Only run, number, analysis, attributes and name are read from the file; the other fields
    // keep their defaults and can't be compared.
    ListedCase listed;
    int reference = 0;
    std::map<int, float> factors;  // by reference
  };
  static std::vector<StoredCase> storedCases(int superelement) {
    std::vector<StoredCase> cases;
    useWorkingFile("TEST");
    int selected = superelement;
    EXPECT_EQ(CSEL73(selected), 0);
    for (const int reference : storedReferences("RDRESREF")) {
      StoredCase& found = cases.emplace_back();
      found.reference = reference;
      const auto record = stored(superelement, "RDRESREF", {reference});
      found.listed.run = int(record.at(2));
      found.listed.number = int(record.at(3));
      found.listed.analysis = int(record.at(4));
      // Attributes follow in threes from the eighth number: code, number and value. An incomplete
      // group at the end is left out.
      for (std::size_t i = 7; i + 2 < record.size(); i += 3)
        found.listed.attributes.push_back({int(record[i]), int(record[i + 1]), record[i + 2]});
      std::vector<std::string> lines;
      int hasName = 0, count = 0;
      (void)GTXT73("TDRESREF", std::array{reference}, 1, found.listed.name, hasName, 0, lines,
                   count);
      const auto sum = stored(superelement, "RDRESCMB", {reference});
      // Added up, so that a case which stands more than once in the record counts with its whole
      // factor.
      for (std::size_t i = 4; i + 2 < sum.size(); i += 3) found.factors[int(sum[i])] += sum[i + 1];
    }
    return cases;
  }
  // Masses and dependencies belong to the model, whatever is merged.
  static void compareModel(int superelement) {
    EXPECT_EQ(stored(superelement, "BNMASS", {1}).size(), 9U);
    Record record;
    // The first record must also be the last of its chain; a merge that stored the model data
    // again would leave a further one behind it.
    EXPECT_EQ(fetchWhole("BNMASS", {1}, record), lastRecordOfChain);
    EXPECT_EQ(fetchWhole("BLDEP", {2}, record), lastRecordOfChain);
  }
  void compareValues(const ListedCase& expected, const StoredCase& found, int i,
                     const std::map<int, int>& ids) {
    const int superelement = i + 2;
    if (expected.isCombined()) {
      std::map<int, float> factors;
      for (const auto& [reference, factor] : found.factors)
        factors[ids.contains(reference) ? ids.at(reference) : -reference] = factor;
      EXPECT_EQ(factors, expected.factors) << expected.identity();
      return;
    }
    const std::vector<double> values = expected.valuesOf(i);
    const auto compareNode = [&](std::string_view group, int node, bool isThere) {
      std::vector<float> record = stored(superelement, group, {found.reference, node});
      if (record.size() > 5) {
        // The number of the definition may differ between files, so it is followed to its RDNODRES
        // record, whose last number is the component that has to agree.
        EXPECT_EQ(stored(superelement, "RDNODRES", {int(record[3])}).back(),
                  static_cast<float>(expected.component))
            << group << expected.identity();
      }
      // Leaves the values alone. The minimum keeps this within bounds for a missing record, which
      // stays empty and is then compared with an empty expectation.
      record.erase(record.begin(), record.begin() + std::min<std::ptrdiff_t>(record.size(), 5));
      EXPECT_EQ(record,
                isThere ? std::vector<float>(values.begin(), values.end()) : std::vector<float>())
          << group << " of node " << node << expected.identity();
    };
    compareNode("RVNODDIS", 1, true);
    compareNode("RVNODDIS", 2, expected.nodes == 2);
    compareNode("RVNODVEL", 1, expected.hasVelocity);
    const auto loads = stored(superelement, "RBLODCMB", {found.reference});
    // MERGE of results without their loads may leave them without any.
    if (loads.empty() && !expected.hasLoads) return;
    // Ends the comparison of this case alone, because the lines below read from the record; the
    // other cases are still compared.
    ASSERT_EQ(loads.size(), 7U) << expected.identity();
    const auto wave = stored(superelement, "WDRESREF", {int(loads[4])});
    EXPECT_TRUE(wave.empty() != expected.isWave || !expected.hasLoads) << expected.identity();
    if (expected.isWave && !wave.empty()) {
      EXPECT_EQ(wave.back(), expected.frequency) << expected.identity();
      const auto forces = stored(superelement, "W1EXFORC", {1, int(wave[1])});
      EXPECT_EQ(forces.empty() ? 0 : forces.back(), 10 * expected.frequency) << expected.identity();
      // COPY puts one in the place of another case, whose number it has then, or takes the wave
      // that is there.
      EXPECT_TRUE(expected.isCopied || found.reference == int(wave[1])) << expected.identity();
    }
    const auto load = stored(superelement, "BNLOAD", {int(loads[4]), 1});
    if (!expected.hasLoads) {
      // COPY from a file without any loads takes them for those of the destination.
      EXPECT_TRUE(load.empty() || expected.isCopied)
          << expected.identity() << " has loads of another case";
      return;
    }
    ASSERT_GE(load.size(), 8U) << expected.identity() << " load case " << loads[4];
    EXPECT_EQ(load[7], expected.force[i]) << expected.identity();
  }
  // What commands keep of the cases is what the file has.
  static void compareKnown() {
    ResultCases fresh, *known = nullptr;
    // `known` is what the commands have kept along the way, `fresh` is read anew. A change that
    // was stored but not carried over to the kept cases shows up here, even if the file itself is
    // right.
    ASSERT_EQ(findAllKnown(workingFile.unit, "TEST", known), 0);
    ASSERT_EQ(readAll(workingFile.unit, "TEST", fresh), 0);
    EXPECT_EQ(known->highestReference(), fresh.highestReference());
    EXPECT_EQ(known->highestNumber(), fresh.highestNumber());
    EXPECT_EQ(known->highestRun(), fresh.highestRun());
    EXPECT_EQ(known->all().size(), fresh.all().size());
    for (const auto& [reference, one] : fresh.all()) {
      const RDRESREF* same = known->at(reference);
      EXPECT_TRUE(same != nullptr && isSameCase(*same, one) && same->analysis == one.analysis)
          << reference;
      EXPECT_EQ(known->fitting(fullAddress(one)).size(), fresh.fitting(fullAddress(one)).size());
    }
    TakenCaseNumbers knownNumbers, numbers;
    ASSERT_EQ(readAll(workingFile.unit, "TEST", knownNumbers), 0);
    // The numbers above were read with KNOWNCASES in place, these are read with it emptied, and
    // both must agree. It is put back afterwards, so that the next command goes on with what was
    // really kept.
    const KnownCases kept = std::exchange(KNOWNCASES, {});
    ASSERT_EQ(readAll(workingFile.unit, "TEST", numbers), 0);
    KNOWNCASES = kept;
    EXPECT_EQ(knownNumbers.lastLoadCase(), numbers.lastLoadCase());
    EXPECT_EQ(knownNumbers.lastResultCase(), numbers.lastResultCase());
    EXPECT_EQ(knownNumbers.last(), numbers.last());
  }
  void compare() {
    compareKnown();
    std::map<std::string, StoredCase> top;
    for (const StoredCase& one : storedCases(1)) {
      EXPECT_TRUE(top.emplace(one.listed.identity(), one).second)
          << "twice in the top superelement: " << one.listed.identity();
    }
    // Together with the search by identity below, equal counts show that the top lists no case
    // beyond the expected ones.
    EXPECT_EQ(top.size(), list().size()) << "the list of the top superelement";
    for (int i = 0; i < superelements; ++i) {
      compareModel(i + 2);
      const std::vector<StoredCase> cases = storedCases(i + 2);
      // Points into `cases`, which must not change while the map is in use.
      std::map<std::string, const StoredCase*> byIdentity;
      for (const StoredCase& one : cases) {
        EXPECT_TRUE(byIdentity.emplace(one.listed.identity(), &one).second)
            << "twice: " << one.listed.identity();
      }
      std::map<int, int> ids;
      std::size_t expected = 0;
      for (const ListedCase& one : list()) {
        if (!one.isThere[i]) continue;
        ++expected;
        const auto found = byIdentity.find(one.identity());
        if (found == byIdentity.end()) {
          ADD_FAILURE() << "not in superelement " << i + 2 << ":" << one.identity();
          continue;
        }
        ids[found->second->reference] = one.id;
        EXPECT_EQ(found->second->listed.name, one.name) << one.identity();
        EXPECT_EQ(found->second->listed.attributes, one.attributes) << one.identity();
        // If the case is missing at the top, this adds an empty entry with reference 0, and the
        // next check reports it. The size was compared before, so such entries don't disturb it.
        const StoredCase& atTop = top[one.identity()];
        EXPECT_EQ(atTop.reference, found->second->reference) << "at the top:" << one.identity();
        if (areManifold && !one.isCombined()) {
          const auto record = stored(1, "RVNODDIS", {atTop.reference, 1});
          // Six numbers are the five leading ones and a single value; any other length counts as 0
          // and fails, as no case has that value.
          EXPECT_EQ(record.size() == 6 ? record[5] : 0, static_cast<float>(topDisplacement(one)))
              << "at the top:" << one.identity();
        }
        // The files written here give the top no names, so an empty one is accepted, but not the
        // name of another case.
        EXPECT_TRUE(atTop.listed.name.empty() || atTop.listed.name == one.name)
            << atTop.listed.name << " at the top:" << one.identity();
      }
      EXPECT_EQ(cases.size(), expected) << "in superelement " << i + 2;
      // A second pass, because compareValues() translates references into ids and a combination
      // may stand before or after its parts: `ids` has to be complete first.
      for (const ListedCase& one : list()) {
        const auto found = byIdentity.find(one.identity());
        if (one.isThere[i] && found != byIdentity.end()) compareValues(one, *found->second, i, ids);
      }
    }
  }

  // --- the game ---

  void playRounds() {
    // Without these variables, seeds 1 to 12 are played. QUANDEL_SEED=7 with QUANDEL_ROUNDS=1
    // plays the round of seed 7 alone.
    const char* asked = std::getenv("QUANDEL_ROUNDS");
    const char* begin = std::getenv("QUANDEL_SEED");
    const int rounds = asked == nullptr ? 12 : std::atoi(asked);
    const int first = begin == nullptr ? 1 : std::atoi(begin);
    for (int seed = first; seed < first + rounds; ++seed) {
      // Each round starts with its own seed and two new files, so it can be repeated without those
      // before it. lastId runs on, so names and values depend on how many rounds came first.
      random.seed(static_cast<std::uint32_t>(seed));
      journal.clear();
      for (const int file : {0, 1}) {
        open(file, "NEW");
        readNew();
      }
      for (int left = 12; left > 0; --left) {
        if (chance(20)) open(1 - current);
        step();
        compare();
        // Stops at the first step that went wrong: the journal then ends with the command to look
        // at, and later differences would only follow from this one.
        if (HasFailure()) FAIL() << "QUANDEL_SEED=" << seed << "\n" << journal;
      }
    }
  }
};

// Leaves areManifold off: definitions and load cases keep plain numbers, each case has loads, and
// superelements may be copied one after the other.
TEST_F(RandomCases, KeepTheirIdentity) { playRounds(); }

TEST_F(RandomCases, MergedOnesKeepAllThatTheyHave) {
  // Has to be set before the rounds begin, since it decides how the very first files are drawn and
  // written.
  areManifold = true;
  playRounds();
}

}  // namespace
}  // namespace quandel
