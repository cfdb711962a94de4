/*
 * Looks up how the freedoms of a node point and tells what the neutral file can't take, handing
 * each loss to leaveOut as well.
 */
#include "converters/neutral/write_state.h"

#include "foundation/messages/message_library.h"

namespace quandel {
namespace {

const std::vector<int> inOrder;

}  // namespace

// An empty result means the usual order. The reference is to the map's own entry or to the shared
// empty list, so it must not outlive an erased entry.
const std::vector<int>& WriteState::directionsOf(int internal) const {
  const auto place = freedomDirections.find(internal);
  return place == freedomDirections.end() ? inOrder : place->second;
}

int WriteState::leaveOutGroup(std::string_view name, std::string_view kind) {
  int records = 0;
  const int status = count(name, records);
  if (records > 0) leaveOutRecords(name, records, kind);
  return status;
}

void WriteState::leaveOutRecords(std::string_view name, int records, std::string_view kind) {
  say(asLost(0), "$$$$$$$$ records are not translated: $$$$$$$$", name, records);
  leaveOut(kind, records);
}

void WriteState::leaveOutImaginary(int isComplex, std::string_view name, int loadCase) {
  if (isComplex != 1) return;
  say(asLost(0), "Imaginary part of $$$$$$$$ is not translated in loadcase $$$$$$$$", name,
      loadCase);
  leaveOut("imaginary parts of loads");
}

}  // namespace quandel
