/*
 * Hands the caller the banner texts of this converter; ITEM4 and ITEM5 come back empty, whatever
 * they held before.
 */
#include "converters/deck/conversion_entries.h"
#include "foundation/utility/units_and_flags.h"

namespace quandel::deck {

void DECKTOID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE) {
  NAME = "DECKTO";
  TITLE = "SACS to KAVEL converter";
  VERSION = "7.3-00";
  ITEM4.clear();
  ITEM5.clear();
  DATE = buildDateText();
}

}  // namespace quandel::deck
