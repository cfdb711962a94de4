/*
 * Opens and closes sequential files by unit number, and sees to it that a new file replaces an
 * older one only in an orderly way. OPNFIL moves the older file aside first and writes under the
 * final name; OPENRF writes under a scratch name, which CLOSUN exchanges for the final one. What a
 * unit is doing is kept between opening and closing in UNFINISHEDFILES, so a unit opened here has
 * to be closed by CLOSUN or discardFile. While a FilesTogether lives, closed files collect in
 * `waiting` until `keep` hands them to `finish`, or its destructor removes them.
 */
#include "foundation/utility/file_opening.h"

#include <algorithm>
#include <cstdint>
#include <filesystem>
#include <utility>

#include "foundation/messages/run_outcome.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/replaced_files.h"
#include "platform/file_names.h"
#include "platform/file_rights.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"

namespace quandel {

// CLOSUN chooses its way by this: a unit in `names` still needs its name, one in `underOwnName`
// only has to be noted as output.
UnfinishedFiles UNFINISHEDFILES;

namespace {

// Each program that writes a file of this name at the same time has its own.
constexpr int mostWriters = 64, mostLeft = 1000;
// "a.kif" gives "a.kif.part" for number 1 and "a.kif.2.part" for number 2. The name grows by at
// least five characters, which limits how long the final one may be.
std::string unfinishedName(std::string_view name, int number) {
  const std::string ending = number == 1 ? ".part" : "." + std::to_string(number) + ".part";
  return std::string(name) + ending;
}

constexpr std::size_t longestRenamedName = 255;

// Searched from the front by IOSTXT. The numbers have gaps, such as 58 and 65, so they cannot
// serve as an index.
constexpr std::pair<int, std::string_view> ioStatusTexts[] = {
    {21, "DUPLICATE FILE SPECIFICATIONS"},
    {22, "INPUT RECORD TOO LONG"},
    {23, "BACKSPACE ERROR"},
    {24, "END-OF-FILE DURING READ"},
    {25, "RECORD NUMBER OUTSIDE RANGE"},
    {26, "OPEN OR DEFINE FILE REQUIRED"},
    {27, "TOO MANY RECORDS IN I/O STATEMEMT"},
    {28, "CLOSE ERROR"},
    {29, "FILE NOT FOUND"},
    {30, "OPEN FAILURE"},
    {31, "MIXED FILE ACCESS MODE"},
    {32, "INVALID LOGICAL UNIT NUMBER"},
    {33, "ENDFILE ERROR"},
    {34, "UNIT ALREADY OPEN"},
    {35, "SEGMENTED RECORD FORMAT ERROR"},
    {36, "ATTEMPT TO ACCESS NON-EXISTENT RECORD"},
    {37, "INCONSISTENT RECORD LENGTH"},
    {38, "ERROR DURING WRITE"},
    {39, "ERROR DURING READ"},
    {40, "RECURSIVE I/O OPERATION"},
    {41, "INSUFFICIENT VIRTUAL MEMORY"},
    {42, "NO SUCH DEVICE"},
    {43, "FILE NAME SPECIFICATION ERROR"},
    {44, "INCONSISTENT RECORD TYPE"},
    {45, "KEYWORD VALUE ERROR IN OPEN STATEMENT"},
    {46, "INCONSISTENT OPEN/CLOSE PARAMETERS"},
    {47, "WRITE TO READONLY FILE"},
    {48, "INVALID ARGUMENT TO FORTRAN RUN-TIME LIBRARY"},
    {49, "INVALID KEY SPECIFICATION"},
    {50, "INCONSISTENT KEY CHANGE OR DUPLICATE KEY"},
    {51, "INCONSISTENT FILE ORGANIZATION"},
    {52, "SPECIFIED RECORD LOCKED"},
    {53, "NO CURRENT RECORD"},
    {54, "REWRITE ERROR"},
    {55, "DELETE ERROR"},
    {56, "UNLOCK ERROR"},
    {57, "FIND ERROR"},
    {59, "LIST-DIRECTED I/O SYNTAX ERROR"},
    {60, "INFINITE FORMAT LOOP"},
    {61, "FORMAT/VARIABLE-TYPE MISMATCH"},
    {62, "SYNTAX ERROR IN FORMAT"},
    {63, "OUTPUT CONVERSION ERROR"},
    {64, "INPUT CONVERSION ERROR"},
    {66, "OUTPUT STATEMENT OVERFLOWS RECORD"},
    {67, "INPUT STATEMENT REQUIRES TOO MUCH DATA"},
    {68, "VARIABLE FORMAT EXPRESSION VALUE ERROR"},
    {600, "ACCESS NOT ALLOWED"},
    {601, "FILE ALREADY EXISTS"},
    {602, "FILE NOT FOUND"},
    {603, "TOO MANY OPEN FILES"},
    {604, "SEVERAL NAMES DIFFER ONLY IN THE CASE OF THEIR LETTERS"},
    {605, "ILLEGAL STRUCTURE FOR UNFORMATTED FILE"},
    {607, "FILE READ-ONLY OR LOCKED AGAINST WRITING"},
    {608, "NO SPACE LEFT ON DEVICE"},
    {612, "FILE NOT OPEN FOR READING OR FILE LOCKED"},
    {613, "END OF FILE ENCOUNTERED"},
    {616, "INVALID NUMBER IN INPUT"},
};

// Compared exactly and in capitals, after the blanks behind the word are gone. NEW and PRINT lead
// to the same mode.
constexpr std::pair<std::string_view, OpenMode> statusWords[] = {
    {"OLD", OpenMode::Old},         {"READ", OpenMode::ReadOnly}, {"APPEND", OpenMode::Append},
    {"NEW", OpenMode::New},         {"PRINT", OpenMode::New},     {"SCRATCH", OpenMode::Scratch},
    {"UNKNOWN", OpenMode::Unknown},
};

struct FormWord {
  bool understood = false;
  RecordForm form = RecordForm::Formatted;
  int recordLength = 0;
};

// "UNFORMATTED=1024": the form and, behind "=", the longest record.
FormWord readFormWord(std::string_view word) {
  // `understood` is set only at the very end, so that an early return refuses the word.
  FormWord result;
  // Without "=" the search gives npos; the smaller of the two makes that the whole word, and no
  // length is looked for.
  const std::size_t equals = std::min(word.find('='), word.size());
  const std::string_view name = trimmed(word.substr(0, equals));
  if (name == "UNFORMATTED" || name == "IEEE-UNFORMATTED") {
    result.form = RecordForm::Unformatted;
  } else if (name != "FORMATTED") {
    return result;
  }
  if (equals < word.size()) {
    std::int64_t length = 0;
    if (readInteger(trimmed(word.substr(equals + 1)), length) != ioSuccess) return result;
    // The largest int; anything above would change its value in the cast below. A length of 0 is
    // the same as none given.
    if (length < 0 || length > 2147483647) return result;
    result.recordLength = static_cast<int>(length);
  }
  result.understood = true;
  return result;
}

}  // namespace

// RESULT is assigned last, so the parts may be views of it. A part of blanks adds nothing, and the
// name is not cut at any length.
void FILNAM(std::string_view PREFIX, std::string_view NAME, std::string_view EXTENSION,
            std::string& RESULT) {
  std::string name(trimmed(PREFIX));
  name += trimmed(NAME);
  name += trimmed(EXTENSION);
  RESULT = std::move(name);
}

bool makeRoomFor(std::string& name) {
  // From here on `name` is the place where a link leads, so the link stays and its target is
  // replaced. The caller has to open this changed name.
  name = whereWritten(name);
  if (isKeptFromWriting(name)) return false;
  // Comes before `putAside`, which takes the older file away from this name.
  takePlaceOf(name, name);
  // An older file that cannot be moved aside is still there, and who opens it is told so.
  std::error_code ignored;
  // Only a regular file is moved. A folder or device stays where it is, and the opening that
  // follows meets it.
  if (std::filesystem::is_regular_file(name, ignored)) static_cast<void>(putAside(name));
  return true;
}

int OPNFIL(int UNIT, std::string_view PREFIX, std::string_view NAME, std::string_view EXTENSION,
           std::string_view STATUSWORD, std::string_view FORM) {
  const std::string_view word = trimmed(STATUSWORD);
  const auto status = std::find_if(std::begin(statusWords), std::end(statusWords),
                                   [&](const auto& known) { return known.first == word; });
  const FormWord form = readFormWord(FORM);
  // Both words are judged before anything is touched: a wrong FORM with NEW leaves the older file
  // in its place.
  if (status == std::end(statusWords) || !form.understood) return ioKeywordError;
  UNFINISHEDFILES.names.erase(UNIT);  // left by who closed the unit otherwise
  UNFINISHEDFILES.underOwnName.erase(UNIT);

  std::string name;
  // A scratch file goes without a name, so the one given is ignored and a file that has it is not
  // touched.
  if (status->second != OpenMode::Scratch) FILNAM(PREFIX, NAME, EXTENSION, name);
  const bool isNew = status->second == OpenMode::New && !name.empty();
  if (isNew && !makeRoomFor(name)) return ioReadOnly;
  const int opened = openUnit(UNIT, name, status->second, form.form, form.recordLength);
  const bool isRead = status->second == OpenMode::Old || status->second == OpenMode::ReadOnly;
  if (opened == ioSuccess && isRead) noteUsed(whereWritten(unitFileName(UNIT)));
  // Tells CLOSUN to note the file as output once it has been closed without error.
  if (opened == ioSuccess && isNew) UNFINISHEDFILES.underOwnName.insert(UNIT);
  return opened;
}

int OPENRF(int UNIT, std::string_view PREFIX, std::string_view NAME, std::string_view EXTENSION,
           std::string_view STATUSWORD, std::string_view FORM) {
  const std::string_view word = trimmed(STATUSWORD);
  std::string name;
  FILNAM(PREFIX, NAME, EXTENSION, name);
  // OLD becomes READ, so such a file cannot be written by mistake. Only NEW with a name goes on
  // below; the other words and a blank name are left to OPNFIL.
  if (word != "NEW" || name.empty())
    return OPNFIL(UNIT, PREFIX, NAME, EXTENSION, word == "OLD" ? "READ" : word, FORM);
  const FormWord form = readFormWord(FORM);
  if (!form.understood) return ioKeywordError;
  const std::string path = whereWritten(name);
  std::error_code ignored;
  const auto kind = std::filesystem::status(path, ignored).type();
  using enum std::filesystem::file_type;
  // Who waits at the other end of a pipe would wait for ever if it got another name.
  if (kind == fifo) return ioFileExists;
  UNFINISHEDFILES.names.erase(UNIT);
  // What is no file cannot be replaced: opening it tells why.
  if (kind != regular && kind != not_found)
    return openUnit(UNIT, path, OpenMode::Old, form.form, form.recordLength);
  if (isKeptFromWriting(path)) return ioReadOnly;
  // In use means that another writer has that scratch name, so the next number is tried. With
  // ".part" and ".2.part" taken, this one gets ".3.part". Any other failure ends the search at
  // once, and so does the 64th name.
  int status = ioInUse, number = 0;
  while (status == ioInUse && number < mostWriters) {
    const std::string unfinished = unfinishedName(path, ++number);
    takePlaceOf(unfinished, path);
    status = openOwnUnit(UNIT, unfinished, OlderFile::Removed, form.form, form.recordLength);
  }
  if (status != ioSuccess) return status;
  // Clears away what earlier programs left behind the own number. A removal sets the count back to
  // -1, which the loop raises to 0, so eight names in a row must yield nothing. If the own number
  // is 1 and files are left at 2 and 5, the search ends at 13.
  constexpr int farEnough = 8;  // no such file behind so many missing ones
  for (int missing = 0; missing < farEnough && number < mostLeft; ++missing) {
    if (removeAbandoned(unfinishedName(path, ++number))) missing = -1;
  }
  // Entered only when the file is open, so a failed opening leaves nothing for CLOSUN to name.
  UNFINISHEDFILES.names[UNIT] = {name, path};
  return ioSuccess;
}

std::string finalFileName(int unit) {
  // A file without an entry already has its final name, which the unit itself knows.
  const auto found = UNFINISHEDFILES.names.find(unit);
  return found != UNFINISHEDFILES.names.end() ? found->second.typed : unitFileName(unit);
}

void discardFile(int unit) {
  const std::string name = unitFileName(unit);
  const bool isUnfinished = UNFINISHEDFILES.names.erase(unit) > 0;
  // Taken while the unit is still open. After closing, `isAt` tells whether the name still leads
  // to the same file, so that one which another program has put there is not removed.
  const HeldFile held(unit);
  (void)closeUnit(unit);
  if (isUnfinished && held.isAt(name)) (void)removeFile(name);
}

// discardFile takes its entry out whatever closing says, so this comes to an end.
void discardUnfinishedFiles() {
  while (!UNFINISHEDFILES.names.empty()) discardFile(UNFINISHEDFILES.names.begin()->first);
}

int OPNOLD(int UNIT, std::string_view PREFIX, std::string_view NAME, std::string_view EXTENSION,
           std::string_view STATUSWORD, std::string_view FORM) {
  return OPNFIL(UNIT, PREFIX, NAME, EXTENSION, STATUSWORD, FORM);
}

int OPNPRT(int UNIT, std::string_view PREFIX, std::string_view NAME, std::string_view EXTENSION,
           std::string_view STATUSWORD) {
  return OPNFIL(UNIT, PREFIX, NAME, EXTENSION, trimmed(STATUSWORD) == "NEW" ? "PRINT" : STATUSWORD,
                "FORMATTED");
}

namespace {

// Gives closed files their names; the first that has none.
std::string finish(std::vector<UnfinishedFiles::Waiting> files) {
  // A command that Ctrl-C has broken off may not have looked whether they are whole.
  if (RUNOUTCOME.isBrokenOff && RUNOUTCOME.isOneWhole) {
    // An entry without a written name stands for an older file that was to go to its backup; there
    // is nothing to remove, and it stays.
    for (const auto& file : files)
      if (!file.written.empty()) (void)removeFile(file.written);
    // No name is reported as failed, so CLOSUN answers with success.
    return {};
  }
  // The files are looked at before the first gets its name, so that one gone astray stops the
  // whole group with the older files unchanged. An entry without `held` passes unchecked.
  std::vector<FinishedFile> finished;
  for (const auto& file : files) {
    // Where there are no locks, somebody may have removed it or put another one there.
    if (file.held && !file.held->isAt(file.written)) return file.names.typed;
    finished.push_back({file.written, file.names.path});
  }
  // The answer is a path; callers know the file by the name that was typed, so it is exchanged
  // below.
  std::string failed = giveNames(finished);
  if (failed.empty()) return failed;
  for (const auto& file : files) {
    if (!file.written.empty()) (void)removeFile(file.written);
    if (file.names.path == failed) failed = file.names.typed;
  }
  return failed;
}

}  // namespace

int CLOSUN(int UNIT) {
  const auto found = UNFINISHEDFILES.names.find(UNIT);
  if (found == UNFINISHEDFILES.names.end()) {
    // Asked before closing, as the unit has the name only while it is open.
    const std::string path = whereWritten(unitFileName(UNIT));
    const bool isOutput = UNFINISHEDFILES.underOwnName.erase(UNIT) > 0;
    const int status = closeUnit(UNIT);
    if (isOutput && status == ioSuccess) noteOutput(path);
    return status;
  }
  // The hold begins before the unit is closed and lasts until the file has its name, so other
  // programs do not take the scratch file for an abandoned one in between.
  UnfinishedFiles::Waiting file{unitFileName(UNIT), found->second,
                                std::make_unique<HeldFile>(UNIT)};  // until it has its name
  UNFINISHEDFILES.names.erase(found);
  if (const int status = closeUnit(UNIT); status != ioSuccess) {
    // A file that could not be closed may be incomplete. It goes, and the older one keeps its
    // name.
    if (file.held->isAt(file.written)) (void)removeFile(file.written);
    return status;
  }
  std::vector<UnfinishedFiles::Waiting> files;
  // Either the shared list or a list for this one file, so both cases use the same steps.
  std::vector<UnfinishedFiles::Waiting>& all =
      UNFINISHEDFILES.isTogether ? UNFINISHEDFILES.waiting : files;
  constexpr std::size_t mostHeld = 200;  // the system lets a program have some 1000 files open
  // With 200 already waiting, the next one goes without its hold, and `finish` then skips the
  // check for it.
  if (all.size() >= mostHeld) file.held.reset();
  all.push_back(std::move(file));
  // In a group, success means only that the file is closed; whether it gets its name is told by
  // `keep`.
  return UNFINISHEDFILES.isTogether || finish(std::move(files)).empty() ? ioSuccess : ioCloseError;
}

// The flag and the list are shared, so only one such object may live at a time: the end of an
// inner one would drop the files of the outer.
FilesTogether::FilesTogether() { UNFINISHEDFILES.isTogether = true; }

FilesTogether::~FilesTogether() {
  // Finds nothing after `keep`, which has emptied the list.
  for (const auto& file : UNFINISHEDFILES.waiting) {
    if (!file.written.empty()) (void)removeFile(file.written);
  }
  UNFINISHEDFILES.waiting.clear();
  UNFINISHEDFILES.isTogether = false;
}

bool FilesTogether::withdraw(std::string_view name) {
  const std::string path = whereWritten(name);
  if (isKeptFromWriting(path)) return false;
  // The empty written name marks it as one to be put aside without a successor. It takes effect
  // only with `keep`; until then the file stays.
  UNFINISHEDFILES.waiting.push_back({"", {std::string(name), path}, nullptr});
  return true;
}

// The list is emptied first, so the destructor cannot remove anything under a scratch name that is
// no longer ours.
std::string FilesTogether::keep() { return finish(std::exchange(UNFINISHEDFILES.waiting, {})); }

int CLOSRF(int UNIT) { return CLOSUN(UNIT); }
int CLOSEF(int UNIT) { return CLOSUN(UNIT); }
int CLOSU2(int UNIT) { return CLOSUN(UNIT); }

void FILEXS(std::string_view /*KIND*/, std::string_view PREFIX, std::string_view NAME,
            std::string_view EXTENSION, bool& EXISTS) {
  std::string name;
  FILNAM(PREFIX, NAME, EXTENSION, name);
  EXISTS = fileExists(name);
}

int RENFIL(std::string_view OLD, std::string_view NEW) {
  const std::string_view oldName = trimmed(OLD), newName = trimmed(NEW);
  // Asked first: a name of 256 characters gives -2 whether or not there is such a file, one of 255
  // goes on.
  if (oldName.size() > longestRenamedName || newName.size() > longestRenamedName) return -2;
  if (!resolveNewFileName(oldName).exists) return 1;
  return renameFile(oldName, newName) == 0 ? 0 : -1;
}

void IOSTXT(int CODE, std::string& TEXT) {
  // Right-aligned in six columns: 29 gives "    29:FILE NOT FOUND".
  const std::string code = integerColumns(CODE, 6);
  for (const auto& [known, text] : ioStatusTexts) {
    if (known != CODE) continue;
    TEXT = code + ':';
    TEXT += text;
    return;
  }
  TEXT = "OPERATING SYSTEM MESSAGE NO.: " + code;
}

}  // namespace quandel
