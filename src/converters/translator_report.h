// translator_report.h: the statuses of a translation and the report of a failed step, for all
// converters that go through packets or records.
#pragma once
#include <span>
#include <string_view>

namespace quandel {

// XLSTATUS. 7301 and above, of either sign, are those of the result data base.
enum TranslatorStatus : int {
  translationAbandoned = -1,  // by the user, or the model cannot be translated, which was told
  translated = 0,
  endOfNeutralFile = 1,  // while cards of a packet were still expected
  neutralReadError = 2,  // also a field that is no number
  unknownPacketType = 3,
  fatalInconsistency = 4,
};

// Says why a step failed. HEADER: the first seven numbers of the packet header in hand. Lines that
// the caller has put but not written begin the report.
void XLTERR(int STATUS, std::span<const int> HEADER, std::string_view ROUTINE,
            std::string_view DATATYPE);

// What the reports of all converters have in common: a cause that is none of their own files, and
// the routine that answered the status.
void reportOtherCause(int status);
void reportLastRoutine(int status, std::string_view routine, std::string_view datatype);

}  // namespace quandel
