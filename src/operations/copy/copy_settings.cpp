#include "operations/copy/copy_settings.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>

#include "database/results/result_status.h"
#include "database/results/work_store.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"

namespace quandel {

std::unordered_map<int, int> COPYPROT;
std::vector<std::string> VEROFF;

void PRORES(int OPTION, int KEY, int& VALUE) {
  enum Option { get = 1, set, clear };
  switch (OPTION) {
    case get: {
      const auto found = COPYPROT.find(KEY);
      VALUE = found == COPYPROT.end() ? int{protectedCase} : found->second;
      break;
    }
    case set:
      COPYPROT[KEY] = VALUE;
      break;
    case clear:
      COPYPROT.clear();
      break;
    default:
      break;
  }
}

bool isUnprotected(int reference) {
  int value = 0;
  PRORES(1, reference, value);
  return value == unprotectedCase;
}
void unprotect(int reference) {
  int value = unprotectedCase;
  PRORES(2, reference, value);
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

// --- requests -------------------------------------------------------------------------------

namespace {
constexpr std::size_t valuesOfRequest = 6;
}

std::vector<CopyRequest> readCopyRequests(int COPYREQ) {
  if (COPYREQ < 1) return {};
  int position = 1;
  std::array<std::int32_t, 1> count{};
  NCDR73(COPYREQ, position, 1, std::span(count));
  if (storageFailed() || count[0] <= 0) return {};
  std::vector<std::int32_t> values(valuesOfRequest * count[0]);
  NCDR73(COPYREQ, position, int(values.size()), std::span(values));
  std::vector<CopyRequest> requests;
  for (std::size_t i = 0; i < values.size() && !storageFailed(); i += valuesOfRequest) {
    requests.push_back(
        {values[i], values[i + 1], values[i + 2], values[i + 3], values[i + 4], values[i + 5]});
  }
  return requests;
}

void writeCopyRequests(int COPYREQ, const std::vector<CopyRequest>& requests) {
  std::vector<std::int32_t> values = {static_cast<std::int32_t>(requests.size())};
  for (const CopyRequest& one : requests) {
    values.insert(values.end(), {one.source, one.destination, one.number, one.run, one.attribute,
                                 one.occurrence});
  }
  int position = 1;
  NCDW73(COPYREQ, position, int(values.size()), std::span<const std::int32_t>(values));
}

}  // namespace quandel
