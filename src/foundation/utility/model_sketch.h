// model_sketch.h: tells an edited model from another one that came through the same name.
#pragma once
#include <cstdint>
#include <set>
#include <string>
#include <string_view>

namespace quandel {

// A model by a fair choice of its joints: the same ones are chosen from every model that has them.
class ModelSketch {
 public:
  void add(std::string_view joint);  // its name and place
  std::string text() const;

 private:
  std::set<std::uint32_t> chosen_;
};

// Whether two outputs are of one model: what stands for it is the same, or in sketches half of all
// joints of the two.
bool areOfOneModel(std::string_view one, std::string_view other);

}  // namespace quandel
