// text_fields.h: the one place where texts are padded or cut to the columns of a file, a stored
// field or a drawn column.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

std::string_view trimmed(std::string_view text);               // without trailing blanks and NULs
std::string_view trimmedBoth(std::string_view text);           // also without leading ones
std::string padded(std::string_view text, std::size_t width);  // blank-padded or cut
std::string rightAligned(std::string_view text, std::size_t width);
std::string upperCase(std::string_view text);  // a-z only
std::string lowerCase(std::string_view text);
bool equalIgnoringCase(std::string_view a, std::string_view b);
bool isBlank(std::string_view text);  // only blanks and NULs, or empty

}  // namespace quandel
