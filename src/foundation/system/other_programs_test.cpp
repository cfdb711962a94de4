#include "foundation/system/other_programs.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "foundation/system/named_entries.h"
#include "foundation/system/program_runner.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

void banner(std::string& name, std::string&, std::string& version, std::string&, std::string&,
            std::string&) {
  name = "QUANDEL";
  version = "V8.4-00 beta";
}
void managerBanner(std::string& name, std::string&, std::string& version, std::string&,
                   std::string&, std::string&) {
  name = "Kavel Manager";
  version = "1.0";
}

// A working folder and a home folder of their own.
class OtherPrograms : public testing::Test {
 protected:
  OtherPrograms() {
    std::filesystem::create_directories(folder + "/home");
    std::filesystem::create_directories(folder + "/work");
    std::filesystem::create_directories(folder + "/suite/bin");
    std::filesystem::current_path(folder + "/work");
    setenv("HOME", (folder + "/home").c_str(), 1);
  }
  ~OtherPrograms() override { std::filesystem::current_path("/"); }
  void write(const std::string& name, const std::string& text) {
    std::ofstream(folder + "/" + name) << text;
  }
  void writeProgram(const std::string& name, const std::string& script) {
    write(name, "#!/bin/sh\n" + script + "\n");
    std::filesystem::permissions(folder + "/" + name, std::filesystem::perms::owner_all);
  }
  const TestFolder ownFolder;
  const std::string folder = ownFolder.path();
};

TEST_F(OtherPrograms, IniValuesComeFromTheUsersOwnFolder) {
  write("home/TOOLS.INI",
        "key=before any section\n; [General]\n[General]\r\n ; key=remark\n Key = \" a = b \"\r\n"
        "off=notfound\n[Other]\nkey=other\nlong=" +
            std::string(400, 'x') + "\n");
  write("work/tools.ini", "[general]\nkey=stranger\nnone=stranger\noff=on\n");
  const struct {
    const char *section, *key;
    std::optional<std::string> value;
  } cases[] = {{"GENERAL", "KEY", " a = b "},
               {"Other", "key", "other"},
               {"Other", "long", std::string(400, 'x')},
               {"General", "off", std::nullopt},
               {"General", "none", std::nullopt}};
  for (const auto& [section, key, value] : cases) {
    EXPECT_EQ(GetIniString(section, key, "tools.ini"), value) << section << " " << key;
  }
  EXPECT_EQ(GetIniString("general", "key", folder + "/work/tools.ini"), "stranger");
}

TEST_F(OtherPrograms, AreFoundInTheSuitesFolders) {
  EXPECT_EQ(GetHomeDir(), std::nullopt);
  EXPECT_EQ(GetBinDir(), std::nullopt);
  EXPECT_EQ(FindProgram(false, "STATUS_MOTIF"), std::nullopt);

  write("home/kavel.ini", "[Kavel]\nKAVEL_HOME=" + folder + "/suite\n");
  EXPECT_EQ(GetBinDir(), folder + "/suite/bin/");
  std::filesystem::create_directories(folder + "/suite/bin/status_motif");
  EXPECT_EQ(FindProgram(false, "STATUS_MOTIF"), std::nullopt);
  writeProgram("suite/bin/viewer", "exit 0");
  EXPECT_EQ(FindProgram(true, "VIEWER"), folder + "/suite/bin/viewer");
  writeProgram("suite/bin/viewer.exe", "exit 0");
  EXPECT_EQ(FindProgram(true, "VIEWER"), folder + "/suite/bin/viewer.exe");
  writeProgram("work/mine", "exit 0");
  setenv("KAVEL_VIEWER", (folder + "/work/mine").c_str(), 1);
  EXPECT_EQ(FindProgram(true, "VIEWER"), folder + "/work/mine");
  EXPECT_EQ(FindProgram(false, "VIEWER"), folder + "/suite/bin/viewer.exe");
}

TEST_F(OtherPrograms, GetOneArgumentAndGiveTheirExitCode) {
  writeProgram("work/tool", "test \"$#:$1\" = \"1:/a b\" && exit 7; exit $#");
  EXPECT_EQ(SpawnProgram("tool", "/a b", false), 7);
  EXPECT_EQ(SpawnProgram(folder + "/work/tool", "", false), 0);
  EXPECT_EQ(SpawnProgram("no-such-tool", "", false), -1);
  RunCommandF("printf '%s' \"" + std::string(2000, 'y') + "\" > out.txt   ");
  EXPECT_EQ(std::filesystem::file_size("out.txt"), 2000u);
}

TEST_F(OtherPrograms, TheStatusListIsToldWhoAsks) {
  EXPECT_EQ(RunStatusList(), 1);
  write("home/vesthall.ini", "[General]\nVESTHALL_HOME=" + folder + "/suite\n");
  // The program is not waited for: it answers through a pipe, which holds the reader up.
  ASSERT_EQ(std::system("mkfifo answer"), 0);
  writeProgram("suite/bin/status", "echo \"$#:$1\" > answer");
  const auto told = [](BannerRoutine routine) {
    EXPECT_EQ(RegNamedEntry(routine, "VERSION_0"), 0);
    EXPECT_EQ(RunStatusList(), 0);
    // To the end: the next answer must not be looked for while this program still has the pipe.
    std::ifstream answer("answer");
    return std::string(std::istreambuf_iterator<char>(answer), {});
  };
  EXPECT_EQ(told(banner), "1:/program=QUANDEL/version=8.4-00\n");
  EXPECT_EQ(told(managerBanner), "0:\n");
}

TEST_F(OtherPrograms, FolderAndAccessQuestions) {
  write("work/data.txt", "");
  EXPECT_EQ(FileAccess("data.txt", "x"), 1);
  EXPECT_EQ(FileAccess("data.txt", "rw"), 1);
  EXPECT_EQ(FileAccess("data.txt", ""), 1);
  EXPECT_EQ(FileAccess("none.txt", ""), 0);
  EXPECT_EQ(FileAccess("", "r"), 0);
  EXPECT_EQ(PathDir("a\\b/c.txt"), "a\\b/");
  EXPECT_EQ(PathDir("c.txt"), std::nullopt);
  EXPECT_EQ(ChangeDir("../home"), 1);
  EXPECT_EQ(std::filesystem::path(GetCurDir().value_or("")).filename(), "home");
  EXPECT_EQ(ChangeDir("nowhere"), 0);
  EXPECT_EQ(ChangeDir(""), 0);
}

TEST_F(OtherPrograms, CallingARegisteredRoutineSetsTheCallStatus) {
  ASSERT_EQ(RegNamedEntry(PlainRoutine([] { setenv("QUANDEL_CALLED", "yes", 1); }), "REFRESH"), 0);
  int status = -1;
  CallRegistered("NOBODY");
  CALSTA(1, status);
  EXPECT_EQ(status, 1);
  CallRegistered("REFRESH   ");
  CALSTA(1, status);
  EXPECT_EQ(status, 0);
  EXPECT_STREQ(std::getenv("QUANDEL_CALLED"), "yes");
}

}  // namespace
}  // namespace quandel
