// writable_parts.h: the nodes and elements that a file of ANSYS, PATRAN or Intergraph can have.
// What hangs on others is left out, and told here; the writers pass over it without a word.
#pragma once
#include <span>
#include <string_view>

#include "kiftool/missing_references.h"

namespace quandel {

struct GELMNT1;

class WritableParts {
 public:
  // Takes the nodes of the current superelement that have coordinates, and all elements.
  void read();
  bool hasNode(int internal) const { return nodes_.contains(internal); }
  bool hasElement(int internal) const { return elements_.contains(internal); }
  // Whether the file has what a load, a mass or a support is on.
  template <class Item>
  bool hasPartOf(const Item& item) const {
    if constexpr (requires { item.element; })
      return hasElement(item.element);
    else
      return hasNode(item.node);
  }
  int highestNode() const { return nodes_.highest(); }
  int highestElement() const { return elements_.highest(); }
  int nodes() const { return nodes_.count(); }
  int elements() const { return elements_.count(); }

  // Whether an element needs a node without coordinates, which is told: then no file can be
  // written.
  [[nodiscard]] bool lacksPlaces(const GELMNT1& element) const;
  // Whether all its nodes exist. Else it is left out, and told.
  [[nodiscard]] bool keep(const GELMNT1& element);

  // Once all elements were checked: names the nodes without coordinates, which none of them uses.
  [[nodiscard]] int tellNodesWithoutPlace() const;  // how many
  // Names the records of these datatypes that are on nodes or elements which the file lacks.
  [[nodiscard]] int tellLostRecords(std::span<const std::string_view> converted) const;  // how many

 private:
  InternalNumbers nodes_, elements_;
  std::vector<int> withoutPlace_;  // nodes
};

}  // namespace quandel
