/*
 * Keeps the global table that turns the load sets of a neutral file into load cases and counts the
 * loads read for them. clearLoadCases empties it and sets its limit, from what loadSetsInFile
 * found if that is given; the two select functions then fill slots. checkLoadSet and countLoad
 * serve the reading after that, and the tell functions and printLoadCaseTable evaluate the counts,
 * so they come last. Looking up a slot creates it as omitted, so a set that nobody chose can still
 * collect counts.
 */
#include "converters/neutral/load_cases.h"

#include <algorithm>
#include <filesystem>
#include <string>

#include "converters/neutral/read_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "platform/record_files.h"

namespace quandel {

LoadCaseSlots LCSLOTS;

namespace {

LoadCaseSlot& slotAt(int number) { return LCSLOTS[number]; }

// Those that were chosen or have loads, with their first slot.
template <class Use>
void forEachLoadSet(Use use) {
  // Slots above highestLoadSet are reached through a set's chain, not here. The callbacks may look
  // up slots meanwhile: inserting into a std::map leaves its iterators valid.
  for (const auto& [number, slot] : LCSLOTS)
    if (number <= LCSLOTS.highestLoadSet) use(number, slot);
}

std::string_view readerOf(int packetType) {
  switch (packetType) {
    case nodeForcePacket:
    case nodeDisplacementPacket:
      return "PAGP07";
    case nodeTemperaturePacket:
      return "PAGP10";
    case elementTemperaturePacket:
      return "PAGP11";
    case inertiaLoadPacket:
      return "PAGI90";
    case intergraphLoadPacket:
      return "PAGI93";
    default:
      return "PAGP06";
  }
}

}  // namespace

int checkLoadSet(const ReadState& state, std::string_view datatype, int status) {
  const int loadSet = state.HEADER.IV;
  if (loadSet >= 1 && loadSet <= LCSLOTS.highestLoadSet) return 0;
  if (loadSet < 1) {
    say(asFault, "Loadcase number $$$$$$ is negative", loadSet);
  } else {
    say(asFault, "Loadcase number $$$$$$ is greater than limit of $$$$$$", loadSet,
        LCSLOTS.highestLoadSet);
  }
  return state.report(status, readerOf(state.HEADER.IT), datatype);
}

void countLoad(int slot, LoadCount count) {
  // The lookup makes a slot for a set that nobody chose. It stays omitted, but its counts bring it
  // into the table.
  if (slot >= 1) ++slotAt(slot).counts[count];
}

// --- what the user chooses ----------------------------------------------------------------------

void clearLoadCases(const std::optional<LoadSets>& there) {
  // This also puts highestLoadSet back to 1000 before the file can raise it: a highest set of 1200
  // gives 1200, one of 3 leaves 1000. SlotUse copies the limit when it is built, so build it after
  // this call.
  LCSLOTS = {};
  if (there && !there->empty())
    LCSLOTS.highestLoadSet = std::max(LCSLOTS.highestLoadSet, there->rbegin()->first);
}

namespace {

// Puts the selection's meaning into a further slot of a load set.
void selectOnceMore(int loadSet, const LoadCaseSlot& meaning, SlotUse& use) {
  int last = loadSet, uses = 1;
  for (; slotAt(last).next != 0; last = slotAt(last).next) ++uses;
  say(asText, "PATRAN loadcase number $$$$$$ already referred $$$$$ times", loadSet, uses);

  if (meaning.interpretation == omittedLoads) {
    if (uses > 1) {
      say(asText, {"Option OMITTED neglected for since this PATRAN loadcase",
                   "already referred more than one time"});
      return;
    }
    // With one use there is no further slot yet, so overwriting the first one loses no chain. The
    // set then counts as not chosen, and a later selection starts again in this slot.
    slotAt(loadSet) = meaning;
  } else {
    // Further slots start at highestLoadSet + 1. With the usual limit, choosing set 5 three times
    // links slots 5, 1001 and 1002.
    slotAt(last).next = ++use.lastExtraSlot;
    slotAt(use.lastExtraSlot) = meaning;
  }
  ++use.nextLoadCase;
}

}  // namespace

bool selectLoadSets(const LoadSelection& selection, SlotUse& use) {
  const long long first = selection.first, step = selection.increment;
  // How many sets the range reaches, upwards or downwards: 9 to 5 by -2 gives (5 - 9 - 2) / -2 =
  // 3. A range that runs against its step, such as 8 to 3 by 1, gives -4 and selects nothing,
  // which is no error. The 64-bit operands keep a range up to the largest int from overflowing.
  const long long count = step == 0 ? 0 : (selection.last - first + step) / step;
  use.highestChosen = std::max(use.highestChosen, selection.last);
  for (long long i = 0; i < count; ++i) {
    const auto loadSet = static_cast<int>(first + i * step);
    // This must precede the lookup, which would create the slot. Sets earlier in the range keep
    // their new slots when a later one fails.
    if (loadSet < 1 || loadSet > LCSLOTS.highestLoadSet) {
      say(asError, {"Loadcase number $$$$$$ out of range", "Must be between 1 and $$$$$$$$$"},
          loadSet, LCSLOTS.highestLoadSet);
      return false;
    }
    LoadCaseSlot meaning = selection.meaning;
    meaning.loadCase = use.nextLoadCase;
    meaning.next = 0;
    if (slotAt(loadSet).interpretation != omittedLoads) {
      selectOnceMore(loadSet, meaning, use);
      continue;
    }
    slotAt(loadSet) = meaning;
    ++use.nextLoadCase;
  }
  return true;
}

bool selectAllLoadSets(const LoadCaseSlot& meaning, const std::optional<LoadSets>& there,
                       SlotUse& use) {
  // A set's load case is this base plus its own number: after 5000000 load cases, set 1200 becomes
  // 5001200, whatever sets are absent between.
  const int before = use.nextLoadCase - 1;
  if (!selectLoadSets({1, LoadCaseSlots::usualLoadSets, 1, meaning}, use)) return false;
  if (!there) return true;
  for (auto set = there->upper_bound(LoadCaseSlots::usualLoadSets); set != there->end(); ++set) {
    const int number = set->first;
    use.nextLoadCase = before + number;
    if (!selectLoadSets({number, number, 1, meaning}, use)) return false;
  }
  return true;
}

std::optional<LoadSets> loadSetsInFile(int unit) {
  std::error_code ignored;
  // With an error code this does not throw. A file that cannot be examined counts as no pipe and
  // goes on to the reading.
  if (std::filesystem::is_fifo(unitFileName(unit), ignored)) return {};
  constexpr int ofLoads[] = {
      distributedLoadPacket,    nodeForcePacket,   nodeDisplacementPacket, nodeTemperaturePacket,
      elementTemperaturePacket, inertiaLoadPacket, intergraphLoadPacket};
  LoadSets sets;
  CardReader cards(unit);
  for (PacketHeader header; cards.passPacket(header) && header.IT != endPacket;)
    if (std::ranges::count(ofLoads, header.IT) > 0) ++sets[header.IV];
  (void)rewindUnit(unit);  // the first card that is read tells of a failure
  return sets;
}

std::string listOf(const LoadSets& sets) {
  std::string list;
  for (auto set = sets.begin(); set != sets.end();) {
    const int first = set->first;
    int last = first;
    // Extends the run while the numbers are consecutive: 1, 2, 3, 5, 6, 9 becomes "1 to 3, 5, 6,
    // 9", a run of two being written as two numbers.
    for (++set; set != sets.end() && set->first == last + 1; ++set) ++last;
    list += (list.empty() ? "" : ", ") + std::to_string(first);
    if (last > first) list += (last == first + 1 ? ", " : " to ") + std::to_string(last);
  }
  return list;
}

void tellOtherLoadSets(const LoadSets& there) {
  LoadSets missing, notChosen;
  int loads = 0, chosen = 0;
  forEachLoadSet([&](int set, const LoadCaseSlot& slot) {
    if (slot.interpretation == omittedLoads) return;
    ++chosen;
    // Gravity needs no loads in the file.
    if (!there.contains(set) && slot.interpretation != gravityLoads) missing[set] = 0;
  });
  for (const auto& [set, packets] : there) {
    const LoadCaseSlot& slot = slotAt(set);
    const int others = slot.counts[nodeDisplacements];  // supports are told by themselves
    if (slot.interpretation != omittedLoads || packets <= others) continue;
    // Five packets, two of them counted as displacements, leave three to tell. The counts must
    // therefore be complete by now.
    notChosen[set] = packets - others;
    loads += notChosen[set];
  }
  if (!missing.empty() && chosen < LoadCaseSlots::usualLoadSets)  // else all were
    say(asNews, "Load sets that were chosen and are not in the file: {}", listOf(missing));
  if (loads > 0)
    say(asHarmless, "$$$$$$$$ loads stand in load sets that were not chosen: {}", loads,
        listOf(notChosen));
}

// Pressures and temperatures of one load set need a load case each, and its node loads come with
// both.
void tellRepeatedLoads() {
  // Each slot of a chain has its own counts, so a load case is named if node loads were counted in
  // that slot. Fewer than two such load cases repeat nothing.
  forEachLoadSet([](int loadSet, const LoadCaseSlot&) {
    std::string loadCases;
    int uses = 0;
    for (int slot = loadSet; slot != 0; slot = slotAt(slot).next) {
      const LoadCaseSlot& use = slotAt(slot);
      if (use.interpretation == omittedLoads ||
          use.counts[nodeForces] + use.counts[nodeDisplacements] == 0)
        continue;
      loadCases += (uses++ == 0 ? "" : ", ") + std::to_string(use.loadCase);
    }
    if (uses < 2) return;
    say(asLoudWarning,
        {"WARNING: Node forces and displacements of load set {} stand in load cases {}.",
         "A sum of these load cases has them {} times."},
        loadSet, loadCases, uses);
  });
}

// --- the table at the end -----------------------------------------------------------------------

namespace {

std::string coordinatesText(int coordinates) {
  switch (coordinates) {
    case geometryCoordinates:
      return "HYPER";
    case globalCoordinates:
      return "GLOBA";
    default:
      return coordinates > 0 ? integerColumns(coordinates, 5) : std::string(5, ' ');
  }
}

std::string tableRow(int loadSet, const LoadCaseSlot& slot) {
  const auto number = [](int value) {
    // Four columns, or as many as the number needs: 5000000 takes seven and moves the rest of its
    // row to the right.
    return integerColumns(value, std::max<int>(4, std::to_string(value).size()));
  };
  std::string row = number(slot.loadCase) + " " + number(loadSet) + " ";
  for (const int count : slot.counts) row += integerColumns(count, 5);
  const std::string_view name = LOADINTERP[slot.interpretation];
  row += "  " + std::string(name.substr(0, 4)) + " " + coordinatesText(slot.coordinates);
  for (const float component : slot.components) row += fixedColumns(component, 6, 2);
  return row;
}

// A chosen slot is listed even without loads, an omitted one if something was counted for it, so
// that unchosen loads show up as OMIT.
bool isListed(const LoadCaseSlot& slot) {
  return slot.interpretation != omittedLoads ||
         std::ranges::any_of(slot.counts, [](int count) { return count > 0; });
}

}  // namespace

void printLoadCaseTable(int printUnit) {
  constexpr int standardOutput = 6;  // it gets the messages, too
  const auto print = [&](const std::string& line) {
    say(asText, line);
    if (printUnit > 0 && printUnit != standardOutput) (void)writeLine(printUnit, " " + line);
  };
  print(" ");
  print("KAVE PATR  ELEM ELEM ELEM NODE NODE ELEM  LOAD  TRAN  COMPONENTS");
  print("L-LC AN-LC BEAM LINE SURF FORC DISP TEMP  TYPE  NO.    1     2     3");
  print(" ");
  forEachLoadSet([&](int loadSet, const LoadCaseSlot&) {
    for (int slot = loadSet; slot != 0; slot = slotAt(slot).next)
      if (isListed(slotAt(slot))) print(tableRow(loadSet, slotAt(slot)));
  });
  print(" ");
}

}  // namespace quandel
