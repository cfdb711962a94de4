// Foundation, command input and storage together: a small program, started as the real one is,
// that keeps numbers and texts in a data base file and is run by a file of commands.
#include <map>
#include <string>
#include <vector>

#include "cmdinput/choices.h"
#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/value_readers.h"
#include "database/storage/md_files.h"
#include "database/storage/space_allocation.h"
#include "database/storage/start_and_close.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/text_record.h"
#include "database/storage/word_transfer.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/system/arguments.h"
#include "foundation/utility/journal_files.h"
#include "foundation/utility/program_start.h"
#include "platform/record_files.h"
#include "testing/data_file.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

constexpr int inputUnit = 5, logUnit = 6, journalUnit = 28, commandUnit = 29;
constexpr std::int64_t file = 1;

// A name can hold values, a text or both. A count of 0 and an empty `text` mark the part that is
// missing, and show() goes by these two.
struct Area {
  ValuePosition values;
  std::int64_t count = 0;
  HalfWordPosition text;
};

class StorageCommands : public TemporaryFolder {
 protected:
  // The map keeps its names sorted, so show() lists "B" before "NODES" although "B" was stored
  // later; the expected lines rely on that.
  std::map<std::string, Area> areas;  // what was stored, by its name
  std::vector<std::string> shown;

  // The libraries in the order in which the program starts them.
  void start() {
    // The ASSERT macros return without a value, which is why the helpers that use them return
    // void.
    bool started = false;
    PROGST("QUANDEL", "Utility program", "8.4-00", "", "", "04-OCT-2026", "SHORT", started);
    ASSERT_TRUE(started);
    int stars = 3, highest = 2;
    MELDIN(logUnit, stars, highest);
    MSGJNLSET(1, 1);
    CMIINI(3, 2147482624, inputUnit, logUnit);
    INTCLR(4);
    for (auto [name, value] : std::map<std::string, std::int64_t>{{"IPSWAL", -1},
                                                                  {"IPSWCD", -1},
                                                                  {"IPSWMD", -1},
                                                                  {"IPSWSA", -1},
                                                                  {"IW", logUnit},
                                                                  {"LENEXT", 10000000},
                                                                  {"NWR", 4096}}) {
      IDHS00(name, value, 1);
    }
    // NWR begins at 0, so that the check for 4096 below can succeed only with what OPEN00 hands
    // back.
    std::int64_t NCDA = 99, NSF = 0, NWR = 0;
    // Both lists have nine entries, to match the 9 in the call. Unit 31 is the one that openFile()
    // later gives to MAOP02.
    const std::vector<std::int64_t> opened(9, 1), units{31, 0, 0, 0, 0, 0, 0, 0, 0};
    OPEN00(NCDA, 9, NSF, NWR, {}, opened, std::vector<std::int64_t>{10, 20}, units, {});
    ASSERT_EQ(DHSPAR.IERR, 0);
    ASSERT_EQ(NWR, 4096);
    MACL02(file);  // the scratch file of the start gives way to a named one
    ASSERT_EQ(DHSPAR.IERR, 0);
  }

  // A new file needs just a name, an old one a second answer. With "open,,read-o" the name stays
  // at its default MODEL and the second alternative is picked, so that OLD becomes READ. `status`
  // is taken by value because it is changed here.
  void openFile(std::string status) {
    std::string name;
    NXTTXT(name, "MODEL", "FILE NAME");
    if (TRMNAT()) return;
    if (status != "NEW") {
      int protection = 0;
      NXTALT(protection, 1, "PROTECTION", {"WRITE-PERMITTED", "READ-ONLY"});
      if (TRMNAT()) return;
      status = protection == 2 ? "READ" : "OLD";
    }
    std::int64_t NWS = 1;
    // The suffix is added after the answer has been read. The journal therefore holds the plain
    // MODEL, and a run of that journal adds the suffix once, not twice.
    name += ".KIN";
    MAOP02(file, NWS, 31, name, status);
    // The two texts fill the fields of $ in the order of the calls, name first. The test looks for
    // "FILE MODEL.KIN" in the journal.
    MSGPUT("FILE $$$$$$$$$$$$ IS OPEN: $$$$$$$ ");
    MSGSETTXT(name);
    MSGSETTXT(status);
    MSGUSE(asHarmless);
  }

  void storeValues() {
    std::string name;
    int count = 0;
    float first = 0;
    NXTTXT(name, "A", "NAME");
    // The test follows each answer, ahead of the first change to `areas` or the file, so that a
    // command given up half-way leaves nothing behind.
    if (TRMNAT()) return;
    NXTINT(count, 1000, "NUMBER OF VALUES");
    if (TRMNAT()) return;
    NXTREA(first, 0.5F, "FIRST VALUE");
    if (TRMNAT()) return;
    std::vector<double> values;
    // Thirds have no exact binary form, so a loss of digits on the way to the file and back would
    // show. show() repeats this very sum from values[0], which is `first` itself, and may
    // therefore compare without a tolerance.
    for (int i = 0; i < count; ++i) values.push_back(first + i / 3.0);
    std::int64_t target = file;
    // This makes the entry or finds the one that a text has already made, so that "NODES" can own
    // both.
    Area& area = areas[name];
    area.count = count;
    area.values = IAMD03(target, count);
    // The transfer works on a copy, so that area.values stays the start of the area for show() and
    // for the deletion.
    ValuePosition position = area.values;
    MAWT02(file, position, count, values);
  }

  void storeText() {
    std::string name, text;
    NXTTXT(name, "A", "NAME");
    if (TRMNAT()) return;
    NXTTXT(text, "NO TITLE", "TEXT");
    if (TRMNAT()) return;
    // A text takes up the full maximumTextElements, however short it is. show() must read back the
    // same number of elements.
    std::vector<std::int32_t> record(maximumTextElements);
    packText(text, record);
    std::int64_t target = file;
    HalfWordPosition position = areas[name].text = IAMS03(target, maximumTextElements);
    MAWS02(file, position, maximumTextElements, record);
  }

  void show() {
    for (const auto& [name, area] : areas) {
      std::string line = name;
      if (area.count > 0) {
        std::vector<double> values(static_cast<std::size_t>(area.count));
        ValuePosition position = area.values;
        MARD02(file, position, area.count, values);
        for (std::size_t i = 0; i < values.size(); ++i) {
          ASSERT_EQ(values[i], values[0] + static_cast<double>(i) / 3.0);
        }
        line += " " + std::to_string(values.size()) + " from " + std::to_string(values[0]);
      }
      if (area.text) {
        std::vector<std::int32_t> record(maximumTextElements);
        HalfWordPosition position = area.text;
        MARS02(file, position, maximumTextElements, record);
        line += " '" + unpackText(record).text + "'";
      }
      shown.push_back(line);
    }
  }

  // Commands come from the file until it ends; "EXIT" waits on the terminal's unit.
  void run(const std::string& commandFile, const std::string& journal) {
    // The test calls run() twice in one process, so what the first run stored and showed has to go
    // before the second.
    areas.clear();
    shown.clear();
    start();
    write("terminal", "EXIT\n");
    ASSERT_EQ(openUnit(inputUnit, "terminal", OpenMode::ReadOnly, RecordForm::Formatted), 0);
    ASSERT_EQ(openUnit(commandUnit, commandFile, OpenMode::ReadOnly, RecordForm::Formatted), 0);
    ASSERT_EQ(OPNJOU(journalUnit, "", journal, ".JNL", "NEW"), 0);
    ASSERT_EQ(JOUHDR(journalUnit, "QUANDEL", "8.4-00", "04-OCT-2026"), 0);
    SETJNL(journalUnit);
    SETCIF(commandUnit, 99999);
    // NXTCOM gives the place in this list, counted from 1, and the numbers in the loop depend on
    // it: a new command in the middle shifts those behind it. The test's "s-v" fits STORE-VALUES
    // alone, as no other name starts with S and goes on with V after the hyphen.
    const Words commands{"CREATE-FILE", "OPEN-FILE",     "STORE-VALUES", "STORE-TEXT",
                         "SHOW-ALL",    "DELETE-VALUES", "CLOSE-FILE",   "EXIT"};
    for (int command = 0; command != 8 && command != -1;) {
      JNLON();
      NXTCOM(command, "#", commands);
      if (TRMNAT()) continue;
      if (command == 1) openFile("NEW");
      if (command == 2) openFile("OLD");
      if (command == 3) storeValues();
      if (command == 4) storeText();
      if (command == 5) show();
      if (command == 6) {
        std::string name;
        NXTTXT(name, "A", "NAME");
        if (TRMNAT()) continue;
        // The release needs the position and the count, so the entry may be erased only
        // afterwards.
        REMD03(file, areas[name].values, areas[name].count);
        areas.erase(name);
      }
      if (command == 7) MACL02(file);
      ASSERT_EQ(DHSPAR.IERR, 0) << commands[static_cast<std::size_t>(command) - 1];
    }
    JNLOFF();
    WRTLOG();
    EXPECT_EQ(CLSJOU(journalUnit, true), 0);
    // The test's commands end with a model still open. This close comes before the test reads the
    // file's bytes.
    MACL02(0);
    EXPECT_EQ(DHSPAR.IERR, 0);
    EXPECT_EQ(RUNOUTCOME.exitStatus, 0);
    EXPECT_EQ(closeUnit(commandUnit), 0);
    EXPECT_EQ(closeUnit(inputUnit), 0);
    PROGND("QUANDEL");
  }
};

TEST_F(StorageCommands, ACommandFileAndItsJournalMakeTheSameDataBaseFile) {
  StoreNamedArg("RUN-MODE", "BATCH", true);
  // The lines try many ways of writing input: shortened names, small letters, a semicolon that
  // takes the remaining defaults, and answers spread over lines. ", -7" skips the number of
  // values, which stays 1000, and gives the first value. In quotes, '' stands for one quote, and
  // semicolon and comma are part of the text.
  write("commands",
        "%% nobody's comment\n"
        "% a comment for the journal\n"
        "create;\n"
        "st-v nodes 100000 2.5\n"
        "STORE-V 'my loads'\n"
        "\n"
        ", -7\n"
        "s-v gone 5000;\n"
        "st-t nodes 'It''s a Title; with, signs'\n"
        "del gone\n"
        "st-v b 4000 1e3\n"
        "close\n"
        "open,,read-o\n"
        "show\n"
        "close\n"
        "op model;\n"
        "st-v c;\n"
        "st-t c;\n"
        "show\n");
  run("commands", "FIRST");
  // The first three lines come from the show on the file opened for reading, the other four from
  // the one after "C" was stored with nothing but defaults.
  const std::vector<std::string> expected = {
      "B 4000 from 1000.000000",
      "MY LOADS 1000 from -7.000000",
      "NODES 100000 from 2.500000 'IT'S A TITLE; WITH, SIGNS'",
      "B 4000 from 1000.000000",
      "C 1000 from 0.500000 'NO TITLE'",
      "MY LOADS 1000 from -7.000000",
      "NODES 100000 from 2.500000 'IT'S A TITLE; WITH, SIGNS'",
  };
  EXPECT_EQ(shown, expected) << read("FIRST.JNL");
  // "B" took the place of what was deleted: behind the head block, "NODES" and "MY LOADS".
  EXPECT_EQ(areas["B"].values.value, 4096 + 100000 + 1000 + 1);
  // But for the numbers of their last savings, both files are the same.
  const auto contents = [] {
    std::string all = read("MODEL.KIN");
    // Bytes 16 to 19 and 36 to 39, counted from 0, become dashes; the length stays the same, so
    // the rest still lines up.
    return all.replace(16, 4, 4, '-').replace(36, 4, 4, '-');
  };
  const std::string made = contents();
  // "B" alone reaches to word 109096, so a shorter file would be incomplete. The check also keeps
  // the last comparison from passing on two empty texts.
  ASSERT_GT(made.size(), 8U * 106000);
  const std::string journal = read("FIRST.JNL");
  for (const char* line : {" % A COMMENT FOR THE JOURNAL\n", " CREATE-FILE, MODEL\n",
                           " STORE-VALUES NODES 100000 2.5\n", "FILE MODEL.KIN"}) {
    EXPECT_NE(journal.find(line), std::string::npos) << line << "\n" << journal;
  }

  // Without this, the second run would meet the first one's file, and the comparison could not
  // tell whether the journal had made a new one.
  std::filesystem::remove("MODEL.KIN");
  run("FIRST.JNL", "SECOND");
  EXPECT_EQ(shown, expected);
  // A plain truth value is checked, not EXPECT_EQ, so that a failure prints the two journals and
  // not the bytes of both files.
  EXPECT_TRUE(contents() == made) << journal << read("SECOND.JNL");
}

}  // namespace
}  // namespace quandel
