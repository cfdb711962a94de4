// reading_state.h: what the steps of READ ANSYS share beside the stores.
//
// External numbers become internal ones through the stores (GNBINT, AnsysElement::internal).
// Records go to the working data base through kiftool/record_writer.h, which reports with ANEMSG:
// RecordWriter writer(ANEMSG).
#pragma once
#include <cstdint>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "converters/ansys/element_store.h"
#include "converters/ansys/node_places.h"

namespace quandel {

constexpr int readingInterrupted = -1;  // by the user: the status of a step

struct AnsysReadingState {
  int loadStep = 1;             // the load case of every load that is read
  bool areForcesAdded = false;  // to those that a node was given before (FCUM)
  bool areLoadsForgotten = false, areAccelerationsForgotten = false;  // by the file (LSCLEAR)
  bool hasOwnNumber = false;  // the load step file: ANSYS wrote it, with all supports of the step
  static constexpr int unknownSystem = -1;
  int nodeSystem = 0;  // the coordinate system of typed nodes
  int properties = 0;  // property numbers given so far
  int elements = 0;    // with an internal number
  // What holds nodes in all load cases: how many freedoms along and about the axes, and the load
  // case of all files that gave some, 0 for several.
  struct Supports {
    int along = 0, about = 0, loadCase = 0;
  } supports;
  // Told once each: real-constant sets and sections (their keys) and materials that elements refer
  // to and the file does not define.
  std::unordered_set<std::int64_t> missingSets;
  std::unordered_set<int> missingMaterials;
  bool hasLoads = false;                  // the model file, or supports
  bool toldOtherProperties = false;       // of materials, that no structure needs
  std::unordered_set<int> massMaterials;  // numbers that point masses were given
  // A temperature of the whole model is a load where it is not the reference of a material.
  struct Temperatures {
    float reference = 0;                        // TREF
    std::optional<float> uniform;               // BFUNIF or TUNIF; none: the reference
    std::unordered_map<int, float> ofMaterial;  // the references that they have of their own
    bool areNew = true;                         // not compared yet
  } temperatures;
  // The new numbers of nodes and elements whose own number a record can't tell exactly.
  std::unordered_map<int, int> nodeNumbers, elementNumbers;
  // What the next element that is given by its nodes alone will have.
  AnsysElement current{.material = 1, .type = 1, .real = 1, .section = 1};
  // As members of a component; all of them to begin with.
  struct Selection {
    bool isKnown = true;
    std::vector<int> members{1, -2147483647};
  };
  Selection selectedNodes, selectedElements;
  struct Places {
    int nodes = 0;  // of the store, that are in it
    AtPlaces<int> numbers;
  } places;
};
extern AnsysReadingState ANSREAD;
void QDREAN();  // the shared state as a run begins

// What GELREF1 of the element being written will refer to; 0: none. ANWGMT begins it.
struct AnsysElementReferences {
  int element = 0;  // its internal number
  int material = 0;
  int property = 0;
  int fixation = 0;
  std::array<int, 2> eccentricities{};  // of both ends
  int transformation = 0;
};

}  // namespace quandel
