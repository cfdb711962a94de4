#include "shell/files/exact_model.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "database/results/file_findings.h"
#include "foundation/mathematics/rounded_distances.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_reader.h"
#include "workspace/run_outcome.h"

namespace quandel {

ExactModel::ExactModel() : before_(std::exchange(EXACTNUMBERS.coordinates, &nodes_)) {}
ExactModel::~ExactModel() { EXACTNUMBERS.coordinates = before_; }

void ExactModel::tellLostElements(std::string_view fullName) {
  if (nodes_.empty()) return;
  std::array<double, 3> least = nodes_.front().place, most = least;
  for (const ExactCoordinates& node : nodes_) {
    for (std::size_t i = 0; i < least.size(); ++i) {
      least[i] = std::min(least[i], node.place[i]);
      most[i] = std::max(most[i], node.place[i]);
    }
  }
  // Near 0, or of a size like its distance from there, a model would not gain by another origin.
  double distance = 0, size = 0;
  for (std::size_t i = 0; i < least.size(); ++i) {
    distance = std::max({distance, std::abs(least[i]), std::abs(most[i])});
    size = std::max(size, most[i] - least[i]);
  }
  if (!(distance > 2 * size)) return;

  std::ranges::stable_sort(nodes_, {}, &ExactCoordinates::node);
  const auto place = [&](int node) {
    const auto found = std::ranges::lower_bound(nodes_, node, {}, &ExactCoordinates::node);
    return found != nodes_.end() && found->node == node ? &found->place : nullptr;
  };
  int lost = 0;
  const ComparesInSinglePrecision comparing;
  const int status = forEachRecord<GELMNT1>([&](const GELMNT1& element) {
    const std::array<double, 3>* last = nullptr;
    for (const int node : element.nodes) {
      const std::array<double, 3>* next = place(node);
      if (last && next && isDistanceLost(*last, *next, least)) {
        ++lost;
        return;
      }
      last = next;
    }
  });
  if (status < 0 || lost == 0) return;
  say(asError,
      {"{} ELEMENTS CHANGE THEIR SIZE BY MORE THAN 1 %: THE MODEL IS TOO FAR FROM THE ORIGIN.",
       "MOVE THE ORIGIN OF ITS COORDINATES TO THE MODEL.", "FILE NAME = {}"},
      lost, fullName);
  noteFailedCommand();
}

}  // namespace quandel
