// case_copy.h: the last step of COPY: the results or the loads, case by case.
#pragma once
#include <memory>
#include <set>
#include <span>
#include <utility>
#include <vector>

#include "operations/copy/cases_underway.h"
#include "operations/copy/copy_writer.h"
#include "operations/copy/named_rows.h"
#include "operations/copy/result_case_names.h"

namespace quandel {

class CaseCopy {
 public:
  virtual ~CaseCopy() = default;

  // False when nothing more can be copied.
  [[nodiscard]] virtual bool run() = 0;
  // In the end, also after a break: a case that is not whole leaves what it should replace.
  void settle();

  // Names what the results of the copied waves belong to and the destination lacks.
  void compareBodies();

 protected:
  struct AskedCase {
    int source = 0;           // reference there
    int run = 0, number = 0;  // in the destination; load cases have no run
  };
  // `there`: what result cases may replace; null: load cases.
  CaseCopy(std::span<CopiedPair> pairs, CopyWriter& writer, std::vector<AskedCase> asked,
           const std::vector<PlannedCase>& planned, const ResultCases* there);

  // When all are settled. The next COPY may bring the cases into further superelements: it is noted
  // where they are.
  virtual void finish() = 0;
  void notePlaces(std::set<int>& superelements) const;

  enum class Outcome { Copied, NotCopied, Ended };
  // Puts a case into the place of what may be there.
  Outcome bring(std::size_t i, const CopiedPair& pair, bool mayReplace, Portion portion);
  // A load case that is replaced keeps its name when the new one has none, also where it acts
  // somewhere else. These stand around the copy. `load`: in the source.
  bool noteLoadName(int superelement, int load, int number);
  bool keepLoadNames(int superelement);
  // Waves that come under the numbers which LOADCASES gives go on counting behind those there.
  bool countOn(int superelement, const std::map<int, int>& coming);
  // Superelements that were copied before know a load by the number of an equal one, which the
  // source has not in those that came now: it comes there under its new number, too. ISMOVED:
  // whether there are such loads. False after a report.
  bool bringToOthers(const LoadPlaces& places, bool& isMoved);
  std::vector<SuperelementPair> copiedBefore() const;
  // Further superelements get the same numbers when they are copied. `behind`: by how much those
  // became greater that went behind the others.
  void noteLoadPlaces(const LoadPlaces& places, int behind) const;
  // `status`: of the routine that gives a copied case its number and name.
  void noteCopied(std::size_t i, int status);
  // Whether it could not be copied into another superelement, which is told.
  bool isGivenUp(std::size_t i) const;
  static void refuseProtected();

  std::span<CopiedPair> pairs_;
  CopyWriter& writer_;
  int highestCase_ = 0;  // of those that are planned
  CasesUnderway cases_;

 private:
  std::vector<AskedCase> asked_;
  std::vector<std::pair<int, CaseName>> formerNames_;  // by load case of the source
  std::set<int> namesSought_;                          // of load cases, in all superelements
  std::map<int, CaseName> namesInSource_;              // the same
};

// In result_copy.cpp and load_copy.cpp: find out what both files hold and settle what is copied.
// Null after a report, or when the user broke off.
std::unique_ptr<CaseCopy> prepareResults(const CopyOrder& order, std::span<CopiedPair> pairs,
                                         CopyWriter& writer);
std::unique_ptr<CaseCopy> prepareLoads(std::span<CopiedPair> pairs, CopyWriter& writer);

}  // namespace quandel
