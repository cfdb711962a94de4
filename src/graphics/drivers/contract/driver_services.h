// driver_services.h: small services for drivers: texts for their headers, waiting.
#pragma once
#include <string>

namespace quandel {

// CODE 1 the library's identification, 3 the date ("Thu Dec 31 2026"), 4 the time ("17:03:59"),
// 5 both ("Thu Dec 31 17:03:59 2026"); "?" for any other.
std::string SYSTXT(int CODE);
void SleepMillis(int MILLISECONDS);  // 0: one second; outside 1 to 10000: ten

}  // namespace quandel
