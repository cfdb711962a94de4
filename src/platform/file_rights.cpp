#include "platform/file_rights.h"

#include <cerrno>
#include <unordered_map>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace quandel {

namespace {

std::unordered_map<std::string, FileRights> rightsOfNewFiles;  // by path, until they are created

}  // namespace

void takePlaceOf(const std::string& created, const std::string& former) {
  struct stat facts;
  if (stat(former.c_str(), &facts) == 0 && S_ISREG(facts.st_mode)) {
    rightsOfNewFiles[created] = {facts.st_mode, facts.st_uid, facts.st_gid};
  } else if (created != former) {  // else it may have been moved aside already
    rightsOfNewFiles.erase(created);
  }
}

int createFile(const std::string& path) {
  const auto former = rightsOfNewFiles.find(path);
  const bool hasRights = former != rightsOfNewFiles.end();
  int descriptor;
  do {
    descriptor =
        open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, hasRights ? forThisUser : forAll);
  } while (descriptor < 0 && errno == EINTR);
  if (descriptor < 0 || !hasRights) return descriptor;
  // Whoever writes a file may go on with it, also after one that was protected. Some file systems
  // have no rights to give.
  former->second.mode |= forThisUser;
  (void)giveRights(descriptor, former->second);
  rightsOfNewFiles.erase(former);
  return descriptor;
}

int giveRights(int descriptor, FileRights rights) {
  constexpr auto unchanged = static_cast<uid_t>(-1);
  struct stat own;
  if (fstat(descriptor, &own) != 0) return errno;
  mode_t mode = rights.mode & forAll;
  // Another group may do what everybody may.
  constexpr mode_t forEverybody = 0006;
  if (own.st_gid != rights.group && fchown(descriptor, unchanged, rights.group) != 0)
    mode = (mode & 0606) | (mode & forEverybody) << 3;
  if (own.st_uid != rights.owner && geteuid() == 0)
    (void)!fchown(descriptor, rights.owner, unchanged);  // some file systems have one owner
  return fchmod(descriptor, mode) == 0 ? 0 : errno;
}

}  // namespace quandel
