/*
 * Checks that a packet's heading and its count are printed under the right name.
 */
#include "converters/ansys/write/packet_report.h"

#include <gtest/gtest.h>

#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"

namespace quandel {
namespace {

TEST(AnsysPacketReport, AHeadingAndACount) {
  CapturedOutput output;
  int stars = 3, highest = 2;
  // Sets up the messages before the first one is printed, while the output is already being
  // captured.
  MELDIN(0, stars, highest);
  AnsysCounts counts{};
  // The index is the packet number, here 7, which both messages must show.
  counts[nodeForcePacket] = 12;
  ANPMSG("BEGIN", counts, nodeForcePacket);
  ANPMSG("END", counts, nodeForcePacket);
  EXPECT_TRUE(output.has("Packet   7 : Node forces")) << output.text();
  EXPECT_TRUE(output.has("Packet   7 : number of node forces          written       12"))
      << output.text();
}

}  // namespace
}  // namespace quandel
