#include "foundation/utility/program_start.h"

#include <vector>

#include "foundation/shell_services.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/banner_page.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/journal_files.h"
#include "foundation/utility/named_values.h"
#include "foundation/utility/units_and_flags.h"
#include "platform/io_status.h"

namespace quandel {

void PROGST(std::string_view PROGRAM, std::string_view TITLE, std::string_view VERSION,
            std::string_view UPDATE, std::string_view NOTES, std::string_view DATE,
            std::string_view HEADER, bool& OK) {
  int input = 0, output = 0;
  STDUNI(2, input, output);
  std::string program(PROGRAM);
  PRGNAM("PUT", program);
  OPNMLG(PROGRAM, output);
  OPNINP(PROGRAM, input);
  BANPAG(output, PROGRAM, TITLE, VERSION, UPDATE, NOTES, DATE, HEADER);

  constexpr int mostWords = 40;
  constexpr std::size_t installationLength = 80;
  std::vector<std::string> words;
  int found = 0;
  CFGGET("GET", "INSTALLATION", words, mostWords, found);
  std::string installation = words[0];
  for (int i = 1; i < found && installation.size() < installationLength - 1; ++i) {
    installation += ' ' + words[i];
  }
  if (installation != ",") {
    installation = trimmed(std::string_view(installation).substr(0, installationLength));
    VALSTO("PUT", "INSTALLATION", installation);
  }
  OK = true;
}

void PROGND(std::string_view /*PROGRAM*/) {
  int input = 0, output = 0;
  STDUNI(2, input, output);
  CLOSU2(output);
  std::string inputFile;
  VALSTO("GET", "INPFILE", inputFile);
  if (!isBlank(inputFile)) CLOSUN(input);
}

void OPNINP(std::string_view /*PROGRAM*/, int UNIT) {
  std::string name;
  VALSTO("GET", "INPNAME", name);
  if (isBlank(name)) return;
  if (const int status = OPNFIL(UNIT, "", name, "", "READ", "FORMATTED"); status != ioSuccess) {
    stopForUnopenedFile(name, status);
  }
}

void stopForUnopenedFile(std::string_view name, int status) {
  MsgBoxText(102, "Error opening " + std::string(name));
  if (!BATMOD()) {
    std::string reason;
    IOSTXT(status, reason);
    MsgBoxText(102, reason);
  }
  STOPRG(1);
}

void UTVORKID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE) {
  NAME = "UTVORK";
  TITLE = "Utility module";
  VERSION = "8.2-02";
  ITEM4 = ITEM5 = "";
  DATE = buildDateText();
}

}  // namespace quandel
