/*
 * Turns a SACS deck into the model. READSACS sorts the cards into the lists of CONVERSIONRUN,
 * settles the units and then runs a reader for each list that has cards. Later readers use what
 * earlier ones put into the model, so their order matters. The SortedDeck lives through the whole
 * call and takes the renamed load cases from the sorting to the readers of combinations and AMOD
 * cards. Remarks that need the filled model come at the end, and READPASS2 reads the member
 * overrides in a call of its own.
 */
#include "converters/deck/reader/sacs/deck_reader.h"

#include <algorithm>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/reader_steps.h"
#include "converters/deck/reader/sacs/area_dummy_reader.h"
#include "converters/deck/reader/sacs/card_sorting.h"
#include "converters/deck/reader/sacs/combination_reader.h"
#include "converters/deck/reader/sacs/group_cards.h"
#include "converters/deck/reader/sacs/hydro_override_reader.h"
#include "converters/deck/reader/sacs/hydro_table_reader.h"
#include "converters/deck/reader/sacs/joint_reader.h"
#include "converters/deck/reader/sacs/load_cards.h"
#include "converters/deck/reader/sacs/member_reader.h"
#include "converters/deck/reader/sacs/plate_reader.h"
#include "converters/deck/reader/sacs/pre_passes.h"
#include "converters/deck/reader/sacs/section_reader.h"
#include "converters/deck/run_state.h"

namespace quandel::deck {

namespace {

// Whether the deck has cards that go to this list. Those that tell load cases don't count.
bool has(const CardList& kind) {
  // A filled list isn't enough, because it can also hold cards of another kind: at least one must
  // have this list as its own. A card of unknown kind doesn't count.
  return std::ranges::any_of(CONVERSIONRUN.cards(kind), [kind](const std::string& card) {
    const CardKind* own = kindOf(card);
    return own != nullptr && own->cards == kind;
  });
}

// Each reader has the numbers of the messages before and after it.
int runReaders(DeckModel& model, SortedDeck& deck) {
  using namespace messages;
  Readers readers;
  int count = 0;
  // The size is asked for through a function and not passed as a number, because the table is
  // filled only while the reader runs.
  const auto read = [&](bool wanted, const Message& before, auto reader, const Message& after,
                        auto& table) {
    readers.run(
        wanted, before, [&] { return reader(model); }, after, [&] { return table.size(); });
  };
  // For readers that tell their result in count instead of filling one table. They share the
  // variable, so it has to be reported before the next one runs.
  const auto readAndCount = [&](bool wanted, const Message& before, auto reader,
                                const Message& after) {
    readers.run(
        wanted, before, [&] { return reader(model, count); }, after, [&] { return count; });
  };

  read(has(lists::joints), readingJoints, READJOIN, jointsRead, model.JOINTLIST);
  read(has(lists::members), readingMembers, READMEMB, membersRead, model.MEMBERLIST);
  read(has(lists::sections), readingSections, READSECT, sectionsRead, model.SECTIONLIST);

  // Taken behind READSECT and before READGRUP, so that the difference below has only the sections
  // that the groups added: 40 before and 46 after give a message with 6.
  const int sections = model.SECTIONLIST.size();
  const auto readGroups = [](DeckModel& filled) { return READGRUP(filled, COUNTGRUP()); };
  read(has(lists::groups), readingGroups, readGroups, groupsRead, model.GROUPLIST);
  const int newSections = model.SECTIONLIST.size() - sections;
  if (readers.status() == 0 && newSections > 0) SACSMSG(tubesAdded, newSections);

  readAndCount(has(lists::plateGroups), readingPlateGroups, READPGRUP, plateGroupsRead);
  // The same for plates, which can add plate groups: those from PGRUP cards are in this number
  // already and don't count as new.
  const int plateGroups = model.PGRUPLIST.size();
  read(has(lists::plates), readingPlates, READPLATE, platesRead, model.PLATELIST);
  const int newPlateGroups = model.PGRUPLIST.size() - plateGroups;
  if (readers.status() == 0 && newPlateGroups > 0) SACSMSG(thicknessesAdded, newPlateGroups);

  // Loads, combinations and AMOD cards have to keep this order, as each looks up names that the
  // ones before it brought. READLDCOMB also adds its renamed combinations to deck.renamed, where
  // READAMOD finds them.
  read(has(lists::loads), readingLoads, READLOAD, loadCasesRead, model.LOADCASES);
  const auto readCombinations = [&](DeckModel& filled) { return READLDCOMB(filled, deck.renamed); };
  read(has(lists::combinations), readingCombinations, readCombinations, combinationsRead,
       model.LCOMBLIST);
  const auto readModifiers = [&](DeckModel& filled) { return READAMOD(filled, deck.renamed); };
  read(has(lists::stressModifiers), readingStressModifiers, readModifiers, stressModifiersRead,
       model.AMODLIST);

  readAndCount(has(lists::groupOverrides), readingGroupOverrides, READGRPOV, groupOverridesRead);
  read(has(lists::marineGrowth), readingMarineGrowth, READMGROV, marineGrowthRead, model.MGZONES);
  read(has(lists::dragInertia), readingDragInertia, READCDM, dragInertiaRead, model.CDMTABLE);
  read(has(lists::nonStructural), readingNonStructural, READDUMMY, nonStructuralRead,
       model.DUMMYLIST);
  read(has(lists::windShields), readingWindShields, READWINSHL, windShieldsRead, model.WSZONES);
  read(has(lists::areas), readingAreas, READAREA, areasRead, model.AREALIST);
  return readers.status();
}

// Decks in kilograms have the modulus in thousands of kg/cm2; others count in millions.
void nameSoftMaterials(const DeckModel& model) {
  // Roughly 10,000 kg/cm2. Steel written in millions, as 2.1, is taken for 2,100 kg/cm2 or about
  // 206 N/mm2 and falls below; written as 2,100 it gives about 206,000 N/mm2. A modulus of 0 isn't
  // called soft.
  constexpr float softest = 1000;  // N/mm2
  const auto isSoft = [](const auto& group) {
    return group.youngsModulus > 0 && group.youngsModulus < softest;
  };
  if (model.units.stressName != "kg/cm2" || (std::ranges::none_of(model.GROUPLIST, isSoft) &&
                                             std::ranges::none_of(model.PGRUPLIST, isSoft))) {
    return;
  }
  nameLeftOut(Output::log, {"Warning: GRUP, PGRUP or PLATE cards have a Young's modulus below "
                            "10,000 kg/cm2. It is read in thousands of kg/cm2: steel has 2,100."});
}

}  // namespace

int READSACS(DeckModel& MODEL) {
  SortedDeck deck;
  if (const int status = sortCards(MODEL, deck); status != 0) return status;
  if (deck.hasRenamed) reportRenamed("load case", deck.renamed.changed());
  PRESCANJOIN();
  if (const int status = settleUnits(MODEL, deck); status != 0) return status;
  const int status = runReaders(MODEL, deck);
  // Only a negative status ends the work here. A positive one lets the remarks below follow and
  // goes to the caller at the end.
  if (status < 0) return status;
  nameSoftMaterials(MODEL);
  if (!deck.hasShearDeformation && has(lists::members)) {
    put(Output::log,
        "Warning: Without SD on the OPTIONS card (columns 23 and 24) SACS has no shear "
        "deformation. The model has it: short members are softer.");
  }
  // Has to wait for the readers: LCSEL cards can name combinations and wave positions, too, and
  // these are known only from the filled model.
  tellMissingCases(MODEL, deck.renamed);
  nameUnusedColumns();
  return status;
}

int READPASS2(DeckModel& MODEL) {
  // A Readers of its own, so the status returned tells of the member overrides alone.
  Readers readers;
  int count = 0;
  readers.run(
      has(lists::memberOverrides), messages::readingMemberOverrides,
      [&] { return READMEMOV(MODEL, count); }, messages::memberOverridesRead,
      [&] { return count; });
  return readers.status();
}

}  // namespace quandel::deck
