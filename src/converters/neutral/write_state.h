// write_state.h: what WRITE of a neutral file knows while it runs; all packet writers share it.
#pragma once
#include <array>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

#include "converters/neutral/neutral_cards.h"
#include "converters/neutral/property_ids.h"
#include "converters/neutral/translation.h"
#include "converters/writable_parts.h"

namespace quandel {

class WriteState : public NeutralTranslation {
 public:
  WriteState(int fileType, int unit) : NeutralTranslation(fileType), cards(unit) {}

  CardWriter cards;
  WritableParts parts;   // from PAUPID on
  int ELEMINIT = 10000;  // point masses become the elements from ELEMINIT + 1 on (PATRAN)
  int NODEINIT = 0;      // additional nodes begin here; 0: eccentricities are written (INTERGRAPH)
  PropertyIds properties;
  // Which way the freedoms of a node point, by its internal number; those in order are not here.
  std::unordered_map<int, std::vector<int>> freedomDirections;
  const std::vector<int>& directionsOf(int internal) const;
  std::unordered_set<int> frames;  // that the file will have, from PAUPID on
  int eccentricEnds = 0;           // of two-node beams: the additional nodes there will be
  // Of beams that end at additional nodes, by internal number: these nodes, which stand in `nodes`
  // behind those of the model. 0: the end stays where it is.
  std::unordered_map<int, std::array<int, 2>> movedEnds;

  // The records of a group whose node or element the file has.
  template <class Type, class Use>
  int forEachWritable(Use use) {
    return forEach<Type>([&](const Type& item) { return parts.hasPartOf(item) ? use(item) : 0; });
  }
  // Writes a header card and counts its packet. Data cards follow through `cards`.
  void begin(const PacketHeader& header) {
    HEADER = header;
    cards.header(header);
    ++COUNTS[header.IT];
  }
  // The number of a frame as the file can refer to it: 0, the global one, where there is none.
  int frameInFile(int number) const { return frames.contains(number) ? number : 0; }
  // Names a datatype whose records the file has no place for, when there are any, and counts them.
  [[nodiscard]] int leaveOutGroup(std::string_view name, std::string_view kind);
  void leaveOutRecords(std::string_view name, int records, std::string_view kind);
  // Tells that a load's imaginary part is lost, when it has one.
  void leaveOutImaginary(int isComplex, std::string_view name, int loadCase);
};

}  // namespace quandel
