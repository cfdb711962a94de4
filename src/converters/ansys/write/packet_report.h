// packet_report.h: how much WRITE ANSYS wrote, packet by packet.
#pragma once
#include <array>
#include <string_view>

namespace quandel {

enum AnsysPacket : int {
  nodePacket = 1,
  elementPacket,
  materialPacket,
  realConstantPacket,
  lineLoadPacket = 6,
  nodeForcePacket,
  displacementPacket,
  componentPacket = 13,
  surfaceLoadPacket,
  pointMassPacket,
  accelerationPacket = 17,
  loadcasePacket,
  headPacket = 27
};
// By packet number. Each writer counts under its own packet.
using AnsysCounts = std::array<int, 100>;

// OPTION "BEGIN": the packet's heading; "END": what was written of it.
void ANPMSG(std::string_view OPTION, const AnsysCounts& COUNTS, int PACKET);

}  // namespace quandel
