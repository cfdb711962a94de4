// model_records.h: the stores as records of the working data base. Each step answers a status and
// has told a failure.
#pragma once
#include <span>

#include "converters/ansys/element_store.h"
#include "converters/ansys/read/reading_state.h"

namespace quandel {

[[nodiscard]] int ANWHEA(int SUPERELEMENTTYPE);  // IDENT and DATE, before the file is read
// Internal numbers 1 to n, in store order, of what will be converted: checkElements marks the nodes
// of elements, then those with loads or supports are marked, then ANNNUM and ANENUM count.
void ANINUM();
void ANNNUM();  // nodes; those that nothing uses are told
void ANENUM();  // elements with a counterpart; of a number given twice the first one
// All records in their order; behind a loadstep file those of loads alone.
[[nodiscard]] int ANEMIT(bool LOADSONLY);

[[nodiscard]] int ANWNOD();  // GNODE and GCOORD
// The elements with all they refer to, from GELMNT1 to GELREF1. One whose property is missing is
// written with property 0, and told.
[[nodiscard]] int ANWELM();
// NODES: internal numbers in the suite's order. Begins the element's references.
[[nodiscard]] int ANWGMT(const AnsysElement& ELEMENT, std::span<const int> NODES,
                         AnsysElementReferences& REFERENCES);
[[nodiscard]] int ANWGRF(const AnsysElementReferences& REFERENCES);

}  // namespace quandel
