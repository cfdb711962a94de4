/*
 * Turns the status of a failed step into messages. XLTERR picks the line for a status of the
 * neutral file and leaves others to reportOtherCause, then shows the packet header and ends with
 * reportLastRoutine. Both helpers use the same test for data base statuses, so such a status gets
 * a general line before the header and its meaning after it.
 */
#include "converters/translator_report.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <string>

#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"

namespace quandel {
namespace {

// Widened to long long, since the lowest int has no positive counterpart among the ints.
bool isDataBaseStatus(int status) { return std::llabs(status) >= endOfResults; }

}  // namespace

void reportOtherCause(int status) {
  if (isDataBaseStatus(status)) {
    say(asFault, "Write or read error on KIF - direct access");
  } else {
    say(asFault, "No error message with code $$$$$$ exists", status);
  }
}

void reportLastRoutine(int status, std::string_view routine, std::string_view datatype) {
  say(asText, "Last routine called was $$$$$$$$$$$", routine);
  // Other statuses, such as 3, end with the name of the routine: ETXT73 is asked only about those
  // of the data base.
  if (!isDataBaseStatus(status)) return;
  std::string meaning;
  ETXT73(status, meaning);
  say(asFault, {"Status from KIFTOOL : $$$$$$$$$  Datatype: $$$$$$$$", "{}"}, status, datatype,
      meaning);
}

void XLTERR(int STATUS, std::span<const int> HEADER, std::string_view ROUTINE,
            std::string_view DATATYPE) {
  // A shorter HEADER is filled up with zeros and a longer one is cut, so the seven numbers below
  // exist for a span of any length, even an empty one.
  std::array<int, 7> header{};
  std::copy_n(HEADER.begin(), std::min(HEADER.size(), header.size()), header.begin());
  switch (STATUS) {
    case endOfNeutralFile:
      say(asFault, "End of file detected on PATRAN Neutral File");
      break;
    case neutralReadError:
      say(asFault, "Read error on PATRAN Neutral File");
      break;
    case unknownPacketType:
      say(asFault, "Unknown datatype $$$$ on PATRAN Neutral File", header[0]);
      break;
    case fatalInconsistency:
      say(asFault, "Fatal inconsistency found on PATRAN Neutral File");
      break;
    case translationAbandoned:  // who found the cause has told it
      break;
    default:
      // A status of 0 comes here too and is told as a code without a message.
      reportOtherCause(STATUS);
  }
  say(asText,
      {"Packet header of last record read was :",
       " IT      ID        IV       KC       N1       N2       N3 ",
       " $$ $$$$$$$$ $$$$$$$$ $$$$$$$$ $$$$$$$$ $$$$$$$$ $$$$$$$$ "},
      header[0], header[1], header[2], header[3], header[4], header[5], header[6]);
  reportLastRoutine(STATUS, ROUTINE, DATATYPE);
}

}  // namespace quandel
