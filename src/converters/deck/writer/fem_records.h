// fem_records.h: the records of the written model, field by field. Most are those of
// kiftool/model_records.h. What has lengths, forces or masses in the output units stands here, in
// double precision: 12500 mm are 12.5 m on the cards.
#pragma once
#include <array>
#include <string_view>
#include <vector>

#include "kiftool/model_records.h"

namespace quandel::deck::fem {

struct IEND {
  static constexpr std::string_view datatype = "IEND";
  static void inOrder(auto&, auto& cells) { cells.unused(4); }
};

struct GCOORD {
  static constexpr std::string_view datatype = "GCOORD";
  int node = 0;
  std::array<double, 3> at{};
  static void inOrder(auto& self, auto& cells) { cells(self.node, self.at); }
};

struct GECCEN {
  static constexpr std::string_view datatype = "GECCEN";
  int number = 0;
  std::array<double, 3> vector{};
  static void inOrder(auto& self, auto& cells) { cells(self.number, self.vector); }
};

struct GELTH {
  static constexpr std::string_view datatype = "GELTH";
  int number = 0;  // of the section
  double thickness = 0;
  static void inOrder(auto& self, auto& cells) { cells(self.number, self.thickness); }
};

struct GBEAMG {
  static constexpr std::string_view datatype = "GBEAMG";
  int number = 0;
  std::array<double, 14> properties{};  // by SectionProperty of beam_sections.h
  static void inOrder(auto& self, auto& cells) {
    cells(self.number);
    cells.unused();
    cells(self.properties);
  }
};

struct MISOSEL {
  static constexpr std::string_view datatype = "MISOSEL";
  int number = 0;
  double youngsModulus = 0, poissonsRatio = 0, density = 0, damping = 0, thermalExpansion = 0;
  double yieldStress = 0;
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.youngsModulus, self.poissonsRatio, self.density, self.damping);
    cells(self.thermalExpansion, 1, self.yieldStress);
  }
};

struct MGSPRNG {
  static constexpr std::string_view datatype = "MGSPRNG";
  int number = 0, freedoms = 6;
  std::array<double, 21> matrix{};  // lower triangle, column by column
  static void inOrder(auto& self, auto& cells) { cells(self.number, self.freedoms, self.matrix); }
};

struct MSHGLSP {
  static constexpr std::string_view datatype = "MSHGLSP";
  int number = 0, form = 1;
  int freedoms1 = 6, freedoms2 = 6;
  std::array<double, 78> matrix{};  // upper triangle, row by row
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.form, self.freedoms1, self.freedoms2, self.matrix);
  }
};

struct BGRAV {
  static constexpr std::string_view datatype = "BGRAV";
  int loadCase = 0;
  std::array<double, 3> acceleration{};
  static void inOrder(auto& self, auto& cells) {
    cells(self.loadCase);
    cells.unused(3);
    cells(self.acceleration);
  }
};

struct BELOAD1 {
  static constexpr std::string_view datatype = "BELOAD1";
  int loadCase = 0;
  int type = 1;  // 1 along a line, 2 concentrated, 4 a moment
  int element = 0;
  double fromEnd1 = 0, fromEnd2 = 0;  // where it begins and ends
  std::array<float, 3> first{}, last{};
  static void inOrder(auto& self, auto& cells) {
    cells(self.loadCase, self.type);
    cells.unused(2);
    cells(self.element, self.fromEnd1, self.fromEnd2, 6);
    cells.unused();
    cells(self.first, self.last);
  }
};

// --- concepts: a member with its segments. They tell their length first ------------------------

struct SCONCEPT {
  static constexpr std::string_view datatype = "SCONCEPT";
  enum Kind { segment = 2, member = 7 };
  enum Form { usual = 0, cone = 3 };
  int number = 0;
  int kind = member, form = usual;
  int parent = 0;             // the member of a segment
  std::vector<int> segments;  // of a member
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.kind, self.form, self.parent);
    cells.count(self.segments);
    cells.unused();
    cells.list(self.segments);
  }
};

// The element that a segment became.
struct SCONMESH {
  static constexpr std::string_view datatype = "SCONMESH";
  int number = 0, element = 0;
  static void inOrder(auto& self, auto& cells) { cells(self.number, 1, 2, 1, self.element); }
};

// Which concepts have properties, and of which kind.
struct SCONPLIS {
  static constexpr std::string_view datatype = "SCONPLIS";
  int number = 0, properties = 0;
  static void inOrder(auto& self, auto& cells) { cells(self.number, 1, 1, self.properties); }
};
struct SPROSELE {
  static constexpr std::string_view datatype = "SPROSELE";
  int number = 0, properties = 0;
  static void inOrder(auto& self, auto& cells) { cells(self.number, 1, 6, self.properties); }
};

// Code-check data of a concept: pairs of a parameter's code and its value.
struct SPROCODE {
  static constexpr std::string_view datatype = "SPROCODE";
  int length = 0;  // with the zeros that fill its last card
  int number = 0, count = 0;
  std::vector<double> parameters;
  static void inOrder(auto& self, auto& cells) {
    cells(self.length, self.number, self.count);
    cells.list(self.parameters);
  }
};

}  // namespace quandel::deck::fem
