// help.h: the HELP command that every menu has.
#pragma once
#include <string>
#include <string_view>

#include "foundation/system/named_entries.h"

namespace quandel {

// 0 installed, 1 the name exists, 2 the table is full, -1 cannot be registered.
int HLPINS(std::string_view NAME, TextRoutine ROUTINE);
void HLPMNU();
void HLPSUP(std::string& NAME);
void HLPSYN(std::string& NAME);
void HLPKEY(std::string& NAME);
void HLPSTL(std::string& NAME);

}  // namespace quandel
