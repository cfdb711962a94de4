/*
 * Turns the materials that were read into records of the working data base. ANWMAT writes the
 * isotropic ones under their own numbers, while ELMMAT swaps an element's orthotropic material for
 * a made one: one per coordinate system for shells, an isotropic copy for other types but point
 * masses. A made material leaves a placeholder in MATDATA, which keeps its number taken, and an
 * entry for its source and system, by which FMLPRC finds it for later elements. The file's
 * materials should be in the store before ELMMAT picks numbers, or a made number could be one that
 * is defined later.
 */
#include "converters/ansys/read/material_records.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>

#include "converters/ansys/material_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/read/beam_orientation.h"
#include "converters/ansys/read/load_stores.h"
#include "foundation/mathematics/space_vectors.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_writer.h"

namespace quandel {

namespace {

// A modulus of 0 counts as not given, so a material with EX alone is equally stiff along y.
float modulusY(const AnsysMaterial& material) {
  return material.value(slotEY) != 0 ? material.value(slotEY) : material.value(slotEX);
}

// By which a pull along x makes the material narrower. PRXY is this ratio; NUXY the one of a pull
// along y.
float majorRatio(const AnsysMaterial& material) {
  if (material.value(slotPRXY) != 0) return material.value(slotPRXY);
  // Both ratios obey PRXY / EX = NUXY / EY. EX 98, EY 49 and NUXY 0.1 give 0.1 x 98 / 49 = 0.2.
  return material.value(slotNUXY) * quotient(material.value(slotEX), modulusY(material));
}

// The one that goes with both moduli, unless no material could have it: then they don't fit.
std::optional<float> ratioOfModuli(const AnsysMaterial& material) {
  constexpr float largest = 0.5F, rounding = 0.005F;
  const float shear = material.value(slotGXY);
  if (shear == 0) return std::nullopt;
  // Solves G = E / (2 + 2 x ratio): moduli 200000 and 80000 give 0.25, while 210 and 50 would need
  // 1.1 and get no answer. A result that misses 0 or 0.5 by no more than the rounding is clamped
  // to that limit.
  const float ratio = material.value(slotEX) / (2 * shear) - 1;
  const bool isPossible = ratio >= -rounding && ratio <= largest + rounding;
  return isPossible ? std::optional(std::clamp(ratio, 0.0F, largest)) : std::nullopt;
}

// The order decides: a ratio other than 0 wins, then the one that the moduli imply. A 0 that was
// given counts only after these, and it keeps the material from getting the usual 0.3.
float poissonsRatio(const AnsysMaterial& material) {
  constexpr float usual = 0.3F;  // ANSYS takes it when nothing is given
  if (const float ratio = majorRatio(material); ratio != 0) return ratio;
  if (const auto ratio = ratioOfModuli(material)) return *ratio;
  if (material.isGiven(slotNUXY) || material.isGiven(slotPRXY)) return 0;
  say(asHarmless, "Material $$$$$$$ has no Poisson's ratio: it gets 0.3, as in ANSYS.",
      material.number);
  return usual;
}

// An isotropic material of the suite has no shear modulus of its own.
void tellOtherShearModulus(const AnsysMaterial& material, float ratio) {
  constexpr float rounding = 0.05F;
  // The tolerance is relative. EX 10 and ratio 0.3 give 3.85, so a given 9 is told, and one within
  // 5% of 3.85 is not.
  const float isotropic = material.value(slotEX) / (2 + 2 * ratio), given = material.value(slotGXY);
  if (given == 0 || std::abs(given - isotropic) <= rounding * isotropic) return;
  say(asLost(1, asError),
      {"Shear modulus of material $$$$$$$ is not converted:", "it does not fit the others."},
      material.number);
}

bool storeIsotropic(RecordWriter& records, const AnsysMaterial& material, int number,
                    const std::string& name) {
  const float ratio = poissonsRatio(material);
  // An orthotropic material comes here only to be copied for an element. That loss is told by
  // useIsotropicCopy, so its shear modulus gets no message of its own.
  if (!material.isOrthotropic()) tellOtherShearModulus(material, ratio);
  const MISOSEL record{.number = number,
                       .youngsModulus = material.value(slotEX),
                       .poissonsRatio = ratio,
                       .density = material.value(slotDENS),
                       .damping = material.value(slotDAMP),
                       .thermalExpansion = material.value(slotALPX),
                       .further = {}};
  if (records.store(record)) ++ANSCOM.counts.MISOSEL;
  return records.storeName("TDMATER", number, name);
}

}  // namespace

int ANWMAT() {
  RecordWriter records(ANEMSG);
  for (const AnsysMaterial& material : MATDATA) {
    // Placeholders of made materials hold nothing but a number; their records are written where
    // they are made.
    if (material.made || material.isOrthotropic()) continue;
    if (!storeIsotropic(records, material, material.number,
                        "MAT" + std::to_string(material.number))) {
      break;
    }
  }
  return records.status();
}

int freeMaterial(int wanted) {
  // Numbers of mass materials are kept outside the store, so both places are searched.
  int number = wanted;
  while (FMATRC(number) != nullptr || ANSREAD.massMaterials.contains(number)) ++number;
  if (number != wanted) {
    say(asHarmless, "Material number $$$$$$$ is in use: $$$$$$$ is taken instead.", wanted, number);
  }
  return number;
}

// --- orthotropic materials ----------------------------------------------------------------------

namespace {

// Keeps the number of a material that is made from being given again.
int takeNumber(int wanted, int& number) {
  AnsysMaterial placeholder;
  // The number goes to the caller as well as into the placeholder. Without the placeholder
  // freeMaterial would offer it again for the next material.
  placeholder.number = number = freeMaterial(wanted);
  placeholder.made = true;
  return PMATRC(std::move(placeholder));
}

// The number that tells the material and the coordinate system: 3 in system 12 is 312.
int numberInSystem(int material, int system) {
  // The factor becomes the first power of ten above the system, so that the system's digits fit
  // behind the material's: 10 for system 0, 100 for 12, 10000 for 1234. The sum is built in long
  // long because it can pass the range of int before it is checked.
  long long factor = 10;
  while (system >= factor) factor *= 10;
  const long long number = factor * material + system;
  // Different pairs can give one number, as 3 in 12 and 31 in 2 both give 312. takeNumber settles
  // that by way of freeMaterial.
  return number >= 1 && number <= largestRecordNumber && system >= 0 ? number : GMXMAT() + 1;
}

// The lower triangle 11, 21, 22 of the stiffness in the plane.
std::array<float, 3> stiffness(const AnsysMaterial& material) {
  const float EX = material.value(slotEX), EY = modulusY(material);
  const float major = majorRatio(material), minor = major * quotient(EY, EX);
  // For EX 98, EY 49 and ratios 0.2 and 0.1, c is 0.98 and the result 100, 10, 50. With c or EX at
  // 0 there is no such matrix: three zeros are returned after the message, and the record is still
  // written.
  const float c = 1 - major * minor;
  if (EX == 0 || c == 0) {
    say(asLost(1, asError), "Orthotropic material $$$$$$$ has no stiffness in its plane.",
        material.number);
    return {};
  }
  return {EX / c, minor * EX / c, EY / c};
}

float shearModulus(const AnsysMaterial& material) {
  if (const float given = material.value(slotGXY); given != 0) return given;
  say(asLost(1, asError),
      {"Orthotropic material $$$$$$$ has no shear modulus:", "it gets that of an isotropic one."},
      material.number);
  return material.value(slotEX) / (2 + 2 * majorRatio(material));
}

int storeOrthotropic(const AnsysMaterial& material, int system, int number) {
  MORSMEL record;
  record.number = number;
  Vector3 direction{};
  if (!GLOCDT(system, direction)) {
    say(system != 0 ? asLost(1) : asHarmless,
        {"Orthotropic material $$$$$$$ has no local coordinate system.",
         "The global default coordinate system is used."},
        material.number);
  } else if (LOCDATA.find(system)->type != 0) {
    // find is dereferenced unchecked here: this relies on GLOCDT answering true only for systems
    // that LOCDATA has.
    say(asLost(1, asError),
        "Local coordinate system $$$$$$$ is taken as a Cartesian one for materials.", system);
  }
  record.direction = direction;
  record.density = material.value(slotDENS);
  if (!material.isGiven(slotNUXY) && !material.isGiven(slotPRXY)) {
    say(asLost(1, asError),
        {"Orthotropic material $$$$$$$ has no Poisson's ratio:",
         "it gets 0. ANSYS has no usual one."},
        material.number);
  }
  const auto [d11, d21, d22] = stiffness(material);
  // The lower triangle row by row: 11, 21, 22, 31, 32, 33. The zeros keep shear apart from the two
  // normal directions.
  record.matrix = {d11, d21, d22, 0, 0, shearModulus(material)};
  record.damping = {material.value(slotDAMP), material.value(slotDAMP)};
  const float alongX = material.value(slotALPX), alongY = material.value(slotALPY);
  record.thermalExpansion = {alongX, alongY != 0 ? alongY : alongX};
  // The answers of both calls are dropped, as the writer's status is what the caller gets.
  RecordWriter records(ANEMSG);
  (void)records.store(record);
  (void)records.storeName("TDMATER", number,
                          "M" + std::to_string(material.number) + "_" + std::to_string(system));
  return records.status();
}

// Without a coordinate system the material's x axis runs along the first side of the element. The
// suite's is the global one.
bool beginsAlongGlobalX(const AnsysElement& shell) {
  constexpr float nearlyOne = 0.9998F;  // within a degree
  const AnsysNode* const first = GNBREC(shell.nodes[0]);
  const AnsysNode* const second = GNBREC(shell.nodes[1]);
  if (first == nullptr || second == nullptr) return false;
  const Vector3 side = second->place - first->place;
  // The sign doesn't matter, since a material turned by half a circle has the same stiffness. A
  // side without length passes too (0 >= 0).
  return std::abs(side[0]) >= nearlyOne * length(side);
}

int useInSystem(const AnsysMaterial& stored, const AnsysElement& element,
                AnsysElementReferences& references) {
  const AnsysMaterial material = stored;  // the store may move while it grows
  const int system = element.system;
  // Asked before the look-up below, because it depends on the element: a material that is already
  // made may still lie wrongly in this one.
  if (system == 0 && !beginsAlongGlobalX(element)) {
    say(asLost(1, asError),
        {"Orthotropic material $$$$$$$ lies along the global x axis in element $$$$$$$$,",
         "and in ANSYS along the first side of the element."},
        material.number, element.number);
  }
  if (const auto known = FMLPRC(material.number, system)) {
    references.material = *known;
    return 0;
  }
  if (const int status = takeNumber(numberInSystem(material.number, system), references.material);
      status != 0) {
    return status;
  }
  if (const int status = storeOrthotropic(material, system, references.material); status != 0) {
    return status;
  }
  // The pair is entered last, so that a record that failed is never found as a known one.
  return PMLPRC(material.number, system, references.material);
}

int useIsotropicCopy(const AnsysElement& element, AnsysElementReferences& references) {
  // Kept for the message, as WriteMisosel overwrites the reference with the copy's number.
  const int material = references.material;
  const int status = WriteMisosel(material, references.material);
  // 1 means that an earlier element had the copy made. The loss was told then, so it is counted
  // once for a material, even if a beam and a truss share it.
  if (status != 0) return status < 0 ? status : 0;
  const bool isTruss = element.counterpart->kavelType == kavelTruss;
  say(asLost(1, asError),
      {isTruss ? "Orthotropic material $$$$$$$ not supported for truss elements."
               : "Orthotropic material $$$$$$$ not supported for beam elements.",
       "Isotropic material $$$$$$$ made for element $$$$$$$."},
      material, "MI" + std::to_string(references.material), element.number);
  return 0;
}

}  // namespace

int ELMMAT(const AnsysElement& ELEMENT, AnsysElementReferences& REFERENCES) {
  const int number = REFERENCES.material;
  const int type = ELEMENT.counterpart->kavelType;
  const AnsysMaterial* const material = number == 0 ? nullptr : FMATRC(number);
  const auto tellMissing = [&](std::string_view text) {
    // The insertion comes last in the condition: a point mass that uses the material first doesn't
    // use up the message that a later beam needs.
    if (type == kavelPointMass || ANSCOM.isMeshAlone ||
        !ANSREAD.missingMaterials.insert(number).second)
      return;
    say(asLost(1, asError), text, number);
  };
  if (material == nullptr) {
    if (number != 0) tellMissing("Material $$$$$$$ is used by elements and is not defined.");
    return 0;
  }
  if (!material->isOrthotropic()) {
    if (material->value(slotEX) == 0) {
      tellMissing("Material $$$$$$$ is used by elements and has no Young's modulus.");
    }
    return 0;
  }
  if (type == kavelPointMass) {
    say(asError, "Orthotropic material $$$$$$$ not supported for mass elements, el.id. $$$$$$$.",
        number, ELEMENT.number);
    return 0;
  }
  return isShell(type) ? useInSystem(*material, ELEMENT, REFERENCES)
                       : useIsotropicCopy(ELEMENT, REFERENCES);
}

int WriteMisosel(int ANSYSMATERIAL, int& COPY) {
  // isotropicCopy stands in the place of a system number, so copies share the look-up with the
  // materials made for shells.
  if (const auto known = FMLPRC(ANSYSMATERIAL, isotropicCopy)) {
    COPY = *known;
    return 1;
  }
  // The material has to be in the store. It is copied because takeNumber adds to that store, which
  // may move its records.
  const AnsysMaterial material = *FMATRC(ANSYSMATERIAL);
  if (const int status = takeNumber(NXFMAT(ANSYSMATERIAL), COPY); status != 0) return status;
  RecordWriter records(ANEMSG);
  if (!storeIsotropic(records, material, COPY, "MI" + std::to_string(COPY))) {
    // Made negative, since a positive answer would tell the caller that the copy was already
    // there.
    return -std::abs(records.status());
  }
  return PMLPRC(ANSYSMATERIAL, isotropicCopy, COPY);
}

}  // namespace quandel
