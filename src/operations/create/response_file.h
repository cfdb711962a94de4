// response_file.h: the file that tells how a structure responds to waves.
#pragma once
#include <optional>
#include <vector>

#include "operations/create/case_results.h"
#include "operations/create/created_file.h"
#include "operations/create/dynamic_case_order.h"

namespace quandel {

inline constexpr ResultType responseTypes[] = {
    {"ELEMENT-FORCES", "RDFORCES", "RVFORCES", 6, elementPoint},
    {"ELEMENT-STRESSES", "RDSTRESS", "RVSTRESS", 4, elementPoint},
    {"NODAL-DISPLACEMENTS", "RDNODRES", "RVNODDIS", 1, nodePoint},
};

// A component of an element or node.
struct Response {
  enum Type : int { forces = 1, stresses, displacements };  // places in the table above
  int resultType = 0;
  int external = 0, internal = 0;
  int component = 0;       // its code
  bool isMeasure = false;  // formed from the tensor: a stored component can have the same code
  const ResultType& type() const { return responseTypes[resultType - 1]; }
};
struct ResponseValue {
  int point = 0;
  float re = 0, im = 0;
};

// The file of the waves and the responses to them, in one of two forms. False after a failure,
// which was told.
struct ResponseFile {
  CreatedFile file;
  bool isTorf;
  int responses = 0;  // that have a number
  int written = 0;    // of them

  // What stands in front of the responses.
  bool begin(const std::vector<DynamicCase>& cases);
  // VALUES: one for each case that has the point.
  bool store(const Response& response, const std::vector<DynamicCase>& cases,
             const std::vector<std::optional<ResponseValue>>& values);
};

}  // namespace quandel
