// frame_files.h: the frame that an Interface File describes, and the one that ANSYS makes of its
// input files. What ANSYS means by a number is written down here from its command and element
// reference, without a look at the converter.
//
//   AnsysInputFile ansys;
//   ansys.read(text);                                     // as /input does; several add up
//   displacementsOf(ansys.frame(1))                       // load step 1, as lswrite left it
//   displacementsOf(frameOf(sums::recordsOf(text), 1))    // load case 1
#pragma once
#include <algorithm>
#include <cctype>
#include <numbers>
#include <sstream>
#include <string>

#include "testing/frame_solver.h"
#include "testing/model_sums.h"

namespace quandel::frames {

// Each program has its own formulas for the torsion and the shear of a cross section that is given
// by its dimensions. They are no matter of files: both sides take these.
inline void takeSimpleTorsion(Section& section) {
  // The polar moment stands in for the torsion constant; for inertias of 3 and 5 it is 8.
  section.torsion = section.inertiaY + section.inertiaZ;
  section.shearAreaY = section.shearAreaZ = section.shearCentreY = section.shearCentreZ = 0;
}

// --- Interface Files ------------------------------------------------------------------------

constexpr std::string_view shapes[] = {"GIORH", "GLSEC", "GCHAN", "GPIPE", "GBOX", "GBARM"};

// The loads on beams and plates, and those of their masses. Elements: where each one is, by its
// internal number.
inline void addElementLoads(sums::Records& records, int loadCase, std::map<double, int>& beams,
                            std::map<double, int>& plates, Frame& frame) {
  // Column 0 is the load case and column 4 the internal element number, which the two maps turn
  // into a place in frame.beams or frame.plates.
  for (const auto& one : records["BELOAD1"]) {
    if (one[0] != loadCase) continue;
    const Beam& beam = frame.beams[beams.at(one[4])];
    const Vector first = frame.nodes.at(beam.nodes[0]), last = frame.nodes.at(beam.nodes[1]);
    // The beam's axis from end to end, with the offsets of both ends; it equals the line between
    // the nodes when the offsets are equal.
    const Vector along = last + beam.offsets[1] - first - beam.offsets[0];
    // Distances from the nodes count along the line between them; the load acts on the beam's axis.
    const bool isFromNodes = one[3] == 1;
    const Vector line = isFromNodes ? last - first : along;
    // The cosine between the line that distances are measured on and the beam's axis. It is 1 when
    // both are the same line.
    const double seen = dot(unit(line), unit(along));
    // How far the beam's start lies beyond the first node, measured along the line between the
    // nodes.
    const double inside1 = isFromNodes ? dot(unit(line), beam.offsets[0]) : 0;
    const Vector atFirst{one[9], one[10], one[11]}, atLast{one[12], one[13], one[14]};
    // Distances are moved to the beam's start and stretched onto its axis. On a line of 10 without
    // offsets, distances 2 and 3 load the part from 2 to 7. The intensities shrink by the same
    // cosine by which the length grows, so the total force stays the same.
    addLineLoad(frame, beam, (one[5] - inside1) / seen, (length(line) - one[6] - inside1) / seen,
                atFirst * seen, atLast * seen);
  }
  for (const auto& one : records["BEUSLO"]) {
    if (one[0] != loadCase) continue;
    addPressure(frame, frame.plates[plates.at(one[4])], {one.begin() + 8, one.end()});
  }
  // A gravity field acts like an acceleration of the frame the other way, so its sign is turned:
  // -9.81 along z becomes +9.81. BRIGAC below gives accelerations and keeps its sign.
  for (const auto& one : records["BGRAV"]) {
    if (one[0] == loadCase) addInertia(frame, {.acceleration = {-one[4], -one[5], -one[6]}});
  }
  // Taken as a copy, because a short record is filled up with zeros to the 14 columns read below.
  for (auto one : records["BRIGAC"]) {
    one.resize(14);
    if (one[0] != loadCase) continue;
    addInertia(frame, {.acceleration = {one[8], one[9], one[10]},
                       .turning = {one[11], one[12], one[13]},
                       .centre = {one[4], one[5], one[6]}});
  }
}

// GNODE has a digit for the direction of each freedom; a node does not move along the others.
inline int directionOf(const std::vector<double>& node, int freedom) {
  // The digits count directions from 1. With 135, freedom 1 finds the digit 3 and answers
  // direction 2, which is z. A value of 0 means that freedoms and directions agree.
  const std::string digits = std::to_string(static_cast<int>(node[3]));
  return node[3] == 0 ? freedom : digits.at(static_cast<std::size_t>(freedom)) - '1';
}
inline void holdOtherDirections(const std::vector<double>& node, Frame& frame) {
  // Column 2 is the number of freedoms. A node with 3 freedoms and the digits 123 gets its
  // directions 3 to 5, the rotations, held at 0.
  std::array<bool, 6> moves{};
  for (int i = 0; i < node[2]; ++i) moves.at(directionOf(node, i)) = true;
  for (int i = 0; i < 6; ++i) {
    if (!moves.at(i)) frame.supports[{static_cast<int>(node[0]), i}] = 0;
  }
}

// Builds the frame in the order of dependence: nodes, then tables of sections, materials and
// offsets, then the elements that refer to them, and last the supports and loads. Records refer to
// nodes by internal number, while the frame is keyed by the external one, so that it can be
// compared with the ANSYS side.
inline Frame frameOf(sums::Records records, int loadCase) {
  Frame frame;
  std::map<double, std::vector<double>> nodeRecords;  // by internal number
  for (const auto& node : records["GNODE"]) nodeRecords[node[1]] = node;
  // Turns an internal node number and the position of a freedom in a record into the external
  // number and a direction from 0 to 5. Throws for an unknown node.
  const auto freedomOf = [&](double node, int freedom) {
    const std::vector<double>& record = nodeRecords.at(node);
    return Freedom{static_cast<int>(record[0]), directionOf(record, freedom)};
  };
  // From internal to external number: a GNODE that starts with 10, 1 makes internal node 1 the
  // frame's node 10.
  std::map<double, int> numbers;
  for (const auto& node : records["GNODE"]) numbers[node[1]] = static_cast<int>(node[0]);
  for (const auto& node : records["GCOORD"]) {
    frame.nodes[numbers[node[0]]] = {node[1], node[2], node[3]};
  }
  std::map<double, Vector> directions, offsets;
  for (const auto& one : records["GUNIVEC"]) directions[one[0]] = {one[1], one[2], one[3]};
  for (const auto& one : records["GECCEN"]) offsets[one[0]] = {one[1], one[2], one[3]};
  std::map<double, Section> sections;
  for (const auto& g : records["GBEAMG"]) {
    sections[g[0]] = {.area = g[2],
                      .torsion = g[3],
                      .inertiaY = g[4],
                      .inertiaZ = g[5],
                      .product = g[6],
                      .shearAreaY = g[10],
                      .shearAreaZ = g[11],
                      .shearCentreY = g[12],
                      .shearCentreZ = g[13]};
  }
  // Has to follow the GBEAMG loop, which would otherwise overwrite the simplified torsion and
  // shear.
  for (const std::string_view shape : shapes) {
    for (const auto& one : records[std::string(shape)]) takeSimpleTorsion(sections[one[0]]);
  }
  std::map<double, std::vector<double>> materials, elements;
  for (const auto& one : records["MISOSEL"]) materials[one[0]] = one;
  std::map<double, std::vector<double>> platesOf, massesOf;  // by material
  for (const auto& one : records["MORSMEL"]) platesOf[one[0]] = one;
  for (const auto& one : records["MGMASS"]) massesOf[one[0]] = one;
  std::map<double, double> thicknesses;
  for (const auto& one : records["GELTH"]) thicknesses[one[0]] = one[1];
  std::map<double, int> beams, plates;
  for (const auto& one : records["GELMNT1"]) elements[one[1]] = one;
  for (const auto& references : records["GELREF1"]) {
    const std::vector<double>& element = elements[references[0]];
    constexpr double beam = 15, curvedBeam = 23, quadrilateral = 24, triangle = 25, mass = 11;
    if (element[2] == mass) {
      // Columns 2, 8 and 13 are the first three diagonal terms of a symmetric matrix stored by the
      // columns of its lower triangle: the first column takes 6 places, the second 5.
      const std::vector<double>& matrix = massesOf.at(references[1]);
      frame.masses[numbers[element[4]]] = {matrix[2], matrix[8], matrix[13]};
    }
    if (element[2] == quadrilateral || element[2] == triangle) {
      // The index is noted before the plate is appended, so it is the place the plate will get.
      plates[references[0]] = static_cast<int>(frame.plates.size());
      Plate plate{.thickness = thicknesses.at(references[8])};
      for (std::size_t i = 4; i < (element[2] == triangle ? 7 : 8); ++i) {
        plate.nodes.push_back(numbers[element[i]]);
      }
      // A MORSMEL record goes before an isotropic material of the same number. It brings its own
      // stiffness terms and its own x direction.
      if (platesOf.contains(references[1])) {
        const std::vector<double>& m = platesOf[references[1]];
        plate.stiffness = {m[5], m[6], m[7], m[10]};
        plate.x = {m[1], m[2], m[3]};
        plate.density = m[4];
      } else {
        const std::vector<double>& m = materials.at(references[1]);
        // Plane stress. With a modulus of 210000 and a ratio of 0.3, d11 is about 230769 and the
        // shear term about 80769.
        const double d11 = m[1] / (1 - m[2] * m[2]);
        plate.stiffness = {d11, m[2] * d11, d11, m[1] / (2 + 2 * m[2])};
        // An isotropic plate has no direction of its own, so its first side serves as x.
        plate.x = frame.nodes.at(plate.nodes[1]) - frame.nodes.at(plate.nodes[0]);
        plate.density = m[3];
      }
      frame.plates.push_back(plate);
    }
    if (element[2] != beam && element[2] != curvedBeam) continue;
    // The index of the element's first part; a curved beam appends two.
    beams[references[0]] = static_cast<int>(frame.beams.size());
    const std::size_t nodes = element[2] == beam ? 2 : 3;
    // A reference of -1 means one number for each node in a list from column 12 on, and the lists
    // follow one another. For a two-node beam with -1 in columns 9 and 10, the offset numbers
    // start at 14.
    const std::size_t list =
        12 + (references[8] == -1 ? nodes : 0) + (references[9] == -1 ? nodes : 0);
    const auto offsetOf = [&](std::size_t node) {
      const double number = references[10] == -1 ? references[list + node] : references[10];
      // Number 0 means no offset; other numbers have to be in GECCEN.
      return number == 0 ? Vector{} : offsets.at(number);
    };
    const std::vector<double>& material = materials[references[1]];
    // The nodes stand in order along the beam, so a three-node beam becomes two straight parts,
    // from the first to the second node and on to the third.
    for (std::size_t i = 0; i + 1 < nodes; ++i) {
      frame.beams.push_back({.nodes = {numbers[element[4 + i]], numbers[element[5 + i]]},
                             .offsets = {offsetOf(i), offsetOf(i + 1)},
                             .z = directions.at(references[11]),
                             .section = sections.at(references[8]),
                             .youngsModulus = material[1],
                             .shearModulus = material[1] / (2 + 2 * material[2]),
                             .density = material[3]});
    }
  }
  // Filled before BNBCD is read, because code 2 there only says that a value is prescribed and the
  // value comes from here.
  std::map<Freedom, double> prescribed;
  for (const auto& one : records["BNDISPL"]) {
    if (one[0] != loadCase) continue;
    for (int i = 0; i < one[5]; ++i) prescribed[freedomOf(one[4], i)] = one[6 + i];
  }
  for (const auto& one : records["BNBCD"]) {
    for (int i = 0; i < one[1]; ++i) {
      const Freedom freedom = freedomOf(one[0], i);
      if (one[2 + i] == 1) frame.supports[freedom] = 0;
      // A freedom without a value in this load case gets 0 from the map and so is held in place.
      if (one[2 + i] == 2) frame.supports[freedom] = prescribed[freedom];
    }
  }
  for (const auto& one : records["BNLOAD"]) {
    for (int i = 0; i < one[5] && one[0] == loadCase; ++i) {
      // Adds up, since several records may load the same freedom in one load case.
      frame.loads[freedomOf(one[4], i)] += one[6 + i];
    }
  }
  for (const auto& one : records["BNMASS"]) {
    Vector& mass = frame.masses[numbers[one[0]]];
    for (int i = 0; i < one[1]; ++i) {
      // Only the three displacements carry mass here; terms for rotations are passed over.
      if (const int direction = freedomOf(one[0], i).second; direction < 3)
        mass.at(direction) = one[2 + i];
    }
  }
  for (const auto& node : records["GNODE"]) holdOtherDirections(node, frame);
  // Needs the finished beams and plates, since it finds them by index and measures their geometry.
  addElementLoads(records, loadCase, beams, plates, frame);
  return frame;
}

// --- ANSYS ----------------------------------------------------------------------------------

// A polygon of a cross section; one that runs clockwise is a hole.
using Outline = std::vector<std::array<double, 2>>;
inline Outline rectangle(double y, double z, double width, double height) {
  // The corners run counterclockwise, which gives the outline a positive area in takeSection.
  return {{y, z}, {y + width, z}, {y + width, z + height}, {y, z + height}};
}

// Reads ANSYS input into maps by number and builds the frame only on request. read splits lines
// and hands them to take, or to readBlock for block commands. Loads gather in one current state,
// which lswrite copies under a step number. Only frame looks up references between elements,
// materials and sections, so definitions may come in any order before it.
class AnsysInputFile {
 public:
  void read(const std::string& text);
  Frame frame(int loadStep) const;
  bool hasSections() const { return !sections_.empty(); }

 private:
  using Fields = std::vector<std::string>;  // from 0: the command
  struct Element {
    // The type is the number given in et, which types_ turns into the kind of element, such as
    // 188.
    int type = 0, material = 0, real = 0, section = 0, system = 0;
    std::vector<int> nodes;
  };
  struct BeamSection {
    Section properties;
    Vector centroid{}, node{};  // as the section's origin sees them
    std::string type, subtype;
    // The numbers of secdata as they came; for a shell four to each layer.
    std::vector<double> values;
  };
  using OfElement = std::map<std::pair<int, int>, Fields>;  // by element and load key: the command
  struct Loads {
    std::map<Freedom, double> supports, forces;
    // Kept as split commands and worked out in addLoads, since their direction and span depend on
    // the geometry. A later command with the same element and key replaces the earlier one.
    OfElement alongBeams, onFaces;
    Motion motion;  // about the global origin
  };
  static Fields split(const std::string& line);
  static double number(const Fields& fields, std::size_t at) {
    // A blank or absent field counts as 0, and text behind a number is ignored.
    return at < fields.size() ? std::strtod(fields[at].c_str(), nullptr) : 0;
  }
  static int whole(const Fields& fields, std::size_t at) {
    return static_cast<int>(std::lround(number(fields, at)));
  }
  static std::string word(const Fields& fields, std::size_t at) {
    return at < fields.size() ? fields[at] : "";
  }
  void readBlock(const Fields& head, std::istream& lines);
  void take(const Fields& f);
  void takeSection();
  void takeLoad(const Fields& f);
  void addPlate(const Element& element, Frame& frame) const;
  void addLoads(const Loads& loads, const std::map<int, int>& beams,
                const std::map<int, int>& plates, Frame& frame) const;
  void addBeam(const Element& element, std::size_t first, std::size_t last, std::size_t end,
               std::size_t orientation, Frame& frame) const;

  std::map<int, int> types_;
  std::map<std::pair<int, int>, int> options_;  // type number, key option
  std::map<int, std::vector<double>> reals_;
  std::map<int, BeamSection> sections_;
  std::map<int, std::map<std::string, double>> materials_;
  std::map<int, Vector> nodes_;
  std::map<int, Element> elements_;
  Loads loads_;
  // Belongs to the reading and not to the loads, so lsclear leaves it as it is.
  bool areForcesAdded_ = false;
  std::map<int, Loads> steps_;
  std::map<int, Vector> systems_;  // their angles
  int section_ = 0, element_ = 0;  // that the next command belongs to
  // What the command e gives to a new element. Only type and real change it.
  Element next_{.type = 1, .material = 1, .real = 1, .section = 1, .system = 0, .nodes = {}};
};

inline AnsysInputFile::Fields AnsysInputFile::split(const std::string& line) {
  // Starts with one empty field, so fields[0] exists even for a blank line. "MP, EX,1,2.1E11 !
  // steel" becomes mp, ex, 1, 2.1e11.
  Fields fields(1);
  for (const char c : line.substr(0, line.find('!'))) {
    if (c == ',') {
      fields.emplace_back();
    } else if (c != ' ') {
      fields.back() += static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    }
  }
  return fields;
}

inline void AnsysInputFile::read(const std::string& text) {
  std::istringstream lines(text);
  bool isSkipping = false;
  for (std::string line; std::getline(lines, line);) {
    Fields fields = split(line);
    // The place of the word that may name a release: behind element, key, label and, for sfe, one
    // more field.
    const std::size_t mark = fields[0] == "sfe" ? 5 : fields[0] == "sfbeam" ? 4 : 0;
    const std::string release = word(fields, mark);
    if (mark > 0 &&
        (release == "r5.0" || release == "unbl")) {  // its values stand on the next line
      std::getline(lines, line);
      const Fields offsets(fields.begin() + static_cast<std::ptrdiff_t>(mark) + 1, fields.end());
      fields.resize(mark);
      // Four values of 16 columns take the place of the release word, and the offsets move behind
      // them. For sfbeam the values are then at 4 to 7 and the offsets at 8 and 9, where addLoads
      // looks for them. The line needs at least 48 columns, or substr throws.
      for (std::size_t i = 0; i < 4; ++i) fields.push_back(line.substr(16 * i, 16));
      fields.insert(fields.end(), offsets.begin(), offsets.end());
    }
    // The condition is not evaluated: everything up to the next *endif is skipped.
    if (fields[0] == "*if") isSkipping = true;
    if (!isSkipping && fields[0].ends_with("block")) {
      readBlock(fields, lines);
    } else if (!isSkipping) {
      take(fields);
    }
    if (fields[0] == "*endif") isSkipping = false;
  }
}

// Numbers stand in columns: the format line, "(3i9,6e21.13)", tells how wide whole ones and others
// are, and how many whole ones come first.
inline void AnsysInputFile::readBlock(const Fields& head, std::istream& lines) {
  std::string format, line;
  std::getline(lines, format);
  // The number behind the first of these letters. For (3i9,6e21.13) this gives 9 and 21, as the
  // conversion stops at the point; without such a letter the width is 16.
  const auto widthBehind = [&](const char* letters) {
    const std::size_t letter = format.find_first_of(letters);
    return letter == format.npos ? 16 : std::stoul(format.substr(letter + 1));
  };
  const std::size_t wholes = std::strtoul(format.c_str() + 1, nullptr, 10);
  const std::size_t width = widthBehind("i"), realWidth = widthBehind("eg");
  // Cuts the current line into columns: the first ones, as many as asked for, have the width of
  // whole numbers and the rest that of reals.
  const auto numbersOf = [&](std::size_t integers) {
    std::vector<double> numbers;
    for (std::size_t at = 0; at < line.size();) {
      const std::size_t columns = numbers.size() < integers ? width : realWidth;
      numbers.push_back(std::strtod(line.substr(at, columns).c_str(), nullptr));
      at += columns;
    }
    return numbers;
  };
  if (head[0] == "secblock") {  // has no format line
    // What was read as the format is already the first line of data, so the loop below starts from
    // 1.
    take(split("secdata," + format));
    for (int i = 1; i < whole(head, 1) && std::getline(lines, line); ++i) {
      take(split("secdata," + line));
    }
    return;
  }
  if (head[0] == "rlblock") {
    // A second format line is passed over; the widths from the first one hold for continuation
    // lines too.
    std::getline(lines, format);
    for (int i = 0; i < whole(head, 1); ++i) {
      std::getline(lines, line);
      std::vector<double> set = numbersOf(wholes);
      const auto count = static_cast<std::size_t>(set[1]);
      // A set starts with its number and its count of values. Lines are added until all values are
      // there: a count of 8 needs 10 numbers in total.
      while (set.size() < count + 2 && std::getline(lines, line)) {
        const std::vector<double> more = numbersOf(0);
        set.insert(set.end(), more.begin(), more.end());
      }
      reals_[static_cast<int>(set[0])] = {set.begin() + 2, set.end()};
    }
    return;
  }
  if (head[0] == "cmblock") {
    // Components do not matter to the frame. Their items stand eight to a line, so 17 items take 3
    // lines.
    for (int i = 0; i < whole(head, 3); i += 8) std::getline(lines, line);
    return;
  }
  while (std::getline(lines, line)) {
    std::vector<double> n = numbersOf(wholes);
    // A block ends at a negative number, a line that starts with a letter, or an empty line. The
    // test for an empty list has to come first, as the others look at the first number and letter.
    if (n.empty() || n[0] < 0 || std::isalpha(static_cast<unsigned char>(line[0])) != 0) return;
    if (head[0] == "nblock") n.resize(9);  // zeros at the end may be left out
    if (head[0] == "nblock") nodes_[static_cast<int>(n[0])] = {n[3], n[4], n[5]};
    if (head[0] == "eblock") {
      Element& element = elements_[static_cast<int>(n[10])];
      // The line has the material before the type, while Element has the type first. Column 10
      // holds the element number and the nodes follow from 11.
      element = {static_cast<int>(n[1]), static_cast<int>(n[0]), static_cast<int>(n[2]),
                 static_cast<int>(n[3]), static_cast<int>(n[4]), {}};
      for (std::size_t i = 11; i < n.size(); ++i) element.nodes.push_back(static_cast<int>(n[i]));
    }
  }
}

inline void AnsysInputFile::take(const Fields& f) {
  const std::string& command = f[0];
  const auto freedom = [&](const char* labels) {
    // Each label takes five places, so the position divided by five is the direction: rotx stands
    // at 15 and gives 3.
    return static_cast<int>(std::string_view(labels).find(f[2].substr(0, 4)) / 5);
  };
  if (command == "et") types_[whole(f, 1)] = whole(f, 2);
  if (command == "keyopt" || command == "keyop") options_[{whole(f, 1), whole(f, 2)}] = whole(f, 3);
  if (command == "r") {  // r,r5.0,set,loc,first,...
    std::vector<double>& set = reals_[whole(f, 2)];
    // The first location counts from 1. With 7, the three values go to indices 6 to 8 and the set
    // grows to at least 9; gaps are filled with 0.
    set.resize(std::max<std::size_t>(set.size(), whole(f, 4) + 2));
    for (int i = 0; i < 3; ++i) set[whole(f, 4) - 1 + i] = number(f, 5 + i);
  }
  if (command == "mp") materials_[whole(f, 2)][f[1]] = number(f, 3);
  if (command == "mpdata") {
    // A release word and the field behind it push the label, the material and the value two places
    // on.
    const std::size_t further = word(f, 1) == "r5.0" || word(f, 1) == "unbl" ? 2 : 0;
    materials_[whole(f, 2 + further)][f[1 + further]] = number(f, 4 + further);
  }
  if (command == "sectype") {
    section_ = whole(f, 1);
    // Starts the section anew, dropping what an earlier one of the same number held. The secdata
    // and secoffset that follow belong to it.
    sections_[section_] = {.type = word(f, 2), .subtype = word(f, 3)};
  }
  if (command == "secdata" && sections_[section_].type == "shell") {  // a layer
    // Every secdata adds one layer of exactly four values, with 0 for those left out.
    for (std::size_t i = 1; i < 5; ++i) sections_[section_].values.push_back(number(f, i));
  } else if (command == "secdata") {
    for (std::size_t i = 1; i < f.size(); ++i) sections_[section_].values.push_back(number(f, i));
    // takeSection reads up to twelve values without a check, so missing ones have to be there as
    // 0.
    sections_[section_].values.resize(12);
    takeSection();
  }
  if (command == "secoffset") {
    BeamSection& section = sections_[section_];
    const std::size_t at = section.type == "pipe" ? 1 : 2;  // others have a word for the place
    // Must come after secdata, because takeSection puts the node at the centroid. Words other than
    // user leave it where it is.
    if (at == 1 || f[1] == "user") section.node = {0, number(f, at), number(f, at + 1)};
  }
  if (command == "n") nodes_[whole(f, 1)] = {number(f, 2), number(f, 3), number(f, 4)};
  if (command == "n" && (f[1].starts_with("r5") || f[1] == "unbl")) {  // n,r5.3,loc,node,,,x,y,z
    // The line above has taken the release word for node number 0 and stored a node there.
    nodes_.erase(0);
    if (f[2] == "loc" && whole(f, 3) > 0) {
      nodes_[whole(f, 3)] = {number(f, 6), number(f, 7), number(f, 8)};
    }
  }
  if (command == "en" && word(f, 2) == "attr" &&
      whole(f, 3) > 0) {  // nodes,mat,type,real,sec,esys,element
    // Release r5.1 has no section field and has the element number at 7 instead of 9.
    const bool hasSection = f[1] != "r5.1";
    element_ = whole(f, hasSection ? 9 : 7);
    elements_[element_] = {whole(f, 5), whole(f, 4), whole(f, 6), hasSection ? whole(f, 7) : 0,
                           whole(f, 8), {}};
  }
  if (command == "en" && word(f, 2) == "node") {
    // Appends, so the nodes of one element may be spread over several lines. They go to the
    // element of the last attr line.
    for (std::size_t i = 3; i < f.size(); ++i) elements_[element_].nodes.push_back(whole(f, i));
  }
  if (command == "d") {
    constexpr const char* labels = "ux   uy   uz   rotx roty rotz ";
    for (int i = 0; i < 6; ++i) {
      // With all, the six freedoms get the same value; a missing value holds them at 0.
      if (f[2] == "all" || freedom(labels) == i) loads_.supports[{whole(f, 1), i}] = number(f, 3);
    }
  }
  if (command == "fcum") areForcesAdded_ = f[1] == "add";
  if (command == "f") {
    double& force = loads_.forces[{whole(f, 1), freedom("fx   fy   fz   mx   my   mz   ")}];
    // Replaces the earlier force unless fcum,add is in effect. A freedom not loaded before starts
    // from 0.
    force = number(f, 3) + (areForcesAdded_ ? force : 0);
  }
  // Stores a copy and keeps the current loads, so the next step starts from them until lsclear.
  if (command == "lswrite") steps_[whole(f, 1)] = loads_;
  if (command == "lsclear") loads_ = {};
  if (command == "type") next_.type = whole(f, 1);
  if (command == "real") next_.real = whole(f, 1);
  if (command == "e") {  // a point mass: e,node or e,node(x,y,z)
    // The new number is one above the highest so far, so at least one element has to exist
    // already.
    Element& element = elements_[elements_.rbegin()->first + 1];
    element = next_;
    element.nodes = {whole(f, 1)};
    if (f[1].starts_with("node(")) {
      // The commas in node(x,y,z) have split the place over three fields. The 5 skips "node(", and
      // the closing bracket ends the last number.
      const Vector place{std::strtod(f[1].c_str() + 5, nullptr), number(f, 2), number(f, 3)};
      const auto isNearer = [&](const auto& a, const auto& b) {
        return length(a.second - place) < length(b.second - place);
      };
      // Takes the nearest node whatever its distance; of equally near ones, that with the lowest
      // number.
      element.nodes = {std::min_element(nodes_.begin(), nodes_.end(), isNearer)->first};
    }
  }
  if (command == "local" && f[2] == "ang") {  // local,r5.0,ang,number,type,...
    systems_[whole(f, 3)] = {number(f, 5), number(f, 6), number(f, 7)};
  }
  takeLoad(f);
}

inline void AnsysInputFile::takeLoad(const Fields& f) {
  const Vector vector{number(f, 1), number(f, 2), number(f, 3)};
  if (f[0] == "acel") loads_.motion.acceleration = vector;
  if (f[0] == "domega") loads_.motion.turning = vector;
  if (f[0] == "sfbeam") loads_.alongBeams[{whole(f, 1), whole(f, 2)}] = f;
  if (f[0] == "sfe") loads_.onFaces[{whole(f, 1), whole(f, 2)}] = f;
}

// Turns the values of secdata into area, inertias and centroid. Round sections have closed
// formulas; others are built of polygons and integrated along their edges. The area is summed up,
// so a beam section takes one secdata after its sectype.
inline void AnsysInputFile::takeSection() {
  BeamSection& section = sections_[section_];
  const std::vector<double>& w = section.values;
  const std::string& subtype = section.subtype;
  Section& p = section.properties;
  if (section.type == "pipe" || subtype == "ctube" || subtype == "ctub") {
    // A pipe gives outer diameter and wall, a tube inner and outer radius. Pipe 100, 10 and tube
    // 40, 50 are the same section with an area of about 2827.
    const double outer = section.type == "pipe" ? w[0] / 2 : w[1];
    const double inner = section.type == "pipe" ? outer - w[1] : w[0];
    p.area = std::numbers::pi * (outer * outer - inner * inner);
    p.inertiaY = p.inertiaZ = std::numbers::pi * (std::pow(outer, 4) - std::pow(inner, 4)) / 4;
    takeSimpleTorsion(p);
    // Leaves centroid and node alone: a round section has its centroid at the origin, where the
    // node is too unless secoffset moves it.
    return;
  }
  std::vector<Outline> parts;
  if (subtype == "rect") parts = {rectangle(-w[0] / 2, -w[1] / 2, w[0], w[1])};
  if (subtype == "quad") parts = {{{w[0], w[1]}, {w[2], w[3]}, {w[4], w[5]}, {w[6], w[7]}}};
  if (subtype == "i") {  // from the middle of the lower edge
    // Lower flange, upper flange and the web between them. With 100, 100, 200, 10, 10, 6 the areas
    // are 1000, 1000 and 1080.
    parts = {rectangle(-w[0] / 2, 0, w[0], w[3]), rectangle(-w[1] / 2, w[2] - w[4], w[1], w[4]),
             rectangle(-w[5] / 2, w[3], w[5], w[2] - w[3] - w[4])};
  }
  if (subtype == "chan") {  // from the lower corner behind the web
    parts = {rectangle(0, 0, w[0], w[3]), rectangle(0, w[2] - w[4], w[1], w[4]),
             rectangle(0, w[3], w[5], w[2] - w[3] - w[4])};
  }
  if (subtype == "l" || subtype == "t") {  // from the middle lines of both parts
    // An L starts at the outer face of its upright part, while a T has its flange centred over it.
    const double left = subtype == "l" ? -w[3] / 2 : -w[0] / 2;
    parts = {rectangle(left, -w[2] / 2, w[0], w[2]),
             rectangle(-w[3] / 2, w[2] / 2, w[3], w[1] - w[2])};
  }
  if (subtype == "hrec") {  // from the lower corner
    Outline hole = rectangle(w[2], w[4], w[0] - w[2] - w[3], w[1] - w[4] - w[5]);
    // Turned to run clockwise, so that its area and moments are subtracted. A box of 10 by 8 with
    // walls of 1 keeps 80 - 48 = 32.
    std::reverse(hole.begin(), hole.end());
    parts = {rectangle(0, 0, w[0], w[1]), hole};
  }
  double y = 0, z = 0, yy = 0, zz = 0, yz = 0;
  for (const Outline& part : parts) {
    for (std::size_t i = 0; i < part.size(); ++i) {
      const auto [a, b] = part[i];
      const auto [c, d] = part[(i + 1) % part.size()];
      // Twice the signed area of the triangle between this edge and the origin. All sums below are
      // weighted with it, so outlines need not surround the origin, and clockwise ones count as
      // negative.
      const double twice = a * d - c * b;
      p.area += twice / 2;
      y += twice * (a + c) / 6;
      z += twice * (b + d) / 6;
      yy += twice * (a * a + a * c + c * c) / 12;
      zz += twice * (b * b + b * d + d * d) / 12;
      yz += twice * (a * d + 2 * a * b + 2 * c * d + c * b) / 24;
    }
  }
  // Moves the moments from the section's origin to its centroid. The integral of y squared is the
  // inertia about z, hence the crossed names. The area must not be 0.
  p.inertiaZ = yy - y * y / p.area;
  p.inertiaY = zz - z * z / p.area;
  p.product = yz - y * z / p.area;
  takeSimpleTorsion(p);
  section.centroid = section.node = {0, y / p.area, z / p.area};  // the node is there by default
}

inline Frame AnsysInputFile::frame(int loadStep) const {
  Frame frame;
  frame.nodes = nodes_;
  // A step that lswrite never stored gets the loads as they stand at the end of the input.
  const Loads& loads = steps_.contains(loadStep) ? steps_.at(loadStep) : loads_;
  frame.supports = loads.supports;
  frame.loads = loads.forces;
  std::map<int, int> beams, plates;
  for (const auto& [number, element] : elements_) {
    const int type = types_.at(element.type);
    // Both indices are noted for every element, but only the one that fits its kind has a meaning.
    beams[number] = static_cast<int>(frame.beams.size());
    plates[number] = static_cast<int>(frame.plates.size());
    if (type == 63 || type == 181) addPlate(element, frame);
    if (type == 21) {  // MASSX, MASSY, MASSZ
      std::vector<double> set = reals_.at(element.real);
      const auto option = options_.find({element.type, 3});
      const bool isOneMass = option != options_.end() && option->second == 2;
      // Fills only places that the set lacks. A set with the single value 5 gives 5, 5, 5 when key
      // option 3 is 2, and 5, 0, 0 otherwise.
      set.resize(6, isOneMass ? set[0] : 0);
      frame.masses[element.nodes[0]] = {set[0], set[1], set[2]};
    }
    if (type == 189) {  // I, J, the middle, orientation
      // The middle node is the third in the list, so the two parts run from node 0 to 2 and from 2
      // to 1.
      addBeam(element, 0, 2, 1, 3, frame);
      addBeam(element, 2, 1, 1, 3, frame);
    } else if (type == 4 || type == 44 || type == 188 || type == 288) {
      addBeam(element, 0, 1, 1, 2, frame);
    }
  }
  addLoads(loads, beams, plates, frame);
  return frame;
}

// Face 1 of a shell is pressed along its normal, face 2 against it. The load keys 1 and 2 of a beam
// press against its z and y axis, 3 pulls along x.
inline void AnsysInputFile::addLoads(const Loads& loads, const std::map<int, int>& beams,
                                     const std::map<int, int>& plates, Frame& frame) const {
  addInertia(frame, loads.motion);
  const auto valuesOf = [](const Fields& f, std::size_t first, std::size_t count) {
    // In "sfe,7,1,pres,,2.5" only the first corner has a value, so all four get 2.5.
    std::vector<double> values(count, number(f, first));  // which stands for blank ones
    for (std::size_t i = 0; i < count; ++i) {
      if (!word(f, first + i).empty()) values[i] = number(f, first + i);
    }
    return values;
  };
  for (const auto& [place, command] : loads.onFaces) {
    std::vector<double> values = valuesOf(command, 5, 4);
    if (place.second == 2) {
      for (double& value : values) value = -value;
    }
    addPressure(frame, frame.plates[plates.at(place.first)], values);
  }
  for (const auto& [place, command] : loads.alongBeams) {
    const Beam& beam = frame.beams[beams.at(place.first)];
    const Vector first = frame.nodes.at(beam.nodes[0]), last = frame.nodes.at(beam.nodes[1]);
    // The axes follow the line between the nodes, while the span below is that of the axis with
    // its offsets.
    const Vector x = unit(last - first), y = unit(cross(beam.z, x)), z = cross(x, y);
    const Vector direction = place.second == 1 ? z * -1 : place.second == 2 ? y * -1 : x;
    const std::vector<double> values = valuesOf(command, 4, 2);
    const double span = length(last + beam.offsets[1] - first - beam.offsets[0]);
    // Fields 8 and 9 are distances from the two ends: on a span of 10, the values 2 and 3 load the
    // part from 2 to 7.
    addLineLoad(frame, beam, number(command, 8), span - number(command, 9), direction * values[0],
                direction * values[1]);
  }
}

inline void AnsysInputFile::addPlate(const Element& element, Frame& frame) const {
  Plate plate;
  for (const int node : element.nodes) {
    // A triangle may be written as a quadrilateral with a repeated node: 1, 2, 3, 3 leaves three
    // nodes.
    if (std::find(plate.nodes.begin(), plate.nodes.end(), node) == plate.nodes.end()) {
      plate.nodes.push_back(node);
    }
  }
  int material = element.material;
  const auto section = sections_.find(element.section);
  if (section != sections_.end() && section->second.type == "shell") {
    const std::vector<double>& layers = section->second.values;  // TK, MAT, THETA, NUMPT
    // The layers add up to the thickness, and the first one decides the material of the whole
    // plate.
    for (std::size_t i = 0; i < layers.size(); i += 4) plate.thickness += layers[i];
    material = static_cast<int>(layers[1]);
  } else {
    plate.thickness = reals_.at(element.real)[0];
  }
  const auto valueOf = [&](const char* label, double usual) {
    const std::map<std::string, double>& known = materials_.at(material);
    return known.contains(label) ? known.at(label) : usual;
  };
  // PRXY is the contraction across a pull along x, NUXY that across a pull along y.
  const double ex = valueOf("ex", 0), ey = valueOf("ey", ex);
  // Takes prxy if given, else converts nuxy, else ends at 0.3, as the factors cancel. With ex 200,
  // ey 100 and nuxy 0.1 it is 0.2.
  const double prxy = valueOf("prxy", valueOf("nuxy", 0.3 * ey / ex) * ex / ey);
  const double nuxy = prxy * ey / ex, rest = 1 - prxy * nuxy;
  plate.stiffness = {ex / rest, nuxy * ex / rest, ey / rest, valueOf("gxy", ex / (2 + 2 * prxy))};
  plate.density = valueOf("dens", 0);
  plate.x = frame.nodes.at(plate.nodes[1]) - frame.nodes.at(plate.nodes[0]);
  if (element.system != 0) {  // turned about z, then about the new x axis, then about the new y
    std::array<Vector, 3> axes{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
    const Vector& angles = systems_.at(element.system);
    for (const auto& [about, degrees] :
         {std::pair{2, angles[0]}, std::pair{0, angles[1]}, std::pair{1, angles[2]}}) {
      const double c = std::cos(degrees * std::numbers::pi / 180);
      const double s = std::sin(degrees * std::numbers::pi / 180);
      // Copies, because the first assignment below overwrites an axis that the second one still
      // needs. A turn of 90 degrees about z brings x to the global y axis.
      const Vector next = axes[(about + 1) % 3], behind = axes[(about + 2) % 3];
      axes[(about + 1) % 3] = next * c + behind * s;
      axes[(about + 2) % 3] = behind * c - next * s;
    }
    plate.x = axes[0];
  }
  frame.plates.push_back(plate);
}

// The part between two of its nodes of the element between the first one and `end`.
inline void AnsysInputFile::addBeam(const Element& element, std::size_t first, std::size_t last,
                                    std::size_t end, std::size_t orientation, Frame& frame) const {
  const int type = types_.at(element.type);
  // Kinds from 188 on take their cross section from sectype, the older ones from real constants.
  const bool hasSection = type >= 188;
  const std::map<std::string, double>& material = materials_.at(element.material);
  const auto valueOf = [&](const char* label) {
    return material.contains(label) ? material.at(label) : 0.0;
  };
  const bool hasRatio = material.contains("nuxy") || material.contains("prxy");
  // Whichever of the two is absent counts as 0, so the larger one is the ratio that was given.
  const double poisson = hasRatio ? std::max(valueOf("nuxy"), valueOf("prxy")) : 0.3;
  Beam beam{.nodes = {element.nodes[first], element.nodes[last]},
            .youngsModulus = valueOf("ex"),
            .density = valueOf("dens")};
  beam.shearModulus = valueOf("gxy") != 0 ? valueOf("gxy") : beam.youngsModulus / (2 + 2 * poisson);
  std::vector<double> r = hasSection ? std::vector<double>{} : reals_.at(element.real);
  // Constants that were not given read as 0; the highest index used below is 52.
  r.resize(60);  // from 0

  // x runs from node to node. Without a third node y is horizontal, or along the global one.
  const Vector start = nodes_.at(element.nodes[0]);
  // Goes to the element's end and not to that of this part, so both halves of a three-node beam
  // share their axes.
  const Vector x = unit(nodes_.at(element.nodes[end]) - start);
  const int guide = orientation < element.nodes.size() ? element.nodes[orientation] : 0;
  Vector y{};
  if (guide > 0) {
    // Makes z point to the side of the guide node: with x along global x and the guide above it, y
    // is global y and z is global z.
    y = unit(cross(nodes_.at(guide) - start, x));
  } else {
    // Beams within a ten-thousandth of the vertical count as vertical, since the cross product
    // with global z would have almost no length.
    const bool isVertical = std::hypot(x[0], x[1]) <= 0.0001 * std::abs(x[2]);
    y = isVertical ? Vector{0, 1, 0} : unit(cross(Vector{0, 0, 1}, x));
    const double theta = (type == 4 ? r[5] : type == 44 ? r[52] : 0) * std::numbers::pi / 180;
    // Turns y about x by the angle from the real constants, which counts only when there is no
    // guide node.
    y = y * std::cos(theta) + cross(x, y) * std::sin(theta);
  }
  beam.z = cross(x, y);
  const auto global = [&](const Vector& local) {
    return x * local[0] + y * local[1] + beam.z * local[2];
  };
  if (hasSection) {
    const BeamSection& section = sections_.at(element.section);
    beam.section = section.properties;
    // The beam's axis runs through the centroid, so the offset leads there from the node. By
    // default both coincide and it is zero.
    beam.offsets[0] = beam.offsets[1] = global(section.centroid - section.node);
    const auto option = options_.find({element.type, 3});
    beam.isLinear = type != 189 && (option == options_.end() || option->second != 3);
  } else {
    // AREA, IZZ, IYY, then TKZ, TKY, THETA, ISTRN, IXX, SHEARZ, SHEARY or TKZB, TKYB, IX ... A
    // shear constant belongs to the moment of inertia of its name: SHEARZ to shear along y.
    const bool isBeam4 = type == 4;
    const double shearZ = isBeam4 ? r[8] : r[18], shearY = isBeam4 ? r[9] : r[19];
    beam.section = {
        .area = r[0], .torsion = isBeam4 ? r[7] : r[5], .inertiaY = r[2], .inertiaZ = r[1]};
    // Without a torsion constant the polar moment is used, as in takeSimpleTorsion.
    if (beam.section.torsion == 0) beam.section.torsion = r[1] + r[2];
    // The constant divides the area: 0.01 with a constant of 1.2 gives about 0.0083. A constant of
    // 0 leaves the shear area unset.
    if (shearZ != 0) beam.section.shearAreaY = r[0] / shearZ;
    if (shearY != 0) beam.section.shearAreaZ = r[0] / shearY;
    if (!isBeam4) {  // DX, DY, DZ of each end; DSCZ, DSCY
      // The offsets are given in the beam's own axes and turned to global ones, which needs y and
      // z from above.
      beam.offsets = {global({r[12], r[13], r[14]}), global({r[15], r[16], r[17]})};
      beam.section.shearCentreZ = r[30];
      beam.section.shearCentreY = r[31];
    }
  }
  frame.beams.push_back(beam);
}

}  // namespace quandel::frames
