/*
 * Prints the heading or the final count of a packet. ANPMSG uses the packet number as index both
 * into its table of names and into the counts that the writers have filled.
 */
#include "converters/ansys/write/packet_report.h"

#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"

namespace quandel {

namespace {

struct PacketName {
  std::string_view counted, title;
};
// The position is the packet number, so the empty entries must stay: without the first, packet 7
// would be named "node displacements".
constexpr PacketName packetNames[] = {
    {},  // packets count from 1
    {"nodes", "Node data"},
    {"elements", "Element data"},
    {"materials", "Material properties"},
    {"real constants", "Real constants"},
    {"Coordinate frames", "Coordinate frames"},
    {"distributed loads", "Distributed loads"},
    {"node forces", "Node forces"},
    {"node displacements", "Node displacements"},
    {"bar element initial displacements", "Bar element initial displacements"},
    {"node temperatures", "Node temperatures"},
    {"element temperatures", "Element temperatures"},
    {"parameter data", "Parameter data"},
    {"components", "Component data"},
    {"surface loads", "Surface loads"},
    {"point mass", "Point mass"},
    {},
    {"accelerations", "Structure acceleration data"},
    {"loadcases", "Loadcase data"},
};

}  // namespace

void ANPMSG(std::string_view OPTION, const AnsysCounts& COUNTS, int PACKET) {
  // A negative number becomes a huge one here, so a single comparison sends it to "?" as well.
  const std::size_t packet = PACKET;
  const PacketName name =
      packet < std::size(packetNames) ? packetNames[packet] : PacketName{"?", "?"};
  const std::string_view option = trimmed(OPTION);
  if (option == "BEGIN") {
    say(asText, "Packet $$$ : $$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$$", PACKET, name.title);
  } else if (option == "END") {
    // at() throws for a number beyond the array of counts, while a heading is printed for any
    // number.
    say(asText, {"Packet $$$ : number of $$$$$$$$$$$$$$$$$$$$ written $$$$$$$$", " "}, PACKET,
        name.counted, COUNTS.at(packet));
  } else {
    say(asText, "Unknown OPTION word : $$$$$$$$$$$$, is used", option);
    MSGSYSERR("ANPMSG");
  }
}

}  // namespace quandel
