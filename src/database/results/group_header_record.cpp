/*
 * Builds and writes the record that announces a data group on an Interface File. The table code
 * decides its form: a negative one gives a short record, others list the extents, and double
 * precision adds a format number. Numbers that do not fit on the first card follow on a
 * continuation. After a double-precision header the file itself is switched to wide fields, so the
 * header must be written before the group's records.
 */
#include "database/results/group_header_record.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <span>

#include "database/results/data_group_catalogue.h"
#include "database/results/interface_file_codec.h"
#include "database/results/interface_file_writer.h"
#include "database/results/result_status.h"
#include "database/results/unformatted_layout.h"
#include "database/storage/error_reports.h"
#include "foundation/text/text_fields.h"
#include "platform/io_status.h"

namespace quandel {
namespace {

constexpr float wideFormat = 24.16F;

// Numbers that are not set stay 0. Seven places are enough: three references and the three further
// numbers of double precision make six.
struct HeaderNumbers {
  std::array<float, 7> values{};
  std::size_t count = numbersOnCard;
  std::span<const float> all() const { return std::span(values).first(count); }
};

// The first number is the negative count: that tells the record from others.
HeaderNumbers headerNumbers(const References& extents, int tableCode) {
  HeaderNumbers numbers;
  if (tableCode < 0) {  // the short form: the reference count alone, and one extent
    // Two references give -3, so the first number is negative here too.
    numbers.values[0] = static_cast<float>(-1 - referenceCount(std::abs(tableCode)));
    numbers.values[1] = static_cast<float>(extents[0]);
    return numbers;
  }
  const auto references = static_cast<std::size_t>(std::min(referenceCount(tableCode), 3));
  const bool isDouble = precisionClass(tableCode) == 2;
  // A full card is the least that is written. Three references in double precision make 6 numbers,
  // one reference in single precision makes 3 and is filled up to 4.
  numbers.count = std::max(references + (isDouble ? 3 : 2), numbersOnCard);
  numbers.values[0] = -static_cast<float>(numbers.count);
  numbers.values[1] = static_cast<float>(isDouble ? tableCode : tableCode % 100);
  for (std::size_t i = 0; i < references; ++i)
    numbers.values[2 + i] = static_cast<float>(extents[i]);
  // Goes last, behind any filling zeros: one reference gives the count, the code, the extent and
  // this number.
  if (isDouble) numbers.values[numbers.count - 1] = wideFormat;
  return numbers;
}

int write(ResultFileSlot& file, std::string_view name, const References& extents, int tableCode) {
  const HeaderNumbers numbers = headerNumbers(extents, tableCode);
  // Taken once, before the switch below, so the header and its continuation keep the width that
  // was in force when they began.
  const bool wide = isWide(file);
  int status = writeCard(file, name, numbers.all().first(numbersOnCard), wide);
  if (status == ioSuccess && numbers.count > numbersOnCard) {
    status = writeContinuation(file, numbers.all().subspan(numbersOnCard), wide);
  }
  if (status != ioSuccess || tableCode < 0 || precisionClass(tableCode) != 2) return status;
  const std::array<float, 2> format{2, wideFormat};
  // The width changes only when the card is written; otherwise later records would be wide without
  // a card that says so.
  status = writeControlCard(file, "FORMAT24", std::span<const float>(format), 8, 8, 2);
  if (status == ioSuccess) file.fieldWidth = 24;
  return status;
}

}  // namespace

int writeGroupHeader(ResultFileSlot& file, std::string_view groupName, const References& extents,
                     int tableCode) {
  const std::string_view name = trimmed(groupName.substr(0, 8));
  const bool isFormatted = file.isFormatted();
  // Holds for cards alone: an unformatted file gets a header for catalogued single-precision
  // groups as well.
  if (isFormatted && cataloguedGroup(name) != nullptr && precisionClass(tableCode) == 1) return 0;

  const int status = write(file, name, extents, tableCode);
  if (status != ioSuccess) {
    return errorReturn("PTAB73", reportWriteError(file, status));
  }
  if (RESULTFILES.printSwitch > 1) {
    ReportLine line(5);
    line.text("Pointer table information stored. IDGR: ")
        .text(padded(name, 8))
        .integer(tableCode, 6);
    // A code may name more references than the three that extents holds.
    for (int i = 0; i < std::min(referenceCount(std::abs(tableCode)), 3); ++i) {
      line.integer(extents[i], 11);
    }
    line.print();
  }
  return 0;
}

}  // namespace quandel
