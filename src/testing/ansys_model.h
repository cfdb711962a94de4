// ansys_model.h: a fixture with a small model in the working data base, for tests of WRITE ANSYS.
//
//   const int node = addNode(10, 0, 0, 0);              // answers its internal number
//   const int beam = addElement(7, kavelBeam, {1, 2}, {.material = 1, .section = {3}});
//   fillStores();                                       // up to the elements
#pragma once
#include <string>
#include <vector>

#include "converters/ansys/element_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/real_constant_store.h"
#include "converters/ansys/write/model_to_stores.h"
#include "converters/ansys/write/packet_report.h"
#include "kiftool/record_writer.h"
#include "testing/scratch_lines.h"
#include "testing/toolkit_data.h"

namespace quandel {

class AnsysModel : public ToolkitData {
 protected:
  RecordWriter records;
  AnsysCounts counts{};

  int addNode(int number, float x, float y, float z, int freedoms = 6, int directions = 123456) {
    ++nodes_;
    EXPECT_TRUE(records.store(GNODE{number, nodes_, freedoms, directions}));
    EXPECT_TRUE(records.store(GCOORD{.node = nodes_, .x = x, .y = y, .z = z}));
    return nodes_;
  }
  int addElement(int number, int type, std::vector<int> nodes, GELREF1 references) {
    references.element = ++elements_;
    EXPECT_TRUE(records.store(
        GELMNT1{.number = number, .internal = elements_, .type = type, .nodes = std::move(nodes)}));
    EXPECT_TRUE(records.store(references));
    return elements_;
  }
  void fillStores() {
    AnsysElementSets sets;
    ASSERT_EQ(ANPINI(), 0) << messages.text();
    ASSERT_EQ(ANPP01(), 0) << messages.text();
    ASSERT_EQ(ANUPID(sets), 0) << messages.text();
    ASSERT_EQ(ANPP03(), 0) << messages.text();
    ASSERT_EQ(ANPP02(sets), 0) << messages.text();
  }
  // The lines that a writer writes.
  template <class Write>
  std::vector<std::string> written(Write write) {
    ScratchLines file;
    EXPECT_EQ(write(file.unit, counts), 0) << messages.text();
    return file.lines();
  }
  // The set or section of an element, by the element's number.
  static const RealConstantSet& setOf(int element) {
    const AnsysElement& stored = *GEBREC(element);
    const int number = stored.section > 0 ? stored.section : stored.real;
    for (const RealConstantSet& set : RCDATA) {
      if (set.number == number && set.isSection() == (stored.section > 0)) return set;
    }
    static const RealConstantSet none;
    return none;
  }

 private:
  int nodes_ = 0, elements_ = 0;
};

}  // namespace quandel
