/*
 * Writes one superelement of the working file as a neutral file. QDWRPI runs the command:
 * chooseAndWrite selects the superelement and asks for the first free numbers, then PAPFEM lets
 * writePackets go through the table packetSteps in order. The packet writers share one WriteState,
 * which carries the cards, the packet counts, the chosen numbers and the tally of what was left
 * out. Back in QDWRPI, the counts and the status decide whether the files are kept under their
 * names or discarded.
 */
#include "converters/neutral/neutral_write.h"

#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "converters/model_losses.h"
#include "converters/neutral/element_packets.h"
#include "converters/neutral/frame_packets.h"
#include "converters/neutral/intergraph/load_packets.h"
#include "converters/neutral/intergraph/offset_nodes.h"
#include "converters/neutral/intergraph/properties.h"
#include "converters/neutral/intergraph/section_library.h"
#include "converters/neutral/material_packets.h"
#include "converters/neutral/new_numbers.h"
#include "converters/neutral/node_loads.h"
#include "converters/neutral/node_packets.h"
#include "converters/neutral/patran/distributed_loads.h"
#include "converters/neutral/patran/properties.h"
#include "converters/neutral/temperatures.h"
#include "converters/neutral/title_packets.h"
#include "converters/neutral/write_state.h"
#include "converters/translator_report.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/file_opening.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/model_records.h"
#include "platform/record_files.h"
#include "workspace/selected_files.h"
#include "workspace/superelement_question.h"
#include "workspace/working_file.h"
#include "workspace/write_dialogue.h"

namespace quandel {

// writePackets calls this with BEGIN before a packet and with END after it; the count is looked up
// for END alone. PACKET is used as an index there and must lie within 0 to 99.
void PAPMSG(std::string_view OPTION, const PacketCounts& COUNTS, int PACKET) {
  if (OPTION == "BEGIN") {
    say(asText, "Packet $$$ : $$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$", PACKET,
        nameOfPacketWritten(PACKET));
  } else if (OPTION == "END") {
    say(asText, {"Packet $$$ : number of records written $$$$$$$$", " "}, PACKET, COUNTS[PACKET]);
  } else {
    say(asFault, "Unknown OPTION word : $$$$$$$$$$$$, is used", OPTION);
    MSGSYSERR("PAPMSG");
  }
}

void NEUBROID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE) {
  NAME = "NEUBRO";
  TITLE = "Create KAVEL Interface File from PATRAN Neutral File";
  VERSION = "6.1-02";
  ITEM4.clear();
  ITEM5.clear();
  DATE = "20-NOV-2017";
}

// --- the packets --------------------------------------------------------------------------------

namespace {

// NODEINIT is the first number for additional nodes, as askNodeNumber got it. With 0 no such nodes
// are wanted and PAPA01 is not called.
int writeNodePackets(WriteState& state, SectionLibrary&) {
  const int status = PAPP01(state);
  return status == 0 && state.NODEINIT > 0 ? PAPA01(state) : status;
}
// The sets are reported as left out once the elements are written; the status of that report then
// becomes the status of the packet.
int writeElementPackets(WriteState& state, SectionLibrary&) {
  int status = PAPP02(state);
  if (status == 0 && !state.isIntergraph()) status = PAPM02(state);
  return status == 0 ? state.leaveOutGroup("GSETMEMB", "sets of nodes and elements") : status;
}
// The section library is needed in the first branch only; the other writers take it because the
// step table has one signature for them all.
int writeProperties(WriteState& state, SectionLibrary& library) {
  if (state.isIntergraph()) return PAPI04(state, library);
  const int status = PAPP04(state);
  return status == 0 ? PAPM04(state) : status;
}

// Records that no packet of the file is for, and those on nodes and elements that it lacks.
void leaveOutRecords(WriteState& state) {
  constexpr std::string_view ofNodes[] = {"BNBCD", "BNDOF", "BNMASS", "BLDEP"};
  // BGRAV and what follows it is for INTERGRAPH alone.
  constexpr std::array<std::string_view, 7> converted{"TDLOAD", "BNLOAD", "BNDISPL", "BELOAD1",
                                                      "BEISTE", "BGRAV",  "BEUSLO"};
  constexpr std::size_t ofBoth = 5;
  // The order of the array matters: the first five are converted for both dialects, the last two
  // for one. With the other dialect BGRAV and BEUSLO are thereby not known and get reported below
  // as records without a place.
  const std::span known = std::span(converted).first(state.isIntergraph() ? 7 : ofBoth);
  // These records have a packet, but the node or element they belong to is not in the file, so
  // they are counted apart from the types that have no packet.
  const int missing = state.parts.tellLostRecords(ofNodes) + state.parts.tellLostRecords(known);
  if (missing > 0) state.leaveOut("records of missing nodes and elements", missing);
  for (const LostRecords& lost : recordsWithoutPlace(known)) {
    constexpr std::string_view separator = " - ";  // "Load - gravity"
    const std::string_view description = lost.datatype->description;
    const std::size_t end = description.find(separator);
    // "Load - gravity" has the separator at 4, and 4 + 3 = 7 leaves "gravity". A description
    // without a separator is used whole.
    state.leaveOutRecords(lost.datatype->name, lost.records,
                          description.substr(end == description.npos ? 0 : end + separator.size()));
  }
}
// The losses are tallied in the last step, so a run that stopped earlier does not report them.
// PAPP99 gives no status here; a failed write shows up in checkFile right afterwards.
int writeEnd(WriteState& state, SectionLibrary&) {
  leaveOutRecords(state);
  PAPP99(state);
  return 0;
}
// Adapts a writer that needs no library to the signature of the step table.
template <int (*writer)(WriteState&)>
int write(WriteState& state, SectionLibrary&) {
  return writer(state);
}
// PAPP07 writes both forces and displacements; the packet number, fixed at compile time, tells it
// which.
template <int packet>
int writeNodeLoads(WriteState& state, SectionLibrary&) {
  return PAPP07(state, packet);
}

enum class Dialect { Both, Patran, Intergraph };
struct PacketStep {
  int packet;
  int (*write)(WriteState&, SectionLibrary&);
  Dialect dialect = Dialect::Both;
  bool mayFail = false;  // what follows is written all the same
};
// The order of the rows is the order in the file, which is not that of the numbers: 25 and 26 come
// before 1. The title must stay first, since QDWRPI takes its count as the sign that anything was
// written.
constexpr PacketStep packetSteps[] = {
    {titlePacket, write<PAPP25>},
    {summaryPacket, write<PAPP26>},
    {nodePacket, writeNodePackets},
    {elementPacket, writeElementPackets},
    {materialPacket, write<PAPP03>},
    {propertyPacket, writeProperties},
    {framePacket, write<PAPP05>},
    {distributedLoadPacket, write<PAPP06>, Dialect::Patran},
    {nodeForcePacket, writeNodeLoads<nodeForcePacket>},
    {nodeDisplacementPacket, writeNodeLoads<nodeDisplacementPacket>},
    {elementTemperaturePacket, write<PAPP11>},
    {inertiaLoadPacket, write<PAPI90>, Dialect::Intergraph, true},
    {nodeMassPacket, write<PAPI92>, Dialect::Intergraph, true},
    {intergraphLoadPacket, write<PAPI93>, Dialect::Intergraph, true},
    {endPacket, writeEnd},
};

// For a step of one dialect, two truth values are compared: a Dialect::Patran step gives false,
// which matches a state whose isIntergraph() is false.
bool belongsTo(const PacketStep& step, const WriteState& state) {
  return step.dialect == Dialect::Both ||
         (step.dialect == Dialect::Intergraph) == state.isIntergraph();
}

// What the file did not take.
int checkFile(const WriteState& state) {
  if (const int io = state.cards.status(); io != 0) {
    std::string reason;
    IOSTXT(io, reason);
    say(asError, {"ERROR: THE FILE COULD NOT BE WRITTEN COMPLETELY.", "{}"}, reason);
    return neutralReadError;
  }
  if (state.cards.unfit() == 0) return 0;
  say(asError, "$$$$$$$$ numbers do not fit their columns in the neutral file.",
      state.cards.unfit());
  return fatalInconsistency;
}

// Ends at the first failure, except in steps with mayFail: their status is remembered while the
// packets after them are still written. If 90 and 93 both fail, the status of 90 is returned. A
// fault of the file itself or an interrupt by the user takes precedence over a remembered status.
int writePackets(WriteState& state, SectionLibrary& library) {
  if (const int status = PAUPID(state); status != 0) return status;
  int firstFailure = 0;
  for (const PacketStep& step : packetSteps) {
    if (!belongsTo(step, state)) continue;
    PAPMSG("BEGIN", state.COUNTS, step.packet);
    int status = step.write(state, library);
    if (status != 0 && !step.mayFail) return status;
    if (firstFailure == 0) firstFailure = status;
    if (status = checkFile(state); status != 0) return status;
    PAPMSG("END", state.COUNTS, step.packet);
    if (TRMNAT()) return translationAbandoned;
  }
  return firstFailure;
}

}  // namespace

// The two MSGJNLSET calls enclose the translation, so a return between them would leave the first
// setting in force. What was left out is reported after a failure too.
int PAPFEM(WriteState& WRITE, SectionLibrary& LIBRARY) {
  MSGJNLSET(1, -1);
  // QDWRPI judges by these counts whether this run wrote anything, so none may remain from before.
  WRITE.COUNTS = {};
  const std::string_view fileType = fileTypeName(WRITE.FILETYPE);
  say(asText, {"Translation to $$$$$$$$$$ started", " "}, fileType);
  const int status = writePackets(WRITE, LIBRARY);
  WRITE.reportLeftOut();
  if (status == 0) {
    say(asText, "Translation to $$$$$$$$$$ completed", fileType);
  } else {
    say(asError, {"Translation to $$$$$$$$$$ is not completed", "Error return from $$$$$$ "},
        fileType, "PAPFEM");
  }
  MSGJNLSET(1, 2);
  return status;
}

// --- the command --------------------------------------------------------------------------------

namespace {

// A status with the routine it came from, for the closing message of QDWRPI. The default, 0
// without a routine, also stands for a command that the user ended.
struct Outcome {
  int status = 0;
  std::string_view routine;
};

// Appends the number of each stored item to numbers.taken without clearing it, so it is to be
// called once for a list.
template <class Type>
int findNumbers(WriteState& state, NewNumbers& numbers) {
  return state.forEach<Type>([&](const Type& item) {
    numbers.taken.push_back(item.number);
    return 0;
  });
}

// False after a message: the question is asked again.
bool canBegin(const NewNumbers& numbers, long long first, std::string_view things) {
  if (numbers.areFree(first)) return true;
  say(asError, "The numbers {} to {} are not free for new {}", first, first + numbers.count - 1,
      things);
  NEWTRY(1);
  return false;
}

// Each answers 0 or a reported status; without an answer the user ended the command.

int askElementNumber(WriteState& state, bool& isAnswered) {
  // The user gives the number before the first new element, so ELEMINIT 10000 makes the point
  // masses begin at 10001. The offer is the first free start from 10001 on, less 1. Existing
  // elements are looked up only if there are masses to number.
  NewNumbers masses;
  int status = state.count(BNMASS::datatype, masses.count);
  if (status == 0 && masses.count > 0) status = findNumbers<GELMNT1>(state, masses);
  if (status != 0) return status;
  constexpr int usual = 10000;  // they begin behind it
  const int offered = masses.firstFree(usual + 1) - 1;
  do {
    // The check below adds 1LL, so that the largest int as an answer does not overflow.
    isAnswered =
        askInteger(state.ELEMINIT, offered, "Initial external element number for point masses");
  } while (isAnswered && !canBegin(masses, state.ELEMINIT + 1LL, "elements"));
  return 0;
}

// Unlike ELEMINIT, NODEINIT is itself the first new number. The answer 0 is valid, needs no free
// numbers and returns with isAnswered true.
int askNodeNumber(WriteState& state, bool& isAnswered) {
  NewNumbers ends;
  say(asText, "If 0 is given, eccentricities are written");
  do {
    isAnswered = askInteger(state.NODEINIT, 0, "Initial external node number for additional nodes");
    if (!isAnswered || state.NODEINIT == 0) return 0;
    // In this loop, continue goes to the condition, so a second answer is checked against the
    // numbers already collected, without counting the ends and reading the nodes again.
    if (!ends.taken.empty()) continue;
    int status = countOffsetEnds(state);
    if (status == 0) status = findNumbers<GNODE>(state, ends);
    if (status != 0) return status;
    ends.count = state.eccentricEnds;
  } while (!canBegin(ends, state.NODEINIT, "nodes"));
  return 0;
}

// The superelement must be selected before its parts are read, and the parts before the questions
// and packets that use them. If the user gives no answer, the result is the default Outcome: no
// error, and nothing written.
Outcome chooseAndWrite(WriteState& state, SectionLibrary& library, int named) {
  useWorkingFile("QDWRPI");
  const SuperelementTable table = showSuperelements(-1);
  if (table.status != 0) return {table.status, table.service};
  int reference = askSuperelement(table, named);
  if (reference < 0) return {};
  if (const int status = CSEL73(reference); status != 0) return {status, "CSEL73"};
  if (const int status = tellPlaceInModel(reference); status != 0) return {status, "GRES73"};
  state.parts.read();
  bool isAnswered = false;
  const int status =
      state.isIntergraph() ? askNodeNumber(state, isAnswered) : askElementNumber(state, isAnswered);
  if (status != 0) return {status, "QDWRPI"};
  if (!isAnswered) return {};
  return {PAPFEM(state, library), "PAPFEM"};
}

}  // namespace

// Returns 0 if the file was written or the user ended the command, -1 if it was ended after
// writing but before the files got their names, and otherwise a status that has been reported.
int QDWRPI(int MODE, int UNIT, int /*TERMINAL*/, int LIBRARYUNIT, std::string_view FILE,
           std::string_view LIBRARYSTATUS, ConverterSettings& SETTINGS, int PART) {
  WriteState WRITE(MODE, UNIT);
  SectionLibrary LIBRARY = sectionLibrary(LIBRARYUNIT, FILE, LIBRARYSTATUS, SETTINGS);
  FilesTogether written;
  Outcome outcome = chooseAndWrite(WRITE, LIBRARY, PART);
  // Without anything written, or after a failure, older files keep their names.
  const bool isEmpty = WRITE.COUNTS[titlePacket] == 0 || outcome.status != 0;
  for (const int unit : {UNIT, LIBRARYUNIT})
    if (isEmpty && unitIsOpen(unit)) discardFile(unit);
  // What was written reaches the disk now, or is lost.
  const struct {
    int unit;
    std::string_view routine;
  } files[] = {{UNIT, "CLOSRF"}, {LIBRARYUNIT, "CLOSRF"}};
  // Both units are closed even if the first fails, but only the first failure is kept, and an
  // earlier one from the translation is not replaced. A discarded file is no longer open and is
  // passed over.
  for (const auto& file : files) {
    const int status = unitIsOpen(file.unit) ? CLOSRF(file.unit) : 0;
    if (outcome.status != 0 || status == 0) continue;
    say(asError, {"ERROR: THE FILE COULD NOT BE WRITTEN COMPLETELY.", "{}"}, IOSTXT(status));
    outcome = {status, file.routine};
  }
  if (outcome.status == 0 && !isEmpty && wasEndedBeforeNaming()) return -1;
  // The files get their names here, after both were closed without an error, so that a library and
  // a neutral file from different runs do not end up side by side.
  if (outcome.status == 0 && !written.keep().empty()) outcome = {ioCloseError, "CLOSRF"};
  if (outcome.status == 0) return 0;
  say(asError, "Error status $$$$$$$ returned from $$$$$$$", outcome.status, outcome.routine);
  return outcome.status;
}

}  // namespace quandel
