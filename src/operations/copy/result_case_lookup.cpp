/*
 * Finds the result cases and load cases of one superelement that fit a number, a run and the
 * occurrence of an attribute. The records are first read into a table, and the searches then run
 * over that table alone, so that many questions need one reading; FNDRES and FWDREF do both steps
 * for a single question. Each search gathers its hits in a Matches, which turns them into the
 * status and INDEX. ATYPE, and for load cases OCC, carry the question in and the answer out, so a
 * caller who asks again must set them anew.
 */
#include "operations/copy/result_case_lookup.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <string>

#include "database/results/fetch_record.h"
#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"
#include "kiftool/whole_record.h"
#include "operations/copy/result_case_names.h"
#include "operations/copy/superelement_access.h"

namespace quandel {
namespace {

using Attributes = std::vector<CaseAttribute>;

constexpr std::string_view resultAttributes[] = {
    "Response frequency",   "Time instant",        "Angle (axissymmetry)",
    "Load parameter",       "Wave direction",      "Wave height",
    "Excitation frequency", "Water depth",         "Critical load",
    "Load case value",      "Component",           "Mean Wind velocity",
    "Wind direction",       "Mean velocity level", "Height exponent"};
// Load cases count their attributes differently from result cases: code 1 is the wave direction
// here but the response frequency above.
constexpr std::string_view loadAttributes[] = {"Wave direction", "Excitation frequency",
                                               "Time instant"};

const CaseAttribute* attributeOfCode(const Attributes& attributes, int code) {
  const auto found = std::ranges::find(attributes, code, &CaseAttribute::code);
  return found == attributes.end() ? nullptr : &*found;
}
const CaseAttribute* attributeOfOccurrence(const Attributes& attributes, int occurrence) {
  const auto found = std::ranges::find(attributes, occurrence, &CaseAttribute::number);
  return found == attributes.end() ? nullptr : &*found;
}

// Whether the attributes have the occurrence asked for; ATYPE 0 becomes the attribute that has it.
bool hasOccurrence(const Attributes& attributes, int& ATYPE, int OCC) {
  if (ATYPE < 0) return true;
  const CaseAttribute* attribute =
      ATYPE == 0 ? attributeOfOccurrence(attributes, OCC) : attributeOfCode(attributes, ATYPE);
  if (attribute == nullptr || attribute->number != OCC) return false;
  // Once set, the attribute holds for the cases that follow in the same search. Asked for ATYPE 0
  // and occurrence 3, a first case with attribute 5 number 3 makes ATYPE 5; a later case that has
  // number 3 only under attribute 2 no longer fits.
  ATYPE = attribute->code;
  return true;
}

void listResultCase(const RDRESREF& one, int ATYPE) {
  constexpr int highestListed = 10;
  const CaseAttribute* attribute = attributeOfCode(one.attributes, ATYPE);
  // ATYPE 0 lists nothing, so PRINT 1 shows result cases only when the caller names an attribute
  // or an occurrence has settled one.
  if (ATYPE < 1 || ATYPE > highestListed || attribute == nullptr) return;
  if (ATYPE == highestListed) {
    return say(asText, "Resultcase: {} {} {} number {}", one.number, one.run, attributeName(ATYPE),
               attribute->number);
  }
  say(asText, "Resultcase: {} {} {} number {}, value = {}", one.number, one.run,
      attributeName(ATYPE), attribute->number, attribute->value);
}

void listLoadCase(int LCASE, const WDRESREF& one, int ATYPE) {
  const CaseAttribute* attribute = attributeOfCode(one.attributes, ATYPE);
  if (ATYPE < 1 || ATYPE > std::ssize(loadAttributes) || attribute == nullptr) return;
  say(asText, "Loadcase: {} {} number {}, value = {}", LCASE, loadAttributes[ATYPE - 1],
      attribute->number, attribute->value);
}

// Collects the cases that fit.
struct Matches {
  int count = 0, first = 0;
  void add(int reference) {
    if (count++ == 0) first = reference;
  }
  int answer(int highestReference, int& INDEX) const {
    // With 12 as the highest reference and no hit, INDEX is -13. The added 1 keeps it negative for
    // an empty table too, which gives -1.
    INDEX = count == 0 ? -(highestReference + 1) : first;
    return count == 0 ? noCase : count == 1 ? oneCase : severalCases;
  }
};

template <class Case>
bool readCases(std::string_view routine, int FILE, int SUP, CaseTable<Case>& table) {
  constexpr std::string_view group = Case::datatype;
  table = {};
  const auto fail = [&](const ServiceStatus& failure) {
    reportService(routine, failure);
    return false;
  };
  if (const ServiceStatus failure = useSuperelement(FILE, SUP)) return fail(failure);
  const GroupSize size = groupSize(group);
  if (size.status < 0) return fail({size.status, "GNRC73"});
  // A positive status leaves the table empty and is no error, so the searches answer noCase.
  if (size.status > 0) return true;
  table.highestReference = size.highest[0];
  Record record;
  for (const int reference : storedReferences(group)) {
    const int status = fetchWhole(group, {reference}, record);
    // Gaps are skipped, so a place in `cases` is not a reference, and the highest reference may
    // exceed that of the last case read.
    if (status == recordNotEstablished) continue;
    if (status != 0) return fail({status, "GRES73"});
    table.cases.push_back(recordAs<Case>(record));
    table.cases.back().reference = reference;
  }
  return true;
}

}  // namespace

std::string attributeName(int code) {
  if (code < 1 || code > std::ssize(resultAttributes)) return "attribute " + std::to_string(code);
  return std::string(resultAttributes[code - 1]);
}

bool readResultCases(int FILE, int SUP, ResultCases& table) {
  // readCases resets only the CaseTable part, so places from an earlier reading would survive
  // without this.
  table.places.clear();
  if (!readCases<RDRESREF>("FNDRES", FILE, SUP, table)) return false;
  // These are positions, not references: whoever sorts, inserts or removes cases afterwards must
  // build the places again.
  for (std::size_t i = 0; i < table.cases.size(); ++i)
    table.places[table.cases[i].number].push_back(i);
  return true;
}
bool readLoadCases(int FILE, int SUP, LoadCases& table) {
  return readCases("FWDREF", FILE, SUP, table);
}

int findResultCase(const ResultCases& table, int CASE, int RUN, int PRINT, int& ATYPE, int OCC,
                   int& INDEX, int& RTYPE) {
  Matches matches;
  RTYPE = -1;
  for (const std::size_t place : table.ofNumber(CASE)) {
    const RDRESREF& one = table.cases[place];
    if (one.run != RUN) continue;
    // Below 1 the occurrence does not matter and ATYPE is not looked at, so each case with the
    // number and run fits.
    if (OCC >= 1 && !hasOccurrence(one.attributes, ATYPE, OCC)) continue;
    if (matches.count == 0) RTYPE = one.analysis;
    matches.add(one.reference);
    if (PRINT == 1) listResultCase(one, ATYPE);
  }
  return matches.answer(table.highestReference, INDEX);
}

int findLoadCase(const LoadCases& table, int LCASE, int PRINT, int& ATYPE, int& OCC, int& INDEX) {
  Matches matches;
  // OCC is overwritten by the first hit, while the later cases must still be judged by what was
  // asked.
  const int asked = OCC;
  int highest = 0;
  for (const WDRESREF& one : table.cases) {
    // A load case is found by its reference. The others are passed over, but they supply the
    // highest occurrence for the answer when nothing fits.
    if (LCASE != 0 && one.reference != LCASE) {
      const CaseAttribute* attribute =
          ATYPE >= 1 ? attributeOfCode(one.attributes, ATYPE) : nullptr;
      if (attribute != nullptr) highest = std::max(highest, attribute->number);
      continue;
    }
    if (asked >= 1) {
      if (!hasOccurrence(one.attributes, ATYPE, asked)) continue;
    } else if (ATYPE >= 0 && (ATYPE > 0 || LCASE != 0)) {
      // Without an occurrence in the question each case fits, and the first one tells its own:
      // that of ATYPE, or for ATYPE 0 that of its first attribute. OCC 0 means it has none.
      const CaseAttribute* attribute = ATYPE > 0 ? attributeOfCode(one.attributes, ATYPE)
                                       : one.attributes.empty() ? nullptr
                                                                : &one.attributes.front();
      if (matches.count == 0) {
        OCC = attribute == nullptr ? 0 : attribute->number;
        if (attribute != nullptr) ATYPE = attribute->code;
      }
    }
    matches.add(one.reference);
    if (PRINT == 1) listLoadCase(LCASE, one, ATYPE);
  }
  // If the other load cases reach occurrence 7, asking with 0 returns -7. A question that was
  // lower still, such as -9, keeps its value.
  if (matches.count == 0 && asked < 1 && ATYPE >= 1) OCC = std::min(asked, -highest);
  return matches.answer(table.highestReference, INDEX);
}

int FNDRES(int FILE, int SUP, int CASE, int RUN, int PRINT, int& ATYPE, int OCC, int& INDEX,
           int& RTYPE) {
  INDEX = 0;
  RTYPE = -1;
  ResultCases table;
  if (!readResultCases(FILE, SUP, table)) return lookupFailed;
  return findResultCase(table, CASE, RUN, PRINT, ATYPE, OCC, INDEX, RTYPE);
}

int FWDREF(int FILE, int SUP, int LCASE, int PRINT, int& ATYPE, int& OCC, int& INDEX) {
  INDEX = 0;
  LoadCases table;
  if (!readLoadCases(FILE, SUP, table)) return lookupFailed;
  return findLoadCase(table, LCASE, PRINT, ATYPE, OCC, INDEX);
}

void GETATT(int& ATYPE, const Record& REC, int& OCC, float& VALUE) {
  const Attributes attributes = recordAs<WDRESREF>(REC).attributes;
  const CaseAttribute* found = nullptr;
  if (ATYPE > 0) {
    found = attributeOfCode(attributes, ATYPE);
    // For a given code, 0 tells a missing attribute from one whose value is 0. With ATYPE 0 and no
    // hit, ATYPE and OCC stay as asked.
    OCC = 0;
  } else if (ATYPE == 0 && OCC >= 0 && !attributes.empty()) {
    found = OCC == 0 ? &attributes.front() : attributeOfOccurrence(attributes, OCC);
  }
  VALUE = 0;
  if (found == nullptr) return;
  ATYPE = found->code;
  OCC = found->number;
  VALUE = found->value;
}

int FNDNAM(std::string_view NAME, int& INDEX) {
  enum { found = 0, notFound = 1, several = 2 };
  int status = notFound;
  for (const int reference : storedReferences("TDRESREF")) {
    CaseName name;
    if (readCaseName(reference, name).status < 0) break;
    if (!name.exists || !name.name.starts_with(NAME)) continue;
    // An exact name does not win over a longer one: "WIND" beside "WIND 2" counts as several.
    // INDEX then holds the first of them.
    if (status == found) return several;
    status = found;
    INDEX = reference;
  }
  return status;
}

}  // namespace quandel
