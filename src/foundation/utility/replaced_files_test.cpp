/*
 * Writes outputs under names that are already taken and compares the whole folder, and what the
 * user was told, with what should be left. The tests go the way of a command, through OPENRF and
 * CLOSRF, instead of calling giveNames themselves. State is shared through RUNNINGOUTPUT, which
 * decides the marks, and FILESOFRUN, which knows what the run has written; both have to be set
 * anew wherever a new run is meant. Tests that depend on marks are skipped on a disk that has
 * none.
 */
#include "foundation/utility/replaced_files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <map>

#include "foundation/messages/message_library.h"
#include "foundation/utility/file_opening.h"
#include "platform/word_files.h"
#include "testing/captured_output.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

constexpr int unit = 31;

// Plays runs of a command within one process. What it captures adds up over all runs of a test, so
// counts of messages are totals and not those of the last night.
class ReplacedFiles : public TemporaryFolder {
 protected:
  ReplacedFiles() {
    // The message library has to be ready first: tellKept says nothing as long as MSGCOM is not
    // initialised.
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    beginRun("WRITE");
  }
  static void beginRun(const std::string& command, const std::string& source = "MODEL.KIF") {
    // The name stays empty, so each file is marked with its own name; a test that writes files for
    // another output sets it after this call.
    RUNNINGOUTPUT = {.command = command, .source = source};
    FILESOFRUN = {};
  }
  static int output(const std::string& name, const std::string& text) {
    // A refusal at opening is handed back like one at closing, so a test can ask for ioReadOnly.
    if (const int opened = OPENRF(unit, "", name, "", "NEW", "FORMATTED"); opened != 0)
      return opened;
    // An ASSERT would not compile here, because it returns without a value.
    EXPECT_EQ(writeLine(unit, text), 0);
    return CLOSRF(unit);
  }
  // In a run of its own.
  static void nightly(const std::string& name, const std::string& text) {
    // Without a new run, the second night would count as a file written several times, which is
    // told in tellWrittenOver.
    beginRun(RUNNINGOUTPUT.command, RUNNINGOUTPUT.source);
    ASSERT_EQ(output(name, text), 0);
  }
  // How many backups the user was told of.
  int named() const {
    const std::string text = told.text();
    int count = 0;
    // A message about several files has these words once, so a group that is kept together counts
    // as one.
    for (std::size_t at = 0; (at = text.find("KEPT AS:", at)) != text.npos; ++at) ++count;
    return count;
  }
  std::map<std::string, std::string> files() const {
    std::map<std::string, std::string> found;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
      std::string text = read(entry.path());
      // Files written through a unit end with a line break and those from write() don't; without
      // this the two could not be compared with the same texts.
      if (text.ends_with('\n')) text.pop_back();
      found[entry.path().filename()] = text;
    }
    return found;
  }
  using Files = std::map<std::string, std::string>;
  const CapturedOutput told;
};

TEST_F(ReplacedFiles, EachNightsOutputReplacesTheOneBeforeWithoutAWord) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  // From the second night on the former file goes to ".bak". The first such backup is no news, as
  // it comes from an output of the same kind, and later ones replace a backup of that kind.
  for (const char* night : {"1", "2", "3", "4"}) nightly("R1.KIF", night);
  EXPECT_EQ(files(), (Files{{"R1.KIF", "4"}, {"R1.KIF.bak", "3"}}));
  EXPECT_EQ(told.text(), "");
}

TEST(OutputKinds, AreToldByCommandInputAndName) {
  // The folder "job4711" is compared as "job0", and so are "job4712" and "job99", but "job" has no
  // number and stays different. The digits of the file name itself count: R1.KIF is not R2.KIF.
  const OutputFacts usual{"WRITE", "/a/job4711/R1.KIF", "OUT"};
  const struct {
    OutputFacts facts;
    bool isSame;
  } cases[] = {
      {usual, true},
      {{"WRITE", "/a/job4712/R1.KIF", "OUT"}, true},
      {{"WRITE", "/a/job99/R1.KIF", "OUT"}, true},
      {{"WRITE", "/a/job/R1.KIF", "OUT"}, false},
      {{"WRITE", "/a/mast4711/R1.KIF", "OUT"}, false},
      {{"WRITE", "/a/job4711/R2.KIF", "OUT"}, false},
      {{"WRITE", "", "OUT"}, false},
      {{"CREATE SERIES", "/a/job4711/R1.KIF", "OUT"}, false},
      {{"WRITE", "/a/job4711/R1.KIF", "GALE"}, false},
  };
  // Asked both ways round, since the answer must not depend on which of the two is the former
  // file.
  for (const auto& [facts, isSame] : cases) {
    EXPECT_EQ(areOfOneKind(usual, facts), isSame) << facts.command << facts.source << facts.name;
    EXPECT_EQ(areOfOneKind(facts, usual), isSame) << facts.command << facts.source << facts.name;
  }
  EXPECT_FALSE(areOfOneKind({}, {})) << "nobody knows whose they are";
}

// An analysis, the user's own copies, an output that was changed.
TEST_F(ReplacedFiles, WhatSomebodyHasMadeStays) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  write("R1.KIF", "analysis");
  // Night 1 moves the analysis to ".bak", which is told because it has no mark. Night 2 may not
  // replace that and takes ".bak2", told as well. Nights 3 and 4 replace ".bak2" with outputs of
  // their own kind, silently.
  for (const char* night : {"1", "2", "3", "4"}) nightly("R1.KIF", night);
  const Files analysis = {{"R1.KIF", "4"}, {"R1.KIF.bak", "analysis"}, {"R1.KIF.bak2", "3"}};
  EXPECT_EQ(files(), analysis);
  EXPECT_EQ(named(), 2) << told.text();

  // Some of these make the backup by hand, others change OUT itself, which then gets to OUT.bak on
  // the next night. Either way "mine" has to be there after four more nights.
  for (const char* copy : {"cp -a OUT OUT.bak", "cp OUT OUT.bak", "mv OUT OUT.bak",
                           "cp -a OUT x; mv x OUT", "echo mine >OUT", "touch -d yesterday OUT"}) {
    SCOPED_TRACE(copy);
    ASSERT_EQ(std::system("rm -f *"), 0);
    nightly("OUT", "mine");
    ASSERT_EQ(std::system(copy), 0);
    for (const char* night : {"2", "3", "4", "5"}) nightly("OUT", night);
    EXPECT_EQ(read("OUT.bak"), "mine\n");
    // The number of files must not grow with the nights.
    EXPECT_LE(files().size(), 4U);
  }
}

// A good result is put back under its name.
TEST_F(ReplacedFiles, ABackupThatGotItsFormerNameIsSomebodys) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  for (const char* back :
       {"mv OUT.bak OUT", "cp -a OUT.bak OUT", "mv OUT x; mv OUT.bak OUT; mv x OUT.bak",
        "mkdir good; mv OUT.bak good/; mv good/OUT.bak OUT"}) {
    SCOPED_TRACE(back);
    ASSERT_EQ(std::system("rm -rf *"), 0);
    // After these, OUT holds "bad" and OUT.bak holds "good"; the commands then bring the good one
    // back in different ways.
    for (const char* night : {"1", "good", "bad"}) nightly("OUT", night);
    ASSERT_EQ(std::system(back), 0);
    for (const char* night : {"4", "5", "6", "7"}) nightly("OUT", night);
    EXPECT_LE(files().size(), 4U);
    // Under which name it survives is left open, as that differs with the way it was put back.
    EXPECT_TRUE(
        std::ranges::any_of(files(), [](const auto& file) { return file.second == "good"; }));
  }
}

// Its input was cut, or had no loads: the last whole one outlives any number of such nights.
TEST_F(ReplacedFiles, ALargerOutputStays) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  // With the line break they have 201, 198 and 191 bytes. A backup gives way to a file that lacks
  // at most a fiftieth of its size: for 201 bytes the limit is 201 - 4 = 197, so "alike" may
  // replace "whole"; for 198 it is 198 - 3 = 195, so "cut" may not replace "alike" and goes to
  // ".bak2".
  const std::string whole(200, 'w'), alike(197, 'a'), cut(190, 'c');
  for (const std::string& text : {alike, whole, alike, cut, cut, cut, cut}) nightly("OUT", text);
  EXPECT_EQ(files(), (Files{{"OUT", cut}, {"OUT.bak", alike}, {"OUT.bak2", cut}}));
  EXPECT_EQ(named(), 1) << told.text();
  // The first of these still sends the last "cut" to ".bak2". From the second on the former file
  // is whole again and large enough for ".bak", so no new name is needed and nothing more is told.
  for (const std::string& text : {whole, whole, whole}) nightly("OUT", text);
  EXPECT_EQ(files(), (Files{{"OUT", whole}, {"OUT.bak", whole}, {"OUT.bak2", cut}}));
  EXPECT_EQ(named(), 1) << told.text();
}

// Each is named once; then no night needs a file more.
// Somebody has put it aside for some nights.
TEST_F(ReplacedFiles, AnOlderOutputReplacesNoNewerOne) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  nightly("OUT", "1");
  ASSERT_EQ(std::system("mv OUT ASIDE"), 0);
  for (const char* night : {"2", "3"}) nightly("OUT", night);
  // This overwrites "3" with "1", and renaming keeps the time of writing. So "1" is older than the
  // "2" in OUT.bak and has to take ".bak2", while "4" is newer and replaces "2" a night later.
  ASSERT_EQ(std::system("mv ASIDE OUT"), 0);
  for (const char* night : {"4", "5"}) nightly("OUT", night);
  EXPECT_EQ(files(), (Files{{"OUT", "5"}, {"OUT.bak", "4"}, {"OUT.bak2", "1"}}));
  EXPECT_EQ(named(), 1) << told.text();
}

TEST_F(ReplacedFiles, ModelsThatTakeOneNameInTurnHaveABackupEach) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  for (const std::string night : {"1", "2", "3", "4", "5"}) {
    for (const std::string model : {"A", "B", "C"}) {
      // The source differs in the name of the file, not in a folder number, so the three are not
      // of one kind.
      beginRun("WRITE", "/models/" + model + ".KIF");
      ASSERT_EQ(output("OUT", model + night), 0);
    }
  }
  // Each former file passes the backups of the other models until it finds its own: A goes to
  // ".bak", B to ".bak2" and C to ".bak3". The last output, C5, has sent B5 away, so the newest
  // backup of C is C4.
  EXPECT_EQ(files(),
            (Files{{"OUT", "C5"}, {"OUT.bak", "A5"}, {"OUT.bak2", "B5"}, {"OUT.bak3", "C4"}}));
  EXPECT_EQ(named(), 3) << told.text();
}

// The superelements of two models have the same names.
TEST_F(ReplacedFiles, WhatBelongsToAnotherOutputIsTold) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  for (const std::string night : {"1", "2", "3"}) {
    // Both models are written in one run, so the shared parts are written twice in it.
    beginRun("WRITE");
    for (const std::string model : {"CALM", "GALE"}) {
      // The parts get the name of their model in their marks. By this a R5H2.KIF of CALM is known
      // from one of GALE.
      RUNNINGOUTPUT.name = model;
      FilesTogether together;
      for (const std::string& name :
           {model + ".KIF", std::string("R5H2.KIF"), std::string("R6H3.KIF")})
        ASSERT_EQ(output(name, model + night), 0);
      ASSERT_EQ(together.keep(), "");
      const bool isTold = told.has("USES CALM GETS FILES OF GALE");
      // The captured text is kept, so once the warning has come in the first night it is found in
      // all later rounds.
      EXPECT_EQ(isTold, night > "1" || model == "GALE") << told.text();
    }
    tellWrittenOver();
  }
  EXPECT_EQ(read("R5H2.KIF.bak"), "CALM3\n");
  EXPECT_EQ(read("R6H3.KIF.bak2"), "GALE2\n");
  // One message for the two parts of CALM that GALE replaces first, and one for the three files
  // that need ".bak2" when CALM is written again. After that each model finds backups of its own
  // kind.
  EXPECT_EQ(named(), 2) << told.text();
  // The parts were written twice in each run, but for another file: their name in the mark is not
  // "R5H2" or "R6H3", so noteWritten leaves them out.
  EXPECT_FALSE(told.has("SEVERAL TIMES")) << told.text();
}

// They can be put back together.
TEST_F(ReplacedFiles, FilesThatBelongTogetherGetBackupsWithOneEnding) {
  if (!diskHasMarks()) GTEST_SKIP() << "files have no marks here";
  write("m.inp", "deck");
  for (const char* night : {"1", "2", "3"}) {
    beginRun("WRITE");
    FilesTogether files;
    ASSERT_EQ(output("m.cdb", night), 0);
    ASSERT_EQ(output("m.inp", night), 0);
    if (night[0] == '1') {
      ASSERT_EQ(output("m.s02", night), 0);
    }
    if (night[0] == '3') {
      // Nothing new takes this name, but the old file goes to its backup along with the others and
      // gets the same ending.
      EXPECT_TRUE(files.withdraw("m.s02"));
    }
    EXPECT_EQ(files.keep(), "");
  }
  // "deck" has no mark and holds m.inp.bak, so from the second night the whole group moves on to
  // ".bak2". That is why there is no m.cdb.bak, although this name was free.
  EXPECT_EQ(files(), (Files{{"m.cdb", "3"},
                            {"m.cdb.bak2", "2"},
                            {"m.inp", "3"},
                            {"m.inp.bak", "deck"},
                            {"m.inp.bak2", "2"},
                            {"m.s02.bak2", "1"}}));
}

TEST_F(ReplacedFiles, TheEndOfARunNamesWhatItHasWrittenSeveralTimes) {
  // All in one run, so this calls output and not nightly, which would forget what was written
  // before.
  for (const char* text : {"1", "2", "3"}) ASSERT_EQ(output("R1.KIF", text), 0);
  ASSERT_EQ(output("R2.KIF", "1"), 0);
  EXPECT_EQ(told.text(), "");
  tellWrittenOver();
  EXPECT_TRUE(told.has("R1.KIF")) << told.text();
  EXPECT_FALSE(told.has("R2.KIF")) << told.text();
}

TEST_F(ReplacedFiles, WithoutMarksTheFirstBackupStays) {
  // Nobody can tell now whose a backup is, so mayBecomeBackup spares the first one in any case and
  // lets ".bak2" and later ones be replaced.
  FILESYSTEMFEATURES.marks = false;
  write("R1.KIF", "analysis");
  for (const char* night : {"1", "2", "3", "4"}) nightly("R1.KIF", night);
  EXPECT_EQ(files(), (Files{{"R1.KIF", "4"}, {"R1.KIF.bak", "analysis"}, {"R1.KIF.bak2", "3"}}));
  EXPECT_EQ(named(), 2) << told.text();
}

TEST_F(ReplacedFiles, ProtectedFilesAreRefusedAlsoForTheAdministrator) {
  write("R1.KIF", "approved");
  // With no write permission for anybody, the file counts as protected before the rights of the
  // user are asked, which would let the administrator through.
  chmod("R1.KIF", 0444);
  EXPECT_EQ(output("R1.KIF", "new"), ioReadOnly);
  EXPECT_EQ(files(), (Files{{"R1.KIF", "approved"}}));
  // Here the file appears and is protected only after opening, so the refusal has to come from
  // closing, before anything is renamed.
  ASSERT_EQ(OPENRF(unit, "", "R2.KIF", "", "NEW", "FORMATTED"), 0);
  write("R2.KIF", "approved meanwhile");
  chmod("R2.KIF", 0444);
  EXPECT_NE(CLOSRF(unit), 0);
  EXPECT_EQ(files(), (Files{{"R1.KIF", "approved"}, {"R2.KIF", "approved meanwhile"}}));
  // A backup, too.
  nightly("OUT", "1");
  nightly("OUT", "2");
  // A protected backup is passed over like one of another kind, and "2" goes to ".bak2".
  chmod("OUT.bak", 0444);
  nightly("OUT", "3");
  EXPECT_EQ(read("OUT.bak"), "1\n");
  EXPECT_EQ(read("OUT.bak2"), "2\n");
}

TEST_F(ReplacedFiles, AColleaguesFileThatOthersMayOnlyReadIsRefused) {
  if (geteuid() != 0) GTEST_SKIP() << "for the administrator alone";
  // Everybody may create and rename files in this folder, so a rename alone would replace OUT in
  // spite of its 0644. The refusal has to come from a look at the file itself.
  std::filesystem::permissions(".", std::filesystem::perms::all);
  write("OUT", "approved");
  chmod("OUT", 0644);
  // A process that has given up the administrator's rights can't take them back, so a child does
  // it and the later tests keep theirs.
  const pid_t child = fork();
  if (child == 0) {
    constexpr uid_t somebody = 4321;
    // The group goes first: once the user is changed, the right to change the group is gone.
    const bool isOther = setgid(somebody) == 0 && setuid(somebody) == 0;
    // _exit leaves without running the test framework's end a second time. Writing OWN shows that
    // the refusal is due to the file and not to the folder.
    _exit(isOther && output("OUT", "new") == ioReadOnly && output("OWN", "new") == 0 ? 0 : 1);
  }
  int status = 1;
  ASSERT_EQ(waitpid(child, &status, 0), child);
  EXPECT_EQ(status, 0);
  EXPECT_EQ(read("OUT"), "approved");
}

TEST_F(ReplacedFiles, ALinkIsWrittenWhereItPoints) {
  std::filesystem::create_directories("disk/deep");
  write("disk/deep/LARGE.KIF", "before");
  // A relative link counts from its own folder, so this leads to disk/deep/LARGE.KIF. R1.KIF gets
  // there over two links, while R2.KIF points to a file that doesn't exist yet.
  std::filesystem::create_symlink("deep/LARGE.KIF", "disk/NEXT.KIF");
  std::filesystem::create_symlink("disk/NEXT.KIF", "R1.KIF");
  std::filesystem::create_symlink("disk/deep/new.KIF", "R2.KIF");
  for (const char* name : {"R1.KIF", "R2.KIF"}) {
    ASSERT_EQ(output(name, "new"), 0);
    EXPECT_TRUE(std::filesystem::is_symlink(name));
    EXPECT_EQ(read(name), "new\n");
  }
  // The backup lies beside the real file, not beside the link.
  EXPECT_EQ(read("disk/deep/LARGE.KIF.bak"), "before");
  EXPECT_FALSE(std::filesystem::exists("R1.KIF.bak"));
  std::filesystem::create_symlink("R3.KIF", "R3.KIF");  // to itself
  EXPECT_NE(output("R3.KIF", "new"), 0);
}

TEST_F(ReplacedFiles, WhenABackupFailsAllIsAsBefore) {
  nightly("a", "1");
  write("b", "2");
  // A folder can't become a backup, so b rules out the numbers 1 to 9 and the whole group has to
  // take ".bak10".
  for (const char* taken : {"", "2", "3", "4", "5", "6", "7", "8", "9"})
    std::filesystem::create_directory(std::string("b.bak") + taken);
  // ".bak10" makes this one too long.
  const std::string longest(250, 'c');
  // With ".part" the name has 255 characters, the usual limit, and can be written; with ".bak10"
  // it has 256, and giving the backup its name fails.
  write(longest, "3");
  FilesTogether together;
  ASSERT_EQ(output("a", "new"), 0);
  ASSERT_EQ(output(longest, "new"), 0);
  ASSERT_EQ(output("b", "new"), 0);
  EXPECT_EQ(together.keep(), longest) << "the one that can't be kept";
  EXPECT_EQ(files()["a"], "1");
  // A backup that was already made for the group is taken back.
  EXPECT_FALSE(std::filesystem::exists("a.bak10"));
  EXPECT_EQ(files()["b"], "2");
  EXPECT_EQ(files()[longest], "3");
  for (const std::string& name : {std::string("a"), std::string("b"), longest})
    EXPECT_FALSE(std::filesystem::exists(name + ".part")) << name;
}

// Another program replaces the file while this one writes.
TEST_F(ReplacedFiles, WhatCameMeanwhileIsKeptToo) {
  ASSERT_EQ(OPENRF(unit, "", "OUT", "", "NEW", "FORMATTED"), 0);
  // The former file is looked at when the new one gets its name, so one that was not there at
  // opening is found as well.
  write("OUT", "of a colleague");
  ASSERT_EQ(CLOSRF(unit), 0);
  EXPECT_EQ(read("OUT.bak"), "of a colleague");
}

TEST_F(ReplacedFiles, AnUnfinishedFileOfAnotherRunIsNeverTaken) {
  for (const bool hasLocks : {true, false}) {
    FILESYSTEMFEATURES.locks = hasLocks;
    ASSERT_EQ(OPENRF(unit, "", "OUT", "", "NEW", "FORMATTED"), 0);
    // Both write to the same name at once, so the second needs an unfinished file of its own. The
    // one closed last has the name in the end.
    ASSERT_EQ(OPENRF(unit + 1, "", "OUT", "", "NEW", "FORMATTED"), 0);
    EXPECT_EQ(writeLine(unit, "first"), 0);
    EXPECT_EQ(writeLine(unit + 1, "second"), 0);
    EXPECT_EQ(CLOSRF(unit + 1), 0);
    EXPECT_EQ(CLOSRF(unit), 0);
    EXPECT_EQ(read("OUT"), "first\n");
    // One that lost its file all the same doesn't give its name to another one.
    ASSERT_EQ(OPENRF(unit, "", "OUT", "", "NEW", "FORMATTED"), 0);
    std::filesystem::remove("OUT.part");
    write("OUT.part", "of somebody else");
    // The file under the unfinished name is no longer the one this unit has written, so closing
    // fails and touches neither OUT nor the other's file.
    EXPECT_NE(CLOSRF(unit), 0);
    EXPECT_EQ(read("OUT"), "first\n");
    EXPECT_EQ(read("OUT.part"), "of somebody else");
    std::filesystem::remove("OUT.part");
  }
  // Without locks, one that was left behind goes after a day.
  write("OUT.part", "left");
  // Locks are still off from the last round, so age alone decides here, and two days are more than
  // the one that is allowed.
  ASSERT_EQ(std::system("touch -d '2 days ago' OUT.part"), 0);
  ASSERT_EQ(output("OUT", "new"), 0);
  FILESYSTEMFEATURES.locks = true;
  EXPECT_FALSE(std::filesystem::exists("OUT.part"));
}

TEST_F(ReplacedFiles, TheAdministratorsOutputBelongsToTheFormerOwner) {
  if (geteuid() != 0) GTEST_SKIP() << "for the administrator alone";
  write("OUT", "of a user");
  ASSERT_EQ(chown("OUT", 4321, 1234), 0);
  // The new output is another file that takes the name, so owner, group and these narrow rights
  // have to be carried over; otherwise the user could lose access to it, or others gain it.
  chmod("OUT", 0600);
  ASSERT_EQ(output("OUT", "by night"), 0);
  struct stat facts = {};
  ASSERT_EQ(stat("OUT", &facts), 0);
  EXPECT_EQ(facts.st_uid, 4321u);
  EXPECT_EQ(facts.st_gid, 1234u);
  EXPECT_EQ(facts.st_mode & 0777, 0600u);
}

}  // namespace
}  // namespace quandel
