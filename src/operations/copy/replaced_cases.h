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

  // Takes a case out of a superelement, for the new case OF: all that belongs to it, of all nodes
  // and elements. What refers to it stays. It may lack the case. WAVE: the number that the new
  // one's wave gets, 0 without one; a wave with loads stays whole when that is another.
  // `keepsWave`: so does one that other cases name.
  [[nodiscard]] ServiceStatus take(int superelement, std::size_t of, int reference, int wave,
                                   bool keepsWave = false);
  // The top superelement's list of the case, unless that has results of its own.
  [[nodiscard]] ServiceStatus takeFromList(int superelement, std::size_t of, int reference);
  // Whether what was taken for a new case had results there.
  bool hadResults(int superelement, std::size_t of) const;

  // What was taken for a case is again what it was, everywhere; what was copied in its place goes.
  [[nodiscard]] ServiceStatus bringBack(std::size_t of);
  // What was taken goes for good.
  [[nodiscard]] ServiceStatus release();

 private:
  // Of all records with the number of a case.
  struct Parts {
    bool list = false;    // number and name
    bool values = false;  // or loads
    bool forces = false;  // and other data of waves
    bool wave = false;
    bool have(const Datatype& datatype) const;
  };
  using Records = std::map<std::string_view, std::vector<RecordAside>>;  // by datatype
  struct Taken {
    std::size_t of = 0;
    int superelement = 0, reference = 0;
    Parts parts;
    Records records;
  };
  template <class Use>  // use(name, group, place of the case among the references)
  void forEachGroup(Parts parts, const Use& use) const;
  ServiceStatus takeParts(int superelement, std::size_t of, int reference, Parts parts);
  ServiceStatus restore(const Taken& taken) const;

  CopyPortion portion_;
  std::vector<Taken> taken_;
};

}  // namespace quandel
