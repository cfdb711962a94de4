/*
 * Looks up a standard section by name and gives its sizes in mm. SECTLIBFIND only fills the
 * caller's section, and SECTLIBGET also appends it to the model and reports it.
 */
#include "converters/deck/reader/section_library.h"

#include <algorithm>

#include "converters/deck/reader/section_library_data.h"
#include "converters/deck/run_state.h"

namespace quandel::deck {

bool SECTLIBFIND(const SectionName& NAME, Section& SECTION) {
  const std::string name = upperCase(NAME.trimmed());
  const std::span<const LibrarySection> all = librarySections();
  // The binary search needs rows sorted by name. For an unknown name it stops at the next greater
  // one, so the names are compared again below.
  const auto row = std::ranges::lower_bound(all, std::string_view(name), {}, &LibrarySection::name);
  if (row == all.end() || row->name != name) return false;
  // Clears what the caller's section held before, such as an area, and keeps the name as it was
  // written.
  SECTION = {.name = NAME, .kind = row->kind};
  std::ranges::transform(row->dimension, SECTION.dimension.begin(),
                         [row](float size) { return size * row->unit; });
  auto& [leg1, leg2, thickness, centroid, fillet, unused] = SECTION.dimension;
  // An angle without a centroid takes its thickness: L101008 gets 8.
  if (row->kind == "ANG" && centroid == 0) centroid = thickness;
  if (row->kind == "WF") fillet = 0;  // the areas of the library are without it
  return true;
}

bool SECTLIBGET(const SectionName& NAME, DeckModel& MODEL, bool TOCHECKFILE) {
  Section section;
  if (!SECTLIBFIND(NAME, section) || MODEL.SECTIONLIST.add(section) == 0) return false;
  put(TOCHECKFILE ? Output::check : Output::log,
      "Section " + NAME.text() + " picked from internal section library");
  return true;
}

}  // namespace quandel::deck
