#include "converters/neutral/neutral_read.h"

#include <string>

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "converters/neutral/constraints.h"
#include "converters/neutral/element_packets.h"
#include "converters/neutral/frame_packets.h"
#include "converters/neutral/intergraph/load_packets.h"
#include "converters/neutral/intergraph/properties.h"
#include "converters/neutral/intergraph/section_library.h"
#include "converters/neutral/load_cases.h"
#include "converters/neutral/material_packets.h"
#include "converters/neutral/named_components.h"
#include "converters/neutral/node_loads.h"
#include "converters/neutral/node_packets.h"
#include "converters/neutral/patran/distributed_loads.h"
#include "converters/neutral/patran/element_loads.h"
#include "converters/neutral/patran/geometry_tables.h"
#include "converters/neutral/patran/properties.h"
#include "converters/neutral/temperatures.h"
#include "converters/neutral/title_packets.h"
#include "database/results/space_recovery.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "kiftool/model_records.h"
#include "platform/record_files.h"
#include "workspace/selected_files.h"

namespace quandel {
namespace {

// --- counts -------------------------------------------------------------------------------------

// What the summary announces of nodes or elements against the packets that came.
struct Announced {
  std::string_view thing;
  int announced = 0, found = 0;
  bool isWhole() const { return found == announced; }
};
Announced announcedNodes(const ReadState& state) {
  return {"nodes", state.announced.nodes, state.COUNTS[nodePacket]};
}
Announced announcedElements(const ReadState& state) {
  return {"elements", state.announced.elements, state.COUNTS[elementPacket]};
}

void tellDifference(const Announced& count, int level) {
  const auto& [thing, announced, found] = count;
  if (found > announced) {
    say(level,
        {"Number of {} given in file header = $$$$$$$$",
         "is less than number of {} found   = $$$$$$$$"},
        thing, announced, thing, found);
  } else {
    say(level,
        {"Number of {} given in file header  = $$$$$$$$",
         "is greater than number of {} found = $$$$$$$$"},
        thing, announced, thing, found);
  }
}

// 0, or fatalInconsistency after a report.
int requireWhole(const Announced& count) {
  if (count.isWhole()) return 0;
  tellDifference(count, asError);
  return fatalInconsistency;
}
int requireRoom(const Announced& count) {
  if (count.found <= count.announced) return 0;
  tellDifference(count, asError);
  return fatalInconsistency;
}

// --- packets ------------------------------------------------------------------------------------

int readNode(ReadState& state) {
  const int status = PAGP01(state);
  return status == 0 ? requireRoom(announcedNodes(state)) : status;
}

int readElement(ReadState& state) {
  if (const int status = requireWhole(announcedNodes(state)); status != 0) return status;
  const int status = PAGP02(state);
  return status == 0 ? requireRoom(announcedElements(state)) : status;
}

int readMaterial(ReadState& state) {
  const int status = requireWhole(announcedElements(state));
  return status == 0 ? PAGP03(state) : status;
}

int readProperty(ReadState& state, SectionLibrary& library) {
  if (state.isIntergraph()) return PAGI04(state, library);
  const bool isNodeMass = state.nodeMassSwitch && state.HEADER.N1 == 2 && state.HEADER.N3 == 13;
  return isNodeMass ? PAGM04(state) : NEUB04(state);
}

// Geometry from which a mesh was made: the model is whole without it.
bool isMeshGeometry(int type) { return type >= 31 && type <= 47; }

int passOver(ReadState& state) {
  const int type = state.HEADER.IT;
  if (state.isFirstOfType()) {
    say(isMeshGeometry(type) ? asHarmless : asLost(0), "Packet $$ : is not translated", type);
  }
  if (!isMeshGeometry(type))
    state.leaveOut("packets of type " + std::to_string(type) + ", " +
                   std::string(nameOfPacketRead(type)));
  return 0;  // its cards are passed over with those that other readers leave
}

int readGeometry(ReadState& state, int (*reader)(ReadState&)) {
  if (state.needsGeometry) return reader(state);
  if (state.isFirstOfType())
    say(asHarmless, "Patch/Hyperpatch data found, but not required in this run");
  return 0;
}

int readPacket(ReadState& state, SectionLibrary& library) {
  switch (state.HEADER.IT) {
    case nodePacket:
      return readNode(state);
    case elementPacket:
      return readElement(state);
    case materialPacket:
      return readMaterial(state);
    case propertyPacket:
      return readProperty(state, library);
    case framePacket:
      return PAGP05(state);
    case distributedLoadPacket:
      return state.isIntergraph() ? PAGI93(state) : PAGP06(state);
    case nodeForcePacket:
    case nodeDisplacementPacket:
      return PAGP07(state);
    case nodeTemperaturePacket:
      return PAGP10(state);
    case elementTemperaturePacket:
      return PAGP11(state);
    case constraintPacket:
      return NEUB14(state);
    case namedComponentPacket:
      return PAGP21(state);
    case titlePacket:
      return PAGP25(state);
    case summaryPacket:
      return PAGP26(state);
    case patchPacket:
    case hyperpatchPacket:
      return readGeometry(state, NEUB34);
    case patchNodesPacket:
    case hyperpatchNodesPacket:
      return readGeometry(state, NEUB44);
    case elementGeometryPacket:
      return readGeometry(state, PAGP45);
    case inertiaLoadPacket:
      return state.isIntergraph() ? PAGI90(state) : passOver(state);
    case nodeMassPacket:
      return state.isIntergraph() ? PAGI92(state) : passOver(state);
    case intergraphLoadPacket:
      return state.isIntergraph() ? PAGI93(state) : passOver(state);
    default:
      return passOver(state);
  }
}

// --- the packet loop ----------------------------------------------------------------------------

// Packets of one type that follow each other, for the progress messages.
struct PacketGroup {
  int type = 0;  // 0: before the first packet
  int leftOutBefore = 0;
};

int elementsLeftOut(const ReadState& state) {
  return state.COUNTS[elementPacket] - static_cast<int>(state.elements.size()) - state.nodeMasses;
}

void tellCount(const ReadState& state, int type) {
  if (type == 0) return;
  say(asText, "Packet $$ : number of records read $$$$$$$$", type, state.COUNTS[type]);
}

void tellElements(std::string_view line, int count) {
  if (count == 0) return;
  say(asText, line, count);
}

void endGroup(const ReadState& state, PacketGroup& group) {
  tellCount(state, group.type);
  if (group.type != elementPacket) return;
  const int leftOut = elementsLeftOut(state);
  tellElements("of which $$$$$$$ elements were converted to node mass (BNMASS)", state.nodeMasses);
  tellElements("of which $$$$$$$ elements were ignored", leftOut - group.leftOutBefore);
  group.leftOutBefore = leftOut;
}

void beginGroup(const ReadState& state, PacketGroup& group) {
  constexpr int unordered = 48;
  const int type = state.HEADER.IT, before = group.type;
  if (type < before && before != titlePacket && before != summaryPacket && before != unordered) {
    say(asHarmless, "Packet numbers are not in increasing order : $$ follows $$", type, before);
  }
  group.type = type;
}

void tellFirst(int type) {
  say(asText, {" ", "Packet $$ : $$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$"}, type,
      nameOfPacketRead(type));
}

// What came is kept. What the file has announced and does not have counts as left out.
int endEarly(ReadState& state, PacketGroup& group, bool isWithinPacket) {
  if (state.nodes.empty()) {
    say(asError, "ERROR: THE FILE HOLDS NO DATA.");
    return endOfNeutralFile;
  }
  endGroup(state, group);
  say(asLost(0), "End of file detected before reaching packet 99");
  const bool isCut = isWithinPacket || state.cards.isCutOff();
  state.leaveOut(isCut ? "packets within which the file ends"
                       : "packets that end a file (99): something may be missing");
  const auto& announced = state.announced;
  const struct {
    std::string_view kind;
    int announced, packet;
  } kinds[] = {{"nodes that the file announces", announced.nodes, nodePacket},
               {"elements that the file announces", announced.elements, elementPacket},
               {"materials that the file announces", announced.materials, materialPacket},
               {"properties that the file announces", announced.properties, propertyPacket},
               {"frames that the file announces", announced.frames, framePacket}};
  for (const auto& [kind, wanted, packet] : kinds)
    if (const int missing = wanted - state.COUNTS[packet]; missing > 0)
      state.leaveOut(kind, missing);
  return 0;
}

// The header of the last packet counts a card that most files don't have. What stands behind it,
// such as loads that somebody has added there, is not read.
int endAtLastPacket(ReadState& state) {
  CardReader& cards = state.cards;
  if (!cards.next()) return 0;
  while (cards.nextIsBlank()) cards.next();
  if (!cards.next()) return 0;
  say(asLost(0), "There are data behind packet 99, from line $$$$$$$$ on", cards.line());
  state.leaveOut("ends of files that more data follow");
  return 0;
}

int readPackets(ReadState& state, SectionLibrary& library) {
  constexpr int packetsPerCheck = 256;  // whether the user wants to end the command
  PacketGroup group;
  for (int packets = 0;; ++packets) {
    if (packets % packetsPerCheck == 0 && TRMNAT()) return translationAbandoned;
    PacketHeader header;
    const int status = state.cards.readHeader(header);
    if (status == endOfNeutralFile) return endEarly(state, group, false);
    state.HEADER = header;
    if (status != 0) return state.cardFailure("NEUBRO", "");
    if (header.IT < 1 || header.IT > endPacket)
      return state.report(unknownPacketType, "NEUBRO", "");

    if (header.IT != group.type) {
      endGroup(state, group);
      beginGroup(state, group);
    }
    ++state.COUNTS[header.IT];
    if (state.isFirstOfType()) tellFirst(header.IT);
    if (header.IT == endPacket) return endAtLastPacket(state);
    int result = readPacket(state, library);
    if (result == 0) {
      state.cards.pass(header.KC - state.cards.taken());
      if (state.cards.status() != 0) result = state.cardFailure("NEUBRO", "");
    }
    if (result == endOfNeutralFile) {
      --state.COUNTS[header.IT];
      return endEarly(state, group, true);
    }
    if (result != 0) return result;
  }
}

// --- what needs the whole model -----------------------------------------------------------------

// Records of PATRAN models have one number more.
struct PatranGravity : BGRAV {
  static void inOrder(auto& self, auto& cells) {
    BGRAV::inOrder(self, cells);
    cells.unused();
  }
};

int storeGravity(ReadState& state) {
  bool isFirst = true;
  for (const auto& [slot, gravity] : LCSLOTS) {
    if (gravity.interpretation != gravityLoads) continue;
    const auto& [x, y, z] = gravity.components;
    const int status = state.store(PatranGravity{{gravity.loadCase, 0, gravity.components}});
    if (status != 0) return status;
    if (isFirst) {
      printUnder(state.PRINTUNIT,
                 "(/,3X,2X,'KAVEL',2X,'PATRAN',2X,' TYPE ',9X,'X',9X,'Y',9X,'Z',/)", {});
    }
    isFirst = false;
    printUnder(state.PRINTUNIT, "(3X,I8,I8,2X,A,2X,3F10.3,/)",
               {gravity.loadCase, slot, std::string("GRAVITY"), x, y, z});
  }
  return 0;
}

int complete(ReadState& state) {
  for (const Announced& count : {announcedNodes(state), announcedElements(state)})
    if (!count.isWhole()) tellDifference(count, asHarmless);
  if (const int status = state.doForLateElements(); status != 0) return status;
  state.missing.tell(state);
  state.supportsOfSets.tell(state);
  tellRepeatedLoads();
  int dependencies = 0;
  int status = PAGMTR(state);
  if (status == 0) status = NEUBLE(state);
  if (status == 0) status = PAGTEM(state);
  if (status == 0) status = PAGCTR(state);
  if (status == 0) status = PAGMPC(state, dependencies);
  if (status == 0) status = storeGravity(state);
  if (status != 0) return status;
  if (state.retainedSupports > 0) {
    say(asHarmless,
        {"$$$$$$$$ supports became retained degrees of freedom",
         "A model that stands alone needs the answer DIRECT"},
        state.retainedSupports);
  }
  if (state.supportsNotChosen > 0) {
    // Beside others they are what the chosen load sets do not want.
    say(state.supportsOfSets.areAny() ? asHarmless : asNews,
        "$$$$$$$$ supports stand in load sets that were not chosen", state.supportsNotChosen);
  }
  if (!state.isIntergraph() && state.loadSets) tellOtherLoadSets(*state.loadSets);
  state.sectionUnits.tell();
  printLoadCaseTable(state.PRINTUNIT);
  return savedSuperelement(1) ? 0 : translationAbandoned;
}

}  // namespace

int NEUBRO(ReadState& READ, SectionLibrary& LIBRARY) {
  for (const auto& [number, slot] : LCSLOTS)
    READ.needsGeometry = READ.needsGeometry || slot.coordinates == geometryCoordinates;
  int status = READ.store(IDENT{1, READ.SETYPE});
  if (status == 0) status = readPackets(READ, LIBRARY);
  if (status == 0) status = complete(READ);
  if (status != 0) {
    say(asError, "ERROR status detected = $$$$$$$$", status);
  }
  READ.reportLeftOut();
  return status;
}

// --- the dialogue -------------------------------------------------------------------------------

namespace {

// Each question answers false when the user ended the command.

bool askStorage(ReadState& state) {
  int analysis = 2;
  if (!askInteger(state.SETYPE, 1, "Superelement type number") ||
      !askAlternative(analysis, 2, "Direct or superelement analysis", {"DIRECT", "SUPERELEMENT"}) ||
      !askAlternative(state.DOFCHOICE, 3, "Number of degrees of freedom per node",
                      {"3-DOF", "6-DOF", "SPECIFIED"}))
    return false;
  state.isSuperelementAnalysis = analysis == 2;
  return true;
}

std::string loadCasePrompt(int fileType, int loadCase) {
  return "Select " + padded(fileTypeName(fileType), 10) + " loadcase giving KAVEL loadcase " +
         integerColumns(loadCase, 5);
}

bool askIncrement(int& increment) {
  for (;;) {
    if (!askInteger(increment, 1, "Increment")) return false;
    if (increment != 0) return true;
    refuseAnswers(asError, {"Increment must not be 0"});
  }
}

// Which load sets come next; `isLast`: none, the dialogue is over.
bool askLoadSets(ReadState& state, LoadSelection& selection, int loadCase, bool& isLast) {
  enum Answer { number = 0, group = 1, all = 2, end = 3, dumpAndEnd = 4 };
  if (onlyDefaultsFollow()) SKPCMD();  // this question has none
  NumberOrWord chosen;
  if (!askNumberOrWord(chosen, noDefault, loadCasePrompt(state.FILETYPE, loadCase),
                       {"GROUP", "ALL", "END", "DUMP-END"}))
    return false;
  const int answer = chosen.word;
  isLast = answer == end || answer == dumpAndEnd;
  if (answer == dumpAndEnd) state.PRINTUNIT = 6;
  if (answer == number) selection.first = selection.last = chosen.number;
  selection.areAll = answer == all;
  if (answer != group) return true;
  return askInteger(selection.first, noDefault, "First loadcase number") &&
         askInteger(selection.last, noDefault, "Last loadcase number") &&
         askIncrement(selection.increment);
}

bool askCoordinates(int& coordinates) {
  int answer = 0;
  if (!askAlternative(answer, noDefault, "Surface/line load coordinates",
                      {"HYPERPATCH", "GLOBAL", "TRANSFORMED"}))
    return false;
  coordinates = answer == 1 ? geometryCoordinates : globalCoordinates;
  return answer != 3 || askInteger(coordinates, noDefault, "Transformation number");
}

bool askSurface(int& surface) {
  return askAlternative(surface, 2, "Surface where load is acting (only thick shell elements)",
                        {"INSIDE", "MID-SURFACE", "OUTSIDE"});
}

bool askMeaning(LoadCaseSlot& meaning) {
  const int interpretation = meaning.interpretation;
  auto& [x, y, z] = meaning.components;
  switch (interpretation) {
    case normalLoads:
    case hydroLoads:
      meaning.components = {1, 1, 1};
      return askSurface(meaning.surface);
    case vectorLoads:
    case componentLoads: {
      const float usual = interpretation == vectorLoads ? 0 : 1;
      return askCoordinates(meaning.coordinates) &&
             askReal(x, usual, "Scale for local X1-component") &&
             askReal(y, usual, "Scale for local X2-component") &&
             askReal(z, usual, "Scale for local X3-component") && askSurface(meaning.surface);
    }
    case gravityLoads:
      meaning.coordinates = globalCoordinates;
      return askReal(x, 0, "Gravity X1-component") && askReal(y, 0, "Gravity X2-component") &&
             askReal(z, -9.81F, "Gravity X3-component");
    default:
      return true;
  }
}

// What INTERGRAPH files cannot have is refused: load cases keep their numbers there.
bool isPossible(const ReadState& state, const LoadSelection& selection, int loadCase) {
  if (!state.isIntergraph() || (selection.areAll ? 1 : selection.first) == loadCase) return true;
  say(asError,
      {"Loadcase numbers may not be renumbered, but must be", "the same in KAVEL and INTERGRAPH"});
  return false;
}
bool isPossible(const ReadState& state, int interpretation) {
  const bool isAvailable = interpretation == normalLoads || interpretation == hydroLoads ||
                           interpretation == temperatureLoads;
  if (!state.isIntergraph() || isAvailable) return true;
  say(asError,
      {"Option $$$$$$$$$$$$$$ not available", "when translating to INTERGRAPH",
       "Use option NORMAL, HYDRO or TEMPERATURE"},
      LOADINTERP[interpretation]);
  return false;
}

bool askLoadCases(ReadState& state) {
  const Words interpretations(LOADINTERP.begin(), LOADINTERP.end());
  SlotUse use;
  if (state.loadSets)
    say(asText, "Load sets in the file: {}",
        state.loadSets->empty() ? "none" : listOf(*state.loadSets));
  for (;;) {
    LoadSelection selection;
    bool isLast = false;
    if (!askLoadSets(state, selection, use.nextLoadCase, isLast)) return false;
    if (isLast) break;
    if (!isPossible(state, selection, use.nextLoadCase)) return false;
    int answer = 0;
    if (!askAlternative(answer, noDefault, "Load interpretation", interpretations)) return false;
    selection.meaning.interpretation = answer - 1;
    if (!isPossible(state, answer - 1) || !askMeaning(selection.meaning)) return false;
    if (!(selection.areAll ? selectAllLoadSets(selection.meaning, state.loadSets, use)
                           : selectLoadSets(selection, use)))
      return false;
  }
  state.HIGHESTLC = use.highestChosen;
  return true;
}

int readModel(ReadState& state, SectionLibrary& library) {
  // Another model may be in use: the new one must not be stored among its records.
  releaseWorkingFile(Unsaved::Keep, Hierarchy::Release);
  useWorkingFile("NEUBMN");
  const int status = NEUBRO(state, library);
  returnToSavedData("NEUBMN");  // of the new model, or after a failure of the one before
  recoverSpace();
  return status;
}

}  // namespace

int NEUBMN(int MODE, int UNIT, int LIBRARYUNIT, ConverterSettings& SETTINGS) {
  ReadState READ(MODE, UNIT);
  SectionLibrary LIBRARY =
      sectionLibrary(LIBRARYUNIT, "", unitIsOpen(LIBRARYUNIT) ? "READ" : "NONE", SETTINGS);
  READ.loadSets = loadSetsInFile(UNIT);
  clearLoadCases(READ.loadSets);
  MSGJNLSET(1, -1);
  int status = translationAbandoned;
  if (askStorage(READ) && askLoadCases(READ)) status = readModel(READ, LIBRARY);
  MSGJNLSET(1, 2);
  for (const int unit : {UNIT, LIBRARYUNIT}) {
    const int closed = unitIsOpen(unit) ? CLOSEF(unit) : 0;
    if (status == 0) status = closed;
  }
  return status;
}

}  // namespace quandel
