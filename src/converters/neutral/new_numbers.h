// new_numbers.h: numbers for what a neutral file has beside the elements and nodes of the model.
#pragma once
#include <vector>

namespace quandel {

struct NewNumbers {
  int count = 0;           // how many are needed, one behind the other
  std::vector<int> taken;  // by the model, in any order

  bool areFree(long long first) const;
  // Where they can begin: at `wanted` or as soon as possible behind it. 0: nowhere.
  int firstFree(int wanted) const;
};

}  // namespace quandel
