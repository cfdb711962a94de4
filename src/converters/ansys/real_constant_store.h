// real_constant_store.h: real-constant sets and beam sections, in the order of their definition.
//
// A set is known by its number and its kind: one number may stand for a set and for a section.
#pragma once
#include <array>
#include <map>
#include <span>
#include <string>

#include "converters/ansys/element_types.h"
#include "converters/ansys/growable_store.h"

namespace quandel {

enum RealConstantCode : int {
  readSetCode = -1,  // a real-constant set that was read
  plainSet = 0,      // written as real constants; of a section: its subtype is not supported
  sectionI = 500,
  sectionL,
  sectionChannel,
  sectionPipe,
  sectionBox,
  sectionBar,  // QUAD
  sectionT,
  sectionRectangle,     // RECT
  sectionOfPipe,        // of the type PIPE, whose offsets have no location word
  sectionOfShell,       // its values: valuesOfLayer for each layer
  beamProperties = 510  // written as real constants of BEAM4 or BEAM44
};
enum RealConstantKind : int {  // WRITE also uses the suite's element type (10, 11, 15, 23)
  readRealConstants = -1,
  readSection = 23,
  pointMassKind = 600,
  thicknessKind = 620
};

constexpr std::size_t valuesOfLayer = 4;  // thickness, material, angle and integration points

struct RealConstantSet {
  int number = 0;
  int kind = 0;
  int code = plainSet;
  std::string name;        // at most 10 characters
  std::string offsetText;  // "USER": the offsets count
  std::vector<float> values;
  Vector3 offsets{};
  // READ: the numbers of the records that the set became. The same values mean different things to
  // different elements.
  static constexpr int impossible = -1;  // none could be made of it, which was told
  std::array<int, 6> records{};          // by AnsysPropertyUse
  std::map<int, int> masses;             // by the third key option of MASS21
  std::int64_t key() const { return pairKey(number, kind); }
  bool isSection() const { return code != plainSet && code != beamProperties; }
  float value(int place) const {  // from 1; 0 behind the last
    return place >= 1 && place <= static_cast<int>(values.size()) ? values[place - 1] : 0.0F;
  }
};
extern GrowableStore<RealConstantSet> RCDATA;
constexpr int usualRealConstants = 200;  // more of them: a warning, and all are kept

[[nodiscard]] int ALRCBD(long long CAPACITY);  // empties the store and makes room; 0 or outOfMemory
void DARCBD();                                 // empties it and gives its memory back
// Appends a set; texts are cut to their 10 characters.
[[nodiscard]] int PRCREC(RealConstantSet SET);
// Updates the set of this number and kind, or appends it. What is blank, without values or not
// above 0 leaves the stored field as it is; offsets go with their text.
[[nodiscard]] int URCREC(RealConstantSet SET);
RealConstantSet* GRCREC(int NUMBER, int KIND);  // null: none
// The place of the first set with the same kind, code and number of values, whose values and
// offsets differ by no more than the tolerance, or for small values that part of them. 0: none.
// Takes the same time however many sets there are. HASOFFSETS: the offsets count, also 0, which is
// the origin of a section; without them it has its centroid at the nodes.
int FRCREC(std::span<const float> VALUES, int KIND, int CODE, const Vector3& OFFSETS,
           bool HASOFFSETS = false);

// What is known of all sets together.
struct RealConstantHead {
  int highestNumber = 0;   // of plain sets and beam properties
  int highestSection = 0;  // of all others
  int sections = 0;        // how many others there are
  int mostValues = 0;      // of a set that is written as real constants: at least 6, 0 without any
  int currentSection = 0;  // that SECDATA and SECOFFSET belong to, 0: none
  // For FRCREC: the positions of sets by a sum of their numbers, those of a kind, a code and a
  // number of values apart from others.
  using Group = std::array<int, 3>;
  std::map<Group, std::multimap<double, int>> bySum;
  int indexed = 0;  // sets that are in it
};
extern RealConstantHead RCHEAD;
int GMXRCN();             // the highest number of plain sets and beam properties
int GMXSCN();             // the highest number of all others
int GCURSC();             // the section that SECDATA and SECOFFSET belong to, 0: none
void SCURSC(int NUMBER);  // makes a section that one

}  // namespace quandel
