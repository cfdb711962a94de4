// result_cases.h: result cases as users name them, and many questions about the same ones.
//
// Number and run name a result case. Where several share them, such as the modes of an eigenvalue
// analysis, attributes tell them apart.
#pragma once
#include <map>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "kiftool/result_records.h"

namespace quandel {

constexpr bool isCaseNumber(int number) { return number >= 1 && number <= largestRecordNumber; }

struct CaseAddress {
  int number = 0, run = 1;
  // Of the attributes only those that were asked for, without values. Code 0: any attribute with
  // this number.
  std::vector<CaseAttribute> attributes;
  // As messages tell it.
  int occurrence() const { return attributes.empty() ? 0 : attributes.front().number; }
};
bool fits(const RDRESREF& one, const CaseAddress& address);
// The address that fits no other case than this one, if cases differ at all.
CaseAddress fullAddress(const RDRESREF& one);
// Whether an address can name one of two cases without the other: they differ in number, run or an
// attribute that both have.
bool canBeToldApart(const RDRESREF& one, const RDRESREF& other);

// What a case has in common in all superelements and files, and with no other case: number, run and
// the numbers of its attributes, in whatever order a record tells these. Their values don't count.
struct CaseKey {
  int run = 0, number = 0;                    // further cases mostly come behind all others
  std::vector<int> codes = {}, numbers = {};  // of the attributes
  auto operator<=>(const CaseKey&) const = default;
};
CaseKey keyOf(const RDRESREF& one);
CaseKey keyOf(std::span<const float> record);  // RDRESREF, its count in front
// keyOf(one) == keyOf(other)
bool isSameCase(const RDRESREF& one, const RDRESREF& other);

// Gives a case the number, run and attributes of an address. FORMER: how it was found, which tells
// what a plain occurrence is one of.
enum class AddressFault { None, OutsideRange, NoSuchAttribute, WhichAttribute };
[[nodiscard]] AddressFault giveAddress(RDRESREF& one, const CaseAddress& former,
                                       const CaseAddress& wanted);
// What to tell the user, with places for number, run and occurrence; of the last one without.
std::string_view faultText(AddressFault fault);

// Of a superelement or of a whole file, by their references.
class ResultCases {
 public:
  // Takes over those of the input file's current superelement that are not there yet. 0, or the
  // status with which they could not be read.
  [[nodiscard]] int addStored();
  void set(const RDRESREF& one);  // replaces the one with its reference

  // For who keeps a table and brings it up to date: see known_cases.h.
  static constexpr std::string_view group = RDRESREF::datatype;
  [[nodiscard]] int addStored(std::span<const int> references);
  void forget(int reference);
  void forgetHighest() { highestReference_ = 0; }
  void noteHighest();  // of the input file's current superelement
  // The references of those that came or changed since the last call.
  std::vector<int> takeEntered() { return std::exchange(entered_, {}); }

  // By their references.
  std::vector<const RDRESREF*> fitting(const CaseAddress& address) const;
  // Those that no address can name without this one.
  std::vector<const RDRESREF*> notToldApart(const RDRESREF& one) const;
  // Those with the same key.
  std::vector<int> referencesOf(const RDRESREF& one) const;
  const RDRESREF* first(const CaseKey& key) const;  // of them; null: none
  const RDRESREF* at(int reference) const;          // null: none
  const std::map<int, RDRESREF>& all() const { return cases_; }
  int highestReference() const { return highestReference_; }  // that was ever in use, also by waves
  int highestNumber() const;
  int highestRun() const { return runs_.empty() ? 0 : runs_.rbegin()->first; }

 private:
  // Thousands of time steps may share number and run: each is found by its attributes.
  struct Place {
    CaseKey key;
    int reference = 0;
    auto operator<=>(const Place&) const = default;
  };
  struct AttributePlace {
    int run = 0, number = 0, kind = 0;  // of the case; see kinds_
    int code = 0, attribute = 0, reference = 0;
    auto operator<=>(const AttributePlace&) const = default;
    bool isBeside(AttributePlace other) const {  // that differs in nothing but the reference
      other.reference = reference;
      return *this == other;
    }
  };
  template <class IsWanted>
  std::vector<const RDRESREF*> find(int number, int run, std::span<const CaseAttribute> attributes,
                                    const IsWanted& isWanted) const;

  void forgetPlace(const RDRESREF& one);

  std::map<int, RDRESREF> cases_;
  std::set<Place> places_;
  std::set<AttributePlace> attributePlaces_;
  std::map<std::vector<int>, int> kinds_;  // the codes that cases have together, numbered
  std::map<int, int> runs_;                // how many cases have each
  int highestReference_ = 0;
  std::vector<int> entered_;
};

// The case of another superelement, which may have it under another reference; null: it has none.
const RDRESREF* sameCase(const ResultCases& cases, const RDRESREF& one);

// Whether the input file's current superelement has values of a case, not only its number: the top
// one lists the cases of all others.
bool hasValues(int resultCase);
bool hasResults(int resultCase);  // or a combination

// Names, whole ones; capitals and small letters are the same. Superelements may name the same thing
// differently.
class StoredNames {
 public:
  explicit StoredNames(std::string_view group) : group_(group) {}

  [[nodiscard]] int addStored();  // those of the input file's current superelement
  void add(int reference, std::string_view name);
  void rename(int reference, const std::string& name);

  // For who keeps a table and brings it up to date: see known_cases.h.
  [[nodiscard]] int addStored(std::span<const int> references);
  void forget(int reference);
  void forgetHighest() {}
  void noteHighest() {}
  std::vector<int> takeEntered() { return std::exchange(entered_, {}); }

  // The references of all that are called this.
  std::vector<int> called(std::string_view name) const;
  bool isCalled(int reference, std::string_view name) const;
  bool has(int reference) const { return names_.contains(reference); }

 private:
  std::string_view group_;
  std::set<std::pair<std::string, int>> references_;  // by their names in capitals
  std::unordered_multimap<int, std::string> names_;
  std::vector<int> entered_;
};
struct CaseNames : StoredNames {  // of result cases
  static constexpr std::string_view group = "TDRESREF";
  CaseNames() : StoredNames(group) {}
};
struct LoadNames : StoredNames {  // of load cases
  static constexpr std::string_view group = "TDLOAD";
  LoadNames() : StoredNames(group) {}
};

}  // namespace quandel
