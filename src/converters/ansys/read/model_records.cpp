/*
 * Turns the stores filled from an ANSYS file into records of the working data base. ANINUM must
 * come first: it settles which nodes and elements get internal numbers and finds substitutes for
 * numbers that single precision can't hold. ANEMIT then runs the writing steps in order, among
 * them ANWNOD and ANWELM, which skip whatever has internal number 0. A nonzero status ends the
 * run. ANSREAD carries the substitutes and the element count from numbering to writing.
 */
#include "converters/ansys/read/model_records.h"

#include <algorithm>
#include <string>

#include "cmdinput/interrupt_check.h"
#include "converters/ansys/component_store.h"
#include "converters/ansys/material_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/read/beam_orientation.h"
#include "converters/ansys/read/command_replies.h"
#include "converters/ansys/read/load_stores.h"
#include "converters/ansys/read/material_records.h"
#include "converters/ansys/read/property_records.h"
#include "converters/ansys/real_constant_store.h"
#include "database/results/exact_numbers.h"
#include "database/results/text_groups.h"
#include "foundation/elements/element_types.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/dates_and_identification.h"
#include "foundation/utility/program_identification.h"
#include "kiftool/record_writer.h"

namespace quandel {

// The results of the two writes are dropped because the writer keeps the status, which is looked
// at once at the end. PTXT73 is evaluated as an argument, so the text group is tried even when
// IDENT has failed.
int ANWHEA(int SUPERELEMENTTYPE) {
  std::string name, version, date;
  VRPROG("GET", name, version, date);
  constexpr int lineCount = 4;
  std::vector<std::string> lines;
  IDLINS(name, version, date, lineCount, lines);
  RecordWriter records(ANEMSG);
  (void)records.store(IDENT{.type = SUPERELEMENTTYPE});
  (void)records.check(PTXT73("DATE", {}, 0, "", 0, lines, lineCount), "PTXT73", "DATE");
  if (!records.isWhole()) {
    say(asError, "Error status = $$$$$$$$ detected", records.status());
  }
  return records.status();
}

// --- numbering ----------------------------------------------------------------------------------

void ANINUM() {
  if (const int notConverted = checkElements(); notConverted > 0) {
    say(asError, "Number of elements not converted: $$$$$$$.", notConverted);
    noteNotConverted(notConverted);
  }
  // The load stores tell of those that are not there.
  for (const AnsysConstraint& support : DOFDATA) (void)MRKNOD(support.node, ordinaryNode);
  for (const AnsysNodeLoad& load : NLODATA) (void)MRKNOD(load.node, ordinaryNode);
  // The marks must be complete by now, since ANNNUM goes by them alone. A node that no element
  // uses but that carries a load is thus numbered as well.
  ANNNUM();
  ANENUM();
}

namespace {

// A double holds any int exactly, so the comparison shows what the detour through float has
// changed. 20000002 survives it; 20000001 lies between two floats and comes back as an even
// neighbour.
bool isExactInRecords(int number) {
  return static_cast<double>(static_cast<float>(number)) == static_cast<double>(number);
}

// The number behind LAST that nobody has, for one that records can't tell exactly.
template <class Record>
void renumber(const GrowableStore<Record>& store, std::string_view text, int number, int& last,
              std::unordered_map<int, int>& numbers) {
  // Substitutes are not entered in the store, so only the running value of last keeps two of them
  // apart. With 1 and 2 taken, the first substitute is 3 and the next one 4, if that is free.
  do ++last;
  while (store.position(last) != 0);
  numbers[number] = last;
  say(asLost(1, asError), text, number, last);
}

// at() throws when there is no substitute, so ask this only for what ANNNUM or ANENUM has given an
// internal number.
int numberInRecords(int number, const std::unordered_map<int, int>& numbers) {
  return isExactInRecords(number) ? number : numbers.at(number);
}

}  // namespace

void ANNNUM() {
  int count = 0, lastNew = 0, unused = 0, firstUnused = 0;
  for (AnsysNode& node : NODDAT) {
    // Any other mark gives 0, and ANWNOD passes the node over. A node that is neither ordinary nor
    // unused, such as one that only guides a beam, gets no message.
    node.internal = node.mark == ordinaryNode ? ++count : 0;
    if (node.mark == unusedNode && unused++ == 0) firstUnused = node.number;
    if (node.internal != 0 && !isExactInRecords(node.number)) {
      renumber(NODDAT, "Node $$$$$$$$$$ has too large a number and becomes node $$$$$$$$.",
               node.number, lastNew, ANSREAD.nodeNumbers);
    }
  }
  if (unused == 1) {
    say(asHarmless, "Node $$$$$$$$ is inactive and will not be converted.", firstUnused);
  } else if (unused > 1) {
    say(asHarmless,
        {"$$$$$$$ nodes are inactive and will not be converted:",
         "no element uses them. The first one is $$$$$$$$."},
        unused, firstUnused);
  }
}

void ANENUM() {
  int count = 0, lastNew = 0;
  for (AnsysElement& element : ELMDAT) {
    element.internal = 0;
    if (element.counterpart == nullptr) continue;
    // The lookup by number answers one record, so the address tells it from another element with
    // the same number. The other one keeps 0 and uses up no internal number.
    if (GEBREC(element.number) == &element) {
      element.internal = ++count;
    } else {
      say(asLost(1, asError), "Element $$$$$$$$ is given twice: the first one is converted.",
          element.number);
    }
    if (element.internal != 0 && !isExactInRecords(element.number)) {
      renumber(ELMDAT, "Element $$$$$$$$$$ has too large a number and becomes element $$$$$$$$.",
               element.number, lastNew, ANSREAD.elementNumbers);
    }
  }
  ANSREAD.elements = count;
}

// --- nodes and elements -------------------------------------------------------------------------

namespace {

bool isSolid(const AnsysElement& element) {
  constexpr int solid = 3;
  int dimension = 0;
  return element.counterpart != nullptr && ELTDIM(element.counterpart->kavelType, dimension) == 0 &&
         dimension == solid;
}

// Nodes that solids alone have do not turn.
void findFreedoms() {
  constexpr int moving = 3, movingAndTurning = 6;
  // Solids come first with 3, then the rest with 6, so a node shared by a solid and a shell ends
  // with 6. The other way round the solid would take the turning freedoms away again.
  for (const int freedoms : {moving, movingAndTurning}) {
    bool isAny = false;
    for (const AnsysElement& element : ELMDAT) {
      if (element.counterpart == nullptr || isSolid(element) != (freedoms == moving)) continue;
      isAny = true;
      for (const int number : element.nodeList()) {
        if (AnsysNode* const node = GNBREC(number)) node->freedoms = freedoms;
      }
    }
    if (freedoms == moving && !isAny) return;
  }
}

}  // namespace

int ANWNOD() {
  findFreedoms();
  RecordWriter records(ANEMSG);
  for (const AnsysNode& node : NODDAT) {
    if (node.internal == 0) continue;
    if (!records.store(GNODE{.number = numberInRecords(node.number, ANSREAD.nodeNumbers),
                             .internal = node.internal,
                             .freedoms = node.freedoms,
                             .directions = node.freedoms == 3 ? 123 : 123456}))
      break;
    ++ANSCOM.counts.GNODE;
    const auto [x, y, z] = node.place;
    if (!records.store(GCOORD{.node = node.internal, .x = x, .y = y, .z = z})) break;
    if (EXACTNUMBERS.coordinates == nullptr) continue;
    EXACTNUMBERS.coordinates->add(node.internal, exactPlace(node));
  }
  return records.status();
}

int ANWGMT(const AnsysElement& ELEMENT, std::span<const int> NODES,
           AnsysElementReferences& REFERENCES) {
  // Assigning a whole new value puts the remaining members back to their defaults. ANWELM reuses
  // one object for its elements, so without this a property or an eccentricity of the element
  // before would stay.
  REFERENCES = {.element = ELEMENT.internal, .material = ELEMENT.material};
  RecordWriter records(ANEMSG);
  if (records.store(GELMNT1{.number = numberInRecords(ELEMENT.number, ANSREAD.elementNumbers),
                            .internal = ELEMENT.internal,
                            .type = ELEMENT.counterpart->kavelType,
                            .nodes = {NODES.begin(), NODES.end()}})) {
    ++ANSCOM.counts.GELMNT1;
  }
  return records.status();
}

int ANWGRF(const AnsysElementReferences& REFERENCES) {
  GELREF1 record;
  record.element = REFERENCES.element;
  record.material = REFERENCES.material;
  record.section.common = REFERENCES.property;
  record.fixation.common = REFERENCES.fixation;
  const auto& [atFirst, atLast] = REFERENCES.eccentricities;
  // Equal numbers at both ends fit the common field; otherwise -1 says that they follow per node.
  // Ends 4 and 4 give 4, ends 4 and 5 give -1 with {4, 5}.
  record.eccentricity.common = atFirst == atLast ? atFirst : -1;
  if (record.eccentricity.isPerNode()) record.eccentricity.perNode = {atFirst, atLast};
  record.axes.common = REFERENCES.transformation;
  RecordWriter records(ANEMSG);
  (void)records.store(record);
  return records.status();
}

namespace {

// Its nodes by their internal numbers, in the suite's order.
void internalNodes(const AnsysElement& element, std::vector<int>& nodes) {
  const AnsysCounterpart& counterpart = *element.counterpart;
  nodes.assign(counterpart.nodesTaken, 0);
  for (std::size_t i = 0; i < element.nodeList().size(); ++i) {
    // The order table gives the place of ANSYS's node i, counted from 1. Places beyond nodesTaken
    // are dropped, and a node number 0 leaves the 0 that assign put there.
    const std::size_t place = counterpart.order[i];
    if (place <= nodes.size() && element.nodes[i] != 0) {
      nodes[place - 1] = GNBINT(element.nodes[i]);
    }
  }
}

int writeProperties(const AnsysElement& element, AnsysElementReferences& references) {
  const int type = element.counterpart->kavelType;
  if (isSolid(element)) return 0;  // its material is all
  // A point mass has its property number in the material field, in place of the element's own
  // material.
  if (type == kavelPointMass) return ANPROP(MGMASS::datatype, element, references.material);
  if (isShell(type)) {
    if (const int material = materialOfLayers(element); material != 0) {
      references.material = material;
    }
    return ANPROP(GELTH::datatype, element, references.property);
  }
  int status = isBeam(type) ? SGUNVC(element, references) : 0;
  if (status == 0) status = ANPROP(GBEAMG::datatype, element, references.property);
  if (status == 0 && isBeam(type)) status = SGECCN(element, references);
  return status;
}

}  // namespace

int ANWELM() {
  constexpr int elementsPerCheck = 4096;  // whether the user wants to end the command
  ANSCOM.isMeshAlone = ANSREAD.elements > 0 && MATDATA.count() == 0 && RCDATA.count() == 0;
  if (ANSCOM.isMeshAlone)
    say(asHarmless, "The file has neither materials nor properties: it is a mesh alone");
  std::vector<int> nodes;
  AnsysElementReferences references;
  for (const AnsysElement& element : ELMDAT) {
    if (element.internal == 0) continue;
    // Internal numbers have no gaps, so the user is asked once in 4096 elements. Elements written
    // before an interruption stay written.
    if (element.internal % elementsPerCheck == 0 && TRMNAT()) return readingInterrupted;
    internalNodes(element, nodes);
    int status = ANWGMT(element, nodes, references);
    if (status == 0) status = writeProperties(element, references);
    // ELMMAT follows writeProperties because that may have changed the material. ANWGRF is last,
    // as its record holds the numbers that the steps before have filled in.
    if (status == 0) status = ELMMAT(element, references);
    if (status == 0) status = ANWGRF(references);
    if (status != 0) return status;
  }
  return 0;
}

// --- all records --------------------------------------------------------------------------------

int ANEMIT(bool LOADSONLY) {
  using Step = int (*)();
  constexpr Step model[] = {ANWNOD, ANWELM, ANWMAT, ANWSET};
  constexpr Step loads[] = {ANFORG, ANWDOF, ANWNLO, ANWSLB, ANWSLO, ANWACC};
  int status = 0;
  const auto run = [&](Step step) { return (status = step()) == 0; };
  // all_of stops at the first step that fails, and run leaves its status for the return. A failed
  // model step therefore keeps the load steps from running as well.
  if (LOADSONLY || std::ranges::all_of(model, run)) (void)std::ranges::all_of(loads, run);
  return status;
}

}  // namespace quandel
