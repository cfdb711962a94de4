// datatype_kinds.h: which datatypes belong to the model, to loads and to results.
#pragma once
#include <algorithm>
#include <span>
#include <string_view>

#include "kiftool/datatype_dictionary.h"

namespace quandel {

inline bool isTextDatatype(const Datatype& datatype) { return datatype.flag2 != 0; }
inline std::span<const DatatypeKey> referenceKeys(const Datatype& datatype) {
  return datatype.keys.first(static_cast<std::size_t>(datatype.references));
}
inline bool hasReferenceKey(const Datatype& datatype, std::string_view kind) {
  return std::ranges::find(referenceKeys(datatype), kind, &DatatypeKey::kind) !=
         referenceKeys(datatype).end();
}

// What results mean, not results of a result case.
inline bool isResultDescription(const Datatype& datatype) {
  const auto& others = datatype.crossReferences;
  return datatype.category == "RESU" && !hasReferenceKey(datatype, "IRES") &&
         std::ranges::find(others, std::string_view("IRES"), &DatatypeKey::kind) == others.end();
}
inline bool isModelDatatype(const Datatype& datatype) {
  return datatype.category == "MODL" || isResultDescription(datatype);
}
inline bool isLoadDatatype(const Datatype& datatype) { return datatype.category == "LOAD"; }

}  // namespace quandel
