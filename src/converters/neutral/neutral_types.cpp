/*
 * Holds one constant table that gives packet types their names in progress messages, with separate
 * names for reading and writing. The two public lookups both go through namesOf, which answers "?"
 * for a type outside the table, so callers need no check of their own.
 */
#include "converters/neutral/neutral_types.h"

namespace quandel {
namespace {

// The views point to literals, so a name that was handed out stays valid for the whole run.
struct PacketNames {
  int type;
  std::string_view read, written;
};
// Stands for a missing name, both in single columns of the table and in the answer for an unlisted
// type.
constexpr std::string_view none = "?";

// A new packet needs a row here, or its messages show "?". A type may have a name in one direction
// only: 12 is "DOF lists" when read and "?" when written.
constexpr PacketNames packetNames[] = {
    {1, "Node data", "Node data"},
    {2, "Element data", "Element data"},
    {3, "Material properties", "Material properties"},
    {4, "Element properties", "Element properties"},
    {5, "Coordinate frames", "Coordinate frames"},
    {6, "Distributed loads", "Distributed loads"},
    {7, "Node forces", "Node forces"},
    {8, "Node displacements", "Node displacements"},
    {9, "Bar element initial displacements", "Bar element initial displacements"},
    {10, "Node temperatures", "Node temperatures"},
    {11, "Element temperatures", "Element temperatures"},
    {12, "DOF lists", none},
    {13, "Mechanism entities", none},
    {14, "Multi-point constraint data", none},
    {15, "Nodal heat flux", none},
    {16, "Element heat flux", none},
    {17, "Convection", none},
    {18, "Radiation", none},
    {21, "Named components", none},
    {25, "Title data", "Title data"},
    {26, "Summary data", "Summary data"},
    {31, "Grid data", none},
    {32, "Line data", none},
    {33, "Patch data", none},
    {34, "Hyperpatch data", none},
    {35, "Data-line data", none},
    {36, "Data-patch data", none},
    {37, "Data-hyperpatch data", none},
    {38, "Field data", none},
    {39, "LIST data", none},
    {40, "DATA card", none},
    {42, "GFEG table for a line", none},
    {43, "GFEG table for a patch", none},
    {44, "GFEG table for a hyperpatch", none},
    {45, "CFEG table", none},
    {46, "Primitive data", none},
    {47, "Primitive face data", none},
    {90, "Inertia load      (Intergraph)", "Inertia Loads"},
    {91, "Load combination  (Intergraph)", ""},
    {92, "Node mass         (Intergraph)", "Node Mass"},
    {93, "Distributed loads (Intergraph)", "Distributed loads"},
    {99, "End of data", "End of Neutral File"},
};

const PacketNames& namesOf(int type) {
  // It is static because namesOf returns a reference, which must outlive the call. Type 19, for
  // instance, has no row and ends here.
  static constexpr PacketNames unnamed{0, none, none};
  for (const PacketNames& names : packetNames) {
    if (names.type == type) return names;
  }
  return unnamed;
}

}  // namespace

std::string_view fileTypeName(int fileType) {
  // Any value other than intergraphFile gets the first dialect's name; there is no answer for an
  // invalid type.
  return fileType == intergraphFile ? "INTERGRAPH" : "PATRAN";
}

std::string_view nameOfPacketRead(int type) { return namesOf(type).read; }
std::string_view nameOfPacketWritten(int type) { return namesOf(type).written; }

}  // namespace quandel
