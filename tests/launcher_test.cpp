// ./quandel on a small house of its own: what a user types must reach the program unchanged, and
// the program that runs must be the one the sources describe.
#include <gtest/gtest.h>
#include <stdlib.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

namespace {

namespace fs = std::filesystem;

// The launcher and the build files are copied into a temporary house whose main program is a few
// lines written by the test. Starting the launcher through a shell builds that program and runs
// it, and its exit status tells which version ran: 7 for the first one, 3 for a later one. Output
// and errors go to files under the same root and are read back after each start. The tests change
// sources, rights or libraries between starts, so the order of their steps matters.
constexpr char PRINTS_ITS_START[] = R"(
#include <filesystem>
#include <iostream>
int main(int count, char** values) {
  std::cout << std::filesystem::current_path().filename().string();
  for (int i = 1; i < count; ++i) std::cout << '|' << values[i];
  return 7;
})";

struct Outcome {
  int status;
  std::string output, errors;
};

class Launcher : public testing::Test {
 protected:
  void SetUp() override {
    // The blanks in the name test the launcher's quoting. mkdtemp writes the final name into the
    // pattern itself, so root is taken from it afterwards.
    std::string pattern = (fs::temp_directory_path() / "quandel launcher XXXXXX").string();
    ASSERT_NE(mkdtemp(pattern.data()), nullptr);
    root = pattern;
    const fs::path sources = QUANDEL_SOURCE_DIR;
    fs::create_directories(root / "house/src");
    fs::create_directories(root / "house/tools");
    fs::create_directories(root / "my models");
    for (const char* name : {"quandel", "CMakeLists.txt", "tools/setup.sh"}) {
      fs::copy_file(sources / name, root / "house" / name);
    }
    writeProgram(PRINTS_ITS_START);
    fs::create_directories(root / "house/build/release");
    std::ofstream(root / "house/build/release/without-libedit");  // nothing is installed here
  }

  void TearDown() override { fs::remove_all(root); }

  void writeProgram(const std::string& text) const {
    std::ofstream(root / "house/src/main.cpp") << text;
  }

  // Calls the launcher from the folder "my models"; the arguments are shell text.
  Outcome start(const std::string& arguments) const {
    // The paths are quoted because of their blanks, while the arguments stay bare so that a test
    // can do its own quoting.
    const std::string command = "cd '" + (root / "my models").string() + "' && ../house/quandel " +
                                arguments + " >'" + (root / "out").string() + "' 2>'" +
                                (root / "err").string() + "'";
    const int status = std::system(command.c_str());
    return {WEXITSTATUS(status), contents("out"), contents("err")};
  }

  // A missing file gives an empty text, just as an empty one does.
  std::string contents(const char* name) const {
    std::ostringstream text;
    text << std::ifstream(root / name).rdbuf();
    return text.str();
  }

  fs::path root;
};

TEST_F(Launcher, PassesFolderArgumentsAndStatusThrough) {
  // The shell takes the single quotes away and leaves the rest as it is. The empty argument shows
  // as two bars in a row, and the star must not become a list of files.
  const std::string arguments = R"('/TITLE=a  "b" $HOME' '' '*' 'back\slash' -- -x)";
  const std::string expected = R"(my models|/TITLE=a  "b" $HOME||*|back\slash|--|-x)";

  const Outcome first = start(arguments);
  EXPECT_EQ(first.output, expected);
  EXPECT_EQ(first.errors, "Building QUANDEL ...\n");
  EXPECT_EQ(first.status, 7);

  const Outcome second = start(arguments);
  EXPECT_EQ(second.output, expected);
  EXPECT_EQ(second.errors, "") << "nothing changed, so nothing is built";
}

TEST_F(Launcher, NeverStartsAProgramOlderThanItsSources) {
  ASSERT_EQ(start("").status, 7);

  writeProgram("int main() { return undeclared; }");
  const Outcome broken = start("");
  // The program from the first build would return 7, so 1 with no output shows that it was not
  // started in place of the broken one.
  EXPECT_EQ(broken.status, 1);
  EXPECT_EQ(broken.output, "");
  EXPECT_NE(broken.errors.find("undeclared"), std::string::npos) << broken.errors;

  writeProgram("int answer(); int main() { return answer(); }");
  // The new file is named in no build file here, so status 3 shows that the build finds added
  // sources by itself.
  std::ofstream(root / "house/src/added.cpp") << "int answer() { return 3; }";
  EXPECT_EQ(start("").status, 3);
}

// An installation belongs to whoever made it; others may not write there, and start it all the
// same.
TEST_F(Launcher, StartsWhatIsThereForThoseWhoMayNotBuild) {
  if (geteuid() != 0) GTEST_SKIP() << "only root can become somebody else";
  const std::string asSomebodyElse = "setpriv --reuid=65534 --regid=65534 --clear-groups ";
  // Changing the user can fail even for root, for example in a container, so a harmless command
  // tries it first.
  if (std::system(("cd / && " + asSomebodyElse + "/bin/bash -c true 2>/dev/null").c_str()) != 0)
    GTEST_SKIP() << "nobody else may start programs here";
  const fs::perms forAll = fs::perms::others_read | fs::perms::others_exec;
  // mkdtemp gives the folder to its owner alone, and others could not even reach the launcher in
  // it.
  fs::permissions(root, forAll, fs::perm_options::add);
  const auto startAsSomebodyElse = [&](const std::string& launcher) {
    const std::string command = "cd / && " + asSomebodyElse + "'" + (root / launcher).string() +
                                "' >'" + (root / "out").string() + "' 2>'" +
                                (root / "err").string() + "'";
    return WEXITSTATUS(std::system(command.c_str()));
  };
  EXPECT_EQ(startAsSomebodyElse("house/quandel"), 1);
  EXPECT_NE(contents("err").find("has not been built"), std::string::npos) << contents("err");

  // With this mask new files are closed to others, so the start by somebody else works only if the
  // launcher opens the rights itself.
  const mode_t before = umask(077);
  ASSERT_EQ(start("").status, 7);
  umask(before);
  EXPECT_EQ(startAsSomebodyElse("house/quandel"), 7);
  EXPECT_EQ(contents("err"), "");

  writeProgram("int main() { return 3; }");
  fs::remove(root / "house/build/release/quandel");  // as while it is being linked
  // Status 7 comes from the earlier program: somebody who cannot build gets that one with a note,
  // even while the freshly linked file is missing.
  EXPECT_EQ(startAsSomebodyElse("house/quandel"), 7);
  EXPECT_NE(contents("err").find("older than its sources"), std::string::npos) << contents("err");

  // A copy outside the house has no sources beside it, and the message must point to a link
  // instead.
  fs::copy_file(root / "house/quandel", root / "quandel");
  EXPECT_EQ(startAsSomebodyElse("quandel"), 1);
  EXPECT_NE(contents("err").find("make a link"), std::string::npos) << contents("err");
}

// CMake remembers where libraries were, also when they were removed since the last build.
TEST_F(Launcher, BuildsWithoutLibrariesThatAreGone) {
  const fs::path libraries = root / "libraries";
  fs::create_directories(libraries / "cairo");
  fs::create_directories(libraries / "X11");
  std::ofstream(libraries / "cairo/cairo.h");
  std::ofstream(libraries / "X11/Xlib.h");
  for (const char* name : {"libcairo.so", "libX11.so"}) {
    // The linker accepts a text file as a library; this one just leads to the C library, so no
    // real cairo or X11 is needed.
    std::ofstream(libraries / name) << "/* an empty script of the linker */ INPUT(-lc)";
  }
  // The shell and CMake below inherit these variables and so find the made-up headers and
  // libraries.
  setenv("CMAKE_INCLUDE_PATH", libraries.c_str(), 1);
  setenv("CMAKE_LIBRARY_PATH", libraries.c_str(), 1);
  fs::create_directories(root / "house/src/platform/desktop");
  std::ofstream(root / "house/src/platform/desktop/module.cpp") << "#include <cairo/cairo.h>\n";
  ASSERT_EQ(start("").status, 7) << contents("err");
  // The module must really have been built with them, or their removal would test nothing.
  ASSERT_TRUE(fs::exists(root / "house/build/release/ready/quandel_desktop.so"));

  fs::remove_all(libraries);
  writeProgram("int main() { return 3; }");
  // Status 3 shows that the changed program was built and started although the remembered paths
  // lead nowhere.
  EXPECT_EQ(start("").status, 3) << contents("err");
}

}  // namespace
