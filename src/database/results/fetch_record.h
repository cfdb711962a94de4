// fetch_record.h: a record of a data base file by its reference values.
#pragma once
#include <array>
#include <span>
#include <string_view>

namespace quandel {

// NW: the numbers delivered. 7304 longer than LREC, 7305 reference outside the table, 7306 no such
// record, 7309 no such group, 7351 and 7352 chained records with and without a successor.
[[nodiscard]] int GRES73(std::string_view DGNAME, int& NW, std::span<const int> IREF, int NIREF,
                         std::span<float> RECORD, int LREC);
[[nodiscard]] int GRES73_R(std::string_view DGNAME, int& NW, std::span<const int> IREF, int NIREF,
                           std::span<float> RECORD, int LREC);
// How many records a group has, its number of references and the highest value of each.
[[nodiscard]] int GNRC73(std::string_view DGNAME, int& NREC, std::span<int> IREF, int& NREF);
// The same at once.
struct GroupSize {
  int status = 0;  // of GNRC73
  int records = 0;
  std::array<int, 3> highest{};  // value of each reference
};
[[nodiscard]] GroupSize groupSize(std::string_view name);
// Of the first reference; 0 when there are no records or they cannot be counted.
int highestReference(std::string_view name);

}  // namespace quandel
