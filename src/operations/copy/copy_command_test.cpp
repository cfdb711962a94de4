#include "operations/copy/copy_command.h"

#include "database/results/delete_records.h"
#include "foundation/messages/run_outcome.h"
#include "operations/copy/cases_underway.h"
#include "operations/copy/copy_settings.h"
#include "operations/copy/copy_test_files.h"
#include "operations/copy/result_case_names.h"
#include "workspace/main_settings.h"
#include "workspace/working_file.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

class CopyCommandTest : public CopyFiles {
 protected:
  int fromSource = source;

  int copy(const std::string& answers) {
    return run(answers, [&] { return COPMEN(fromSource); });
  }
  int set(const std::string& answers) {
    WORKINGFILE.hasData = true;
    WORKINGFILE.mode = writableFile;
    return run(answers, [&] { return SETCOP(fromSource); });
  }
  // Both files have the hierarchy and its two models.
  void storeModels(bool inDestination = true) {
    for (const int file : {source, destination}) {
      if (file == destination && !inDestination) break;
      storeHierarchy(file);
      for (const int superelement : {2, 3}) store(file, superelement, model());
    }
  }
};

TEST_F(CopyCommandTest, ResultCaseGetsNewNumbersAndItsLoads) {
  storeModels();
  for (const int superelement : {2, 3}) {
    store(destination, superelement, {load(1, 1, 10), load(2, 1, 11)});
    store(destination, superelement, staticCase(1, 1, 1, 0.5));
    store(source, superelement, {load(1, 2, 20), load(1, 2, 21)});
    store(source, superelement, staticCase(1, 1, 1, 0.25));
    store(source, superelement, staticCase(2, 4, 1, 0.125));
  }
  EXPECT_EQ(set("RESULTCASES 4 1 0 7 3 0 END"), 0) << output.text();
  EXPECT_TRUE(output.has("Destination resultcase does not exist : 7 3 0")) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_TRUE(output.has("Superelement Type.Index : 11.1  Reference: 2")) << output.text();
  EXPECT_TRUE(output.has("Rename completed."));

  for (const int superelement : {2, 3}) {
    EXPECT_EQ(stored(destination, superelement, "RDRESREF", {2}), (Numbers{2, 3, 7, 0, 0, 0}));
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {2, 1}), (Numbers{2, 1, 1, 0.125}));
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {2, 2}), (Numbers{2, 2, 1, 0.25}));
    // The source's load case 1 lies behind the two of the destination.
    EXPECT_EQ(stored(destination, superelement, "RBLODCMB", {2}), (Numbers{2, 0, 1, 3, 1, 0}));
    EXPECT_EQ(stored(destination, superelement, "BNLOAD", {3, 2}),
              (Numbers{3, 1, 0, 0, 2, 6, 20, 3, 1, 0, 0, 2, 6, 21}));
    EXPECT_EQ(stored(destination, superelement, "BNLOAD", {1, 1}), (Numbers{1, 1, 0, 0, 1, 6, 10}));
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.5}));
  }
  EXPECT_EQ(stored(destination, 1, "RDRESREF", {2}), (Numbers{2, 3, 7, 0, 0, 0}))
      << "the top lists all cases";
  EXPECT_EQ(copy("ALL RESULTS"), 1) << "nothing is asked for any more";
  EXPECT_TRUE(output.has("resultcases have not been defined.")) << output.text();
}

// The user has read another model since, or opened another file; or the source is another one.
TEST_F(CopyCommandTest, WhatWasAskedForEndsWithItsFiles) {
  storeModels();
  store(source, 2, staticCase(1, 1, 1, 0.25));
  store(destination, 2, staticCase(1, 9, 1, 0.5));
  const std::pair<std::string_view, void (*)()> changes[] = {
      {"another model", [] { ++WORKINGMODEL; }},
      {"another source", [] { forgetCopyRequests(true); }}};
  for (const auto& [what, change] : changes) {
    EXPECT_EQ(set("PROTECTION 9 1 0 UNPROTECTED END"), 0) << output.text();
    EXPECT_EQ(set("RESULTCASES 1 1 0 9 1 0 END"), 0) << output.text();
    EXPECT_TRUE(output.has("COPY will overwrite existing data.")) << output.text();
    EXPECT_EQ(set("VERIFICATION GCOORD OFF"), 0) << output.text();
    change();
    EXPECT_EQ(copy("ALL RESULTS"), 1) << what;
    EXPECT_TRUE(VEROFF.empty()) << what;
    EXPECT_TRUE(output.has("resultcases have not been defined.")) << output.text();
    EXPECT_EQ(stored(destination, 2, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.5}));
  }
  VEROFF = {"GCOORD"};
  forgetCopyRequests(false);
  EXPECT_EQ(VEROFF.size(), 1U) << "what is said before the first source is meant for it";
}

TEST_F(CopyCommandTest, CasesThatCameSinceKeepTheirPlace) {
  storeModels();
  store(source, 2, staticCase(1, 1, 1, 0.25));
  EXPECT_EQ(set("RESULTCASES 1 1 0 9 1 0 END"), 0) << output.text();
  store(destination, 2, staticCase(1, 8, 1, 0.5));  // as MERGE or CREATE does
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.5}));
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {2}), (Numbers{2, 1, 9, 0, 0, 0}));
  // What came under the same number is protected like all that is there.
  EXPECT_EQ(set("RESULTCASES 1 1 0 7 1 0 END"), 0) << output.text();
  store(destination, 2, staticCase(3, 7, 1, 0.75));
  store(source, 2, {load(1, 1, 20)});
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_TRUE(output.has("NOT COPIED: Destination was protected.")) << output.text();
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {3, 1}), (Numbers{3, 1, 1, 0.75}));
  EXPECT_TRUE(stored(destination, 2, "BNLOAD", {1, 1}).empty()) << "loads come with results";
}

TEST_F(CopyCommandTest, LoadsComeOnceWithSeveralResultCases) {
  storeModels();
  store(destination, 2, {load(1, 1, 10)});
  store(source, 2, {load(1, 1, 20), load(2, 2, 30)});
  for (const int reference : {1, 2})
    store(source, 2, staticCase(reference, reference, reference, 1));
  for (const std::string number : {"1", "2"}) {
    EXPECT_EQ(set("RESULTCASES " + number + " 1 0 " + number + " 1 0 END"), 0) << output.text();
    EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  }
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {1}), (Numbers{1, 0, 1, 2, 1, 0}));
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {2}), (Numbers{2, 0, 1, 3, 1, 0}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {3, 2}), (Numbers{3, 1, 0, 0, 2, 6, 30}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {4, 1}), Numbers());
  EXPECT_EQ(copy("ALL LOADS"), 0) << "all of them: result cases have a list of their own\n"
                                  << output.text();
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {5, 2}), (Numbers{5, 1, 0, 0, 2, 6, 30}));
}

// The source has load case 1 of both, and load case 3 of neither.
TEST_F(CopyCommandTest, ResultsWithoutTheirLoadsGetNoneOfOthers) {
  storeModels();
  store(destination, 2, {load(1, 1, 10), load(3, 1, 30)});
  store(destination, 2, staticCase(1, 1, 1, 0.5));
  store(source, 2, {load(1, 1, 10)});
  store(source, 2, staticCase(1, 1, 3, 0.25));
  store(source, 2, staticCase(2, 2, 1, 0.25));
  for (const std::string order : {"ALL", "1 1"}) {
    EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
    EXPECT_EQ(copy(order + " RESULTS"), 0) << output.text();
    EXPECT_TRUE(output.has("NOTE: The source lacks the loads of 1 load cases")) << output.text();
    EXPECT_EQ(stored(destination, 2, "RBLODCMB", {1}), (Numbers{1, 0, 1, 4, 1, 0}));
    EXPECT_EQ(stored(destination, 2, "RBLODCMB", {2}), (Numbers{2, 0, 1, 1, 1, 0}));
  }
  // It has them in a superelement that isn't copied.
  store(source, 3, {load(3, 1, 30)});
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {1}), (Numbers{1, 0, 1, 3, 1, 0}));
}

TEST_F(CopyCommandTest, CaseThatIsReplacedTakesAllDescriptionsOfTheNewOne) {
  storeModels();
  // Modes of an eigenvalue analysis: the frequency belongs to the displacements.
  const auto mode = [](int reference, double frequency, double displacement) {
    const double r = reference;
    return Rows{{"RDRESREF", {r, 1, 1, 1, 0, 1, 1, r, frequency}},
                {"RVNODDIS", {r, 1, 1, displacement}}};
  };
  store(destination, 2, mode(1, 0.5, 1));
  store(destination, 2, {{"RVNODVEL", {1, 1, 1, 9}}});
  for (const int reference : {1, 2, 3})
    store(source, 2, mode(reference, 0.125 * reference, 10 * reference));

  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  for (const double r : {1, 2, 3}) {
    const auto at = static_cast<std::int64_t>(r);
    EXPECT_EQ(stored(destination, 2, "RDRESREF", {at}),
              (Numbers{r, 1, 1, 1, 0, 1, 1, r, 0.125 * r}));
    EXPECT_EQ(stored(destination, 2, "RVNODDIS", {at, 1}), (Numbers{r, 1, 1, 10 * r}));
  }
  EXPECT_FALSE(output.has("inconsistent")) << "the top takes over what was replaced";
  EXPECT_EQ(stored(destination, 1, "RDRESREF", {1}), (Numbers{1, 1, 1, 1, 0, 1, 1, 1, 0.125}));
  EXPECT_EQ(stored(destination, 2, "RVNODVEL", {1, 1}), Numbers()) << "the new one has none";
  int superelement = 2;
  ASSERT_FALSE(useSuperelement(destination, superelement));
  std::string name;
  std::vector<std::string> lines;
  int names = 0, count = 0;
  EXPECT_EQ(GTXT73("TDRESREF", std::array{3}, 1, name, names, 4, lines, count), 0);
  EXPECT_EQ(name, "EIGENVALUE     3");
  EXPECT_EQ(lines, std::vector<std::string>{"FREQUENCY  0.37500000E+00"});
}

// Superelement 2 of the source has other kinds of results and fewer nodes with any; 3 has none.
TEST_F(CopyCommandTest, ReplacedCaseGoesWhole) {
  storeModels();
  for (const int superelement : {2, 3}) {
    store(destination, superelement, {{"RDRESREF", {1, 1, 7, 0, 1, 0}}});  // complex
    store(destination, superelement, {{"RVNODDIS", {1, 1, 1, 0.5, 5}}, {"RVNODDIS", {1, 2, 1, 1}}});
    store(destination, superelement,
          {{"RVNODVEL", {1, 2, 1, 9}}, {"WDRESREF", {1, 0, 1, 1, 4, 30}}});
    store(destination, superelement, staticCase(2, 8, 2, 0.75));
    store(destination, superelement,
          {{"RDRESREF", {3, 1, 50, 100, 0, 0}}, {"RDRESCMB", {3, 0, 1, 1, 2, 0}}});
  }
  store(source, 2, {{"RDRESREF", {4, 1, 7, 0, 0, 0}}, {"RVNODDIS", {4, 1, 1, 0.25}}});
  EXPECT_EQ(set("PROTECTION 7 1 0 UNPROTECTED END"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES 7 1 0 7 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {1}), (Numbers{1, 1, 7, 0, 0, 0}));
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.25}));
  for (const int superelement : {2, 3}) {
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {1, 2}), Numbers()) << superelement;
    EXPECT_EQ(stored(destination, superelement, "RVNODVEL", {1, 2}), Numbers()) << superelement;
    EXPECT_EQ(stored(destination, superelement, "WDRESREF", {1}), Numbers()) << superelement;
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {2, 2}), (Numbers{2, 2, 1, 1.5}));
    EXPECT_EQ(stored(destination, superelement, "RDRESCMB", {3}), (Numbers{3, 0, 1, 1, 2, 0}));
  }
  EXPECT_EQ(stored(destination, 3, "RDRESREF", {1}), Numbers()) << "the source has none there";
}

TEST_F(CopyCommandTest, ReplacedLoadCaseGoesWhole) {
  storeModels();
  store(destination, 2, {load(1, 1, 10), load(1, 1, 11), load(1, 2, 12), load(2, 2, 13)});
  store(destination, 2, {{"BGRAV", {1, 0, 0, 0, 0, 0, -9.81}}});
  store(source, 2, {load(3, 1, 20)});
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("LOADCASES 3 1 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {1, 1}), (Numbers{1, 1, 0, 0, 1, 6, 20}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {1, 2}), Numbers());
  EXPECT_EQ(stored(destination, 2, "BGRAV", {1}), Numbers());
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {2, 2}), (Numbers{2, 1, 0, 0, 2, 6, 13}));
}

// In the last superelement the source has records that can't be stored.
TEST_F(CopyCommandTest, CaseThatCannotBeCopiedLeavesWhatItShouldReplace) {
  storeModels();
  for (const int superelement : {2, 3}) {
    store(destination, superelement, staticCase(1, 7, 1, 0.5));
    store(destination, superelement, staticCase(2, 8, 1, 0.75));
    store(source, superelement, staticCase(1, 7, 1, 0.25));
    store(source, superelement, {{"RDRESREF", {2, 1, 8, 0, 0, 0}}});
  }
  int superelement = 3;
  ASSERT_FALSE(useSuperelement(source, superelement));
  ASSERT_EQ(PTAB73("RVNODACC", std::array{0, 0, 0}, 1), 0);
  ASSERT_EQ(storeNumbers("RVNODACC", {5, 1, 1, 1, 9}), 0);
  ASSERT_GE(PSEL73(3), 0);
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES 7 1 0 7 1 0 8 1 0 8 1 0 7 1 0 9 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), -1) << output.text();
  EXPECT_TRUE(output.has("Illegal NREF specified for RVNODACC")) << output.text();
  for (const int each : {2, 3}) {
    EXPECT_EQ(stored(destination, each, "RDRESREF", {1}), (Numbers{1, 1, 7, 0, 0, 0}));
    EXPECT_EQ(stored(destination, each, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.5})) << each;
    EXPECT_EQ(stored(destination, each, "RVNODDIS", {1, 2}), (Numbers{1, 2, 1, 1})) << each;
    EXPECT_EQ(stored(destination, each, "RVNODDIS", {2, 2}), (Numbers{2, 2, 1, 1.5})) << each;
    EXPECT_EQ(stored(destination, each, "RDRESREF", {3}), Numbers()) << "neither is the new one";
  }
  EXPECT_EQ(stored(destination, 1, "RDRESREF", {1}), (Numbers{1, 1, 7, 0, 0, 0}));
}

TEST_F(CopyCommandTest, ValuesKeepTheirMeaningWhenDescriptionsAreNotCompared) {
  storeModels();
  // Definition 1 is along x in one file and along z in the other one.
  store(destination, 2, {{"RDNODRES", {1, 1, 1}}});
  store(source, 2, {{"RDNODRES", {1, 1, 3}}});
  store(destination, 2, staticCase(1, 1, 1, 0.5));
  store(source, 2, staticCase(1, 2, 1, 0.25));
  EXPECT_EQ(set("RESULTCASES 2 1 0 2 1 0 END"), 0) << output.text();
  EXPECT_NE(copy("1 1 RESULTS"), 0) << "they differ";
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {2, 1}), Numbers());

  EXPECT_EQ(set("VERIFICATION RDNODRES OFF"), 0) << output.text();
  for (const int times : {1, 2}) {
    EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
    EXPECT_EQ(stored(destination, 2, "RDNODRES", {1}), (Numbers{1, 1, 1}));
    EXPECT_EQ(stored(destination, 2, "RDNODRES", {2}), (Numbers{2, 1, 3}));
    EXPECT_EQ(stored(destination, 2, "RDNODRES", {3}), Numbers()) << times;
    EXPECT_EQ(stored(destination, 2, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.5}));
    EXPECT_EQ(stored(destination, 2, "RVNODDIS", {2, 1}), (Numbers{2, 1, 2, 0.25}));
  }
  EXPECT_EQ(set("VERIFICATION RDNODRES ON"), 0);
}

TEST_F(CopyCommandTest, EmptyFileReceivesHierarchyAndModels) {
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
  EXPECT_EQ(stored(destination, 1, "IDENT", {2}), Numbers());
  EXPECT_EQ(stored(destination, 2, "MISOSEL", {2}), Numbers());
}

// Also in a nightly COPY of the whole file.
TEST_F(CopyCommandTest, WhatTheDestinationHasIsNotMissing) {
  storeModels();
  const auto storeSeries = [](int file, double value, const std::string& name) {
    store(file, 2, {{"BROT", {1, 2}}, {"WBODCON", {1, 1, 5.5}}, {"RDSERIES", {1, 1, 2}}});
    ASSERT_EQ(PTAB73("RVORDINA", std::array{2, 2, 0}, 2), 0);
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
  store(source, 2, {{"RVORDINA", {2, 1, 0.5}}, {"RVORDINA", {2, 2, 1}}});
  int superelement = 2, released = 0;
  ASSERT_FALSE(useSuperelement(source, superelement));
  ASSERT_EQ(DREC73("TDSERIES", released, std::array{1}, 1), 0);
  ASSERT_EQ(PTXT73("TDSERIES", std::array{1}, 1, "PITCH", 1, {}, 0), 0);
  ASSERT_GE(PSEL73(2), 0);
  ASSERT_EQ(copy("ALL ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("2 RVORDINA, 1 TDSERIES")) << output.text();
}

TEST_F(CopyCommandTest, HierarchiesAreNotMixed) {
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
TEST_F(CopyCommandTest, TopSuperelementComesAlong) {
  storeModels(false);
  store(source, 1, model(7.5));
  store(source, 1, {load(2, 1, 30)});
  store(source, 1, staticCase(2, 4, 2, 0.5));
  store(source, 2, staticCase(2, 4, 2, 0.25));
  EXPECT_EQ(copy("ALL ALL"), 0) << output.text();
  EXPECT_TRUE(output.has("Use SET COPY RESULTCASES")) << output.text();
  EXPECT_TRUE(output.has("4 RVNODDIS")) << output.text();
  EXPECT_EQ(stored(destination, 1, "GCOORD", {2}), (Numbers{2, 7.5, 0, 0}));
  EXPECT_EQ(stored(destination, 1, "BNLOAD", {2, 1}), (Numbers{2, 1, 0, 0, 1, 6, 30}));
  EXPECT_EQ(set("RESULTCASES 4 1 0 5 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  for (const auto& [superelement, value] : {std::pair{1, 0.5}, {2, 0.25}}) {
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, value}));
    EXPECT_EQ(stored(destination, superelement, "RDRESREF", {1}), (Numbers{1, 1, 5, 0, 0, 0}));
  }
}

TEST_F(CopyCommandTest, WhatIsMissingComesAlong) {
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
    EXPECT_EQ(stored(destination, superelement, "GCOORD", {3}), Numbers());
  }

  // Names alone are missing now.
  int superelement = 2;
  ASSERT_FALSE(useSuperelement(source, superelement));
  ASSERT_EQ(PTXT73("TDNODE", std::array{1}, 1, "CORNER", 1, {}, 0), 0);
  ASSERT_GE(PSEL73(2), 0);
  EXPECT_EQ(copy("ALL MODEL"), 0) << output.text();
  CaseName node;
  ASSERT_FALSE(useSuperelement(destination, superelement));
  EXPECT_FALSE(readCaseName(1, node, "TDNODE"));
  EXPECT_EQ(node.name, "CORNER");
}

// The node is free along x in one analysis and along z in the other one.
TEST_F(CopyCommandTest, ReactionsKeepTheirMeaningWithOtherSupports) {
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
  EXPECT_TRUE(output.has(" ** NOT COPIED: The destination keeps its boundary conditions."))
      << output.text();
  EXPECT_EQ(stored(destination, 2, "RDNODREA", {2}), (Numbers{2, 1, 3}));
  EXPECT_EQ(stored(destination, 2, "RVNODREA", {1, 1}), (Numbers{1, 1, 2, 2, 9}));
}

// Sets are views of a model. They don't tell what results are.
TEST_F(CopyCommandTest, ResultsComeToAModelWithOtherSets) {
  storeModels();
  store(source, 2, staticCase(1, 1, 1, 0.25));
  store(source, 2, {{"GSETMEMB", {1, 1, 1, 0, 1, 2}}, {"GSETMEMB", {2, 1, 1, 0, 1}}});
  store(destination, 2, {{"GSETMEMB", {1, 1, 1, 0, 2}}});
  ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  ASSERT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_FALSE(output.has(" ** ")) << output.text();
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {1, 2}), (Numbers{1, 2, 1, 0.5}));
  EXPECT_EQ(copy("1 1 MODEL"), 0);
  EXPECT_TRUE(output.has(" ** NOT COPIED: The destination keeps its sets.")) << output.text();
  EXPECT_EQ(stored(destination, 2, "GSETMEMB", {1, 1, 1}), (Numbers{1, 1, 1, 0, 2}));
}

// A force on hull 1 must not pass for one on another hull.
TEST_F(CopyCommandTest, BodiesOfWavesAreThoseOfTheDestinationOrTold) {
  const Rows hull = {{"WBODCON", {1, 1, 5.5}}};
  storeModels();
  for (Rows rows : {staticCase(1, 1, 1, 0.25), Rows{{"W1EXFORC", {1, 1, 70, 80}}}, hull})
    store(source, 2, rows);
  store(source, 2, staticCase(2, 2, 1, 0.5));
  const struct {
    std::string request, told;
    Rows there;
  } cases[] = {{"RESULTCASES 2 1 0 2 1 0 END", "", {}},
               {"RESULTCASES 1 1 0 3 1 0 END", "  * NOTE: The destination lacks", {}},
               {"RESULTCASES 1 1 0 4 1 0 END", "", hull},
               {"RESULTCASES 1 1 0 5 1 0 END",
                " ** NOT COPIED: The results of waves belong to",
                {{"WBODCON", {1, 1, 7.5}}}}};
  for (const auto& [request, told, there] : cases) {
    if (!there.empty()) {
      int released = 0, superelement = 2;
      ASSERT_FALSE(useSuperelement(destination, superelement));
      (void)DREC73("WBODCON", released, std::array{1}, 1);
      store(destination, 2, there);
    }
    ASSERT_EQ(set(request), 0) << output.text();
    EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
    EXPECT_TRUE(output.has(told)) << output.text();
    EXPECT_EQ(output.has("results of waves"), !told.empty()) << output.text();
    EXPECT_EQ(output.has("1 WBODCON"), !told.empty()) << output.text();
    ASSERT_EQ(set("RESULTCASES CLEAR END"), 0);
  }
}

TEST_F(CopyCommandTest, FileWithoutHierarchyIsOneSuperelement) {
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

TEST_F(CopyCommandTest, RefusalsLeaveTheDestinationAsItWas) {
  storeModels();
  store(source, 2, staticCase(1, 1, 1, 0.25));
  store(destination, 2, staticCase(1, 1, 1, 0.5));
  const auto isUntouched = [&] {
    return stored(destination, 2, "RVNODDIS", {1, 1}) == Numbers{1, 1, 1, 0.5} &&
           stored(destination, 2, "RDRESREF", {2}).empty();
  };
  EXPECT_EQ(copy("ALL RESULTS"), 1);
  EXPECT_TRUE(output.has("Can not copy results, since source & destination"));
  EXPECT_EQ(copy("9"), 1);
  EXPECT_TRUE(output.has("No such source superelement key, key limits = [1,2].")) << output.text();

  // The existing case is protected; the new one cannot be copied since the models differ.
  EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0);
  EXPECT_TRUE(output.has("Destination resultcase is protected,")) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0);
  EXPECT_TRUE(output.has("NOT COPIED: Destination was protected."));
  EXPECT_TRUE(isUntouched());
  EXPECT_EQ(set("RESULTCASES CLEAR 1 1 0 2 1 0 1 1 0 2 1 0 END"), 0);
  EXPECT_TRUE(output.has("cannot copy twice to same destination.")) << output.text();
  EXPECT_EQ(copy("1 2 RESULTS"), 0) << "the models of 2 and 3 are the same";
  EXPECT_TRUE(isUntouched());

  int superelement = 2;
  ASSERT_FALSE(useSuperelement(source, superelement));
  store(source, 2, {{"GCOORD", {3, 1, 1, 1}}});
  EXPECT_EQ(copy("1 1 RESULTS"), 1);
  EXPECT_TRUE(output.has("Number of instances not identical"));
  EXPECT_TRUE(output.has("Number of verification error(s) =")) << output.text();
  EXPECT_TRUE(isUntouched());
  store(destination, 2, {{"GCOORD", {3, 1, 1, 1}}, {"GCOORD", {4, 1, 1, 2}}});
  EXPECT_EQ(copy("1 1 RESULTS"), 1) << "the destination has a node more";
  EXPECT_TRUE(isUntouched());

  fromSource = 0;
  EXPECT_EQ(copy(""), 1);
  EXPECT_TRUE(output.has("ERROR: COPY source file is undefined."));
}

// Answers that follow a refused one are those to questions that aren't asked.
TEST_F(CopyCommandTest, ARefusedCaseShiftsNoAnswers) {
  storeModels();
  for (const int reference : {1, 2})
    store(source, 2, staticCase(reference, reference, reference, 1));
  store(source, 2, {{"RDRESREF", {3, 1, 50, 100, 0, 0}}, {load(1, 1, 10)}, {load(2, 1, 20)}});
  for (const std::string refused : {"92 3 0", "50 1 0"}) {
    EXPECT_EQ(set("RESULTCASES CLEAR " + refused + " 1 1 0 2 1 0|2 1 0 5 1 0 END"), 0);
    const auto& requests = COPYSETTINGS.resultCases.requests;
    ASSERT_EQ(requests.size(), 1U) << output.text();
    EXPECT_EQ(requests[0].source.number, 2);
    EXPECT_EQ(requests[0].wanted.number, 5);
  }
  EXPECT_EQ(set("LOADCASES 9 1 2|1 7 END"), 0) << output.text();
  ASSERT_EQ(COPYSETTINGS.loadCases.requests.size(), 1U) << output.text();
  EXPECT_EQ(COPYSETTINGS.loadCases.requests[0].destination, 7);
}

TEST_F(CopyCommandTest, LoadsAreAppendedOrCopiedCaseByCase) {
  storeModels();
  store(destination, 2, {load(1, 1, 10)});
  store(source, 2, {load(1, 1, 20), load(2, 2, 30)});
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {1, 1}), (Numbers{1, 1, 0, 0, 1, 6, 10}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {2, 1}), (Numbers{2, 1, 0, 0, 1, 6, 20}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {3, 2}), (Numbers{3, 1, 0, 0, 2, 6, 30}));
}

TEST_F(CopyCommandTest, LoadCaseGetsTheNumberThatWasAskedFor) {
  storeModels();
  store(source, 2, {load(1, 1, 20), {"BGRAV", {2, 0, 0, 0, 0, 0, -9.81}}});
  store(destination, 2, {load(1, 1, 10)});
  // The result cases that were asked for are no load cases.
  store(source, 2, staticCase(1, 1, 1, 0.25));
  EXPECT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  EXPECT_EQ(set("LOADCASES 1 7 2 5 1 1 END"), 0) << output.text();
  EXPECT_TRUE(output.has("Destination loadcase is protected,")) << output.text();
  EXPECT_EQ(copy("ALL LOADS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {1, 1}), (Numbers{1, 1, 0, 0, 1, 6, 10}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {7, 1}), (Numbers{7, 1, 0, 0, 1, 6, 20}));
  EXPECT_EQ(stored(destination, 2, "BGRAV", {5}), (Numbers{5, 0, 0, 0, 0, 0, -9.81F}));
}

TEST_F(CopyCommandTest, CasesAreFoundUnderWhateverReferenceASuperelementHasThem) {
  storeModels();
  // Only superelement 3 has case 6, under the reference that case 9 has in the other one.
  store(source, 2, staticCase(1, 5, 1, 0.5));
  store(source, 2, staticCase(2, 9, 1, 0.25));
  store(source, 3, staticCase(1, 5, 1, 5.5));
  store(source, 3, staticCase(2, 6, 1, 6.5));
  store(source, 3, staticCase(3, 9, 1, 9.5));
  EXPECT_EQ(set("RESULTCASES 9 1 0 9 1 0 6 1 0 6 1 0 END"), 0) << output.text();
  EXPECT_FALSE(output.has("not unique")) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.25}));
  EXPECT_EQ(stored(destination, 3, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 9.5}));
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {2, 1}), Numbers());
  EXPECT_EQ(stored(destination, 3, "RVNODDIS", {2, 1}), (Numbers{2, 1, 1, 6.5}));
}

TEST_F(CopyCommandTest, LoadCasesKeepTheirWaves) {
  storeModels();
  const auto wave = [](double number, double direction) {
    return Row{"WDRESREF", {number, 1, 2, 1, 1, direction, 2, 1, 0.5}};
  };
  store(source, 2, staticCase(1, 4, 1, 0.25));
  store(source, 2, {load(1, 1, 10), load(2, 1, 11), wave(1, 0.75)});
  store(destination, 2, {load(1, 1, 20), wave(1, 0.25), wave(2, 0.5)});
  store(destination, 2, staticCase(1, 1, 1, 0.5));

  EXPECT_EQ(set("RESULTCASES 4 1 0 4 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {3}), (Numbers{3, 1, 4, 0, 0, 0}));
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {3}), wave(3, 0.75).numbers);
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {2}), wave(2, 0.5).numbers) << "that of load case 2";

  EXPECT_EQ(set("LOADCASES 2 9 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  EXPECT_TRUE(output.has("Rename not performed.")) << "this one has no wave" << output.text();
}

// Case r has wave r, whose load is case r.
TEST_F(CopyCommandTest, WaveLoadAndResultHaveOneNumber) {
  storeModels();
  const auto wave = [](double number) {
    return Row{"WDRESREF", {number, 1, 1, 1, number, 0.25 * number}};
  };
  for (const double r : {1, 2})
    store(source, 2, {load(r, 1, 10 * r), wave(r), {"W1EXFORC", {1, r, 5 * r}}});
  for (const int r : {1, 2}) store(source, 2, staticCase(r, r, r, r));
  for (const int r : {1, 2, 3}) store(destination, 2, staticCase(r, 10 + r, 7, 0.5));
  store(destination, 2, {load(1, 2, 99)});
  const auto isWhole = [&](int number, int r) {
    EXPECT_EQ(stored(destination, 2, "BNLOAD", {number, 1}),
              (Numbers{double(number), 1, 0, 0, 1, 6, 10.0 * r}));
    EXPECT_EQ(stored(destination, 2, "WDRESREF", {number}).back(), 0.25 * r);
    EXPECT_EQ(stored(destination, 2, "W1EXFORC", {1, number}),
              (Numbers{1, double(number), 5.0 * r}));
  };
  // Load case 7 may still come: results refer to it.
  for (const std::string r : {"1", "2"}) {
    EXPECT_EQ(set("RESULTCASES CLEAR " + r + " 1 0 " + r + " 1 0 END"), 0) << output.text();
    EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
    const int number = 7 + std::stoi(r);
    isWhole(number, std::stoi(r));
    EXPECT_EQ(stored(destination, 2, "RDRESREF", {number})[2], std::stoi(r));
    EXPECT_EQ(stored(destination, 2, "RBLODCMB", {number})[3], number);
  }
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {10, 1}), Numbers()) << "they came once";
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  for (const int r : {1, 2}) isWhole(9 + r, r);
  EXPECT_EQ(set("LOADCASES 1 3 1 7 END"), 0) << output.text();
  EXPECT_TRUE(output.has("Loadcase 3: a wave can't have the number of another resultcase."));
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  isWhole(7, 1);
}

TEST_F(CopyCommandTest, ALoadCaseHasOneNumberWhenSuperelementsAreCopiedOneByOne) {
  storeModels();
  for (const int superelement : {2, 3}) {
    store(destination, superelement, {load(1, 1, 10)});
    store(source, superelement, {load(1, 2, 20), {"WDRESREF", {1, 0, 1, 1, 1, 45}}});
    store(source, superelement, staticCase(1, 4, 1, 0.25));
  }
  EXPECT_EQ(set("RESULTCASES 4 1 0 4 1 0 END"), 0) << output.text();
  for (const std::string pair : {"1 1", "2 2"})
    EXPECT_EQ(copy(pair + " RESULTS"), 0) << output.text();
  for (const int superelement : {2, 3}) {
    EXPECT_EQ(stored(destination, superelement, "RDRESREF", {2}), (Numbers{2, 1, 4, 0, 0, 0}));
    EXPECT_EQ(stored(destination, superelement, "BNLOAD", {2, 2}), load(2, 2, 20).numbers);
    EXPECT_EQ(stored(destination, superelement, "RBLODCMB", {2}), (Numbers{2, 0, 1, 2, 1, 0}));
    EXPECT_EQ(stored(destination, superelement, "WDRESREF", {3}), Numbers());
  }
}

// Tonight's waves have other frequencies than yesterday's, or the same ones.
TEST_F(CopyCommandTest, ForcesStayWithTheFrequencyOfTheirWave) {
  const auto wave = [](double number, double frequency, double force) {
    return Rows{load(int(number), 1, force),
                {"WDRESREF", {number, 1, 1, 2, 1, frequency}},
                {"W1EXFORC", {1, number, force}}};
  };
  storeModels();
  for (const int r : {1, 2}) {
    store(destination, 2, staticCase(r, r, r, r));
    store(destination, 2, wave(r, 0.25 * r, 10 * r));
    store(source, 2, staticCase(r, r, r, 100 + r));
    store(source, 2, wave(r, 0.25 * r, 10 * r));
  }
  store(source, 2, staticCase(3, 3, 7, 103));  // of no wave
  const auto copyOver = [&](const std::string& number, const std::string& place) {
    EXPECT_EQ(set("PROTECTION " + place + " 1 0 UNPROTECTED END"), 0) << output.text();
    EXPECT_EQ(set("RESULTCASES CLEAR " + number + " 1 0 " + place + " 1 0 END"), 0);
    EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
    EXPECT_EQ(stored(destination, 2, "RVNODDIS", {std::stoi(place), 1})[3],
              100 + std::stoi(number));
  };
  const auto expectWave = [&](int number, double frequency, double force) {
    EXPECT_EQ(stored(destination, 2, "WDRESREF", {number}),
              (Numbers{double(number), 1, 1, 2, 1, frequency}));
    EXPECT_EQ(stored(destination, 2, "W1EXFORC", {1, number}), (Numbers{1, double(number), force}));
    EXPECT_EQ(stored(destination, 2, "BNLOAD", {number, 1}), load(number, 1, force).numbers);
  };
  copyOver("2", "2");
  expectWave(2, 0.5, 20);
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {3, 1}), Numbers()) << "they are there";

  int released = 0, superelement = 2;
  ASSERT_FALSE(useSuperelement(source, superelement));
  for (const auto& [name, references] :
       {std::pair{"WDRESREF", std::vector{2}}, {"W1EXFORC", {1, 2}}})
    ASSERT_EQ(DREC73(name, released, references, std::ssize(references)), 0);
  store(source, 2, {{"WDRESREF", {2, 1, 1, 2, 1, 0.75}}, {"W1EXFORC", {1, 2, 20}}});
  copyOver("2", "2");
  for (const int r : {1, 2}) expectWave(r, 0.25 * r, 10 * r);
  const int behind = int(stored(destination, 2, "RBLODCMB", {2})[3]);
  EXPECT_GT(behind, 2);
  expectWave(behind, 0.75, 20);
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {behind}), Numbers());
  copyOver("2", "2");
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {2})[3], behind) << "once is enough";
  expectWave(behind, 0.75, 20);

  copyOver("3", "1");
  expectWave(1, 0.25, 10);  // it belongs to the loads
}

// Nothing but the number tells tonight's waves from yesterday's.
TEST_F(CopyCommandTest, AWaveOfAnotherNumberIsNamedByItsResultCase) {
  storeModels();
  const auto wave = [](double number, double frequency, double analysis) {
    return Rows{{"WDRESREF", {number, 1, 1, 2, 1, frequency}},
                {"W1EXFORC", {1, number, 10 * frequency}},
                {"RDRESREF", {number, 1, number, analysis, 0, 0}},
                {"RVNODDIS", {number, 1, 1, frequency}}};
  };
  for (const int superelement : {2, 3}) {
    for (const double r : {1, 2}) {
      store(destination, superelement, wave(r, 0.25 * r, 2));
      store(destination, superelement, {load(int(r), 1, 10 * r)});
      store(source, superelement, wave(r, 5 * r, 2));
    }
    store(destination, superelement, staticCase(3, 3, 3, 0.5));
    store(destination, superelement, {load(3, 1, 99)});
    store(source, superelement, wave(3, 15, 2));
  }
  // Once for all, once more, and one by one: no wave comes twice.
  for (const std::string order : {"ALL", "ALL", "1 1", "2 2"}) {
    ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    ASSERT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
    ASSERT_EQ(copy(order + " RESULTS"), 0) << output.text();
    for (const double r : {1, 2, 3}) {
      const auto number = static_cast<std::int64_t>(r);
      for (const int superelement : {2, 3}) {
        EXPECT_EQ(stored(destination, superelement, "RBLODCMB", {number}),
                  (Numbers{r, 0, 1, r + 3, 1, 0}));
        EXPECT_EQ(stored(destination, superelement, "WDRESREF", {number + 3}).back(), 5 * r);
        EXPECT_EQ(stored(destination, superelement, "W1EXFORC", {1, number + 3}).back(), 50 * r);
      }
    }
    EXPECT_EQ(stored(destination, 2, "WDRESREF", {2}).back(), 0.5);
    EXPECT_EQ(stored(destination, 2, "WDRESREF", {3}), Numbers()) << "that is a static load";
    EXPECT_EQ(stored(destination, 2, "WDRESREF", {7}), Numbers()) << order;
  }
  // With loads of its own it goes behind them, too.
  for (const int superelement : {2, 3}) store(source, superelement, {load(1, 2, 70)});
  ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  ASSERT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
  ASSERT_EQ(copy("ALL RESULTS"), 0) << output.text();
  const int behind = int(stored(destination, 3, "RBLODCMB", {1}).at(3));
  EXPECT_EQ(stored(destination, 3, "WDRESREF", {behind}).back(), 5);
  EXPECT_EQ(stored(destination, 3, "BNLOAD", {behind, 2}), load(behind, 2, 70).numbers);
}

// Neither file has loads. Result case 1 here has wave 1 by its number; copied cases name load
// case 1.
TEST_F(CopyCommandTest, CasesThatNameAWaveDontTakeItFromItsOwn) {
  const auto wave = [](double number, double force) {
    return Rows{{"WDRESREF", {number, 1, 1, 2, 1, 0.25}},
                {"W1EXFORC", {1, number, force}},
                {"RDRESREF", {number, 1, number, 2, 0, 0}}};
  };
  storeModels();
  store(destination, 2, wave(1, 10));
  store(source, 2, staticCase(2, 2, 1, 0.5));
  EXPECT_EQ(set("RESULTCASES 2 1 0 5 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {2})[2], 5);
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {2}), (Numbers{2, 0, 1, 1, 1, 0}));
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {1}), (Numbers{1, 0, 1, 1, 1, 0}));
  EXPECT_EQ(stored(destination, 2, "W1EXFORC", {1, 1}).back(), 10);
  // The same wave, with other forces.
  store(source, 2, wave(1, 20));
  store(source, 2, {{"RBLODCMB", {1, 0, 1, 1, 1, 0}}});
  EXPECT_EQ(set("RESULTCASES CLEAR 1 1 0 6 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {3})[2], 6);
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {3}), (Numbers{3, 0, 1, 3, 1, 0}));
  EXPECT_EQ(stored(destination, 2, "W1EXFORC", {1, 3}).back(), 20);
}

// As COPY leaves it: result case 1 belongs to wave 3, wave 1 to no result case any more.
TEST_F(CopyCommandTest, ForcesComeFromTheWaveThatAResultCaseRefersTo) {
  storeModels();
  store(source, 2, staticCase(1, 1, 3, 0.5));
  for (const double wave : {1, 3}) {
    store(source, 2,
          {load(int(wave), 1, 10 * wave),
           {"WDRESREF", {wave, 1, 1, 2, 1, 0.25 * wave}},
           {"W1EXFORC", {1, wave, 10 * wave}}});
  }
  const auto expectWave = [&](int number, double wave) {
    EXPECT_EQ(stored(destination, 2, "BNLOAD", {number, 1}), load(number, 1, 10 * wave).numbers);
    EXPECT_EQ(stored(destination, 2, "WDRESREF", {number}).back(), 0.25 * wave);
    EXPECT_EQ(stored(destination, 2, "W1EXFORC", {1, number}),
              (Numbers{1, double(number), 10 * wave}));
  };
  ASSERT_EQ(set("RESULTCASES 1 1 0 1 1 0 END"), 0) << output.text();
  ASSERT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RBLODCMB", {3}).at(3), 3) << "one number again";
  for (const int wave : {1, 3}) expectWave(wave, wave);

  // The loads are there by now; the forces of last night are not.
  int released = 0, superelement = 2;
  ASSERT_FALSE(useSuperelement(source, superelement));
  ASSERT_EQ(DREC73("W1EXFORC", released, std::array{1, 3}, 2), 0);
  store(source, 2, {{"W1EXFORC", {1, 3, 99}}});
  ASSERT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  ASSERT_EQ(set("RESULTCASES CLEAR 1 1 0 1 1 0 END"), 0) << output.text();
  ASSERT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "W1EXFORC", {1, 3}), (Numbers{1, 3, 99}));
  expectWave(1, 1);
}

TEST_F(CopyCommandTest, RefusedMeansUnchanged) {
  storeModels();
  store(source, 2, {{"BNMASS", {2, 6, 1.5, 1.5, 1.5, 0, 0, 0}}});
  store(source, 3, {{"GCOORD", {3, 1, 1, 1}}});
  EXPECT_EQ(copy("ALL MODEL"), 1) << output.text();
  EXPECT_TRUE(output.has("Further COPY processing is refused.")) << output.text();
  EXPECT_TRUE(output.has("The first one: superelement type 12, index 1.")) << output.text();
  EXPECT_EQ(stored(destination, 2, "BNMASS", {2}), Numbers());
}

// The source's top superelement has the hierarchy alone, or lists the cases of the others, too.
TEST_F(CopyCommandTest, SuperelementsThatGetNothingLoseTheReplacedCase) {
  storeModels();
  store(destination, 1, model());
  for (const int superelement : {1, 2, 3}) {
    store(destination, superelement, staticCase(1, 7, 1, 0.5));
    store(destination, superelement, staticCase(2, 8, 1, 0.75));
  }
  for (const int superelement : {2, 3}) {
    store(source, superelement, staticCase(1, 7, 1, 0.25));
    store(source, superelement, staticCase(2, 8, 1, 0.125));
  }
  for (const std::string number : {"7", "8"}) {
    EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    EXPECT_EQ(set("RESULTCASES " + number + " 1 0 " + number + " 1 0 END"), 0) << output.text();
    EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
    EXPECT_TRUE(output.has("What it had in the place of the case goes.")) << output.text();
    const int reference = number == "7" ? 1 : 2;
    EXPECT_EQ(stored(destination, 1, "RVNODDIS", {reference, 1}), Numbers());
    EXPECT_EQ(stored(destination, 1, "RVNODDIS", {2, 1}).empty(), reference == 2);
    EXPECT_EQ(stored(destination, 1, "RDRESREF", {1}), (Numbers{1, 1, 7, 0, 0, 0}));
    if (number == "8") break;
    store(source, 1, model());
    store(source, 1, {{"RDRESREF", {1, 1, 7, 0, 0, 0}}, {"RDRESREF", {2, 1, 8, 0, 0, 0}}});
  }
}

// Superelement 3 lacks the replaced case. Its reference there is the number of another case's wave.
TEST_F(CopyCommandTest, ForcesOfOtherWavesStay) {
  storeModels();
  store(destination, 2, staticCase(5, 7, 1, 0.5));
  store(destination, 3, staticCase(2, 8, 5, 0.5));
  const Rows wave = {{"WDRESREF", {5, 1, 1, 2, 1, 0.25}}, {"W1EXFORC", {1, 5, 70, 80}}};
  store(destination, 3, wave);
  store(source, 2, staticCase(1, 7, 1, 0.25));
  store(source, 2, {{"W1EXFORC", {1, 1, 7, 8}}});
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES 7 1 0 7 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {5, 1}).back(), 0.25) << output.text();
  for (const Row& row : wave)
    EXPECT_FALSE(stored(destination, 3, row.name, {row.name == "WDRESREF" ? 5 : 1, 5}).empty());
}

// Superelements were merged one after the other: 3 has case 7 under another reference, and another
// case under that of case 7.
TEST_F(CopyCommandTest, NoOtherCaseGivesWayWhereReferencesDiffer) {
  storeModels();
  store(destination, 2, staticCase(1, 7, 1, 0.5));
  store(destination, 3, staticCase(4, 7, 1, 0.5));
  for (const int superelement : {2, 3}) store(source, superelement, staticCase(1, 7, 1, 0.25));
  const auto replace = [&](int status) {
    EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    EXPECT_EQ(set("RESULTCASES 7 1 0 7 1 0 END"), 0) << output.text();
    EXPECT_EQ(copy("ALL RESULTS"), status) << output.text();
  };
  replace(0);
  for (const int superelement : {2, 3})
    EXPECT_EQ(stored(destination, superelement, "RVNODDIS", {1, 1}), (Numbers{1, 1, 1, 0.25}));
  EXPECT_EQ(stored(destination, 3, "RDRESREF", {4}), Numbers()) << "it would be there twice";

  store(destination, 2, staticCase(5, 9, 1, 0.5));
  store(destination, 3, staticCase(5, 10, 1, 0.75));
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES 7 1 0 9 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_TRUE(output.has("another case under its reference, 5")) << output.text();
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {5, 1}), (Numbers{5, 1, 1, 0.5}));
  EXPECT_EQ(stored(destination, 3, "RVNODDIS", {6, 1}), (Numbers{6, 1, 1, 0.75}))
      << "it has a reference of its own from now on";
}

// The file is a mixture when an old case can't come back: nothing of the command may be saved.
TEST_F(CopyCommandTest, ACaseThatCannotComeBackEndsTheCommand) {
  storeModels();
  store(destination, 2, staticCase(1, 7, 1, 0.5));
  CasesUnderway cases(resultCasePortion, {{.reference = 1, .wave = 1}}, 1, nullptr);
  ASSERT_EQ(cases.makeRoom(0, 2, true), CasesUnderway::Room::Made);
  cases.noteFailed(0);
  files.close();
  EXPECT_FALSE(cases.settle());
  EXPECT_TRUE(RUNOUTCOME.givesUpCommand);
}

TEST_F(CopyCommandTest, WavesGoOnCounting) {
  storeModels();
  const auto wave = [](double number, double occurrence) {
    return Row{"WDRESREF", {number, 1, 1, 1, occurrence, 45}};
  };
  store(source, 2, {load(1, 1, 10), load(2, 1, 20), wave(1, 1), wave(2, 2)});
  store(destination, 2, {load(1, 1, 30), wave(1, 4)});
  EXPECT_EQ(set("LOADCASES ALL END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {2}), wave(2, 5).numbers);
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {3}), wave(3, 6).numbers);
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("LOADCASES CLEAR 2 1 END"), 0) << output.text();
  EXPECT_EQ(copy("1 1 LOADS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {1}), wave(1, 2).numbers) << "as in the source";
}

// Modes come beside those that are there, and no two take one place.
TEST_F(CopyCommandTest, EachModeHasItsPlace) {
  const auto mode = [](int reference, int run, int number) {
    const double r = reference;
    return Row{"RDRESREF", {r, double(run), 9, 1, 0, 1, 1, double(number), 0.5}};
  };
  storeModels();
  store(destination, 2, {mode(1, 1, 1)});
  store(source, 2, {mode(1, 1, 2), mode(2, 1, 3)});
  store(destination, 3, {{"RDRESREF", {2, 1, 8, 1, 0, 0}}});  // that any mode of case 8 replaces
  store(source, 3, {{"RDRESREF", {3, 1, 8, 1, 0, 1, 1, 1, 0.5}}});
  store(source, 3, {{"RDRESREF", {4, 2, 8, 1, 0, 1, 1, 2, 0.5}}});
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  for (const int r : {1, 3, 4})
    EXPECT_EQ(stored(destination, 2, "RDRESREF", {r}), mode(r, 1, r == 1 ? 1 : r - 1).numbers);
  EXPECT_EQ(stored(destination, 3, "RDRESREF", {2}), (Numbers{2, 1, 8, 1, 0, 1, 1, 1, 0.5}));
  EXPECT_EQ(stored(destination, 3, "RDRESREF", {5}), (Numbers{5, 1, 8, 1, 0, 1, 1, 2, 0.5}));
}

// Two steps want the place of the one that is there: both are refused, and the plain case gets it.
TEST_F(CopyCommandTest, SetCopyTellsWhatCopyOverwrites) {
  const auto step = [](double reference, double run) {
    return Row{"RDRESREF", {reference, run, 1, 5, 0, 1, 2, 1, 0.5}};
  };
  storeModels();
  store(destination, 2, {step(1, 1)});
  store(source, 2, {{"RDRESREF", {1, 1, 1, 0, 0, 0}}, step(2, 2), step(3, 3)});
  EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
  EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
  const bool isOverwritten = output.has("COPY will overwrite existing data.");
  EXPECT_EQ(copy("1 1 RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {2}).empty(), isOverwritten) << output.text();
}

TEST_F(CopyCommandTest, LoadCaseGetsANumberThatNoSuperelementHas) {
  storeModels();
  store(source, 2, {load(1, 1, 20), {"WDRESREF", {1, 0, 1, 1, 1, 45}}});
  store(destination, 2, {load(1, 1, 10), {"WDRESREF", {1, 0, 1, 1, 4, 30}}});
  EXPECT_EQ(set("LOADCASES ALL END"), 0) << output.text();
  EXPECT_TRUE(output.has("Destination loadcase does not exist : 2 5")) << output.text();
  EXPECT_EQ(copy("ALL LOADS"), 0) << output.text();
  EXPECT_TRUE(output.has("NOT COPIED: The superelement has no such case.")) << "the other one";
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {1, 1}), (Numbers{1, 1, 0, 0, 1, 6, 10}));
  EXPECT_EQ(stored(destination, 2, "BNLOAD", {2, 1}), (Numbers{2, 1, 0, 0, 1, 6, 20}));
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {1}), (Numbers{1, 0, 1, 1, 4, 30}));
  EXPECT_EQ(stored(destination, 2, "WDRESREF", {2}), (Numbers{2, 0, 1, 1, 5, 45}));
}

TEST_F(CopyCommandTest, CombinationIsCopiedWhenItsCasesKeepTheirReferences) {
  storeModels();
  for (const int superelement : {2, 3}) {
    store(source, superelement, staticCase(1, 1, 1, 0.25));
    store(source, superelement,
          {{"RDRESREF", {2, 1, 50, 100, 0, 0}}, {"RDRESCMB", {2, 0, 1, 1, 2, 0}}});
  }
  EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
  EXPECT_FALSE(output.has("cannot copy:")) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESCMB", {2}), (Numbers{2, 0, 1, 1, 2, 0}));

  // Behind the two that are there now case 1 would become 3.
  EXPECT_EQ(set("RESULTCASES ALL 7 END"), 0) << output.text();
  EXPECT_TRUE(output.has("cannot copy: 50 1 0")) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {3}), (Numbers{3, 7, 1, 0, 0, 0}));
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {4}), Numbers());
}

// The destination has a case under the reference of the one that the combination adds up: first a
// protected one, then several that can't be told apart from it.
TEST_F(CopyCommandTest, ACombinationNeverAddsUpOtherCases) {
  storeModels();
  store(source, 2, staticCase(1, 1, 1, 0.25));
  store(source, 2, {{"RDRESREF", {2, 1, 50, 100, 0, 0}}, {"RDRESCMB", {2, 0, 1, 1, 2, 0}}});
  store(destination, 2, staticCase(1, 1, 1, 0.5));
  for (const bool isProtected : {true, false}) {
    EXPECT_EQ(set("RESULTCASES ALL 1 END"), 0) << output.text();
    if (!isProtected) {
      EXPECT_EQ(set("PROTECTION ALL UNPROTECTED"), 0) << output.text();
    }
    RUNOUTCOME = {};
    EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
    EXPECT_EQ(RUNOUTCOME.exitStatus, isProtected ? 1 : 0) << output.text();
    EXPECT_EQ(stored(destination, 2, "RDRESCMB", {2}).empty(), isProtected) << output.text();
    EXPECT_EQ(stored(destination, 2, "RDRESREF", {2}).empty(), isProtected);
  }
  int released = 0, superelement = 2;
  ASSERT_FALSE(useSuperelement(destination, superelement));
  for (const int reference : {1, 2})
    ASSERT_GE(DREC73("RDRESREF", released, std::array{reference}, 1), 0);
  ASSERT_GE(DREC73("RDRESCMB", released, std::array{2}, 1), 0);
  for (const double step : {1, 2})
    store(destination, 2, {{"RDRESREF", {step, 1, 1, 1, 0, 1, 2, step, 0.5}}});
  store(source, 2, {{"RDRESREF", {3, 1, 51, 100, 0, 0}}, {"RDRESCMB", {3, 0, 1, 1, 2, 0}}});
  EXPECT_NE(set("RESULTCASES ALL 1 END"), -1) << output.text();
  EXPECT_TRUE(output.has("is not unique  : 1 1 0")) << output.text();
  (void)copy("ALL RESULTS");
  EXPECT_EQ(stored(destination, 2, "RDRESCMB", {3}), Numbers()) << output.text();
}

TEST_F(CopyCommandTest, NamesGoWithTheirCases) {
  storeModels();
  const auto name = [](int file, int superelement, std::string_view group, int reference) {
    CaseName found;
    EXPECT_FALSE(useSuperelement(file, superelement));
    EXPECT_FALSE(readCaseName(reference, found, group));
    return found.name;
  };
  store(source, 2, staticCase(1, 1, 1, 0.25));
  store(destination, 2, {load(1, 1, 10)});
  store(source, 2, {load(1, 1, 20)});
  for (const auto& [group, text] : {std::pair{"TDRESREF", "STILL WATER"}, {"TDLOAD", "WEIGHT"}})
    ASSERT_EQ(PTXT73(group, std::array{1}, 1, text, 1, {}, 0), 0);
  ASSERT_GE(PSEL73(2), 0);
  // Case 2 has its name at the top alone.
  store(source, 2, staticCase(2, 2, 1, 0.25));
  store(source, 1, {{"RDRESREF", {9, 1, 2, 0, 0, 0}}});
  ASSERT_EQ(PTXT73("TDRESREF", std::array{9}, 1, "SWELL", 1, {}, 0), 0);
  ASSERT_GE(PSEL73(1), 0);
  EXPECT_EQ(set("RESULTCASES 1 1 0 3 1 0 2 1 0 4 1 0 END"), 0) << output.text();
  EXPECT_EQ(copy("ALL RESULTS"), 0) << output.text();
  for (const int superelement : {1, 2})
    EXPECT_EQ(name(destination, superelement, "TDRESREF", 2), "SWELL") << superelement;
  EXPECT_EQ(name(destination, 2, "TDRESREF", 1), "STILL WATER");
  EXPECT_EQ(name(destination, 1, "TDRESREF", 1), "STILL WATER");
  EXPECT_EQ(name(destination, 2, "TDLOAD", 2), "WEIGHT");
  EXPECT_EQ(stored(destination, 3, "RDRESREF", {1}), Numbers()) << "the source has none there";
}

TEST_F(CopyCommandTest, ToleranceIsForMeasures) {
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

TEST_F(CopyCommandTest, VerificationAndTolerancesAreSettled) {
  storeModels();
  store(source, 2, {{"GELTH", {1, 0.01}}});
  store(destination, 2, {{"GELTH", {1, 0.0100002}}});
  EXPECT_EQ(copy("1 1 MODEL"), 1);
  EXPECT_TRUE(output.has("Relative tolerance violation")) << output.text();
  EXPECT_TRUE(output.has("Field   3, Source value =")) << output.text();
  EXPECT_EQ(set("VERIFICATION GELTH OFF"), 0);
  EXPECT_EQ(copy("1 1 MODEL"), 0) << output.text();
  EXPECT_EQ(set("VERIFICATION GELTH ON"), 0);
  EXPECT_EQ(set("TOLERANCE 0.0 0.001"), 0);
  EXPECT_EQ(copy("1 1 MODEL"), 0) << output.text();
  EXPECT_FLOAT_EQ(WORKSTATE.relativeTolerance, 0.001F);
}

TEST(CopySettings, DatatypeNamesStandForThemselvesAlone) {
  CapturedOutput output;
  int stars = 3, highest = 2;
  MELDIN(0, stars, highest);
  int off = 0, on = 1, state = 0;
  for (const char* name : {"GCHANR", "GNODE", "GCOORD"}) VERSWT(1, name, off);
  output.clear();
  VERSWT(1, "GNODE", off);
  EXPECT_TRUE(output.lines.empty()) << "it was off already";
  VERSWT(2, "GCHAN", state);
  EXPECT_EQ(state, 1);
  VERSWT(1, "GCHANR", on);
  EXPECT_EQ(VEROFF, (std::vector<std::string>{"GCOORD", "GNODE"}));
}

}  // namespace
}  // namespace quandel
