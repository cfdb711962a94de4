#include "shell/files/exact_model.h"

#include <algorithm>
#include <array>
#include <utility>

#include "database/results/file_findings.h"
#include "foundation/mathematics/rounded_distances.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_reader.h"
#include "workspace/run_outcome.h"

namespace quandel {

ExactModel::ExactModel() : before_(std::exchange(EXACTNUMBERS.coordinates, &far_)) {}
ExactModel::~ExactModel() { EXACTNUMBERS.coordinates = before_; }

void ExactModel::tellLostElements(std::string_view fullName) {
  std::vector<ExactCoordinates>& nodes = far_.nodes();
  if (nodes.empty()) return;
  std::ranges::stable_sort(nodes, {}, &ExactCoordinates::node);
  const auto place = [&](int node) {
    const auto found = std::ranges::lower_bound(nodes, node, {}, &ExactCoordinates::node);
    return found != nodes.end() && found->node == node ? &found->place : nullptr;
  };
  int lost = 0;
  const ComparesInSinglePrecision comparing;
  const int status = forEachRecord<GELMNT1>([&](const GELMNT1& element) {
    const std::array<double, 3>* last = nullptr;
    for (const int node : element.nodes) {
      const std::array<double, 3>* next = place(node);
      if (last && next && isDistanceLost(*last, *next, far_.corner())) {
        ++lost;
        return;
      }
      last = next;
    }
  });
  if (status < 0 || lost == 0) return;
  say(asError,
      {"{} ELEMENTS CHANGE THEIR SIZE BY MORE THAN 1 %.",
       "THE MODEL IS TOO FAR FROM THE ORIGIN: MOVE THAT TO THE MODEL.", "FILE NAME = {}"},
      lost, fullName);
  noteFailedCommand();
}

}  // namespace quandel
