/*
 * Carries coordinate frames between BNTRCOS records and packets of the neutral file, and at the
 * end of reading settles what refers to them. PAGP05 collects the frames in READ.frames and the
 * highest number in READ.highestFrame. PAGMTR and PAGCTR then give materials, nodes and springs in
 * round frames a Cartesian transformation for their own place, numbered on from the highest. They
 * need the frames, nodes and elements to be read before.
 */
#include "converters/neutral/frame_packets.h"

#include <algorithm>
#include <array>
#include <vector>

#include "converters/neutral/element_shapes.h"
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

int writeFrames(WriteState& state) {
  return state.forEach<BNTRCOS>([&](const BNTRCOS& frame) {
    Matrix u{};
    // A lambda's returns must agree in type, so this status is made an int like the 0 below.
    if (!invert(frame.cosines, u)) return int{fatalInconsistency};
    state.begin({framePacket, frame.number, rectangular, 4});
    // Three points, then the matrix: the origin, a point on the z axis (third column of u) and one
    // on the x axis (first column). Cosines 0, 1, 0, -1, 0, 0, 0, 0, 1 give the points (0, 0, 1)
    // and (0, -1, 0). These 18 values, five to a card, fill the 4 cards announced above.
    std::array<float, 18> values{0, 0, 0, u[6], u[7], u[8], u[0], u[1], u[2]};
    std::ranges::copy(u, values.begin() + 9);
    state.cards.reals(values);
    return 0;
  });
}

}  // namespace

int PAPP05(WriteState& WRITE) { return errorReturnFrom("PAPP05", writeFrames(WRITE)); }

// --- reading ------------------------------------------------------------------------------------

namespace {

// The type from the header picks a name from an array of four, so PAGP05 has to refuse unknown
// types before it calls this.
void listFrame(const ReadState& state, std::span<const float, 18> values) {
  if (state.PRINTUNIT < 1) return;
  constexpr std::array<const char*, 4> names{"", "RECT ", "CYL  ", "SPHER"};
  constexpr std::array<const char*, 6> labels{
      "A1-A3   =", "B1-B3   =", "C1-C3   =", "R11-R31 =", "R21-R32 =", "R31-R33 ="};
  if (state.isFirstOfType()) printUnder(state.PRINTUNIT, "(/,1X,'TRANS-NO',2X,' TYPE ',/)", {});
  printUnder(state.PRINTUNIT, "(/,1X,I8,2X,A5)",
             {state.HEADER.ID, std::string(names[state.HEADER.IV])});
  for (std::size_t i = 0; i < labels.size(); ++i) {
    printUnder(state.PRINTUNIT, "(1X,8X,2X,A10,1P,3E12.3)",
               {std::string(labels[i]) + " ", values[3 * i], values[3 * i + 1], values[3 * i + 2]});
  }
}

}  // namespace

int PAGP05(ReadState& READ) {
  std::array<float, 18> values{};
  // The cards are read before the type is checked, so a refused frame has its cards consumed as
  // well.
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
  // Each call copies as many values as its part holds and moves on, because the lambda keeps the
  // iterator. The order of the calls is therefore the layout of the packet: values 0 to 2, 3 to 5,
  // 6 to 8 and 9 to 17.
  auto take = [from = values.begin()](auto& part) mutable {
    std::copy_n(from, part.size(), part.begin());
    from += part.size();
  };
  take(frame.origin);
  take(frame.onAxis);
  take(frame.inPlane);
  take(frame.matrix);
  // emplace leaves an existing frame as it is, so the first one of a number stays and the second
  // is reported.
  if (!READ.frames.emplace(number, frame).second)
    return READ.report(recordAlreadyEstablished, "PRES73", "UNEUB05");
  READ.highestFrame = std::max(READ.highestFrame, number);
  if (type == rectangular) {
    BNTRCOS record{number, {}};
    // The record holds the inverse of the file's matrix, as writeFrames inverts it again on the
    // way out.
    if (!invert(frame.matrix, record.cosines)) return READ.inconsistent("MINVRS", "BNTRCOS");
    if (const int status = READ.store(record); status != 0) return status;
  }
  listFrame(READ, values);
  return 0;
}

// --- at the end of the file ---------------------------------------------------------------------

namespace {

using Point = std::array<float, 3>;

// The number of direction cosines that tell a frame at a place: the frame's own, or one made for
// this place. 0: the file has no such frame.
int findCosines(ReadState& state, int frame, const Point& place, int& number) {
  // A round frame gets a new transformation for each call, even at a place that had one before.
  // The new number isn't entered in state.frames, so a second pass over the same reference would
  // take it for a missing frame.
  const auto known = state.frames.find(frame);
  number = known == state.frames.end() ? 0 : frame;
  if (number == 0 || known->second.type == rectangular) return 0;
  Directions directions = globalDirections;
  if (const int status = PAULDR(state, frame, place, directions); status != 0) return status;
  number = ++state.highestFrame;
  BNTRCOS record{number, directions};
  // PAULDR gives the directions by columns, while the record has them transposed. At a point on
  // the y axis of a cylindrical frame along z, 0, 1, 0, -1, 0, 0, 0, 0, 1 becomes 0, -1, 0, 1, 0,
  // 0, 0, 0, 1.
  MTRANS(record.cosines, 3);
  return state.store(record);
}

// An element of several nodes has the axes of the place between them.
Point middleOf(const ReadState& state, const GELMNT1& element) {
  Point middle{};
  for (const int node : element.nodes)
    if (node > 0) VADD(middle, state.nodes[node - 1].position, 3, middle);
  VSCALE(middle, 1 / static_cast<float>(element.nodes.size()), 3, middle);
  return middle;
}

// False for a missing frame as well, so those also reach findCosines and get the number 0.
bool isRectangular(const ReadState& state, int frame) {
  const auto known = state.frames.find(frame);
  return known != state.frames.end() && known->second.type == rectangular;
}

}  // namespace

int PAGMTR(ReadState& READ) {
  std::vector<MTRSOL> round;  // and those whose frame is missing
  int count = 0;
  // The walk just collects; records are stored and rewritten after it has ended.
  int status = READ.forEach<MTRSOL>([&](const MTRSOL& orientation) {
    ++count;
    if (!isRectangular(READ, orientation.axes)) round.push_back(orientation);
    return 0;
  });
  say(asText, {" ", "Verifying $$$$$$$$ elements with material transformations"}, count);
  GELMNT1 element;
  for (MTRSOL& orientation : round) {
    // Takes up the status of the walk in the first turn and that of the previous rewrite in the
    // later ones.
    if (status == 0) status = READ.fetch({orientation.element}, element);
    if (status != 0) return status;
    const int before = orientation.axes;
    status = findCosines(READ, before, middleOf(READ, element), orientation.axes);
    if (status != 0) return status;
    if (orientation.axes == 0) {
      say(asError,
          {"Material transformation number $$$$$$$$ is referred",
           "from element $$$$$$$$, but does not exist"},
          before, element.number);
      READ.leaveOut("missing transformations of materials");
    }
    status = READ.rewrite({orientation.element}, orientation);
  }
  return status;
}

namespace {

int completeNodes(ReadState& state, int& made) {
  std::vector<BNDOF> nodes;
  int status = state.forEach<BNDOF>([&](const BNDOF& axes) {
    if (!isRectangular(state, axes.translationAxes)) nodes.push_back(axes);
    return 0;
  });
  for (BNDOF& axes : nodes) {
    if (status != 0) return status;
    const int before = axes.translationAxes;
    const ModelNode& node = state.nodes[axes.node - 1];
    int number = 0;
    status = findCosines(state, before, node.position, number);
    if (status != 0) return status;
    if (number == 0) {
      say(asLost(0),
          {"Node $$$$$$$$ refers to transformation $$$$$$$$, which does not exist",
           "It has the global axes"},
          node.number, before);
      state.leaveOut("missing transformations of nodes");
    } else {
      ++made;
    }
    // The rotations follow if they had the same frame as the translations and keep their own
    // otherwise: with 9 as the new number, 7 and 7 become 9 and 9, but 7 and 0 become 9 and 0.
    for (int* place : {&axes.translationAxes, &axes.rotationAxes})
      if (*place == before) *place = number;
    status = state.rewrite({axes.node}, axes);
  }
  return status;
}

// Springs, dampers and masses: the only elements whose axes are those of a frame.
bool hasFrame(int type) {
  int shape = 0, configuration = 0, nodes = 0;
  NodeOrder order{};
  // Configurations above 10 also decide in element_writing.cpp whether an element gets a frame.
  return ELBPAT(type, shape, configuration, nodes, order) == 0 && shape == barShape &&
         configuration > 10;
}

int completeElement(ReadState& state, int internal, int& made) {
  GELMNT1 element;
  GELREF1 references;
  int status = state.fetch({internal}, element);
  if (status == 0) status = state.fetch({internal}, element.nodes.size(), references);
  // A reference into the record, so findCosines changes what is rewritten at the end. The old
  // number is kept in before, for the comparison and the message.
  int& axes = references.axes.common;
  if (status != 0 || axes <= 0) return status;
  const int before = axes;
  status = findCosines(state, before, middleOf(state, element), axes);
  // An unchanged number means a rectangular frame, whose record needs no rewriting.
  if (status != 0 || axes == before) return status;
  if (axes == 0) {
    say(asLost(0),
        {"Element $$$$$$$$ refers to transformation $$$$$$$$, which does not exist",
         "It has the global axes"},
        element.number, before);
    state.leaveOut("missing transformations of elements");
  } else {
    ++made;
  }
  return state.rewrite({internal}, references);
}

}  // namespace

int PAGCTR(ReadState& READ) {
  int ofNodes = 0, ofElements = 0;
  if (const int status = completeNodes(READ, ofNodes); status != 0) return status;
  // The type known from reading is tested first, which spares fetching elements that have no
  // frame.
  for (int i = 1; i <= std::ssize(READ.elements); ++i)
    if (hasFrame(READ.elements[i - 1].type))
      if (const int status = completeElement(READ, i, ofElements); status != 0) return status;
  say(asText,
      {" ", "Created $$$$$$$ Cartesian transformations for $$$$$$$ nodes ",
       "with Spherical and Cylindrical transformations."},
      ofNodes, ofNodes);
  if (ofElements > 0)
    say(asText, "Created $$$$$$$ Cartesian transformations for springs, dampers and masses",
        ofElements);
  return 0;
}

}  // namespace quandel
