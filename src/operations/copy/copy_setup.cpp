// SET COPY: where COPY takes its data from, and what it copies over what.
#include <algorithm>
#include <array>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "database/results/result_files.h"
#include "database/results/result_status.h"
#include "database/results/scratch_slots.h"
#include "database/storage/md_file_table.h"
#include "database/storage/storage_parameters.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/superelement_lists.h"
#include "operations/attribute_question.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/copy_settings.h"
#include "operations/copy/datatype_kinds.h"
#include "operations/copy/result_case_gathering.h"
#include "operations/copy/result_case_lookup.h"
#include "operations/copy/superelement_access.h"
#include "platform/file_names.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/run_outcome.h"
#include "workspace/selected_files.h"
#include "workspace/working_file.h"

namespace quandel {
namespace {

using Lines = std::initializer_list<std::string_view>;
constexpr int refused = 1;

// What was asked will not be done.
template <class... Numbers>
int refuse(Lines lines, Numbers... numbers) {
  say(asWarning, lines, numbers...);
  noteFailedCommand();
  return refused;
}

// What a user asks for: a result case by its numbers, or a load case.
struct AskedCase {
  int number = 0, run = 0, attribute = 0, occurrence = 0;
};

bool askNumber(int& number, std::string_view prompt) {  // without a default
  ALTNDF();
  return askInteger(number, number, prompt);
}
bool askRunAndOccurrence(AskedCase& asked, std::string_view which) {
  if (!askInteger(asked.run, asked.run, "Run number, " + std::string(which))) return false;
  SELRAT("Occurrence number, " + std::string(which), asked.attribute, asked.occurrence);
  return !TRMNAT();
}

// Asks for an integer or one of the words; 0 is the integer.
int askCase(std::string_view prompt, const Words& words, int& number) {
  int answer = 0;
  ALTNDF();
  ALTINT();
  NXTALT(answer, 0, prompt, words);
  if (TRMNAT()) return words.size();  // as END
  if (answer == 0) number = ALTGTI();
  return answer;
}

// --- the source file ------------------------------------------------------------------------

// What is written to a file while it is also read from would reach the reader in parts.
bool isWorkingFile(std::string_view name) {
  const MdFileEntry* file = mdFile(copyDestination);
  std::error_code ignored;
  return file != nullptr && file->isOpen() &&
         std::filesystem::equivalent(resolveFileName(file->name).path, resolveFileName(name).path,
                                     ignored);
}

int openSource(int& COPYSRC) {
  if (WORKINGFILE.mode == scratchFile) {
    say(asWarning, {"Copy destination is a scratch working file.",
                    "First use \"OPEN KIN-DIRECT-ACCESS <prefix> <name> NEW\",",
                    "then \"READ\": OPEN drops what the scratch file holds."});
  }
  if (WORKINGFILE.mode == readOnlyFile) {
    return refuse({"Copy destination file has READ-ONLY status.",
                   "Use \"OPEN KIN-DIRECT-ACCESS ... \"", "to open or create a file for writing."});
  }
  std::string prefix, name, extension, form;
  GETPFX(prefix);
  if (!askText(prefix, prefix, "File prefix, copy source file")) return 0;
  if (!askText(name, "R1", "File name, copy source file")) return 0;
  GETFXT(kinDirectAccess, extension, form);

  constexpr std::array sourceChain = {copySource, 7, 8,
                                      9};  // the file and those that go on where it is full
  COPYSRC = 0;
  std::string status = "READ";
  if (isWorkingFile(fullFileName(prefix, name, extension))) {
    status = "IN USE";
  } else if (EXTC73(sourceChain) < 0) {
    status = "ERROR";
  } else {
    OPEN73(copySource, prefix, name, extension, status);
  }
  if (status == "RESULTS") {
    COPYSRC = copySource;
    return 0;
  }
  MSGPUT("CANNOT OPEN OR USE SPECIFIED FILE");
  MSGPUT("FILE NOT OPENED, STATUS= " + status);
  if (status == "ERROR") putRefusal();
  MSGUSE(asError);
  noteFailedCommand();
  return refused;
}

int askTolerances() {
  NXTREA(WORKSTATE.absoluteTolerance, WORKSTATE.absoluteTolerance, "Absolute Tolerance");
  if (!TRMNAT())
    NXTREA(WORKSTATE.relativeTolerance, WORKSTATE.relativeTolerance, "Relative tolerance");
  (void)TRMNAT();  // what was answered stays
  return 0;
}

// --- protection -----------------------------------------------------------------------------

bool hasSource(int COPYSRC, std::string_view hint) {
  if (COPYSRC != 0) return true;
  (void)refuse({"Copy source file must be defined.", hint});
  return false;
}

int askProtection(int COPYSRC) {
  enum Answer { integer = 0, all, end };
  if (!hasSource(COPYSRC, "Use \"SET COPY SOURCE\" command")) return refused;
  constexpr std::string_view hint = "Use \"OPEN KIN ... \"";
  if (WORKINGFILE.mode == scratchFile) {
    say(asText,
        {"Copy destination is a scratch working file.", hint, "If you want to keep your work."});
  }
  if (WORKINGFILE.mode == readOnlyFile) {
    say(asWarning, {"Copy destination file has READ-ONLY status.", hint,
                    "To open or create a file for writing."});
  }
  int source = 0, destination = 0, top = 0;
  FNDSUP(COPYSRC, copyDestination, source, destination);
  if (source < 0) return refuse({"No superelements with data on source file."});
  if (destination < 0) return refuse({"No superelements with data on destination file."});
  (void)VERRES(copyDestination, top);  // tells what differs
  if (top < 0) return refuse({"No resultcase definition on destination file."});
  ResultCases table;
  if (!readResultCases(copyDestination, top, table)) return -1;

  for (int answer = integer; answer != all;) {
    AskedCase asked{0, 1, 0, 0};
    answer = askCase("Resultcase number, destination resultcase (or ALL,END)", {"ALL", "END"},
                     asked.number);
    if (answer == end) return 0;
    int reference = 0;
    if (answer == integer) {
      if (!askRunAndOccurrence(asked, "destination resultcase")) return 0;
      int type = 0;
      const int found = findResultCase(table, asked.number, asked.run, 1, asked.attribute,
                                       asked.occurrence, reference, type);
      if (found != oneCase) {
        (void)refuse({found == severalCases ? "Destination resultcase spec. NOT UNIQUE: {} {} {}"
                                            : "Destination resultcase NOT FOUND: {} {} {}"},
                     asked.number, asked.run, asked.occurrence);
        continue;
      }
    }
    int protection = protectedCase;
    if (!askAlternative(protection, protectedCase, "PROTECTED or UNPROTECTED",
                        {"PROTECTED", "UNPROTECTED"}))
      return 0;
    if (answer == integer) {
      PRORES(2, reference, protection);
    } else {
      for (int each = 1; each <= table.highestReference; ++each) PRORES(2, each, protection);
    }
  }
  return 0;
}

// --- which cases to copy --------------------------------------------------------------------

constexpr std::string_view ignoredLine = "SET COPY request is ignored.";
constexpr std::string_view notTwice = "cannot copy twice to same destination.";
constexpr std::string_view attributeFirst = "Specify attribute type before occurrence.";
constexpr std::string_view appended = "COPY will append it to existing data.";

// The dialogues of RESULTCASES and LOADCASES share the list of requests.
class RequestDialogue {
 public:
  RequestDialogue(int source, int& requestArray, std::string_view description)
      : source_(source), requestArray_(requestArray), description_(description) {}

 protected:
  enum Answer { integer = 0, all, clear, end };

  // The superelements to look in, and the list. 0 or the status of SETCOP.
  int begin(bool withNames, std::string_view notDefined) {
    FNDSUP(source_, copyDestination, sourceSuperelement_, destination_);
    if (sourceSuperelement_ < 0) return refuse({"No superelements with data on source file."});
    if (destination_ < 0) {
      say(asWarning, {"No superelements with data on destination file."});
    } else {
      (void)VERRES(copyDestination, destination_);  // tells what differs
      int top = 0;
      if (withNames) (void)VERNAM(copyDestination, top);
      if (destination_ < 0) say(asWarning, {notDefined});
    }
    if (requestArray_ >= 1) {
      requests_ = CopyRequests(readCopyRequests(requestArray_));
    } else {
      int slot = 0;
      if (ASCR73("SETCOP", description_, slot) != 0) return reportUnhandled("ASCR73", -1);
      requestArray_ = slot;
      writeCopyRequests(requestArray_, {});
    }
    return storageFailed() ? reportUnhandled("NCDR73", DHSPAR.IERR) : 0;
  }

  int save() const {
    writeCopyRequests(requestArray_, requests_.list());
    return storageFailed() ? reportUnhandled("NCDW73", DHSPAR.IERR) : 0;
  }

  // A reference that no case of the destination and no request has.
  int nextReference(int highestReference) const {
    return std::max(highestReference, requests_.highestDestination()) + 1;
  }
  // The same, where COPY may write.
  int newReference(int highestReference) const {
    const int reference = nextReference(highestReference);
    unprotect(reference);
    return reference;
  }

  bool isTaken(int reference) const { return requests_.goesTo(reference); }

  int source_;
  int& requestArray_;
  std::string_view description_;
  int sourceSuperelement_ = 0, destination_ = 0;
  CopyRequests requests_;
};

// RESULTCASES.
class ResultCaseDialogue : RequestDialogue {
 public:
  ResultCaseDialogue(int source, int& requestArray)
      : RequestDialogue(source, requestArray, "SET COPY RESULTCASES") {}

  int run() {
    if (const int status = begin(true, "No resultcase definition on destination file.");
        status != 0)
      return status;
    if (!readResultCases(source_, sourceSuperelement_, inSource_)) return -1;
    if (destination_ >= 0 && !readResultCases(copyDestination, destination_, there_)) return -1;
    for (;;) {
      AskedCase asked{0, 1, 0, 0};
      const int answer = askCase("Resultcase number, source resultcase (or CLEAR,END)",
                                 {"ALL", "CLEAR", "END"}, asked.number);
      if (answer == end) return 0;
      if (answer == clear) requests_.clear();
      if (answer == all && !takeAll()) return 0;
      if (answer == integer && !takeOne(asked)) return 0;
      if (const int status = save(); status != 0) return status;
    }
  }

 private:
  bool takeAll() {
    int run = lastRun_;
    NXTINT(run, lastRun_, "Run number, destination resultcase");
    if (TRMNAT()) return false;
    requests_.clear();
    for (const RDRESREF& one : inSource_.cases) {
      lastRun_ = one.run;
      int destination = existingCase(one, run);
      if (one.isCombined() && !keepsReferences(one, destination)) {
        refuseCombination({one.number, one.run, 0, 0});
        continue;
      }
      if (destination != 0) {
        say(asWarning, "Destination resultcase already exist  : {} {} 0", one.number, run);
        sayWhetherProtected(destination);
      } else {
        say(asText, {"Destination resultcase does not exist : {} {} 0", appended}, one.number, run);
        destination = newReference(there_.highestReference);
      }
      requests_.add({one.reference, destination, one.number, run, 0, 0});
    }
    return true;
  }

  // A combination lists its cases by their references: it is worth copying when all keep them.
  bool keepsReferences(const RDRESREF& combination, int existing) const {
    const int destination = existing != 0 ? existing : nextReference(there_.highestReference);
    return destination == combination.reference && requests_.keepsReferences();
  }
  static void refuseCombination(const AskedCase& one) {
    (void)refuse({"Source resultcase is combination,", "cannot copy: {} {} {}", ignoredLine},
                 one.number, one.run, one.occurrence);
  }

  // The case of the destination that a source case replaces, 0 none. Cases that share their number,
  // such as the modes of an eigenvalue analysis, replace those of the same attribute: each goes to
  // a place of its own.
  int existingCase(const RDRESREF& one, int run) const {
    int attribute = noAttribute, reference = 0, type = 0;
    const int found = findResultCase(there_, one.number, run, 0, attribute, 0, reference, type);
    if (found == noCase) return 0;
    const bool isShared = inSource_.ofNumber(one.number).size() > 1;
    if (found == oneCase && !isShared) return reference;
    if (one.attributes.empty()) return isTaken(reference) ? 0 : reference;
    attribute = one.attributes.front().code;
    const int same = findResultCase(there_, one.number, run, 0, attribute,
                                    one.attributes.front().number, reference, type);
    return same == noCase || isTaken(reference) ? 0 : reference;
  }

  static void sayWhetherProtected(int reference) {
    if (isUnprotected(reference)) {
      say(asWarning,
          {"Destination resultcase is unprotected,", "COPY will overwrite existing data."});
    } else {
      say(asWarning, {"Destination resultcase is protected,"});
    }
  }

  // False after an abort.
  bool takeOne(AskedCase asked) {
    if (!askRunAndOccurrence(asked, "source resultcase")) return false;
    int reference = 0, type = 0;
    const int found = findResultCase(inSource_, asked.number, asked.run, 1, asked.attribute,
                                     asked.occurrence, reference, type);
    if (found == severalCases) {
      (void)refuse({"Source resultcase is not unique: {} {} {}", attributeFirst}, asked.number,
                   asked.run, asked.occurrence);
      return true;
    }
    if (found != oneCase) {
      (void)refuse({"Source resultcase not found: {} {} {}", ignoredLine}, asked.number, asked.run,
                   asked.occurrence);
      return true;
    }
    if (constexpr int combined = 100; type >= combined) {
      refuseCombination(asked);
      return true;
    }

    AskedCase wanted{0, asked.run, asked.attribute, asked.occurrence};
    if (!askNumber(wanted.number, "Resultcase number, destination resultcase")) return false;
    if (!askRunAndOccurrence(wanted, "destination resultcase")) return false;
    (void)request(reference, wanted);
    return true;
  }

  int request(int source, AskedCase wanted) {
    int destination = 0, type = 0;
    const AskedCase asked = wanted;
    const int found = findResultCase(there_, wanted.number, wanted.run, 1, wanted.attribute,
                                     wanted.occurrence, destination, type);
    if (found == severalCases)
      return refuse({"Destination resultcase is not unique  : {} {} {}", ignoredLine},
                    wanted.number, wanted.run, wanted.occurrence);
    if (found == oneCase) {
      say(asWarning, "Destination resultcase already exist  : {} {} {}", wanted.number, wanted.run,
          wanted.occurrence);
      if (isTaken(destination))
        return refuse({"Destination resultcase already specified,", notTwice, ignoredLine});
      if (!isUnprotected(destination))
        return refuse({"Destination resultcase is protected,", ignoredLine});
      sayWhetherProtected(destination);
    } else {
      const bool isAsked = std::ranges::any_of(requests_.list(), [&](const CopyRequest& one) {
        return one.number == asked.number && one.run == asked.run &&
               one.attribute == asked.attribute && one.occurrence == asked.occurrence;
      });
      if (isAsked)
        return refuse({"Destination resultcase already specified: {} {} {}", notTwice, ignoredLine},
                      wanted.number, wanted.run, wanted.occurrence);
      if (wanted.attribute == 0 && wanted.occurrence > 0)
        return refuse({attributeFirst, ignoredLine});
      say(asText, {"Destination resultcase does not exist : {} {} {}", appended}, wanted.number,
          wanted.run, wanted.occurrence);
      destination = newReference(there_.highestReference);
    }
    requests_.add(
        {source, destination, wanted.number, wanted.run, wanted.attribute, wanted.occurrence});
    return 0;
  }

  ResultCases inSource_, there_;
  int lastRun_ = 0;  // of the source case read last
};

// The load cases of all first-level superelements: unlike result cases they are not gathered at the
// top, and a number that is new there could be taken below it.
bool readAllLoadCases(int FILE, LoadCases& table) {
  SuperelementList there;
  std::string service;
  if (const int status = listSuperelements(FILE, there, service); status != 0) {
    reportUnhandled(service, status);
    return false;
  }
  there.references.push_back(there.top);
  for (int superelement : there.references) {
    if (isMissing(useSuperelement(FILE, superelement))) continue;
    LoadCases own;
    if (!readLoadCases(FILE, superelement, own)) return false;
    table.highestReference = std::max(table.highestReference, own.highestReference);
    table.cases.insert(table.cases.end(), own.cases.begin(), own.cases.end());
  }
  std::ranges::stable_sort(table.cases, {}, &WDRESREF::reference);
  const auto repeated = std::ranges::unique(table.cases, {}, &WDRESREF::reference);
  table.cases.erase(repeated.begin(), repeated.end());
  return true;
}

// LOADCASES.
class LoadCaseDialogue : RequestDialogue {
 public:
  LoadCaseDialogue(int source, int& requestArray)
      : RequestDialogue(source, requestArray, "SET COPY LOADCASES") {}

  int run() {
    if (const int status = begin(false, "No loadcase definition on destination file."); status != 0)
      return status;
    if (!readAllLoadCases(source_, inSource_)) return -1;
    if (destination_ >= 0 && !readAllLoadCases(copyDestination, there_)) return -1;
    for (;;) {
      int number = 0;
      const int answer = askCase("Loadcase number, source loadcase (or CLEAR,END)",
                                 {"ALL", "CLEAR", "END"}, number);
      if (answer == end) return 0;
      if (answer == clear) requests_.clear();
      if (answer == all) takeAll();
      if (answer == integer && !takeOne(number)) return 0;
      if (const int status = save(); status != 0) return status;
    }
  }

 private:
  void takeAll() {
    requests_.clear();
    for (const WDRESREF& one : inSource_.cases) {
      int attribute = one.attributes.empty() ? 0 : one.attributes.front().code;
      int highest = 0, unused = 0;
      (void)findLoadCase(there_, -1, 0, attribute, highest,
                         unused);  // leaves minus the highest occurrence
      const int occurrence = highest < 0 ? one.attributes.front().number - highest : 0;
      const int destination = newReference(there_.highestReference);
      say(asText, {"Destination loadcase does not exist : {} {}", appended}, destination,
          occurrence);
      requests_.add({one.reference, destination, destination, 0, attribute, occurrence});
    }
  }

  bool takeOne(int number) {
    int attribute = 0, occurrence = 0, source = 0;
    const int found = findLoadCase(inSource_, number, 1, attribute, occurrence, source);
    if (found == severalCases) {
      (void)refuse({"Source loadcase is not unique: {}", attributeFirst}, number);
      return true;
    }
    if (found != oneCase) {
      (void)refuse({"Source loadcase not found: {}", ignoredLine}, number);
      return true;
    }
    int wanted = 0;
    if (!askNumber(wanted, "loadcase number, destination loadcase")) return false;
    (void)request(source, wanted, attribute, occurrence);
    return true;
  }

  int request(int source, int wanted, int attribute, int sourceOccurrence) {
    int occurrence = 0, destination = 0;
    const int found = findLoadCase(there_, wanted, 1, attribute, occurrence, destination);
    if (found == severalCases)
      return refuse({"Destination loadcase is not unique  : {}", ignoredLine}, wanted);
    if (found == oneCase) {
      say(asWarning, "Destination loadcase already exist  : {}", wanted);
      if (isTaken(destination))
        return refuse({"Destination loadcase already specified,", notTwice, ignoredLine});
      if (!isUnprotected(destination))
        return refuse({"Destination loadcase is protected,", ignoredLine});
      say(asWarning,
          {"Destination loadcase is unprotected,", "COPY will overwrite existing data."});
    } else {
      if (occurrence < 0) occurrence = sourceOccurrence - occurrence;
      const bool isAsked = std::ranges::any_of(requests_.list(), [&](const CopyRequest& one) {
        return one.number == wanted && one.attribute == attribute;
      });
      if (isAsked)
        return refuse({"Destination loadcase already specified: {}", notTwice, ignoredLine},
                      wanted);
      say(asText, {"Destination loadcase does not exist : {} {}", appended}, wanted, occurrence);
      destination = newReference(there_.highestReference);
    }
    requests_.add({source, destination, wanted, 0, attribute, occurrence});
    return 0;
  }

  LoadCases inSource_, there_;
};

int askRequests(int COPYSRC, int& COPYREQ, bool ofLoads) {
  if (!hasSource(COPYSRC, "Use \"SET COPY SOURCE\"")) return refused;
  if (WORKINGFILE.mode == scratchFile) {
    say(asWarning, {"Copy destination is a scratch working file.",
                    "To keep results use \"OPEN KIN-DIRECT-ACCESS\" before \"READ\""});
  }
  if (WORKINGFILE.mode == readOnlyFile) {
    return refuse({"Copy destination file has READ-ONLY status.",
                   "Use \"OPEN KIN-DIRECT-ACCESS ... \"", "to open or create a file for writing."});
  }
  return ofLoads ? LoadCaseDialogue(COPYSRC, COPYREQ).run()
                 : ResultCaseDialogue(COPYSRC, COPYREQ).run();
}

// The superelement of a file in which its result cases are listed.
int superelementWithCases(int FILE) {
  constexpr int none = -1;
  const auto fail = [](const ServiceStatus& failure) {
    if (!isMissing(failure)) reportService("FNDSUP", failure);
    return none;
  };
  int top = 0;
  if (const ServiceStatus failure = useSuperelement(FILE, top)) return fail(failure);
  if (top >= 1 && filledInputGroup("RDRESREF") != nullptr) return top;
  std::vector<int> superelements;
  if (const int status = GESLST(1, superelements); status != 0) return fail({status, "GESLST"});
  if (superelements.empty()) superelements = {top};
  for (int superelement : superelements) {
    const ServiceStatus failure = useSuperelement(FILE, superelement);
    if (!failure) return superelement;
    if (!isMissing(failure)) return fail(failure);
  }
  return none;
}

}  // namespace

void FNDSUP(int SRCF, int DSTF, int& SRCSUP, int& DSTSUP) {
  SRCSUP = superelementWithCases(SRCF);
  DSTSUP = superelementWithCases(DSTF);
}

void COPVER() {
  enum State { off = 1, on };
  Words names;
  for (const Datatype& datatype : KIFDICT()) {
    if (isModelDatatype(datatype)) names.emplace_back(datatype.name);
  }
  int choice = 0;
  ALTNDF();
  NXTALT(choice, 0, "Select KAVEL Interface File datatype", names);
  if (TRMNAT()) return;
  const std::string& name = names[choice - 1];
  int isOn = 0;
  VERSWT(2, name, isOn);
  int state = isOn == 1 ? on : off;
  if (!askAlternative(state, state, "Switch datatype verification OFF/ON", {"OFF", "ON"})) return;
  isOn = state == on ? 1 : 0;
  VERSWT(1, name, isOn);
  if (name != "BNBCD" || state != off) return;
  for (const std::string_view alsoOff : {"RDNODREA", "RDNODBOC"}) VERSWT(1, alsoOff, isOn);
}

int SETCOP(int& COPYSRC, int& COPYREQ) {
  enum Item { protection = 1, resultCases, sourceFile, tolerance, verification, loadCases };
  const int usual = COPYSRC == 0 ? sourceFile : COPYREQ < 1 ? resultCases : protection;
  int item = usual, status = 0;
  if (!askAlternative(
          item, usual, "SET COPY",
          {"PROTECTION", "RESULTCASES", "SOURCE-FILE", "TOLERANCE", "VERIFICATION", "LOADCASES"})) {
    return 0;
  }
  switch (item) {
    case protection:
      status = askProtection(COPYSRC);
      break;
    case resultCases:
      status = askRequests(COPYSRC, COPYREQ, false);
      break;
    case sourceFile:
      status = openSource(COPYSRC);
      break;
    case tolerance:
      status = askTolerances();
      break;
    case verification:
      COPVER();
      break;
    default:
      status = askRequests(COPYSRC, COPYREQ, true);
      break;
  }
  // Other commands find the working file as they left it.
  int top = 0;
  (void)useSuperelement(copyDestination, top);  // it may still be empty
  return status;
}

}  // namespace quandel
