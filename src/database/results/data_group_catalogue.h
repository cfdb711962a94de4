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

// Types of records; docs/interface-file.md tells how each stands on a file.
enum RecordType : int {
  userNumberType = 3,  // number 2 is the user's, and number 3 the reference
  textType = 4,
  chainedType = 5  // several records of the same references form a chain
};
constexpr bool beginsWithCount(int recordType) { return recordType < 2; }

constexpr int referenceCount(int code) { return code % 10; }
constexpr int recordType(int code) { return code % 100 / 10; }
constexpr int precisionClass(int code) { return code / 100 > 1 ? code / 100 : 1; }

}  // namespace quandel
