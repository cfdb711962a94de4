/*
 * Checks the datatype dictionary by way of KIFTYP, which finds an entry by name (0) or walks the
 * entries (1 for the first, 2 for the next), of KIFDICT, the table itself, and of datatypeNamed.
 * The walk is compared with the table and then followed past its last entry. The other tests look
 * at what the entries hold and at what comes back for names that the dictionary does not have.
 */
#include "kiftool/datatype_dictionary.h"

#include <gtest/gtest.h>

#include <vector>

#include "database/results/data_group_catalogue.h"

namespace quandel {
namespace {

TEST(DatatypeDictionary, AWalkMeetsEveryDatatypeInFileOrder) {
  std::string name;
  Datatype entry;
  std::vector<std::string> names;
  int status = KIFTYP(1, name, entry);
  // The limit of 200 ends the loop if KIFTYP should go on returning 0.
  for (; status == 0 && names.size() < 200; status = KIFTYP(2, name, entry)) {
    names.push_back(name);
    std::string other = "HIERARCH";  // a search by name does not move the walk
    Datatype found;
    EXPECT_EQ(KIFTYP(0, other, found), 0);
    EXPECT_EQ(found.category, "HIER");
  }
  // Status 1 comes with IEND itself, so IEND is not among the names, and the table is compared
  // without its last entry.
  EXPECT_EQ(status, 1);
  EXPECT_EQ(name, "IEND");
  EXPECT_TRUE(
      std::ranges::equal(names, KIFDICT().first(KIFDICT().size() - 1), {}, {}, &Datatype::name));

  // With n names, IEND is entry n + 1, so the first empty place is n + 2.
  for (int place = std::ssize(names) + 2; place <= 180; ++place) {  // those behind it are empty
    EXPECT_EQ(KIFTYP(2, name, entry), 0) << place;
    EXPECT_EQ(name, "") << place;
  }
  EXPECT_EQ(KIFTYP(2, name, entry), 0);
  EXPECT_EQ(name, "????????");
}

// Without it a file with the new datatype is read, but it counts as unknown.
TEST(DatatypeDictionary, RecordsOfTheModelHaveAForm) {
  for (const Datatype& datatype : KIFDICT()) {
    const bool isUnreadable = datatype.name == "MISTEL" || datatype.name == "MTENOL" ||
                              datatype.name == "MTEMP" || datatype.name.empty();
    EXPECT_TRUE(datatype.category != "MODL" || isUnreadable || cataloguedGroup(datatype.name))
        << datatype.name << " has no code in data_group_catalogue.cpp";
  }
}

TEST(DatatypeDictionary, KeysTellWhereReferencesStand) {
  const auto keys = [](std::string_view name) {
    std::string text;
    const Datatype* entry = datatypeNamed(name);
    if (entry == nullptr) return text;
    // Kind, position and class of each key, with "/ " behind each list: "NODE 3 1, NUMB 2 2, / /
    // 1" has two keys, no cross references and one reference.
    for (const auto& list : {entry->keys, entry->crossReferences}) {
      for (const DatatypeKey& key : list) {
        text += std::string(key.kind) + " " + std::to_string(key.position) + " " +
                std::to_string(key.keyClass) + ", ";
      }
      text += "/ ";
    }
    return text + std::to_string(entry->references);
  };
  EXPECT_EQ(keys("GNODE"), "NODE 3 1, NUMB 2 2, / / 1");
  EXPECT_EQ(keys("BNLOAD"), "LOAD 2 1, NODE 6 1, / / 2");
  EXPECT_EQ(keys("GELREF1"),
            "ELEM 2 1, / MATE 3 2, SECT 10 3, FIXA 11 1, ECCE 12 1, TRAN 13 3, / 1");
  EXPECT_EQ(keys("GELMNT2"), "ELEM 2 1,  0 0, / NODE -1 1, / 1");
}

TEST(DatatypeDictionary, UnknownNamesAreRefused) {
  Datatype entry;
  for (const char* unknown : {"GNODES", "", "GSLSOLID"}) {
    std::string name = unknown;
    EXPECT_EQ(KIFTYP(0, name, entry), -4) << unknown;
    EXPECT_EQ(name, unknown);
  }
  // Blanks behind a name do not count.
  std::string name = "GNODE   ";
  EXPECT_EQ(KIFTYP(0, name, entry), 0);
  EXPECT_EQ(KIFTYP(-1, name, entry), -1);
}

}  // namespace
}  // namespace quandel
