// line_editor.h: editing of the line being typed, and recall of earlier ones. The system's libedit
// gives both where it is installed; it is loaded when the first line is asked for.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// Whether standard input and output are a terminal on which lines can be edited.
bool linesCanBeEdited();

enum class TypedLine { Taken, Interrupted, Ended };
// Shows the prompt and takes a line without its line end. Interrupted: Ctrl-C dropped it.
TypedLine editLine(std::string_view prompt, std::string& line);

}  // namespace quandel
