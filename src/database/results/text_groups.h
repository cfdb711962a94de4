// text_groups.h: records that hold text (DATE, TEXT, TDxxxx): a name line and text lines.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

// LINEWIDTH: the columns that each line has (its length as other programs see it).
[[nodiscard]] int PTXT73(std::string_view DGNAME, std::span<const int> IREF, int NREF,
                         std::string_view TNAME, int NNAME, const std::vector<std::string>& TLINES,
                         int NLINES, int LINEWIDTH = 72);
// At most MAXLIN lines, without trailing blanks. 7305, 7306, 7309: no such text.
[[nodiscard]] int GTXT73(std::string_view DGNAME, std::span<const int> IREF, int NREF,
                         std::string& TNAME, int& NNAME, int MAXLIN,
                         std::vector<std::string>& TLINES, int& NLINES);

// The name alone of a text record with one reference: of a result case, a set, a material ...
struct StoredName {
  int status = 0;  // as GTXT73 answers it
  bool exists = false;
  std::string text;
};
[[nodiscard]] StoredName storedName(std::string_view group, int reference);

}  // namespace quandel
