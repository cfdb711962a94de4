// dates_and_identification.h: when, by which program, on which computer and for whom.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

void DATNOW(std::string& TEXT);  // YYYYMMDD
void DATTXT(std::string& TEXT);  // DD-MON-YYYY
void TIMTXT(std::string& TEXT);  // HH:MM:SS
// YYMMDD, YYYYMMDD, DD-MON-YY and DD-MON-YYYY into their partners. OUTPUT is empty for other input.
void DATFRM(std::string_view INPUT, std::string& OUTPUT);
void COMPNM(std::string& TEXT);  // the computer's name
void CPUTYP(std::string& TEXT);  // its processor
void OSTEXT(std::string& TEXT);  // its operating system
void USRNAM(std::string& TEXT);  // the user's name
void ACCTXT(std::string& TEXT);  // the user's account
void ADAPID(int& NUMBER);
void USRACC(std::string& USER, std::string& ACCOUNT, bool& BATCH);
// Installation and computer, processor, operating system, the computer's number; UPPER as UPCFLG.
void SYSIDS(std::string& INSTALLATION, std::string& PROCESSOR, std::string& SYSTEM, int& ADAPTER,
            bool& UPPER);
// The four identification lines of 72 columns; COUNT below 4 gives blank lines.
void IDLINS(std::string_view PROGRAM, std::string_view VERSION, std::string_view DATE, int COUNT,
            std::vector<std::string>& LINES);
// Writes the DATE record of an Interface File; RECORDS grows by the records written.
[[nodiscard]] int PUTDATE(int UNIT, bool FORMATTED, std::string_view PROGRAM,
                          std::string_view VERSION, std::string_view DATE, int& RECORDS);

}  // namespace quandel
