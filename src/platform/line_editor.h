// line_editor.h: editing of the line being typed, and recall of earlier ones. The system's libedit
// gives both where it is installed; it is loaded when the first line is asked for.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// Whether standard input and output are a terminal on which lines can be edited. Not in the
// background: there the system stops a program that changes how the terminal works.
bool linesCanBeEdited();

// A line is edited key by key, so that its reader can wait for other things, too.
//
// Shows the prompt of a new line. While one is being typed it draws that anew when the terminal has
// another size, and begins anew when another program has had the terminal meanwhile.
void beginLine(std::string_view prompt);
enum class TypedLine { Unfinished, Taken, Ended };
// Takes the keys that have come. `line` is what was typed so far, without its line end.
TypedLine takeKeys(std::string& line);
void leaveLine();  // the terminal works as before

}  // namespace quandel
