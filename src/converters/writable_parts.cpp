/*
 * Works out which nodes and elements a file can have, from the internal numbers that are stored.
 * read() comes first and takes out the nodes without coordinates; keep() then takes out elements
 * whose nodes are not there. tellLostRecords() checks against what remains, so it belongs after
 * the last keep(): records on an element dropped later would go untold.
 */
#include "converters/writable_parts.h"

#include <algorithm>

#include "kiftool/model_records.h"
#include "kiftool/record_reader.h"

namespace quandel {
namespace {

// Users know the external number. Where the record can't be read, the internal one still gives the
// message something to show.
int numberOf(int internal) {
  GNODE node;
  return isRecordThere(RecordReader().fetch(node, {internal})) ? node.number : internal;
}

}  // namespace

void WritableParts::read() {
  nodes_ = InternalNumbers(GNODE::datatype);
  elements_ = InternalNumbers(GELMNT1::datatype);
  withoutPlace_.clear();
  const InternalNumbers places(GCOORD::datatype);
  // If the first number without a place is 6 and the highest node is 5, no node lacks coordinates
  // and the loop can be spared.
  if (places.firstMissing() > nodes_.highest()) return;
  for (int node = places.firstMissing(); node <= nodes_.highest(); ++node) {
    // Numbers are added in rising order, which the binary search in lacksPlaces() relies on.
    if (nodes_.contains(node) && !places.contains(node)) withoutPlace_.push_back(node);
  }
  for (const int node : withoutPlace_) nodes_.remove(node);
}

bool WritableParts::lacksPlaces(const GELMNT1& element) const {
  if (withoutPlace_.empty()) return false;
  const auto found = std::ranges::find_if(
      element.nodes, [&](int node) { return std::ranges::binary_search(withoutPlace_, node); });
  if (found == element.nodes.end()) return false;
  say(asError, "Node $$$$$$$$ has no coordinates, and element $$$$$$$$ needs them.",
      numberOf(*found), element.number);
  return true;
}

// Nodes without coordinates are gone from nodes_ as well, so lacksPlaces() has to be asked before:
// here such an element would be told as one with a node that the model lacks.
bool WritableParts::keep(const GELMNT1& element) {
  const auto isThere = [&](int node) { return node == 0 || hasNode(node); };
  // While the node numbers are not known, nothing can be held against an element, and it stays. A
  // node of 0 counts as no reference.
  if (!nodes_.areKnown() || std::ranges::all_of(element.nodes, isThere)) return true;
  say(asError, "Element $$$$$$$$ refers to a node that the model does not have.", element.number);
  elements_.remove(element.internal);
  return false;
}

int WritableParts::tellNodesWithoutPlace() const {
  for (const int node : withoutPlace_)
    say(asLost(0), "Node $$$$$$$$ has no coordinates: it is left out.", numberOf(node));
  return static_cast<int>(withoutPlace_.size());
}

int WritableParts::tellLostRecords(std::span<const std::string_view> converted) const {
  ReferenceCheck references(nodes_, elements_);
  for (const std::string_view datatype : converted)
    references.checkStored(*datatypeNamed(datatype));
  int lost = 0;
  for (const MissingReference& missing : references.missing()) {
    // One message covers all records of an entry; the first missing number serves as the example.
    say(asError,
        {"$$$$$$$$ records of type {} are left out:",
         "the file has no {} with internal number {}."},
        missing.records, missing.datatype->name,
        missing.kind == referenceKind::node ? "node" : "element", *missing.numbers.begin());
    lost += static_cast<int>(missing.records);
  }
  return lost;
}

}  // namespace quandel
