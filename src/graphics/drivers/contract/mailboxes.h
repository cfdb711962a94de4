// mailboxes.h: where an order or a function stands on its way between the kernel and a driver.
//
// All words are counted from 0. Characters are their own codes (there is no code table), and no
// word holds an address: blocks of memory and windows go by small numbers.
#pragma once
#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <span>

namespace quandel {

template <std::size_t size>
struct WordBlock {
  std::array<std::int32_t, size> words{};

  std::int32_t& operator[](std::size_t word) { return words[word]; }
  std::int32_t operator[](std::size_t word) const { return words[word]; }
  float real(std::size_t word) const { return std::bit_cast<float>(words[word]); }
  void setReal(std::size_t word, float value) { words[word] = std::bit_cast<std::int32_t>(value); }
};

// The order in transit.
//   0      status, from the driver: 0 done, 1 its picture storage is full, others an error
//   1      number of words from word 2 on
//   2      code (orders.h)
//   3 on   argument words, integers or reals (the longest orders reach word 120)
// It is also the data area of function calls: integers 1 to 80 in words 2 to 81, reals 1 to 40 in
// words 82 to 121.
struct OrderBlock : WordBlock<128> {
  static constexpr std::size_t mostIntegers = 80, mostReals = 40;

  std::int32_t& status() { return words[0]; }
  std::int32_t& count() { return words[1]; }
  std::int32_t& code() { return words[2]; }
  std::int32_t code() const { return words[2]; }

  // The argument words from `word` on, to the end of the order: read them in place.
  std::span<const std::int32_t> from(std::size_t word) const {
    const std::size_t end =
        std::min(words.size(), static_cast<std::size_t>(std::max(words[1], 0)) + 2);
    return std::span(words).subspan(std::min(word, end), end - std::min(word, end));
  }

  // Data of function calls, counted from 1.
  std::int32_t& integer(std::size_t number) { return words[number + 1]; }
  float answer(std::size_t number) const { return real(number + 81); }  // the reply reals, RPLREA
  void setAnswer(std::size_t number, float value) { setReal(number + 81, value); }
};
inline OrderBlock ORDBLK;

// The function call in transit: word 0 its character + 256 x argument, word 1 the status
// or a count, the others parameters and answers. "@" brings the integer options 1 to 10 in words 7
// to 16 and takes category, capabilities and flags back in words 4 to 6.
using FunctionBlock = WordBlock<17>;
inline FunctionBlock FUNBLK;

enum class DriverMode {  // DRVMOD: why a driver is called
  initialise = 1,        // sets its state to its defaults, writes nothing
  order = 2,             // carries out the order in ORDBLK
  release = 3,           // writes what waits and closes what it opened
  function = 4,          // performs the function in FUNBLK
};
using DriverEntry = void (*)(DriverMode MODE);

}  // namespace quandel
