/*
 * Checks which rights a new file gets when its writer can't give it to the group of the file it
 * replaces. For each case the administrator prepares OUT, and a child process under another user
 * creates NEW in its place.
 */
#include "platform/file_rights.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using FileRightsOfGroups = TemporaryFolder;

// Somebody who isn't of the file's group can't give the new one to it.
TEST_F(FileRightsOfGroups, AnotherGroupMayDoWhatEverybodyMay) {
  if (geteuid() != 0) GTEST_SKIP() << "for the administrator alone";
  constexpr uid_t somebody = 4321, group = 1234;
  // The child has to create NEW here after it has given up its rights.
  std::filesystem::permissions(".", std::filesystem::perms::all);
  // With 0640 everybody else had nothing, so the group loses its 4 and 0600 is left. With 0664
  // everybody may read, so the group keeps 4 of its 6: 0644.
  for (const auto& [former, wanted] : {std::pair<mode_t, mode_t>{0644, 0644},
                                       {0640, 0600},
                                       {0664, 0644},
                                       {0666, 0666},
                                       {0600, 0600}}) {
    write("OUT", "of a colleague");
    ASSERT_EQ(chown("OUT", somebody + 1, group), 0);
    ASSERT_EQ(chmod("OUT", former), 0);
    std::filesystem::remove("NEW");
    const pid_t child = fork();
    if (child == 0) {
      // The group goes first: after setuid the process could no longer change it. The parent stays
      // administrator for the next case.
      const bool isOther = setgid(somebody) == 0 && setuid(somebody) == 0;
      takePlaceOf("NEW", "OUT");
      // _exit leaves without running the cleanup of the test program a second time.
      _exit(isOther && createFile("NEW") >= 0 ? 0 : 1);
    }
    int status = 1;
    ASSERT_EQ(waitpid(child, &status, 0), child);
    ASSERT_EQ(status, 0);
    struct stat facts = {};
    ASSERT_EQ(stat("NEW", &facts), 0);
    EXPECT_EQ(facts.st_mode & 0777, wanted) << former;
  }
}

}  // namespace
}  // namespace quandel
