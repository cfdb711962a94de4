/*
 * Runs a SACS or StruCAD*3D deck through its driver and turns the outcome into one status. Both
 * public entries go through convert, which empties CONVERSIONRUN, finds the deck, notes source and
 * model name in RUNNINGOUTPUT and only then calls the driver. What was left out is read from
 * CONVERSIONRUN afterwards, so the run state has to outlive the driver and is emptied again last.
 */
#include "converters/deck/conversion_entries.h"

#include "converters/deck/conversion_files.h"
#include "converters/deck/conversion_messages.h"
#include "converters/deck/run_state.h"
#include "converters/deck/sacs_conversion.h"
#include "converters/deck/strucad_conversion.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/replaced_files.h"
#include "kiftool/superelement_files.h"
#include "platform/file_names.h"
#include "workspace/file_choices.h"

namespace quandel::deck {

namespace {

using Driver = decltype(SACSTOFEM);

bool hasDeck(std::string_view name, std::string_view extension, const Message& message) {
  if (!findDeck(name, extension).path.empty()) return true;
  const std::string typed(trimmed(name));
  const bool hasExtension = !extensionOfFile(typed).empty();
  // A name with an extension is told in both forms that were tried: "A.DAT" gives "A.DAT or
  // A.DAT.INP", while "A" gives just "A.INP".
  SACSMSG(message, 0, (hasExtension ? typed + " or " : "") + typed + std::string(extension));
  return false;
}

std::string modelName(std::string_view prefix, int superelement) {
  std::string name;
  FILNAM(prefix, superelementFile(FileOf::Model, superelement), ".FEM", name);
  return name;
}

int convert(Driver& driver, std::string_view file, std::string_view prefix, int superelement,
            int lengthUnit, int forceUnit, std::span<const int> units,
            const ProgramBanner& program) {
  CONVERSIONRUN = {};
  // Both drivers have the same type, so the address of the function tells which kind of deck it
  // reads; extension and check follow from it.
  const bool isSacs = &driver == SACSTOFEM;
  const std::string path = findDeck(file, isSacs ? ".INP" : ".S3D").path;
  RUNNINGOUTPUT.source = absolutePath(path);
  RUNNINGOUTPUT.name = nameOfOutput(modelName(prefix, superelement));
  // The check has already told the user why. This way out does not name an earlier model, as the
  // driver never ran.
  if (!(isSacs ? hasSacsDeck(file) : hasStrucadDeck(file))) return -1;
  tellOtherCase(path);
  int status = driver(file, prefix, superelement, lengthUnit, forceUnit, units, program);
  // Only a finished run becomes -2: status 0 with 3 items left out turns into -2, while -1 stays
  // as it is and leads to the note on the earlier model.
  if (const int leftOut = CONVERSIONRUN.leftOut; status == 0 && leftOut > 0) {
    say(CONVERSIONRUN.leftOut.told(asError),
        "Warning: {} item(s) of the deck left out or changed: see the CHK and LOG files.", leftOut);
    status = -2;
  }
  if (status == -1) tellEarlierModel(prefix, superelement);
  CONVERSIONRUN = {};  // the lines of the deck take as much room as its file
  return status;
}

}  // namespace

bool hasSacsDeck(std::string_view file) { return hasDeck(file, ".INP", messages::noSacsFile); }
bool hasStrucadDeck(std::string_view file) {
  return hasDeck(file, ".S3D", messages::noStrucadFile);
}

void tellEarlierModel(std::string_view prefix, int superelement) {
  const std::string name = modelName(prefix, superelement);
  if (!resolveFileName(name).exists) return;
  say(asNews, "WARNING: THE MODEL IN {} IS THAT OF AN EARLIER CONVERSION.", name);
}

int CONVSACS(std::string_view FILE, std::string_view PREFIX, int SUPERELEMENT, int LENGTHUNIT,
             int FORCEUNIT, std::span<const int> UNITS, const ProgramBanner& PROGRAM) {
  return convert(SACSTOFEM, FILE, PREFIX, SUPERELEMENT, LENGTHUNIT, FORCEUNIT, UNITS, PROGRAM);
}

int CONVS3D(std::string_view FILE, std::string_view PREFIX, int SUPERELEMENT, int LENGTHUNIT,
            int FORCEUNIT, std::span<const int> UNITS, const ProgramBanner& PROGRAM) {
  return convert(S3DTOFEM, FILE, PREFIX, SUPERELEMENT, LENGTHUNIT, FORCEUNIT, UNITS, PROGRAM);
}

}  // namespace quandel::deck
