// selected_files.h: which files the result data base reads from and stores into, and how the file
// commands tell what went wrong with one.
#pragma once
#include <string>
#include <string_view>

#include "foundation/messages/message_library.h"

namespace quandel {

struct ResultsFile {
  int unit = 0;  // or the number of a data base file
  std::string_view kind;
};
inline constexpr ResultsFile workingFile{1, "DARVIK"};

// Selects both files. A failure ends the program under the name of `routine`; a condition comes
// back.
int selectFiles(std::string_view routine, ResultsFile input, ResultsFile output,
                int printSwitch = 0);
// Selects the working file as both; its superelement stays.
void useWorkingFile(std::string_view routine);
// Selects the first superelement of the working file, as every command leaves it. False after a
// report.
[[nodiscard]] bool useTopSuperelement();
// Ends the program under the name of `routine` when the status is negative; else answers it.
int requireSuccess(std::string_view routine, int status);

std::string fullFileName(std::string_view prefix, std::string_view ownName,
                         std::string_view extension);

// Reports what the system says of a file.
void reportOpenFailure(int ioStatus, std::string_view fullName, MessageMeaning meaning = asError);
// Reports that a data base file was not opened: `text` takes the data base's answer. When that is
// "ERROR", the reason follows, if the system has said it.
void reportNotOpened(std::string_view text, std::string_view answer, std::string_view name);
void reportNotOpened(std::string_view text);  // after an error

// Closes a unit. False after a report when what was written to it could not be kept.
bool closeReported(int unit, int level);

// Whether a copy came to its end: all was read, or the superelement or the file ended.
bool copiedAll(int status);
// Reports a copy that did not: the file, the record that was being read and the reason. Nothing
// when the user broke it off.
void reportFailedCopy(std::string_view what, std::string_view fullName, int status);
// An Interface File is one superelement. Some programs write several one behind the other: tells
// when the file that was read goes on.
void tellIfFileGoesOn(const ResultsFile& file, std::string_view fullName);
void tellFileGoesOn(std::string_view fullName);  // which was found already

// Saves the data groups in use as this superelement of the working file. False after a report, as
// on a full disk.
bool savedSuperelement(int reference, bool beginsModel = false);

// Whether data groups of a superelement of the working file are in use.
bool workingFileHasData();
// Whether, beside texts and the like, they are all of datatypes that nobody knows.
bool workingFileHasUnknownDataAlone();
// Takes the data groups of the working file out of use. What was stored since they were saved last
// is given up with FORGET, and kept without. The hierarchy stays unless it is named.
enum class Unsaved { Keep, Forget };
enum class Hierarchy { Keep, Release };
void releaseWorkingFile(Unsaved unsaved, Hierarchy hierarchy);
// After a failure: what the working file held before is in use again, with superelement `reference`
// (0: the first one).
void returnToSavedData(std::string_view routine, int reference = 0);

}  // namespace quandel
