// material_store.h: linear material properties by ANSYS material number, their output, and the
// materials that READ made of them.
#pragma once
#include <array>
#include <optional>
#include <string>

#include "converters/ansys/growable_store.h"
#include "converters/ansys/write/packet_report.h"

namespace quandel {

enum AnsysMaterialSlot : int {
  slotEX = 1,
  slotNUXY,
  slotDENS,
  slotDAMP,
  slotALPX,
  slotGXY,
  slotEY,
  slotEZ,
  slotNUYZ,
  slotNUXZ,
  slotGYZ,
  slotGXZ,
  slotALPY,
  slotALPZ,
  slotPRXY
};
constexpr std::array<std::string_view, 15> materialLabels{
    "EX",   "NUXY", "DENS", "DAMP", "ALPX", "GXY",  "EY",  "EZ",
    "NUYZ", "NUXZ", "GYZ",  "GXZ",  "ALPY", "ALPZ", "PRXY"};  // slots 1 to 15

struct AnsysProperty {
  std::string name;               // at most 6 characters, as it is written
  std::array<float, 6> values{};  // the first is the property
};
struct AnsysMaterial {
  int number = 0;
  int slotCount = 0;  // the highest slot in use
  std::array<AnsysProperty, materialLabels.size()> slots;
  bool made = false;  // READ: only keeps the number of a material that it made from taken
  std::int64_t key() const { return number; }
  float value(int slot) const { return slots[slot - 1].values[0]; }
  bool isGiven(int slot) const { return !slots[slot - 1].name.empty(); }
  // A value in one of the slots EY to ALPZ that an isotropic material would not have.
  bool isOrthotropic() const;
};
extern GrowableStore<AnsysMaterial> MATDATA;

[[nodiscard]] int ALMATD(long long CAPACITY);  // empties the store and makes room; 0 or outOfMemory
void DAMATD();                                 // empties it and gives its memory back
[[nodiscard]] int PMATRC(AnsysMaterial MATERIAL);  // appends one; 0 or outOfMemory
// Sets one slot (1 to 15) of a material, which is appended when it is new.
[[nodiscard]] int UMATRC(int NUMBER, std::string_view LABEL, const std::array<float, 6>& VALUES,
                         int SLOT);
AnsysMaterial* FMATRC(int NUMBER);  // null: none
int NXFMAT(int NUMBER);             // the smallest number above it that no material has
int GMXMAT();                       // the highest number
[[nodiscard]] int WMATDT(int UNIT, AnsysCounts& COUNTS);  // WRITE: all materials to the ANSYS file

// Which material READ made of an ANSYS material for elements of a coordinate system.
constexpr int isotropicCopy = -1;  // in place of the system
struct AnsysMaterialPair {
  int ansysMaterial = 0;
  int system = 0;
  int material = 0;
  std::int64_t key() const { return pairKey(ansysMaterial, system); }
};
extern GrowableStore<AnsysMaterialPair> MLPAIR;
[[nodiscard]] int ALMLPD(long long CAPACITY);  // empties the pairs and makes room; 0 or outOfMemory
void DAMLPD();                                 // empties them and gives their memory back
[[nodiscard]] int PMLPRC(int ANSYSMATERIAL, int SYSTEM, int MATERIAL);  // appends a pair
std::optional<int> FMLPRC(int ANSYSMATERIAL, int SYSTEM);               // the material made, if any

}  // namespace quandel
