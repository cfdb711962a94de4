/*
 * Keeps the loads and local systems that commands give until they are written, one record for each
 * key. The routines for single commands check their code and hand a change to updateRecord, which
 * touches only the part that the command names and flags a load as new. The writers of
 * load_records.cpp take that flag away, and startLoadStep drops the records without it when
 * another load step begins. Beside it, ofModelFile has a bit for each part that came from the
 * model file: markLoadsOfModelFile sets the bits, later commands clear theirs, and
 * tellLoadsOfModelFile names what is left.
 */
#include "converters/ansys/read/load_stores.h"

#include <algorithm>
#include <string>
#include <type_traits>
#include <utility>

#include "converters/ansys/read/input_parser.h"
#include "converters/ansys/read/reading_state.h"

namespace quandel {

// The writers go through the load stores directly and clear the flags in place, so these objects
// are shared state and not only a buffer of the routines below.
GrowableStore<AnsysConstraint> DOFDATA("DOFDATA");
GrowableStore<AnsysNodeLoad> NLODATA("NLODATA");
GrowableStore<AnsysBeamLoad> SLBDATA("SLBDATA");
GrowableStore<AnsysSurfaceLoad> SLODATA("SLODATA");
GrowableStore<AnsysAcceleration> ACCDATA("ACCDATA");
GrowableStore<AnsysLocalSystem> LOCDATA("LOCDATA");

int ALDOFD(long long CAPACITY) { return DOFDATA.allocate("ALDOFD", CAPACITY); }
int ALNLOD(long long CAPACITY) { return NLODATA.allocate("ALNLOD", CAPACITY); }
int ALSLBD(long long CAPACITY) { return SLBDATA.allocate("ALSLBD", CAPACITY); }
int ALSLOD(long long CAPACITY) { return SLODATA.allocate("ALSLOD", CAPACITY); }
int ALACCD(long long CAPACITY) { return ACCDATA.allocate("ALACCD", CAPACITY); }
int ALLOCD(long long CAPACITY) { return LOCDATA.allocate("ALLOCD", CAPACITY); }
void DADOFD() { DOFDATA.release(); }
void DANLOD() { NLODATA.release(); }
void DASLBD() { SLBDATA.release(); }
void DASLOD() { SLODATA.release(); }
void DAACCD() { ACCDATA.release(); }
void DALOCD() { LOCDATA.release(); }

namespace {

// Tells the refusal itself, so that a caller only has to return. The callers ask before they build
// a record: a refused command leaves no empty record behind.
bool isWithin(int value, int lowest, int highest, std::string_view refusal) {
  if (value >= lowest && value <= highest) return true;
  say(asHarmless, refusal);
  return false;
}

struct StoreNames {
  std::string_view routine, limit;
};

// Finds the record with the key of `fresh`, or appends that, and changes it. Answers the status of
// the store.
template <class Record, class Change>
int updateRecord(GrowableStore<Record>& store, const StoreNames& names, const Record& fresh,
                 Change change) {
  Record* record = store.find(fresh.key());
  if (record == nullptr) {
    const int status = store.append(names.routine, names.limit, fresh);
    if (status != 0) return status;
    // The stores count from 1, so the record just appended stands at count().
    record = &store[store.count()];
  }
  change(*record);
  // Set even if the command repeats the old value; the writers then store the record again. Record
  // types without the flag can use the function as well.
  if constexpr (requires { record->isNew; }) record->isNew = true;
  return 0;
}

// Codes count from 1 and arrays from 0. A code of 0 would wrap round to the largest size_t, which
// is why the range is checked first.
std::size_t placeOf(int code) { return code - 1; }
// Place 0 has the bit 1 and place 5 the bit 32, so six parts fit into one ofModelFile.
constexpr unsigned bitOf(std::size_t place) { return 1U << place; }

}  // namespace

// --- supports -----------------------------------------------------------------------------------

int UDOFRC(int LOADSTEP, int NODE, const FourValues& VALUES, int CODE) {
  if (!isWithin(CODE, 1, 6, "DOF data is illegal!!")) return commandError;
  AnsysConstraint fresh;
  fresh.loadStep = LOADSTEP;
  fresh.node = NODE;
  return updateRecord(DOFDATA, {"UDOFRC", "DOF array limit error!!"}, fresh,
                      [&](AnsysConstraint& record) {
                        // A support of 0 has the same value as a free freedom, and only this flag
                        // tells them apart. ANWDOF clears the flags after writing but leaves the
                        // values, so a later command for uy keeps the ux given before.
                        record.given[placeOf(CODE)] = true;
                        record.ofModelFile &= ~bitOf(placeOf(CODE));
                        record.values[placeOf(CODE)] = VALUES;
                      });
}

// --- node loads ---------------------------------------------------------------------------------

int UNLORC(int LOADSTEP, int NODE, float REAL, float IMAGINARY, int CODE, bool COMPLEX) {
  if (!isWithin(CODE, 1, 6, "NODE LOAD data is illegal!!")) return commandError;
  AnsysNodeLoad fresh;
  fresh.loadStep = LOADSTEP;
  fresh.node = NODE;
  return updateRecord(
      NLODATA, {"UNLORC", "NODE LOAD array limit error!!"}, fresh, [&](AnsysNodeLoad& record) {
        // References, because the old value is needed for the sum: with forces added, 10 and then
        // 5 give 15, otherwise 5.
        float &real = record.real[placeOf(CODE)], &imaginary = record.imaginary[placeOf(CODE)];
        real = REAL + (ANSREAD.areForcesAdded ? real : 0);
        imaginary = IMAGINARY + (ANSREAD.areForcesAdded ? imaginary : 0);
        // Once complex, a record stays so. A later real command for another direction must not
        // lose the imaginary parts already there.
        record.complex = record.complex || COMPLEX;
        // A sum still contains what the model file gave, so its mark stays; only a replaced force
        // loses it.
        if (!ANSREAD.areForcesAdded) record.ofModelFile &= ~bitOf(placeOf(CODE));
      });
}

// --- beam loads ---------------------------------------------------------------------------------

int USLBRC(int LOADSTEP, int ELEMENT, const FourValues& VALUES, int LOADKEY,
           const std::array<float, 2>& OFFSETS) {
  // Keys 1 to 3 are loads along the beam. Keys 4 and 5 are kept as well, so that ANWSLB can tell
  // that they are not converted.
  if (!isWithin(LOADKEY, 1, 5, "SURFACE LOAD ON BEAM data is illegal!!")) return commandError;
  AnsysBeamLoad fresh;
  fresh.loadStep = LOADSTEP;
  fresh.element = ELEMENT;
  return updateRecord(SLBDATA, {"USLBRC", "SURFACE LOAD ON BEAM array limit error!!"}, fresh,
                      [&](AnsysBeamLoad& record) {
                        record.values[placeOf(LOADKEY)] = VALUES;
                        record.ofModelFile &= ~bitOf(placeOf(LOADKEY));
                        // Each key has its own distances, since storePartLoads puts only keys with
                        // equal ones into one record.
                        record.offsets[placeOf(LOADKEY)] = OFFSETS;
                      });
}

// --- pressures ----------------------------------------------------------------------------------

int USLORC(int LOADSTEP, int ELEMENT, const FourValues& VALUES, int FACE) {
  if (!isWithin(FACE, 1, 6, "SURFACE LOAD data is illegal!!")) return commandError;
  AnsysSurfaceLoad fresh;
  fresh.loadStep = LOADSTEP;
  fresh.element = ELEMENT;
  return updateRecord(SLODATA, {"USLORC", "SURFACE LOAD array limit error!!"}, fresh,
                      [&](AnsysSurfaceLoad& record) {
                        // The highest face never falls, not even when that face is given 0 later.
                        // Faces above 2 are kept only to be told by ANWSLO, whose pressures come
                        // from the first two.
                        record.highestFace = std::max(record.highestFace, FACE);
                        record.values[placeOf(FACE)] = VALUES;
                        record.ofModelFile &= ~bitOf(placeOf(FACE));
                      });
}

// --- accelerations ------------------------------------------------------------------------------

int UACCRC(int LOADSTEP, const Vector3& LOCATION, const Vector3& VECTOR, int KIND) {
  if (!isWithin(KIND, centreOfRotation, 4, "Acceleration force data is illegal!!")) {
    return commandError;
  }
  AnsysAcceleration fresh;
  fresh.loadStep = LOADSTEP;
  return updateRecord(ACCDATA, {"UACCRC", "Acceleration force array limit error!!"}, fresh,
                      [&](AnsysAcceleration& record) {
                        // ANWACC takes the length of its record from this, 9 + 3 * 2 = 15 for kind
                        // 2. A lower kind given later must not shorten it.
                        record.highestKind = std::max(record.highestKind, KIND);
                        // The centre is no load: it has no vector and no mark, and for it VECTOR
                        // is ignored. For all other kinds LOCATION is ignored and the centre stays
                        // as it was.
                        if (KIND == centreOfRotation) {
                          record.location = LOCATION;
                        } else {
                          record.vectors[placeOf(KIND)] = VECTOR;
                          record.ofModelFile &= ~bitOf(placeOf(KIND));
                        }
                      });
}

namespace {

// Takes away all records of the load step, also those that are still to be written.
template <class Record>
void forget(GrowableStore<Record>& store, int loadStep) {
  store.removeIf([&](const Record& record) { return record.loadStep == loadStep; });
}

}  // namespace

void startLoadStep(int loadStep) {
  // The same step goes on with its records, so the loads of its file are added to those already
  // there.
  if (loadStep == ANSREAD.loadStep) return;
  // This has to come before the number changes and the records go: takeMarked looks for the marks
  // of ANSREAD.loadStep in the stores.
  tellLoadsOfModelFile();  // those of a load case without a file of its own
  ANSREAD.loadStep = loadStep;
  // Records that are still new are kept, whatever their load step, because the data base doesn't
  // have them yet.
  const auto isWritten = [](const AnsysLoad& load) { return !load.isNew; };
  DOFDATA.removeIf(isWritten);
  NLODATA.removeIf(isWritten);
  SLBDATA.removeIf(isWritten);
  SLODATA.removeIf(isWritten);
  ACCDATA.removeIf(isWritten);
}

// Clears the stores alone; ANFORG deletes the records in the data base. Accelerations have a
// function of their own, as the two can be forgotten separately.
void forgetLoads(int loadStep) {
  forget(DOFDATA, loadStep);
  forget(NLODATA, loadStep);
  forget(SLBDATA, loadStep);
  forget(SLODATA, loadStep);
}

void forgetAccelerations(int loadStep) { forget(ACCDATA, loadStep); }

// --- loads of the model file --------------------------------------------------------------------

namespace {

// Sets bits and clears none, in the records of all load steps.
template <class Record, class IsLoad>
void mark(GrowableStore<Record>& store, std::size_t parts, IsLoad isLoad) {
  for (Record& record : store) {
    for (std::size_t part = 0; part < parts; ++part)
      if (isLoad(record, part)) record.ofModelFile |= bitOf(part);
  }
}

// Names the items of a store that have loads left, and takes their marks away.
template <class Record>
std::string takeMarked(GrowableStore<Record>& store, int Record::*item, std::string_view kind) {
  constexpr int mostNamed = 10;
  std::string names;
  int count = 0;
  for (Record& record : store) {
    // The order of the two tests matters: the marks are taken only from records of the current
    // load step, and those of other steps wait for their turn.
    if (record.loadStep != ANSREAD.loadStep || std::exchange(record.ofModelFile, 0U) == 0) continue;
    if (++count <= mostNamed) names += (count > 1 ? ", " : "") + std::to_string(record.*item);
  }
  if (count == 0) return {};
  // Of 12 nodes the first ten are named, followed by "and 2 more".
  if (count > mostNamed) names += " and " + std::to_string(count - mostNamed) + " more";
  return std::string(kind) + (count > 1 ? "s " : " ") + names;
}

}  // namespace

void markLoadsOfModelFile() {
  // A part counts as a load if it differs from a value-initialised one, so loads of 0 get no mark.
  const auto isAny = [](const auto& values) { return values != std::decay_t<decltype(values)>{}; };
  // A support without a displacement gets no mark either, since it holds in all load cases anyway.
  mark(DOFDATA, 6, [](const auto& record, auto i) { return record.values[i][0] != 0; });
  mark(NLODATA, 6,
       [](const auto& record, auto i) { return record.real[i] != 0 || record.imaginary[i] != 0; });
  mark(SLBDATA, 5, [&](const auto& record, auto i) { return isAny(record.values[i]); });
  mark(SLODATA, 6, [&](const auto& record, auto i) { return isAny(record.values[i]); });
  mark(ACCDATA, 4, [&](const auto& record, auto i) { return isAny(record.vectors[i]); });
}

void tellLoadsOfModelFile() {
  // All stores are asked before anything is told, so each loses its marks of this step. A second
  // call says nothing until loads are marked again.
  const std::string all[] = {
      takeMarked(NLODATA, &AnsysNodeLoad::node, "forces on node"),
      takeMarked(DOFDATA, &AnsysConstraint::node, "displacements of node"),
      takeMarked(SLBDATA, &AnsysBeamLoad::element, "loads on beam"),
      takeMarked(SLODATA, &AnsysSurfaceLoad::element, "pressures on element"),
      takeMarked(ACCDATA, &AnsysAcceleration::loadStep, "accelerations of load case"),
  };
  std::string names;
  for (const std::string& some : all) {
    if (!some.empty()) names += (names.empty() ? "" : "; ") + some;
  }
  if (names.empty()) return;
  say(asNews, {"Load case {} keeps loads that the model file alone gives:", "{}"}, ANSREAD.loadStep,
      names);
}

// --- local coordinate systems -------------------------------------------------------------------

int ULOCRC(int NUMBER, std::string_view LABEL, int TYPE, const std::array<float, 6>& VALUES,
           int GROUP) {
  if (!isWithin(GROUP, systemOrigin, systemParameters,
                "Local coordinate system data is illegal!!")) {
    return commandError;
  }
  AnsysLocalSystem fresh;
  fresh.number = NUMBER;
  fresh.type = TYPE;
  // One call fills one group with its label and its six values, and the other groups of the system
  // stay. A record that is found keeps its type, which is set only when it is appended.
  return updateRecord(LOCDATA, {"ULOCRC", "Local coordinate system array limit error!!"}, fresh,
                      [&](AnsysLocalSystem& record) {
                        record.labels[placeOf(GROUP)] = LABEL;
                        record.groups[placeOf(GROUP)] = VALUES;
                      });
}

}  // namespace quandel
