#include "converters/neutral/write_state.h"

#include "foundation/messages/message_library.h"

namespace quandel {

int WriteState::leaveOutGroup(std::string_view DGNAME, std::string_view KIND) {
  int records = 0;
  const int status = count(DGNAME, records);
  if (status != 0 || records == 0) return status;
  say(asWarning, "$$$$$$$$ records are not translated: $$$$$$$$", DGNAME, records);
  leaveOut(KIND, records);
  return 0;
}

void WriteState::leaveOutImaginary(int isComplex, std::string_view DGNAME, int LOADCASE) {
  if (isComplex != 1) return;
  say(asWarning, "Imaginary part of $$$$$$$$ is not translated in loadcase $$$$$$$$", DGNAME,
      LOADCASE);
  leaveOut("imaginary parts of loads");
}

}  // namespace quandel
