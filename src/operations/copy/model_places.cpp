/*
 * Reads the hierarchy of a file into a map by reference and answers where a superelement stands in
 * it and whether two hierarchies agree. read has to come first and replaces what an earlier call
 * left. A file without hierarchy leaves the map empty, which the other methods accept.
 */
#include "operations/copy/model_places.h"

#include <algorithm>

#include "kiftool/record_reader.h"

namespace quandel {

ServiceStatus ModelPlaces::read(int file) {
  parts_.clear();
  int top = 0;
  const ServiceStatus there = useFirstSuperelement(file, top);
  isEmpty_ = isMissing(there);
  if (there || filledInputGroup(HIERARCH::datatype) == nullptr)
    return isEmpty_ ? ServiceStatus{} : there;
  const int status =
      forEachRecord<HIERARCH>([&](const HIERARCH& one) { parts_[one.reference] = one; });
  return {status, "GREC73"};
}

std::string ModelPlaces::placeOf(int reference) const {
  if (parts_.size() <= 1) return reference <= 1 ? "the only one" : "not there";
  auto one = parts_.find(reference);
  if (one == parts_.end()) return "not there";
  if (one->second.parent == 0) return "the top one";
  // Goes upwards and stops below the top, so a part directly under it is just "11.1".
  std::string place;
  // A damaged hierarchy may go round.
  for (std::size_t i = 0; i < parts_.size() && one != parts_.end() && one->second.parent != 0;
       ++i) {
    place += place.empty() ? "" : " of ";
    place += std::to_string(one->second.type) + "." + std::to_string(one->second.index);
    one = parts_.find(one->second.parent);
  }
  return place;
}

bool ModelPlaces::fits(const ModelPlaces& other) const {
  return std::ranges::all_of(parts_, [&](const auto& part) {
    const auto there = other.parts_.find(part.first);
    // Only references that both have can contradict each other, so an empty destination fits.
    if (there == other.parts_.end()) return true;
    const HIERARCH &one = part.second, &same = there->second;
    return one.type == same.type && one.index == same.index && one.parent == same.parent &&
           std::ranges::is_permutation(one.subordinates, same.subordinates);
  });
}

}  // namespace quandel
