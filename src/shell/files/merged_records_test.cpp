#include "shell/files/merged_records.h"

#include <gtest/gtest.h>

#include <vector>

namespace quandel {
namespace {

constexpr MergeOffsets offsets = {10, 200, 3000, 40000, 500000, 6000000};
constexpr int plain = 0, listed = 2, text = 4, load = 5;

TEST(MergedRecords, GetNumbersBehindThoseOfTheWorkingFile) {
  const struct {
    const char* name;
    int recordType;
    std::vector<float> record, renumbered;
  } cases[] = {
      {"RDRESREF", plain, {7, 1, 2, 3, 1, 0, 0}, {7, 11, 202, 3, 1, 0, 0}},
      {"RDRESREF", plain, {7, 1, 0, 3, 1, 0, 0}, {7, 11, 201, 3, 1, 0, 0}},
      {"TDRESREF", text, {6, 1, 101, 0, 0, 0}, {6, 11, 101, 0, 0, 0}},
      {"RVSTRESS", plain, {5, 1, 1, 1, 1}, {5, 11, 1, 1, 1}},
      {"RDSERIES",
       plain,
       {14, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1},
       {14, 40001, 11, 1, 1, 1, 1, 1, 1, 1, 1, 1, 500001, 6000001}},
      {"RDSERIES",
       plain,
       {14, 1, 0, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1},
       {14, 40001, 0, 1, 1, 1, 1, 1, 1, 1, 1, 1, 500001, 6000001}},
      {"RVABSCIS", plain, {5, 1, 1, 0, 1}, {5, 500001, 1, 0, 1}},
      {"RVORDINA", plain, {5, 1, 1, 0, 1}, {5, 6000001, 1, 0, 1}},
      {"RBLODCMB", plain, {10, 1, 0, 2, 1, 7, 7, 2, 7, 7}, {10, 11, 0, 2, 3001, 7, 7, 3002, 7, 7}},
      {"RDRESCMB", plain, {10, 1, 0, 2, 1, 7, 7, 2, 7, 7}, {10, 11, 0, 2, 11, 7, 7, 12, 7, 7}},
      {"RDRESCMB", plain, {5, 1, 0, 900, 1}, {5, 11, 0, 900, 11}},  // a count beyond the record
      {"BNLOAD", load, {5, 1, 1, 1, 1}, {5, 3001, 1, 1, 1}},
      {"TDLOAD", text, {5, 1, 1, 1, 1}, {5, 3001, 1, 1, 1}},
      {"WDRESREF", plain, {7, 1, 1, 1, 1, 1, 1}, {7, 11, 1, 1, 1, 1, 1}},
      {"W1MOTION", plain, {5, 1, 1, 1, 1}, {5, 1, 11, 1, 1}},
      {"GCOORD", listed, {5, 1, 1, 1, 1}, {5, 1, 1, 1, 1}},
  };
  for (const auto& one : cases) {
    std::vector<float> record = one.record;
    renumberRecord<float>(one.name, one.recordType, offsets, record);
    EXPECT_EQ(record, one.renumbered) << one.name;
  }
}

TEST(MergedRecords, ModelAndDefinitionsStayThoseOfTheWorkingFile) {
  const struct {
    const char* name;
    int recordType;
    MergeAction action;
  } cases[] = {
      {"RDRESREF", plain, MergeAction::Store},  {"RVNODDIS", plain, MergeAction::Store},
      {"BNLOAD", load, MergeAction::Store},     {"DATE", text, MergeAction::Store},
      {"TDLOAD", text, MergeAction::Store},     {"HSUPSTAT", 0, MergeAction::Store},
      {"RDNODREA", plain, MergeAction::Define}, {"GELMNT1", 3, MergeAction::CheckElement},
      {"RDPOINTS", plain, MergeAction::Define}, {"RSUMLOAD", plain, MergeAction::Ignore},
      {"SCONCEPT", plain, MergeAction::Ignore}, {"GSETMEMB", plain, MergeAction::Ignore},
      {"TDSERIES", text, MergeAction::Ignore},  {"GCOORD", listed, MergeAction::Ignore},
  };
  for (const auto& one : cases)
    EXPECT_EQ(mergeAction(one.name, one.recordType), one.action) << one.name;
}

}  // namespace
}  // namespace quandel
