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
#include "converters/deck/reader/strucad/card_sorting.h"
#include "converters/deck/writer/beam_axes_writer.h"
#include "converters/deck/writer/combination_loads.h"
#include "converters/deck/writer/end_release_writer.h"
#include "converters/deck/writer/member_sets.h"
#include "converters/deck/writer/node_writer.h"
#include "converters/deck/writer/section_writer.h"
#include "converters/deck/writer/strucad_load_writer.h"
#include "converters/deck/writer/strucad_member_writer.h"
#include "converters/deck/writer/support_writer.h"
#include "converters/deck/writer/thickness_material_writer.h"
#include "foundation/messages/message_library.h"

namespace quandel::deck {

namespace {

constexpr int deckNotFound = 201;

void useStrucadSettings() {
  DECKUNITS.MAXENT = 10500;
  DECKUNITS.REPORTFLAG = false;
  DECKUNITS.MINMEMBLEN = 1;
  DECKUNITS.checkIsLog = true;
  DECKUNITS.NLCEST = 2000;
  DECKUNITS.NLDEST = DECKUNITS.MAXENT;
}

int readModel(DeckModel& model, int LENGTHUNIT, int FORCEUNIT) {
  Steps steps;
  steps(202, [&] { return READS3D(model); });
  steps(0, [&] {
    if (!model.JOINTLIST.empty()) return 0;
    say(asError, "Error: The file has no joints: it is no StruCAD*3D deck, or it is cut off.");
    return -1;
  });
  steps(203, [] {});
  steps(3, [&] { return SORTMATER(model); });
  steps(4, [&] { return CALCLOCAXES(model); });
  steps(5, [&] { return CHECKLOADS(model); });
  steps(6, [&] { return SEGMENTMEMB(model); });
  steps(0, [&] { return setOutputFactors(model, LENGTHUNIT, FORCEUNIT); });
  return steps.status();
}

int writeCombinations(const DeckModel& model) {
  constexpr int building = 18, emptyLine = 19;
  if (!model.LCOMBFOUND) return 0;
  SACSMSG(building);
  FemLoads loads;
  if (readLoadsBack(loads) != 0) return -1;
  WRITLCOMS3D(model, loads);
  SACSMSG(emptyLine);
  return 0;
}

int writeModel(DeckModel& model, const ProgramBanner& PROGRAM) {
  Steps steps;
  steps(0, [&] { return putModelHead(PROGRAM); });
  steps(8, [&] { WRITJOINT(model); });
  steps(9, [&] {
    model.NMEMBWRITE = model.MEMBERLIST.size();
    return WRITMEMS3D(model);
  });
  steps(10, [&] { WRITUNIVS3D(model); });
  steps(11, [&] { return WRITSECT(model); });
  steps(12, [&] { WRITPLTHK(model); });
  steps(13, [&] { WRITMATER(model); });
  steps(14, [&] { WRITECCEN(model); });
  steps(15, [&] { WRITFIXS3D(model); });
  if (!model.SUPPORTLIST.empty()) steps(16, [&] { return WRITBNBCD(model); });
  steps(72, [&] { WRITGRUPSET(model); });
  steps(17, [&] { return WRITLOADS3D(model); });
  steps(0, [&] {
    putModelEnd();
    return writeCombinations(model);
  });
  return steps.status();
}

std::vector<ConversionFile> outputFiles(std::string_view FILE, std::string_view PREFIX,
                                        std::span<const int> UNITS) {
  const std::string deck(FILE), model = "T" + std::to_string(DECKUNITS.superelement);
  return {
      {Output::model, UNITS[10], std::string(PREFIX), model, ".FEM"},
      {Output::log, UNITS[11], "", deck, ".CHK", true},
      {Output::material, UNITS[12], "", deck, ".USF"},
      {Output::memberList, UNITS[13], "", deck, ".JNL"},
      {Output::waveLoad, UNITS[14], "", deck, ".BRK"},
      {Output::combinations, UNITS[16], "", deck, ".CMB"},
  };
}

}  // namespace

int S3DTOFEM(std::string_view FILE, std::string_view PREFIX, int SUPERELEMENT, int LENGTHUNIT,
             int FORCEUNIT, std::span<const int> UNITS, const ProgramBanner& PROGRAM) {
  useStrucadSettings();
  DECKUNITS.superelement = SUPERELEMENT;
  DECKUNITS.femPrefix = PREFIX;
  if (!outputUnitsAgree(LENGTHUNIT, FORCEUNIT)) return -1;
  if (!readDeckFile(UNITS[0], FILE, ".S3D", deckNotFound)) return -1;

  DeckModel model(DECKUNITS.MAXENT);
  model.GRAVACC = 9810;
  constexpr int mostCombinations = 2000;
  model.LCOMBLIST = Table<LoadCombination>(mostCombinations);
  const std::vector<ConversionFile> files = outputFiles(FILE, PREFIX, UNITS);
  const bool isConverted = readModel(model, LENGTHUNIT, FORCEUNIT) == 0 && createFiles(files) &&
                           writeModel(model, PROGRAM) == 0;
  const bool isWritten = closeFiles(files, isConverted);
  if (!isConverted || !isWritten) return -1;
  SACSMSG(20);
  SACSMSG(21);
  return 0;
}

}  // namespace quandel::deck
