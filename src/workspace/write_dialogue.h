// write_dialogue.h: which file WRITE makes.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

enum class OfferedFiles { All, InterfaceFiles };  // the latter .KIF, .KIU and .FEM alone
// Settles which file to write and creates it. 0 done or ended by the user, else nothing is open.
// PART: the superelement after which the file is called, when it was offered so; else 0.
[[nodiscard]] int KIFOPW(int& TYPE, std::string& PREFIX, int& PART,
                         OfferedFiles offered = OfferedFiles::All);

// The last look for Ctrl-C before the files of a command take their names: from then on it counts.
// True after a report: none of them is there, and those that had their names are.
[[nodiscard]] bool wasEndedBeforeNaming(std::string_view command = "WRITE");

}  // namespace quandel
