// replaced_files.h: what becomes of a file whose name a new output takes. Every command that writes
// files goes by this, so that nothing is lost that somebody has made.
//
// It is kept, with ".bak" behind its name. A backup is replaced only by a newer output of the same
// command, input and name that is not smaller. Anything else that has the name of a backup stays,
// and the next of ".bak2", ".bak3" and so on is taken. An empty file has none.
//
// How a command writes its files:
//
//   OPENRF(unit, prefix, name, extension, "NEW", form)  refuses protected files, follows links
//   CLOSRF(unit)                                        names, keeps and marks: no more is needed
//
//   FilesTogether files;   for several that belong together, with CLOSRF for each
//   files.withdraw(name);  one that an earlier output had, and this one has not
//   files.keep();          all get their names, and backups with one ending
#pragma once
#include <cstdint>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <unordered_set>

namespace quandel {

// By what an output is known again: this is its mark (platform/file_marks.h).
struct OutputFacts {
  std::string command = {};  // "WRITE", "CREATE SERIES"
  std::string source = {};   // the file that the model came from
  // As the user has called the output, without folder and extension. The parts of a model, and what
  // else is written for another file, have the name of that one. Empty for somebody's own work.
  std::string name = {};
  // Of what a data base holds: its file has free areas, and grows with them. 0: the file tells it.
  std::uintmax_t bytes = 0;

  bool isKnown() const { return !name.empty(); }
  friend bool operator==(const OutputFacts&, const OutputFacts&) = default;
};
std::string nameOfOutput(const std::string& path);
// What the running command writes. Without a name, each file has its own one.
extern OutputFacts RUNNINGOUTPUT;

// Whether both are outputs of one command, input and name. Numbers in the names of folders make no
// difference: analyses often have one for each day or job.
bool areOfOneKind(const OutputFacts& one, const OutputFacts& other);

// What is known of an output that is as the program has left it; of other files nothing.
OutputFacts factsOfOutput(const std::string& path);
// Gives a file this mark. Without a name, it counts as somebody's.
void markOutput(const std::string& path, const OutputFacts& facts);

// Whether there is a file that this user may not replace: it is protected against writing, also
// against its owner, or somebody else's.
bool isKeptFromWriting(const std::string& path);

// --- backups --------------------------------------------------------------------------------

struct FormerFile {
  std::string path;
  OutputFacts facts;
  std::uintmax_t bytes = 0;
};
FormerFile formerFile(const std::string& path);

std::string endingOfBackup(int number);  // ".bak", ".bak2" ...
bool mayBecomeBackup(const FormerFile& file, int number);
// The first number whose ending suits files that go to their backups together.
int numberOfBackups(std::span<const FormerFile> files);
// Whether the user is told of a backup that a file is going to have: when it takes a free name, and
// is not the first one that an output gets from the next one of its kind.
bool isNewsOfBackup(const FormerFile& file, int number, const OutputFacts& next);

// --- new files ------------------------------------------------------------------------------

// A finished output, under the name that it was written with; without one, the file of this path
// only goes to its backup.
struct FinishedFile {
  std::string written, path;
};
// Gives outputs their names, all or none. The first path that failed; empty when all is done.
[[nodiscard]] std::string giveNames(std::span<const FinishedFile> files,
                                    const OutputFacts& output = RUNNINGOUTPUT);
// The same in two steps, for a file that is written under its own name: the former one goes to its
// backup (false when it can't), and when the new one is closed, it is marked.
[[nodiscard]] bool putAside(const std::string& path, const OutputFacts& output = RUNNINGOUTPUT);
void noteOutput(const std::string& path, const OutputFacts& output = RUNNINGOUTPUT);

// --- what this run has read and written -----------------------------------------------------

struct FilesOfRun {
  std::unordered_set<std::string> used;  // in small letters
  std::unordered_set<std::string> written;
  std::set<std::string> writtenOver;  // by a later output of a command file
  int namesGiven = 0;  // grows with each output that has got its name: from then on it counts
};
extern FilesOfRun FILESOFRUN;
void noteUsed(const std::string& path);
// Whether this run has read or written the file of this name, in capitals or not.
bool wasUsed(std::string_view name);
// At the end of the run, on standard error: what a command file has written several times.
void tellWrittenOver();

}  // namespace quandel
