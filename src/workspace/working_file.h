// working_file.h: OPEN and the working file.
#pragma once
#include <array>
#include <string>
#include <string_view>

namespace quandel {

// The working file and the data base files that go on where it is full.
inline constexpr std::array workingFileChain = {1, 4, 5, 6};

enum WorkingFileMode : int { scratchFile, writableFile, readOnlyFile };

struct WorkingFileState {
  bool hasData = false;  // a model that CHANGE, CREATE, MERGE and WRITE may use
  WorkingFileMode mode = scratchFile;
  std::string modelFile = {};       // that READ or COPY has taken the model from in this run
  std::string savedModelFile = {};  // the same when the last command was saved
  bool holdsWork = false;    // a scratch file: commands have changed it, and no file was made since
  bool wasRead = false;      // READ has opened it as OPEN does, and no command has changed it yet
  bool isBeingRead = false;  // the last command that has changed it was a READ of this run
  std::string unreadParts = {};  // of the model, that the user was not told of yet
};
extern WorkingFileState WORKINGFILE;

int storedResultCases();
std::string sourceOfModel();  // the file that it came from; empty without one
// The parts that this run has not read. In a command file the next READ may still bring them.
void tellUnreadParts();
// Grows when another file or model takes the place of the one before: what was settled for that one
// does not hold any longer.
extern int WORKINGMODEL;
// After a command: whether it has changed the model, or has made a file of it.
void noteWork(bool isChanged, bool isWritten);
// False after a refusal; its second line tells what cannot be done.
bool mayChangeWorkingFile(std::string_view consequence);

// The OPEN command. 0 done or ended by the user, -1 not opened.
[[nodiscard]] int KINOPN(int& TYPE, std::string& PREFIX);
// The units to read from and to write to, and the first two of the unit pool.
void KIFUNT(int& IREAD, int& IWRITE, std::array<int, 2>& IPAIR);
void ANSUNT(int& IUNIT);  // the unit of ANSYS files

// Before the name of another working file is asked for: what becomes of a model in the scratch
// file, while it can still be kept.
void tellModelWillBeDropped();
// Opens a data base file as the working file in place of the present one. `statusWord`: NEW, OLD,
// READ or SCRATCH. When that fails the user is told; a model in the scratch file stays, and in
// place of a named file a fresh scratch file serves.
bool openWorkingFile(const std::string& prefix, const std::string& name,
                     const std::string& statusWord,
                     std::string_view failure = "FILE NOT OPENED, STATUS= $$$$$$$$$$$ ");
bool workingFileHasResults();
// After another file could not take its place: opens the file that was the working file before, by
// its whole name. False when it was a scratch file, which is gone.
bool reopenWorkingFile(const std::string& name, WorkingFileState former);
// After a working file could not be opened: the data base's scratch file serves again.
void useScratchWorkingFile();

// What READ has brought into the working file.
enum class Brought {
  NoModel,
  FirstModel,   // there was none before
  OtherModel,   // in place of the one before
  PartsOfModel  // the other parts of the one before stay
};
struct BroughtModel {
  Brought what = Brought::NoModel;
  int formerCases = 0;  // result cases of the one before
};

// The end of a command: what it stored in the working file is saved as a whole. A named file whose
// model READ has replaced or changed is kept as it was before. When that or the command itself
// failed at the data base, all that it stored is taken back, and the user is told.
enum class CommandSaving { Changed, Unchanged, TakenBack };
CommandSaving saveCommand(const BroughtModel& brought);

}  // namespace quandel
