/*
 * Writes the stored nodes and elements to the ANSYS model file, each either as one block with a
 * format line or as separate commands, depending on ANSCOM.options. A block is written in two
 * passes: the first finds the number range that sets the column width, the second writes the rows.
 * Elements of type 0 are left out of rows, counts and widths alike. WNBDAT and WEBDAT add what
 * they wrote to the caller's counts and answer the status of the file.
 */
#include "converters/ansys/write/node_and_element_output.h"

#include <algorithm>

#include "converters/ansys/ansys_line.h"
#include "converters/ansys/element_store.h"
#include "converters/ansys/node_store.h"

namespace quandel {

namespace {

// The numbers of a blocked form share one width in its format line.
struct NumberRange {
  // Both start at 0, so an empty range is valid and negative numbers such as a real constant of -1
  // widen it downwards.
  int lowest = 0, highest = 0;
  void add(int number) {
    lowest = std::min(lowest, number);
    highest = std::max(highest, number);
  }
  // The usual width is kept while the numbers fit. With 7 as usual, 12345678 needs 8 columns, and
  // then every integer field of the block gets 8.
  int columns(int usual) const { return columnsFor(lowest, highest, usual); }
};

// Other programs go by what ANSYS writes behind the words: the highest number, and how many follow.
void writeBlockHead(AnsysOutput& file, std::string_view words, int highest, int count) {
  file.text(words).text(",").integer(highest, 10).text(",").integer(count, 10).end();
}

// --- nodes ------------------------------------------------------------------------------------

void writeNodeBlock(AnsysOutput& file) {
  // The whole store is gone through before anything is written, because the format line with the
  // width stands ahead of the rows.
  NumberRange range;
  for (const AnsysNode& node : NODDAT) {
    range.add(node.number);
    for (const int field : node.solidModel) range.add(field);
  }
  const int width = range.columns(8);
  writeBlockHead(file, "nblock, 6,solid", NODDAT.highestNumber(), NODDAT.count());
  // Tells how a row is cut up: the number and two solid model fields, then six values of 16
  // columns for place and angles. Rows have no separators, so this line and the loop below must
  // agree.
  file.line("(3i" + std::to_string(width) + ", 6e16.9)");
  for (const AnsysNode& node : NODDAT) {
    file.integer(node.number, width);
    for (const int field : node.solidModel) file.integer(field, width);
    for (const float value : node.place) file.exponent(value, 16, 9);
    for (const float value : node.angles) file.exponent(value, 16, 9);
    file.end();
  }
  // The -1 in place of a node number ends the block.
  file.line("n,r5.3,loc,     -1");
}

// Commas separate the fields here, so a number wider than 5 columns, such as 100000, simply takes
// more room.
void writeNodeCommand(AnsysOutput& file, std::string_view what, const AnsysNode& node,
                      const Vector3& values) {
  file.text("n,r5.3,").text(what).text(",").integer(node.number, 5).text(",");
  for (const int field : node.solidModel) file.integer(field, 5).text(",");
  file.exponent(values[0], 16, 9).text(",").exponent(values[1], 16, 9).text(",");
  file.exponent(values[2], 16, 9).end();
}

// --- elements ---------------------------------------------------------------------------------

// An element without counterpart has no type that the file could name.
bool isWritten(const AnsysElement& element) { return element.type != 0; }

void writeElementBlock(AnsysOutput& file) {
  NumberRange range;
  // Counted here rather than taken from ELMDAT, whose own figures would include the elements that
  // are not written.
  int highest = 0, count = 0;
  for (const AnsysElement& element : ELMDAT) {
    if (!isWritten(element)) continue;
    highest = std::max(highest, element.number);
    ++count;
    for (const int value : element.attributes()) range.add(value);
    for (const int node : element.nodeList()) range.add(node);
  }
  const int width = range.columns(7);
  writeBlockHead(file, "eblock, 19,solid", highest, count);
  // Up to 19 integers make a row: the attributes come first and the nodes follow, as many as the
  // element has.
  file.line("(19i" + std::to_string(width) + ")");
  for (const AnsysElement& element : ELMDAT) {
    if (!isWritten(element)) continue;
    for (const int value : element.attributes()) file.integer(value, width);
    for (const int node : element.nodeList()) file.integer(node, width);
    file.end();
  }
  // A row with just -1 ends the block, in the same column width as the rest.
  file.integer(-1, width).end();
}

// Starts with a comma because the caller has already written the command word.
void writeList(AnsysOutput& file, std::span<const int> values) {
  for (const int value : values) file.text(",").integer(value, 5);
  file.end();
}

void writeElementCommands(AnsysOutput& file, const AnsysElement& element) {
  const AnsysElement& e = element;
  if (ANSCOM.options.olderRelease) {
    // The two forms differ in more than the label. The older one has no section and puts the
    // element number right after the real constants; the newer one has the section there and the
    // number behind the coordinate system.
    file.text("en,r5.1,attr");
    writeList(file, std::array{e.nodeCount, e.material, e.type, e.real, e.number, e.system,
                               e.solidModel, e.birthDeath, e.exclusion});
  } else {
    file.text("en,r5.5,attr");
    writeList(file, std::array{e.nodeCount, e.material, e.type, e.real, e.section, e.system,
                               e.number, e.solidModel, e.birthDeath, e.exclusion});
  }
  // An element without nodes gets its attributes but no node command.
  if (e.nodeCount < 1) return;
  file.text(ANSCOM.options.olderRelease ? "en,r5.1,node" : "en,r5.5,node");
  writeList(file, e.nodeList());
}

}  // namespace

int WNBDAT(int UNIT, AnsysCounts& COUNTS) {
  AnsysOutput file(UNIT);
  if (NODDAT.count() > 0) {
    file.line("/com, Reading Node data");
    if (ANSCOM.options.nodesBlocked) {
      writeNodeBlock(file);
    } else {
      for (const AnsysNode& node : NODDAT) {
        writeNodeCommand(file, "loc", node, node.place);
        // The angles need a second command, which is left out when all three are 0.
        if (node.angles != Vector3{}) writeNodeCommand(file, "ang", node, node.angles);
      }
    }
  }
  COUNTS[nodePacket] += NODDAT.count();
  return file.status();
}

int WEBDAT(int UNIT, AnsysCounts& COUNTS) {
  AnsysOutput file(UNIT);
  // Older releases get commands whatever was chosen. This changes the shared option itself, so it
  // stays off after the call.
  if (ANSCOM.options.olderRelease) ANSCOM.options.elementsBlocked = false;
  // Counted up front, so that a store with nothing but type 0 elements leaves no heading in the
  // file.
  const int written = std::ranges::count_if(ELMDAT, isWritten);
  if (written > 0) {
    file.line("/com, Reading Element data");
    if (ANSCOM.options.elementsBlocked) {
      writeElementBlock(file);
    } else {
      for (const AnsysElement& element : ELMDAT) {
        if (isWritten(element)) writeElementCommands(file, element);
      }
    }
  }
  COUNTS[elementPacket] += written;
  return file.status();
}

}  // namespace quandel
