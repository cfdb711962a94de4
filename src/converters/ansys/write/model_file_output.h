// model_file_output.h: head, real constants and beam sections of the ANSYS model file. The writers
// answer the status of the first write that failed.
#pragma once
#include "converters/ansys/write/packet_report.h"

namespace quandel {

[[nodiscard]] int ANPP27(int UNIT, AnsysCounts& COUNTS);  // the head, when all stores are filled
[[nodiscard]] int WRCDAT(int UNIT, AnsysCounts& COUNTS);  // real constants and beam sections

}  // namespace quandel
