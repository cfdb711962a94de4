/*
 * Turns down the kinds of file in a small table with a message made of the command and the kind,
 * and lets all others pass.
 */
#include "workspace/unavailable_kinds.h"

#include <string>

#include "foundation/messages/message_library.h"
#include "workspace/main_settings.h"

namespace quandel {
namespace {

struct MissingKind {
  int kind;
  std::string_view name;
};
constexpr MissingKind missingKinds[] = {
    {patran, "PATRAN"},
    {intergraph, "INTERGRAPH"},
};

}  // namespace

int refuseUnavailable(std::string_view command) {
  MSGPUT(std::string(command) + " UNAVAILABLE");
  MSGPUT("       IT COMES WITH A LATER VERSION OF QUANDEL.");
  MSGUSE(asError);
  return notAvailable;
}

bool fileKindIsAvailable(std::string_view COMMAND, int KIND) {
  // The status of the refusal is dropped, so a caller that needs notAvailable has to answer it
  // itself.
  for (const MissingKind& missing : missingKinds) {
    if (missing.kind != KIND) continue;
    (void)refuseUnavailable(std::string(COMMAND) + " " + std::string(missing.name));
    return false;
  }
  return true;
}

}  // namespace quandel
