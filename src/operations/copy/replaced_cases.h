// replaced_cases.h: cases of the working file that give their places to copied ones.
#pragma once
#include <map>
#include <string_view>
#include <vector>

#include "database/results/records_aside.h"
#include "operations/copy/copy_portions.h"
#include "workspace/superelement_access.h"

namespace quandel {

// Until the end of the command they can come back.
class ReplacedCases {
 public:
  explicit ReplacedCases(CopyPortion portion) : portion_(portion) {}

  // Takes a case out of a superelement: all that belongs to it, of all nodes and elements. What
  // refers to it stays. It may lack the case.
  enum class Extent { Whole, NumberAndName };
  [[nodiscard]] ServiceStatus take(int superelement, int reference, Extent extent = Extent::Whole);
  // The case is again what it was, wherever it was taken; what was copied in its place goes.
  [[nodiscard]] ServiceStatus bringBack(int reference);
  // What was taken goes for good.
  [[nodiscard]] ServiceStatus release();

 private:
  using Records = std::map<std::string_view, std::vector<RecordAside>>;  // by datatype
  struct Taken {
    int superelement = 0, reference = 0;
    Extent extent = Extent::Whole;
    bool keepsWave = false;
    Records records;
  };
  template <class Use>  // use(name, group, place of the case among the references)
  void forEachGroup(Extent extent, const Use& use) const;
  ServiceStatus restore(const Taken& taken) const;

  CopyPortion portion_;
  std::vector<Taken> taken_;
};

}  // namespace quandel
