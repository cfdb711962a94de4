// conversion_entries.h: CONVERT SACS-TO-FEM and STRUCAD-TO-FEM.
#pragma once
#include <span>
#include <string>
#include <string_view>

#include "workspace/program_banner.h"

namespace quandel::deck {

// Whether there is such a deck, by its name with or without the extension. Tells the user when not.
bool hasSacsDeck(std::string_view file);
bool hasStrucadDeck(std::string_view file);
// After a conversion that failed: names the model that is still there from an earlier one.
void tellEarlierModel(std::string_view prefix, int superelement);

// Convert FILE.INP or FILE.S3D into PREFIX + T<superelement>.FEM and its companion files. The units
// are 1 to 4 for mm, m, ft, in and 1 to 3 for N, kN, kip; UNITS holds the 27 units for the files.
// Answer 0, -1 when the conversion was abandoned, -2 when it finished but left something out.
[[nodiscard]] int CONVSACS(std::string_view FILE, std::string_view PREFIX, int SUPERELEMENT,
                           int LENGTHUNIT, int FORCEUNIT, std::span<const int> UNITS,
                           const ProgramBanner& PROGRAM);
[[nodiscard]] int CONVS3D(std::string_view FILE, std::string_view PREFIX, int SUPERELEMENT,
                          int LENGTHUNIT, int FORCEUNIT, std::span<const int> UNITS,
                          const ProgramBanner& PROGRAM);

// Name, title, version and date of this library; ITEM4 and ITEM5 stay blank.
void DECKTOID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE);

}  // namespace quandel::deck
