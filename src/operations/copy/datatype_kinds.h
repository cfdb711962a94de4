// datatype_kinds.h: which datatypes belong to the model, to loads and to results.
#pragma once
#include <span>
#include <string_view>

#include "kiftool/datatype_dictionary.h"

namespace quandel {

inline bool isTextDatatype(const Datatype& datatype) { return datatype.flag2 != 0; }
inline std::span<const DatatypeKey> referenceKeys(const Datatype& datatype) {
  return datatype.keys.first(static_cast<std::size_t>(datatype.references));
}

// What results mean, not results of a result case.
inline bool isResultDescription(const Datatype& datatype) {
  return datatype.category == "RESU" && datatype.owner != RecordOwner::ResultCase;
}
inline bool isModelDatatype(const Datatype& datatype) {
  return datatype.category == "MODL" || isResultDescription(datatype);
}
inline bool isLoadDatatype(const Datatype& datatype) {
  return datatype.owner == RecordOwner::LoadCase;
}

}  // namespace quandel
