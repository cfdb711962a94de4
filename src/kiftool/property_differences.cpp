/*
 * Finds materials, sections, thicknesses and supports that differ between the model in the input
 * file and records handed in from elsewhere. For each superelement, readModel fills records_,
 * compare ticks off one stored record per record it is given, and endSuperelement moves the
 * numbers that found no partner from found_ to different_. They have to run in that order, as
 * endSuperelement empties records_. At the end tell puts what has gathered over the superelements
 * into one warning.
 */
#include "kiftool/property_differences.h"

#include <algorithm>
#include <cmath>

#include "database/results/read_in_sequence.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"
#include "kiftool/groups_there.h"
#include "kiftool/record_references.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

// Key positions count from 1. The caller must have ruled out a datatype without keys, as kindOf
// does; a record too short for its key gets number 0.
int numberOf(const Datatype& datatype, std::span<const float> record) {
  const std::size_t place = datatype.keys.front().position;
  return place <= record.size() ? nearestInteger(record[place - 1]) : 0;
}

}  // namespace

PropertyDifferences::Kind PropertyDifferences::kindOf(const Datatype& datatype) {
  constexpr int isText = 1;
  if (datatype.owner != RecordOwner::Model || datatype.flag2 == isText || datatype.keys.empty())
    return None;
  const std::string_view key = datatype.keys.front().kind;
  if (key == "MATE") return Material;
  // Thicknesses share the section key, so only the name tells them apart. Supports below are known
  // by name alone.
  if (key == "SECT") return datatype.name == "GELTH" ? Thickness : Section;
  const bool holdsNodes =
      datatype.name == "BNBCD" || datatype.name == "BLDEP" || datatype.name == "BNIEQ";
  return holdsNodes ? Support : None;
}

bool PropertyDifferences::isProperty(const Datatype& datatype) { return kindOf(datatype) != None; }

// Returns 0 when each wanted group was read to its end, otherwise the status that stopped it, with
// the records read so far kept. The datatype's address is part of the key in records_, so compare
// finds a record only if it is given the same Datatype object.
int PropertyDifferences::readModel(bool (*isWanted)(const Datatype&)) {
  records_.clear();
  areThere_ = areCompared_ = {};
  std::vector<const Datatype*> there;
  forEachGroupThere(inputFile().unit, [&](const Datatype& datatype, const DataGroup&) {
    if (isProperty(datatype) && (isWanted == nullptr || isWanted(datatype)))
      there.push_back(&datatype);
  });
  std::vector<float> record;
  for (const Datatype* datatype : there) {
    std::string name(datatype->name);
    int status = SFIR73(name, 0);
    for (int length = 0; status == 0;) {
      status = readWhole(baseReading, name, record, length).status;
      if (status != 0) break;
      const auto numbers = std::span<const float>(record).first(std::max(length, 0));
      records_[{datatype, numberOf(*datatype, numbers)}].push_back(
          {{numbers.begin(), numbers.end()}});
      areThere_[kindOf(*datatype)] = true;
    }
    if (status != endOfDataGroup) return status;
  }
  return 0;
}

// Either tolerance is enough: with a relative one of 0.01, 200 and 201 agree, since 1 <= 2.01. A
// cell that refers to another record must match exactly, because a nearby number there means
// something else. Cell 0, the length, is skipped, so {5, 7, 1, 2, 0} equals {4, 7, 1, 2}.
bool PropertyDifferences::areSame(const Datatype& datatype, std::span<const float> one,
                                  std::span<const float> other) const {
  const auto number = [](std::span<const float> record, std::size_t i) {
    return i < record.size() ? record[i] : 0.0F;  // what is missing behind a record is 0
  };
  for (std::size_t i = 1; i < std::max(one.size(), other.size()); ++i) {
    const float mine = number(one, i), its = number(other, i);
    if (mine == its) continue;
    const float difference = std::abs(mine - its);
    const bool isWithin = difference <= absolute_ ||
                          difference <= relative_ * std::max(std::abs(mine), std::abs(its));
    // Only the longer record has the cells at the end, so that one is asked.
    if (!isWithin || refersAt(datatype, i < one.size() ? one : other, i)) return false;
  }
  return true;
}

void PropertyDifferences::compare(const Datatype& datatype, std::span<const float> record) {
  const Kind kind = kindOf(datatype);
  if (kind == None) return;
  areCompared_[kind] = true;
  const int number = numberOf(datatype, record);
  const auto there = records_.find({&datatype, number});
  if (there != records_.end()) {
    for (Record& one : there->second) {
      // A stored record is used up by its first match, so two equal records need two equal
      // partners in the model.
      if (one.isFound || !areSame(datatype, one.numbers, record)) continue;
      one.isFound = true;
      return;
    }
  }
  found_[kind].insert(number);
}

void PropertyDifferences::endSuperelement(const std::string& name) {
  // A material that nothing uses makes no difference; a node that is held does.
  for (const auto& [place, records] : records_) {
    // compare only notices records that the model lacks. This catches the other direction,
    // supports of the model that were never matched.
    if (kindOf(*place.first) == Support &&
        !std::ranges::all_of(records, [](const Record& one) { return one.isFound; }))
      found_[Support].insert(place.second);
  }
  bool areDifferent = false;
  // None is the last Kind and serves as the number of real ones here and in tell, whose words
  // follow the same order.
  for (int kind = 0; kind < None; ++kind) {
    // A file may have the results alone, or the model without them.
    if (areThere_[kind] && areCompared_[kind] && !found_[kind].empty()) {
      different_[kind].merge(found_[kind]);
      areDifferent = true;
    }
    // merge leaves behind numbers that different_ already had, and skipped kinds keep theirs, so
    // both are cleared before the next superelement.
    found_[kind].clear();
  }
  if (areDifferent) superelements_.push_back(name);
  records_.clear();
}

void PropertyDifferences::tell(std::string_view models) const {
  if (isEmpty()) return;
  constexpr std::array<std::string_view, None> words = {"MATERIAL", "SECTION", "THICKNESS",
                                                        "SUPPORTS"};
  std::string what;
  for (int kind = 0; kind < None; ++kind) {
    const std::set<int>& numbers = different_[kind];
    if (numbers.empty()) continue;
    what += (what.empty() ? "" : ", ") + std::string(words[kind]);
    // Supports are named without their node numbers. Other kinds show three at most: 1, 4, 6, 9
    // and 12 become "MATERIAL 1 4 6 AND 2 MORE".
    if (kind == Support) continue;
    constexpr std::size_t most = 3;
    std::size_t told = 0;
    for (const int number : numbers) {
      if (told++ == most) break;
      what += " " + std::to_string(number);
    }
    if (numbers.size() > most) what += " AND " + std::to_string(numbers.size() - most) + " MORE";
  }
  const std::string others = superelements_.size() > 1
                                 ? " AND " + std::to_string(superelements_.size() - 1) + " MORE"
                                 : "";
  say(asNews,
      {"WARNING: {} DIFFER IN:", "{}", "(SUPERELEMENT {}{}). THEIR RESULTS ARE NOT OF ONE MODEL."},
      models, what, superelements_.front(), others);
}

}  // namespace quandel
