/*
 * Turns a StruCAD*3D deck into a model file, a combination file and reports. S3DTOFEM first
 * changes the settings in CONVERSIONRUN, then reads the deck into one DeckModel, creates the files
 * and writes the model. Much of the work is done by the same routines as in a SACS conversion;
 * members, releases, axes, loads and combinations have writers of their own. The deck is read in
 * one pass, and neither concepts nor a script are written.
 */
#include "converters/deck/strucad_conversion.h"

#include <string>

#include "converters/deck/conversion_files.h"
#include "converters/deck/conversion_messages.h"
#include "converters/deck/conversion_steps.h"
#include "converters/deck/model_frame.h"
#include "converters/deck/output_units.h"
#include "converters/deck/reader/load_matching.h"
#include "converters/deck/reader/materials_and_axes.h"
#include "converters/deck/reader/member_segments.h"
#include "converters/deck/reader/strucad/deck_reader.h"
#include "converters/deck/writer/beam_axes_writer.h"
#include "converters/deck/writer/combination_loads.h"
#include "converters/deck/writer/end_release_writer.h"
#include "converters/deck/writer/member_sets.h"
#include "converters/deck/writer/node_writer.h"
#include "converters/deck/writer/seastate_cards.h"
#include "converters/deck/writer/section_writer.h"
#include "converters/deck/writer/strucad_load_writer.h"
#include "converters/deck/writer/strucad_member_writer.h"
#include "converters/deck/writer/support_writer.h"
#include "converters/deck/writer/thickness_material_writer.h"
#include "kiftool/superelement_files.h"

namespace quandel::deck {

namespace {

using namespace messages;

// Has to run before the DeckModel is made, which takes its size from MAXENT, and before the first
// line for the check file, because checkIsLog sends such lines to the log. With the limit of 1 mm
// a member of 5 mm stays in the model, while the usual 10 mm would drop it.
void useStrucadSettings() {
  CONVERSIONRUN.isStrucad = true;
  CONVERSIONRUN.MAXENT = 10500;
  CONVERSIONRUN.REPORTFLAG = false;
  CONVERSIONRUN.MINMEMBLEN = 1;
  CONVERSIONRUN.checkIsLog = true;
}

// Each step works on the model that the earlier ones left: members are divided after their axes
// and loads were handled, and the output units come in last.
int readStrucadModel(DeckModel& model, int lengthUnit, int forceUnit) {
  Steps steps;
  steps(readingStrucad, [&] { return READS3D(model); });
  steps([] { SACSMSG(strucadRead); });
  steps(sortingMaterials, [&] { return SORTMATER(model); });
  steps(calculatingAxes, [&] { return CALCLOCAXES(model); });
  steps(checkingLoads, [&] { return CHECKLOADS(model); });
  steps(dividingMembers, [&] { return SEGMENTMEMB(model); });
  steps([&] { return setOutputFactors(model, lengthUnit, forceUnit); });
  return steps.status();
}

// The loads are read back first, since WRITLCOMS3D needs them beside the model. A failure there
// gives -1 and no combinations; a deck without any gives 0.
int writeStrucadCombinations(const DeckModel& model) {
  if (!model.LCOMBFOUND) return 0;
  SACSMSG(buildingCombinations);
  FemLoads loads;
  if (readLoadsBack(loads) != 0) return -1;
  WRITLCOMS3D(model, loads);
  SACSMSG(emptyLine);
  return 0;
}

int writeStrucadModel(DeckModel& model, const ProgramBanner& program) {
  Steps steps;
  steps([&] { return putModelHead(program); });
  steps(writingJoints, [&] { WRITJOINT(model); });
  steps(writingMembers, [&] {
    // Taken after the reading, so that the parts of divided members are counted too.
    model.NMEMBWRITE = model.MEMBERLIST.size();
    return WRITMEMS3D(model);
  });
  steps(writingAxes, [&] { WRITUNIVS3D(model); });
  steps(writingSections, [&] { return WRITSECT(model); });
  steps(writingThicknesses, [&] { WRITPLTHK(model); });
  steps(writingMaterials, [&] { WRITMATER(model); });
  steps(writingOffsets, [&] { WRITECCEN(model); });
  steps(writingReleases, [&] { WRITFIXS3D(model); });
  if (!model.SUPPORTLIST.empty()) steps(writingSupports, [&] { return WRITBNBCD(model); });
  steps(writingSets, [&] { WRITGRUPSET(model); });
  steps(writingLoads, [&] { return WRITLOADS3D(model); });
  // The model is ended before the combinations are written, as these go to a file of their own and
  // add nothing to it.
  steps([&] {
    putModelEnd();
    return writeStrucadCombinations(model);
  });
  return steps.status();
}

// There is no entry for the check file: its lines go to the log, which therefore bears the ending
// .CHK. The highest index is 16, so at least 17 units are needed.
std::vector<ConversionFile> strucadFiles(const std::string& deck, std::string_view prefix,
                                         std::span<const int> units) {
  const std::string model = superelementFile(FileOf::Model, CONVERSIONRUN.superelement);
  return {
      {Output::model, units[10], std::string(prefix), model, ".FEM"},
      {Output::log, units[11], "", deck, ".CHK", true},
      {Output::material, units[12], "", deck, ".USF"},
      {Output::memberList, units[13], "", deck, ".JNL"},
      {Output::waveLoad, units[14], "", deck, ".BRK"},
      {Output::combinations, units[16], "", deck, ".CMB"},
  };
}

}  // namespace

int S3DTOFEM(std::string_view FILE, std::string_view PREFIX, int SUPERELEMENT, int LENGTHUNIT,
             int FORCEUNIT, std::span<const int> UNITS, const ProgramBanner& PROGRAM) {
  useStrucadSettings();
  CONVERSIONRUN.superelement = SUPERELEMENT;
  CONVERSIONRUN.femPrefix = PREFIX;
  if (!outputUnitsAgree(LENGTHUNIT, FORCEUNIT)) return -1;
  const DeckFile deck = findDeck(FILE, ".S3D");
  if (deck.path.empty() || !readDeckFile(UNITS[0], deck.path) || !hasJoints("StruCAD*3D"))
    return -1;

  DeckModel model(CONVERSIONRUN.MAXENT);
  // Set before the reading begins, so that each step finds the same value.
  model.GRAVACC = 9810;
  const std::vector<ConversionFile> files = strucadFiles(deck.reports, PREFIX, UNITS);
  // A deck that can't be read creates no files, and closeFiles runs in either case.
  const bool isConverted = readStrucadModel(model, LENGTHUNIT, FORCEUNIT) == 0 &&
                           createFiles(files) && writeStrucadModel(model, PROGRAM) == 0;
  const bool isWritten = closeFiles(files, isConverted);
  if (!isConverted || !isWritten) return -1;
  tellWaveLoads(model, "BRK and CMB files");
  SACSMSG(rememberCheckFile);
  SACSMSG(conversionFinished);
  return 0;
}

}  // namespace quandel::deck
