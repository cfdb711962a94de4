// large_model.h: a formatted Interface File with as many nodes and four-node shells as asked for.
#pragma once
#include <array>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string>
#include <string_view>

// One card of four numbers.
inline void addCard(std::string& text, std::string_view name, const std::array<float, 4>& numbers) {
  char card[80];
  int length = std::snprintf(card, sizeof card, "%-8.8s", std::string(name).c_str());
  for (const float number : numbers) {
    length += std::snprintf(card + length, sizeof card - static_cast<std::size_t>(length), "%16.8E",
                            number);
  }
  text.append(card, static_cast<std::size_t>(length));
  text += '\n';
}

// A file of these cards and the last one.
inline void writeCards(const std::string& path, const std::string& cards) {
  std::ofstream file(path, std::ios::binary);
  file << cards << "IEND                0.00            0.00            0.00            0.00\n";
  if (file.flush()) return;
  std::fprintf(stderr, "writing %s failed\n", path.c_str());
  std::exit(1);
}

// What other programs want to know of a model, too: a material, a thickness and a load at each
// node.
enum class ModelData { Geometry, All };

inline void writeModel(const std::string& path, int count, ModelData data = ModelData::Geometry) {
  constexpr std::size_t blockSize = std::size_t{1} << 20;
  std::ofstream file(path, std::ios::binary);
  std::string text;
  const auto add = [&](std::string_view name, std::array<float, 4> numbers) {
    addCard(text, name, numbers);
    if (text.size() < blockSize) return;
    file << text;
    text.clear();
  };
  const auto real = [](int i) { return static_cast<float>(i); };
  add("IDENT", {1, 1, 3, 0});
  for (int i = 1; i <= count; ++i) add("GNODE", {real(i), real(i), 6, 123456});
  for (int i = 1; i <= count; ++i)
    add("GCOORD", {real(i), real(i) * 0.37F, real(i % 1000) * 0.0123F, -real(i) / 7});
  for (int i = 1; i <= count; ++i) {
    add("GELMNT1", {real(i), real(i), 24, 0});
    add("", {real(i), real(i % count + 1), real((i + 1) % count + 1), real((i + 2) % count + 1)});
  }
  if (data == ModelData::All) {
    add("MISOSEL", {1, 2.1e11F, 0.3F, 7850});
    add("", {0, 1.2e-5F, 0, 0});
    add("GELTH", {1, 0.01F, 0, 0});
    for (int i = 1; i <= count; ++i) {
      add("GELREF1", {real(i), 1, 0, 0});
      add("", {0, 0, 0, 0});
      add("", {1, 0, 0, 0});
    }
    for (int i = 1; i <= count; ++i) {
      add("BNLOAD", {1, 1, 0, 0});
      add("", {real(i), 6, 0, 0});
      add("", {real(i) / -7, 0, 0, 0});
    }
  }
  file << text << "IEND                0.00            0.00            0.00            0.00\n";
  if (file.flush()) return;
  std::fprintf(stderr, "writing %s failed\n", path.c_str());
  std::exit(1);
}
