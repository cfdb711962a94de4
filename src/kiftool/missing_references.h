// missing_references.h: which records refer to nodes or elements that the superelement lacks. The
// datatype table tells what they refer to, and the pointer tables what there is.
#pragma once
#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <set>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "foundation/messages/message_library.h"
#include "kiftool/datatype_dictionary.h"

namespace quandel {

struct DataGroup;

// The nodes or the elements of a superelement, by their internal numbers.
class InternalNumbers {
 public:
  InternalNumbers() = default;
  // Those that have a record of this datatype, in the current superelement of the input file.
  explicit InternalNumbers(std::string_view datatype) { add(datatype); }
  void add(std::string_view datatype);
  void remove(int number);
  // Without any, as in files of loads or results alone, nobody knows which ones are missing.
  bool areKnown() const { return highest() > 0; }
  int count() const { return count_; }
  int highest() const { return static_cast<int>(isThere_.size()) - 1; }
  int firstMissing() const { return firstMissing_; }  // 1 to the highest one and 1
  bool contains(std::int64_t number) const {
    return number > 0 && number <= highest() && isThere_[static_cast<std::size_t>(number)];
  }

 private:
  void add(int number);
  std::vector<bool> isThere_ = {false};
  int count_ = 0;
  int firstMissing_ = 1;
};

// What records of a datatype refer to in vain.
struct MissingReference {
  const Datatype* datatype = nullptr;
  std::string_view kind;       // referenceKind::node or element
  std::int64_t records = 0;    // that do
  std::set<int> numbers = {};  // internal ones, of what is missing
};
class MissingReferences {
 public:
  void note(const Datatype& datatype, std::string_view kind, std::int64_t number,
            std::int64_t records);
  auto begin() const { return all_.begin(); }
  auto end() const { return all_.end(); }
  // A message for each datatype. A model that is read has lost nothing; loads and results that are
  // brought to a model are lost when it lacks what they are for.
  enum class Meaning { Warning, Loss };
  void tell(Meaning meaning) const;

 private:
  std::vector<MissingReference> all_;
};

// What the records of the input file's current superelement refer to in vain.
class ReferenceCheck {
 public:
  ReferenceCheck() =
      default;  // takes the nodes and elements that it has, when something needs them
  ReferenceCheck(InternalNumbers nodes, InternalNumbers elements)
      : nodes_(std::move(nodes)), elements_(std::move(elements)) {}

  // Records of a datatype, or all. Hardly any of them must be read for it. The nodes of elements
  // are checked where elements are read.
  void checkStored(const Datatype& datatype);
  void checkStored();

  const MissingReferences& missing() const { return missing_; }

 private:
  const InternalNumbers* numbersOf(std::string_view kind);  // null: of other kinds
  void checkRecord(const Datatype& datatype, std::span<const float> record);
  struct TablePlace {
    std::string_view kind;
    const InternalNumbers* there;
    std::size_t at;  // in the references of an entry
  };
  void checkTable(const Datatype& datatype, DataGroup& group, std::span<const TablePlace> places);
  void checkRecords(const Datatype& datatype);

  std::optional<InternalNumbers> nodes_, elements_;
  MissingReferences missing_;
};

// The same for loads and results on their way into the current superelement of the output file. Its
// model stays where it is: each number is looked up.
class IncomingReferences {
 public:
  template <class Number>
  void check(const Datatype& datatype, std::span<const Number> record);
  // The same for several that follow each other, each as long as LENGTH says.
  void check(const Datatype& datatype, std::span<const float> records, std::size_t length);
  const MissingReferences& missing() const { return missing_; }

 private:
  struct Table {
    std::string_view kind, datatype;
    bool isSought = false;
    DataGroup* group = nullptr;  // null: the superelement has none
  };
  static bool lacks(Table& table, int number);
  std::array<Table, 2> tables_{
      {{referenceKind::node, "GNODE"}, {referenceKind::element, "GELMNT1"}}};
  // Most records name one node or element in a fixed place, and the model has it.
  struct Place {
    std::size_t table = 0, position = 0;
  };
  bool findPlaces(const Datatype& datatype);  // false: they may stand anywhere
  // Whether the model has all that the records name in this place; false also when that is not
  // plain.
  bool hasAll(const Place& place, std::span<const float> records, std::size_t length);
  const Datatype* latest_ = nullptr;  // records of a datatype follow each other
  bool hasPlaces_ = false;
  std::vector<Place> places_;
  MissingReferences missing_;
};

}  // namespace quandel
