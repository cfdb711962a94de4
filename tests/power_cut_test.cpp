// The power fails at any moment: what had not reached the disk is lost, in any order. The data base
// holds what it held before the command or what it holds after it.
//
// The calls of the system that change files are recorded while the program runs. From that record
// the test makes disks as a power cut may leave them.
#include <dlfcn.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdarg>
#include <cstdlib>
#include <fstream>
#include <map>
#include <random>
#include <set>

#include "testing/program_runs.h"

namespace {

// The fields of a record change their meaning with the kind. Write has the place in `offset` and
// the bytes in `data`, Length has the new length in `offset`, Create has the path in `name`,
// Rename and Link have the old path in `data` and the new one in `name`. Commit has no more than
// the number of the file or folder.
enum class Change { Write, Length, Create, Remove, Rename, Link, Commit };

// What the recording process did, one record each in a file of its own.
int recordFile = -1;
// When false, fchmod below fails with EPERM, or the two lock commands of fcntl fail with ENOLCK.
// The tests set them in the function they hand to run().
bool hasLocks = true, hasRights = true;  // the file system of this process

// RTLD_NEXT finds the definition that comes after this program's own, which is that of the system.
// Without it the functions below would call themselves without end.
template <class Function>
Function realCall(const char* name) {
  return reinterpret_cast<Function>(dlsym(RTLD_NEXT, name));
}

// A short write ends the process: half a record would shift whatever follows it, and readRecord()
// would take data for numbers.
void put(const void* data, std::size_t size) {
  static const auto realWrite = realCall<ssize_t (*)(int, const void*, std::size_t)>("write");
  if (realWrite(recordFile, data, size) != static_cast<ssize_t>(size)) std::abort();
}
// The length goes first, so that bytes of any value, zeros too, can be read back.
void put(const std::string& text) {
  const std::size_t size = text.size();
  put(&size, sizeof size);
  put(text.data(), size);
}
// The order of the fields is that in which readRecord() takes them out again; change both
// together. With eight bytes for a size, three bytes written at 512 make 4 + 8 + 8 + (8 + 3) + (8
// + 0) = 39 bytes.
void record(Change change, std::int64_t file, std::int64_t offset, const std::string& data,
            const std::string& name = {}) {
  put(&change, sizeof change);
  put(&file, sizeof file);
  put(&offset, sizeof offset);
  put(data);
  put(name);
}
// The number the file system gives the file stays the same under any name. It is 0 on failure,
// which is also what changes of names carry.
std::int64_t numberOf(int descriptor) {
  struct stat facts;
  return fstat(descriptor, &facts) == 0 ? static_cast<std::int64_t>(facts.st_ino) : 0;
}
// For a folder this is the number that an fsync of its descriptor records, and so what cutAfter()
// compares with.
std::int64_t numberOf(const char* path) {
  struct stat facts;
  return stat(path, &facts) == 0 ? static_cast<std::int64_t>(facts.st_ino) : 0;
}

int openRecorded(const char* call, const char* path, int flags, unsigned mode) {
  const auto real = realCall<int (*)(const char*, int, ...)>(call);
  if (recordFile < 0 || (flags & O_CREAT) == 0) return real(path, flags, mode);
  // This has to be asked before the call, as afterwards the file exists in either case. A file
  // that was there already gets no Create.
  const bool isNew = access(path, F_OK) != 0;
  const int descriptor = real(path, flags, mode);
  // The record follows the call because a new file has no number before.
  if (descriptor >= 0 && isNew) record(Change::Create, numberOf(descriptor), 0, {}, path);
  return descriptor;
}
ssize_t writeRecorded(const char* call, int file, const void* data, std::size_t size, off_t at) {
  const auto real = realCall<ssize_t (*)(int, const void*, std::size_t, off_t)>(call);
  const ssize_t written = real(file, data, size, at);
  // What counts is what was written, not what was asked for: of 4096 bytes with 1024 written, 1024
  // are recorded. A failed call leaves no record.
  if (recordFile >= 0 && written > 0)
    record(Change::Write, numberOf(file), at,
           std::string(static_cast<const char*>(data), static_cast<std::size_t>(written)));
  return written;
}
int cutRecorded(const char* call, int file, off_t length) {
  if (recordFile >= 0) record(Change::Length, numberOf(file), length, {});
  return realCall<int (*)(int, off_t)>(call)(file, length);
}
int removeRecorded(const char* call, const char* path) {
  // The number 0 says that the change belongs to the folder and not to a file; cutAfter() tells
  // changes of names by it.
  if (recordFile >= 0) record(Change::Remove, 0, 0, {}, path);
  return realCall<int (*)(const char*)>(call)(path);
}

}  // namespace

extern "C" {
int open(const char* path, int flags, ...) {
  va_list rest;
  va_start(rest, flags);
  // A caller need not pass a mode without O_CREAT, and to read an argument that is absent is
  // undefined.
  const unsigned mode = (flags & O_CREAT) != 0 ? va_arg(rest, unsigned) : 0;
  va_end(rest);
  return openRecorded("open", path, flags, mode);
}
ssize_t pwrite(int file, const void* data, std::size_t size, off_t at) {
  return writeRecorded("pwrite", file, data, size, at);
}
int ftruncate(int file, off_t length) noexcept { return cutRecorded("ftruncate", file, length); }
int fchmod(int file, mode_t mode) noexcept {
  if (hasRights) return realCall<int (*)(int, mode_t)>("fchmod")(file, mode);
  errno = EPERM;
  return -1;
}
int fsync(int file) {
  // A Commit changes no bytes. It is a mark in the row of changes: what the same file had before
  // it is on the disk from here on.
  if (recordFile >= 0) record(Change::Commit, numberOf(file), 0, {});
  return realCall<int (*)(int)>("fsync")(file);
}
int fcntl(int file, int command, ...) {
  va_list rest;
  va_start(rest, command);
  void* argument = va_arg(rest, void*);
  va_end(rest);
  // Two commands are refused, those that set or ask for locks of an open file. Others go to the
  // system even without locks.
  if (!hasLocks && (command == F_OFD_SETLK || command == F_OFD_GETLK)) {
    errno = ENOLCK;
    return -1;
  }
  return realCall<int (*)(int, int, ...)>("fcntl")(file, command, argument);
}
int unlink(const char* path) noexcept { return removeRecorded("unlink", path); }
int remove(const char* path) noexcept { return removeRecorded("remove", path); }
int rename(const char* from, const char* to) noexcept {
  // The old name travels in the field for data, where Disk::apply() looks for it.
  if (recordFile >= 0) record(Change::Rename, 0, 0, from, to);
  return realCall<int (*)(const char*, const char*)>("rename")(from, to);
}
int link(const char* from, const char* to) noexcept {
  if (recordFile >= 0) record(Change::Link, 0, 0, from, to);
  return realCall<int (*)(const char*, const char*)>("link")(from, to);
}
}

namespace quandel {
namespace {

struct Recorded {
  Change change;
  std::int64_t file = 0, offset = 0;
  std::string data, name;
};

// The system gives a new file the number of one that was removed: here each has its own.
std::vector<Recorded> readRecord(const std::string& path) {
  // It counts on from one call to the next, since a test may join two records in one list: a file
  // created in the second must not get a number of the first. Negative numbers keep clear of those
  // of the system.
  static std::int64_t created = 0;
  // From the number of the system to the one in use here. If 77 is created, removed and created
  // again, it leads to -1 first and then to -2, and later writes to 77 go to -2.
  std::map<std::int64_t, std::int64_t> present;
  std::ifstream in(path, std::ios::binary);
  const auto get = [&](auto& value) {
    in.read(reinterpret_cast<char*>(&value), sizeof value);
    return bool(in);
  };
  const auto getText = [&](std::string& text) {
    std::size_t size = 0;
    get(size);
    text.resize(size);
    in.read(text.data(), static_cast<std::streamsize>(size));
  };
  std::vector<Recorded> all;
  // The end of the file shows when no further kind of change can be read. One object serves for
  // all turns, as each field is read anew.
  for (Recorded one; get(one.change);) {
    get(one.file);
    get(one.offset);
    getText(one.data);
    getText(one.name);
    // The entry must be made before the search in the next line, so that the Create itself has the
    // new number. Files from before the recording keep that of the system.
    if (one.change == Change::Create) present[one.file] = --created;
    if (const auto found = present.find(one.file); found != present.end()) one.file = found->second;
    all.push_back(one);
  }
  return all;
}

// The files of a folder on a disk: names lead to files, files to their bytes.
struct Disk {
  std::map<std::string, std::int64_t> names;
  std::map<std::int64_t, std::string> files;

  // Without a slash rfind() gives npos, and npos + 1 is 0, so the whole text remains. As folders
  // are dropped, a record made in one folder fits a disk taken from another.
  static std::string lastPart(const std::string& path) { return path.substr(path.rfind('/') + 1); }

  void apply(const Recorded& one) {
    // This makes an empty file if there was none, which is all the bytes that a Create needs.
    std::string& file = files[one.file];
    switch (one.change) {
      case Change::Write:
        // The file grows if it must and is not shortened; a gap fills with zeros. With 1000 bytes,
        // a write of 512 at 1536 gives 2048 bytes, those from 1000 to 1535 zero.
        file.resize(std::max(file.size(), static_cast<std::size_t>(one.offset) + one.data.size()));
        file.replace(static_cast<std::size_t>(one.offset), one.data.size(), one.data);
        break;
      case Change::Length:
        file.resize(static_cast<std::size_t>(one.offset));
        break;
      case Change::Create:
        names[lastPart(one.name)] = one.file;
        break;
      case Change::Remove:
        names.erase(lastPart(one.name));
        break;
      case Change::Rename:
      case Change::Link: {
        const auto from = names.find(lastPart(one.data));
        // The name may be absent because its own creation was lost in the cut. Then there is
        // nothing to rename or link.
        if (from == names.end()) break;
        // A file that had the new name loses it, but its bytes stay in `files`. The new entry goes
        // in before the old one is erased, and `from` stays valid as a map does not move its
        // entries.
        names[lastPart(one.name)] = from->second;
        if (one.change == Change::Rename) names.erase(lastPart(one.data));
        break;
      }
      case Change::Commit:
        break;
    }
  }
  // The disk after a power cut behind `end` changes. What was committed is there; of the rest each
  // sector and each name is there or not.
  Disk cutAfter(const std::vector<Recorded>& changes, std::size_t end, std::int64_t folder,
                std::mt19937& random) const {
    // The start is this disk, as it was before the first of the changes; the copy lets one disk be
    // cut many times.
    Disk disk = *this;
    // Looks ahead for a Commit before the cut. With writes 3 and 7 and a Commit at 5, a cut at 9
    // has write 3 for certain and write 7 by chance. A cut at 5 comes before the Commit, and both
    // are open.
    const auto isCommitted = [&](std::size_t i) {
      // A Create carries the number of its file, yet it is a name: an fsync of the file does not
      // count for it, that of the folder does.
      const bool isName = changes[i].change == Change::Create || changes[i].file == 0;
      for (std::size_t k = i + 1; k < end; ++k) {
        if (changes[k].change == Change::Commit &&
            changes[k].file == (isName ? folder : changes[i].file))
          return true;
      }
      return false;
    };
    std::map<std::int64_t, unsigned> kept;  // of each file nothing, half or all
    // The number drawn once for a file is 0, 1 or 2, and the coin 0 or 1 must be below it: never,
    // half the time, or always. Single coins alone would hardly ever lose or keep the whole of a
    // long file. Renames, links and removals share the entry of number 0.
    const auto isKept = [&](std::int64_t file) {
      const auto [found, isNew] = kept.try_emplace(file);
      if (isNew) found->second = random() % 3;
      return random() % 2 < found->second;
    };
    // The changes are applied in the order in which they were made, so that a later write lies
    // over an earlier one even where others between them are lost.
    for (std::size_t i = 0; i < end; ++i) {
      const Recorded& one = changes[i];
      if (isCommitted(i)) {
        disk.apply(one);
        continue;
      }
      // New lengths and names are there as a whole or not at all; only written bytes are divided.
      if (one.change != Change::Write) {
        if (isKept(one.file)) disk.apply(one);
        continue;
      }
      constexpr std::size_t sector = 512;
      // The pieces are counted from the start of the write: 1200 bytes make 512, 512 and 176, each
      // with a chance of its own.
      for (std::size_t at = 0; at < one.data.size(); at += sector) {
        if (!isKept(one.file)) continue;
        Recorded part = one;
        part.offset += static_cast<std::int64_t>(at);
        part.data = one.data.substr(at, sector);
        disk.apply(part);
      }
    }
    return disk;
  }
};

// A test runs a command while its changes are recorded, reads the record back, and has
// cutEverywhere() build the disks and open each with the program. What the data base shows must be
// one of two known texts.
class PowerCut : public ProgramRuns {
 protected:
  static int runRecorded(const std::string& folderName, const std::string& commands) {
    // An absolute path names the same file whatever folder is current when the function below is
    // called.
    const std::string path = std::filesystem::absolute("record").string();
    return run(folderName, commands,
               [&] { recordFile = ::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600); });
  }
  static Disk diskOf(const std::string& folderName) {
    Disk disk;
    for (const std::string name : {"W.KIN", "W.KIN2", "W.KIN.saving"}) {
      const std::string path = folderName + "/" + name;
      if (!std::filesystem::exists(path)) continue;
      // The number of the system is the key under which the recorded changes of this file will
      // look for it.
      disk.names[name] = numberOf(path.c_str());
      disk.files[disk.names[name]] = read(path);
    }
    return disk;
  }
  static void makeFolder(const std::string& folderName, const Disk& disk) {
    std::filesystem::remove_all(folderName);
    std::filesystem::create_directory(folderName);
    for (const auto& [name, file] : disk.names) {
      const auto found = disk.files.find(file);
      // Each name gets a file of its own here, even if two led to one file on the disk.
      write(folderName + "/" + name, found == disk.files.end() ? "" : found->second);
    }
  }

  // Cuts the power after each recorded change from `first` on, several times.
  void cutEverywhere(const Disk& disk, const std::vector<Recorded>& changes,
                     std::int64_t folderNumber, const std::string& before, const std::string& after,
                     int rounds, int first = 0) {
    // The same seed on every call makes a failure come again.
    std::mt19937 random(20260);
    const int last = static_cast<int>(changes.size());
    // The cut at `last` is included: all changes are made, but those without a Commit may still be
    // lost.
    for (int end = firstOfSweep(first, last); end <= last; end += sweepStep) {
      for (int round = 0; round < rounds; ++round) {
        SCOPED_TRACE(testing::Message()
                     << "cut after change " << end << " of " << changes.size() << ", " << round);
        const Disk left =
            disk.cutAfter(changes, static_cast<std::size_t>(end), folderNumber, random);
        // Many cuts leave the same disk. Names and bytes together tell whether this one has been
        // tried, and only a hash of them is kept as the files are long.
        std::string key;
        for (const auto& [name, file] : left.names) {
          if (!name.starts_with("W.KIN")) continue;
          const auto found = left.files.find(file);
          key += name + (found == left.files.end() ? "" : found->second);
        }
        if (!seen_.insert(std::hash<std::string>()(key)).second) continue;
        makeFolder("cut", left);
        const std::string shown = contents("cut", "READ");
        // Compared by hand, so that a failure prints the first 1500 characters and not two whole
        // data bases.
        ASSERT_TRUE(shown == before || shown == after) << shown.substr(0, 1500);
        // The same folder once more, as the first look has left it: opening with WRITE must not
        // turn the old state into the new one or the reverse.
        const std::string kept = contents("cut", "WRITE");
        ASSERT_EQ(kept, shown);
        // Where the command changes nothing that is shown, both texts are equal and the disk
        // counts as old.
        ++(shown == before ? olds_ : news_);
      }
    }
  }

  // It serves all calls of cutEverywhere() in one test, so the later sweeps try only disks that
  // are new.
  std::set<std::size_t> seen_;
  int olds_ = 0, news_ = 0;
};

constexpr std::string_view extend = "SET EXTENSION-WORKING-FILE ' ' W 100 END\n",
                           merge = "MERGE KIF ' ' MORE ALL\n";
struct Case {
  // `before` runs when the data base is made, `command` is the one that is recorded and cut.
  const char* name;
  std::string_view before, command;
};
void PrintTo(const Case& one, std::ostream* out) { *out << one.name; }
class PowerCutIn : public PowerCut, public testing::WithParamInterface<Case> {};
INSTANTIATE_TEST_SUITE_P(Commands, PowerCutIn,
                         testing::Values(Case{"Merge", "", merge},
                                         Case{"MergeWithExtension", extend, merge},
                                         Case{"Extension", "", extend}),
                         [](const auto& one) { return std::string(one.param.name); });

TEST_P(PowerCutIn, ACommandIsThereAsAWholeOrNotAtAll) {
  const char* rounds = std::getenv("QUANDEL_ROUNDS");
#ifdef __SANITIZE_ADDRESS__
  constexpr int usual = 1;  // each program takes ten times as long
#else
  constexpr int usual = 2;
#endif
  const int perChange = rounds == nullptr ? usual : std::atoi(rounds);
  std::filesystem::create_directory("work");
  write("work/FIRST.KIF", stressModel(10));
  write("work/MORE.KIF", stressModel(20));
  const std::string open = "OPEN KIN ' ' W OLD WRITE\n", begin = "OPEN KIN ' ' W NEW\n";
  ASSERT_EQ(run("work", begin + std::string(GetParam().before) + "READ KIF ' ' FIRST ALL\n"), 0)
      << read("work/output");
  const std::string before = contents("work", "READ");
  // Taken between the two runs: the recorded changes start from exactly these bytes and numbers.
  const Disk disk = diskOf("work");
  ASSERT_EQ(runRecorded("work", open + std::string(GetParam().command)), 0) << read("work/output");
  const std::string after = contents("work", "READ");
  const bool changesData = GetParam().command == merge;
  // Makes sure that the test can tell old from new where it should, and that an extension leaves
  // what is shown as it was.
  ASSERT_EQ(before != after, changesData);
  const std::vector<Recorded> changes = readRecord("record");
  cutEverywhere(disk, changes, numberOf("work"), before, after, perChange);
  // Cuts at every change must give more than three disks of a kind; with larger steps one is
  // enough.
  constexpr int few = sweepStep == 1 ? 3 : 0;
  EXPECT_GT(olds_, few);
  EXPECT_EQ(news_ > few, changesData);

  // The program is killed, and the power fails while the next one completes the command: what the
  // killed one had written may not have reached the disk either.
  int completed = 0;
  // Steps of one until the first state that fits, then of five, since each such state costs a
  // whole sweep.
  for (std::size_t killed = 0; killed <= changes.size(); killed += completed == 0 ? 1 : 5) {
    Disk left = disk;
    // A kill loses nothing that was handed to the system, so these changes apply in full,
    // committed or not.
    for (std::size_t i = 0; i < killed; ++i) left.apply(changes[i]);
    if (!left.names.contains("W.KIN.saving")) continue;
    makeFolder("again", left);
    // Wanted are the states in which the next program arrives at the new contents though the
    // saving was broken off.
    if (contents("again", "READ") != after) continue;
    // The files of "again" are copies with numbers of their own. They are led back to those of
    // "work", the folder too, or the Commits of the second program would not meet the changes of
    // the first.
    std::map<std::int64_t, std::int64_t> former = {{numberOf("again"), numberOf("work")}};
    for (const auto& [name, file] : left.names) former[numberOf(("again/" + name).c_str())] = file;
    ASSERT_EQ(runRecorded("again", open), 0) << read("again/output");
    std::vector<Recorded> all(changes.begin(),
                              changes.begin() + static_cast<std::ptrdiff_t>(killed));
    for (Recorded one : readRecord("record")) {
      if (former.contains(one.file)) one.file = former[one.file];
      all.push_back(one);
    }
    // The start is the disk before the command and not what the kill left, so that writes of the
    // killed program can be lost too. Cuts before the kill were tried above.
    cutEverywhere(disk, all, numberOf("work"), before, after, perChange, static_cast<int>(killed));
    ++completed;
  }
  EXPECT_GT(completed, 1);
}

// The next session knows which parts of the file are in use.
TEST_F(PowerCut, WorkGoesOnAfterAKill) {
  std::string contentsOf[2];
  for (const bool isKilled : {false, true}) {
    const std::string name = isKilled ? "killed" : "ended";
    std::filesystem::create_directory(name);
    write(name + "/FIRST.KIF", stressModel(10));
    write(name + "/MORE.KIF", stressModel(20));
    write(name + "/LAST.KIF", stressModel(30));
    // The line after the exclamation mark goes to a shell, whose parent is the program. Signal 9
    // cannot be caught, so the program has no chance to tidy up.
    const std::string end = isKilled ? "!kill -9 $PPID\n" : "";
    const int wanted = isKilled ? -1 : 0;
    ASSERT_EQ(run(name, "OPEN KIN ' ' W NEW\nREAD KIF ' ' FIRST ALL\n" + end), wanted);
    ASSERT_EQ(run(name, "OPEN KIN ' ' W OLD WRITE\nMERGE KIF ' ' MORE ALL\n" + end), wanted);
    ASSERT_EQ(run(name, "OPEN KIN ' ' W OLD WRITE\nMERGE KIF ' ' LAST ALL\n"), 0)
        << read(name + "/output");
    contentsOf[isKilled] = contents(name, "READ");
  }
  // Two empty or broken listings would be equal as well; the length shows that there is something
  // to compare.
  EXPECT_GT(contentsOf[0].size(), 100000U);
  EXPECT_TRUE(contentsOf[0] == contentsOf[1]);
}

// Some shares and sticks refuse to change the rights of a file.
TEST_F(PowerCut, WithoutRightsADataBaseIsSavedAndBackedUp) {
  std::filesystem::create_directory("work");
  write("work/FIRST.KIF", stressModel(10));
  write("work/MORE.KIF", stressModel(20));
  const auto withoutRights = [] { hasRights = false; };
  const std::string open = "OPEN KIN ' ' W OLD WRITE\n";
  ASSERT_EQ(run("work", "OPEN KIN ' ' W NEW\nREAD KIF ' ' FIRST ALL\n", withoutRights), 0)
      << read("work/output");
  const std::string before = contents("work");
  ASSERT_EQ(run("work", open + "MERGE KIF ' ' MORE ALL\n", withoutRights), 0)
      << read("work/output");
  EXPECT_NE(contents("work"), before);
  // Reading FIRST again must replace the merged model, which shows in the contents being the first
  // ones again.
  EXPECT_EQ(run("work", open + "READ KIF ' ' FIRST ALL\n", withoutRights), 0)
      << read("work/output");
  EXPECT_EQ(contents("work"), before);
}

// Where the file system has no locks, two programs have one data base open for writing.
TEST_F(PowerCut, WithoutLocksNoProgramWritesOverTheChangesOfAnother) {
  std::filesystem::create_directory("work");
  write("work/FIRST.KIF", stressModel(10));
  write("work/MORE.KIF", stressModel(20));
  ASSERT_EQ(run("work", "OPEN KIN ' ' W NEW\nREAD KIF ' ' FIRST ALL\n"), 0);
  // The child opens the data base and waits. The parent merges into it meanwhile, then lets the
  // child go on and try to save its own change.
  const pid_t other = fork();
  if (other == 0) {
    std::filesystem::create_directory("other");
    // _exit() keeps the child from going on with the tests of the parent. Its status is what run()
    // gave, and the parent checks it below.
    _exit(run(
        "other",
        "OPEN KIN '../work/' W OLD WRITE\n!touch ready; while [ ! -e go ]; do sleep 0.01; done\n"
        "CREATE RESULT-COMBINATION 9 1 REAL 1 1 0 2 0 END END\n",
        [] { hasLocks = false; }));
  }
  // At most 1000 times 10 ms, ten seconds, for the other program to have the data base open.
  for (int i = 0; i < 1000 && !std::filesystem::exists("other/ready"); ++i) usleep(10000);
  EXPECT_EQ(
      run("work", "OPEN KIN ' ' W OLD WRITE\nMERGE KIF ' ' MORE ALL\n", [] { hasLocks = false; }),
      0)
      << read("work/output");
  const std::string merged = contents("work");
  write("other/go", "");
  int status = 0;
  waitpid(other, &status, 0);
  EXPECT_EQ(WEXITSTATUS(status), 1);
  EXPECT_NE(read("other/output").find("Another program has changed the file meanwhile."),
            std::string::npos)
      << read("other/output");
  // The change of the second program must be whole, with nothing of the refused one in it.
  EXPECT_EQ(contents("work", "WRITE"), merged);
}

}  // namespace
}  // namespace quandel
