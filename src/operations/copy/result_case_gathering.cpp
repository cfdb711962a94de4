#include "operations/copy/result_case_gathering.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "database/results/fetch_record.h"
#include "database/results/record.h"
#include "database/results/result_files.h"
#include "database/results/result_status.h"
#include "database/results/store_record.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "kiftool/superelement_lists.h"
#include "kiftool/whole_record.h"
#include "shell/files/file_choices.h"
#include "shell/main_settings.h"

namespace quandel {
namespace {

constexpr std::string_view caseGroup = "RDRESREF";

// The call of the result data base that failed.
struct Failure {
  int status = 0;
  std::string_view service;
};

int report(const Failure& failure) {
  MSGPUT("Unhandled KIFTOOL error = $$$$$ ");
  MSGSETINT(failure.status);
  std::string text;
  ETXT73(failure.status, text);
  MSGPUT("VERRES:$$$$$$ ");
  MSGSETTXT(failure.service);
  MSGADDTXT(1, text);
  MSGUSE(2);
  return -1;
}

using ResultCase = std::vector<float>;  // its record

// The record with this reference; empty when there is none.
Failure readCase(int reference, ResultCase& record) {
  Record found;
  const int status = fetchWhole(caseGroup, {reference}, found);
  record.clear();
  const bool isMissing = status == recordNotEstablished || status == referenceOutsideTable ||
                         status == noPointerTable || status == unknownDataGroup;
  if (isMissing) return {};
  if (status != 0) return {status, "GRES73"};
  const auto length = static_cast<std::size_t>(std::max(found.length(), 0));
  const std::span<const float> numbers = std::as_const(found).cells();
  record.assign(numbers.begin(),
                numbers.begin() + static_cast<std::ptrdiff_t>(std::min(length, numbers.size())));
  return {};
}

Failure readCases(std::vector<ResultCase>& cases) {
  int records = 0, references = 0;
  std::array<int, 3> highest{};
  const int status = GNRC73(caseGroup, records, highest, references);
  if (status < 0) return {status, "GNRC73"};
  if (status > 0) return {};
  for (int reference = 1; reference <= highest[0]; ++reference) {
    ResultCase record;
    if (const Failure failure = readCase(reference, record); failure.status != 0) return failure;
    if (record.size() > 1) cases.push_back(std::move(record));
  }
  return {};
}

// The place of the first number that lies outside both tolerances, 0 when there is none.
std::size_t firstDifference(const ResultCase& record, const ResultCase& top) {
  for (std::size_t i = 0; i < record.size(); ++i) {
    const float atTop = i < top.size() ? top[i] : 0.0F;
    const float difference = std::abs(atTop - record[i]);
    if (difference > WORKSTATE.absoluteTolerance &&
        difference > std::abs(record[i]) * WORKSTATE.relativeTolerance) {
      return i + 1;
    }
  }
  return 0;
}

void reportDifference(int superelement, const ResultCase& record, const ResultCase& top,
                      std::size_t place) {
  const auto number = [&](const ResultCase& from) {
    return place <= from.size() ? from[place - 1] : 0.0F;
  };
  MSGPUT("Verification of   : RDRESREF,");
  MSGPUT("                  :");
  MSGADDTXT(1, "Relative tolerance violation");
  MSGUSE(2);
  MSGPUT("                  : Resultcase:");
  MSGADDINT(1, nearestInteger(record[1]));
  MSGUSE(0);
  MSGPUT("                  : Field $$$, Structure  =");
  MSGSETINT(static_cast<int>(place));
  MSGADDREA(1, number(top), "Pretty", 0);
  MSGUSE(0);
  MSGPUT("                  : Superelement $$$$$$$$ =");
  MSGSETINT(superelement);
  MSGADDREA(1, number(record), "Pretty", 0);
  MSGUSE(0);
  MSGPUT("Verification of data type is stopped.");
  MSGUSE(0);
  MSGPUT("Superelements has inconsistent Result attributes.");
  MSGUSE(2);
}

constexpr int inconsistent = 3;

struct Gathering {
  int top = 0;
  bool changed = false;
  Failure failure;

  // Takes over the cases of a superelement that the top one does not know yet. 0, 3 or -1.
  int add(int superelement, std::vector<ResultCase>& cases) {
    for (ResultCase& record : cases) {
      ResultCase atTop;
      failure = readCase(nearestInteger(record[1]), atTop);
      if (failure.status != 0) return -1;
      if (atTop.empty()) {
        int room = static_cast<int>(record.size());
        const int status = PRES73(caseGroup, room, record, room);
        if (status != 0) {
          failure = {status, "PRES73"};
          return -1;
        }
        changed = true;
      } else if (const std::size_t place = firstDifference(record, atTop); place != 0) {
        reportDifference(superelement, record, atTop, place);
        return inconsistent;
      }
    }
    return 0;
  }
};

}  // namespace

int VERRES(int FILE, int& TOPSUP) {
  TOPSUP = -1;
  if (FILE > 0) {
    if (const int status = SRES73(FILE, "DARVIK", FILE, "DARVIK", 0); status < 0)
      return report({status, "SRES73"});
  }
  Gathering gathering;
  if (const int status = CSEL73(gathering.top); status != 0) return report({status, "CSEL73"});
  TOPSUP = gathering.top;
  std::vector<int> superelements;
  if (const int status = GESLST(1, superelements); status != 0) return report({status, "GESLST"});
  if (superelements.empty()) superelements = {1};

  int outcome = 0;
  for (int superelement : superelements) {
    if (superelement == TOPSUP) continue;
    int status = CSEL73(superelement);
    if (status == referenceNotFound) continue;
    if (status < 0) return report({status, "CSEL73"});
    std::vector<ResultCase> cases;
    if (const Failure failure = readCases(cases); failure.status != 0) return report(failure);

    status = CSEL73(gathering.top);
    if (status < 0) return report({status, "CSEL73"});
    outcome = gathering.add(superelement, cases);
    if (outcome != 0) break;
    // What was stored at the top is saved before another superelement takes its place.
    if (gathering.changed) status = PSEL73(gathering.top);
    if (status < 0) return report({status, "PSEL73"});
  }
  if (outcome == -1) return report(gathering.failure);
  if (gathering.changed) {
    WRDATE();
    if (const int status = PSEL73(gathering.top); status < 0) return report({status, "PSEL73"});
  }
  return outcome;
}

}  // namespace quandel
