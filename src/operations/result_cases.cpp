/*
 * Keeps the result cases of a superelement or file in memory and answers which of them an address,
 * a key or another case stands for; it does the same for names. ResultCases holds the records by
 * reference, with ordered indexes beside them: set enters a case there and forgetPlace takes it
 * out, and both must derive the same entries from the same record. Searches jump to a number and
 * run, narrow by attributes and then test each candidate with fits or canBeToldApart. StoredNames
 * pairs names in capitals with references.
 */
#include "operations/result_cases.h"

#include <algorithm>
#include <iterator>
#include <limits>

#include "database/results/fetch_record.h"
#include "database/results/pointer_tables.h"
#include "database/results/text_groups.h"
#include "foundation/text/text_fields.h"
#include "kiftool/groups_there.h"
#include "kiftool/record_reader.h"
#include "workspace/superelement_access.h"

namespace quandel {

namespace {

// Accented letters of western languages as well, from a with a grave accent (C3 A0) on.
std::string inCapitals(std::string_view name) {
  // In UTF-8 these letters are C3 and a second byte, which is 20 hex above that of the capital: e
  // with an acute accent, C3 A9, becomes C3 89. B7 is the division sign, and the capital of BF
  // lies outside this block, so both stay.
  constexpr char first = '\xC3', division = '\xB7', lastSmall = '\xBE', firstSmall = '\xA0';
  std::string capitals = upperCase(name);
  for (std::size_t i = 1; i < capitals.size(); ++i) {
    char& second = capitals[i];
    const bool isSmall = second >= firstSmall && second <= lastSmall && second != division;
    if (capitals[i - 1] == first && isSmall) second -= 0x20;
  }
  return capitals;
}

}  // namespace

// Each attribute asked for must be found, in whatever order; an address without attributes fits
// every case of its number and run.
bool fits(const RDRESREF& one, const CaseAddress& address) {
  if (one.number != address.number || one.run != address.run) return false;
  return std::ranges::all_of(address.attributes, [&](const CaseAttribute& asked) {
    return std::ranges::any_of(one.attributes, [&](const CaseAttribute& own) {
      return own.number == asked.number && (own.code == asked.code || asked.code == 0);
    });
  });
}

CaseAddress fullAddress(const RDRESREF& one) { return {one.number, one.run, one.attributes}; }

// Compares each attribute with the first of the same code in `other`. Occurrence 3 against 4 of
// one code tells the cases apart; a code that just one of them has does not.
bool canBeToldApart(const RDRESREF& one, const RDRESREF& other) {
  if (one.number != other.number || one.run != other.run) return true;
  return std::ranges::any_of(one.attributes, [&](const CaseAttribute& attribute) {
    const auto same = std::ranges::find(other.attributes, attribute.code, &CaseAttribute::code);
    return same != other.attributes.end() && same->number != attribute.number;
  });
}

namespace {

CaseKey keyOf(int number, int run, std::span<const CaseAttribute> attributes) {
  CaseKey key{.run = run, .number = number};
  // Must outlive the span, which points into it after sorting. Attributes (2,5) and (1,3) give the
  // codes 1, 2 and the numbers 3, 5, the same as in the other order.
  std::vector<CaseAttribute> inOrder;
  const auto isInOrder = [](const CaseAttribute& one, const CaseAttribute& next) {
    return std::pair(one.code, one.number) < std::pair(next.code, next.number);
  };
  if (!std::ranges::is_sorted(attributes, isInOrder)) {
    inOrder.assign(attributes.begin(), attributes.end());
    std::ranges::sort(inOrder, isInOrder);
    attributes = inOrder;
  }
  for (const CaseAttribute& attribute : attributes) {
    key.codes.push_back(attribute.code);
    key.numbers.push_back(attribute.number);
  }
  return key;
}

}  // namespace

CaseKey keyOf(const RDRESREF& one) { return keyOf(one.number, one.run, one.attributes); }
CaseKey keyOf(std::span<const float> record) {
  RDRESREF one;
  unpack(record, one);
  return keyOf(one);
}

bool isSameCase(const RDRESREF& one, const RDRESREF& other) {
  if (one.number != other.number || one.run != other.run ||
      one.attributes.size() != other.attributes.size())
    return false;
  const auto isSame = [](const CaseAttribute& mine, const CaseAttribute& its) {
    return mine.code == its.code && mine.number == its.number;
  };
  return std::ranges::equal(one.attributes, other.attributes, isSame) ||
         keyOf(one) == keyOf(other);  // they may stand in another order
}

// Changes `one` step by step, so after a fault it may already have the new number, run and some
// attributes; its address is complete just with None.
AddressFault giveAddress(RDRESREF& one, const CaseAddress& former, const CaseAddress& wanted) {
  if (!isCaseNumber(wanted.number) || !isCaseNumber(wanted.run)) return AddressFault::OutsideRange;
  one.number = wanted.number;
  one.run = wanted.run;
  for (CaseAttribute attribute : wanted.attributes) {
    if (attribute.number != 0 && !isCaseNumber(attribute.number)) return AddressFault::OutsideRange;
    // A plain occurrence takes the code of the former address's first attribute. If that was plain
    // too, the case's own attributes decide, provided exactly one has the former number: with
    // (1,3) and (2,7), former 3 and wanted 5, code 1 is meant and gets 5.
    if (attribute.code == 0 && !former.attributes.empty()) {
      attribute.code = former.attributes.front().code;
      const auto isMeant = [&](const CaseAttribute& own) {
        return own.number == former.attributes.front().number;
      };
      if (attribute.code == 0 && std::ranges::count_if(one.attributes, isMeant) == 1)
        attribute.code = std::ranges::find_if(one.attributes, isMeant)->code;
    }
    if (attribute.code == 0) return AddressFault::WhichAttribute;
    const auto own = std::ranges::find(one.attributes, attribute.code, &CaseAttribute::code);
    if (own == one.attributes.end()) return AddressFault::NoSuchAttribute;
    // Some programs number from 0, time steps above all.
    const bool mayBeZero = own->code == caseAttribute::timeInstant || own->number == 0;
    if (attribute.number == 0 && !mayBeZero) return AddressFault::OutsideRange;
    own->number = attribute.number;
  }
  return AddressFault::None;
}

std::string_view faultText(AddressFault fault) {
  switch (fault) {
    case AddressFault::OutsideRange:
      return "Resultcase {} {} {}: the numbers must lie between 1 and 16777216.";
    case AddressFault::NoSuchAttribute:
      return "Resultcase {} {} {}: it has no such attribute.";
    case AddressFault::WhichAttribute:
      return "Specify attribute type before occurrence.";
    default:
      return "";
  }
}

int ResultCases::addStored() {
  noteHighest();
  const GroupSize size = groupSize(group);
  return size.status != 0 ? std::min(size.status, 0) : addStored(storedReferences(group));
}

void ResultCases::noteHighest() {
  // A wave belongs to the load case of its number, too: new result cases come behind all waves.
  for (const std::string_view name : {group, WDRESREF::datatype})
    highestReference_ = std::max(highestReference_, quandel::highestReference(name));
}

int ResultCases::addStored(std::span<const int> references) {
  RecordReader reader;
  RDRESREF one;
  for (const int reference : references) {
    // Known cases are not read again, so a changed one must be forgotten first.
    if (cases_.contains(reference)) continue;
    const int status = reader.fetch(one, {reference});
    if (status < 0) return status;
    // The reference that was asked for counts, whatever the record tells; set files the case under
    // it.
    one.reference = reference;
    if (status == 0) set(one);
  }
  return 0;
}

void ResultCases::set(const RDRESREF& one) {
  entered_.push_back(one.reference);
  // try_emplace with a hint returns an iterator alone, so the size has to tell whether the case is
  // new.
  const std::size_t before = cases_.size();  // they mostly come in their order
  const auto known = cases_.try_emplace(cases_.end(), one.reference, one);
  if (cases_.size() == before) {
    // Must come before the old case is overwritten, as its index entries are derived from it.
    forgetPlace(known->second);
    known->second = one;
  }
  const CaseKey key = keyOf(one);
  places_.insert(places_.end(), {key, one.reference});
  // A new list of codes gets the count so far as its number: 0, 1, 2 and so on. Nothing is removed
  // from kinds_, so these numbers stay unique.
  const int kind = kinds_.try_emplace(key.codes, kinds_.size()).first->second;
  for (const CaseAttribute& own : one.attributes)
    attributePlaces_.insert({one.run, one.number, kind, own.code, own.number, one.reference});
  ++runs_[one.run];
  highestReference_ = std::max(highestReference_, one.reference);
}

int ResultCases::highestNumber() const {
  constexpr int most = std::numeric_limits<int>::max();
  int highest = 0;
  for (const auto& [run, count] : runs_) {
    // The greatest number and code lead behind the run's last place, so the one before it has the
    // run's highest number. It exists, since forgetPlace drops a run from runs_ with its last
    // case.
    const auto behind = places_.upper_bound({{.run = run, .number = most, .codes = {most}}});
    highest = std::max(highest, std::prev(behind)->key.number);
  }
  return highest;
}

void ResultCases::forgetPlace(const RDRESREF& one) {
  const CaseKey key = keyOf(one);
  places_.erase({key, one.reference});
  const int kind = kinds_.at(key.codes);
  for (const CaseAttribute& own : one.attributes)
    attributePlaces_.erase({one.run, one.number, kind, own.code, own.number, one.reference});
  if (--runs_[one.run] == 0) runs_.erase(one.run);
}

void ResultCases::forget(int reference) {
  const auto known = cases_.find(reference);
  if (known == cases_.end()) return;
  // Needs the case still in cases_. highestReference_ stays, since it counts what was ever in use.
  forgetPlace(known->second);
  cases_.erase(known);
}

template <class IsWanted>
std::vector<const RDRESREF*> ResultCases::find(int number, int run,
                                               std::span<const CaseAttribute> attributes,
                                               const IsWanted& isWanted) const {
  // As a reference or code it sorts before any greater one, so that lower_bound finds the first of
  // equal keys.
  constexpr int lowest = std::numeric_limits<int>::min();
  std::vector<const RDRESREF*> found;
  const auto take = [&](int reference) {
    const RDRESREF& one = cases_.at(reference);
    if (isWanted(one)) found.push_back(&one);
  };
  // Those with the same kinds of attributes stand together.
  for (auto at = places_.lower_bound({{.run = run, .number = number}, lowest});
       at != places_.end() && at->key.number == number && at->key.run == run;) {
    std::vector<int> codes = at->key.codes;
    const int kind = kinds_.at(codes);
    using Places = std::set<AttributePlace>;
    std::vector<std::pair<Places::const_iterator, AttributePlace>> ranges;
    for (const CaseAttribute& one : attributes) {
      // Attributes whose code this kind lacks don't narrow the search; isWanted decides on them in
      // take.
      if (std::ranges::find(codes, one.code) == codes.end()) continue;
      const AttributePlace first{run, number, kind, one.code, one.number, lowest};
      ranges.emplace_back(attributePlaces_.lower_bound(first), first);
    }
    // Codes {1, 2} with any numbers sort before {1, 2, lowest}, and {1, 2, 3} behind it, so one
    // search skips the whole kind.
    codes.push_back(lowest);  // behind all of this kind
    const auto next = places_.lower_bound({{run, number, codes}, lowest});
    if (ranges.empty()) {
      for (; at != next; ++at) take(at->reference);
      continue;
    }
    at = next;
    // The attribute that the fewest have tells enough: all are followed until one of them ends.
    const auto isInside = [&](const auto& range) {
      return range.first != attributePlaces_.end() && range.first->isBeside(range.second);
    };
    while (std::ranges::all_of(ranges, isInside))
      for (auto& range : ranges) ++range.first;
    // The loop ended because a range ran out. This one has the fewest places; if it has none,
    // nothing of this kind is taken.
    const AttributePlace& first = std::ranges::find_if_not(ranges, isInside)->second;
    for (auto one = attributePlaces_.lower_bound(first);
         one != attributePlaces_.end() && one->isBeside(first); ++one)
      take(one->reference);
  }
  std::ranges::sort(found, {}, &RDRESREF::reference);
  return found;
}

std::vector<const RDRESREF*> ResultCases::fitting(const CaseAddress& address) const {
  return find(address.number, address.run, address.attributes,
              [&](const RDRESREF& one) { return fits(one, address); });
}

std::vector<const RDRESREF*> ResultCases::notToldApart(const RDRESREF& one) const {
  std::vector<CaseAttribute> attributes;  // of those that come twice the first one counts
  for (const CaseAttribute& own : one.attributes) {
    if (std::ranges::find(attributes, own.code, &CaseAttribute::code) == attributes.end())
      attributes.push_back(own);
  }
  // `other` goes first, so that canBeToldApart looks up the first attribute of each code in `one`,
  // just as the list above keeps it. Swapped, the search could narrow by other numbers than the
  // test compares.
  return find(one.number, one.run, attributes,
              [&](const RDRESREF& other) { return !canBeToldApart(other, one); });
}

std::vector<int> ResultCases::referencesOf(const RDRESREF& one) const {
  const CaseKey key = keyOf(one);
  std::vector<int> found;
  for (auto at = places_.lower_bound({key, std::numeric_limits<int>::min()});
       at != places_.end() && at->key == key; ++at)
    found.push_back(at->reference);
  return found;
}

const RDRESREF* ResultCases::first(const CaseKey& key) const {
  if (key.run > highestRun()) return nullptr;
  const auto first = places_.lower_bound({key, std::numeric_limits<int>::min()});
  return first == places_.end() || first->key != key ? nullptr : at(first->reference);
}

const RDRESREF* ResultCases::at(int reference) const {
  // Those that come mostly stand behind all others.
  if (cases_.empty() || reference > cases_.rbegin()->first) return nullptr;
  const auto found = cases_.find(reference);
  return found == cases_.end() ? nullptr : &found->second;
}

const RDRESREF* sameCase(const ResultCases& cases, const RDRESREF& one) {
  const RDRESREF* there = cases.at(one.reference);
  // The same reference is tried first, as it may need no key; the key finds a case that stands
  // under another reference.
  return there != nullptr && isSameCase(*there, one) ? there : cases.first(keyOf(one));
}

bool hasValues(int resultCase) {
  bool isThere = false;
  forEachGroupThere(inputFile().unit, [&](const Datatype& datatype, DataGroup& group) {
    constexpr int caseAndPart = 2;
    // The callback returns nothing that could end the walk, so isThere makes it pass over the
    // remaining groups.
    if (isThere || datatype.owner != RecordOwner::ResultCase || datatype.references != caseAndPart)
      return;
    isThere = hasRecordsOf(group, resultCase);
  });
  return isThere;
}

bool hasResults(int resultCase) {
  StoredRecord sum;
  return hasValues(resultCase) || sum.read(RDRESCMB::datatype, resultCase) == 0;
}

int StoredNames::addStored() { return addStored(storedReferences(group_)); }

int StoredNames::addStored(std::span<const int> references) {
  for (const int reference : references) {
    const StoredName name = storedName(group_, reference);
    if (name.status < 0) return name.status;
    if (name.exists) add(reference, name.text);
  }
  return 0;
}

void StoredNames::add(int reference, std::string_view name) {
  const std::string known = inCapitals(trimmed(name));
  // One reference may have several names; the same name again changes nothing and is not noted as
  // entered.
  if (!references_.insert({known, reference}).second) return;
  names_.emplace(reference, known);
  entered_.push_back(reference);
}

void StoredNames::forget(int reference) {
  const auto [first, last] = names_.equal_range(reference);
  // The pairs go first, as they are found by the names that names_ still holds.
  for (auto own = first; own != last; ++own) references_.erase({own->second, reference});
  names_.erase(first, last);
}

void StoredNames::rename(int reference, const std::string& name) {
  // Without this the old name would still lead to the reference, since add keeps earlier names.
  forget(reference);
  add(reference, name);
}

bool StoredNames::isCalled(int reference, std::string_view name) const {
  return references_.contains({inCapitals(trimmed(name)), reference});
}

std::vector<int> StoredNames::called(std::string_view name) const {
  // A blank name calls nothing, even if blank names are stored.
  if (isBlank(name)) return {};
  const std::string wanted = inCapitals(trimmed(name));
  std::vector<int> found;
  // Pairs sort by name, then by reference, so the matches follow one another from here with rising
  // references.
  for (auto place = references_.lower_bound({wanted, 0});
       place != references_.end() && place->first == wanted; ++place)
    found.push_back(place->second);
  return found;
}

}  // namespace quandel
