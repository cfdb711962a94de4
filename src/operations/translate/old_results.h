// old_results.h: translates old results files into the working file: what TRANSL, which is declared
// with READ, calls for the file and for each superelement.
//
// docs/old-results-file.md has the layout. All but TRNINP answer 0 or translationEnded.
#pragma once
#include <string>

#include "operations/translate/translation.h"

namespace quandel {

// What is kept between translations.
struct TranslationMemory {
  std::string prefix;               // of the model and load Interface Files
  std::string modelForm, loadForm;  // FORMATTED or UNFORMATTED
  int replacedTypes = 0;            // illegal superelement types since the program started
};
extern TranslationMemory TRANSLATIONMEMORY;

void TRNINP();  // asks for the first three

// The hierarchy of superelements, which opens the file.
[[nodiscard]] int RESF00(Translation& TRANSLATION);
[[nodiscard]] int storeHierarchy(Translation& translation);  // as RESF00 has stored it
// Data group 1, which opens each superelement's block. IEND 99: the file ends here.
[[nodiscard]] int RESF01(Translation& TRANSLATION, int IHREF, int& IEND);
constexpr int endOfOldFile = 99;
// A whole superelement, into the working file's present data groups; the caller saves them.
[[nodiscard]] int SUPCON(Translation& TRANSLATION, int IHREF, int& IEND);
// Read past an integer or a real group, or say that it is not there.
[[nodiscard]] int RESIDU(Translation& TRANSLATION, int IGROUP);
[[nodiscard]] int RESRDU(Translation& TRANSLATION, int IGROUP);
// Reads past all groups of the block behind data group 1.
[[nodiscard]] int skipSuperelement(Translation& translation);

// Gives up what the superelement has stored so far, and begins it anew with IDENT and DATE.
void beginSuperelement(Translation& translation);
// The model and load Interface Files of the superelement. READ: 0 none, 1 the model, 2 both.
[[nodiscard]] int FEMREA(Translation& TRANSLATION, int& TYPE, int& READ);

}  // namespace quandel
