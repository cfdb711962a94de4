// text_box.h: the box into which a device fits its own letters.
#pragma once
#include <cstddef>

#include "graphics/drivers/contract/position_mapping.h"

namespace quandel {

// The direction of a vector in degrees, from 0 to below 360 also when it is written with two
// decimals.
float degreesOf(float dx, float dy);

struct TextBox {
  DevicePoint baseline;                     // from the text's start to its end
  float length = 0, cell = 0;               // of the base line, and of each character of it
  float letterWidth = 0, letterHeight = 0;  // without the space around them
  float slant = 0;                          // x shift for each unit of height
  float angle = 0;                          // of the base line, in degrees
  bool visible = false;                     // letters are at least one unit wide and high
};

// From the three points that come before a text and the letter proportions.
TextBox textBoxOf(DevicePoint start, DevicePoint end, DevicePoint topCorner, std::size_t characters,
                  float widthFactor, float heightFactor);

}  // namespace quandel
