// units_and_flags.h: the standard units, the shutdown flag and small services for everybody.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

struct StandardUnits {
  int input = 5;
  int output = 6;
};
extern StandardUnits STDUNITS;
extern bool SHUTDOWNFLAG;  // true while the wind-up saves the program's files

void STDUNI(int OPTION, int& INPUT, int& OUTPUT);  // 1 stores, 2 returns the units
void SETSTP();                                     // raises the shutdown flag
void CLRSTP();                                     // lowers it
bool GETSTP();                                     // whether it is raised
void WALK();                        // the walkback report on the standard output unit
int LENTRM(std::string_view TEXT);  // length without trailing blanks and NULs
int LENBLK(std::string_view TEXT);  // length without trailing blanks
int IFSTNB(std::string_view TEXT);  // first character that is neither, from 1; -1 none
char UPCHAR(char C);                // a to z as capitals
void CAPTXT(std::string& TEXT);     // ALL CAPITALS to All Capitals
void TXTLIN(std::string_view TEXT, std::vector<std::string>& LINES);
int MININT();  // -2147483647, below every key
template <class... Anything>
void DUMHOK(Anything&&...) {}  // an empty hook
void DUMCHK();

// The build date as the banner routines give it, such as 04-OCT-2026.
std::string buildDateText();

}  // namespace quandel
