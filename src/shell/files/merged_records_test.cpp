/*
 * Checks the new numbers and the action for a merged record, datatype by datatype. The first test
 * sends each record through renumberRecord and through Renumbering and expects the same from both,
 * so a change to one way that the other lacks shows up here. The next two cover offsets that
 * depend on the number itself: cases that go further behind, and load cases with a map. The last
 * one holds the table of actions.
 */
#include "shell/files/merged_records.h"

#include <gtest/gtest.h>

#include <vector>

namespace quandel {
namespace {

// In the order of the members: result case, run, load case, series, abscissa, ordinate. Each has a
// decimal place of its own, so a wrong result shows which offset was added: 3001 is load case 1,
// 40001 is series 1.
const MergeOffsets offsets = {10, 200, 3000, 40000, 500000, 6000000};
constexpr int plain = 0, listed = 2, text = 4, chained = 5;

TEST(MergedRecords, GetNumbersBehindThoseOfTheWorkingFile) {
  // A run of 0 in RDRESREF becomes 201, while a 0 in RDSERIES stays 0, as it refers to nothing. In
  // the RBLODCMB record the fourth number counts the load cases, which stand at places 5 and 8: 1
  // and 2 become 3001 and 3002, and the factors between them stay.
  const struct {
    const char* name;
    std::vector<float> record, renumbered;
  } cases[] = {
      {"RDRESREF", {7, 1, 2, 3, 1, 0, 0}, {7, 11, 202, 3, 1, 0, 0}},
      {"RDRESREF", {7, 1, 0, 3, 1, 0, 0}, {7, 11, 201, 3, 1, 0, 0}},
      {"TDRESREF", {6, 1, 101, 0, 0, 0}, {6, 11, 101, 0, 0, 0}},
      {"RVSTRESS", {5, 1, 1, 1, 1}, {5, 11, 1, 1, 1}},
      {"RSUMLOAD", {5, 1, 1, 1, 1}, {5, 11, 1, 1, 1}},
      {"RDSERIES",
       {14, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1},
       {14, 40001, 11, 1, 1, 1, 1, 1, 1, 1, 1, 1, 500001, 6000001}},
      {"RDSERIES",
       {14, 1, 0, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1},
       {14, 40001, 0, 1, 1, 1, 1, 1, 1, 1, 1, 1, 500001, 6000001}},
      {"TDSERIES", {6, 1, 101, 0, 0, 0}, {6, 40001, 101, 0, 0, 0}},
      {"RVABSCIS", {5, 1, 1, 0, 1}, {5, 500001, 1, 0, 1}},
      {"RVORDINA", {5, 1, 1, 0, 1}, {5, 6000001, 1, 0, 1}},
      {"RBLODCMB", {10, 1, 0, 2, 1, 7, 7, 2, 7, 7}, {10, 11, 0, 2, 3001, 7, 7, 3002, 7, 7}},
      {"RDRESCMB", {10, 1, 0, 2, 1, 7, 7, 2, 7, 7}, {10, 11, 0, 2, 11, 7, 7, 12, 7, 7}},
      {"RDRESCMB", {5, 1, 0, 900, 1}, {5, 11, 0, 900, 11}},  // a count beyond the record
      {"BNLOAD", {5, 1, 1, 1, 1}, {5, 3001, 1, 1, 1}},
      {"BRIGVE", {5, 1, 1, 1, 1}, {5, 3001, 1, 1, 1}},
      {"TDLOAD", {5, 1, 1, 1, 1}, {5, 3001, 1, 1, 1}},
      {"WDRESREF", {7, 1, 1, 1, 1, 1, 1}, {7, 11, 1, 1, 1, 1, 1}},
      {"W1MOTION", {5, 1, 1, 1, 1}, {5, 1, 11, 1, 1}},
      {"WSCATTER", {5, 1, 1, 1, 1}, {5, 1, 1, 11, 1}},
      {"AMDLOAD", {5, 1, 1, 1, 1}, {5, 1, 1, 3001, 1}},
      {"GCOORD", {5, 1, 1, 1, 1}, {5, 1, 1, 1, 1}},
  };
  for (const auto& one : cases) {
    std::vector<float> record = one.record;
    // The number type is written out because it can't be deduced from a vector that is converted
    // to a span.
    renumberRecord<float>(*datatypeNamed(one.name), offsets, record);
    EXPECT_EQ(record, one.renumbered) << one.name;

    // Starts from the original again, as the first way has changed the record in place.
    record = one.record;
    Renumbering(*datatypeNamed(one.name), offsets).apply<float>(record);
    EXPECT_EQ(record, one.renumbered) << one.name << ", settled once";
  }
}

TEST(MergedRecords, LaterCasesMayGoFurtherBehind) {
  const auto renumbered = [](const char* name, std::vector<float> record, bool areWaves) {
    // With `laterFrom` set nothing is settled beforehand, so `apply` hands each record to
    // renumberRecord.
    const MergeOffsets further = {
        .resultCase = 10, .loadCase = 10, .laterFrom = 2, .laterBy = 500, .areWaves = areWaves};
    Renumbering(*datatypeNamed(name), further).apply<float>(record);
    return record;
  };
  using Record = std::vector<float>;
  EXPECT_EQ(renumbered("RVNODDIS", {5, 1, 2, 1, 1}, false), (Record{5, 11, 2, 1, 1}));
  // 2 is not below laterFrom: 2 + 500 + 10 = 512.
  EXPECT_EQ(renumbered("RVNODDIS", {5, 2, 2, 1, 1}, false), (Record{5, 512, 2, 1, 1}));
  // A load case goes further behind only together with waves: 2 + 10 = 12 here, and 512 in the
  // next line.
  EXPECT_EQ(renumbered("BGRAV", {5, 2, 2, 1, 1}, false), (Record{5, 12, 2, 1, 1}));
  EXPECT_EQ(renumbered("BGRAV", {5, 2, 2, 1, 1}, true), (Record{5, 512, 2, 1, 1}));
}

TEST(MergedRecords, LoadCasesMayGetNumbersOfTheirOwn) {
  MergeOffsets each = {.resultCase = 10, .loadCase = 20};
  // 1 becomes 7 and 2 becomes 6, which no single offset could do. The offset of 20 must not show
  // in any result.
  each.loads = std::make_shared<const std::map<int, int>>(std::map{std::pair{1, 7}, {2, 6}});
  std::vector<float> behind = {10, 1, 0, 2, 1, 0.5, 0, 2, 1, 0}, load = {5, 2, 1, 1, 1};
  Renumbering(*datatypeNamed("RBLODCMB"), each).apply<float>(behind);
  Renumbering(*datatypeNamed("BNLOAD"), each).apply<float>(load);
  EXPECT_EQ(behind, (std::vector<float>{10, 11, 0, 2, 7, 0.5, 0, 6, 1, 0}));
  EXPECT_EQ(load, (std::vector<float>{5, 6, 1, 1, 1}));
  // Too large for an int and not in the map, so it gets `furtherLoad`, which is 0 here, and stays
  // as it is.
  load[1] = 3E9F;  // of a damaged file
  Renumbering(*datatypeNamed("BNLOAD"), each).apply<float>(load);
  EXPECT_EQ(load[1], 3E9F);
  // The load case offset is 0 here: the map alone is enough to leave the record out.
  EXPECT_EQ(mergeAction("BSELL", listed, {.loads = each.loads}), MergeAction::LeaveOut);
}

TEST(MergedRecords, ModelAndDefinitionsStayThoseOfTheWorkingFile) {
  using enum MergeAction;
  // All rows use the offsets above, where each number changes. GELMNT1 has a record type of its
  // own to show that its name decides. With empty offsets, as at the end of the test, UNHEARD may
  // stand once and BSELL is no longer left out.
  const struct {
    const char* name;
    int recordType;
    MergeAction action;
  } cases[] = {
      {"RDRESREF", plain, Store},   {"RVNODDIS", plain, Store},  {"BNLOAD", chained, Store},
      {"DATE", text, Store},        {"TDLOAD", text, Store},     {"HSUPSTAT", plain, Store},
      {"RSUPTRAN", plain, Store},   {"RSUMLOAD", plain, Store},  {"TDSERIES", text, Store},
      {"BRIGVE", listed, Store},    {"W1MATRIX", plain, Store},  {"WGLOBDEF", plain, StandOnce},
      {"RDNODREA", plain, Define},  {"RDPOINTS", plain, Define}, {"GELMNT1", 3, CheckElement},
      {"SCONCEPT", plain, Ignore},  {"GSETMEMB", plain, Ignore}, {"GCOORD", listed, Ignore},
      {"BNMASS", chained, Compare}, {"UNHEARD", plain, Compare}, {"BSELL", listed, LeaveOut},
  };
  for (const auto& one : cases)
    EXPECT_EQ(mergeAction(one.name, one.recordType, offsets), one.action) << one.name;
  // Nothing gets new numbers in a working file without loads and results.
  for (const char* name : {"UNHEARD", "BSELL"})
    EXPECT_NE(mergeAction(name, listed, {}), mergeAction(name, listed, offsets)) << name;
}

}  // namespace
}  // namespace quandel
