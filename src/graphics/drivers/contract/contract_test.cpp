// What the drivers share: numbers, mapping, arcs, markers, texts.
#include <gtest/gtest.h>

#include <array>
#include <limits>
#include <string>

#include "graphics/drivers/contract/driver_contract.h"
#include "graphics/drivers/contract/marker_strokes.h"
#include "graphics/drivers/contract/national_letters.h"
#include "graphics/drivers/contract/number_formats.h"
#include "graphics/drivers/contract/plotter_arc.h"
#include "graphics/drivers/contract/position_mapping.h"
#include "graphics/plov.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// Each call of written() runs a whole document through DRVOUT, from opening the file to reading it
// back.
class DriverOutput : public TemporaryFolder {
 protected:
  // What the writer puts into the file.
  template <class Writer>
  std::string written(Writer writer) {
    const int handle = OpenOutFile("output");
    DRVOUT output;
    EXPECT_EQ(output.start(handle), 0);
    writer(output);
    output.stop();
    // Would show up in the text read back, so each comparison also proves that output after stop()
    // is dropped.
    output.put("nothing after the end");
    output.flush();
    EXPECT_EQ(CloseFd(handle), 0);
    return read("output");
  }
};

TEST_F(DriverOutput, NumbersAreAsShortAsTheyCanBe) {
  constexpr float infinite = std::numeric_limits<float>::infinity();
  constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();
  struct Case {
    float value;
    int decimals;
    const char* text;
  };
  // Zeros at the end are dropped, so 0.996 with 2 decimals gives 1, while the sign survives
  // rounding in -0. Values too large for six digits are held to 999999, and what is not a number
  // becomes 0.
  for (const Case& number :
       {Case{2.613F, 3, "2.613"}, Case{2.5F, 2, "2.5"}, Case{12, 1, "12"}, Case{-0.04F, 1, "-0"},
        Case{10.921F, 1, "10.9"}, Case{0.25F, 1, "0.3"}, Case{0.996F, 2, "1"},
        Case{1234567, 1, "999999"}, Case{-infinite, 1, "-999999"}, Case{notANumber, 1, "0"}}) {
    EXPECT_EQ(written([&](DRVOUT& to) { putReal(to, number.value, number.decimals); }),
              number.text);
  }
  // Plotter numbers have at most three decimals, always keep the point and a digit behind it, and
  // lose a zero before it. Rounding may carry over, as from 0.9996 to 1.0.
  for (const auto& [value, text] : {std::pair{1.5F, "1.5"},
                                    {2.0F, "2.0"},
                                    {0.25F, ".25"},
                                    {1.05F, "1.05"},
                                    {0.001F, ".001"},
                                    {0.0F, ".0"},
                                    {-0.3F, "-.3"},
                                    {0.9996F, "1.0"},
                                    {0.0004F, ".0"},
                                    {1e20F, "99999999.0"}}) {
    EXPECT_EQ(written([&](DRVOUT& to) { putPlotterReal(to, value); }), text);
  }
  // Two numbers stand here without a gap: -999999 from the first, held to six digits, and 99999999
  // from the second, held to eight.
  EXPECT_EQ(written([](DRVOUT& to) {
              putInteger(to, -1234567);
              putInteger(to, 123456789, eightDigits);
            }),
            "-99999999999999");
  // Cuts towards zero instead of rounding down, which would give -3.
  EXPECT_EQ(wholePart(-2.9F), -2);
  EXPECT_EQ(wholePart(infinite), 99999999);
  EXPECT_EQ(wholePart(notANumber), 0);
}

TEST_F(DriverOutput, LinesEndOnlyWhereSomethingStands) {
  // The first "^" and the second of the pair meet an empty line and write nothing, and so does
  // endLine() after the last. In put() the sign is an ordinary character.
  EXPECT_EQ(written([](DRVOUT& to) {
              to.putLiteral("^a^^b^");
              to.endLine();
              to.put("x^y");
              EXPECT_EQ(to.lineLength(), 3U);
            }),
            "a\nb\nx^y");
  // More than three times what the buffer holds before it writes itself, so the text reaches the
  // file without waiting for stop().
  const std::string longText(200000, 'z');
  EXPECT_EQ(written([&](DRVOUT& to) { to.put(longText); }), longText);
}

// The order is width, height, then the x and y of the centre, stored as reals 3 to 6.
void sendRectangle(std::array<float, 4> rectangle) {
  for (std::size_t i = 0; i < 4; ++i) ORDBLK.setReal(i + 3, rectangle[i]);
}

TEST(PositionMapping, MapsTheWindowOntoTheViewport) {
  PositionMapping mapping;
  sendRectangle({100, 50, 50, 25});  // 0 to 100, 0 to 50
  mapping.takeWindow();
  sendRectangle({0.5F, 0.25F, 0.25F, 0.125F});  // the lower left part
  mapping.takeViewport();
  // The viewport takes 0.5 by 0.25 of 1000 units, and the offsets 10 and 20 are added, so the
  // window's far corner lands at 510, 270.
  mapping.compute(1000, 1000, 10, 20);
  EXPECT_EQ(mapping(0, 0), (DevicePoint{10, 20}));
  EXPECT_EQ(mapping(100, 50), (DevicePoint{510, 270}));
  sendRectangle({0, 50, 50, 25});
  mapping.takeWindow();
  EXPECT_TRUE(mapping.valid) << "a window without width changes nothing";
  EXPECT_EQ(mapping.window.width, 100);
}

TEST(PlotterArc, SweepsFromStartToEnd) {
  struct Case {
    DevicePoint end;
    bool clockwise;
    float sweep;
  };
  // The start lies 4000 to the right of the centre, at angle 0. Equal ends give a full turn of 360
  // in both directions; otherwise clockwise sweeps are negative, so the end at 90 degrees is
  // reached by -270.
  const DevicePoint start = {5000, 1000}, centre = {1000, 1000};
  for (const Case& arc : {Case{{5000, 1000}, false, 360}, Case{{5000, 1000}, true, 360},
                          Case{{1000, 5000}, false, 90}, Case{{1000, 5000}, true, -270},
                          Case{{-3000, 1000}, false, 180}, Case{{1000, -3000}, false, 270}}) {
    const auto found = plotterArc(start, arc.end, centre, arc.clockwise);
    ASSERT_TRUE(found);
    EXPECT_NEAR(found->sweep, arc.sweep, 0.01) << arc.end.x << " " << arc.end.y;
    EXPECT_EQ(found->chord, 2) << "8000 / 4000";
  }
  // With the centre on the start there is no radius, hence no arc.
  EXPECT_FALSE(plotterArc(start, {0, 0}, start, false));
}

TEST(DriverContract, OrdersAreTakenApart) {
  struct Case {
    int code;
    Order kind;
    int argument;
  };
  // Classes with a suborder keep the argument above 8 bits, the others above 4: 626 is 2 * 256 +
  // 114, but 122 is 7 * 16 + 10.
  for (const Case& given : {Case{21, Order::move, 0}, Case{65352, Order::clear, 255},
                            Case{122, Order::picture, 7}, Case{626, Order::moveWindow, 2},
                            Case{3 + 16 * 4095, Order::name, 4095}, Case{907, Order::span, 3}}) {
    EXPECT_EQ(orderParts(given.code).kind, given.kind) << given.code;
    EXPECT_EQ(orderParts(given.code).argument, given.argument) << given.code;
    EXPECT_EQ(orderCode(given.kind, given.argument), given.code);
  }
  PLOV();
  NITDEV(1);
  // Three letters fill one and a half words, so orderText() has to cut at the length in the order
  // code; the letter above 127 must come back whole.
  TXTORD(7, 1, "L\xE5s");
  EXPECT_EQ(orderText(), "L\xE5s");
  // The first number is the index of the first colour, the rest are triples. Parts 300 and -1 are
  // held to 255 and 0, and a triple past the end reads as zeros.
  ORDGEN(11, 1, std::array{5, 255, 300, -1, 1, 2, 3});
  EXPECT_EQ(orderColourCount(), 2);
  EXPECT_EQ(orderColour(0), (ColourTriple{255, 255, 0}));
  EXPECT_EQ(orderColour(1), (ColourTriple{1, 2, 3}));
  EXPECT_EQ(orderColour(2), ColourTriple{});
}

TEST(DriverContract, NationalLettersAndMarkers) {
  EXPECT_EQ(nationalLetter('[', 2), 0xC6);
  EXPECT_EQ(nationalLetter('[', 1), '[');
  EXPECT_EQ(nationalLetter('[', 0), '[');
  EXPECT_EQ(nationalLetter('~', 12), 0xFC);
  EXPECT_EQ(nationalLetter('A', 11), 'A');
  // Marker 8 has as many strokes as markers 3 and 4 together, and an unknown number gets the very
  // strokes of marker 0.
  EXPECT_EQ(markerStrokes(8).size(), markerStrokes(3).size() + markerStrokes(4).size());
  EXPECT_EQ(markerStrokes(99).data(), markerStrokes(0).data());
}

}  // namespace
}  // namespace quandel
