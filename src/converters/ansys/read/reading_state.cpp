#include "converters/ansys/read/reading_state.h"

#include "converters/ansys/element_types.h"
#include "converters/ansys/read/command_replies.h"
#include "converters/ansys/shared_state.h"
#include "foundation/messages/message_library.h"

namespace quandel {

AnsysReadingState ANSREAD;

void QDREAN() {
  ANSCOM = AnsysState{.loadcaseUnit = ANSCOM.loadcaseUnit};
  ANSYSTYPES = {};
  ANSREAD = {};
}

void tellLost(std::string_view text, int number) {
  tellNumber(asError, text, number);
  noteNotConverted();
}

}  // namespace quandel
