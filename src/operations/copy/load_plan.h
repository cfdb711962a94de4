// load_plan.h: where the load cases of the source come to stand. Free of files and questions.
//
// The working file has load cases 1 (weight), 2 (wind) and 3 (a hook with 50 kN). The source has
// the same, but for a hook with 65 kN, and result case 3 is copied:
//
//   SET COPY LOADCASES    1 and 2          3
//   nothing               are there        comes as 6: behind the others by its own number
//   3 3                   are not needed   replaces 3
//   3 9                   are not needed   comes as 9
//
// So a load case that is here changes only where LOADCASES names it, and a result case refers to
// its own load, wherever that stands. Without LOADCASES all loads come that are not here.
#pragma once
#include <algorithm>
#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "operations/copy/result_case_names.h"
#include "operations/loads_of_cases.h"
#include "operations/result_case_numbers.h"
#include "operations/result_cases.h"

namespace quandel {

struct LoadPlace {
  enum Kind { IsThere, Comes, Replaces, IsNowhere };
  int number = 0;  // in the destination
  Kind kind = IsThere;
  bool isAsked = false;  // by LOADCASES
  bool isSame = false;   // the one that it replaces is equal

  bool isBrought() const { return kind == Comes || kind == Replaces; }
};
using LoadPlaces = std::map<int, LoadPlace>;  // by load case of the source

// What COPY has done for the same requests: superelements may be copied one after the other.
struct EarlierLoads {
  std::optional<int> offset;  // by which those get greater numbers that go behind the others
  LoadPlaces places;
  using Superelements = std::pair<int, int>;  // of the source and the destination
  std::set<Superelements> superelements;
  std::map<int, std::vector<Superelements>> reached;  // by each load case, in their order
  void noteReached(int load, const Superelements& pair) {
    std::vector<Superelements>& all = reached[load];
    const auto place = std::ranges::lower_bound(all, pair);
    if (place == all.end() || *place != pair) all.insert(place, pair);
  }
  bool hasReached(int load, const Superelements& pair) const {
    const auto all = reached.find(load);
    return all != reached.end() && std::ranges::binary_search(all->second, pair);
  }
  // Result cases as they were before they were replaced: their load cases, and the names that were
  // their own.
  struct ReplacedCase {
    std::vector<int> loads;
    CaseName name;
  };
  std::map<int, ReplacedCase> replaced;
};

// A wave by its attributes, codes and values; their occurrences go on counting in each file.
using Wave = std::vector<std::pair<int, float>>;
// The loads and waves of both files, of all superelements together.
struct LoadsFound {
  // --- the source ---
  bool hasLoads = false;  // the rest of it:
  struct SourceLoad {
    bool isEmpty = true;       // it has a name or a wave alone
    std::vector<int> equal;    // load cases of the destination, the best one first
    std::set<int> partly;      // those of them that lack something in superelements not copied
    int underway = 0;          // that which it has become in superelements that were copied before
    bool isElsewhere = false;  // nothing of it acts in the superelements that are copied now
  };
  std::map<int, SourceLoad> loads;
  int last = 0;             // load case
  bool hidesLoads = false;  // records name load cases where nobody knows it
  std::map<int, Wave> waves;
  std::map<int, int> wavesOfCases;  // of result cases that have other numbers than their waves
  std::set<int> forces;             // and other data: their waves
  std::map<int, std::set<int>> namedLoads;   // load cases that its result cases name, by which
  std::map<int, std::set<int>> absentLoads;  // those of them that it lacks, though it has others

  // --- the destination ---
  std::set<int> beside;  // load cases and waves of the superelements that get something
  EarlierLoads earlier;
  TakenCaseNumbers taken;
  std::map<int, Wave> wavesThere;
  std::set<int> loadsThere;             // load cases
  const LoadsOfCases* there = nullptr;  // as it is before the copy; null: no result case has any

  // --- what is asked for ---
  bool areAlone = false;                     // no result cases
  std::set<std::pair<int, int>> sameForces;  // then: load cases here whose waves have them, too
  std::set<int> withoutNumber;  // of those asked for, by ALL: they come unless they are here
  std::map<int, int> asked;     // by LOADCASES: numbers in the destination
  bool areChosen = false;       // then others come only if a copied case needs them,
  bool wantsAsked = false;      // and these in any case

  // The wave of a result case of the source, or the end.
  std::map<int, Wave>::const_iterator waveOf(int resultCase) const {
    const auto other = wavesOfCases.find(resultCase);
    return waves.find(other == wavesOfCases.end() ? resultCase : other->second);
  }
  // Whether the destination has this wave there.
  bool isAt(int number, const Wave& wave) const {
    const auto found = wavesThere.find(number);
    return found != wavesThere.end() && found->second == wave;
  }
};

// A result case that is copied.
struct CopiedCase {
  int source = 0;      // reference
  int reference = 0;   // in the destination; 0: it gets a new one
  bool isNew = false;  // else it replaces the one there
};
// Whether result cases of the destination name a load case that are not among `replaced`.
bool staysInUse(int number, const LoadsFound& loads, const std::set<int>& replaced);

// `there`: result cases of the destination. `copied`: none when loads alone are copied.
LoadPlaces settleLoads(const LoadsFound& loads, const ResultCases& there,
                       const std::vector<CopiedCase>& copied);
// The new numbers of those that come.
std::map<int, int> numbersOfComing(const LoadPlaces& places);
// By how much loads get greater numbers that go behind the others.
int offsetOfLoads(const LoadsFound& loads);

}  // namespace quandel
