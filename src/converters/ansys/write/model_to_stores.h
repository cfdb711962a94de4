// model_to_stores.h: the current superelement's records into the stores. Each step answers a status
// and has told a failure.
#pragma once
#include <vector>

namespace quandel {

// The set or section number of each element by its internal number (place 0 is unused).
constexpr int noProperty = -99;  // an element of unknown type, without material or without geometry
using AnsysElementSets = std::vector<int>;

[[nodiscard]] int ANPINI();                              // the shared state as a run begins
[[nodiscard]] int ANUPID(AnsysElementSets& SETS);        // element properties to real constants
[[nodiscard]] int ANPP03();                              // materials
[[nodiscard]] int ANPP01();                              // nodes and their boundary conditions
[[nodiscard]] int ANPP02(const AnsysElementSets& SETS);  // elements; checkElements at its end

}  // namespace quandel
