// file_names.h: from the name that a user typed to the file that it means.
//
// Typed answers arrive in capitals, but for folders. Under every open and every test of existence
// the exact name is taken, else the only name that differs in case alone, or of several the one in
// capitals, folder by folder; "\" counts as "/". No name is ever cut.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

struct ResolvedName {
  std::string path;        // the file found, or the name to create in the folder that was found
  bool exists = false;     // something of that name (or of the only name in other letters) exists
  bool isUnclear = false;  // several names differ from it in case alone, none is in capitals
};

// Trailing blanks do not count. The last part of a name that does not exist stays as given.
ResolvedName resolveFileName(std::string_view name);

// For names about to be created, replaced or backed up: the folders are resolved, but only the
// exact last part counts.
ResolvedName resolveNewFileName(std::string_view name);

// The same for a new file that takes the place of another one: where a link leads to.
std::string whereWritten(std::string_view name);

bool fileExists(std::string_view name);
// Files beside this one whose names differ from it in case alone.
std::vector<std::string> namesInOtherCase(std::string_view name);
// From the root on, with links as they are: what a name leads to may change from day to day.
std::string absolutePath(std::string_view name);
// The one full name of an existing file, whatever links or folders lead to it; empty without one.
std::string uniqueFileName(std::string_view name);

// Gives the file `name` the name `newName` in one step; a file of that name is replaced. Both as by
// resolveNewFileName. Answers 0, or the system's error number (EISDIR for a folder).
[[nodiscard]] int renameFile(std::string_view name, std::string_view newName);
// The same, but never in place of another file: EEXIST then, where the file system can tell.
[[nodiscard]] int nameNewFile(std::string_view name, std::string_view newName);
[[nodiscard]] int removeFile(std::string_view name);

// Moves an existing file to its name with ".bak" appended, replacing an older backup in the same
// step. Answers 0 when done or when there is no such file, else the system's error number. The next
// file of that name gets its rights.
[[nodiscard]] int backUpFile(std::string_view name);

// Gives a file a second name; another file of that name goes first. Where the file system has no
// second names, the file is renamed.
[[nodiscard]] int linkFile(std::string_view name, std::string_view newName);

// The text behind the last "." and the folder up to and including the last separator.
std::string folderOfFile(std::string_view name);
std::string extensionOfFile(std::string_view name);

}  // namespace quandel
