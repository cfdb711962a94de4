#include "converters/neutral/write_state.h"

#include "foundation/messages/message_library.h"

namespace quandel {
namespace {

const std::vector<int> inOrder;

}  // namespace

const std::vector<int>& WriteState::directionsOf(int internal) const {
  const auto place = freedomDirections.find(internal);
  return place == freedomDirections.end() ? inOrder : place->second;
}

int WriteState::leaveOutGroup(std::string_view DGNAME, std::string_view KIND) {
  int records = 0;
  const int status = count(DGNAME, records);
  if (records > 0) leaveOutRecords(DGNAME, records, KIND);
  return status;
}

void WriteState::leaveOutRecords(std::string_view DGNAME, int RECORDS, std::string_view KIND) {
  say(asLost(0), "$$$$$$$$ records are not translated: $$$$$$$$", DGNAME, RECORDS);
  leaveOut(KIND, RECORDS);
}

void WriteState::leaveOutImaginary(int isComplex, std::string_view DGNAME, int LOADCASE) {
  if (isComplex != 1) return;
  say(asLost(0), "Imaginary part of $$$$$$$$ is not translated in loadcase $$$$$$$$", DGNAME,
      LOADCASE);
  leaveOut("imaginary parts of loads");
}

}  // namespace quandel
