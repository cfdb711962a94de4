// main_settings.h: units, file kinds and what SET changes.
#pragma once
#include <array>
#include <string>
#include <string_view>

namespace quandel {

struct FileKind {
  std::string_view extension;
  std::string_view form;  // "DARVIK": a data base file; else as for OPNFIL
};

enum FileKindNumber : int {
  kinDirectAccess = 1,
  kifFormatted,
  kiuUnformatted,
  resFormatted,
  resUnformatted,
  femFormatted,
  fastrudl,
  patran,
  intergraph,
  stepFormatted,
  ieeeUnformatted,
  vaxUnformatted,
  timeseriesTable,
  ansys
};

struct WorkState {
  std::array<int, 4> resultPointCounts{6, 4, 2, 0};  // GAUSSIAN, ELEMENT, NODAL, a fourth
  std::array<std::array<std::string, 3>, 10>
      resultPointNames{};              // row i: name i of the three kinds
  float nodalAverageTolerance = 5.0F;  // degrees
  float absoluteTolerance = 1.0e-30F;
  float relativeTolerance = 1.0e-5F;
  std::string defaultPrefix;
  std::string journalExtension = ".JNL";
  int terminalInput = 5, terminalOutput = 6;
  std::array<int, 2> workArrayPair{10, 20};
  std::array<int, 13> unitPool{31, -32, 33, -34, -35, -36, -37, -38, -39, -51, -52, -53, -54};
  int interfaceRead = 24, interfaceWrite = 25, journalUnit = 28, workArrays = 99;
  int valueWidth = 1, ansysUnit = 40, commandInputUnit = 29, sectionLibraryUnit = 30;
  std::array<int, 10> scratchArrays{};  // "DI-TEMP. FILE 1" to 10
  std::array<int, 4> tormaline{1, 1, -1, 1};
};
extern WorkState WORKSTATE;
const FileKind& fileKind(int kind);  // 1 to 14

void NI3781();                                   // the settings of a new run
void CMPNMS();                                   // the result points of a new run
void useInitialResultPoints(int wantedKind);     // 1 GAUSSIAN, 2 ELEMENT, 3 NODAL
void TRMUNT(int& INPUT, int& OUTPUT);            // of the terminal
void GETPFX(std::string& PREFIX);                // that OPEN, READ and MERGE offer at first
void JNLUNT(int& UNIT, std::string& EXTENSION);  // of the journal
void CIFUNT(int& UNIT, std::string& EXTENSION);  // of command files

}  // namespace quandel
