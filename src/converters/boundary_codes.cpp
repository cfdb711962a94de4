#include "converters/boundary_codes.h"

#include <algorithm>

#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {

int keepKnownCodes(int NODENUMBER, int FREEDOMS, std::vector<int>& CODES) {
  const int given = CODES.size();
  int lost = 0;
  if (given != FREEDOMS) {
    say(asHarmless, "NDOF is $$ on GNODE and $$ on BNBCD for node $$$$$$$$", FREEDOMS, given,
        NODENUMBER);
    const auto end = CODES.begin() + std::clamp(FREEDOMS, 0, given);
    lost = CODES.end() - end - std::count(end, CODES.end(), int{freeFreedom});
    CODES.erase(end, CODES.end());
  }
  for (std::size_t i = 0; i < CODES.size(); ++i) {
    if (CODES[i] >= freeFreedom && CODES[i] <= superFreedom) continue;
    say(asError, "Node $$$$$$$$ has unknown boundary condition. FIX( $ ) = $$$$$", NODENUMBER,
        i + 1, CODES[i]);
    CODES[i] = freeFreedom;
    ++lost;
  }
  return lost;
}

}  // namespace quandel
