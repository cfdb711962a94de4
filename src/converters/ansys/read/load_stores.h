// load_stores.h: loads, supports and local coordinate systems that READ has met.
//
// The update routines (U...) change the record of their key or make it: what is given again takes
// the place of what was given before, but for node loads behind FCUM,ADD. Codes, load keys, faces
// and kinds outside their range are refused with a message and commandError. The writers (ANW...)
// skip a record whose node or element isn't there, with its message, and go on. Written records
// stay as long as their load case does, since a loadstep file may add to what the model file gave a
// node or an element.
#pragma once
#include <array>
#include <string>

#include "converters/ansys/growable_store.h"

namespace quandel {

using FourValues = std::array<float, 4>;

// --- supports and node loads: codes 1 to 6 are the degrees of freedom ----------------------------
struct AnsysLoad {
  bool isNew = true;  // or changed, since it was written
  // Bits of its parts (freedoms, load keys, faces, kinds) that the model file gave, and the load
  // step file of the same load case did not give again.
  unsigned ofModelFile = 0;
};
struct AnsysConstraint : AnsysLoad {
  int loadStep = 0;  // of its first command; a node has one record
  int node = 0;
  std::array<bool, 6> given{};         // by the file that is read
  std::array<FourValues, 6> values{};  // value, imaginary value and two that are 0
  bool hasDisplacement = false;        // in the working data base
  std::int64_t key() const { return node; }
};
struct AnsysNodeLoad : AnsysLoad {
  int loadStep = 0;
  int node = 0;
  std::array<float, 6> real{}, imaginary{};
  bool complex = false;
  std::int64_t key() const { return pairKey(loadStep, node); }
};
extern GrowableStore<AnsysConstraint> DOFDATA;
extern GrowableStore<AnsysNodeLoad> NLODATA;
[[nodiscard]] int ALDOFD(long long CAPACITY);
void DADOFD();
[[nodiscard]] int UDOFRC(int LOADSTEP, int NODE, const FourValues& VALUES, int CODE);
[[nodiscard]] int ANWDOF();
[[nodiscard]] int ALNLOD(long long CAPACITY);
void DANLOD();
[[nodiscard]] int UNLORC(int LOADSTEP, int NODE, float REAL, float IMAGINARY, int CODE,
                         bool COMPLEX);
[[nodiscard]] int ANWNLO();

// --- beam loads and pressures --------------------------------------------------------------------
struct AnsysBeamLoad : AnsysLoad {
  int loadStep = 0;
  int element = 0;
  std::array<FourValues, 5> values{};             // by load key: at ends I and J, and a second pair
  std::array<std::array<float, 2>, 5> offsets{};  // by load key
  std::int64_t key() const { return pairKey(loadStep, element); }
};
struct AnsysSurfaceLoad : AnsysLoad {
  int loadStep = 0;
  int element = 0;
  int highestFace = 0;
  std::array<FourValues, 6> values{};  // by face
  std::int64_t key() const { return pairKey(loadStep, element); }
};
extern GrowableStore<AnsysBeamLoad> SLBDATA;
extern GrowableStore<AnsysSurfaceLoad> SLODATA;
[[nodiscard]] int ALSLBD(long long CAPACITY);
void DASLBD();
[[nodiscard]] int USLBRC(int LOADSTEP, int ELEMENT, const FourValues& VALUES, int LOADKEY,
                         const std::array<float, 2>& OFFSETS);
[[nodiscard]] int ANWSLB();
[[nodiscard]] int ALSLOD(long long CAPACITY);
void DASLOD();
[[nodiscard]] int USLORC(int LOADSTEP, int ELEMENT, const FourValues& VALUES, int FACE);
[[nodiscard]] int ANWSLO();

// --- accelerations and local coordinate systems --------------------------------------------------
enum AnsysAccelerationKind : int { centreOfRotation = 0, linearAcceleration, angularAcceleration };
struct AnsysAcceleration : AnsysLoad {
  int loadStep = 0;
  Vector3 location{};
  int highestKind = 0;
  std::array<Vector3, 4> vectors{};  // by kind, from 1
  std::int64_t key() const { return loadStep; }
};
extern GrowableStore<AnsysAcceleration> ACCDATA;
[[nodiscard]] int ALACCD(long long CAPACITY);
void DAACCD();
// LOCATION counts for kind 0 alone, VECTOR for the others.
[[nodiscard]] int UACCRC(int LOADSTEP, const Vector3& LOCATION, const Vector3& VECTOR, int KIND);
[[nodiscard]] int ANWACC();
// Takes what the working data base has of the load step's loads away, when the file asked for it.
[[nodiscard]] int ANFORG();

// The loads that follow belong to this load case. Those of another one that were written go.
void startLoadStep(int loadStep);
// LSCLEAR: forgets the loads and supports, or the accelerations, that this load step was given.
void forgetLoads(int loadStep);
void forgetAccelerations(int loadStep);

// The model file that ANSYS writes behind its load steps has the loads of the last one. What it
// gave load case 1 stays there, unless the load step file replaces it.
void markLoadsOfModelFile();  // all that are there now, but for those of 0
void tellLoadsOfModelFile();  // those that are left in the present load case, once

enum AnsysLocalGroup : int { systemOrigin = 1, systemAngles, systemParameters };
struct AnsysLocalSystem {
  int number = 0;
  int type = 0;  // of its first command
  std::array<std::string, 3> labels;
  std::array<std::array<float, 6>, 3> groups{};  // by AnsysLocalGroup, from 1
  std::int64_t key() const { return number; }
};
extern GrowableStore<AnsysLocalSystem> LOCDATA;  // stays for the loadstep files
[[nodiscard]] int ALLOCD(long long CAPACITY);
void DALOCD();
[[nodiscard]] int ULOCRC(int NUMBER, std::string_view LABEL, int TYPE,
                         const std::array<float, 6>& VALUES, int GROUP);

}  // namespace quandel
