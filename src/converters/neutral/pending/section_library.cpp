// Until section_library.cpp is there, which replaces this file: delete it together with that
// commit.
#include "converters/neutral/section_library.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int PAINOP(int, std::string&, std::string&, std::string&, ConverterSettings&) {
  return refuseUnavailable("INTERGRAPH");
}
SectionLibrary sectionLibrary(int UNIT, std::string_view FILE, std::string_view STATUS,
                              const ConverterSettings& SETTINGS) {
  SectionLibrary library;
  library.UNIT = UNIT;
  library.FILE = FILE;
  library.STATUS = STATUS;
  library.UNITFACTOR = SETTINGS[0];
  library.GEOMETRYTOLERANCE = SETTINGS[1];
  library.PROPERTYTOLERANCE = SETTINGS[2];
  return library;
}

}  // namespace quandel
