// read_state.h: what READ of a neutral file knows while it runs. It serves one READ; nothing of it
// is stored.
#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "converters/far_places.h"
#include "converters/neutral/intergraph/section_units.h"
#include "converters/neutral/load_set_supports.h"
#include "converters/neutral/missing_parts.h"
#include "converters/neutral/neutral_cards.h"
#include "converters/neutral/translation.h"

namespace quandel {

// From external numbers, those of the file, to internal ones: 1, 2, 3 ... in the order of reading.
// Both lookups take the same time however large the model is, whenever they are made.
class NumberMap {
 public:
  enum Outcome { unknown, found, leftOut, ambiguous };
  struct Answer {
    Outcome outcome = unknown;
    int internal = 0;  // 0 unless found
  };
  void add(int external, int internal);  // a number that comes twice is ambiguous
  void addLeftOut(int external);         // the file has it, the model does not
  Answer find(int external) const;

 private:
  int& place(int external);
  std::vector<int> dense_;  // by external number: 0 unknown, -1 left out, -2 ambiguous
  std::unordered_map<int, int> sparse_;
  long long added_ = 0;
};

// Which elements refer to a property. They come in the order in which they were added.
class ElementsBySection {
 public:
  void add(int property, int element);
  const std::vector<int>& of(int property) const;
  void setComplete(int element);               // its property has been read
  std::map<int, int> withoutProperty() const;  // how many elements, by property
  int highest() const { return highest_; }     // property

 private:
  std::unordered_map<int, std::vector<int>> lists_;
  int highest_ = 0;
  std::vector<bool> isComplete_;  // by element
};

// A frame packet (UNEUB05).
enum FrameType { rectangular = 1, cylindrical = 2, spherical = 3 };
struct CoordinateFrame {
  int type = rectangular;
  std::array<float, 3> origin{};   // A
  std::array<float, 3> onAxis{};   // B, on the local 3-axis
  std::array<float, 3> inPlane{};  // C, in the 1-3 plane
  std::array<float, 9> matrix{};   // R1 to R9
};

// A distributed load that some slot of its load set wants (UNEUB06).
struct KeptLoad {
  int loadSet = 0, element = 0;     // element: internal
  int kind = 0;                     // 0 line load, else surface load
  int perElement = 0, perNode = 0;  // flags: values for the whole element, for each flagged node
  std::array<std::int8_t, 6> components{};
  std::array<std::int8_t, 8> nodes{};
  int face = 0;
  std::vector<float> values;
};

// Coefficients that one node pair's freedoms have in each other (UNEUB14).
struct NodeDependency {
  int dependentNode = 0, independentNode = 0;          // internal
  int terms = 0;                                       // as counted while reading
  std::array<std::array<float, 6>, 6> coefficients{};  // [dependent freedom - 1][independent - 1]
};

// Geometry kinds, the last digit of their packets.
enum GeometryKind : int { lineGeometry = 2, patchGeometry = 3, hyperpatchGeometry = 4 };
struct GeometryNode {  // UNEUB42 to 44
  int node = 0;        // internal
  std::array<float, 3> parameters{};
};
struct MeshedGeometry {
  std::vector<float>
      coefficients;  // UNEUB32 to 34: 12, 48 or 192; empty when the packet is missing
  std::vector<GeometryNode> nodes;  // by entry number - 1
};
struct ElementGeometry {  // UNEUB45
  int geometry = 0, kind = 0;
  std::vector<int> entries;  // of the element's nodes in the neutral file's order
};

class ReadState : public NeutralTranslation {
 public:
  ReadState(int fileType, int unit) : NeutralTranslation(fileType), cards(unit) {}

  CardReader cards;  // HEADER of the base class is the packet in hand, COUNTS includes it

  // --- the dialogue's answers
  int PRINTUNIT = 0;  // of the listings, 0 none
  int SETYPE = 1;     // superelement type
  bool isSuperelementAnalysis = true;
  int DOFCHOICE = 3;  // 1: three degrees of freedom, 2: six, 3: as the file says
  int HIGHESTLC = 0;  // load set chosen

  // --- the model so far, beside nodes and elements of the base class. The node and element readers
  // add through addNode, addElement and leaveOutElement; nobody else needs to count.
  struct {
    int nodes = 0, elements = 0, materials = 0, properties = 0, frames = 0;
  } announced;  // by the summary packet
  NumberMap nodeNumbers, elementNumbers;
  std::unordered_map<int, ExactPlace> farPlaces;  // of internal nodes
  ElementsBySection elementsBySection;
  int fixations = 0, eccentricities = 0, unitVectors = 0;  // numbers given out
  std::optional<std::map<int, int>> loadSets;              // of the file: loadSetsInFile
  int retainedSupports = 0, supportsNotChosen = 0;         // degrees of freedom
  SectionUnits sectionUnits;                               // of sections from a library
  int nodeMasses = 0;                                      // elements that became BNMASS
  bool nodeMassSwitch = false;                             // no command sets it
  std::unordered_set<int> solidMaterials;                  // anisotropic, of MORSSOL
  int highestFrame = 0;  // of the frame packets and of those made since
  MissingParts missing;
  LoadSetSupports supportsOfSets;
  // Digests of the packets that were taken, since a file may repeat them: of materials by number,
  // of properties by number, shape, nodes and configuration.
  std::unordered_map<int, std::uint64_t> materialPackets;
  std::map<std::array<int, 4>, std::uint64_t> propertyPackets;

  // --- in place of scratch groups
  std::unordered_map<int, CoordinateFrame> frames;  // by number
  std::vector<KeptLoad> keptLoads;
  // By load case of the working file, then by internal node.
  std::unordered_map<int, std::unordered_map<int, float>> nodeTemperatures;
  std::set<std::pair<int, int>> elementTemperatures;  // load case and internal element
  // Flags of the displacements that were stored, by load case and internal node.
  std::unordered_map<int, std::unordered_map<int, std::array<bool, 6>>> nodeDisplacements;
  std::vector<NodeDependency> dependencies;  // in the order in which the pairs were met
  std::unordered_map<std::uint64_t, std::size_t> dependencyOfPair;
  std::array<std::unordered_map<int, MeshedGeometry>, 5> geometries;  // [GeometryKind], by number
  std::unordered_map<int, ElementGeometry> elementGeometries;         // by internal element
  bool needsGeometry = false;                                         // for some slot

  int addNode(int external, const ModelNode& node);  // answer the internal number
  ExactPlace exactPlace(int node) const;             // as the file has it, far from the origin
  int addElement(int external, const ModelElement& element);
  void leaveOutElement(int external);  // no counterpart; loads on it are dropped, too
  // What a packet in hand does for the elements that refer to it: now, or at the end of the file
  // when some of them are still to come.
  [[nodiscard]] int forElements(std::function<int()> work);
  [[nodiscard]] int doForLateElements();
  // Of a property packet: its own number, or a free one when another packet had that.
  struct Section {
    int number = 0;
    bool isFurther = false;  // the property had a packet before
  };
  Section takeSection(int property);
  int nextElement() const { return static_cast<int>(elements.size()) + 1; }

  // The internal number of a node. An unknown one is reported and answers fatalInconsistency.
  [[nodiscard]] int findNode(int external, std::string_view datatype, int& internal) const;
  // The same for an element. For one that was left out the message is written, too, but the answer
  // is 0 with `internal` 0: the caller drops its entry and goes on.
  [[nodiscard]] int findElement(int external, std::string_view datatype, int& internal);

  // Reals on cards of their own. Writers put an empty card in the place of an empty list, or none.
  void takeValues(std::span<float> values);
  // Reports a failure of `cards` with its place in the file; answers its status.
  int cardFailure(std::string_view routine, std::string_view datatype) const;
  // Ends the message that the caller has put as one about a bad packet; answers fatalInconsistency.
  int inconsistent(std::string_view routine, std::string_view datatype) const {
    return report(fatalInconsistency, routine, datatype);
  }
  // Whether the packet in hand is the first one of its type: listings begin with a heading.
  bool isFirstOfType() const { return COUNTS[HEADER.IT] == 1; }
  // The same for packets of which only some are listed: true once for each type.
  bool beginsListing() { return !std::exchange(isListed_[HEADER.IT], true); }

 private:
  std::array<bool, 100> isListed_{};
  std::set<int> sections_;  // taken
  std::unordered_set<int> properties_;
  std::vector<std::pair<PacketHeader, std::function<int()>>> forLateElements_;
};

}  // namespace quandel
