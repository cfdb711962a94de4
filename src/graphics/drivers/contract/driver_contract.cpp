/*
 * Reads texts and colour tables out of ORDBLK and puts a driver's answers into FUNBLK and ORDBLK.
 * Counts that come with a call are checked against the room there is before anything is copied.
 */
#include "graphics/drivers/contract/driver_contract.h"

#include <algorithm>
#include <utility>

namespace quandel {

std::string orderText() {
  const std::span<const std::int32_t> words = ORDBLK.from(3);
  // The argument counts characters. A negative one gives an empty text, and one beyond the block
  // is cut to what is there.
  const int wanted = std::max(orderParts(ORDBLK.code()).argument, 0);
  std::string text;
  for (const std::int32_t word : words) {
    text.push_back(static_cast<char>((word >> 8) & 255));
    text.push_back(static_cast<char>(word & 255));
  }
  text.resize(std::min(text.size(), static_cast<std::size_t>(wanted)));
  return text;
}

// Whole triples only: 7 words from place 4 on count as 2 colours.
int orderColourCount() { return static_cast<int>(ORDBLK.from(4).size() / 3); }

ColourTriple orderColour(int number) {
  const std::span<const std::int32_t> words = ORDBLK.from(4);
  const std::size_t first = static_cast<std::size_t>(number) * 3;
  if (number < 0 || first + 3 > words.size()) return {};
  const auto part = [&](std::size_t i) { return std::clamp(words[first + i], 0, 255); };
  return {part(0), part(1), part(2)};
}

void answerStart(DeviceCategory category, int capabilities, int flags) {
  FUNBLK[4] = category;
  FUNBLK[5] = capabilities;
  FUNBLK[6] = flags;
}

int startHandle() { return std::max({1, startOption(1), startVariant()}); }

void answerInquiry(std::initializer_list<CharacteristicValue> integers,
                   const DeviceSurface& surface) {
  const int integersWanted = std::min<int>(FUNBLK[1], OrderBlock::mostIntegers);
  // The value of a characteristic is its place in the block; those beyond the number asked for are
  // skipped.
  for (const auto& [which, value] : integers) {
    const int place = static_cast<int>(which);
    if (place <= integersWanted) ORDBLK.integer(place) = value;
  }
  const int realsWanted = std::min<int>(FUNBLK[3], DeviceSurface::size);
  const DeviceSurface::Reals reals = surface.reals();
  for (int i = 0; i < realsWanted; ++i) ORDBLK.setAnswer(i + 1, reals[i]);
}

// Cleared as it is read, so an error is given once and the next inquiry gets 0.
void answerStatus(int& pendingError) { FUNBLK[1] = std::exchange(pendingError, 0); }

}  // namespace quandel
