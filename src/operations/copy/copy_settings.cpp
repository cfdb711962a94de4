/*
 * Keeps what SET COPY has settled and drops what no longer fits: everything when the working file
 * holds another model, the requests for cases when another source is opened.
 */
#include "operations/copy/copy_settings.h"

#include <algorithm>

#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "workspace/working_file.h"

namespace quandel {

CopySettings COPYSETTINGS;
std::vector<std::string> VEROFF;

namespace {

void compareAll() {
  if (VEROFF.empty()) return;
  say(asNote, "NOTE: All data types are verified again, also those of SET COPY VERIFICATION.");
  VEROFF.clear();
}

}  // namespace

void renewCopySettings() {
  if (COPYSETTINGS.model == WORKINGMODEL) return;
  COPYSETTINGS = {.model = WORKINGMODEL};
  compareAll();
}
void forgetCopyRequests(bool hadSource) {
  // The cases given free stay, for they belong to the destination and not to the source.
  COPYSETTINGS.resultCases = {};
  COPYSETTINGS.earlierLoads = {};
  COPYSETTINGS.loadCases = {};
  if (hadSource) compareAll();
}

void VERSWT(int OPTION, std::string_view NAME, int& STATE) {
  // A name stands for itself alone: GCHAN is not GCHANR.
  const auto place = std::ranges::find_if(
      VEROFF, [&](const std::string& name) { return equalIgnoringCase(name, trimmed(NAME)); });
  // VEROFF lists what is off, so a name that is not found there is on.
  const bool isOn = place == VEROFF.end();
  if (OPTION == 2) STATE = isOn ? 1 : 0;
  // A switch that already stands as wanted is left without a message, so no name is listed twice.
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
