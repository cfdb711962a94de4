/*
 * Keeps the materials of a model by number and writes them as ANSYS commands. Properties are set
 * slot by slot, and a material comes into being with its first one. A second store leads from an
 * ANSYS material and a coordinate system to a material number.
 */
#include "converters/ansys/material_store.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "converters/ansys/ansys_line.h"

namespace quandel {

GrowableStore<AnsysMaterial> MATDATA("MATDATA");
GrowableStore<AnsysMaterialPair> MLPAIR("MLPAIR");

bool AnsysMaterial::isOrthotropic() const {
  constexpr float rounding = 1.0E-5F, roundedShear = 0.01F;
  // The given values are held against those of an isotropic material: EX 210000 and ratio 0.3 make
  // a shear modulus of 80769, so a GYZ of 80000 is still within the 1 percent allowed.
  const float ratio = value(slotPRXY) != 0 ? value(slotPRXY) : value(slotNUXY);
  const float shear = value(slotGXY) != 0 ? value(slotGXY) : value(slotEX) / (2 + 2 * ratio);
  const struct {
    int slot;
    float isotropic, tolerance;
  } values[] = {{slotEY, value(slotEX), rounding},     {slotEZ, value(slotEX), rounding},
                {slotNUYZ, ratio, rounding},           {slotNUXZ, ratio, rounding},
                {slotGYZ, shear, roundedShear},        {slotGXZ, shear, roundedShear},
                {slotALPY, value(slotALPX), rounding}, {slotALPZ, value(slotALPX), rounding}};
  return std::ranges::any_of(values, [&](const auto& one) {
    const float given = value(one.slot);
    // A value of 0 counts as not given. Where the isotropic value is 0, whatever is given differs.
    return given != 0 && std::abs(given - one.isotropic) > one.tolerance * std::abs(one.isotropic);
  });
}

int ALMATD(long long CAPACITY) { return MATDATA.allocate("ALMATD", CAPACITY); }
void DAMATD() { MATDATA.release(); }

int PMATRC(AnsysMaterial MATERIAL) {
  return MATDATA.append("PMATRC", "Material array limit error!!", std::move(MATERIAL));
}

int UMATRC(int NUMBER, std::string_view LABEL, const std::array<float, 6>& VALUES, int SLOT) {
  if (FMATRC(NUMBER) == nullptr) {
    AnsysMaterial material;
    material.number = NUMBER;
    if (const int status = PMATRC(std::move(material)); status != 0) return status;
  }
  // Looked up only now, as appending may move the records. SLOT counts from 1 and must lie within
  // the material's slots.
  AnsysMaterial& material = *FMATRC(NUMBER);
  material.slotCount = std::max(material.slotCount, SLOT);
  material.slots[SLOT - 1] = {std::string(LABEL), VALUES};
  return 0;
}

AnsysMaterial* FMATRC(int NUMBER) { return MATDATA.find(NUMBER); }

// The search begins above NUMBER, so NUMBER itself is not an answer even if it is free.
int NXFMAT(int NUMBER) {
  do ++NUMBER;
  while (FMATRC(NUMBER) != nullptr);
  return NUMBER;
}

int GMXMAT() { return MATDATA.highestNumber(); }

int WMATDT(int UNIT, AnsysCounts& COUNTS) {
  AnsysOutput file(UNIT);
  if (MATDATA.count() > 0) file.line("/com, Reading Material Property data");
  for (const AnsysMaterial& material : MATDATA) {
    for (int slot = 1; slot <= material.slotCount; ++slot) {
      const float value = material.value(slot);
      const std::string& name = material.slots[slot - 1].name;
      // Without a Poisson's ratio ANSYS takes 0.3.
      if (value == 0 && name != "nuxy") continue;
      if (ANSCOM.options.materialsInMpdata) {
        // The mpdata form needs its temperature table first: one entry, of 0 degrees, to which the
        // single value then belongs.
        file.text("mptemp,r5.0,").integer(1, 3).text(",").integer(1, 3).text(",");
        file.general(0, 16, 9).end();
        file.text("mpdata,r5.0,").integer(1, 3).text(",").text(name, 6).text(",");
        file.integer(material.number, 5).text(",").integer(1, 3).text(",");
        file.general(value, 16, 9).end();
      } else {
        file.text("mp,").text(name, 6).text(",").integer(material.number, 5).text(",");
        file.exponent(value, 16, 9).end();
      }
    }
  }
  // Counts materials, not lines, including those without a value to write.
  COUNTS[materialPacket] += MATDATA.count();
  return file.status();
}

int ALMLPD(long long CAPACITY) { return MLPAIR.allocate("ALMLPD", CAPACITY); }
void DAMLPD() { MLPAIR.release(); }

// If a pair is entered twice, the first entry is the one found.
int PMLPRC(int ANSYSMATERIAL, int SYSTEM, int MATERIAL) {
  return MLPAIR.append("PMLPRC", "Pair array limit error!!", {ANSYSMATERIAL, SYSTEM, MATERIAL});
}

// Without a pair the answer is empty, so that it cannot be taken for a material number.
std::optional<int> FMLPRC(int ANSYSMATERIAL, int SYSTEM) {
  const AnsysMaterialPair* const pair = MLPAIR.find(pairKey(ANSYSMATERIAL, SYSTEM));
  return pair == nullptr ? std::nullopt : std::optional(pair->material);
}

}  // namespace quandel
