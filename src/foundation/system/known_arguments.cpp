// The arguments that the program knows, in the order in which abbreviations are looked up.
#include "foundation/system/arguments.h"

namespace quandel {

namespace {

// These fill the second column of the table. A name marked yes may be typed with "NO" before it,
// so /NOHEADER stores NONE; one marked no is not taken apart, and /NOSTATUS becomes an unknown
// argument of that name. The last column is filled for type Keyword and left empty for the other
// types.
constexpr bool yes = true, no = false;
using enum KnownArgument::Type;

// clang-format off
const std::vector<KnownArgument> knownArguments = {
    // name, has a "NO" form, type, keywords
    {"EXECUTABLE",         no,  File, {}},
    {"HEADER",             yes, Keyword, {"NONE", "SHORT"}},
    {"PREFIX",             no,  File, {}},
    {"NAME",               no,  File, {}},
    {"STATUS",             no,  Keyword, {"OLD", "NEW", "UNKNOWN"}},
    {"ARGFILE",            yes, File, {}},
    {"INTERFACE",          no,  Keyword, {"LINE", "WINDOWS", "PICK", "COMMAND"}},
    {"COMPANY-NAME",       yes, Text, {}},
    {"DISPLAY-DEVICE",     no,  Keyword, {"3279", "APOLLO", "CDC-721", "DUMMY", "EGA",
                                          "SVGA-600x800", "SVGA-1024x768", "TDV-2200",
                                          "TPAZ-MONO", "TPAZ-COLOUR", "TX4014-15-16-54", "TX4105",
                                          "TX4107-09-13-15", "VT125", "VT240", "VT340", "VGA",
                                          "WESTWARD-3219", "WESTWARD-3220", "X-WINDOW"}},
    {"DISPLAY-COLOUR",     no,  Keyword, {"ON", "OFF"}},
    {"PLOT-COLOUR",        no,  Keyword, {"ON", "OFF", "GREYSCALE"}},
    {"PLOT-FORMAT",        no,  Keyword, {"CGM-BINARY", "HPGL-2", "HPGL-7470", "HPGL-7550",
                                          "LN03-PLUS", "POSTSCRIPT", "KAVEL-NEUTRAL",
                                          "WINDOWS-PRINTER"}},
    {"PLOT-PAGE-SIZE",     no,  Keyword, {"A0", "A1", "A2", "A3", "A4", "A5"}},
    {"PLOT-ORIENTATION",   no,  Keyword, {"PORTRAIT", "LANDSCAPE"}},
    {"READ-SUPERELEMENT",  yes, Integer, {}},
    {"WRITE-SUPERELEMENT", yes, Integer, {}},
    {"COMMAND-FILE",       yes, File, {}},
    {"FORCED-EXIT",        yes, Switch, {}},
    {"MENUFILE",           yes, File, {}},
    {"HELPFILE",           yes, File, {}},
    {"ARGINFO",            yes, Keyword, {"NONE", "ERROR", "ALL"}},
    {"STRUCTURE-TYPE",     no,  Text, {}},
    {"EYEDIR-X",           no,  Real, {}},
    {"EYEDIR-Y",           no,  Real, {}},
    {"EYEDIR-Z",           no,  Real, {}},
    {"PROGRAM",            yes, Text, {}},
    {"VERSION",            yes, Text, {}},
    {"MODE",               yes, Text, {}},
    {"PARENT-NETADDR",     no,  Integer, {}},
    {"PARENT-NODE",        no,  Text, {}},
    {"NETDEBUG",           yes, Switch, {}},
    {"WINDOW-SIZE",        no,  Integer, {}},
    {"PRINT-FORMFEED",     no,  Keyword, {"ASCII", "FORTRAN"}},
    {"INPUT-FILE",         yes, File, {}},
};
// clang-format on

}  // namespace

// Hands out the table itself, not a copy. It is built during static initialisation, so
// initialisers of globals in other source files must not call this: the table may still be empty
// then. Before adding a name or keyword, check which abbreviations it makes ambiguous. DISP
// already fits both DISPLAY-DEVICE and DISPLAY-COLOUR and is refused, and a new name beginning
// with STAT would do the same to the short form of STATUS.
const std::vector<KnownArgument>& KnownArg() { return knownArguments; }

}  // namespace quandel
