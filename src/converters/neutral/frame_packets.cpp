#include "converters/neutral/frame_packets.h"

#include <algorithm>
#include <array>
#include <vector>

#include "converters/neutral/frame_directions.h"
#include "converters/neutral/read_state.h"
#include "converters/neutral/write_state.h"
#include "database/results/result_status.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

using Matrix = std::array<float, 9>;

// False after a message when there is none.
bool invert(const Matrix& matrix, Matrix& inverse) {
  std::array<float, 15> work{};
  std::array<int, 3> order{};
  if (MINVRS(matrix, 3, inverse, work, order) == 0) return true;
  say(asError, "Error inverting transformation matrix");
  return false;
}

int writeFrames(WriteState& WRITE) {
  return WRITE.forEach<BNTRCOS>([&](const BNTRCOS& frame) {
    Matrix u{};
    if (!invert(frame.cosines, u)) return int{fatalInconsistency};
    WRITE.begin({framePacket, frame.number, rectangular, 4});
    std::array<float, 18> values{0, 0, 0, u[6], u[7], u[8], u[0], u[1], u[2]};
    std::ranges::copy(u, values.begin() + 9);
    WRITE.cards.reals(values);
    return 0;
  });
}

}  // namespace

int PAPP05(WriteState& WRITE) { return errorReturnFrom("PAPP05", writeFrames(WRITE)); }

// --- reading ------------------------------------------------------------------------------------

namespace {

void listFrame(const ReadState& READ, std::span<const float, 18> values) {
  if (READ.PRINTUNIT < 1) return;
  constexpr std::array<const char*, 4> names{"", "RECT ", "CYL  ", "SPHER"};
  constexpr std::array<const char*, 6> labels{
      "A1-A3   =", "B1-B3   =", "C1-C3   =", "R11-R31 =", "R21-R32 =", "R31-R33 ="};
  if (READ.isFirstOfType()) printUnder(READ.PRINTUNIT, "(/,1X,'TRANS-NO',2X,' TYPE ',/)", {});
  printUnder(READ.PRINTUNIT, "(/,1X,I8,2X,A5)",
             {READ.HEADER.ID, std::string(names[READ.HEADER.IV])});
  for (std::size_t i = 0; i < labels.size(); ++i) {
    printUnder(READ.PRINTUNIT, "(1X,8X,2X,A10,1P,3E12.3)",
               {std::string(labels[i]) + " ", values[3 * i], values[3 * i + 1], values[3 * i + 2]});
  }
}

}  // namespace

int PAGP05(ReadState& READ) {
  std::array<float, 18> values{};
  READ.cards.reals(values);
  if (READ.cards.status() != 0) return READ.cardFailure("PAGP05", "UNEUB05");
  const int number = READ.HEADER.ID, type = READ.HEADER.IV;
  if (type < rectangular || type > spherical) {
    say(asFault,
        {"Transformation number $$$$$$$$ is not translated", "Type number $$$$ is unknown"}, number,
        type);
    return READ.inconsistent("PAGP05", "UNEUB05");
  }

  CoordinateFrame frame;
  frame.type = type;
  auto take = [from = values.begin()](auto& part) mutable {
    std::copy_n(from, part.size(), part.begin());
    from += static_cast<std::ptrdiff_t>(part.size());
  };
  take(frame.origin);
  take(frame.onAxis);
  take(frame.inPlane);
  take(frame.matrix);
  if (!READ.frames.emplace(number, frame).second)
    return READ.report(recordAlreadyEstablished, "PRES73", "UNEUB05");
  READ.highestFrame = std::max(READ.highestFrame, number);
  if (type == rectangular) {
    BNTRCOS record{number, {}};
    if (!invert(frame.matrix, record.cosines)) return READ.inconsistent("MINVRS", "BNTRCOS");
    if (const int status = READ.store(record); status != 0) return status;
  }
  listFrame(READ, values);
  return 0;
}

// --- at the end of the file ---------------------------------------------------------------------

int PAGMTR(ReadState& READ) {
  int count = 0;
  if (READ.count(MTRSOL::datatype, count) != 0) count = 0;
  say(asText, {" ", "Verifying $$$$$$$$ elements with material transformations"}, count);
  if (count == 0) return 0;

  return READ.forEach<MTRSOL>([&](const MTRSOL& orientation) {
    const auto frame = READ.frames.find(orientation.axes);
    const bool isUnknown = frame == READ.frames.end();
    if (!isUnknown && frame->second.type == rectangular) return 0;
    say(asError,
        {"Material transformation number $$$$$$$$ is referred",
         isUnknown ? "from element $$$$$$$$, but does not exist"
                   : "from element $$$$$$$$, but is not cartesian "},
        orientation.axes, READ.elements[orientation.element - 1].number);
    return isUnknown ? int{recordNotEstablished} : int{translationAbandoned};
  });
}

namespace {

// The nodes whose frame is not one of direction cosines.
int findRoundFrames(ReadState& READ, std::vector<BNDOF>& nodes) {
  return READ.forEach<BNDOF>([&](const BNDOF& axes) {
    const auto frame = READ.frames.find(axes.translationAxes);
    if (frame == READ.frames.end() || frame->second.type != rectangular) nodes.push_back(axes);
    return 0;
  });
}

int giveOwnFrame(ReadState& READ, BNDOF axes) {
  const int before = axes.translationAxes, own = ++READ.highestFrame;
  Directions directions = globalDirections;
  const ModelNode& node = READ.nodes[axes.node - 1];
  if (const int status = PAULDR(READ, before, node.position, directions); status != 0)
    return status;
  for (int* place : {&axes.translationAxes, &axes.rotationAxes})
    if (*place == before) *place = own;
  if (const int status = READ.rewrite({axes.node}, axes); status != 0) return status;
  BNTRCOS record{own, directions};
  MTRANS(record.cosines, 3);
  ++READ.framesMade;
  return READ.store(record);
}

}  // namespace

int PAGCTR(ReadState& READ) {
  std::vector<BNDOF> nodes;
  if (const int status = findRoundFrames(READ, nodes); status != 0) return status;
  for (const BNDOF& axes : nodes)
    if (const int status = giveOwnFrame(READ, axes); status != 0) return status;
  say(asText,
      {" ", "Created $$$$$$$ Cartesian transformations for $$$$$$$ nodes ",
       "with Spherical and Cylindrical transformations."},
      READ.framesMade, READ.framesMade);
  return 0;
}

}  // namespace quandel
