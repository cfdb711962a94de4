// load_places.h: which numbers the load cases of a COPY source have in the destination, alike in
// all superelements: those above refer to the load cases of those below.
#pragma once
#include <optional>
#include <set>
#include <vector>

#include "operations/result_case_numbers.h"
#include "operations/result_cases.h"

namespace quandel {

// Waves of a source: one, its load case and its result case have the same number.
struct WaveNumbers {
  std::set<int> waves;
  int offset = 0;  // what the numbers of load cases become greater by in the destination
  int last = 0;    // new result cases without a wave come behind it
  bool isWave(int number) const { return waves.contains(number); }
};

class LoadPlaces {
 public:
  LoadPlaces(int SRCF, int DSTF) : source_(SRCF), destination_(DSTF) {}

  // Looks for the loads of a superelement in one of the destination. 0, or negative after a report
  // or when the user broke off.
  [[nodiscard]] int add(int SRCSUP, int DSTSUP);
  // Settles one offset for all. WAVES: those whose new result cases need their own numbers.
  // TAKEN: in the destination.
  void settle(const ResultCases& there, const TakenCaseNumbers& TAKEN,
              const std::vector<int>& WAVES);

  // Without looking for loads that are there: 0, or negative after a report; one offset for all.
  [[nodiscard]] int readWaves(int SRCSUP);
  void settleBehind(const TakenCaseNumbers& TAKEN);

  bool areThere() const { return areThere_; }  // with this offset, else they have to be copied
  const WaveNumbers& numbers() const { return numbers_; }

 private:
  void useOffset(int offset, const TakenCaseNumbers& TAKEN);

  int source_, destination_;
  std::optional<std::vector<int>> offsets_;  // at which all superelements have them; none: no loads
  bool areThere_ = true;
  int lastInSource_ = 0;
  WaveNumbers numbers_;
};

}  // namespace quandel
