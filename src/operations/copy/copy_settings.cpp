#include "operations/copy/copy_settings.h"

#include <algorithm>

#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "workspace/working_file.h"

namespace quandel {

CopySettings COPYSETTINGS;
std::vector<std::string> VEROFF;

void renewCopySettings() {
  if (COPYSETTINGS.model != WORKINGMODEL) COPYSETTINGS = {.model = WORKINGMODEL};
}
void forgetCopyRequests() {
  COPYSETTINGS.resultCases = {};
  COPYSETTINGS.loadCases = {};
}

void VERSWT(int OPTION, std::string_view NAME, int& STATE) {
  // A name stands for itself alone: GCHAN is not GCHANR.
  const auto place = std::ranges::find_if(
      VEROFF, [&](const std::string& name) { return equalIgnoringCase(name, trimmed(NAME)); });
  const bool isOn = place == VEROFF.end();
  if (OPTION == 2) STATE = isOn ? 1 : 0;
  if (OPTION != 1 || isOn == (STATE == 1)) return;
  if (isOn) {
    VEROFF.emplace_back(trimmed(NAME));
  } else {
    *place = VEROFF.back();
    VEROFF.pop_back();
  }
  say(asText, "Verification of \"$$$$$$$$\" is switched {}", NAME, STATE == 1 ? "ON" : "OFF");
}

}  // namespace quandel
