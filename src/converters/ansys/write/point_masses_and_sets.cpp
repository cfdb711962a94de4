/*
 * Carries point masses and sets of members over to ANSYS. ANPP16 makes real constant sets from the
 * masses, and ANPP15 looks them up again and writes an element for each mass, so ANPP16 must run
 * first. Both spread the masses through massesAlongAxes, as the lookup goes by the values. ANPP13
 * gathers the records of a set into components, whose members are packed into runs, and stores
 * those of nodes before those of elements.
 */
#include "converters/ansys/write/point_masses_and_sets.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "converters/ansys/ansys_line.h"
#include "converters/ansys/component_store.h"
#include "converters/ansys/element_store.h"
#include "converters/ansys/node_axes.h"
#include "converters/ansys/node_places.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/write/element_properties.h"
#include "converters/ansys/write/model_to_stores.h"
#include "converters/freedom_directions.h"
#include "database/results/text_groups.h"

namespace quandel {

// --- point masses -------------------------------------------------------------------------------

namespace {

// In a node with directions 1, 3, 5 the masses 10, 20, 30 become 10, 0, 20, 0, 30, 0. Storing and
// finding must use the same order, or no set would match.
std::vector<float> massesAlongAxes(const BNMASS& record) {
  std::vector<float> masses = record.masses;
  placeByDirection(directionsOf(record.node), masses);
  return masses;
}

// Masses go along the axes of their node, as its freedoms do.
bool hasOtherMasses(const TurnedNodes& turned, int node, const std::vector<float>& masses) {
  const auto axes = turned.find(node);
  if (axes == turned.end()) return false;
  // A record may have fewer than six masses; those it lacks count as 0.
  const auto at = [&](std::size_t place) { return place < masses.size() ? masses[place] : 0.0F; };
  return !isSameInGlobalAxes(axes->second.ofTranslations, {at(0), at(1), at(2)}) ||
         !isSameInGlobalAxes(axes->second.ofRotations, {at(3), at(4), at(5)});
}

}  // namespace

int ANPP16() {
  constexpr std::string_view step = "ANPP16";
  TurnedNodes turned;
  if (const int read = readTurnedNodes(step, turned); read != 0) return read;
  int failure = 0;
  const int status = forEachRecord<BNMASS>([&](const BNMASS& record) {
    const AnsysNode* const node = nodeOf(record.node);
    if (node == nullptr) return true;  // ANPP15 tells it
    float sum = 0;
    for (std::size_t i = 0; i < std::min<std::size_t>(3, record.masses.size()); ++i)
      sum += record.masses[i];
    // Written this way round, the test also catches a sum of zero and one that is not a number.
    // The set is stored all the same.
    if (!(sum > 0)) {
      say(asHarmless, "NODE $$$$$$$$ HAS NEGATIVE POINT MASS SUM", node->number);
    }
    RealConstantSet set;
    set.kind = pointMassKind;
    set.values = massesAlongAxes(record);
    if (hasOtherMasses(turned, record.node, set.values)) {
      say(asLost(1), "Masses of node $$$$$$$$ differ along its axes. They get the global ones.",
          node->number);
    }
    int place = 0;
    // A failure ends the walk and is carried out in the variable. The place is not needed here, as
    // ANPP15 looks the set up by its values.
    failure = findOrStore(std::move(set), nextMassNumber, place);
    return failure == 0;
  });
  if (failure != 0) return reportErrorReturn(step, failure);
  return status == 0 ? 0 : reportFailedStep(step, "GREC73", BNMASS::datatype, status);
}

namespace {

// How many nodes stand where one with a mass does. ANSYS finds the nearest node to a place, which
// tells nothing when there are several.
using NodesAtPlaces = AtPlaces<int>;
int countNodesAtMasses(NodesAtPlaces& nodes) {
  const int status = forEachRecord<BNMASS>([&](const BNMASS& record) {
    // The first walk only enters the places that have a mass, with 0. The second counts all nodes
    // standing there, so 1 means that the node is alone.
    if (const AnsysNode* const node = nodeOf(record.node)) nodes[writtenPlace(node->place)] = 0;
  });
  if (nodes.empty()) return status;
  for (const AnsysNode& node : NODDAT) {
    const auto found = nodes.find(writtenPlace(node.place));
    if (found != nodes.end()) ++found->second;
  }
  return status;
}

}  // namespace

int ANPP15(int UNIT, AnsysCounts& COUNTS) {
  constexpr std::string_view step = "ANPP15";
  AnsysOutput file(UNIT);
  NodesAtPlaces nodesAt;
  int status = countNodesAtMasses(nodesAt);
  if (status != 0) return reportFailedStep(step, "GREC73", BNMASS::datatype, status);

  const PlaceDigits digits;
  int currentSet = 0;  // ANSYS may still have that of a model before
  bool isFirst = true;
  status = forEachRecord<BNMASS>([&](const BNMASS& record) {
    const AnsysNode* const node = nodeOf(record.node);
    // Gives place 0 if no set has these values. The mass is then told and gets no element.
    const int place = FRCREC(massesAlongAxes(record), pointMassKind, plainSet, {});
    if (node == nullptr) return;  // the driver tells it
    if (place == 0) {
      say(asLost(1), "MASS OF NODE $$$$$$$$ HAS NO REAL CONSTANT DEFINED", node->number);
      return;
    }
    // The heading waits for the first mass that is really written, so a model without one leaves
    // nothing in the file.
    if (isFirst) {
      file.line("/com, Reading Point mass data");
      file.line("allsel");
      file.line("type,5");
      isFirst = false;
    }
    // The real command holds for the elements after it, so it is written only when the number
    // changes.
    if (const int number = RCDATA[place].number; number != currentSet) {
      file.text("real,").integer(number, 7).end();
      currentSet = number;
    }
    // A place names the node only if it stands there alone and the written digits tell its place
    // well enough. Otherwise its number is used.
    if (nodesAt[writtenPlace(node->place)] == 1 && digits.areEnough(node->place)) {
      file.text("e, node(").exponent(node->place[0], 16, 6).text(",");
      file.exponent(node->place[1], 16, 6).text(",").exponent(node->place[2], 16, 6);
      file.text(")").end();
    } else {
      file.text("e,").integer(node->number, 8).end();
    }
    ++COUNTS[pointMassPacket];
  });
  if (status != 0) return reportFailedStep(step, "GREC73", BNMASS::datatype, status);
  return file.status();
}

// --- sets ---------------------------------------------------------------------------------------

namespace {

struct CollectedSet {
  int kind = setOfElements;
  AnsysComponent component;
  bool isEmpty = true;  // in the model
};

// Members as a component lists them: numbers that follow each other as the first and -last.
void appendRuns(const std::vector<int>& numbers, bool areNodes, std::vector<int>& members) {
  // The numbers 1, 2, 3, 7 become 1, -3, 7.
  for (std::size_t i = 0; i < numbers.size();) {
    const int first = numbers[i];
    int last = first;
    for (++i; i < numbers.size() && numbers[i] - 1 == last; ++i) ++last;
    const bool isEnd = i == numbers.size();
    // A last single node that already ends the list is not added again.
    if (isEnd && first == last && areNodes && !members.empty() && members.back() == first) return;
    members.push_back(first);
    // A single number also gets its own negative when a number that is not larger follows: 5, 3
    // become 5, -5, 3.
    if (last > first || (!isEnd && numbers[i] <= first)) members.push_back(-last);
  }
}

// The ANSYS numbers of a record's members, all above 0. An element in two halves is there with
// both.
std::vector<int> memberNumbers(const GSETMEMB& part, bool& isWhole) {
  std::vector<int> numbers, halves;
  for (const int member : part.members) {
    if (part.kind == setOfNodes) {
      const AnsysNode* const node = nodeOf(member);
      const bool isThere = node != nullptr && node->number > 0;
      if (isThere) numbers.push_back(node->number);
      // Goes from true to false and not back, so one missing member is enough for the message
      // after the record.
      isWhole = isWhole && isThere;
      continue;
    }
    const AnsysElement* const element = elementOf(member);
    const bool isThere = element != nullptr && element->number > 0;
    isWhole = isWhole && isThere;
    if (!isThere || element->type == 0) continue;  // what is not converted was told
    numbers.push_back(element->number);
    if (const int half = secondHalfOf(numbers.back()); half != 0) halves.push_back(half);
  }
  // The second halves go behind all the other numbers, so they don't break up the runs of the
  // first ones.
  numbers.insert(numbers.end(), halves.begin(), halves.end());
  return numbers;
}

std::string nameOfSet(int set) {
  const StoredName name = storedName("TDSETNAM", set);
  // A set without a stored name, or with an empty one, gets its number: set 12 becomes SET12.
  return name.status == 0 && !name.text.empty() ? name.text : "SET" + std::to_string(set);
}

void tellSet(std::string_view text, const AnsysComponent& component) {
  say(asLost(1, asError), {"Set {}", text}, component.name);
}

}  // namespace

int ANPP13() {
  constexpr std::string_view step = "ANPP13";
  constexpr int endOfSets = -9999;
  std::vector<CollectedSet> sets;
  // Holds positions and not pointers, because the vector moves its entries as it grows.
  std::unordered_map<std::int64_t, std::size_t> placeOf;  // by set and kind
  int status = forEachRecord<GSETMEMB>([&](const GSETMEMB& part) {
    if (part.set == endOfSets) return false;
    // A set may come in several records and may have both nodes and elements. Each kind becomes a
    // component of its own, under the same name.
    const auto [found, isNew] = placeOf.try_emplace(pairKey(part.set, part.kind), sets.size());
    if (isNew) sets.push_back({part.kind, {nameOfSet(part.set), "elem", {}}});
    if (!part.members.empty()) sets[found->second].isEmpty = false;
    AnsysComponent& component = sets[found->second].component;
    if (part.kind != setOfNodes && part.kind != setOfElements) {
      // Told with the first record only. The loop below takes just the two known kinds, so this
      // set is not stored.
      if (isNew) tellSet("has neither nodes nor elements and is not converted.", component);
      return true;
    }
    bool isWhole = true;
    // Appends to what earlier records of the set gave.
    appendRuns(memberNumbers(part, isWhole), part.kind == setOfNodes, component.members);
    if (!isWhole) tellSet("names members that the model does not have.", component);
    return true;
  });
  if (status != 0) return reportFailedStep(step, "GREC73", GSETMEMB::datatype, status);

  // Counts all collected sets, also those left out below, so it is an upper bound.
  status = ALCMBD(sets.size());
  if (status != 0) return reportFailedStep(step, "ALCMBD", GSETMEMB::datatype, status);
  for (const int kind : {setOfNodes, setOfElements}) {
    for (CollectedSet& set : sets) {
      if (set.kind != kind) continue;
      // A set that is empty in the model loses nothing. One whose members all failed to reach the
      // ANSYS file does, and is told as a loss below.
      if (set.isEmpty) {
        say(asHarmless, {"Set {}", "has no member and is left out."}, set.component.name);
        continue;
      }
      if (set.component.members.empty()) {
        tellSet("has no member in the ANSYS file and is left out.", set.component);
        continue;
      }
      set.component.kind = kind == setOfNodes ? "node" : "elem";
      // The component is moved away, so its name and members must not be used after this.
      status = PCMREC(std::move(set.component));
      if (status != 0) return reportFailedStep(step, "PCMREC", GSETMEMB::datatype, status);
    }
  }
  return 0;
}

}  // namespace quandel
