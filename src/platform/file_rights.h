// file_rights.h: who may read and write a new file.
//
// One that takes the place of another file has its rights from the beginning: what somebody has
// made private stays private, and what a group works on stays open to it.
#pragma once
#include <string>

#include <sys/types.h>

namespace quandel {

// The next file that is created under this path takes the place of `former`, as that is now: it may
// be moved or removed before.
void takePlaceOf(const std::string& created, const std::string& former);

// Creates a file for reading and writing. -1 with errno when it can't, or when there is one.
int createFile(const std::string& path);

constexpr mode_t forAll = 0666, forThisUser = 0600;

struct FileRights {
  mode_t mode;
  uid_t owner;
  gid_t group;
};
// Lets those use an open file whom these rights of another one allow it; 0 or the system's error
// number. The administrator's programs give it to the other one's owner.
int giveRights(int descriptor, FileRights rights);

}  // namespace quandel
