/*
 * Collects a driver's text and passes it to the open handle in large pieces. start() binds the
 * handle, the put functions fill the buffer, and flush() or stop() empties it.
 */
#include "graphics/drivers/contract/driver_output.h"

#include "graphics/drivers/contract/output_handles.h"

namespace quandel {

int DRVOUT::start(int handle) {
  constexpr int illegalDevice = 133;
  buffer_.clear();
  lineLength_ = 0;
  // Releases the old handle before handle_ is replaced, as start() may follow another without
  // stop().
  if (started_) noteDevice(handle_, false);
  handle_ = handle;
  started_ = outputIsOpen(handle);
  if (started_) noteDevice(handle, true);
  return started_ ? 0 : illegalDevice;
}

void DRVOUT::stop() {
  // Must come before started_ is reset and the handle released, so that the waiting text still
  // goes out.
  flush();
  if (started_) noteDevice(handle_, false);
  started_ = false;
}

void DRVOUT::flush() {
  if (buffer_.empty()) return;
  (void)WriteCharCodes(handle_, buffer_);  // the device switch reports a loss
  buffer_.clear();
}

void DRVOUT::putLiteral(std::string_view text) {
  for (std::size_t end = 0; (end = text.find('^')) != text.npos; text.remove_prefix(end + 1)) {
    put(text.substr(0, end));
    endLine();
  }
  put(text);
}

void DRVOUT::endLine() {
  if (lineLength_ > 0) breakLine();
}

void DRVOUT::breakLine() {
  put('\n');
  lineLength_ = 0;
}

}  // namespace quandel
