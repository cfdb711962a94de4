// Metafiles in their three encodings, read back by the standard's element codes.
//
// The window is the shorter side of the surface, so that user coordinates are those of the
// metafile; its raster has 8 pixels along that side.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <limits>
#include <string>
#include <vector>

#include "graphics/drivers/cgm/cgm_elements.h"
#include "graphics/kernel/driver_interface.h"
#include "graphics/plov.h"
#include "testing/metafile_reader.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using Elements = std::vector<std::string>;
using cgm::Encoding;
constexpr std::array encodings = {Encoding::character, Encoding::binary, Encoding::clearText};

// Opens a metafile in a temporary folder, draws into it and reads it back as element texts. The
// handle belongs to the test, which closes it itself after the release.
class Metafile : public TemporaryFolder {
 protected:
  Metafile() { PLOV(); }

  void begin(Encoding encoding = Encoding::binary) {
    handle = OpenOutFile("plot.cgm");
    setDeviceOption(1, handle);
    setDeviceOption(3, static_cast<int>(encoding));
    setDeviceOption(4, 8);
    NITDEV(35);
    WINDW({0, 1, 0, 1});
    BGNPIC(1);
  }
  void end() {
    ENDPIC();
    // The release writes the end of the metafile, so it must come before the handle is closed.
    RLSDEV(35);
    EXPECT_EQ(CloseFd(handle), 0);
  }
  static Elements elementsBetween(const std::string& first, const std::string& last) {
    const Elements all = metafileElements(read("plot.cgm"));
    // The search for the last element begins at the first one, so an equal element further up does
    // not count. If the first is missing, both iterators are at the end and the list stays empty.
    const auto from = std::ranges::find(all, first), to = std::find(from, all.end(), last);
    EXPECT_NE(to, all.end()) << "no " << last;
    return from == to ? Elements{} : Elements{from + 1, to};
  }
  // What was drawn in the first picture.
  Elements drawn() {
    end();
    return elementsBetween("BEGPICBODY", "ENDPIC");
  }
  // Draws in each encoding.
  template <class Drawing>
  void expectDrawn(const Elements& expected, Drawing drawing) {
    for (const Encoding encoding : encodings) {
      begin(encoding);
      drawing();
      EXPECT_EQ(drawn(), expected) << "encoding " << static_cast<int>(encoding);
    }
  }
  int handle = 0;
};

void polyline(const std::vector<std::array<float, 2>>& points, int mode = 1) {
  for (std::size_t i = 0; i < points.size(); ++i)
    LINE(points[i][0], points[i][1], i == 0 ? 0 : mode);
}

TEST_F(Metafile, NumbersInEachEncoding) {
  // Gives the bare bytes of a few values, without a metafile around them. CGMBUF is shared by the
  // whole driver, so it is reset before the encoding is chosen.
  const auto written = [&](Encoding encoding, const auto& write) {
    handle = OpenOutFile("numbers");
    cgm::CGMBUF = {};
    cgm::CGMBUF.encoding = encoding;
    EXPECT_EQ(cgm::CGMBUF.output.start(handle), 0);
    write();
    cgm::CGMBUF.output.stop();
    EXPECT_EQ(CloseFd(handle), 0);
    return read("numbers");
  };
  // The first byte is 0x40, with 0x20 added when more bytes follow, 0x10 for a negative number,
  // and four bits of the value; later bytes carry five bits. So 15 fits into 4F but 16 needs 60
  // 50, and 1000 = 31 * 32 + 8 needs three bytes, because 31 is too large for the first. -40000 is
  // held to -32767, which is three times 31 behind the first byte.
  EXPECT_EQ(written(Encoding::character,
                    [] {
                      cgm::CGINTW(std::array{0, 15, 16, 31, 32, -1, 1000, -40000});
                    }),
            "\x40"
            "\x4F"
            "\x60\x50"
            "\x60\x5F"
            "\x61\x40"
            "\x51"
            "\x60\x7F\x48"
            "\x70\x7F\x7F\x5F");
  // Reals are counted in steps of 1/65536 and written like integers: 1.0 is 65536 = 2 * 32768, so
  // the first byte carries a 2, and -2.5 carries a 5 and the sign. A colour puts two bits of each
  // component into a byte, in the order red, green, blue twice over; for pure red that is 100100,
  // which makes 64.
  EXPECT_EQ(written(Encoding::character,
                    [] {
                      for (const float real : {0.0F, 1.0F, -2.5F}) cgm::CGREAL(real);
                      cgm::CGCOLR({255, 0, 0});
                    }),
            "\x40"
            "\x62\x60\x60\x40"
            "\x75\x60\x60\x40"
            "\x64\x64\x64\x64");
  // Reals get five digits and take an exponent when they are small; 1e9 is held to 32767. Lists
  // break after eight integers, and a quotation mark inside a string is doubled.
  EXPECT_EQ(written(Encoding::clearText,
                    [] {
                      for (const float real : {0.5F, -0.5F, 0.0F, 0.0012345F, 1e9F}) {
                        cgm::CGREAL(real);
                      }
                      cgm::CGINTW(-7);
                      cgm::CGINTW(std::array{1, 2, 3, 4, 5, 6, 7, 8, 9});
                      cgm::putString("say \"no\"");
                    }),
            "    0.50000    \n    -.50000    \n     0.0000    \n    0.12345E-02\n"
            "     32767.    \n        -7\n"
            "         1       2       3       4       5       6       7       8\n"
            "       9\n    \"say \"\"no\"\"\"\n");
  // 30 bytes are counted in the header, 31 in a word of their own and padded.
  const auto text = [&](std::size_t length) {
    return written(Encoding::binary, [&] {
      cgm::CGKEYW(1, 2);
      cgm::putString(std::string(length, 'a'));
      cgm::CGENDE();
    });
  };
  // The header holds the class in its upper four bits, then the element and the length: 0x1000 + 2
  // * 32 + 30 = 0x105E, where 30 counts the length byte as well. A length of 31 says that a word
  // with the real one follows. Either way the parameters begin at byte 4, here by a zero word
  // ahead.
  EXPECT_EQ(text(29), std::string("\0\0\x10\x5E\x1D", 5) + std::string(29, 'a'));
  EXPECT_EQ(text(30), std::string("\x10\x5F\0\x1F\x1E", 5) + std::string(30, 'a') + '\0');
  // A binary real is a whole part and 65536ths: -1 and 0xC000, which is 0.75, make -0.25.
  EXPECT_EQ(written(Encoding::binary,
                    [] {
                      cgm::CGKEYW(5, 3);
                      cgm::CGREAL(-0.25F);
                      cgm::CGENDE();
                    }),
            std::string("\0\0\x50\x64\xFF\xFF\xC0\0", 8));
}

TEST_F(Metafile, DescribesItself) {
  for (const Encoding encoding : encodings) {
    begin(encoding);
    end();
    Elements all = metafileElements(read("plot.cgm"));
    ASSERT_GT(all.size(), 13U);
    EXPECT_EQ(all[0].substr(0, 10), "BEGMF CGM ");
    EXPECT_EQ(all[0].size(), 34U) << "with date and time";
    // Taken out so that one expected list serves the three encodings.
    std::erase_if(all, [](const std::string& element) {
      return element.find("PREC ") != std::string::npos || element.starts_with("MFELEMLIST");
    });
    // The first element contains the time and so can't be compared with a fixed text.
    all.erase(all.begin());
    EXPECT_EQ(all,
              (Elements{"MFVERSION 1", "MFDESC PLOV-F: CGM driver 1994-06", "VDCTYPE 1",
                        "MAXCOLRINDEX 255", "COLRVALUEEXT 0 0 0 255 255 255",
                        "CHARSETLIST 0 B 0 ` 0 G 0 K 0 f 0 A 0 Y 0 Z 0 L 0 ` 0 H", "BEGMFDEFAULTS",
                        "MARKERSIZEMODE 0", "VDCEXT 0 0 1.42 1", "CHARSETINDEX 2",
                        "COLRTABLE 0 0 0 0 255 255 255 255 0 0 0 255 0 0 0 255 0 255 255 255 "
                        "0 255 255 255 0 219 147 112 35 107 142 255 127 0 219 112 219 204 127 50 "
                        "204 50 50 142 35 107 165 42 42",
                        "ENDMFDEFAULTS", "BEGPIC PICTURE 001", "BACKCOLR 0 0 0", "BEGPICBODY",
                        "ENDPIC", "ENDMF"}))
        << "encoding " << static_cast<int>(encoding);
  }
}

TEST_F(Metafile, OptionsChooseTheSurface) {
  struct Case {
    std::array<int, 7> options;  // 2 to 8
    std::array<float, 7> answers;
    Elements elements;  // that depend on them
  };
  // The second case asks for an unknown encoding and for rows without columns; both are ignored,
  // and the height of 2 is 4 times the width of 0.5. In the third a negative width counts as 30
  // but keeps the extent from being written, and a height of 0 becomes 19. In the last the lowest
  // integer is made positive as a float, where it can't overflow, and held to 32767, which is
  // 3276.7 times the height of 10.
  for (const Case& surface :
       {Case{{0, 3}, {1.42F, 1, 10000, 1, 1 / 512.1F, 10, 1 / 512.1F}, {"VDCEXT 0 0 1.42 1"}},
        Case{{0, 7, 0, 300, 50, 200},
             {1, 4, 10000, 0.5F, 1 / 512.1F, 10, 1 / 512.1F},
             {"VDCEXT 0 0 0.5 2"}},
        Case{{1, 4, 100, 300, -30, 0, 1},
             {30 / 19.0F, 1, 10000, 0.19F, 1 / 100.1F, 10, 1 / 300.1F},
             {"SCALEMODE 1 10"}},
        Case{{1, 3, -5, -5, std::numeric_limits<int>::min(), 10},
             {3276.7F, 1, 10000, 0.1F, 1 / 512.1F, 10, 1 / 512.1F},
             {"SCALEMODE 1 10"}}}) {
    const int file = OpenOutFile("plot.cgm");
    setDeviceOption(1, file);
    for (int option = 2; option <= 8; ++option) {
      setDeviceOption(option, surface.options[option - 2]);
    }
    NITDEV(35);
    std::array<float, 7> answers{};
    DATDEV({}, answers);
    RLSDEV(35);
    EXPECT_EQ(CloseFd(file), 0);
    for (std::size_t i = 0; i < answers.size(); ++i) {
      EXPECT_FLOAT_EQ(answers[i], surface.answers[i]) << i;
    }
    Elements elements = metafileElements(read("plot.cgm"));
    std::erase_if(elements, [](const std::string& element) {
      return !element.starts_with("VDCEXT") && !element.starts_with("SCALEMODE");
    });
    EXPECT_EQ(elements, surface.elements);
  }
}

TEST_F(Metafile, LinesAndTheirAttributes) {
  expectDrawn(
      {"LINECOLR 1", "LINEWIDTH 1", "LINE 0.25 0.25 0.5 0.25 0.5 0.5",
       "LINE 0 0 0.5 0.125",  // dots are lines without length
       "LINE 0.25 0 0.25 0", "LINE 0.25 0 0.5 0", "LINETYPE 3", "LINE 0 0 1 0", "LINETYPE -7",
       "LINE 0 0 1 0", "LINECOLR 2", "LINEWIDTH 2.5", "LINETYPE 1", "LINE 0 0 1 0"},
      [] {
        polyline({{0.25F, 0.25F}, {0.5F, 0.25F}, {0.5F, 0.5F}});
        polyline({{0, 0}, {0.5F, 0.125F}});
        polyline({{0, 0}, {0.25F, 0}}, 2);
        LINE(0.5F, 0, 1);  // goes on from the dot
        polyline({{0, 0}, {1, 0}}, 3);
        polyline({{0, 0}, {1, 0}}, 7);
        // Neither call writes anything by itself; the new colour and width come out with the next
        // line, the width as 25 * 0.1 = 2.5.
        COTIND(2);
        ORDATR(12, 2, 25);
        polyline({{0, 0}, {1, 0}}, 1);
      });
}

TEST_F(Metafile, LongLinesAreSplitAndLongAreasAreNot) {
  constexpr int corners = 10000;
  std::vector<float> x(corners), y(corners);
  for (int i = 0; i < corners; ++i) {
    x[i] = static_cast<float>(i) / corners;
    y[i] = static_cast<float>(i % 2);
  }
  const auto count = [](const std::string& element) {
    return std::ranges::count(element, ' ') / 2;
  };
  for (const Encoding encoding : encodings) {
    begin(encoding);
    LINE(0, 0, 0);
    for (int i = 1; i <= 200; ++i) LINE(static_cast<float>(i) / 300, 0, 1);
    POLY(x, y, 1);
    const Elements elements = drawn();
    ASSERT_EQ(elements.size(), 7U);
    // The move and 200 steps make 201 points. The second element repeats the last point of the
    // first, or the line would have a gap: 128 + 74 = 202.
    EXPECT_EQ(count(elements[2]), 128);
    EXPECT_EQ(count(elements[3]), 74);
    // The errors of the steps don't add up.
    EXPECT_TRUE(elements[3].ends_with(" 0.667 0")) << elements[3];
    // The move to the first corner is not collected, but the closing step returns to it, so the
    // number is 10000 again and the element ends with 0 0.
    EXPECT_EQ(count(elements[6]), corners);
    EXPECT_TRUE(elements[6].ends_with(" 1 1 0 0"));
  }
}

TEST_F(Metafile, AreasAndPatterns) {
  const std::array x = {0.0F, 0.5F, 0.5F}, y = {0.0F, 0.0F, 0.5F};
  const std::string triangle = "POLYGON 0.5 0 0.5 0.5 0 0";
  // The low two bits of the first argument choose the method, and the rest is the high part of the
  // pattern number.
  const auto fill = [](int bankAndMethod, int type) {
    ORDATR(12, 1, bankAndMethod);
    ORDATR(8, 11, type);
    for (const float at : {0.25F, 0.5F}) ORDGEN(5, 3, {at, at, 0});
    ORDATR(8, 11, 0);
  };
  const std::string corners = "POLYGON 0.25 0.25 0.5 0.5";
  // The first shape: 88 50 22 50 88 00 22 00.
  const auto firstShape = [](char set) {
    std::string cells = "PATTABLE 9 8 8 0";
    for (const char cell :
         std::string("1000100001010000001000100101000010001000000000000010001000000000")) {
      cells += std::string(" ") + (cell == '1' ? set : '0');
    }
    return cells;
  };
  const Elements solidAndOutline = {"INTSTYLE 1", "FILLCOLR 3", triangle, "INTSTYLE 0", triangle};
  expectDrawn(solidAndOutline, [&] {
    COTIND(3);
    POLY(x, y, 1);
    POLY(x, y, 2);
  });
  const std::string closedTwice = triangle + " 0 0";
  expectDrawn(
      {"PATTABLE 1 2 2 0 0 1 1 0", "PATSIZE 0 0.25 0.25 0", "INTSTYLE 2", closedTwice, closedTwice},
      [&] {
        POLY(x, y, 3);
        POLY(x, y, 3);
      });
  expectDrawn({"HATCHINDEX 3", "INTSTYLE 3", "FILLCOLR 1", corners, "INTSTYLE 0", corners}, [&] {
    constexpr int hatches = 1;
    // 130 is the third hatch, 130 - 128 + 1; 127 lies below the first one and leaves the area
    // hollow.
    fill(hatches, 130);
    fill(hatches, 127);
  });
  expectDrawn(
      {firstShape('1'), "PATSIZE 0 1 1 0", "PATINDEX 9", "INTSTYLE 2", corners, corners,
       firstShape('2'), corners, firstShape('1'), corners, "INTSTYLE 0", "FILLCOLR 1", corners},
      [&] {
        constexpr int patterns = 2, bank = 4;
        fill(patterns, 128);
        fill(patterns, 128);
        // 24 numbers further on, the first shape returns with the next pair, colour 2 on 0. It has
        // the same index 9, so the table is written again but no index.
        fill(patterns, 128 + 24);
        // 160 + 5 * 128 = 800, which is number 672 = 24 * 28 and so one too many.
        fill(patterns + 5 * bank, 128 + 32);  // beyond the last one: the first
        fill(patterns, 11);
        ORDATR(8, 11, 2);  // without corners
        ORDATR(8, 11, 0);
      });
}

TEST_F(Metafile, TextsAndTheirAttributes) {
  expectDrawn({"CHARHEIGHT 0.125", "TEXTCOLR 1", "TEXT 0.25 0.5 1 A \"b\"", "TEXT 0.875 0.5 1 on",
               "CHARSETINDEX 4", "TEXTFONTINDEX 3", "TEXT 0 0 1 Gr}~e",
               // Upwards, letters half as wide, and as high as the line.
               "CHARHEIGHT 0.25", "CHARSPACE 0.25", "CHAREXPAN 0.25", "CHARORI -1 0 0 1",
               "TEXT 0.5 0.5 1 no", "LINECOLR 1", "LINEWIDTH 1", "LINE 0.5 0.75 1 1"},
              [] {
                SOFCHA(0);
                CLANG(2);
                CFONT(0);
                CSIZEL(0.7F, 0.5F);
                CSIZES(0.125F, 0.25F);
                LINE(0.25F, 0.5F, 0);
                // Five characters of width 0.125 carry the next text from 0.25 to 0.875.
                CHARC("A \"b\"");
                CHARC("on");
                CLANG(4);
                CFONT(2);
                LINE(0, 0, 0);
                // Split, or the e would be read as part of the hexadecimal number before it.
                CHARC(
                    "Gr\xFC\xDF"
                    "e");
                ORDGEN(4, 7, {0.35F, 1});
                ORDGEN(5, 1, {0.5F, 0.5F, 0});
                // The text runs from the pen to (0.5, 0.75), and this point to the left of the
                // start gives the height, 0.25, and the upward direction of the letters, -1 0.
                ORDGEN(5, 9, {0.25F, 0.5F, 0});
                ORDGEN(5, 5, {0.5F, 0.75F, 0});
                TXTORD(7, 1, "no");
                ORDGEN(5, 5, {0.5F, 0.75F, 0});
                // The pen already stands at the end point, so there is no length to fill and
                // nothing is written.
                TXTORD(7, 1, "no room");
                ORDGEN(5, 3, {1, 1, 0});  // from the end of the text
              });
}

TEST_F(Metafile, LettersThatTheLanguageLacksAreDrawn) {
  expectDrawn({"CHARHEIGHT 0.25", "CHARSPACE -0.429", "CHAREXPAN 1.429", "TEXTCOLR 1",
               "TEXT 0 0 1 1", "LINECOLR 1", "LINEWIDTH 1", "LINE 0.375 0.083 0.375 0.25",
               "LINE 0.25 0.167 0.5 0.167", "LINE 0.25 0 0.5 0", "TEXT 0.5 0 1 2 m"},
              [] {
                SOFCHA(0);
                CLANG(2);
                CSIZEL(1, 0.5F);
                CSIZES(0.25F, 0.5F);
                LINE(0, 0, 0);
                // The sign between 1 and 2 is not sent as a letter: three lines draw it within its
                // cell from 0.25 to 0.5, and the text goes on at 0.5.
                CHARC(
                    "1\xB1"
                    "2 m");
              });
}

// Colours that are defined before a picture hold for it, also when its page has begun.
TEST_F(Metafile, EachPictureHasTheBackgroundThatWasSetBefore) {
  handle = OpenOutFile("plot.cgm");
  setDeviceOption(1, handle);
  NITDEV(35);
  for (const int picture : {1, 2, 3}) {
    if (picture > 1) CLRDEV(35, 0);
    const float blue = 0.2F * static_cast<float>(picture);
    // The second picture sets nothing and keeps the 0.2 * 255 = 51 of the first; the third has 0.6
    // * 255 = 153.
    if (picture != 2) COTRGB(0, std::array{1.0F}, std::array{1.0F}, std::array{blue});
    BGNPIC(picture);
    LINE(0, 0, 0);
    LINE(1, 1, 1);
    ENDPIC();
  }
  RLSDEV(35);
  EXPECT_EQ(CloseFd(handle), 0);
  Elements backgrounds = metafileElements(read("plot.cgm"));
  std::erase_if(backgrounds, [](const std::string& one) { return !one.starts_with("BACKCOLR"); });
  EXPECT_EQ(backgrounds,
            (Elements{"BACKCOLR 255 255 51", "BACKCOLR 255 255 51", "BACKCOLR 255 255 153"}));
}

TEST_F(Metafile, MarkersArcsAndPixels) {
  const auto arc = [](std::array<float, 2> end, int clockwise) {
    ORDGEN(5, 1, {0.75F, 0.5F, 0});
    ORDGEN(5, 5, {end[0], end[1], 0});
    ORDGEN(5, 9, {0.5F, 0.5F, 0});
    ORDATR(8, 8, clockwise);
  };
  expectDrawn({"MARKERTYPE 2", "MARKERCOLR 1", "MARKERSIZE 0.125", "MARKER 0.5 0.5", "MARKERTYPE 1",
               "MARKER 0.5 0.5",
               // Arcs run anticlockwise: from east to north, and from north to east.
               "LINECOLR 1", "LINEWIDTH 1", "ARCCTR 0.5 0.5 0.25 0 0 0.25 0.25",
               "ARCCTR 0.5 0.5 0 0.25 0.25 0 0.25", "FILLCOLR 1", "CIRCLE 0.5 0.5 0.25",
               "CELLARRAY 0.25 -0.375 0.5 -0.5 0.5 -0.375 2 1 0 4 1"},
              [&] {
                ORDGEN(4, 6, {0.125F});
                ORDGEN(5, 1, {0.5F, 0.5F, 0});
                ORDATR(8, 0, 3);
                ORDATR(8, 0, 9);
                arc({0.5F, 0.75F}, 0);
                // Clockwise from east to north is the same curve as anticlockwise from north to
                // east, so the ends change places.
                arc({0.5F, 0.75F}, 1);
                arc({0.75F, 0.5F}, 1);
                // Column 2 and row -3 in pixels of 0.125 give the corner 0.25, -0.375; 4000 is
                // beyond the colour table and becomes 1.
                ORDGEN(11, 6, std::array{2, -3, 4, 4000});
              });
}

TEST_F(Metafile, EachPictureHasAllItNeeds) {
  const std::array x = {0.0F, 0.5F, 0.5F}, y = {0.0F, 0.0F, 0.5F};
  begin(Encoding::character);
  for (int picture = 1; picture <= 2; ++picture) {
    if (picture == 2) {
      ENDPIC();
      CLRDEV(35, 1);
      BGNPIC(2);
    }
    polyline({{0, 0}, {1, 0}});
    if (picture == 1) {  // the waiting line keeps its colour
      COTRGB(0, std::array{1.0F}, std::array{1.0F}, std::array{1.0F});
      COTRGB(9, std::array{1.0F, 0.0F}, std::array{0.5F, 0.0F}, std::array{0.0F, 1.0F});
    }
    POLY(x, y, 4);
  }
  end();
  const std::string line = "LINE 0 0 1 0", area = "POLYGON 0.5 0 0.5 0.5 0 0 0 0";
  // What the first picture defined does not carry over in the file, so colours, line attributes
  // and pattern come again in the second.
  EXPECT_EQ(elementsBetween("BACKCOLR 0 0 0", "ENDMF"), (Elements{"BEGPICBODY",
                                                                  "LINECOLR 1",
                                                                  "LINEWIDTH 1",
                                                                  line,
                                                                  "COLRTABLE 0 255 255 255",
                                                                  "COLRTABLE 9 255 127 0 0 0 255",
                                                                  "PATTABLE 2 2 2 0 0 1 0 1",
                                                                  "PATSIZE 0 0.25 0.25 0",
                                                                  "PATINDEX 2",
                                                                  "INTSTYLE 2",
                                                                  area,
                                                                  "ENDPIC",
                                                                  "BEGPIC PICTURE 002",
                                                                  "BACKCOLR 255 255 255",
                                                                  "BEGPICBODY",
                                                                  "COLRTABLE 0 255 255 255",
                                                                  "COLRTABLE 9 255 127 0 0 0 255",
                                                                  "LINECOLR 1",
                                                                  "LINEWIDTH 1",
                                                                  line,
                                                                  "PATTABLE 2 2 2 0 0 1 0 1",
                                                                  "PATSIZE 0 0.25 0.25 0",
                                                                  "PATINDEX 2",
                                                                  "INTSTYLE 2",
                                                                  area,
                                                                  "ENDPIC"}));
}

TEST_F(Metafile, NothingFollowsTheEnd) {
  begin();
  // With 1 as the shorter side the binary encoding reaches out to 1000.
  polyline({{1e30F, 0}, {-1e30F, 0}});  // cut a thousand pages away
  ENDPIC();
  // From here the metafile is complete, and neither further orders nor the release may add to it.
  ORDATR(8, 4, 255);
  const std::string whole = read("plot.cgm");
  EXPECT_EQ(elementsBetween("LINEWIDTH 1", "ENDPIC"), (Elements{"LINE 1000 0 -1000 0"}));
  ORDATR(8, 4, 1);
  ORDATR(8, 4, 255);
  RLSDEV(35);
  EXPECT_EQ(read("plot.cgm"), whole);
  // EXPECT_EXIT starts the device in a child process, so the exit does not end the test program.
  setDeviceOption(1, handle + 1);
  EXPECT_EXIT(NITDEV(35), testing::ExitedWithCode(1), "") << "no file is open under this handle";
}

}  // namespace
}  // namespace quandel
