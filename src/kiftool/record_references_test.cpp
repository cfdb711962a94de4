/*
 * Checks the table that says which numbers of a record refer to other records, and the routines
 * that list and renumber references by it. One test lists references in fixed records, written
 * without their length, and one renumbers a complete record. The other two go through the whole
 * table and hold it against the data base's own catalogue and against the lookup of definitions by
 * kind.
 */
#include "kiftool/record_references.h"

#include <gtest/gtest.h>

#include <numeric>
#include <string>
#include <vector>

#include "database/results/data_group_catalogue.h"
#include "database/results/record_access.h"

namespace quandel {
namespace {

using Record = std::vector<float>;

// "LOAD 3, LOAD 6": what a record refers to.
std::string referencesIn(std::string_view name, Record record) {
  // The length counts itself, hence size + 1: twelve numbers get 13 in front.
  record.insert(record.begin(), static_cast<float>(record.size() + 1));
  std::string found;
  forEachReference(*datatypeNamed(name), std::span<const float>(record),
                   [&](const DatatypeKey& key, float number) {
                     if (!found.empty()) found += ", ";
                     found += std::string(key.kind) + " " + std::to_string(std::lround(number));
                   });
  return found;
}

TEST(RecordReferences, ListsEndWhereTheRecordSaysSo) {
  // The first record announces two groups of three, so loads 3 and 6 are listed and the nines
  // behind them are not. Zeros behind the nodes of GELMNT1 are no references either.
  const struct {
    std::string_view name;
    Record numbers;  // behind the count
    std::string_view references;
  } cases[] = {
      {"RBLODCMB", {7, 0, 2, 3, 1, 0, 6, 1, 0, 9, 9, 9}, "IRES 7, LOAD 3, LOAD 6"},
      {"RDRESCMB", {7, 0, 5, 3, 1, 0}, "IRES 7, IRES 3"},  // fewer than it says
      {"RVNODREA", {1, 2, 3, 4, 5, 6}, "IRES 1, NODE 2, CREA 3, CBOC 4"},
      {"RVNODDIS", {1, 2, 3, 0, 5, 6}, "IRES 1, NODE 2, CDVA 3"},
      {"GELMNT1", {101, 1, 15, 0, 8, 9, 0, 0}, "ELEM 1, NUMB 101, NODE 8, NODE 9"},
      {"GSETMEMB", {4, 1, 1, 0, 8, 9}, "GSET 4, GSET 1, GSET 1, NODE 8, NODE 9"},
      {"GSETMEMB", {4, 1, 2, 0, 8, 9}, "GSET 4, GSET 1, GSET 2, ELEM 8, ELEM 9"},
      {"RDSERIES", {3, 0, 2, 17, -1, 2, 1, 3, 0, 1, 5, 6, 7}, "ISER 3, NODE 17, IABS 6, IORD 7"},
      {"HIERARCH", {2, 5, 1, 1, 2, 1, 0, 9}, "HIER 2, SUPE 5, HTRN 2, HIER 1"},
  };
  for (const auto& one : cases) EXPECT_EQ(referencesIn(one.name, one.numbers), one.references);
}

TEST(RecordReferences, OnlyTheAskedKindGetsNewNumbers) {
  // Result case, count, first load case and last factor are all 2, so a change that went by value
  // or by a wrong position would show.
  std::vector<double> record{10, 2, 0, 2, 2, 1, 0, 3, 2, 0};
  const Datatype& datatype = *datatypeNamed("RBLODCMB");
  renumber(datatype, referenceKind::loadCase, std::span(record), [](int n) { return n + 40; });
  EXPECT_EQ(record, (std::vector<double>{10, 2, 0, 2, 42, 1, 0, 43, 2, 0}));
  renumber(datatype, referenceKind::resultCase, std::span(record), [](int) { return 5; });
  EXPECT_EQ(record[1], 5);
}

// Commands look a record up by its references and renumber them by the table.
TEST(RecordReferences, TheTableAndTheDataBaseAgree) {
  Record counted(20);
  // Each number equals its own position, counted from 1, so the values that recordReferences picks
  // out are the positions it read.
  std::iota(counted.begin(), counted.end(), 1.0F);
  for (const Datatype& datatype : KIFDICT()) {
    const CataloguedGroup* group = datatype.name.empty() ? nullptr : cataloguedGroup(datatype.name);
    // The last digit of the code is the number of references and the one before it the type: a
    // code ending in 52 means type 5 with two references.
    const int type = group == nullptr ? 0 : group->code / 10 % 10;
    const int references = group == nullptr ? datatype.references : group->code % 10;
    const References places = recordReferences<float>(references, type, counted);
    for (int i = 0; i < references; ++i) {
      ASSERT_LT(i, std::ssize(datatype.keys)) << datatype.name;
      EXPECT_EQ(datatype.keys[i].position, places[i]) << datatype.name;
    }
    // Where only one fits, equal ones can't be kept.
    EXPECT_TRUE(!datatype.addsUp || type == 5) << datatype.name;
  }
}

TEST(RecordReferences, EachDefinitionHasAKindOfItsOwn) {
  for (const Datatype& datatype : KIFDICT()) {
    if (datatype.owner != RecordOwner::Definition) continue;
    // Compares addresses: if two definitions shared a kind, the lookup could answer with one of
    // them at most, and the other would fail.
    EXPECT_EQ(definitionNamed(datatype.keys.front().kind), &datatype) << datatype.name;
  }
  EXPECT_TRUE(refersTo(*datatypeNamed("RVNODREA"), datatypeNamed("RDNODREA")->keys[0].kind));
  EXPECT_EQ(definitionNamed(referenceKind::node), nullptr);
}

}  // namespace
}  // namespace quandel
