// model_to_stores.h: the current superelement's records into the stores. Each step answers a status
// and has told a failure.
//
// What WRITE adds stands in NODDAT and ELMDAT behind what the model has: orientation nodes, and the
// second halves of split beams. An element of type 0 is not written.
#pragma once
#include <string_view>
#include <vector>

#include "converters/ansys/element_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/write/element_properties.h"
#include "kiftool/model_records.h"
#include "kiftool/record_reader.h"

namespace quandel {

using AnsysElementSets = std::vector<AnsysElementSet>;  // by internal number, from 1

[[nodiscard]] int ANPINI();                              // the shared state as a run begins
[[nodiscard]] int ANPP01();                              // nodes and their boundary conditions
[[nodiscard]] int ANUPID(AnsysElementSets& SETS);        // element properties to real constants
[[nodiscard]] int ANPP03();                              // materials
[[nodiscard]] int ANPP02(const AnsysElementSets& SETS);  // elements; checkElements at its end

// An element and its references by its internal number. One without references has no material, no
// section and so on. Anything but 0 is told.
[[nodiscard]] int fetchElement(std::string_view step, int internal, RecordReader& reader,
                               GELMNT1& element, GELREF1& references);

constexpr int highestAnsysNumber = 2147483647;  // that an element or a node can have

// A beam with three nodes that has no beam section goes out as two straight ones: from its first
// node to the middle one, and from there to its last node. Answers the number of the second half,
// 0 for an element in one piece.
int secondHalfOf(int element);

// A node or an element of the suite by its internal number; null: the files have none.
const AnsysNode* nodeOf(int internal);
const AnsysElement* elementOf(int internal);
std::vector<int> directionsOf(int internal);  // of a node's freedoms (freedom_directions.h)
// The number of the axes of a whole element: the first one that there is, 0 none.
int axesOf(const GELREF1& references);

}  // namespace quandel
