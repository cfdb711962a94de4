// create_convert_dialogues.h: the questions of CREATE and CONVERT.
#pragma once

namespace quandel {

// Each answers the command's status, 0 when the user ended it.
int createDialogue();
int convertDialogue();

}  // namespace quandel
