// sequential_file.h: one open file of records, with its own buffer, under the units.
//
// The file is read or written at one position; a write makes the written record the last one.
// Every call answers an IoStatus. A record whose write fails is not in the file, not even in part;
// records that wait in the buffer stay there, so that a later flush can still save them. Ctrl-C
// ends the wait for a pipe: the read fails, and the request stays.
#pragma once
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include <sys/types.h>

namespace quandel {

class SequentialFile {
 public:
  // Takes over the descriptor.
  SequentialFile(int descriptor, bool writable, bool formatted);
  ~SequentialFile();
  SequentialFile(const SequentialFile&) = delete;
  SequentialFile& operator=(const SequentialFile&) = delete;

  bool formatted() const { return formatted_; }
  bool isSameFile(dev_t device, ino_t number) const;
  int duplicate() const;  // another descriptor, which keeps the file held; -1 when there is none

  int close();
  int flush();
  int rewind();
  int toEnd();
  // From now on what is written goes behind what anybody has written, as a whole when it is
  // flushed, and nothing is cut off.
  int appendOnly();
  int backspace();
  int endFile();

  int writeText(std::string_view text, std::string_view lineEnd);
  int readLine(std::string& line);
  int skipLines(int count);
  bool lineWasCutOff() const { return lineWasCutOff_; }  // the one read last has no line end

  int writeRecord(std::span<const std::byte> data);
  int writeRecords(std::span<const std::byte> data, std::span<const std::uint32_t> lengths);
  int readRecord(std::span<std::byte> data);
  int readRecord(std::vector<std::byte>& data);
  std::span<const std::byte> waiting() const;   // what is read next, as far as the buffer has it
  void pass(std::size_t size) { at_ += size; }  // that much of it

  int writeAt(off_t offset, std::span<const std::byte> data);
  int readAt(off_t offset, std::span<std::byte> data);  // ioNoSuchRecord beyond the end

 private:
  off_t position() const { return bufferStart_ + static_cast<off_t>(at_); }
  void moveTo(off_t position);
  int beginWriting();
  int endWriting();
  int append(std::initializer_list<std::string_view> pieces);
  int writeOut(std::string_view data, off_t& offset);

  int refill();
  int readBytes(char* to, std::size_t size, std::size_t& got);
  int skipBytes(std::size_t size);
  int peekBytes(off_t offset, char* to, std::size_t size) const;
  bool takeWaitingRecord(std::vector<std::byte>& data);
  int beginRecord(std::size_t& length);
  int endRecord(off_t start, std::size_t length, int status);
  int backOneLine();
  int backOneRecord();

  int descriptor_;
  bool writable_;
  bool formatted_;
  bool appends_ = false;
  bool regular_ = false;  // a file on disk: it has positions and an end
  dev_t device_ = 0;
  ino_t fileNumber_ = 0;

  bool writing_ = false;  // the buffer holds what waits to be written, up to at_
  bool lineWasCutOff_ = false;
  bool pastEnd_ = false;  // behind the end-of-file mark: one step back leads before it
  std::unique_ptr<char[]> buffer_;
  off_t bufferStart_ = 0;  // position in the file of the buffer's first byte
  std::size_t at_ = 0;
  std::size_t filled_ = 0;  // when reading: the bytes in the buffer
};

}  // namespace quandel
