// neutral_write.h: WRITE of PATRAN and INTERGRAPH files.
#pragma once
#include <array>
#include <string>
#include <string_view>

#include "converters/neutral/neutral_cards.h"
#include "converters/neutral/property_ids.h"
#include "converters/neutral/translation.h"

namespace quandel {

struct SectionLibrary;
using ConverterSettings = std::array<float, 3>;

// What the packet writers share.
class WriteState : public NeutralTranslation {
 public:
  WriteState(int fileType, int unit) : NeutralTranslation(fileType), cards(unit) {}

  CardWriter cards;
  int ELEMINIT = 10000;  // point masses become the elements from ELEMINIT + 1 on (PATRAN)
  int NODEINIT = 0;      // additional nodes begin here; 0: eccentricities are written (INTERGRAPH)
  PropertyIds properties;
  bool hasChangedModel = false;  // by additional nodes
  int eccentricEnds = 0;         // of two-node beams: the additional nodes there will be

  // Writes a header card and counts its packet. Data cards follow through `cards`.
  void begin(const PacketHeader& header) {
    HEADER = header;
    cards.header(header);
    ++COUNTS[header.IT];
  }
};

// WRITE: asks for the superelement and translates it into the open neutral file, which is closed.
// MODE: NeutralFileType. The library is open when LIBRARYSTATUS is READ or WRITE; it is closed,
// too.
[[nodiscard]] int QDWRPI(int MODE, int UNIT, int TERMINAL, int LIBRARYUNIT, std::string_view FILE,
                         std::string_view LIBRARYSTATUS, ConverterSettings& SETTINGS);
// All packets of the selected superelement, in their order.
[[nodiscard]] int PAPFEM(WriteState& WRITE, SectionLibrary& LIBRARY);
// Names a datatype whose records the file has no place for, when there are any, and counts them.
[[nodiscard]] int leaveOutGroup(WriteState& WRITE, std::string_view DGNAME, std::string_view KIND);
// Tells that a load's imaginary part is lost, when it has one.
void leaveOutImaginary(WriteState& WRITE, int isComplex, std::string_view DGNAME, int LOADCASE);
// Progress: OPTION "BEGIN" or "END" of the packets of a type.
void PAPMSG(std::string_view OPTION, const PacketCounts& COUNTS, int PACKET);

void NEUBROID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE);

}  // namespace quandel
