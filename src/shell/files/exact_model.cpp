/*
 * Watches for models so far from the origin that single precision changes the size of their
 * elements. While an `ExactModel` exists, `EXACTNUMBERS` points to its `far_`, which collects
 * exact coordinates; `takeStoredNodes` adds those already in the working file. `tellLostElements`
 * comes last and compares the elements with them.
 */
#include "shell/files/exact_model.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>
#include <vector>

#include "database/results/file_findings.h"
#include "database/results/read_in_sequence.h"
#include "database/results/result_state.h"
#include "foundation/mathematics/rounded_distances.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_reader.h"
#include "kiftool/whole_record.h"
#include "workspace/selected_files.h"

namespace quandel {

// The former pointer comes back at the end, so objects may be nested if the inner one ends first.
ExactModel::ExactModel() : before_(std::exchange(EXACTNUMBERS.coordinates, &far_)) {}
ExactModel::~ExactModel() { EXACTNUMBERS.coordinates = before_; }

void ExactModel::tellLostElements(std::string_view fullName) {
  if (!far_.isFar()) return;
  std::vector<ExactCoordinates>& nodes = far_.nodes();
  // The sort is stable and `lower_bound` takes the first match: of several entries for a node, the
  // one added first counts.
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
      // Compares neighbours in the element's node list and counts an element once. A node without
      // exact coordinates leaves out the pairs on both its sides.
      if (last && next && isDistanceLost(*last, *next, far_.corner())) {
        ++lost;
        return;
      }
      last = next;
    }
  });
  if (status < 0 || lost == 0) return;
  say(asLost(lost, asError),
      {"{} ELEMENTS CHANGE THEIR SIZE BY MORE THAN 1 %.",
       "THE MODEL IS TOO FAR FROM THE ORIGIN: MOVE THAT TO THE MODEL.", "FILE NAME = {}"},
      lost, fullName);
}

void ExactModel::takeStoredNodes() {
  useWorkingFile("takeStoredNodes");
  const DataGroup* stored = IDGR73(GCOORD::datatype).group;
  std::string name(GCOORD::datatype);
  // Coordinates stored in single precision have already lost their digits and are of no use here.
  if (stored == nullptr || !stored->isDouble() || SFIR73(name, 0) != 0) return;
  std::vector<double> node;
  for (int length = 0; readWhole(doubleReading, name, node, length).status == 0;) {
    if (length >= 5) far_.add(static_cast<int>(node[1]), {node[2], node[3], node[4]});
  }
}

}  // namespace quandel
