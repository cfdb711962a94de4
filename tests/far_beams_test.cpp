// Beams of models in map coordinates, where single precision has no tenth of a unit: they come back
// from the files of other programs with their offsets and axes.
#include "testing/program_runs.h"

namespace quandel {
namespace {

class FarBeams : public ProgramRuns {
 protected:
  // An upright beam of 16 units, set off from its nodes.
  static std::string model(double east) {
    return card("IDENT", {1, 1, 0, 0}) + card("GNODE", {1, 1, 6, 123456}) +
           card("GNODE", {2, 2, 6, 123456}) + card("GCOORD", {1, east, 0, 0}) +
           card("GCOORD", {2, east, 0, 16}) + card("GELMNT1", {1, 1, 15, 0, 1, 2}) +
           card("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, 4, 0, 1, 1}) +
           card("GECCEN", {1, 0.1, 0.1, 0}) + card("GUNIVEC", {1, 0.28, 0.96, 0}) +
           card("GBOX", {4, 0.2, 0.008, 0.01, 0.01, 0.1, 1, 1}) +
           card("MISOSEL", {1, 2.1E11, 0.3, 7850, 0, 1.2E-5}) + endCard();
  }
  static std::vector<double> vectorOf(const std::string& name, const std::string& file) {
    const std::string text = read(file);
    std::vector<double> numbers;
    if (const std::size_t at = text.find(name); at != text.npos)
      for (const std::size_t column : {24, 40, 56})
        numbers.push_back(std::stod(text.substr(at + column, 16)));
    return numbers;
  }
};

TEST_F(FarBeams, ComeBackWithTheirOffsetsAndAxes) {
  std::filesystem::create_directory("w");
  for (const double east : {0.0, 6.5E6, -4E6}) {
    write("w/M.KIF", model(east));
    ASSERT_EQ(run("w",
                  "READ KIF ' ' M ALL\nWRITE ANSYS ' ' A 1 1\nWRITE PATRAN ' ' P 1 10000\n"
                  "WRITE INTERGRAPH ' ' I ' ' I WRITE METRES 0.01 0.01 1 0\n"),
              0)
        << read("w/output");
    ASSERT_EQ(run("w",
                  "READ ANSYS ' ' A 0 1\nWRITE KIF ' ' ANSYS ALL\n"
                  "READ PATRAN ' ' P 1 DIRECT SPECIFIED\nEND\nWRITE KIF ' ' PATRAN ALL\n"
                  "READ INTERGRAPH ' ' I ' ' I READ METRES 0.01 0.01 1 DIRECT SPECIFIED\nEND\n"
                  "WRITE KIF ' ' INTERGRAPH ALL\n"),
              0)
        << read("w/output");
    for (const std::string other : {"ANSYS", "PATRAN", "INTERGRAPH"}) {
      SCOPED_TRACE(other + " " + std::to_string(east));
      const std::vector<double> offset = vectorOf("GECCEN", "w/" + other + ".KIF"),
                                axis = vectorOf("GUNIVEC", "w/" + other + ".KIF");
      ASSERT_EQ(offset.size() + axis.size(), 6U);
      EXPECT_NEAR(offset[0], 0.1, 1E-4);
      EXPECT_NEAR(offset[1], 0.1, 1E-4);
      EXPECT_NEAR(axis[0], 0.28, 1E-3);
      EXPECT_NEAR(axis[1], 0.96, 1E-3);
    }
  }
}

// ANSYS takes the nearest node for the one at a place, and six digits may lead to another one.
TEST_F(FarBeams, MassesStayAtTheirNodes) {
  std::filesystem::create_directory("w");
  for (const double north : {0.0, 6.5E6}) {
    std::string text = model(north);
    text.insert(text.find("GELMNT1"), card("GNODE", {3, 3, 6, 123456}) +
                                          card("GCOORD", {3, north + 4, 0.5, 0}) +
                                          card("BNMASS", {3, 6, 5, 5, 5, 0, 0, 0}));
    write("w/M.KIF", text);
    (void)run("w", "READ KIF ' ' M ALL\nWRITE ANSYS ' ' A 1 1\n");
    EXPECT_EQ(read("w/a.cdb").find("e,       3") != std::string::npos, north != 0)
        << read("w/output");
  }
}

// Offsets make this beam shorter than the distance of its nodes, and so its load heavier.
TEST_F(FarBeams, HaveTheSameLoads) {
  std::filesystem::create_directory("w");
  std::vector<std::string> loads;
  for (const double east : {0.0, 6.5E6}) {
    write("w/M.KIF",
          card("IDENT", {1, 1, 0, 0}) + card("GNODE", {1, 1, 6, 123456}) +
              card("GNODE", {2, 2, 6, 123456}) + card("GCOORD", {1, east, 0, 0}) +
              card("GCOORD", {2, east + 4, 0, 0}) + card("GELMNT1", {1, 1, 15, 0, 1, 2}) +
              card("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, 4, 0, -1, 1, 1, 2}) +
              card("GECCEN", {1, 0.2, 0, 0}) + card("GECCEN", {2, -0.2, 0, 0}) +
              card("GUNIVEC", {1, 0, 0, 1}) + card("GBOX", {4, 0.2, 0.008, 0.01, 0.01, 0.1, 1, 1}) +
              card("MISOSEL", {1, 2.1E11, 0.3, 7850, 0, 1.2E-5}) +
              card("BELOAD1", {1, 1, 0, 1, 1, 0.4, 0, 6, 0, 0, 0, 9, 0, 0, 9}) + endCard());
    (void)run("w", "READ KIF ' ' M ALL\nWRITE PATRAN ' ' P 1 10000\n");  // it is moved
    const std::string written = read("w/P.OUT");
    ASSERT_TRUE(written.find("\n 6  ") != written.npos) << read("w/output");
    loads.push_back(written.substr(written.find("\n 6  ")));
  }
  EXPECT_EQ(loads[0], loads[1]);
}

}  // namespace
}  // namespace quandel
