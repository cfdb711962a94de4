// working_file.h: OPEN and the working file.
#pragma once
#include <array>
#include <string>
#include <string_view>

namespace quandel {

// The working file and the data base files that go on where it is full.
inline constexpr std::array workingFileChain = {1, 4, 5, 6};

// The working-file mode of OPEN, READ and the command loop.
enum WorkingFileMode : int { scratchFile = 0, writableFile = 1, readOnlyFile = 2 };

// The OPEN command. 0 done or ended by the user, -1 not opened.
[[nodiscard]] int KINOPN(int& TYPE, std::string& PREFIX, int& DATARD, int& MODE);
// The units to read from and to write to, and the first two of the unit pool.
void KIFUNT(int& IREAD, int& IWRITE, std::array<int, 2>& IPAIR);
void ANSUNT(int& IUNIT);

// Opens a data base file as the working file in place of the present one. STATUSWORD: NEW, OLD,
// READ or SCRATCH. When that fails the user is told, and a fresh scratch file serves: DATARD and
// MODE become 0.
bool openWorkingFile(const std::string& PREFIX, const std::string& NAME,
                     const std::string& STATUSWORD, int& DATARD, int& MODE,
                     std::string_view FAILURE = "FILE NOT OPENED, STATUS= $$$$$$$$$$$ ");
bool workingFileHasResults();
// After another file could not take its place: opens the file that was the working file before, by
// its whole name. False when it was a scratch file, which is gone.
bool reopenWorkingFile(const std::string& NAME, int FORMERMODE, int& MODE);
// After a working file could not be opened: the data base's scratch file serves again.
void useScratchWorkingFile(int& DATARD, int& MODE);

// The end of a command: what it stored in the working file is saved as a whole. When that or the
// command itself failed at the data base, the file is again as before the command, and the user is
// told; DATARD and MODE follow.
void saveCommand(int& DATARD, int& MODE);

}  // namespace quandel
