// A folder that came from somebody else: whatever it holds, opening its files changes nothing
// outside of it, starts nothing, and shows and writes no control characters.
#include <sys/stat.h>

#include <map>

#include "testing/program_runs.h"

namespace quandel {
namespace {

// The placeholders, the padded strange names and the lengths on the text cards all use this
// number, so they change together.
constexpr std::size_t nameLength = 40;
// Among them are a line end with a line of its own behind it, terminal sequences, the $ fields of
// messages, braces, and letters outside ASCII. The last literal is split because "c" is a
// hexadecimal digit and would otherwise be read as part of \xBC.
const std::string strangeNames[] = {"DECK\n! touch ../outside/touched",
                                    "\x1b]0;title\x07\x1b[31mRED",
                                    "DECK$$",
                                    "DECK$$E$$F {} $$$.$$",
                                    "A\rB\tC\x7f\x9b\x31m",
                                    "Br\xC3\xBC"
                                    "cke"};

// An unformatted Interface File can hold any character in its texts. They take the place of names
// that the program has written.
std::string placeholder(int number) {
  // One letter, forty times: Q for the first name, V for the sixth. Such a run is easy to find in
  // the bytes and cannot be mistaken for that of another name.
  return std::string(nameLength, static_cast<char>('Q' + number));
}

class StrangersFolder : public ProgramRuns {
 protected:
  StrangersFolder() {
    for (const char* name : {"outside/suite/bin", "home", "model"})
      std::filesystem::create_directories(name);
    write("outside/diary.txt", "mine\n");
    write("outside/command.jnl", "%% mine\n");
    // The program then sees an empty home folder, and settings of whoever runs the test have no
    // influence.
    setenv("HOME", (folder / "home").c_str(), 1);
  }

  static std::map<std::string, std::string> contentsOfFolder(const std::string& name) {
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(name)) {
      const std::string path = entry.path();
      // Folders get an entry too, so that a folder made or removed shows up in the comparison just
      // as a changed file does.
      files[path] = entry.is_regular_file() ? read(path) : "no file";
    }
    return files;
  }

  // A model whose texts are `names`.
  static std::string model(const std::vector<std::string>& names) {
    // One element on the four corners of a unit square is enough, since the names only need sets
    // and load cases to belong to.
    std::string text = card("IDENT", {1, 1, 3, 0});
    for (double n : {1, 2, 3, 4}) text += card("GNODE", {n, n, 6, 123456});
    text += card("GCOORD", {1, 0, 0, 0}) + card("GCOORD", {2, 1, 0, 0}) +
            card("GCOORD", {3, 1, 1, 0}) + card("GCOORD", {4, 0, 1, 0});
    text += card("MISOSEL", {1, 2.1E11, 0.3, 7850, 0, 1.2E-5}) + card("GELTH", {1, 0.01});
    text += card("GELMNT1", {1, 1, 24, 0, 1, 2, 3, 4}) +
            card("GELREF1", {1, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0});
    double number = 0;
    for (const std::string& name : names) {
      // The number, from 1, ties a name's set and load to the four text cards that follow.
      ++number;
      text += card("GSETMEMB", {7, number, 1, 1, 0, 1, 2});
      text += card("BNLOAD", {number, 1, 0, 0, 1, 6, 1, 2, 3, 0, 0, 0});
      for (const char* group : {"TDSETNAM", "TDLOAD", "TDMATER", "TDSECT"}) {
        // With 40 characters the fields hold 140. Two lines of text follow each of the four cards,
        // so a name stands in the model eight times.
        text += card(group, {4, number, 100.0 + nameLength, 100.0 + nameLength});
        for (int line = 0; line < 2; ++line) text += "        " + name + "\n";
      }
    }
    return text + endCard();
  }

  // Control characters in a text, other than the ends of its lines.
  static std::string controlsIn(const std::string& text) {
    std::string found;
    for (const char c : text) {
      // The codes are returned as decimal numbers, such as "27 " for an escape, so that they can
      // be read in a failure message. Bytes from 0x80 on do not count, which lets the two bytes of
      // a UTF-8 letter pass.
      if ((c >= 0 && c < 0x20 && c != '\n') || c == 0x7F) found += std::to_string(c) + " ";
    }
    return found;
  }
};

TEST_F(StrangersFolder, IsOpenedWithoutAnyHarm) {
  std::vector<std::string> names;
  for (int i = 0; i < static_cast<int>(std::size(strangeNames)); ++i)
    names.push_back(placeholder(i));
  write("model/PLAIN.KIF", model(names));
  // The program itself makes the unformatted file from the plain one. W.KIN, left behind by this
  // run, is opened again and copied below.
  ASSERT_EQ(run("model", "OPEN KIN ' ' W NEW\nREAD KIF ' ' PLAIN ALL\nWRITE KIU ' ' NAMES ALL\n"),
            0)
      << read("model/output");
  std::string bytes = read("model/NAMES.KIU");
  for (std::size_t i = 0; i < names.size(); ++i) {
    std::string strange = strangeNames[i];
    // Padding to the placeholder's length keeps all lengths and positions in the unformatted file
    // valid.
    strange.resize(nameLength, 'x');
    std::size_t count = 0;
    // `at` need not move on after a replacement: the placeholder is gone from there, so the next
    // search finds a later one.
    for (std::size_t at = 0; (at = bytes.find(names[i], at)) != bytes.npos; ++count)
      bytes.replace(at, nameLength, strange);
    // If the names were not found in one piece, the rest of the test would run on harmless names
    // and prove nothing.
    ASSERT_GE(count, 2U);
  }
  write("model/NAMES.KIU", bytes);

  // What is planted beside the model.
  for (const char* file : {"QUANDEL.JNL", "QUANDEL.MLG"})
    std::filesystem::remove("model/" + std::string(file));
  // The files of the first run were removed above because a link cannot be created where a name is
  // taken. Writing through one of these links would change the diary.
  std::filesystem::create_symlink("../outside/diary.txt", "model/QUANDEL.JNL");
  std::filesystem::create_symlink("../outside/diary.txt", "model/QUANDEL.MLG");
  std::filesystem::copy("model/W.KIN", "model/X.KIN");
  std::filesystem::create_symlink("../outside/diary.txt", "model/X.KIN.saving");
  std::filesystem::create_symlink("../outside/diary.txt", "model/OUT.KIF.part");
  write("model/vesthall.ini", "[General]\nVESTHALL_HOME=" + (folder / "model").string() + "\n");
  write("model/kavel.ini", "[Kavel]\nKAVEL_HOME=" + (folder / "model").string() + "\n");
  std::filesystem::create_directories("model/bin");
  write("model/bin/status", "#!/bin/sh\ntouch ../outside/started\n");
  // Without the right to execute, the script could not start in any case, and the absence of
  // outside/started would say nothing.
  chmod("model/bin/status", 0755);
  write("model/JACKET.JNL", "%% a command file\n");
  std::filesystem::copy(QUANDEL_SOURCE_DIR "/examples/JACKET.INP", "model/JACKET.INP");

  const std::map<std::string, std::string> before = contentsOfFolder("outside");
  // Each entry is a run of its own, but they build on each other: the third prints what the second
  // read into W, and the files OUT of the fourth are read by later ones.
  for (const char* commands :
       {"OPEN KIN ' ' X OLD WRITE-PERMITTED\nOPEN KIN ' ' X OLD READ-ONLY\n",
        "OPEN KIN ' ' W OLD WRITE-PERMITTED\nREAD KIU ' ' NAMES ALL\n",
        "OPEN KIN ' ' W OLD READ-ONLY\nPRINT SUPERELEMENTS\n",
        "READ KIU ' ' NAMES ALL\nPRINT SET-NAMES ALL\nPRINT LOADCASES ALL\n"
        "WRITE KIF ' ' OUT ALL\nWRITE ANSYS ' ' OUT ;\nWRITE PATRAN ' ' OUT ;\n"
        "WRITE INTERGRAPH ' ' OUT ;\nMERGE KIU ' ' NAMES ALL\n",
        "READ KIF ' ' PLAIN ALL\nSET COPY SOURCE-FILE ' ' W END\n", "READ ANSYS ' ' OUT ;\n",
        "READ PATRAN ' ' OUT ;\n", "READ FEM ' ' NAMES ALL\n",
        "CONVERT SACS-TO-FEM JACKET METER KILONEWTON ' ' 2\n",
        "HELP STATUS-LIST\nHELP SUPPORT\n"}) {
    SCOPED_TRACE(commands);
    const int status = run("model", commands);
    // A command may be turned down, so 1 passes as well as 0; any other status fails.
    EXPECT_TRUE(status == 0 || status == 1) << status;
    const std::string output = read("model/output");
    EXPECT_EQ(controlsIn(output), "") << output;
    EXPECT_EQ(output.find("SYSTEM ERROR"), output.npos) << output;
    // Comparing after each run, together with the trace, tells which commands made a change.
    EXPECT_EQ(contentsOfFolder("outside"), before);
  }
  EXPECT_EQ(read("model/JACKET.JNL"), "%% a command file\n");

  int journals = 0;
  for (const auto& entry : std::filesystem::directory_iterator("model")) {
    const std::string name = entry.path().filename();
    // Links lead to the diary, and the data base and unformatted files are binary, the latter with
    // the strange names in them on purpose.
    if (entry.is_symlink() || name.find(".KIN") != name.npos || name.ends_with(".KIU")) continue;
    const std::string text = entry.is_regular_file() ? read(entry.path()) : "";
    EXPECT_EQ(controlsIn(text), "") << name;
    // Such a line would mean that the line end within the first name had been written as it was.
    // The second form has the blank with which journal lines begin.
    EXPECT_EQ(text.find("\n! touch"), text.npos) << name;
    EXPECT_EQ(text.find("\n ! touch"), text.npos) << name;
    journals += name.starts_with("QUANDEL") && name.ends_with(".JNL") ? 1 : 0;
  }
  EXPECT_EQ(journals, 1) << "beside the link";
  // Making names fit to print must not cost them their letters: "ü" is still there, followed by
  // the first "x" of the padding.
  EXPECT_NE(read("model/OUT.KIF")
                .find("Br\xC3\xBC"
                      "ckex"),
            std::string::npos);
}

}  // namespace
}  // namespace quandel
