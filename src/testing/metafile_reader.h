// metafile_reader.h: the elements of a Computer Graphics Metafile, whatever its encoding.
//
//   EXPECT_EQ(metafileElements(bytes).at(0), "BEGMF NAME");
//   "LINE 0 0 0.5 0.25"               numbers have up to three decimals
//   "INTSTYLE 1"                      choices are numbers
//
// The table has the codes and names of ISO 8632. What is not in it reads "?" and ends the list.
// Precisions are given as they stand: they differ between the encodings.
#pragma once
#include <algorithm>
#include <array>
#include <bit>
#include <cctype>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

// One row serves all three readers: the binary one finds an element by class and id, the character
// one by opcode, the clear text one by name. describe() then walks through the letters of
// parameters, calling the encoding's own reading method for each.
struct MetafileElement {
  int elementClass, id;
  std::string_view name;    // in clear text
  std::string_view opcode;  // in the character encoding
  // i integer, r real, f scale factor, p point, s string, c colour, e one of the choices, x all as
  // it stands; a capital goes on to the end: P points, I indexes, C colours, E choice and string.
  // l is the form of a colour list, which clear text doesn't have.
  std::string_view parameters;
  // Words are split at blanks, and a word's place, counted from 0, is the number printed for it:
  // SOLID in INTSTYLE is 1.
  std::string_view choices = "";
};

// No opcode here is the beginning of another: the one-byte ones lie in 0x20 to 0x28, the two-byte
// ones begin with 0x30 to 0x36. The first match in readCharacters() depends on that. ENDMFDEFAULTS
// has class -1, which the four class bits of a binary header can't give; readBinary() adds that
// line itself.
inline constexpr auto metafileTable = std::to_array<MetafileElement>({
    {0, 1, "BEGMF", "\x30\x20", "s"},
    {0, 2, "ENDMF", "\x30\x21", ""},
    {0, 3, "BEGPIC", "\x30\x22", "s"},
    {0, 4, "BEGPICBODY", "\x30\x23", ""},
    {0, 5, "ENDPIC", "\x30\x24", ""},
    {1, 1, "MFVERSION", "\x31\x20", "i"},
    {1, 2, "MFDESC", "\x31\x21", "s"},
    {1, 3, "VDCTYPE", "\x31\x22", "e", "INTEGER REAL"},
    {1, 4, "INTEGERPREC", "\x31\x23", "x"},
    {1, 5, "REALPREC", "\x31\x24", "x"},
    {1, 6, "INDEXPREC", "\x31\x25", "x"},
    {1, 7, "COLRPREC", "\x31\x26", "x"},
    {1, 8, "COLRINDEXPREC", "\x31\x27", "x"},
    {1, 9, "MAXCOLRINDEX", "\x31\x28", "i"},
    {1, 10, "COLRVALUEEXT", "\x31\x29", "cc"},
    {1, 11, "MFELEMLIST", "\x31\x2A", "x"},
    {1, 12, "BEGMFDEFAULTS", "\x31\x2B", ""},
    {-1, 0, "ENDMFDEFAULTS", "\x31\x2C", ""},
    {1, 14, "CHARSETLIST", "\x31\x2E", "E", "STD94 STD96"},
    {2, 1, "SCALEMODE", "\x32\x20", "ef", "ABSTRACT METRIC"},
    {2, 4, "MARKERSIZEMODE", "\x32\x23", "e", "ABS SCALED"},
    {2, 6, "VDCEXT", "\x32\x25", "pp"},
    {2, 7, "BACKCOLR", "\x32\x26", "c"},
    {3, 2, "VDCREALPREC", "\x33\x21", "x"},
    {4, 1, "LINE", "\x20", "P"},
    {4, 3, "MARKER", "\x22", "P"},
    {4, 4, "TEXT", "\x23", "pes", "NOTFINAL FINAL"},
    {4, 7, "POLYGON", "\x26", "P"},
    {4, 9, "CELLARRAY", "\x28", "pppiiilI"},
    {4, 12, "CIRCLE", "\x34\x20", "pr"},
    {4, 15, "ARCCTR", "\x34\x23", "pppr"},
    {5, 2, "LINETYPE", "\x35\x21", "i"},
    {5, 3, "LINEWIDTH", "\x35\x22", "r"},
    {5, 4, "LINECOLR", "\x35\x23", "i"},
    {5, 6, "MARKERTYPE", "\x35\x25", "i"},
    {5, 7, "MARKERSIZE", "\x35\x26", "r"},
    {5, 8, "MARKERCOLR", "\x35\x27", "i"},
    {5, 10, "TEXTFONTINDEX", "\x35\x31", "i"},
    {5, 11, "TEXTPREC", "\x35\x32", "e", "STRING CHAR STROKE"},
    {5, 12, "CHAREXPAN", "\x35\x33", "r"},
    {5, 13, "CHARSPACE", "\x35\x34", "r"},
    {5, 14, "TEXTCOLR", "\x35\x35", "i"},
    {5, 15, "CHARHEIGHT", "\x35\x36", "r"},
    {5, 16, "CHARORI", "\x35\x37", "pp"},
    {5, 19, "CHARSETINDEX", "\x35\x3A", "i"},
    {5, 22, "INTSTYLE", "\x36\x21", "e", "HOLLOW SOLID PAT HATCH EMPTY"},
    {5, 23, "FILLCOLR", "\x36\x22", "i"},
    {5, 24, "HATCHINDEX", "\x36\x23", "i"},
    {5, 25, "PATINDEX", "\x36\x24", "i"},
    {5, 32, "PATTABLE", "\x36\x2B", "iiiilI"},
    {5, 33, "PATSIZE", "\x36\x2C", "pp"},
    {5, 34, "COLRTABLE", "\x36\x30", "ilC"},
});

// The parameters of one element, taken from the front.
class MetafileParameters {
 public:
  explicit MetafileParameters(std::string bytes) : bytes_(std::move(bytes)) {}
  virtual ~MetafileParameters() = default;
  // listForm() may put at_ one past the size to drop what is left, hence >= and not ==.
  virtual bool atEnd() const { return at_ >= bytes_.size(); }
  virtual double integer() = 0;
  virtual double real() = 0;
  virtual double scaleFactor() { return real(); }
  virtual std::string string() = 0;
  virtual std::array<double, 3> colour() = 0;
  // Binary and character data hold the number itself, so the words matter to ClearTextParameters
  // alone.
  virtual double choice(std::string_view) { return integer(); }
  virtual void listForm(const MetafileElement& element) = 0;
  virtual bool hasDisplacements() const { return false; }
  virtual std::string asItStands() {
    std::string text;
    while (!atEnd()) text += number(integer());
    return text;
  }

  static std::string number(double value) {
    std::ostringstream text;
    // Adding 0.0 turns a negative zero into a plain one, so -0.0001 reads "0" and not "-0". The
    // stream's default of six significant digits applies too: 1234.567 reads "1234.57".
    text << " " << std::round(value * 1000) / 1000 + 0.0;
    return text.str();
  }

  std::string describe(const MetafileElement& element) {
    std::string text(element.name);
    // The last point lives outside the lambda, because a displacement in a point list counts from
    // the point before it.
    double x = 0, y = 0;
    const auto add = [&](char kind) {
      if (kind == 'i') text += number(integer());
      if (kind == 'r') text += number(real());
      if (kind == 'f') text += number(scaleFactor());
      if (kind == 's') text += " " + string();
      if (kind == 'e') text += number(choice(element.choices));
      if (kind == 'l') listForm(element);
      if (kind == 'x') text += asItStands();
      if (kind == 'c') {
        for (const double part : colour()) text += number(part);
      }
      if (kind == 'p') {
        // Only a parameter string of exactly "P" has displacements; points such as those of VDCEXT
        // or CELLARRAY stand for themselves. The first point adds to 0, so it is absolute: x
        // values of 0.25 and then 0.5 give 0.25 and 0.75.
        const bool moves = element.parameters == "P" && hasDisplacements();
        x = real() + (moves ? x : 0);
        y = real() + (moves ? y : 0);
        text += number(x) + number(y);
      }
    };
    for (const char kind : element.parameters) {
      if (std::islower(kind) != 0) {
        add(kind);
        continue;
      }
      // The loop ends only because each round takes at least one byte, so a reading method used
      // with a capital letter must move at_ while there is data. An empty list prints nothing.
      while (!atEnd()) {
        add(static_cast<char>(std::tolower(kind)));
        if (kind == 'E') add('s');
      }
    }
    // Data that the table's letters did not use up shows as " ...", so a test sees parameters that
    // are too long.
    return atEnd() ? text : text + " ...";
  }

 protected:
  // Past the end this gives 0 and at_ stays, so cut-off data reads as zeros and atEnd() remains
  // true.
  int byte() { return at_ < bytes_.size() ? static_cast<unsigned char>(bytes_[at_++]) : 0; }
  std::string bytes_;
  std::size_t at_ = 0;
};

// ---- Binary encoding: 16-bit integers, reals of 16 bits before and after the point ----

class BinaryParameters : public MetafileParameters {
 public:
  using MetafileParameters::MetafileParameters;
  // The cast gives the sign: 0xFFFF is -1.
  double integer() override { return static_cast<std::int16_t>(word()); }
  double real() override {
    // The whole part is signed but the fraction always counts upwards, so -0.5 is stored as -1 and
    // 32768. It is a statement of its own because the two words must be read in this order.
    const double whole = integer();
    return whole + word() / 65536.0;
  }
  double scaleFactor() override {
    const auto high = static_cast<std::uint32_t>(word());
    // The two words are the bits of a 32-bit IEEE float, high word first: 0x3F80 and 0x0000 make
    // 1.
    return std::bit_cast<float>(high << 16 | static_cast<std::uint32_t>(word()));
  }
  std::string string() override {
    std::string text;
    // The first byte is the count of characters that follow.
    for (int left = byte(); left > 0; --left) text += static_cast<char>(byte());
    return text;
  }
  std::array<double, 3> colour() override {
    // Separate declarators, and then the braces, keep the reading order red, green, blue.
    const double red = byte(), green = byte();
    return {red, green, static_cast<double>(byte())};
  }
  void listForm(const MetafileElement& element) override {
    constexpr int packed = 1;
    // Among the elements with an l, only CELLARRAY has this number in binary data, so nothing may
    // be read for the others. Cells that aren't packed are dropped by going past the end, which
    // also keeps describe() from adding " ...".
    if (element.name == "CELLARRAY" && integer() != packed) at_ = bytes_.size() + 1;
  }

 private:
  int word() {
    // Read first on its own, since the operands of + may be evaluated in either order.
    const int high = byte();
    return high * 256 + byte();
  }
};

inline void readBinary(std::string_view bytes, std::vector<std::string>& elements) {
  std::size_t at = 0;
  const auto word = [&] {
    if (at + 2 > bytes.size()) return 0;
    at += 2;
    return static_cast<unsigned char>(bytes[at - 2]) * 256 +
           static_cast<unsigned char>(bytes[at - 1]);
  };
  while (at < bytes.size()) {
    // A header has four bits of class, seven of id and five of length: 0x4022 is class 4, id 1,
    // which is LINE, with 2 bytes.
    const int header = word(), elementClass = header >> 12, id = (header >> 5) & 127;
    int length = header & 31;
    bool more = false;
    std::string parameters;
    // Kept apart from length, which the loop overwrites: 31 in the header means that the true
    // length is in the next word, and in one more word for each further part.
    const bool isLong = length == 31;
    do {
      if (isLong) {
        length = word();
        // The top bit says that another part follows; its bytes are joined to these before
        // anything is decoded, so a value may be split between parts.
        more = (length & 0x8000) != 0;
        length &= 0x7FFF;
      }
      // The min is for a position beyond the end, where substr would throw; a count that is too
      // large is merely cut.
      parameters += bytes.substr(std::min(at, bytes.size()), static_cast<std::size_t>(length));
      // Parts are padded to an even size: 5 bytes take up 6. The padding is not in parameters, or
      // describe() would report it as left over.
      at += static_cast<std::size_t>(length + length % 2);
    } while (more);
    // Class 0 with id 0 is filler without a row in the table, so it is passed over before the
    // search could give "?".
    if (elementClass == 0 && id == 0) continue;
    const auto element = std::ranges::find_if(metafileTable, [&](const MetafileElement& candidate) {
      return candidate.elementClass == elementClass && candidate.id == id;
    });
    if (element == metafileTable.end()) return elements.push_back("?");
    if (element->name == "BEGMFDEFAULTS") {
      elements.emplace_back("BEGMFDEFAULTS");
      // In binary data the defaults are whole elements inside this one's parameters. Reading them
      // in place gives the same flat list as the other encodings, which have an element at each
      // end.
      readBinary(parameters, elements);
      elements.emplace_back("ENDMFDEFAULTS");
    } else {
      elements.push_back(BinaryParameters(parameters).describe(*element));
    }
  }
}

// ---- Character encoding: reals in steps of 1/65536 ----

class CharacterParameters : public MetafileParameters {
 public:
  using MetafileParameters::MetafileParameters;
  double integer() override {
    // The first byte has a sign bit (16) and four bits of value, later ones five bits; 32 means
    // that another follows. So 0x61 0x42 is 1 * 32 + 2 = 34, and 0x71 0x42 is -34. At the end of
    // the data byte() gives 0, which stops the loop.
    int code = byte();
    const bool isNegative = (code & 16) != 0;
    double value = code & 15;
    while ((code & 32) != 0) {
      code = byte();
      value = value * 32 + (code & 31);
    }
    return isNegative ? -value : value;
  }
  double real() override { return integer() / 65536; }
  std::string string() override {
    // A string stands between ESC X and ESC \, two bytes each, which the offsets of 2 leave out.
    // If either is absent, nothing is taken and "?" comes back.
    const std::size_t end = bytes_.find("\x1B\\", at_);
    if (bytes_.compare(at_, 2, "\x1BX") != 0 || end == std::string::npos) return "?";
    const std::string text = bytes_.substr(at_ + 2, end - at_ - 2);
    at_ = end + 2;
    return text;
  }
  std::array<double, 3> colour() override {
    std::array<double, 3> parts{};
    for (int i = 0; i < 4; ++i) {
      const int code = byte();
      for (std::size_t part = 0; part < 3; ++part) {
        const int shift = 2 - static_cast<int>(part);
        // Each byte has two bits per part: the higher ones of red, green and blue in bits 5, 4 and
        // 3, the lower ones in bits 2, 1 and 0. Four bytes make 8 bits each: 0x64 four times takes
        // red through 3, 15 and 63 to 255.
        parts[part] = parts[part] * 4 + ((code >> (shift + 3)) & 1) * 2 + ((code >> shift) & 1);
      }
    }
    return parts;
  }
  void listForm(const MetafileElement&) override {
    // Only form 0 is read on; for another one the colours are dropped without " ...".
    if (integer() != 0) at_ = bytes_.size() + 1;
  }
  bool hasDisplacements() const override { return true; }
  std::string asItStands() override {
    return bytes_.starts_with("\x1BX") ? " " + string() : MetafileParameters::asItStands();
  }
};

inline void readCharacters(std::string_view bytes, std::vector<std::string>& elements) {
  while (!bytes.empty()) {
    if (bytes[0] == '\n') {
      bytes.remove_prefix(1);
      continue;
    }
    const auto element = std::ranges::find_if(metafileTable, [&](const MetafileElement& candidate) {
      return bytes.starts_with(candidate.opcode);
    });
    if (element == metafileTable.end()) return elements.push_back("?");
    bytes.remove_prefix(element->opcode.size());
    // The first element may name substitutes for characters; an empty list has only its end.
    if (element->name == "BEGMF" && bytes.starts_with("\x1B\\")) bytes.remove_prefix(2);
    std::size_t end = 0;
    // Parameter bytes start at 0x40 and opcodes lie below, so the run ends at the next opcode or
    // line end. The text of a string may have lower bytes, such as blanks, so an ESC leads
    // straight to behind the string's end mark.
    while (end < bytes.size() && (bytes[end] >= 0x40 || bytes[end] == 0x1B)) {
      end = bytes[end] == 0x1B ? bytes.find("\x1B\\", end) + 2 : end + 1;
    }
    elements.push_back(CharacterParameters(std::string(bytes.substr(0, end))).describe(*element));
    bytes.remove_prefix(end);
  }
}

// ---- Clear text ----

class ClearTextParameters : public MetafileParameters {
 public:
  explicit ClearTextParameters(std::string text) : MetafileParameters(std::move(text)) {
    // From here on at_ stands on a parameter or at the end: whatever takes a parameter also skips
    // the separators behind it. Otherwise a trailing blank would keep atEnd() false.
    skipSeparators();
  }
  // Whole numbers and reals are read alike; a word that isn't a number gives 0.
  double integer() override { return std::strtod(word().c_str(), nullptr); }
  double real() override { return integer(); }
  std::string string() override {
    std::string text;
    if (atEnd() || bytes_[at_] != '"') return "?";
    for (++at_; !atEnd(); ++at_) {
      // A doubled quote stands for one: the step inside the condition lands on the second, which
      // is then added. After a single one, at_ is already behind the string, at worst on the
      // terminating zero of bytes_.
      if (bytes_[at_] == '"' && bytes_[++at_] != '"') break;
      text += bytes_[at_];
    }
    skipSeparators();
    return text;
  }
  std::array<double, 3> colour() override {
    const double red = integer(), green = integer();
    return {red, green, integer()};
  }
  double choice(std::string_view choices) override {
    const std::string wanted = word();
    std::istringstream words{std::string(choices)};
    int number = 0;
    for (std::string candidate; words >> candidate; ++number) {
      // The comparison is exact, and a word that isn't in the list gives -1.
      if (candidate == wanted) return number;
    }
    return -1;
  }
  void listForm(const MetafileElement&) override {}
  std::string asItStands() override {
    return !atEnd() && bytes_[at_] == '"' ? " " + string() : MetafileParameters::asItStands();
  }

 private:
  static bool isSeparator(char character) {
    // With brackets and commas as separators, "(0,0) (1,2)" reads as four plain numbers.
    return std::string_view(" \n,()").find(character) != std::string_view::npos;
  }
  void skipSeparators() {
    while (!atEnd() && isSeparator(bytes_[at_])) ++at_;
  }
  std::string word() {
    std::string text;
    while (!atEnd() && !isSeparator(bytes_[at_])) text += bytes_[at_++];
    skipSeparators();
    return text;
  }
};

inline void readClearText(std::string_view text, std::vector<std::string>& elements) {
  std::string name, parameters;
  bool quoted = false, named = false;
  for (const char character : text) {
    // A doubled quote inside a string switches twice, so a semicolon later in that string still
    // doesn't end the element.
    if (character == '"') quoted = !quoted;
    if (character == ';' && !quoted) {
      const auto element = std::ranges::find(metafileTable, name, &MetafileElement::name);
      if (element == metafileTable.end()) return elements.push_back("? " + name);
      elements.push_back(ClearTextParameters(parameters).describe(*element));
      name.clear();
      parameters.clear();
      named = false;
    } else if (named) {
      parameters += character;
    } else if (character == ' ' || character == '\n') {
      // Blanks before a name are skipped; the first one after it starts the parameters.
      named = !name.empty();
    } else if (character != '_' && character != '$') {
      // Names match in either case and without _ or $, so "beg_mf" finds BEGMF.
      name += static_cast<char>(std::toupper(character));
    }
  }
  // A name whose semicolon never came is reported, not lost.
  if (!name.empty()) elements.push_back("? " + name);
}

inline std::vector<std::string> metafileElements(std::string_view bytes) {
  std::vector<std::string> elements;
  // The first element tells the encoding: BEGMF's binary header begins with a zero byte, as class
  // 0 and id 1 leave the upper byte empty, and its opcode begins with 0x30. Anything else is clear
  // text; empty input gives an empty list.
  if (bytes.starts_with('\0')) {
    readBinary(bytes, elements);
  } else if (bytes.starts_with('\x30')) {
    readCharacters(bytes, elements);
  } else {
    readClearText(bytes, elements);
  }
  return elements;
}

}  // namespace quandel
