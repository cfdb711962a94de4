// CHANGE: result cases get other numbers and names in several superelements at once.
#include <algorithm>
#include <array>
#include <limits>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/text/text_fields.h"
#include "kiftool/duplicate_definitions.h"
#include "kiftool/superelement_lists.h"
#include "operations/attribute_question.h"
#include "operations/copy/copy_command.h"
#include "operations/copy/result_case_gathering.h"
#include "operations/copy/result_case_names.h"
#include "operations/known_cases.h"
#include "operations/name_question.h"
#include "workspace/file_choices.h"
#include "workspace/superelement_access.h"

namespace quandel {
namespace {

constexpr int workingResults = copyDestination;

// A superelement to change, as messages name it, and what it has.
struct Target {
  int reference = 0;
  SuperelementName name;
  ResultCases* cases = nullptr;
  bool isChosen = true;  // else it lies above the chosen ones, and may lack a case
  bool isTop = false;    // it lists the cases of all others, too
};

// A message about one case in one superelement, such as "Old resultcase 5 1 0, not found in s.el.
// 12 1": the text has a place for each of its numbers.
void refuseCase(std::initializer_list<std::string_view> lines, const CaseAddress& one,
                const Target& target) {
  say(asError, lines, one.number, one.run, one.occurrence(), target.name.type, target.name.index);
}

void announceValidation(const CaseAddress& one) {
  say(asText, "Starting validation for resultcase {} {} {}", one.number, one.run, one.occurrence());
}

// Those of the superelement that has most of them.
FindCases findIn(const std::vector<Target>& targets) {
  return [&targets](const CaseAddress& address) {
    std::vector<const RDRESREF*> most;
    for (const Target& target : targets) {
      std::vector<const RDRESREF*> found = target.cases->fitting(address);
      if (found.size() > most.size()) most = std::move(found);
    }
    return most;
  };
}

bool askOldRunAndOccurrence(CaseAddress& one, std::string_view run, std::string_view occurrence,
                            const std::vector<Target>& targets) {
  int answers = 0;
  return askInteger(one.run, one.run, run) &&
         askAttributes(occurrence, one, findIn(targets), answers);
}

// Several cases may fit in the list that the top superelement has of all others, but one alone in
// its own results.
std::vector<const RDRESREF*> fittingIn(const Target& target, const CaseAddress& one) {
  std::vector<const RDRESREF*> found = target.cases->fitting(one);
  if (found.size() > 1 && target.isTop && !useSuperelement(workingResults, target.reference))
    std::erase_if(found, [](const RDRESREF* listed) { return !hasResults(listed->reference); });
  return found;
}

// The one case of each superelement that fits, by its reference. 0 where there is none: above the
// chosen ones, in these when no one of them has it, and where there are no results at all. Nothing
// after a report.
std::vector<int> findCases(const std::vector<Target>& targets, const CaseAddress& one,
                           std::string_view consequence) {
  bool isAbove = false, isBelow = false;
  for (const Target& target : targets) {
    if (!fittingIn(target, one).empty()) (target.isChosen ? isBelow : isAbove) = true;
  }
  std::vector<int> references;
  for (const Target& target : targets) {
    const std::vector<const RDRESREF*> found = fittingIn(target, one);
    const bool mustHaveIt = isBelow ? target.isChosen && !target.cases->all().empty() : !isAbove;
    if (found.size() == 1 || (found.empty() && !mustHaveIt)) {
      references.push_back(found.empty() ? 0 : found.front()->reference);
      continue;
    }
    refuseCase({found.empty() ? "Old resultcase {} {} {}, not found in s.el. {} {}"
                              : "Old resultcase {} {} {}, not unique in s.el. {} {}",
                consequence},
               one, target);
    return {};
  }
  return references;
}

// --- numbers --------------------------------------------------------------------------------

// Whether cases are in the way; not those that the top superelement only lists.
bool hasOwn(const std::vector<Target>& targets, const Target& target,
            const std::vector<const RDRESREF*>& cases) {
  return std::ranges::any_of(cases, [&](const RDRESREF* one) {
    return !target.isTop || std::ranges::none_of(targets, [&](const Target& other) {
      return !other.isTop && other.cases->at(one->reference) != nullptr;
    });
  });
}

// Whether another case has the number and run that one is to get. Of those the attributes that were
// given must tell it apart: who leaves them out could name neither any more. ONE without a
// reference: the superelement lacks the case.
bool isTaken(const std::vector<Target>& targets, const Target& target, const RDRESREF& one,
             const CaseAddress& wanted) {
  const RDRESREF* former = target.cases->at(one.reference);
  if (former != nullptr && hasOwn(targets, target, target.cases->notToldApart(one))) return true;
  if (former != nullptr && former->number == one.number && former->run == one.run) return false;
  return hasOwn(targets, target, target.cases->fitting(wanted));
}

// The case of each superelement as it will be, without a reference where there is none; nothing
// when it cannot be in one of them.
std::vector<RDRESREF> renumbered(const std::vector<Target>& targets, const CaseAddress& old,
                                 const CaseAddress& wanted) {
  constexpr std::string_view ignored = "Re-numbering ignored for all superelements";
  const std::vector<int> references = findCases(targets, old, ignored);
  std::vector<RDRESREF> cases;
  for (std::size_t i = 0; i < references.size(); ++i) {
    const Target& target = targets[i];
    RDRESREF& one = cases.emplace_back();
    AddressFault fault = AddressFault::None;
    if (references[i] != 0) {
      one = *target.cases->at(references[i]);
      fault = giveAddress(one, old, wanted);
    }
    if (fault == AddressFault::WhichAttribute) {
      say(asError, {faultText(fault), ignored});
    } else if (fault != AddressFault::None) {
      say(asError, {faultText(fault), ignored}, wanted.number, wanted.run, wanted.occurrence());
    }
    if (fault != AddressFault::None) return {};
    if (isTaken(targets, target, one, wanted)) {
      refuseCase({"New resultcase {} {} {}, already exist in s.el. {} {}", ignored}, wanted,
                 target);
      return {};
    }
  }
  return cases;
}

// 0, or -1 when a record could not be changed.
int renumber(std::vector<Target>& targets, const CaseAddress& old, const CaseAddress& wanted,
             const std::vector<RDRESREF>& cases) {
  for (std::size_t i = 0; i < targets.size(); ++i) {
    Target& target = targets[i];
    if (cases[i].reference == 0) continue;
    const int status = RENRES(workingResults, target.reference, cases[i]);
    if (status != 0) {
      say(asError, "Re-numbering of {} {} {}, FAILED in s.el. {} {}", old.number, old.run,
          old.occurrence(), target.name.type, target.name.index);
      giveUpCommand();  // all superelements are changed, or none
      return reportUnhandled("RENRES", status);
    }
    target.cases->set(cases[i]);
    say(asHarmless, "Resultcase {} {} {} re-numbered to {} {} {} in s.el. {} {}", old.number,
        old.run, old.occurrence(), wanted.number, wanted.run, wanted.occurrence(), target.name.type,
        target.name.index);
  }
  return 0;
}

int askNumbers(std::vector<Target>& targets) {
  for (;;) {
    CaseAddress old;
    NumberOrWord answer;
    if (!askNumberOrWord(answer, noDefault, "Old resultcase number (or END)", {"END"}) ||
        answer.word != 0)
      return 0;
    old.number = answer.number;
    if (!askOldRunAndOccurrence(old, "Old run number", "Old occurrence number", targets)) return 0;
    CaseAddress wanted = old;
    constexpr std::string_view occurrence = "New occurrence number";
    const FindCases none = [](const CaseAddress&) { return std::vector<const RDRESREF*>(); };
    int answers = 0;
    if (!askInteger(wanted.number, old.number, "New resultcase number") ||
        !askInteger(wanted.run, wanted.run, "New run number") ||
        !askNewAttributes(occurrence, wanted, none, answers))
      return 0;
    // As many attributes may follow as the old case was named by.
    while (wanted.attributes.size() < old.attributes.size() &&
           askFurtherAttribute(occurrence, wanted, answers)) {
    }
    if (commandIsEnded()) return 0;

    announceValidation(old);
    const std::vector<RDRESREF> cases = renumbered(targets, old, wanted);
    if (cases.empty()) continue;
    say(asText, "Validation successful, re-numbering starts.");
    if (const int status = renumber(targets, old, wanted, cases); status != 0) return status;
  }
}

// --- names ----------------------------------------------------------------------------------

class CaseNaming {
 public:
  CaseNaming(const std::vector<Target>& targets, CaseNames& names)
      : targets_(targets), names_(names) {}

  int run() {
    enum Answer { number = 0, byName, end };
    int usual = number;
    for (CaseAddress one;;) {
      const int next = std::min(one.number, std::numeric_limits<int>::max() - 1) + 1;
      NumberOrWord answer;
      if (!askNumberOrWord(answer, {next, usual}, "Rresultcase number (or NAME or END)",
                           {"NAME", "END"}) ||
          answer.word == end)
        return 0;
      if (answer.word == byName) {
        say(asHarmless, "Name selection not yet available.");
        continue;
      }
      one = {answer.number, 1, {}};
      if (!askOldRunAndOccurrence(one, "Run number", "Occurrence number", targets_)) return 0;
      announceValidation(one);
      bool isThere = true;
      if (const int status = rename(one, isThere); status != 0) return status;
      if (TRMNAT()) return 0;
      usual = isThere ? number : end;  // behind the last one there is none to rename
    }
  }

 private:
  int rename(const CaseAddress& one, bool& isThere) {
    const std::vector<int> references =
        findCases(targets_, one, "Re-name ignored for all superelements");
    isThere = !references.empty();
    if (!isThere) return 0;
    std::size_t place = 0;  // whose name is offered
    for (std::size_t i = 0; i < references.size(); ++i) {
      if (references[i] != 0 && (targets_[i].isChosen || references[place] == 0)) place = i;
    }
    CaseName present;
    ServiceStatus failure = useSuperelement(workingResults, targets_[place].reference);
    if (!failure) failure = readCaseName(references[place], present);
    if (failure) return reportUnhandled("CHRNAM", failure.status);
    say(asText, "Validation successful, re-name starts.");
    std::string name, description;
    if (!askFreeName(name, present.name, "Resultcase name", names_, references)) return 0;
    quoteEchoedItem();  // "WAVE" on the same line could be another attribute
    if (!askCaseText(description, present.lines.empty() ? "" : present.lines.front(),
                     "Description"))
      return 0;
    if (isBlank(name) && isBlank(description)) return 0;
    if (isBlank(name)) name = present.name;  // the description alone is new
    if (isBlank(name)) {
      say(asLost(1), "A resultcase without a name cannot have a description.");
      return 0;
    }
    for (std::size_t i = 0; i < targets_.size(); ++i) {
      if (references[i] == 0) continue;
      const int status = store(targets_[i].reference, references[i], name, description);
      if (status != 0) return status;
      names_.rename(references[i], name);
    }
    return 0;
  }

  static int store(int superelement, int reference, const std::string& name,
                   const std::string& description) {
    ServiceStatus failure = useSuperelement(workingResults, superelement);
    CaseName renamed;
    if (!failure) failure = readCaseName(reference, renamed);
    renamed.name = name;
    // Only the first line was asked for; the others stay.
    if (!renamed.lines.empty()) renamed.lines.erase(renamed.lines.begin());
    if (!isBlank(description)) renamed.lines.insert(renamed.lines.begin(), description);
    if (!failure) failure = replaceCaseName(renamed);
    if (!failure) failure = saveSuperelementData(superelement);
    if (!failure) return 0;
    giveUpCommand();
    return reportUnhandled("CHRNAM", failure.status);
  }

  const std::vector<Target>& targets_;
  CaseNames& names_;  // of all superelements
};

// The chosen superelements that have data.
int findPresent(const std::vector<int>& chosen, std::vector<int>& present) {
  for (int reference : chosen) {
    const ServiceStatus there = reference == 0 ? useFirstSuperelement(workingResults, reference)
                                               : useSuperelement(workingResults, reference);
    if (isMissing(there)) continue;
    if (there) return reportUnhandled(there.service, there.status);
    present.push_back(reference);
  }
  return 0;
}

int readTargets(std::span<const int> references, std::vector<Target>& targets) {
  SuperelementList there;
  if (const ServiceStatus failure = listSuperelements(workingResults, there))
    return reportUnhandled(failure.service, failure.status);
  for (const int reference : references) {
    Target& target = targets.emplace_back();
    target.reference = reference;
    target.isChosen = std::ranges::find(there.references, reference) != there.references.end();
    target.isTop = reference == there.top && there.hasTopAbove();
    if (const int status = readSuperelementName(reference, target.name); status != 0) {
      return reportUnhandled("GRES73", status);
    }
  }
  for (Target& target : targets) {
    const ServiceStatus failure =
        findKnown(workingResults, std::array{target.reference}, target.cases);
    if (failure) return reportUnhandled(failure.service, failure.status);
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
  const int status = readTargets(LIST, targets);
  return status == 0 ? askNumbers(targets) : status;
}

int CHRNAM(std::span<const int> LIST) {
  std::vector<Target> targets;
  CaseNames* names = nullptr;
  int status = readTargets(LIST, targets);
  if (status == 0) status = findAllKnown(workingResults, "CHRNAM", names);
  return status == 0 ? CaseNaming(targets, *names).run() : status;
}

int CHGMEN() {
  enum Item { names = 1, numbers, definitions };
  int item = numbers;
  if (!askAlternative(item, numbers, "CHANGE",
                      {"RESULTCASE-NAME", "RESULTCASE-NUMBER", "DUPLICATE-RDSTRESS"}))
    return 0;

  SuperelementList there;
  if (const ServiceStatus failure = listSuperelements(workingResults, there))
    return reportUnhandled(failure.service, failure.status);
  if (KIFLST(-1, there.listed) != 0) return -1;
  std::vector<int> chosen;
  SELSUP(there.listed, chosen);
  if (TRMNAT() || chosen.empty()) return 0;

  std::vector<int> superelements;
  int status = findPresent(there.meantBy(chosen), superelements);
  if (status != 0) return status;
  if (superelements.empty()) {
    say(asLost(1), "All selected superelements are empty");
    return 0;
  }
  switch (item) {
    case names:
      status = CHRNAM(superelements);
      break;
    case numbers:
      status = CHRNUM(superelements);
      break;
    default:
      status = packDefinitions(superelements);
      break;
  }
  if (status == 0 && item != definitions) status = renewCaseLists(workingResults);
  int top = 0;
  (void)useFirstSuperelement(workingResults, top);  // it was there before
  return status;
}

}  // namespace quandel
