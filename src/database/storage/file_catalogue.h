// file_catalogue.h: opens the physical files of the data handling system.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace quandel {

inline constexpr std::int64_t largestSequentialFile = 1000000000;  // words
inline constexpr std::int64_t largestDirectFile = 137438952960;

// Opens a file and fills entry INDU, which must be there. ISTAT 1 new (an old file becomes a
// backup), 2 old, 3 unknown, 5 scratch, 6 read-only; on return 3 holds data, 4 empty, 5 scratch, 0
// an old file that is empty, 6 an old file of the other byte order. IORG 1 sequential, 2 direct. 0,
// or negative on failure.
std::int64_t ICAT00(std::int64_t INDU, std::int64_t NWS, std::int64_t& MXPHYS, std::int64_t IU,
                    std::string_view CNAME, std::int64_t& ISTAT, std::int64_t IORG);
// A work file under a generated name, IU negative for a sequential one. It gets a new entry behind
// the last one of MDFILES, whose index IU becomes.
std::int64_t ICAD00(std::int64_t& IU, std::int64_t NWS, std::int64_t& MXPHYS);
// Another scratch file beside the one of this name and unit. 0, or the system's error number.
[[nodiscard]] int openScratchWords(std::string_view name, std::int64_t unit, std::int64_t& handle);
// The byte-order setting of a file: VALUE 0 asks, others store. -2 not yet known, 2 swapped.
std::int64_t FSET00(std::int64_t VALUE, std::int64_t IFILE);
// Why a data base file of this name could not be created; empty when nothing is in the way.
std::string whyNotCreated(std::string_view name);
// The number of the last saving of a file; 0 when there is none.
std::int64_t savingNumberOf(const std::string& path);
// Whether the head of a data base names this file as its extension.
bool namesExtension(const std::string& dataBase, std::string_view name);
// Whether a new extension may take the place of the file that has its name: that belongs to the
// former data base of the name `dataBase`, which was made anew, too, or to none.
bool mayReplaceExtension(std::string_view name, const std::string& dataBase);
// The backup of a file that is to be created anew. 0, or -205. The user is told where it is: when
// that depends on what comes into the new file, FORMERFILE is its name (tellFormerFiles).
std::int64_t DAOP00(std::string_view CNAME, std::int64_t ISTAT, std::string* FORMERFILE = nullptr);

// The code with which a failed open is reported: -7 full, -11 missing, -12 exists, -13 cannot be
// created, -14 bad name, -15 denied, -17 name too long, -18 read-only.
std::int64_t openFailureCode(std::int64_t systemErrorNumber);
// Why it failed, for people.
std::string openFailureText(std::int64_t systemErrorNumber);

}  // namespace quandel
