// model_records.h: the records of models and loads, field by field.
//
// Each struct has the name of its datatype and tells its fields once, in the order of the record
// behind number 1, the length; docs/records.md says more of each. Reading: unpack(record, node),
// or recordAs<GNODE>(record). Writing: pack(node, record), or RecordWriter::store
// (kiftool/record_writer.h). Whoever reads many records keeps one struct and unpacks into it, so
// that its lists keep their memory.
//
// READ goes by the same fields when it looks whether a record has all its cards
// (kiftool/model_faults.h).
#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

#include "database/results/record.h"
#include "foundation/elements/element_types.h"

namespace quandel {

template <class... Types>
struct RecordStructs {
  template <class Type>
  static constexpr bool have = (std::is_same_v<Type, Types> || ...);
};
// All of this header and of result_records.h. One that is missing here can't be unpacked.
using AllRecords = RecordStructs<
    struct IDENT, struct HIERARCH, struct GNODE, struct GCOORD, struct BNBCD, struct BNDOF,
    struct BNMASS, struct BLDEP, struct GELMNT1, struct GELREF1, struct GECCEN, struct GUNIVEC,
    struct BNTRCOS, struct BELFIX, struct MTRSOL, struct GELTH, struct GBEAMG, struct GPIPE,
    struct GIORH, struct GIORHR, struct GUSYI, struct GBOX, struct GBARM, struct GCHAN,
    struct GCHANR, struct GLSEC, struct GLSECR, struct GTONP, struct GDOBO, struct MISOSEL,
    struct MORSMEL, struct MORSSOL, struct MGSPRNG, struct MGDAMP, struct MGMASS, struct MSHGLSP,
    struct MGLDAMP, struct MGLMASS, struct MAXSPR, struct MAXDMP, struct GSETMEMB, struct BGRAV,
    struct BRIGAC, struct BNLOAD, struct BNDISPL, struct BNACCLO, struct BELOAD1, struct BELLO2,
    struct BEUSLO, struct BEISTE, struct RDRESREF, struct RDRESCMB, struct RBLODCMB,
    struct WDRESREF, struct RDNODRES, struct RDSTRESS, struct RDFORCES, struct RDPOINTS,
    struct RVNODDIS, struct RVSTRESS, struct RVFORCES>;

// Takes fields out of a record in their order. What lies behind its end reads as 0; a list is never
// longer than what the record has behind its count.
class RecordUnpacker {
 public:
  explicit RecordUnpacker(std::span<const float> numbers) : numbers_(numbers) {}

  template <class... Fields>
  void operator()(Fields&... fields) {
    (take(fields), ...);
  }
  void unused(std::size_t count = 1) { at_ += count; }
  void mayEnd() {  // what follows is 0 when it is missing
    if (at_ <= numbers_.size()) end_ = at_;
  }
  template <class Value>
  void count(std::vector<Value>& list, std::size_t numbersEach = 1) {  // the list comes later
    int size = 0;
    take(size);
    this->size(list, size, numbersEach);
  }
  template <class Value>
  void size(std::vector<Value>& list, int size, std::size_t numbersEach = 1) {  // that is known
    const auto wanted = static_cast<std::size_t>(std::max(size, 0));
    list.resize(std::min(wanted, left() / numbersEach));
    isCut_ = isCut_ || list.size() < wanted;
  }
  template <class Value>
  void list(std::vector<Value>& list) {
    for (Value& value : list) take(value);
  }
  template <class Value>
  void list(std::vector<Value>& list, std::size_t size) {  // of a size that is no number of a file
    list.resize(size);
    this->list(list);
  }
  template <class Value>
  void rest(std::vector<Value>& list) {  // without the zeros that fill its last card
    std::size_t size = left();
    while (size > 0 && numbers_[at_ + size - 1] == 0) --size;
    this->list(list, size);
  }
  template <class Value>
  void all(std::vector<Value>& list) {  // the rest, of which zeros count
    this->list(list, left());
  }
  bool hadAll() const {
    if (!isCut_ && at_ <= numbers_.size()) return true;
    const auto behindEnd = numbers_.subspan(end_);
    return end_ > 0 && std::ranges::count(behindEnd, 0.0F) == std::ssize(behindEnd);
  }

 private:
  std::size_t left() const { return at_ < numbers_.size() ? numbers_.size() - at_ : 0; }
  float next() {
    const std::size_t at = at_++;
    return at < numbers_.size() ? numbers_[at] : 0.0F;
  }
  void take(float& value) { value = next(); }
  void take(int& value) { value = nearestInteger(next()); }
  template <class Value, std::size_t N>
  void take(std::array<Value, N>& values) {
    for (Value& value : values) take(value);
  }

  std::span<const float> numbers_;
  std::size_t at_ = 1;   // from 0: number 2
  std::size_t end_ = 0;  // where the record may end, 0: nowhere yet
  bool isCut_ = false;   // within a list
};

// Puts fields into a record in their order.
class RecordPacker {
 public:
  explicit RecordPacker(Record& record) : record_(record) {}

  template <class... Fields>
  void operator()(const Fields&... fields) {
    (put(fields), ...);
  }
  void unused(std::size_t count = 1) {
    for (; count > 0; --count) put(0.0F);
  }
  void mayEnd() {}
  template <class Value>
  void count(const std::vector<Value>& list, std::size_t = 1) {
    put(static_cast<int>(list.size()));
  }
  template <class Value>
  void size(const std::vector<Value>&, int) {}
  template <class Value>
  void list(const std::vector<Value>& list) {
    for (const Value& value : list) put(value);
  }
  template <class Value>
  void list(const std::vector<Value>& list, std::size_t size) {  // 0 for those that it lacks
    if (size == 0) return;
    this->list(list);
    for (std::size_t i = list.size(); i < size; ++i) put(0.0F);
  }
  template <class Value>
  void rest(const std::vector<Value>& list) {
    this->list(list);
  }
  template <class Value>
  void all(const std::vector<Value>& list) {
    this->list(list);
  }
  bool finish() {  // writes the length; false when an integer was too large for a record
    record_.set(1, static_cast<double>(length_));
    return isExact_;
  }

 private:
  void put(float value) { record_.set(++length_, value); }
  void put(int value) {
    isExact_ = isExact_ && static_cast<double>(static_cast<float>(value)) == value;
    put(static_cast<float>(value));
  }
  template <class Value, std::size_t N>
  void put(const std::array<Value, N>& values) {
    for (const Value& value : values) put(value);
  }

  Record& record_;
  std::size_t length_ = 1;
  bool isExact_ = true;
};

// The record without the room behind it.
inline std::span<const float> numbersOf(const Record& record) {
  const auto length = static_cast<std::size_t>(std::max(record.length(), 0));
  return record.cells().first(std::min(length, record.capacity()));
}

// False when the record ends before its fields do.
template <class Type>
bool unpack(std::span<const float> numbers, Type& fields) {
  static_assert(AllRecords::have<Type>, "AllRecords lacks this one: READ would not see it cut");
  RecordUnpacker unpacker(numbers);
  Type::inOrder(fields, unpacker);
  return unpacker.hadAll();
}
template <class Type>
bool unpack(const Record& record, Type& fields) {
  return unpack(numbersOf(record), fields);
}
template <class Type>
Type recordAs(const Record& record) {
  Type fields;
  unpack(record, fields);
  return fields;
}
// The record's length is its number 1; it may have room behind. False when an integer is too large
// for a record to tell it exactly (16,777,216 and some larger ones are the last that it can).
template <class Type>
[[nodiscard]] bool pack(const Type& fields, Record& record) {
  RecordPacker packer(record);
  Type::inOrder(fields, packer);
  return packer.finish();
}

// --- superelements ----------------------------------------------------------------------

struct IDENT {
  static constexpr std::string_view datatype = "IDENT";
  int level = 1;
  int type = 1;  // of the superelement, which names its files: T1, L1, R1
  static void inOrder(auto& self, auto& cells) {
    cells(self.level, self.type);
    cells.unused(2);
  }
};

// A superelement's place in the model. The top one has reference 1.
struct HIERARCH {
  static constexpr std::string_view datatype = "HIERARCH";
  int reference = 0;
  int type = 0, index = 0;  // the same type may be there several times
  int level = 0;            // 1 of elements, above it of superelements
  int transformation = 0;   // of HSUPTRAN
  int parent = 0;           // reference of the one that it is part of
  std::vector<int> subordinates;
  static void inOrder(auto& self, auto& cells) {
    cells(self.reference, self.type, self.index, self.level, self.transformation, self.parent);
    cells.count(self.subordinates);
    cells.list(self.subordinates);
  }
};

// --- nodes -------------------------------------------------------------------------------
//
// `number` is what the user calls a node or an element; `internal`, from 1 without gaps, is what
// other records call it.

struct GNODE {
  static constexpr std::string_view datatype = "GNODE";
  int number = 0, internal = 0;
  int freedoms = 6;         // degrees of freedom
  int directions = 123456;  // a digit for each
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.internal, self.freedoms, self.directions);
  }
};

struct GCOORD {
  static constexpr std::string_view datatype = "GCOORD";
  int node = 0;  // internal, here and below
  float x = 0, y = 0, z = 0;
  static void inOrder(auto& self, auto& cells) { cells(self.node, self.x, self.y, self.z); }
};

enum BoundaryCode { freeFreedom, fixedFreedom, prescribedFreedom, dependentFreedom, superFreedom };
struct BNBCD {
  static constexpr std::string_view datatype = "BNBCD";
  int node = 0;
  std::vector<int> codes;  // a BoundaryCode for each degree of freedom
  static void inOrder(auto& self, auto& cells) {
    cells(self.node);
    cells.count(self.codes);
    cells.list(self.codes);
  }
};

// The axes that a node's degrees of freedom have: numbers of BNTRCOS, 0 the global ones.
struct BNDOF {
  static constexpr std::string_view datatype = "BNDOF";
  int node = 0;
  int translationAxes = 0, rotationAxes = 0;
  static void inOrder(auto& self, auto& cells) {
    cells(self.node, self.translationAxes, self.rotationAxes);
    cells.unused();
  }
};

struct BNMASS {
  static constexpr std::string_view datatype = "BNMASS";
  int node = 0;
  std::vector<float> masses;  // one for each degree of freedom
  static void inOrder(auto& self, auto& cells) {
    cells(self.node);
    cells.count(self.masses);
    cells.list(self.masses);
  }
};

// A node that follows another one: its freedom = the sum of factor x the other's freedom.
struct BLDEP {
  static constexpr std::string_view datatype = "BLDEP";
  struct Term {
    int dependentFreedom = 0, independentFreedom = 0;  // 1 to 6
    float factor = 0;
  };
  int dependentNode = 0, independentNode = 0;
  int dependentFreedoms = 0;  // that have at least one term
  std::vector<Term> terms;
  static void inOrder(auto& self, auto& cells) {
    cells(self.dependentNode, self.independentNode, self.dependentFreedoms);
    cells.count(self.terms);
    for (auto& term : self.terms) {
      cells(term.dependentFreedom, term.independentFreedom, term.factor);
      cells.unused();
    }
  }
};

// --- elements ----------------------------------------------------------------------------

struct GELMNT1 {
  static constexpr std::string_view datatype = "GELMNT1";
  int number = 0, internal = 0;
  int type = 0;            // foundation/elements/element_types.h
  int additionalType = 0;  // of a type's variants, 0 the plain one
  std::vector<int> nodes;  // as many as the type has, 0 where there is none
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.internal, self.type, self.additionalType);
    int size = 0;
    if (ELTNND(self.type, size) == 0 && size > 0)
      cells.list(self.nodes, static_cast<std::size_t>(size));
    else
      cells.rest(self.nodes);
  }
};

// Numbers of the records that describe an element.
struct GELREF1 {
  static constexpr std::string_view datatype = "GELREF1";
  // One number for the whole element or, with `common` -1, one for each node.
  struct Reference {
    int common = 0;
    std::vector<int> perNode;
    bool isPerNode() const { return common == -1; }
    int at(std::size_t place) const {  // place in GELMNT1::nodes
      return !isPerNode() ? common : place < perNode.size() ? perNode[place] : 0;
    }
    // A list that tells the same for all nodes is one number.
    void joinEqual() {
      if (!isPerNode() || perNode.empty() || perNode.front() == -1) return;
      if (std::ranges::count(perNode, perNode.front()) != std::ssize(perNode)) return;
      common = perNode.front();
      perNode.clear();
    }
  };
  int element = 0;  // internal
  int material = 0;
  std::array<int, 6> further{};  // 0 in all that QUANDEL writes
  Reference section, fixation, eccentricity, axes;
  static void inOrder(auto& self, auto& cells) {
    cells(self.element, self.material, self.further);
    cells(self.section.common, self.fixation.common, self.eccentricity.common, self.axes.common);
    for (auto* reference : {&self.section, &self.fixation, &self.eccentricity, &self.axes}) {
      cells.list(reference->perNode, reference->isPerNode() ? reference->perNode.size() : 0);
    }
  }
};
// The record alone does not tell how long its lists are: they have a number for each node.
bool unpack(std::span<const float> numbers, GELREF1& references) = delete;
bool unpack(const Record& record, GELREF1& references) = delete;
inline bool unpack(std::span<const float> numbers, std::size_t nodes, GELREF1& references) {
  std::size_t at = 9;  // from 0: number 10
  for (GELREF1::Reference* reference :
       {&references.section, &references.fixation, &references.eccentricity, &references.axes}) {
    const bool hasList = at < numbers.size() && nearestInteger(numbers[at]) == -1;
    reference->perNode.resize(hasList ? nodes : 0);
    ++at;
  }
  const bool hadAll = unpack<GELREF1>(numbers, references);
  for (GELREF1::Reference* reference :
       {&references.section, &references.fixation, &references.eccentricity, &references.axes}) {
    reference->joinEqual();
  }
  return hadAll;
}
inline bool unpack(const Record& record, std::size_t nodes, GELREF1& references) {
  return unpack(numbersOf(record), nodes, references);
}

// The offset of an element's end from its node, along the global axes.
struct GECCEN {
  static constexpr std::string_view datatype = "GECCEN";
  int number = 0;
  std::array<float, 3> vector{};
  static void inOrder(auto& self, auto& cells) { cells(self.number, self.vector); }
};

// The direction of a beam's local z axis.
struct GUNIVEC {
  static constexpr std::string_view datatype = "GUNIVEC";
  int number = 0;  // among those of BNTRCOS
  std::array<float, 3> vector{};
  static void inOrder(auto& self, auto& cells) { cells(self.number, self.vector); }
};

struct BNTRCOS {
  static constexpr std::string_view datatype = "BNTRCOS";
  int number = 0;
  std::array<float, 9> cosines{};
  static void inOrder(auto& self, auto& cells) { cells(self.number, self.cosines); }
};

// How an element's end holds to its node.
struct BELFIX {
  static constexpr std::string_view datatype = "BELFIX";
  int number = 0;
  int option = 1;  // 1: a value is the degree of fixation, 1 fixed, 0 free; 2: a spring, -1 fixed
  int axes = 0;    // of the values, 0 the element's own
  std::array<float, 6> values{};
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.option, self.axes);
    cells.unused();
    cells(self.values);
  }
};

// The axes of a solid element's material.
struct MTRSOL {
  static constexpr std::string_view datatype = "MTRSOL";
  int element = 0;  // internal
  int axes = 0;
  static void inOrder(auto& self, auto& cells) { cells(self.element, self.axes); }
};

// --- sections ----------------------------------------------------------------------------
//
// Their dimensions stand as SECPIP and its like want them (foundation/sections/beam_sections.h):
// sectionFields gives them the packed record.

inline std::span<const float> sectionFields(const Record& record) {
  const std::span<const float> numbers = numbersOf(record);
  return numbers.subspan(std::min<std::size_t>(numbers.size(), 2));
}

struct GELTH {
  static constexpr std::string_view datatype = "GELTH";
  int number = 0;  // of the section, here and below
  float thickness = 0;
  static void inOrder(auto& self, auto& cells) { cells(self.number, self.thickness); }
};

struct GBEAMG {
  static constexpr std::string_view datatype = "GBEAMG";
  int number = 0;
  std::array<float, 14> properties{};  // by SectionProperty of beam_sections.h, sectionArea first
  static void inOrder(auto& self, auto& cells) {
    constexpr std::size_t ofTrusses = 1, usual = 10;
    cells(self.number);
    cells.unused();
    for (std::size_t i = 0; i < self.properties.size(); ++i) {
      if (i == ofTrusses || i == usual) cells.mayEnd();
      cells(self.properties[i]);
    }
  }
};

struct GPIPE {
  static constexpr std::string_view datatype = "GPIPE";
  int number = 0;
  float innerDiameter = 0, outerDiameter = 0, thickness = 0;
  float shearFactorY = 1, shearFactorZ = 1;
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.innerDiameter, self.outerDiameter, self.thickness);
    cells(self.shearFactorY, self.shearFactorZ);
  }
  // Many records have a wall thickness and an inner diameter of 0. One that fits the wall keeps its
  // digits.
  float insideDiameter() const {
    const float byWall = std::max(0.0F, outerDiameter - 2 * thickness);
    const bool fits = std::abs(byWall - innerDiameter) <= 1E-6F * outerDiameter;
    return thickness > 0 && !fits ? byWall : innerDiameter;
  }
};

struct GIORH {
  static constexpr std::string_view datatype = "GIORH";
  int number = 0;
  float height = 0, webThickness = 0;
  float topWidth = 0, topThickness = 0, bottomWidth = 0, bottomThickness = 0;  // of the flanges
  float shearFactorY = 1, shearFactorZ = 1;
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.height, self.webThickness, self.topWidth, self.topThickness);
    cells(self.bottomWidth, self.bottomThickness, self.shearFactorY, self.shearFactorZ);
  }
};
// The same with rounded inner corners.
struct GIORHR : GIORH {
  static constexpr std::string_view datatype = "GIORHR";
  float topRadius = 0, bottomRadius = 0;
  static void inOrder(auto& self, auto& cells) {
    GIORH::inOrder(self, cells);
    cells(self.topRadius, self.bottomRadius);
  }
};

struct GUSYI {
  static constexpr std::string_view datatype = "GUSYI";
  int number = 0;
  float height = 0, webThickness = 0;
  // Width of each flange, its part on the reference side of the web, and its thickness.
  float topWidth = 0, topSideWidth = 0, topThickness = 0;
  float bottomWidth = 0, bottomSideWidth = 0, bottomThickness = 0;
  float shearFactorY = 1, shearFactorZ = 1;
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.height, self.webThickness);
    cells(self.topWidth, self.topSideWidth, self.topThickness);
    cells(self.bottomWidth, self.bottomSideWidth, self.bottomThickness);
    cells(self.shearFactorY, self.shearFactorZ);
  }
};

struct GBOX {
  static constexpr std::string_view datatype = "GBOX";
  int number = 0;
  float height = 0, sideThickness = 0, bottomThickness = 0, topThickness = 0, width = 0;
  float shearFactorY = 1, shearFactorZ = 1;
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.height, self.sideThickness, self.bottomThickness, self.topThickness);
    cells(self.width, self.shearFactorY, self.shearFactorZ);
  }
};

struct GBARM {
  static constexpr std::string_view datatype = "GBARM";
  int number = 0;
  float height = 0, topWidth = 0, bottomWidth = 0;
  float shearFactorY = 1, shearFactorZ = 1;
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.height, self.topWidth, self.bottomWidth);
    cells(self.shearFactorY, self.shearFactorZ);
  }
};

struct GCHAN {
  static constexpr std::string_view datatype = "GCHAN";
  int number = 0;
  float height = 0, webThickness = 0, flangeWidth = 0, flangeThickness = 0;
  float shearFactorY = 1, shearFactorZ = 1;
  int isMirrored = 0;  // 1: its flanges point the other way along y
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.height, self.webThickness, self.flangeWidth, self.flangeThickness);
    cells(self.shearFactorY, self.shearFactorZ);
    cells.unused();
    cells(self.isMirrored);
  }
};
struct GCHANR : GCHAN {
  static constexpr std::string_view datatype = "GCHANR";
  float radius = 0;
  static void inOrder(auto& self, auto& cells) {
    GCHAN::inOrder(self, cells);
    cells(self.radius);
  }
};

struct GLSEC {
  static constexpr std::string_view datatype = "GLSEC";
  int number = 0;
  float height = 0, webThickness = 0, flangeWidth = 0, flangeThickness = 0;
  float shearFactorY = 1, shearFactorZ = 1;
  int isMirrored = 0;
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.height, self.webThickness, self.flangeWidth, self.flangeThickness);
    cells(self.shearFactorY, self.shearFactorZ, self.isMirrored);
  }
};
struct GLSECR : GLSEC {
  static constexpr std::string_view datatype = "GLSECR";
  float radius = 0;
  static void inOrder(auto& self, auto& cells) {
    GLSEC::inOrder(self, cells);
    cells(self.radius);
  }
};

// T on plate.
struct GTONP {
  static constexpr std::string_view datatype = "GTONP";
  int number = 0;
  std::array<float, 6> dimensions{};
  float shearFactorY = 1, shearFactorZ = 1;
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.dimensions, self.shearFactorY, self.shearFactorZ);
  }
};

// Double bottom.
struct GDOBO {
  static constexpr std::string_view datatype = "GDOBO";
  int number = 0;
  std::array<float, 5> dimensions{};
  float shearFactorY = 1, shearFactorZ = 1;
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.dimensions, self.shearFactorY, self.shearFactorZ);
  }
};

// --- materials ---------------------------------------------------------------------------

struct MISOSEL {
  static constexpr std::string_view datatype = "MISOSEL";
  int number = 0;  // of the material, here and below
  float youngsModulus = 0, poissonsRatio = 0, density = 0, damping = 0, thermalExpansion = 0;
  std::vector<float> further;  // 1 and the yield stress, where it is known
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.youngsModulus, self.poissonsRatio, self.density);
    cells.mayEnd();
    cells(self.damping, self.thermalExpansion);
    cells.rest(self.further);
  }
};

// Anisotropic, for membranes.
struct MORSMEL {
  static constexpr std::string_view datatype = "MORSMEL";
  int number = 0;
  std::array<float, 3> direction{1, 0, 0};  // of the material's x axis
  float density = 0;
  std::array<float, 6> matrix{};  // lower triangle, row by row
  std::array<float, 2> further{};
  std::array<float, 2> damping{}, thermalExpansion{};
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.direction, self.density, self.matrix);
    cells.mayEnd();
    cells(self.further, self.damping, self.thermalExpansion);
  }
};

// Anisotropic, for solids.
struct MORSSOL {
  static constexpr std::string_view datatype = "MORSSOL";
  int number = 0;
  float density = 0;
  std::array<float, 21> matrix{};  // a triangle of the 6 x 6 matrix
  std::array<float, 3> damping{}, thermalExpansion{};
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.density, self.matrix);
    cells.mayEnd();
    cells(self.damping, self.thermalExpansion);
    cells.unused();
  }
};

// Springs, dampers and masses of one node: the same layout under three names.
struct NodeMatrix {
  int number = 0;
  int freedoms = 6;
  std::vector<float> matrix;  // lower triangle, column by column: 11, 21, 31 ... 22, 32 ...
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.freedoms);
    cells.list(self.matrix, triangle(self.freedoms));
  }
  static std::size_t triangle(int rows) {  // how many numbers it has; of at most 12 rows
    const auto size = static_cast<std::size_t>(std::clamp(rows, 0, 12));
    return size * (size + 1) / 2;
  }
};
struct MGSPRNG : NodeMatrix {
  static constexpr std::string_view datatype = "MGSPRNG";
};
struct MGDAMP : NodeMatrix {
  static constexpr std::string_view datatype = "MGDAMP";
};
struct MGMASS : NodeMatrix {
  static constexpr std::string_view datatype = "MGMASS";
};

// The same between two nodes.
struct TwoNodeMatrix {
  int number = 0;
  int form = 1;
  int freedoms1 = 6, freedoms2 = 6;  // of each node
  std::vector<float> matrix;         // a triangle of freedoms1 + freedoms2 rows
  static void inOrder(auto& self, auto& cells) {
    cells(self.number, self.form, self.freedoms1, self.freedoms2);
    const int rows = std::clamp(self.freedoms1, 0, 6) + std::clamp(self.freedoms2, 0, 6);
    cells.list(self.matrix, NodeMatrix::triangle(rows));
  }
};
struct MSHGLSP : TwoNodeMatrix {
  static constexpr std::string_view datatype = "MSHGLSP";
};
struct MGLDAMP : TwoNodeMatrix {
  static constexpr std::string_view datatype = "MGLDAMP";
};
struct MGLMASS : TwoNodeMatrix {
  static constexpr std::string_view datatype = "MGLMASS";
};

struct MAXSPR {
  static constexpr std::string_view datatype = "MAXSPR";
  int number = 0;
  float stiffness = 0;
  static void inOrder(auto& self, auto& cells) { cells(self.number, self.stiffness); }
};
struct MAXDMP {
  static constexpr std::string_view datatype = "MAXDMP";
  int number = 0;
  float damping = 0;
  static void inOrder(auto& self, auto& cells) { cells(self.number, self.damping); }
};

// --- sets --------------------------------------------------------------------------------

enum SetKind { setOfNodes = 1, setOfElements = 2 };
// A part of a set; TDSETNAM has its name.
struct GSETMEMB {
  static constexpr std::string_view datatype = "GSETMEMB";
  static constexpr std::size_t longestPart = 1000;  // members, of those that QUANDEL writes
  int set = 0;
  int part = 1;  // 1, 2 ... within the set
  int kind = setOfElements;
  std::vector<int> members;  // internal numbers
  static void inOrder(auto& self, auto& cells) {
    cells(self.set, self.part, self.kind);
    cells.unused();
    cells.rest(self.members);
  }
};

// --- loads -------------------------------------------------------------------------------
//
// A complex load has imaginary parts behind the real ones, as many.

struct BGRAV {
  static constexpr std::string_view datatype = "BGRAV";
  int loadCase = 0;
  int onStiffEnds = 0;  // not 0: on the rigid end pieces of beams, too
  std::array<float, 3> acceleration{};
  static void inOrder(auto& self, auto& cells) {
    cells(self.loadCase);
    cells.unused(2);
    cells(self.onStiffEnds, self.acceleration);
  }
};

struct BRIGAC {
  static constexpr std::string_view datatype = "BRIGAC";
  int loadCase = 0;
  std::array<float, 3> centre{};
  std::array<float, 3> acceleration{}, angularAcceleration{};
  static void inOrder(auto& self, auto& cells) {
    cells(self.loadCase);
    cells.unused(3);
    cells(self.centre);
    cells.unused();
    cells(self.acceleration);
    cells.mayEnd();
    cells(self.angularAcceleration);
  }
};

// Forces and moments on a node, prescribed displacements and accelerations: the same layout under
// three names.
struct NodeLoad {
  int loadCase = 0;
  int type = 1;  // of BNDISPL: see there
  int isComplex = 0;
  int node = 0;                          // internal
  std::vector<float> values, imaginary;  // one for each degree of freedom
  static void inOrder(auto& self, auto& cells) {
    cells(self.loadCase, self.type, self.isComplex);
    cells.unused();
    cells(self.node);
    cells.count(self.values);
    cells.list(self.values);
    cells.list(self.imaginary, self.isComplex == 1 ? self.values.size() : 0);
  }
};
struct BNLOAD : NodeLoad {
  static constexpr std::string_view datatype = "BNLOAD";
};
struct BNDISPL : NodeLoad {
  static constexpr std::string_view datatype = "BNDISPL";
  static constexpr int displacements = 1;  // a type; others are accelerations
};
struct BNACCLO : NodeLoad {
  static constexpr std::string_view datatype = "BNACCLO";
};

// A load along a beam.
struct BELOAD1 {
  static constexpr std::string_view datatype = "BELOAD1";
  int loadCase = 0;
  int type = 1;  // 1 along a line, 2 concentrated, 3 and 4 moments; below 0 it follows the beam
  int isComplex = 0;
  int isBetweenNodes = 0;                // 1: distances are not measured between the flexible ends
  int element = 0;                       // internal
  float fromEnd1 = 0, fromEnd2 = 0;      // where it begins and ends
  std::vector<float> values, imaginary;  // x, y, z where it begins, and where it ends
  static void inOrder(auto& self, auto& cells) {
    cells(self.loadCase, self.type, self.isComplex, self.isBetweenNodes, self.element);
    cells(self.fromEnd1, self.fromEnd2);
    cells.count(self.values);
    cells.unused();
    cells.list(self.values);
    cells.list(self.imaginary, self.isComplex == 1 ? self.values.size() : 0);
  }
};

// A load along an edge of another element.
struct BELLO2 {
  static constexpr std::string_view datatype = "BELLO2";
  int loadCase = 0;
  int type = 0;
  int isComplex = 0;
  int element = 0;                       // internal
  int line = 0;                          // of the element
  std::vector<float> values, imaginary;  // x, y, z at each node of the line
  static void inOrder(auto& self, auto& cells) {
    cells(self.loadCase, self.type, self.isComplex);
    cells.unused();
    cells(self.element);
    cells.count(self.values);
    cells.unused();
    cells(self.line);
    cells.unused();
    cells.list(self.values);
    cells.list(self.imaginary, self.isComplex == 1 ? self.values.size() : 0);
  }
};

// A load on a face of a shell or solid.
struct BEUSLO {
  static constexpr std::string_view datatype = "BEUSLO";
  int loadCase = 0;
  int type = 1;  // 1 pressure at each node, 2 x, y, z at each node, 3 water pressure
  int isComplex = 0;
  int element = 0;  // internal
  int side = 0;     // of a shell 1 inside, 2 middle, 3 outside; else the face
  std::vector<float> values, imaginary;
  static void inOrder(auto& self, auto& cells) {
    cells(self.loadCase, self.type, self.isComplex);
    cells.unused();
    cells(self.element);
    cells.count(self.values);
    cells.unused();
    cells(self.side);
    cells.list(self.values);
    cells.list(self.imaginary, self.isComplex == 1 ? self.values.size() : 0);
  }
};

// Temperatures of an element.
struct BEISTE {
  static constexpr std::string_view datatype = "BEISTE";
  enum Form { uniform = 1, atNodes = 2 };
  int loadCase = 0;
  int type = 1;  // 1 temperatures
  int isComplex = 0;
  int form = uniform;
  int element = 0;  // internal
  int nodes = 0;    // of the element
  std::vector<float> temperatures;
  static void inOrder(auto& self, auto& cells) {
    cells(self.loadCase, self.type, self.isComplex, self.form, self.element, self.nodes);
    cells.unused();
    if (self.form == uniform)
      cells.list(self.temperatures, 1);
    else
      cells.list(self.temperatures, static_cast<std::size_t>(std::clamp(self.nodes, 0, 64)));
  }
};

}  // namespace quandel
