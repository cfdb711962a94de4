// known_cases.h: the result cases of results files, kept from one command to the next.
//
// A data base with thousands of cases takes many small commands: each reads what others have
// changed since, not all. The data base tells what that is (database/results/record_changes.h);
// whatever it can't tell, such as another file or what was given up, is read anew.
#pragma once
#include <functional>
#include <map>
#include <set>
#include <span>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

#include "database/results/record_changes.h"
#include "operations/loads_of_cases.h"
#include "operations/result_case_numbers.h"
#include "operations/result_cases.h"
#include "workspace/superelement_access.h"

namespace quandel {

// How far a data group is known in several superelements of a file.
class FollowedSuperelements {
 public:
  // Adds the first references of what has changed since the last call. `isKnown` becomes false when
  // all may have. `each` is called in each superelement that the file has.
  [[nodiscard]] ServiceStatus follow(
      int file, std::span<const int> superelements, std::string_view name, std::set<int>& changed,
      bool& isKnown, const std::function<void()>& each = [] {});

 private:
  std::vector<int> superelements_;
  std::vector<FollowedGroup> groups_;
};

template <class Table>
struct KnownTable {
  FollowedSuperelements followed;
  bool isWhole = false;  // the table has all up to there
  Table table;
};

// By the file, and its superelements whose cases are in one table.
struct KnownCases {
  template <class Table>
  using Tables = std::map<std::pair<int, std::vector<int>>, KnownTable<Table>>;
  int model = 0;  // the WORKINGMODEL that they belong to
  Tables<ResultCases> cases;
  Tables<CaseNames> names;
  Tables<LoadsOfCases> loads;
  Tables<LoadNames> loadNames;
  // By file, superelement and datatype.
  std::map<std::tuple<int, int, std::string_view>, NamedNumbers> numbers;
};
extern KnownCases KNOWNCASES;
KnownCases& knownCases();  // without those of a former model

// What superelements of a results file have together: of a reference that several have, what the
// first one tells. The caller may note in the table what he stores while he uses it; it is his
// until the command ends.
[[nodiscard]] ServiceStatus findKnown(int file, std::span<const int> superelements,
                                      ResultCases*& table);
[[nodiscard]] ServiceStatus findKnown(int file, std::span<const int> superelements,
                                      CaseNames*& table);
[[nodiscard]] ServiceStatus findKnown(int file, std::span<const int> superelements,
                                      LoadsOfCases*& table);
[[nodiscard]] ServiceStatus findKnown(int file, std::span<const int> superelements,
                                      LoadNames*& table);
// Of all superelements, the top one last, as readAll answers.
[[nodiscard]] int findAllKnown(int file, std::string_view routine, ResultCases*& table);
[[nodiscard]] int findAllKnown(int file, std::string_view routine, CaseNames*& table);
[[nodiscard]] int findAllKnown(int file, std::string_view routine, LoadsOfCases*& table);
[[nodiscard]] int findAllKnown(int file, std::string_view routine, LoadNames*& table);

}  // namespace quandel
