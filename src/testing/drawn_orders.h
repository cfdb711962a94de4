// drawn_orders.h: the orders that the graphics kernel sent, read back from an order-stream file.
//
//   DrawnOrders orders;                 // opens device 8
//   BGNPIC(7); LINE(1, 0, 1); ENDPIC();
//   EXPECT_EQ(orders.texts(), (std::vector<std::string>{"10 7", "5.1 0 0 0", "5.3 1 0 0", "10
//   0"}));
//
// An order reads "class.sub-order argument words": positions and class 4 as reals, texts in quotes,
// the rest as integers. What counts the words in the code is left out.
#pragma once
#include <bit>
#include <cstdint>
#include <cstring>
#include <sstream>
#include <string>
#include <vector>

#include "graphics/plov.h"
#include "testing/temporary_folder.h"

namespace quandel {

class DrawnOrders {
 public:
  DrawnOrders() {
    PLOV();
    setDeviceOption(1, std::string_view(path_));
    setDeviceOption(3, 1);
    NITDEV(8);
  }

  // Ends the file; nothing can be drawn after it. The clear order of the release is left out.
  std::vector<std::string> texts() {
    // A class no driver has marks the end of what was drawn.
    constexpr int endMark = 0x7000000;
    ORDGEN(0, 0, std::vector<std::int32_t>{endMark});
    RLSDEV(8);
    std::vector<std::string> orders;
    const std::vector<std::int32_t> words = fileWords();
    for (std::size_t at = 0; at + 1 < words.size();) {
      if (words[at + 1] == endMark && (words[at] & 255) == 0) break;
      orders.push_back(takeOrder(words, at));
    }
    return orders;
  }

 private:
  std::vector<std::int32_t> fileWords() const {
    std::ifstream file(path_, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(file), {}};
    std::vector<std::int32_t> words(bytes.size() / 4);
    std::memcpy(words.data(), bytes.data(), words.size() * 4);
    // Length, "KPLV", 279 words, length.
    std::vector<std::int32_t> orders;
    for (std::size_t record = 0; record + 282 <= words.size(); record += 282) {
      orders.insert(orders.end(), words.begin() + static_cast<std::ptrdiff_t>(record) + 2,
                    words.begin() + static_cast<std::ptrdiff_t>(record) + 281);
    }
    return orders;
  }

  static std::string takeOrder(const std::vector<std::int32_t>& words, std::size_t& at) {
    const int code = words[at++];
    const int orderClass = code & 15, sub = (code >> 4) & 15, argument = code >> 8;
    const auto next = [&] { return at < words.size() ? words[at++] : 0; };
    std::ostringstream text;
    text << orderClass;
    if (orderClass == 3 || orderClass == 9 || orderClass == 10 || orderClass >= 14) {
      text << " " << (code >> 4);
      if (orderClass >= 14) text << " " << next();
      return text.str();
    }
    text << "." << sub;
    if (orderClass == 4 || orderClass == 5 || orderClass == 6) {
      for (int i = 0; i < (orderClass == 5 ? 3 : argument); ++i) {
        text << " " << std::bit_cast<float>(next());
      }
    } else if (orderClass == 7) {
      std::string letters;
      for (int i = 0; i < (argument + 1) / 2; ++i) {
        const int pair = next();
        letters += static_cast<char>(pair >> 8);
        letters += static_cast<char>(pair & 255);
      }
      letters.resize(static_cast<std::size_t>(argument));
      text << " \"" << letters << "\"";
    } else if (orderClass == 11 || orderClass == 0) {
      for (int i = 0; i < argument; ++i) text << " " << next();
    } else {
      text << " " << argument;
      constexpr int windowWords[] = {2, 0, 0, 0, 1, 0, 0, 4, 3, 0, 0, 0, 0, 0, 0, 0};
      for (int i = 0; orderClass == 2 && i < windowWords[sub]; ++i) text << " " << next();
    }
    return text.str();
  }

  const TestFolder folder_;
  const std::string path_ = folder_.file("orders");
};

}  // namespace quandel
