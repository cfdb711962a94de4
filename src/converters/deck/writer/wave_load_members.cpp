/*
 * Turns the model into the head and the element cards of the wave-load input. Neighbouring members
 * with equal data share a card: add() feeds one ElementRuns for each kind of card, and a run is
 * written when another value or a gap ends it, so cards of different kinds come out interleaved.
 * In a SACS run, end() then writes what is still open, and putInnerTubes() adds the tubes appended
 * behind NMEMBWRITE with the help of the list that add() kept. The StruCAD*3D class has fewer
 * cards and closes its runs within add().
 */
#include "converters/deck/writer/wave_load_members.h"

#include <cmath>
#include <numeric>
#include <optional>
#include <string>

#include "converters/deck/run_state.h"
#include "converters/deck/writer/member_section.h"
#include "converters/deck/writer/seastate_cards.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "platform/number_editing.h"

namespace quandel::deck {

namespace {

constexpr float innerTubeDiameter = 0.01F;  // mm: an inner tube meets no waves

void putCard(const std::string& card) { put(Output::waveLoad, card); }
void putComment() { putCard("C        "); }

// --- head -------------------------------------------------------------------------------------

std::string wholeColumns(std::initializer_list<int> values) {
  std::string columns;
  for (const int value : values) columns += numberColumns(value, 10, 0);
  return columns;
}

void putStart(const DeckModel& model, int gravityDecimals) {
  const std::string prefix(isBlank(CONVERSIONRUN.femPrefix) ? " "
                                                            : trimmed(CONVERSIONRUN.femPrefix));
  // Gravity goes out in the length unit of the output: 9806.65 with LENFAC 0.001 gives 9.80665,
  // which needs the five decimals of the SACS head.
  const float gravity = model.GRAVACC * model.LENFAC;
  putCard("BREKA");
  putCard("TITL     - ");
  putCard("FMOD      " + prefix);
  putCard("FWAVE     " + prefix);
  putComment();
  putCard("MODE" + std::string(20, ' ') + numberColumns(1, 6, 0) + "    " +
          numberColumns(CONVERSIONRUN.superelement, 6, 0));
  putComment();
  // The last constant follows the square of the converted gravity: 9.80665 gives 1.899E-06 and
  // 9810 gives 1.900E+00.
  putCard("CONS              1." + numberColumns(gravity, 10, gravityDecimals) +
          exponentColumns(model.SEADENS * model.DENSFAC, 10, 3, 1) +
          exponentColumns(1.9743E-8F * gravity * gravity, 10, 3, 1));
}

void putHydroStart() {
  putCard("C    " + std::string(33, '-'));
  putCard("HYDR   ");
}

void putAddedMass(int kind) {
  putComment();
  putCard("C     Added mass to the Load Interface File");
  putCard("MASS      " + wholeColumns({kind, 2}));
}

void putLog(const std::string& line) { put(Output::log, line); }
std::string countText(int count) { return integerColumns(count, 4) + "."; }

// BREKA has one option for all load cases.
void nameOutvoted(const DeckModel& model, std::string_view option, bool (DeadCard::*has)() const,
                  bool isChosen) {
  // Collects the load cases whose DEAD card answers HAS differently from the chosen option. Cases
  // without a DEAD card have no say.
  std::vector<int> others;
  bool isMixed = false;
  for (int number = 1; number <= model.LOADCASES.size(); ++number) {
    const DeadCard& dead = model.LOADCASES(number).dead;
    if (!dead.given) continue;
    const bool isOther = (dead.*has)() != isChosen;
    if (isOther) others.push_back(number);
    isMixed |= !isOther;
  }
  // A warning needs cards on both sides: when the given cards all agree with each other, none was
  // outvoted.
  if (others.empty() || !isMixed) return;
  nameLeftOut(Output::log, {"Warning: The " + std::string(option) +
                            " of these DEAD cards is not converted, all have that of the others: "
                            "LOADCN" +
                            namesOfCases(model, others)});
}

void warnOfMethods(const DeckModel& model) {
  // Both heads use this text; without such DEAD cards the log stays free of it.
  if (model.NDEADM == 0 && model.NDEADRA == 0) return;
  putLog("Warning: Number of DEAD cards with Buoyancy Calculation Method equal to M is " +
         countText(model.NDEADM));
  putLog("         Number of DEAD cards with Buoyancy Calculation Method equal to R (or A) is " +
         countText(model.NDEADRA));
  putLog(
      "         OPT11-value of OPTI card on sacstmp_BREKA.INP is set according to largest "
      "number.");
}

void warnOfMudlineOptions(const DeckModel& model) {
  if (model.NDEADBML == 0 && model.NDEADOTH == 0) return;
  putLog("Warning: Number of DEAD cards with Buoyancy Below Mudline option off is " +
         countText(model.NDEADOTH));
  putLog("         Number of DEAD cards with Buoyancy Below Mudline option on is " +
         countText(model.NDEADBML));
  putLog(
      "         OPT12-value of OPTI card on sacstmp_BREKA.INP is set according to largest "
      "number.");
}

// --- member cards -----------------------------------------------------------------------------

std::string diameterCard(const std::string& elements, float diameter) {
  std::string card = elementCard("SPEX", elements) + exponentColumns(diameter, 10, 3);
  for (int i = 0; i < 4; ++i) card += numberColumns(-1, 5, 2);
  return card;
}

std::string areaCard(const std::string& elements, double first, double second) {
  return elementCard("BUOA", elements) + exponentColumns(first, 10, 3) +
         exponentColumns(second, 10, 3);
}

std::string growthCard(const std::string& elements) {
  return elementCard("MEMGRW", elements) + numberColumns(10, 5, 0);
}

// The diameter in whole thousandths, when there is one.
std::optional<float> diameterOf(const Member& member) {
  // Cutting to whole thousandths gives the runs a value they can compare: 12.3456 becomes 12345,
  // and 0.0004 becomes 0, which counts as no diameter. It stays a float, as 3.0E9 times 1000 would
  // not fit an int.
  const float thousandths = std::trunc(1000 * member.diameter);
  return thousandths > 0 ? std::optional(thousandths) : std::nullopt;
}

// Goes on with a member, which may have no data, and writes the run that ended; after the last
// member also the open one.
template <class Data, class Write>
void follow(ElementRuns<Data>& runs, int member, const std::optional<Data>& data, bool isLast,
            Write write) {
  // A member without data is not passed on, so its number is missing from the runs and the
  // neighbours on both sides get separate cards. The flag given to WRITE tells the run left open
  // at the end from those ended by a later member.
  if (data) {
    if (const auto ended = runs.add(member, *data)) write(*ended, false);
  }
  if (!isLast) return;
  if (const auto open = runs.end()) write(*open, true);
}
template <class Data, class Write>
void finish(ElementRuns<Data>& runs, Write write) {
  // Member 0 has no data and counts as the last, so just the open run is written. This matters
  // when the last row of the list was not added, such as a wishbone or a tube appended later; if
  // it was added, nothing is left to write.
  follow(runs, 0, std::optional<Data>(), true, write);
}

auto diameterWriter(const DeckModel& model, bool withPoint) {
  // The lambda refers to MODEL, so it must not outlive it. The data of the run is in thousandths,
  // hence the division by 1000.
  return [&model, withPoint](const ElementRun<float>& run, bool) {
    putCard(diameterCard(elementColumns(run.first, run.last, withPoint),
                         run.data / 1000 * model.LENFAC));
  };
}

// The last run of coefficients has a card for each element.
void putCoefficients(const ElementRun<std::array<float, 6>>& run, bool isLast) {
  constexpr float widest = 10;  // sum of values that are written with three decimals
  // In five columns, three decimals leave room for one digit before the point. The sum decides,
  // not the largest value: 0 + 6 + 5 = 11 falls back to two decimals although 6 and 5 alone would
  // fit.
  const float sum = std::accumulate(run.data.begin(), run.data.end(), 0.0F);
  const std::string values = coefficientColumns(run.data, sum < widest ? 3 : 2);
  if (!isLast) return putCard(elementCard("CDIX", elementColumns(run.first, run.last)) + values);
  for (int i = run.first; i <= run.last; ++i) {
    putCard(elementCard("CDIX", elementColumns(i, i)) + values);
  }
}

// In the units of the model, before the length factor; an area below this counts as missing.
constexpr float smallestArea = 1.0E-6F;

auto areaWriter(const DeckModel& model) {
  return [&model](const ElementRun<std::array<float, 2>>& run, bool) {
    // A missing area is written as -1, without the length factor. The second area goes on the card
    // before the first: {0, 30} at LENFAC 1 gives 30 and -1.
    const auto written = [&](float area) {
      return area < smallestArea ? -1.0F : model.LENFAC * model.LENFAC * area;
    };
    putCard(
        areaCard(elementColumns(run.first, run.last), written(run.data[1]), written(run.data[0])));
  };
}

// Only marked members enter these runs, so the value of the run is not needed.
void putGrowth(const ElementRun<bool>& run, bool) {
  putCard(growthCard(elementColumns(run.first, run.last)));
}

void putMemberTable(const DeckModel& model, const std::vector<int>& members) {
  put(Output::check, "SACS:End1     End2    GRUP");
  put(Output::check, std::string(26, '-'));
  for (const int number : members) {
    const Member& member = model.MEMBERLIST(number);
    put(Output::check, "    " + member.cardEnd[0].text() + "    " + member.cardEnd[1].text() +
                           "    " + member.group.text());
  }
}

}  // namespace

void putWaveLoadHead(const DeckModel& model) {
  putStart(model, 5);
  if (model.NDEADRA > 0 || model.NDEADM > 0 || model.NDEADBML > 0 || model.NDEADOTH > 0) {
    // The larger count wins and a tie gives 0: M 3 against R 2 sets method 1, mudline 2 against 2
    // sets 0.
    const int method = model.NDEADRA < model.NDEADM ? 1 : 0;
    const int mudline = model.NDEADOTH < model.NDEADBML ? 1 : 0;
    putCard("C     Special options");
    putCard("OPTI      " + wholeColumns({0, 1, 0, 0, 0, 1, 0}));
    putCard("          " + wholeColumns({0, 0, 0, method, mudline}));
    warnOfMethods(model);
    warnOfMudlineOptions(model);
    // The last argument is the answer that a card in line with the choice gives: with method 0
    // isRational() has to be true, with method 1 false.
    nameOutvoted(model, "buoyancy method (column 45)", &DeadCard::isRational, method == 0);
    nameOutvoted(model, "buoyancy below the mudline (columns 47 to 49)", &DeadCard::hasBelowMudline,
                 mudline == 1);
  }
  putHydroStart();
  putAddedMass(4);
  putComment();
}

void putStrucadWaveLoadHead(const DeckModel& model) {
  putStart(model, 2);
  // Unlike the SACS head, this one sets no mudline option, and both the options and the added mass
  // depend on REPORTFLAG.
  if (CONVERSIONRUN.REPORTFLAG && (model.NDEADRA > 0 || model.NDEADM > 0)) {
    putCard("C     Special options");
    putCard("OPTI      " + wholeColumns({0, 0, 0, 0, 0, 0, 0}));
    putCard("          " + wholeColumns({0, 0, 0, model.NDEADRA < model.NDEADM ? 1 : 0}));
    warnOfMethods(model);
  }
  putHydroStart();
  if (CONVERSIONRUN.REPORTFLAG) putAddedMass(3);
  putComment();
}

void putGrowthProfileCard(const DeckModel& model) {
  // In the units of the model, as the length factor is applied below: 10 with LENFAC 0.001 is
  // written as 0.01.
  constexpr float usualDepth = 10;
  const float depth = model.WATERDEPTH == 0 ? usualDepth : model.WATERDEPTH;
  putCard("MGRW      " + numberColumns(0, 10, 2) + numberColumns(depth * model.LENFAC, 10, 2) +
          exponentColumns(0, 10, 2) + exponentColumns(0, 10, 2) + numberColumns(1, 10, 0) +
          numberColumns(10, 5, 0) + numberColumns(0, 5, 2));
}

// --- SACS -------------------------------------------------------------------------------------

// The wave-load program refuses a second area below the first one; a missing one can be filled in.
void WaveLoadMembers::checkAreas(Member& member, int number) {
  // Compares the areas before the length factor. {2, 1.5} is noted and left as it is, {0, 0.5}
  // becomes {0.5, 0.5}, and {0, 30} is above the limit and keeps its first area missing. The
  // branches exclude each other, so a member lands in one list at most.
  constexpr float largestFilledIn = 1;
  auto& [first, second] = member.buoyancyArea;
  if (first >= smallestArea && second > smallestArea && second < first) {
    refusable_.push_back(number);
  } else if (first < smallestArea && second >= smallestArea && second <= largestFilledIn) {
    first = second;
    changed_.push_back(number);
  }
}

void WaveLoadMembers::add(DeckModel& model, int member, int innerTube) {
  Member& data = model.MEMBERLIST(member);
  // The size includes the tubes appended so far. Once there is one, the last member of the deck is
  // no longer the last row, and its runs stay open until a later add() or end().
  const bool isLast = member == model.MEMBERLIST.size();
  follow(diameters_, member, diameterOf(data), isLast, diameterWriter(model, true));

  const std::array<float, 6> values = inCardOrder(data.hydro.coefficients);
  follow(coefficients_, member, data.hydro.isGiven() ? std::optional(values) : std::nullopt, isLast,
         putCoefficients);

  // This comes before the areas are read: it may fill one in, in the member itself, and the card
  // has to show that value.
  checkAreas(data, member);
  const auto& areas = data.buoyancyArea;
  const bool hasAreas = areas[0] > 0 || areas[1] > 0;
  // One entry for each tube, in the order of the calls, because putInnerTubes() counts the tubes
  // along with this list. The -1 keeps the place of a member that has areas of its own.
  if (innerTube != 0) groutedMember_.push_back(hasAreas ? -1 : member);
  follow(areas_, member, hasAreas ? std::optional(areas) : std::nullopt, isLast, areaWriter(model));

  follow(growth_, member, data.withoutMarineGrowth ? std::optional(true) : std::nullopt, isLast,
         putGrowth);
}

void WaveLoadMembers::end(const DeckModel& model) {
  finish(diameters_, diameterWriter(model, true));
  finish(coefficients_, putCoefficients);
  finish(areas_, areaWriter(model));
  finish(growth_, putGrowth);
}

int WaveLoadMembers::putInnerTubes(DeckModel& model) {
  // The rows behind NMEMBWRITE are the inner tubes; without them nothing is written.
  const int before = model.NMEMBWRITE, count = model.MEMBERLIST.size();
  if (count <= before) return 0;
  const std::string all = rangeColumns(before + 1, count);
  putCard(diameterCard(all, innerTubeDiameter * model.LENFAC));
  putCard(growthCard(all));

  constexpr double pi = 3.1415927;
  const double squared = model.LENFAC * model.LENFAC;
  int tube = before;
  for (const int grouted : groutedMember_) {
    // Counted ahead of each way to leave the loop body early, so that a tube and its entry stay
    // together.
    ++tube;
    const std::string tubeColumns = elementColumns(tube, tube);
    // The areas given for the member went out with its own card; zeros keep the tube from adding
    // to them.
    if (grouted < 0) {
      putCard(areaCard(tubeColumns, 0, 0));
      continue;
    }
    int section = 0, group = 0;
    // A failed search ends the work and leaves the cards written so far. A member without a
    // section is passed over, with no BUOA card for it or its tube.
    if (FINDMEMSECT(model, grouted, section, group) != 0) return -1;
    if (section == 0) continue;
    const auto& size = model.SECTIONLIST(section).dimension;
    // Outside and wall of the outer tube, then of the inner one: {1000, 25, 800, 20} gives inside
    // 950 and hollow 760.
    const double outside = size[0], wall = size[1];
    const double inside = outside - 2 * wall, hollow = size[2] - 2 * size[3];
    // The ring from its mean diameter: pi * 975 * 25 = 76576, or 0.0766 with LENFAC 0.001.
    const double steel = squared * pi * (outside - wall) * wall;
    putCard(areaCard(elementColumns(grouted, grouted), steel, steel));
    // The tube element stands for the space within the outer tube: once all of it, 0.709, and once
    // without the hollow of the inner tube, 0.255.
    putCard(areaCard(tubeColumns, squared * pi / 4 * inside * inside,
                     squared * pi / 4 * (inside * inside - hollow * hollow)));
  }
  return 0;
}

void WaveLoadMembers::putBuoyancyTables(const DeckModel& model) const {
  // checkAreas() puts a member in one of the lists at most, so the sum counts members. The screen
  // gets one message, the log a hint for each list, and the check file the members themselves.
  if (const std::size_t doubtful = refusable_.size() + changed_.size(); doubtful > 0)
    say(asNews,
        {"WARNING: {} MEMBER(S) HAVE BUOYANCY AREAS THAT BREKA MAY REFUSE, OR THAT",
         "         WERE CHANGED FOR IT. THE CHECK FILE HAS ALL OF THEM."},
        doubtful);
  if (!refusable_.empty()) {
    putLog(
        "Warning: Inspect the CHK file for information about flooded/non-flooded buoyancy area "
        "data of GRPOV/MEMOV card that may cause Breka to fail.");
    put(Output::check, "");
    put(Output::check,
        "Warning: Flooded buoyancy area data of GRPOV/MEMOV card may cause Breka to fail.");
    put(Output::check, "Manual changes may be necessary for these members:");
    putMemberTable(model, refusable_);
  }
  if (!changed_.empty()) {
    putLog(
        "Warning: Inspect the CHK file for information about modified flooded buoyancy area "
        "data of GRPOV/MEMOV to prevent Breka from failing.");
    put(Output::check, "");
    put(Output::check,
        "Warning: Flooded buoyancy area data of GRPOV/MEMOV card has been modified "
        "to prevent Breka from failing.");
    put(Output::check, "Manual changes may be necessary for these members:");
    putMemberTable(model, changed_);
  }
}

// --- StruCAD*3D -------------------------------------------------------------------------------

namespace {

void putStrucadCoefficients(const ElementRun<std::array<float, 6>>& run, bool) {
  // Differs from the SACS card: no points in the element columns, two decimals whatever the sum,
  // and one card for the last run too.
  putCard(elementCard("CDIX", elementColumns(run.first, run.last, false)) +
          coefficientColumns(run.data, 2));
}

}  // namespace

void StrucadWaveLoadMembers::add(const DeckModel& model, int member) {
  const Member& data = model.MEMBERLIST(member);
  const bool isLast = member == model.MEMBERLIST.size();
  follow(diameters_, member, diameterOf(data), isLast, diameterWriter(model, false));

  std::array<float, 6> values = inCardOrder(data.hydro.coefficients);
  // Done before the runs compare the values, so a 0 and a -1 do not part neighbours.
  for (float& value : values) value = value > 0 ? value : -1.0F;
  follow(coefficients_, member, data.hydro.isGiven() ? std::optional(values) : std::nullopt, isLast,
         putStrucadCoefficients);
}

void StrucadWaveLoadMembers::end(const DeckModel& model) {
  // add() closes the open runs at the last row of the list, so that row has to be added before.
  // What is left is one card for all tubes together.
  const int before = model.NMEMBWRITE, count = model.MEMBERLIST.size();
  if (count <= before) return;
  putCard(diameterCard(rangeColumns(before + 1, count, false), innerTubeDiameter * model.LENFAC));
}

}  // namespace quandel::deck
