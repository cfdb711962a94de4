// The order-stream file: every order as the kernel sends it, in records of 280 words.
//
// Word 1 of a record is "KPLV"; the others carry orders, each its code and its arguments, which go
// on from record to record. In positions the third coordinate is left out and 1024 added to the
// code, unless integer option 3 is 1.
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

#include "foundation/text/text_fields.h"
#include "foundation/utility/named_values.h"
#include "graphics/drivers/contract/device_options.h"
#include "graphics/drivers/contract/driver_contract.h"
#include "graphics/drivers/contract/output_handles.h"
#include "graphics/drivers/driver_entries.h"
#include "platform/byte_files.h"
#include "platform/io_status.h"
#include "platform/record_files.h"
#include "platform/terminal.h"

namespace quandel {
namespace {

constexpr int fileUnit = 8;
constexpr std::size_t recordLength = 280;
constexpr std::int32_t identification = std::bit_cast<std::int32_t>(std::array{'K', 'P', 'L', 'V'});
constexpr int withoutThirdCoordinate = 1024;

struct OrderStream {
  std::array<std::int32_t, recordLength> record{};
  std::size_t used = 1;
  bool compact = true;
  int pendingError = 0;
};
OrderStream stream;

int writeStreamRecord() { return writeRecord(fileUnit, std::as_bytes(std::span(stream.record))); }

std::string askForName() {
  if (BATMOD()) return {};
  showOnTerminal(" Name of file where PLOV-F commands are to be stored:");
  std::string name;
  bool interrupted = false;
  (void)readFromTerminal(name, interrupted);
  return std::string(trimmed(name));
}

void start() {
  constexpr int cannotOpen = 133;
  answerStart(drawsOnly, 0, trueColour | fillsPatterns);
  if (startOption(3) == 1) stream.compact = false;
  std::array<std::string, 1> names;
  OPTGET({}, {}, names);
  const std::string name = names[0].empty() ? askForName() : names[0];
  stream.pendingError = 0;
  // A unit or a file that something else has open stays with it.
  if (!name.empty() && !unitIsOpen(fileUnit) && !fileIsInUse(name) &&
      openUnit(fileUnit, name, OpenMode::Unknown, RecordForm::Unformatted) == ioSuccess) {
    return;
  }
  showError(" Error when opening file");
  stream.pendingError = cannotOpen;
}

void storeOrder() {
  constexpr int writeFailed = -1;
  std::size_t words = ORDBLK.from(2).size();
  if (stream.compact && words > 0 &&
      orderParts(ORDBLK.code()).orderClass == OrderClass::positions &&
      (ORDBLK.code() & withoutThirdCoordinate) == 0) {
    --words;
    ORDBLK.code() += withoutThirdCoordinate;
  }
  const std::size_t before = stream.used;
  for (const std::int32_t word : ORDBLK.from(2).first(words)) {
    stream.record[stream.used++] = word;
    if (stream.used < recordLength) continue;
    if (writeStreamRecord() != ioSuccess) {
      ORDBLK.status() = writeFailed;
      stream.used = before;
      return;
    }
    stream.used = 1;
  }
}

void release() {
  const int written = writeStreamRecord();
  if (closeUnit(fileUnit) != ioSuccess || written != ioSuccess) LOSTOUTPUT.pending = true;
}

void performFunction() {
  switch (driverFunction()) {
    case DriverFunction::start:
      return start();
    case DriverFunction::inquire:
      return answerInquiry({}, {.place3 = 1, .stepX = 0.0019565641F, .place6 = 0.001F});
    case DriverFunction::status:
      return answerStatus(stream.pendingError);
    default:
      return;
  }
}

}  // namespace

void OSDRIV(DriverMode MODE) {
  switch (MODE) {
    case DriverMode::initialise:
      // The record keeps what it held: the last one of a file ends with words of the one before.
      stream.record[0] = identification;
      stream.used = 1;
      stream.compact = true;
      return;
    case DriverMode::order:
      return storeOrder();
    case DriverMode::release:
      return release();
    case DriverMode::function:
      return performFunction();
  }
}

}  // namespace quandel
