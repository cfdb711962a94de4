// create_convert_dialogues.h: the questions of CREATE and CONVERT.
#pragma once

namespace quandel {

void createDialogue();
void convertDialogue();

}  // namespace quandel
