/*
 * Holds the state that the steps of READ ANSYS share and resets it, so that nothing of an earlier
 * run enters the next.
 */
#include "converters/ansys/read/reading_state.h"

#include "converters/ansys/element_types.h"
#include "converters/ansys/read/command_replies.h"
#include "converters/ansys/shared_state.h"
#include "foundation/messages/message_library.h"

namespace quandel {

AnsysReadingState ANSREAD;

void QDREAN() {
  ANSCOM.counts = {};
  ANSCOM.largeElements.clear();
  ANSCOM.notConverted = {};
  // Only this option is reset; the others keep their values.
  ANSCOM.options.olderRelease = false;
  ANSYSTYPES = {};
  ANSREAD = {};
}

}  // namespace quandel
