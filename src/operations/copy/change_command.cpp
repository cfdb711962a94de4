// CHANGE: result cases get other numbers and names in several superelements at once.
#include <algorithm>
#include <limits>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/duplicate_definitions.h"
#include "kiftool/superelement_lists.h"
#include "operations/attribute_question.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/result_case_lookup.h"
#include "operations/copy/result_case_names.h"
#include "operations/copy/superelement_access.h"
#include "workspace/file_choices.h"
#include "workspace/run_outcome.h"

namespace quandel {
namespace {

constexpr int workingResults = copyDestination;

// A superelement to change, as messages name it.
struct Target {
  int reference = 0;
  SuperelementName name;
};

struct CaseNumbers {
  int number = 0, run = 1, attribute = 0, occurrence = 0;
};

// An occurrence alone is one of the attribute that the case has.
bool keepsAttribute(const CaseNumbers& old, const CaseNumbers& wanted) {
  return wanted.attribute == old.attribute || wanted.attribute == 0;
}

// A message about one case in one superelement, such as "Old resultcase 5 1 0, not found in s.el.
// 12 1": the text has a place for each of its numbers.
void refuse(std::initializer_list<std::string_view> lines, const CaseNumbers& one,
            const Target& target) {
  say(asError, lines, one.number, one.run, one.occurrence, target.name.type, target.name.index);
  noteFailedCommand();
}

void refuseSecondPass(const CaseNumbers& one, const Target& target) {
  refuse(
      {"PROGRAMMING ERROR:", "Old resultcase {} {} {}, not found in s.el. {} {}: (Second pass)."},
      one, target);
}

void announceValidation(const CaseNumbers& one) {
  say(asText, "Starting validation for resultcase {} {} {}", one.number, one.run, one.occurrence);
}

bool askRunAndOccurrence(CaseNumbers& one, std::string_view run, std::string_view occurrence) {
  NXTINT(one.run, one.run, run);
  if (TRMNAT()) return false;
  SELRAT(occurrence, one.attribute, one.occurrence);
  return !TRMNAT();
}

// --- numbers --------------------------------------------------------------------------------

// The attribute that both descriptions of a case are about: 0 stands for any.
bool findCase(const Target& target, CaseNumbers& one, int print, int& reference) {
  int type = 0;
  return FNDRES(workingResults, target.reference, one.number, one.run, print, one.attribute,
                one.occurrence, reference, type) == oneCase;
}

bool isRenumberingValid(const std::vector<Target>& targets, CaseNumbers& old,
                        const CaseNumbers& wanted) {
  constexpr std::string_view ignored = "Re-numbering ignored for all superelements";
  for (const Target& target : targets) {
    int reference = 0;
    if (!findCase(target, old, 1, reference)) {
      refuse({"Old resultcase {} {} {}, not found in s.el. {} {}", ignored}, old, target);
      return false;
    }
    if (wanted.occurrence > 0 && wanted.attribute == 0 && old.attribute == 0) {
      say(asError, {"Specify attribute type before occurrence.", ignored});
      noteFailedCommand();
      return false;
    }
    CaseNumbers there = wanted;
    if (!findCase(target, there, 1, reference)) continue;
    if (wanted.number != old.number || keepsAttribute(old, wanted)) {
      refuse({"New resultcase {} {} {}, already exist in s.el. {} {}", ignored}, wanted, target);
      return false;
    }
    say(asText, "Change of attribute within resultcase");
  }
  return true;
}

void reportRenumbering(const CaseNumbers& old, const CaseNumbers& wanted, const Target& target) {
  constexpr int waveDirection = 5;
  if (keepsAttribute(old, wanted)) {
    say(asWarning, "Resultcase {} {} {} re-numbered to {} {} {} in s.el. {} {}", old.number,
        old.run, old.occurrence, wanted.number, wanted.run, wanted.occurrence, target.name.type,
        target.name.index);
  } else {
    say(asText,
        wanted.attribute == waveDirection ? "Resultcase: {} {} {} number {} in s.el. {} {}"
                                          : "Resultcase: {} {} {} {} in s.el. {} {}",
        old.number, old.run, attributeName(wanted.attribute), wanted.occurrence, target.name.type,
        target.name.index);
  }
}

// 0, or -1 when a record could not be changed.
int renumber(const std::vector<Target>& targets, CaseNumbers old, const CaseNumbers& wanted) {
  for (const Target& target : targets) {
    int reference = 0;
    if (!findCase(target, old, 0, reference)) {
      refuseSecondPass(old, target);
      return 0;
    }
    const int attribute = wanted.attribute == 0 ? old.attribute : wanted.attribute;
    const int status = RENRES(workingResults, target.reference, reference, wanted.number,
                              wanted.run, attribute, wanted.occurrence, 0, 0);
    if (status != 0) {
      say(asError, "Re-numbering of {} {} {}, FAILED in s.el. {} {}", old.number, old.run,
          old.occurrence, target.name.type, target.name.index);
      giveUpCommand();  // all superelements are changed, or none
      return reportUnhandled("RENRES", status);
    }
    reportRenumbering(old, wanted, target);
  }
  return 0;
}

int askNumbers(const std::vector<Target>& targets) {
  for (;;) {
    CaseNumbers old;
    int answer = 0;
    ALTNDF();
    ALTINT();
    NXTALT(answer, 0, "Old resultcase number (or END)", {"END"});
    if (TRMNAT() || answer == 1) return 0;
    old.number = ALTGTI();
    if (!askRunAndOccurrence(old, "Old run number", "Old occurrence number")) return 0;
    CaseNumbers wanted = old;
    NXTINT(wanted.number, old.number, "New resultcase number");
    if (TRMNAT() || !askRunAndOccurrence(wanted, "New run number", "New occurrence number"))
      return 0;

    announceValidation(old);
    if (!isRenumberingValid(targets, old, wanted)) continue;
    say(asText, "Validation successful, re-numbering starts.");
    if (const int status = renumber(targets, old, wanted); status != 0) return status;
  }
}

// --- names ----------------------------------------------------------------------------------

constexpr std::size_t longestName = 64;  // that a record holds

// Whether another case of the superelement has a name that begins like this.
bool isNameInUse(const Target& target, const std::string& name, int ownReference) {
  int superelement = target.reference, reference = 0;
  if (useSuperelement(workingResults, superelement)) return false;
  const int found = FNDNAM(name, reference);
  if (found == 0) return reference != ownReference;
  return found == 2;
}

class CaseNaming {
 public:
  CaseNaming(const std::vector<Target>& targets, const Target& top)
      : targets_(targets), top_(top) {}

  int run() {
    enum Answer { number = 0, byName, end };
    int usual = number;
    for (CaseNumbers one;;) {
      const int next = std::min(one.number, std::numeric_limits<int>::max() - 1) + 1;
      int answer = number;
      ALTPTI(next);
      ALTINT();
      NXTALT(answer, usual, "Rresultcase number (or NAME or END)", {"NAME", "END"});
      if (TRMNAT() || answer == end) return 0;
      if (answer == byName) {
        say(asWarning, "Name selection not yet available.");
        continue;
      }
      one = {ALTGTI(), 1, 0, 0};
      if (!askRunAndOccurrence(one, "Run number", "Occurrence number")) return 0;
      announceValidation(one);
      bool isThere = true;
      if (const int status = rename(one, isThere); status != 0) return status;
      if (TRMNAT()) return 0;
      usual = isThere ? number : end;  // behind the last one there is none to rename
    }
  }

 private:
  int rename(CaseNumbers one, bool& isThere) {
    CaseName present;
    for (const Target& target : targets_) {
      int reference = 0;
      isThere = findCase(target, one, 1, reference);
      if (!isThere) {
        refuse({"Old resultcase {} {} {}, not found in s.el. {} {}",
                "Re-name ignored for all superelements"},
               one, target);
        return 0;
      }
      if (const ServiceStatus failure = readCaseName(reference, present))
        return reportUnhandled("CHRNAM", failure.status);
    }
    say(asText, "Validation successful, re-name starts.");
    std::string name, description;
    if (!askName(present, name)) return 0;
    if (!askText(description, present.lines.empty() ? "" : present.lines.front(), "Description"))
      return 0;
    if (isBlank(name)) return 0;

    for (const Target& target : targets_) {
      int reference = 0;
      if (!findCase(target, one, 0, reference)) {
        refuseSecondPass(one, target);
        return 0;
      }
      if (const int status = store(target, reference, name, description); status != 0)
        return status;
    }
    // The top superelement lists the cases of all others; it may not know this one yet.
    const bool isChosen =
        std::ranges::find(targets_, top_.reference, &Target::reference) != targets_.end();
    int reference = 0;
    return isChosen || !findCase(top_, one, 0, reference)
               ? 0
               : store(top_, reference, name, description);
  }

  bool askName(const CaseName& present, std::string& name) const {
    for (;;) {
      if (!askText(name, present.name, "Resultcase name")) return false;
      name = trimmed(name.substr(0, longestName));
      if (name.empty() || name == present.name ||
          !isNameInUse(targets_.back(), name, present.reference))
        return true;
      say(asWarning, "Resultcase name is already in use.");
      NEWTRY(1);
    }
  }

  static int store(const Target& target, int reference, const std::string& name,
                   const std::string& description) {
    int superelement = target.reference;
    ServiceStatus failure = useSuperelement(workingResults, superelement);
    CaseName renamed;
    if (!failure) failure = readCaseName(reference, renamed);
    renamed.name = name;
    // Only the first line was asked for; the others stay.
    if (!renamed.lines.empty()) renamed.lines.erase(renamed.lines.begin());
    if (!isBlank(description))
      renamed.lines.insert(renamed.lines.begin(),
                           std::string(trimmed(description.substr(0, longestName))));
    if (!failure) failure = replaceCaseName(renamed);
    if (!failure) failure = saveSuperelementData(superelement);
    if (!failure) return 0;
    giveUpCommand();
    return reportUnhandled("CHRNAM", failure.status);
  }

  const std::vector<Target>& targets_;
  Target top_;
};

// The chosen superelements that have data.
int findPresent(const std::vector<int>& chosen, std::vector<int>& present) {
  for (int reference : chosen) {
    const ServiceStatus there =
        useSuperelement(workingResults, reference);  // 0 becomes the file's only one
    if (isMissing(there)) continue;
    if (there) return reportUnhandled(there.service, there.status);
    present.push_back(reference);
  }
  return 0;
}

int nameTargets(std::span<const int> references, std::vector<Target>& targets) {
  int top = 0;
  if (const ServiceStatus failure = useSuperelement(workingResults, top)) {
    return reportUnhandled(failure.service, failure.status);
  }
  for (const int reference : references) {
    Target& target = targets.emplace_back(Target{reference, {}});
    if (const int status = readSuperelementName(reference, target.name); status != 0) {
      return reportUnhandled("GRES73", status);
    }
  }
  return 0;
}

int packDefinitions(const std::vector<int>& superelements) {
  constexpr int findAndPack = 2;
  for (int superelement : superelements) {
    ServiceStatus failure = useSuperelement(workingResults, superelement);
    if (failure) return reportUnhandled(failure.service, failure.status);
    if (const int status = RDSRCH(findAndPack); status != 0) {
      giveUpCommand();
      return status;
    }
    failure = saveSuperelementData(superelement);
    if (failure) return reportUnhandled(failure.service, failure.status);
  }
  return 0;
}

}  // namespace

int CHRNUM(std::span<const int> LIST) {
  std::vector<Target> targets;
  const int status = nameTargets(LIST, targets);
  return status == 0 ? askNumbers(targets) : status;
}

int CHRNAM(std::span<const int> LIST) {
  std::vector<Target> targets;
  if (const int status = nameTargets(LIST, targets); status != 0) return status;
  if (targets.size() < 2) return 0;
  const Target top = targets.back();
  targets.pop_back();
  return CaseNaming(targets, top).run();
}

int CHGMEN() {
  enum Item { names = 1, numbers, definitions };
  int item = numbers;
  if (!askAlternative(item, numbers, "CHANGE",
                      {"RESULTCASE-NAME", "RESULTCASE-NUMBER", "DUPLICATE-RDSTRESS"}))
    return 0;

  SuperelementList there;
  std::string service;
  if (const int status = listSuperelements(workingResults, there, service); status != 0) {
    return reportUnhandled(service, status);
  }
  if (KIFLST(-1, there.listed) != 0) return -1;
  std::vector<int> chosen;
  SELSUP(there.listed, chosen);
  if (TRMNAT() || chosen.empty()) return 0;

  std::vector<int> superelements;
  int status = findPresent(chosen, superelements);
  if (status != 0) return status;
  if (superelements.empty()) {
    say(asWarning, "All selected superelements are empty");
    noteFailedCommand();
    return 0;
  }
  switch (item) {
    case names:
      superelements.push_back(there.top);
      status = CHRNAM(superelements);
      break;
    case numbers:
      status = CHRNUM(superelements);
      break;
    default:
      status = packDefinitions(superelements);
      break;
  }
  int top = 0;
  (void)useSuperelement(workingResults, top);  // it was there before
  return status;
}

}  // namespace quandel
