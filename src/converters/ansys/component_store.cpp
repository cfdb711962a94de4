#include "converters/ansys/component_store.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "converters/ansys/ansys_line.h"
#include "converters/ansys/element_store.h"
#include "converters/ansys/node_store.h"
#include "foundation/text/text_fields.h"
#include "kiftool/record_writer.h"

namespace quandel {

GrowableStore<AnsysComponent> CMBLOCKS("CMBLOCKS");

int ALCMBD(long long CAPACITY) { return CMBLOCKS.allocate("ALCMBD", CAPACITY); }
void DACMBD() { CMBLOCKS.release(); }

int PCMREC(AnsysComponent COMPONENT) {
  return CMBLOCKS.append("PCMREC", "Component array limit error!!", std::move(COMPONENT));
}

namespace {

bool holdsNodes(const AnsysComponent& component) {
  return equalIgnoringCase(trimmed(component.kind), "NODE");
}

// A member list's entries as ranges, the first number and the last.
template <class Use>
void forEachRange(const std::vector<int>& members, Use use) {
  for (std::size_t i = 0; i < members.size(); ++i) {
    const bool isRange = i + 1 < members.size() && members[i + 1] < 0;
    const int first = members[i];
    const int last = isRange ? std::abs(std::max(members[++i], -2147483647)) : std::abs(first);
    use(isRange ? first : last, last);
  }
}

// --- WRITE ------------------------------------------------------------------------------------

// Names as the file has them: 8 letters, digits and "_", a letter first. ANSYS would replace a
// component by a later one of the same name, so names that became the same text get a number at
// their end. So do those that mean something else to it.
class WrittenNames {
 public:
  std::string next(const std::string& given) {
    const std::string name = allowed(trimmed(given));
    std::string written(trimmed(std::string_view(name).substr(0, length)));
    if (!written.empty() && !taken_.insert(upperCase(written)).second) written = numbered(name);
    if (written != trimmed(given)) {
      say(asHarmless, {"Set {}", "is named $$$$$$$$ in the ANSYS file."}, given, written);
    }
    return written;
  }

 private:
  static constexpr std::size_t length = 8;

  // With the lowest number that makes a new name. Thousands of sets can have the same beginning:
  // each goes on from the number of the one before.
  std::string numbered(const std::string& name) {
    for (int lowest = 2, beyond = 10;; lowest = beyond, beyond *= 10) {
      const std::string beginning = name.substr(0, length - std::to_string(beyond).size());
      int& number = numbers_.try_emplace({upperCase(beginning), beyond}, lowest).first->second;
      while (number < beyond) {
        std::string written = beginning + "_" + std::to_string(number++);
        if (taken_.insert(upperCase(written)).second) return written;
      }
    }
  }
  static bool isLetter(char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); }
  static std::string allowed(std::string_view given) {
    std::string name(given);
    for (char& c : name) {
      if (!isLetter(c) && !(c >= '0' && c <= '9')) c = '_';
    }
    if (!name.empty() && !isLetter(name.front())) name.insert(0, "S");
    return name;
  }

  std::unordered_set<std::string> taken_{"ALL", "STAT", "DEFA"};
  std::map<std::pair<std::string, int>, int> numbers_;  // not tried yet, by beginning and length
};

void writeBlock(AnsysOutput& file, const AnsysComponent& component, std::string_view name) {
  file.text("cmblock,").text(name, 8).text(",").text(component.kind, 4).text(",");
  file.integer(component.members.size(), 6).end();
  const auto [lowest, highest] =
      std::minmax_element(component.members.begin(), component.members.end());
  const int width = component.members.empty() ? 10 : columnsFor(*lowest, *highest, 10, 1);
  file.line("(8i" + std::to_string(width) + ")");
  for (std::size_t i = 0; i < component.members.size(); ++i) {
    file.integer(component.members[i], width);
    if (i % 8 == 7 || i + 1 == component.members.size()) file.end();
  }
}

void writeSelections(AnsysOutput& file, const AnsysComponent& component, std::string_view name) {
  const std::string_view command = holdsNodes(component) ? "nsel," : "esel,";
  const std::string_view item = holdsNodes(component) ? ",node,," : ",elem,,";
  std::string_view how = "s";
  forEachRange(component.members, [&](int first, int last) {
    file.text(command).text(how).text(item).integer(first, 8).text(",").integer(last, 8).end();
    how = "a";
  });
  file.text("cm,").text(name, 8).text(",").text(component.kind, 4).end();
}

}  // namespace

int WCMDAT(int UNIT, AnsysCounts& COUNTS) {
  AnsysOutput file(UNIT);
  if (CMBLOCKS.count() > 0) file.line("/com, Reading Component data");
  WrittenNames names;
  for (const AnsysComponent& component : CMBLOCKS) {
    const std::string name = names.next(component.name);
    if (ANSCOM.options.componentsBlocked) {
      writeBlock(file, component, name);
    } else {
      writeSelections(file, component, name);
    }
  }
  // ANSYS solves with what is selected: not with the last component alone.
  if (CMBLOCKS.count() > 0 && !ANSCOM.options.componentsBlocked) file.line("allsel");
  COUNTS[componentPacket] += CMBLOCKS.count();
  return file.status();
}

// --- READ -------------------------------------------------------------------------------------

namespace {

// The numbers of a range that the store has, ascending. A range can be as wide as a file likes.
template <class Record>
std::vector<int> numbersBetween(const GrowableStore<Record>& store, int first, int last) {
  std::vector<int> numbers;
  if (last < first) return numbers;
  if (static_cast<long long>(last) - first < store.count()) {
    for (long long number = first; number <= last; ++number) {
      if (store.position(number) != 0) numbers.push_back(number);
    }
    return numbers;
  }
  for (const Record& record : store) {
    if (record.number >= first && record.number <= last) numbers.push_back(record.number);
  }
  std::ranges::sort(numbers);
  numbers.erase(std::ranges::unique(numbers).begin(), numbers.end());
  return numbers;
}

// What of a range was not seen before. It is seen now.
std::vector<std::pair<int, int>> unseenParts(std::map<int, int>& seen, int first, int last) {
  std::vector<std::pair<int, int>> unseen;
  if (last < first) return unseen;
  auto range = seen.upper_bound(first);
  if (range != seen.begin() && std::prev(range)->second >= first) --range;
  int from = first, low = first, high = last;
  bool hasRest = true;
  while (range != seen.end() && range->first <= last) {
    if (range->first > from) unseen.emplace_back(from, range->first - 1);
    low = std::min(low, range->first);
    high = std::max(high, range->second);
    hasRest = range->second < last;
    if (hasRest) from = range->second + 1;
    range = seen.erase(range);
  }
  if (hasRest) unseen.emplace_back(from, last);
  seen.emplace(low, high);
  return unseen;
}

// Members that the model does not have. A component may have as many as there are nodes.
struct ExcludedMembers {
  int count = 0, first = 0;
  void add(int number) {
    if (count++ == 0) first = number;
  }
  void tell(MessageMeaning meaning, std::string_view one, std::string_view several,
            const AnsysComponent& component) const {
    if (count == 1) say(meaning, one, first, component.name);
    if (count > 1) say(meaning, several, count, component.name, first);
  }
};

// The internal numbers of all members, in their order, each once.
template <class Record>
std::vector<int> internalMembers(const GrowableStore<Record>& store,
                                 const AnsysComponent& component) {
  std::vector<int> members;
  ExcludedMembers unused, missing;               // nothing uses the former, the set neither
  std::vector<bool> isTaken(store.count() + 1);  // by position; 0: not in the store
  const auto add = [&](int number) {
    const int position = store.position(number);
    if (position != 0 && isTaken[position]) return;
    isTaken[position] = true;
    const int internal = position == 0 ? 0 : store[position].internal;
    if (internal != 0) {
      members.push_back(internal);
    } else if (number != 0) {
      (position != 0 && holdsNodes(component) ? unused : missing).add(number);
    }
  };
  // A file may name the same long range any number of times.
  std::map<int, int> seen;  // ranges that don't touch: the first number and the last
  forEachRange(component.members, [&](int first, int last) {
    if (first == last) return add(first);
    for (const auto& [from, to] : unseenParts(seen, first, last)) {
      for (const int number : numbersBetween(store, from, to)) add(number);
    }
  });
  unused.tell(asHarmless, "Node $$$$$$$$ marked as inactive -> excluded from set {}",
              "$$$$$$$$ nodes marked as inactive -> excluded from set {}. First: {}", component);
  missing.tell(asLost(missing.count), "Member $$$$$$$$ of set {} is not in the model",
               "$$$$$$$$ members of set {} are not in the model. First: {}", component);
  return members;
}

}  // namespace

int ANWSET() {
  constexpr std::size_t longestPart = 1019;
  RecordWriter records(ANEMSG);
  GSETMEMB part;
  for (const AnsysComponent& component : CMBLOCKS) {
    ++part.set;
    part.kind = holdsNodes(component) ? setOfNodes : setOfElements;
    const std::vector<int> members = holdsNodes(component) ? internalMembers(NODDAT, component)
                                                           : internalMembers(ELMDAT, component);
    if (members.empty()) {
      if (!component.members.empty()) {
        // Counted are members that the file doesn't have, not nodes that nothing uses.
        say(asHarmless, {"Set {}", "has no member in the model and is left out."}, component.name);
      }
      continue;
    }
    part.part = 0;
    for (std::size_t start = 0; start < members.size(); start += longestPart) {
      const std::size_t end = std::min(members.size(), start + longestPart);
      part.members.assign(members.begin() + start, members.begin() + end);
      ++part.part;
      if (!records.store(part)) return records.status();
    }
    if (!records.storeName("TDSETNAM", part.set, trimmed(component.name))) return records.status();
  }
  return 0;
}

}  // namespace quandel
