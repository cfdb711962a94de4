// loads_of_case.h: the loads of one load case, and how the load writers report.
#pragma once
#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "database/results/read_in_sequence.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_reader.h"

namespace quandel {

// The node or the element of a load.
template <class Load>
int itemOf(const Load& load) {
  if constexpr (requires { load.element; })
    return load.element;
  else
    return load.node;
}

// Calls `use` with all records that a node or an element has in the load case, in the order of
// nodes or elements, until it answers false. 0, also without any record, or a negative status of
// the data base.
template <class Load, class Use>
[[nodiscard]] int forEachLoaded(int loadCase, Use use) {
  const int first = startAtReference(Load::datatype, 1, loadCase);
  if (first != 0) return std::min(first, 0);
  std::string name(Load::datatype);
  std::vector<float> numbers;
  std::vector<Load> loads;
  Load next;
  for (int length = 0;;) {
    const int status = readWhole(baseReading, name, numbers, length).status;
    if (status == 0) unpack(std::span<const float>(numbers).first(length), next);
    const bool isOfCase = status == 0 && next.loadCase == loadCase;
    if (!loads.empty() && !(isOfCase && itemOf(next) == itemOf(loads.front()))) {
      if (!use(std::as_const(loads))) return 0;
      loads.clear();
    }
    if (!isOfCase) return std::min(status, 0);
    loads.push_back(next);
  }
}

// A message that a load case shows for its first 11 items only.
class LimitedMessage {
 public:
  bool isShown() { return shown_ <= 10 && ++shown_ > 0; }

 private:
  int shown_ = 0;
};

}  // namespace quandel
