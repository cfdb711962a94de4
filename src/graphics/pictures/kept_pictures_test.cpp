// Pictures that the kernel keeps and draws itself, on an order-stream file that poses as a screen.
#include <gtest/gtest.h>

#include <array>
#include <string>
#include <vector>

#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/kernel_state.h"
#include "graphics/pictures/picture_directory.h"
#include "graphics/pictures/picture_hits.h"
#include "graphics/plov.h"
#include "platform/record_files.h"
#include "testing/drawn_orders.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using Orders = std::vector<std::string>;

// Each test starts with a window from 0 to 8 and a buffer of 1000 words that may get three
// extensions. What the kernel sends is compared as texts, one for each order, and errors are
// looked for in the report file on unit 6.
class KeptPictures : public TemporaryFolder {
 protected:
  KeptPictures() {
    EXPECT_EQ(openUnit(6, "report", OpenMode::Unknown, RecordForm::Formatted), 0);
    KRNSTA.device.current().category = 4;
    ALOBUF(1000, 1000, 3, buffer);
    RETAIN(1);
    WINDW({0, 8, 0, 8});
  }
  static void drawSquare(int picture, float size, int name = 0) {
    BGNPIC(picture);
    if (name > 0) BGNNAM(name);
    LINE(size, 0, 1);
    LINE(size, size, 2);
    if (name > 0) ENDNAM();
    ENDPIC();
  }
  // The orders since the last call of this or of mark().
  Orders news() {
    Orders all = orders.texts();
    // Searched from the end, so that of several marks the last one counts; without a mark all
    // orders are given.
    for (std::size_t i = all.size(); i-- > 0;) {
      if (all[i] == "15 0 4711") return {all.begin() + static_cast<long>(i) + 1, all.end()};
    }
    return all;
  }
  static void mark() {
    // The mark has to go straight into the order stream, whatever the recording before has left
    // switched.
    KRNSTA.picture.sendDirect = true;
    sendOrder(15, 4711);
  }
  static Orders square(const std::string& size) {
    return {"13.1 0", "5.1 0 0 0", "5.3 " + size + " 0 0", "8.1 2",
            "5.3 " + size + " " + size + " 0"};
  }
  static Orders joined(std::initializer_list<Orders> parts) {
    Orders all;
    for (const Orders& part : parts) all.insert(all.end(), part.begin(), part.end());
    return all;
  }
  const Orders view = {"4.11 8 4 8 4 1 0.5"};
  int buffer = 0;
  // Members are built before the constructor's body runs, so the settings made there come after
  // this one is set up.
  DrawnOrders orders;
};

TEST_F(KeptPictures, AppearWhenTheyEnd) {
  mark();
  drawSquare(7, 4, 3);
  // The name 3 leaves no trace in the orders; it serves only the search for hits.
  EXPECT_EQ(news(), joined({view, square("4")}));
}

TEST_F(KeptPictures, AWindowSetWithinThemReachesTheDevice) {
  mark();
  BGNPIC(7);
  LINE(8, 8, 1);
  // The picture comes back under its last window. The point (8, 8) drawn before is the same corner
  // as (80, 80) now, and is expected in the new coordinates.
  WINDW({0, 80, 0, 80});
  LINE(40, 40, 0);
  LINE(80, 80, 1);
  ENDPIC();
  EXPECT_EQ(news(), joined({view,
                            {"4.11 80 40 80 40 1 0.5", "13.1 0", "5.1 0 0 0", "5.3 80 80 0",
                             "5.1 40 40 0", "5.3 80 80 0"}}));
}

TEST_F(KeptPictures, HoldPointsBeyondTheirWindow) {
  mark();
  BGNPIC(7);
  // Both points lie outside the window from 0 to 8, yet they must come back unclipped and
  // unrounded.
  LINE(-4, -64, 0);
  LINE(64, 2, 1);
  ENDPIC();
  EXPECT_EQ(news(), joined({view, {"13.1 0", "5.1 -4 -64 0", "5.3 64 2 0"}}));
}

TEST_F(KeptPictures, TextsAndAttributesComeBack) {
  SOFCHA(0);
  CSIZEL(0.75F, 0.5F);
  CSIZES(1, 2);
  BGNPIC(7);
  COTIND(300);
  // The literal is split because a hexadecimal escape would take the B and C that follow as
  // further digits.
  CHARC(
      "\xC5"
      "BC");
  ENDPIC();
  mark();
  REDRAW();
  // The character settings were made before the picture began, and still they must be part of what
  // it sends, so that a redraw does not depend on the state at that time.
  EXPECT_EQ(news(), joined({{"13.0 0"},
                            view,
                            {"13.1 0", "11.0 300", "8.12 2", "8.13 0", "4.7 0.75 0.5", "4.4 0 0",
                             "5.1 0 0 0", "5.9 0 2 0", "5.5 3 0 0",
                             "7.1 \"\xC5"
                             "BC\""}}));
}

TEST_F(KeptPictures, AreRedrawnByPriority) {
  drawSquare(1, 1);
  drawSquare(2, 2);
  drawSquare(3, 4);
  // Lifts picture 1 from the first place to the last; picture 3 is drawn before it.
  PRIPIC(1, 9);
  mark();
  VISPIC(2, 0);  // no single picture can be erased: the others are drawn again
  EXPECT_EQ(news(), joined({{"13.0 1"}, view, square("4"), view, square("1")}));
}

TEST_F(KeptPictures, OneCanBeErasedAlone) {
  KRNSTA.device.current().capabilities = erasesOnePicture;
  drawSquare(1, 1);
  drawSquare(2, 2);
  mark();
  DELPIC(2);
  DELPIC(2);  // reported
  // The square is drawn once more between 13.3 1 and 13.3 0 to erase it, and picture 1 is left
  // alone. The second DELPIC sends no order and only writes to the report.
  EXPECT_EQ(news(), joined({{"13.3 1"}, view, square("2"), {"13.3 0"}}));
  EXPECT_EQ(flushUnit(6), 0);
  EXPECT_NE(read("report").find("ERROR            9"), std::string::npos);
}

TEST_F(KeptPictures, AnOpenOneCanBeShownAsItGrows) {
  mark();
  BGNPIC(7);
  LINE(4, 0, 1);
  // What was drawn before this call and what follows form one chain: the point (4, 0) is not sent
  // again.
  VISPIC(7, 1);
  LINE(4, 4, 1);
  ENDPIC();
  EXPECT_EQ(news(), joined({view, {"13.1 0", "5.1 0 0 0", "5.3 4 0 0", "5.3 4 4 0", "10 0"}}));
}

TEST_F(KeptPictures, GrowIntoExtensionsAndStayWhole) {
  BGNPIC(7);
  for (int i = 1; i <= 1500; ++i) LINE(static_cast<float>(i % 2), 1, 1);  // some 2300 words
  ENDPIC();
  drawSquare(8, 1);
  mark();
  REDRAW();
  const Orders drawn = news();
  // The later picture lies in the first block again and is met first.
  const std::size_t before = 1 + 1 + square("1").size() + 2;
  // Nine orders come first: 13.0, the view and five for the small square, then the view and 13.1
  // of the large picture. Its move to the origin and 1500 lines make 1501 more.
  ASSERT_EQ(drawn.size(), before + 1501);
  EXPECT_EQ(drawn[before], "5.1 0 0 0");
  for (std::size_t i = 1; i <= 1500; ++i) {
    // ASSERT stops at the first wrong order and names its index, where EXPECT could report
    // hundreds.
    ASSERT_EQ(drawn[before + i], i % 2 == 0 ? "5.3 0 1 0" : "5.3 1 1 0") << i;
  }
}

// A picture that is copied each time it needs a little more takes a block for each copy.
TEST_F(KeptPictures, GrowInProportion) {
  int growing = 0;
  ALOBUF(1000, 1000, 8, growing);
  BGNPIC(7);
  for (int i = 1; i <= 60000; ++i) LINE(static_cast<float>(i % 2), 1, 1);  // some 90000 words
  ENDPIC();
  std::array<int, 4> room{};
  DATBUF(room);
  // The last value is the number of extensions. Each move asks for about twice the words so far
  // and 500 more, so few blocks are enough; growth by a fixed 1000 words would need some ninety.
  EXPECT_LE(room[3], 8);
  EXPECT_EQ(flushUnit(6), 0);
  EXPECT_EQ(read("report"), "");
}

TEST_F(KeptPictures, OfOneNumberTheLastCounts) {
  drawSquare(5, 1);
  drawSquare(5, 2);
  mark();
  REDRAW();
  EXPECT_EQ(news(), joined({{"13.0 0"}, view, square("2")}));
}

TEST_F(KeptPictures, BuffersTellTheirRoom) {
  std::array<int, 4> room{};
  int small = 0;
  ALOBUF(500, 0, 0, small);
  DATBUF(room);
  // Of 500 words 76 are not free even in an empty buffer.
  EXPECT_EQ(room, (std::array{424, 424, 500, 0}));
  for (int picture = 1; picture <= 3; ++picture) {
    BGNPIC(picture);
    ENDPIC();
  }
  DATBUF(room);
  EXPECT_EQ(room, (std::array{406, 406, 500, 0}));  // an empty picture takes 6 words
  drawSquare(4, 1);
  DELPIC(2);
  DELPIC(4);
  DATBUF(room);
  // The 406 free words and the 6 of picture 2; picture 4 came and went in between.
  EXPECT_EQ(room[0], 412);
  // The least room since the last call, reached while picture 4 was stored.
  EXPECT_LT(room[1], 406);
  // Picture 1 fills the words 1 to 6, so picture 3 has moved down from 13 to 7 into the gap of
  // picture 2.
  EXPECT_EQ(DIRFND(1, 3).first, 7);
  SELBUF(buffer);
  DATBUF(room);
  EXPECT_EQ(room[2], 1000);
}

TEST_F(KeptPictures, AreForgottenWithTheirDevice) {
  drawSquare(1, 1);
  CLRDEV(8, 1);
  std::array<int, 1> room{};
  DATBUF(room);
  // 1000 less the 76 words that are never free: nothing is left of the picture.
  EXPECT_EQ(room[0], 924);
  mark();
  REDRAW();
  EXPECT_EQ(news(), Orders{"13.0 0"});
}

// What stands at a position, 0 to 1, with a pick area of that size.
std::vector<int> hits(float x, float y, float size) {
  // The block is filled as SMPHIT does it for a device that leaves the search to the kernel.
  ORDBLK.integer(1) = -1;
  ORDBLK.setAnswer(1, x);
  ORDBLK.setAnswer(2, y);
  ORDBLK.setAnswer(3, size);
  ORDBLK.setAnswer(4, size);
  startHitSearch();
  std::vector<int> names;
  for (std::size_t i = 1; i <= 10 && ORDBLK.integer(i) != 0; ++i)
    names.push_back(ORDBLK.integer(i));
  return names;
}

TEST_F(KeptPictures, ArePickedWhereTheyAreDrawn) {
  drawSquare(1, 4, 11);
  drawSquare(2, 4, 22);
  drawSquare(3, 4);  // without a name
  for (int picture : {1, 2, 3}) LPSPIC(picture, 1);
  PRIPIC(2, 5);
  // In the window from 0 to 8 the right edge of the squares runs from (0.5, 0) to (0.5, 0.5), so
  // this point lies on it. All three pictures are met there, and the higher priority of picture 2
  // brings it first.
  EXPECT_EQ(hits(0.5F, 0.25F, 0.01F), (std::vector{2, 22}));
  std::array<int, 10> names{};
  int count = 0;
  NXTHIT(names, count);
  EXPECT_EQ(count, 2);
  EXPECT_EQ(names[0], 1);
  EXPECT_EQ(names[1], 11);
  NXTHIT(names, count);
  // Picture 3 is passed over because it has no name. The first call after the last hit gives 0,
  // the next one -1.
  EXPECT_EQ(count, 0);
  NXTHIT(names, count);
  EXPECT_EQ(count, -1);
  EXPECT_TRUE(hits(0.3F, 0.2F, 0.01F).empty());
  LPSPIC(2, 0);
  EXPECT_EQ(hits(0.5F, 0.25F, 0.01F), (std::vector{1, 11}));
}

TEST_F(KeptPictures, OnlyAreasArePickedInside) {
  const std::array x = {0.0F, 4.0F, 4.0F, 0.0F}, y = {0.0F, 0.0F, 4.0F, 4.0F};
  BGNPIC(1);
  BGNNAM(1);
  LINE(4, 0, 3);  // a dashed outline is no area
  LINE(4, 4, 3);
  LINE(0, 4, 3);
  LINE(0, 0, 3);
  ENDNAM();
  ENDPIC();
  LPSPIC(1, 1);
  EXPECT_TRUE(hits(0.25F, 0.25F, 0.01F).empty());
  BGNPIC(2);
  BGNNAM(2);
  // The polygon drawn up to LPSCTL(1) cannot be picked. The hit therefore comes from the second
  // one, which lies within both names: picture 2, names 2 and 3.
  LPSCTL(0);
  POLY(x, y, 1);
  LPSCTL(1);
  BGNNAM(3);
  POLY(x, y, 1);
  ENDPIC();
  LPSPIC(2, 1);
  EXPECT_EQ(hits(0.25F, 0.25F, 0.01F), (std::vector{2, 2, 3}));
}

TEST_F(KeptPictures, APolygonPicksWhatLiesInIt) {
  constexpr float touched = -15, inside = -25, wholePart = -35;
  drawSquare(1, 4, 1);  // from (0, 0) over (0.5, 0) to (0.5, 0.5)
  LPSPIC(1, 1);
  // The corners are relative to the position asked for. At (0.5, 0.25) the polygon covers 0.4 to
  // 0.6 and -0.05 to 0.55: the whole right edge, but only the end of the lower one.
  HITPOL(std::array{-0.1F, 0.1F, 0.1F, -0.1F}, std::array{-0.3F, -0.3F, 0.3F, 0.3F});
  EXPECT_EQ(hits(0.5F, 0.25F, touched), (std::vector{1, 1}));
  EXPECT_EQ(hits(0.5F, 0.25F, inside), (std::vector{1, 1}));
  EXPECT_TRUE(hits(0.5F, 0.25F, wholePart).empty());
  // From here the polygon begins at 0.15, so the right edge sticks out below and no line lies
  // wholly inside.
  EXPECT_TRUE(hits(0.5F, 0.45F, inside).empty());
  HITPOL(std::array{-1.0F, 1.0F, 1.0F, -1.0F}, std::array{-1.0F, -1.0F, 1.0F, 1.0F});
  EXPECT_EQ(hits(0.5F, 0.25F, wholePart), (std::vector{1, 1}));
}

}  // namespace
}  // namespace quandel
