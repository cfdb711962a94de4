// copy_plan.h: what COPY does, settled before it changes anything. Free of files and questions.
//
// COPY finds out what both data bases hold, settles a plan here, carries it out and tells: the
// models first, then the cases, since these need a model that fits.
#pragma once
#include <map>
#include <set>
#include <vector>

#include "operations/copy/copy_settings.h"
#include "operations/copy/data_group_compare.h"
#include "operations/copy/load_plan.h"

namespace quandel {

// --- what is wanted ---

enum CopyAnswer { copyModel = 1, copyResults, copyAll, copyStructure, copyLoads };
struct CopyWish {
  enum class Model {
    None,
    Compare,       // it must be there
    BringMissing,  // where there is none
    Whole          // also parts that are missing
  };
  enum class Cases { None, Results, Loads };
  bool structure = false;
  Model model = Model::None;
  Cases cases = Cases::None;
  bool all = false;  // what stays behind is named
};
CopyWish wishOf(CopyAnswer answer, bool hasRequests, bool isDestinationEmpty);

// --- models ---

enum class ModelStep {
  Leave,
  Bring,
  Complete,  // names are not compared, and may be missing
  Skip,      // neither file has the superelement: nothing is copied into it
  Refuse     // the whole COPY
};
// `found`: as VERMOD compares two superelements. `hasModel`: the destination has nodes.
ModelStep settleModel(CopyWish::Model wish, int found, bool hasModel);

// --- cases ---

struct CaseToReplace {
  int reference = 0;            // 0: a new case
  bool isOneOfSeveral = false;  // that fit, and none is the same in all attributes
};
// The case that a request replaces among those of the destination; not one in `taken`. `claimed`:
// those that other requests replace by the same case.
CaseToReplace caseToReplace(const ResultCases& there, const CaseRequest& request,
                            const std::set<int>& taken, const std::set<int>& claimed = {});

// Why a case is not copied. Cases: those of a combination would get other references. Place: it
// could not be told from several that are there, or from one that is copied as well.
enum class CaseRefusal { None, Cases, Place, Protected };
struct PlannedCase {
  int reference = 0;  // in all superelements alike
  bool isNew = false;
  CaseRefusal refusal = CaseRefusal::None;
  // The numbers of its wave, with the forces and loads of that, here and in the source; 0: it has
  // none. A result case that is replaced keeps its reference, also when its load comes beside:
  //
  //                                             reference   wave
  //   a new case, whose load comes as 7             7         7
  //   it replaces case 3, LOADCASES has 3 3         3         3
  //   the same, but its load comes as 6             3         6    wave 3 stays whole
  int wave = 0, sourceWave = 0;
  // A load case of the source that becomes the wave here, when all others keep their numbers.
  int loadOfWave = 0;
  // The wave with the number of the replaced case stays: others name it, or it has just come.
  bool keepsWave = false;
  // The wave is here, with its result case: nothing of it changes.
  bool sharesWave = false;
  // Some that are there can't be told from the one that it replaces: superelements that lack that
  // one may have such a case in its place.
  bool hasOthersInPlace = false;

  bool isReplaced() const { return !isNew && refusal == CaseRefusal::None; }
};

struct CasePlan {
  std::vector<PlannedCase> cases;  // one for each request
  LoadPlaces loads;
  // Those that go again when none of their cases can be copied, by their places in the requests.
  std::map<int, std::set<std::size_t>> casesOfLoads;
  int renumberedAbsent = 0;  // of them: that the source lacks, and others here have their numbers
};
// What gives way in a superelement that lacks the replaced case under its reference.
struct CaseInPlace {
  int reference = 0;        // 0: nothing does
  bool keepsOther = false;  // others that can't be told from it stay
};
// `own`: the cases of the superelement. `asked`: how the user named the replaced one. `places`: of
// what is copied. What he can't have meant stays, such as the steps of a series, or is protected.
CaseInPlace caseInPlace(const ResultCases& own, const RDRESREF& replaced, const CaseAddress& asked,
                        const std::set<int>& places, const std::set<int>& unprotected);
// In four steps, each a function. The working file has result cases 1 to 3 with their loads, the
// source cases 3 and 4 of a rerun, where the load of case 3 is another one; SET COPY RESULTCASES
// says "3 to 3" and "4 to 4":
//   which case does each request replace?   3 replaces 3, and 4 is new
//   where do the loads stand?               load case 3 comes as 6, load case 4 as 7 (load_plan.h)
//   which numbers do new cases get?         4, the next one; as a wave it would get 7, like its
//   load which waves do they belong to?          those of their loads
CasePlan settleCases(const ResultCases& there, const std::vector<CaseRequest>& requests,
                     const std::set<int>& unprotected, const LoadsFound& loads);
// The places alone, as SET COPY tells them: one that is protected may still be given free.
std::vector<PlannedCase> settlePlaces(const ResultCases& there,
                                      const std::vector<CaseRequest>& requests,
                                      const std::set<int>& unprotected);

}  // namespace quandel
