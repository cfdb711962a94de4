/*
 * Compares the properties given for a section with those of its shape and tells all differences in
 * one error message. Sizes that are positive in a real section are compared by their ratio, those
 * that may be 0 or negative by their distance, measured against the size of the section. Both
 * loops add to the same list of names, and an empty list means that nothing is told.
 */
#include "converters/section_comparison.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>

#include "foundation/messages/message_library.h"
#include "foundation/sections/beam_sections.h"

namespace quandel {

namespace {

constexpr struct {
  SectionProperty place;
  std::string_view name;
  float factor;  // by which it may differ: programs have formulas of their own for some
} factors[] = {{sectionArea, "area", 1.01F},
               {torsionalConstant, "torsional constant", 2},
               {inertiaY, "moment of inertia about y", 1.01F},
               {inertiaZ, "moment of inertia about z", 1.01F},
               {shearAreaY, "shear area along y", 2},
               {shearAreaZ, "shear area along z", 2}};

// Those that may be 0, or below it, in a plain section: measured by the size of the section.
constexpr struct {
  SectionProperty place;
  std::string_view name;
  float part;  // of that size
} offsets[] = {{productOfInertia, "product of inertia", 0.01F},
               {shearCentreY, "shear centre along y", 0.05F},
               {shearCentreZ, "shear centre along z", 0.05F}};

bool isOther(float own, float there, float factor) {
  return own > 0 && there > 0 && (own > factor * there || there > factor * own);
}

// With three digits.
std::string shortText(float value) {
  // 0 has no logarithm, so it must leave before the next line.
  if (value == 0) return "0";
  // The unit is the place of the third digit: 0.02347 gives floor(-1.63) - 2 = -4, thus 0.0001,
  // and is rounded to 0.0235.
  const double unit = std::pow(10.0, std::floor(std::log10(std::abs(value))) - 2);
  return MessageValue(std::round(value / unit) * unit).plain();
}

}  // namespace

bool tellOtherProperties(int section, std::string_view ownName, std::span<const float> general,
                         std::span<const float> ofShape) {
  std::string names;
  const auto add = [&](std::string_view name, const std::string& difference) {
    names.append(names.empty() ? "" : ", ").append(name).append(" (" + difference + ")");
  };
  for (const auto& [place, name, factor] : factors) {
    if (isOther(general[place], ofShape[place], factor))
      add(name, shortText(general[place] / ofShape[place]) + " times");
  }
  const float inertia = std::max(ofShape[inertiaY], ofShape[inertiaZ]);
  // The radius of gyration, from the larger inertia. Without an area it is 0, and then the
  // slightest distance of a shear centre counts.
  const float radius = ofShape[sectionArea] > 0 ? std::sqrt(inertia / ofShape[sectionArea]) : 0;
  for (const auto& [place, name, part] : offsets) {
    // A product of inertia is measured by an inertia and a shear centre by a length, so that the
    // allowed part doesn't depend on the units.
    const float size = place == productOfInertia
                           ? std::sqrt(std::abs(ofShape[inertiaY] * ofShape[inertiaZ]))
                           : radius;
    if (general[place] != 0 && std::abs(general[place] - ofShape[place]) > part * size)
      add(name, shortText(general[place]) + ", not " + shortText(ofShape[place]));
  }
  if (names.empty()) return false;
  say(asError,
      {"The general properties of section $$$$$$$$ differ from its shape:", "{}.",
       "The file gets its dimensions, which give it others."},
      section, (ownName.empty() ? "" : std::string(ownName) + ": ") + names);
  return true;
}

}  // namespace quandel
