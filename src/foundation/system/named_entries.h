// named_entries.h: routines registered by name, so that a library can call one without knowing
// who owns it.
#pragma once
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace quandel {

using PlainRoutine = void (*)();
using BannerRoutine = void (*)(std::string& NAME, std::string& TITLE, std::string& VERSION,
                               std::string& ITEM4, std::string& ITEM5, std::string& DATE);
using TextRoutine = void (*)(std::string& TEXT);
using TextIntRoutine = void (*)(std::string& TEXT, int& I1);
using TextTwoIntRoutine = void (*)(std::string& TEXT, int& I1, int& I2);
using NamedRoutine = std::variant<std::monostate, PlainRoutine, BannerRoutine, TextRoutine,
                                  TextIntRoutine, TextTwoIntRoutine>;

struct NamedEntry {
  std::string name;
  int kind = 0;  // 1 is found in any case (95 characters count), 2 exactly
  NamedRoutine routine;
};
extern std::vector<NamedEntry> NAMEDREG;  // in the order of registration; nothing leaves it

// The first entry that fits the name, null when none does.
const NamedEntry* FindEntry(std::string_view NAME);
// A name that is there already gets the new routine and kind and keeps its place.
[[nodiscard]] int AddEntry(NamedRoutine ROUTINE, std::string_view NAME, int KIND);  // 1: empty name
[[nodiscard]] int RegNamedEntry(NamedRoutine ROUTINE, std::string_view NAME);       // kind 1
[[nodiscard]] int FindNamedEntry(std::string_view NAME, NamedRoutine& ENTRY);       // 1: not found
NamedRoutine GetEntryPtr(std::string_view NAME);                                    // empty: none
int EntryKind(const NamedRoutine& ROUTINE);  // 0: not registered

// Call a registered routine of the fitting shape; the program runner's call status becomes 0, or 1
// when the entry is empty, not registered or of another shape (nothing is called then).
void CallEntry12I(const NamedRoutine& ENTRY, std::string& T1, std::string& T2, std::string& T3,
                  std::string& T4, std::string& T5, std::string& T6);
void CallEntryStr(const NamedRoutine& ENTRY, std::string& TEXT);
void CallEntryStrI(const NamedRoutine& ENTRY, std::string& TEXT, int& I1);
void CallEntryS2I(const NamedRoutine& ENTRY, std::string& TEXT, int& I1, int& I2);
[[nodiscard]] int CallByName(std::string_view NAME);  // without arguments; 1: no such routine

}  // namespace quandel
