// copy_settings.h: what SET COPY settles for COPY: which cases to copy, which ones of the
// destination may be replaced, and which datatypes are not compared.
#pragma once
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "operations/copy/load_plan.h"
#include "operations/result_cases.h"

namespace quandel {

// A result case to copy. Which one of the destination it replaces is looked up by COPY itself:
// cases may have come there since it was asked for.
struct CaseRequest {
  RDRESREF source;
  RDRESREF wanted;  // the same with its new number, run and attributes
  CaseAddress replaced;
  // Where an earlier COPY has put it as a new case, and the superelements that have it from there.
  int reference = 0;
  std::set<int> superelements;
};
struct LoadRequest {
  int source = 0, destination = 0;    // load cases
  int attribute = 0, occurrence = 0;  // of a load case of waves, in the destination
  bool isNew = false;                 // the destination had none when it was asked for
  bool isOfAll = false;               // nobody gave the number: an equal one that is here will do
  std::set<int> superelements;        // that have it from an earlier COPY
};

// A list that was never begun, or is done with, is not the same as one that has nothing in it.
template <class Request>
struct RequestList {
  bool isBegun = false;
  std::vector<Request> requests;
};

struct CopySettings {
  int model = 0;  // of the working file, for which all this was settled
  RequestList<CaseRequest> resultCases;
  EarlierLoads earlierLoads;  // of these requests
  RequestList<LoadRequest> loadCases;
  // Cases of the destination that the user gave free: references of result cases, load cases.
  std::set<int> unprotectedCases, unprotectedLoads;
};
extern CopySettings COPYSETTINGS;
// Gives up what was settled for a model that is not in the working file any more.
void renewCopySettings();
// Another source is opened. `hadSource`: in place of one; what was said before the first one is
// meant for that.
void forgetCopyRequests(bool hadSource);

// Datatypes that are not compared, for this model and source.
extern std::vector<std::string> VEROFF;
void VERSWT(int OPTION, std::string_view NAME, int& STATE);  // 1 set, 2 ask; 1 is on

}  // namespace quandel
