/*
 * Reduces the working file to short texts that can be compared later: a hash of its nodes and
 * elements, and a list of its result cases. Both read the stored records through forEachOf, which
 * works on the superelement in use. identityOfModel and the case list select the working file
 * themselves and finish at the top superelement, so a caller that had another one selected must
 * select it again. identityOfPart leaves the selection to its caller.
 */
#include "workspace/model_identity.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstdint>
#include <map>
#include <set>
#include <vector>

#include "database/results/read_in_sequence.h"
#include "database/results/superelement_selection.h"
#include "database/results/superelement_stores.h"
#include "database/results/text_groups.h"
#include "foundation/mathematics/digests.h"
#include "foundation/utility/case_list.h"
#include "foundation/utility/replaced_files.h"
#include "kiftool/record_reader.h"
#include "kiftool/result_records.h"
#include "kiftool/superelement_lists.h"
#include "workspace/selected_files.h"
#include "workspace/superelement_access.h"
#include "workspace/working_file.h"

namespace quandel {

AddedCases ADDEDCASES;

namespace {

// A sum has no order: nodes and elements may be stored in another one.
class Identity {
 public:
  // Packs kind, type and number into one word before mixing: element 1 of type 15 is 2 in the top
  // byte, 15 from bit 32 on and 1 at the bottom. The step through a signed integer is needed
  // because a negative double has no defined conversion to an unsigned one.
  void add(std::uint64_t kind, double number, double type = 0) {
    const auto whole = [](double value) {
      return static_cast<std::uint64_t>(static_cast<std::int64_t>(value));
    };
    sum_ += mixed((kind << 56) ^ (whole(type) << 32) ^ whole(number));
  }
  // The reference is mixed in with the part's sum, so that equal parts under other references give
  // another model.
  void addPart(int reference, const Identity& part) {
    sum_ += mixed(part.sum_ + mixed(static_cast<std::uint64_t>(reference)));
  }
  std::string text() const {
    // A 64-bit number has at most 16 hexadecimal digits, so the array cannot be too short.
    std::array<char, 16> digits;
    return {digits.data(), std::to_chars(digits.begin(), digits.end(), sum_, 16).ptr};
  }

 private:
  std::uint64_t sum_ = 0;
};

enum Kind : std::uint64_t { node = 1, element, superelement };

// Takes records in blocks as long as there are some, then reads a single one and tries blocks
// again. Blocks are float even when the family is double, so `use` must accept both. Any status
// but 0 ends the reading, a failure as well as the end.
template <class Number, class Use>
void forEachIn(DataGroup& group, const ReadingFamily<Number>& family, const Use& use) {
  std::vector<float> together;
  std::vector<Number> record;
  std::string name = group.name;
  for (int length = 0;;) {
    while (nextRecordsTogether(group, Together::AllInPassing, together).count > 0) {
      // Each record begins with its own length: 4 a b c 3 d e gives one of four numbers and one of
      // three. A length below 1 would never advance, so it ends the block; one that is too long is
      // cut to what is left.
      for (std::span<const float> rest(together); !rest.empty() && rest[0] >= 1;) {
        const std::size_t size = std::min(static_cast<std::size_t>(rest[0]), rest.size());
        use(rest.first(size));
        rest = rest.subspan(size);
      }
    }
    if (readWhole(family, name, record, length).status != 0) return;
    use(std::span<const Number>(record).first(static_cast<std::size_t>(length)));
  }
}

// Calls `use` with the numbers of each record of the superelement in use, the first one its length.
// They come as they are stored: nothing is rounded, which the user would be told.
template <class Use>
void forEachOf(std::string_view name, const Use& use) {
  if (SFIR73(name, 0) != 0) return;
  DataGroup* const group = filledInputGroup(name);
  if (group == nullptr) return;
  group->isDouble() ? forEachIn(*group, doubleReading, use) : forEachIn(*group, baseReading, use);
}

// The type of the superelement goes in first, so two without nodes or elements still differ if
// their types do.
Identity identityInUse() {
  Identity identity;
  identity.add(superelement, identifiedType());
  forEachOf(GNODE::datatype, [&](const auto& record) {
    if (record.size() > 1) identity.add(node, record[1]);
  });
  forEachOf(GELMNT1::datatype, [&](const auto& record) {
    if (record.size() > 3) identity.add(element, record[1], record[3]);
  });
  return identity;
}

}  // namespace

std::string identityOfPart() { return identityInUse().text(); }

std::string identityOfModel() {
  useWorkingFile("KIFMEN");
  Identity identity;
  for (const SuperelementKey& key : KeyList(readKeys(workingFile.unit)).keys) {
    int reference = key.reference;
    // A superelement that cannot be selected adds nothing to the sum.
    if (CSEL73(reference) == 0) identity.addPart(reference, identityInUse());
  }
  int top = 0;
  (void)CSEL73(top);
  return identity.text();
}

// The case keeps a view of the name held in `names`. Entries of a map do not move when others are
// added, and a change of model clears both maps at once, so the view stays valid.
void noteAddedCase(int run, int number, const std::string& file) {
  if (ADDEDCASES.model != WORKINGMODEL) ADDEDCASES = {WORKINGMODEL};
  const auto [name, isNew] = ADDEDCASES.names.try_emplace(file);
  if (isNew) name->second = withoutDates(file);
  ADDEDCASES.files[{run, number}] = name->second;
}

namespace {

std::string listOfCases(std::string_view noted, const AddedCases& addedCases) {
  useWorkingFile("KIFMEN");
  int top = 0;
  (void)CSEL73(top);  // without any, there are no cases either
  std::vector<RDRESREF> all;
  std::vector<float> numbers;
  forEachOf(RDRESREF::datatype, [&](const auto& record) {
    // Records come as float or double; unpack is given floats in either case.
    numbers.assign(record.begin(), record.end());
    unpack(std::span<const float>(numbers), all.emplace_back());
  });
  // The time steps of a run count as one. They share their number, or each has the next one.
  struct Steps {
    std::map<int, int> count;  // by number
    std::set<std::string> names;
  };
  std::map<int, Steps> runs;
  CaseList list(noted);
  // Steps that have their numbers one after the other are listed as 0.
  const auto add = [&](int number, int run, const std::string& name, int listed) {
    const auto added = addedCases.files.find({run, number});
    if (addedCases.model == WORKINGMODEL && added != addedCases.files.end())
      list.add(listed, run, name + '\n' + std::string(added->second));
    else if (!list.addAsBefore(listed, run))
      list.add(listed, run, name);
  };
  for (const RDRESREF& one : all) {
    constexpr int timeInstant = 2;
    const bool isStep = std::ranges::any_of(one.attributes, [](const CaseAttribute& attribute) {
      return attribute.code == timeInstant;
    });
    const std::string name = storedName("TDRESREF", one.reference).text;
    if (!isStep) {
      add(one.number, one.run, name, one.number);
      continue;
    }
    ++runs[one.run].count[one.number];
    runs[one.run].names.insert(name);
  }
  for (const auto& [run, steps] : runs) {
    // Steps under different names have none in common, so they are listed without one.
    const std::string name = steps.names.size() == 1 ? *steps.names.begin() : "";
    // Steps 1 to 9 that occur once each are all listed as 0, just as steps 1 to 4 would be, so the
    // length of the run does not show. If a number occurs twice, the numbers are kept.
    const bool isShared =
        std::ranges::any_of(steps.count, [](const auto& number) { return number.second > 1; });
    for (const auto& [number, count] : steps.count) add(number, run, name, isShared ? number : 0);
  }
  return list.text();
}

}  // namespace

std::string listOfCases(std::string_view noted) { return listOfCases(noted, ADDEDCASES); }
// An empty AddedCases leaves no file to be found.
std::string listOfCasesWithoutFiles() { return listOfCases({}, {}); }

}  // namespace quandel
