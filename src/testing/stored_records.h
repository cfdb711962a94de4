// stored_records.h: records in data base files for tests, as plain lists of numbers.
#pragma once
#include <gtest/gtest.h>

#include <string_view>
#include <vector>

#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/store_record.h"

namespace quandel {

// Stores a record in the output file and answers the status.
inline int storeNumbers(std::string_view name, std::vector<double> numbers) {
  int LREC = static_cast<int>(numbers.size());
  return PRES73_D(name, LREC, numbers, LREC);
}

// The record at these references and those chained to it, one behind the other.
inline std::vector<double> storedNumbers(std::string_view name, References references) {
  const KnownGroup known = IDGR73(name);
  if (known.group == nullptr) return {};
  DataGroup& group = *known.group;
  std::vector<double> all;
  std::int64_t record = readEntry(group, entryNumber(group, references));
  for (; record > 0; record = nextInChain(group, record)) {
    std::vector<double> numbers(1);
    EXPECT_TRUE(readNumbers(group, record, 1, std::span(numbers)));
    numbers.resize(static_cast<std::size_t>(nearestInteger(numbers[0])));
    EXPECT_TRUE(readNumbers(group, record, 1, std::span(numbers)));
    all.insert(all.end(), numbers.begin(), numbers.end());
  }
  EXPECT_EQ(record, 0) << "the chain runs in a ring";
  return all;
}

}  // namespace quandel
