/*
 * Finds the stored result cases that belong to a selection made by number. readSelection and
 * storeSelection move the selection between its slot and memory; SELINT reads it, goes once
 * through the stored cases, enters their references and writes it back. The list can grow on the
 * way, since a wanted case may fit more than one stored case.
 */
#include "shell/set/result_case_selection.h"

#include <array>
#include <cstdint>
#include <unordered_map>

#include "database/results/case_attributes.h"
#include "database/results/fetch_record.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/work_store.h"
#include "foundation/messages/message_library.h"
#include "kiftool/damaged_data.h"
#include "kiftool/result_records.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

constexpr std::string_view caseGroup = "RDRESREF";
constexpr int wordsOfCase = 4, allCases = -1;

struct Match {
  bool fits = false;
  const CaseAttribute* attribute = nullptr;  // that decided; null: none was asked for
};

// For a selection of the result case's number.
Match compare(const SelectedCase& wanted, const RDRESREF& found) {
  if (wanted.run != SelectedCase::any && wanted.run != found.run) return {};
  // One number holds both parts: code 5 with number 2 is 5 * attributeFactor + 2. Code 0 accepts
  // an attribute of any code.
  const int code = wanted.occurrence / attributeFactor,
            occurrence = wanted.occurrence % attributeFactor;
  // Number and run decide alone here, and the null attribute makes reportFurtherCase choose its
  // plain message.
  if (occurrence == SelectedCase::any || found.attributes.empty()) return {true, nullptr};
  for (const CaseAttribute& attribute : found.attributes) {
    if (attribute.number == occurrence && (code == 0 || attribute.code == code))
      return {true, &attribute};
  }
  return {};
}

void reportFurtherCase(const RDRESREF& found, const CaseAttribute* attribute) {
  if (attribute == nullptr) {
    return say(asText, "\"SELINT\" ISERES $$$$$$ IERES $$$$$$ IRES $$$$$$ ", found.number,
               found.number, found.reference);
  }
  say(asHarmless,
      {"Result Selection is not unique:",
       "$$$$$$$$$$$$$$$$$$$$ $$$$$$ Run $$$$ is also selected. (IRES $$$$$$)"},
      attributeName(attribute->code), attribute->number, found.run, found.reference);
}

}  // namespace

ResultCaseSelection readSelection(int slot) {
  std::array<std::int32_t, 1> count{allCases};
  int position = 1;
  // This moves `position` on, so the next read begins behind the count.
  NCDR73(slot, position, 1, count);
  if (storageFailed() || count[0] <= 0) return {};
  std::vector<std::int32_t> words(count[0] * wordsOfCase);
  NCDR73(slot, position, words.size(), words);
  ResultCaseSelection selection{false, {}};
  for (std::size_t i = 0; i < words.size(); i += wordsOfCase) {
    selection.cases.push_back({words[i], words[i + 1], words[i + 2], words[i + 3]});
  }
  return selection;
}

// The count goes first, then four words for each case: two cases make 9 words.
void storeSelection(int slot, const ResultCaseSelection& selection) {
  std::vector<std::int32_t> words{
      selection.all ? allCases : static_cast<std::int32_t>(selection.cases.size())};
  for (const SelectedCase& one : selection.cases) {
    words.insert(words.end(), {one.number, one.occurrence, one.run, one.reference});
  }
  int position = 1;
  NCDW73(slot, position, words.size(), words);
}

int SELINT(int SLOT) {
  ResultCaseSelection selection = readSelection(SLOT);
  std::vector<SelectedCase>& cases = selection.cases;
  if (cases.empty()) return 0;
  // Holds places and not pointers, because `cases` grows during the search.
  std::unordered_map<int, std::vector<std::size_t>> placesOfNumber;
  for (std::size_t i = 0; i < cases.size(); ++i) {
    // Forgets earlier results. -1 marks a case as not found and is stored if nothing fits.
    cases[i].reference = -1;
    placesOfNumber[cases[i].number].push_back(i);
  }

  const bool hasFile = inputFile().isDataBase();  // there is none before data were read
  const GroupSize size = hasFile ? groupSize(caseGroup) : GroupSize{.status = noPointerTable};
  if (size.status != 0) {
    say(asHarmless, "Results overview not available.");
  }
  // Without an overview there is nothing to go through, and the selection is stored with -1 for
  // each reference.
  for (const int reference : size.status == 0 ? storedReferences(caseGroup) : std::vector<int>{}) {
    Record record;
    const int status = fetchWhole(caseGroup, {reference}, record);
    if (status == recordNotEstablished) continue;
    // Ends the search, but what was found so far is still stored.
    if (!isUsable(status, caseGroup, reference)) break;
    const RDRESREF found = recordAs<RDRESREF>(record);
    const auto places = placesOfNumber.find(found.number);
    if (places == placesOfNumber.end()) continue;
    for (const std::size_t place : places->second) {
      const Match match = compare(cases[place], found);
      if (!match.fits) continue;
      if (cases[place].reference < 0) {
        cases[place].reference = reference;
      } else {
        const int occurrence = cases[place].occurrence % attributeFactor;
        places->second.push_back(cases.size());
        cases.push_back({found.number, occurrence, found.run, reference});
        reportFurtherCase(found, match.attribute);
      }
      // A stored case goes to one entry only. The loop must end here anyway, as push_back may have
      // moved the list it runs over.
      break;
    }
  }
  storeSelection(SLOT, selection);
  return storageFailed() ? -1 : size.status;
}

}  // namespace quandel
