// data_group_catalogue.h: the predefined datatypes of Interface Files. Free of dependencies.
//
// A code is 100 x precision class + 10 x record type + number of reference values.
#pragma once
#include <string_view>

namespace quandel {

struct CataloguedGroup {
  std::string_view name;  // empty: a free position
  int code = 0;
};
const CataloguedGroup* cataloguedGroup(std::string_view name);  // null when unknown

constexpr int referenceCount(int code) { return code % 10; }
constexpr int recordType(int code) { return code % 100 / 10; }
constexpr int precisionClass(int code) { return code / 100 > 1 ? code / 100 : 1; }

}  // namespace quandel
