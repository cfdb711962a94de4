#include "converters/translator_report.h"

#include <cstdlib>
#include <string>

#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"

namespace quandel {
namespace {

bool isDataBaseStatus(int status) { return std::llabs(status) >= endOfResults; }

void putCause(int status, int packetType) {
  switch (status) {
    case endOfNeutralFile:
      return MSGPUT("End of file detected on PATRAN Neutral File");
    case neutralReadError:
      return MSGPUT("Read error on PATRAN Neutral File");
    case unknownPacketType:
      MSGPUT("Unknown datatype $$$$ on PATRAN Neutral File");
      return MSGSETINT(packetType);
    case fatalInconsistency:
      return MSGPUT("Fatal inconsistency found on PATRAN Neutral File");
    default:
      if (isDataBaseStatus(status)) return MSGPUT("Write or read error on KIF - direct access");
      MSGPUT("No error message with code $$$$$$ exists");
      MSGSETINT(status);
  }
}

}  // namespace

void XLTERR(int STATUS, std::span<const int> HEADER, std::string_view ROUTINE,
            std::string_view DATATYPE) {
  putCause(STATUS, HEADER.empty() ? 0 : HEADER[0]);
  MSGUSE(asFault);

  MSGPUT("Packet header of last record read was :");
  MSGPUT(" IT      ID        IV       KC       N1       N2       N3 ");
  MSGPUT(" $$ $$$$$$$$ $$$$$$$$ $$$$$$$$ $$$$$$$$ $$$$$$$$ $$$$$$$$ ");
  for (std::size_t i = 0; i < 7; ++i) MSGSETINT(i < HEADER.size() ? HEADER[i] : 0);
  MSGUSE(asText);

  MSGPUT("Last routine called was $$$$$$$$$$$");
  MSGSETTXT(ROUTINE);
  MSGUSE(asText);

  if (!isDataBaseStatus(STATUS)) return;
  MSGPUT("Status from KIFTOOL : $$$$$$$$$  Datatype: $$$$$$$$");
  MSGSETINT(STATUS);
  MSGSETTXT(DATATYPE);
  std::string text;
  ETXT73(STATUS, text);
  MSGPUT(text);
  MSGUSE(asFault);
}

}  // namespace quandel
