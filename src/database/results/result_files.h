// result_files.h: selects, opens and closes results files.
//
// Every record routine reads from the current input file and stores into the current output file.
#pragma once
#include <span>
#include <string>
#include <string_view>

namespace quandel {

// Selects both files by unit (number of a data base file) and kind. The word "DEFAULT" keeps the
// current file, "CURRENT" returns its unit; a negative unit releases a file; any other word
// releases the current one. 0, 7341 no results in the file, 7399 no free slot.
[[nodiscard]] int SRES73(int& INPUTUNIT, std::string_view INPUTKIND, int& OUTPUTUNIT,
                         std::string_view OUTPUTKIND, int PRINTSWITCH);
// Opens a data base file and selects it. FILESTATUS: the open keyword; on return "RESULTS",
// "EMPTY", "ERROR" and the like.
void OPEN73(int IFILE, std::string_view PREFIX, std::string_view NAME, std::string_view EXTENSION,
            std::string& FILESTATUS);
// Chains data base files: each one after the first goes on where the one before it is full.
[[nodiscard]] int EXTC73(std::span<const int> IFILES);
// Opens the next extension of a chain under NAME and its position in the chain.
void EXTF73(long long& IFILE, long long& IEXTF, long long LIMIT, std::string_view NAME,
            std::string& FILESTATUS);
// Whether something was stored in a data base file that a saving would keep.
bool hasUnsavedData(int fileNumber);
// Closes a data base file as it was saved last: what was stored since is given up.
void closeWithoutSaving(int file);
// The same for a scratch file, which stays open. False when there is nothing to go back to.
[[nodiscard]] bool returnToSaved(int file);
// Completes and releases all data groups and closes the results files. IFILE negative: stops the
// program's units too.
[[nodiscard]] int CLOS73(int IFILE);

}  // namespace quandel
