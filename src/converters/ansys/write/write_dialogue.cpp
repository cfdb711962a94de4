/*
 * Asks for a superelement and the options of the conversion, has the model written and settles
 * what becomes of the files. The answers go into the shared ANSCOM.options and LSTFIL, which the
 * writing routines read. A question that the user ends makes its function answer false, and this
 * passes up through the callers until nothing is written. QDWRAN then closes or discards both
 * units, and keeps the files only when no step has failed.
 */
#include "converters/ansys/write/write_dialogue.h"

#include <fstream>
#include <string>

#include "cmdinput/questions.h"
#include "converters/ansys/shared_state.h"
#include "converters/ansys/write/write_driver.h"
#include "converters/model_losses.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/file_opening.h"
#include "platform/file_names.h"
#include "platform/io_status.h"
#include "platform/record_files.h"
#include "workspace/selected_files.h"
#include "workspace/superelement_question.h"
#include "workspace/working_file.h"
#include "workspace/write_dialogue.h"

namespace quandel {

namespace {

// All answer false when the user ended the command.
bool askYesOrNo(bool& answer, bool offered, std::string_view prompt) {
  int number = 0;
  // The range leaves 0 and 1 alone, so comparing with 1 decides it. When the user ends the
  // command, ANSWER stays as it was.
  if (!askInteger(number, offered ? 1 : 0, prompt, {0, 1})) return false;
  answer = number == 1;
  return true;
}

// Form 1 leaves the options as chooseAndWrite has reset them, form 2 switches all five off, and
// form 3 asks for each. The chain of && stops at the first question that the user ends.
bool askForms(AnsysWriteOptions& options) {
  int form = 0;
  if (!askInteger(form, 1, "Output (1=BLOCKED/2=UNBLOCKED/3=user defined)", {1, 3})) return false;
  if (form == 1) return true;
  if (form == 2) {
    options.nodesBlocked = options.elementsBlocked = options.componentsBlocked = false;
    options.realConstantsBlocked = options.materialsInMpdata = false;
    return true;
  }
  return askYesOrNo(options.nodesBlocked, true, "Nodes in BLOCKED format (0=No/1=Yes)") &&
         askYesOrNo(options.elementsBlocked, true, "Elements in BLOCKED format (0=No/1=Yes)") &&
         askYesOrNo(options.componentsBlocked, true, "Components in BLOCKED format (0=No/1=Yes)") &&
         askYesOrNo(options.realConstantsBlocked, true,
                    "Real constants in BLOCKED format (0=No/1=Yes)") &&
         askYesOrNo(options.materialsInMpdata, false, "Material in MPDATA format (0=No/1=Yes)");
}

// ANSWERS grows by the number of questions answered.
bool askNaming(AnsysWriteOptions& options, int& answers) {
  int naming = 0;
  if (!askInteger(naming, 1, "Real Constant naming (1=simple/2=grouped)", {1, 2})) return false;
  ++answers;
  options.groupedNaming = naming == 2;
  if (!options.groupedNaming) return true;
  if (!askInteger(naming, 1, "Grouped naming (1=default/2=user defined)", {1, 2})) return false;
  ++answers;
  if (naming == 1) return true;

  constexpr int largest = 999999;
  // Offers the present value as the answer. When askNamingToLoadsteps comes round again, that is
  // what was given in the round before. The count goes up before the question, which does no harm:
  // it is used only if all questions were answered.
  const auto ask = [&](int& value, int least, std::string_view prompt) {
    ++answers;
    return askInteger(value, value, prompt, {least, largest});
  };
  // The order matters: the lower thickness is the least value allowed for the upper one, so it
  // must be answered first. With the two answers above, these six make eight.
  return ask(options.thicknessLower, 0, "Lower value for shell thickness (Give integer)") &&
         ask(options.thicknessUpper, options.thicknessLower,
             "Upper value for shell thickness (Give integer)") &&
         ask(options.massStart, 0, "Start value for point masses (Give integer)") &&
         ask(options.beamStart, 1, "Start value for beam data (Give integer)") &&
         ask(options.eccentricBeamStart, 1,
             "Start value for eccentricity beam data (Give integer)") &&
         ask(options.sectionStart, 1, "Start value for beam section data (Give integer)");
}

// A longer title is cut, not refused: of 45 characters the first 40 stay.
bool askTitle(std::string& title) {
  constexpr std::size_t longest = 40;
  if (!askText(title, " ", "Give title (enclosed in single quotas)")) return false;
  if (title.size() > longest) title.resize(longest);
  return true;
}

// The last question has no range of its own. An answer other than 0 or 1 refuses the whole group,
// and the loop begins again with the naming.
bool askNamingToLoadsteps(AnsysWriteOptions& options) {
  for (;;) {
    int answers = 0, loadsteps = 0;
    if (!askNaming(options, answers) || !askTitle(options.title) ||
        !askYesOrNo(options.independentOfNumbers, false,
                    "ID independent loadcase file (0=No/1=Yes)") ||
        !askInteger(loadsteps, 0, "Write loadstep files (0=No/1=Yes)")) {
      return false;
    }
    if (loadsteps == 0) return true;
    if (loadsteps == 1) {
      LSTFIL.wanted = true;
      return askFilePrefix(LSTFIL.prefix, " ", "Common loadstep file prefix") &&
             askFileName(LSTFIL.name, "file", "Common loadstep file name", InJournal::Empty);
    }
    // The 3 stands for the title, the independent file and this question. With simple naming that
    // makes 1 + 3 = 4 answers, with user defined grouped naming 8 + 3 = 11.
    refuseAnswers(asHarmless, {"Give 0 or 1 to write loadstep files."}, answers + 3);
  }
}

bool askOptions(AnsysWriteOptions& options) {
  bool usesDefaults = true;
  if (!askYesOrNo(usesDefaults, true, "Use default values for conversion (0=No/1=Yes)")) {
    return false;
  }
  if (usesDefaults) return true;
  int release = 0;
  if (!askInteger(release, 1, "ANSYS Release (1=R5.5 and newer/2=R5.4 and older)", {1, 2})) {
    return false;
  }
  options.olderRelease = release == 2;
  return askForms(options) && askNamingToLoadsteps(options);
}

// Status 0 alone does not mean success, since a command ended by the user has it too. isWritten
// alone does not either, as it is set whenever ANPFEM has run, even if that failed. Success needs
// both.
struct Outcome {
  int status = 0;
  std::string_view routine;
  bool isWritten = false;  // else the user has ended the questions
};

Outcome chooseAndWrite(int unit, int named) {
  // ANSCOM and LSTFIL outlive a command. Without this reset, the options, losses and load step
  // names of an earlier WRITE would act on this one.
  ANSCOM.options = {};
  ANSCOM.notConverted = {};
  LSTFIL = {};
  useWorkingFile("QDWRAN");
  const SuperelementTable table = showSuperelements(-1);
  if (table.status != 0) return {table.status, table.service};
  int reference = askSuperelement(table, named);
  // A negative reference means that no superelement was chosen. The empty outcome has status 0 and
  // isWritten false, so QDWRAN discards the files without an error message.
  if (reference < 0 || !askOptions(ANSCOM.options)) return {};
  if (const int status = CSEL73(reference); status != 0) return {status, "CSEL73"};
  if (const int status = tellPlaceInModel(reference); status != 0) return {status, "GRES73"};
  return {ANPFEM(unit), "ANPFEM", true};
}

// Load steps behind the last one that was written belong to another model. Whoever reads as many
// files as there are would get them, too.
void withdrawOtherLoadsteps(FilesTogether& files) {
  std::string moved, others;
  // After 3 load cases the search begins with number 4. It goes on to the maximum even across
  // gaps, because earlier files need not follow each other. A model without load cases leaves the
  // count at 0, so the search then begins with 1.
  for (int loadstep = LSTFIL.count + 1; LSTFIL.wanted && loadstep <= maximumLoadsteps; ++loadstep) {
    const std::string name = fullFileName(LSTFIL.prefix, LSTFIL.name, loadstepExtension(loadstep));
    const ResolvedName found = resolveNewFileName(name);
    if (!found.exists) continue;
    std::string line;
    std::getline(std::ifstream(found.path), line);
    // The head is the first line that the writer gives a load step file, and it is what proves
    // that a file may be moved. A file that can't be read leaves the line empty and counts as
    // foreign. One that can't be withdrawn is listed as staying, too.
    std::string& names = line.starts_with(loadstepHead) && files.withdraw(name) ? moved : others;
    names += (names.empty() ? "" : ", ") + found.path;
  }
  if (!moved.empty())
    say(asNews, {"Load step files of an earlier model go to their backups:", "{}"}, moved);
  if (!others.empty())
    say(asNews, {"These load step files do not belong to the model, and stay:", "{}"}, others);
}

}  // namespace

int QDWRAN(int UNIT, int /*TERMINAL*/, int /*LIBRARYUNIT*/, std::string_view /*FILE*/,
           std::string_view /*LIBRARYSTATUS*/, std::array<float, 3>& /*SETTINGS*/, int PART) {
  FilesTogether files;
  Outcome outcome = chooseAndWrite(UNIT, PART);
  // ANPFEM closes the unit of the loads itself, so that one is often closed here already. If
  // closing the model file fails, the outcome turns bad and a loads unit that is still open is
  // discarded.
  for (const int unit : {UNIT, ANGETU()}) {
    if (!unitIsOpen(unit)) continue;
    if (!outcome.isWritten || outcome.status != 0) {
      discardFile(unit);
    } else if (const int status = CLOSRF(unit); status != 0) {
      say(asError, {"ERROR: THE FILE COULD NOT BE WRITTEN COMPLETELY.", "{}"}, IOSTXT(status));
      outcome = {status, "CLOSRF"};
    }
  }
  // This return and those for errors lie before or behind a failed keep, so the files are not kept
  // on these paths. Withdrawing comes before keep, as both act on the same FILES.
  if (outcome.isWritten && outcome.status == 0 && wasEndedBeforeNaming()) return -1;
  if (outcome.isWritten && outcome.status == 0) withdrawOtherLoadsteps(files);
  if (outcome.isWritten && outcome.status == 0 && !files.keep().empty())
    outcome = {ioCloseError, "CLOSRF"};
  if (outcome.status != 0) {
    say(asError, "Error status $$$$$$$ returned from $$$$$$$", outcome.status, outcome.routine);
    return outcome.status;
  }
  // Losses do not change the answer: the files are complete and the status stays 0. After an ended
  // command the count is still 0 from the reset, so nothing is said.
  if (ANSCOM.notConverted > 0) {
    say(ANSCOM.notConverted.told(asError),
        "$$$$$$$ items of the model are not converted: see the messages above.",
        ANSCOM.notConverted.count());
  }
  return 0;
}

}  // namespace quandel
