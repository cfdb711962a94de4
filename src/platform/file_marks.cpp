/*
 * Keeps a note in an extended attribute of a file, behind a few lines that describe the file
 * itself. markFile writes this description and the note as one text; markOfFile builds the
 * description anew and gives out the note if the stored text still begins with it. A changed
 * length, time or name thus makes the note void without anybody deleting it.
 */
#include "platform/file_marks.h"

#include <array>
#include <cerrno>

#include <fcntl.h>
#include <sys/xattr.h>
#include <unistd.h>

#include "platform/word_files.h"

namespace quandel {

namespace {

constexpr const char* attribute = "user.quandel.output";
// markFile refuses longer texts, because getxattr would fail with this buffer and the note could
// not be read back.
constexpr std::size_t longest = 4096;  // that is read

// The file itself, its length and time, and its name; empty without a file.
std::string facts(const std::string& path, std::string_view name) {
  // O_PATH needs no right to read the file.
  const int file = open(path.c_str(), O_PATH | O_CLOEXEC);
  if (file < 0) return {};
  const FileStamp stamp = CioStamp(file);
  std::string text = "2 " + std::to_string(CioMark(file));
  close(file);
  for (const std::int64_t number : {stamp.bytes, stamp.seconds, stamp.nanoseconds})
    text += ' ' + std::to_string(number);
  return text.append("\n").append(name.substr(name.find_last_of('/') + 1)).append("\n");
}

std::string storedMark(const std::string& path) {
  std::array<char, longest> text;
  if (!FILESYSTEMFEATURES.marks) return {};
  const ssize_t size = getxattr(path.c_str(), attribute, text.data(), text.size());
  return size <= 0 ? std::string() : std::string(text.data(), static_cast<std::size_t>(size));
}

}  // namespace

std::string markOfFile(const std::string& path) {
  const std::string found = storedMark(path), expected = facts(path, path);
  return !expected.empty() && found.starts_with(expected) ? found.substr(expected.size())
                                                          : std::string();
}

// `name` may differ from the end of `path`: a file marked under a temporary name gets a note that
// holds once it has been renamed.
int markFile(const std::string& path, std::string_view mark, std::string_view name) {
  if (!FILESYSTEMFEATURES.marks) return ENOTSUP;
  const std::string text = facts(path, name).append(mark);
  if (text.size() > longest) return E2BIG;
  return setxattr(path.c_str(), attribute, text.data(), text.size(), 0) == 0 ? 0 : errno;
}

void unmarkFile(const std::string& path) {
  if (FILESYSTEMFEATURES.marks) (void)removexattr(path.c_str(), attribute);
}

bool hasNoMarks(const std::string& path) {
  // Size 0 asks for the length alone. A file without a note fails too, but with another error than
  // ENOTSUP.
  return !FILESYSTEMFEATURES.marks ||
         (getxattr(path.c_str(), attribute, nullptr, 0) < 0 && errno == ENOTSUP);
}

}  // namespace quandel
