// number_text.h: numbers typed as text, and reals in the program's compact form.
#pragma once
#include <array>
#include <string>
#include <string_view>

namespace quandel {

// Answer 0, -3 for a text without any digit, or the positive status of a malformed number; a value
// too large for the type is malformed. A blank text is 0.
[[nodiscard]] int TXTOR4(std::string_view TEXT, float& VALUE);   // single precision
[[nodiscard]] int TXTOR8(std::string_view TEXT, double& VALUE);  // double precision
// Also -1 beyond 2147483647 (the limit is delivered) and -2 for a fraction (cut off).
[[nodiscard]] int TXTOI4(std::string_view TEXT, int& VALUE);
// A real as text. FORM "Pretty" (NDIG digits, 0: 6) or a format in brackets; placed in NWIDTH
// columns by JUST (Left, Right, Centre); NCHAR is its length. "*" when it does not fit.
void TXREAL(float VALUE, std::string_view JUST, std::string_view FORM, int NDIG, std::string& TEXT,
            int NWIDTH, int& NCHAR);
// The four bytes of an integer, the most significant first.
void TXI4CH(int IVALUE, std::array<char, 4>& CHARS);

}  // namespace quandel
