// translation.h: what a translation has in either direction: the packet in hand, the counts, access
// to the working file with its reports, and the list of what was left out.
#pragma once
#include <array>
#include <functional>
#include <initializer_list>
#include <map>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "converters/loss_sum.h"
#include "converters/neutral/neutral_types.h"
#include "database/results/record.h"

namespace quandel {

struct ModelNode {
  int number = 0;    // external
  int freedoms = 0;  // degrees of freedom
  std::array<float, 3> position{};
};
struct ModelElement {
  int number = 0;  // external
  int type = 0;    // of GELMNT1; the property readers may change it
};

class NeutralTranslation {
 public:
  explicit NeutralTranslation(int fileType) : FILETYPE(fileType) {}

  const int FILETYPE;     // patranFile or intergraphFile
  PacketHeader HEADER;    // read or written last
  PacketCounts COUNTS{};  // packets read or written, the one in hand included
  // The model by internal number - 1, so that nobody fetches a record for a number or a place.
  // READ: what was read so far. WRITE: all that the file has, from PAUPID on; others are empty.
  std::vector<ModelNode> nodes;
  std::vector<ModelElement> elements;
  bool isIntergraph() const { return FILETYPE == intergraphFile; }
  // What a record refers to by an internal number. One that there is not is reported.
  int findModelNode(int internal, ModelNode& node) const;
  int findModelElement(int internal, ModelElement& element) const;

  // XLTERR with the packet in hand; answers `status`.
  int report(int status, std::string_view routine, std::string_view datatype) const;

  // --- records of the working file ---------------------------------------------------------------
  //
  // Each answers 0 or a status that it has reported. `name`: the datatype, such as "GNODE". Records
  // may be of any length and belong to chains (7351 and 7352 are success everywhere).

  // How many records a group has; 0 also when there is no such group.
  int count(std::string_view name, int& count) const;
  // The record with these references; of a group without any, such as IDENT, the number of the
  // record. A missing one is a failure.
  int fetch(std::string_view name, std::initializer_list<int> wanted, Record& record) const;
  // The same; a missing one answers 0 and `found` false.
  int fetchIfAny(std::string_view name, std::initializer_list<int> references, Record& record,
                 bool& found) const;
  // Calls `use` with each record of a group, which may be missing, until it answers a status.
  int forEachRecord(std::string_view name, const std::function<int(const Record&)>& use);
  // The same step by step: first, then next until `more` is false.
  int first(std::string_view name, bool& more) const;
  int next(std::string_view groupName, Record& record, bool& more);
  // Stores a record: number 1 is its length. One that has the references of another record is a
  // failure (7307); storeIfNew tells it instead.
  int store(std::string_view name, std::span<const float> numbers);
  int storeIfNew(std::string_view name, std::span<const float> numbers, bool& stored);
  // Puts a record in the place of one with the same references and length.
  int rewrite(std::string_view name, std::initializer_list<int> references,
              std::span<const float> numbers);
  // Text records (TEXT, DATE, TDxxxx). storeText takes lines of 72 columns; `ownName` and lines may
  // be empty, and `wanted` for TEXT and DATE. fetchText: FOUND false when there is none.
  int storeText(std::string_view name, std::initializer_list<int> wanted, std::string_view ownName,
                const std::vector<std::string>& lines) const;
  int fetchText(std::string_view name, std::initializer_list<int> wanted, std::string& ownName,
                std::vector<std::string>& textLines, bool& found) const;

  // The same with the structs of kiftool/model_records.h, which the caller includes:
  //   GNODE node;
  //   if (int status = WRITE.fetch({number}, node)) return status;
  // A whole number that a record cannot hold exactly is refused with fatalInconsistency.
  template <class Type>
  int fetch(std::initializer_list<int> wanted, Type& fields) {
    const int status = fetch(Type::datatype, wanted, record_);
    if (status == 0) unpack(record_, fields);
    return status;
  }
  // GELREF1, whose lists have a number for each of the element's nodes. An element without it
  // refers to nothing.
  template <class Type>
  int fetch(std::initializer_list<int> wanted, std::size_t nodeCount, Type& references) {
    bool isThere = false;
    const int status = fetchIfAny(Type::datatype, wanted, record_, isThere);
    references = {};
    if (isThere) unpack(record_, nodeCount, references);
    return status;
  }
  template <class Type>
  int fetchIfAny(std::initializer_list<int> references, Type& fields, bool& found) {
    const int status = fetchIfAny(Type::datatype, references, record_, found);
    if (status == 0 && found) unpack(record_, fields);
    return status;
  }
  template <class Type>
  int next(Type& fields, bool& more) {
    const int status = next(Type::datatype, record_, more);
    if (status == 0 && more) unpack(record_, fields);
    return status;
  }
  // Calls `use` with each record of a group, in sequence, until it answers a status. It may fetch
  // and store records of other groups.
  template <class Type, class Use>
  int forEach(Use use) {
    bool isThere = false;
    int status = first(Type::datatype, isThere);
    for (Type fields; status == 0 && isThere;) {
      status = next(fields, isThere);
      if (status == 0 && isThere) status = use(std::as_const(fields));
    }
    return status;
  }
  template <class Type>
  int store(const Type& fields) {
    if (!pack(fields, record_)) return refuseInexact(Type::datatype);
    return store(Type::datatype, packed());
  }
  template <class Type>
  int storeIfNew(const Type& fields, bool& stored) {
    if (!pack(fields, record_)) return refuseInexact(Type::datatype);
    return storeIfNew(Type::datatype, packed(), stored);
  }
  template <class Type>
  int rewrite(std::initializer_list<int> references, const Type& fields) {
    if (!pack(fields, record_)) return refuseInexact(Type::datatype);
    return rewrite(Type::datatype, references, packed());
  }

  // --- what the other side has no place for ------------------------------------------------------

  // Counts `count` things of a kind that were left out or changed, such as "prescribed
  // displacements". The message that names the single one is the caller's. At the end of the
  // translation each kind gets a line, and an unattended run ends with status 1.
  void leaveOut(std::string_view kind, int count = 1) { leftOut_.add(kind, count); }
  void reportLeftOut() const;  // for the drivers
  const auto& leftOut() const { return leftOut_.kinds(); }
  // A thickness that was carried over. The end of the translation names those that are 0.
  void noteThickness(int section, float thickness) {
    if (thickness == 0) withoutThickness_.insert(section);
  }

 private:
  std::span<const float> packed() const {
    return record_.cells().first(static_cast<std::size_t>(record_.length()));
  }
  int refuseInexact(std::string_view datatype) const;

  Record record_;  // in passage, as are the others
  std::vector<float> sequence_, outgoing_;
  LossesByKind leftOut_;
  std::set<int> withoutThickness_;  // sections
};

// "Error return from $$$$$$ " at level 2, unless the status is 0; answers the status. The writers
// and some readers end with `return errorReturnFrom("PAPP01", status)`.
int errorReturnFrom(std::string_view routine, int status);

}  // namespace quandel
