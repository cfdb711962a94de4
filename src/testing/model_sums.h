// model_sums.h: what a deck and the model written from it must agree in: forces and moments of each
// load case, the mass, and the stiffness of the springs. Tests add up the deck's own cards, and
// compare with what a WrittenModel has.
#pragma once
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <sstream>
#include <string>
#include <vector>

#include "foundation/mathematics/space_vectors.h"

namespace quandel::sums {

using Vector = std::array<double, 3>;

// Half the length of the cross product, so the order of the corners doesn't matter and corners on
// one line give 0.
inline double triangleArea(const Vector& a, const Vector& b, const Vector& c) {
  return length(cross(b - a, c - a)) / 2;
}

// Forces, and moments about the origin.
struct Sum {
  // Both must start at zero, because loads are added to entries that a map has just created.
  Vector force{}, moment{};
  void add(const Vector& at, const Vector& f) {
    force = force + f;
    moment = moment + cross(at, f);
  }
  // A load on the stretch from a to b, whose intensity changes from first to last.
  void addLine(const Vector& a, const Vector& b, const Vector& first, const Vector& last) {
    // The load is split into two triangles with their resultants at the third points. With a span
    // of 6 and intensities 2 and 4, these are 6 at 2 and 12 at 4: a force of 18 and a moment of 60
    // about a.
    const double span = length(b - a);
    add(a + (b - a) * (1.0 / 3), first * (span / 2));  // two triangles
    add(a + (b - a) * (2.0 / 3), last * (span / 2));
  }
  void addTimes(const Sum& other, double factor) {
    force = force + other.force * factor;
    moment = moment + other.moment * factor;
  }
};
using SumsByCase = std::map<int, Sum>;

// found is a copy because [] adds a zero sum for a load case it lacks, which then fails against
// nonzero loads. Only the expected cases are compared. Forces get a tenth of the tolerance for
// moments.
inline void expectSums(const SumsByCase& expected, SumsByCase found, double tolerance) {
  for (const auto& [loadCase, sum] : expected) {
    for (int i = 0; i < 3; ++i) {
      EXPECT_NEAR(found[loadCase].force[i], sum.force[i], tolerance / 10) << "case " << loadCase;
      EXPECT_NEAR(found[loadCase].moment[i], sum.moment[i], tolerance) << "case " << loadCase;
    }
  }
}

// --- cards ----------------------------------------------------------------------------------

inline std::string columns(double value, int width, int decimals) {
  // The width is a minimum, as in printf, so a longer number pushes later columns on; more than 39
  // characters are cut.
  char text[40];
  std::snprintf(text, sizeof text, "%*.*f", width, decimals, value);
  return text;
}
inline void place(std::string& card, std::size_t column, const std::string& text) {
  // Columns count from 1. A short card is first filled with blanks: "AB" at column 9 makes it 10
  // long.
  if (card.size() < column - 1 + text.size()) card.resize(column - 1 + text.size(), ' ');
  card.replace(column - 1, text.size(), text);
}

// --- the model ------------------------------------------------------------------------------

using Records = std::map<std::string, std::vector<std::vector<double>>>;

inline Records recordsOf(const std::string& file) {
  Records records;
  std::istringstream lines(file);
  std::string name;
  for (std::string line; std::getline(lines, line);) {
    // Eight blanks in front mean that the line continues the record before. The file must
    // therefore begin with a named line, or there is no record to add to.
    const bool isNew = !line.starts_with("        ");
    if (isNew) {
      name = line.substr(0, line.find(' '));
      records[name].emplace_back();
    }
    // Numbers are expected in exponent form, so a continuation without an E is taken for text and
    // skipped.
    const bool isText = !isNew && line.find('E') == std::string::npos;
    // Fields of 16 characters follow the first 8; a shorter rest at the end of the line is left
    // out.
    for (std::size_t at = 8; !isText && at + 16 <= line.size(); at += 16)
      records[name].back().push_back(std::strtod(line.substr(at, 16).c_str(), nullptr));
  }
  return records;
}

// The constructor works out geometry and properties once, and loadsOf() and mass() add up from
// them. Lookups with [] give zeros for a number that isn't there, which is also why these methods
// aren't const.
class WrittenModel {
 public:
  explicit WrittenModel(const std::string& file) : records_(recordsOf(file)) {
    // Nodes and offsets come before the elements that use them, and elements before their
    // references. As all records are read by then, their order in the file doesn't matter.
    for (const auto& one : records_["GCOORD"]) nodes_[one[0]] = {one[1], one[2], one[3]};
    for (const auto& one : records_["GECCEN"]) offsets_[one[0]] = {one[1], one[2], one[3]};
    for (const auto& one : records_["GELMNT1"]) {
      constexpr double beam = 15, shell4 = 24, shell3 = 25;
      if (one[2] == beam) ends_[one[1]] = {nodes_[one[4]], nodes_[one[5]]};
      if (one[2] == shell4 || one[2] == shell3) {
        // These references stay valid while nodes_[one[7]] may insert, since a std::map doesn't
        // move its entries.
        const Vector &a = nodes_[one[4]], &b = nodes_[one[5]], &c = nodes_[one[6]];
        // Four corners are split along the diagonal from a to c, which is exact for a flat convex
        // plate.
        plateArea_[one[1]] =
            triangleArea(a, b, c) + (one[2] == shell4 ? triangleArea(a, c, nodes_[one[7]]) : 0);
      }
    }
    for (const auto& one : records_["GELREF1"]) {
      section_[one[0]] = one[8];
      material_[one[0]] = one[1];
      // A list of the ends' offsets follows behind a list of their releases.
      std::size_t next = 12;
      // The releases take two entries, one per end, so the offsets then start at 14 instead of 12.
      if (one[9] == -1) next += 2;
      // The check keeps plates out: [] would give them ends, and mass() would count them as beams.
      for (int end = 0; end < 2 && ends_.contains(one[0]); ++end) {
        // -1 refers to a list with one number per end; any other value holds for both ends, and 0
        // means no offset.
        const double offset = one[10] == -1 ? one[next + end] : one[10];
        if (offset > 0) ends_[one[0]][end] = ends_[one[0]][end] + offsets_[offset];
      }
    }
  }

  const Records& records() const { return records_; }
  SumsByCase loads() { return loadsOf(records_); }
  // Of load records that stand in another file.
  SumsByCase loadsOf(Records& records) {
    SumsByCase sums;
    for (const auto& one : records["BNLOAD"]) {
      Sum& sum = sums[static_cast<int>(one[0])];
      sum.add(nodes_[one[4]], {one[6], one[7], one[8]});
      // The node's own moment comes on top of what its force makes about the origin.
      sum.moment = sum.moment + Vector{one[9], one[10], one[11]};
    }
    for (const auto& one : records["BELOAD1"]) {
      Sum& sum = sums[static_cast<int>(one[0])];
      const auto& [end1, end2] = ends_[one[4]];
      const double span = length(end2 - end1);
      // Fields 5 and 6 are the unloaded lengths at either end: on a span of 10, 2 and 3 leave the
      // load from 2 to 7. The element must be a beam with some length, as span is a divisor.
      const Vector a = end1 + (end2 - end1) * (one[5] / span);
      const Vector b = end2 + (end1 - end2) * (one[6] / span);
      const Vector first{one[9], one[10], one[11]}, last{one[12], one[13], one[14]};
      constexpr double moment = 4;
      if (one[1] == moment) {
        // A distributed moment has no lever arm, so its mean times the loaded length is enough.
        sum.moment = sum.moment + (first + last) * (length(b - a) / 2);
      } else {
        sum.addLine(a, b, first, last);
      }
    }
    return sums;
  }

  double mass() {
    std::map<double, double> area, thickness, density;
    for (const auto& one : records_["GBEAMG"]) area[one[0]] = one[2];
    for (const auto& one : records_["GELTH"]) thickness[one[0]] = one[1];
    for (const auto& one : records_["MISOSEL"]) density[one[0]] = one[3];
    double sum = 0;
    // The ends already include their offsets, so a beam's mass is that of its length between the
    // moved ends.
    for (const auto& [element, ends] : ends_) {
      sum += length(ends[1] - ends[0]) * area[section_[element]] * density[material_[element]];
    }
    for (const auto& [element, size] : plateArea_) {
      sum += size * thickness[section_[element]] * density[material_[element]];
    }
    return sum;
  }

 private:
  Records records_;
  std::map<double, Vector> nodes_, offsets_;
  std::map<double, std::array<Vector, 2>> ends_;
  std::map<double, double> plateArea_, section_, material_;
};

}  // namespace quandel::sums
