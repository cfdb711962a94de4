/*
 * Turns a SACS deck into the model file, its script and its reports. SACSTOFEM finds and reads the
 * deck, then readModel fills one DeckModel from the cards, and writeModel puts that model out
 * piece by piece. Both run their work through Steps, whose status decides whether the driver goes
 * on. The output files are created between the two, so a deck that fails in reading leaves none
 * behind. Settings and output lines are shared through CONVERSIONRUN, which must have its settings
 * before SACSTOFEM is called.
 */
#include "converters/deck/sacs_conversion.h"

#include <algorithm>
#include <string>

#include "converters/deck/conversion_files.h"
#include "converters/deck/conversion_messages.h"
#include "converters/deck/conversion_steps.h"
#include "converters/deck/model_frame.h"
#include "converters/deck/output_units.h"
#include "converters/deck/reader/load_matching.h"
#include "converters/deck/reader/materials_and_axes.h"
#include "converters/deck/reader/member_segments.h"
#include "converters/deck/reader/sacs/deck_reader.h"
#include "converters/deck/reader/sacs/pre_passes.h"
#include "converters/deck/writer/air_drag.h"
#include "converters/deck/writer/beam_axes_writer.h"
#include "converters/deck/writer/combination_loads.h"
#include "converters/deck/writer/concept_writer.h"
#include "converters/deck/writer/direction_sets.h"
#include "converters/deck/writer/drag_inertia_cards.h"
#include "converters/deck/writer/end_release_writer.h"
#include "converters/deck/writer/hydro_scaling.h"
#include "converters/deck/writer/member_sets.h"
#include "converters/deck/writer/member_writer.h"
#include "converters/deck/writer/node_writer.h"
#include "converters/deck/writer/non_structural_sets.h"
#include "converters/deck/writer/sacs_load_writer.h"
#include "converters/deck/writer/script_combinations.h"
#include "converters/deck/writer/script_conditions.h"
#include "converters/deck/writer/seastate_cards.h"
#include "converters/deck/writer/section_writer.h"
#include "converters/deck/writer/support_writer.h"
#include "converters/deck/writer/thickness_material_writer.h"
#include "converters/deck/writer/wave_widths.h"
#include "foundation/messages/message_library.h"
#include "kiftool/superelement_files.h"
#include "platform/number_editing.h"

namespace quandel::deck {

namespace {

using namespace messages;

// Fills the model in an order that later steps build on: the axes, the load checks and the
// division of members all work on what READSACS has stored. Only a status of 0 lets the caller
// create files.
int readModel(DeckModel& model, int lengthUnit, int forceUnit) {
  Steps steps;
  steps([&] { return COUNTLOADS(model); });
  steps(readingSacs, [&] { return READSACS(model); });
  steps([] { SACSMSG(sacsRead); });
  steps(sortingMaterials, [&] { return SORTMATER(model); });
  steps(calculatingAxes, [&] { return CALCLOCAXES(model); });
  steps(checkingLoads, [&] { return CHECKLOADS(model); });
  steps([&] {
    DEADOPTCNT(model);
    DEADBMLCNT(model);
  });
  steps(dividingMembers, [&] { return SEGMENTMEMB(model); });
  steps([&] { return GRPOVTOMEM(model); });
  // The second reading comes behind SEGMENTMEMB and GRPOVTOMEM and so works on the model as they
  // leave it. Moved up, it would meet the members before they are divided.
  steps(readingSacsAgain, [&] { return READPASS2(model); });
  // The units asked for by the user enter only here; the steps before this one run without knowing
  // them.
  steps(sacsReadAgain, [&] { return setOutputFactors(model, lengthUnit, forceUnit); });
  steps([&] {
    settleWaveDiameters(model);
    settleWeights(model);
    PRIDIAM(model);
  });
  return steps.status();
}

// LCOMBMODE decides how far this goes: 2 writes the script alone and without the first message, 1
// also builds load cases for the model, and the script is written in either mode. A deck without
// combinations gives 0 and no message. The loads must be read back before WRITLCOMFEM, which works
// on them; if either fails, the script is not written.
int writeCombinations(DeckModel& model) {
  constexpr int loadCasesToo = 1, scriptAlone = 2;
  if (!model.LCOMBFOUND) return 0;
  if (CONVERSIONRUN.LCOMBMODE != scriptAlone) SACSMSG(writingCombinations);
  if (CONVERSIONRUN.LCOMBMODE == loadCasesToo) {
    SACSMSG(buildingCombinations);
    FemLoads loads;
    if (readLoadsBack(loads) != 0 || WRITLCOMFEM(model, loads) != 0) return -1;
  }
  WRITLCOMJS(model);
  SACSMSG(emptyLine);
  return 0;
}

// Writes the model between putModelHead and putModelEnd. Steps whose function answers nothing have
// no failure to report here; those that return a status can end the conversion.
int writeModel(DeckModel& model, const ProgramBanner& program) {
  Steps steps;
  steps([&] { return putModelHead(program); });
  steps(writingJoints, [&] { WRITJOINT(model); });
  steps([&] { return WRITAREAJNT(model); });
  steps(writingMembers, [&] {
    // Counted only now, when the reading has divided the members, and before WRITMEM runs.
    model.NMEMBWRITE = model.MEMBERLIST.size();
    return WRITMEM(model);
  });
  steps(writingDragInertia, [&] { WRITCDFN(model); });
  steps(writingMarineGrowth, [&] { WRITMGRW(model); });
  steps(writingAirDrag, [&] { return WRITAIRDRAG(model); });
  steps([&] { SCALEHYDCOF(model); });
  steps(writingDirectionSets, [&] { WRITCGWD(model); });
  steps(writingAxes, [&] { WRITLOCAXES(model); });
  steps(writingSections, [&] { return WRITSECT(model); });
  steps(writingThicknesses, [&] { WRITPLTHK(model); });
  steps(writingMaterials, [&] { WRITMATER(model); });
  steps(writingOffsets, [&] { WRITECCEN(model); });
  steps(writingReleases, [&] { WRITFIXSACS(model); });
  // Without supports the step is left out as a whole, and its message with it.
  if (!model.SUPPORTLIST.empty()) steps(writingSupports, [&] { return WRITBNBCD(model); });
  steps(writingSets, [&] { WRITGRUPSET(model); });
  steps(writingNonStructural, [&] { return WRITNSTRSET(model); });
  steps([&] {
    WRITRESGRUP(model);
    WRITRESGMOD(model);
    return WRITBELOWMDL(model);
  });
  steps(writingLoads, [&] { return WRITLOADSACS(model); });
  // The combinations follow WRITLOADSACS because in mode 1 they are built from loads that are read
  // back.
  steps([&] {
    WRITLCNDJS(model);
    return writeCombinations(model);
  });
  steps([&] { WRITDESCOND(model); });
  steps(emptyLine, [] {});
  if (CONVERSIONRUN.CONCEPTOPT == 1) steps(writingConcepts, [&] { return WRITCONCEPT(model); });
  steps([&] {
    // An answer of 0 ends the step quietly; otherwise the message appears and WRITSPRELEM gives
    // the status.
    if (WRITSPRSTIF(model) == 0) return 0;
    SACSMSG(writingGroundSprings);
    return WRITSPRELEM(model);
  });
  // Has to stay last: with LCOMBMODE 1 the combinations have added load cases to the model until
  // shortly before.
  steps([&] { putModelEnd(); });
  return steps.status();
}

// Compares the estimates NLCEST and NLDEST with what the model holds. The second line takes the
// fullest load case: cases with 3, 7 and 2 loads give 7, and a model without load cases gives 0.
void putLoadReport(const DeckModel& model) {
  std::size_t most = 0;
  for (const LoadCase& one : model.LOADCASES) most = std::max(most, one.loads.size());
  const auto line = [](std::string_view text, int estimated, std::size_t actual, int width) {
    put(Output::check, std::string(text) + integerColumns(estimated, width) + "   Actual: " +
                           integerColumns(static_cast<std::int64_t>(actual), width));
  };
  put(Output::check, "");
  put(Output::check, "Estimated and actual need for memory related to loads");
  put(Output::check, std::string(53, '-'));
  line("Number of load cases (LOADCN cards) - Estimated: ", CONVERSIONRUN.NLCEST,
       model.LOADCASES.size(), 5);
  line("Max number of basic loads per load case (LOAD cards)- Estimated: ", CONVERSIONRUN.NLDEST,
       most, 6);
}

// The model file is named after the superelement, the reports after the deck, and the sacstmp_
// files have fixed names whatever the deck is called. UNITS is indexed up to 26 without a check,
// so the caller must hand over at least 27 units.
std::vector<ConversionFile> outputFiles(const std::string& deck, std::string_view prefix,
                                        std::span<const int> units) {
  const std::string model = superelementFile(FileOf::Model, CONVERSIONRUN.superelement);
  return {
      {Output::model, units[10], std::string(prefix), model, ".FEM"},
      {Output::log, units[11], "", deck, ".LOG", true},
      {Output::material, units[12], "", deck, ".USF"},
      {Output::memberList, units[13], "", deck, ".JNL"},
      {Output::waveLoad, units[14], "", "sacstmp_BREKA", ".INP"},
      {Output::combinations, units[16], "", "sacstmp_CMB", ".JS"},
      {Output::check, units[20], "", deck, ".CHK", true},
      {Output::nameMap, units[25], "", "sacstmp_LoadCaseNameMap", ".txt"},
      {Output::windMap, units[26], "", "sacstmp_LoadCaseWindIndexMap", ".txt"},
  };
}

}  // namespace

int SACSTOFEM(std::string_view FILE, std::string_view PREFIX, int SUPERELEMENT, int LENGTHUNIT,
              int FORCEUNIT, std::span<const int> UNITS, const ProgramBanner& PROGRAM) {
  // Must be set before outputFiles, which takes the number from CONVERSIONRUN for the name of the
  // model file.
  CONVERSIONRUN.superelement = SUPERELEMENT;
  CONVERSIONRUN.femPrefix = PREFIX;
  if (!outputUnitsAgree(LENGTHUNIT, FORCEUNIT)) return -1;
  const DeckFile deck = findDeck(FILE, ".INP");
  if (deck.path.empty() || !readDeckFile(UNITS[0], deck.path) || !hasJoints("SACS")) return -1;
  tellSeaFile(deck.path);

  DeckModel model(CONVERSIONRUN.MAXENT);
  const std::vector<ConversionFile> files = outputFiles(deck.reports, PREFIX, UNITS);
  // The order of the three conditions matters: files are created only for a model that was read,
  // and written only when all of this went well.
  const bool isConverted = readModel(model, LENGTHUNIT, FORCEUNIT) == 0 && createFiles(files) &&
                           writeModel(model, PROGRAM) == 0;
  // Runs after a failure too, and before closeFiles, while the check file can still take lines.
  putLoadReport(model);
  // Called whatever the outcome, so that no unit stays open. Its own answer counts as well: a
  // model converted without fault still gives -1 when the files were not written.
  const bool isWritten = closeFiles(files, isConverted);
  if (!isConverted || !isWritten) return -1;
  tellWaveLoads(model, "sacstmp_ files");
  SACSMSG(rememberCheckFile);
  SACSMSG(conversionFinished);
  return 0;
}

}  // namespace quandel::deck
