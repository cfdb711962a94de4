/*
 * Writes the head of the model file and its real constants and beam sections as ANSYS commands.
 * ANPP27 takes the highest numbers from the stores and declares the element types; WRCDAT goes
 * through RCDATA twice, first for the plain sets and then for the sections. Both add to the counts
 * of the packet report. Every line goes through an AnsysOutput, whose status is returned at the
 * end.
 */
#include "converters/ansys/write/model_file_output.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "converters/ansys/ansys_line.h"
#include "converters/ansys/element_store.h"
#include "converters/ansys/material_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/real_constant_store.h"
#include "foundation/utility/dates_and_identification.h"

namespace quandel {

// --- head ---------------------------------------------------------------------------------------

namespace {

// Files for older releases have always had the first types, and others when an element has them.
bool isDeclared(int slot) {
  return slot <= slotBeam189 || !ANSCOM.options.olderRelease ||
         std::ranges::count(ELMDAT, slot, &AnsysElement::type) > 0;
}

}  // namespace

int ANPP27(int UNIT, AnsysCounts& COUNTS) {
  AnsysOutput file(UNIT);
  std::string date;
  DATTXT(date);

  file.text("/com, KAVEL to ANSYS data conversion, ").text(date).end();
  file.line("/prep7");
  file.line("/nopr");
  file.text("/title,").text(ANSCOM.options.title, 40).end();
  file.line("!");
  file.line("*IF,_CDRDOFF,EQ,1,THEN !if solid model was read in");
  file.line("_CDRDOFF=         !reset flag, numoffs already performed");
  file.line("*ELSE          !offset database for the following FE model");
  file.text("NUMOFF,NODE,").integer(GMXNOD(), 10).end();
  file.text("NUMOFF,ELEM,").integer(GMXELM(), 10).end();
  file.text("NUMOFF,MAT ,").integer(GMXMAT(), 10).end();
  file.text("NUMOFF,REAL,").integer(GMXRCN(), 10).end();
  // Only the last slot is asked. With 8 slots this gives 8 if the last is declared and otherwise
  // 7, whether or not slot 7 is.
  file.text("NUMOFF,TYPE,")
      .integer(ANSYSTYPES.count - (isDeclared(ANSYSTYPES.count) ? 0 : 1), 10)
      .end();
  if (RCHEAD.highestSection > 0) {
    file.text("NUMOFF,SECN,").integer(RCHEAD.highestSection, 10).end();
  }
  file.line("*ENDIF");
  file.line("!");
  // The lines that are written in any case, with the "!" after the types. It has to change along
  // with them.
  constexpr int linesBesideTheTypes = 16;
  COUNTS[headPacket] += linesBesideTheTypes;
  for (int slot = 1; slot <= ANSYSTYPES.count; ++slot) {
    if (!isDeclared(slot)) continue;
    ++COUNTS[headPacket];
    file.text("et,").integer(slot, 3).text(",").integer(ANATYP(slot), 4).end();
    // Cubic: else a member that is one element bends too little.
    if (slot == slotBeam188) file.text("keyopt,").integer(slot, 3).text(",3,3").end();
  }
  file.line("!");
  return file.status();
}

// --- real constants -----------------------------------------------------------------------------

namespace {

constexpr int valueWidth = 16;
// The first line has room for one value less, as the set's number and its count stand in front.
constexpr int valuesOnFirstLine = 6, valuesOnOtherLines = 7;

void writeBlock(AnsysOutput& file) {
  // The width goes into the format line as well as into both integers of each set; ANSYS reads the
  // block by that format, so they must agree.
  const int width = columnsFor(0, RCHEAD.highestNumber, 8);
  // Sections share RCDATA but are written elsewhere, so the block must not count them.
  file.text("rlblock, ").integer(RCDATA.count() - RCHEAD.sections, 6).text(",");
  file.integer(RCHEAD.highestNumber, 6).text(",").integer(RCHEAD.mostValues, 6).text(",");
  file.integer(valuesOnOtherLines, 6).end();
  file.line("(2i" + std::to_string(width) + ", 6g16.9)");
  file.line("(7g16.9)");
  for (const RealConstantSet& set : RCDATA) {
    if (set.isSection()) continue;
    // A shorter set is filled up to a full first line: two values go out as a count of 6 with four
    // zeros.
    const int count = std::max(static_cast<int>(set.values.size()), valuesOnFirstLine);
    file.integer(set.number, width).integer(count, width);
    for (int place = 1; place <= count; ++place) {
      file.compact(set.value(place), valueWidth);
      // Lines end after values 6, 13, 20 and so on, and after the last. 14 values take three lines
      // of 6, 7 and 1.
      const bool endsLine = (place - valuesOnFirstLine) % valuesOnOtherLines == 0;
      if (place == count || (endsLine && place >= valuesOnFirstLine)) file.end();
    }
  }
}

void writeCommands(AnsysOutput& file, const RealConstantSet& set) {
  constexpr int valuesOnLine = 3;
  // loc is the place of the line's first value, counted from 1. Four values give two commands, at
  // loc 1 and loc 4, and the second is filled up with two zeros.
  for (int first = 1; first <= static_cast<int>(set.values.size()); first += valuesOnLine) {
    file.text("r,r5.0,").integer(set.number, 7).text(",loc,").integer(first, 7);
    for (int place = first; place < first + valuesOnLine; ++place) {
      file.text(",").compact(set.value(place), valueWidth);
    }
    file.end();
  }
}

struct SectionForm {
  int code;
  std::string_view subtype;
  // How many values secdata gets, whatever the size of the set.
  int values;
};
constexpr SectionForm sectionForms[] = {
    {sectionI, "I", 6},        {sectionL, "L", 4},      {sectionChannel, "CHAN", 6},
    {sectionPipe, "CTUBE", 2}, {sectionBox, "HREC", 6}, {sectionBar, "QUAD", 8},
};

void writeSection(AnsysOutput& file, const RealConstantSet& set) {
  const auto form = std::ranges::find(sectionForms, set.code, &SectionForm::code);
  if (form == std::end(sectionForms)) return;  // ANUPID makes no others
  file.text("sectype,").integer(set.number, 6).text(",beam,").text(form->subtype).text(",");
  file.text(set.name, 10).end();
  file.text("secdata");
  for (int place = 1; place <= form->values; ++place) {
    file.text(",").exact(set.value(place));
  }
  file.end();
  // Of the three offsets the first is not written: 9, 0.5, -100 go out as 0.5 and -100.
  if (!set.offsetText.starts_with("USER")) return;
  file.text("secoffset,user,").general(set.offsets[1], 16, 9).text(",");
  file.general(set.offsets[2], 16, 9).end();
}

}  // namespace

int WRCDAT(int UNIT, AnsysCounts& COUNTS) {
  AnsysOutput file(UNIT);
  // An empty store writes nothing at all, not even the comment line.
  if (RCDATA.count() > 0) {
    file.line("/com, Reading Real Constants data");
    if (ANSCOM.options.realConstantsBlocked) {
      writeBlock(file);
    } else {
      for (const RealConstantSet& set : RCDATA) {
        if (!set.isSection()) writeCommands(file, set);
      }
    }
  }
  // Counts sets and sections together, as RCDATA holds both.
  COUNTS[realConstantPacket] += RCDATA.count();
  for (const RealConstantSet& set : RCDATA) {
    if (set.isSection()) writeSection(file, set);
  }
  return file.status();
}

}  // namespace quandel
