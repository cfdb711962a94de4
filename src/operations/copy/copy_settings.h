// copy_settings.h: what SET COPY settles for COPY: which cases to copy, which ones of the
// destination are protected, and which datatypes are not compared.
#pragma once
#include <algorithm>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace quandel {

enum CaseProtection : int { protectedCase = 1, unprotectedCase = 2 };

// By the reference of a result case or load case in the destination; those not listed are
// protected.
extern std::unordered_map<int, int> COPYPROT;
// Datatypes that are not compared.
extern std::vector<std::string> VEROFF;

void PRORES(int OPTION, int KEY, int& VALUE);                // 1 get, 2 set, 3 clear all
void VERSWT(int OPTION, std::string_view NAME, int& STATE);  // 1 set, 2 ask; 1 is on
bool isUnprotected(int reference);
void unprotect(int reference);

// A result case or load case to copy.
struct CopyRequest {
  int source = 0, destination = 0;  // references
  int number = 0, run = 0;          // in the destination; load cases have no run
  int attribute = 0, occurrence = 0;
};
// The list of requests, with what is asked for each further one at hand.
class CopyRequests {
 public:
  CopyRequests() = default;
  explicit CopyRequests(const std::vector<CopyRequest>& requests) {
    for (const CopyRequest& request : requests) add(request);
  }
  void add(const CopyRequest& request) {
    list_.push_back(request);
    destinations_.insert(request.destination);
    highestDestination_ = std::max(highestDestination_, request.destination);
    keepsReferences_ = keepsReferences_ && request.source == request.destination;
  }
  void clear() { *this = {}; }
  const std::vector<CopyRequest>& list() const { return list_; }
  bool goesTo(int destination) const { return destinations_.contains(destination); }
  int highestDestination() const { return highestDestination_; }
  bool keepsReferences() const { return keepsReferences_; }  // of all cases

 private:
  std::vector<CopyRequest> list_;
  std::unordered_set<int> destinations_;
  int highestDestination_ = 0;
  bool keepsReferences_ = true;
};

// The requests in work array COPYREQ. A failure sets the storage layer's error flag.
std::vector<CopyRequest> readCopyRequests(int COPYREQ);
void writeCopyRequests(int COPYREQ, const std::vector<CopyRequest>& requests);

}  // namespace quandel
