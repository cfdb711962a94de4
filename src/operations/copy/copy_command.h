// copy_command.h: COPY, SET COPY and CHANGE.
#pragma once

#include <span>
#include <string>
#include <vector>

namespace quandel {

inline constexpr int copyDestination = 1, copySource = 2;  // results files

// COPYSRC: the results file to copy from, 0 none. COPMEN: 0 data were copied, 1 none, -1 after an
// error.
[[nodiscard]] int COPMEN(int COPYSRC);
// SET COPY. 1 a branch was refused, -1 after an error.
[[nodiscard]] int SETCOP(int& COPYSRC);
void COPVER();
// At the end of the run: loads and results that COPY has parted.
void tellRunLoads();
// CHANGE. 0 done or ended by the user.
[[nodiscard]] int CHGMEN();
// Its dialogues about the numbers and about the names of result cases. LIST: the superelements to
// change.
[[nodiscard]] int CHRNUM(std::span<const int> LIST);
[[nodiscard]] int CHRNAM(std::span<const int> LIST);

// How messages name a superelement of the current file.
struct SuperelementName {
  int type = 0, index = 1;
};
[[nodiscard]] int readSuperelementName(int reference, SuperelementName& name);

}  // namespace quandel
