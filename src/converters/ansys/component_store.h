// component_store.h: named lists of nodes or elements: components of ANSYS, sets of the suite.
#pragma once
#include <string>

#include "converters/ansys/growable_store.h"
#include "converters/ansys/write/packet_report.h"

namespace quandel {

struct AnsysComponent {
  std::string name;
  std::string kind;  // "node" or "elem", in any case
  // Numbers; -e behind a number stands for all from that number to e.
  std::vector<int> members;
};
extern GrowableStore<AnsysComponent> CMBLOCKS;

[[nodiscard]] int ALCMBD(long long CAPACITY);  // empties the store and makes room; 0 or outOfMemory
void DACMBD();                                 // empties it and gives its memory back
[[nodiscard]] int PCMREC(AnsysComponent COMPONENT);  // appends one; 0 or outOfMemory
// WRITE: all components to the ANSYS file.
[[nodiscard]] int WCMDAT(int UNIT, AnsysCounts& COUNTS);
// READ: all components to the working data base. Nodes and elements must have their internal
// numbers.
[[nodiscard]] int ANWSET();

}  // namespace quandel
