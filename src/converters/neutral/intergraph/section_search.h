// section_search.h: finds the sections of a model in a section library, and those of a file by
// name.
#pragma once
#include <string>
#include <string_view>

#include "converters/neutral/intergraph/section_library.h"

namespace quandel {

// A column of the library as a section of the model; tells what is strange about it.
void PAPICK(const SectionLibrary& LIBRARY, const LibraryColumn& COLUMN, StlSection& SECTION);
// Searches the library. A name there means the first section that has it. VERIFY false: the section
// called NAME goes into SECTION. VERIFY true: SECTION is the model's, which the library's must
// agree with; FOUNDNAME is what it is called there (NAME "*": the first one that agrees). 0 found,
// 1 not found and reported, -1 a bad line, reported.
[[nodiscard]] int PAPIVS(SectionLibrary& LIBRARY, std::string_view NAME, int GEOMETRYNUMBER,
                         bool VERIFY, StlSection& SECTION, std::string& FOUNDNAME);

}  // namespace quandel
