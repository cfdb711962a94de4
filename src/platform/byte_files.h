// byte_files.h: files and lines that are written and read byte by byte, by descriptor.
#pragma once
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace quandel {

inline constexpr int standardOutputDescriptor = 1, standardErrorDescriptor = 2;

// Creates the file or empties an existing one; -1 when it cannot. A file that this process has open
// already, such as the working file, is left alone.
bool fileIsInUse(std::string_view name);  // as far as this process knows
[[nodiscard]] int createByteFile(std::string_view name);
[[nodiscard]] bool writeBytes(int descriptor, std::string_view bytes);  // all of them
// Where the next byte goes, when what stands there can still be changed later; -1 in a pipe, at a
// terminal, and in a file to which everything is appended.
[[nodiscard]] std::int64_t changeablePlace(int descriptor);
[[nodiscard]] bool changeBytes(int descriptor, std::int64_t place, std::string_view bytes);
// What lies behind a descriptor: lines are terminals and devices that may answer.
enum class ByteTarget { File, Pipe, Line };
ByteTarget targetOf(int descriptor);
// How many came: 0 at the end, after a failure, and when Ctrl-C was typed while waiting.
[[nodiscard]] std::size_t readBytes(int descriptor, std::span<char> bytes);
[[nodiscard]] bool closeByteFile(int descriptor);

bool haveSameContents(const std::string& path, const std::string& other);

}  // namespace quandel
