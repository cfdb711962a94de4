/*
 * Carries temperature loads between the model and a neutral file. Writing covers uniform element
 * temperatures and counts the varying ones as left out. On reading, an element temperature is
 * stored at once for each load case that wants it, while node temperatures are only collected in
 * the ReadState. PAGTEM turns those into element loads with a value for each node, so it has to
 * run after all elements and both kinds of temperature packets have been read. The slots of
 * LCSLOTS decide throughout which load cases take a temperature.
 */
#include "converters/neutral/temperatures.h"

#include <algorithm>
#include <vector>

#include "converters/neutral/element_shapes.h"
#include "converters/neutral/load_cases.h"
#include "converters/neutral/read_state.h"
#include "converters/neutral/write_state.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

constexpr int temperatureType = 1;

int writeTemperature(WriteState& state, const BEISTE& load) {
  ModelElement element;
  if (const int status = state.findModelElement(load.element, element); status != 0) return status;
  // A load that cannot be told is counted and answers 0, so that the loads after it are still
  // written.
  if (load.type != temperatureType || load.form != BEISTE::uniform) {
    say(asLost(0), "Element $$$$$$$ has varying temperature load. Not translated.", element.number);
    state.leaveOut("varying temperatures of elements");
    return 0;
  }
  state.leaveOutImaginary(load.isComplex, BEISTE::datatype, load.loadCase);
  state.begin({elementTemperaturePacket, element.number, load.loadCase, 1, 1});
  state.cards.reals(load.temperatures);
  return 0;
}

// The first one on the card. Others may stand for places within an element.
float takeTemperature(ReadState& state) {
  std::array<float, 5> values{};
  // At least one value is read and at most five, whatever N1 says. Places that were not read stay
  // 0, which the test below passes over: 20, 20, 0 loses nothing, while 20, 25 is counted as left
  // out.
  state.cards.reals(std::span(values).first(std::clamp(state.HEADER.N1, 1, 5)));
  const auto isOther = [&](float value) { return value != 0 && value != values.front(); };
  if (state.cards.status() == 0 && std::ranges::any_of(values, isOther))
    state.leaveOut("further temperatures of elements");
  return values.front();
}

void listTemperature(ReadState& state, std::string_view heading, std::string_view format, int slot,
                     std::string_view what, float temperature) {
  if (state.PRINTUNIT < 1) return;
  // beginsListing is true once for each packet type and marks it by being asked, so it comes after
  // the test for a print unit.
  if (state.beginsListing()) printUnder(state.PRINTUNIT, heading, {});
  printUnder(state.PRINTUNIT, format,
             {state.HEADER.ID, LCSLOTS[slot].loadCase, slot, std::string(what), temperature});
}

}  // namespace

int PAPP11(WriteState& WRITE) {
  return errorReturnFrom("PAPP11", WRITE.forEachWritable<BEISTE>([&](const BEISTE& load) {
    return writeTemperature(WRITE, load);
  }));
}

// --- reading ------------------------------------------------------------------------------------

int PAGP10(ReadState& READ) {
  const float temperature = takeTemperature(READ);
  if (READ.cards.status() != 0) return READ.cardFailure("PAGP10", "UNEUB10");
  if (const int status = checkLoadSet(READ, "UNEUB10"); status != 0) return status;
  bool isWanted = false, isTaken = false;
  // The load set number is itself the first slot, and `next` leads to further slots of the same
  // set until 0. One packet can thus serve several load cases. checkLoadSet has to come first,
  // since the number is used as an index here.
  for (int slot = READ.HEADER.IV; slot != 0; slot = LCSLOTS[slot].next) {
    isWanted = isWanted || LCSLOTS[slot].interpretation != omittedLoads;
    if (LCSLOTS[slot].interpretation != temperatureLoads) {
      // Slots that do take the temperature are not counted here but in storeElement, once for each
      // element load made from it.
      countLoad(slot, elementTemperatures);
      continue;
    }
    isTaken = true;
    int node = 0;
    // The node is looked up only for a slot that takes temperatures, so an unknown node in a load
    // set without such a slot does not end the reading.
    if (const int status = READ.findNode(READ.HEADER.ID, "UNEUB10", node); status != 0)
      return status;
    // emplace keeps the first value of a node in a load case. If 20 is followed by 20 nothing is
    // lost; if it is followed by 25, the 25 is counted as left out.
    const auto [place, isNew] =
        READ.nodeTemperatures[LCSLOTS[slot].loadCase].emplace(node, temperature);
    if (!isNew && place->second != temperature) READ.leaveOut("second temperatures of nodes");
    listTemperature(READ, "(/,3X,'NODE-NO',2X,'KAVEL-LC',2X,'PATRAN-LC',2X,' TYPE ',/)",
                    "(1X,I8,2X,2I8,2X,A,' = ',1P,E12.3)", slot, "TEMP", temperature);
  }
  // A set whose slots are all omitted was not asked for, so nothing is told about it.
  if (isWanted && !isTaken) READ.leaveOut("temperatures of nodes in other load cases");
  return 0;
}

int PAGP11(ReadState& READ) {
  const float temperature = takeTemperature(READ);
  if (READ.cards.status() != 0) return READ.cardFailure("PAGP11", BEISTE::datatype);
  const int outOfRange =
      READ.HEADER.IV > LCSLOTS.highestLoadSet ? neutralReadError : fatalInconsistency;
  if (const int status = checkLoadSet(READ, BEISTE::datatype, outOfRange); status != 0)
    return status;
  bool isWanted = false, isTaken = false;
  for (int slot = READ.HEADER.IV; slot != 0; slot = LCSLOTS[slot].next) {
    countLoad(slot, elementTemperatures);
    const int interpretation = LCSLOTS[slot].interpretation;
    if (interpretation == omittedLoads) continue;
    isWanted = true;
    if (interpretation != temperatureLoads) {
      say(asError,
          {"Element temperature loads neglected for loadcase $$$$$$",
           "It must be defined as a temperature loadcase to be processed"},
          slot);
      continue;
    }
    isTaken = true;
    int element = 0, nodes = 0;
    const int found = READ.findElement(READ.HEADER.ID, BEISTE::datatype, element);
    // For an element that was left out this is 0 and ends the packet for all slots: findElement
    // has told it already, and the other slots would meet the same element.
    if (found != 0 || element == 0) return found;
    // A type whose node count is not known still gets its load, with 0 nodes.
    if (ELTNND(READ.elements[element - 1].type, nodes) != 0) nodes = 0;
    const int status = READ.store(BEISTE{LCSLOTS[slot].loadCase,
                                         temperatureType,
                                         0,
                                         BEISTE::uniform,
                                         element,
                                         nodes,
                                         {temperature}});
    if (status != 0) return status;
    // storeElement looks here to keep node temperatures from being added to this load.
    READ.elementTemperatures.emplace(LCSLOTS[slot].loadCase, element);
    listTemperature(READ, "(/,3X,'ELEM-NO',2X,'KAVEL-LC',2X,'PATRAN-LC',2X,' TYPE ',/)",
                    "(1X,I8,2X,2I8,2X,A,2X,'=',1P,E12.3)", slot, "TEMPERATURE", temperature);
  }
  if (isWanted && !isTaken) READ.leaveOut("temperatures of elements in other load cases");
  return 0;
}

// --- at the end of the file ---------------------------------------------------------------------

namespace {

using TemperatureOfNode = std::unordered_map<int, float>;
struct TemperatureCase {
  int slot = 0;
  // Points into nodeTemperatures of the ReadState, which must not change while the cases are in
  // use.
  const TemperatureOfNode* ofNode = nullptr;
};

std::vector<TemperatureCase> findCases(const ReadState& state) {
  std::vector<TemperatureCase> cases;
  for (const auto& [number, slot] : LCSLOTS) {
    if (slot.interpretation != temperatureLoads) continue;
    const auto place = state.nodeTemperatures.find(slot.loadCase);
    if (place != state.nodeTemperatures.end()) cases.push_back({number, &place->second});
  }
  return cases;
}

// Springs, dampers and masses have none.
bool hasTemperature(int type) {
  int shape = 0, configuration = 0, nodes = 0;
  NodeOrder order{};
  return ELBPAT(type, shape, configuration, nodes, order) == 0 && shape != noShape &&
         !(shape == barShape && configuration >= 10);
}

void listNodeTemperatures(const ReadState& state, const GELMNT1& element, int slot,
                          const std::vector<float>& temperatures) {
  if (state.PRINTUNIT < 1) return;
  for (std::size_t i = 0; i < element.nodes.size(); ++i) {
    ModelNode node;
    // A node number of 0 has no place in the list; the line is then printed with the values of an
    // empty ModelNode.
    if (element.nodes[i] > 0) node = state.nodes[element.nodes[i] - 1];
    if (i == 0) {
      printUnder(state.PRINTUNIT, "(/,1X,I8,2X,2I8,2X,I8,2X,1(1P,E12.3))",
                 {element.number, LCSLOTS[slot].loadCase, slot, node.number, temperatures.front()});
    } else {
      printUnder(state.PRINTUNIT, "(1X,8X,2X,16X,2X,I8,2X,1(1P,E12.3))",
                 {node.number, temperatures[i]});
    }
  }
}

// `count` grows by the records that were made.
int storeElement(ReadState& state, int internal, const std::vector<TemperatureCase>& cases,
                 int& count) {
  GELMNT1 element;
  if (const int status = state.fetch({internal}, element); status != 0) return status;
  std::vector<float> temperatures(element.nodes.size());
  for (const auto& [slot, ofNode] : cases) {
    bool isAny = false;
    for (std::size_t i = 0; i < temperatures.size(); ++i) {
      const auto place = ofNode->find(element.nodes[i]);
      // Nodes without a temperature count as 0: if only the first of two nodes has 80, the record
      // holds 80 and 0. Every place is set anew, so nothing remains from the case before.
      temperatures[i] = place == ofNode->end() ? 0.0F : place->second;
      // Asks whether a value was given, not whether it differs from 0: a given temperature of 0
      // also makes a record.
      isAny = isAny || place != ofNode->end();
    }
    if (!isAny) continue;
    // Loads of one kind add up: the element's own temperature is the one that holds.
    if (state.elementTemperatures.contains({LCSLOTS[slot].loadCase, internal})) {
      state.leaveOut("temperatures at nodes of elements that have their own");
      continue;
    }
    countLoad(slot, elementTemperatures);
    ++count;
    const int status =
        state.store(BEISTE{LCSLOTS[slot].loadCase, temperatureType, 0, BEISTE::atNodes, internal,
                           static_cast<int>(temperatures.size()), temperatures});
    if (status != 0) return status;
    listNodeTemperatures(state, element, slot, temperatures);
  }
  return 0;
}

}  // namespace

int PAGTEM(ReadState& READ) {
  int loads = 0, created = 0;
  // Counts pairs of node and load case, so a node with a temperature in two load cases counts
  // twice.
  for (const auto& [loadCase, ofNode] : READ.nodeTemperatures) loads += ofNode.size();
  say(asText, {" ", "Processing $$$$$$$$ node temperature loads"}, loads);
  printUnder(READ.PRINTUNIT,
             "(/,3X,'ELEM-NO',2X,'KAVEL-LC',2X,'PATRAN-LC',2X,' NODE       TEMPERATURE')", {});
  if (loads == 0)
    printUnder(READ.PRINTUNIT, "(/,3X,'NO NODE TEMPERATURES HAVE BEEN DEFINED',/)", {});

  const std::vector<TemperatureCase> cases = findCases(READ);
  // Internal numbers start at 1. Without a case there is nothing to store, and the elements are
  // not gone through at all.
  for (int i = 1; !cases.empty() && i <= std::ssize(READ.elements); ++i) {
    if (!hasTemperature(READ.elements[i - 1].type)) continue;
    if (const int status = storeElement(READ, i, cases, created); status != 0) return status;
  }
  printUnder(READ.PRINTUNIT, "(/,3X,'NUMBER OF ELEMENT TEMPERATURES CREATED =',I8,/)", {created});
  say(asText, "Number of element temperature loads created $$$$$$$", created);
  return 0;
}

}  // namespace quandel
