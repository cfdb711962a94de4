// One small drawing on the devices whose files have a fixed layout, byte by byte.
//
// A solid line, a dashed one, a filled triangle in colour 2 and a text of the device.
#include <gtest/gtest.h>

#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

#include "graphics/plov.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// Sends one fixed sequence of calls to five outputs and compares each file with the content
// expected here. A test sets the device options, opens the device with NITDEV(), draws, and closes
// it with RLSDEV() before the file is read. The three metafile tests share metafile() and differ
// in the encoding they pass. A changed coordinate, colour or order of calls here has to be carried
// into the five expected results. The pen plot passes its own area mode; the others draw with mode
// 1.
void draw(int areaMode = 1) {
  WINDW({0, 1, 0, 1});
  CSIZES(0.125F, 0.25F);
  SOFCHA(0);
  BGNPIC(1);
  LINE(0.25F, 0.25F, 0);
  LINE(0.5F, 0.25F, 1);
  LINE(0.5F, 0.5F, 4);
  COTIND(2);
  POLY(std::array{0.0F, 0.5F, 0.5F}, std::array{0.0F, 0.0F, 0.5F}, areaMode);
  LINE(0.25F, 0.5F, 0);
  CHARC("AA");
  ENDPIC();
}

// Bytes in hexadecimal, with blanks between them; what stands in quotes is text.
std::string bytes(std::string_view code) {
  std::string result;
  // Takes 0 to 9 and capital A to F; small letters would give wrong values.
  const auto digit = [](char c) { return c <= '9' ? c - '0' : c - 'A' + 10; };
  for (std::size_t at = 0; at < code.size();) {
    if (code[at] == ' ') {
      ++at;
    } else if (code[at] == '"') {
      // Blanks inside the quotes are kept. The closing quote has to be there, and the text itself
      // can have none.
      const std::size_t end = code.find('"', at + 1);
      result += code.substr(at + 1, end - at - 1);
      at = end + 1;
    } else {
      // The two digits of a byte stand together: 1C gives 1 * 16 + 12 = 28. Blanks may stand
      // between bytes, not inside one.
      result += static_cast<char>(digit(code[at]) * 16 + digit(code[at + 1]));
      at += 2;
    }
  }
  return result;
}

class SmallDrawing : public TemporaryFolder {
 protected:
  // GoogleTest makes a new fixture for each test, so PLOV() runs before the options of that test
  // are set.
  SmallDrawing() { PLOV(); }

  // The metafile, with letters in place of its date.
  std::string metafile(int encoding) {
    const int file = OpenOutFile("plot.cgm");
    setDeviceOption(1, file);
    setDeviceOption(3, encoding);
    setDeviceOption(8, 1);  // black on white
    NITDEV(35);
    draw();
    // The device is released while its file is still open, and the file is closed before it is
    // read, so that the comparison sees its whole content.
    RLSDEV(35);
    EXPECT_EQ(CloseFd(file), 0);
    std::string text = read("plot.cgm");
    const std::size_t name = text.find("CGM ");
    // The text is returned as it is, so that the comparison fails and shows it; replace() would
    // throw at such a position.
    if (name == std::string::npos) return text;
    // The first "CGM " is in the title, the later one in the description. The letters are as long
    // as the date, 24 characters, so the length before the title stays right: 4 + 24 = 28, or 1C.
    return text.replace(name + 4, 24, "Www Mmm dd hh:mm:ss yyyy");
  }
};

TEST_F(SmallDrawing, OrderStream) {
  setDeviceOption(1, std::string_view("orders"));
  NITDEV(8);
  draw();
  RLSDEV(8);
  const auto real = [](float value) { return std::bit_cast<std::int32_t>(value); };
  const std::int32_t quarter = real(0.25F), half = real(0.5F), one = real(1);
  // The text follows from CSIZES(): two letters 0.125 wide from x = 0.25 end at 0.5, and the
  // height of 0.25 lifts the top corner from 0.5 to 0.75. The triangle is closed by a last draw to
  // 0, 0.
  std::vector<std::int32_t> expected = {
      1120, 0x564C504B,                                             // "KPLV"
      1716, one,        half,        one,  half, one,  half,        // window
      26,                                                           // begin picture 1
      1045, quarter,    quarter,                                    // move
      1077, half,       quarter,                                    // draw
      1048,                                                         // line mode 4
      1077, half,       half,                                       //
      267,  2,                                                      // colour 2
      440,                                                          // area
      1045, 0,          0,           280,                           // line mode 1
      1077, half,       0,           1077, half, half, 1077, 0, 0,  //
      184,                                                          // end of the area
      712,  216,                                                    // language 2, font 0
      628,  real(0.7F), half,                                       // proportions
      580,  0,          0,                                          // spacing
      1045, quarter,    half,                                       //
      1173, quarter,    real(0.75F),                                // top corner of the text
      1109, half,       half,                                       // end of its base line
      535,  0x4141,                                                 // "AA"
      10,                                                           // end of the picture
      65352};                                                       // end of the document
  // The rest of the record is 0. Its first and last word give the length in bytes of the 280 words
  // between them: 280 * 4 = 1120.
  expected.resize(282);
  expected.back() = 1120;
  const std::string file = read("orders");
  std::vector<std::int32_t> words(file.size() / 4);
  std::memcpy(words.data(), file.data(), words.size() * 4);
  // Vectors of different length are unequal, so a file with more or fewer words fails, too.
  EXPECT_EQ(words, expected);
}

TEST_F(SmallDrawing, PenPlot) {
  constexpr int dashScale = 913;
  setDeviceOption(1, std::string_view("plot"));
  NITDEV(13);
  WRITOL(dashScale, {}, std::array{40.0F});  // dashes of 10, on a paper of 80 x 80
  // With this mode the area arrives as pen strokes along its edges.
  constexpr int outline = 2;
  draw(outline);
  RLSDEV(13);
  // Positions are in units of the paper: 0.25 * 80 = 20. The third number is 3 for a move and 2
  // for a stroke. The dashed line from y = 20 draws to 30, moves to 40 and ends with a point
  // there. The second letter begins 0.125 * 80 = 10 further on.
  const std::vector<std::array<float, 3>> expected = {
      {0, 13, 6},                                     // plot 13 begins
      {1, 0, 12},                                     // pen 1
      {20, 20, 3}, {40, 20, 2},                       // the solid line
      {40, 30, 2}, {40, 40, 3},     {40, 40, 2},      // the dashed one
      {2, 0, 12},                                     // pen 2
      {0, 0, 3},   {40, 0, 2},      {40, 40, 2},      // the triangle
      {0, 0, 2},   {20, 40, 3},     {23.5F, 50, 2},   // the first letter
      {27, 40, 2}, {25.25F, 45, 3}, {21.75F, 45, 2},  //
      {30, 40, 3}, {33.5F, 50, 2},                    // the second one
      {37, 40, 2}, {35.25F, 45, 3}, {31.75F, 45, 2},  //
      {0, 0, 999}};
  const std::string file = read("plot");
  // A record is 200 reals between two words with their length: 4 + 800 + 4 = 808 bytes. The test
  // must stop here if the size is wrong, because the loop copies from fixed places.
  ASSERT_EQ(file.size(), 3U * 808);
  for (std::size_t record = 0; record < 3; ++record) {
    std::array<std::int32_t, 202> words{};
    std::memcpy(words.data(), file.data() + record * 808, 808);
    EXPECT_EQ(words.front(), 800);
    EXPECT_EQ(words.back(), 800);
    for (std::size_t i = 0; i < 200; ++i) {
      // In the first record i = 4 means the second number of the second triple. The 23 triples
      // fill 69 places, and 0 follows. The other two records count down from -1 to -200.
      const float wanted = record > 0                ? -1 - static_cast<float>(i)
                           : i / 3 < expected.size() ? expected[i / 3][i % 3]
                                                     : 0;
      // The file holds computed floats, so a small difference is allowed; the message names the
      // record and the place.
      EXPECT_NEAR(std::bit_cast<float>(words[i + 1]), wanted, 1e-4) << record << " " << i;
    }
  }
}

TEST_F(SmallDrawing, BinaryMetafile) {
  constexpr int binary = 3;
  // The low five bits of an element's head give the length of its data: 003D says 29, a count and
  // 28 characters, and a 00 fills up the odd byte. With 31 there the length is in the next word:
  // 11DF has 002C, 11 character sets of 4 bytes, and 545F has 0032, an index of 2 bytes and 16
  // colours of 3. Reals have 16 bits for the fraction, so 0.25 is 0000 4000.
  EXPECT_EQ(metafile(binary),
            bytes("0000 003D 1C \"CGM Www Mmm dd hh:mm:ss yyyy\" 00"
                  "0000 1022 0001"
                  "0000 105B 1A \"PLOV-F: CGM driver 1994-06\" 00"
                  "0000 1062 0001"            // coordinates are reals
                  "0000 1082 0010"            // integers of 16 bits
                  "0000 10A6 0001 0010 0010"  // reals in fixed point
                  "0000 10C2 0010"            // indexes
                  "0000 10E2 0008"            // parts of colours
                  "0000 1102 0010"            // colour indexes
                  "0000 1122 00FF"            // the highest one
                  "0000 1146 000000 FFFFFF"
                  "0000 1166 0001 FFFF 0001"  // drawing and control elements
                  "11DF 002C 0000 01 \"B\" 0000 01 \"`\" 0000 01 \"G\" 0000 01 \"K\""
                  "0000 01 \"f\" 0000 01 \"A\" 0000 01 \"Y\" 0000 01 \"Z\" 0000 01 \"L\""
                  "0000 01 \"`\" 0000 01 \"H\""
                  "119F 0066"  // defaults of 78 bytes
                  "0000 3046 0001 0010 0010"
                  "0000 2082 0000"                                     // sizes of markers
                  "0000 20D0 0000 0000 0000 0000 0001 6B85 0001 0000"  // 1.42 x 1
                  "0000 5162 0002"                                     // texts as strokes
                  "0000 5262 0002"                                     // character set
                  "545F 0032 0000 FFFFFF 000000 FF0000 00FF00 0000FF 00FFFF FF00FF FFFF00"
                  "DB9370 236B8E FF7F00 DB70DB CC7F32 CC3232 8E236B A52A2A"
                  "0000 006C 0B \"PICTURE 001\""
                  "0000 20E3 FFFFFF 00"
                  "0000 0080"
                  "0000 5082 0001 0000 5064 0001 0000"  // line colour and width
                  "0000 4030 0000 4000 0000 4000 0000 8000 0000 4000"
                  "0000 5042 0002"  // dashed
                  "0000 4030 0000 8000 0000 4000 0000 8000 0000 8000"
                  "0000 52C2 0001 0000 52E2 0002"  // solid, colour 2
                  "0000 40F8 0000 8000 0000 0000 0000 8000 0000 8000 0000 0000 0000 0000"
                  "0000 51E4 0000 2000 0000 51C2 0002"  // letters 0.125 high, colour 2
                  "0000 408D 0000 4000 0000 8000 0001 02 \"AA\" 00"
                  "0000 00A0"
                  "0000 0040"));
}

TEST_F(SmallDrawing, MetafileInCharacters) {
  constexpr int characters = 2;
  // Further points are steps from the one before. The triangle starts at (0.5, 0), goes on by (0,
  // 0.5) and then by (-0.5, -0.5): 61606040 is 0.5, 71606040 is -0.5 and 40 is 0. The texts stand
  // between 1B58 and 1B5C.
  EXPECT_EQ(
      metafile(characters),
      bytes("3020 1B5C 1B58 \"CGM Www Mmm dd hh:mm:ss yyyy\" 1B5C 0A"
            "3120 41 0A"
            "3121 1B58 \"PLOV-F: CGM driver 1994-06\" 1B5C 0A"
            "3122 41 0A"
            "3123 6050 0A"
            "3124 6050 7050 7050 41 0A"  // bits, exponents -16, none is written
            "3125 4E 0A"
            "3126 48 0A"
            "3127 6050 0A"
            "3128 675F 0A"
            "3129 40404040 7F7F7F7F 0A"
            "312A 1B58 \"A\" 1B5C 0A"
            "312E 40 1B58 \"B\" 1B5C 40 1B58 \"`\" 1B5C 40 1B58 \"G\" 1B5C"
            "40 1B58 \"K\" 1B5C 40 1B58 \"f\" 1B5C 40 1B58 \"A\" 1B5C 40 1B58 \"Y\" 1B5C"
            "40 1B58 \"Z\" 1B5C 40 1B58 \"L\" 1B5C 40 1B58 \"`\" 1B5C 40 1B58 \"H\" 1B5C 0A"
            "312B"
            "3321 6050 7050 7050 41 0A"
            "3223 40 0A"
            "3225 40 40 627A7C45 62606040 0A"
            "3532 42 0A"
            "353A 42 0A"
            "3630 40 40 7F7F7F7F 40404040 64646464 52525252 49494949 5B5B5B5B 6D6D6D6D"
            "76767676 754F6076 4A70597E 66767676 6F57686D 665B765A 645B6458 61586C7B 60785C5C 0A"
            "312C 0A"
            "3022 1B58 \"PICTURE 001\" 1B5C 0A"
            "3226 7F7F7F7F 0A"
            "3023 0A"
            "3523 41 0A 3522 62606040 0A"
            "20 60706040 60706040 60706040 40 0A"  // the second point as a difference
            "3521 42 0A"
            "20 61606040 60706040 40 60706040 0A"
            "3621 41 0A 3622 42 0A"
            "26 61606040 40 40 61606040 71606040 71606040 0A"
            "3536 686040 0A 3535 42 0A"
            "23 60706040 61606040 41 1B58 \"AA\" 1B5C 0A"
            "3024 0A"
            "3021 0A"));
}

TEST_F(SmallDrawing, MetafileInClearText) {
  constexpr int clearText = 4;
  // Blanks and line breaks in this raw string are compared, too, including the blanks at the ends
  // of lines such as that of the line width. An editor that strips them breaks the test. Colours
  // are decimal here: DB9370 of the binary form is 219,147,112.
  EXPECT_EQ(metafile(clearText), R"( Beg_MF
    "CGM Www Mmm dd hh:mm:ss yyyy"
 ;
 MF_Version
         1
 ;
 MF_Desc
    "PLOV-F: CGM driver 1994-06"
 ;
 VDC_Type
    REAL
 ;
 INTEGER_Prec
    -32767
     32767
 ;
 REAL_Prec
    -32767.    
     32767.    
         5
 ;
 INDEX_Prec
     -8191
      8191
 ;
 ColrPrec
       255
 ;
 ColrIndexPrec
     32767
 ;
 MaxColrIndex
       255
 ;
 ColrValueExt
      0,  0,  0
    255,255,255
 ;
 MF_ElemList
    "DRAWINGPLUS"
 ;
 CharSetList
    STD94
    "B"
    STD94
    "`"
    STD94
    "G"
    STD94
    "K"
    STD94
    "f"
    STD94
    "A"
    STD94
    "Y"
    STD94
    "Z"
    STD94
    "L"
    STD94
    "`"
    STD94
    "H"
 ;
 BegMF_Defaults ;
 VDC_RealPrec
    -32767.    
     32767.    
         5
 ;
 MarkerSizeMode
    ABS
 ;
 VDC_Ext
    ( 0.0000    , 0.0000    )
    ( 1.4200    , 1.0000    )
 ;
 TextPrec
    STROKE
 ;
 CharSetIndex
         2
 ;
 ColrTable
         0
    255,255,255
      0,  0,  0
    255,  0,  0
      0,255,  0
      0,  0,255
      0,255,255
    255,  0,255
    255,255,  0
    219,147,112
     35,107,142
    255,127,  0
    219,112,219
    204,127, 50
    204, 50, 50
    142, 35,107
    165, 42, 42
 ;
 EndMF_Defaults
 ;
 BegPic
    "PICTURE 001"
 ;
 BackColr
    255,255,255
 ;
 BegPicBody
 ;
 LineColr
         1
 ;
 LineWidth
     1.0000    
 ;
 Line
    (0.25000    ,0.25000    )
    (0.50000    ,0.25000    )
 ;
 LineType
         2
 ;
 Line
    (0.50000    ,0.25000    )
    (0.50000    ,0.50000    )
 ;
 IntStyle
    SOLID
 ;
 FillColr
         2
 ;
 Polygon
    (0.50000    , 0.0000    )
    (0.50000    ,0.50000    )
    ( 0.0000    , 0.0000    )
 ;
 CharHeight
    0.12500    
 ;
 TextColr
         2
 ;
 Text
    (0.25000    ,0.50000    )
    FINAL
    "AA"
 ;
 EndPic
 ;
 End_MF
 ;
)");
}

}  // namespace
}  // namespace quandel
