/*
 * Tries the lookup of names, the backup and the splitting of paths on real files in a temporary
 * folder. The names are mostly relative, so the tests rely on that folder being the current one.
 * The files are laid out so that several names differ in case alone, which needs a file system
 * that tells them apart.
 */
#include "platform/file_names.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class FileNames : public TemporaryFolder {};

TEST_F(FileNames, FindTheExactNameElseTheOnlyOneInOtherLetters) {
  std::filesystem::create_directories("Models/deep");
  std::filesystem::create_directories("both");
  write("Models/deep/Beam.dat", "");
  write("Models/deep/twice.DAT", "");
  // Neither this name nor the one above is in capitals, so "TWICE.DAT" stays undecided here, while
  // under TEST the name in capitals decides.
  write("Models/deep/Twice.dat", "");
  write("BOTH.dat", "");
  write("both.dat", "");
  write("Both", "");  // a file, so it cannot be the folder that is meant
  write("both/x", "");
  std::filesystem::create_directories("TEST");
  std::filesystem::create_directories("Test");
  write("TEST/TWICE.DAT", "");
  write("TEST/Twice.dat", "");

  // Where a name isn't found, `path` shows how far the folders were resolved: "MODELS/New.dat"
  // becomes "Models/New.dat", ready to be created, but "NOWHERE" stays as typed. The name with a
  // NUL gets its length, 10, since it would otherwise end after "both.dat".
  const struct {
    std::string name, path;
    bool exists;
  } cases[] = {
      {"Models/deep/Beam.dat", "Models/deep/Beam.dat", true},
      {"MODELS\\DEEP\\BEAM.DAT   ", "Models/deep/Beam.dat", true},
      {"./models//DEEP/../deep/beam.dat", "./Models//deep/../deep/Beam.dat", true},
      {"MODELS/DEEP/TWICE.DAT", "Models/deep/TWICE.DAT", false},  // two such: neither
      {"MODELS/deep/Twice.dat", "Models/deep/Twice.dat", true},
      {"BOTH.dat", "BOTH.dat", true},
      {"BOTH/X", "both/x", true},
      {"test/twice.dat", "TEST/TWICE.DAT", true},  // two such: the one in capitals
      {"test/New.dat", "TEST/New.dat", false},
      {"Test/New.dat", "Test/New.dat", false},
      {"MODELS/New.dat", "Models/New.dat", false},
      {"NOWHERE/New.dat", "NOWHERE/New.dat", false},
      {"MODELS/", "Models/", true},
      {"~", "~", false},
      {"", "", false},
      {"   ", "", false},
      {std::string("both.dat\0x", 10), "", false},
  };
  for (const auto& c : cases) {
    const ResolvedName found = resolveFileName(c.name);
    EXPECT_EQ(found.path, c.path) << c.name;
    EXPECT_EQ(found.exists, c.exists) << c.name;
  }
  // A full path is walked from the root on, so its leading "/" has to survive.
  const std::string full = (folder / "MODELS/DEEP/BEAM.DAT").string();
  EXPECT_EQ(resolveFileName(full).path, (folder / "Models/deep/Beam.dat").string());

  // The folders are found in any case, yet Beam.dat is not taken for the new BEAM.DAT.
  const ResolvedName fresh = resolveNewFileName("MODELS\\DEEP\\BEAM.DAT");
  EXPECT_EQ(fresh.path, "Models/deep/BEAM.DAT");
  EXPECT_FALSE(fresh.exists);
}

TEST_F(FileNames, BackingUpReplacesTheOlderBackupAndTouchesNothingElse) {
  write("MODEL.DAT", "new");
  write("MODEL.DAT.bak", "old");
  write("model.dat", "another");
  EXPECT_EQ(backUpFile("MODEL.DAT"), 0);
  EXPECT_EQ(read("MODEL.DAT.bak"), "new");
  EXPECT_FALSE(std::filesystem::exists("MODEL.DAT"));

  // A second backup in a row must not lose the first one.
  EXPECT_EQ(backUpFile("MODEL.DAT"), 0);  // nothing there: nothing moves
  EXPECT_EQ(read("MODEL.DAT.bak"), "new");
  EXPECT_EQ(read("model.dat"), "another");

  // A backup that cannot be replaced: told, and the file stays.
  std::filesystem::create_directory("model.dat.bak");
  // A file can't be renamed onto a folder, so the error has to come back with the file still in
  // place.
  EXPECT_NE(backUpFile("model.dat"), 0);
  EXPECT_EQ(read("model.dat"), "another");
}

// Both separators count, and the folder keeps its last one as it was typed.
TEST_F(FileNames, HaveAFolderAndAnExtension) {
  EXPECT_EQ(folderOfFile("a/b\\c.dat"), "a/b\\");
  EXPECT_EQ(folderOfFile("c.dat"), "");
  EXPECT_EQ(extensionOfFile("a.b/c.x.dat"), "dat");
  EXPECT_EQ(extensionOfFile("a.b/c"), "");
}

}  // namespace
}  // namespace quandel
