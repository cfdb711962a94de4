// write_files.h: WRITE.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

[[nodiscard]] int KIFOPW(int& TYPE, std::string& PREFIX);
[[nodiscard]] int KIFWRI(int TYPE, std::string_view PREFIX);
[[nodiscard]] int SELONE(int UNIT);                 // model and loads of one superelement

}  // namespace quandel
