// ansys_input.h: a fixture that reads lines of an ANSYS file into the stores.
//
//   EXPECT_EQ(read({"n,1,0,0,0", "finish"}), 0) << messages.text();
#pragma once
#include <gtest/gtest.h>

#include <string>
#include <string_view>
#include <vector>

#include "converters/ansys/component_store.h"
#include "converters/ansys/element_store.h"
#include "converters/ansys/material_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/read/command_table.h"
#include "converters/ansys/read/input_parser.h"
#include "converters/ansys/read/load_stores.h"
#include "converters/ansys/real_constant_store.h"
#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"
#include "testing/scratch_lines.h"

namespace quandel {

// Runs the ANSYS reader on lines given by a test. read answers the reader's status, and countOf
// and errorsOf then look up what ANSCMDS counted for a command.
class AnsysInput : public testing::Test {
 protected:
  // As a member it is built before the constructor's body runs, so output from MELDIN is captured
  // too.
  CapturedOutput messages;
  AnsysInput() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
  }
  static int read(const std::vector<std::string>& lines) {
    // Has to live until ANPARS returns, which gets only the unit number.
    const ScratchLines file(lines);
    return ANPARS(ScratchLines::unit);
  }
  static const AnsysCommandCount& countOf(std::string_view command) {
    return ANSCMDS.commands[std::abs(ANCMDT(command))];
  }
  static int errorsOf(std::string_view command) { return countOf(command).errors; }
};

}  // namespace quandel
