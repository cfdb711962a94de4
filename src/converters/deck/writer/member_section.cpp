/*
 * Finds the section of a member through its group row: by tube size when the group names no
 * section, otherwise by name in SECTIONLIST and then in the library. An unknown section is 0 and
 * no failure.
 */
#include "converters/deck/writer/member_section.h"

#include <algorithm>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/member_lookup.h"
#include "converters/deck/reader/section_library.h"
#include "converters/deck/reader/section_match.h"
#include "converters/deck/run_state.h"

namespace quandel::deck {

int FINDMEMSECT(DeckModel& MODEL, int MEMBER, int& SECTION, int& GROUP) {
  const Member& member = MODEL.MEMBERLIST(MEMBER);
  const int row = groupRow(MODEL, member);
  if (row == 0) {
    SACSMSG(messages::groupNotFoundForElement, 0, member.group.view());
    return -1;
  }
  GROUP = row;
  const Group& group = MODEL.GROUPLIST(row);
  const SectionName& name = group.section;
  if (name.blank()) {
    SECTION = SectionsBySize(MODEL).findTube(group.tubeDiameter, group.tubeThickness);
  } else {
    SECTION = MODEL.SECTIONLIST.find(name);
    const bool isInnerTube = MODEL.NMEMBWRITE > 0 && MEMBER > MODEL.NMEMBWRITE;
    // Inner tubes are numbered behind all sections: with two sections, the inner tube of section 2
    // has number 4.
    if (SECTION != 0 && isInnerTube) SECTION += MODEL.SECTIONLIST.size();
    if (SECTION == 0 && SECTLIBGET(name, MODEL, CONVERSIONRUN.REPORTFLAG)) {
      SECTION = MODEL.SECTIONLIST.size();
    }
  }
  // The set remembers the members already named, so a second request for the same one adds neither
  // a remark nor a count.
  if (SECTION == 0 && MODEL.WITHOUTSECTION.insert(MEMBER).second) {
    const std::string number = std::to_string(MEMBER);
    nameLeftOut(Output::log, {"Warning: Section not found or not supported, beam " +
                              rightAligned(number, std::max<std::size_t>(number.size(), 4)) +
                              " ,section " + name.text()});
  }
  return 0;
}

}  // namespace quandel::deck
