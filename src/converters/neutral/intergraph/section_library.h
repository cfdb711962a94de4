// section_library.h: the settings of INTERGRAPH files and their library of beam sections (".STL").
#pragma once
#include <array>
#include <memory>
#include <string>
#include <string_view>

namespace quandel {

using ConverterSettings = std::array<float, 3>;

// A beam section between the library and the model, in the model's units.
struct StlSection {
  std::string name;                    // at most 16 characters
  std::string record;                  // GIORH, GCHAN, GLSEC, GBOX, GPIPE, GBARM or GBEAMG
  int count = 0;                       // of geometry values in use; 0 for GBEAMG
  std::array<float, 17> geometry{};    // the record's numbers behind the section number
  std::array<float, 17> properties{};  // those of GBEAMG: [0] is always 0, [1] the area
};

// A section as the library has it.
struct LibraryColumn {
  std::string name;
  int type = 0;
  std::array<float, 46> values{};  // of the labels DEPTH to WARP. CONST., in millimetres
};
using LibraryBlock = std::array<LibraryColumn, 3>;  // they stand side by side
struct ParsedLibrary;  // the file's columns and its first bad line, read once (section_library.cpp)

// STLOPTS, and what a translation keeps of the library. The drivers make one and close it.
struct SectionLibrary {
  int UNIT = 0;
  std::string FILE;             // name without prefix and extension
  std::string STATUS = "NONE";  // READ, WRITE or NONE
  float UNITFACTOR = 1000;      // millimetres for each unit of the model
  float GEOMETRYTOLERANCE = 0.01F, PROPERTYTOLERANCE = 0.01F;

  LibraryBlock pending;    // of PAPIST
  std::size_t column = 0;  // where the next section goes, from 0
  int averaged = 0;        // sections that went out with the mean of two different dimensions

  std::shared_ptr<const ParsedLibrary> parsed;  // empty until the first search
  std::size_t next = 0;                         // column that PAPIRD hands out, 0 the first one
};
SectionLibrary sectionLibrary(int UNIT, std::string_view FILE, std::string_view STATUS,
                              const ConverterSettings& SETTINGS);

// Asks for the library and the units and opens the library. 0, also when the user ended the
// command; -1: it could not be opened, which has been reported.
[[nodiscard]] int PAINOP(int LIBRARYUNIT, std::string& PREFIX, std::string& NAME,
                         std::string& LIBRARYSTATUS, ConverterSettings& SETTINGS);

// Adds a section to the library file, a block of three at a time; with LASTCALL writes what waits.
// -1: no such record type; 2: write error. Both are reported.
[[nodiscard]] int PAPIST(SectionLibrary& LIBRARY, const StlSection& SECTION, bool LASTCALL);

// The next column of the library. 0, 1 at the end, -1 a bad line, reported.
[[nodiscard]] int PAPIRD(SectionLibrary& LIBRARY, LibraryColumn& COLUMN);
// A column of the library as a section of the model; tells what is strange about it.
void PAPICK(const SectionLibrary& LIBRARY, const LibraryColumn& COLUMN, StlSection& SECTION);
// Searches the library. VERIFY false: the first section called NAME goes into SECTION. VERIFY true:
// SECTION is the model's; FOUNDNAME is what it is called in the library (NAME "*": any that
// agrees). 0 found, 1 not found and reported, -1 a bad line, reported.
[[nodiscard]] int PAPIVS(SectionLibrary& LIBRARY, std::string_view NAME, int GEOMETRYNUMBER,
                         bool VERIFY, StlSection& SECTION, std::string& FOUNDNAME);

}  // namespace quandel
