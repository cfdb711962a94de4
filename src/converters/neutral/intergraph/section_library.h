// section_library.h: the settings of INTERGRAPH files and their library of beam sections (".STL").
#pragma once
#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "converters/neutral/intergraph/section_units.h"

namespace quandel {

using ConverterSettings = std::array<float, 3>;

// Columns of the names of a section and its library on cards and in the library.
constexpr std::size_t sectionNameWidth = 16, libraryNameWidth = 32;

// A beam section between the library and the model, in the model's units.
struct StlSection {
  std::string name;                    // at most 16 characters
  std::string record;                  // GIORH, GCHAN, GLSEC, GBOX, GPIPE, GBARM or GBEAMG
  int count = 0;                       // of geometry values in use; 0 for GBEAMG
  std::array<float, 17> geometry{};    // the record's numbers behind the section number
  std::array<float, 17> properties{};  // those of GBEAMG: [0] is always 0, [1] the area
  bool isOther = false;                // the library tells another beam, which has been told
};

// A section as the library has it.
struct LibraryColumn {
  // Some lines of a block, as `values` has them.
  enum Line : std::size_t {
    depth = 0,
    breadth = 1,
    webThickness = 2,
    area = 3,
    flangeThickness = 4,
    inertiaX = 17,  // the library's x axis is the section's y axis
    inertiaYY = 20,
    torsion = 23,
    shearCentreX = 26,
    shearCentreYY = 27,
    shearAreaX = 41,
    shearAreaYY = 42,
    tangent = 43,  // of the angle of the principal axes
  };
  std::string name;
  int type = 0;
  std::array<float, 46> values{};  // of the labels DEPTH to WARP. CONST., in millimetres
};
using LibraryBlock = std::array<LibraryColumn, 3>;  // they stand side by side

// Whole blocks, up to the end of the file or the first bad line.
struct ParsedLibrary {
  std::vector<LibraryColumn> columns;
  bool isBad = false;
  std::string reason;  // why, above the usual lines; may be empty
  std::string badLine;
  bool isUnreadable = false;  // the file, not its text
  bool endsEarly = false;     // within a block
};
ParsedLibrary parseLibrary(int unit);

struct SectionIndex;  // the library as searches know it (section_search.cpp)

// STLOPTS, and what a translation keeps of the library. The drivers make one and close it.
struct SectionLibrary {
  int UNIT = 0;
  std::string FILE;             // name without prefix and extension
  std::string STATUS = "NONE";  // READ, WRITE or NONE
  float UNITFACTOR = 1000;      // millimetres for each unit of the model
  float GEOMETRYTOLERANCE = 0.01F, PROPERTYTOLERANCE = 0.01F;

  LibraryBlock pending;    // of PAPIST
  std::size_t column = 0;  // where the next section goes, from 0
  SectionUnits units;      // of the sections that were written
  int averaged = 0;        // sections that went out with the mean of two different dimensions

  std::shared_ptr<SectionIndex> index;  // empty until the first search
};
SectionLibrary sectionLibrary(int unit, std::string_view file, std::string_view status,
                              const ConverterSettings& settings);

// Asks for the library and the units and opens the library. One without a name is called like the
// MODEL. 0, also when the user ended the command; -1: it could not be opened, which has been
// reported.
[[nodiscard]] int PAINOP(int LIBRARYUNIT, std::string& PREFIX, std::string& NAME,
                         std::string& LIBRARYSTATUS, ConverterSettings& SETTINGS,
                         std::string_view MODEL = {});

// Adds a section to the library file, a block of three at a time; with LASTCALL writes what waits.
// -1: no such record type; 2: write error. Both are reported.
[[nodiscard]] int PAPIST(SectionLibrary& LIBRARY, const StlSection& SECTION, bool LASTCALL);

}  // namespace quandel
