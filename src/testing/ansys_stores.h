// ansys_stores.h: a fixture for tests of what READ ANSYS makes of its stores.
//
//   addNode(10, 0, 0, 0);
//   addElement({.number = 7, .type = beam4, .real = 3}, {10, 20});
//   addSet({.number = 3, .kind = readRealConstants, .values = {...}});
//   number();                                          // before any record is written
#pragma once
#include <algorithm>
#include <vector>

#include "converters/ansys/element_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/read/model_records.h"
#include "converters/ansys/read/reading_state.h"
#include "converters/ansys/real_constant_store.h"
#include "testing/toolkit_data.h"

namespace quandel {

// Fills the ANSYS stores directly, without an input file, so that a test can check the records
// made from them. The add helpers go through the store routines and expect status 0; referencesOf
// then reads a written record back.
class AnsysStores : public ToolkitData {
 protected:
  // These count from 1 in this order and have nothing to do with the digits in the names: beam4 is
  // 2, beam44 is 3.
  enum Slot : int { shell63 = 1, beam4, beam44, shell93, mass21, beam189, beam188, link8 };

  AnsysStores() {
    QDREAN();
    declareWrittenTypes();
  }
  static void addNode(int number, float x, float y, float z, Vector3 angles = {}) {
    AnsysNode node;
    node.number = number;
    node.place = {x, y, z};
    node.angles = angles;
    // A failed ASSERT leaves only this helper; the test that called it goes on.
    ASSERT_EQ(PNBREC(node), 0);
  }
  static void addElement(AnsysElement element, const std::vector<int>& nodes) {
    element.nodeCount = static_cast<int>(nodes.size());
    // The copy checks no bounds, so the list must fit into the element's node array.
    std::ranges::copy(nodes, element.nodes.begin());
    ASSERT_EQ(PEBREC(element), 0);
  }
  static void addSet(RealConstantSet set) { ASSERT_EQ(PRCREC(std::move(set)), 0); }
  static void addConstants(int number, std::vector<float> values) {
    RealConstantSet set;
    set.number = number;
    set.kind = readRealConstants;
    set.code = readSetCode;
    set.values = std::move(values);
    addSet(std::move(set));
  }
  static void addSection(int number, int code, std::vector<float> values) {
    RealConstantSet set;
    set.number = number;
    set.kind = readSection;
    set.code = code;
    set.values = std::move(values);
    addSet(std::move(set));
  }
  // What an element's GELREF1 refers to.
  static std::vector<double> referencesOf(int internal) {
    // Asks by internal number, not by the number given to addElement.
    return storedNumbers("GELREF1", {internal});
  }
};

}  // namespace quandel
