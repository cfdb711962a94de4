// data_base_start.h: what the measurements of data base files begin with.
#pragma once
#include <array>
#include <cstdio>
#include <cstdlib>

#include "database/storage/storage_parameters.h"
#include "foundation/messages/message_library.h"
#include "kiftool/toolkit_start.h"

inline void require(bool isDone, const char* what) {
  if (isDone) return;
  std::fprintf(stderr, "%s failed\n", what);
  std::exit(1);
}

// Starts messages and data base files with the sizes that the program sets.
inline void startDataBase() {
  int stars = 3, highest = 2, arrays = 99;
  quandel::MELDIN(0, stars, highest);
  quandel::DHSPAR.NWR = 4096;
  quandel::DHSPAR.LENEXT = 10000000;
  require(quandel::KIFTOL(6, -1, arrays, std::array{10, 20}, std::array{31, -32, 33, -34}) == 0,
          "the start");
}
