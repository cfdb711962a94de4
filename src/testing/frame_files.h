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
  section.torsion = section.inertiaY + section.inertiaZ;
  section.shearAreaY = section.shearAreaZ = section.shearCentreY = section.shearCentreZ = 0;
}

// --- Interface Files ------------------------------------------------------------------------

constexpr std::string_view shapes[] = {"GIORH", "GLSEC", "GCHAN", "GPIPE", "GBOX", "GBARM"};

inline Frame frameOf(sums::Records records, int loadCase) {
  Frame frame;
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
  for (const std::string_view shape : shapes) {
    for (const auto& one : records[std::string(shape)]) takeSimpleTorsion(sections[one[0]]);
  }
  std::map<double, std::vector<double>> materials, elements;
  for (const auto& one : records["MISOSEL"]) materials[one[0]] = one;
  for (const auto& one : records["GELMNT1"]) elements[one[1]] = one;
  for (const auto& references : records["GELREF1"]) {
    const std::vector<double>& element = elements[references[0]];
    constexpr double beam = 15, curvedBeam = 23;
    if (element[2] != beam && element[2] != curvedBeam) continue;
    const std::size_t nodes = element[2] == beam ? 2 : 3;
    const std::size_t list =
        12 + (references[8] == -1 ? nodes : 0) + (references[9] == -1 ? nodes : 0);
    const auto offsetOf = [&](std::size_t node) {
      const double number = references[10] == -1 ? references[list + node] : references[10];
      return number == 0 ? Vector{} : offsets.at(number);
    };
    const std::vector<double>& material = materials[references[1]];
    for (std::size_t i = 0; i + 1 < nodes; ++i) {
      frame.beams.push_back({.nodes = {numbers[element[4 + i]], numbers[element[5 + i]]},
                             .offsets = {offsetOf(i), offsetOf(i + 1)},
                             .z = directions.at(references[11]),
                             .section = sections.at(references[8]),
                             .youngsModulus = material[1],
                             .shearModulus = material[1] / (2 + 2 * material[2])});
    }
  }
  std::map<Freedom, double> prescribed;
  for (const auto& one : records["BNDISPL"]) {
    if (one[0] != loadCase) continue;
    for (int i = 0; i < 6; ++i) prescribed[{numbers[one[4]], i}] = one[6 + i];
  }
  for (const auto& one : records["BNBCD"]) {
    for (int i = 0; i < one[1]; ++i) {
      const Freedom freedom{numbers[one[0]], i};
      if (one[2 + i] == 1) frame.supports[freedom] = 0;
      if (one[2 + i] == 2) frame.supports[freedom] = prescribed[freedom];
    }
  }
  for (const auto& one : records["BNLOAD"]) {
    for (int i = 0; i < one[5] && one[0] == loadCase; ++i) {
      frame.loads[{numbers[one[4]], i}] += one[6 + i];
    }
  }
  return frame;
}

// --- ANSYS ----------------------------------------------------------------------------------

// A polygon of a cross section; one that runs clockwise is a hole.
using Outline = std::vector<std::array<double, 2>>;
inline Outline rectangle(double y, double z, double width, double height) {
  return {{y, z}, {y + width, z}, {y + width, z + height}, {y, z + height}};
}

class AnsysInputFile {
 public:
  void read(const std::string& text);
  Frame frame(int loadStep) const;
  bool hasSections() const { return !sections_.empty(); }

 private:
  struct Element {
    int type = 0, material = 0, real = 0, section = 0;
    std::vector<int> nodes;
  };
  struct BeamSection {
    Section properties;
    Vector centroid{}, node{};  // as the section's origin sees them
    std::string type, subtype;
    std::vector<double> values;
  };
  struct Loads {
    std::map<Freedom, double> supports, forces;
  };
  using Fields = std::vector<std::string>;  // from 0: the command

  static Fields split(const std::string& line);
  static double number(const Fields& fields, std::size_t at) {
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
  std::map<int, Loads> steps_;
  int section_ = 0, element_ = 0;  // that the next command belongs to
};

inline AnsysInputFile::Fields AnsysInputFile::split(const std::string& line) {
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
    const Fields fields = split(line);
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
  const auto widthBehind = [&](const char* letters) {
    const std::size_t letter = format.find_first_of(letters);
    return letter == format.npos ? 16 : std::stoul(format.substr(letter + 1));
  };
  const std::size_t wholes = std::stoul(format.substr(1));
  const std::size_t width = widthBehind("i"), realWidth = widthBehind("eg");
  const auto numbersOf = [&](std::size_t integers) {
    std::vector<double> numbers;
    for (std::size_t at = 0; at < line.size();) {
      const std::size_t columns = numbers.size() < integers ? width : realWidth;
      numbers.push_back(std::strtod(line.substr(at, columns).c_str(), nullptr));
      at += columns;
    }
    return numbers;
  };
  if (head[0] == "rlblock") {
    std::getline(lines, format);
    for (int i = 0; i < whole(head, 1); ++i) {
      std::getline(lines, line);
      std::vector<double> set = numbersOf(wholes);
      const auto count = static_cast<std::size_t>(set[1]);
      while (set.size() < count + 2 && std::getline(lines, line)) {
        const std::vector<double> more = numbersOf(0);
        set.insert(set.end(), more.begin(), more.end());
      }
      reals_[static_cast<int>(set[0])] = {set.begin() + 2, set.end()};
    }
    return;
  }
  while (std::getline(lines, line)) {
    const std::vector<double> n = numbersOf(wholes);
    if (n.empty() || n[0] < 0 || line[0] == 'n') return;
    if (head[0] == "nblock") nodes_[static_cast<int>(n[0])] = {n[3], n[4], n[5]};
    if (head[0] == "eblock") {
      Element& element = elements_[static_cast<int>(n[10])];
      element = {static_cast<int>(n[1]),
                 static_cast<int>(n[0]),
                 static_cast<int>(n[2]),
                 static_cast<int>(n[3]),
                 {}};
      for (std::size_t i = 11; i < n.size(); ++i) element.nodes.push_back(static_cast<int>(n[i]));
    }
  }
}

inline void AnsysInputFile::take(const Fields& f) {
  const std::string& command = f[0];
  const auto freedom = [&](const char* labels) {
    return static_cast<int>(std::string_view(labels).find(f[2].substr(0, 4)) / 5);
  };
  if (command == "et") types_[whole(f, 1)] = whole(f, 2);
  if (command == "keyopt") options_[{whole(f, 1), whole(f, 2)}] = whole(f, 3);
  if (command == "r") {  // r,r5.0,set,loc,first,...
    std::vector<double>& set = reals_[whole(f, 2)];
    set.resize(std::max<std::size_t>(set.size(), whole(f, 4) + 2));
    for (int i = 0; i < 3; ++i) set[whole(f, 4) - 1 + i] = number(f, 5 + i);
  }
  if (command == "mp") materials_[whole(f, 2)][f[1]] = number(f, 3);
  if (command == "mpdata") {
    const std::size_t further = word(f, 1) == "r5.0" || word(f, 1) == "unbl" ? 2 : 0;
    materials_[whole(f, 2 + further)][f[1 + further]] = number(f, 4 + further);
  }
  if (command == "sectype") {
    section_ = whole(f, 1);
    sections_[section_] = {.type = word(f, 2), .subtype = word(f, 3)};
  }
  if (command == "secdata") {
    for (std::size_t i = 1; i < f.size(); ++i) sections_[section_].values.push_back(number(f, i));
    sections_[section_].values.resize(12);
    takeSection();
  }
  if (command == "secoffset") {
    BeamSection& section = sections_[section_];
    const std::size_t at = section.type == "pipe" ? 1 : 2;  // others have a word for the place
    if (at == 1 || f[1] == "user") section.node = {0, number(f, at), number(f, at + 1)};
  }
  if (command == "n") nodes_[whole(f, 1)] = {number(f, 2), number(f, 3), number(f, 4)};
  if (command == "n" && f[1].starts_with("r5")) {  // n,r5.3,loc,node,,,x,y,z
    nodes_.erase(0);
    if (f[2] == "loc" && whole(f, 3) > 0) {
      nodes_[whole(f, 3)] = {number(f, 6), number(f, 7), number(f, 8)};
    }
  }
  if (command == "en" && word(f, 2) == "attr") {  // nodes,mat,type,real,sec,esys,element
    const bool hasSection = f[1] != "r5.1";
    element_ = whole(f, hasSection ? 9 : 7);
    elements_[element_] = {whole(f, 5), whole(f, 4), whole(f, 6), hasSection ? whole(f, 7) : 0, {}};
  }
  if (command == "en" && word(f, 2) == "node") {
    for (std::size_t i = 3; i < f.size(); ++i) elements_[element_].nodes.push_back(whole(f, i));
  }
  if (command == "d") {
    constexpr const char* labels = "ux   uy   uz   rotx roty rotz ";
    for (int i = 0; i < 6; ++i) {
      if (f[2] == "all" || freedom(labels) == i) loads_.supports[{whole(f, 1), i}] = number(f, 3);
    }
  }
  if (command == "f")
    loads_.forces[{whole(f, 1), freedom("fx   fy   fz   mx   my   mz   ")}] = number(f, 3);
  if (command == "lswrite") steps_[whole(f, 1)] = loads_;
  if (command == "lsclear") loads_ = {};
}

inline void AnsysInputFile::takeSection() {
  BeamSection& section = sections_[section_];
  const std::vector<double>& w = section.values;
  const std::string& subtype = section.subtype;
  Section& p = section.properties;
  if (section.type == "pipe" || subtype == "ctube" || subtype == "ctub") {
    const double outer = section.type == "pipe" ? w[0] / 2 : w[1];
    const double inner = section.type == "pipe" ? outer - w[1] : w[0];
    p.area = std::numbers::pi * (outer * outer - inner * inner);
    p.inertiaY = p.inertiaZ = std::numbers::pi * (std::pow(outer, 4) - std::pow(inner, 4)) / 4;
    takeSimpleTorsion(p);
    return;
  }
  std::vector<Outline> parts;
  if (subtype == "rect") parts = {rectangle(-w[0] / 2, -w[1] / 2, w[0], w[1])};
  if (subtype == "quad") parts = {{{w[0], w[1]}, {w[2], w[3]}, {w[4], w[5]}, {w[6], w[7]}}};
  if (subtype == "i") {  // from the middle of the lower edge
    parts = {rectangle(-w[0] / 2, 0, w[0], w[3]), rectangle(-w[1] / 2, w[2] - w[4], w[1], w[4]),
             rectangle(-w[5] / 2, w[3], w[5], w[2] - w[3] - w[4])};
  }
  if (subtype == "chan") {  // from the lower corner behind the web
    parts = {rectangle(0, 0, w[0], w[3]), rectangle(0, w[2] - w[4], w[1], w[4]),
             rectangle(0, w[3], w[5], w[2] - w[3] - w[4])};
  }
  if (subtype == "l" || subtype == "t") {  // from the middle lines of both parts
    const double left = subtype == "l" ? -w[3] / 2 : -w[0] / 2;
    parts = {rectangle(left, -w[2] / 2, w[0], w[2]),
             rectangle(-w[3] / 2, w[2] / 2, w[3], w[1] - w[2])};
  }
  if (subtype == "hrec") {  // from the lower corner
    Outline hole = rectangle(w[2], w[4], w[0] - w[2] - w[3], w[1] - w[4] - w[5]);
    std::reverse(hole.begin(), hole.end());
    parts = {rectangle(0, 0, w[0], w[1]), hole};
  }
  double y = 0, z = 0, yy = 0, zz = 0, yz = 0;
  for (const Outline& part : parts) {
    for (std::size_t i = 0; i < part.size(); ++i) {
      const auto [a, b] = part[i];
      const auto [c, d] = part[(i + 1) % part.size()];
      const double twice = a * d - c * b;
      p.area += twice / 2;
      y += twice * (a + c) / 6;
      z += twice * (b + d) / 6;
      yy += twice * (a * a + a * c + c * c) / 12;
      zz += twice * (b * b + b * d + d * d) / 12;
      yz += twice * (a * d + 2 * a * b + 2 * c * d + c * b) / 24;
    }
  }
  p.inertiaZ = yy - y * y / p.area;
  p.inertiaY = zz - z * z / p.area;
  p.product = yz - y * z / p.area;
  takeSimpleTorsion(p);
  section.centroid = section.node = {0, y / p.area, z / p.area};  // the node is there by default
}

inline Frame AnsysInputFile::frame(int loadStep) const {
  Frame frame;
  frame.nodes = nodes_;
  const Loads& loads = steps_.contains(loadStep) ? steps_.at(loadStep) : loads_;
  frame.supports = loads.supports;
  frame.loads = loads.forces;
  for (const auto& [number, element] : elements_) {
    const int type = types_.at(element.type);
    if (type == 189) {  // I, J, the middle, orientation
      addBeam(element, 0, 2, 1, 3, frame);
      addBeam(element, 2, 1, 1, 3, frame);
    } else if (type == 4 || type == 44 || type == 188 || type == 288) {
      addBeam(element, 0, 1, 1, 2, frame);
    }
  }
  return frame;
}

// The part between two of its nodes of the element between the first one and `end`.
inline void AnsysInputFile::addBeam(const Element& element, std::size_t first, std::size_t last,
                                    std::size_t end, std::size_t orientation, Frame& frame) const {
  const int type = types_.at(element.type);
  const bool hasSection = type >= 188;
  const std::map<std::string, double>& material = materials_.at(element.material);
  const auto valueOf = [&](const char* label) {
    return material.contains(label) ? material.at(label) : 0.0;
  };
  const double poisson = std::max(valueOf("nuxy"), valueOf("prxy"));
  Beam beam{.nodes = {element.nodes[first], element.nodes[last]}, .youngsModulus = valueOf("ex")};
  beam.shearModulus = valueOf("gxy") != 0 ? valueOf("gxy") : beam.youngsModulus / (2 + 2 * poisson);
  std::vector<double> r = hasSection ? std::vector<double>{} : reals_.at(element.real);
  r.resize(60);  // from 0

  // x runs from node to node. Without a third node y is horizontal, or along the global one.
  const Vector start = nodes_.at(element.nodes[0]);
  const Vector x = unit(nodes_.at(element.nodes[end]) - start);
  const int guide = orientation < element.nodes.size() ? element.nodes[orientation] : 0;
  Vector y{};
  if (guide > 0) {
    y = unit(cross(nodes_.at(guide) - start, x));
  } else {
    const bool isVertical = std::hypot(x[0], x[1]) <= 0.0001 * std::abs(x[2]);
    y = isVertical ? Vector{0, 1, 0} : unit(cross(Vector{0, 0, 1}, x));
    const double theta = (type == 4 ? r[5] : type == 44 ? r[52] : 0) * std::numbers::pi / 180;
    y = y * std::cos(theta) + cross(x, y) * std::sin(theta);
  }
  beam.z = cross(x, y);
  const auto global = [&](const Vector& local) {
    return x * local[0] + y * local[1] + beam.z * local[2];
  };
  if (hasSection) {
    const BeamSection& section = sections_.at(element.section);
    beam.section = section.properties;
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
    if (beam.section.torsion == 0) beam.section.torsion = r[1] + r[2];
    if (shearZ != 0) beam.section.shearAreaY = r[0] / shearZ;
    if (shearY != 0) beam.section.shearAreaZ = r[0] / shearY;
    if (!isBeam4) {  // DX, DY, DZ of each end; DSCZ, DSCY
      beam.offsets = {global({r[12], r[13], r[14]}), global({r[15], r[16], r[17]})};
      beam.section.shearCentreZ = r[30];
      beam.section.shearCentreY = r[31];
    }
  }
  frame.beams.push_back(beam);
}

}  // namespace quandel::frames
