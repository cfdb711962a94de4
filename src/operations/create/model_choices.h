// model_choices.h: the superelement, elements and nodes that the CREATE commands work on.
#pragma once
#include <optional>
#include <string_view>
#include <vector>

namespace quandel {

// Lists the superelements of the input file, asks for one by its key and selects it. `emptyText` is
// said of one without data. `chosen`: its reference, 0 in a file without a hierarchy; none when the
// user ended the command. -1: the file is damaged, which was told.
[[nodiscard]] int chooseSuperelement(std::string_view emptyText, std::optional<int>& chosen);

struct NumberedPart {
  int external = 0, internal = 0;
};
// The elements (KIND 1) or nodes of the input file by ascending external numbers. -1: one cannot be
// read, which was told.
[[nodiscard]] int EXTLST(int KIND, std::vector<NumberedPart>& LIST);
// The internal number of the one part that has this external number, 0 when there is none.
int internalNumber(const std::vector<NumberedPart>& list, int external);

}  // namespace quandel
