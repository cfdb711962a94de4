#include "kiftool/record_writer.h"

#include <array>

#include "database/results/result_status.h"
#include "database/results/store_record.h"
#include "database/results/text_groups.h"
#include "foundation/messages/message_library.h"

namespace quandel {

void RecordWriter::tellNotStored(int STATUS, std::string_view, std::string_view DGNAME) {
  std::string text;
  ETXT73(STATUS, text);
  MSGPUT("ERROR: A RECORD $$$$$$$$ COULD NOT BE STORED.");
  MSGSETTXT(DGNAME);
  MSGPUT(text);
  MSGUSE(asError);
}

bool RecordWriter::check(int STATUS, std::string_view ROUTINE, std::string_view DGNAME) {
  const bool isStored = STATUS == 0 || STATUS == referenceOutsideTable;  // the table has grown
  if (isStored || !isWhole()) return isWhole();
  status_ = STATUS;
  report_(STATUS, ROUTINE, DGNAME);
  return false;
}

bool RecordWriter::refuseTooLarge(std::string_view DGNAME) {
  return check(-referenceTooLarge, "PRES73", DGNAME);
}

bool RecordWriter::store(std::string_view DGNAME, Record& record) {
  if (!isWhole()) return false;
  int room = static_cast<int>(record.capacity());
  return check(PRES73(DGNAME, record.length(), record.cells(), room), "PRES73", DGNAME);
}

bool RecordWriter::store(std::string_view DGNAME, std::vector<float> numbers) {
  if (!isWhole()) return false;
  int room = static_cast<int>(numbers.size());
  if (room > 0) numbers[0] = static_cast<float>(room);
  return check(PRES73(DGNAME, room, numbers, room), "PRES73", DGNAME);
}

bool RecordWriter::storeName(std::string_view DGNAME, int number, std::string_view name,
                             const std::vector<std::string>& lines) {
  if (!isWhole()) return false;
  return check(PTXT73(DGNAME, std::array{number}, 1, name, name.empty() ? 0 : 1, lines,
                      static_cast<int>(lines.size())),
               "PTXT73", DGNAME);
}

}  // namespace quandel
