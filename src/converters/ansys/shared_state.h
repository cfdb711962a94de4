// shared_state.h: what both directions of the ANSYS converter share: options, registers, reports.
//
// How this folder is built:
// - The model passes through the stores of this folder, as records with named fields. write/ fills
//   them from the working data base and writes them as ANSYS commands; read/ fills them from ANSYS
//   commands and writes them as records of the working data base.
// - Reals are single precision, as stored. Integers of a file are checked before they are used.
// - A step that answers a status has told the user why; its caller adds its own name with
//   reportFailedStep or stops silently. Work buffers are each routine's own.
// - What is left out of a conversion is said asLost: the run then counts as not wholly
//   converted.
// - Memory that runs out answers outOfMemory (growable_store.h); nothing else ends a reading early.
#pragma once
#include <array>
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "converters/loss_sum.h"
#include "converters/writable_parts.h"
#include "foundation/messages/message_library.h"

namespace quandel {

using Vector3 = std::array<float, 3>;
using BeamAxes = std::array<float, 9>;  // rows x, y, z of a 3 x 3 matrix, stored column by column

// What the user chose for WRITE. The defaults hold at every entry of the dialogue.
struct AnsysWriteOptions {
  bool olderRelease = false;  // R5.4 and older: older command forms, no beam sections
  bool groupedNaming = false;
  bool realConstantsBlocked = true;
  bool componentsBlocked = true;
  bool nodesBlocked = true;
  bool elementsBlocked = true;
  bool materialsInMpdata = true;
  int thicknessLower = 0;
  int thicknessUpper = 600;
  int massStart = 2000;
  int beamStart = 700;
  int eccentricBeamStart = 3000;
  int sectionStart = 1;
  std::string title;                  // at most 40 characters
  bool independentOfNumbers = false;  // loads find nodes and elements by their coordinates
};

// Records of the current superelement (WRITE), or written so far (READ).
struct AnsysRecordCounts {
  int GNODE = 0, GELMNT1 = 0, GBEAMG = 0, GECCEN = 0, GELTH = 0, BNMASS = 0, MISOSEL = 0;
};

struct AnsysState {
  AnsysWriteOptions options;
  AnsysRecordCounts counts;
  WritableParts parts;       // WRITE
  bool isMeshAlone = false;  // with neither materials nor properties: elements lack nothing
  std::vector<int> nodePlaces,
      elementPlaces;                       // WRITE: in their stores, by internal number; 0: none
  std::unordered_map<int, int> materials;  // WRITE: their ANSYS numbers
  // WRITE: by internal number the nodes whose freedoms point elsewhere (freedom_directions.h).
  std::map<int, std::vector<int>> freedomDirections;
  float tolerance = 1.0e-5F;    // two properties nearer than this are the same
  float smallValue = 1.0e-30F;  // no divisor below it
  int loadcaseUnit = 0;
  int highestNode = 0, highestElement = 0, highestRealConstant = 0, highestSection = 0;
  std::unordered_map<int, int> realConstantsTaken;  // WRITE: by number, one that may be free
  int lastElement = 0;                              // stored or updated, 0: none
  std::map<int, int> largeElements;  // READ: refused, with more than 8 nodes; by slot of their type
  LossSum notConverted;              // what this run left out, each with its message
};
extern AnsysState ANSCOM;

// The loadstep files of both directions.
struct LoadstepFiles {
  bool wanted = false;
  std::string prefix;
  std::string name = "file";
  int count = 0;  // that are read, or were written
};
extern LoadstepFiles LSTFIL;
constexpr int maximumLoadsteps = 999;
// How each load step file of this program begins, with the date behind it.
constexpr std::string_view loadstepHead = "/com, KAVEL to ANSYS data conversion, ";
std::string loadstepExtension(int loadstep);  // ".s07", ".s123"
// And the one file that has the loads of all load cases.
constexpr std::string_view loadFileHead = "     !Loadcase definition file";

void RELVOXID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE);

// The unit of the loadcase file (WRITE) or of the loadstep files (READ).
void ANSETU(int UNIT);  // keeps it
int ANGETU();           // gives it back

// The highest numbers in use. They are raised, never lowered: a second WRITE numbers on above.
void ANMXND(int NUMBER);  // a node has this number
void ANMXRC(int NUMBER);  // a real-constant set
void ANMXSC(int NUMBER);  // a beam section
int ANGXND();             // the highest one of a node
int ANGXRC();             // of a real-constant set
int ANGXSC();             // of a beam section

// Materials in the order in which WRITE meets them. Both answer the ANSYS number; ANFMAT 0 for one
// that is not there.
int ANAMAT(int MATERIAL);  // gives a new one its number
int ANFMAT(int MATERIAL);  // only looks it up

// 0 for a divisor that is next to nothing: a property that is not known.
float quotient(float value, float divisor);
// Local axes from an x and a z vector of any length; z is not made square to x.
BeamAxes ANLAXS(Vector3 X, Vector3 Z);
// The z axis that ANSYS gives a beam along `x` without an orientation node: square to a horizontal
// y axis, which is the global one for a vertical beam. Of length 1, or 0 when `x` is.
Vector3 usualBeamZ(Vector3 x);

// --- reports ------------------------------------------------------------------------------------

// Tells a status by its code, the routine that gave it and the datatype in hand.
void ANEMSG(int STATUS, std::string_view ROUTINE, std::string_view DATATYPE);
// A work store that could not get its memory.
void ANMERR(std::string_view ROUTINE, std::string_view ARRAY, long long DIMENSION, int STATUS);

// "Error return from $$$$$$ " with the step's own name. Answers the status.
int reportErrorReturn(std::string_view step, int status);
// The same behind ANEMSG for the routine that failed and the datatype in hand.
int reportFailedStep(std::string_view step, std::string_view failed, std::string_view datatype,
                     int status);

// What is left out of the conversion is said asLost, or counted here where a message is not shown
// each time: the last line of the run has the sum.
void noteNotConverted(int items = 1);

}  // namespace quandel
