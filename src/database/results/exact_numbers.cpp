/*
 * Collects the times of result records and counts, by datatype, the steps that single precision
 * would lose; beginTimes has to come before the noteTimes calls of a series.
 */
#include "database/results/exact_numbers.h"

#include <utility>

#include "database/results/case_attributes.h"

namespace quandel {

constexpr std::string_view abscissas = "RVABSCIS", resultCase = "RDRESREF";

bool ExactNumbers::hasTimes(std::string_view datatype) {
  return datatype == abscissas || datatype == resultCase;
}

void ExactNumbers::beginTimes(int source, std::string_view datatype, double seriesOrRun) {
  const std::tuple series(source, std::string(datatype), seriesOrRun);
  // Times gather over several records as long as source, datatype and number stay the same; any
  // change starts afresh.
  if (std::exchange(timesOf, series) != series) times = {};
}

void ExactNumbers::noteTimes(std::string_view datatype, std::span<const double> numbers) {
  const auto note = [&](double time) {
    if (times.add(time)) ++lostSteps[std::string(datatype)];
  };
  if (datatype == abscissas) {
    for (const double time : numbers) note(time);
    return;
  }
  constexpr std::size_t attributes = 3, width = 3;
  // Triples follow the first three numbers: nine numbers give triples at 3 and 6, and an
  // incomplete one is left out.
  for (std::size_t at = attributes; at + width <= numbers.size(); at += width) {
    if (numbers[at] == caseAttribute::timeInstant) note(numbers[at + 2]);
  }
}

}  // namespace quandel
