/*
 * Checks which slots are handed out, released and found again. The tests share the global slot
 * table, so each one begins with openScratchSlots, which resets all slots and the place of the
 * last search.
 */
#include "database/results/scratch_slots.h"

#include <gtest/gtest.h>

namespace quandel {
namespace {

// The numbers of the free slots in ascending order; element 0 of the table is left out.
std::vector<int> freeSlots() {
  std::vector<int> numbers;
  for (int i = 1; i < std::ssize(CDSLOT.slots); ++i) {
    if (CDSLOT.slots[i].state == 0) numbers.push_back(i);
  }
  return numbers;
}

TEST(ScratchSlotsTest, InternalArraysAreNeverHandedOut) {
  openScratchSlots(30);
  std::vector<int> expected{1, 2, 3, 4, 5, 6};
  for (int i = 11; i <= 30; ++i) expected.push_back(i);
  EXPECT_EQ(freeSlots(), expected);
  EXPECT_EQ(RSCR73(7), -2);
  // Slot 31 lies beyond the count of 30. Releasing it answers the same as for a free slot, but
  // does not open it.
  EXPECT_EQ(RSCR73(31), 1);
  EXPECT_EQ(CDSLOT.slots[31].state, -2);

  openScratchSlots(99);
  expected = {1, 2, 3, 4, 5, 6, 7, 8, 9};
  for (int i = 51; i <= 99; ++i) expected.push_back(i);
  EXPECT_EQ(freeSlots(), expected);
  EXPECT_EQ(CDSLOT.slots[44].owner, "DARVIK");
  EXPECT_EQ(CDSLOT.slots[45].owner, "KIFTOL");
}

TEST(ScratchSlotsTest, TheLowestFreeSlotIsHandedOutUntilAllAreTaken) {
  openScratchSlots(99);
  int slot = 0;
  // With 99 slots, 1 to 9 and 51 to 99 are free: 9 + 49 = 58.
  for (int i = 0; i < 58; ++i) ASSERT_EQ(ASCR73("PTAB73", "POINTER TABLE", slot), 0);
  EXPECT_EQ(slot, 99);
  EXPECT_EQ(ASCR73("PTAB73", "POINTER TABLE", slot), -1);
  EXPECT_EQ(slot, 99);
  EXPECT_EQ(RSCR73(60), 0);
  EXPECT_EQ(RSCR73(60), 1);
  EXPECT_EQ(RSCR73(0), -1);
  EXPECT_EQ(RSCR73(100), -1);
  EXPECT_EQ(ASCR73("PTAB73", "POINTER TABLE", slot), 0);
  EXPECT_EQ(slot, 60);
  EXPECT_EQ(RSCR73(-1), 0);
  EXPECT_EQ(freeSlots().size(), 58U);
}

TEST(ScratchSlotsTest, SlotsAreFoundAgainByOwnerAndDescription) {
  openScratchSlots(99);
  int slot = 0;
  for (const char* group : {"GNODE", "GCOORD", "GNODES"}) {
    ASSERT_EQ(ASCR73("PTAB73", std::string("POINTER TABLE ") + group, slot), 0);
  }
  // This description would match too, so only the owner keeps slot 4 out of the results.
  ASSERT_EQ(ASCR73("OTHER", "POINTER TABLE GNODE", slot), 0);

  // Without a start, each call goes on to the next match, round and round.
  std::vector<int> found;
  for (int i = 0; i < 4; ++i) {
    std::string description = "POINTER TABLE   ";
    slot = 0;
    ASSERT_EQ(FSCR73("PTAB73", description, slot), 0);
    found.push_back(slot);
    if (i == 1) {
      EXPECT_EQ(description, "POINTER TABLE GCOORD");
    }
  }
  EXPECT_EQ(found, (std::vector<int>{1, 2, 3, 1}));

  std::string description = "POINTER TABLE GNODE";
  // Slot 2 holds GCOORD and does not match. Slot 3 does, because GNODES begins with GNODE,
  // although slot 1 has the exact text.
  slot = 2;  // the search begins there
  ASSERT_EQ(FSCR73("PTAB73", description, slot), 0);
  EXPECT_EQ(slot, 3);
  description = "SELECTION";
  EXPECT_EQ(FSCR73("PTAB73", description, slot), 1);
  // A search without a match leaves the slot number as it was.
  EXPECT_EQ(slot, 3);
}

}  // namespace
}  // namespace quandel
