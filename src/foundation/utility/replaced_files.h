// replaced_files.h: what becomes of a file whose name a new output takes. Every command that writes
// files goes by this, so that nothing is lost that somebody else has made.
//
// The former file goes to its name with ".bak" behind it. What is there already is replaced only
// when it is known to be an older output of the same command, as that has left it: its mark tells
// (platform/file_marks.h). Else it stays, and the former file goes to ".bak2", ".bak3" and so on.
// The user is told of all but older outputs that are replaced day by day. Where files can't have
// marks, the first backup stays, and ".bak2" is replaced. Of what one run writes several times
// under one name the last one stays, and the backup from before the run.
//
// How a command writes its files:
//
//   OPENRF(unit, prefix, name, extension, "NEW", form)  refuses protected files, follows links
//   CLOSRF(unit)                                        names, keeps and marks: no more is needed
//
//   FilesTogether files;   for several that belong together, with CLOSRF for each
//   files.withdraw(name);  one that an earlier output had, and this one has not
//   files.keep();          all get their names, and backups with one ending
//
// Where it matters whose a file is: isOlderOutput("MODEL.s03").
#pragma once
#include <cstdint>
#include <filesystem>
#include <map>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

namespace quandel {

// What has come into a model by one command.
struct Intake {
  int loadFiles = 0;  // files with loads that were read beside the model
  // What was lost, left out or refused on the way, by its kind (MSGCOM.kind); 0 for what no message
  // tells, such as a command that ended early.
  std::set<std::uint32_t> losses = {};
};
using Intakes = std::map<std::string, Intake>;  // by the digest of the command
Intake sumOf(const Intakes& intakes);
// Stands for a text where a mark has room for many: so many letters.
constexpr std::size_t lengthOfDigest = 4;
std::string shortDigest(const std::string& text);

// In place of a command: a data base that somebody has worked on. It is nobody's output, and only
// what its inputs lacked is known.
inline constexpr std::string_view byHand = "BY HAND";

// What is known of an output. Of the one that the running command writes, the command loop sets the
// command, others what they know.
struct OutputFacts {
  std::string command = {};  // "WRITE", "CREATE SERIES"
  std::string source = {};   // the file that the model was read from
  bool hasResults = false;
  // Stands for its nodes and elements, or its joints (model_sketch.h); empty: nobody knows them.
  std::string model = {};
  std::string cases = {};     // the result cases (case_list.h)
  std::string goesWith = {};  // digests of the files that it is written for, with tabs between
  std::string steps = {};     // stands for the commands that have changed a data base since
  int loadFiles = 0;          // those of all commands, as in the next two lines
  std::set<std::uint32_t> losses = {};
  Intakes intakes = {};  // of a data base: the next run may give a command again
  // When it was written; what the running command writes is the newest.
  std::filesystem::file_time_type time = std::filesystem::file_time_type::max();
  int together = 0;           // of a backup: how many files got its ending at once
  bool isNamed = false;       // of a backup: the user was told of it
  bool isKnown = false;       // a file has told all this
  bool isUnattended = false;  // it comes from a command file or a pipe
  int part = 0;               // the superelement after which a file is called, when it is one's own
  // What the names of files begin with that the command calls alike for every model: it tells in
  // one line whose are replaced.
  std::string sharedNames = {};
};
extern OutputFacts RUNNINGOUTPUT;

// How far an output has all that an older one had. This alone decides what is replaced without a
// word, whatever command makes the files.
enum class Succession {
  None,       // it lacks something, is of another model or command, or one of them is unknown
  Elsewhere,  // it has all, but was made from or for a file of another name
  Whole,
};
Succession successionOf(const OutputFacts& older, const OutputFacts& newer);

// Whether a file is an older output of this kind, and nobody has changed, copied or renamed it.
bool isOlderOutput(const std::string& path, const OutputFacts& output = RUNNINGOUTPUT);

// Dates tell no models apart: analyses often have a folder or a name for each day.
std::string withoutDates(std::string text);
// What is known of an output that is as its command has left it; of other files nothing.
OutputFacts factsOfOutput(const std::string& path);
inline std::string sourceOfOutput(const std::string& path) { return factsOfOutput(path).source; }
// Whether a file that goes to its backup may replace the one that is there: that is an older
// output, and the user was not told that it is kept.
bool isOlderBackup(const std::string& backup, const std::string& former);
// Notes on a backup what was known of the file before it got this name; nothing stays noted on one
// of which nothing was known. What was there before this run, no later file of the run replaces.
void noteBackup(const std::string& former, const std::string& backup, OutputFacts facts,
                bool isNamed);

// Whether there is a file that this user may not replace: it is protected against writing, also
// against its owner, or somebody else's.
bool isKeptFromWriting(const std::string& path);

// A finished output, under the name that it was written with; without one, the file of this path
// only goes to its backup.
struct FinishedFile {
  std::string written, path;
};
// Gives outputs their names, all or none. The first path that failed; empty when all is done.
[[nodiscard]] std::string giveNames(std::span<const FinishedFile> files,
                                    const OutputFacts& output = RUNNINGOUTPUT);
// The same in two steps, for a file that is written under its own name: its former one goes to its
// backup (false when it can't), and when it is closed, it is marked.
[[nodiscard]] bool putAside(const std::string& path, const OutputFacts& output = RUNNINGOUTPUT);
void noteOutput(const std::string& path, const OutputFacts& output = RUNNINGOUTPUT);

std::string endingOfBackup(int number);  // ".bak", ".bak2" ...
// That of the backups that these files get together.
std::string backupEnding(std::span<const std::string> paths);

// What this run has read and written.
struct FilesOfRun {
  struct Output {
    std::uintmax_t bytes = 0;  // as it was left
    std::filesystem::file_time_type time;
    OutputFacts facts;
  };
  std::unordered_map<std::string, Output> outputs;  // by path
  std::unordered_set<std::string> used;             // in small letters
  Intake inputs;                                    // by the running command, as their marks tell
  std::unordered_set<std::string> kept;             // backups that stay
  std::unordered_set<std::string> movedAside;       // names whose first file has its backup
  std::set<std::string> writtenOver;                // outputs, by a later one
  // Files that were written for another output, too, and their backups: that may be made again.
  std::vector<std::pair<std::string, std::string>> taken;
  bool hasToldShared = false;  // that files with the same names for all models are replaced
  int namesGiven = 0;  // grows with each output that has got its name: from then on it counts
};
extern FilesOfRun FILESOFRUN;
void noteUsed(const std::string& path);
void noteInput(const std::string& path);  // of the running command
// Whether this run has read or written the file of this name, in capitals or not.
bool wasUsed(std::string_view name);
// At the end of the run, on standard error: what a command file has written several times, and what
// it has taken from other outputs.
void tellWrittenOver();

}  // namespace quandel
