// copy_questions.h: what the user wants COPY to do.
#pragma once
#include <vector>

#include "operations/copy/copy_command.h"
#include "operations/copy/copy_plan.h"

namespace quandel {

// A superelement of the source and the one of the destination that receives its data.
struct SuperelementPair {
  int source = 0, destination = 0;
  SuperelementName name;
};
struct CopyOrder {
  int source = 0;  // results file
  int top = 0;     // its top superelement
  bool takesAll = false, isDestinationEmpty = false;
  std::vector<SuperelementPair> pairs;
  // Of the destination, when all is copied: the source has nothing for them.
  std::vector<SuperelementPair> others;
  CopyWish wish;
};

// Not Given: the user ended the command or was refused. Failed: after a report of an error.
enum class OrderStatus { Given, NotGiven, Failed };
OrderStatus askOrder(int source, CopyOrder& order);

}  // namespace quandel
