#include "foundation/utility/journal_files.h"

#include <string>
#include <vector>

#include "foundation/text/text_fields.h"
#include "foundation/utility/dates_and_identification.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/named_values.h"
#include "foundation/utility/program_start.h"
#include "platform/record_files.h"
#include "platform/terminal.h"

namespace quandel {

namespace {

int writeStamp(int unit, std::string_view event) {
  std::string date, time;
  DATTXT(date);
  TIMTXT(time);
  std::string line = "%% ";
  line += event;
  line += " DATE: " + date + "  " + time;
  for (const std::string& record : {std::string("%%"), line, std::string("%%")}) {
    if (const int status = writeLine(unit, record); status != ioSuccess) return status;
  }
  return ioSuccess;
}

}  // namespace

int OPNJOU(int UNIT, std::string_view PREFIX, std::string_view NAME, std::string_view EXTENSION,
           std::string_view STATUSWORD) {
  const int status = OPNFIL(UNIT, PREFIX, NAME, EXTENSION, STATUSWORD, "FORMATTED");
  const std::string_view word = trimmed(STATUSWORD);
  if (status != ioSuccess || (word != "APPEND" && word != "NEW")) return status;
  const int stamped = writeStamp(UNIT, "OPENED");
  if (stamped != ioSuccess) CLOSUN(UNIT);
  return stamped;
}

int CLSJOU(int UNIT, bool STAMP) {
  int status = ioSuccess;
  if (STAMP) {
    status = writeStamp(UNIT, "CLOSED");
    if (status == ioSuccess) status = writeEndOfFile(UNIT);
  }
  const int closed = CLOSUN(UNIT);
  return status != ioSuccess ? status : closed;
}

int JOUHDR(int UNIT, std::string_view PROGRAM, std::string_view VERSION, std::string_view DATE) {
  constexpr std::size_t nameField = 8;
  std::vector<std::string> lines;
  IDLINS(PROGRAM, VERSION, DATE, 4, lines);
  for (std::size_t i = 1; i < lines.size(); ++i) {  // the opening stamp has the date already
    const std::string text = "%% " + std::string(trimmed(lines[i]).substr(nameField));
    if (const int status = writeLine(UNIT, text); status != ioSuccess) return status;
  }
  return writeLine(UNIT, "%%");
}

void OPNMLG(std::string_view PROGRAM, int UNIT) {
  std::string name;
  VALSTO("GET", "OUTNAME", name);
  if (name == "NOOPEN") return;
  if (isBlank(name)) {
    FILNAM("", PROGRAM, ".MLG", name);
  } else if (unitOfFile(name) >= 0) {
    return;
  }
  const int status = OPNPRT(UNIT, "", name, "", "NEW");
  if (status != ioSuccess) doWithout("message log", name, status, UNIT);
}

void doWithout(std::string_view what, std::string_view name, int status, int unit) {
  std::string reason;
  IOSTXT(status, reason);
  showError("No " + std::string(what) + ", " + std::string(trimmed(name)) +
            " cannot be created: " + std::string(trimmedBoth(reason)));
  const int opened = openUnit(unit, "/dev/null", OpenMode::Old, RecordForm::Formatted);
  if (opened != ioSuccess) stopForUnopenedFile(name, opened);
}

}  // namespace quandel
