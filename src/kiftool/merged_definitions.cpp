/*
 * Fits the definitions of a merged file into the working file and keeps result records pointing at
 * the right ones. isNew finds a number for a definition, settle keeps the changed ones in
 * renumbered_, and repoint replaces the numbers in result records. Definitions therefore have to
 * come before the records that name them. If one is renumbered too late, cameTooLate_ tells it,
 * and after beginAnew the same file can be gone through again with the numbers already known.
 */
#include "kiftool/merged_definitions.h"

#include <algorithm>

#include "database/results/record.h"
#include "kiftool/record_references.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

constexpr std::string_view ofPoints = "RDPOINTS";
constexpr std::string_view definitions[] = {"RDNODRES", "RDNODREA", "RDNODBOC",
                                            "RDSTRESS", "RDSTRAIN", "RDFORCES",
                                            "RDELNFOR", "RDIELCOR", ofPoints};

template <class Number>
int elementOf(std::string_view name, std::span<Number> record) {
  return name == ofPoints && record.size() > 2 ? nearestInteger(record[2]) : 0;
}

}  // namespace

std::span<const std::string_view> MergedDefinitions::datatypes() { return definitions; }

bool MergedDefinitions::isDefinition(std::string_view name) {
  return std::ranges::find(definitions, name) != std::end(definitions);
}

template <class Number>
bool MergedDefinitions::isNew(std::string_view name, std::span<Number> definition) {
  // Taken from the table above and not from the argument, as the view goes into a key of
  // renumbered_ and must outlive the call. The name has to be one of these definitions.
  const std::string_view datatype = *std::ranges::find(definitions, name);
  if (definition.size() < 2) return false;
  const int element = elementOf(name, definition), wanted = nearestInteger(definition[1]);
  const auto isSame = [&](int length) {
    return length == std::ssize(definition) &&
           std::equal(definition.begin() + 2, definition.end(), there_.begin() + 2,
                      [](Number one, float other) { return static_cast<float>(one) == other; });
  };
  int number = wanted, length = 0;
  // The wanted number is tried first, then 1, 2, 3 and so on, up to a free one or one with the
  // same contents. If 4 and 1 hold something else and 2 is free, 4 becomes 2, also in the
  // definition itself. The caller has to store it before asking for the next one, or 2 may be
  // given out twice.
  for (int next = 1;; ++next) {
    const int status = name == ofPoints ? fetchWhole(name, {number, element}, there_, length)
                                        : fetchWhole(name, {number}, there_, length);
    const bool isFree = status != 0, isThere = !isFree && isSame(length);
    if (isFree || isThere) {
      settle({datatype, wanted, element}, number);
      definition[1] = number;
      return isFree;
    }
    number = next;
  }
}

void MergedDefinitions::settle(const Key& definition, int number) {
  const auto known = renumbered_.find(definition);
  // On a second pass 4 finds its own copy at 2 again: nothing changes, and nothing came too late.
  if ((known == renumbered_.end() ? definition.number : known->second) == number) return;
  renumbered_[definition] = number;
  cameTooLate_ = cameTooLate_ || isNamed_[definition.datatype];
}

void MergedDefinitions::beginAnew() {
  // renumbered_ stays, as the second pass needs it from its first record on.
  cameTooLate_ = false;
  isNamed_.clear();
  areNoted_ = false;
}

auto MergedDefinitions::referencesOf(std::string_view name) const -> const std::vector<Reference>& {
  if (ofLatest_ != nullptr && name == latest_) return *ofLatest_;
  latest_ = name;
  areNoted_ = false;
  const auto known = references_.find(name);
  // Pointers into a std::map stay valid when others are inserted, so ofLatest_ may be kept.
  if (known != references_.end()) return *(ofLatest_ = &known->second);
  std::vector<Reference>& references = references_[latest_];
  const Datatype* const datatype = datatypeNamed(name);
  for (const DatatypeKey& key :
       datatype == nullptr ? std::span<const DatatypeKey>() : datatype->crossReferences) {
    if (const Datatype* definition = definitionNamed(key.kind))
      references.push_back({definition->name, key.position});
  }
  return *(ofLatest_ = &references);
}

template <class Number>
void MergedDefinitions::repoint(std::string_view name, std::span<Number> record) const {
  const std::vector<Reference>& references = referencesOf(name);
  if (areNoted_ && renumbered_.empty()) return;
  areNoted_ = true;
  for (const auto& [definition, position] : references) {
    if (position > std::ssize(record)) {
      areNoted_ = false;
      continue;
    }
    isNamed_[definition] = true;
    Number& number = record[position - 1];
    const int element = definition == ofPoints ? nearestInteger(record[2]) : 0;
    // Looked up by the number in the merged file, so a record may pass here just once: with 4 to 2
    // and 2 to 5, a second time would make 5 of 4.
    const auto found = renumbered_.find({definition, nearestInteger(number), element});
    if (found != renumbered_.end()) number = found->second;
  }
}

template bool MergedDefinitions::isNew(std::string_view, std::span<float>);
template bool MergedDefinitions::isNew(std::string_view, std::span<double>);
template void MergedDefinitions::repoint(std::string_view, std::span<float>) const;
template void MergedDefinitions::repoint(std::string_view, std::span<double>) const;

}  // namespace quandel
