/*
 * Translates the selected superelement into an ANSYS model file and the files of its loads. ANPFEM
 * runs one Translation, which fills the shared stores from the model, writes them out packet by
 * packet, writes the loads, and at last tells what had no place. The steps are chained so that the
 * first failure stops the rest and leaves its name and status behind. Whether that happens or not,
 * ANPFEM reports the packet counts, empties the stores and closes the loads unit, while the model
 * unit is left open for the caller.
 */
#include "converters/ansys/write/write_driver.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "cmdinput/interrupt_check.h"
#include "converters/ansys/ansys_line.h"
#include "converters/ansys/component_store.h"
#include "converters/ansys/element_store.h"
#include "converters/ansys/material_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/real_constant_store.h"
#include "converters/ansys/write/element_load_output.h"
#include "converters/ansys/write/model_file_output.h"
#include "converters/ansys/write/model_to_stores.h"
#include "converters/ansys/write/node_and_element_output.h"
#include "converters/ansys/write/node_load_output.h"
#include "converters/ansys/write/packet_report.h"
#include "converters/ansys/write/point_masses_and_sets.h"
#include "converters/model_losses.h"
#include "converters/translator_report.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/dates_and_identification.h"
#include "foundation/utility/file_opening.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/model_lookups.h"
#include "platform/record_files.h"
#include "workspace/selected_files.h"

namespace quandel {

namespace {

// One run: the first step that fails ends it.
class Translation {
 public:
  explicit Translation(int modelUnit) : model_(modelUnit) {}

  // Answers the status of the step that failed, which `failed` names.
  int run();
  const AnsysCounts& counts() const { return counts_; }
  std::string_view failed() const { return failed_; }

 private:
  // True when the run goes on.
  bool isDone(std::string_view name, int status) {
    // An interrupt is looked for after each step that went well, so it takes effect between steps
    // and never hides a real error.
    if (status == 0 && TRMNAT()) status = translationAbandoned;
    // This keeps a view and not a copy, so NAME must outlive the Translation. The callers pass
    // literals.
    if (status != 0) failed_ = name;
    status_ = status;
    return status == 0;
  }
  // The same for a routine that answers what writing to a file answered.
  bool isWritten(std::string_view name, int status) {
    // Positive numbers are file errors, which IOSTXT can put into words. An interrupt is found
    // later, in isDone, and so is not told as a file error.
    if (status > 0) tellFile(status);
    return isDone(name, status);
  }
  static void tellFile(int status) {
    say(asError, {"ERROR: THE FILE COULD NOT BE WRITTEN COMPLETELY.", "{}"}, IOSTXT(status));
  }

  bool fillStores();
  bool writeModel();
  bool writeLoads();
  bool writeLoadcases(int loadcases);
  bool writeLoadsteps(int loadcases);
  bool writeLoadsOf(int loadcase, AnsysOutput& file);

  int model_;
  int loads_ = ANGETU();
  AnsysCounts counts_{};
  int status_ = 0;
  std::string_view failed_;
};

bool Translation::fillStores() {
  // ANUPID gets the sets first and ANPP02 takes them afterwards, so these two can't change places.
  AnsysElementSets sets;
  // Nodes come first: the masses on them have their directions.
  return isDone("ANPP01", ANPP01()) && isDone("ANUPID", ANUPID(sets)) &&
         isDone("ANPP03", ANPP03()) && isDone("ANPP02", ANPP02(sets)) &&
         isDone("ANPP16", ANPP16()) && isDone("ANPP13", ANPP13());
}

bool Translation::writeModel() {
  // The packets go to one unit one after another, so the order of the calls is the order in the
  // file. Mass elements come behind the other elements, and components last, when the nodes and
  // elements they list are defined.
  return isWritten("ANPP27", ANPP27(model_, counts_)) &&
         isWritten("WRCDAT", WRCDAT(model_, counts_)) &&
         isWritten("WMATDT", WMATDT(model_, counts_)) &&
         isWritten("WNBDAT", WNBDAT(model_, counts_)) &&
         isWritten("WEBDAT", WEBDAT(model_, counts_)) &&
         isWritten("ANPP15", ANPP15(model_, counts_)) &&
         isWritten("WCMDAT", WCMDAT(model_, counts_));
}

// --- load cases ---------------------------------------------------------------------------------

bool Translation::writeLoadsOf(int loadcase, AnsysOutput& file) {
  // ANSYS would add the loads to those of the load case before.
  file.line("lsclear,all");
  // Sets a blank line before each packet. As an argument it is evaluated just before its routine
  // runs, and not at all once an earlier packet has failed. An error in these lines shows when the
  // caller asks for file.status().
  const auto begin = [&] {
    file.line(" ");
    return loads_;
  };
  return isWritten("ANPP17", ANPP17(begin(), loadcase, counts_)) &&
         isWritten("ANPP07", ANPP07(begin(), displacementPacket, loadcase, counts_)) &&
         isWritten("ANPP07", ANPP07(begin(), nodeForcePacket, loadcase, counts_)) &&
         isWritten("ANPP06", ANPP06(begin(), loadcase, counts_)) &&
         isWritten("ANPP14", ANPP14(begin(), loadcase, counts_));
}

// Puts all load cases into one file. Each block ends with lswrite, which makes ANSYS store the
// loads as a load step of that number, and then clears them for the next one.
bool Translation::writeLoadcases(int loadcases) {
  AnsysOutput file(loads_);
  file.line(loadFileHead);
  file.line("/prep7");
  for (int loadcase = 1; loadcase <= loadcases; ++loadcase) {
    file.line(" ");
    file.text("     !Loadcase number ").integer(loadcase, 3).end();
    if (!writeLoadsOf(loadcase, file)) return false;
    file.line(" ");
    file.text("lswrite,").integer(loadcase, 3).end();
    file.line("lsclear, all");
  }
  return isWritten("ANPFEM", file.status());
}

// Gives each load case a file of its own, all through the unit loads_. That unit must be closed on
// entry, and is closed again at the end of each round before the next file is opened.
bool Translation::writeLoadsteps(int loadcases) {
  std::string date;
  DATTXT(date);
  for (int loadcase = 1; loadcase <= loadcases; ++loadcase) {
    const std::string extension = loadstepExtension(loadcase);
    const int opened = OPENRF(loads_, LSTFIL.prefix, LSTFIL.name, extension, "NEW", "FORMATTED");
    if (opened != 0) {
      say(asError, {"FILE NAME = {}", "{}"}, fullFileName(LSTFIL.prefix, LSTFIL.name, extension),
          IOSTXT(opened));
      // The message above already names the file and the reason. isWritten would report the error
      // a second time.
      return isDone("OPENRF", opened);
    }
    AnsysOutput file(loads_);
    // The head must stay the first line, because the dialogue knows old load step files by it.
    // With the two lines below and the lsclear of writeLoadsOf it makes four lines, so that the
    // loads begin with line five.
    file.text(loadstepHead).text(date).end();
    file.line("/nopr");
    file.line("/title,");
    if (!writeLoadsOf(loadcase, file)) return false;
    file.line(" ");
    file.line("/gopr");
    // Errors of the lines written here are asked for before closing. If this or a packet fails,
    // the unit stays open and ANPFEM closes it.
    if (!isWritten("ANPFEM", file.status())) return false;
    if (!isWritten("CLOSRF", CLOSRF(loads_))) return false;
  }
  return true;
}

bool Translation::writeLoads() {
  int loadcases = 0;
  if (const int status = KIFMXL(loadcases); status != 0) {
    (void)reportErrorReturn("KIFMXL", status);
    return isDone("KIFMXL", status);
  }
  // Too many load cases do not end the run: the first ones up to the maximum are written. Three
  // beyond it would count as three items not converted.
  if (loadcases > maximumLoadsteps) {
    say(asError, "Number of loadcases $$$$$$$ exceeds max allowed $$$$$$$", loadcases,
        maximumLoadsteps);
    noteNotConverted(loadcases - maximumLoadsteps);
    loadcases = maximumLoadsteps;
  }
  counts_[loadcasePacket] = loadcases;
  // Supports go with each load case; without any they belong to the model.
  if (loadcases == 0) {
    return isWritten("ANPP07", ANPP07(model_, displacementPacket, 1, counts_));
  }
  if (!LSTFIL.wanted) return writeLoadcases(loadcases);
  // The dialogue looks for left over files behind this number. It is set only on this path and is
  // otherwise still 0 from the reset.
  LSTFIL.count = loadcases;
  // The unit still holds the file meant for all load cases together. It must be closed before
  // OPENRF can use the unit for the first load step.
  return isWritten("CLOSRF", CLOSRF(loads_)) && writeLoadsteps(loadcases);
}

// What has no place in the files.
int tellOtherRecords() {
  // These are the load types that the packets above take up. A type that gets a writer must be
  // added here, or its records would be told as lost although they were written.
  constexpr std::string_view converted[] = {"TDLOAD", "BGRAV",  "BNLOAD", "BNDISPL",
                                            "BRIGAC", "BEUSLO", "BELLO2", "BELOAD1"};
  for (const LostRecords& lost : recordsWithoutPlace(converted)) {
    say(asError,
        {"$$$$$$$ records of type $$$$$$$$ are not converted:", lost.datatype->description},
        lost.records, lost.datatype->name);
    noteNotConverted(lost.records);
  }
  // BNLOAD and BNDISPL stand in both lists: the type is converted, but single records of it can
  // still be lost.
  constexpr std::string_view onNodes[] = {"BNBCD", "BNDOF", "BNMASS", "BLDEP", "BNLOAD", "BNDISPL"};
  noteNotConverted(ANSCOM.parts.tellLostRecords(onNodes));
  int displacements = 0, dependencies = 0;
  int status = tellIdleDisplacements(ANSCOM.parts, displacements);
  if (status == 0) status = tellUncodedDependencies(ANSCOM.parts, dependencies);
  noteNotConverted(displacements + dependencies);
  return status == 0 ? 0 : reportErrorReturn("ANPFEM", status);
}

int Translation::run() {
  if (!isDone("ANPINI", ANPINI())) return status_;
  say(asText, {"Translation to $$$$$$$$$$ started", " "}, "ANSYS");
  // If one of the three fails, the losses are not told and the model file does not get its closing
  // lines.
  if (!fillStores() || !writeModel() || !writeLoads()) return status_;
  if (!isDone("ANPFEM", tellOtherRecords())) return status_;
  AnsysOutput file(model_);
  file.line("/go");
  file.line("finish");
  (void)isWritten("ANPFEM", file.status());
  // isWritten has stored the result of the closing lines in status_, so an error there is
  // answered, too.
  return status_;
}

// Runs after the translation, so both messages of a packet have the final counts. After a failed
// run these are the counts reached until then.
void reportPackets(const AnsysCounts& counts) {
  for (const int packet : {realConstantPacket, materialPacket, nodePacket, elementPacket,
                           pointMassPacket, nodeForcePacket, lineLoadPacket, surfaceLoadPacket,
                           componentPacket, accelerationPacket, loadcasePacket}) {
    ANPMSG("BEGIN", counts, packet);
    ANPMSG("END", counts, packet);
  }
}

// The stores are shared and would carry this model into the next command. ANSCOM.notConverted is
// left alone, because the dialogue reads it after ANPFEM has returned.
void releaseStores() {
  ANSCOM.materials.clear();
  ANSCOM.realConstantsTaken.clear();
  DARCBD();
  DAMATD();
  DANBDT();
  DAEBDT();
  DACMBD();
}

}  // namespace

int ANPFEM(int UNIT) {
  // No return lies between this call and its counterpart below, so a failed run reaches that one
  // as well.
  MSGJNLSET(1, -1);
  Translation translation(UNIT);
  int status = translation.run();
  if (status == 0) {
    say(asText, "Translation to $$$$$$$$$$ completed", "ANSYS");
  } else {
    say(asError, {"Translation to $$$$$$$$$$ is not completed", "Error return from $$$$$$ "},
        "ANSYS", translation.failed());
  }
  reportPackets(translation.counts());
  releaseStores();
  MSGJNLSET(1, 2);

  const int unit = ANGETU();
  // With load step files the unit is usually closed already; a single loads file, or a step file
  // whose writing failed, is closed here.
  const int closed = unitIsOpen(unit) ? CLOSRF(unit) : 0;
  if (closed != 0) {
    say(asError, {"Closing file unit $$$$$$$", "Error status $$$$$$$ returned from $$$$$$$"}, unit,
        closed, "CLOSRF");
  }
  // The translation's own error comes first. A failure to close is answered only when the
  // translation went well.
  return status != 0 ? status : closed;
}

}  // namespace quandel
