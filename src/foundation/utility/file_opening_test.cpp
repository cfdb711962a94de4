/*
 * Opens, writes, closes and renames real files in a temporary folder and looks at what is there
 * afterwards: contents, backups, rights and sizes. The tests share one unit number and often open
 * it again without closing it, which the code under test has to bear. Refusals are checked twice,
 * by the status returned and by the older file being unchanged.
 */
#include "foundation/utility/file_opening.h"

#include <sys/resource.h>

#include "foundation/utility/replaced_files.h"
#include "platform/record_files.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

constexpr int unit = 31;

class FileOpening : public TemporaryFolder {
 protected:
  // Gives the whole name as NAME, with the other two parts empty.
  static int open(std::string_view statusWord, std::string_view name,
                  std::string_view form = "FORMATTED") {
    return OPNFIL(unit, "", name, "", statusWord, form);
  }
  static std::string firstLine() {
    std::string line;
    // A failed read gives a text of its own, so the comparison shows it and not an empty line.
    return readLine(unit, line) == ioSuccess ? line : "(none)";
  }
};

TEST_F(FileOpening, NamesAreJoinedWithoutTheirTrailingBlanksAndNeverCut) {
  std::string name;
  // The two zero bytes behind ".FEM" go like blanks, and a prefix of blanks adds nothing.
  FILNAM("  ", "MODEL   ", std::string_view(".FEM\0\0", 6), name);
  EXPECT_EQ(name, "MODEL.FEM");

  std::string deep;
  // Four folders of 90 letters and a slash make 364 characters, more than one name may have but
  // fine for a path.
  for (int i = 0; i < 4; ++i) deep += std::string(90, static_cast<char>('a' + i)) + "/";
  std::filesystem::create_directories(deep);
  write(deep + "model.fem", "far down\n");
  bool exists = false;
  FILEXS("", deep, "model", ".fem", exists);
  EXPECT_TRUE(exists);
  FILEXS("", deep, "model", ".fe", exists);
  EXPECT_FALSE(exists);
  ASSERT_EQ(OPNFIL(unit, deep, "model", ".fem", "OLD", "FORMATTED"), ioSuccess);
  EXPECT_EQ(firstLine(), "far down");
}

TEST_F(FileOpening, AMissingFileIsCreatedOnlyWhenAskedFor) {
  for (const char* word : {"OLD", "READ", "APPEND"}) {
    EXPECT_EQ(open(word, "new.txt"), ioFileNotFound) << word;
    EXPECT_FALSE(std::filesystem::exists("new.txt")) << word;
  }
  // The blanks behind the word are dropped before it is looked up.
  EXPECT_EQ(open("UNKNOWN  ", "new.txt"), ioSuccess);
  EXPECT_EQ(CLOSUN(unit), ioSuccess);
  EXPECT_TRUE(std::filesystem::exists("new.txt"));
}

TEST_F(FileOpening, ANewFileMovesTheOlderOneAside) {
  // Each round puts the file of the round before into the backup, so the second text is there at
  // the end.
  for (const char* text : {"first", "second", "third"}) {
    ASSERT_EQ(OPNPRT(unit, "", "run", ".log", "NEW"), ioSuccess);
    ASSERT_EQ(writeLine(unit, text), ioSuccess);
    ASSERT_EQ(CLOSUN(unit), ioSuccess);
  }
  EXPECT_EQ(read("run.log"), "third\n");
  EXPECT_EQ(read("run.log.bak"), "second\n");
  // A backup that somebody else has made stays.
  write("run.log.bak", "precious");
  for (const char* text : {"fourth", "fifth"}) {
    // Forgets what this run has written, so that each round stands for a run of its own. The
    // foreign "run.log.bak" is left alone, and "run.log.bak2" is used and then used again.
    FILESOFRUN = {};
    ASSERT_EQ(OPNFIL(unit, "", "run", ".log", "NEW", "FORMATTED"), ioSuccess);
    ASSERT_EQ(writeLine(unit, text), ioSuccess);
    ASSERT_EQ(CLOSUN(unit), ioSuccess);
  }
  EXPECT_EQ(read("run.log.bak"), "precious");
  EXPECT_EQ(read("run.log.bak2"), "fourth\n");
}

// Also before there is a word in it.
TEST_F(FileOpening, ANewFileHasTheRightsOfTheOlderOne) {
  using std::filesystem::perms;
  const auto rights = [](const std::string& name) {
    return static_cast<int>(std::filesystem::status(name).permissions());
  };
  for (const int wanted : {0600, 0660, 0644}) {
    SCOPED_TRACE(wanted);
    write("a.kif", "older");
    std::filesystem::permissions("a.kif", static_cast<perms>(wanted));
    ASSERT_EQ(OPENRF(unit, "", "a", ".kif", "NEW", "FORMATTED"), ioSuccess);
    // Looked at while the file is still being written: waiting until it has its name would leave
    // its contents open to others meanwhile.
    EXPECT_EQ(rights("a.kif.part"), wanted);
    ASSERT_EQ(CLOSRF(unit), ioSuccess);
    EXPECT_EQ(rights("a.kif"), wanted);
    ASSERT_EQ(OPNPRT(unit, "", "a", ".kif", "NEW"), ioSuccess);
    EXPECT_EQ(rights("a.kif"), wanted);
    // The third way to make a file, past OPNFIL and OPENRF, has to hand on the rights as well.
    ASSERT_EQ(openOwnUnit(unit, "a.kif", OlderFile::BackedUp, RecordForm::Formatted), ioSuccess);
    EXPECT_EQ(rights("a.kif"), wanted);
    ASSERT_EQ(CLOSUN(unit), ioSuccess);
  }
}

TEST_F(FileOpening, AFileThatCannotBeWrittenBesideItsOlderOneIsRefused) {
  for (std::size_t length = 245; length <= 257; ++length) {
    const std::string name(length, 'n');
    const int opened = OPENRF(unit, "", name, "", "NEW", "FORMATTED");
    // ".part" takes five characters: 250 + 5 = 255 is just allowed, 251 is refused although the
    // final name alone would fit.
    EXPECT_EQ(opened, length <= 250 ? ioSuccess : ioBadFileName) << length;
    // Also succeeds where the opening has failed and the unit has nothing to close.
    EXPECT_EQ(CLOSRF(unit), ioSuccess);
    // Cut to 255, because asking for a longer name would itself be an error.
    EXPECT_EQ(std::filesystem::exists("./" + name.substr(0, 255)), opened == ioSuccess) << length;
  }
  // No descriptor is left: neither the older file nor what others write there is touched.
  write("a.kif", "older");
  write("a.kif.part", "of another run");
  rlimit before{};
  getrlimit(RLIMIT_NOFILE, &before);
  // With a limit of 0 no further file can be opened, while those already open stay. The hard limit
  // is kept, so that the old value can be set again.
  const rlimit none{0, before.rlim_max};
  setrlimit(RLIMIT_NOFILE, &none);
  const int written = OPENRF(unit, "", "a", ".kif", "NEW", "FORMATTED");
  const int logged = openOwnUnit(unit, "a.kif", OlderFile::BackedUp, RecordForm::Formatted);
  // Set back before anything is compared, since `read` needs a descriptor itself.
  setrlimit(RLIMIT_NOFILE, &before);
  EXPECT_NE(written, ioSuccess);
  EXPECT_NE(logged, ioSuccess);
  EXPECT_EQ(read("a.kif"), "older");
  EXPECT_EQ(read("a.kif.part"), "of another run");
}

TEST_F(FileOpening, APipeKeepsItsName) {
  ASSERT_EQ(std::system("mkfifo out.kif"), 0);
  // Has to be refused before it is opened: opening a pipe for writing may wait until somebody
  // reads.
  EXPECT_EQ(OPENRF(unit, "", "out", ".kif", "NEW", "FORMATTED"), ioFileExists);
  EXPECT_TRUE(std::filesystem::is_fifo("out.kif"));
  EXPECT_FALSE(std::filesystem::exists("out.kif.bak"));
}

TEST_F(FileOpening, AnOlderFileThatCannotBeMovedStaysAndTheOpenFails) {
  // 254 letters and ".bak" make 258, too many for a file name. The older file stays, and opening
  // as new finds it there.
  const std::string longest(254, 'l');  // there is no room for the name of a backup
  write(longest, "precious");
  EXPECT_EQ(open("NEW", longest), ioFileExists);
  EXPECT_EQ(read(longest), "precious");
}

TEST_F(FileOpening, StatusWordsDecideWhereAndWhetherOneMayWrite) {
  write("a.txt", "one\ntwo\n");
  ASSERT_EQ(open("APPEND", "a.txt"), ioSuccess);
  ASSERT_EQ(writeLine(unit, "three"), ioSuccess);
  // The same file once more, on the unit that has it: from its first record.
  ASSERT_EQ(open("OLD", "a.txt"), ioSuccess);
  EXPECT_EQ(firstLine(), "one");
  // The same word as above, but through OPENRF, which makes it read-only; hence the refused write
  // below.
  ASSERT_EQ(OPENRF(unit, "", "a", ".txt", "OLD", "FORMATTED"), ioSuccess);
  EXPECT_EQ(writeLine(unit, "four"), ioReadOnly);
  ASSERT_EQ(CLOSUN(unit), ioSuccess);
  EXPECT_EQ(read("a.txt"), "one\ntwo\nthree\n");

  // The name is given but not used: the text goes elsewhere, and "a.txt" keeps its three lines.
  ASSERT_EQ(open("SCRATCH", "a.txt"), ioSuccess);
  EXPECT_EQ(writeLine(unit, "gone"), ioSuccess);
  ASSERT_EQ(CLOSUN(unit), ioSuccess);
  EXPECT_EQ(read("a.txt"), "one\ntwo\nthree\n");
}

TEST_F(FileOpening, FormWordsGiveTheFormAndTheLongestRecord) {
  // One at the limit of 1024 bytes and one a single byte above it.
  const std::vector<std::byte> fits(1024), tooLong(1025);
  ASSERT_EQ(open("NEW", "a.kiu", "UNFORMATTED=1024"), ioSuccess);
  EXPECT_EQ(writeRecord(unit, fits), ioSuccess);
  EXPECT_EQ(writeRecord(unit, tooLong), ioRecordTooLong);
  ASSERT_EQ(open("NEW", "b.kiu", "IEEE-UNFORMATTED"), ioSuccess);
  EXPECT_EQ(writeRecord(unit, tooLong), ioSuccess);
  ASSERT_EQ(CLOSUN(unit), ioSuccess);
  // The length of the record, four bytes, stands before and behind the data. Without "=" in the
  // form word the same 1025 bytes are accepted.
  EXPECT_EQ(std::filesystem::file_size("b.kiu"), 4u + 1025u + 4u);
}

TEST_F(FileOpening, WordsThatMeanNothingOpenNothing) {
  write("a.txt", "kept");
  // Neither unknown words nor small letters are accepted. The last two cases say NEW with a wrong
  // form, and "kept" proves that the file was not moved aside before the form was judged.
  EXPECT_EQ(open("REPLACE", "a.txt"), ioKeywordError);
  EXPECT_EQ(open("old", "a.txt"), ioKeywordError);
  EXPECT_EQ(open("NEW", "a.txt", "VAX-UNFORMATTED"), ioKeywordError);
  EXPECT_EQ(open("NEW", "a.txt", "FORMATTED=8X"), ioKeywordError);
  EXPECT_FALSE(unitIsOpen(unit));
  EXPECT_EQ(read("a.txt"), "kept");
}

TEST_F(FileOpening, RenamingTellsWhatHappened) {
  write("old.txt", "text");
  write("new.txt", "older");
  EXPECT_EQ(RENFIL("old.txt  ", "new.txt"), 0);
  EXPECT_EQ(read("new.txt"), "text");
  // The first call has taken "old.txt" away, so now there is no such file. A missing folder for
  // the new name is a failure of the renaming itself, -1.
  EXPECT_EQ(RENFIL("old.txt", "new.txt"), 1);
  EXPECT_EQ(RENFIL("new.txt", "no folder/new.txt"), -1);
  EXPECT_EQ(RENFIL(std::string(256, 'a'), "new.txt"), -2);
  EXPECT_EQ(read("new.txt"), "text");
}

TEST(IoStatusText, KnownAndUnknownCodes) {
  std::string text;
  IOSTXT(29, text);
  EXPECT_EQ(text, "    29:FILE NOT FOUND");
  IOSTXT(608, text);
  EXPECT_EQ(text, "   608:NO SPACE LEFT ON DEVICE");
  // 58 lies in a gap of the table between 57 and 59, so the general text comes with the number in
  // six columns.
  IOSTXT(58, text);
  EXPECT_EQ(text, "OPERATING SYSTEM MESSAGE NO.:     58");
}

}  // namespace
}  // namespace quandel
