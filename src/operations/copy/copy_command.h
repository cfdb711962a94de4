// copy_command.h: COPY, SET COPY and CHANGE.
#pragma once

#include <span>
#include <string>
#include <vector>

namespace quandel {

inline constexpr int copyDestination = 1, copySource = 2;  // results files

// COPYSRC: the results file to copy from, 0 none; COPYREQ: the work array with the cases to copy, 0
// none. COPMEN: 0 data were copied, 1 none, -1 after an error.
[[nodiscard]] int COPMEN(int& COPYSRC, int& COPYREQ);
// SET COPY. 1 a branch was refused, -1 after an error.
[[nodiscard]] int SETCOP(int& COPYSRC, int& COPYREQ);
// The superelements that have result cases in the two files, -1 none.
void FNDSUP(int SRCF, int DSTF, int& SRCSUP, int& DSTSUP);
void COPVER();
// CHANGE. 0 done or ended by the user.
[[nodiscard]] int CHGMEN();
// Its dialogues about the numbers and about the names of result cases. LIST: the superelements to
// change; for names the top one, which lists the cases of all, stands behind them.
[[nodiscard]] int CHRNUM(std::span<const int> LIST);
[[nodiscard]] int CHRNAM(std::span<const int> LIST);

// The first-level superelements of the file in use; of a file without a hierarchy the one that it
// has.
struct SuperelementList {
  std::vector<int> listed;  // for the table; empty without a hierarchy
  std::vector<int> references;
  int top = 0;
};
// Selects the top superelement of a results file. Answers 0, or the status of `service` that
// failed.
[[nodiscard]] int listSuperelements(int FILE, SuperelementList& list, std::string& service);

// How messages name a superelement of the current file.
struct SuperelementName {
  int type = 0, index = 1;
};
[[nodiscard]] int readSuperelementName(int reference, SuperelementName& name);

}  // namespace quandel
