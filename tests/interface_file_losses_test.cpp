// Interface Files that hold what cannot be taken over as it stands: whole runs tell what, and how
// often, and end with a failure where data were lost.
#include <sys/wait.h>

#include "platform/number_editing.h"
#include "testing/cards.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

std::string wideCard(const std::string& name, const std::vector<double>& numbers) {
  std::string text;
  for (std::size_t i = 0; i < numbers.size(); ++i) {
    if (i % 4 == 0) text += (i == 0 ? "" : "\n") + padded(i == 0 ? name : "", 8);
    text += exponentColumns(numbers[i], 24, 16, 1);
  }
  return text + "\n";
}
std::string format(int width) {
  return "FORMAT" + std::to_string(width) + fixedColumns(2, 16, 2) +
         fixedColumns(width == 24 ? 24.16 : 16.8, 16, 2) + "\n";
}

// Nodes with these numbers, on a beam with the number of the second one.
std::string model(const std::vector<int>& nodes, const std::string& coordinates = "GCOORD") {
  std::string text = card("IDENT", {1, 1, 3, 0});
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    const double internal = i + 1.0;
    text += card("GNODE", {1.0 * nodes[i], internal, 6, 123456});
    text += card(coordinates, {internal, 10 * internal, 0, 0.5});
  }
  return text + card("GELMNT1", {1.0 * nodes[1], 1, 15, 0, 1, 2});
}

class InterfaceFileLosses : public TemporaryFolder {
 protected:
  // Reads IN.KIF and writes it again in both forms.
  static int convert(const std::string& more = "") {
    write("run.jnl",
          "READ KIF ' ' IN ALL\nWRITE KIF ' ' OUT ALL\nWRITE KIU ' ' OUT ALL\n" + more + "EXIT\n");
    return WEXITSTATUS(std::system("'" QUANDEL_PROGRAM "' run.jnl </dev/null >output 2>&1"));
  }
  static bool has(const std::string& file, const std::string& text) {
    return read(file).find(text) != std::string::npos;
  }
};

TEST_F(InterfaceFileLosses, AreNamedAndCounted) {
  const std::string nodes = model({1, 2, 3}),
                    results = card("RDRESREF", {10, 1, 1, 1, 1, 0, 0, 0, 0, 0});
  const std::string longLine(70, 'x');
  const std::string alike = card("XNEW", {6, 1, 10, 3, 4, 5}) + card("XNEW", {5, 1, 20, 3, 4}) +
                            card("XNEW", {6, 1, 10, 3, 4, 5});
  const struct {
    std::string content, told;
    int status;
    std::string kept;  // what the written file must have
  } cases[] = {
      {model({20000001, 20000002, 20000003}) + endCard(),
       "GNODE: WHOLE NUMBERS TOO LARGE TO BE KEPT: 2.\n    THE FIRST ONE, 20000001, BECOMES "
       "20000000",
       1, card("GNODE", {20000002, 2, 6, 123456})},
      {nodes + card("RDRESREF", {7, 1, 1, 20000001, 0, 0, 0}) + endCard(),
       "RDRESREF: WHOLE NUMBERS TOO LARGE TO BE KEPT: 1.", 1,
       card("RDRESREF", {7, 1, 1, 20000000})},
      {model({1, 2, 3, 4, 5, 6}, "GCORD") + card("GCOORD", {6, 1, 2, 3}) + endCard(),
       "GCORD IS NOT A KNOWN RECORD. NOT READ: 5.", 1, card("GCOORD", {6, 1, 2, 3})},
      {nodes + results + card("RVSTRESS", {6, 1, 1, 1, 1, 5, 7, 8}) +
           card("RVSTRESS", {6, 1, 2, 1, 1, 5}) + endCard(),
       "RVSTRESS: NUMBERS BEHIND THE COUNT OF THEIR RECORD ARE NOT READ.\n    RECORDS: 1.", 1,
       card("RVSTRESS", {6, 1, 2, 1, 1, 5})},
      {nodes + card("GNODE", {9, 2, 6, 123456}) + card("GCOORD", {3, 9, 9, 9}) + endCard(),
       "GCOORD: RECORDS DEFINED TWICE: 1. THE FIRST ONES COUNT.", 0,
       card("GCOORD", {3, 30, 0, 0.5})},
      {nodes + results + card("RVSTRESS", {7, 1, 1, 1, 1, 5, 1e39}) + endCard(),
       "RVSTRESS: VALUES OUT OF RANGE: 1.\n    THE FIRST ONE, 1e+39, BECOMES 3.4028235E+38", 1,
       "3.40282347E+38"},
      {nodes + results +
           "RVSTRESS  6.00000000E+00  1.00000000E+00  1.00000000E+00  1.00000000E+00\n" +
           "          1.00000000E+00             NAN\n" + endCard() + "\x1A",
       "RVSTRESS: VALUES THAT ARE NO NUMBERS: 1. THE FIRST ONE IS NaN.", 0, "             NaN"},
      {nodes + card("GELMNT1", {1e39, 2, 15, 0, 1, 2}) + endCard(),
       "** GELMNT1: VALUES OUT OF RANGE: 1.", 1, "GELMNT1   3.40282347E+38"},
      {nodes, "INTERFACE FILE ENDS WITHOUT IEND, DATA MAY BE MISSING.", 1, ""},
      {nodes + endCard(1) + model({4, 5, 6}) + endCard(1) + endCard(),
       "THE FILE GOES ON BEHIND ITS FIRST SUPERELEMENT", 1, ""},
      {card("IDENT", {1, 1, 3, 0}) + card("GCOORD", {1, 6.7E6, 4E5, 0}) +
           card("GCOORD", {2, 6.7E6 + 0.8, 4E5, 0}) + card("GCOORD", {3, 6.7E6 + 5, 4E5, 0}) +
           card("GELMNT1", {1, 1, 15, 0, 1, 2}) + card("GELMNT1", {2, 2, 15, 0, 1, 3}) + endCard(),
       "1 ELEMENTS CHANGE THEIR SIZE BY MORE THAN 1 %", 1, card("GCOORD", {2, 6.7E6 + 1, 4E5, 0})},
      {nodes + card("RVABSCIS", {7, 1, 1, 0, 36000.001, 36000.002, 36000.003}) + endCard(),
       "RVABSCIS: TIME STEPS THAT CHANGE BY MORE THAN 1 %: 2.", 1,
       card("RVABSCIS", {7, 1, 1, 0, 36000, 36000.0039, 36000.0039})},
      {nodes + card("RDRESREF", {10, 1, 1, 1, 5, 0, 1, 2, 1, 36000.001}) +
           card("RDRESREF", {10, 2, 1, 2, 5, 0, 1, 2, 2, 36000.002}) + endCard(),
       "RDRESREF: TIME STEPS THAT CHANGE BY MORE THAN 1 %: 1.", 1, ""},
      {nodes + card("MISOSEL", {4, 2.1E11, 0.3, 7850, 0, 0}) +
           card("MISOSEL", {4, 7.1E10, 0.3, 2700, 0, 0}) +
           card("MISOSEL", {4, 2.1E11, 0.3, 7850, 0, 0}) + endCard(),
       "MISOSEL: RECORDS DEFINED TWICE: 1. THE FIRST ONES COUNT.", 0, ""},
      {nodes + alike + endCard(), "XNEW IS NOT A KNOWN RECORD. KEPT AS ON THE FILE: 3.", 0, alike},
      {nodes + card("TDBODNAM", {4, 1, 104, 103}) + "        Hull\n        red\n" + endCard(), "",
       0, card("TDBODNAM", {4, 1, 104, 103}) + "        Hull\n        red\n"},
      {nodes + card("TDLOAD", {4, 1, 0, 170}) + "        " + longLine + "\n" + endCard(),
       "TDLOAD: LINES CUT: 1.", 1,
       card("TDLOAD", {4, 1, 0, 164}) + "        " + longLine.substr(0, 64) + "\n"},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.told);
    write("IN.KIF", one.content);
    EXPECT_EQ(convert(), one.status);
    EXPECT_TRUE(has("output", one.told)) << read("output");
    EXPECT_TRUE(has("OUT.KIF", one.kept)) << read("OUT.KIF");

    // What was written is read without a word.
    std::filesystem::rename("OUT.KIF", "IN.KIF");
    EXPECT_EQ(convert("READ KIU ' ' OUT ALL\n"), 0) << read("output");
    EXPECT_FALSE(has("output", "**") && one.kept.find("NaN") == std::string::npos)
        << read("output");
  }
}

TEST_F(InterfaceFileLosses, ACardThatIsMissingIsTold) {
  const struct {
    std::string cards;
    int lost;
  } cases[] = {
      {card("GPIPE", {1, 0.3, 0.4, 0.05}), 1},
      {card("GPIPE", {1, 0.3, 0.4, 0.05, 1, 1}), 0},
      {card("GBEAMG", {1, 0, 0.01, 0}), 0},  // of a truss
      {card("GBEAMG", {1, 0, 0.01, 4E-5}), 1},
      {card("GBEAMG", {1, 0, 0.01, 4E-5, 8E-5, 2E-5, 0, 0, 4E-4, 2E-4, 0, 0}), 0},
      {card("BNBCD", {1, 6, 1, 1}) + card("BNBCD", {2, 6, 1, 1}), 2},
      {card("BNBCD", {1, 2, 1, 1}), 0},
      {card("BNMASS", {1, 6, 50, 50}), 1},
      {card("BNLOAD", {1, 1, 0, 0, 1, 6, 0, 0}), 1},
      {card("BNLOAD", {1, 1, 0, 0, 1, 2, 7, 8}), 0},
      {card("BNLOAD", {1, 1, 1, 0, 1, 2, 7, 8}), 1},  // complex
      {card("BNACCLO", {1, 2, 0, 0, 1, 6, 0.5, 9.81}), 1},
      {card("BNACCLO", {1, 2, 0, 0, 1, 2, 0.5, 9.81}), 0},
      {card("BELOAD1", {1, 1, 0, 0, 1, 0, 0, 6, 0, 0, 0, -50}), 1},
      {card("BELOAD1", {1, 1, 0, 0, 1, 0, 0, 6, 0, 0, 0, -50, 0, 0, -50}), 0},
      {card("BEUSLO", {1, 1, 0, 0, 1, 4, 0, 2}), 1},
      {card("BGRAV", {1, 0, 0, 0}), 1},
      {card("GELMNT1", {2, 2, 24, 0}), 1},
      {card("GELMNT1", {2, 2, 20, 0, 1, 2, 3, 1, 2, 3, 1, 2}), 1},
      {card("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0}), 1},
      {card("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, 1, -1, 0, 0}), 1},
      {card("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, 1, -1, -1, 0, 1, 1, 1, 1}), 0},
      {card("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, -1, -1, -1, 0, 1, 1, 1, 1}), 1},
      {card("BELFIX", {1, 1, 0, 0, 1, 1, 1, 1}), 1},
      {card("BNTRCOS", {1, 1, 0, 0, 0, 1, 0, 0}), 1},
      {card("BLDEP", {3, 1, 2, 2, 3, 3, 1, 0}), 1},
      {card("BLDEP", {3, 1, 1, 1, 3, 3, 1, 0}), 0},
      {card("GIORH", {1, 0.2, 0.01, 0.1, 0.01, 0.1, 0.01, 1}), 1},
      {card("GUSYI", {1, 0.2, 0.01, 0.1, 0.05, 0.01, 0.1, 0.05}), 1},
      {card("GCHAN", {1, 0.2, 0.01, 0.1, 0.01, 1, 1, 0}), 1},
      {card("GCHAN", {1, 0.2, 0.01, 0.1, 0.01, 1, 1, 0, 0}), 0},
      {card("MISOSEL", {1, 2.1E11, 0.3, 7850}), 0},
      {card("MORSMEL", {1, 1, 0, 0, 7850, 2, 1, 2}), 1},
      {card("MORSMEL", {1, 1, 0, 0, 7850, 2, 1, 2, 0, 0, 1, 0}), 0},
      {card("MORSMEL", {1, 1, 0, 0, 7850, 2, 1, 2, 0, 0, 1, 0, 0, 0, 0, 1.2E-5}), 1},
      {card("MGSPRNG", {1, 6, 5, 0, 0, 0, 0, 0}), 1},
      {card("MGSPRNG", {1, 3, 5, 0, 0, 5, 0, 5}), 0},
      {card("MSHGLSP", {1, 1, 3, 3, 5, 0, 0, -5}), 1},
      {card("BRIGAC", {1, 0, 0, 0, 1, 2, 3, 0}), 1},
      {card("BRIGAC", {1, 0, 0, 0, 1, 2, 3, 0, 0, 0, 9.81}), 0},
      {card("BRIGAC", {1, 0, 0, 0, 1, 2, 3, 0, 0, 0, 9.81, 0.1}), 1},
      {card("BELLO2", {1, 0, 0, 0, 1, 6, 0, 1, 0, 1, 2, 3}), 1},
      {card("BEISTE", {1, 1, 0, 2, 1, 2, 0, 20}), 1},
      {card("BEISTE", {1, 1, 0, 1, 1, 2, 0, 20}), 0},
  };
  for (const auto& [cards, lost] : cases) {
    SCOPED_TRACE(cards);
    write("IN.KIF", model({1, 2, 3}) + cards + endCard());
    EXPECT_EQ(convert(), lost == 0 ? 0 : 1) << read("output");
    EXPECT_EQ(has("output", "RECORDS WITHOUT ALL THEIR CARDS: " + std::to_string(lost) + "."),
              lost > 0)
        << read("output");
  }
}

// As a file looks that was edited by hand. Of 10 mm nothing must be lost.
TEST_F(InterfaceFileLosses, ANumberThatIsWiderThanItsFieldIsRefused) {
  const std::string one = "  1.00000000E+00", blank(16, ' ');
  const struct {
    std::string fields;
    bool isRead;
  } cases[] = {
      {one + "  1.000000000E-02", false},
      {one + "  1.000000000E-02" + blank + one, false},
      {one + one + one + "  1.000000000E-02", false},
      {one + "  1.000000000E-02" + " 0.00000000E+00", false},
      {one + " 1.000000000E-02", true},
      {one + "1.0000000000E-02-1.00000000E+000" + one, true},
      {one + " 1.000000000E-02" + one + " 1.000000000E-0200000012", true},
  };
  for (const auto& card : cases) {
    SCOPED_TRACE(card.fields);
    write("IN.KIF", model({1, 2}) + "GELTH   " + card.fields + "\n" + endCard());
    std::filesystem::remove("OUT.KIF");
    EXPECT_EQ(convert(), card.isRead ? 0 : 1) << read("output");
    EXPECT_EQ(has("output", "ERROR: THE FILE COULD NOT BE READ."), !card.isRead) << read("output");
    EXPECT_EQ(has("OUT.KIF", "GELTH     1.00000000E+00  9.99999978E-03"), card.isRead);
  }
}

TEST_F(InterfaceFileLosses, NodesAndElementsMayHaveAnyNumber) {
  write("IN.KIF", model({-2, -4, -5}) + card("GNODE", {-4, 31, 6, 123456}) + endCard());
  EXPECT_EQ(convert("READ KIU ' ' OUT ALL\nWRITE KIF ' ' AGAIN ALL\n"), 0) << read("output");
  for (const char* file : {"OUT.KIF", "AGAIN.KIF"}) {
    for (const auto& node : std::vector<std::vector<double>>{
             {-2, 1, 6, 123456}, {-4, 2, 6, 123456}, {-5, 3, 6, 123456}, {-4, 31, 6, 123456}})
      EXPECT_TRUE(has(file, card("GNODE", node))) << read(file);
    EXPECT_TRUE(has(file, card("GELMNT1", {-4, 1, 15, 0})));
  }

  // No header has as many numbers as this: a result case must not go with it.
  write("IN.KIF", model({1, 2, 3}) + card("RDRESREF", {10, 1, 1, 1, 6, 0, 1, 2, 1, 1}) +
                      card("RDRESREF", {-10, 2, 1, 2, 6, 0, 1, 2, 2, 2}) + endCard());
  EXPECT_EQ(convert(), 1);
  EXPECT_TRUE(has("output", "RDRESREF -1.00000000E+01")) << read("output");

  // Wide numbers have more digits. A command that works with fewer says so.
  write("IN.KIF", card("IDENT", {1, 1, 3, 0}) + card("GNODE", {-4, 231, 2, 24.16}) + format(24) +
                      wideCard("GNODE", {20000001, 1, 6, 123456}) +
                      wideCard("GNODE", {20000002, 2, 6, 123456}) + format(16) +
                      card("GCOORD", {1, 0, 0, 0}) + card("GCOORD", {2, 1, 0, 0}) + format(24) +
                      wideCard("GELMNT1", {30000001, 1, 15, 0, 1, 2}) + format(16) + endCard());
  EXPECT_EQ(convert("READ KIU ' ' OUT ALL\nMERGE KIF ' ' OUT ALL\n"), 0) << read("output");
  EXPECT_TRUE(has("OUT.KIF", wideCard("GNODE", {20000001, 1, 6, 123456})));
  EXPECT_EQ(convert("TRANSFORM CYLINDRICAL 0 0 0 X-AXIS END\nWRITE ANSYS ' ' OUT ;\n"), 1);
  EXPECT_TRUE(has("output", "GNODE: WHOLE NUMBERS TOO LARGE FOR THIS COMMAND: 1."))
      << read("output");
}

TEST_F(InterfaceFileLosses, DigitsThatTheWorkingFileHasNoRoomForAreTold) {
  const struct {
    std::vector<double> times;
    std::string told;
    int status;
  } cases[] = {
      {{0.1, 0.2}, "", 0},
      {{0.1, 1 / 3.0}, "NOTE: NUMBERS IN THESE RECORDS HAVE MORE DIGITS: RVABSCIS\n", 0},
      {{36000.001, 36000.002}, "RVABSCIS: TIME STEPS THAT CHANGE BY MORE THAN 1 %: 1.", 1}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.told);
    write("IN.KIF", model({1, 2}) + card("RVABSCIS", {6, 1, 1, 0, 0, 1}) + endCard());
    write("WIDE.KIF", model({1, 2}) + format(24) + wideCard("RVABSCIS", {6, 1, 1, 0}) +
                          wideCard("", one.times) + format(16) + endCard());
    EXPECT_EQ(convert("MERGE KIF ' ' WIDE ALL\n"), one.status) << read("output");
    EXPECT_TRUE(has("output", one.told)) << read("output");
    EXPECT_EQ(has("output", "MORE DIGITS"), !one.told.empty()) << read("output");
  }

  // A series has fewer than the data base.
  write("IN.KIF", model({1, 2}) + format(24) + wideCard("RDRESREF", {10, 1, 1, 1}) +
                      wideCard("", {5, 0, 1, 2}) + wideCard("", {1, 36000.001}) +
                      wideCard("RDRESREF", {10, 2, 1, 2}) + wideCard("", {5, 0, 1, 2}) +
                      wideCard("", {2, 36000.003}) + format(16) + card("RDNODRES", {4, 1, 1, 1}) +
                      card("RVNODDIS", {6, 1, 1, 1, 0, 5}) + card("RVNODDIS", {6, 2, 1, 1, 0, 6}) +
                      endCard());
  EXPECT_EQ(convert(), 0) << read("output");
  EXPECT_EQ(convert("CREATE SERIES 1 NEW KIF ' ' S TIME NODAL-DISP 1 X END END END END\n"), 1);
  EXPECT_TRUE(has("output", "RDRESREF: TIME STEPS THAT CHANGE BY MORE THAN 1 %: 1."))
      << read("output");
}

TEST_F(InterfaceFileLosses, NumbersBehindTheCountOfUnformattedRecordsAreToldToo) {
  write("IN.KIF", model({1, 2, 3}) + card("RDRESREF", {10, 1, 1, 1, 6, 0, 1, 2, 1, 1}) +
                      card("RVSTRESS", {6, 1, 1, 1, 5, 7}) + endCard());
  ASSERT_EQ(convert(), 0);
  std::string bytes = read("OUT.KIU");
  const std::string six("RVSTRESS\0\0\xC0\x40", 12), four("RVSTRESS\0\0\x80\x40", 12);
  ASSERT_NE(bytes.find(six), bytes.npos);
  write("IN.KIU", bytes.replace(bytes.find(six), six.size(), four));
  EXPECT_EQ(convert("READ KIU ' ' IN ALL\nWRITE KIF ' ' AGAIN ALL\n"), 1);
  EXPECT_TRUE(has("output", "RVSTRESS: NUMBERS BEHIND THE COUNT")) << read("output");
  EXPECT_TRUE(has("AGAIN.KIF", card("RVSTRESS", {4, 1, 1, 1}) + "IEND"));
}

TEST_F(InterfaceFileLosses, TextsAreWholeOrTold) {
  const struct {
    std::string given, kept, told;
  } cases[] = {
      {card("TDLOAD", {4, 1, 106, 108}) +
           "        Br\u00FCcke\n        \u00E4\u00F6\u00FC\u00E9 \u00B0C\n",
       card("TDLOAD", {4, 1, 107, 112}) +
           "        Br\u00FCcke\n        \u00E4\u00F6\u00FC\u00E9 \u00B0C\n",
       ""},
      {card("TDLOAD", {4, 1, 106, 0}) + "        Dinner and dance\n", "        Dinner\n",
       "TDLOAD: LINES CUT: 1. THEY HAVE 6 CHARACTERS AT MOST."},
      {card("TDLOAD", {4, 1, 106, 0}) + "        Dinner" + std::string(58, ' ') + "00000012\n",
       "        Dinner\n", ""},
      {card("TDLOAD", {4, 1, 164, 0}) + "        " + std::string(72, 'x') + "\n",
       "        " + std::string(64, 'x') + "\n",
       "TDLOAD: LINES CUT: 1. THEY HAVE 64 CHARACTERS AT MOST."},
      {card("TEXT", {1, 0, 1, 80}) + std::string(80, 'x') + "\n", std::string(72, 'x') + "\n",
       "TEXT: LINES CUT: 1. THEY HAVE 72 CHARACTERS AT MOST."},
      {card("TEXT", {1, 0, 1, 72}) + std::string(80, 'x') + "\n", std::string(72, 'x') + "\n", ""},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.given);
    write("IN.KIF", model({1, 2, 3}) + one.given + endCard());
    EXPECT_EQ(convert("READ KIU ' ' OUT ALL\nWRITE KIF ' ' AGAIN ALL\n"), one.told.empty() ? 0 : 1)
        << read("output");
    EXPECT_TRUE(has("output", one.told)) << read("output");
    for (const char* file : {"OUT.KIF", "AGAIN.KIF"})
      EXPECT_TRUE(has(file, one.kept)) << read(file);
  }
}

TEST_F(InterfaceFileLosses, AFileOfUnknownRecordsAloneReplacesNoModel) {
  write("IN.KIF", model({1, 2, 3}) + endCard());
  write("OTHER.KIF", card("IDENT", {1, 1, 3, 0}) + card("GSTRANGE", {4, 1, 5, 6}) + endCard());
  EXPECT_EQ(convert("READ KIF ' ' OTHER ALL ..\nWRITE KIF ' ' AGAIN ALL\n"), 1);
  EXPECT_TRUE(has("output", "THE FILE HOLDS NO DATA")) << read("output");
  EXPECT_TRUE(has("AGAIN.KIF", card("GCOORD", {3, 30, 0, 0.5}))) << read("output");
}

// Files of several superelements, and those whose hierarchy stands in a block of its own.
TEST_F(InterfaceFileLosses, BlocksBehindTheFirstOneAreReadOrTold) {
  const std::string hierarchy = card("HIERARCH", {8, 1, 1, 1, 1, 1, 0, 0}),
                    block = model({1, 2, 3});
  const auto results = [&](double load) {
    return block + card("RDRESREF", {10, 1, 1, 1, 6, 0, 1, load, 1, 1}) +
           card("RVSTRESS", {6, 1, 1, 1, 1, load}) + endCard(1);
  };
  const std::string told = "THE FILE GOES ON BEHIND ITS FIRST SUPERELEMENT";
  const struct {
    std::string merged;
    int status, cases;
  } cases[] = {
      {results(5) + endCard(), 0, 2},
      {results(5) + results(7) + endCard(), 1, 2},
      {results(5) + endCard() + results(7) + endCard(), 1, 2},  // two files in one
      {hierarchy + endCard(1) + results(5) + endCard(), 0, 2},
      {hierarchy + results(5) + results(5) + endCard(2), 0, 2},  // as WRITE puts it out,
      {results(5).insert(card("IDENT", {1, 1, 3, 0}).size(), hierarchy) + results(5) + endCard(2),
       0, 2},  // in the order of its data base
      {hierarchy + results(5) + results(7) + endCard(2), 1, 2},
      {block + endCard(1) + results(5) + endCard(), 0, 2},
      {block + endCard(1) + endCard(), 0, 1},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.merged);
    write("IN.KIF", results(3) + endCard());
    write("MORE.KIF", one.merged);
    EXPECT_EQ(convert("MERGE KIF ' ' MORE ALL\nWRITE KIF ' ' BOTH ALL\n"), one.status)
        << read("output");
    EXPECT_EQ(has("output", told), one.status == 1);
    EXPECT_EQ(has("BOTH.KIF", card("RVSTRESS", {6, 2, 1, 1, 1, 5})), one.cases == 2);
  }

  // The superelements of a hierarchy have files of their own.
  write("IN.KIF", card("HIERARCH", {9, 1, 10, 1, 2, 1, 0, 1, 2}) +
                      card("HIERARCH", {8, 2, 1, 1, 1, 1, 1, 0}) + card("IDENT", {2, 10, 3, 0}) +
                      endCard(1) + endCard());
  write("R1H2.KIF", block + endCard(1) + endCard());
  EXPECT_EQ(convert(), 0) << read("output");
  write("R1H2.KIF", block + endCard(1) + block + endCard(1) + endCard());
  EXPECT_EQ(convert(), 1);
  EXPECT_TRUE(has("output", told + ", WHICH IS READ ALONE.\n    FILE NAME = R1H2.KIF"));

  // Some programs and tapes fill the last block of a file.
  write("IN.KIF", results(5) + endCard());
  ASSERT_EQ(convert(), 0) << read("output");
  const std::string binary = read("OUT.KIU");
  for (const std::string& behind : {std::string(4, '\0'), std::string(512, '\0'), binary}) {
    write("MORE.KIU", binary + behind);
    EXPECT_EQ(convert("READ KIU ' ' MORE ALL\n"), behind == binary ? 1 : 0) << read("output");
  }

  // Two packed files, which come once.
  write("TWO", results(5) + endCard() + results(7) + endCard());
  std::filesystem::remove("IN.KIF");
  ASSERT_EQ(std::system("mkfifo IN.KIF && (cat TWO >IN.KIF &)"), 0);
  EXPECT_EQ(convert(), 1);
  EXPECT_TRUE(has("output", told)) << read("output");
}

}  // namespace
}  // namespace quandel
