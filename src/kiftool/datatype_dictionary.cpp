/*
 * Turns the rows of a text table into typed entries while compiling, and answers questions about
 * them by name or by place. The key texts are parsed first, the entries then refer to the parsed
 * lists, and a sorted index over the entries serves the search by name. Checks at compile time
 * stop a table that breaks the rules of the search or of the key counts. At run time only the
 * place of the walk through the entries changes, and it is shared by all callers.
 */
#include "kiftool/datatype_dictionary.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>

#include "foundation/text/text_fields.h"
#include "kiftool/datatype_table.h"

namespace quandel {

// Starts at 0, so a walk that begins with IOP 2 also delivers the first entry.
DictionaryWalk DICTIONARYWALK;

namespace {

constexpr std::size_t entryCount = std::size(datatypeTable);

// Room for five keys; a sixth in a row of the table stops the compilation, because the lists are
// built as constants.
struct KeyList {
  std::array<DatatypeKey, 5> keys{};
  std::size_t count = 0;
};

constexpr int parseNumber(std::string_view text) {
  if (text.starts_with('-')) return -parseNumber(text.substr(1));
  int value = 0;
  for (const char digit : text) value = 10 * value + (digit - '0');
  return value;
}

// Cuts off what stands behind a mark, and reads it; 0 without the mark.
constexpr int numberBehind(std::string_view& text, char mark) {
  const std::size_t at = text.find(mark);
  if (at == text.npos) return 0;
  const int number = parseNumber(text.substr(at + 1));
  // The caller's text gets shorter, so the next mark is sought only in what is left.
  text = text.substr(0, at);
  return number;
}

// "NODE:2:1 -": node, number 2, class 1, and an empty key.
constexpr KeyList parseKeys(std::string_view text) {
  KeyList list;
  while (!text.empty()) {
    const std::string_view key = text.substr(0, text.find(' '));
    text.remove_prefix(std::min(text.size(), key.size() + 1));
    // Counted before the test for "-", so that an empty key keeps its place in the list.
    DatatypeKey& parsed = list.keys[list.count++];
    if (key == "-") continue;
    // In "NODE:2:1" the colons are at 4 and 6, which leaves "2" as the place.
    const std::size_t first = key.find(':'), second = key.find(':', first + 1);
    std::string_view place = key.substr(first + 1, second - first - 1);
    parsed.kind = key.substr(0, first);
    parsed.keyClass = parseNumber(key.substr(second + 1));
    // The marks are read from the back, since each number must reach to the end of the text:
    // "5/2#4?3=1" gives 1, 3, 4 and 2, and leaves position 5.
    parsed.conditionIs = numberBehind(place, '=');
    parsed.conditionAt = numberBehind(place, '?');
    parsed.countAt = numberBehind(place, '#');
    parsed.step = numberBehind(place, '/');
    parsed.position = parseNumber(place);
  }
  return list;
}

struct KeyLists {
  KeyList keys, crossReferences;
};
constexpr std::array<KeyLists, entryCount> keyLists = [] {
  std::array<KeyLists, entryCount> lists;
  for (std::size_t i = 0; i < entryCount; ++i) {
    lists[i] = {parseKeys(datatypeTable[i].keys), parseKeys(datatypeTable[i].crossReferences)};
  }
  return lists;
}();

// The span points into the list, so the list must outlive it; keyLists does, being a constant of
// the whole program.
constexpr std::span<const DatatypeKey> used(const KeyList& list) {
  return {list.keys.data(), list.count};
}

constexpr std::array<Datatype, entryCount> dictionary = [] {
  std::array<Datatype, entryCount> entries;
  for (std::size_t i = 0; i < entryCount; ++i) {
    const DatatypeRow& row = datatypeTable[i];
    entries[i] = {
        row.name,        row.category,   row.description,        row.owner,
        row.addsUp,      row.flags[0],   row.flags[1],           row.flags[2],
        row.furtherKeys, row.references, used(keyLists[i].keys), used(keyLists[i].crossReferences)};
  }
  return entries;
}();

// The entries in the order of their names: some commands ask for each record.
constexpr auto nameOf = [](std::uint8_t place) { return dictionary[place].name; };
constexpr std::array<std::uint8_t, entryCount> byName = [] {
  std::array<std::uint8_t, entryCount> places{};
  for (std::size_t i = 0; i < entryCount; ++i) places[i] = static_cast<std::uint8_t>(i);
  std::ranges::sort(places, {}, nameOf);
  return places;
}();

// The first letters of a name as one number, in the same order.
constexpr std::uint64_t lettersOf(std::string_view name) {
  std::uint64_t letters = 0;
  // The first letter lands in the highest byte and short names are filled with zeros, so "AB"
  // comes before "ABC". Letters beyond the eighth are not seen.
  for (std::size_t i = 0; i < sizeof letters; ++i)
    letters = letters << 8 | (i < name.size() ? static_cast<unsigned char>(name[i]) : 0U);
  return letters;
}
// Runs parallel to byName: an index found here is valid there.
constexpr std::array<std::uint64_t, entryCount> lettersByName = [] {
  std::array<std::uint64_t, entryCount> letters{};
  std::ranges::transform(byName, letters.begin(),
                         [](std::uint8_t place) { return lettersOf(nameOf(place)); });
  return letters;
}();

// Finds neighbours that do not rise, so two names with the same first eight letters do not
// compile.
static_assert(std::ranges::adjacent_find(lettersByName, std::ranges::greater_equal()) ==
              lettersByName.end());  // they tell all names apart
static_assert(entryCount <= 256);    // places of 8 bits
static_assert(std::ranges::all_of(dictionary, [](const Datatype& entry) {
  return std::ssize(entry.keys) == entry.furtherKeys + entry.references &&
         entry.description.size() <= 50;
}));

}  // namespace

std::span<const Datatype> KIFDICT() { return dictionary; }

const Datatype* datatypeNamed(std::string_view name) {
  // Gives the first name that is not smaller, which for an unknown name is merely a neighbour;
  // hence the comparison of the full names at the end.
  const auto found = std::ranges::lower_bound(lettersByName, lettersOf(name));
  if (name.empty() || found == lettersByName.end()) return nullptr;
  const Datatype& datatype = dictionary[byName[found - lettersByName.begin()]];
  return datatype.name == name ? &datatype : nullptr;
}

// A search with IOP 0 leaves the walk where it is, and ENTRY as it was when the name is unknown.
int KIFTYP(int IOP, std::string& NAME, Datatype& ENTRY) {
  constexpr int places = std::max<int>(180, entryCount);  // those behind the datatypes are empty
  if (IOP < 0) return -1;
  if (IOP == 0) {
    const Datatype* found = datatypeNamed(trimmed(NAME));
    if (found == nullptr) return -4;
    ENTRY = *found;
    return 0;
  }
  int& position = DICTIONARYWALK.entry;
  if (IOP == 1) position = 1;
  // Stops one behind the last place, so further calls keep answering with question marks.
  if (IOP == 2 && position <= places) ++position;
  if (IOP > 2 || position > places) {
    NAME = "????????";
    return 0;
  }
  const auto index = static_cast<std::size_t>(position - 1);
  // With 178 entries, places 179 and 180 deliver an empty entry and an empty name, with answer 0.
  ENTRY = index < entryCount ? dictionary[index] : Datatype{};
  NAME = ENTRY.name;
  return IOP == 2 && index == entryCount - 1 ? 1 : 0;
}

}  // namespace quandel
