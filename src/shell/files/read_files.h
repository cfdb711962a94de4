// read_files.h: READ: the dialogue, Interface Files with their superelements, time-series tables.
#pragma once
#include <array>
#include <string>
#include <string_view>

namespace quandel {

// Settles which file to read and opens it. 0 done or ended by the user, else nothing is open.
[[nodiscard]] int KIFOPR(int& TYPE, std::string& PREFIX);
// Whether an old results file, open on `unit`, has the form of its `kind` ("FORMATTED",
// "UNFORMATTED"). One of the other form is opened anew, and `kind` changes. Answers an I/O status.
[[nodiscard]] int checkOldResultsForm(int unit, const std::string& fullName, std::string& kind);

// What a reader answers when the user ended it: nothing was stored.
constexpr int readEnded = 1;
// Parts of the model that the user has not selected, and that stay in the working file.
struct OtherParts {
  bool areThere = false;
  std::string unread = {};  // the names of those that this run has not read from the same model
};
// Reads the Interface File that is open, and those of the superelements that the user selects.
[[nodiscard]] int KIFREA(int TYPE, std::string_view PREFIX, OtherParts& others);
// The load file of the current superelement. -1 it is there and can't be read, noLoadFile, -3 type
// not available. MODEL: the name of the model file, whose loads may have a name like it. ISTOLD:
// another superelement has the same files, and the user knows what is to be said of them.
constexpr int noLoadFile = -2;
[[nodiscard]] int LODIMP(int UNIT, std::string_view PREFIX, std::string_view EXT,
                         std::string_view FORM, std::string_view MODEL = {}, bool ISTOLD = false);

[[nodiscard]] int TRANSL();          // old results files; answers as KIFREA
[[nodiscard]] int MOVESW(int UNIT);  // time-series tables

constexpr int tableRows = 6, tableColumns = 6;
using TableRows = std::array<std::array<float, tableColumns>, tableRows>;
// One time step: V[row][column]. 7501 end of the table, -7526 read error.
[[nodiscard]] int GRECSW(float& TIME, TableRows& V, int& L, int& NV, int UNIT);

}  // namespace quandel
