// member_list.h: the member list file: commands that make the deck's members in Arboline.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <unordered_set>

#include "converters/deck/model_tables.h"
#include "platform/card_fields.h"

namespace quandel::deck {

void beginMemberList(std::string_view program);  // such as "SACS"
// The member of a row, from its card. Without a CREATE command when one of its joints is missing.
void listMember(const DeckModel& model, int row, const CardFields& card);
void endMemberList();

// Names the members or plates that stand in the deck more than once: all of them are converted. Two
// beams side by side are usual, when their groups, offsets or the order of their joints differ.
class RepeatedCards {
 public:
  explicit RepeatedCards(std::string_view kind) : kind_(kind) {}  // "MEMBER" or "PLATE"
  void add(std::span<const std::string> cards);                   // of one member
  void tell() const;                                              // how many, at the end

 private:
  std::string_view kind_;
  std::unordered_set<std::string> known_;
  int count_ = 0;
  std::string example_;
};

}  // namespace quandel::deck
