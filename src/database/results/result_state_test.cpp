/*
 * Checks how a data group is looked up by name for reading and for writing, and what is answered
 * when there is no such group or file. The tests fill the global slot and group tables by hand,
 * without opening files, then compare a flattened copy of each answer.
 */
#include "database/results/result_state.h"

#include <gtest/gtest.h>

#include "database/results/data_group_catalogue.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

using enum ResultFileKind;

// Input and output get separate slots even for the same unit. Slot numbers count from 1, so
// slots[0] is number 1.
void select(ResultFileKind inputKind, int inputUnit, ResultFileKind outputKind, int outputUnit) {
  RESULTFILES.slots[0].kind = inputKind;
  RESULTFILES.slots[0].unit = inputUnit;
  RESULTFILES.slots[1].kind = outputKind;
  RESULTFILES.slots[1].unit = outputUnit;
  RESULTFILES.input = 1;
  RESULTFILES.output = 2;
}

// In the codes used here the last digit is the number of references and the tens digit the record
// type: 52 gives 2 and 5.
void addGroup(const char* name, int file, int code) {
  DATAGROUPS.groups.emplace_back();
  DATAGROUPS.groups.back().name = name;
  DATAGROUPS.groups.back().IFTAB = file;
  DATAGROUPS.groups.back().NRTAB = code;
}

struct Found {
  int status, IND, NREF, IREC;
  bool operator==(const Found&) const = default;
};
// It stands in the namespace of Found so that GoogleTest finds it and prints readable values on a
// mismatch.
std::ostream& operator<<(std::ostream& out, const Found& f) {
  return out << f.status << " IND " << f.IND << " NREF " << f.NREF << " IREC " << f.IREC;
}

Found asFound(const KnownGroup& known) {
  return {known.status, known.IND, known.references, known.recordType};
}
Found toRead(std::string_view name) { return asFound(IDGR73(name)); }
Found toWrite(std::string_view name) { return asFound(IDGW73(name)); }

TEST(ResultStateTest, GroupsAreFoundOnTheFilesInUse) {
  select(Darvik, 1, Darvik, 2);
  addGroup("GNODE", 2, 31);
  addGroup("RVSTRESS", 3, 202);
  addGroup("GNODE", 1, 31);
  addGroup("RDRESREF", 1, 1);
  addGroup("BNLOAD", 2, 52);
  for (int repeated = 0; repeated < 2; ++repeated) {  // the second time out of the caches
    // GNODE of file 1 is the third group, so IND is 18 * 3 - 17 = 37; for writing, file 2 has it
    // first, at 1.
    EXPECT_EQ(toRead("GNODE"), (Found{0, 37, 1, 3}));
    EXPECT_EQ(toWrite("GNODE"), (Found{0, 1, 1, 3}));
    // Cached numbers are tested against the input file, so this group is searched for again in the
    // second round.
    EXPECT_EQ(toRead("BNLOAD  "), (Found{0, 73, 2, 5})) << "on the output file alone";
  }
  EXPECT_EQ(toRead("RVSTRESS"), (Found{7331, 0, 0, 0}));
  // Only writing borrows the code of a file not in use, here 202 from file 3; reading answers
  // 7331.
  EXPECT_EQ(toWrite("RVSTRESS"), (Found{7309, 0, 2, 0})) << "as the other file has it";
  EXPECT_EQ(toWrite("RDRESREF"), (Found{7309, 0, 1, 0}));
  EXPECT_EQ(toRead("GCOORD"), (Found{7309, 0, 1, 2}));
  EXPECT_EQ(toWrite("DATE"), (Found{7309, 0, 0, 4}));

  // A cached group is not taken once its file is no longer in use.
  select(Darvik, 2, Darvik, 2);
  EXPECT_EQ(toRead("GNODE"), (Found{0, 1, 1, 3}));
}

TEST(ResultStateTest, UnitsOfInterfaceFilesAreNoDataBaseNumbers) {
  select(Formatted, 1, Darvik, 2);
  addGroup("GNODE", 1, 231);
  addGroup("GNODE", 2, 31);
  // A formatted input counts as data base 0, so the search passes over the group of file 1 and
  // takes the second one, at 18 * 2 - 17 = 19.
  EXPECT_EQ(toRead("GNODE"), (Found{0, 19, 1, 3}));
  select(Darvik, 1, Formatted, 2);
  EXPECT_EQ(toWrite("GNODE"), (Found{7309, 0, 1, 3}));
}

TEST(ResultStateTest, BlankNamesAreUnknown) {
  PrintedLines printed;
  select(Darvik, 1, Darvik, 1);
  EXPECT_EQ(toRead("        "), (Found{7331, 0, 0, 0}));
  EXPECT_EQ(printed.text(), "");
  // A blank name is reported for writing only; reading stays silent.
  EXPECT_EQ(toWrite(""), (Found{7331, 0, 0, 0}));
  EXPECT_TRUE(printed.has("     Data group name is blank, IDGR: "));
}

TEST(ResultStateTest, TracesShowWhatWasFound) {
  PrintedLines printed;
  // Tracing starts above 3.
  RESULTFILES.printSwitch = 4;
  select(Darvik, 1, Darvik, 1);
  addGroup("GNODE", 1, 31);
  toRead("GNODE");
  toWrite("TDNODE");
  toRead("NONE");
  EXPECT_EQ(printed.text(),
            "     Pointer table, IDGR: GNODE     IND:   1  NREF: 1  IREC: 3\n"
            "     Predefined data group, IDGR: TDNODE    NREF: 1  IREC: 4\n"
            "     Unknown data group type, IDGR: NONE    \n");
}

TEST(ResultStateTest, WhatIsLeftInAMissingFileIsDropped) {
  RESULTFILES = {};
  inputFile().unit = 7;
  // Without a current file each call resets the substitute slot before returning it, so the 7 is
  // gone.
  EXPECT_EQ(inputFile().unit, 0);
  EXPECT_TRUE(outputFile().isFree());
  EXPECT_EQ(dataGroup(tablePosition(5)).name, "");
}

}  // namespace
}  // namespace quandel
