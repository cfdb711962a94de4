// family_files.h: files of the program family by their kind (1 to 28), each with its own unit,
// default name and extension. Nothing in this program asks for them but the raster terminal.
#pragma once
#include <array>
#include <string>
#include <string_view>

namespace quandel {

enum class PlotOutput { none, neutral, printer, pen, printerFile, hpgl, hpgl2, cgm };  // from 0

struct FamilySettings {
  int firstUnit = 70;    // of kind k: this + k
  int mode = 1;          // 2: the family's other post-processor
  std::string baseName;  // blank: KALDRIN
  bool addExtension = true;
  bool oneCase = false;  // a name follows the case of its first letter
  bool rewindAppended = false;
  bool trace = false;
  PlotOutput plotOutput = PlotOutput::none;
  int recordLength8 = 1024, recordLength12 = 1024, recordLength13 = 1024;
};
extern FamilySettings FAMILY;

enum FamilyForm { familyFormatted = 1, familyUnformatted, familyWords };
enum FamilyMode {
  familyNew = 1,
  familyOld,
  familyAppend,
  familyRead,
  familyScratch,
  familyUnknown
};

// KIND above 0 opens the file on the kind's unit (MODE above 0) or deletes it (MODE 0 and below:
// the code of its open, negative); below 0 only tests: 1 when it exists. 0 is done; 1 also an
// unknown kind or a file that could not be deleted, 2 a file that the mode does not have; else the
// open's status.
[[nodiscard]] int FAMOPN(int KIND, std::string_view NAME, int FORM, int MODE);
void FAMCLS(int KIND);  // -1 closes all that are open
void FAMEXT(std::string& NAME, int KIND);
int familyUnit(int kind);

}  // namespace quandel
