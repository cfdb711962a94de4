#include "foundation/system/named_entries.h"

#include "foundation/system/program_runner.h"
#include "foundation/text/text_fields.h"

namespace quandel {

std::vector<NamedEntry> NAMEDREG;

namespace {

constexpr std::size_t comparedCharacters = 95;

bool sameInAnyCase(std::string_view a, std::string_view b) {
  return equalIgnoringCase(a.substr(0, comparedCharacters), b.substr(0, comparedCharacters));
}

// A name without its trailing blanks; of an all-blank one, one blank stays.
std::string_view withoutTrailingBlanks(std::string_view name) {
  const std::size_t last = name.find_last_not_of(' ');
  return name.substr(0, last == name.npos ? 1 : last + 1);
}

void setCallStatus(int status) { CALSTA(2, status); }

template <class Shape, class... Arguments>
void callAs(const NamedRoutine& entry, Arguments&... arguments) {
  const Shape* routine = std::get_if<Shape>(&entry);
  const bool callable = routine && *routine && EntryKind(entry) != 0;
  if (callable) (*routine)(arguments...);
  setCallStatus(callable ? 0 : 1);
}

bool holdsRoutine(const NamedRoutine& entry) {
  return std::visit(
      [](const auto& routine) {
        if constexpr (std::is_same_v<std::decay_t<decltype(routine)>, std::monostate>) {
          return false;
        } else {
          return routine != nullptr;
        }
      },
      entry);
}

}  // namespace

const NamedEntry* FindEntry(std::string_view NAME) {
  if (NAME.empty()) return nullptr;
  for (const NamedEntry& entry : NAMEDREG) {
    if (entry.name == NAME || (entry.kind == 1 && sameInAnyCase(entry.name, NAME))) return &entry;
  }
  return nullptr;
}

int AddEntry(NamedRoutine ROUTINE, std::string_view NAME, int KIND) {
  if (NAME.empty()) return 1;
  if (const NamedEntry* known = FindEntry(NAME)) {
    NamedEntry& entry = NAMEDREG[known - NAMEDREG.data()];
    entry.routine = ROUTINE;
    entry.kind = KIND;
  } else {
    NAMEDREG.push_back({std::string(NAME), KIND, ROUTINE});
  }
  return 0;
}

int RegNamedEntry(NamedRoutine ROUTINE, std::string_view NAME) {
  return AddEntry(ROUTINE, withoutTrailingBlanks(NAME), 1);
}

int FindNamedEntry(std::string_view NAME, NamedRoutine& ENTRY) {
  ENTRY = GetEntryPtr(withoutTrailingBlanks(NAME));
  return holdsRoutine(ENTRY) ? 0 : 1;
}

NamedRoutine GetEntryPtr(std::string_view NAME) {
  const NamedEntry* entry = FindEntry(NAME);
  return entry ? entry->routine : NamedRoutine{};
}

int EntryKind(const NamedRoutine& ROUTINE) {
  for (const NamedEntry& entry : NAMEDREG) {
    if (entry.routine == ROUTINE) return entry.kind;
  }
  return 0;
}

void CallEntry12I(const NamedRoutine& ENTRY, std::string& T1, std::string& T2, std::string& T3,
                  std::string& T4, std::string& T5, std::string& T6) {
  callAs<BannerRoutine>(ENTRY, T1, T2, T3, T4, T5, T6);
}

void CallEntryStr(const NamedRoutine& ENTRY, std::string& TEXT) {
  callAs<TextRoutine>(ENTRY, TEXT);
}

void CallEntryStrI(const NamedRoutine& ENTRY, std::string& TEXT, int& I1) {
  callAs<TextIntRoutine>(ENTRY, TEXT, I1);
}

void CallEntryS2I(const NamedRoutine& ENTRY, std::string& TEXT, int& I1, int& I2) {
  callAs<TextTwoIntRoutine>(ENTRY, TEXT, I1, I2);
}

int CallByName(std::string_view NAME) {
  const NamedRoutine entry = GetEntryPtr(NAME);
  const PlainRoutine* routine = std::get_if<PlainRoutine>(&entry);
  if (!routine || !*routine) return 1;
  (*routine)();
  return 0;
}

}  // namespace quandel
