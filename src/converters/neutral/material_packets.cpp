/*
 * Translates materials between the records of the model and packet 3 of a neutral file. PAPP03
 * walks through the MISOSEL records, writes a packet for each, and then tells of materials that
 * beams or shells use without a packet and of record groups that stay behind. PAGP03 reads one
 * packet into MaterialValues, the layout that both directions share, and stores the record that
 * suits the type. While reading, the ReadState remembers the number and digest of each packet, so
 * that a repeated packet is dropped quietly and the first definition of a number holds.
 */
#include "converters/neutral/material_packets.h"

#include <array>
#include <cmath>
#include <set>
#include <string>
#include <utility>

#include "converters/neutral/read_state.h"
#include "converters/neutral/write_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/model_records.h"
#include "kiftool/record_digest.h"

namespace quandel {
namespace {

// The 96 values of a material, counted from 1.
class MaterialValues {
 public:
  // Places on the cards, counted from 1. An isotropic material is written with the same value in
  // all three directions, and reading takes the first of the three.
  enum Meaning : std::size_t {
    density = 2,
    damping = 6,
    thermalExpansion = 9,  // in three directions, as those below
    youngsModulus = 27,
    poissonsRatio = 30,
    shearModulus = 33,
  };
  // There is no range check: i must be 1 to 96.
  float& operator[](std::size_t i) { return values_[i - 1]; }
  float operator[](std::size_t i) const { return values_[i - 1]; }
  void setThree(std::size_t first, float value) {
    for (std::size_t i = first; i < first + 3; ++i) (*this)[i] = value;
  }
  // Counts from 0, unlike operator[]: all()[26] is the value that operator[] gives for 27.
  std::span<float, 96> all() { return values_; }

 private:
  std::array<float, 96> values_{};
};

// Five values to a card make 19 full cards, and value 96 stands on the twentieth: hence the 20 in
// the header that writeMaterial begins.
constexpr std::size_t onFullCards = 95;  // the last value stands on a card of its own
constexpr std::size_t nameWidth = 16;

enum MaterialType { isotropic = 1, anisotropicPlate = 2, anisotropicSolid = 6 };
// The index is the type number of the packet, so the empty entry for 0 must stay in front.
constexpr std::array<std::string_view, 14> typeNames{
    "", "ISO", "ANI", "ORT", "TIS", "TAN", "A3S", "A3F", "XXX", "XXX", "XXX", "HAL", "LAM", "MIX"};
// Guards the access in typeName: 1 to 13 have a name, 0 and 14 have none.
bool hasName(int type) { return type >= 1 && type < std::ssize(typeNames); }
std::string typeName(int type) { return hasName(type) ? std::string(typeNames[type]) : ""; }

// --- writing ------------------------------------------------------------------------------------

int materialName(WriteState& state, int number, std::string& name) {
  // The lines of the text are fetched because the call wants them, but only the name is used.
  // Without a usable name, material 12 becomes M12.
  std::vector<std::string> lines;
  bool isThere = false;
  const int status = state.fetchText("TDMATER", {number}, name, lines, isThere);
  if (!isThere || isBlank(name)) name = "M" + std::to_string(number);
  return status;
}

// Values that are not set here stay 0. So does the shear modulus, and isotropicMaterial therefore
// takes Poisson's ratio from the cards when it reads such a packet.
int writeMaterial(WriteState& state, const MISOSEL& material) {
  MaterialValues values;
  values[MaterialValues::density] = material.density;
  values[MaterialValues::damping] = material.damping;
  values.setThree(MaterialValues::thermalExpansion, material.thermalExpansion);
  values.setThree(MaterialValues::youngsModulus, material.youngsModulus);
  values.setThree(MaterialValues::poissonsRatio, material.poissonsRatio);

  std::string name;
  // The name is fetched before the packet begins: if that fails, no half-written packet is left.
  if (state.isIntergraph())
    if (const int status = materialName(state, material.number, name); status != 0) return status;
  state.begin({materialPacket, material.number, isotropic, 20});
  state.cards.reals(values.all().first<onFullCards>());
  state.cards.real(values.all().back());
  if (state.isIntergraph()) state.cards.text(name, nameWidth);
  state.cards.end();
  return 0;
}

int tellOthers(WriteState& state) {
  for (const std::string_view group :
       {"MORSMEL", "MORSSEL", "MORSSOL", "MISOPL", "MISOHL", "MISOHNL", "MISOEML", "MISOAL"})
    if (const int status = state.leaveOutGroup(group, "materials"); status != 0) return status;
  return state.leaveOutGroup(MTRSOL::datatype, "material orientations of solids");
}

// Solids have their properties from the material, and are told with these.
void tellMissing(const PropertyIds& properties, std::set<int> known) {
  if (properties.isMeshAlone) return;
  for (const PropertyUse& use : properties.inOrder) {
    // The insertion does two things: it passes over materials that were written, and it lets each
    // missing one be told just once. With 12 written and uses of 12, 14 and 14, only 14 is told,
    // once. It has to come last in the condition, or a solid's use of 14 would hide that of a
    // beam.
    if (use.key == 0 || use.key >= solidProperty || !known.insert(use.material).second) continue;
    say(asError, "Material number $$$$$$$ of beams or shells has no packet in the file",
        use.material);
  }
}

int writeMaterials(WriteState& state) {
  bool isThere = false;
  std::set<int> written;
  bool hasYieldStress = false;
  int status = state.first(MISOSEL::datatype, isThere);
  for (MISOSEL material; status == 0 && isThere;) {
    status = state.next(material, isThere);
    // The search for the next record can fail or come to the end, and then there is no material to
    // write.
    if (status != 0 || !isThere) break;
    status = writeMaterial(state, material);
    written.insert(material.number);
    hasYieldStress = hasYieldStress || !material.further.empty();
  }
  if (status != 0) return status;
  // Most steels have one: it does not make the run a failed one.
  if (hasYieldStress) say(asHarmless, "Yield stresses of materials are not translated");
  // Has to wait until all packets are written, as the set of written numbers is complete only now.
  // It is moved from and not used again.
  tellMissing(state.properties, std::move(written));
  return tellOthers(state);
}

// --- reading ------------------------------------------------------------------------------------

// The model has Young's modulus and Poisson's ratio: the shear modulus follows.
MISOSEL isotropicMaterial(ReadState& state, const MaterialValues& values) {
  const int number = state.HEADER.ID;
  const float young = values[MaterialValues::youngsModulus],
              poisson = values[MaterialValues::poissonsRatio],
              shear = values[MaterialValues::shearModulus];
  // A shear modulus that is 0 or tiny beside Young's modulus counts as not given, which also keeps
  // the division below from a divisor near 0. For 2E11 it has to exceed 2E5.
  const bool isShearKnown = young > 0 && shear > 1.0E-6F * young;
  constexpr float tolerance = 0.05F;
  // Compares the shear modulus with E / (2 (1 + ratio)). For 2E11 and 0.4 that is 7.14E10; a given
  // 8E10 is off by 0.86E10, more than 5 % of it (0.4E10), and is told. With 0.26 it is 7.94E10,
  // which passes. A ratio of 0 is not compared.
  if (isShearKnown && poisson > 0 &&
      std::abs(young / (2 + 2 * poisson) - shear) > tolerance * shear) {
    say(asLost(0),
        {"Shear modulus $$$$$E$$$ of material $$$$$$$$ does not go with",
         "Young's modulus and Poisson's ratio $$.$$$$, which is neglected"},
        shear, number, poisson);
    state.leaveOut("Poisson's ratios that contradict shear moduli");
  }
  // A known shear modulus wins over the ratio on the cards: 2E11 / (2 * 8E10) - 1 = 0.25.
  return {number,
          young,
          isShearKnown ? young / (2 * shear) - 1 : poisson,
          values[MaterialValues::density],
          values[MaterialValues::damping],
          values[MaterialValues::thermalExpansion],
          {}};
}

// Picks values by their places, counted from 1, in the order in which the record wants them.
template <std::size_t N>
std::array<float, N> choose(const MaterialValues& values, const std::array<int, N>& places) {
  std::array<float, N> chosen{};
  for (std::size_t i = 0; i < N; ++i) chosen[i] = values[places[i]];
  return chosen;
}

MORSMEL plateMaterial(int number, const MaterialValues& values) {
  MORSMEL material;
  material.number = number;
  material.density = values[MaterialValues::density];
  // The record has another order than the cards: value 40 comes before 39. The places in
  // solidMaterial likewise use each of 37 to 57 once.
  material.matrix = choose<6>(values, {37, 38, 40, 39, 41, 42});
  // The packet has one damping value, the record several: all get the same.
  material.damping.fill(values[MaterialValues::damping]);
  material.thermalExpansion = choose<2>(values, {9, 10});
  return material;
}

MORSSOL solidMaterial(int number, const MaterialValues& values) {
  MORSSOL material;
  material.number = number;
  material.density = values[MaterialValues::density];
  material.matrix = choose<21>(
      values, {37, 38, 40, 39, 41, 42, 49, 52, 55, 43, 50, 53, 56, 44, 46, 51, 54, 57, 45, 47, 48});
  material.damping.fill(values[MaterialValues::damping]);
  material.thermalExpansion = choose<3>(values, {9, 10, 11});
  return material;
}

// Returns 0, so that reading goes on with the next packet. The material is counted as left out.
int refuseType(ReadState& state, int number, int type) {
  constexpr std::string_view line = "Material number $$$$$$$$ is not translated";
  if (hasName(type))
    say(asError, {line, "Type number $$$$ name $$$$$"}, number, type, typeName(type));
  else
    say(asFault, {line, "Type number $$$$ is unknown"}, number, type);
  state.leaveOut("materials");
  return 0;
}

int storeMaterial(ReadState& state, int type, const MaterialValues& values) {
  const int number = state.HEADER.ID;
  switch (type) {
    case isotropic:
      return state.store(isotropicMaterial(state, values));
    case anisotropicPlate:
      return state.store(plateMaterial(number, values));
    case anisotropicSolid:
      state.solidMaterials.insert(number);
      return state.store(solidMaterial(number, values));
    default:
      return refuseType(state, number, type);
  }
}

// Lists the values as they stand on the cards. Poisson's ratio may thus differ from the stored
// one, which can follow from the shear modulus. Other types get just their number and type.
void listMaterial(const ReadState& state, int type, const MaterialValues& values) {
  if (state.PRINTUNIT < 1) return;
  if (state.isFirstOfType()) printUnder(state.PRINTUNIT, "(/,1X,'  MAT-NO',2X,' TYPE ',/)", {});
  printUnder(state.PRINTUNIT, "(/,1X,I8,2X,A5)", {state.HEADER.ID, padded(typeName(type), 5)});
  if (type != isotropic) return;
  constexpr std::pair<std::string_view, std::size_t> rows[] = {
      {"RHO    =", MaterialValues::density},          {"DAMP   =", MaterialValues::damping},
      {"ALPHA  =", MaterialValues::thermalExpansion}, {"YOUNG  =", MaterialValues::youngsModulus},
      {"POISS  =", MaterialValues::poissonsRatio},    {"SHEAR  =", MaterialValues::shearModulus}};
  for (const auto& [label, place] : rows)
    printUnder(state.PRINTUNIT, "(1X,8X,2X,A10,2X,1PE12.3)", {padded(label, 10), values[place]});
}

}  // namespace

int PAPP03(WriteState& WRITE) { return errorReturnFrom("PAPP03", writeMaterials(WRITE)); }

int PAGP03(ReadState& READ) {
  const int number = READ.HEADER.ID;
  int type = READ.HEADER.IV;
  // Settled before the digest is taken: a packet with type 0 and one with type 1 are the same if
  // their values are.
  if (type == 0) {
    type = isotropic;
    say(asHarmless, "Material number $$$$$$$$ is assumed as $$$", number, "ISO");
  }
  MaterialValues values;
  READ.cards.reals(values.all().first<onFullCards>());
  READ.cards.next();
  values.all().back() = READ.cards.real();
  const std::string text = READ.isIntergraph() ? READ.cards.text(nameWidth) : "";
  if (READ.cards.status() != 0) return READ.cardFailure("PAGP03", "MISOSEL");
  if (READ.isIntergraph()) {
    say(asText, "Material       property $$$$$$$$ $$$$$$$$$$$$$$$$ translated", number, text);
  }

  // The name is not part of the digest: a packet that differs from the first only in its name
  // counts as a repetition, and its name is dropped.
  const std::uint64_t digest = digestOf(std::to_string(type), values.all());
  // If the number is there already, emplace leaves the first digest in place, and later packets
  // are compared with that.
  const auto [first, isNew] = READ.materialPackets.emplace(number, digest);
  if (!isNew && first->second == digest) return 0;
  // From here on the number counts as present for the elements that refer to it, even if
  // storeMaterial refuses its type.
  if (!READ.missing.addMaterial(number)) {
    say(asLost(0), "Material number $$$$$$$$ is defined once more: the first one holds", number);
    READ.leaveOut("second definitions of materials");
    return 0;
  }
  // A blank name is not stored; on writing, materialName then makes one from the number.
  if (const std::string name(trimmedBoth(text)); !name.empty())
    if (const int status = READ.storeText("TDMATER", {number}, name, {}); status != 0)
      return status;
  if (const int status = storeMaterial(READ, type, values); status != 0) return status;
  listMaterial(READ, type, values);
  return 0;
}

}  // namespace quandel
