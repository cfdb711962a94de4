#include "converters/ansys/read/reading_state.h"

#include "converters/ansys/element_types.h"
#include "converters/ansys/shared_state.h"
#include "foundation/messages/message_library.h"

namespace quandel {

AnsysReadingState ANSREAD;

void QDREAN() {
  ANSCOM = AnsysState{.loadcaseUnit = ANSCOM.loadcaseUnit};
  ANSYSTYPES = {};
  ANSREAD = {};
}

void tellOf(int level, const char* text, int number) {
  MSGPUT(text);
  MSGSETINT(number);
  MSGUSE(level);
}

void tellLost(const char* text, int number) {
  tellOf(asError, text, number);
  noteNotConverted();
}

}  // namespace quandel
