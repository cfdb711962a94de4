/*
 * Stores records with RecordWriter and reads them back with RecordReader, forEachRecord and the
 * routines for names and group sizes. The first test covers what comes back, the second what a
 * writer does after a failure. Both work on the files that the fixture provides.
 */
#include "kiftool/record_reader.h"

#include <gtest/gtest.h>

#include "database/results/fetch_record.h"
#include "database/results/text_groups.h"
#include "kiftool/record_writer.h"
#include "testing/toolkit_data.h"

namespace quandel {
namespace {

using StoredRecords = ToolkitData;

TEST_F(StoredRecords, AreReadBackByReferenceAndInOrder) {
  RecordWriter writer;
  for (int node = 1; node <= 3; ++node)
    EXPECT_TRUE(writer.store(GNODE{.number = 100 + node, .internal = node}));
  EXPECT_TRUE(writer.store(GELMNT1{.number = 7, .internal = 1, .type = 15, .nodes = {1, 3}}));
  EXPECT_TRUE(writer.store(GELREF1{.element = 1, .material = 4, .fixation = {-1, {8, 9}}}));
  EXPECT_TRUE(writer.store(BNLOAD{{.loadCase = 1, .node = 2, .values = {1, 2, 3}}}));
  // The same load case and node as before: both records must stay, as the chain status and the
  // sums below show.
  EXPECT_TRUE(writer.store(BNLOAD{{.loadCase = 1, .node = 2, .values = {4, 5, 6}}}));
  EXPECT_TRUE(writer.storeName("TDSETNAM", 5, "DECK", {"where people walk"}));

  RecordReader reader;
  GNODE node;
  EXPECT_EQ(reader.fetch(node, {2}), 0);
  EXPECT_EQ(node.number, 102);
  EXPECT_TRUE(isRecordMissing(reader.fetch(node, {4})));
  // A fetch without a record leaves the fields alone, so node 2 is still there.
  EXPECT_EQ(node.number, 102);
  GELREF1 references;
  // The 2 is the number of nodes, which unpack needs to split the record; the 1 is the element.
  EXPECT_EQ(reader.fetch(references, 2, 1), 0);
  EXPECT_EQ(references.fixation.at(1), 9);
  BNLOAD load;
  EXPECT_EQ(reader.fetch(load, {1, 2}), moreRecordsFollow);

  std::vector<float> sums;
  EXPECT_EQ(forEachRecord<BNLOAD>([&](const BNLOAD& one) { sums.push_back(one.values[0]); }), 0);
  EXPECT_EQ(sums, (std::vector<float>{1, 4}));
  int count = 0;
  // Answering false at the second of three nodes ends the reading, still with status 0.
  EXPECT_EQ(forEachRecord<GNODE>([&](const GNODE&) { return ++count < 2; }), 0);
  EXPECT_EQ(count, 2);
  // No GCOORD was stored: a missing group is no failure, and count stays 2.
  EXPECT_EQ(forEachRecord<GCOORD>([&](const GCOORD&) { ++count; }), 0);
  EXPECT_EQ(count, 2);
  EXPECT_EQ(highestReference("GNODE"), 3);
  EXPECT_EQ(highestReference("GCOORD"), 0);
  EXPECT_EQ(groupSize("BNLOAD").records, 2);

  std::string name;
  int nameLength = 0, lineCount = 0;
  std::vector<std::string> lines;
  EXPECT_EQ(GTXT73("TDSETNAM", std::array{5}, 1, name, nameLength, 1, lines, lineCount), 0);
  EXPECT_EQ(name, "DECK");
  EXPECT_EQ(lines, std::vector<std::string>{"where people walk"});
}

TEST_F(StoredRecords, TheFirstFailureIsToldAndNothingIsStoredBehindIt) {
  std::vector<std::string> told;
  RecordWriter writer([&](int status, std::string_view routine, std::string_view name) {
    told.push_back(std::to_string(status) + " " + std::string(routine) + " " + std::string(name));
  });
  EXPECT_TRUE(writer.store(GCOORD{.node = 1, .x = 1}));
  EXPECT_FALSE(writer.store(GCOORD{.node = 1, .x = 2}));
  // Node 2 would be new, yet it is refused because the writer has failed before; nothing more is
  // told.
  EXPECT_FALSE(writer.store(GCOORD{.node = 2}));
  EXPECT_FALSE(writer.storeName("TDNODE", 1, "A"));
  EXPECT_EQ(told, std::vector<std::string>{"7307 PRES73 GCOORD"});
  EXPECT_EQ(writer.status(), recordAlreadyEstablished);
  EXPECT_EQ(highestReference("GCOORD"), 1);

  RecordWriter second;
  // 20000001 is beyond 16,777,216, up to which a float holds every whole number, so it can't be
  // stored exactly.
  EXPECT_FALSE(second.store(GNODE{.number = 20000001, .internal = 1}));
  EXPECT_TRUE(messages.has("GNODE")) << messages.text();
}

}  // namespace
}  // namespace quandel
