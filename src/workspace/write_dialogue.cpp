/*
 * Asks which interface file WRITE shall make and creates it. KIFOPW asks for the type first,
 * because the extension, the remembered name and the offered name all depend on it, then for the
 * prefix and the name. The helpers work out that offer from the model in the working file. Only
 * then are files created, and when a later step fails, those already made are discarded, so that a
 * failure leaves nothing open.
 */
#include "workspace/write_dialogue.h"

#include <algorithm>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "database/results/fetch_record.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/replaced_files.h"
#include "kiftool/superelement_files.h"
#include "kiftool/superelement_lists.h"
#include "platform/io_status.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"

namespace quandel {
namespace {

struct OfferedKind {
  int kind;
  const char* word;
};
// The interface files must stand first: KIFOPW offers a filtered list of words but looks up the
// answer by its position in this whole table.
constexpr OfferedKind offeredKinds[] = {
    {kifFormatted, "KIF-FORMATTED"}, {kiuUnformatted, "KIU-UNFORMATTED"},
    {femFormatted, "FEM-FORMATTED"}, {patran, "PATRAN"},
    {intergraph, "INTERGRAPH"},      {ansys, "ANSYS"},
};
constexpr int usualKind = 2;  // KIU-UNFORMATTED

// The first record of the hierarchy if there is one, else the type by which the model is
// identified. With 0 or less offerName leaves the remembered name as it is.
int topSuperelementType() {
  int top = 0;
  (void)CSEL73(top);  // there may be none: then nothing is found below
  if (const GroupSize size = groupSize("HIERARCH"); size.status == 0 && size.records > 0)
    return hierarchyType(1);
  return identifiedType();
}

// The name offered for a file: after the top superelement when its type is known.
void offerName(int kind, std::string& name) {
  const int type = topSuperelementType();
  if (type > 0) name = superelementFile(contentOf(kind), type);
}

// Of a model with several superelements, the files of one each are called after these. They are
// offered to somebody at a keyboard one after the other, also when all their names were read.
int offerPart(int kind, std::string_view prefix, std::string& name) {
  std::vector<int> parts;
  const bool isWhole = isInterfaceFile(kind) && kind != femFormatted;
  if (isWhole || commandIsUnattended() || GESLST(1, parts) != 0 || parts.size() < 2) return 0;
  const auto nameOf = [](int part) { return superelementFile(FileOf::Model, hierarchyType(part)); };
  // Counts the names in use for a part: its plain name, then the same with -2, -3 and so on until
  // one is free. With the plain name and -2 taken it gives 2.
  const auto timesUsed = [&](int part) {
    int times = 0;
    for (std::string used = nameOf(part);
         wasUsed(fullFileName(prefix, used, fileKind(kind).extension));)
      used = nameOf(part) + "-" + std::to_string(++times + 1);
    return times;
  };
  // The first of the least used parts, so each part has its turn before one is offered again.
  const int offered = *std::ranges::min_element(parts, {}, timesUsed);
  name = nameOf(offered);
  return offered;
}

bool createFile(int unit, std::string_view prefix, std::string_view name,
                std::string_view extension, std::string_view form) {
  const int io = OPENRF(unit, prefix, name, extension, "NEW", form);
  if (io == ioSuccess) return true;
  reportOpenFailure(io, fullFileName(prefix, name, extension));
  return false;
}

}  // namespace

int KIFOPW(int& TYPE, std::string& PREFIX, int& PART, OfferedFiles offered) {
  constexpr std::string_view routine = "KIFOPW";
  std::vector<std::string> words;
  for (const auto& [kind, word] : offeredKinds) {
    if (offered == OfferedFiles::All || isInterfaceFile(kind)) words.emplace_back(word);
  }
  int answer = usualKind;
  if (!askAlternative(answer, usualKind, "TYPE OF INTERFACE FILE", words)) return 0;
  const int kind = offeredKinds[answer - 1].kind;

  std::string extension, form;
  GETFXT(kind, extension, form);
  // Must come before offerName, which looks up the superelements in the working file.
  useWorkingFile(routine);
  std::string& remembered = REMEMBEREDNAMES.write[kind];
  std::string name = remembered;
  offerName(kind, name);
  if (!askFilePrefix(PREFIX, PREFIX, "FILE PREFIX")) return 0;
  PART = offerPart(kind, PREFIX, name);
  const std::string usual = name = nameToOffer(PREFIX, name, extension);
  if (!askFileName(name, name, "INTERFACE FILE NAME")) return 0;
  // PART belongs to the offered name alone: with another name typed, the file is no longer called
  // after that superelement.
  if (name != usual) PART = 0;
  remembered = name;
  // The folder is split off in copies, so PREFIX and the remembered name stay as they were
  // answered.
  std::string prefix = PREFIX;
  moveFolderToPrefix(prefix, name);
  if (kind == ansys) name = lowerCase(name);

  RUNNINGOUTPUT.name = nameOfOutput(fullFileName(prefix, name, extension));
  const int unit = WORKSTATE.interfaceWrite;
  if (!createFile(unit, prefix, name, extension, form)) return -1;
  if (isInterfaceFile(kind)) {
    const int status = selectFiles(routine, workingFile, {unit, resultsFileKind(kind)});
    if (status == noFreeSlot) {
      say(asError, ETXT73(status));
      discardFile(unit);
      return -1;
    }
  }
  // ANSYS takes a second file of the same name; without it the first is discarded as well.
  if (kind == ansys && !createFile(WORKSTATE.ansysUnit, prefix, name, ".inp", form)) {
    discardFile(unit);
    return -1;
  }
  // Set only on success: after a question that the user ended, the result is 0 too, but TYPE is as
  // the caller had it.
  TYPE = kind;
  return 0;
}

bool wasEndedBeforeNaming(std::string_view command) {
  if (!TRMNAT()) return false;
  say(asError, "{} WAS ENDED, NONE OF ITS FILES IS WRITTEN.", command);
  return true;
}

}  // namespace quandel
