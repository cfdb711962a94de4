// COPY of models, and what results mean there.
#include "database/results/delete_records.h"
#include "operations/copy/copy_test_files.h"
#include "operations/copy/result_case_names.h"

namespace quandel {
namespace {

class ModelCopyTest : public CopyRuns {};

// Both files use number 1 for different definitions. Once the comparison is off, the source's
// definition must get the free number 2, and the copied displacements must refer to it.
TEST_F(ModelCopyTest, ValuesKeepTheirMeaningWhenDescriptionsAreNotCompared) {
  storeModels();
  // Definition 1 is along x in one file and along z in the other one.
  store(destination, 2, {{"RDNODRES", {1, 1, 1}}});
  store(source, 2, {{"RDNODRES", {1, 1, 3}}});
  store(destination, 2, staticCase(1, 1, 1, 0.5));
  store(source, 2, staticCase(1, 2, 1, 0.25));
  EXPECT_EQ(set("RESULTCASES 2 1 0 2 1 0 END"), 0) << output.text();
  EXPECT_NE(copy("1 1 RESULTS"), 0) << "they differ";
  // Empty numbers stand for a record that isn't there, so the refused copy wrote no results.
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {2, 1}), Numbers());

  EXPECT_EQ(set("VERIFICATION RDNODRES OFF"), 0) << output.text();
  // The second round has to find definition 2 again instead of adding a third one.
  for (const int times : {1, 2}) {
    EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
    EXPECT_EQ(stored(destination, 2, "RDNODRES", {1}), (Numbers{1, 1, 1}));
    EXPECT_EQ(stored(destination, 2, "RDNODRES", {2}), (Numbers{2, 1, 3}));
    EXPECT_EQ(stored(destination, 2, "RDNODRES", {3}), Numbers()) << times;
    EXPECT_EQ(stored(destination, 2, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.5}));
    // The source's value 0.25 referred to definition 1; here the third number is 2. The value 0.5
    // of the destination's own case still refers to 1.
    EXPECT_EQ(stored(destination, 2, "RVNODDIS", {2, 1}), (Numbers{2, 1, 2, 0.25}));
  }
  // One SET served both copies of the loop, so the switch holds until it is set again.
  EXPECT_EQ(set("VERIFICATION RDNODRES ON"), 0);
}

// Runs COPY three times more after loads alone were asked for: the first brings everything into
// the empty file, the other two must find nothing to add.
TEST_F(ModelCopyTest, EmptyFileReceivesHierarchyAndModels) {
  storeModels(false);
  for (const int superelement : {2, 3}) store(source, superelement, {load(1, 2, 20)});
  store(source, 2, {{"MISOSEL", {1, 2.1e11, 0.3}}, {"BROT", {1, 2}}, {"WBODCON", {1, 1, 5.5}}});
  (void)copy("ALL LOADS");
  EXPECT_FALSE(output.has("Hierarchy structure")) << "loads need a model that is there";
  EXPECT_EQ(copy("ALL ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("Destination file is empty."));
  EXPECT_TRUE(output.has("Hierarchy structure will be copied first."));
  EXPECT_TRUE(output.has("All loads will be copied"));
  EXPECT_TRUE(output.has("1 BROT")) << "nobody knows what it is\n" << output.text();
  EXPECT_TRUE(output.has("1 WBODCON")) << output.text();
  // The record ends with the number of subordinates, 2, and their references 2 and 3. Both need a
  // model of their own, which the loop below looks for.
  EXPECT_EQ(stored(destination, 1, "HIERARCH", {1}), (Numbers{1, 100, 1, 2, 0, 0, 2, 2, 3}));
  for (const int superelement : {2, 3}) {
    EXPECT_EQ(stored(destination, superelement, "GCOORD", {2}), (Numbers{2, 2.5, 0, 0}));
    EXPECT_EQ(stored(destination, superelement, "BNLOAD", {1, 2}), (Numbers{1, 1, 0, 0, 2, 6, 20}));
  }
  // Once more: what is there is not doubled, also what has no references.
  EXPECT_EQ(copy("ALL STRUCTURE"), 0);
  EXPECT_EQ(copy("ALL MODEL"), 0) << output.text();
  EXPECT_TRUE(output.has("No verification errors occurred."));
  EXPECT_EQ(stored(destination, 1, "IDENT", {1}), (Numbers{1, 100, 3, 0}));
  // A second IDENT or MISOSEL record would show that the repeated copies appended instead of
  // recognizing what is there.
  EXPECT_EQ(stored(destination, 1, "IDENT", {2}), Numbers());
  EXPECT_EQ(stored(destination, 2, "MISOSEL", {2}), Numbers());
}

// Also in a nightly COPY of the whole file.
TEST_F(ModelCopyTest, WhatTheDestinationHasIsNotMissing) {
  storeModels();
  // Both files get the same series through one function, so that nothing but the later changes can
  // differ. An ASSERT in here leaves only the lambda, not the test.
  const auto storeSeries = [](int file, double value, const std::string& name) {
    store(file, 2, {{"BROT", {1, 2}}, {"WBODCON", {1, 1, 5.5}}, {"RDSERIES", {1, 1, 2}}});
    ASSERT_EQ(PTAB73("RVORDINA", std::array{2, 2, 0}, 2), 0);
    // With the value 0.5 the two ordinates are 0.5 and 1.
    for (const double step : {1, 2}) store(file, 2, {{"RVORDINA", {1, step, value * step}}});
    ASSERT_EQ(PTXT73("TDSERIES", std::array{1}, 1, name, 1, {}, 0), 0);
    ASSERT_GE(PSEL73(2), 0);
  };
  storeSeries(source, 0.5, "HEAVE");
  storeSeries(destination, 0.5, "HEAVE");
  ASSERT_EQ(copy("ALL ALL"), 0) << output.text();
  EXPECT_FALSE(output.has("NOT COPIED")) << output.text();
  ASSERT_EQ(copy("2 1 ALL"), 0) << output.text();
  EXPECT_FALSE(output.has("NOT COPIED")) << output.text();
  // From here on the source has two ordinates more and another name under the same key, so the
  // final message must count exactly 2 RVORDINA and 1 TDSERIES.
  store(source, 2, {{"RVORDINA", {2, 1, 0.5}}, {"RVORDINA", {2, 2, 1}}});
  int superelement = 2, released = 0;
  ASSERT_FALSE(useSuperelement(source, superelement));
  // The old name is deleted before PITCH is stored under its key 1. Both calls work on the
  // superelement selected just before.
  ASSERT_EQ(DREC73("TDSERIES", released, std::array{1}, 1), 0);
  ASSERT_EQ(PTXT73("TDSERIES", std::array{1}, 1, "PITCH", 1, {}, 0), 0);
  ASSERT_GE(PSEL73(2), 0);
  ASSERT_EQ(copy("ALL ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("2 RVORDINA, 1 TDSERIES")) << output.text();
}

// The top has only superelement 2 below it in this destination, while the source also has 3.
// ModelPlaces::fits compares the subordinates and finds them unequal, so copyHierarchy ends before
// it writes.
TEST_F(ModelCopyTest, HierarchiesAreNotMixed) {
  storeHierarchy(source);
  store(destination, 1,
        {{"IDENT", {1, 100, 3, 0}},
         {"HIERARCH", {1, 100, 1, 2, 0, 0, 1, 2}},
         {"HIERARCH", {2, 11, 1, 1, 0, 1, 0}}});
  EXPECT_EQ(copy("ALL STRUCTURE"), 1);
  EXPECT_TRUE(output.has("The destination has another hierarchy")) << output.text();
  EXPECT_EQ(stored(destination, 1, "HIERARCH", {3}), Numbers()) << "nothing would refer to it";
}

// The superelement above the others has a node, a load and results of its own.
TEST_F(ModelCopyTest, TopSuperelementComesAlong) {
  storeModels(false);
  // The 7.5 moves node 2 away from the 2.5 that the other superelements have, so the check below
  // can't be met by a model of one of them.
  store(source, 1, model(7.5));
  store(source, 1, {load(2, 1, 30)});
  store(source, 1, staticCase(2, 4, 2, 0.5));
  store(source, 2, staticCase(2, 4, 2, 0.25));
  EXPECT_EQ(copy("ALL ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("Use SET COPY RESULTCASES")) << output.text();
  // Without chosen result cases the results stay behind and are counted: two superelements with
  // displacements of two nodes each make 4.
  EXPECT_TRUE(output.has("4 RVNODDIS")) << output.text();
  EXPECT_EQ(stored(destination, 1, "GCOORD", {2}), (Numbers{2, 7.5, 0, 0}));
  EXPECT_EQ(stored(destination, 1, "BNLOAD", {2, 1}), (Numbers{2, 1, 0, 0, 1, 6, 30}));
  // Source case 4 is to become case 5 in the destination.
  EXPECT_EQ(set("RESULTCASES 4 1 0 5 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  // The different values 0.5 and 0.25 show whether results reached the right superelement. The
  // case was number 2 in the source and is the first one here, so the records start with 1, while
  // RDRESREF holds the new case number 5.
  for (const auto& [superelement, value] : {std::pair{1, 0.5}, {2, 0.25}}) {
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, value}));
    EXPECT_EQ(stored(destination, superelement, "RDRESREF", {1}), (Numbers{1, 1, 5, 0, 0, 0}));
  }
}

// Each file has definitions that the other one lacks, and the source has a mass more. Copying
// results may add definitions but not the mass; copying the model then brings the mass without
// adding nodes.
TEST_F(ModelCopyTest, WhatIsMissingComesAlong) {
  storeModels();
  for (const int superelement : {2, 3}) {
    store(source, superelement, {{"BNMASS", {2, 6, 1.5, 1.5, 1.5, 0, 0, 0}}});
    store(source, superelement, {{"RDSTRESS", {1, 1, 2}}, {"RDSTRESS", {2, 1, 3}}});
    store(source, superelement, {{"RDSTRAIN", {1, 1, 2}}});
    store(destination, superelement, {{"RDSTRESS", {1, 1, 2}}, {"RDFORCES", {1, 1, 2}}});
    store(source, superelement, staticCase(1, 1, 1, 0.25));
  }
  EXPECT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDSTRESS", {2}), (Numbers{2, 1, 3}));
  EXPECT_EQ(stored(destination, 2, "RDSTRAIN", {1}), (Numbers{1, 1, 2}));
  EXPECT_EQ(stored(destination, 2, "BNMASS", {2}), Numbers()) << "a model that was not asked for";
  EXPECT_EQ(copy("ALL MODEL"), 0) << output.text();
  for (const int superelement : {2, 3}) {
    EXPECT_EQ(stored(destination, superelement, "BNMASS", {2}),
              (Numbers{2, 6, 1.5, 1.5, 1.5, 0, 0, 0}));
    // The models have nodes 1 and 2. A third one would mean that the nodes were appended once
    // more.
    EXPECT_EQ(stored(destination, superelement, "GCOORD", {3}), Numbers());
  }

  // Names alone are missing now.
  ASSERT_FALSE(useSuperelement(source, 2));
  ASSERT_EQ(PTXT73("TDNODE", std::array{1}, 1, "CORNER", 1, {}, 0), 0);
  ASSERT_GE(PSEL73(2), 0);
  EXPECT_EQ(copy("ALL MODEL"), 0) << output.text();
  CaseName node;
  // readCaseName isn't told a file, so the destination has to be selected first. Both calls answer
  // false when they succeed.
  ASSERT_FALSE(useSuperelement(destination, 2));
  EXPECT_FALSE(readCaseName(1, node, "TDNODE"));
  EXPECT_EQ(node.name, "CORNER");
}

// The node is free along x in one analysis and along z in the other one.
TEST_F(ModelCopyTest, ReactionsKeepTheirMeaningWithOtherSupports) {
  storeModels();
  store(destination, 2, {{"RDNODREA", {1, 1, 1}}, {"RDNODBOC", {1, 1, 1}}});
  store(source, 2, {{"RDNODREA", {1, 1, 3}}, {"RDNODBOC", {1, 1, 3}}});
  store(source, 2, staticCase(1, 1, 1, 0.25));
  store(source, 2, {{"RVNODREA", {1, 1, 1, 1, 9}}});
  store(source, 2, {{"BNBCD", {1, 3, 0, 0, 1}}});
  store(destination, 2, {{"BNBCD", {1, 3, 1, 0, 0}}});
  EXPECT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_FALSE(output.has(" ** ")) << "no error: nothing is missing\n" << output.text();
  EXPECT_EQ(copy("1 1 MODEL"), 0) << output.text();
  // Supports that differ are kept and reported, yet COPY still answers 0.
  EXPECT_TRUE(output.has(" ** NOT COPIED: The destination keeps its boundary conditions."))
      << output.text();
  EXPECT_EQ(stored(destination, 2, "RDNODREA", {2}), (Numbers{2, 1, 3}));
  // The source had {1, 1, 1, 1, 9}. Both references change from 1 to 2, and the value 9 stays.
  EXPECT_EQ(stored(destination, 2, "RVNODREA", {1, 1}), (Numbers{1, 1, 2, 2, 9}));
}

// Nodes and elements are the same: results of steel come to aluminium.
TEST_F(ModelCopyTest, OtherMaterialsSectionsAndSupportsAreNews) {
  storeModels();
  // The cases build on each other: records stored for one case remain in the files, so the
  // expected text grows by one entry each time. In the first case the values differ by 1e4 in
  // 2.1e11, about 5e-8 of it, which is within the tolerance.
  const struct {
    std::string told;
    Row inSource, there;
  } cases[] = {
      {"", {"MISOSEL", {1, 2.1e11, 0.3}}, {"MISOSEL", {1, 2.1000001e11, 0.3}}},
      {"MATERIAL 2", {"MISOSEL", {2, 2.1e11, 0.3}}, {"MISOSEL", {2, 7e10, 0.3}}},
      {"MATERIAL 2, SECTION 4", {"GPIPE", {4, 0.9, 1, 0.05}}, {"GPIPE", {4, 0.94, 1, 0.03}}},
      {"MATERIAL 2, SECTION 4, THICKNESS 1", {"GELTH", {1, 0.01}}, {"GELTH", {1, 0.012}}},
      {"MATERIAL 2, SECTION 4, THICKNESS 1, SUPPORTS",
       {"BNBCD", {1, 6, 1, 1, 1, 0, 0, 0}},
       {"BNBCD", {1, 6, 1, 1, 1, 1, 1, 1}}}};
  store(source, 2, staticCase(1, 1, 1, 0.25));
  ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  for (const auto& [told, inSource, there] : cases) {
    store(source, 2, {inSource});
    store(destination, 2, {there});
    // Results come along in every case: differing properties are news, not a reason to refuse.
    EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
    EXPECT_EQ(output.has("SOURCE AND DESTINATION DIFFER IN:"), !told.empty()) << output.text();
    EXPECT_TRUE(output.has(told)) << output.text();
    EXPECT_EQ(output.has("(SUPERELEMENT 11.1)"), !told.empty()) << output.text();
  }
}

// Cards of Interface Files are filled up with zeros, those of other programs' models are not.
TEST_F(ModelCopyTest, RecordsThatEndEarlierMeanTheSame) {
  storeModels();
  // Stores the same records with or without further zeros at their end. Only the source gets two
  // of them, and this must not count as a difference.
  const auto storeElements = [](int file, std::vector<double> zeros) {
    Rows rows = {{"GELMNT1", {1, 1, 15, 0, 1, 2}},
                 {"GELREF1", {1, 2}},
                 {"GELTH", {1, 0.01}},
                 {"BNMASS", {1, 3, 5, 5, 5}}};
    for (Row& row : rows) row.numbers.insert(row.numbers.end(), zeros.begin(), zeros.end());
    store(file, 2, rows);
  };
  storeElements(source, {0, 0});
  storeElements(destination, {});
  store(source, 2, staticCase(1, 1, 1, 0.25));
  ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_FALSE(output.has("DIFFER IN")) << output.text();

  // But a node more is another element, in whichever file.
  for (const int longer : {source, destination}) {
    // Each direction has its own superelement, so the element refused in the first round can't
    // cause the refusal in the second one.
    const int superelement = longer == source ? 2 : 3;
    for (const int file : {source, destination}) {
      Row element = {"GELMNT1", {2, 2, 15, 0, 1, 2}};
      // One file then has the nodes 1, 2, 1 and the other one 1, 2. The additional number isn't
      // zero, so it can't pass as filling.
      if (file == longer) element.numbers.push_back(1);
      store(file, superelement, {element});
    }
    EXPECT_EQ(copy(longer == source ? "1 1 RESULTS" : "2 2 RESULTS"), 1);
    EXPECT_TRUE(output.has("SET COPY VERIFICATION GELMNT1 OFF END")) << output.text();
  }
  EXPECT_EQ(set("VERIFICATION GELMNT1 OFF END"), 0);
  // The same pair that was refused above goes through once its datatype is no longer verified.
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
}

// An analysis program leaves out sections that nothing uses.
TEST_F(ModelCopyTest, ResultsComeToAModelWithFurtherSections) {
  storeModels();
  store(source, 2, staticCase(1, 1, 1, 0.25));
  store(destination, 2, {{"GPIPE", {4, 0.9, 1, 0.05}}, {"GPIPE", {5, 0.9, 1, 0.05}}});
  store(source, 2, {{"GPIPE", {4, 0.9, 1, 0.05}}});
  ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_FALSE(output.has("DIFFER IN")) << output.text();
  EXPECT_EQ(copy("1 1 MODEL"), 1) << "one of them would stay behind\n" << output.text();
  EXPECT_TRUE(output.has("SET COPY VERIFICATION GPIPE OFF END")) << output.text();
}

// Sets are views of a model. They don't tell what results are.
TEST_F(ModelCopyTest, ResultsComeToAModelWithOtherSets) {
  storeModels();
  store(source, 2, staticCase(1, 1, 1, 0.25));
  // The source has another member in set 1 and a set 2 that the destination lacks.
  store(source, 2, {{"GSETMEMB", {1, 1, 1, 0, 1, 2}}, {"GSETMEMB", {2, 1, 1, 0, 1}}});
  store(destination, 2, {{"GSETMEMB", {1, 1, 1, 0, 2}}});
  ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  ASSERT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_FALSE(output.has(" ** ")) << output.text();
  // Node 2 has twice the 0.25 that staticCase was given.
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {1, 2}), (Numbers{1, 2, 1, 0.5}));
  EXPECT_EQ(copy("1 1 MODEL"), 0);
  EXPECT_TRUE(output.has(" ** NOT COPIED: The destination keeps its sets.")) << output.text();
  // Set 1 still has its single member 2: it was neither replaced nor merged with the source's
  // members 1 and 2.
  EXPECT_EQ(stored(destination, 2, "GSETMEMB", {1, 1, 1}), (Numbers{1, 1, 1, 0, 2}));
}

// Without HIERARCH records ModelPlaces has no parts, and reference 1 counts as the only
// superelement. Its type 7 comes from IDENT, and it is shown as 7.1.
TEST_F(ModelCopyTest, FileWithoutHierarchyIsOneSuperelement) {
  store(source, 1, {{"IDENT", {1, 7, 3, 0}}});
  store(source, 1, model());
  store(source, 1, staticCase(1, 1, 1, 0.25));
  EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("Superelement Type.Index : 7.1  Reference: 1")) << output.text();
  EXPECT_EQ(stored(destination, 1, "GCOORD", {2}), (Numbers{2, 2.5, 0, 0}));
  EXPECT_EQ(stored(destination, 1, "RVNODDIS", {1, 2}), (Numbers{1, 2, 1, 0.5}));
  EXPECT_EQ(stored(destination, 1, "IDENT", {2}), Numbers());
}

TEST_F(ModelCopyTest, RefusedMeansUnchanged) {
  storeModels();
  // Superelement 2 could take the additional mass by itself. Superelement 3 has a node more in the
  // source and is refused, so the mass must not arrive either: all pairs are settled before the
  // first one is written.
  store(source, 2, {{"BNMASS", {2, 6, 1.5, 1.5, 1.5, 0, 0, 0}}});
  store(source, 3, {{"GCOORD", {3, 1, 1, 1}}});
  EXPECT_EQ(copy("ALL MODEL"), 1) << output.text();
  EXPECT_TRUE(output.has("Further COPY processing is refused.")) << output.text();
  EXPECT_TRUE(output.has("The first one: superelement type 12, index 1.")) << output.text();
  EXPECT_EQ(stored(destination, 2, "BNMASS", {2}), Numbers());
}

// The coordinates 250000 and 250001 differ by 4e-6 of their size and pass. The node numbers 200001
// and 200002 differ by about as little, 5e-6, but mean different nodes and must be refused.
TEST_F(ModelCopyTest, ToleranceIsForMeasures) {
  storeModels();
  const auto brace = [](int node) { return Row{"GELMNT1", {500001, 1, 15, 0, 1, double(node)}}; };
  store(destination, 2, {{"GCOORD", {3, 250000, 0, 0}}, brace(200001)});
  store(source, 2, {{"GCOORD", {3, 250001, 0, 0}}, brace(200001)});
  EXPECT_EQ(copy("1 1 MODEL"), 0) << output.text();
  store(destination, 3, {brace(200001)});
  store(source, 3, {brace(200002)});
  EXPECT_EQ(copy("2 2 MODEL"), 1) << output.text();
  EXPECT_TRUE(output.has("Data group not identical : GELMNT1")) << output.text();
}

}  // namespace
}  // namespace quandel
