/*
 * Goes through the model's records for what a converted file can't hold, says so in messages, and
 * hands back counts or names for the caller's own sum. The functions don't depend on one another
 * and can be called in any order. Where a status of the data base is handled, a negative one is a
 * failure that is passed on, while a positive one means that a record is not there, which is no
 * error. Many messages are said with asLost(0), so the count is left to the caller.
 */
#include "converters/model_losses.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <utility>

#include "converters/writable_parts.h"
#include "database/results/fetch_record.h"
#include "foundation/elements/kavel_types.h"
#include "foundation/messages/message_library.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/record_reader.h"
#include "kiftool/whole_record.h"

namespace quandel {

bool tellMeshAlone() {
  // A property is recognised by the kind of its first key, so the dictionary decides which
  // datatypes count, not a list of names here. The test for empty keys has to come before front().
  const auto isProperty = [](const Datatype& datatype) {
    return datatype.category == "MODL" && datatype.flag2 == 0 && !datatype.keys.empty() &&
           (datatype.keys.front().kind == "MATE" || datatype.keys.front().kind == "SECT");
  };
  for (const Datatype& datatype : KIFDICT()) {
    if (isProperty(datatype) && highestReference(datatype.name) > 0) return false;
  }
  say(asHarmless, "The model has neither materials nor sections: it is a mesh alone");
  return true;
}

// --- its place in the model ---------------------------------------------------------------------

namespace {

// Whether a transformation is there and changes something. `status` is negative after a failure.
bool movesAnything(std::string_view datatype, int reference, int& status) {
  constexpr std::size_t inFront = 2, numbers = 16;  // a 4 x 4 matrix
  Record record;
  status = fetchWhole(datatype, {reference}, record);
  // A matrix that isn't there moves nothing; the caller tells a failure from that by the sign of
  // `status`.
  if (status != 0) return false;
  record.reserveCells(inFront + numbers);
  for (std::size_t i = 0; i < numbers; ++i) {
    constexpr float rounding = 1.0E-6F;
    // In a 4 x 4 matrix stored in one row, places 0, 5, 10 and 15 are the diagonal, where the
    // identity has 1.
    const float identity = i % 5 == 0 ? 1 : 0;
    if (std::abs(record.cells()[inFront + i] - identity) > rounding) return true;
  }
  return false;
}

}  // namespace

int tellPlaceInModel(int superelement) {
  RecordReader reader;
  HIERARCH place;
  int status = 0;
  // A part that was read alone knows no others, but how it stands.
  bool isMoved = movesAnything("RSUPTRAN", 1, status);
  std::set<int> passed;
  // Climbs from the superelement to its parent, and on from there, until something moves it, the
  // parent is 0, or the data base fails. `passed` ends the climb when the parents form a ring,
  // which would otherwise go on forever.
  for (int one = superelement; !isMoved && status >= 0 && one > 0 && passed.insert(one).second;
       one = place.parent) {
    status = reader.fetch(place, {one});
    if (status != 0) break;
    isMoved = place.transformation > 0 && movesAnything("HSUPTRAN", place.transformation, status);
  }
  if (isMoved) {
    say(asHarmless,
        {"The superelement, or one that it is part of, stands elsewhere or turned in the",
         "model (HSUPTRAN). The file has it in its own axes."});
  }
  // The climb can end on a positive status, when a HIERARCH or transformation record is missing.
  // That is no failure and becomes 0.
  return std::min(status, 0);
}

// --- members ------------------------------------------------------------------------------------

namespace {

// `what` completes the message about a single element; `kind` is the plural under which the caller
// adds up such elements.
struct SpecialMember {
  int type, additionalType;
  std::string_view what, kind;
};
constexpr SpecialMember specialMembers[] = {
    {kavelBeam, 1, "carries no load", "members that carry no load"},
    {kavelTruss, 2, "carries tension alone", "members that carry tension alone"},
    {kavelTruss, 3, "carries compression alone", "members that carry compression alone"},
};

}  // namespace

std::string_view tellSpecialMember(const GELMNT1& element) {
  if (element.additionalType == 0) return {};
  // Both the type and the additional type must match: a beam with 2 is not in the table, so it is
  // neither named nor counted. The answer views a literal and stays valid after the call.
  for (const SpecialMember& special : specialMembers) {
    if (element.type != special.type || element.additionalType != special.additionalType) continue;
    say(asLost(0), "Element $$$$$$$$ {}. It goes out as an ordinary one.", element.number,
        special.what);
    return special.kind;
  }
  return {};
}

// --- displacements ------------------------------------------------------------------------------

namespace {

constexpr std::string_view nameOfCode(int code) {
  // The names stand in the order of the codes, from 0 for FREE to 4 for SUPER, because the code is
  // the index. A code outside that range is UNKNOWN.
  constexpr std::string_view names[] = {"FREE", "FIXED", "PRESCRIBED", "DEPENDENT", "SUPER"};
  return code >= freeFreedom && code <= superFreedom ? names[code] : "UNKNOWN";
}

bool isGiven(const BNDISPL& load, std::size_t freedom) {
  // The imaginary part may be shorter than the real one or empty, so its size is checked first. A
  // value that is purely imaginary counts as given too.
  return load.values[freedom] != 0 ||
         (freedom < load.imaginary.size() && load.imaginary[freedom] != 0);
}

// How many messages.
int tellIdleValues(const BNDISPL& load, const BNBCD* boundary, int nodeNumber) {
  constexpr std::string_view first = "Prescribed displacements for node $$$$$$$$ loadcase $$$$";
  int told = 0;
  for (std::size_t i = 0; i < load.values.size(); ++i) {
    if (!isGiven(load, i)) continue;
    // Without boundary conditions the whole node is neglected, so its first value other than 0
    // gives the one message and ends the search.
    if (boundary == nullptr) {
      say(asError, {first, "neglected since no boundary conditions found on node."}, nodeNumber,
          load.loadCase);
      return 1;
    }
    // A freedom beyond the end of the codes counts as free, and a value given for it is told as
    // neglected.
    const int code = i < boundary->codes.size() ? boundary->codes[i] : int{freeFreedom};
    if (code == prescribedFreedom) continue;
    say(asError, {first, "neglected since dof $$ is {}."}, nodeNumber, load.loadCase, i + 1,
        nameOfCode(code));
    ++told;
  }
  return told;
}

}  // namespace

int tellIdleDisplacements(const WritableParts& parts, int& lost) {
  lost = 0;
  RecordReader reader;
  GNODE node;
  BNBCD boundary;
  int failure = 0;
  // Returning true goes on to the next record. Returning false ends the pass, and `failure` keeps
  // the reason, because the status of the pass itself need not show it.
  const int status = forEachRecord<BNDISPL>([&](const BNDISPL& load) {
    if (load.type != BNDISPL::displacements || !parts.hasNode(load.node)) return true;
    const int found = reader.fetch(boundary, {load.node});
    failure = std::min(found, 0);
    if (failure != 0) return false;
    (void)reader.fetch(node, {load.node});
    lost += tellIdleValues(load, isRecordThere(found) ? &boundary : nullptr, node.number);
    return true;
  });
  return failure != 0 ? failure : status;
}

// --- dependencies -------------------------------------------------------------------------------

int tellUncodedDependencies(const WritableParts& parts, int& lost) {
  lost = 0;
  RecordReader reader;
  // Holds pairs of internal node number and freedom. Its size is the answer, so a freedom that
  // depends on several nodes counts once.
  std::set<std::pair<int, int>> told;  // a node may follow several others
  int failure = 0;
  const int status = forEachRecord<BLDEP>([&](const BLDEP& dependency) {
    const int internal = dependency.dependentNode;
    if (!parts.hasNode(internal) || !parts.hasNode(dependency.independentNode)) return true;
    GNODE node;
    BNBCD boundary;
    // The smallest of the two statuses and 0: a failure of either stays negative, while a missing
    // BNBCD gives 0 and lets the work go on.
    failure = std::min({reader.fetch(node, {internal}), reader.fetch(boundary, {internal}), 0});
    if (failure != 0) return false;
    // Gives each freedom of the node a code. Those that the record lacks become 0, which is free,
    // and the index below stays within the list.
    boundary.codes.resize(std::max(node.freedoms, 0));
    for (const BLDEP::Term& term : dependency.terms) {
      const int freedom = term.dependentFreedom;
      // A factor of 0 ties nothing, and a freedom that the node doesn't have would reach outside
      // the codes.
      if (term.factor == 0 || freedom < 1 || freedom > node.freedoms) continue;
      const int code = boundary.codes[freedom - 1];
      // The code is tested first, so that a freedom properly coded as dependent doesn't enter
      // `told` and raise the count.
      if (code == dependentFreedom || !told.emplace(internal, freedom).second) continue;
      say(asLost(0), "Linear dependency of node $$$$$$$$ neglected: its dof $$ is {}.", node.number,
          freedom, nameOfCode(code));
    }
    return true;
  });
  lost = static_cast<int>(told.size());
  return failure != 0 ? failure : status;
}

// --- gravity ------------------------------------------------------------------------------------

bool tellStiffEnds(const BGRAV& gravity) {
  // The flag alone is not enough: without GECCEN records no beam has stiff ends, and nothing is
  // lost.
  if (gravity.onStiffEnds == 0 || groupSize(GECCEN::datatype).records == 0) return false;
  say(asLost(0),
      {"Stiff ends also contribute to gravitational load in",
       "loadcase no.:$$$$$$$$. Only flexible part translated."},
      gravity.loadCase);
  return true;
}

// --- records ------------------------------------------------------------------------------------

namespace {

// Gravity and accelerations of 0 are no loss.
int recordsThatAct(const Datatype& datatype) {
  constexpr auto isZero = [](const std::array<float, 3>& vector) {
    return vector == std::array<float, 3>{};
  };
  // `idle` counts the records whose vectors are exactly 0; each adds 1. For BRIGAC both the linear
  // and the angular acceleration must be 0, since one of them is enough to load the structure.
  int records = groupSize(datatype.name).records, idle = 0;
  if (records > 0 && datatype.name == BGRAV::datatype)
    (void)forEachRecord<BGRAV>([&](const BGRAV& load) { idle += isZero(load.acceleration); });
  if (records > 0 && datatype.name == BRIGAC::datatype)
    (void)forEachRecord<BRIGAC>([&](const BRIGAC& load) {
      idle += isZero(load.acceleration) && isZero(load.angularAcceleration);
    });
  return records - idle;
}

}  // namespace

std::vector<LostRecords> recordsWithoutPlace(std::span<const std::string_view> converted) {
  constexpr std::string_view ofTheModel[] = {"BNIEQ", "BQDP", "BEMASS1"};
  std::vector<LostRecords> lost;
  for (const Datatype& datatype : KIFDICT()) {
    // Two opposite rules: a load is lost unless `converted` names it, so a new kind of load is
    // told without a change here. Other records are lost just when they stand in the short list
    // above, whatever `converted` says.
    const bool isLost = datatype.category == "LOAD"
                            ? std::ranges::count(converted, datatype.name) == 0
                            : std::ranges::count(ofTheModel, datatype.name) != 0;
    const int records = isLost ? recordsThatAct(datatype) : 0;
    // Points at the dictionary's entry rather than at a copy, so the answer relies on the
    // dictionary staying in place.
    if (records > 0) lost.push_back({&datatype, records});
  }
  return lost;
}

}  // namespace quandel
