/*
 * Finds a set of elements by its name and hands out its members place by place. TRSETS looks the
 * set up when ISET is not above 0; the number it gives back is passed in again to ask for places.
 * The record read last stays in the shared ELEMENTSETWALK, so rising places need one read per
 * record. Another set, or a place in front of that record, starts again at the first record.
 */
#include "operations/transform/element_sets.h"

#include <algorithm>
#include <array>
#include <string>

#include "database/results/fetch_record.h"
#include "database/results/result_status.h"
#include "database/results/text_groups.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_editing.h"
#include "foundation/text/text_fields.h"
#include "kiftool/whole_record.h"
#include "platform/number_editing.h"

namespace quandel {

ElementSetWalk ELEMENTSETWALK;

namespace {

constexpr std::string_view memberGroup = "GSETMEMB";
constexpr int ofElements = 2;  // kind of a set

int reportUnreadable(int status) {
  say(asFault, {"Unhandled KIFTOOL Error in TRSETS.", "{}"}, ETXT73(status));
  return setUnreadable;
}

// With these statuses there is no further record, which ends the set; other failures are reported.
constexpr bool isAbsent(int status) {
  return status == endOfDataGroup || status == referenceOutsideTable ||
         status == recordNotEstablished || status == noPointerTable;
}

// Both sides of a comparison pass through here, so names that agree in their first 64 characters
// count as the same.
std::string comparable(std::string_view name) {
  constexpr std::size_t comparedLength = 64;
  std::string text(trimmed(name.substr(0, comparedLength)));
  TXEDIT(text, "U");
  return text;
}

int findSet(std::string_view setName, int& foundSet) {
  foundSet = 0;
  ELEMENTSETWALK = {};
  const GroupSize members = groupSize(memberGroup);
  if (members.status < 0) return reportUnreadable(members.status);
  // A status above 0 or an empty group means that there are no sets, and nothing is reported; only
  // a negative one is a failure.
  if (members.status > 0 || members.records == 0) return noSet;

  const std::string wanted = comparable(setName);
  for (const int set : storedReferences(memberGroup)) {
    const StoredName name = storedName("TDSETNAM", set);
    if (name.status < 0) return reportUnreadable(name.status);
    // A set without a stored name goes by its number: set 12 is found as "12".
    if (comparable(name.status > 0 ? integerColumns(set, 8) : name.text) != wanted) continue;
    // There may be a set of nodes with the same name.
    Record first;
    const int found = fetchWhole(memberGroup, {set, 1, ofElements}, first);
    if (found < 0) return reportUnreadable(found);
    if (found != 0) continue;
    say(asText, "... SET  $$$$$$$$$$ LOCATED.", wanted.substr(0, 8));
    foundSet = set;
    return 0;
  }
  return noSet;
}

}  // namespace

int TRSETS(std::string_view SETNAME, int& ISET, int IPOS, int& MEMBER) {
  MEMBER = 0;
  if (ISET <= 0) return findSet(SETNAME, ISET);

  constexpr std::size_t firstMember = 6;
  ElementSetWalk& walk = ELEMENTSETWALK;
  if (walk.set != ISET || IPOS <= walk.before) walk = {ISET, 0, 0, {}};
  while (IPOS > walk.before + std::ssize(walk.members)) {
    Record record;
    const int status = fetchWhole(memberGroup, {ISET, walk.record + 1, ofElements}, record);
    // The walk is left as it was when no record follows, so places in the last record can still be
    // asked for.
    if (isAbsent(status)) return endOfSet;
    if (status != 0) return reportUnreadable(status);
    ++walk.record;
    // The old members must be counted before they are cleared: after a first record of 3, before
    // becomes 3 and place 4 is the first of the second record.
    walk.before += static_cast<int>(walk.members.size());
    walk.members.clear();
    const std::size_t length = std::max(record.length(), 0);
    // Zeros at the end are no places, but those in between are: 4, 0, 9, 0, 0 leaves three places,
    // of which the second has no element.
    for (std::size_t i = firstMember; i <= length; ++i) walk.members.push_back(record.integer(i));
    while (!walk.members.empty() && walk.members.back() == 0) walk.members.pop_back();
  }
  // The loop has ended with IPOS behind before and within this record, so the index fits.
  MEMBER = walk.members[IPOS - walk.before - 1];
  return MEMBER > 0 ? 0 : noElementThere;
}

}  // namespace quandel
