// working_file.h: OPEN and the working file.
#pragma once
#include <array>
#include <string>

namespace quandel {

[[nodiscard]] int KINOPN(int& TYPE, std::string& PREFIX, int& DATARD, int& MODE);
void KIFUNT(int& IREAD, int& IWRITE, std::array<int, 2>& IPAIR);
void ANSUNT(int& IUNIT);

// After a working file could not be opened: the data base's scratch file serves again.
void useScratchWorkingFile(int& DATARD, int& MODE);

}  // namespace quandel
