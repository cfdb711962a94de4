// neutral_types.h: what neutral files are made of: packets, their headers and their names.
//
// How this folder works, for all who build in it:
//
// - A packet routine takes ReadState& READ or WriteState& WRITE in the place where its unit, print
//   unit, header, counters, maps, record buffer and settings stood; what is its own stays an
//   argument. Its result is the status of translator_report.h or of the result data base; whoever
//   answers one that is not 0 has reported it, and its caller only ends.
// - Cards: neutral_cards.h. A reader takes the data cards of its packet and asks once whether that
//   went well: `if (READ.cards.status() != 0) return READ.cardFailure("PAGP01", "GNODE");`. Cards
//   that KC announces and nobody took are passed over by the driver.
// - Records: fetch, store, rewrite and the like (translation.h), with the structs of
//   kiftool/model_records.h. They tolerate what is harmless and report the rest.
// - What the file says is no index, length or count before it was checked: a packet that is out of
//   range says so and answers `READ.inconsistent(...)`.
// - What the other side has no place for: a message that names it, and leaveOut (translation.h),
//   which counts it and lets an unattended run end with status 1. The translation goes on.
// - patran/ and intergraph/ have what belongs to one dialect only.
// - Tests: testing/neutral_files.h, and neutral_read_test.cpp for whole files.
// - Scratch groups UNEUB05 to UNEUB45 are never stored: read_state.h keeps their content in memory.
#pragma once
#include <array>
#include <string_view>

#include "converters/translator_report.h"

namespace quandel {

enum NeutralFileType : int { patranFile = 1, intergraphFile = 2 };
std::string_view fileTypeName(int fileType);  // "PATRAN", "INTERGRAPH"

// A header card: (I2,8I8). Blank fields are 0.
struct PacketHeader {
  int IT = 0;  // packet type, 1 to 99
  int ID = 0;  // number of the node, element, frame ...
  int IV = 0;  // a second identifier: shape, load set ...
  int KC = 0;  // data cards that follow
  int N1 = 0, N2 = 0, N3 = 0, N4 = 0, N5 = 0;
  std::array<int, 9> numbers() const { return {IT, ID, IV, KC, N1, N2, N3, N4, N5}; }
};

enum PacketType : int {
  nodePacket = 1,
  elementPacket = 2,
  materialPacket = 3,
  propertyPacket = 4,
  framePacket = 5,
  distributedLoadPacket = 6,
  nodeForcePacket = 7,
  nodeDisplacementPacket = 8,
  nodeTemperaturePacket = 10,
  elementTemperaturePacket = 11,
  constraintPacket = 14,
  namedComponentPacket = 21,
  titlePacket = 25,
  summaryPacket = 26,
  patchPacket = 33,
  hyperpatchPacket = 34,
  patchNodesPacket = 43,
  hyperpatchNodesPacket = 44,
  elementGeometryPacket = 45,
  inertiaLoadPacket = 90,
  nodeMassPacket = 92,
  intergraphLoadPacket = 93,
  endPacket = 99,
};

// Packets read or written, by type; [0] is not used.
using PacketCounts = std::array<int, 100>;

// The names in progress messages; "?" for a type without one.
std::string_view nameOfPacketRead(int type);
std::string_view nameOfPacketWritten(int type);

}  // namespace quandel
