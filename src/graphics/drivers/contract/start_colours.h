// start_colours.h: the colours that every device begins with.
#pragma once
#include <array>

#include "graphics/drivers/contract/driver_contract.h"

namespace quandel {

// Indexes 0 to 15; the screen has the last four as well.
inline constexpr std::array<ColourTriple, 20> startColours = {{
    {255, 255, 255},  // background
    {0, 0, 0},       {255, 0, 0},     {0, 255, 0},     {0, 0, 255},     {0, 255, 255},
    {255, 0, 255},   {255, 255, 0},   {219, 147, 112}, {35, 107, 142},  {255, 127, 0},
    {219, 112, 219}, {204, 127, 50},  {204, 50, 50},   {142, 35, 107},  {165, 42, 42},
    {0, 0, 0},       {192, 192, 192}, {128, 128, 128}, {255, 255, 255},
}};
inline constexpr int fileColours = 16;

}  // namespace quandel
