#include "kiftool/model_lookups.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <functional>
#include <vector>

#include "database/results/fetch_record.h"
#include "database/results/read_in_sequence.h"
#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

using Point = std::array<float, 3>;

int reportStatus(int status, std::string_view datatype) {
  std::string text;
  ETXT73(status, text);
  MSGPUT("Error status from KIFTOOL routine $$$$$$ is $$$$$$");
  MSGSETTXT("GRES73");
  MSGSETINT(status);
  MSGPUT(text);
  MSGPUT("when processing datatype $$$$$$$$");
  MSGSETTXT(datatype);
  MSGUSE(asMisuse);
  return status;
}

int fetch(std::string_view datatype, int reference, Record& record) {
  const int status = fetchWhole(datatype, {reference}, record);
  return status == 0 ? 0 : reportStatus(status, datatype);
}

Point pointOf(const Record& record) {
  return {record.number(3), record.number(4), record.number(5)};
}

// Where GELREF1 has the eccentricity of an end of the element; below 1: none. One for the whole
// element, or one for each node behind the lists for sections and axes that also hold one for each
// node.
int eccentricityOf(const Record& references, int end) {
  constexpr int onePerNode = -1;
  const int common = references.integer(12);
  if (common >= 0) return common;
  int position = 13 + end;
  for (const std::size_t list : {std::size_t{10}, std::size_t{11}}) {
    if (references.integer(list) == onePerNode) position += 2;
  }
  return references.integer(static_cast<std::size_t>(position));
}

// Answers as KIFFND.
int findSection(const Datatype& datatype, int ISEC, int& NW, Record& REC) {
  if (datatype.category != "MODL") return endOfDataGroup;
  const auto key = std::ranges::find(datatype.keys, "SECT", &DatatypeKey::kind);
  if (key == datatype.keys.end()) return endOfDataGroup;
  return KIFFND(datatype.name, NW, std::array{key->position}, std::array{ISEC}, REC);
}

}  // namespace

int KIFELG(int IEL, float& ELEN, std::array<float, 6>& XYZ) {
  constexpr int beam = 15;
  ELEN = 0;
  Record element, references, record;
  if (const int status = fetch("GELMNT1", IEL, element); status != 0) return status;
  if (element.integer(4) != beam) {
    MSGPUT("Element number $$$$$$$$ has no length since it is not a beam");
    MSGSETINT(element.integer(2));
    MSGUSE(asWarning);
    return 0;
  }
  if (const int status = fetch("GELREF1", IEL, references); status != 0) return status;

  for (int end = 1; end <= 2; ++end) {
    const int node = element.integer(static_cast<std::size_t>(5 + end));
    if (const int status = fetch("GCOORD", node, record); status != 0) return status;
    Point point = pointOf(record);
    if (const int eccentricity = eccentricityOf(references, end); eccentricity >= 1) {
      if (const int status = fetch("GECCEN", eccentricity, record); status != 0) return status;
      std::ranges::transform(point, pointOf(record), point.begin(), std::plus<>());
    }
    std::ranges::copy(point, XYZ.begin() + 3 * (end - 1));
  }
  const float x = XYZ[3] - XYZ[0], y = XYZ[4] - XYZ[1], z = XYZ[5] - XYZ[2];
  ELEN = std::sqrt(x * x + y * y + z * z);
  return 0;
}

int KIFFND(std::string_view NAME, int& NW, std::span<const int> IPOS, std::span<const int> IVAL,
           Record& REC) {
  NW = 0;
  if (const int status = SFIR73(NAME, 0); status != 0) return status;
  std::string name(trimmed(NAME));
  std::vector<float> numbers;
  int length = 0;
  const auto integer = [&](int position) {
    return position >= 1 && position <= length
               ? nearestInteger(numbers[static_cast<std::size_t>(position - 1)])
               : 0;
  };
  for (;;) {
    if (const int status = readWhole(baseReading, name, numbers, length).status; status != 0)
      return status;
    const bool fits = std::ranges::equal(IPOS, IVAL, {}, integer);
    if (!fits) continue;
    NW = length;
    REC = Record(static_cast<std::size_t>(length));
    std::copy_n(numbers.begin(), length, REC.cells().begin());
    return 0;
  }
}

void KIFSEC(std::string_view OPTION, int ISEC, std::string& NAME, int& NW, Record& REC) {
  NAME.clear();
  NW = 0;
  if (ISEC == 0) return;
  const auto isFound = [&](const Datatype& datatype, int& status) {
    status = findSection(datatype, ISEC, NW, REC);
    if (status == 0) NAME = datatype.name;
    return status == 0;
  };
  int status = 0;
  OPTION = trimmed(OPTION);
  if (OPTION != "SECTION") {
    const Datatype* datatype = datatypeNamed(OPTION);
    if (datatype != nullptr) {
      (void)isFound(*datatype, status);
      return;
    }
    MSGPUT("KIFSEC called with illegal value of OPTION:");
    MSGPUT(OPTION);
    MSGUSE(asMisuse);
    return;
  }
  // A general beam often stands beside the record of the real shape: it comes last.
  constexpr std::string_view generalBeam = "GBEAMG";
  for (const Datatype& datatype : KIFDICT()) {
    if (datatype.name == "TDSECT" || datatype.name == generalBeam) continue;
    if (isFound(datatype, status) || status < 0) return;
  }
  (void)isFound(*datatypeNamed(generalBeam), status);
}

int KIFMXL(int& MAXLC) {
  MAXLC = 0;
  for (const Datatype& datatype : KIFDICT()) {
    if (datatype.category != "LOAD") continue;
    const auto keys = datatype.keys.first(static_cast<std::size_t>(datatype.references));
    const auto loadCase = std::ranges::find(keys, "LOAD", &DatatypeKey::kind);
    if (loadCase == keys.end()) continue;
    int records = 0, references = 0;
    std::array<int, 3> largest{};
    const int status = GNRC73(datatype.name, records, largest, references);
    if (status < 0) return status;
    if (status == 0 && records > 0) {
      MAXLC = std::max(MAXLC, largest[static_cast<std::size_t>(loadCase - keys.begin())]);
    }
  }
  return 0;
}

}  // namespace quandel
