// captured_output.h: catches what the code under test tells the user.
//
//   CapturedOutput output;
//   ... code that writes messages ...
//   EXPECT_TRUE(output.has("NODE 12 IS MISSING")) << output.text();
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "foundation/messages/message_library.h"
#include "foundation/shell_services.h"
#include "foundation/text/text_fields.h"

namespace quandel {

// As long as it lives, output lines and message boxes are collected here and go nowhere else
// (not to the terminal, the journal or the listing). What was installed before comes back after.
class CapturedOutput {
 public:
  struct Call {
    int MODE;
    int JFLAG;
    std::string text;  // without trailing blanks
  };
  struct Box {
    int kind;
    std::string text;
  };
  std::vector<Call> lines;  // MODE -1: the output lines
  std::vector<Call> ends;   // the ends of messages; MODE is their class
  std::vector<Box> boxes;

  CapturedOutput() : before_(SHELLSERVICES), outer_(current_) {
    current_ = this;
    SHELLSERVICES.outputLine = [](int mode, int flag, std::string_view text) {
      (mode == -1 ? current_->lines : current_->ends)
          .push_back({mode, flag, std::string(trimmed(text))});
    };
    SHELLSERVICES.messageBox = [](int kind, std::string_view text) {
      current_->boxes.push_back({kind, std::string(trimmed(text))});
    };
  }
  ~CapturedOutput() {
    SHELLSERVICES.outputLine = before_.outputLine;
    SHELLSERVICES.messageBox = before_.messageBox;
    current_ = outer_;
  }
  CapturedOutput(const CapturedOutput&) = delete;
  CapturedOutput& operator=(const CapturedOutput&) = delete;

  // Whether some output line holds this text.
  bool has(std::string_view part) const {
    for (const Call& line : lines) {
      if (line.text.find(part) != std::string::npos) return true;
    }
    return false;
  }

  // All output lines, each with a line end.
  std::string text() const {
    std::string all;
    for (const Call& line : lines) all += line.text + "\n";
    return all;
  }

  // What comes next is captured as of a new command.
  void clear() {
    REPEATEDMESSAGES = {};
    lines.clear();
    ends.clear();
    boxes.clear();
  }

 private:
  ShellServices before_;
  CapturedOutput* outer_;
  inline static CapturedOutput* current_ = nullptr;
};

}  // namespace quandel
