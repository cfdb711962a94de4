// result_case_names.h: result cases and load cases get other numbers and names. -1: an error was reported.
#pragma once

namespace quandel {

[[nodiscard]] int RENRES(int FILE, int SUP, int IRES, int NEWCASE, int NEWRUN, int ATYPE, int NEWOCC, int OPT, float VALUE);
[[nodiscard]] int RENLOA(int FILE, int SUP, int IRES, int OFFSET);
[[nodiscard]] int RENRCP(int FILE, int SUP, int IRES, int MAXIDX);
[[nodiscard]] int RWDREF(int FILE, int SUP, int IWRES, int ATYPE, int NEWOCC, int OPT, float VALUE);

}  // namespace quandel
