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

// Compares one node's six values in two triples, each measured against its own largest wanted
// value, since displacements and rotations have different units. With wanted displacements of
// 0.01, 0.002 and 0 the size is 0.01, so a difference of 2E-6 passes for the three of them, also
// where the wanted value is 0.
void expectSame(const Displacements& found, const Displacements& wanted, const std::string& name,
                int node) {
  constexpr double tolerance = 2.0E-4;
  // Both maps must know the node before at() is used below, which throws for a missing key. ASSERT
  // leaves just this function; the caller goes on with its next beam or node.
  ASSERT_TRUE(found.contains(node) && wanted.contains(node)) << name;
  for (int from : {0, 3}) {  // displacements, then rotations
    double size = 0;
    for (int i = from; i < from + 3; ++i) size = std::max(size, std::abs(wanted.at(node)[i]));
    // A node that doesn't move would make the comparison hollow, so its displacements must have a
    // size. Rotations may be 0 throughout; their tolerance is then 0 too, and the found ones must
    // be exactly 0.
    EXPECT_TRUE(size > 0 || from > 0) << name;
    for (int i = from; i < from + 3; ++i) {
      EXPECT_NEAR(found.at(node)[i], wanted.at(node)[i], tolerance * size) << name << ", " << i;
    }
  }
}

using SectionRoutine = void (*)(std::span<const float>, std::span<float>);

// A beam that is held at its first node and loaded at its last one.
struct Cantilever {
  std::string name;
  // `along` runs from the first node to the last and sets the length; `z` goes into GUNIVEC. The
  // two need not stand at right angles: the sloping bar has (3, 1, 2) and (0, 1, 2).
  Vector along, z;
  std::string_view section;  // its record beside GBEAMG
  // Works out the 14 properties of GBEAMG from the dimensions. Where it is null, the dimensions
  // are those 14 numbers themselves, and no section record is written.
  SectionRoutine derive = nullptr;
  Numbers dimensions;           // behind the geometry number
  std::vector<Vector> offsets;  // of each node, or one for all
  bool isCurved = false;        // with a node in its middle
};

struct AnsysFrames : TemporaryFolder {
  // A force and a moment that turn and bend a beam in every direction.
  static constexpr std::array<double, 6> load{3000, 700, -500, 90, 80, -60};

  // Runs the commands as a journal that EXIT closes. Input comes from /dev/null, so a question
  // that the journal leaves open meets the end of input instead of waiting. A failed ASSERT
  // returns from run() alone: the test goes on to read its files.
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
      // Beams start 20 apart in y and share no node. A curved beam has its nodes at 0, 1/2 and 1
      // of its length, a straight one at 0 and 1; 1.0 prevents an integer division.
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
    // Material 1 serves all beams. Index 8 is the geometry, index 10 the offset and index 11 the
    // GUNIVEC; the offset stays 0 for a beam without one.
    Numbers references{0.0 + geometry, 1, 0, 0, 0, 0, 0, 0, 0.0 + geometry, 0, 0, 0.0 + geometry};
    const int offset = offset_ + 1;
    for (const Vector& one : beam.offsets) put("GECCEN", {0.0 + ++offset_, one[0], one[1], one[2]});
    if (beam.offsets.size() == 1) references[10] = offset;
    // With -1 the offsets follow at the end, and there must be one for each node. In the first
    // test the beam with offsets of both ends is number 12, and seven offsets came before it:
    // index 10 becomes -1, index 11 is 12, and 8 and 9 are appended.
    if (beam.offsets.size() > 1) {
      references[10] = -1;
      for (int i = 0; i < nodes; ++i) references.push_back(offset + i);
    }
    put("GELREF1", references);
    Numbers dimensions = beam.dimensions;
    if (beam.derive != nullptr) {
      std::array<float, 14> properties{};
      // The routine gets the bare dimensions, so the geometry number goes in front of them
      // afterwards. The temporary vector lives until the call is over, as long as the span needs
      // it.
      beam.derive(std::vector<float>(dimensions.begin(), dimensions.end()), properties);
      dimensions.insert(dimensions.begin(), geometry);
      put(beam.section, dimensions);
      dimensions.assign(properties.begin(), properties.end());
    }
    dimensions.insert(dimensions.begin(), {0.0 + geometry, 0});
    put("GBEAMG", dimensions);
  }
  // IDENT and the shared material come first, then the cards grouped by record name in the map's
  // order, and the end card last. Nothing is used up, so expectSameThere() can ask for the text
  // twice.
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
  // The .cdb holds the model and the .inp its supports and loads, so one object reads both, the
  // model first.
  ansys.read(read("out.cdb"));
  ansys.read(read("out.inp"));
  sums::Records records = sums::recordsOf(model.text());
  // A file without sections has been given bare numbers for area and inertia. The wanted side must
  // then bend by the same numbers, so its section records are dropped.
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
  // The same file names are read again, so this run has to replace what the first one wrote. The
  // beams must bend alike with either set of answers.
  expectSameThere(cantilevers, "WRITE ANSYS ' ' OUT 1 0 1 2 1 'as commands' 0 0\n");
}

// The third number after OUT is 2 here and 1 in the long command of the test above. If the file
// then has no sections, expectSameThere() compares by GBEAMG alone, for a column, an offset
// channel and a curved box.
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
  // ansysFile() puts the beam's number in place of each capital N, so the commands can't use that
  // letter otherwise.
  std::string commands;  // that define section N or set N
  Vector guide{};        // to its orientation node; 0: it has none
};

// Writes the beams as one input deck and appends the loaded node of each to `tips`. Element type,
// real constants, section and element share the beam's number, so the commands of one beam don't
// touch another.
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
    // This option makes the element cubic along its length, so a single one is enough for a
    // cantilever loaded at its tip.
    if (beam.type == 188 || beam.type == 288) head += line("keyopt,%d,3,3", number);
    for (const char c : beam.commands)
      head += c == 'N' ? std::to_string(number) : std::string(1, c);
    head += "\n";
    const Vector start{20.0 * number, 0, 0};
    // Braces are evaluated from left to right, so the held node gets the lower number. front() is
    // the held node, and back() the loaded one until more nodes are appended below.
    std::vector<int> list{addNode(start), addNode(start + beam.along)};
    tips.push_back(list.back());
    loads += line("d,%d,all", list.front());
    for (int i = 0; i < 6; ++i) {
      // Three forces, then three moments: i = 4 gives 'm', 'y' and load[4], which is f,2,my,80 for
      // the first beam.
      loads +=
          line("f,%d,%c%c,%g", list.back(), i < 3 ? 'f' : 'm', 'x' + i % 3, AnsysFrames::load[i]);
    }
    // The middle node goes behind both ends, as BEAM189 wants it, and the orientation node comes
    // last. Neither may be added earlier, since the lines above take back() as the tip.
    if (beam.type == 189) list.push_back(addNode(start + beam.along * 0.5));
    if (beam.guide != Vector{}) list.push_back(addNode(start + beam.guide));
    // The first beam gives 1 1 1 1 0 0 0 0 2 0 1 1 2: material, type, real constants, section,
    // four zeros, the number of nodes, a zero, the element and its nodes. Each field has 9
    // columns, and substr drops the line end that line() adds.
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

// Beams without a guide are left to the default orientation of ANSYS, which the two columns try
// with an axis parallel to global z. The turned beam adds 30 degrees about its own axis.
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
  // This side takes the deck without the program in between, so it is the wanted one here; in
  // expectSameThere() the ANSYS side is the found one.
  ansys.read(deck);
  const Displacements there = displacementsOf(ansys.frame(1));
  const Displacements here = displacementsOf(frameOf(sums::recordsOf(read("BACK.KIF")), 1));
  for (std::size_t i = 0; i < std::size(beams); ++i) {
    expectSame(here, there, beams[i].name, tips[i]);
  }
}

// --- loads ----------------------------------------------------------------------------------

void expectSameEverywhere(const Displacements& found, const Displacements& wanted,
                          const std::string& name) {
  const auto sizeOf = [](const std::array<double, 6>& displacements) {
    double size = 0;
    for (const double one : displacements) size = std::max(size, std::abs(one));
    return size;
  };
  double largest = 0;
  for (const auto& [node, displacements] : wanted)
    largest = std::max(largest, sizeOf(displacements));
  for (const auto& [node, displacements] : wanted) {
    // expectSame() would fail on a held node, whose displacements have no size. The nodes come
    // from `wanted`: one that is missing in `found` fails there, while an extra one in `found` is
    // passed over.
    if (sizeOf(displacements) < 1.0E-6 * largest) continue;  // it is held
    expectSame(found, wanted, name + ", node " + std::to_string(node), node);
  }
}

// Two cantilevers, one with offsets along its axis, and a plate; masses at both tips.
std::string loadedModel() {
  std::string text = card("IDENT", {1, 1, 3, 0});
  const Vector places[] = {{0, 0, 0},  {4, 0, 0},  {0, 5, 0},  {0, 5, 6}, {0, 10, 0},
                           {2, 10, 0}, {2, 12, 1}, {0, 12, 1}, {3, 11, 0}};
  int node = 0;
  for (const Vector& place : places) {
    ++node;
    text += card("GNODE", {10.0 + node, 0.0 + node, 6, 123456}) +
            card("GCOORD", {0.0 + node, place[0], place[1], place[2]});
  }
  for (const double held : {1, 3, 5, 8}) text += card("BNBCD", {held, 6, 1, 1, 1, 1, 1, 1});
  std::array<float, 14> ofPipe{};
  SECPIP(std::array{0.0F, 0.4F, 0.02F, 1.0F, 1.0F}, ofPipe);
  Numbers pipe(ofPipe.begin(), ofPipe.end());
  pipe.insert(pipe.begin(), {1, 0});
  // GECCEN 1 and 2 move the ends of the column by 0.5 and -0.25 along its axis, which leaves 6 -
  // 0.75 = 5.25 to bend. MGMASS gives one triangle of a symmetric 6 by 6 matrix, 21 numbers, with
  // 200 for the three translations.
  text +=
      card("MISOSEL", {1, 2.1E11, 0.3, 7850, 0, 0, 0, 0}) + card("GBEAMG", pipe) +
      card("GUNIVEC", {1, 0, 0, 1}) + card("GUNIVEC", {2, 1, 0, 0}) +
      card("GECCEN", {1, 0, 0, 0.5}) + card("GECCEN", {2, 0.1, 0, -0.25}) +
      card("GPIPE", {1, 0, 0.4, 0.02, 1, 1}) + card("GELTH", {3, 0.012}) +
      card("GBEAMG", {2, 0, 0.01, 4E-5, 8E-5, 2E-5, 0, 4E-5, 4E-4, 2E-4, 0, 0, 0, 0, 0, 0}) +
      card("BNMASS", {2, 3, 500, 500, 500}) +
      card("MGMASS", {9, 6, 200, 0, 0, 0, 0, 0, 200, 0, 0, 0, 0, 200, 0, 0, 0, 0, 0, 0, 0, 0, 0});
  const Numbers elements[] = {{1, 1, 15, 0, 1, 2},
                              {2, 2, 15, 0, 3, 4},
                              {3, 3, 24, 0, 5, 6, 7, 8},
                              {4, 4, 25, 0, 6, 9, 7},
                              {5, 5, 11, 0, 4}};
  for (const Numbers& element : elements) text += card("GELMNT1", element);
  // Element 2 has -1 in the place of its offset and then lists offsets 1 and 2 for its ends. The
  // plates share thickness 3, and element 5 refers to MGMASS 9.
  text += card("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 1}) +
          card("GELREF1", {2, 1, 0, 0, 0, 0, 0, 0, 2, 0, -1, 2, 1, 2}) +
          card("GELREF1", {3, 1, 0, 0, 0, 0, 0, 0, 3, 0, 0, 0}) +
          card("GELREF1", {4, 1, 0, 0, 0, 0, 0, 0, 3, 0, 0, 0}) +
          card("GELREF1", {5, 9, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
  // from1 and from2 are the lengths left free at the two ends. The first load below leaves 0.98
  // and 2.98 of 4 free, so it covers 0.04 around 1.0, and 25000 on 0.04 makes its force of 1000.
  const auto alongBeam = [](double loadCase, double kind, double isFromNodes, double element,
                            double from1, double from2, const Vector& first, const Vector& last) {
    return card("BELOAD1", {loadCase, kind, 0, isFromNodes, element, from1, from2, 6, 0, first[0],
                            first[1], first[2], last[0], last[1], last[2], 0});
  };
  text += card("BNLOAD", {1, 1, 0, 0, 2, 6, 100, 200, 0, 0, 30, 0}) +
          card("BGRAV", {2, 0, 0, 0, 0, 0, -9.81, 0}) + card("BGRAV", {3, 0, 0, 0, 1, 2, -9.81, 0});
  // Forces of 1000 at 1 and of 600 at 3.5, on a hundredth of the beam, and two loads over all of
  // it. The second beam has stiff ends.
  text += alongBeam(1, 2, 0, 1, 0.98, 2.98, {0, 0, -25000}, {0, 0, -25000}) +
          alongBeam(1, 2, 0, 1, 3.48, 0.48, {0, 15000, 0}, {0, 15000, 0}) +
          alongBeam(1, 1, 0, 1, 0, 0, {70, 0, 0}, {70, 0, 0}) +
          alongBeam(1, 1, 0, 2, 1, 0.5, {0, 400, 0}, {0, 100, 0}) +
          alongBeam(2, 1, 1, 2, 1, 0.25, {0, 300, 20}, {0, 500, 20}) +
          alongBeam(2, 1, 0, 1, 0, 0, {0, 0, -300}, {0, 0, -100}) +
          alongBeam(2, 1, 0, 1, 0, 0, {0, 0, -50}, {0, 0, 90}) +
          alongBeam(3, 1, 0, 2, 0, 0, {0, 250, 0}, {0, 250, 0}) +
          card("BEUSLO", {1, 1, 0, 0, 4, 3, 0, 3, 900, 900, 900}) +
          card("BEUSLO", {2, 1, 0, 0, 3, 4, 0, 1, 500, 600, 700, 800}) +
          card("BRIGAC", {3, 0, 0, 0, 1, 2, 3, 0, 0.5, 0, 2, 0.1, 0.3, -0.2});
  return text + endCard();
}

TEST_F(AnsysFrames, EachLoadCaseActsThereAsItDoesHere) {
  write("T1.FEM", loadedModel());
  run("READ FEM-FORMATTED ' ' T1 ALL\nWRITE ANSYS ' ' OUT 1 1\n"
      "WRITE ANSYS ' ' STEPS 1 0 1 1 1 'load steps' 0 1 ' ' FILE\n");
  frames::AnsysInputFile together, apart;
  together.read(read("out.cdb"));
  together.read(read("out.inp"));
  apart.read(read("steps.cdb"));
  for (const int loadCase : {1, 2, 3}) {
    const Displacements here = displacementsOf(frameOf(sums::recordsOf(loadedModel()), loadCase));
    const std::string number = std::to_string(loadCase);
    expectSameEverywhere(displacementsOf(together.frame(loadCase)), here, "case " + number);
    // The steps have to be read in their order. One that failed to clear the loads of the step
    // before would carry them along here, and the comparison would show it.
    apart.read(read("FILE.s0" + number));  // on top of what was read before
    expectSameEverywhere(displacementsOf(apart.frame(0)), here, "load step " + number);
  }
}

// A portal in the x-z plane: its nodes move along x and z, and turn about y. One foot sinks.
std::string portal() {
  std::string text = card("IDENT", {1, 1, 3, 0}) +
                     card("MISOSEL", {1, 2.1E11, 0.3, 7850, 0, 0, 0, 0}) +
                     card("GUNIVEC", {1, 1, 0, 0}) + card("GUNIVEC", {2, 0, 0, 1}) +
                     card("GPIPE", {1, 0, 0.4, 0.02, 1, 1});
  std::array<float, 14> ofPipe{};
  SECPIP(std::array{0.0F, 0.4F, 0.02F, 1.0F, 1.0F}, ofPipe);
  Numbers pipe(ofPipe.begin(), ofPipe.end());
  pipe.insert(pipe.begin(), {1, 0});
  text += card("GBEAMG", pipe);
  const Vector places[] = {{0, 0, 0}, {0, 0, 4}, {6, 0, 4}, {6, 0, 0}};
  for (int i = 0; i < 4; ++i) {
    text += card("GNODE", {11.0 + i, 1.0 + i, 3, 135}) +
            card("GCOORD", {1.0 + i, places[i][0], places[i][1], places[i][2]});
  }
  // Element i goes from node i to node i + 1. The uprights are oriented by x and the beam between
  // them by z, since neither vector may be parallel to the axis.
  for (double i = 1; i < 4; ++i) {
    text += card("GELMNT1", {i, i, 15, 0, i, i + 1}) +
            card("GELREF1", {i, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, i == 2 ? 2.0 : 1.0});
  }
  // Node 1 is clamped. Node 4 is held in x, free to turn, and has code 2 in z, where BNDISPL moves
  // it by -0.01. The line load leaves 2 and 1 of the beam's 6 free, so it covers 3, growing from
  // 700 to 900: 2400 in total.
  return text + card("BNBCD", {1, 3, 1, 1, 1}) + card("BNBCD", {4, 3, 1, 2, 0}) +
         card("BNDISPL", {1, 1, 0, 0, 4, 3, 0, -0.01, 0}) + card("BNMASS", {3, 3, 900, 900, 0}) +
         card("BGRAV", {1, 0, 0, 0, 0, 0, -9.81, 0}) +
         card("BNLOAD", {1, 1, 0, 0, 2, 3, 2000, -5000, 300}) +
         card("BELOAD1", {1, 1, 0, 0, 2, 2, 1, 6, 0, 0, 0, -700, 0, 0, -900, 0}) + endCard();
}

// ANSYS beams have six freedoms at a node and the portal's nodes have three. The others must be
// held in the written file, or the frame would be free to leave its plane.
TEST_F(AnsysFrames, APlaneFrameStaysInItsPlane) {
  write("T1.FEM", portal());
  run("READ FEM-FORMATTED ' ' T1 ALL\nWRITE ANSYS ' ' OUT 1 1\n");
  frames::AnsysInputFile ansys;
  ansys.read(read("out.cdb"));
  ansys.read(read("out.inp"));
  expectSameEverywhere(displacementsOf(ansys.frame(1)),
                       displacementsOf(frameOf(sums::recordsOf(portal()), 1)), "portal");
}

// Orthotropic plates whose material lies askew, one with layers and one with real constants, a beam
// with offsets and a mass.
constexpr const char* loadedDeck = R"(FINISH
/CLEAR
/PREP7
et,1,181
et,2,63
et,3,44
et,4,188
keyopt,4,3,3
et,5,21
r,r5.0,1,loc,1,0.02
r,r5.0,2,loc,1,0.01,2e-5,8e-5
r,r5.0,2,loc,4,0.1,0.05,4e-5
r,r5.0,2,loc,13,0.5,0,0.1
r,r5.0,2,loc,16,-0.25,0,0.1
r,r5.0,3,loc,1,100,100,100
mp,ex,1,2.1e11
mp,dens,1,7850
mp,ex,7,10e9
mp,ey,7,1e9
mp,ez,7,1e9
mp,nuxy,7,0.03
mp,gxy,7,0.7e9
mp,dens,7,600
mp,ex,8,12e9
mp,ey,8,2e9
mp,prxy,8,0.4
mp,gxy,8,0.9e9
mp,kxx,8,0.2
local,r5.0,loc,11,0,1,1,1
local,r5.0,ang,11,0,30,20,0
local,r5.0,loc,12,0,0,0,0
local,r5.0,ang,12,0,-25,10,40
sectype,1,shell,,deck
secdata,0.01,7,0,3
secdata,0.015,7,0,3
sectype,2,beam,rect
secdata,0.1,0.2
n,r5.3,loc,1,0,0,0,0,0
n,r5.3,loc,2,0,0,2,0,0
n,r5.3,loc,3,0,0,2,2,0.5
n,r5.3,loc,4,0,0,0,2,0.5
n,r5.3,loc,5,0,0,4,1,0
n,r5.3,loc,11,0,0,0,8,0
n,r5.3,loc,12,0,0,4,8,0
n,r5.3,loc,21,0,0,0,12,0
n,r5.3,loc,22,0,0,0,12,5
n,r5.3,loc,-1
en,r5.5,attr,4,1,1,9,1,11,1
en,r5.5,node,1,2,3,4
en,r5.5,attr,4,8,2,1,2,12,2
en,r5.5,node,2,5,3,3
en,r5.5,attr,2,1,3,2,0,0,3
en,r5.5,node,11,12
en,r5.5,attr,2,1,4,1,2,0,4
en,r5.5,node,21,22
en,r5.5,attr,1,1,5,3,1,0,5
en,r5.5,node,22
en,r5.5,attr,-1
d,1,all
d,4,all
d,11,all
d,21,all
f,3,fx,5000
f,3,fx,3000
f,5,fy,-2000
acel,0,9.81
acel,0,0,9.81
sfe,1,1,pres,0,100,200,300,400
sfe,2,2,pres,0,500
finish
)";
// Load cases 2 and 3. lsclear takes away the supports too, so both steps repeat them. Under
// fcum,add the forces on node 12 sum to -1000; fcum,repl goes back to replacing, by which fx on
// node 3 in the deck ends at 3000 and not at 8000.
constexpr const char* loadSteps[] = {R"(lsclear,all
d,1,all
d,4,all
d,11,all
d,21,all
f,12,fz,-700
fcum,add
f,12,fz,-300
fcum,repl
sfbeam,3,1,pres,100,300,,,0.5,1
sfbeam,3,2,pres,40
sfbeam,4,1,pres,0,60
sfbeam,4,3,pres,25
)",
                                     R"(lsclear,all
d,1,all
d,4,all
d,11,all
d,21,all
acel,1,0,9.81
domega,0.2,0.1,-0.4
cgloc,3,2,1
f,3,fy,1
)"};

TEST_F(AnsysFrames, LoadsActHereAsTheyDoThere) {
  write("DECK.cdb", loadedDeck);
  write("LS.s02", loadSteps[0]);
  write("LS.s03", loadSteps[1]);
  // This step sets no load, so case 1 keeps the loads of the deck.
  write("LS.s01", "_LSNUM=1\n");
  run("READ ANSYS ' ' DECK 1 3 ' ' LS 1\nWRITE KIF-FORMATTED ' ' BACK ALL\n");
  const sums::Records back = sums::recordsOf(read("BACK.KIF"));
  frames::AnsysInputFile ansys;
  ansys.read(loadedDeck);
  for (const int loadCase : {1, 2, 3}) {
    if (loadCase > 1) ansys.read(loadSteps[loadCase - 2]);
    expectSameEverywhere(displacementsOf(frameOf(back, loadCase)), displacementsOf(ansys.frame(0)),
                         "case " + std::to_string(loadCase));
  }
}

// Files as ANSYS writes them (CDWRITE), of releases from 1998 to 2019.
TEST_F(AnsysFrames, ArchivesActHereAsTheyDoThere) {
  for (const char* const name : {"release54", "release145", "release193"}) {
    // The archives take turns under one name, and copy_file would throw from the second one on
    // without leave to overwrite.
    std::filesystem::copy_file(
        std::filesystem::path(QUANDEL_SOURCE_DIR) / "tests/archives" / (name + std::string(".cdb")),
        "MODEL.cdb", std::filesystem::copy_options::overwrite_existing);
    run("READ ANSYS ' ' MODEL 0 1\nWRITE KIF-FORMATTED ' ' BACK ALL\n");
    frames::AnsysInputFile ansys;
    ansys.read(read("MODEL.cdb"));
    expectSameEverywhere(displacementsOf(frameOf(sums::recordsOf(read("BACK.KIF")), 1)),
                         displacementsOf(ansys.frame(0)), name);
  }
}

}  // namespace
}  // namespace quandel
