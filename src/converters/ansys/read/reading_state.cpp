#include "converters/ansys/read/reading_state.h"

namespace quandel {

AnsysReadingState ANSREAD;

}  // namespace quandel
