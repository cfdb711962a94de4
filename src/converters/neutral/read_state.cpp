/*
 * Gives what the file numbers freely an internal number, and lets packets come before the elements
 * that they concern. addNode and addElement append to the model first and then record the pair in
 * a NumberMap; findNode and findElement ask that map later and turn a failed search into a
 * message. Work on elements goes through forElements, which does it at once or keeps it for
 * doForLateElements. takeSection relies on the properties that elements have referred to so far,
 * since it gives out numbers above them.
 */
#include "converters/neutral/read_state.h"

#include <algorithm>

#include "foundation/messages/message_library.h"

namespace quandel {
namespace {

// Both are negative so that they cannot meet an internal number, which starts at 1, or the 0 of a
// number that was never added.
constexpr int leftOutMark = -1, ambiguousMark = -2;
const std::vector<int> noElements;

// Numbers below this are looked up by their place, in a list that is never much longer than what
// was added.
constexpr long long reach(long long added) { return 4096 + 8 * added; }

}  // namespace

// --- numbers ------------------------------------------------------------------------------------

int& NumberMap::place(int external) {
  // Every add widens the reach by 8. As the first number, 5 is below 4104 and makes a list of 6
  // entries; 20000 as the third is beyond 4120 and goes to the sparse map. The reference is for
  // use at once, since a later add may resize the list.
  ++added_;
  if (external >= 0 && external < reach(added_)) {
    const auto at = static_cast<std::size_t>(external);
    if (at >= dense_.size()) {
      if (const auto far = sparse_.find(external); far != sparse_.end()) return far->second;
      dense_.resize(std::max(at + 1, 2 * dense_.size()));
      // Those that lie within the list now move there: each number has one place.
      std::erase_if(sparse_, [&](const auto& entry) {
        if (entry.first < 0 || static_cast<std::size_t>(entry.first) >= dense_.size()) return false;
        dense_[entry.first] = entry.second;
        return true;
      });
    }
    return dense_[at];
  }
  // Doubling can make the list longer than the reach. Such a number must still go into the list,
  // as find looks nowhere else for numbers below its size.
  if (external >= 0 && static_cast<std::size_t>(external) < dense_.size()) return dense_[external];
  return sparse_[external];
}

void NumberMap::add(int external, int internal) {
  int& entry = place(external);
  entry = entry == 0 ? internal : ambiguousMark;
}

void NumberMap::addLeftOut(int external) {
  int& entry = place(external);
  entry = entry == 0 ? leftOutMark : ambiguousMark;
}

NumberMap::Answer NumberMap::find(int external) const {
  int entry = 0;
  if (external >= 0 && static_cast<std::size_t>(external) < dense_.size()) {
    entry = dense_[external];
  } else if (const auto far = sparse_.find(external); far != sparse_.end()) {
    entry = far->second;
  }
  if (entry > 0) return {found, entry};
  return {entry == 0 ? unknown : entry == leftOutMark ? leftOut : ambiguous, 0};
}

void ElementsBySection::add(int property, int element) {
  lists_[property].push_back(element);
  highest_ = std::max(highest_, property);
}

const std::vector<int>& ElementsBySection::of(int property) const {
  const auto place = lists_.find(property);
  return place == lists_.end() ? noElements : place->second;
}

void ElementsBySection::setComplete(int element) {
  const auto at = static_cast<std::size_t>(element);
  if (at >= isComplete_.size()) isComplete_.resize(std::max(at + 1, 2 * isComplete_.size()));
  isComplete_[at] = true;
}

std::map<int, int> ElementsBySection::withoutProperty() const {
  std::map<int, int> counts;
  const auto lacksProperty = [&](int element) {
    const auto at = static_cast<std::size_t>(element);
    return at >= isComplete_.size() || !isComplete_[at];
  };
  for (const auto& [property, elements] : lists_)
    if (const auto count = std::ranges::count_if(elements, lacksProperty); count > 0)
      counts.emplace(property, static_cast<int>(count));
  return counts;
}

// --- the model so far ---------------------------------------------------------------------------

int ReadState::addNode(int external, const ModelNode& node) {
  nodes.push_back(node);
  const auto internal = static_cast<int>(nodes.size());
  nodeNumbers.add(external, internal);
  return internal;
}

ExactPlace ReadState::exactPlace(int node) const {
  const auto known = farPlaces.find(node);
  return known != farPlaces.end() ? known->second : placeFrom({}, nodes[node - 1].position);
}

int ReadState::addElement(int external, const ModelElement& element) {
  elements.push_back(element);
  const auto internal = static_cast<int>(elements.size());
  elementNumbers.add(external, internal);
  return internal;
}

int ReadState::forElements(std::function<int()> work) {
  // With 3 elements announced and 2 element packets read, the work waits together with a copy of
  // the present header; with none announced it runs at once. Whatever the work refers to must
  // therefore live until doForLateElements.
  if (COUNTS[elementPacket] >= announced.elements) return work();
  forLateElements_.emplace_back(HEADER, std::move(work));
  return 0;
}

int ReadState::doForLateElements() {
  for (const auto& [header, work] : forLateElements_) {
    // The work may read HEADER, which by now is that of a later packet.
    HEADER = header;
    if (const int status = work(); status != 0) return status;
  }
  return 0;
}

ReadState::Section ReadState::takeSection(int property) {
  const bool isFurther = !properties_.insert(property).second;
  if (sections_.insert(property).second) return {property, isFurther};
  // The insertion above has failed, so sections_ is not empty. With sections 1 and 2 taken and
  // elements that refer to property 5, a second packet of property 2 gets 6, which leaves 3 to 5
  // to their own packets.
  const int free = std::max(*sections_.rbegin(), elementsBySection.highest()) + 1;
  sections_.insert(free);
  return {free, isFurther};
}

void ReadState::leaveOutElement(int external) {
  elementNumbers.addLeftOut(external);
  leaveOut("elements");
}

namespace {

// One number that stands for two is told, too: which of them is meant nobody knows.
void tellNotFound(std::string_view what, int external, NumberMap::Outcome outcome) {
  std::string line = "External " + std::string(what) + " number $$$$$$$$ ";
  line += outcome == NumberMap::ambiguous ? "is used more than once" : "not found";
  say(asError, line, external);
}

}  // namespace

int ReadState::findNode(int external, std::string_view datatype, int& internal) const {
  const NumberMap::Answer answer = nodeNumbers.find(external);
  internal = answer.internal;
  if (answer.outcome == NumberMap::found) return 0;
  tellNotFound("node", external, answer.outcome);
  return report(fatalInconsistency, "BFINDN", datatype);
}

int ReadState::findElement(int external, std::string_view datatype, int& internal) {
  const NumberMap::Answer answer = elementNumbers.find(external);
  internal = answer.internal;
  if (answer.outcome == NumberMap::found) return 0;
  tellNotFound("element", external, answer.outcome);
  if (answer.outcome != NumberMap::leftOut) return report(fatalInconsistency, "BFINDN", datatype);
  leaveOut("entries for elements that were not translated");
  return 0;
}

void ReadState::takeValues(std::span<float> values) {
  // An empty list has no card when the cards that the header counts are used up and the next one
  // is not blank. Otherwise the empty card has to be taken before the next packet is read.
  if (values.empty() && HEADER.KC <= cards.taken() && !cards.nextIsBlank()) return;
  cards.reals(values);
}

int ReadState::cardFailure(std::string_view routine, std::string_view datatype) const {
  if (!cards.problem().empty()) say(asFault, cards.problem());
  return report(cards.status(), routine, datatype);
}

}  // namespace quandel
