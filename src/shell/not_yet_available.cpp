#include "shell/not_yet_available.h"

#include "foundation/messages/message_library.h"
#include "shell/main_settings.h"

namespace quandel {

namespace {

int refuse(std::string_view command) {
  MSGPUT(std::string(command) + " UNAVAILABLE");
  MSGPUT("       IT COMES WITH A LATER VERSION OF QUANDEL.");
  MSGUSE(2);
  return notAvailable;
}

struct MissingKind {
  int kind;
  std::string_view name;
};
constexpr MissingKind missingKinds[] = {
    {patran, "PATRAN"},
    {intergraph, "INTERGRAPH"},
    {ansys, "ANSYS"},
};

}  // namespace

bool fileKindIsAvailable(std::string_view COMMAND, int KIND) {
  for (const MissingKind& missing : missingKinds) {
    if (missing.kind != KIND) continue;
    (void)refuse(std::string(COMMAND) + " " + std::string(missing.name));
    return false;
  }
  return true;
}

bool convertersAreAvailable() { return refuse("CONVERT") == 0; }
int CONVSACS(std::string_view, std::string_view, int, int, int, std::span<const int>,
             const ProgramBanner&) {
  return refuse("CONVERT SACS-TO-FEM");
}
int CONVS3D(std::string_view, std::string_view, int, int, int, std::span<const int>,
            const ProgramBanner&) {
  return refuse("CONVERT STRUCAD-TO-FEM");
}

void ANSETU(int) {}
int RELVMN(int, int, ConverterSettings&) { return refuse("READ ANSYS"); }
int QDWRAN(int, int, int, std::string_view, std::string_view, ConverterSettings&) {
  return refuse("WRITE ANSYS");
}
int PAINOP(int, std::string&, std::string&, std::string&, ConverterSettings&) {
  return refuse("INTERGRAPH");
}
int NEUBMN(int MODE, int, int, ConverterSettings&) {
  return refuse(MODE == 1 ? "READ PATRAN" : "READ INTERGRAPH");
}
int QDWRPI(int MODE, int, int, int, std::string_view, std::string_view, ConverterSettings&) {
  return refuse(MODE == 1 ? "WRITE PATRAN" : "WRITE INTERGRAPH");
}

}  // namespace quandel
