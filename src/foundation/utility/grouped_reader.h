// grouped_reader.h: old results files, made of numbered groups of integers or reals.
//
// Declare the files once (INIGET), then for each group: begin, header, words in any portions, end.
// Every failure is a negative status with a message on the message unit.
#pragma once
#include <span>
#include <vector>

namespace quandel {

// FILE in the others is the place in UNITS, from 1.
[[nodiscard]] int INIGET(std::span<const int> UNITS, const std::vector<bool>& FORMATTED,
                         int MESSAGEUNIT);
[[nodiscard]] int BEGIG(int FILE);
[[nodiscard]] int GETIGL(int FILE, int& GROUP, int& LENGTH);  // GROUP -1: any
[[nodiscard]] int GETIG(int FILE, std::span<int> VALUES, int COUNT);
[[nodiscard]] int ENDIG(int FILE);
[[nodiscard]] int BEGRG(int FILE);
[[nodiscard]] int GETRGL(int FILE, int& GROUP, int& LENGTH);
[[nodiscard]] int GETRG(int FILE, std::span<float> VALUES, int COUNT);
[[nodiscard]] int ENDRG(int FILE);

}  // namespace quandel
