/*
 * Turns typed names into paths on a file system that tells capitals from small letters, and
 * renames, removes, links and backs up files by them. Public functions pass their names through
 * resolve, which walks the path folder by folder and looks into a folder when the exact part is
 * missing. Those that change files take the last part exactly as given, so they can't hit a file
 * that differs in case. LISTEDFOLDER remembers the last folder searched for names differing in
 * case alone, so that asking for many files of one folder reads it once.
 */
#include "platform/file_names.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/file_rights.h"

namespace quandel {

namespace {

// Changes A to Z alone, whatever the locale; bytes of other letters must match exactly.
char lowerLetter(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

bool sameButForCase(std::string_view a, std::string_view b) {
  if (a.size() != b.size()) return false;
  for (std::size_t i = 0; i < a.size(); ++i) {
    if (lowerLetter(a[i]) != lowerLetter(b[i])) return false;
  }
  return true;
}

bool isInCapitals(const std::string& name) {
  return std::ranges::none_of(name, [](char c) { return c >= 'a' && c <= 'z'; });
}

// stat follows links, so a link that leads nowhere counts as not existing.
bool exists(const std::string& path) {
  struct stat facts;
  return stat(path.c_str(), &facts) == 0;
}

bool isFolder(const std::string& path) {
  struct stat facts;
  return stat(path.c_str(), &facts) == 0 && S_ISDIR(facts.st_mode);
}

// The name with "/" between its parts and without trailing blanks. A name with a NUL inside would
// be cut there by the system and mean another file: it becomes empty, which no file is called.
std::string plainPath(std::string_view name) {
  // For a name of blanks alone the search gives npos, and npos + 1 is 0: the name becomes empty.
  name = name.substr(0, name.find_last_not_of(std::string_view(" \0", 2)) + 1);
  if (name.find('\0') != name.npos) return {};
  std::string path(name);
  for (char& c : path) {
    if (c == '\\') c = '/';
  }
  return path;
}

// The entries of the folder that are called `part` but for the case of their letters.
std::vector<std::string> entriesInAnyCase(const std::string& folder, std::string_view part,
                                          bool mustBeFolder) {
  // `folder` is empty or ends in "/", so an entry can be appended to it directly.
  std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.empty() ? "." : folder.c_str()),
                                              closedir);
  std::vector<std::string> found;
  if (!entries) return found;
  while (const dirent* entry = readdir(entries.get())) {
    if (!sameButForCase(entry->d_name, part)) continue;
    if (!mustBeFolder || isFolder(folder + entry->d_name)) found.emplace_back(entry->d_name);
  }
  return found;
}

std::size_t hashInAnyCase(std::string_view name) {
  std::string letters(name);
  std::ranges::transform(letters, letters.begin(), lowerLetter);
  return std::hash<std::string>()(letters);
}

// The folder that was listed last: commands open thousands of files of one.
struct ListedFolder {
  struct stat facts = {};           // as it was then; it changes with each new name
  std::vector<std::size_t> shared;  // by hashInAnyCase, of names that may differ in case alone

  void list(const std::string& folder) {
    const std::string path = folder.empty() ? "." : folder;
    struct stat now = {};
    const bool isThere = stat(path.c_str(), &now) == 0;
    // The same device, inode and time of change mean that no name has come or gone, and the list
    // is still good.
    if (isThere && now.st_dev == facts.st_dev && now.st_ino == facts.st_ino &&
        now.st_mtim.tv_sec == facts.st_mtim.tv_sec && now.st_mtim.tv_nsec == facts.st_mtim.tv_nsec)
      return;
    // Taken before the entries are read: a name added meanwhile gives the folder a newer time, and
    // the next call lists it again.
    facts = now;
    std::vector<std::size_t> all;
    std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(path.c_str()), closedir);
    while (const dirent* entry = entries ? readdir(entries.get()) : nullptr)
      all.push_back(hashInAnyCase(entry->d_name));
    std::ranges::sort(all);
    shared.clear();
    // Sorted hashes 3 5 5 5 9 leave 5 5 in `shared`. The repetition does no harm, and the order is
    // kept, which the binary search in namesInOtherCase needs.
    for (auto twin = std::ranges::adjacent_find(all); twin != all.end();
         twin = std::adjacent_find(twin + 1, all.end()))
      shared.push_back(*twin);
  }
};
ListedFolder LISTEDFOLDER;

ResolvedName resolve(std::string_view name, bool lastPartInAnyCase) {
  std::string path = plainPath(name);
  if (path.empty()) return {};
  // An exact name wins before any folder is read.
  if (exists(path)) return {std::move(path), true};

  std::string found;
  bool isUnclear = false;
  std::size_t at = 0;
  while (at < path.size()) {
    // Separators are copied one by one, so "a//b" keeps both.
    if (path[at] == '/') {
      found += path[at++];
      continue;
    }
    const std::size_t end = std::min(path.find('/', at), path.size());
    const bool last = end == path.size();
    const std::string part = path.substr(at, end - at);
    if (last && !lastPartInAnyCase) break;
    // Before the last part only a folder will do: a file "Both" must not hide the folder "both".
    const bool isThere = last ? exists(found + part) : isFolder(found + part);
    if (!isThere) {
      std::vector<std::string> others = entriesInAnyCase(found, part, !last);
      const auto inCapitals = std::ranges::find_if(others, isInCapitals);
      // At most one spelling has no small letters, so this settles the choice.
      if (inCapitals != others.end()) others = {*inCapitals};
      isUnclear = others.size() > 1;
      // With none or several, `at` still points to the start of this part, and the rest is
      // appended below as it was typed. "MODELS/DEEP/TWICE.DAT" with two candidates for the file
      // gives "Models/deep/TWICE.DAT".
      if (others.size() != 1) break;
      found += others.front();
    } else {
      found += part;
    }
    at = end;
  }
  found.append(path, at);
  const bool there = exists(found);
  return {std::move(found), there, isUnclear};
}

int renamePath(const std::string& from, const std::string& to) {
  // Without this, rename would move a whole folder.
  if (isFolder(from)) return EISDIR;
  return std::rename(from.c_str(), to.c_str()) == 0 ? 0 : errno;
}

}  // namespace

ResolvedName resolveFileName(std::string_view name) { return resolve(name, true); }

ResolvedName resolveNewFileName(std::string_view name) { return resolve(name, false); }

bool fileExists(std::string_view name) { return resolveFileName(name).exists; }

int renameFile(std::string_view name, std::string_view newName) {
  return renamePath(resolveNewFileName(name).path, resolveNewFileName(newName).path);
}

int nameNewFile(std::string_view name, std::string_view newName) {
  const std::string from = resolveNewFileName(name).path, to = resolveNewFileName(newName).path;
  if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return 0;
  // EINVAL and ENOSYS tell that the file system or the kernel can't refuse to replace; then the
  // plain rename has to do. EEXIST is passed on.
  return errno == EINVAL || errno == ENOSYS ? renamePath(from, to) : errno;
}

int removeFile(std::string_view name) {
  return unlink(resolveNewFileName(name).path.c_str()) == 0 ? 0 : errno;
}

std::vector<std::string> namesInOtherCase(std::string_view name) {
  const std::string path = resolveFileName(name).path, folder = folderOfFile(path),
                    own = path.substr(folder.size());
  LISTEDFOLDER.list(folder);
  // A cheap test first, as twins are rare. Equal hashes may be chance, so the folder is then
  // searched for the real names.
  if (!std::ranges::binary_search(LISTEDFOLDER.shared, hashInAnyCase(own))) return {};
  std::vector<std::string> names = entriesInAnyCase(folder, own, false);
  std::erase(names, own);
  for (std::string& other : names) other.insert(0, folder);
  return names;
}

std::string whereWritten(std::string_view name) {
  std::string path = resolveNewFileName(name).path;
  constexpr int mostLinks = 40;
  // The limit ends the walk when links lead in a circle.
  for (int links = 0; links < mostLinks; ++links) {
    std::error_code noLink;
    // The system may refuse to follow one that somebody else has put into a common folder.
    if (const auto status = std::filesystem::status(path, noLink);
        noLink && status.type() != std::filesystem::file_type::not_found)
      return path;
    const std::filesystem::path target = std::filesystem::read_symlink(path, noLink);
    if (noLink) return path;
    // A relative target counts from the folder of the link: "out/a" leading to "b" means "out/b".
    path = target.is_absolute() ? target.string() : folderOfFile(path) + target.string();
  }
  return path;
}

std::string absolutePath(std::string_view name) {
  std::error_code noFolder;
  const std::string path = resolveFileName(name).path;
  const auto absolute = std::filesystem::absolute(path, noFolder);
  // Works on the text alone: "." and ".." are folded without following links.
  return noFolder ? path : absolute.lexically_normal().string();
}

std::string uniqueFileName(std::string_view name) {
  std::error_code failure;
  const std::filesystem::path full =
      std::filesystem::canonical(resolveFileName(name).path, failure);
  return failure ? std::string() : full.string();
}

int backUpFile(std::string_view name) {
  const std::string path = resolveNewFileName(name).path;
  // Must come before the renaming, since it reads the rights of the file still under this name.
  takePlaceOf(path, path);
  const int errorNumber = renamePath(path, path + ".bak");
  return errorNumber == ENOENT ? 0 : errorNumber;
}

int linkFile(std::string_view name, std::string_view newName) {
  const std::string from = resolveNewFileName(name).path, to = resolveNewFileName(newName).path;
  for (;;) {
    // link never replaces a file, so the old one goes first; that it is missing already is fine.
    if (unlink(to.c_str()) != 0 && errno != ENOENT) return errno;
    if (link(from.c_str(), to.c_str()) == 0) return 0;
    // The file to be linked, or a folder, is missing, and renaming could not help.
    if (errno == ENOENT) return errno;
    if (errno != EEXIST) return renamePath(from, to);  // else another program was faster
  }
}

std::string folderOfFile(std::string_view name) {
  // Without a separator npos + 1 is 0, which gives an empty folder.
  return std::string(name.substr(0, name.find_last_of("/\\") + 1));
}

std::string extensionOfFile(std::string_view name) {
  // Separators are searched too, so the dot of a folder is not taken: in "a.b/c" the "/" is found
  // first, and there is no extension.
  const std::size_t dot = name.find_last_of("./\\");
  return dot == name.npos || name[dot] != '.' ? std::string() : std::string(name.substr(dot + 1));
}

}  // namespace quandel
