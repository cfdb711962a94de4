/*
 * Holds the parameter block DHSPAR and lets callers set or read its members by name. IDHS00 trims
 * the name and looks for it among the switches, then among the numbers, then among the numbered
 * print switches; member pointers in the two tables lead to the value in DHSPAR. Setting a value
 * can print a message, and tracing depends on IPSWAL, which the call itself may change. A refusal
 * is printed and leaves IPAR as it was.
 */
#include "database/storage/storage_parameters.h"

#include <optional>

#include "database/storage/error_reports.h"
#include "foundation/text/text_fields.h"

namespace quandel {

DhsParameterBlock DHSPAR;

namespace {

using Block = DhsParameterBlock;

struct NumberParameter {
  std::string_view name;
  std::int64_t Block::*value;
  std::string_view message = {};  // printed when it is set
  int width = 0;
  bool settable = true;
  bool onlyTraced = false;  // the message appears in traces alone
};

// A row without a message is set silently. The last four rows are counts that OPEN00 stores; they
// can be read but not set.
constexpr NumberParameter numberParameters[] = {
    {"IERR", &Block::IERR, "Error Flag:        IERR =", 3},
    {"IW", &Block::IW, "Print unit:        IW     =", 6},
    {"MAXSUB", &Block::MAXSUB, "Submatrix size:    MAXSUB =", 6},
    {"NWORK", &Block::NWORK, "Real work area:    NWORK  =", 8},
    {"NIWORK", &Block::NIWORK, "Integer work area: NIWORK =", 8},
    {"IPSWCD", &Block::IPSWCD},
    {"IPSWMD", &Block::IPSWMD},
    {"IPSWAL", &Block::IPSWAL},
    {"IPSWSA", &Block::IPSWSA},
    {"LENGT", &Block::LENGT, "Buffer area:       LENGT  =", 12},
    {"NWR", &Block::NWR, "Buffer size:       NWR    =", 6, true, true},
    {"NWS", &Block::NWS},
    {"NIPRL", &Block::NIPRL},
    {"LENEXT", &Block::LENEXT, "Extended buffer:   LENEXT =", 12, true, true},
    {"NBYIN", &Block::NBYIN},
    {"IZERO", &Block::IZERO},
    {"DIRTRA", &Block::DIRTRA, "Direct transfer:   IDRTRA =", 6},
    {"FSAVE", &Block::FSAVE},
    {"MEMA", &Block::MEMA},
    {"MEMH", &Block::MEMH},
    {"MEMR", &Block::MEMR},
    {"MEMP", &Block::MEMP},
    {"MEMV", &Block::MEMV},
    {"NMDF", &Block::NMDF, {}, 0, false},
    {"NSF", &Block::NSF, {}, 0, false},
    {"NCDF", &Block::NCDF, {}, 0, false},
    {"NCDA", &Block::NCDA, {}, 0, false},
};

struct SwitchParameter {
  std::string_view name;
  bool Block::*value;
};
constexpr SwitchParameter switchParameters[] = {
    {"LMASY", &Block::LMASY}, {"LASY", &Block::LASY}, {"LZERO", &Block::LZERO}};

// Gives null when no row has exactly this name; upper and lower case differ.
template <class Table>
auto findByName(const Table& table, std::string_view name) -> decltype(&table[0]) {
  for (const auto& row : table) {
    if (row.name == name) return &row;
  }
  return nullptr;
}

// IPSW01 to IPSW09.
std::int64_t* numberedPrintSwitch(std::string_view name) {
  // IPSW00 and IPSW10 drop out here, while IPSW09 leads to element 8.
  if (name.size() != 6 || !name.starts_with("IPSW0") || name[5] < '1' || name[5] > '9')
    return nullptr;
  return &DHSPAR.IPSW[name[5] - '1'];
}

bool tracing() { return DHSPAR.IPSWAL > 2; }

void printTrace(std::string_view text, std::string_view name, std::int64_t value,
                std::int64_t option) {
  ReportLine(5)
      .text(text)
      .text(" IDHS00: CPAR=")
      .text(name)
      .text(" IPAR=")
      .integer(value, 10)
      .text(" IOP=")
      .integer(option, 4)
      .print();
}

void printRefusal(std::string_view text, std::string_view name) {
  printBlankLines(1);
  ReportLine(5).text(text).text(name).print();
  printBlankLines(2);
  printLine(" *** ERROR return from IDHS00 ***");
}

void setSwitch(const SwitchParameter& parameter, std::int64_t value) {
  // Other values change nothing and print nothing, yet setParameter still reports success.
  if (value != 0 && value != 1) return;
  DHSPAR.*parameter.value = value == 1;
  if (parameter.name != "LZERO") return;
  if (value == 0) {
    ReportLine(5).text("Files Not cleared: LZERO  =").text("       F").print();
  } else {
    ReportLine(5).text("Zeroing of files:  IZERO  =").integer(DHSPAR.IZERO, 6).print();
  }
}

void setNumber(const NumberParameter& parameter, std::int64_t value) {
  DHSPAR.*parameter.value = value;
  const bool isExtension = parameter.name == "LENEXT";
  // Eight bytes to a number and 2^30 bytes to a GB make the factor 2^-27: 10000000 numbers are
  // 0.0745 GB, printed as 0.07.
  if (isExtension) DHSPAR.extendedGigabytes = static_cast<float>(value) * 0x1p-27F;
  // The value is already stored at this point; only its message is held back.
  if (parameter.message.empty() || (parameter.onlyTraced && !tracing())) return;
  ReportLine line(5);
  line.text(parameter.message).integer(value, parameter.width);
  if (isExtension) line.text(" Numbers").fixed(DHSPAR.extendedGigabytes, 8, 2).text(" GB");
  line.print();
}

// False when there is no such parameter, or it may not be set.
bool setParameter(std::string_view name, std::int64_t value) {
  if (const SwitchParameter* found = findByName(switchParameters, name)) {
    setSwitch(*found, value);
    return true;
  }
  if (const NumberParameter* found = findByName(numberParameters, name)) {
    // A row that may not be set is refused in the same way as an unknown name.
    if (found->settable) setNumber(*found, value);
    return found->settable;
  }
  // IPSWAL and the other lettered switches are rows of the table above and never get this far.
  if (std::int64_t* found = numberedPrintSwitch(name)) *found = value;
  return name.starts_with("IPSW");  // others of that beginning are taken and mean nothing
}

std::optional<std::int64_t> getParameter(std::string_view name) {
  if (const SwitchParameter* found = findByName(switchParameters, name))
    return DHSPAR.*found->value ? 1 : 0;
  if (const NumberParameter* found = findByName(numberParameters, name))
    return DHSPAR.*found->value;
  if (const std::int64_t* found = numberedPrintSwitch(name)) return *found;
  // Reading is stricter than setting: IPSW10 can be set without effect, but asking for it is
  // refused.
  return std::nullopt;
}

}  // namespace

void IDHS00(std::string_view CPAR, std::int64_t& IPAR, std::int64_t IOP) {
  const std::string_view name = trimmed(CPAR);
  if (tracing()) {
    printBlankLines(1);
    printTrace("Entering", name, IPAR, IOP);
  }
  if (IOP == 1) {
    if (!setParameter(name, IPAR)) {
      printRefusal("Not allowed to change parameter: ", name);
      // IERR stays as it was in spite of the printed error line, and no leaving trace follows.
      return;
    }
  } else if (IOP == 2) {
    const std::optional<std::int64_t> value = getParameter(name);
    if (!value) {
      printRefusal("Parameter name not recognized :", name);
      return;
    }
    IPAR = *value;
  } else {
    // An unknown option leaves IPAR alone but still reaches the leaving trace.
    printBlankLines(1);
    ReportLine(5).text("Option value not recognized :").integer(IOP, 10).print();
  }
  // Asked anew because the call may have changed IPSWAL: raising it from 0 to 3 prints this line
  // without an entering one.
  if (tracing()) printTrace("Leaving", name, IPAR, IOP);
}

}  // namespace quandel
