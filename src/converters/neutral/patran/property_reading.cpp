// property_reading.cpp: from the values of a property packet to sections and materials, and to the
// elements that refer to them.
#include <algorithm>
#include <array>
#include <cmath>
#include <utility>
#include <vector>

#include "converters/neutral/element_shapes.h"
#include "converters/neutral/patran/properties.h"
#include "converters/neutral/property_users.h"
#include "converters/neutral/read_state.h"
#include "converters/neutral/section_shapes.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/model_records.h"
#include "kiftool/record_digest.h"

namespace quandel {
namespace {

// The values of a packet, counted from 1; 0 behind the last one.
class PropertyValues {
 public:
  // Returns 0 or an error status, and the values may be used only after 0. A count outside 0 to
  // 1000 is refused before the vector is sized, so a negative one cannot turn into a huge size.
  int read(ReadState& state, std::string_view routine);
  std::size_t count() const { return values_.size(); }
  // Place 0 must not be asked for: it would pass the comparison and index in front of the vector.
  // Since places behind the end give 0, callers can test optional values without looking at the
  // count first.
  float operator[](std::size_t i) const { return i <= values_.size() ? values_[i - 1] : 0; }
  int integer(std::size_t i) const { return nearestInteger((*this)[i]); }
  // The target's size decides how much is taken; what the packet lacks becomes 0 there.
  void copy(std::size_t first, std::span<float> to) const {
    for (float& value : to) value = (*this)[first++];
  }
  std::span<const float> all() const { return values_; }
  // Takes values off the end; count must not exceed count(), as the subtraction is unsigned.
  void drop(std::size_t count) { values_.resize(values_.size() - count); }

 private:
  std::vector<float> values_;
};

int PropertyValues::read(ReadState& state, std::string_view routine) {
  constexpr int mostValues = 1000;
  const int count = state.HEADER.N4;
  if (count < 0 || count > mostValues) {
    say(asFault, "Property record id  $$$$$$$$ has $$$$$$$$ fields, must be 0 to 1000",
        state.HEADER.ID, count);
    return state.inconsistent(routine, "GELREF1");
  }
  // The size is set first, for it tells takeValues how many values to take. Failures of the cards
  // show up in their status afterwards.
  values_.resize(count);
  state.takeValues(values_);
  return state.cards.status() == 0 ? 0 : state.cardFailure(routine, "GELREF1");
}

// What a matrix or a section lacks is 0 in the model, and what stands behind it is not read.
void countOtherLength(ReadState& state, const PropertyValues& values, std::size_t expected,
                      std::string_view kind = "values of matrices") {
  // With 16 expected, 14 values lose 2. Of 18 values, those at 17 and 18 count only where they are
  // not 0, so padding with zeros is no loss.
  int lost = values.count() < expected ? static_cast<int>(expected - values.count()) : 0;
  for (std::size_t i = expected + 1; i <= values.count(); ++i) lost += values[i] != 0 ? 1 : 0;
  if (lost > 0) state.leaveOut(kind, lost);
}

// The fixation of a beam's end, as the property tells it.
struct EndFixation {
  int option = 0;  // 0: none
  std::array<float, 6> values{};
  // Option 1 holds fractions, where nearly 1 in all six is rigid. Under other options -1 in all
  // six means rigid. Option 0 has nothing to release and so counts as fixed.
  bool isFixed() const {
    return option == 0 || std::ranges::all_of(values, [this](float value) {
             return option == 1 ? value > 0.9999F : nearestInteger(value) == -1;
           });
  }
};
using EndFixations = std::array<EndFixation, 2>;

// Handles one packet: read() takes the values, one of the store methods makes the record, and
// completeElements then enters the numbers in the elements. The store methods may change
// configuration_, material_ and the fixations, so the elements must come after them.
class PropertyReader {
 public:
  explicit PropertyReader(ReadState& state)
      : READ(state),
        number_(state.HEADER.ID),
        section_(state.takeSection(state.HEADER.ID)),
        configuration_(state.HEADER.N3),
        material_(state.HEADER.IV) {}
  int read();

 private:
  // An outcome of withoutRecord goes with status 0: the packet is counted as left out and its
  // elements are not completed, but reading goes on. A status other than 0 ends the packet as a
  // failure.
  enum Outcome { stored, withoutRecord };
  bool isBar() const { return READ.HEADER.N1 == barShape; }
  // Bars from configuration 11 on are springs, dampers and masses, which have a matrix in place of
  // a section. The comparison with quadShape relies on shells having lower shape numbers than
  // solids.
  bool hasSection() const { return isBar() ? configuration_ < 11 : READ.HEADER.N1 <= quadShape; }
  bool hasArea() const;

  void leaveOutValue(std::size_t place, std::string_view what);
  void tellFurtherShellValues();
  int storeThickness();
  int findOrientation();
  int storeBar(Outcome& outcome);
  int storeSection(Outcome& outcome);
  int storeStandardSection(Outcome& outcome);
  int storeTwoEndedSection(GBEAMG& section);
  int storeShape(const SectionShape& shape, std::size_t expected);
  void takeFixations(std::size_t expected);
  void tellLength(std::size_t expected, std::string_view record);
  void useMatrixNumber();
  template <class Matrix>
  int storeNodeMatrix();
  template <class Matrix>
  int storeTwoNodeMatrix();
  bool isOwnMassForm() const;
  int storeMass();
  int refuseFreedoms(int freedoms);

  int completeElements();
  int findType(int& type) const;
  bool isFor(int element) const;
  int completeElement(int element, int type);
  int changeType(int element, int type);
  int completeFixations(int element, const GELREF1& references);
  void list() const;

  ReadState& READ;
  int number_;  // of the property
  // Its number is the key of the section records stored here; isFurther tells that this packet is
  // not the first one of the property and so serves fewer elements.
  ReadState::Section section_;
  // Both start from the header but may differ from it later: three values make a truss of
  // configuration 2, and a matrix without material takes the section's number.
  int configuration_, material_;
  // Named in messages about inconsistent data; the matrix methods set it to their own record
  // before they can fail.
  std::string_view datatype_ = "GELREF1";
  PropertyValues values_;
  bool hasFixations_ = false;
  EndFixations fixations_;
  int orientation_ = 0;  // of a solid's material
};

// --- shells and solids --------------------------------------------------------------------------

void PropertyReader::leaveOutValue(std::size_t place, std::string_view what) {
  say(asLost(0), "Property record id  $$$$$$$$ value $$ is neglected: {}", number_, place, what);
  READ.leaveOut(what);
}

// Shells of other programs: 1 material, 2 thickness, 3 material that bends, 4 bending stiffness
// against that of the thickness, 5 material that shears, 6 shear thickness against the thickness,
// 7 mass, 8 and 9 stress points.
void PropertyReader::tellFurtherShellValues() {
  constexpr float usualShearThickness = 5.0F / 6, tolerance = 0.01F;
  // A value of 0 means not given. A shear ratio of 0.83 lies within 0.01 of 5/6 and is passed
  // over, while 1.0 is told as lost.
  const auto isOther = [](float value, float usual) {
    return value != 0 && std::abs(value - usual) > tolerance;
  };
  // Only a positive material that differs from the shell's own one is a loss; repeating the same
  // number is usual and changes nothing.
  for (const std::size_t place : {3, 5})
    if (values_.integer(place) > 0 && values_.integer(place) != material_)
      leaveOutValue(place, "further materials of shells");
  if (isOther(values_[4], 1)) leaveOutValue(4, "bending stiffnesses of shells");
  if (isOther(values_[6], usualShearThickness)) leaveOutValue(6, "shear thicknesses of shells");
  if (values_[7] != 0) leaveOutValue(7, "masses of properties");
}

int PropertyReader::storeThickness() {
  if (values_.count() < 2) {
    say(asError, "Property record id  $$$$$$$$ has no thickness", number_);
    READ.leaveOut("thicknesses");
  } else {
    READ.noteThickness(number_, values_[2]);
  }
  tellFurtherShellValues();
  // Stored even without a thickness, then with 0, so that the elements completed later have a
  // section record to refer to.
  return READ.store(GELTH{section_.number, values_[2]});
}

int PropertyReader::findOrientation() {
  // No record is made here. The number is kept and completeElement stores it for the single
  // elements; a negative one counts as none. The message below does not stop that.
  orientation_ = std::max(values_.integer(2), 0);
  if (orientation_ == 0 || READ.solidMaterials.contains(material_)) return 0;
  say(asHarmless,
      {"Element property $$$$ has a transformation, but does not refer",
       "an anisotropic solid material"},
      number_);
  return 0;
}

// --- beams and trusses --------------------------------------------------------------------------

void PropertyReader::takeFixations(std::size_t expected) {
  constexpr std::size_t fixationValues = 14;
  if (values_.count() < expected + fixationValues) return;
  std::size_t at = values_.count() - fixationValues + 1;
  for (EndFixation& end : fixations_) {
    end.option = values_.integer(at);
    values_.copy(at + 1, end.values);
    at += fixationValues / 2;
  }
  // From here on the count is that of the section alone, which the length check and the choice
  // between truss and beam depend on.
  values_.drop(fixationValues);
  hasFixations_ = true;
}

// Must follow takeFixations, or the 14 values of the ends would be told as too many. A short
// packet is a loss, a long one only a remark, except that further values other than 0 are counted
// behind a general section.
void PropertyReader::tellLength(std::size_t expected, std::string_view record) {
  const std::size_t count = values_.count();
  if (count == expected) return;
  const bool isShort = count < expected;
  constexpr std::size_t general = 16;  // the records of shapes have room for more
  if (isShort || expected == general)
    countOtherLength(READ, values_, expected, "values of sections");
  say(isShort ? asLost(0) : asHarmless,
      {"Property record id  $$$$$$$$ possibly too $$$$$",
       "Number of fields is $$$$ should be $$$$ for $$$$$$$$"},
      number_, isShort ? "short" : "long", count, expected, record);
  if (hasFixations_) say(asText, "plus 14 optional words for hinge stiffnesses at both ends");
}

// Makes two records under the same section number: the shape with its dimensions, and a GBEAMG
// with the properties derived from them. The second is not stored if the first fails.
int PropertyReader::storeShape(const SectionShape& shape, std::size_t expected) {
  if (shape.record == GPIPE::datatype) READ.missing.addRoundSection(number_);
  // The material and the code stand in front of the dimensions, hence 2 less and a copy from place
  // 3: a GPIPE of 7 values has 5 dimensions. The larger of both counts keeps further values and
  // fills a short packet with 0.
  std::vector<float> dimensions(std::max(values_.count(), expected) - 2);
  values_.copy(3, dimensions);
  // Works on the dimensions before they are stored and before the properties are derived, so both
  // records rest on the same walls.
  completeWall(shape.record, dimensions);
  const int status = READ.store(shape.record, shapeRecord(section_.number, dimensions));
  if (status != 0) return status;
  GBEAMG general{section_.number, {}};
  shape.derive(dimensions, general.properties);
  return READ.store(general);
}

// Other programs have the area where WRITE has a code for the kind of section, also under the
// configurations of beams and trusses. The length tells an area that is a small whole number: of
// the codes only that of a box with end fixations comes with one of these.
bool PropertyReader::hasArea() const {
  // With 14 values for the ends, the shapes of 7, 9 and 10 values come to 21, 23 and 24, and of
  // these only 23 is in the list. Codes of 0 never get this far, so a general section of 16 values
  // is not taken for an area.
  constexpr std::size_t lengths[] = {2, 3, 4, 5, 16, 17, 18, 23, 31, 32}, boxWithFixations = 23;
  constexpr float boxCode = 2;
  const std::size_t count = values_.count();
  return values_[2] != 0 && std::ranges::count(lengths, count) > 0 &&
         !(count == boxWithFixations && values_[2] == boxCode);
}

// As WRITE makes them: the material, a code for the kind of section, and its record.
int PropertyReader::storeSection(Outcome& outcome) {
  if (hasArea()) return storeStandardSection(outcome);
  constexpr std::pair<std::string_view, std::size_t> shapes[] = {
      {"", 0}, {"GPIPE", 7}, {"GBOX", 9}, {"GIORH", 10}, {"GBARM", 7}};
  constexpr std::size_t general = 16, areaOnly = 3;
  const int code = values_.integer(2);
  // Checked before the code is used as an index of the table.
  if (code < 0 || code >= std::ssize(shapes)) {
    say(asError, "Unknown SECTION type for beam $$$$$", code);
    outcome = withoutRecord;
    return 0;
  }
  // A copy and not a reference, since code 0 replaces both the name and the length.
  auto [record, expected] = shapes[code];
  if (code == 0) {
    // Under configuration 2 the length tells a truss from a full section: 16 values, or 30 with
    // both ends, are a general section, others are expected to be 3 values with just the area.
    const bool isWhole = values_.count() == general || values_.count() == general + 14;
    record = GBEAMG::datatype;
    expected = configuration_ == 2 && !isWhole ? areaOnly : general;
  }
  if (READ.HEADER.N2 != 2 && record != "GBARM") {
    say(asNote, "Note: 3-node beam has $$$$$$$$ but requires GBARM section", record);
  }
  // The order matters: the values of the ends go first, then the length is compared, then the rest
  // is stored.
  takeFixations(expected);
  tellLength(expected, record);
  if (code != 0) return storeShape(*sectionShape(record), expected);
  // More than 3 values under configuration 2 go on to the general record instead, where places
  // that the packet lacks become 0.
  if (expected == areaOnly && values_.count() <= areaOnly)
    return READ.store(TrussSection{section_.number, values_[3]});
  GBEAMG section{section_.number, {}};
  values_.copy(3, section.properties);
  return READ.store(section);
}

// What a rectangle of the same area and moments of inertia has.
void addRectangle(float area, float i1, float i2, GBEAMG& section) {
  auto& p = section.properties;
  // Without a positive area and moments there are no sides to compute, and the divisions below
  // would fail. The sum of the moments then serves as torsional constant, and the moduli stay as
  // they are. Written as a negation, the test catches values that are not numbers, too.
  if (!(area > 1.0E-6F && i1 > 1.0E-12F && i2 > 1.0E-12F)) {
    p[torsionalConstant] = i1 + i2;
    return;
  }
  // From I = A h² / 12. An area of 200 with i2 = 6666.7 and i1 = 1666.7 gives h = 20 and b = 10,
  // so r = 2.
  const double h = std::sqrt(12.0 * i2 / area), b = std::sqrt(12.0 * i1 / area);
  const double longer = std::max(h, b), shorter = std::min(h, b), r = longer / shorter;
  // These hold for a square. Otherwise the factors depend on the ratio of the sides: for r = 2, k1
  // is about 0.229 and k2 about 0.246, so 20 by 10 has a torsional constant of about 4578 and a
  // modulus of about 492.
  double torsion = 0.141 * std::pow(h, 4), modulus = 0.208 * std::pow(h, 3);
  if (h != b) {
    const double k1 = (1 - 0.63 / r + 0.052 / std::pow(r, 5)) / 3;
    const double k2 = k1 / (1 - 0.63 / (1 + std::pow(r, 3)));
    torsion = longer * std::pow(shorter, 3) * k1;
    modulus = longer * shorter * shorter * k2;
  }
  p[torsionalConstant] = torsion;
  p[torsionalModulus] = modulus;
  // The moment divided by half the side: 2 * 6666.7 / 20 = 666.7, the same as b h² / 6.
  p[sectionModulusY] = 2 * i2 / h;
  p[sectionModulusZ] = 2 * i1 / b;
}

// Here each number of the first end stands in front of that of the second one, where 0 means the
// same again: 2 area, 4 and 6 moments of inertia, 8 torsional constant, 28 and 30 shear factors.
int PropertyReader::storeTwoEndedSection(GBEAMG& section) {
  constexpr std::size_t pairs[] = {2, 4, 6, 8, 28, 30};
  constexpr float tolerance = 0.001F;
  auto& p = section.properties;
  p[torsionalConstant] = values_[8];
  p[inertiaY] = values_[6];
  p[inertiaZ] = values_[4];
  // Only the lengths 31 and 32 get here with factors. With 23 values the shear areas remain the
  // full area.
  if (values_.count() > 30) {
    p[shearAreaY] = values_[28] * values_[2];
    p[shearAreaZ] = values_[30] * values_[2];
  }
  // The tolerance is relative to the first end: from 100 to 100.05 is the same, to 101 a taper.
  // Places behind the end of a short form read as 0 and so never count as a change.
  const auto changes = [&](std::size_t first) {
    const float last = values_[first + 1];
    return last != 0 && std::abs(last - values_[first]) > tolerance * std::abs(values_[first]);
  };
  // Only the first pair that differs is told, so a tapered beam counts as one loss however many of
  // its numbers change.
  if (const auto* first = std::ranges::find_if(pairs, changes); first != std::end(pairs))
    leaveOutValue(*first + 1, "tapers of beams");
  // Stress points, which are no loss, among others.
  for (std::size_t place = 10; place < 28; ++place) {
    if (values_[place] == 0) continue;
    say(asHarmless, "Property record id  $$$$$$$$: values 10 to 27 are not translated", number_);
    break;
  }
  return READ.store(section);
}

// The forms of other programs, told apart by their length.
int PropertyReader::storeStandardSection(Outcome& outcome) {
  const std::size_t count = values_.count();
  const float area = values_[2];
  GBEAMG section{section_.number, {}};
  auto& p = section.properties;
  // The shear areas equal the area until shear factors replace them.
  p[sectionArea] = p[shearAreaY] = p[shearAreaZ] = area;
  if (count == 3 || (count == 2 && configuration_ >= 2)) {
    // Three values mean a truss whatever the header says. findType uses this number afterwards to
    // look for the element type.
    if (count == 3) configuration_ = 2;
    return READ.store(TrussSection{section_.number, area});
  }
  if (count == 4 || count == 5 || (count >= 16 && count <= 18)) {
    p[inertiaY] = values_[4];
    p[inertiaZ] = values_[3];
    addRectangle(area, values_[3], values_[4], section);
    // A given torsional constant replaces the one of the rectangle, even if it is 0; with 4 values
    // that of the rectangle stays.
    if (count >= 5) p[torsionalConstant] = values_[5];
    // Bends alike in all directions.
    if (values_[3] == values_[4] && values_[15] == values_[16] && values_[17] == 0) {
      // In the forms of 4 and 5 values the places 15 to 17 read as 0, so there equal moments alone
      // decide.
      READ.missing.addRoundSection(number_);
    }
    if (count >= 16) {
      // The factors are fractions of the area: 0.85 with an area of 200 gives 170. A factor of 0
      // gives a shear area of 0.
      p[shearAreaY] = values_[15] * area;
      p[shearAreaZ] = values_[16] * area;
      // 7 to 14 are stress points.
      if (values_[6] != 0) leaveOutValue(6, "masses of properties");
      if (values_[17] != 0) leaveOutValue(17, "products of inertia");
    }
    return READ.store(section);
  }
  if (count == 23 || count == 31 || count == 32) return storeTwoEndedSection(section);
  say(asError, "Property record id  $$$$$$$$ not recognized", number_);
  outcome = withoutRecord;
  return 0;
}

// --- springs, dampers and masses ----------------------------------------------------------------

// Elements find their matrix by this number.
void PropertyReader::useMatrixNumber() {
  if (material_ == 0) material_ = section_.number;
}

// Returns a failure, so the packet ends here. datatype_ must already name the matrix, since the
// message about inconsistent data uses it.
int PropertyReader::refuseFreedoms(int freedoms) {
  say(asFault,
      {"Illegal number of degrees of freedom", "for material number $$$$$$$, must be =3 or =6",
       "for spring or damper to ground or mass", "Number of degrees of freedom is $$$"},
      material_, freedoms);
  return READ.inconsistent("NEUB04", datatype_);
}

// Where the diagonal stands in a triangle stored column by column.
template <class Take>
void forDiagonal(int freedoms, Take take) {
  std::size_t at = 0;
  // A column starts with its diagonal and is one shorter than the one before: 3 freedoms give the
  // places 0, 3 and 5, and 6 freedoms give 0, 6, 11, 15, 18 and 20.
  for (int column = freedoms; column > 0; at += static_cast<std::size_t>(column--)) take(at);
}

template <class Matrix>
int PropertyReader::storeNodeMatrix() {
  datatype_ = Matrix::datatype;
  // The mark only moves everything behind it by one place: 7, 3 and the matrix without it, or 0,
  // 7, 3 and the matrix with it. Whether the matrix is a diagonal or a triangle is decided by the
  // length below.
  const std::size_t marked = values_.integer(1) < 1 ? 1 : 0;  // a leading 0 marks a diagonal
  const int freedoms = values_.integer(2 + marked);
  if (freedoms != 3 && freedoms != 6) return refuseFreedoms(freedoms);
  Matrix matrix;
  matrix.number = material_;
  matrix.freedoms = freedoms;
  matrix.matrix.resize(NodeMatrix::triangle(freedoms));
  // For 6 freedoms without a mark the triangle ends at 2 + 21 = 23 and the diagonal at 2 + 6 = 8;
  // the mark adds 1 to both.
  const std::size_t first = 3 + marked, whole = first - 1 + matrix.matrix.size(),
                    diagonal = first - 1 + static_cast<std::size_t>(freedoms);
  if (values_.count() != whole && values_.count() != diagonal) {
    say(asHarmless,
        {"Property record id  $$$$$$$$ possibly too short or too long",
         "Number of fields is $$$$ but should be $$$$ if diagonal",
         "or $$$$ if for upper triangle of matrix with $$ dof"},
        number_, values_.count(), diagonal, whole, freedoms);
    // Uses the same limit as the choice below, so the loss is measured against the form that is
    // read. With 6 freedoms and no mark, 12 values count as a triangle that lacks 11.
    countOtherLength(READ, values_, values_.count() > diagonal ? whole : diagonal);
  }
  if (values_.count() > diagonal) {
    values_.copy(first, matrix.matrix);
  } else {
    std::size_t value = first;
    // The places between stay 0, as resize made them.
    forDiagonal(freedoms, [&](std::size_t at) { matrix.matrix[at] = values_[value++]; });
  }
  return READ.store(matrix);
}

// The triangle spans the freedoms of both nodes together, so 3 + 3 need 21 values and 6 + 6 need
// 78. With the three leading numbers that makes 24 or 81, and another length is told but still
// read, filled up with 0.
template <class Matrix>
int PropertyReader::storeTwoNodeMatrix() {
  datatype_ = Matrix::datatype;
  const int freedoms1 = values_.integer(2), freedoms2 = values_.integer(3);
  if (freedoms1 != freedoms2 || (freedoms1 != 3 && freedoms1 != 6)) {
    say(asFault,
        {"Illegal number of degrees of freedom", "for material number $$$$$$$, must be =6 or =12",
         "and same for both nodes for 2-node spring, damper or mass",
         "Number of degrees of freedom node 1 is $$$",
         "Number of degrees of freedom node 2 is $$$"},
        material_, freedoms1, freedoms2);
    return READ.inconsistent("NEUB04", datatype_);
  }
  Matrix matrix;
  matrix.number = material_;
  matrix.form = 2;
  matrix.freedoms1 = matrix.freedoms2 = freedoms1;
  matrix.matrix.resize(NodeMatrix::triangle(2 * freedoms1));
  if (const std::size_t expected = matrix.matrix.size() + 3; values_.count() != expected) {
    say(asHarmless,
        {"Property record id  $$$$$$$$ possibly too short or too long",
         "Number of fields is $$$$ should be $$$$ when $$ + $$ dof"},
        number_, values_.count(), expected, freedoms1, freedoms2);
    countOtherLength(READ, values_, expected);
  }
  values_.copy(4, matrix.matrix);
  return READ.store(matrix);
}

// WRITE gives masses the cards of other matrices of one node, under the configuration that has its
// own form in the files of other programs.
bool PropertyReader::isOwnMassForm() const {
  // The identifier, the freedoms and the exact length must all agree: 0, number, 6 and six values
  // make 9, or number, 6 and 21 values make 23. Anything else is read as the form of other
  // programs.
  const std::size_t marked = values_.integer(1) < 1 ? 1 : 0;
  const int freedoms = values_.integer(2 + marked);
  if (values_.integer(1 + marked) != number_ || (freedoms != 3 && freedoms != 6)) return false;
  return values_.count() ==
         2 + marked +
             (marked == 1 ? static_cast<std::size_t>(freedoms) : NodeMatrix::triangle(freedoms));
}

int PropertyReader::storeMass() {
  if (isOwnMassForm()) return storeNodeMatrix<MGMASS>();
  datatype_ = MGMASS::datatype;
  const std::size_t count = values_.count();
  MGMASS mass;
  mass.number = material_;
  // The leading part of the matrix, row by row: 11, 21, 22, 31 ...
  int rows = 0;
  // Two leading values, then 1, 3, 6 or 21 numbers for 1, 2, 3 or 6 rows. Five values can also be
  // a diagonal of three freedoms, so there the second value has to be 0 to mean two rows.
  if (count == 23) rows = 6;
  if (count == 8) rows = 3;
  if (values_.integer(2) == 0 && count == 5) rows = 2;
  if (values_.integer(2) == 0 && count == 3) rows = 1;
  // A part of the matrix always belongs to 6 freedoms, and the rows not given stay 0. A diagonal
  // has as many freedoms as there are values behind the first two.
  mass.freedoms = rows > 0 ? 6 : static_cast<int>(count) - 2;
  if (mass.freedoms != 3 && mass.freedoms != 6) return refuseFreedoms(mass.freedoms);
  mass.matrix.resize(NodeMatrix::triangle(mass.freedoms));
  std::size_t value = 3;
  if (rows == 0)
    forDiagonal(mass.freedoms, [&](std::size_t at) { mass.matrix[at] = values_[value++]; });
  for (int row = 0; row < rows; ++row) {
    // The matrix is symmetric, so a row of the lower part can be put into the columns that start
    // at the diagonal. For row 2 of 6 freedoms the places are 2, 2 + 5 = 7 and 7 + 4 = 11.
    int at = row;  // in the first column; the next one is shorter
    for (int column = 0; column <= row; at += mass.freedoms - ++column)
      mass.matrix[at] = values_[value++];
  }
  return READ.store(mass);
}

int PropertyReader::storeBar(Outcome& outcome) {
  // Before the matrices are stored, since they take material_ as their number and the elements
  // refer to the same one later.
  if (configuration_ >= 11) useMatrixNumber();
  switch (configuration_) {
    case 0:
    case 3:
      return storeStandardSection(outcome);
    case 1:
    case 2:
      return storeSection(outcome);
    case 11:
      return storeNodeMatrix<MGSPRNG>();
    case 12:
      return storeNodeMatrix<MGDAMP>();
    case 13:
      return storeNodeMatrix<MGMASS>();
    case 21:
      return storeTwoNodeMatrix<MSHGLSP>();
    case 22:
      return storeTwoNodeMatrix<MGLDAMP>();
    case 23:
      return storeTwoNodeMatrix<MGLMASS>();
    case 31:
      // The value stands in second place if there are just 2 values, otherwise in the third one,
      // behind a 0 and the identifier as WRITE puts them.
      return READ.store(MAXSPR{material_, values_[values_.count() == 2 ? 2 : 3]});
    case 32:
      return READ.store(MAXDMP{material_, values_[values_.count() == 2 ? 2 : 3]});
    case 35:
      return storeMass();
    default:
      say(asError,
          {"Unknown BAR shape element CONFIG number $$$$$$$", "Property data not generated"},
          configuration_);
      outcome = withoutRecord;
      return 0;
  }
}

// --- elements -----------------------------------------------------------------------------------

// The element type that the packet names.
int PropertyReader::findType(int& type) const {
  NodeOrder order{};
  const PacketHeader& header = READ.HEADER;
  // If the configuration has no element type of its own, that of configuration 1 with the same
  // shape and nodes is taken. Only when both fail is it a fault.
  for (int configuration : {configuration_, 1})
    if (PATELB(header.N1, header.N2, configuration, type, order) == 0) return 0;
  say(asFault,
      {"No corresponding KAVEL element found", "for property number $$$$$$$$ with PATRAN",
       "SHAPE/NODES/CONFIG as $$$$$/$$/$$ "},
      number_, shapeName(header.N1), header.N2, configuration_);
  return READ.inconsistent("PATELB", "GELMNT1");
}

// A shell cannot have the section of a beam. A property may have a packet for each kind of element:
// the first one serves all that it can, a further one those of its own shape.
bool PropertyReader::isFor(int element) const {
  const PacketHeader& header = READ.HEADER;
  int shape = 0, configuration = 0, nodes = 0;
  NodeOrder order{};
  if (ELBPAT(READ.elements[element - 1].type, shape, configuration, nodes, order) != 0)
    return false;
  if (section_.isFurther) return shape == header.N1 && nodes == header.N2;
  // Relies on barShape being tested first and on the solids following quadShape. A first packet
  // for quadrilaterals thus serves triangles as well, but neither bars nor solids.
  const auto dimension = [](int of) { return of == barShape ? 1 : of <= quadShape ? 2 : 3; };
  return dimension(shape) == dimension(header.N1);
}

int PropertyReader::changeType(int element, int type) {
  ModelElement& known = READ.elements[element - 1];
  if (known.type == type) return 0;
  say(asHarmless,
      {"Different element type on element record and property record",
       "for element $$$$$$$ property $$$$$$$$"},
      known.number, number_);
  int before = 0, nodes = 0;
  // Either type being unknown to ELTNND is treated like a different number of nodes: the element
  // keeps its type, and only the loss is noted.
  if (ELTNND(known.type, before) != 0 || ELTNND(type, nodes) != 0 || before != nodes) {
    READ.leaveOut("element types of properties");  // it cannot become one of other nodes
    return 0;
  }
  GELMNT1 record;
  // The record is fetched so that its other fields survive the rewriting. The type in the list of
  // elements changes along with it, as later lookups such as isFor go by the list.
  if (const int status = READ.fetch({element}, record); status != 0) return status;
  record.type = known.type = type;
  return READ.rewrite({element}, record);
}

int PropertyReader::completeFixations(int element, const GELREF1& references) {
  const GELREF1::Reference& fixation = references.fixation;
  // Without fixations per node the element has no records that could take the values. That is a
  // loss only if an end is not rigid.
  if (!fixation.isPerNode()) {
    if (fixations_[0].isFixed() && fixations_[1].isFixed()) return 0;  // as it is
    say(asLost(0),
        {"Hinghe stiffness data neglected for element $$$$$$$$",
         "with section $$$$$$$$ since pin flags on element not set"},
        READ.elements[element - 1].number, number_);
    READ.leaveOut("end releases");
    return 0;
  }
  // The two ends are the first and the last node, so a node in the middle of a beam is passed
  // over.
  const std::array<std::size_t, 2> places{0, fixation.perNode.size() - 1};
  for (std::size_t end = 0; end < 2; ++end) {
    const auto& [option, values] = fixations_[end];
    const int number = fixation.at(places[end]);
    // An end without a fixation record is skipped, and with another option than 1 or 2 the record
    // stays as the element made it.
    if (number == 0 || (option != 1 && option != 2)) continue;
    const int status = READ.rewrite({number}, BELFIX{number, option, 0, values});
    if (status != 0) return status;
  }
  return 0;
}

int PropertyReader::completeElement(int element, int type) {
  if (isBar())
    if (const int status = changeType(element, type); status != 0) return status;
  GELREF1 references;
  // Fills references, which completeFixations needs, so it has to come first. Bars with a matrix
  // pass section 0.
  int status =
      completeReferences(READ, element, material_, hasSection() ? section_.number : 0, references);
  if (status == 0 && hasFixations_) status = completeFixations(element, references);
  if (status == 0 && orientation_ > 0) status = READ.store(MTRSOL{element, orientation_});
  return status;
}

int PropertyReader::completeElements() {
  ElementsBySection& elements = READ.elementsBySection;
  int users = 0, type = 0;
  for (const int element : elements.of(number_)) {
    if (!isFor(element)) continue;
    // The type is looked for once, at the first element that uses the property. A property without
    // users therefore cannot fail for want of a matching type.
    if (users++ == 0 && isBar())
      if (const int status = findType(type); status != 0) return status;
    if (const int status = completeElement(element, type); status != 0) return status;
    // Marked only when all its records are stored; a failure before returns at once.
    elements.setComplete(element);
  }
  if (users > 0 && (hasSection() || !isBar()))  // others are told by matrices of their own
    READ.missing.addUse(material_, users);
  return 0;
}

// --- the packet ---------------------------------------------------------------------------------

void PropertyReader::list() const {
  if (READ.PRINTUNIT < 1) return;
  const PacketHeader& header = READ.HEADER;
  if (READ.isFirstOfType())
    printUnder(READ.PRINTUNIT, "(/,1X,' PROP-NO',2X,'PATRAN TYPE',2X,'MAT-NO',/)", {});
  // Shows the configuration of the header, but the material as it is now, which can be the
  // section's number for a matrix.
  printUnder(READ.PRINTUNIT, "(1X,I8,2X,A5,'/',I2,'/',I2,2X,I8)",
             {number_, padded(shapeName(header.N1), 5), header.N2, header.N3, material_});
}

int PropertyReader::read() {
  if (const int status = values_.read(READ, "NEUB04"); status != 0) return status;
  const PacketHeader& header = READ.HEADER;
  // Packets of one property that differ in shape, nodes or configuration are separate definitions,
  // and only one that agrees in all four is a repetition.
  const std::array packet = {number_, header.N1, header.N2, header.N3};
  // Taken before the store methods run, since they may change material_ and drop the values of the
  // ends; a later repetition could not match otherwise.
  const std::uint64_t digest = digestOf(std::to_string(material_), values_.all());
  if (const auto first = READ.propertyPackets.find(packet); first != READ.propertyPackets.end()) {
    // The same contents once more are no loss and pass without a message.
    if (first->second == digest) return 0;
    say(asLost(0), "Property number $$$$$$$$ is defined once more: the first one holds", number_);
    READ.leaveOut("second definitions of properties");
    return 0;
  }
  Outcome outcome = stored;
  int status = 0;
  switch (header.N1) {
    case barShape:
      status = storeBar(outcome);
      break;
    case triaShape:
    case quadShape:
      status = storeThickness();
      break;
    case tetraShape:
    case wedgeShape:
    case hexShape:
      status = findOrientation();
      break;
    default:
      say(asError, {"Unknown shape $$$$", "Property data not generated"}, READ.HEADER.N1);
      // Elements of other shapes were left out, too.
      if (READ.elementsBySection.withoutProperty().contains(number_))
        return READ.inconsistent("NEUB04", "GELREF1");
      outcome = withoutRecord;
  }
  if (status != 0) return status;
  if (outcome == withoutRecord) {
    READ.leaveOut("properties");
    return 0;
  }
  // Entered only after the record is stored. A packet that was left out does not keep a later one
  // with the same key from being used.
  READ.propertyPackets.emplace(packet, digest);
  // The function holds a copy of the reader, made after storing, so it has the final
  // configuration, material and fixations and does not depend on how long this reader lives.
  status = READ.forElements([reader = *this]() mutable { return reader.completeElements(); });
  if (status != 0) return status;
  list();
  return 0;
}

}  // namespace

int NEUB04(ReadState& READ) { return PropertyReader(READ).read(); }

// --- masses of nodes ----------------------------------------------------------------------------

int PAGM04(ReadState& READ) {
  // The caller must have picked the packets of node masses already; any other kind here is an
  // error of the program and not of the file.
  const PacketHeader& header = READ.HEADER;
  if (header.N1 != barShape || header.N2 != 2 || header.N3 != nodeMassConfiguration)
    MSGSYSERR("PAGM04");
  PropertyValues values;
  if (const int status = values.read(READ, "PAGM04"); status != 0) return status;
  const int number = header.ID;
  const std::size_t marked = values.integer(1) < 1 ? 1 : 0;
  const int freedoms = values.integer(2 + marked);
  if (freedoms != 3 && freedoms != 6) {
    say(asFault,
        {"Illegal number of degrees of freedom", "for material number $$$$$$$, must be =3 or =6",
         "for mass on node", "Number of degrees of freedom is $$$"},
        header.IV == 0 ? number : header.IV, freedoms);
    return READ.inconsistent("PAGM04", "BNMASS");
  }
  // Node masses are always read as a diagonal: 0, number, 6 and six masses make 9 values.
  const std::size_t expected = marked + static_cast<std::size_t>(freedoms) + 2;
  if (values.count() != expected) {
    say(asHarmless,
        {"Property record id  $$$$$$$$ possibly too short or too long",
         "Number of fields is $$$$ but should be $$$$ if diagonal", "mass matrix with $$ dof"},
        number, values.count(), expected, freedoms);
    countOtherLength(READ, values, expected);
  }

  int count = 0;
  bool isThere = false;
  int status = READ.first(BNMASS::datatype, isThere);
  for (BNMASS mass; status == 0 && isThere;) {
    status = READ.next(mass, isThere);
    if (status != 0 || !isThere) break;
    // Until its property is read, a node's mass record carries the negative property number as its
    // first mass. A record that starts with -12 waits for property 12; others are left alone.
    if (mass.masses.empty() || nearestInteger(mass.masses.front()) != -number) continue;
    ++count;
    // Removes the reference and leaves 0 in the places that the property has no masses for.
    std::ranges::fill(mass.masses, 0.0F);
    // The smaller of both sizes is taken, so a record with room for 3 masses gets the first 3 of
    // 6.
    const std::size_t known = std::min(mass.masses.size(), static_cast<std::size_t>(freedoms));
    values.copy(3 + marked, std::span(mass.masses).first(known));
    status = READ.rewrite({mass.node}, mass);
  }
  if (status != 0) return status;
  if (count == 0)
    say(asHarmless, "Node mass property $$$$$$$$ is not referred by any nodes", number);
  else
    say(asText, "Node mass property $$$$$$$$ used at $$$$$$ node(s)", number, count);
  return 0;
}

}  // namespace quandel
