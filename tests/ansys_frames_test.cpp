// Cantilevers go to ANSYS and come from there. What ANSYS makes of its file must bend as the model
// does: the way back alone would hide a number that both directions misread.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include "foundation/sections/beam_sections.h"
#include "testing/cards.h"
#include "testing/frame_files.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using frames::Displacements;
using frames::displacementsOf;
using frames::frameOf;
using frames::Vector;
using Numbers = std::vector<double>;

void expectSame(const Displacements& found, const Displacements& wanted, const std::string& name,
                int node) {
  constexpr double tolerance = 2.0E-4;
  ASSERT_TRUE(found.contains(node) && wanted.contains(node)) << name;
  for (int from : {0, 3}) {  // displacements, then rotations
    double size = 0;
    for (int i = from; i < from + 3; ++i) size = std::max(size, std::abs(wanted.at(node)[i]));
    EXPECT_GT(size, 0) << name;
    for (int i = from; i < from + 3; ++i) {
      EXPECT_NEAR(found.at(node)[i], wanted.at(node)[i], tolerance * size) << name << ", " << i;
    }
  }
}

using SectionRoutine = void (*)(std::span<const float>, std::span<float>);

// A beam that is held at its first node and loaded at its last one.
struct Cantilever {
  std::string name;
  Vector along, z;
  std::string_view section;  // its record beside GBEAMG
  SectionRoutine derive = nullptr;
  Numbers dimensions;           // behind the geometry number
  std::vector<Vector> offsets;  // of each node, or one for all
  bool isCurved = false;        // with a node in its middle
};

struct AnsysFrames : TemporaryFolder {
  // A force and a moment that turn and bend a beam in every direction.
  static constexpr std::array<double, 6> load{3000, 700, -500, 90, 80, -60};

  void run(const std::string& commands) {
    write("run.jnl", commands + "EXIT\n");
    const int status = std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>&1");
    ASSERT_EQ(WEXITSTATUS(status), 0) << read("output");
  }
  void expectSameThere(std::span<const Cantilever> cantilevers, const std::string& command);
};

// --- to ANSYS -------------------------------------------------------------------------------

class Model {
 public:
  std::vector<int> tips;
  void add(const Cantilever& beam) {
    const int geometry = ++beams_, nodes = beam.isCurved ? 3 : 2, first = node_ + 1;
    for (int i = 0; i < nodes; ++i) {
      ++node_;
      const Vector place = Vector{0, 20.0 * geometry, 0} + beam.along * (i / (nodes - 1.0));
      put("GNODE", {100.0 + node_, 0.0 + node_, 6, 123456});
      put("GCOORD", {0.0 + node_, place[0], place[1], place[2]});
    }
    put("BNBCD", {0.0 + first, 6, 1, 1, 1, 1, 1, 1});
    Numbers force{1, 1, 0, 0, 0.0 + node_, 6};
    force.insert(force.end(), AnsysFrames::load.begin(), AnsysFrames::load.end());
    put("BNLOAD", force);
    tips.push_back(100 + node_);

    put("GUNIVEC", {0.0 + geometry, beam.z[0], beam.z[1], beam.z[2]});
    Numbers element{200.0 + geometry, 0.0 + geometry, beam.isCurved ? 23.0 : 15.0, 0};
    for (int i = 0; i < nodes; ++i) element.push_back(first + i);
    put("GELMNT1", element);
    Numbers references{0.0 + geometry, 1, 0, 0, 0, 0, 0, 0, 0.0 + geometry, 0, 0, 0.0 + geometry};
    const int offset = offset_ + 1;
    for (const Vector& one : beam.offsets) put("GECCEN", {0.0 + ++offset_, one[0], one[1], one[2]});
    if (beam.offsets.size() == 1) references[10] = offset;
    if (beam.offsets.size() > 1) {
      references[10] = -1;
      for (int i = 0; i < nodes; ++i) references.push_back(offset + i);
    }
    put("GELREF1", references);
    Numbers dimensions = beam.dimensions;
    if (beam.derive != nullptr) {
      std::array<float, 14> properties{};
      beam.derive(std::vector<float>(dimensions.begin(), dimensions.end()), properties);
      dimensions.insert(dimensions.begin(), geometry);
      put(beam.section, dimensions);
      dimensions.assign(properties.begin(), properties.end());
    }
    dimensions.insert(dimensions.begin(), {0.0 + geometry, 0});
    put("GBEAMG", dimensions);
  }
  std::string text() const {
    std::string all =
        card("IDENT", {1, 1, 3, 0}) + card("MISOSEL", {1, 2.1E11, 0.3, 7850, 0, 0, 0, 0});
    for (const auto& [name, cards] : cards_) all += cards;
    return all + endCard();
  }

 private:
  void put(std::string_view name, const Numbers& numbers) {
    cards_[std::string(name)] += card(name, numbers);
  }
  std::map<std::string, std::string> cards_;
  int beams_ = 0, node_ = 0, offset_ = 0;
};

void AnsysFrames::expectSameThere(std::span<const Cantilever> cantilevers,
                                  const std::string& command) {
  Model model;
  for (const Cantilever& cantilever : cantilevers) model.add(cantilever);
  write("T1.FEM", model.text());
  run("READ FEM-FORMATTED ' ' T1 ALL\n" + command);
  frames::AnsysInputFile ansys;
  ansys.read(read("out.cdb"));
  ansys.read(read("out.inp"));
  sums::Records records = sums::recordsOf(model.text());
  if (!ansys.hasSections()) {  // then all of GBEAMG counts
    for (const std::string_view shape : frames::shapes) records.erase(std::string(shape));
  }
  const Displacements here = displacementsOf(frameOf(records, 1));
  const Displacements there = displacementsOf(ansys.frame(1));
  for (std::size_t i = 0; i < cantilevers.size(); ++i) {
    expectSame(there, here, command + cantilevers[i].name, model.tips[i]);
  }
}

TEST_F(AnsysFrames, BeamsBendThereAsTheyDoHere) {
  const Vector x{4, 0, 0}, up{0, 0, 1}, column{0, 0, 5}, sloping{3, 1, 2};
  // Area, torsion, Iy, Iz, product, three moduli, shear areas y and z, shear centre y and z.
  const Numbers general{0.01, 4E-5, 8E-5, 2E-5, 0, 0, 4E-4, 2E-4, 0.002, 0.006, 0, 0, 0, 0};
  Numbers besideItsCentre = general;
  besideItsCentre[10] = 0.03;
  besideItsCentre[11] = -0.05;
  // clang-format off
  const Cantilever cantilevers[] = {
      {"pipe without inner diameter", x, up, "GPIPE", SECPIP, {0, 1.2, 0.04, 1, 1}, {}},
      {"thin offset pipe", x, up, "GPIPE", SECPIP, {0, 0.4, 0.0186, 1, 1}, {{0, -0.01, -0.2}}},
      {"column", column, {1, 0, 0}, "GIORH", SECIOR, {0.4, 0.01, 0.2, 0.02, 0.3, 0.015, 1, 1}, {}},
      {"sloping bar", sloping, {0, 1, 2}, "GBARM", SECBAR, {0.3, 0.1, 0.2, 1, 1}, {{0, 0.2, -0.1}}},
      {"channel", x, up, "GCHAN", SECCHN, {0.3, 0.01, 0.1, 0.015, 1, 1, 0, 0}, {{0, 0.1, 0.3}}},
      {"angle", x, {0, 1, 0}, "GLSEC", SECLSC, {0.2, 0.012, 0.15, 0.01, 1, 1, 0}, {{0, 0.02, 0.05}}},
      {"box", x, up, "GBOX", SECBOX, {0.2, 0.01, 0.01, 0.02, 0.1, 1, 1}, {{0, 0.07, 0.1}}},
      {"girder", x, up, "GIORH", SECIOR, {0.4, 0.01, 0.2, 0.02, 0.3, 0.015, 1, 1}, {{0, 0, -0.25}}},
      {"curved box", x, up, "GBOX", SECBOX, {0.2, 0.01, 0.01, 0.02, 0.1, 1, 1}, {{0, 0, 0.1}}, true},
      {"general properties", column, {0, 1, 0}, "", nullptr, general, {}},
      {"shear centre", x, up, "", nullptr, besideItsCentre, {}},
      {"offsets of both ends", x, {0, 1, 0}, "", nullptr, general, {{0.3, 0, 0.1}, {-0.305, 0, 0.4}}},
      {"three offsets", x, {0, 1, 0}, "", nullptr, general, {{0, 0, 0.1}, {0, 0, 0.2}, {0, 0, 0.3}}, true},
  };
  // clang-format on
  expectSameThere(cantilevers, "WRITE ANSYS ' ' OUT 1 1\n");
  expectSameThere(cantilevers, "WRITE ANSYS ' ' OUT 1 0 1 2 1 'as commands' 0 0\n");
}

TEST_F(AnsysFrames, OlderReleasesGetGeneralProperties) {
  const Vector x{4, 0, 0}, up{0, 0, 1}, column{0, 0, 5};
  // clang-format off
  const Cantilever cantilevers[] = {
      {"column", column, {1, 0, 0}, "GIORH", SECIOR, {0.4, 0.01, 0.2, 0.02, 0.3, 0.015, 1, 1}, {}},
      {"channel", x, up, "GCHAN", SECCHN, {0.3, 0.01, 0.1, 0.015, 1, 1, 0, 0}, {{0, 0.1, 0.3}}},
      {"curved box", x, up, "GBOX", SECBOX, {0.2, 0.01, 0.01, 0.02, 0.1, 1, 1}, {{0, 0, 0.1}}, true},
  };
  // clang-format on
  expectSameThere(cantilevers, "WRITE ANSYS ' ' OUT 1 0 2 1 1 ' ' 0 0\n");
}

// --- from ANSYS -----------------------------------------------------------------------------

// An element as people and ANSYS give it, from a node that is held to one that is loaded.
struct AnsysBeam {
  std::string name;
  int type;  // BEAM188 ...
  Vector along;
  std::string commands;  // that define section N or set N
  Vector guide{};        // to its orientation node; 0: it has none
};

std::string ansysFile(std::span<const AnsysBeam> beams, std::vector<int>& tips) {
  std::string head = "/prep7\n", nodes, elements, loads;
  const auto line = [](const char* format, auto... values) {
    char text[200];
    std::snprintf(text, sizeof text, format, values...);
    return std::string(text) + "\n";
  };
  int node = 0, number = 0;
  const auto addNode = [&](const Vector& place) {
    nodes += line("%9d%9d%9d%21.13E%21.13E%21.13E", ++node, 0, 0, place[0], place[1], place[2]);
    return node;
  };
  for (const AnsysBeam& beam : beams) {
    ++number;
    head += line("et,%d,%d", number, beam.type);
    if (beam.type == 188 || beam.type == 288) head += line("keyopt,%d,3,3", number);
    for (const char c : beam.commands)
      head += c == 'N' ? std::to_string(number) : std::string(1, c);
    head += "\n";
    const Vector start{20.0 * number, 0, 0};
    std::vector<int> list{addNode(start), addNode(start + beam.along)};
    tips.push_back(list.back());
    loads += line("d,%d,all", list.front());
    for (int i = 0; i < 6; ++i) {
      loads +=
          line("f,%d,%c%c,%g", list.back(), i < 3 ? 'f' : 'm', 'x' + i % 3, AnsysFrames::load[i]);
    }
    if (beam.type == 189) list.push_back(addNode(start + beam.along * 0.5));
    if (beam.guide != Vector{}) list.push_back(addNode(start + beam.guide));
    elements += "        1";
    for (const int value : {number, number, number, 0, 0, 0, 0})
      elements += line("%9d", value).substr(0, 9);
    elements += line("%9d%9d%9d", static_cast<int>(list.size()), 0, number).substr(0, 27);
    for (const int one : list) elements += line("%9d", one).substr(0, 9);
    elements += "\n";
  }
  return head + "mp,ex,1,2.1e11\nmp,nuxy,1,0.3\nnblock,6,solid\n(3i9,6e21.13e3)\n" + nodes +
         "n,r5.3,loc,-1\neblock,19,solid\n(19i9)\n" + elements + "-1\n" + loads + "finish\n";
}

TEST_F(AnsysFrames, BeamsBendHereAsTheyDoThere) {
  const Vector x{4, 0, 0}, column{0, 0, 5}, sloping{3, 1, 2};
  const AnsysBeam beams[] = {
      {"column", 188, column, "sectype,N,beam,rect\nsecdata,0.1,0.3"},
      {"column downwards",
       4,
       {0, 0, -5},
       "r,r5.0,N,loc,1,0.03,2.5e-5,2e-4\n"
       "r,r5.0,N,loc,4,0.3,0.1,0\n"
       "r,r5.0,N,loc,7,0,8e-5,1.2\n"
       "r,r5.0,N,loc,10,3"},
      {"turned beam", 4, sloping,
       "r,r5.0,N,loc,1,0.03,2.5e-5,2e-4\n"
       "r,r5.0,N,loc,4,0.3,0.1,30\n"
       "r,r5.0,N,loc,7,0,8e-5,0"},
      {"offset pipe", 188, x, "sectype,N,beam,ctube\nsecdata,0.18,0.2\nsecoffset,user,0.01,0.2"},
      {"offset pipe element", 288, x,
       "sectype,N,pipe,,leg\nsecdata,0.4,0.0186\nsecoffset,0.01,0.2"},
      {"pipe beside a mass", 288, x, "r,r5.0,N,loc,1,500\nsectype,N,pipe\nsecdata,0.4,0.02"},
      {"box at its corner",
       188,
       x,
       "sectype,N,beam,hrec\nsecdata,0.1,0.2,0.01,0.01,0.01,0.01\n"
       "secoffset,user,0,0",
       {0, 0, 7}},
      {"channel",
       188,
       x,
       "sectype,N,beam,chan\nsecdata,0.1,0.1,0.3,0.015,0.015,0.01\n"
       "secoffset,user,0.02,0.4",
       {1, 3, 4}},
      {"angle", 188, sloping,
       "sectype,N,beam,l\nsecdata,0.15,0.2,0.01,0.012\n"
       "secoffset,user,-0.1,0.05"},
      {"curved I",
       189,
       x,
       "sectype,N,beam,i\nsecdata,0.3,0.2,0.4,0.015,0.02,0.01\n"
       "secoffset,user,0,0.4",
       {2, 5, 0}},
      {"two offsets",
       44,
       x,
       "r,r5.0,N,loc,1,0.03,2.5e-5,2e-4\n"
       "r,r5.0,N,loc,4,0.15,0.05,8e-5\n"
       "r,r5.0,N,loc,13,0.1,0.02,0.2\n"
       "r,r5.0,N,loc,16,-0.305,0.02,0.5\n"
       "r,r5.0,N,loc,19,1.2,3",
       {0, 0, 1}},
  };
  std::vector<int> tips;
  const std::string deck = ansysFile(beams, tips);
  write("DECK.cdb", deck);
  run("READ ANSYS ' ' DECK 0 1\nWRITE KIF-FORMATTED ' ' BACK ALL\n");

  frames::AnsysInputFile ansys;
  ansys.read(deck);
  const Displacements there = displacementsOf(ansys.frame(1));
  const Displacements here = displacementsOf(frameOf(sums::recordsOf(read("BACK.KIF")), 1));
  for (std::size_t i = 0; i < std::size(beams); ++i) {
    expectSame(here, there, beams[i].name, tips[i]);
  }
}

}  // namespace
}  // namespace quandel
