// merged_definitions.h: result records name the definitions that tell what their values mean. Those
// of another file may have the numbers of others in the working file.
#pragma once
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace quandel {

class MergedDefinitions {
 public:
  // Those that others name come first.
  static std::span<const std::string_view> datatypes();
  static bool isDefinition(std::string_view name);

  // Whether a definition of the merged file must be stored; not one that the working file, which is
  // the input now, has word for word. Another one with its number there gives it a new one.
  template <class Number>
  bool isNew(std::string_view name, std::span<Number> definition);
  // A record of the merged file names the definitions by their numbers in the working file.
  template <class Number>
  void repoint(std::string_view name, std::span<Number> record) const;
  // Whether records may name a definition by another number than in their file.
  bool areRenumbered() const { return !renumbered_.empty(); }
  // Whether a definition got a new number behind records that name it: they can't be trusted.
  bool cameTooLate() const { return cameTooLate_; }
  // The same file comes once more, and its definitions are known from its beginning.
  void beginAnew();

 private:
  // By datatype, number and element (0 but for RDPOINTS): the number in the working file.
  struct Key {
    std::string_view datatype;
    int number = 0, element = 0;
    auto operator<=>(const Key&) const = default;
  };
  // A number of a record that names a definition.
  struct Reference {
    std::string_view definition;
    int position = 0;
  };
  const std::vector<Reference>& referencesOf(std::string_view name) const;
  void settle(const Key& definition, int number);

  std::map<Key, int> renumbered_;
  mutable std::map<std::string_view, bool> isNamed_;  // by records that were merged
  mutable std::map<std::string, std::vector<Reference>, std::less<>> references_;  // by datatype
  mutable std::string latest_;  // records of one datatype follow each other
  mutable const std::vector<Reference>* ofLatest_ = nullptr;
  mutable bool areNoted_ = false;  // in isNamed_
  bool cameTooLate_ = false;
  std::vector<float> there_;
};

}  // namespace quandel
