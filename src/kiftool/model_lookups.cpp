/*
 * Answers questions about the model and loads of the input file by fetching records by number,
 * reading a group in sequence or asking for the size of its table. KIFELG follows an element to
 * its references, nodes and eccentricities. KIFSEC tries datatypes one after the other through
 * findSection, which leaves the search to KIFFND. Results are cleared first, so a failed search
 * leaves a length of 0.
 */
#include "kiftool/model_lookups.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <vector>

#include "database/results/fetch_record.h"
#include "database/results/read_in_sequence.h"
#include "database/results/result_status.h"
#include "foundation/elements/kavel_types.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/record_reader.h"
#include "kiftool/whole_record.h"

namespace quandel {
namespace {

// Hands the status back, so that a caller can report and return in one statement.
int reportStatus(int status, std::string_view datatype) {
  std::string text;
  ETXT73(status, text);
  say(asMisuse,
      {"Error status from KIFTOOL routine GRES73 is $$$$$$", "{}",
       "when processing datatype $$$$$$$$"},
      status, text, datatype);
  return status;
}

template <class Fields>
int fetch(RecordReader& reader, Fields& fields, int reference) {
  const int status = reader.fetch(fields, {reference});
  return status == 0 ? 0 : reportStatus(status, Fields::datatype);
}

// Answers as KIFFND.
int findSection(const Datatype& datatype, int section, int& count, Record& record) {
  // A datatype that can't hold sections answers like one that lacks this section, and KIFSEC goes
  // on to the next.
  if (datatype.category != "MODL") return endOfDataGroup;
  const auto key = std::ranges::find(datatype.keys, "SECT", &DatatypeKey::kind);
  if (key == datatype.keys.end()) return endOfDataGroup;
  return KIFFND(datatype.name, count, std::array{key->position}, std::array{section}, record);
}

}  // namespace

int KIFELG(int IEL, float& ELEN, std::array<float, 6>& XYZ) {
  ELEN = 0;
  RecordReader reader;
  GELMNT1 element;
  if (const int status = fetch(reader, element, IEL); status != 0) return status;
  if (element.type != kavelBeam) {
    say(asHarmless, "Element number $$$$$$$$ has no length since it is not a beam", element.number);
    return 0;
  }
  // Doesn't go through fetch above: the lists of GELREF1 can only be unpacked with the element's
  // number of nodes.
  GELREF1 references;
  if (const int status = reader.fetch(references, element.nodes.size(), IEL); status != 0)
    return reportStatus(status, GELREF1::datatype);

  for (std::size_t end = 0; end < 2; ++end) {
    GCOORD node;
    if (const int status = fetch(reader, node, element.nodes[end]); status != 0) return status;
    // Its vector starts as zeros, so an end without eccentricity stays at its node.
    GECCEN offset;
    const int eccentricity = references.eccentricity.at(end);
    if (eccentricity >= 1) {
      if (const int status = fetch(reader, offset, eccentricity); status != 0) return status;
    }
    const std::array point{node.x + offset.vector[0], node.y + offset.vector[1],
                           node.z + offset.vector[2]};
    std::ranges::copy(point, XYZ.begin() + 3 * static_cast<std::ptrdiff_t>(end));
  }
  const float x = XYZ[3] - XYZ[0], y = XYZ[4] - XYZ[1], z = XYZ[5] - XYZ[2];
  ELEN = std::sqrt(x * x + y * y + z * z);
  return 0;
}

int KIFFND(std::string_view NAME, int& NW, std::span<const int> IPOS, std::span<const int> IVAL,
           Record& REC) {
  NW = 0;
  // Starts the sequence anew, so that the same question finds the same record again.
  if (const int status = SFIR73(NAME, 0); status != 0) return status;
  std::string name(trimmed(NAME));
  std::vector<float> numbers;
  int length = 0;
  const auto integer = [&](int position) {
    // Positions count from 1. One behind the record's end reads as 0, so a short record fits when
    // 0 is sought there.
    return position >= 1 && position <= length ? nearestInteger(numbers[position - 1]) : 0;
  };
  for (;;) {
    if (const int status = readWhole(baseReading, name, numbers, length).status; status != 0)
      return status;
    // Without any positions the first record fits. Lists of unequal length never fit, and the loop
    // then runs until a read returns a status.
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
    // With a datatype's name only that one is searched. The status goes no further: a failed read
    // also leaves an empty name and 0.
    const Datatype* datatype = datatypeNamed(OPTION);
    if (datatype != nullptr) {
      (void)isFound(*datatype, status);
      return;
    }
    say(asMisuse, {"KIFSEC called with illegal value of OPTION:", "{}"}, OPTION);
    return;
  }
  // A general beam often stands beside the record of the real shape: it comes last.
  constexpr std::string_view generalBeam = "GBEAMG";
  for (const Datatype& datatype : KIFDICT()) {
    if (datatype.name == "TDSECT" || datatype.name == generalBeam) continue;
    // Statuses above 0, such as the end of a group, only mean that this datatype lacks the
    // section; one below 0 ends the whole search.
    if (isFound(datatype, status) || status < 0) return;
  }
  (void)isFound(*datatypeNamed(generalBeam), status);
}

int KIFMXL(int& MAXLC) {
  MAXLC = 0;
  for (const Datatype& datatype : KIFDICT()) {
    if (datatype.category != "LOAD") continue;
    // Only the leading keys count, those that size.highest has an entry for; the position of the
    // load case among them is its index there. No record has to be read.
    const auto keys = datatype.keys.first(datatype.references);
    const auto loadCase = std::ranges::find(keys, "LOAD", &DatatypeKey::kind);
    if (loadCase == keys.end()) continue;
    const GroupSize size = groupSize(datatype.name);
    if (size.status < 0) return size.status;
    if (size.status == 0 && size.records > 0) {
      MAXLC = std::max(MAXLC, size.highest[loadCase - keys.begin()]);
    }
  }
  return 0;
}

}  // namespace quandel
