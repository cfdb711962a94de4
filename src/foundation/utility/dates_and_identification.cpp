/*
 * Turns the clock and the system's answers about computer and user into text of fixed width, and
 * that text into identification lines and a DATE record. The answers are kept in one static
 * structure and returned again by later calls, while the texts for date and time read the clock
 * whenever they are asked for. SYSIDS and USRACC gather the answers for IDLINS, and PUTDATE puts a
 * header before those lines and writes them to a unit that its caller has opened.
 */
#include "foundation/utility/dates_and_identification.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <optional>
#include <span>

#include "foundation/system/system_information.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/named_values.h"
#include "platform/clock.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"

namespace quandel {

namespace {

constexpr std::string_view monthNames = "JANFEBMARAPRMAYJUNJULAUGSEPOCTNOVDEC";
constexpr std::size_t identificationWidth = 72;
constexpr std::size_t installationLength = 50;

// Asked of the system once a run.
struct SystemIdentification {
  // An optional without a value means not asked yet; an empty string is an answer like any other.
  std::optional<std::string> computer, processor, system, user, account, installation;
  std::optional<int> adapter;
  // Has its value only once `installation` has one: SYSIDS sets the two together.
  bool upperCase = false;
};
SystemIdentification identification;

// An empty answer is remembered too, so the system is not asked again for what it does not know.
void answerOnce(std::optional<std::string>& known, void (*ask)(std::string&), std::string& text) {
  if (!known) {
    std::string answer;
    ask(answer);
    known = trimmed(answer);
  }
  text = *known;
}

// The second width asks for leading zeros: 3 in two columns gives "03". DATFRM cuts at fixed
// places and relies on them.
std::string digits(int value, int width) { return integerColumns(value, width, width); }

// "" when the two digits are no month.
std::string_view monthName(std::string_view twoDigits) {
  std::int64_t month = 0;
  // Keeps the offset below within the 36 letters: month 5 starts at 3 * 4 = 12, which gives "MAY".
  if (readInteger(twoDigits, month) != ioSuccess || month < 1 || month > 12) return {};
  return monthNames.substr(3 * static_cast<std::size_t>(month - 1), 3);
}

// "00" for a name that is no month.
std::string monthDigits(std::string_view name) {
  for (std::size_t month = 0; month < 12; ++month) {
    // Capitals only: "MAR" is found at offset 6 and gives "03", "Mar" gives "00".
    if (monthNames.substr(3 * month, 3) == name) return digits(static_cast<int>(month + 1), 2);
  }
  return "00";
}

}  // namespace

void DATNOW(std::string& TEXT) {
  const LocalTime now = localTime();
  TEXT = digits(now.year, 4) + digits(now.month, 2) + digits(now.day, 2);
}

void DATTXT(std::string& TEXT) {
  std::string today;
  DATNOW(today);
  DATFRM(today, TEXT);
}

void TIMTXT(std::string& TEXT) {
  const LocalTime now = localTime();
  TEXT = digits(now.hour, 2) + ':' + digits(now.minute, 2) + ':' + digits(now.second, 2);
}

// The length alone decides the direction: 6 or 8 characters have the year first and the month as a
// number, 9 or 11 the day first and the month by name. The search for a blank starts at index 1,
// so one in front does not end the date, but "20260305 and more" is cut to its first eight
// characters.
void DATFRM(std::string_view INPUT, std::string& OUTPUT) {
  // A day of one digit may begin with a blank.
  std::string date(INPUT.substr(0, std::min(INPUT.find(' ', 1), INPUT.size())));
  date.resize(trimmed(date).size());
  if (!date.empty() && date.front() == ' ') date.front() = '0';
  // INPUT has been copied by now, so it may be a view of OUTPUT.
  OUTPUT.clear();
  if (date.size() == 6 || date.size() == 8) {
    // "20260305" has a year of 4, its month at index 4 and its day at index 6: "05-MAR-2026".
    const std::size_t yearLength = date.size() - 4;
    const std::string_view month = monthName(std::string_view(date).substr(yearLength, 2));
    if (month.empty()) return;
    OUTPUT = date.substr(yearLength + 2) + '-';
    OUTPUT += month;
    OUTPUT += '-' + date.substr(0, yearLength);
  } else if (date.size() == 9 || date.size() == 11) {
    // "05-MAR-2026" is taken apart at 7, 3 and 0. An unknown month does not empty the result here
    // but becomes "00", as in "20260005".
    OUTPUT = date.substr(7) + monthDigits(date.substr(3, 3)) + date.substr(0, 2);
  }
}

void COMPNM(std::string& TEXT) { answerOnce(identification.computer, GetComputerF, TEXT); }
void CPUTYP(std::string& TEXT) { answerOnce(identification.processor, GetCpuTypeF, TEXT); }
void OSTEXT(std::string& TEXT) { answerOnce(identification.system, GetOsVersionF, TEXT); }
void USRNAM(std::string& TEXT) { answerOnce(identification.user, GetUserF, TEXT); }
void ACCTXT(std::string& TEXT) { answerOnce(identification.account, GetAcctF, TEXT); }

void ADAPID(int& NUMBER) {
  if (!identification.adapter) {
    int number = 0;
    GetAdapterId(number, {});
    // Zero counts as no number. Year and month take its place, 202603 for March 2026, and stay for
    // the run even if the month changes.
    if (number == 0) {
      const LocalTime now = localTime();
      number = 100 * now.year + now.month;
    }
    identification.adapter = std::abs(number);
  }
  NUMBER = *identification.adapter;
}

void USRACC(std::string& USER, std::string& ACCOUNT, bool& BATCH) {
  USRNAM(USER);
  ACCTXT(ACCOUNT);
  BATCH = BATMOD();
}

void SYSIDS(std::string& INSTALLATION, std::string& PROCESSOR, std::string& SYSTEM, int& ADAPTER,
            bool& UPPER) {
  if (!identification.installation) {
    std::vector<std::string> values;
    int found = 0;
    CFGGET("GET", "INSTALLATION", values, 1, found);
    std::string computer;
    COMPNM(computer);
    const std::string text = values[0] + ' ' + computer;
    // Cut before trimming, so that a blank on which the cut falls does not stay at the end.
    identification.installation = trimmed(std::string_view(text).substr(0, installationLength));
    identification.upperCase = UPCFLG();
  }
  INSTALLATION = *identification.installation;
  CPUTYP(PROCESSOR);
  OSTEXT(SYSTEM);
  ADAPID(ADAPTER);
  UPPER = identification.upperCase;
}

void IDLINS(std::string_view PROGRAM, std::string_view VERSION, std::string_view DATE, int COUNT,
            std::vector<std::string>& LINES) {
  LINES.assign(std::max(COUNT, 0), std::string(identificationWidth, ' '));
  // Fewer than four lines stay blank and nothing is asked of the system. Of six lines, the last
  // two stay blank.
  if (COUNT < 4) return;

  std::string date, time, installation, processor, system, user, account;
  int adapter = 0;
  bool upper = false, batch = false;
  DATTXT(date);
  TIMTXT(time);
  SYSIDS(installation, processor, system, adapter, upper);
  USRACC(user, account, batch);

  const auto joined = [](std::string_view first, std::string_view second) {
    return std::string(trimmed(first)) + ' ' + std::string(trimmed(second));
  };
  // Processor and system are limited to 16 columns, but the joined text has only 20: a processor
  // of 16 characters leaves room for a blank and three of the system.
  const std::array<std::array<std::string, 4>, 4> fields = {{
      {"DATE:", date, "TIME:", time},
      {"PROGRAM:", joined("KAVEL", PROGRAM), "VERSION:", joined(VERSION, DATE)},
      {"COMPUTER:", joined(padded(processor, 16), padded(system, 16)),
       "INSTALLATION:", padded(installation, 16)},
      {"USER:", user, "ACCOUNT:", account},
  }};
  for (std::size_t i = 0; i < fields.size(); ++i) {
    // 8 + 10 + 20 + 14 + 20 = 72, the identification width. `padded` also cuts, so a long value
    // cannot shift the columns behind it.
    LINES[i] = upperCase(std::string(8, ' ') + padded(fields[i][0], 10) + padded(fields[i][1], 20) +
                         padded(fields[i][2], 14) + padded(fields[i][3], 20));
  }
}

int PUTDATE(int UNIT, bool FORMATTED, std::string_view PROGRAM, std::string_view VERSION,
            std::string_view DATE, int& RECORDS) {
  constexpr std::array<float, 4> numbers = {1.0F, 0.0F, 4.0F, identificationWidth};
  std::vector<std::string> records;
  IDLINS(PROGRAM, VERSION, DATE, 4, records);

  std::string header = padded("DATE", 8);
  if (FORMATTED) {
    // Four numbers of 16 columns behind the 8 of the name make 72, as long as the lines that
    // follow.
    for (float number : numbers) header += exponentColumns(number, 16, 8, 1);
  } else {
    // The numbers are copied as they lie in memory, so the order of their bytes in the file is
    // that of the machine.
    static_assert(std::endian::native == std::endian::little);
    header.resize(8 + sizeof numbers);
    std::memcpy(header.data() + 8, numbers.data(), sizeof numbers);
  }
  records.insert(records.begin(), header);

  for (const std::string& record : records) {
    const int status =
        FORMATTED ? writeLine(UNIT, record) : writeRecord(UNIT, std::as_bytes(std::span(record)));
    if (status != ioSuccess) return status;
    // Counted after the write, so a failure at the third record leaves RECORDS two higher.
    ++RECORDS;
  }
  return ioSuccess;
}

}  // namespace quandel
