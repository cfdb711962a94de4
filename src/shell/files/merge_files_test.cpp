/*
 * Runs READ, MERGE and WRITE as a user types them, on small Interface Files that the tests compose
 * from cards, and looks at what the working file, the output and the exit status hold afterwards.
 * A test mostly reads one file, which replaces the model that was there, then merges others and
 * fetches records by the numbers that they should have got. The working file goes on from command
 * to command, so each expected number depends on the merges before it. The exit status outlasts a
 * command too, which is why some tests clear RUNOUTCOME before the one that they judge.
 */
#include "shell/files/merge_files.h"

#include <regex>

#include "foundation/messages/run_outcome.h"
#include "foundation/shell_services.h"
#include "platform/interrupt.h"
#include "testing/file_commands.h"

namespace quandel {
namespace {

using Numbers = std::vector<float>;

// Composes the cards that the tests share. In cards such as RDRESREF and RVNODDIS the first number
// is the length of the record, itself included. Cards such as BNLOAD, BNMASS and BGRAV are written
// without it, but stored() returns them with it, so that their numbers move up by one place there.
class MergeFiles : public FileCommands {
 protected:
  // An element of type 15 from node 1 to `secondNode`. The external number is the one that
  // messages name.
  static std::string beam(int external, int number, int secondNode) {
    return card("GELMNT1", {double(external), double(number), 15, 0, 1, double(secondNode), 0, 0});
  }
  // Elements 101 and 102 share node 1 and end at nodes 2 and 3. There are no records of nodes
  // here; tests that compare nodes add their own.
  static std::string model() {
    return card("IDENT", {1, 1, 3, 0}) + beam(101, 1, 2) + beam(102, 2, 3);
  }
  // One case with one value at node 1. The reference stands twice in RDRESREF: a merge changes the
  // first of them and the run, while the fourth number stays as it was in the file.
  static std::string resultCase(int reference, int runNumber, double value) {
    return card("RDRESREF", {7, double(reference), double(runNumber), double(reference), 1, 0, 0}) +
           card("RVNODDIS", {5, double(reference), 1, 1, value});
  }
  // -1 stands for a record that is absent or has another length than the five numbers of
  // resultCase(). No test may therefore give a displacement the value -1.
  static float displacement(int reference, int superelement = 1) {
    const Numbers record = stored(superelement, "RVNODDIS", {reference, 1});
    return record.size() == 5 ? record[4] : -1;
  }
  // Files may go without it: R2 of ManyRecordsAreMergedAsEachByItself has its values without this
  // line and is merged all the same.
  static constexpr const char* twoReferences =
      "RVNODDIS -4.00000000E+00  2.00000000E+00  3.00000000E+00  1.00000000E+00\n";
};

// Offsets come from the highest number, not from how many there are. With cases 1 and 3 the offset
// is 3; the count of 2 would lay merged case 1 upon case 3.
TEST_F(MergeFiles, ResultsGoBehindTheHighestNumbersThatAreThere) {
  // Result case 2 is missing, as after a deletion.
  write("R1.KIF", model() + card("BNLOAD", {4, 1, 0, 0, 1, 6, 0, 0, -7, 0, 0, 0}) + twoReferences +
                      resultCase(1, 1, 0.1) + resultCase(3, 5, 0.3) + endCard());
  write("R2.KIF", model() + card("BNLOAD", {1, 1, 0, 0, 1, 6, 0, 0, -9, 0, 0, 0}) + twoReferences +
                      resultCase(1, 1, 1.1) + resultCase(2, 1, 1.2) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  ASSERT_EQ(run("MERGE KIF ' ' R2 ALL"), 0) << output.text();
  // R1 has case 3, run 5 and load case 4 as its highest numbers, and each kind goes on from its
  // own.
  EXPECT_TRUE(output.has("INTERNAL RESULTCASE OFFSET :      3")) << output.text();
  EXPECT_TRUE(output.has("RUN NUMBER OFFSET          :      5"));
  EXPECT_TRUE(output.has("LOCAL LOADCASE OFFSET      :      4"));
  EXPECT_FALSE(output.has("DIFFERENT"));
  // Case 2 of run 1 becomes case 2 + 3 = 5 of run 1 + 5 = 6. The fourth number is still the 2 of
  // the file.
  EXPECT_EQ(stored(1, "RDRESREF", {5}), (Numbers{7, 5, 6, 2, 1, 0, 0}));
  for (const auto& [reference, value] : {std::pair{1, 0.1F}, {3, 0.3F}, {4, 1.1F}, {5, 1.2F}}) {
    EXPECT_EQ(displacement(reference), value) << reference;
  }
  // -7 is the ninth number of the card and has index 9 here, as the length stands in front. Load
  // case 1 of R2 became 1 + 4 = 5.
  EXPECT_EQ(stored(1, "BNLOAD", {4, 1})[9], -7);
  EXPECT_EQ(stored(1, "BNLOAD", {5, 1})[9], -9);

  // The name is left to its default, the file merged last. Case 5 is the highest by now, so case 2
  // of R2 becomes 7. R1 would have brought cases 6 and 8 instead.
  ASSERT_EQ(run("MERGE KIF ' ' ; ALL"), 0);
  EXPECT_EQ(displacement(7), 1.2F);
  ASSERT_EQ(run("WRITE KIF ' ' ALL ALL"), 0);
  ASSERT_EQ(run("READ KIF ' ' ALL ALL"), 0);
  EXPECT_EQ(displacement(7), 1.2F) << "what was merged belongs to the superelement";
}

// Both files number their definitions from 1. Definition 1 is x and y here, and z there.
TEST_F(MergeFiles, MergedValuesMeanWhatTheyMeantInTheirFile) {
  // The length counts itself, the number and the count of components: x and y as definition 1 give
  // 5 1 2 1 2.
  const auto definition = [](int number, std::vector<double> components) {
    std::vector<double> numbers = {double(components.size()) + 3, double(number),
                                   double(components.size())};
    numbers.insert(numbers.end(), components.begin(), components.end());
    return card("RDNODRES", numbers);
  };
  // Case 1 with values at node 1. The fourth number names the definition that says which
  // components the values are, so it has to change together with the number of that definition.
  const auto displacements = [](int definedBy, std::vector<double> values) {
    std::vector<double> numbers = {double(values.size()) + 5, 1, 1, double(definedBy), 0};
    numbers.insert(numbers.end(), values.begin(), values.end());
    return card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}) + twoReferences + card("RVNODDIS", numbers);
  };
  write("R1.KIF", model() + definition(1, {1, 2}) + displacements(1, {0.1, 0.2}) + endCard());
  write("R2.KIF",
        model() + definition(1, {3}) + definition(2, {1, 2}) + displacements(1, {0.3}) + endCard());
  // The same components as definition 1 of R1, under a number that the working file doesn't use.
  write("R3.KIF", model() + definition(7, {1, 2}) + displacements(7, {0.4, 0.5}) + endCard());
  // The values stand in front of their definition. When they are read, nothing tells yet which
  // number definition 1 will get.
  write("R4.KIF", model() + displacements(1, {0.6}) + definition(1, {2}) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  for (const char* file : {"R2", "R3"})
    ASSERT_EQ(run(std::string("MERGE KIF ' ' ") + file + " ALL"), 0) << output.text();
  EXPECT_EQ(stored(1, "RDNODRES", {1}), (Numbers{5, 1, 2, 1, 2}));
  // Definition 1 of R2 says something else than the one that is there, so it moves to 2, and the
  // values of case 2 follow it.
  EXPECT_EQ(stored(1, "RDNODRES", {2}), (Numbers{4, 2, 1, 3}));
  EXPECT_EQ(stored(1, "RVNODDIS", {1, 1}), (Numbers{7, 1, 1, 1, 0, 0.1F, 0.2F}));
  EXPECT_EQ(stored(1, "RVNODDIS", {2, 1}), (Numbers{6, 2, 1, 2, 0, 0.3F}));
  const Numbers third = stored(1, "RVNODDIS", {3, 1});
  ASSERT_EQ(third.size(), 7U);
  // The number itself is left open. What counts is that the definition behind it still ends with
  // component 2.
  EXPECT_EQ(stored(1, "RDNODRES", {int(third[3])}).back(), 2) << "x and y";
  // The first pass finds the definition too late and is undone; the file is then opened again with
  // the definitions known. The case still gets 4, so the pass that was undone has used up no
  // number.
  ASSERT_EQ(run("MERGE KIF ' ' R4 ALL"), 0) << "its definition comes late" << output.text();
  const Numbers fourth = stored(1, "RVNODDIS", {4, 1});
  ASSERT_EQ(fourth.size(), 6U);
  EXPECT_EQ(stored(1, "RDNODRES", {int(fourth[3])}), (Numbers{4, fourth[3], 1, 2})) << "y";
  // Two definitions 1 contradict each other, with the values between them. Another pass can't
  // settle that, and mergeNamed() makes three at most before it reports the error.
  write("BAD.KIF",
        model() + definition(1, {1}) + displacements(1, {0.6}) + definition(1, {2}) + endCard());
  EXPECT_EQ(run("MERGE KIF ' ' BAD ALL"), -1) << "which of the two is meant?";
  // Cases 1 to 4 are there, so 5 is where the refused case would have gone.
  EXPECT_TRUE(stored(1, "RVNODDIS", {5, 1}).empty()) << output.text();

  // A model without results has none of its own.
  write("T1.KIF", model() + endCard());
  ASSERT_EQ(run("READ KIF ' ' T1 ALL"), 0) << output.text();
  ASSERT_EQ(run("MERGE KIF ' ' R2 ALL"), 0) << output.text();
  // With no definition in the way, number 1 of the file stays 1, where it became 2 above.
  EXPECT_EQ(stored(1, "RDNODRES", {1}), (Numbers{4, 1, 1, 3}));
}

// Records that are alike are read and stored together, from unformatted files above all.
TEST_F(MergeFiles, ManyRecordsAreMergedAsEachByItself) {
  constexpr int nodes = 2500;
  // The node `refused` gets the reference -3 instead of its number. 0 refuses none, as nodes count
  // from 1.
  const auto values = [](int definedBy, int refused) {
    std::string text = card("RDRESREF", {7, 1, 1, 1, 1, 0, 0});
    for (int node = 1; node <= nodes; ++node) {
      const double x = node, reference = node == refused ? -3 : node;
      // The values depend on the node, so a record stored under a neighbour's number would show.
      text += card("RVNODDIS", {10, 1, reference, double(definedBy), x, -x, x / 4, 0, 1, 2});
    }
    return text;
  };
  // Both files call their definition 1 but mean different components, so each of the merged
  // records needs a changed number.
  const std::string one = card("RDNODRES", {4, 1, 1, 1}), other = card("RDNODRES", {4, 1, 1, 2});
  write("R1.KIF", model() + one + twoReferences + values(1, 0) + endCard());
  write("R2.KIF", model() + other + values(1, 0) + endCard());
  // The unformatted R2 is made from the formatted one by way of the working file, so both kinds
  // bring the same results.
  ASSERT_EQ(run("READ KIF ' ' R2 ALL"), 0) << output.text();
  ASSERT_EQ(run("WRITE KIU ' ' R2 ALL"), 0) << output.text();
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  for (const char* kind : {"KIF", "KIU"})
    ASSERT_EQ(run(std::string("MERGE ") + kind + " ' ' R2 ALL"), 0) << output.text();
  for (int node = 1; node <= nodes; ++node) {
    const Numbers there = stored(1, "RVNODDIS", {1, node});
    // R1 and R2 have the same values, so case 1 serves as the pattern: only the case and the
    // definition may differ. Both merges expect definition 2, as the second one finds an equal
    // definition and takes its number instead of 3.
    for (const int resultCase : {2, 3}) {
      Numbers expected = there;
      expected[1] = static_cast<float>(resultCase);
      expected[3] = 2;  // its definition has another number here
      ASSERT_EQ(stored(1, "RVNODDIS", {resultCase, node}), expected) << node;
    }
  }

  // In double precision, too, in which a file without any header of a group is read.
  write("R2.KIF", model() + wideCards(other + values(1, 0)) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R2 ALL"), 0) << output.text();
  ASSERT_EQ(run("WRITE KIU ' ' WIDE ALL"), 0) << output.text();
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  for (const char* file : {"KIF ' ' R2", "KIU ' ' WIDE"})
    ASSERT_EQ(run(std::string("MERGE ") + file + " ALL"), 0) << output.text();
  for (const int node : {1, 2, 1200, nodes}) {
    for (const int resultCase : {2, 3})
      EXPECT_EQ(stored(1, "RVNODDIS", {resultCase, node}).at(3), 2) << node;
  }

  constexpr int refused = 2400;
  const std::string head = model() + one + card("RDRESREF", {7, 1, 1, 1, 1, 0, 0});
  // The message counts lines, not data records. A card has four numbers on a line, so the ten of a
  // RVNODDIS take 3 lines, and the refused record ends 3 * 2400 lines behind the head. This must
  // be right although many records are read at once.
  const auto lineEnds = std::ranges::count(head, '\n') + 3 * refused;
  write("BAD.KIF", model() + one + values(1, refused) + endCard());
  EXPECT_EQ(run("MERGE KIF ' ' BAD ALL"), -1);
  // The number is right-aligned in ten columns, hence the blanks in front of it.
  EXPECT_TRUE(output.has("RECORD " + std::string(10 - std::to_string(lineEnds).size(), ' ') +
                         std::to_string(lineEnds)))
      << lineEnds << output.text().substr(output.text().rfind("RECORD "));
}

// Both models lack node 3, so they agree with each other, and the one value at that node is the
// only thing to report.
TEST_F(MergeFiles, ResultsOfANodeThatTheModelLacksAreCounted) {
  std::string nodes, values = card("RDRESREF", {7, 1, 1, 1, 1, 0, 0});
  for (const double node : {1, 2, 4, 5}) nodes += card("GNODE", {node, node, 6, 123456});
  // The loop counts in double because an int variable inside the braces would be a narrowing
  // conversion, which doesn't compile.
  for (double node = 1; node <= 5; ++node) values += card("RVNODDIS", {6, 1, node, 1, 0, node});
  write("R1.KIF", card("IDENT", {1, 1, 3, 0}) + nodes + endCard());
  write("R2.KIF", card("IDENT", {1, 1, 3, 0}) + nodes + values + endCard());
  ASSERT_EQ(run("READ KIF ' ' R2 ALL"), 0) << output.text();
  ASSERT_EQ(run("WRITE KIU ' ' R2 ALL"), 0) << output.text();
  for (const char* kind : {"KIF", "KIU"}) {
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
    // Set behind READ, so that only losses of the MERGE are counted.
    const LossMark mark;
    ASSERT_EQ(run(std::string("MERGE ") + kind + " ' ' R2 ALL"), 0) << output.text();
    EXPECT_TRUE(output.has("RVNODDIS: NODES THAT DO NOT EXIST: 1. THE FIRST ONE IS 3."))
        << output.text();
    EXPECT_EQ(mark.count(), 1) << kind;
  }
}

// Ctrl-C while the second of two superelements is merged.
TEST_F(MergeFiles, WhatIsBrokenOffStandsInNoSuperelement) {
  // The top superelement 1 consists of 2 and 3, which have types 5 and 7.
  write("R9.KIF", card("IDENT", {2, 9, 3, 0}) + card("HIERARCH", {10, 1, 9, 1, 2, 0, 0, 2, 2, 3}) +
                      card("HIERARCH", {8, 2, 5, 1, 1, 0, 1, 0}) +
                      card("HIERARCH", {8, 3, 7, 1, 1, 0, 1, 0}) + endCard(1));
  // The names are made of the type and the reference: R5H2 is for type 5, reference 2. MERGE finds
  // the files by these names.
  for (const char* file : {"R5H2.KIF", "R7H3.KIF"})
    write(file, model() + resultCase(1, 1, 0.1) + endCard());
  // Static, because a lambda that becomes a plain function pointer can't capture anything. It also
  // keeps the former function, through which the output is still collected.
  static auto* const shown = SHELLSERVICES.outputLine;
  for (const bool isNamed : {false, true}) {
    ASSERT_EQ(run(isNamed ? "OPEN KIN ' ' A NEW" : "OPEN KIN ' ' A SCRATCH"), 0);
    ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0) << output.text();
    save();
    // The line that announces R7H3 comes after the file is opened and before its records are read.
    // By then superelement 2 has been merged completely.
    SHELLSERVICES.outputLine = [](int mode, int flag, std::string_view text) {
      if (text.find("FILE: R7H3.KIF") != std::string_view::npos) raiseInterrupt();
      shown(mode, flag, text);
    };
    EXPECT_EQ(run("MERGE KIF ' ' R9 ALL"), -1);
    // Put back before anything is checked, as the commands that follow would otherwise raise the
    // interrupt again.
    SHELLSERVICES.outputLine = shown;
    EXPECT_TRUE(output.has("TERMINATED BY CONTROL-C")) << output.text();
    // An interrupted copy must not be taken for one that met its definitions too late, or the file
    // would be merged once more.
    EXPECT_FALSE(output.has("DEFINITIONS OF RESULTS")) << output.text();
    save();
    EXPECT_EQ(displacement(1, 2), 0.1F) << output.text();
    // Superelement 2 had its case 1 + 1 = 2 already and loses it again: the command is given up as
    // a whole.
    EXPECT_EQ(displacement(2, 2), -1) << output.text();
    EXPECT_EQ(displacement(2, 3), -1);
  }
  // The interrupted commands leave their mark in this global state, which later tests look at.
  RUNOUTCOME = {};
}

// WRITE puts the points in front of the places in the thickness that they name.
TEST_F(MergeFiles, MergedStressPointsLieWhereTheyLayInTheirFile) {
  // Three records hang together: the fourth number of RVSTRESS names RDPOINTS, and the fourth of
  // RDPOINTS names RDIELCOR 7. The stress has the value of its place in the thickness, so each
  // result tells where it belongs.
  const auto results = [](double inThickness) {
    return card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}) + card("RDSTRESS", {4, 1, 1, 1}) +
           card("RDPOINTS", {13, 1, 1, 7, 24, 1, 10101, 0, 0, 1, 5, 5, 0}) +
           card("RDIELCOR", {6, 7, 0, 0, 0, inThickness}) +
           card("RVSTRESS", {6, 1, 1, 1, 1, inThickness});
  };
  // Both files use number 7 for their place, once for -1 and once for 1. If the merged points kept
  // their 7, the stress 1 would lie at -1.
  write("R1.KIF", model() + results(-1) + endCard());
  write("R2.KIF", model() + results(1) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  ASSERT_EQ(run("MERGE KIF ' ' R2 ALL"), 0) << output.text();
  for (const int resultCase : {1, 2}) {
    const Numbers stress = stored(1, "RVSTRESS", {resultCase, 1});
    ASSERT_EQ(stress.size(), 6U);
    const Numbers points = stored(1, "RDPOINTS", {int(stress[3]), 1});
    ASSERT_EQ(points.size(), 13U);
    // Follows the references from the stress to its place and compares the two, whatever numbers
    // the records got.
    EXPECT_EQ(stored(1, "RDIELCOR", {int(points[3])}).back(), stress.back()) << resultCase;
  }
}

// Records that no model can have are refused by READ and MERGE alike, and the results stay.
TEST_F(MergeFiles, WhatNoModelCanHaveIsRefused) {
  write("R1.KIF", model() + resultCase(1, 1, 0.1) + endCard());
  // A hierarchy that names superelement 3 alone, a case number close to the limit of int, and a
  // load case far beyond it.
  const struct {
    std::string records, reason;
  } cases[] = {{card("HIERARCH", {8, 3, 7, 1, 1, 0, 1, 0}), "HIERARCHY OF SUPERELEMENTS IS"},
               {resultCase(2000000000, 1, 1), "Maximum reference value exceeded."},
               {card("BNLOAD", {1e38, 1, 0, 0, 1, 6, 0, 0, -7, 0, 0, 0}),
                "Maximum reference value exceeded."}};
  ASSERT_EQ(run("OPEN KIN ' ' W NEW"), 0);
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  for (const auto& [records, reason] : cases) {
    write("BAD.KIF", model() + records + endCard());
    // After each refusal the result that was there is checked again, so READ must not have thrown
    // the old model away either.
    for (const char* command : {"MERGE", "READ"}) {
      EXPECT_EQ(run(std::string(command) + " KIF ' ' BAD ALL"), -1) << records;
      EXPECT_TRUE(output.has(reason)) << output.text();
      // Set by hand, so that looking into the file doesn't depend on how the refused command left
      // this flag.
      WORKINGFILE.hasData = true;
      EXPECT_EQ(run("PRINT SUPERELEMENTS"), 0);
      EXPECT_EQ(displacement(1), 0.1F) << output.text();
    }
  }
  // A last record whose number means nothing is no data: it makes no room.
  write("R1.KIF", model() + resultCase(1, 1, 0.2) + card("IEND", {1e8, 0, 0, 0}));
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  // R1 is merged with itself as it was read: its case 1 becomes 2, which is looked for at the end.
  ASSERT_EQ(run("MERGE KIF ' ' R1 ALL"), 0) << output.text();
  // A case whose reference means nothing gets the place of one that is there, wherever it goes.
  write("BAD.KIF", model() + card("RDRESREF", {7, 0.3, 1, 9, 1, 0, 0}) + endCard());
  EXPECT_EQ(run("MERGE KIF ' ' BAD ALL"), 0);
  EXPECT_TRUE(output.has("1 RECORDS OF RDRESREF ARE NOT MERGED.")) << output.text();
  // Opened anew for reading, so the checks see what was really saved.
  ASSERT_EQ(run("OPEN KIN ' ' W OLD READ"), 0);
  // Room for the 1e8 of the IEND card would make the file far larger than this.
  EXPECT_LT(std::filesystem::file_size("W.KIN"), 1000000U);
  EXPECT_EQ(displacement(2), 0.2F);
}

// Element 102 ends at node 9 instead of 3, and element 103 is in the file alone. The merge still
// returns 0.
TEST_F(MergeFiles, DifferentModelsAreReported) {
  write("R1.KIF", model() + endCard());
  write("R2.KIF", card("IDENT", {1, 1, 3, 0}) + beam(101, 1, 2) + beam(102, 2, 9) +
                      beam(103, 3, 4) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  ASSERT_EQ(run("MERGE KIF ' ' R2 ALL"), 0);
  EXPECT_TRUE(output.has("GELMNT1  NOT EQUAL FOR ELEMENT      102")) << output.text();
  EXPECT_TRUE(output.has("NODE        9 NOT EQUAL TO        3"));
  EXPECT_TRUE(output.has("ELEMENT      103 NOT FOUND"));
  // All elements are of type 15 on both sides, so only their nodes may be reported.
  EXPECT_FALSE(output.has("IS OF TYPE"));
  EXPECT_TRUE(output.has("DIFFERENT NUMBER OF ELEMENTS IN MODELS"));
  // The merged file comes first with 3 elements, then the model with 2.
  EXPECT_TRUE(output.has("       3          2"));
}

TEST_F(MergeFiles, ResultsOfAnotherMeshAreMergedAndCount) {
  // Internal nodes 1 and 2, of which the second has a chosen external number and x. GNODE starts
  // with the external number, GCOORD with the internal one.
  const auto nodes = [](int number, double x) {
    return card("GNODE", {11, 1, 6, 123456}) + card("GNODE", {double(number), 2, 6, 123456}) +
           card("GCOORD", {1, 0, 0, 0}) + card("GCOORD", {2, x, 0, 1000});
  };
  // A deviation of 0.001 passes as rounding, while 0.5 is reported; the limit between them isn't
  // laid down here. Nodes that the file doesn't have at all are no difference. The changed
  // elements stand behind the records of model(), which agree, and must be noticed nevertheless.
  const struct {
    std::string what, records, message;
  } cases[] = {
      {"as it is", nodes(12, 5), ""},
      {"rounded", nodes(12, 5.001), ""},
      {"not in the file", "", ""},
      {"elsewhere", nodes(12, 5.5), "INTERNAL NODE 2 LIES ELSEWHERE IN THE MERGED FILE:"},
      {"another node", nodes(13, 5), "NODE 13 OF THE MERGED FILE IS NODE 12 OF THE MODEL"},
      {"a truss for a beam", card("GELMNT1", {102, 2, 10, 0, 2, 3, 0, 0}),
       "ELEMENT 102 IS OF TYPE 10 IN THE MERGED FILE, NOT 15"},
      {"connected with another node", card("GELMNT1", {102, 2, 15, 0, 4, 3, 0, 0}),
       "NODE        4 NOT EQUAL TO        1"},
      {"fewer nodes", card("GNODE", {11, 1, 6, 123456}), "DIFFERENT NUMBER OF NODES IN MODELS"},
  };
  for (const auto& one : cases) {
    write("R1.KIF", model() + nodes(12, 5) + resultCase(1, 1, 0.1) + endCard());
    write("R2.KIF", model() + one.records + resultCase(1, 1, 1.1) + endCard());
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
    RUNOUTCOME = {};
    ASSERT_EQ(run("MERGE KIF ' ' R2 ALL"), 0) << output.text();
    // A difference shows in the exit status only: the command itself returns 0 in all cases.
    EXPECT_EQ(RUNOUTCOME.exitStatus, one.message.empty() ? 0 : 1) << one.what << output.text();
    EXPECT_TRUE(output.has(one.message)) << one.what << output.text();
    // The results are merged as case 2 even where the mesh differs.
    EXPECT_EQ(displacement(2), 1.1F) << one.what;
  }
}

// Neither file has result cases or other loads, so the load offset must come from BGRAV itself: 5,
// and load case 2 becomes 7. Without it both would keep their numbers by chance and a later file
// could overwrite them.
TEST_F(MergeFiles, LoadCasesOfGravityAloneKeepTheirNumbers) {
  const auto gravity = [](int loadCase, double z) {
    return card("BGRAV", {double(loadCase), 0, 0, 0, 0, 0, z, 0});
  };
  write("R1.KIF", model() + gravity(5, -9) + endCard());
  write("R2.KIF", model() + gravity(2, -8) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  ASSERT_EQ(run("MERGE KIF ' ' R2 ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("LOCAL LOADCASE OFFSET      :      5")) << output.text();
  EXPECT_EQ(stored(1, "BGRAV", {5})[7], -9);
  EXPECT_EQ(stored(1, "BGRAV", {7})[7], -8);
}

TEST_F(MergeFiles, LongAndPreciseRecordsKeepTheirNumbers) {
  write("R1.KIF", model() + endCard());
  // The length and three more numbers, then each number equals its place, so the last one tells
  // whether the record is whole.
  std::vector<double> numbers = {25000, 1, 1, 1};
  for (int i = 5; i <= 25000; ++i) numbers.push_back(i);
  // The record between the two FORMAT lines has fields of 24 columns instead of 16, with digits
  // for double precision.
  const std::string precise =
      "RVSTRESS -5.00000000E+00  2.02000000E+02  1.00000000E+00  1.00000000E+00\n"
      "          2.41600000E+01\n"
      "FORMAT24            2.00           24.16\n"
      "RVSTRESS  5.0000000000000000E+00  1.0000000000000000E+00  1.0000000000000000E+00  "
      "1.0000000000000000E+00\n"
      "          1.0000000000000001E-01\n"
      "FORMAT16            2.00           16.80\n";
  write("R2.KIF", model() + card("RVABSCIS", numbers) + precise +
                      card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  ASSERT_EQ(run("MERGE KIF ' ' R2 ALL"), 0) << output.text() << printed.text();
  const Numbers abscissas = stored(1, "RVABSCIS", {1, 1});
  ASSERT_EQ(abscissas.size(), 25000U);
  EXPECT_EQ(abscissas.back(), 25000);
  EXPECT_EQ(stored(1, "RDRESREF", {1}).size(), 7U);
  ASSERT_EQ(run("WRITE KIF ' ' OUT ALL"), 0);
  // These digits survive only if the value stayed double all the way. By way of float, 0.1 would
  // come out as 1.0000000149011612E-01.
  EXPECT_NE(read("OUT.KIF").find("1.0000000000000001E-01"), std::string::npos);
}

TEST_F(MergeFiles, AFileThatCannotBeReadLeavesTheResultsAsTheyWere) {
  write("R1.KIF", model() + twoReferences + resultCase(1, 1, 0.1) + endCard());
  std::string bad = resultCase(2, 1, 1.2);
  // Character 30 lies in the second number of the first line: 8 columns of name, then fields of
  // 16. Case 1 of R2 is whole and is read before this damage is met.
  bad[30] = 'x';
  write("R2.KIF", model() + twoReferences + resultCase(1, 1, 1.1) + bad + endCard());
  write("R3.KIF", "");
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0);
  // R2 breaks off in the middle, and R3 is empty.
  for (const char* name : {"R2", "R3"}) {
    EXPECT_EQ(run(std::string("MERGE KIF ' ' ") + name + " ALL"), -1);
    EXPECT_TRUE(output.has(std::string("FILE NAME = ") + name)) << output.text();
    EXPECT_EQ(displacement(1), 0.1F);
    // Case 1 of R2 would have become case 2, so it must have been taken back together with the
    // damaged one.
    EXPECT_EQ(displacement(2), -1);
    EXPECT_TRUE(stored(1, "RDRESREF", {2}).empty());
  }
  // A missing file ends the command before any superelement is merged, with a message of its own.
  EXPECT_EQ(run("MERGE KIF ' ' NOFILE ALL"), -1);
  EXPECT_TRUE(output.has("MERGE COMMAND TERMINATED.")) << output.text();
}

TEST_F(MergeFiles, EachSuperelementIsMergedFromItsFile) {
  write("R9.KIF", card("IDENT", {2, 9, 3, 0}) + card("HIERARCH", {10, 1, 9, 1, 2, 0, 0, 2, 2, 3}) +
                      card("HIERARCH", {8, 2, 5, 1, 1, 0, 1, 0}) +
                      card("HIERARCH", {8, 3, 7, 1, 1, 0, 1, 0}) + endCard(1));
  for (const char* name : {"R5H2.KIF", "R7H3.KIF"}) {
    write(name, model() + twoReferences + resultCase(1, 1, 0.1) + endCard());
  }
  ASSERT_EQ(run("READ KIF ' ' R9 ALL"), 0);
  // Only superelement 3 has a file with this prefix. It is written in small letters, while the
  // command and the message have capitals.
  write("new_R7H3.KIF", model() + twoReferences + resultCase(1, 1, 1.1) + endCard());
  // -1 says that not all was merged. Superelement 3 keeps its new results nonetheless, and the
  // missing top file is only noted.
  EXPECT_EQ(run("MERGE KIF NEW_ R9 ALL"), -1);
  EXPECT_TRUE(output.has("HIGHEST LEVEL CHECK IS IGNORED.")) << output.text();
  EXPECT_TRUE(output.has("... MERGE OF SUPERELEMENT IS SKIPPED."));
  EXPECT_TRUE(output.has("MERGING 1ST LEVEL FILE: NEW_R7H3.KIF"));
  EXPECT_EQ(displacement(2, 2), -1);
  EXPECT_EQ(displacement(2, 3), 1.1F);
}

// The results of each file, and one record more in the merged one or in both.
TEST_F(MergeFiles, EachRecordKeepsItsMeaning) {
  const std::string mass = card("BNMASS", {1, 6, 50, 50, 50, 0, 0, 0});
  const std::string dependency = card("BLDEP", {3, 1, 1, 1, 3, 3, 1, 0});
  const std::string matrix = card("W1MATRIX", {7, 4, 1, 1, 6, 6, 100});
  const std::string transformation =
      card("RSUPTRAN", {18, 1, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1});
  // `there` goes into the file that is read, `merged` into the other one. `references` are the
  // numbers under which the record is looked for afterwards. An empty `record` means that it must
  // be absent if a loss is expected, and merely present if none is.
  const struct {
    std::string there, merged;
    const char* datatype;
    std::vector<int> references;
    Numbers record;
    const char* loss = "";
  } cases[] = {
      {mass, mass, "BNMASS", {1}, {9, 1, 6, 50, 50, 50, 0, 0, 0}},
      {mass,
       card("BNMASS", {1, 6, 60, 60, 60, 0, 0, 0}),
       "BNMASS",
       {1},
       {9, 1, 6, 50, 50, 50, 0, 0, 0},
       "1 RECORDS OF BNMASS   ARE NOT MERGED."},
      {mass,
       mass + mass,
       "BNMASS",
       {1},
       {9, 1, 6, 50, 50, 50, 0, 0, 0},
       "1 RECORDS OF BNMASS   ARE NOT MERGED."},
      {"", dependency, "BLDEP", {3}, {}, "1 RECORDS OF BLDEP    ARE NOT MERGED."},
      {dependency, dependency, "BLDEP", {3}, {9, 3, 1, 1, 1, 3, 3, 1, 0}},
      {matrix, matrix, "W1MATRIX", {4}, {7, 4, 1, 1, 6, 6, 100}},
      {matrix,
       card("W1MATRIX", {7, 4, 1, 1, 6, 6, 200}),
       "W1MATRIX",
       {4},
       {7, 4, 1, 1, 6, 6, 100},
       "1 RECORDS OF W1MATRIX ARE NOT MERGED."},
      {"", matrix, "W1MATRIX", {4}, {7, 4, 1, 1, 6, 6, 100}},
      {transformation,
       transformation,
       "RSUPTRAN",
       {1},
       {18, 1, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}},
      {"", card("BRIGVE", {1, 0, 0, 0, 5, 6, 7, 0}), "BRIGVE", {5}, {9, 5, 0, 0, 0, 5, 6, 7, 0}},
      {"", card("BNWALO", {1, 2, 1, 1, 7, 8}), "BNWALO", {5, 2}, {}},
      {"", card("RSUMLOAD", {5, 1, 7, 8, 9}), "RSUMLOAD", {2}, {5, 2, 7, 8, 9}},
      {"",
       card("BSELL", {1, 2, 0, 0, 1, 1, 0, 0}),
       "BSELL",
       {5, 2},
       {},
       "1 RECORDS OF BSELL    ARE NOT MERGED."},
      {"",
       card("NEWKIND", {5, 1, 7, 8, 9}),
       "NEWKIND",
       {1},
       {},
       "1 RECORDS OF NEWKIND  ARE NOT MERGED."},
  };
  for (const auto& one : cases) {
    // Load case 4 in R1 and 1 in R2 make the load offset 4, and one result case makes the other
    // offset 1. So BRIGVE 1 becomes 5 and RSUMLOAD 1 becomes 2, while W1MATRIX 4 belongs to
    // neither kind and stays 4.
    const auto file = [&](const std::string& more, double loadCase) {
      return model() + more + card("BNLOAD", {loadCase, 1, 0, 0, 1, 6, 0, 0, -7, 0, 0, 0}) +
             twoReferences + resultCase(1, 1, 0.1) + endCard();
    };
    write("R1.KIF", file(one.there, 4));
    write("R2.KIF", file(one.merged, 1));
    ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
    RUNOUTCOME = {};
    ASSERT_EQ(run("MERGE KIF ' ' R2 ALL"), 0) << output.text();
    const std::string what = std::string(one.datatype) + "\n" + output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, *one.loss == '\0' ? 0 : 1) << what;
    EXPECT_TRUE(output.has(one.loss)) << what;
    // A record that isn't merged doesn't keep the results of its file away.
    EXPECT_EQ(displacement(2), 0.1F) << what;
    Numbers record = one.references.size() == 1
                         ? stored(1, one.datatype, {one.references[0]})
                         : stored(1, one.datatype, {one.references[0], one.references[1]});
    // Without an expected loss an empty `record` leaves the contents open; in the other cases they
    // are compared, and empty means absent.
    if (!one.record.empty() || *one.loss != '\0')
      EXPECT_EQ(record, one.record) << what;
    else
      EXPECT_FALSE(record.empty()) << what;
  }
}

// Also those that nothing tells apart but what they say.
TEST_F(MergeFiles, WhatTheModelHasIsThereOnce) {
  const std::vector<std::string> once = {"WGLOBDEF", "MISTEL", "MTENOL"};
  // `last` is the one number in which two versions of the model can differ.
  const auto writeModel = [&](const std::string& name, double last) {
    std::string text = model();
    for (const std::string& datatype : once) text += card(datatype, {5, 1, 1025, 80, last});
    write(name, text + resultCase(1, 1, 0.1) + endCard());
  };
  writeModel("R1.KIF", 7);
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  ASSERT_EQ(run("MERGE KIF ' ' R1 ALL"), 0) << output.text();
  EXPECT_FALSE(output.has("DIFFER IN")) << output.text();
  // The file is replaced, but the working file still has the records that end with 7.
  writeModel("R1.KIF", 8);
  ASSERT_EQ(run("MERGE KIF ' ' R1 ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("DIFFER IN:")) << output.text();
  EXPECT_TRUE(output.has("MATERIAL 1")) << output.text();
  ASSERT_EQ(run("WRITE KIF ' ' OUT ALL"), 0) << output.text();
  const std::string text = read("OUT.KIF");
  for (const std::string& datatype : once) {
    // The name in its 8 columns with the start of the length behind it, so that a mention of the
    // name elsewhere doesn't count.
    const std::string record = padded(datatype, 8) + "  5.0";
    ASSERT_NE(text.find(record), text.npos) << text;
    // The first and the last place are the same only if the record stands there once, after one
    // READ and two merges, one of them with other contents.
    EXPECT_EQ(text.find(record), text.rfind(record)) << datatype;
  }
}

// Some programs tell the last node first.
TEST_F(MergeFiles, NodesInFallingOrderAreMergedAsOthers) {
  constexpr int nodes = 700;
  // Node 350 alone has a value of its own. Eighths are exact in float, so the values can be
  // compared for equality.
  const auto results = [&](double changed) {
    std::string text = card("RDRESREF", {7, 1, 1, 1, 1, 0, 0});
    for (int node = nodes; node >= 1; --node)
      text += card("RVNODDIS", {5, 1, double(node), 1, node == 350 ? changed : node / 8.0});
    return text;
  };
  write("R1.KIF", model() + results(7) + endCard());
  write("R2.KIF", model() + results(7.5) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  // READ makes case 1, and the two merges make 2 and 3.
  for (const auto& [file, reference] : {std::pair{"R1", 2}, {"R2", 3}}) {
    ASSERT_EQ(run(std::string("MERGE KIF ' ' ") + file + " ALL"), 0) << output.text();
    for (int node = 1; node <= nodes; ++node) {
      // 7 comes from R1 and 7.5 from R2, which shows that neighbouring records were not mixed up.
      const float value = node != 350 ? float(node) / 8 : reference == 2 ? 7 : 7.5F;
      ASSERT_EQ(stored(1, "RVNODDIS", {reference, node}),
                (Numbers{5, float(reference), float(node), 1, value}));
    }
  }
}

TEST_F(MergeFiles, NamesOfSeriesComeAlong) {
  // The text of the name follows its card on a line of its own, so it has to be carried along when
  // the number of the card changes.
  const auto series = [](double number, const std::string& name) {
    return card("TDSERIES", {4, number, 100.0 + name.size(), 0}) + "        " + name + "\n" +
           card("RDSERIES", {14, number, 0, 2, 1, -1, 2, 1, 3, 0, 1, 2, number, number}) +
           card("RVORDINA", {6, number, 1, 0, 7, 8}) + card("RVABSCIS", {6, number, 1, 0, 0, 1});
  };
  write("R1.KIF", model() + series(1, "LEG") + endCard());
  write("R2.KIF", model() + series(1, "DECK") + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  ASSERT_EQ(run("MERGE KIF ' ' R2 ALL"), 0) << output.text();
  ASSERT_EQ(run("WRITE KIF ' ' OUT ALL"), 0) << output.text();
  // Both files call their series 1; the merged one goes behind it as 2.
  const std::string text = read("OUT.KIF"), second = "TDSERIES  4.00000000E+00  2.00000000E+00";
  const std::size_t at = text.find(second);
  ASSERT_NE(at, text.npos) << text;
  // Searched from the second card on, so the name must stand behind its own number.
  EXPECT_NE(text.find("DECK", at), text.npos) << text;
}

// Results name load cases 1 and 2 whose loads are in another file.
TEST_F(MergeFiles, LoadCasesThatResultsNameAreTaken) {
  // RBLODCMB names load cases 1 and 2 with three numbers for each, without any record of loads.
  const auto results = resultCase(1, 1, 0.1) + card("RBLODCMB", {10, 1, 0, 2, 1, 1, 0, 2, 1, 0});
  write("R1.KIF", model() + results + endCard());
  write("R2.KIF",
        model() + results + card("BNLOAD", {1, 1, 0, 0, 1, 6, 0, 0, -9, 0, 0, 0}) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  ASSERT_EQ(run("MERGE KIF ' ' R2 ALL"), 0) << output.text();
  // The loads that are only named take up their numbers as well: the offset is 2, so load case 1
  // becomes 3. With an offset of 0 the loads of R2 would fall to the results of R1.
  EXPECT_EQ(stored(1, "BNLOAD", {3, 1}).size(), 13U);
  // Both named load cases move by the same 2, from 1 and 2 to 3 and 4.
  EXPECT_EQ(stored(1, "RBLODCMB", {2}), (Numbers{10, 2, 0, 2, 3, 1, 0, 4, 1, 0}));
  const std::string notThere = "THE LOADS OF THESE RESULTS ARE NOT IN THE FILE.";
  // R2 has the loads of 1 but not of 2, and that isn't told. R1 has none of them, and that is.
  EXPECT_FALSE(output.has(notThere)) << output.text();
  ASSERT_EQ(run("MERGE KIF ' ' R1 ALL"), 0) << output.text();
  EXPECT_TRUE(output.has(notThere)) << output.text();
}

TEST_F(MergeFiles, LoadsThatComeAloneAreToldWhenResultsHaveNone) {
  const std::string load = card("BNLOAD", {1, 1, 0, 0, 1, 6, 0, 0, -9, 0, 0, 0}),
                    results = resultCase(1, 1, 0.1) + card("RBLODCMB", {7, 1, 0, 1, 1, 1, 0});
  write("MODEL.KIF", model() + endCard());
  write("LOADS.KIF", model() + load + endCard());
  write("RESULTS.KIF", model() + results + endCard());
  write("BOTH.KIF", model() + load + results + endCard());
  // The same files in different orders. Results that come behind the loads refer to load 1, which
  // is there. Loads that come later get number 2 and are told of. In the last order the load gets
  // 2 and not 3, so RESULTS in between uses up no number.
  const struct {
    std::vector<std::string> files;
    int load;
    std::string told;  // which load case the results without loads have; empty: nothing
  } orders[] = {{{"RESULTS", "LOADS"}, 2, "1."},
                {{"LOADS", "RESULTS"}, 1, ""},
                {{"BOTH", "LOADS"}, 2, ""},
                {{"BOTH", "RESULTS", "LOADS"}, 2, "NONE."}};
  for (const auto& one : orders) {
    ASSERT_EQ(run("READ KIF ' ' MODEL ALL"), 0) << output.text();
    for (const std::string& name : one.files)
      ASSERT_EQ(run("MERGE KIF ' ' " + name + " ALL"), 0) << output.text();
    const std::string what = testing::PrintToString(one.files);
    EXPECT_EQ(stored(1, "BNLOAD", {one.load, 1}).size(), 13U) << what;
    // The first result case refers to load 1 in each order: loads that arrive later don't change
    // what it names.
    EXPECT_EQ(stored(1, "RBLODCMB", {1}), (Numbers{7, 1, 0, 1, 1, 1, 0})) << what;
    EXPECT_EQ(output.has("THESE LOADS ARE LOAD CASES"), !one.told.empty()) << what;
    EXPECT_TRUE(output.has(one.told.empty() ? "" : "WITHOUT LOADS STILL REFER TO " + one.told))
        << output.text();
  }
  // What is told here is a hint and no loss.
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0);
}

// The superelement itself stands behind that.
TEST_F(MergeFiles, TheHierarchyAndTheListOfCasesMayStandInFront) {
  write("R1.KIF", model() + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  const std::string hierarchy = card("HIERARCH", {8, 1, 1, 1, 1, 0, 0, 0}),
                    list = card("RDRESREF", {7, 1, 1, 1, 1, 0, 0}),
                    name = card("TDLOAD", {4, 1, 104, 0}) + "        Wind\n";
  int reference = 0;
  // One front has an identification and the other has none. The list names the same case that
  // stands in the superelement again.
  for (const std::string& front :
       {hierarchy + list + name, card("IDENT", {1, 1, 3, 0}) + hierarchy + list}) {
    write("R2.KIF", front + endCard(1) + model() +
                        card("BNLOAD", {1, 1, 0, 0, 1, 6, 0, 0, -9, 0, 0, 0}) + name +
                        resultCase(1, 1, 0.1) + endCard(1));
    ASSERT_EQ(run("MERGE KIF ' ' R2 ALL"), 0) << output.text();
    // Each file brings one case: a case that was counted twice would send the second file to 3
    // instead of 2.
    EXPECT_EQ(displacement(++reference), 0.1F) << front;
    EXPECT_EQ(stored(1, "BNLOAD", {reference, 1}).at(9), -9) << front;
  }
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << output.text();
}

// A wave, its load case and its result case have one number. Here the working file has more load
// cases than result cases, and no waves.
TEST_F(MergeFiles, AWaveHasTheNumberOfItsCases) {
  const auto load = [](double loadCase) {
    return card("BNLOAD", {loadCase, 1, 0, 0, 1, 6, 0, 0, -9, 0, 0, 0});
  };
  // Offsets by kind would be 1 for result cases and 3 for load cases.
  write("R1.KIF", model() + load(1) + load(2) + load(3) + resultCase(1, 1, 0.1) + endCard());
  write("R2.KIF", model() + load(1) + resultCase(1, 1, 1.1) +
                      card("WDRESREF", {10, 1, 1, 2, 1, 1, 0.5, 2, 1, 0.25}) +
                      card("AMDLOAD", {5, 1, 1, 1, 7}) + card("WSCATTER", {6, 1, 1, 1, 7, 8}) +
                      endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  ASSERT_EQ(run("MERGE KIF ' ' R2 ALL"), 0) << output.text();
  // Number 4 is the first that is free for both kinds: 3 load cases are there and 1 result case.
  // The wave, its load and its result must all have it.
  EXPECT_EQ(stored(1, "WDRESREF", {4}).size(), 10U);
  EXPECT_EQ(stored(1, "BNLOAD", {4, 1}).size(), 13U);
  EXPECT_EQ(displacement(4), 1.1F);
  // Only the fourth number names the wave and becomes 4; the other ones in front stay.
  EXPECT_EQ(stored(1, "AMDLOAD", {1, 1, 4}), (Numbers{5, 1, 1, 4, 7}));
  EXPECT_EQ(stored(1, "WSCATTER", {1, 1}), (Numbers{6, 1, 1, 4, 7, 8}));
  // Now all three kinds end with 4, so they go on together with 5.
  ASSERT_EQ(run("MERGE KIF ' ' R2 ALL"), 0) << output.text();
  EXPECT_EQ(stored(1, "WDRESREF", {5}).size(), 10U);
  EXPECT_EQ(displacement(5), 1.1F);
}

// Superelement 4 consists of 3, and the top one of 2 and 4.
TEST_F(MergeFiles, SuperelementsOfOthersGetTheirLoadsAndResults) {
  // Serves for the top superelement and for superelement 4. Both files repeat the whole hierarchy,
  // and both have just one load case.
  const auto upper = [](double level, double type, double value) {
    return card("IDENT", {level, type, 3, 0}) + card("HIERARCH", {10, 1, 9, 1, 3, 0, 0, 2, 2, 4}) +
           card("HIERARCH", {8, 2, 5, 1, 1, 0, 1, 0}) + card("HIERARCH", {8, 3, 7, 1, 1, 0, 4, 0}) +
           card("HIERARCH", {9, 4, 8, 1, 2, 0, 1, 1, 3}) + card("GNODE", {1, 1, 6, 123456}) +
           card("BNLOAD", {1, 1, 0, 0, 1, 6, value, 0, 0, 0, 0, 0}) + twoReferences +
           resultCase(1, 1, value) + endCard();
  };
  // 0.5 is read and 1.5 is merged, so a value tells from which of the two rounds it comes.
  for (const double value : {0.5, 1.5}) {
    write("R9.KIF", upper(3, 9, value));
    write("R8H4.KIF", upper(2, 8, value));
    // The superelements have more load cases than the top one.
    for (const char* name : {"R5H2.KIF", "R7H3.KIF"}) {
      write(name, model() + card("BNLOAD", {1, 1, 0, 0, 1, 6, value, 0, 0, 0, 0, 0}) +
                      card("BNLOAD", {2, 1, 0, 0, 1, 6, value, 0, 0, 0, 0, 0}) + twoReferences +
                      resultCase(1, 1, value) + endCard());
    }
    const std::string command = value < 1 ? "READ" : "MERGE";
    RUNOUTCOME = {};
    ASSERT_EQ(run(command + " KIF ' ' R9 ALL"), 0) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, 0) << output.text();
  }
  // Numbers are common to all superelements. The highest load case is 2, in superelements 2 and 3,
  // so the merged load case 1 becomes 3 everywhere, also in 1 and 4, which have no load case 2.
  for (const int superelement : {1, 2, 3, 4}) {
    EXPECT_EQ(displacement(1, superelement), 0.5F) << superelement;
    EXPECT_EQ(displacement(2, superelement), 1.5F) << superelement;
    const Numbers load = stored(superelement, "BNLOAD", {3, 1});
    ASSERT_EQ(load.size(), 13U) << superelement;
    EXPECT_EQ(load[7], 1.5F) << superelement;
  }
}

// The dates of both files, then the identification of this program: a head and lines of 72 columns.
TEST_F(MergeFiles, TheWorkingFileTellsWhichProgramsWroteIt) {
  // The third number is the count of lines that follow and the fourth their width, so the text
  // must be padded to 72 columns.
  const auto date = [](const std::string& text) {
    return "DATE      1.00000000E+00  0.00000000E+00  1.00000000E+00  7.20000000E+01\n" +
           padded(text, 72) + "\n";
  };
  write("R1.KIF",
        card("IDENT", {1, 1, 3, 0}) + date("        FIRST") + beam(101, 1, 2) + endCard());
  write("R2.KIF",
        card("IDENT", {1, 1, 3, 0}) + date("        SECOND") + beam(101, 1, 2) + endCard());
  ASSERT_EQ(run("READ KIF ' ' R1 ALL"), 0) << output.text();
  ASSERT_EQ(run("MERGE KIF ' ' R2 ALL"), 0) << output.text();
  ASSERT_EQ(run("WRITE KIF ' ' OUT ALL"), 0) << output.text();
  const std::string text = read("OUT.KIF"), dates = date("        FIRST") + date("        SECOND");
  // Searched as one piece: the date of the merged file must stand directly behind that of the
  // first.
  const std::size_t at = text.find(dates);
  ASSERT_NE(at, text.npos) << text;
  // Four lines, whose times, dates and names of computer and user differ from run to run and are
  // matched by their form and width alone.
  const std::regex identification(
      R"(DATE      1\.00000000E\+00  0\.00000000E\+00  4\.00000000E\+00  7\.20000000E\+01\n)"
      R"( {8}DATE:     \d\d-[A-Z]{3}-\d{4}         TIME:         \d\d:\d\d:\d\d {12}\n)"
      R"( {8}PROGRAM:  KAVEL QUANDEL       VERSION:      8\.4-00 \d\d-[A-Z]{3}-\d{4}  \n)"
      R"( {8}COMPUTER: .{20}INSTALLATION: .{20}\n)"
      R"( {8}USER:     .{20}ACCOUNT:      .{20}\n)");
  // The match has to begin right behind the two dates, so nothing may stand in between.
  EXPECT_TRUE(std::regex_search(text.substr(at + dates.size()), identification,
                                std::regex_constants::match_continuous))
      << text;
}

}  // namespace
}  // namespace quandel
