/*
 * Finds joints by name, follows merged ones to the joint that stands for them, and judges or
 * changes names. Rows of joints count from 1, and 0 means none, both in what JOINTLIST.find
 * answers and in the entries of JOINTMAP. PRESCANJOIN works on the cards, while the lookups work
 * on the lists of the model.
 */
#include "converters/deck/reader/joint_lookup.h"

#include <algorithm>
#include <cmath>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/run_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/number_text.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

constexpr bool isDigit(char c) { return c >= '0' && c <= '9'; }
// Bytes outside ASCII aren't plain, whatever the locale.
constexpr bool isPlain(char c) {
  return isDigit(c) || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

}  // namespace

int FINDJOINT(const JointName& NAME, const DeckModel& MODEL, int& INDEX, std::string_view WHERE) {
  const int row = MODEL.JOINTLIST.find(NAME);
  if (row == 0) {
    SACSMSG(messages::jointNotFound, 0, NAME.view());
    if (!WHERE.empty()) say(asError, "It is used by: {}", WHERE);
    return -1;
  }
  INDEX = row;
  return 0;
}

int finalJoint(const DeckModel& model, int joint) {
  const std::vector<int>& map = model.JOINTMAP;
  // With {0, 1, 2, 5, 4}, joint 3 goes to 2 and then to 1, where the 0 ends it. Joint 4 goes to
  // and fro and stops after five steps, at 5.
  for (std::size_t step = 0; step < map.size(); ++step) {  // no more: the map might go round
    if (joint < 1 || joint > static_cast<int>(map.size()) || map[joint - 1] == 0) break;
    joint = map[joint - 1];
  }
  return joint;
}

bool isDefinedAgain(const DeckModel& model, const JointName& name, const Vector& at) {
  const int row = model.JOINTLIST.find(name);
  if (row == 0) return false;
  // Even at the same place a second card contradicts once the joint has a support.
  return model.JOINTLIST(row).at != at || model.SUPPORTLIST.find(name) != 0;
}

void leaveOutJoint(std::string_view name, const std::array<float, 6>& numbers,
                   std::string_view word) {
  // Laid out like a card: a name of up to four characters takes columns 7 to 10, and the numbers
  // begin in column 12.
  std::string line = "JOINT " + padded(name, 4) + " ";
  for (const float number : numbers) line += fixedColumns(number, 7, 2);
  nameLeftOut(Output::check, {line + " " + padded(word, 6)});
}

bool HASSPECCHR(std::string_view TEXT) {
  // Blanks inside a name pass here, but REPLSPECCHR replaces them.
  return !std::ranges::all_of(trimmed(TEXT), [](char c) { return c == ' ' || isPlain(c); });
}

bool STARTDIGIT(std::string_view TEXT) { return !TEXT.empty() && isDigit(TEXT.front()); }

bool INTNAMECHK(std::string_view TEXT, int& NUMBER) {
  // NUMBER may have changed even when the answer is false, as the letter E is looked at
  // afterwards.
  const bool isNumber = TXTOI4(TEXT, NUMBER) == 0;
  return isNumber && !TEXT.starts_with('E') && !TEXT.starts_with('e');
}

void REPLSPECCHR(std::string& TEXT) {
  // Blanks at the end stay, so the text keeps its length.
  const std::size_t length = trimmed(TEXT).size();
  std::replace_if(
      TEXT.begin(), TEXT.begin() + length, [](char c) { return !isPlain(c); }, '_');
}

void PRESCANJOIN() {
  // Head lines must be gone first, or a title such as NAME would pass for a joint with letters.
  CONVERSIONRUN.JOINTALNUM = std::ranges::any_of(dataCards(lists::joints), [](const auto& card) {
    const std::string_view name = trimmedBoth(CardFields(card).text(7, 10));
    // A 0 in front counts too: as a number, 0101 would become 101.
    return !name.empty() && (name.front() == '0' || !std::ranges::all_of(name, isDigit));
  });
}

void ROTAXES(float& ANGLE, const MemberGeometry& MEMGEOM, std::array<Vector, 3>& AXES) {
  constexpr float pi = 3.1415927F;
  // Changes the caller's variable, so a second call with it would take radians for degrees.
  ANGLE = ANGLE * pi / 180.0F;
  const float cosine = std::cos(ANGLE), sine = std::sin(ANGLE);
  const auto& [x, y, z] = MEMGEOM.axis;
  std::array<Vector, 3> turned{x};
  for (int i = 0; i < 3; ++i) {
    // At 90 degrees y becomes the old z, and z the old y reversed.
    turned[1][i] = y[i] * cosine + z[i] * sine;
    turned[2][i] = z[i] * cosine - y[i] * sine;
  }
  // Stored only now, so that y and z are still the old ones in the loop if AXES is the array they
  // refer to.
  AXES = turned;
}

}  // namespace quandel::deck
