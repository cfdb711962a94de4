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
Announced announcedNodes(const ReadState& READ) {
  return {"nodes", READ.announced.nodes, READ.COUNTS[nodePacket]};
}
Announced announcedElements(const ReadState& READ) {
  return {"elements", READ.announced.elements, READ.COUNTS[elementPacket]};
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

int readNode(ReadState& READ) {
  const int status = PAGP01(READ);
  return status == 0 ? requireRoom(announcedNodes(READ)) : status;
}

int readElement(ReadState& READ) {
  if (const int status = requireWhole(announcedNodes(READ)); status != 0) return status;
  const int status = PAGP02(READ);
  return status == 0 ? requireRoom(announcedElements(READ)) : status;
}

int readMaterial(ReadState& READ) {
  const int status = requireWhole(announcedElements(READ));
  return status == 0 ? PAGP03(READ) : status;
}

int readProperty(ReadState& READ, SectionLibrary& LIBRARY) {
  if (READ.isIntergraph()) return PAGI04(READ, LIBRARY);
  const bool isNodeMass = READ.nodeMassSwitch && READ.HEADER.N1 == 2 && READ.HEADER.N3 == 13;
  return isNodeMass ? PAGM04(READ) : NEUB04(READ);
}

// Geometry from which a mesh was made: the model is whole without it.
bool isMeshGeometry(int type) { return type >= 31 && type <= 47; }

int passOver(ReadState& READ) {
  const int type = READ.HEADER.IT;
  if (READ.isFirstOfType()) {
    say(isMeshGeometry(type) ? asHarmless : asLost(0), "Packet $$ : is not translated", type);
  }
  if (!isMeshGeometry(type))
    READ.leaveOut("packets of type " + std::to_string(type) + ", " +
                  std::string(nameOfPacketRead(type)));
  return 0;  // its cards are passed over with those that other readers leave
}

int readGeometry(ReadState& READ, int (*reader)(ReadState&)) {
  if (READ.needsGeometry) return reader(READ);
  if (READ.isFirstOfType())
    say(asHarmless, "Patch/Hyperpatch data found, but not required in this run");
  return 0;
}

int readPacket(ReadState& READ, SectionLibrary& LIBRARY) {
  switch (READ.HEADER.IT) {
    case nodePacket:
      return readNode(READ);
    case elementPacket:
      return readElement(READ);
    case materialPacket:
      return readMaterial(READ);
    case propertyPacket:
      return readProperty(READ, LIBRARY);
    case framePacket:
      return PAGP05(READ);
    case distributedLoadPacket:
      return READ.isIntergraph() ? PAGI93(READ) : PAGP06(READ);
    case nodeForcePacket:
    case nodeDisplacementPacket:
      return PAGP07(READ);
    case nodeTemperaturePacket:
      return PAGP10(READ);
    case elementTemperaturePacket:
      return PAGP11(READ);
    case constraintPacket:
      return NEUB14(READ);
    case namedComponentPacket:
      return PAGP21(READ);
    case titlePacket:
      return PAGP25(READ);
    case summaryPacket:
      return PAGP26(READ);
    case patchPacket:
    case hyperpatchPacket:
      return readGeometry(READ, NEUB34);
    case patchNodesPacket:
    case hyperpatchNodesPacket:
      return readGeometry(READ, NEUB44);
    case elementGeometryPacket:
      return readGeometry(READ, PAGP45);
    case inertiaLoadPacket:
      return READ.isIntergraph() ? PAGI90(READ) : passOver(READ);
    case nodeMassPacket:
      return READ.isIntergraph() ? PAGI92(READ) : passOver(READ);
    case intergraphLoadPacket:
      return READ.isIntergraph() ? PAGI93(READ) : passOver(READ);
    default:
      return passOver(READ);
  }
}

// --- the packet loop ----------------------------------------------------------------------------

// Packets of one type that follow each other, for the progress messages.
struct PacketGroup {
  int type = 0;  // 0: before the first packet
  int leftOutBefore = 0;
};

int elementsLeftOut(const ReadState& READ) {
  return READ.COUNTS[elementPacket] - static_cast<int>(READ.elements.size()) - READ.nodeMasses;
}

void tellCount(const ReadState& READ, int type) {
  if (type == 0) return;
  say(asText, "Packet $$ : number of records read $$$$$$$$", type, READ.COUNTS[type]);
}

void tellElements(std::string_view line, int count) {
  if (count == 0) return;
  say(asText, line, count);
}

void endGroup(const ReadState& READ, PacketGroup& group) {
  tellCount(READ, group.type);
  if (group.type != elementPacket) return;
  const int leftOut = elementsLeftOut(READ);
  tellElements("of which $$$$$$$ elements were converted to node mass (BNMASS)", READ.nodeMasses);
  tellElements("of which $$$$$$$ elements were ignored", leftOut - group.leftOutBefore);
  group.leftOutBefore = leftOut;
}

void beginGroup(const ReadState& READ, PacketGroup& group) {
  constexpr int unordered = 48;
  const int type = READ.HEADER.IT, before = group.type;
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
int endEarly(ReadState& READ, PacketGroup& group, bool isWithinPacket) {
  if (READ.nodes.empty()) {
    say(asError, "ERROR: THE FILE HOLDS NO DATA.");
    return endOfNeutralFile;
  }
  endGroup(READ, group);
  say(asLost(0), "End of file detected before reaching packet 99");
  const bool isCut = isWithinPacket || READ.cards.isCutOff();
  READ.leaveOut(isCut ? "packets within which the file ends"
                      : "packets that end a file (99): something may be missing");
  const auto& announced = READ.announced;
  const struct {
    std::string_view kind;
    int announced, packet;
  } kinds[] = {{"nodes that the file announces", announced.nodes, nodePacket},
               {"elements that the file announces", announced.elements, elementPacket},
               {"materials that the file announces", announced.materials, materialPacket},
               {"properties that the file announces", announced.properties, propertyPacket},
               {"frames that the file announces", announced.frames, framePacket}};
  for (const auto& [kind, wanted, packet] : kinds)
    if (const int missing = wanted - READ.COUNTS[packet]; missing > 0) READ.leaveOut(kind, missing);
  return 0;
}

// The header of the last packet counts a card that most files don't have. What stands behind it,
// such as loads that somebody has added there, is not read.
int endAtLastPacket(ReadState& READ) {
  CardReader& cards = READ.cards;
  if (!cards.next()) return 0;
  while (cards.nextIsBlank()) cards.next();
  if (!cards.next()) return 0;
  say(asLost(0), "There are data behind packet 99, from line $$$$$$$$ on", cards.line());
  READ.leaveOut("ends of files that more data follow");
  return 0;
}

int readPackets(ReadState& READ, SectionLibrary& LIBRARY) {
  constexpr int packetsPerCheck = 256;  // whether the user wants to end the command
  PacketGroup group;
  for (int packets = 0;; ++packets) {
    if (packets % packetsPerCheck == 0 && TRMNAT()) return translationAbandoned;
    PacketHeader header;
    const int status = READ.cards.readHeader(header);
    if (status == endOfNeutralFile) return endEarly(READ, group, false);
    READ.HEADER = header;
    if (status != 0) return READ.cardFailure("NEUBRO", "");
    if (header.IT < 1 || header.IT > endPacket) return READ.report(unknownPacketType, "NEUBRO", "");

    if (header.IT != group.type) {
      endGroup(READ, group);
      beginGroup(READ, group);
    }
    ++READ.COUNTS[header.IT];
    if (READ.isFirstOfType()) tellFirst(header.IT);
    if (header.IT == endPacket) return endAtLastPacket(READ);
    int result = readPacket(READ, LIBRARY);
    if (result == 0) {
      READ.cards.pass(header.KC - READ.cards.taken());
      if (READ.cards.status() != 0) result = READ.cardFailure("NEUBRO", "");
    }
    if (result == endOfNeutralFile) {
      --READ.COUNTS[header.IT];
      return endEarly(READ, group, true);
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

int storeGravity(ReadState& READ) {
  bool isFirst = true;
  for (int slot = 1; slot <= highestSlot; ++slot) {
    const LoadCaseSlot& gravity = LCSLOTS[slot];
    if (gravity.interpretation != gravityLoads) continue;
    const auto& [x, y, z] = gravity.components;
    const int status = READ.store(PatranGravity{{gravity.loadCase, 0, gravity.components}});
    if (status != 0) return status;
    if (isFirst) {
      printUnder(READ.PRINTUNIT, "(/,3X,2X,'KAVEL',2X,'PATRAN',2X,' TYPE ',9X,'X',9X,'Y',9X,'Z',/)",
                 {});
    }
    isFirst = false;
    printUnder(READ.PRINTUNIT, "(3X,I8,I8,2X,A,2X,3F10.3,/)",
               {gravity.loadCase, slot, std::string("GRAVITY"), x, y, z});
  }
  return 0;
}

int complete(ReadState& READ) {
  for (const Announced& count : {announcedNodes(READ), announcedElements(READ)})
    if (!count.isWhole()) tellDifference(count, asHarmless);
  if (const int status = READ.doForLateElements(); status != 0) return status;
  READ.missing.tell(READ);
  READ.supportsOfSets.tell(READ);
  tellRepeatedLoads();
  int dependencies = 0;
  int status = PAGMTR(READ);
  if (status == 0) status = NEUBLE(READ);
  if (status == 0) status = PAGTEM(READ);
  if (status == 0) status = PAGCTR(READ);
  if (status == 0) status = PAGMPC(READ, dependencies);
  if (status == 0) status = storeGravity(READ);
  if (status != 0) return status;
  if (READ.retainedSupports > 0) {
    say(asHarmless,
        {"$$$$$$$$ supports became retained degrees of freedom",
         "A model that stands alone needs the answer DIRECT"},
        READ.retainedSupports);
  }
  if (READ.supportsNotChosen > 0) {
    // Beside others they are what the chosen load sets do not want.
    say(READ.supportsOfSets.areAny() ? asHarmless : asNews,
        "$$$$$$$$ supports stand in load sets that were not chosen", READ.supportsNotChosen);
  }
  if (!READ.isIntergraph() && READ.loadSets) tellOtherLoadSets(*READ.loadSets);
  READ.sectionUnits.tell();
  printLoadCaseTable(READ.PRINTUNIT);
  return savedSuperelement(1) ? 0 : translationAbandoned;
}

}  // namespace

int NEUBRO(ReadState& READ, SectionLibrary& LIBRARY) {
  for (const LoadCaseSlot& slot : LCSLOTS)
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

bool askStorage(ReadState& READ) {
  int analysis = 2;
  if (!askInteger(READ.SETYPE, 1, "Superelement type number") ||
      !askAlternative(analysis, 2, "Direct or superelement analysis", {"DIRECT", "SUPERELEMENT"}) ||
      !askAlternative(READ.DOFCHOICE, 3, "Number of degrees of freedom per node",
                      {"3-DOF", "6-DOF", "SPECIFIED"}))
    return false;
  READ.isSuperelementAnalysis = analysis == 2;
  return true;
}

std::string loadCasePrompt(int FILETYPE, int loadCase) {
  return "Select " + padded(fileTypeName(FILETYPE), 10) + " loadcase giving KAVEL loadcase " +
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
bool askLoadSets(ReadState& READ, LoadSelection& selection, int loadCase, bool& isLast) {
  enum Answer { number = 0, group = 1, all = 2, end = 3, dumpAndEnd = 4 };
  if (onlyDefaultsFollow()) SKPCMD();  // this question has none
  NumberOrWord chosen;
  if (!askNumberOrWord(chosen, noDefault, loadCasePrompt(READ.FILETYPE, loadCase),
                       {"GROUP", "ALL", "END", "DUMP-END"}))
    return false;
  const int answer = chosen.word;
  isLast = answer == end || answer == dumpAndEnd;
  if (answer == dumpAndEnd) READ.PRINTUNIT = 6;
  if (answer == number) selection.first = selection.last = chosen.number;
  if (answer == all) selection = {1, highestLoadSet, 1, {}};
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
bool isPossible(const ReadState& READ, const LoadSelection& selection, int loadCase) {
  if (!READ.isIntergraph() || selection.first == loadCase) return true;
  say(asError,
      {"Loadcase numbers may not be renumbered, but must be", "the same in KAVEL and INTERGRAPH"});
  return false;
}
bool isPossible(const ReadState& READ, int interpretation) {
  const bool isAvailable = interpretation == normalLoads || interpretation == hydroLoads ||
                           interpretation == temperatureLoads;
  if (!READ.isIntergraph() || isAvailable) return true;
  say(asError,
      {"Option $$$$$$$$$$$$$$ not available", "when translating to INTERGRAPH",
       "Use option NORMAL, HYDRO or TEMPERATURE"},
      LOADINTERP[interpretation]);
  return false;
}

bool askLoadCases(ReadState& READ) {
  const Words interpretations(LOADINTERP.begin(), LOADINTERP.end());
  SlotUse use;
  if (READ.loadSets)
    say(asText, "Load sets in the file: {}",
        READ.loadSets->empty() ? "none" : listOf(*READ.loadSets));
  for (;;) {
    LoadSelection selection;
    bool isLast = false;
    if (!askLoadSets(READ, selection, use.nextLoadCase, isLast)) return false;
    if (isLast) break;
    if (!isPossible(READ, selection, use.nextLoadCase)) return false;
    int answer = 0;
    if (!askAlternative(answer, noDefault, "Load interpretation", interpretations)) return false;
    selection.meaning.interpretation = answer - 1;
    if (!isPossible(READ, answer - 1) || !askMeaning(selection.meaning) ||
        !selectLoadSets(selection, use))
      return false;
  }
  READ.HIGHESTLC = use.highestChosen;
  return true;
}

int readModel(ReadState& READ, SectionLibrary& LIBRARY) {
  // Another model may be in use: the new one must not be stored among its records.
  releaseWorkingFile(Unsaved::Keep, Hierarchy::Release);
  useWorkingFile("NEUBMN");
  const int status = NEUBRO(READ, LIBRARY);
  returnToSavedData("NEUBMN");  // of the new model, or after a failure of the one before
  if (status == 0) recoverSpace();
  return status;
}

}  // namespace

int NEUBMN(int MODE, int UNIT, int LIBRARYUNIT, ConverterSettings& SETTINGS) {
  ReadState READ(MODE, UNIT);
  SectionLibrary LIBRARY =
      sectionLibrary(LIBRARYUNIT, "", unitIsOpen(LIBRARYUNIT) ? "READ" : "NONE", SETTINGS);
  clearLoadCases();
  READ.loadSets = loadSetsInFile(UNIT);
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
