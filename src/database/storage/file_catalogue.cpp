/*
 * Opens the physical files behind the entries of MDFILES and moves a file aside when its name is
 * to be made anew. ICAT00 checks its arguments, opens the file in sequence or through CIO, and
 * fills the entry last. A direct open as new refuses a name that exists, so DAOP00 has to run
 * before it and turn the former file and its extensions into backups. DAOP00 also stores the
 * former saving number in MDFILES.replacedSavings, by which mayReplaceExtension recognises
 * extensions that were left behind.
 */
#include "database/storage/file_catalogue.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>

#include "database/storage/change_file.h"
#include "database/storage/error_reports.h"
#include "database/storage/md_file_table.h"
#include "database/storage/storage_parameters.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/named_values.h"
#include "foundation/utility/replaced_files.h"
#include "platform/file_names.h"
#include "platform/file_rights.h"
#include "platform/processes.h"
#include "platform/record_files.h"
#include "platform/word_files.h"

namespace quandel {

namespace {

const std::string nameTooLong = "File name too long.";

enum Status : std::int64_t { isNew = 1, isOld = 2, isUnknown = 3, isScratch = 5, isRead = 6 };
enum Organisation : std::int64_t { isSequential = 1, isDirect = 2 };

// Byte-order settings by file number; a file without one has -2.
constexpr std::int64_t notYetKnown = -2;
constexpr std::int64_t foundSwapped = 2;
// The key is the number of the file, not the entry itself, so a setting outlives the entry being
// filled again. Reading and storing go through FSET00.
std::map<std::int64_t, std::int64_t> byteOrderSettings;

// An empty word marks a status that does not exist, such as 4; ICAT00 uses this as its check of
// ISTAT.
std::string_view statusWord(std::int64_t status) {
  switch (status) {
    case isNew:
      return "NEW";
    case isOld:
      return "OLD";
    case isUnknown:
      return "UNKNOWN";
    case isScratch:
      return "SCRATCH";
    case isRead:
      return "READ";
    default:
      return {};
  }
}

void reportWithHeadline(std::string_view headline, const std::string& message) {
  printLine(headline);
  reportLine(message);
}

std::int64_t refuseArgument(std::int64_t status, std::string_view text, std::int64_t value) {
  reportWithHeadline("  ** ERROR **, ICAT00 has detected an error ",
                     ReportLine().text(text).integer(value, 10).str());
  return status;
}

// Pads but does not cut: 7 becomes 0007, while 12345 stays as it is.
std::string fourDigits(std::int64_t number) {
  const std::string digits = std::to_string(number);
  return digits.size() < 4 ? std::string(4 - digits.size(), '0') + digits : digits;
}

// A blank name is made up; a scratch file without a folder goes to the scratch folder.
std::string physicalName(std::string_view name, std::int64_t unit, std::int64_t status) {
  std::string result(trimmed(name));
  // For unit 7 a blank name becomes SCR0007 as a scratch file and DHS0007 otherwise.
  if (isBlank(result)) result = (status == isScratch ? "SCR" : "DHS") + fourDigits(unit);
  if (status != isScratch || result.find_first_of("/\\:") != std::string::npos) return result;
  std::string stem;
  TMPNAM(stem);
  // With an even option word the name goes straight behind the stem. With an odd one the start
  // count follows as well: SCR0007 and a count of 12 end in SCR000712.
  if (DHSPAR.optionWord % 2 == 0) return std::string(trimmed(stem)) + result;
  return std::string(trimmedBoth(stem))
      .append(trimmedBoth(result))
      .append(std::to_string(DHSPAR.startCount));
}

// 0, or the I/O status.
int openSequential(int unit, const std::string& name, std::int64_t status) {
  switch (status) {
    case isScratch:
      return openUnit(unit, {}, OpenMode::Scratch, RecordForm::Unformatted);
    case isRead:
      return openUnit(unit, name, OpenMode::ReadOnly, RecordForm::Unformatted);
    case isNew:
      return OPNFIL(unit, "", name, "", "NEW", "UNFORMATTED");
    case isOld:
      return openUnit(unit, name, OpenMode::Old, RecordForm::Unformatted);
    default:
      return openUnit(unit, name, OpenMode::Unknown, RecordForm::Unformatted);
  }
}

// Whether the first two words are those of a data base file written in the other byte order.
bool looksSwapped(std::int64_t handle) {
  constexpr std::int64_t identification = 0x2020202056524144;  // "DARV" and four blanks
  constexpr std::int64_t largestPlausible = 65535;
  std::int64_t head[2] = {};
  std::int64_t errorNumber = 0, moved = 0;
  // The identification is compared as it stands, so the number before it has to tell the byte
  // order. Read the wrong way round, a small number becomes huge: 1 turns into 2 to the power of
  // 56. A file with fewer than two words does not count as swapped.
  CioTransfer(handle, 2, 0, 2, head, errorNumber, moved);
  return moved == 2 && head[1] == identification && head[0] > largestPlausible;
}

// Whether the file system has no room for the name of the change file that belongs to a data base.
bool isNameTooLong(const std::string& path) {
  constexpr std::size_t longestPart = 255;
  // The folder is taken off, because the limit holds for one part of a path. What is measured is
  // the longer name of the change file, so a data base can be refused although its own name would
  // fit.
  return changeFileName(path).size() - folderOfFile(path).size() > longestPart;
}

// Whether some program has the file of exactly this name open for writing.
bool isInUse(const std::string& name) {
  // A file that is missing, or that cannot be opened for reading, counts as not in use. Otherwise
  // it is opened just long enough to ask whether it is held.
  if (!resolveNewFileName(name).exists) return false;
  std::int64_t errorNumber = 0, handle = -1, words = 0;
  CioOpen(isRead, errorNumber, handle, words, name);
  if (handle < 0) return false;
  const bool isHeld = CioIsHeld(handle);
  closeWordFile(handle);
  return isHeld;
}

std::string inSystemFolder(std::string_view name) {
  std::error_code failure;
  const std::filesystem::path folder = std::filesystem::temp_directory_path(failure);
  // Without a slash find_last_of returns npos, and npos + 1 is 0, so the whole name is kept.
  return (folder / name.substr(name.find_last_of('/') + 1)).string();
}

// The number of the backup of a data base that fits; 0 when none does.
template <typename Fits>
int findBackup(const std::string& dataBase, Fits fits) {
  // The search ends at the first number that has no file, so a backup behind a gap in the numbers
  // is not found.
  for (int number = 1;; ++number) {
    const std::string backup = dataBase + endingOfBackup(number);
    if (!resolveNewFileName(backup).exists) return 0;
    if (fits(backup)) return number;
  }
}

// That of a data base of this saving that has just become the backup of one that is open: its
// extension goes with it.
int numberOfNewBackup(std::int64_t savingNumber) {
  // Zero stands for a file without a saving number. Searching for it would match any backup that
  // has none either.
  if (savingNumber == 0) return 0;
  for (const MdFileEntry& entry : MDFILES.entries) {
    const int number =
        !entry.saving.isKept ? 0 : findBackup(entry.saving.path, [&](const std::string& backup) {
          return savingNumberOf(backup) == savingNumber;
        });
    if (number != 0) return number;
  }
  return 0;
}

// A data base file and its extensions beside it: nothing else could open these any more.
std::vector<std::string> withExtensions(const std::string& path, std::int64_t savingNumber) {
  std::vector<std::string> files = {path};
  // Tries path2, path3 and so on; after path2 has been added the list holds two files, which makes
  // 3 the next number. The first file of another saving, in use or kept from writing ends the
  // list. Without a saving number nothing proves that a neighbour belongs to the data base, so the
  // file stays alone.
  for (std::string next = path + "2"; savingNumber != 0 && savingNumberOf(next) == savingNumber &&
                                      !isInUse(next) && !isKeptFromWriting(next);
       next = path + std::to_string(files.size() + 1))
    files.push_back(next);
  return files;
}

// Whether a data base has nothing but its head, as after a READ that has failed or was killed. An
// extension whose data base has just become a backup belongs to that.
bool holdsNothing(const std::string& path) {
  std::int64_t errorNumber = 0, handle = -1, words = 0;
  CioOpen(isOld, errorNumber, handle, words, path);
  // A file that cannot be opened counts as holding something, because DAOP00 deletes the ones for
  // which this returns true.
  if (handle < 0) return false;
  FoundChanges changes = findChanges(path, handle, ExactOpen::ReadOnly);
  // Complete changes come with an open handle of their own, which has to be closed here.
  if (changes.kind == ChangesFound::Complete) closeWordFile(changes.handle);
  // Any doubt counts against empty: changes of whatever kind, an error while looking for them, or
  // another program using them. A lone head counts as empty only if its saving number is not that
  // of a fresh backup, since it would then be an extension of that data base.
  const bool isEmpty =
      changes.kind == ChangesFound::None && changes.errorNumber == 0 && !changes.isInUse &&
      (isBlankFile(handle) ||
       (isHeadAlone(handle) && numberOfNewBackup(savingNumberOnDisk(handle)) == 0));
  closeWordFile(handle);
  return isEmpty;
}

// A file becomes the backup of its name, and what an interrupted saving has left goes with it.
// However that is broken off, they are not parted. The status is that of CioRename.
std::int64_t moveToBackup(const std::string& name, const std::string& backup,
                          std::int64_t& errorNumber) {
  const std::string changes = changeFileName(name), backupChanges = changeFileName(backup);
  const bool hasChanges = resolveNewFileName(name).exists && resolveNewFileName(changes).exists;
  // The change file gets its second name before the data base is renamed. At every moment in
  // between, the data base has its changes beside it, whichever of the two names it bears.
  errorNumber = hasChanges ? linkFile(changes, backupChanges) : 0;
  if (errorNumber != 0) return -1;
  std::int64_t status = 0;
  CioRename(name, backup, errorNumber, status);
  if (status != 0) return status;
  // After the rename one change file is surplus. If there were changes, it is the one under the
  // old name. If there were none, one already lying under the backup's name would be taken for
  // changes of the file that has just moved there.
  const std::string& useless = hasChanges ? changes : backupChanges;
  errorNumber = resolveNewFileName(useless).exists ? removeFile(useless) : 0;
  return errorNumber == 0 ? 0 : -1;
}

bool isDataBaseName(std::string_view name) {
  constexpr std::string_view extension = ".KIN";
  return name.size() > extension.size() &&
         equalIgnoringCase(name.substr(name.size() - extension.size()), extension);
}

}  // namespace

std::int64_t savingNumberOf(const std::string& path) {
  std::int64_t errorNumber = 0, handle = -1, words = 0;
  CioOpen(isRead, errorNumber, handle, words, path);
  // Zero is returned for a file that cannot be opened as well as for one without a saving, so two
  // zeros do not show that files belong together.
  const std::int64_t number = handle < 0 ? 0 : savingNumberOnDisk(handle);
  closeWordFile(handle);
  return number;
}

std::int64_t openFailureCode(std::int64_t systemErrorNumber) {
  switch (systemErrorNumber) {
    // An open that fails without a system error number is reported as a name too long, and
    // openFailureText words 0 the same way.
    case 0:
    case ENAMETOOLONG:
      return -17;
    case ENOSPC:
    case EDQUOT:
      return -7;
    case EAGAIN:
      return -10;
    case ENOENT:
      return -11;
    case EEXIST:
      return -12;
    case ENOTDIR:
    case EISDIR:
    case EINVAL:
    case ELOOP:
    case ESPIPE:
      return -14;
    case EACCES:
    case EPERM:
      return -15;
    case EROFS:
      return -18;
    default:
      return -13;
  }
}

std::string openFailureText(std::int64_t systemErrorNumber) {
  if (systemErrorNumber == 0) return nameTooLong;
  if (systemErrorNumber == EAGAIN) return "Another program has the file open for writing.";
  if (systemErrorNumber == ESTALE) return "Another program has changed the file meanwhile.";
  if (systemErrorNumber == ESPIPE) return "It is a pipe, not a file on a disk.";
  if (systemErrorNumber == ENOTUNIQ)
    return "Several names differ only in the case of their letters.";
  return systemErrorText(static_cast<int>(systemErrorNumber));
}

int openScratchWords(std::string_view name, std::int64_t unit, std::int64_t& handle) {
  const std::string path = physicalName(name, unit, isScratch);
  std::int64_t errorNumber = 0, ignored = 0, words = 0;
  CioOpen(isScratch, errorNumber, handle, words, path);
  // The folder may be read-only or full: the system's own one does as well.
  if (handle < 0) CioOpen(isScratch, ignored, handle, words, inSystemFolder(path));
  // The error of the first attempt is returned, as it concerns the folder that was asked for; that
  // of the second goes to ignored. ENAMETOOLONG fills in for a missing number, so that 0 means
  // success and nothing else.
  return handle >= 0 ? 0 : errorNumber != 0 ? static_cast<int>(errorNumber) : ENAMETOOLONG;
}

std::int64_t ICAT00(std::int64_t INDU, std::int64_t NWS, std::int64_t& MXPHYS, std::int64_t IU,
                    std::string_view CNAME, std::int64_t& ISTAT, std::int64_t IORG) {
  // The arguments are checked in turn before anything is opened, and the first bad one decides the
  // code from -1 to -5.
  CatalogueEntry* entry = catalogueEntry(INDU);
  if (entry == nullptr) return refuseArgument(-1, "     INDU less equal 0 ", INDU);
  if (NWS <= 0) return refuseArgument(-2, "     NWS less equal 0 ", NWS);
  if (statusWord(ISTAT).empty()) return refuseArgument(-3, "     Illegal ISTAT :", ISTAT);
  if (IORG != isSequential && IORG != isDirect)
    return refuseArgument(-4, "     Illegal IORG : ", IORG);
  if (IU < 0) return refuseArgument(-5, "     Negative unit number :", IU);

  const std::int64_t status = ISTAT;
  const std::string name = physicalName(CNAME, IU, status);
  // INDU is the index of the first word of an entry. With entries of 19 words, index 1 belongs to
  // file 1 and index 58 to file 4, as (58 - 1) / 19 + 1 = 4.
  const std::int64_t file = (INDU - 1) / entryLength + 1;
  // The entry is put together here and copied into MDFILES at the very end, so a return on failure
  // leaves the former contents in place.
  CatalogueEntry opened;
  opened.unit = IU;
  opened.sectorSize = NWS;
  opened.organisation = IORG;

  if (IORG == isSequential) {
    if (const int failure = openSequential(static_cast<int>(IU), name, status); failure != 0) {
      std::string cause;
      IOSTXT(failure, cause);
      reportWithHeadline(
          " *** ERROR *** ICAT00 has detected Fortran I/O  error:",
          ReportLine().text("    Seq. FORTRAN OPEN failed, IOSTAT = ").integer(failure, 10).str());
      reportCause(cause);
      // Callers recognise a failure by a negative result, so a positive I/O status changes its
      // sign: 2 is returned as -2.
      return failure > 0 ? -failure : failure;
    }
    opened.handle = IU;
    opened.length = status == isOld || status == isRead ? -1 : 0;
    ISTAT = status == isScratch ? status : 0;
    MXPHYS = largestSequentialFile;
    if (DHSPAR.IPSWSA >= 0) {
      ReportLine()
          .text(" Sequential file opened (CNAME,IU,NWS,STATUS) : ")
          .text(name)
          .blanks(1)
          .integer(IU, 6)
          .integer(NWS, 10)
          .blanks(3)
          .text(status == isRead ? "OLD" : statusWord(status))
          .print();
    }
  } else {
    std::int64_t errorNumber = 0;
    if (status == isScratch) {
      // Gets CNAME and not the finished name, because openScratchWords works out the physical name
      // itself.
      errorNumber = openScratchWords(CNAME, IU, opened.handle);
    } else {
      CioOpen(status, errorNumber, opened.handle, opened.length, name);
    }
    // One of the other byte order is only read.
    const bool isWritten =
        status != isScratch && status != isRead && opened.handle >= 0 &&
        !(status == isOld && isDataBaseName(name) && looksSwapped(opened.handle));
    if (isWritten) {
      // A file that will be written is held so that other programs can see it is in use; isInUse
      // asks for this very mark.
      errorNumber = CioHold(opened.handle);
      opened.isLocked = errorNumber == 0;
      if (errorNumber == ENOLCK) {
        errorNumber = 0;  // the file system has no locks: see file_saving.cpp
      } else if (errorNumber != 0) {
        // The report below goes by the handle and not by errorNumber, so a file that could not be
        // held must not stay open.
        closeWordFile(opened.handle);
      }
    }
    if (opened.handle < 0) {
      const std::int64_t code = openFailureCode(errorNumber);
      reportWithHeadline(" *** ERROR ***, ICAT00 has detected CIO I/O  error:",
                         ReportLine()
                             .text("     Direct access CIO OPEN failed, IOSTAT = ")
                             .integer(code, 10)
                             .str());
      MDFILES.refusal = openFailureText(errorNumber);
      reportCause(MDFILES.refusal);
      return code;
    }
    const bool mustExist = status == isOld || status == isRead;
    // A scratch file keeps its status 5, since openScratchWords gives no length to judge by.
    if (status != isScratch) ISTAT = opened.length > 0 ? 3 : 4;
    if (mustExist && opened.length == 0) {
      ISTAT = 0;
      opened.length = -1;
    }
    MXPHYS = largestDirectFile;
    if (DHSPAR.IPSWMD >= 0) {
      ReportLine().text(" Direct file opened: ").text(name).print();
      ReportLine()
          .text(" (IUINP,NWS,IUIDNT,MXPHYS,STATUS) : ")
          .blanks(1)
          .integer(IU, 10)
          .integer(NWS, 10)
          .integer(opened.handle, 6)
          .integer(opened.length, 20)
          .blanks(3)
          .text(statusWord(status))
          .print();
    }

    // A swap that was detected belongs to the file formerly opened under this number, so it is
    // forgotten before the new one is examined. A setting of 1 stays, and the detection below is
    // then skipped, as it needs a setting that is not yet known.
    if (FSET00(0, file) == foundSwapped) FSET00(notYetKnown, file);
    if (mustExist && isDataBaseName(name) && FSET00(0, file) == notYetKnown &&
        looksSwapped(opened.handle)) {
      FSET00(foundSwapped, file);
      // Swapping is switched on after looksSwapped has read the words as they lie on the disk; the
      // other way round, the test would see them already turned.
      CioSetSwap(opened.handle, 1);
      // A file asked for as old could be expected to be writable, so the caller is told by status
      // 6. One opened with status 6 was to be read only anyway and keeps the status found above.
      if (status == isOld) {
        ISTAT = 6;
        printLine(" File is swapped, only read access is allowed.");
      }
    }
  }

  if (DHSPAR.IPSWMD >= 0) {
    const std::int64_t setting = FSET00(0, file);
    if (setting == 1) printLine(" File is swapped (forced)");
    if (setting == foundSwapped) printLine(" File is swapped (autodetect)");
    if (setting < 0) printLine(" File is native");
  }
  *entry = opened;
  return 0;
}

std::int64_t ICAD00(std::int64_t& IU, std::int64_t NWS, std::int64_t& MXPHYS) {
  const std::int64_t organisation = IU < 0 ? isSequential : isDirect;
  // The sign has done its work in choosing the organisation; ICAT00 refuses negative units.
  if (IU < 0) IU = -IU;
  // The entry has to exist before ICAT00 is called, which looks it up by its index, and it is
  // taken off again if the open fails.
  MDFILES.entries.emplace_back();
  const std::int64_t index = entryLength * (std::ssize(MDFILES.entries) - 1) + 1;
  std::int64_t status = isScratch;
  const std::int64_t result = ICAT00(index, NWS, MXPHYS, IU, {}, status, organisation);
  if (result < 0) {
    MDFILES.entries.pop_back();
  } else {
    // From here on IU is an index and no longer a unit: behind three entries of 19 words it
    // becomes 58. After a failure it still holds the unit, without its sign.
    IU = index;
  }
  return result;
}

std::int64_t FSET00(std::int64_t VALUE, std::int64_t IFILE) {
  // Zero asks and can therefore not be stored. Storing -2 makes a file unknown again, and asking
  // for an unknown number adds nothing to the map.
  if (VALUE != 0) byteOrderSettings[IFILE] = VALUE;
  const auto found = byteOrderSettings.find(IFILE);
  return found == byteOrderSettings.end() ? notYetKnown : found->second;
}

std::string whyNotCreated(std::string_view name) {
  const ResolvedName file = resolveNewFileName(whereWritten(name));
  // With the dot behind it an empty folder part stands for the current folder.
  const std::string folder = folderOfFile(file.path).append(".");
  // The first reason that applies is the one told, so a missing folder is reported as missing and
  // not as denied access.
  const int errorNumber = !fileExists(folder)                                       ? ENOENT
                          : !mayAccess(folder, Access::Write)                       ? EACCES
                          : isKeptFromWriting(file.path)                            ? EACCES
                          : file.exists && !mayAccess(file.path, Access::ReadWrite) ? EACCES
                          : isInUse(file.path)                                      ? EAGAIN
                          : isNameTooLong(file.path)                                ? ENAMETOOLONG
                                                                                    : 0;
  return errorNumber == 0 ? std::string() : openFailureText(errorNumber);
}

bool namesExtension(const std::string& dataBase, std::string_view name) {
  // Reads the first NWR words of 8 bytes and looks for the bare file name anywhere among these
  // bytes. If the file is missing or shorter, the rest stays zero and does not match a name.
  std::string head(static_cast<std::size_t>(8 * DHSPAR.NWR), '\0');
  std::ifstream file(dataBase, std::ios::binary);
  file.read(head.data(), std::ssize(head));
  return head.find(name.substr(name.find_last_of("/\\") + 1)) != head.npos;
}

bool mayReplaceExtension(std::string_view name, const std::string& dataBase) {
  const ResolvedName file = resolveNewFileName(name);
  if (!file.exists) return true;
  std::int64_t errorNumber = 0, handle = -1, words = 0;
  CioOpen(isRead, errorNumber, handle, words, file.path);
  // What cannot be opened cannot be shown to belong to the former data base, so it is not
  // replaced.
  if (handle < 0) return false;
  const std::int64_t number = savingNumberOnDisk(handle);
  // A file without a saving number that is blank or has just its head holds no data that could be
  // lost.
  const bool wasNeverSaved = number == 0 && (isBlankFile(handle) || isHeadAlone(handle));
  closeWordFile(handle);
  if (wasNeverSaved ||
      std::ranges::find(MDFILES.replacedSavings, number) != MDFILES.replacedSavings.end())
    return true;
  // Older versions gave no numbers.
  return findBackup(dataBase, [&](const std::string& backup) {
           // Files without numbers would all be equal at 0, so in that case the head of the backup
           // must name the extension as well.
           return savingNumberOf(backup) == number &&
                  (number != 0 || namesExtension(backup, file.path));
         }) != 0;
}

std::int64_t DAOP00(std::string_view CNAME, std::int64_t ISTAT, std::string* FORMERFILE) {
  if (ISTAT != isNew || isBlank(CNAME)) return 0;
  const std::string former = whereWritten(trimmed(CNAME));
  takePlaceOf(former, former);
  // The number has to be read now, because it is needed at the end, when the file no longer has
  // this name.
  const std::int64_t savingNumber = savingNumberOf(former);
  std::int64_t errorNumber = 0, status = 0;
  if (isNameTooLong(former)) {
    errorNumber = ENAMETOOLONG;
    status = -1;
  } else if (isInUse(former) || isKeptFromWriting(former)) {
    // The value of the status is internal: 0 and 1 count as success, -17 selects the text for a
    // long name, and the caller receives -205 for any failure.
    errorNumber = isInUse(former) ? EAGAIN : EACCES;
    status = -18;
  } else if (holdsNothing(former)) {
    // A data base without contents is deleted and not kept as a backup. If removeIncomplete fails,
    // the file itself stays.
    errorNumber = removeIncomplete(former);
    if (errorNumber == 0) errorNumber = removeFile(former);
    status = errorNumber == 0 ? 0 : -1;
  } else if (resolveNewFileName(former).exists) {
    std::vector<FormerFile> files;
    // The facts of all the files are gathered before the first one moves, since their paths lead
    // nowhere afterwards.
    for (const std::string& file : withExtensions(former, savingNumber))
      files.push_back(formerFile(file));
    // An extension follows its data base: if that has just become backup 2, the extension takes
    // number 2 as well, provided mayBecomeBackup agrees. Otherwise numberOfBackups chooses one
    // number for the whole group.
    const int withDataBase = numberOfNewBackup(savingNumber),
              number = withDataBase != 0 && mayBecomeBackup(files.front(), withDataBase)
                           ? withDataBase
                           : numberOfBackups(files);
    const std::string ending = endingOfBackup(number), backup = former + ending;
    // The next one of its kind needs no word: what is read into the new file will tell.
    const bool isNews = isNewsOfBackup(files.front(), number, {}),
               isSettled = FORMERFILE == nullptr || !isNews ||
                           isNewsOfBackup(files.front(), number, files.front().facts);
    for (const FormerFile& file : files) {
      const std::int64_t moved = moveToBackup(file.path, file.path + ending, errorNumber);
      // The data base is the first of the files and it alone decides the status. If its move
      // fails, no extension is moved, so the group is not torn apart from that side.
      if (file.path == former) status = moved;
      if (moved != 0) break;  // an extension may stay
      markOutput(file.path + ending, file.facts);
    }
    if (status == 0)
      say(isNews && isSettled ? asNews : asNote,
          {"NOTE: THE FILE THAT HAD THIS NAME IS KEPT AS:", "{}"}, backup);
    // FORMERFILE is not null here, because without it the matter counts as settled.
    if (status == 0 && !isSettled) *FORMERFILE = backup;
  }
  // Zero is left out, since mayReplaceExtension would otherwise accept any file without a saving
  // number.
  if (status == 0 && savingNumber != 0) MDFILES.replacedSavings.push_back(savingNumber);
  // Status 1 from CioRename passes as success too, but without the notice that a backup was kept.
  if (status == 0 || status == 1) return 0;
  MDFILES.refusal = openFailureText(status == -17 ? 0 : errorNumber);
  reportLine(" *** ERROR ***, DAOP00 has detected CIO Rename  error:");
  reportCause(MDFILES.refusal);
  return -205;
}

}  // namespace quandel
