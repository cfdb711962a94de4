/*
 * Turns an element, given as a class, a number and its parameters in order, into bytes or text in
 * the encoding set in CGMBUF. Character and clear text go to CGMBUF.output as the calls arrive,
 * whereas binary parameters collect in CGMBUF.parameters until CGENDE can put their length into
 * the header. While the defaults are open, finished binary elements gather in CGMBUF.defaults, and
 * closing them turns those bytes into the parameters of one element. This state is shared, so one
 * element must be ended before another begins: in binary a new CGKEYW discards what was collected.
 */
#include "graphics/drivers/cgm/cgm_elements.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "graphics/drivers/cgm/cgm_keywords.h"
#include "platform/number_editing.h"

namespace quandel::cgm {

ElementBuffer CGMBUF;

namespace {

constexpr int defaultsClass = 1, defaultsId = 12;

bool isDefaults(int elementClass, int id) {
  return elementClass == defaultsClass && id == defaultsId;
}

// NaN becomes 0 and an infinity the limit, as converting either to an integer would be undefined.
// At 32767 the count of 1/65536 steps is 2147418112, which still fits an int.
float held(float value) {
  constexpr float most = highestNumber;
  return std::isnan(value) ? 0 : std::clamp(value, -most, most);
}

// ---- Binary encoding ----

void addWord(std::string& bytes, int value) {
  bytes.push_back(static_cast<char>((value >> 8) & 255));
  bytes.push_back(static_cast<char>(value & 255));
}

// Up to 30 bytes of parameters are counted in the header, which an empty element precedes; more
// have their length in a word of its own. Very long elements come in parts.
void addBinaryElement(std::string& bytes, int elementClass, int id, std::string_view parameters) {
  constexpr int longForm = 31, moreParts = 0x8000;
  constexpr std::size_t longestPart = 32760;  // of whole points
  // The class fills the top four bits, the number the next seven and the length the low five: a
  // circle (4, 12) with 12 bytes gets 16384 + 384 + 12 = 0x418C.
  const int header = elementClass * 4096 + id * 32;
  if (parameters.size() < longForm) {
    addWord(bytes, 0);
    addWord(bytes, header | static_cast<int>(parameters.size()));
  } else {
    addWord(bytes, header | longForm);
    // Each part but the last carries the moreParts bit. 32760 is a multiple of the eight bytes of
    // a binary point, and even, so only the last part can need the padding byte, which no length
    // counts.
    for (; parameters.size() > highestNumber; parameters.remove_prefix(longestPart)) {
      addWord(bytes, static_cast<int>(longestPart) | moreParts);
      bytes += parameters.substr(0, longestPart);
    }
    addWord(bytes, static_cast<int>(parameters.size()));
  }
  bytes += parameters;
  if (parameters.size() % 2 != 0) bytes.push_back('\0');
}

void putBinaryElement() {
  const int elementClass = CGMBUF.elementClass, id = CGMBUF.elementId;
  if (CGMBUF.defaultsOpen) {
    return addBinaryElement(CGMBUF.defaults, elementClass, id, CGMBUF.parameters);
  }
  std::string bytes;
  addBinaryElement(bytes, elementClass, id, CGMBUF.parameters);
  CGMBUF.output.put(bytes);
}

// Steps of 1/65536, downwards.
void addFixedPoint(std::string& bytes, float value) {
  // Rounding down makes the high word the signed whole part and the low word a fraction to add:
  // -1.5 is -98304 steps, written as -2 and 32768, thus -2 + 0.5.
  const int steps = static_cast<int>(std::floor(static_cast<double>(held(value)) * 65536));
  addWord(bytes, steps >> 16);
  addWord(bytes, steps);
}

// ---- Character encoding ----

void putOpcode(int elementClass, int id) {
  const auto put = [](int first, int second) {
    CGMBUF.output.put(static_cast<char>(first));
    CGMBUF.output.put(static_cast<char>(second));
  };
  switch (elementClass) {
    case 1:
      // The end of the defaults has the code 0x31 0x2C but no number of its own, so numbers from
      // 13 on move up by one: 12 gives 0x2B, 13 gives 0x2D.
      return put(0x31, id + (id <= defaultsId ? 31 : 32));
    case 4:
      if (id <= 11) return CGMBUF.output.put(static_cast<char>(id + 31));
      return put(0x34, id + 20);
    case 5:
      if (id <= 20) return put(0x35, id + (id <= 8 ? 31 : 39));
      return put(0x36, id + (id <= 33 ? 11 : 14));
    case 6:
      return put(0x37, id + 31);
    case 7:
      return put(0x37, id + 32);
    default:
      return put(0x30 + elementClass, id + 31);
  }
}

// Four bits and the sign in the first byte, five in each further one, the highest first.
void putBits(std::uint64_t magnitude, bool isNegative) {
  constexpr int code = 0x40, goesOn = 0x20, minus = 0x10;
  // Adds groups of five bits until the highest group fits the four bits beside the sign: 100
  // splits into 3 and 4, thus 0x63 0x44, and -100 gives 0x73 0x44.
  int further = 0;
  while (magnitude >> (5 * further) >= 16) ++further;
  for (int group = further; group >= 0; --group) {
    const int bits = static_cast<int>((magnitude >> (5 * group)) & 31);
    const int sign = group == further && isNegative ? minus : 0;
    CGMBUF.output.put(static_cast<char>(code + bits + sign + (group > 0 ? goesOn : 0)));
  }
}

// Steps of 1/65536, towards zero.
std::int64_t stepsOf(float value) {
  return static_cast<std::int64_t>(static_cast<double>(held(value)) * 65536);
}

void putSteps(std::int64_t steps, bool isNegative) {
  putBits(static_cast<std::uint64_t>(std::abs(steps)), isNegative);
}

// Points after the first one are differences: of the numbers as written, or their errors add up.
void putDisplacements(std::span<const DevicePoint> points) {
  std::int64_t lastX = 0, lastY = 0;
  for (const DevicePoint& point : points) {
    const std::int64_t x = stepsOf(point.x), y = stepsOf(point.y);
    putSteps(x - lastX, x < lastX);
    putSteps(y - lastY, y < lastY);
    lastX = x;
    lastY = y;
  }
}

// ---- Clear text ----

void putRecord(std::string_view text) {
  CGMBUF.output.put(text);
  CGMBUF.output.breakLine();
}

void putParameter(std::string_view text) {
  CGMBUF.output.put("    ");
  putRecord(text);
}

std::string realColumns(float value) { return generalColumns(held(value), 11, 5); }

void putIntegerColumns(std::span<const int> values) {
  constexpr std::size_t ofRecord = 8;
  std::string record = "  ";
  for (std::size_t i = 0; i < values.size(); ++i) {
    record += "  " + integerColumns(values[i], 6);
    if ((i + 1) % ofRecord != 0 && i + 1 < values.size()) continue;
    putRecord(record);
    record.clear();
  }
}

}  // namespace

void CGKEYW(int CLASS, int ID) {
  const bool changesDefaults = isDefaults(CLASS, ID);
  // Taken before the flag is toggled, since the same (1, 12) opens and closes the defaults.
  const bool endsDefaults = changesDefaults && CGMBUF.defaultsOpen;
  if (changesDefaults) CGMBUF.defaultsOpen = !CGMBUF.defaultsOpen;
  switch (CGMBUF.encoding) {
    case Encoding::binary:
      CGMBUF.elementClass = CLASS;
      CGMBUF.elementId = ID;
      CGMBUF.parameters.clear();
      // The collected elements become the parameters, and the swap leaves defaults empty. As the
      // flag is already off, CGENDE writes them to the output instead of back into defaults.
      if (endsDefaults) CGMBUF.parameters.swap(CGMBUF.defaults);
      return;
    case Encoding::character:
      if (endsDefaults) return CGMBUF.output.put("\x31\x2C");
      return putOpcode(CLASS, ID);
    case Encoding::clearText:
      CGMBUF.output.put(' ');
      CGMBUF.output.put(endsDefaults ? endOfDefaultsKeyword : keyword(CLASS, ID));
      // The opening call gets its semicolon here because no CGENDE follows it.
      return putRecord(changesDefaults && !endsDefaults ? " ;" : "");
  }
}

void CGENDE() {
  if (CGMBUF.encoding == Encoding::binary) return putBinaryElement();
  putRecord(CGMBUF.encoding == Encoding::clearText ? " ;" : "");
}

void CGINTW(std::span<const int> VALUES) {
  std::vector<int> values(VALUES.begin(), VALUES.end());
  for (int& value : values) value = std::clamp(value, -highestNumber, highestNumber);
  if (CGMBUF.encoding == Encoding::clearText) return putIntegerColumns(values);
  for (const int value : values) {
    if (CGMBUF.encoding == Encoding::binary) {
      addWord(CGMBUF.parameters, value);
    } else {
      putSteps(value, value < 0);
    }
  }
}

void CGREAL(float VALUE) {
  switch (CGMBUF.encoding) {
    case Encoding::binary:
      return addFixedPoint(CGMBUF.parameters, VALUE);
    case Encoding::character:
      return putSteps(stepsOf(VALUE), VALUE < 0);
    case Encoding::clearText:
      return putParameter(realColumns(VALUE));
  }
}

void CGCOLR(const ColourTriple& COLOUR) {
  const std::array<int, 3> parts = {COLOUR.red, COLOUR.green, COLOUR.blue};
  switch (CGMBUF.encoding) {
    case Encoding::binary:
      for (const int part : parts) CGMBUF.parameters.push_back(static_cast<char>(part));
      return;
    case Encoding::character:
      // Two bits of each part in a byte, the highest first.
      for (int shift = 7; shift > 0; shift -= 2) {
        // The leading 1 ends up as bit 64 after six doublings, above the six colour bits: pure red
        // (255, 0, 0) gives 0x64 four times.
        int code = 1;
        for (const int bit : {shift, shift - 1}) {
          for (const int part : parts) code = code * 2 + ((part >> bit) & 1);
        }
        CGMBUF.output.put(static_cast<char>(code));
      }
      return;
    case Encoding::clearText:
      return putParameter(integerColumns(parts[0], 3) + "," + integerColumns(parts[1], 3) + "," +
                          integerColumns(parts[2], 3));
  }
}

void putPoint(DevicePoint point) {
  if (CGMBUF.encoding == Encoding::clearText) {
    return putParameter("(" + realColumns(point.x) + "," + realColumns(point.y) + ")");
  }
  CGREAL(point.x);
  CGREAL(point.y);
}

void putPoints(std::span<const DevicePoint> points) {
  if (CGMBUF.encoding == Encoding::character) return putDisplacements(points);
  for (const DevicePoint& point : points) putPoint(point);
}

void putString(std::string_view text) {
  // The binary count is a single byte, in which 255 would announce a longer form.
  constexpr std::size_t longest = 254;
  text = text.substr(0, longest);
  switch (CGMBUF.encoding) {
    case Encoding::binary:
      CGMBUF.parameters.push_back(static_cast<char>(text.size()));
      CGMBUF.parameters += text;
      return;
    case Encoding::character:
      CGMBUF.output.put("\x1BX");
      CGMBUF.output.put(text);
      return CGMBUF.output.put("\x1B\\");
    case Encoding::clearText: {
      std::string quoted = "\"";
      for (const char character : text) quoted.append(character == '"' ? 2 : 1, character);
      return putParameter(quoted + "\"");
    }
  }
}

void putChoice(int number, std::string_view word) {
  if (CGMBUF.encoding == Encoding::clearText) return putParameter(word);
  CGINTW(number);
}

void putScaleFactor(float millimetres) {
  if (CGMBUF.encoding != Encoding::binary) return CGREAL(millimetres);
  // The binary form is the floating-point bit pattern, high word first, not the fixed point of
  // CGREAL: 10 is 0x41200000, written as 0x4120 and 0.
  const auto bits = std::bit_cast<std::uint32_t>(millimetres);
  addWord(CGMBUF.parameters, static_cast<int>(bits >> 16));
  addWord(CGMBUF.parameters, static_cast<int>(bits & 0xFFFF));
}

void putCells(std::span<const int> colours) {
  constexpr std::size_t ofRecord = 8;
  // Eight at a time, so that each clear text record is indented alike; in the other encodings the
  // split leaves no trace.
  while (!colours.empty()) {
    const std::size_t count = std::min(ofRecord, colours.size());
    CGINTW(colours.first(count));
    colours = colours.subspan(count);
  }
}

// A binary element before its CGENDE, and defaults still open, have not reached the output yet and
// stay behind.
void CGMFLUSH() { CGMBUF.output.flush(); }

}  // namespace quandel::cgm
