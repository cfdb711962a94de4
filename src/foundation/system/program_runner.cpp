#include "foundation/system/program_runner.h"

#include "foundation/system/named_entries.h"

namespace quandel {

namespace {
int callStatus = 0;  // of the last call by name; CALSTA reads and sets it

// Looks the name up and hands the routine to one of the call bridges; answers false when there is
// no such routine.
template <class Bridge>
bool callNamed(std::string_view name, Bridge bridge) {
  NamedRoutine entry;
  callStatus = FindNamedEntry(name, entry);
  if (callStatus != 0) return false;
  bridge(entry);
  return true;
}
}  // namespace

void CALNAM(std::string_view NAME, std::string& T1, std::string& T2, std::string& T3,
            std::string& T4, std::string& T5, std::string& T6) {
  const bool found = callNamed(
      NAME, [&](const NamedRoutine& entry) { CallEntry12I(entry, T1, T2, T3, T4, T5, T6); });
  if (found) return;
  for (std::string* text : {&T1, &T2, &T3, &T4, &T5, &T6}) text->clear();
}

void CALTXT(std::string_view NAME, std::string& TEXT) {
  callNamed(NAME, [&](const NamedRoutine& entry) { CallEntryStr(entry, TEXT); });
}

void CALTX2(std::string_view NAME, std::string& TEXT, int& I1, int& I2) {
  callNamed(NAME, [&](const NamedRoutine& entry) { CallEntryS2I(entry, TEXT, I1, I2); });
}

void CALTXI(std::string_view NAME, std::string& TEXT, int& I1) {
  callNamed(NAME, [&](const NamedRoutine& entry) { CallEntryStrI(entry, TEXT, I1); });
}

void CALSTA(int OPTION, int& STATUS) {
  if (OPTION == 1) STATUS = callStatus;
  if (OPTION == 2) callStatus = STATUS;
}

void GETVRS(std::string_view NAME, std::string_view KEY, std::string& ITEM) {
  std::string name, title, version, item4, item5, date;
  CALNAM(NAME, name, title, version, item4, item5, date);
  switch (KEY.empty() ? ' ' : KEY.front()) {
    case 'P':
      ITEM = name;
      break;
    case 'S':
      ITEM = title;
      break;
    case 'V':
      ITEM = version;
      break;
    case 'I':
      ITEM = item4;
      break;
    case 'R':
      ITEM = item5;
      break;
    case 'D':
      ITEM = date;
      break;
    default:
      ITEM = "Error in GETVRS";
  }
}

}  // namespace quandel
