/*
 * Looks up the text that belongs to an error number and writes the framed report around it.
 * errorText searches a constant table; ERRWRI asks it before anything else and writes nothing when
 * there is no text, so that ERRREC can fall back on the short form. ERRRPT, which writes that
 * short form, uses the same lookup to add the text below its figures. The report leaves line by
 * line through reportLine, and neither the table nor the record passed in is changed.
 */
#include "graphics/kernel/error_texts.h"

#include <algorithm>
#include <array>
#include <string>

#include "graphics/kernel/graphics_errors.h"

namespace quandel {
namespace {

// One row of the table below. The rows must stand in rising order of number, because errorText
// finds them by binary search: a row out of order could be missed, and of two rows with the same
// number only the first would be found. A new error therefore goes in its place by number. Gaps,
// such as 28 and 29, are allowed.
struct ErrorText {
  // The error number without its severity: code 113 is looked up as 11.
  int number;
  // Line ends stand between the lines, with none after the last. The text must not be empty, since
  // ERRWRI takes an empty one for an unknown error. The views refer to string literals, which live
  // as long as the program, so errorText can hand them out without a copy.
  std::string_view lines;
};
// ERRTAB
constexpr auto errorTexts = std::to_array<ErrorText>({
    {1, "End of medium - buffer limit exceeded."},
    {2, "Buffer not initialized or buffer already initialized."},
    {3, "No current buffer."},
    {4,
     "No device.\n"
     "Graphical output generated but no device is \"current\"."},
    {5,
     "Undefined device facility requested.\n"
     "Driver cannot fulfil request."},
    {6, "Segment reference not allowed for this device."},
    {7,
     "Picture segment open.\n"
     "The previous picture segment should be closed."},
    {8,
     "No picture segment open.\n"
     "Graphical output generated but no picture segment is open."},
    {9,
     "Picture segment does not exist.\n"
     "This is not a pseudo or retained segment."},
    {10,
     "Picture segment already exist.\n"
     "Identifier is used before."},
    {11,
     "Illegal value of argument.\n"
     "Argument outside allowable range."},
    {12, "Illegal area - argument indicates illegal area."},
    {13, "Illegal device number, unknown or not usable"},
    {14, "No background device has been selected."},
    {15,
     "Undefined arithmetic operation.\n"
     "Error in floating data."},
    {16, "Stack error - too many nested levels or unmatched calls."},
    {17, "String error - illegal character or control command."},
    {18, "Too large array."},
    {19, "System error. Contact system people."},
    {20, "Illegal routine call. NITBUF and ALOBUF may not be mixed."},
    {21, "System resources exceeded - some table has overflowed."},
    {22, "Recursive picture segment reference in pseudo picture."},
    {23, "Driver error. Contact system people."},
    {24, "Unmatched calls - end before begin."},
    {25,
     "Illegal command. Something is rotten in device independant\n"
     "picture code."},
    {26,
     "Inconsistend end of picture segment. Error when fetching\n"
     "picture segment from buffer or file. May be buffer crash\n"
     "or overwritten buffer. Contact system people."},
    {27,
     "Buffer inconsistency.\n"
     "Buffer area crashed, overwritten etc."},
    {30,
     "Library not initialized.\n"
     "Attempt to use library file without NITLIB."},
    {31,
     "Library already initialized.\n"
     "Attempt to NITLIB a library twice."},
    {32,
     "Too many libraries open\n"
     "Max 4 library files allowed open."},
    {33, "No current library."},
    {34,
     "File access error.\n"
     "I/O on file that is not opened, or illegal access\n"
     "(read/write not permitted)."},
    {35, "Unexpected I/O error - contact system people."},
    {36,
     "Library not properly closed.\n"
     "May be inconsistency in the library file because it was not\n"
     "closed in last run."},
    {37, "Segment table full, cannot store more segments."},
    {38, "Writing past end-of-file."},
    {39, "Library file not compatible with current PLOV-F version."},
    {40, "No tool active - infinite wait."},
    {41, "Illegal class number - input tool does not exist."},
    {42, "Too many tools enabled for event input."},
    {44,
     "Tool enabled for event input.\n"
     "Tool used in request or sample mode, or tool to be enabled\n"
     "is already set to event mode."},
    {45,
     "Tool not enabled for event input.\n"
     "Tool to be disabled from event mode was not enabled."},
    {46,
     "Current event report is of illegal type.\n"
     "Data in current event report is not of the requested type."},
    {47,
     "No current event.\n"
     "Event report data requested, but no current event."},
    {50,
     "Singular transformation matrix.\n"
     "Cannot invert the matrix."},
    {51,
     "Too many vertices in hatched or patterned polygon.\n"
     "Too 'large' polygon, polygon is closed."},
    {52,
     "Degenerate polygon.\n"
     "Cannot compute the polygon plane normal."},
    {53,
     "Too complex polygon.\n"
     "Cannot hold all intersections between line through the\n"
     "polygon and vertices. Internal table overflow."},
    {54, "Internal error when scanconverting the polygon."},
    {61,
     "Missing definition of axis.\n"
     "Both axes must be defined before drawing the axis\n"
     "or plotting data."},
    {62,
     "Illegal area dimensioning.\n"
     "Illegal length of axis, page etc."},
    {63,
     "No current axis.\n"
     "Drawing axis, title, ticks, grids etc. without SELAX."},
    {64,
     "No previous axis defined when drawing axis\n"
     "\"next to previous\"."},
    {65,
     "Illegal angle for axis title. Axis title must be either\n"
     "parallel or perpendicular (normal) to the axis."},
    {66, "Pie chart not defined. PIEDEF must be called before using"},
    {67,
     "Too many blanked areas.\n"
     "Internal storage in the blanking system has overflowed.\n"
     "Either too many points or too many areas added."},
    {68,
     "Illegal option name.\n"
     "The text string given to select an option did not match\n"
     "any of the legal choises."},
    {69,
     "One axis must be discrete.\n"
     "Some of the bar plotting routines requires a discrete axis."},
    {71,
     "Too small working array.\n"
     "Working array supplied to TALBRINKE must be extended."},
    {72, "No viewing transformation present."},
    {73, "Illegal subarea - area or subarea have min length 2."},
    {74,
     "No 3-D surface present.\n"
     "Adding features without drawing a surface."},
    {75,
     "Singular matrix for inversion.\n"
     "Transformation matrix (PLOV-F + TALBRINKE) is singular."},
    {76,
     "Undefined points mismatch.\n"
     "The same points must be undefined in two surfaces."},
    {90, "HLHS module has not been initiated."},
    {91, "Too many polygons added to HLHS module."},
    {92, "Too many vertices added to HLHS module."},
    {93, "Too many vertices in polygon  added to HLHS module."},
    {94,
     "Too complex polygon in HLHS module.\n"
     "Cannot hold all intersections between two polygons."},
    {95, "Internal error when splitting HLHS polygon."},
    {96, "Too many lines added to HLHS module."},
    {100, "Device Window does not exist."},
    {101, "Device Window already exists."},
    {102,
     "Illegal Device Window. Attempt to close Device Window 1,\n"
     "or a window not created by PLOV-F."},
    {103, "Parent Device Window does not exist."},
    {104,
     "Illegal reparent command.\n"
     "A top-level window may not be reparented."},
    {105, "Illegal Device Window identifier."},
    {106, "Illegal operation for this type of Device Window."},
    {107, "Referenced Device Window does not exist."},
});

}  // namespace

std::string_view errorText(int number) {
  // Gives the first row whose number is not below the one sought, which need not be the row
  // wanted: 43 lands on the row of 44, and 108 lands on the end.
  const auto found = std::ranges::lower_bound(errorTexts, number, {}, &ErrorText::number);
  // The end is tested first because there is no row to read there. The numbers are then compared,
  // so that 43 gets an empty text and not that of 44.
  return found != errorTexts.end() && found->number == number ? found->lines : std::string_view();
}

bool ERRWRI(const ErrorRecord& RECORD) {
  std::string_view text = errorText(RECORD.number);
  // Must come before the first line is written, or the short form would follow a half-written
  // frame. ERRREC keeps the false answer, so later errors that do have a text get the short form
  // as well.
  if (text.empty()) return false;
  // Writes a figure right-aligned in ten places after its label: 43 gets eight spaces before it.
  const auto labelled = [](std::string_view label, int value) {
    constexpr std::size_t width = 10;
    const std::string digits = std::to_string(value);
    // The min keeps the unsigned difference from wrapping round: -2147483648 has 11 characters,
    // and 10 - 11 would ask for an enormous string. Such a figure is written without padding.
    reportLine(std::string(label) + std::string(width - std::min(width, digits.size()), ' ') +
               digits);
  };
  for (const char* line : {"", "  ****************************", "  *** PLOV-F Error message ***",
                           "  ****************************", ""}) {
    reportLine(line);
  }
  // Both prefixes are five characters wide, so the lines of the text stand exactly under each
  // other.
  for (std::string_view before = "  ** "; !text.empty(); before = "     ") {
    // On the last line find gives npos, which min turns into the length that is left.
    const std::size_t end = std::min(text.find('\n'), text.size());
    reportLine(std::string(before) + std::string(text.substr(0, end)));
    // Takes away the line together with its line end. For error 4 the first line has 10 characters
    // and 11 go; on the last line end + 1 would pass the size, so min takes just the rest and the
    // empty text ends the loop.
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  constexpr std::size_t longestName = 6;
  const std::string routine(entryRoutineName(RECORD.routine));
  // A name shorter than six characters is padded on the left; a longer one is written in full.
  reportLine("  * Routine giving error : " +
             std::string(longestName - std::min(longestName, routine.size()), ' ') + routine);
  labelled("  * Severity code        :", RECORD.severity);
  labelled("  * Call no.             :", RECORD.calls);
  // Arguments count from 1, so 0 means that none was noted. The value is then left out too, though
  // ERRRPT would print it. For a real refused by REALCK the value is -9999 and not the number that
  // was passed.
  if (RECORD.argument != 0) {
    labelled("  * Argument no.         :", RECORD.argument);
    labelled("  * Value of argument    :", RECORD.value);
  }
  labelled("  * PLOV-F version       :", RECORD.version);
  reportLine("");
  // True keeps the framed form switched on in ERRREC.
  return true;
}

}  // namespace quandel
