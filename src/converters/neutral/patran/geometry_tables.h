// geometry_tables.h: the geometry on which a mesh was made, for loads in its directions.
#pragma once

namespace quandel {

class ReadState;

[[nodiscard]] int NEUB34(ReadState& READ);  // patches and hyperpatches (33, 34): READ.geometries
[[nodiscard]] int NEUB44(ReadState& READ);  // their nodes (43, 44)
[[nodiscard]] int PAGP45(ReadState& READ);  // the geometry of elements (45): READ.elementGeometries

}  // namespace quandel
