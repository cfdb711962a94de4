// processes.h: other programs, the environment and what the machine says of itself.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

// Starts an executable with these arguments (its own path is put first). Waiting answers its exit
// code (128 + the signal's number when a signal ended it); not waiting 0; -1 when it could not be
// started. A program that is not waited for reads no terminal and is not reached by Ctrl-C.
int runExecutable(std::string_view path, const std::vector<std::string>& arguments, bool wait);

// Runs a command line through the system's shell; answers its exit code, -1 when none could start.
int runShellCommand(std::string_view command, bool wait);

std::optional<std::string> environmentValue(std::string_view name);
std::string workingFolder();                      // empty when it cannot be told
bool changeWorkingFolder(std::string_view path);  // names are resolved as for files;
                                                  // after a failure errno tells why
enum class Access { Exists, Read, Write, ReadWrite };
bool mayAccess(std::string_view path, Access access);
std::string systemErrorText(int errorNumber);
std::string executableFolder();  // of the running program, with its last "/"
std::string homeFolder();        // of the user, with its last "/"; may be empty

int processNumber();
// What tells a process from all others, also from later ones that get its number.
struct ProcessMark {
  long long number = 0, start = 0, computer = 0;
};
ProcessMark thisProcess();
// Whether another process of this computer that has this mark is still there.
bool isRunningBeside(const ProcessMark& process);
double secondsSinceStart();                          // of this process, never too many
std::string userName();                              // the texts below hold no blanks at their
std::string computerName();                          // ends and no line ends; empty when unknown
std::string processorType();                         // short, such as "x86_64"
std::string systemVersion();                         // short, such as "Linux 6.1"
std::optional<unsigned long long> networkAddress();  // 48 bits of the first real adapter,
                                                     // its first byte the highest

}  // namespace quandel
