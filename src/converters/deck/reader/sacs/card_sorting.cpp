#include "converters/deck/reader/sacs/card_sorting.h"

#include <string_view>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/reader_steps.h"
#include "converters/deck/reader/sacs/area_dummy_reader.h"
#include "converters/deck/reader/sacs/combination_reader.h"
#include "converters/deck/reader/sacs/deck_cards.h"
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

// The members of joints that became one with another hang on that one.
void moveToFinalJoints(DeckModel& model) {
  for (Member& member : model.MEMBERLIST) {
    for (int end = 0; end < 2; ++end) {
      member.deckEnd[end] = finalJoint(model, member.deckEnd[end]);
      member.end[end] = model.JOINTLIST(member.deckEnd[end]).name;
    }
  }
}

void remarkOnOverrides(std::string_view remark) {
  ++DECKUNITS.NWARN;
  put(Output::log, remark);
  put(Output::log, "         See chapter 5.14 of the Guidelines document for more information.");
}

bool has(Cards kind) { return !DECKUNITS.cards(kind).empty(); }

// Each reader has the numbers of the messages before and after it.
int runReaders(DeckModel& model, const SortedDeck& deck) {
  Readers readers;
  int count = 0;
  const auto read = [&](bool wanted, int before, auto reader, int after, auto& table) {
    readers.run(
        wanted, before, [&] { return reader(model); }, after,
        [&] { return static_cast<int>(table.size()); });
  };
  const auto readAndCount = [&](bool wanted, int before, auto reader, int after) {
    readers.run(
        wanted, before, [&] { return reader(model, count); }, after, [&] { return count; });
  };

  read(has(Cards::joints), 24, READJOIN, 25, model.JOINTLIST);
  const auto readMembers = [](DeckModel& filled) {
    const int status = READMEMB(filled);
    if (status >= 0) moveToFinalJoints(filled);
    return status;
  };
  read(has(Cards::members), 26, readMembers, 27, model.MEMBERLIST);
  read(has(Cards::sections), 28, READSECT, 29, model.SECTIONLIST);

  const int sections = model.SECTIONLIST.size();
  const auto readGroups = [](DeckModel& filled) { return READGRUP(filled, COUNTGRUP()); };
  read(has(Cards::groups), 30, readGroups, 31, model.GROUPLIST);
  const int newSections = model.SECTIONLIST.size() - sections;
  if (readers.status() == 0 && newSections > 0) SACSMSG(32, newSections);

  readAndCount(has(Cards::plateGroups), 33, READPGRUP, 34);
  const int plateGroups = model.PGRUPLIST.size();
  read(has(Cards::plates), 35, READPLATE, 36, model.PLATELIST);
  const int newPlateGroups = model.PGRUPLIST.size() - plateGroups;
  if (readers.status() == 0 && newPlateGroups > 0) SACSMSG(37, newPlateGroups);

  read(deck.hasLoadData, 38, READLOAD, 39, model.LOADCASES);
  const auto readCombinations = [&](DeckModel& filled) { return READLDCOMB(filled, deck.renamed); };
  read(model.LCOMBFOUND, 40, readCombinations, 41, model.LCOMBLIST);
  const auto readModifiers = [&](DeckModel& filled) { return READAMOD(filled, deck.renamed); };
  read(has(Cards::stressModifiers), 113, readModifiers, 114, model.AMODLIST);

  readAndCount(deck.hasGroupOverrides, 42, READGRPOV, 90);
  if (readers.status() == 0 && deck.overridesBeforeLoads) {
    remarkOnOverrides("Warning: Load case specific GRPOV card(s) detected and skipped.");
  }
  read(has(Cards::marineGrowth), 79, READMGROV, 80, model.MGZONES);
  read(has(Cards::dragInertia), 87, READCDM, 88, model.CDMTABLE);
  read(has(Cards::nonStructural), 122, READDUMMY, 123, model.DUMMYLIST);
  read(has(Cards::windShields), 137, READWINSHL, 138, model.WSZONES);
  read(has(Cards::areas), 140, READAREA, 141, model.AREALIST);
  return readers.status();
}

}  // namespace

int READSACS(DeckModel& MODEL) {
  SortedDeck deck;
  if (const int status = sortCards(MODEL, deck); status != 0) return status;
  if (deck.hasRenamed) reportRenamedCases(deck.renamed);
  PRESCANJOIN();
  if (const int status = settleUnits(MODEL, deck); status != 0) return status;
  return runReaders(MODEL, deck);
}

int READPASS2(DeckModel& MODEL) {
  const SortedOverrides overrides = sortMemberOverrides();
  Readers readers;
  int count = 0;
  readers.run(
      overrides.found, 83, [&] { return READMEMOV(MODEL, count); }, 84, [&] { return count; });
  if (readers.status() == 0 && overrides.foundBeforeLoads) {
    remarkOnOverrides("Warning: Load case specific MEMOV card(s) detected and skipped.");
  }
  return readers.status();
}

}  // namespace quandel::deck
