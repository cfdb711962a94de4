// equal_loads.h: which load cases of the source of COPY are here already.
//
// All that acts tells, in every superelement, also where COPY brings nothing now: superelements may
// be copied one after the other, and get the numbers that they get together. A hook in kN:
//
//   in superelement              2    3
//   load case 3 of the source   65   20
//   load case 3 here            65   10    another one, also for who copies superelement 2 alone
//   load case 6 here            65   20    the same one
#pragma once
#include <functional>
#include <map>
#include <set>
#include <span>
#include <utility>
#include <vector>

#include "operations/copy/load_contents.h"
#include "operations/copy/load_plan.h"

namespace quandel {

class EqualLoads {
 public:
  using Pair = std::pair<int, int>;  // superelements of source and destination

  EqualLoads(int source, int destination) : source_(source), destination_(destination) {}

  // The superelements that matter. `copied`: now; `earlier`: before, for the same requests. This
  // and read answer 0, or -1 after a report.
  [[nodiscard]] int choose(std::span<const Pair> copied, const EarlierLoads& earlier);
  // The loads of both files.
  [[nodiscard]] int read();

  // Of load cases that have any loads, notes which ones of the destination are equal, and the
  // number under which they have come into some superelements. 0, or -1 after a report or when the
  // user broke off. `given`: numbers here that LOADCASES gives to others.
  [[nodiscard]] int find(std::map<int, LoadsFound::SourceLoad>& loads, const EarlierLoads& earlier,
                         const std::set<int>& given);

  // Leaves those whose waves have the same forces, too, where COPY brings them. The same status.
  [[nodiscard]] int keepSameForces(std::vector<LoadPair>& pairs) const;

  // Load cases of the destination with loads in any superelement.
  const LoadContents& there() const { return there_; }
  int lastOfSource() const { return contents_.empty() ? 0 : contents_.rbegin()->first; }
  std::vector<Pair> superelements() const;  // those that are copied now first

 private:
  struct Place {
    Pair pair;
    bool isCopied = false, wasCopied = false;  // now, and by an earlier COPY
    const LoadContents *source = nullptr, *there = nullptr;
  };
  using Places = std::function<bool(const Place&, int load)>;

  ServiceStatus addOthers();
  // Leaves those that are equal in every superelement; in those of `mayLack` the destination may
  // have nothing.
  int keepEqual(std::vector<LoadPair>& pairs, const Places& mayLack) const;
  int findUnderway(std::map<int, LoadsFound::SourceLoad>& loads, const EarlierLoads& earlier);
  int findParts(std::map<int, LoadsFound::SourceLoad>& loads, const std::set<int>& given) const;

  int source_, destination_;
  std::vector<Place> places_;
  LoadContents contents_, there_;  // of all superelements together
  std::set<int> underway_;         // numbers here that loads have got in some superelements
};

}  // namespace quandel
