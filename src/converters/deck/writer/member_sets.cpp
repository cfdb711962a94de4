/*
 * Writes named sets of elements: one for each group label, the elements with results, the same
 * without deleted ones, and those below the mudline. Each set takes the next number from
 * MODEL.NSETNO, so the order of the calls decides the numbers. Members are gathered through an
 * index by group label, and putSet writes the name followed by the numbered parts.
 */
#include "converters/deck/writer/member_sets.h"

#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/member_lookup.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"

namespace quandel::deck {

namespace {

void putMembers(int number, int index, SetKind kind, std::span<const int> members) {
  putCounted(GSETMEMB{
      .set = number, .part = index, .kind = kind, .members = {members.begin(), members.end()}});
}

// The elements of all groups but those of class 9, group by group.
std::vector<int> resultMembers(const DeckModel& model) {
  constexpr int classWithoutResults = 9;
  const RowIndex<GroupLabel> membersOf = membersByGroup(model);
  std::vector<int> members;
  for (int i = 1; i <= model.GROUPLIST.size(); ++i) {
    const Group& group = model.GROUPLIST(i);
    const bool isFirst = model.GROUPLIST.find(group.label) == i;
    // A label can fill several rows. Its members are taken at the first, whose class decides for
    // all of them; otherwise they would appear twice.
    if (!isFirst || static_cast<int>(group.classCode) == classWithoutResults) continue;
    for (int m = membersOf.first(group.label); m != 0; m = membersOf.next(m)) members.push_back(m);
  }
  return members;
}

}  // namespace

void putSet(int number, std::string_view name, int width, SetKind kind,
            std::span<const int> members) {
  putNamed("TDSETNAM", number, name, width + 1);
  // 2500 members give parts 1 to 3 with 1000, 1000 and 500. An empty set gets its name only.
  for (int index = 1; !members.empty(); ++index) {
    const std::size_t count = std::min(members.size(), GSETMEMB::longestPart);
    putMembers(number, index, kind, members.first(count));
    members = members.subspan(count);
  }
}

void WRITGRUPSET(DeckModel& MODEL) {
  constexpr int labelWidth = 7;
  const int last = MODEL.MEMBERLIST.size();
  const RowIndex<GroupLabel> membersOf = membersByGroup(MODEL);
  for (int i = 1; i <= MODEL.GROUPLIST.size(); ++i) {
    const GroupLabel& label = MODEL.GROUPLIST(i).label;
    if (MODEL.GROUPLIST.find(label) != i) continue;
    std::vector<int> members;
    for (int m = membersOf.first(label); m != 0; m = membersOf.next(m)) members.push_back(m);
    const int number = ++MODEL.NSETNO;
    putSet(number, label.view(), labelWidth, setOfElements, members);
    // A last record without members stands behind full ones, unless the last member filled it.
    const bool isFull = members.size() % GSETMEMB::longestPart == 0;
    // With 1000 members the empty record is part 2, and with none it is part 1.
    if (last > 0 && isFull && (members.empty() || members.back() != last)) {
      putMembers(number, members.size() / GSETMEMB::longestPart + 1, setOfElements, {});
    }
  }
}

void WRITRESGRUP(DeckModel& MODEL) {
  const int number = ++MODEL.NSETNO;  // taken even when the set is empty
  const std::vector<int> members = resultMembers(MODEL);
  if (!members.empty()) putSet(number, "RES_GRUP", 8, setOfElements, members);
}

void WRITRESGMOD(DeckModel& MODEL) {
  if (MODEL.KDDELLIST.empty()) return;
  // The number is taken only when elements were deleted, but then even if none remain for the set.
  const int number = ++MODEL.NSETNO;
  std::vector<int> members = resultMembers(MODEL);
  std::erase_if(members, [&](int member) { return MODEL.KDDELLIST.contains(member); });
  if (!members.empty()) putSet(number, "RES_GRUP_MOD", 12, setOfElements, members);
}

int WRITBELOWMDL(DeckModel& MODEL) {
  if (MODEL.MEMBERLIST.empty()) return 0;
  constexpr float margin = 1.0F;  // mm
  const int number = ++MODEL.NSETNO;
  std::vector<int> members;
  for (int i = 1; i <= MODEL.MEMBERLIST.size(); ++i) {
    bool isBelow = false;
    for (const JointName& name : MODEL.MEMBERLIST(i).end) {
      int joint = 0;
      if (const int status = FINDJOINT(name, MODEL, joint); status != 0) return status;
      // One low end is enough. With the mudline at -100000, a joint at -100001 is not yet below
      // it.
      if (MODEL.JOINTLIST(joint).at[2] < MODEL.MUDLINEZ - margin) isBelow = true;
    }
    if (isBelow) members.push_back(i);
  }
  if (!members.empty()) putSet(number, "BELOWMDL", 12, setOfElements, members);
  return 0;
}

}  // namespace quandel::deck
