/*
 * Keeps a table from handle to descriptor and notes for each file whether a write failed and
 * whether a device still has to end its document. Reading, writing and closing look the handle up
 * first: outputFile gives open entries, anyOutputFile also closed ones, so that late text still
 * counts as lost. A failed write sets LOSTOUTPUT, which the device switch looks at later. CloseFd
 * can tell an early close only when noteDevice was called before it.
 */
#include "graphics/drivers/contract/output_handles.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <utility>
#include <vector>

#include "foundation/messages/run_outcome.h"
#include "foundation/shell_services.h"
#include "platform/byte_files.h"
#include "platform/terminal.h"

namespace quandel {

LostOutput LOSTOUTPUT;

void tellMissingPen(bool& isTold) {
  // exchange sets the caller's flag and gives its old value, so a second call with the same flag
  // leaves LOSTOUTPUT alone.
  if (std::exchange(isTold, true)) return;
  LOSTOUTPUT.pending = true;
  LOSTOUTPUT.reason = "The plotter has fewer pens than there are colours: the others get pen 1";
}

namespace {

struct OutputFile {
  int descriptor = -1;     // -1: closed
  bool lost = false;       // a write failed
  bool hasDevice = false;  // that has not ended its document
  std::string name{};
  std::string unread{};  // replies behind the line that was asked for
};

constexpr int firstHandle = 100;
struct OutputFiles {
  std::array<OutputFile, 3> standard = {OutputFile{standardOutputDescriptor},
                                        OutputFile{standardOutputDescriptor},
                                        OutputFile{standardErrorDescriptor}};
  std::vector<OutputFile> opened;  // by handle; none is used twice
};
OutputFiles outputFiles;

// Also one that was closed.
OutputFile* anyOutputFile(int handle) {
  if (handle >= 0 && handle < 3) return &outputFiles.standard[handle];
  // Handle 100 gives index 0. A handle below 100 wraps round to a huge index, so the next line
  // tests the handle itself as well.
  const std::size_t index = static_cast<std::size_t>(handle) - firstHandle;
  if (handle < firstHandle || index >= outputFiles.opened.size()) return nullptr;
  // The pointer holds until the next OpenOutFile, whose push_back may move the entries.
  return &outputFiles.opened[index];
}

OutputFile* outputFile(int handle) {
  OutputFile* const file = anyOutputFile(handle);
  return file && file->descriptor >= 0 ? file : nullptr;
}

void dropCarriageReturn(std::string& line) {
  if (!line.empty() && line.back() == '\r') line.pop_back();
}

}  // namespace

int OpenOutFile(std::string_view NAME) {
  const int descriptor = createByteFile(NAME);
  if (descriptor < 0) return -1;
  outputFiles.opened.push_back({.descriptor = descriptor, .name = std::string(NAME)});
  // The entry is already in, so the first file gets 100 + 1 - 1 = 100. Closed entries stay in the
  // vector, which keeps later numbers new.
  return firstHandle + static_cast<int>(outputFiles.opened.size()) - 1;
}

int CloseFd(int HANDLE) {
  // The standard outputs, 0 to 2, are not closed here and answer -1.
  OutputFile* const file = HANDLE < firstHandle ? nullptr : outputFile(HANDLE);
  if (!file) return -1;
  // Asked before the close, while the descriptor still stands for something. A pipe that loses its
  // device early is not reported.
  const bool hasNoEnd = file->hasDevice && targetOf(file->descriptor) == ByteTarget::File;
  const bool closed = closeByteFile(file->descriptor);
  // Also after a failed close: a second CloseFd then answers -1 and does not touch a descriptor
  // number that the system may have given out again.
  file->descriptor = -1;
  if (hasNoEnd) {
    reportFatally(" " + file->name + " has no end: it was closed before its device was released.");
    LOSTOUTPUT.closedEarly = true;
    noteFailedCommand();
  }
  return closed && !file->lost && !hasNoEnd ? 0 : -1;
}

void noteDevice(int handle, bool writes) {
  // Looks among closed files too, so that a device which ends after its file was closed can still
  // clear its mark.
  if (OutputFile* const file = anyOutputFile(handle)) file->hasDevice = writes;
}

bool outputIsOpen(int handle) {
  const OutputFile* const file = outputFile(handle);
  return file && !file->lost;
}

std::string nameOfFile(int handle) {
  const OutputFile* const file = outputFile(handle);
  return file && targetOf(file->descriptor) == ByteTarget::File ? file->name : "";
}

int WriteCharCodes(int HANDLE, std::string_view TEXT) {
  OutputFile* const file = anyOutputFile(HANDLE);
  // A file that is already lost does not set pending again, so one loss leads to one report
  // however much text follows.
  if (!file || file->lost) return -1;
  // What comes for a file that was closed before its device is lost too.
  if (file->descriptor >= 0 && writeBytes(file->descriptor, TEXT)) return 0;
  file->lost = true;
  LOSTOUTPUT.pending = true;
  return -1;
}

std::int64_t placeInOutput(int handle) {
  const OutputFile* const file = outputFile(handle);
  return file && !file->lost ? changeablePlace(file->descriptor) : -1;
}

bool changeOutput(int handle, std::int64_t place, std::string_view text) {
  const OutputFile* const file = outputFile(handle);
  // A place of -1, which placeInOutput answers when nothing can be changed, is refused here, so
  // its result may be passed on untested.
  return file && !file->lost && place >= 0 && changeBytes(file->descriptor, place, text);
}

bool isPlainFile(int handle) {
  const OutputFile* const file = outputFile(handle);
  if (!file) return false;
  const ByteTarget target = targetOf(file->descriptor);
  return target == ByteTarget::File || (target == ByteTarget::Pipe && handle >= firstHandle);
}

bool ReadCharLine(int HANDLE, std::string& LINE, int LONGEST) {
  const std::size_t longest = static_cast<std::size_t>(std::max(LONGEST, 0));
  LINE.clear();
  if (HANDLE == 0 || HANDLE == 1) {
    bool interrupted = false;
    const bool read = readFromTerminal(LINE, interrupted);
    // min lets resize only cut, never pad the line with zero characters.
    LINE.resize(std::min(LINE.size(), longest));
    return read;
  }
  OutputFile* const file = outputFile(HANDLE);
  if (!file) return false;
  constexpr std::size_t endless = 65536;  // no plotter answers so much
  std::size_t end = 0;
  // Reads pieces until a line end has come. One piece may bring several lines, and what is behind
  // the first stays in unread.
  while ((end = file->unread.find('\n')) == std::string::npos) {
    std::array<char, 512> piece;
    const std::size_t got = readBytes(file->descriptor, piece);
    if (got == 0 || file->unread.size() > endless) {
      // At the end of the input, text without a line end still counts as a last line. The call
      // after that finds nothing and answers false.
      LINE = std::move(file->unread);
      // A string that was moved from may hold anything, so it is emptied explicitly.
      file->unread.clear();
      LINE.resize(std::min(LINE.size(), longest));
      return !LINE.empty();
    }
    file->unread.append(piece.data(), got);
  }
  LINE = file->unread.substr(0, end);
  // Takes the line end away too: of "0,0\r\n5" the line gets "0,0\r", which then loses its \r, and
  // "5" waits.
  file->unread.erase(0, end + 1);
  dropCarriageReturn(LINE);
  LINE.resize(std::min(LINE.size(), longest));
  return true;
}

}  // namespace quandel
