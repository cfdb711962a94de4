#include "foundation/utility/program_identification.h"

#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/units_and_flags.h"

namespace quandel {

ProgramIdentification PROGID;

void VRPROG(std::string_view OPTION, std::string& NAME, std::string& VERSION, std::string& DATE) {
  constexpr std::size_t storedLength = 12;
  const std::string_view option = trimmed(OPTION);
  if (option == "PUT") {
    const auto stored = [](std::string_view text) {
      return std::string(trimmed(text.substr(0, storedLength)));
    };
    PROGID = {stored(NAME), stored(VERSION), stored(DATE)};
  } else if (option == "GET") {
    NAME = PROGID.name;
    VERSION = PROGID.version;
    DATE = PROGID.date;
  } else {
    MSGSYSERR("VRPROG");
  }
}

void TRUVEXID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE) {
  NAME = "TRUVEX";
  TITLE = "KAVEL PUT/GET application routines";
  VERSION = "7.5-03";
  ITEM4.clear();
  ITEM5.clear();
  DATE = buildDateText();
}

}  // namespace quandel
