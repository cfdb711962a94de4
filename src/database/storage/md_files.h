// md_files.h: opens and closes data base files. Failures set IERR and are reported.
#pragma once
#include <cstdint>
#include <span>
#include <string>

namespace quandel {

// Opens data base file IFILE. STATUS: NEW, OLD, EXTEND, READ, RESTART, ANY, UNKNOWN, SCRATCH,
// EMPTY; on return "EMPTY", "RESULTS", "ERROR" or as it came. NWS: sector size (1: the buffer size;
// negative: direct transfers). IUNIT positive: the file keeps an allocation account.
void MAOP02(std::int64_t IFILE, std::int64_t& NWS, std::int64_t IUNIT, std::string& FILNAM,
            std::string& STATUS);
// Closes a file with its extensions; 0 closes all. What can be written is written even after an
// earlier error, whose code stays. IERR 209: the file was not open.
void MACL02(std::int64_t IFILE);
// Saves all that was written to a file and its extensions since it was opened or saved last, as a
// whole; it stays open. 0, or the system's error number: then nothing of it is saved yet. Of a
// scratch file this is what it can be brought back to. Read-only files have nothing to save.
[[nodiscard]] int saveFile(std::int64_t dataBase);
// Whether there is anything to save, and the system's error of a write since the last saving.
bool hasUnsavedChanges(std::int64_t dataBase);
int failedWrite(std::int64_t file);
// Whether all is saved, but some of it stands in the change file beside the file: saveFile could
// not put it in place, and tries it again.
bool isSavedBeside(std::int64_t file);
// Closes a file with its extensions as it was saved last.
void closeUnsaved(std::int64_t dataBase);
// A scratch file holds again what it held when it was saved last, and stays open. False when it was
// not saved since it was opened.
[[nodiscard]] bool bringBackSaved(std::int64_t file);
// Establish the files named at the start, and write fresh heads into them.
void MDOP00(std::int64_t NMDF, std::int64_t& NWR, std::span<const std::int64_t> MNWS,
            std::span<const std::int64_t> IUNIT, std::span<std::int64_t> MAXLEN);
void SAOP00(std::int64_t NSF, std::span<std::int64_t> NWS, std::span<const std::int64_t> IUNIT);
void MDHD00();
void printOpenedFile(std::int64_t number, std::int64_t unit, std::int64_t limit,
                     std::int64_t sectorSize);
std::int64_t MDIP02(std::int64_t IFILE);  // integer type: 1 or 2
std::int64_t MDPR02(std::int64_t IFILE);  // file words per REAL*8 value
std::int64_t NWSI02(std::int64_t IFILE);  // sector size in values, 0 when not open

}  // namespace quandel
