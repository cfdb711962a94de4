/*
 * Warns of each node freedom that is held in some load sets but not in all, and notes it as left
 * out, since the model holds it throughout.
 */
#include "converters/neutral/load_set_supports.h"

#include <algorithm>

#include "converters/neutral/read_state.h"
#include "foundation/messages/message_library.h"

namespace quandel {

void LoadSetSupports::tell(ReadState& state) {
  for (auto& [place, sets] : held_) {
    std::ranges::sort(sets);  // packets come in any order
    sets.erase(std::unique(sets.begin(), sets.end()), sets.end());
    if (sets.size() == sets_.size()) continue;
    const auto [internal, freedom] = place;
    // The first set that is lacking: {1, 2, 4} against {1, 4} stops at 2. Both must ascend for
    // this.
    const auto without = std::mismatch(sets_.begin(), sets_.end(), sets.begin(), sets.end()).first;
    say(asLost(0),
        {"Node $$$$$$$$ dof $$ is held in load set $$$$, but not in load set $$$$",
         "The model holds it in all load cases"},
        state.nodes[internal - 1].number, freedom, sets.front(), *without);
    state.leaveOut("supports that differ between load sets");
  }
}

}  // namespace quandel
