// copy_command.h: COPY, SET COPY and CHANGE.
#pragma once

namespace quandel {

[[nodiscard]] int COPMEN(int& COPYSRC, int& COPYREQ);                              // -1 after an error
[[nodiscard]] int SETCOP(int& COPYSRC, int& DATAREAD, int& MODE, int& COPYREQ);    // 1 a branch was refused
[[nodiscard]] int CHGMEN();

}  // namespace quandel
