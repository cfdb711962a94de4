// model_copy.h: the first step of COPY: the hierarchy and the models of superelements.
#pragma once
#include <span>

#include "operations/copy/copy_writer.h"

namespace quandel {

// These answer false when COPY ends there: refused, broken off or failed, after a report.
bool copyHierarchy(const CopyOrder& order, CopyWriter& writer);
// Nothing is copied before all models are known to fit.
bool copyModels(const CopyOrder& order, std::span<CopiedPair> pairs, CopyWriter& writer);

}  // namespace quandel
