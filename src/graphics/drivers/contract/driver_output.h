// driver_output.h: the output of a driver that writes text, with a buffer of its own.
#pragma once
#include <cstddef>
#include <string>
#include <string_view>

namespace quandel {

// Characters wait in the buffer until flush(): at a picture's end, at "G", at the clear order, at
// release and before a plotter's reply is read. A full buffer writes itself.
//
// A write that fails is reported once by the device switch; what comes after it is dropped.
// Before start() and after stop() nothing is written.
class DRVOUT {
 public:
  // Begins a document. 0, or 133 when nothing is open under this handle.
  [[nodiscard]] int start(int handle);
  void stop();  // flushes; nothing more is written until the next start
  void flush();
  bool started() const { return started_; }
  int handle() const { return handle_; }

  void put(char character) {
    if (!started_) return;
    buffer_.push_back(character);
    ++lineLength_;
    if (buffer_.size() >= mostWaiting) flush();
  }
  void put(std::string_view text) {
    if (!started_) return;
    buffer_.append(text);
    lineLength_ += text.size();
    if (buffer_.size() >= mostWaiting) flush();
  }
  // A text of the driver's own in which "^" ends the line, unless the line is empty. Never for what
  // a user wrote.
  void putLiteral(std::string_view text);
  void endLine();                                         // unless the line is empty
  void breakLine();                                       // also then
  std::size_t lineLength() const { return lineLength_; }  // characters on the current line

 private:
  static constexpr std::size_t mostWaiting = 65536;
  std::string buffer_;
  std::size_t lineLength_ = 0;
  int handle_ = 1;
  bool started_ = false;
};

}  // namespace quandel
