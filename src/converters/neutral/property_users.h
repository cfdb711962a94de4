// property_users.h: what needs a section or material: property identifiers when a model is written,
// elements when it is read.
#pragma once
#include <functional>
#include <span>
#include <string_view>

#include "converters/neutral/property_ids.h"

namespace quandel {

class ReadState;
struct GELREF1;

struct PropertySource {
  std::string_view datatype;  // GPIPE, GELTH, MISOSEL ...
  PropertyKind kind = beamProperty;
  int number = 0;  // of the section or material
};

// Calls `write` once for each identifier whose property this is, and reports it. Those are done
// then: another record of the same section writes no second packet. A source that nobody uses is
// told. 0 or what `write` answered.
[[nodiscard]] int writeForUsers(WriteState& state, const PropertySource& source,
                                const std::function<int(const PropertyUse&)>& write);
// Tells what the file has no packet for in the end.
void tellUnwrittenProperties(WriteState& state);
// Names sections whose general properties (GBEAMG) tell another beam than the shape that the file
// has for them.
[[nodiscard]] int tellPropertiesBesideShapes(WriteState& state,
                                             std::span<const std::string_view> shapes);
// Names the groups of sections whose shape the file cannot tell.
[[nodiscard]] int tellShapesLeftOut(WriteState& state, std::initializer_list<std::string_view>);

// Gives an element that refers to a property its material and section, 0 for none. GELREF1 as it is
// then.
[[nodiscard]] int completeReferences(ReadState& state, int element, int material, int section,
                                     GELREF1& references);

}  // namespace quandel
