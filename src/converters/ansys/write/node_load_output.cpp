/*
 * Writes the accelerations, node forces and supports of one load case as ANSYS commands. ANPP17
 * joins a gravity and a motion record into acel, domega and cgloc, while ANPP07 makes a
 * NodeCommands and picks loads or supports by packet number. Loads of one node are spread to
 * global directions, summed and written as f commands. A support is paired with its displacement
 * record, compared with the turned axes of its node and written as d commands. The methods of
 * NodeCommands share the output file, the message limits and the note that allsel is already
 * written.
 */
#include "converters/ansys/write/node_load_output.h"

#include <array>
#include <string_view>

#include "converters/ansys/ansys_line.h"
#include "converters/ansys/loads_of_case.h"
#include "converters/ansys/node_axes.h"
#include "converters/ansys/write/loads_by_place.h"
#include "converters/ansys/write/model_to_stores.h"
#include "converters/freedom_directions.h"
#include "converters/model_losses.h"
#include "foundation/mathematics/space_vectors.h"

namespace quandel {

// --- accelerations ------------------------------------------------------------------------------

namespace {

void tellSeveral(int loadcase, std::string_view datatype) {
  say(asLost(1),
      {"Load case $$$$$$$$ has more than one reference",
       "to card of type $$$$$$$$$. Only one is handled."},
      loadcase, datatype);
}

void writeVector(AnsysOutput& file, std::string_view command, const Vector3& vector) {
  file.text(command);
  for (const float value : vector) file.text(",").exponent(value, 16, 6);
  file.end();
}

}  // namespace

int ANPP17(int UNIT, int LOADCASE, AnsysCounts& COUNTS) {
  constexpr std::string_view step = "ANPP17";
  RecordReader reader;
  BGRAV gravity;
  // A status below 0 is a failure. With several records the first one fetched is used and the
  // others are told as lost. Without a record the vectors stay zero, so the formula below still
  // holds.
  const int gravityStatus = reader.fetch(gravity, {LOADCASE});
  if (gravityStatus < 0) return reportFailedStep(step, "GRES73", BGRAV::datatype, gravityStatus);
  if (gravityStatus == moreRecordsFollow) tellSeveral(LOADCASE, BGRAV::datatype);
  BRIGAC motion;
  const int motionStatus = reader.fetch(motion, {LOADCASE});
  if (motionStatus < 0) return reportFailedStep(step, "GRES73", BRIGAC::datatype, motionStatus);
  if (motionStatus == moreRecordsFollow) tellSeveral(LOADCASE, BRIGAC::datatype);
  // A load case with neither record writes no command and counts nothing.
  if (!isRecordThere(gravityStatus) && !isRecordThere(motionStatus)) return 0;

  if (tellStiffEnds(gravity)) noteNotConverted();

  // ANSYS moves the structure where the suite pulls at it, and turns it about the global origin.
  const Vector3 acceleration =
      motion.acceleration - gravity.acceleration - cross(motion.angularAcceleration, motion.centre);
  AnsysOutput file(UNIT);
  // Turning about the centre gives a point r the acceleration angular x (r - centre), which is
  // angular x r less the constant angular x centre. The constant is therefore taken off in acel
  // and the angular part goes to domega unchanged. Example: motion 3 and gravity 1 along x with
  // the centre at the origin give 3 - 1 - 0 = 2.
  writeVector(file, "acel", acceleration);
  writeVector(file, "domega", motion.angularAcceleration);
  writeVector(file, "cgloc", motion.centre);
  // Counts commands, not records: acel, domega and cgloc.
  COUNTS[accelerationPacket] += 3;
  return file.status();
}

// --- node loads and supports --------------------------------------------------------------------

namespace {

constexpr std::string_view nodeStep = "ANPP07";
constexpr std::size_t labelled = 6;  // degrees of freedom that have a label
// Index i stands for direction i + 1 in both tables: translations at 0 to 2, rotations at 3 to 5.
// Values must be spread by direction before they are matched with these labels.
constexpr std::array<std::string_view, labelled> forceLabels{"FX", "FY", "FZ", "MX", "MY", "MZ"};
constexpr std::array<std::string_view, labelled> displacementLabels{"UX",   "UY",   "UZ",
                                                                    "ROTX", "ROTY", "ROTZ"};

// Moves the values from the node's own order to the six directions. With directions 1, 3, 5 the
// values 1, 2, 4 become 1, 0, 2, 0, 4, 0. An empty list leaves them as they are.
void placeFreedoms(const std::vector<int>& directions, NodeLoad& load) {
  placeByDirection(directions, load.values);
  placeByDirection(directions, load.imaginary);
}

// The message alone counts no loss. Hence tellAxes and the branch for accelerations call
// noteNotConverted themselves, also when the limited message is no longer shown.
void tellNode(int internal, std::string_view text, std::string_view rest) {
  say(asLost(0), {"Node with internal number $$$$$$$$ has reference", text, rest}, internal);
}

// The commands on nodes of one load case.
class NodeCommands {
 public:
  NodeCommands(int unit, int loadcase) : file_(unit), loadcase_(loadcase) {}

  int writeLoads(int& written);
  int writeSupports(int& written);

 private:
  // The node of a load or a support; null: there is none, which the driver tells in the end.
  static const AnsysNode* checkedNode(int internal, std::size_t freedoms);
  void tellAxes(const BNBCD& support, const BNDISPL& displacement);
  void beginCommand(std::string_view command, const AnsysNode& node);
  void writeForces(const AnsysNode& node, const std::vector<BNLOAD>& loads);
  void writeSupport(const AnsysNode& node, const BNBCD& support, const BNDISPL& displacement);
  void holdMissingFreedoms();
  int fetchDisplacement(int node, BNDISPL& displacement);
  // Writes allsel at most once for this object, and not before a command may need it, so a load
  // case without loads leaves the file untouched.
  void selectNodes() {
    if (!areSelected_) file_.line("allsel,,node");
    areSelected_ = true;
  }

  AnsysOutput file_;
  int loadcase_;
  RecordReader reader_;
  // Filled by writeSupports before it walks the supports. Loads don't need it, as forces are
  // global.
  TurnedNodes turned_;
  bool areSelected_ = false;
  LimitedMessage axesMessage_, accelerationMessage_, dependentMessage_, superMessage_;
};

// Too many freedoms cost a message and a loss but not the node: it is still returned and its first
// six are written. Only an unknown node gives null.
const AnsysNode* NodeCommands::checkedNode(int internal, std::size_t freedoms) {
  const AnsysNode* const node = nodeOf(internal);
  if (node == nullptr) return nullptr;
  if (freedoms > labelled) {
    say(asLost(1), "Node $$$$$$$$ has more than 6 degrees of freedom. Only these are converted.",
        node->number);
  }
  return node;
}

// Supports and displacements go along the axes of their node, forces along the global ones.
void NodeCommands::tellAxes(const BNBCD& support, const BNDISPL& displacement) {
  const auto turned = turned_.find(support.node);
  if (turned == turned_.end()) return;
  // Codes are spread to the six directions as the displacement values were in fetchDisplacement,
  // so that index first + i means the same in both. Places filled up with 0 count as free.
  std::vector<int> codes = support.codes;
  placeByDirection(directionsOf(support.node), codes);
  codes.resize(labelled);
  // Compares three directions at a time: which of them are held, and how far they are moved. With
  // axes turned by 30 degrees about z, held directions 1, 1, 0 mean the same in global axes, but
  // 1, 0, 0 do not.
  const auto isSame = [&](std::size_t first, const NodeAxes& axes) {
    Vector3 held{}, moved{};
    for (std::size_t i = 0; i < 3; ++i) {
      const bool isPrescribed = codes[first + i] == prescribedFreedom;
      held[i] = isPrescribed || codes[first + i] == fixedFreedom ? 1.0F : 0.0F;
      moved[i] = isPrescribed ? displacement.values[first + i] : 0.0F;
    }
    return isSameInGlobalAxes(axes, held) && isSameVectorInGlobalAxes(axes, moved);
  };
  if (isSame(0, turned->second.ofTranslations) && isSame(3, turned->second.ofRotations)) return;
  if (axesMessage_.isShown()) {
    tellNode(support.node, "to card of type BNDOF   . Currently not handled!!",
             "Its supports have other directions.");
  }
  // Counted for every support that differs, shown or not. The support itself is still written
  // afterwards, with its directions taken as global.
  noteNotConverted();
}

// Names the node by its place only if the option asks for it and LOADPLACES finds the node there,
// otherwise by its number. Both forms end with a comma, so the label can follow directly.
void NodeCommands::beginCommand(std::string_view command, const AnsysNode& node) {
  file_.text(command).text(",");
  if (!ANSCOM.options.independentOfNumbers || !LOADPLACES.isFound(node)) {
    file_.integer(node.number, 6).text(",");
    return;
  }
  file_.text(" node(").exponent(node.place[0], 16, 6).text(",");
  file_.exponent(node.place[1], 16, 6).text(",").exponent(node.place[2], 16, 6).text("),");
}

void NodeCommands::writeForces(const AnsysNode& node, const std::vector<BNLOAD>& loads) {
  std::array<float, labelled> real{}, imaginary{};
  bool isComplex = false;
  for (const BNLOAD& load : loads) {
    // One complex load makes all lines of this node complex; its real loads then add 0 to the
    // imaginary part.
    isComplex = isComplex || load.isComplex == 1;
    for (std::size_t i = 0; i < std::min(labelled, load.values.size()); ++i) {
      real[i] += load.values[i];
      if (i < load.imaginary.size()) imaginary[i] += load.imaginary[i];
    }
  }
  selectNodes();
  for (std::size_t i = 0; i < labelled; ++i) {
    // Tested after summing: loads of -5 and -3 give one line with -8, and loads that cancel out
    // give none.
    if (real[i] == 0 && imaginary[i] == 0) continue;
    beginCommand("f", node);
    file_.text(forceLabels[i]).text(",");
    if (isComplex) {
      file_.fixed(real[i], 12, 6).text(",").exponent(imaginary[i], 12, 6);
    } else {
      file_.exponent(real[i], 12, 6);
    }
    file_.end();
  }
}

int NodeCommands::writeLoads(int& written) {
  std::vector<BNLOAD> placed;
  // The callback gets all loads of one node together, at least one, which is why front() may be
  // read and the forces can be summed at once.
  const int status = forEachLoaded<BNLOAD>(loadcase_, [&](const std::vector<BNLOAD>& given) {
    const std::vector<int> directions = directionsOf(given.front().node);
    // The given records are constant, so they are copied only when their values must move to other
    // directions.
    if (!directions.empty()) {
      placed = given;
      for (BNLOAD& load : placed) placeFreedoms(directions, load);
    }
    const std::vector<BNLOAD>& loads = directions.empty() ? given : placed;
    std::size_t freedoms = 0;
    for (const BNLOAD& load : loads) freedoms = std::max(freedoms, load.values.size());
    if (const AnsysNode* const node = checkedNode(loads.front().node, freedoms)) {
      writeForces(*node, loads);
      // Counts nodes, not f commands.
      ++written;
    }
    return true;
  });
  return status == 0 ? file_.status()
                     : reportFailedStep(nodeStep, "GREC73", BNLOAD::datatype, status);
}

// Without a record the node is held where it is.
int NodeCommands::fetchDisplacement(int node, BNDISPL& displacement) {
  // The caller reuses one record for all supports, so what the support before left must go. Type 0
  // means no displacement to writeSupport.
  displacement = {};
  displacement.type = 0;
  const int status = reader_.fetch(displacement, {loadcase_, node});
  if (status < 0) return reportFailedStep(nodeStep, "GRES73", BNDISPL::datatype, status);
  if (status == moreRecordsFollow) {
    say(asLost(1),
        {"Node with internal number $$$$$$$$ has more than one reference",
         "to card of type BNDISPL  . Only one is handled."},
        node);
  }
  placeFreedoms(directionsOf(node), displacement);
  // At least six values, because tellAxes and writeSupport read up to index 5 without asking for
  // the size.
  displacement.values.resize(std::max(displacement.values.size(), labelled));
  return 0;
}

void NodeCommands::writeSupport(const AnsysNode& node, const BNBCD& support,
                                const BNDISPL& displacement) {
  constexpr int noDisplacement = 0;
  std::vector<int> codes = support.codes;
  // Cut to the freedoms of the node before spreading, since afterwards an index is a direction.
  // For three freedoms in directions 1, 3, 5 the codes 0, 2, 1 become 0, 0, 2, 0, 1, 0: UZ is
  // prescribed and ROTY is fixed.
  codes.resize(std::min<std::size_t>(codes.size(), std::max(node.freedoms, 0)));
  placeByDirection(directionsOf(support.node), codes);
  for (std::size_t i = 0; i < std::min(labelled, codes.size()); ++i) {
    const int code = codes[i];
    if (code == dependentFreedom && dependentMessage_.isShown()) {
      tellNode(support.node, "to card of type BNBCD WITH linearly dependent DOF.",
               "Currently not handled!!");
    } else if (code == superFreedom && superMessage_.isShown()) {
      tellNode(support.node, "to card of type BNBCD WITH super DOF.", "Currently not handled!!");
    }
    if (code != fixedFreedom && code != prescribedFreedom) continue;
    // A prescribed freedom without a displacement record is written like a fixed one, with no
    // value.
    const bool isPrescribed = code == prescribedFreedom && displacement.type != noDisplacement;
    if (isPrescribed && displacement.type != BNDISPL::displacements) {
      if (accelerationMessage_.isShown()) {
        tellNode(support.node, "to card of type BNDISPL with specified acceleration.",
                 "Currently not handled!!");
      }
      // Each prescribed freedom with another type of displacement counts as a loss of its own and
      // gets no d command.
      noteNotConverted();
      continue;
    }
    // node() looks among the selected nodes, so all must be selected before a node is named by its
    // place.
    if (ANSCOM.options.independentOfNumbers) selectNodes();
    beginCommand("d", node);
    file_.text(displacementLabels[i], 4);
    if (isPrescribed) file_.text(",").fixed(displacement.values[i], 12, 6);
    file_.end();
  }
}

// ANSYS gives each node of a beam or a shell six freedoms. Those that it does not have here are
// held.
void NodeCommands::holdMissingFreedoms() {
  // Also runs for nodes without any support. Directions 1, 3, 5 lack 2, 4 and 6, which gives UY,
  // ROTX and ROTZ. Directions count from 1, hence the - 1 for the label.
  for (const auto& [internal, directions] : ANSCOM.freedomDirections) {
    if (ANSCOM.options.independentOfNumbers) selectNodes();
    for (const int direction : missingDirections(directions)) {
      beginCommand("d", *nodeOf(internal));
      file_.text(displacementLabels[direction - 1], 4).end();
    }
  }
}

int NodeCommands::writeSupports(int& written) {
  if (const int status = readTurnedNodes(nodeStep, turned_); status != 0) return status;
  // The callback can only stop the walk, so the reason is carried out in this variable.
  // fetchDisplacement has already told it.
  int failure = 0;
  BNDISPL displacement;
  const int status = forEachRecord<BNBCD>([&](const BNBCD& support) {
    // What is said of freedoms that the node does not have was told with it.
    const AnsysNode* const given = nodeOf(support.node);
    const std::size_t freedoms = given == nullptr ? 0 : std::max(given->freedoms, 0);
    const AnsysNode* const node =
        checkedNode(support.node, std::min(support.codes.size(), freedoms));
    if (node == nullptr) return true;
    failure = fetchDisplacement(support.node, displacement);
    if (failure != 0) return false;
    if (std::ranges::any_of(displacement.imaginary, [](float value) { return value != 0; })) {
      say(asLost(1), "Imaginary displacements of node $$$$$$$$ are not converted.", node->number);
    }
    tellAxes(support, displacement);
    writeSupport(*node, support, displacement);
    ++written;
    return true;
  });
  if (failure != 0) return failure;
  holdMissingFreedoms();
  return status == 0 ? file_.status()
                     : reportFailedStep(nodeStep, "GREC73", BNBCD::datatype, status);
}

}  // namespace

int ANPP07(int UNIT, int IDENTIFIER, int LOADCASE, AnsysCounts& COUNTS) {
  NodeCommands commands(UNIT, LOADCASE);
  switch (IDENTIFIER) {
    case nodeForcePacket:
      return commands.writeLoads(COUNTS[nodeForcePacket]);
    case displacementPacket:
      return commands.writeSupports(COUNTS[displacementPacket]);
    default:
      say(asFault, "Unknown identifier : $$$$$$$$.", IDENTIFIER);
      MSGSYSERR(nodeStep);
  }
}

}  // namespace quandel
