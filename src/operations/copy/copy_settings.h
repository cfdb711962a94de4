// copy_settings.h: which result cases COPY protects, and which datatypes it verifies.
#pragma once
#include <string_view>

namespace quandel {

void PRORES(int OPTION, int KEY, int& VALUE);                  // 1 get, 2 set, 3 clear all
void VERSWT(int OPTION, std::string_view NAME, int& STATE);    // 1 set, 2 ask

}  // namespace quandel
