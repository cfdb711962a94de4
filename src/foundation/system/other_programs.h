// other_programs.h: the suite's folders, and other programs and commands.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

// An ini file named without a folder is sought in the user's home folder, then in /etc; its name,
// sections and keys are found in any case. The first file that has the key counts; a value of
// "notfound" is none.
std::optional<std::string> GetIniString(std::string_view SECTION, std::string_view KEY,
                                        std::string_view FILE);
// The lines of a section as they stand, from the first of the places that has it.
std::vector<std::string> iniSection(std::string_view section, std::string_view file);
std::optional<std::string> GetHomeDir();  // of the suite's installation
std::optional<std::string> GetBinDir();   // with its last separator
std::optional<std::string> FindProgram(bool USEENV,
                                       std::string_view NAME);  // full path of an executable
int SpawnProgram(std::string_view FILE, std::string_view ARGS,
                 bool NOWAIT);  // exit code, -1 not started
int StartProgram(std::string_view TITLE, std::string_view FILE, std::string_view ARGS, int SHOW,
                 bool NOWAIT);
void RunCommand(std::string_view COMMAND, bool NOWAIT);
int RunCommandF(std::string_view COMMAND);  // waits, and answers its status
[[nodiscard]] int RunStatusList();          // 1: no such program
std::optional<std::string> GetVersionText(std::string_view NAME, std::string_view KEY);
void CallRegistered(std::string_view NAME);  // the call status tells whether it was called
int ChangeDir(std::string_view PATH);        // 1 done, 0 not
std::optional<std::string> GetCurDir();
int FileAccess(std::string_view PATH, std::string_view MODE);  // 1 or 0
std::optional<std::string> PathDir(std::string_view PATH);
void ErrnoText(int ERRNO, std::string& TEXT);

}  // namespace quandel
