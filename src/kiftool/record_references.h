// record_references.h: what the numbers of a record refer to, as the datatype table tells it. The
// kinds have their names in datatype_dictionary.h.
#pragma once
#include <algorithm>
#include <cstddef>
#include <span>
#include <string_view>

#include "database/results/record.h"
#include "kiftool/datatype_dictionary.h"

namespace quandel {

// Calls function(const DatatypeKey&, Number&) for each number that refers to something; 0 and less
// refer to nothing. Number may be const.
template <class Number, class Function>
void forEachReference(const Datatype& datatype, std::span<Number> record,
                      const Function& function) {
  const auto has = [&](int position) {
    return position >= 1 && static_cast<std::size_t>(position) <= record.size();
  };
  const auto whole = [&](int position) {
    return has(position) ? nearestInteger(record[position - 1]) : 0;
  };
  for (const auto keys : {datatype.keys, datatype.crossReferences}) {
    for (const DatatypeKey& key : keys) {
      if (!has(key.position) || key.kind == "NAME") continue;
      if (key.conditionAt > 0 && whole(key.conditionAt) != key.conditionIs) continue;
      std::size_t left = 1;
      if (key.step > 0) left = key.countAt > 0 ? std::max(whole(key.countAt), 0) : record.size();
      for (std::size_t at = key.position - 1; at < record.size() && left > 0; --left) {
        if (record[at] > 0) function(key, record[at]);
        at += std::max(key.step, 1);
      }
    }
  }
}

// Gives the numbers of a kind what renewed(int) answers for them. A record tells whole numbers up
// to 16,777,216.
template <class Number, class Renewal>
void renumber(const Datatype& datatype, std::string_view kind, std::span<Number> record,
              const Renewal& renewed) {
  forEachReference(datatype, record, [&](const DatatypeKey& key, Number& number) {
    if (key.kind == kind) number = static_cast<Number>(renewed(nearestInteger(number)));
  });
}

// Whether a number of a record, from 0, refers to something.
inline bool refersAt(const Datatype& datatype, std::span<const float> record, std::size_t place) {
  bool refers = false;
  forEachReference(datatype, record, [&](const DatatypeKey&, const float& number) {
    refers = refers || &number == &record[place];
  });
  return refers;
}

// Whether records of a datatype refer to things of a kind.
inline bool refersTo(const Datatype& datatype, std::string_view kind) {
  const auto isMeant = [&](const DatatypeKey& key) { return key.kind == kind; };
  return std::ranges::any_of(datatype.keys, isMeant) ||
         std::ranges::any_of(datatype.crossReferences, isMeant);
}
// Whether they do so in places that nothing tells: a command that would have to renumber them
// can't, and says so.
inline bool hidesReferences(const Datatype& datatype, std::string_view kind) {
  return std::ranges::any_of(datatype.crossReferences, [&](const DatatypeKey& key) {
    return key.kind == kind && key.position < 0;
  });
}

// The definition of results that a kind of number names; null: it names something else.
inline const Datatype* definitionNamed(std::string_view kind) {
  for (const Datatype& datatype : KIFDICT()) {
    if (datatype.owner == RecordOwner::Definition && datatype.keys.front().kind == kind)
      return &datatype;
  }
  return nullptr;
}

}  // namespace quandel
