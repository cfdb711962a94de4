// member_list.h: the member list file: commands that make the deck's members in Arboline.
#pragma once
#include <string_view>

#include "converters/deck/model_tables.h"
#include "platform/card_fields.h"

namespace quandel::deck {

void beginMemberList(std::string_view program);  // such as "SACS"
// The member of a row, from its card. Without a CREATE command when one of its joints is missing.
void listMember(const DeckModel& MODEL, int row, const CardFields& card);
void endMemberList();

}  // namespace quandel::deck
