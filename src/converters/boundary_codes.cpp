/*
 * Cuts a node's boundary codes to its freedoms and turns unknown ones into free, so that the
 * caller gets known codes, though perhaps fewer than the node has freedoms.
 */
#include "converters/boundary_codes.h"

#include <algorithm>

#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {

int keepKnownCodes(int nodeNumber, int freedoms, std::vector<int>& codes) {
  const int given = codes.size();
  int lost = 0;
  if (given != freedoms) {
    say(asHarmless, "NDOF is $$ on GNODE and $$ on BNBCD for node $$$$$$$$", freedoms, given,
        nodeNumber);
    // With 3 freedoms and 6 codes the last 3 go, and those of them that are not free count as
    // lost. The clamp keeps a list that is shorter than freedoms whole; nothing is added to it.
    const auto end = codes.begin() + std::clamp(freedoms, 0, given);
    lost = codes.end() - end - std::count(end, codes.end(), int{freeFreedom});
    codes.erase(end, codes.end());
  }
  for (std::size_t i = 0; i < codes.size(); ++i) {
    if (codes[i] >= freeFreedom && codes[i] <= superFreedom) continue;
    say(asError, "Node $$$$$$$$ has unknown boundary condition. FIX( $ ) = $$$$$", nodeNumber,
        i + 1, codes[i]);
    codes[i] = freeFreedom;
    ++lost;
  }
  return lost;
}

}  // namespace quandel
