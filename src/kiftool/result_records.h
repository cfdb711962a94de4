// result_records.h: the records of result cases and of results, field by field; used like those of
// models and loads (kiftool/model_records.h).
#pragma once
#include <array>
#include <string_view>
#include <vector>

#include "database/results/case_attributes.h"
#include "kiftool/model_records.h"
#include "kiftool/result_definitions.h"

namespace quandel {

// --- cases -------------------------------------------------------------------------------

// What sets a case apart from others of its number, with a code of case_attributes.h.
struct CaseAttribute {
  int code = 0;
  int number = 0;  // its occurrence
  float value = 0;
  bool operator==(const CaseAttribute&) const = default;
};

struct RDRESREF {
  static constexpr std::string_view datatype = "RDRESREF";
  static constexpr int combined = 100;  // is added to the type of analysis
  int reference = 0;                    // by which other records know the result case
  int run = 0, number = 0;              // by which users know it
  int analysis = 0;                     // 0 to 10, or 100 more
  int complexFlag = 0;                  // 0 real, 1 complex
  std::vector<CaseAttribute> attributes;
  bool isCombined() const { return analysis >= combined; }
  int analysisType() const { return isCombined() ? analysis - combined : analysis; }
  // Forced harmonic or quasi-static: the answer to a wave, which other records may tell.
  bool isOfWave() const { return analysis == 2 || analysis == 6; }
  static void inOrder(auto& self, auto& cells) {
    cells(self.reference, self.run, self.number, self.analysis, self.complexFlag);
    cells.count(self.attributes, 3);
    for (auto& attribute : self.attributes)
      cells(attribute.code, attribute.number, attribute.value);
  }
};

// The basic cases of a combined one.
struct RDRESCMB {
  static constexpr std::string_view datatype = "RDRESCMB";
  int reference = 0;
  int complexFlag = 0;
  std::vector<BasicCase> cases;
  static void inOrder(auto& self, auto& cells) {
    cells(self.reference, self.complexFlag);
    cells.count(self.cases, 3);
    for (auto& basic : self.cases) cells(basic.reference, basic.factor, basic.phase);
  }
};

// The load cases behind a result case.
struct RBLODCMB {
  static constexpr std::string_view datatype = "RBLODCMB";
  int reference = 0;
  int complexFlag = 0;
  std::vector<BasicCase> loads;  // their references are load cases
  static void inOrder(auto& self, auto& cells) {
    cells(self.reference, self.complexFlag);
    cells.count(self.loads, 3);
    for (auto& load : self.loads) cells(load.reference, load.factor, load.phase);
  }
};

// A load case of waves.
struct WDRESREF {
  static constexpr std::string_view datatype = "WDRESREF";
  int reference = 0;  // and load-case number
  int pairs = 1;      // of number and value in each attribute; the first one counts
  std::vector<CaseAttribute> attributes;
  static void inOrder(auto& self, auto& cells) {
    cells(self.reference, self.pairs);
    const std::size_t further = std::max(self.pairs, 1) - 1;
    cells.count(self.attributes, 3 + 2 * further);
    for (auto& attribute : self.attributes) {
      cells(attribute.code, attribute.number, attribute.value);
      cells.unused(2 * further);
    }
  }
};

// --- definitions -------------------------------------------------------------------------

// The components that results of nodes or elements have.
struct ResultComponents {
  int reference = 0;
  std::vector<int> codes;
  static void inOrder(auto& self, auto& cells) {
    cells(self.reference);
    cells.count(self.codes);
    cells.list(self.codes);
  }
};
struct RDNODRES : ResultComponents {
  static constexpr std::string_view datatype = "RDNODRES";
};
struct RDSTRESS : ResultComponents {
  static constexpr std::string_view datatype = "RDSTRESS";
};
struct RDFORCES : ResultComponents {
  static constexpr std::string_view datatype = "RDFORCES";
};

// Where an element's result points lie, on a regular grid that may have places without one.
struct RDPOINTS {
  static constexpr std::string_view datatype = "RDPOINTS";
  struct Place {
    int point = -1;  // -1: none
    std::array<float, 3> coordinates{};
  };
  using Axes = std::array<float, 9>;
  int layout = 1;  // of several that an element can have
  int element = 0;
  int coordinateSet = 0;  // of RDIELCOR
  int elementType = 0;
  int points = 0;
  int grid = 0;  // 10000 a + 100 b + c for a x b x c places
  std::vector<Place> places;
  std::vector<Axes> axes;  // none, one system for all points, or one for each
  static void inOrder(auto& self, auto& cells) {
    cells(self.layout, self.element, self.coordinateSet, self.elementType, self.points, self.grid);
    cells.count(self.axes, 9);
    cells.unused();
    cells.size(self.places, (self.grid / 10000) * (self.grid / 100 % 100) * (self.grid % 100));
    for (auto& place : self.places) {
      cells(place.point);
      if (place.point >= 0) cells(place.coordinates);
    }
    for (auto& system : self.axes) cells(system);
  }
};

// --- values ------------------------------------------------------------------------------
//
// The imaginary part of a complex value stands behind its real part.

struct NodeValues {
  int resultCase = 0;  // its reference
  int node = 0;
  int components = 0;  // of RDNODRES
  int hasOwnAxes = 0;
  std::vector<float> values;
  static void inOrder(auto& self, auto& cells) {
    cells(self.resultCase, self.node, self.components, self.hasOwnAxes);
    cells.all(self.values);
  }
};
struct RVNODDIS : NodeValues {
  static constexpr std::string_view datatype = "RVNODDIS";
};

struct ElementValues {
  int resultCase = 0;
  int element = 0;
  int layout = 1;             // of RDPOINTS
  int components = 0;         // of RDSTRESS, RDFORCES and the like
  std::vector<float> values;  // point by point
  static void inOrder(auto& self, auto& cells) {
    cells(self.resultCase, self.element, self.layout, self.components);
    cells.all(self.values);
  }
};
struct RVSTRESS : ElementValues {
  static constexpr std::string_view datatype = "RVSTRESS";
};
struct RVFORCES : ElementValues {
  static constexpr std::string_view datatype = "RVFORCES";
};

}  // namespace quandel
