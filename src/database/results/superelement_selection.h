// superelement_selection.h: the data groups of one superelement at a time.
//
// A data base file keeps for each superelement a store of the headers of its groups, and in its
// head a "RESULTS" packet that leads to the store. docs/result-data-base-file.md has the layout.
#pragma once
#include <cstdint>
#include <string_view>

namespace quandel {

constexpr int topSuperelement = 1;  // by its reference in the hierarchy

// Saves the output file's groups as superelement IREF: those that belong to no other one. 7342: it
// replaced an older store of the same reference. NEWMODEL: what the file has of a hierarchy that
// was saved under another reference is absent from then on, as it is when IREF itself had one.
[[nodiscard]] int PSEL73(int IREF, bool NEWMODEL = false);
// Makes superelement IREF current on the input file; 0 takes the first one and returns its number.
// What was changed in the groups that were current is saved; groups that no superelement has are
// dropped. 7345: there is none; 7337: a group is damaged, the others are there.
[[nodiscard]] int CSEL73(int& IREF);
// Whether the input file has its data, if not as another type than `type`; selects nothing.
bool hasSuperelement(int reference, int type = 0);
[[nodiscard]] int RSEL73();  // releases the selection of both files
// Deletes the output file's groups with their records. 7303 or 7306: so it did, and some had
// several references or records without length.
[[nodiscard]] int DSEL73();

// Modes: 1 SPLIT, 2 SPLIT+SUPER, 3 MATRIX, 4 SPLIT+MATRIX, 5 SPLIT+SUPER+MATRIX.
extern std::int64_t SelectionMode;
// "PUT" keeps MODE. "GET" returns it for a known KEYWORD and answers whether it has all its parts.
bool SMOD73(std::string_view OPTION, std::string_view KEYWORD, std::int64_t& MODE);

}  // namespace quandel
