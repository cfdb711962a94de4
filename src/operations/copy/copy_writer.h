// copy_writer.h: all that COPY writes into the destination, and what became of it.
#pragma once
#include <optional>
#include <string_view>

#include "operations/copy/copy_portions.h"
#include "operations/copy/copy_questions.h"
#include "workspace/superelement_access.h"

namespace quandel {

// A superelement of the source with that of the destination, and how far COPY is with it.
struct CopiedPair : SuperelementPair {
  ModelStep step = ModelStep::Leave;
  // Definitions that have other numbers in the destination, once they are brought.
  std::optional<MergedDefinitions> definitions;

  bool isSkipped() const { return step == ModelStep::Skip; }
};
void announce(const SuperelementPair& pair, bool withIndex = true);

class CopyWriter {
 public:
  explicit CopyWriter(int source) : source_(source) {}

  // `portion`: without files and superelements. Answers as COPMOD; an error has been reported.
  int copy(const CopiedPair& pair, Portion portion);
  // These answer false when nothing more can be copied.
  // What the values of results mean. A definition that has another meaning in the destination gets
  // a new number, and the results that are copied follow it.
  bool copyDescriptions(CopiedPair& pair);
  // `loads`: those that come, and their numbers.
  bool copyLoads(const CopiedPair& pair, const std::map<int, int>& loads, std::string_view success);
  // After data were written: notes in a superelement of the destination which program did.
  void stamp(int superelement);

  // Both answer false.
  bool fail(const ServiceStatus& failure);
  bool endAfterReport();

  int source() const { return source_; }
  bool hasFailed() const { return hasFailed_; }
  bool hasStored() const { return stored_ > 0; }

 private:
  int source_;
  int stored_ = 0, stamped_ = 0;  // records
  bool hasFailed_ = false;
};

}  // namespace quandel
