// text_editing.h: small operations on texts. A text that is edited in place keeps its length:
// its size counts as the width of the field it stands in. It only grows where something is added
// for which it has no room (TXPUTF, TXAPND): nothing added is ever cut.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

// Edits TEXT by an operation word: Upper, LOwer, LEft, Right, Centre, Initial, +Hyphen, -Hyphen,
// -Tab, "X:" and the characters to remove. Other words change nothing.
void TXEDIT(std::string& TEXT, std::string_view OPER);
// Position in LIST (from 1) of WORD or its only abbreviation; 0 none; minus the number of
// candidates.
int TXFIND(std::string_view WORD, const std::vector<std::string>& LIST);
// Position of the first character that is neither blank nor NUL; length + 1 when there is none.
int TXFNBL(std::string_view TEXT);
// Writes TEXT into a listing line behind column IPOS + NSKIP; IPOS grows by NSKIP + WIDTH.
void TXPUTF(std::string& LINE, int& IPOS, int NSKIP, std::string_view TEXT, int WIDTH);
// Appends ADD after the last character of TEXT and NBLANK blanks.
void TXAPND(std::string& TEXT, int NBLANK, std::string_view ADD);
// Item N of a text separated by SEP; -1 when there are fewer.
[[nodiscard]] int TXITEM(std::string_view TEXT, int N, std::string_view SEP, std::string& ITEM);
// All items, at most MAXITEM; answers -1, or 0 when the text holds more than these.
int TXSPLIT(std::string_view TEXT, std::string_view SEP, int MAXITEM, int& NITEM,
            std::vector<std::string>& ITEMS);
// Quotes a text for a command line when it holds a blank.
void TXQUOT(std::string_view TEXT, std::string& QUOTED);
// Shortens a label to NLEN characters by abbreviating its longest words.
void TXSHRT(std::string& TEXT, int NLEN);
void UPCASE(std::string& TEXT);
void STRVEKID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE);

}  // namespace quandel
