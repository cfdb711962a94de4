// number_editing.h: numbers to columns of text and back.
//
// Every number that the system stores or shows as text passes here. A value is rounded to the
// nearest decimal as its exact binary value demands; one that does not fit fills its columns
// with "*". Blanks inside a number that is read do not count; a number without a decimal point
// is the number it shows. NaN and infinity are written as such, and read again on cards alone.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace quandel {

// Each fills the whole field, right-aligned, and answers false when it had to write "*".
bool editInteger(std::span<char> field, std::int64_t value, int minimumDigits = 0);  // Iw.m
bool editFixed(std::span<char> field, double value, int decimals, int scale = 0);    // Fw.d
bool editExponent(std::span<char> field, double value, int decimals,
                  int scale = 0);  // Ew.d, with scale 1: 1PEw.d
bool editGeneral(std::span<char> field, double value, int digits, int scale = 0);  // Gw.d
void editLogical(std::span<char> field, bool value);                               // Lw

// The same as texts of the given width.
std::string integerColumns(std::int64_t value, int width, int minimumDigits = 0);
std::string fixedColumns(double value, int width, int decimals, int scale = 0);
std::string exponentColumns(double value, int width, int decimals, int scale = 0);
std::string generalColumns(double value, int width, int digits, int scale = 0);

// The fixed fields of cards, without any interpretation: 16 columns with 8 decimals and 24
// columns with 16, one digit before the point (1PE16.8, 1PE24.16).
void editCard16(char* field, double value);
void editCard24(char* field, double value);
// Their twins for reading; answer ioSuccess or ioInputConversion. They know "NaN" and "Infinity".
// A field with a blank between two numbers is refused.
// Overflow gives the largest number.
[[nodiscard]] int readCardField(const char* field, int width, double& value);
// Several fields of 16 columns, one behind the other.
[[nodiscard]] int readCardFields(const char* fields, std::span<double> values);

// Reads one number from a field: sign, digits, point, exponent with E or D or with a sign alone.
// An all-blank field is 0. `decimals` places the point of a number typed without one. The value is
// the nearest one of its precision; overflow gives infinity.
[[nodiscard]] int readReal(std::string_view field, double& value, int decimals = 0);
[[nodiscard]] int readReal(std::string_view field, float& value, int decimals = 0);
[[nodiscard]] int readInteger(std::string_view field, std::int64_t& value);

// Writes items under a format description such as "(5X,A,I6/1X,1P,4E16.8)": A, Aw, Iw, Iw.m, Lw,
// Fw.d, Ew.d, Gw.d, Dw.d, kP, nX, Tn, "/", ":", quoted text, repeat counts and groups. Every
// record becomes one line, added to `records`. Answers ioSuccess, or ioFormatMismatch for an item
// of the wrong type, ioFormatSyntax or ioFormatLoop for a bad format (nothing is added then).
// A text shorter than w stands at the right: pad it first where its blanks belong behind it.
// A scale factor kP holds for all that follows it, and F multiplies by 10**k.
using EditItem = std::variant<std::int64_t, double, bool, std::string>;
[[nodiscard]] int editRecords(std::string_view format, std::span<const EditItem> items,
                              std::vector<std::string>& records);

}  // namespace quandel
