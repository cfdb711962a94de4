// absent_loads.h: results whose file has no loads, and loads that come alone.
//
// They name load cases by the numbers of their analysis. Its loads may stand in the model, from
// another file: then they have these numbers, and no results yet. Load cases that other results use
// are another analysis's.
//
//   in the working file                merged results name    and refer to
//   load cases 1, 2 without results    1, 2                   1, 2
//   load cases 1, 2 with results       1, 2                   none
//
// A file may have the names of its load cases: these come along unless the model has the loads.
//
// Loads that come alone are new load cases. When there are results without loads, to which they may
// belong, the user is told that these go on as they are.
#pragma once
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "kiftool/result_records.h"

namespace quandel {

// The load cases that results of one file name: what each number became in the working file.
struct NamedLoads {
  std::map<int, int> former;  // by the new ones
  bool areThere = false;      // the file has loads, or waves
};

class AbsentLoads {
 public:
  // After a file was merged into a superelement, the input now, whose new cases have these
  // references. `lastLoad`: the last load case before the command.
  void add(int superelement, std::vector<int> references, const NamedLoads& loads, int lastLoad);
  // When all files are merged. `superelements`: all of the working file. False after a report.
  bool settle(const std::vector<int>& superelements) const;

 private:
  struct Merged {
    int superelement = 0;
    std::vector<int> references;
    std::map<int, int> former;
  };
  struct Loads {
    std::set<int> used, there;  // behind other results; with loads
  };
  // False after a report.
  bool findLoads(const std::vector<int>& superelements, Loads& loads) const;
  bool tellLoadsAlone(const std::vector<int>& superelements) const;
  enum class Becomes { Former, None, Unchanged };
  static Becomes settled(const RBLODCMB& behind, const Merged& file, const Loads& loads);

  std::vector<Merged> merged_;
  bool areThere_ = false, haveCases_ = false;
  std::set<int> alone_;  // new load cases of files without results
};

}  // namespace quandel
