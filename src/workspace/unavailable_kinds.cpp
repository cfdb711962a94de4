#include "workspace/unavailable_kinds.h"

#include <string>

#include "foundation/messages/message_library.h"
#include "workspace/main_settings.h"

namespace quandel {
namespace {

struct MissingKind {
  int kind;
  std::string_view name;
  std::string_view command = {};  // the only one that is missing; empty: READ and WRITE are
};
constexpr MissingKind missingKinds[] = {
    {patran, "PATRAN"},
    {intergraph, "INTERGRAPH"},
    {ansys, "ANSYS", "READ"},
};

}  // namespace

int refuseUnavailable(std::string_view command) {
  MSGPUT(std::string(command) + " UNAVAILABLE");
  MSGPUT("       IT COMES WITH A LATER VERSION OF QUANDEL.");
  MSGUSE(asError);
  return notAvailable;
}

bool fileKindIsAvailable(std::string_view COMMAND, int KIND) {
  for (const MissingKind& missing : missingKinds) {
    if (missing.kind != KIND || (!missing.command.empty() && missing.command != COMMAND)) continue;
    (void)refuseUnavailable(std::string(COMMAND) + " " + std::string(missing.name));
    return false;
  }
  return true;
}

}  // namespace quandel
