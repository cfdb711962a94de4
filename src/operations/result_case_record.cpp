#include "operations/result_case_record.h"

#include <algorithm>

namespace quandel {
namespace {

// A list of three numbers each stands behind their count, which is number `countAt`. Calls `use`
// with the place of each that lies within the record.
template <class Use>
void forEachEntry(const Record& record, std::size_t countAt, Use use) {
  const auto length = static_cast<std::size_t>(std::max(record.length(), 0));
  const std::size_t end = std::min(length, record.capacity());
  std::size_t at = countAt + 1;
  for (int left = record.integer(countAt); left > 0 && at + 2 <= end; --left, at += 3) use(at);
}

std::vector<ResultCaseAttribute> attributesOf(const Record& record, std::size_t countAt) {
  std::vector<ResultCaseAttribute> attributes;
  forEachEntry(record, countAt, [&](std::size_t at) {
    attributes.push_back({record.integer(at), record.integer(at + 1), record.number(at + 2)});
  });
  return attributes;
}

}  // namespace

ResultCase resultCaseOf(const Record& RDRESREF) {
  constexpr int combined = 100;  // is added to the type of analysis
  constexpr std::size_t countAt = 7;
  ResultCase result;
  result.reference = RDRESREF.integer(2);
  result.run = RDRESREF.integer(3);
  result.number = RDRESREF.integer(4);
  result.analysisType = RDRESREF.integer(5);
  result.isCombined = result.analysisType >= combined;
  if (result.isCombined) result.analysisType -= combined;
  result.complexFlag = RDRESREF.integer(6);
  result.attributeCount = RDRESREF.integer(countAt);
  result.attributes = attributesOf(RDRESREF, countAt);
  return result;
}

LoadCase loadCaseOf(const Record& WDRESREF) {
  return {WDRESREF.integer(2), attributesOf(WDRESREF, 4)};
}

std::vector<BasicCase> contributionsOf(const Record& RDRESCMB) {
  std::vector<BasicCase> contributions;
  forEachEntry(RDRESCMB, 4, [&](std::size_t at) {
    contributions.push_back(
        {RDRESCMB.integer(at), RDRESCMB.number(at + 1), RDRESCMB.number(at + 2)});
  });
  return contributions;
}

}  // namespace quandel
