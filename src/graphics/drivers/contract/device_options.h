// device_options.h: what a caller asked of the device that is opened next.
#pragma once
#include <array>
#include <span>
#include <string>

namespace quandel {

struct DeviceOptions {
  std::array<int, 20> integers{};
  std::array<float, 20> reals{};
  std::array<std::string, 10> texts;  // a path is never cut; titles have at most 40 characters
};
inline DeviceOptions OPTTAB;

// For drivers, while they start: options from 1 on, as many as asked for.
void OPTGET(std::span<int> INTEGERS, std::span<float> REALS, std::span<std::string> TEXTS);

}  // namespace quandel
