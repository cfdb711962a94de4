/*
 * Holds the table of file kinds and the one WORKSTATE of units, tolerances and result points that
 * the small query routines read. A new run is set up in two steps: NI3781 restores the defaults
 * except for result points and scratch arrays, and CMPNMS then restores the result points.
 */
#include "workspace/main_settings.h"

#include <iterator>

#include "foundation/messages/message_library.h"

namespace quandel {

WorkState WORKSTATE;

namespace {

// By number, from 1.
constexpr FileKind fileKinds[] = {
    {".KIN", "DARVIK"},
    {".KIF", "FORMATTED"},
    {".KIU", "UNFORMATTED"},
    {".RES", "FORMATTED"},
    {".RES", "UNFORMATTED"},
    {".FEM", "FORMATTED"},
    {".FAS", "FORMATTED"},
    {".OUT", "FORMATTED"},
    {".IRM", "FORMATTED"},
    {".STEP", "FORMATTED"},
    {".KIU_IEEE", "IEEE-UNFORMATTED"},
    {".KIU_VAX", "VAX-UNFORMATTED"},
    {".DAT", "FORMATTED"},
    {".cdb", "FORMATTED"},
};
// The enum counts from 1 and ends with ansys, so a kind added there without a row here does not
// compile.
static_assert(std::size(fileKinds) == ansys);

// Column i holds the names of one kind of result points.
constexpr std::string_view resultPointNames[][3] = {
    // GAUSSIAN    ELEMENT     NODAL
    {"G-STRESS", "G-STRESS", "DISPLACE"},
    {"P-STRESS", "G-FORCE", "G-STRESS"},
    {"B-STRESS", "G-STRAIN", ""},
    {"G-FORCE", "S-FORCE", ""},
    {"G-STRAIN", "", ""},
    {"S-FORCE", "", ""},
};

}  // namespace

const FileKind& fileKind(int kind) {
  // Ends the run for a number outside 1 to 14, before it could index outside the table.
  if (kind < 1 || kind > ansys) MSGSYSERR("GETFXT");
  return fileKinds[kind - 1];
}

void NI3781() {
  // What belongs to the run's selections and work arrays is set by CMPNMS and KIFINI.
  WorkState fresh;
  fresh.resultPointCounts = WORKSTATE.resultPointCounts;
  fresh.resultPointNames = WORKSTATE.resultPointNames;
  fresh.scratchArrays = WORKSTATE.scratchArrays;
  WORKSTATE = fresh;
}

void CMPNMS() {
  for (int kind = 1; kind <= 3; ++kind) useInitialResultPoints(kind);
}

// Counts the names as it copies them: kind 2 has four, so its count becomes 4. Rows whose initial
// name is blank are left alone and may keep an older name behind the count.
void useInitialResultPoints(int wantedKind) {
  const std::size_t kind = wantedKind - 1;
  int& count = WORKSTATE.resultPointCounts[kind];
  count = 0;
  for (std::size_t row = 0; row < std::size(resultPointNames); ++row) {
    const std::string_view name = resultPointNames[row][kind];
    if (name.empty()) continue;
    WORKSTATE.resultPointNames[row][kind] = name;
    ++count;
  }
}

void TRMUNT(int& INPUT, int& OUTPUT) {
  INPUT = WORKSTATE.terminalInput;
  OUTPUT = WORKSTATE.terminalOutput;
}

void GETPFX(std::string& PREFIX) { PREFIX = WORKSTATE.defaultPrefix; }

void JNLUNT(int& UNIT, std::string& EXTENSION) {
  UNIT = WORKSTATE.journalUnit;
  EXTENSION = WORKSTATE.journalExtension;
}

void CIFUNT(int& UNIT, std::string& EXTENSION) {
  UNIT = WORKSTATE.commandInputUnit;
  EXTENSION = WORKSTATE.journalExtension;
}

}  // namespace quandel
