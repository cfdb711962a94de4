/*
 * Translates one superelement of an old results file, whose data groups stand one behind the
 * other. RESF01 reads the first group, which gives the type and the groups that are present.
 * SUPCON then begins the working file, lets FEMREA read the Interface Files, and works through the
 * table oldGroups; skipSuperelement goes through the same table without translating. The table
 * must keep the order of the file, because the groups are read in sequence. What one group tells
 * about later ones is passed on in translation.superelement.
 */
#include <algorithm>
#include <array>
#include <iterator>

#include "cmdinput/questions.h"
#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_reader.h"
#include "operations/joined_loads.h"
#include "operations/translate/old_results.h"
#include "operations/translate/translators.h"
#include "workspace/file_choices.h"
#include "workspace/main_settings.h"
#include "workspace/selected_files.h"

namespace quandel {

// Holds the answers of TRNINP, which FEMREA uses for each superelement, and the count of replaced
// types.
TranslationMemory TRANSLATIONMEMORY;

void TRNINP() {
  TranslationMemory& memory = TRANSLATIONMEMORY;
  std::string prefix;
  GETPFX(prefix);
  // Once a question is not answered, no further one is asked and the remaining settings stay as
  // they were.
  if (!askFilePrefix(memory.prefix, prefix, "KAVEL INPUT AND LOAD INTERFACE FILE PREFIX")) return;
  // Answers count from 1, so the usual answer is FORMATTED for the model and UNFORMATTED for the
  // loads.
  const auto askForm = [](std::string& form, int usual, std::string_view prompt) {
    const std::vector<std::string> forms = {"FORMATTED", "UNFORMATTED"};
    int answer = usual;
    if (!askAlternative(answer, usual, prompt, forms)) return false;
    form = forms[answer - 1];
    return true;
  };
  if (askForm(memory.modelForm, 1, "FORMAT OF KAVEL INPUT INTERFACE FILE"))
    (void)askForm(memory.loadForm, 2, "FORMAT OF KAVEL LOAD INTERFACE FILE");
}

// --- the groups of a block ------------------------------------------------------------------

namespace {

enum class Words { Integers, Reals };

struct OldGroup {
  int number;
  // Needed even when translate is null, since integers and reals are passed over by different
  // calls of the reader.
  Words words;
  int (*translate)(Translation&);  // null: nothing in it is of use
};
// In the order of the file, behind data group 1.
constexpr OldGroup oldGroups[] = {
    {2, Words::Integers, RESF02},  {3, Words::Integers, RESF03},  {4, Words::Integers, RESF04},
    {5, Words::Integers, RESF05},  {6, Words::Integers, RESF06},  {7, Words::Reals, RESF07},
    {8, Words::Reals, nullptr},  // RESF08 must know the superelement
    {9, Words::Integers, RESF09},  {10, Words::Integers, RESF10}, {11, Words::Reals, RESF11},
    {12, Words::Integers, RESF12}, {13, Words::Reals, RESF13},    {14, Words::Reals, RESF14},
    {15, Words::Reals, RESF15},    {16, Words::Reals, RESF16},    {17, Words::Integers, nullptr},
    {18, Words::Reals, nullptr},   {19, Words::Reals, RESF19},    {20, Words::Reals, RESF20},
    {30, Words::Reals, RESF30},    {32, Words::Reals, nullptr},   {33, Words::Reals, nullptr},
    {34, Words::Reals, nullptr},   {35, Words::Reals, RESF35},    {36, Words::Reals, RESF36},
};

// Group 1 is not in the table because RESF01 reads it ahead of the others.
bool isOldGroup(int number) {
  return number == 1 ||
         std::ranges::find(oldGroups, number, &OldGroup::number) != std::end(oldGroups);
}

template <class Word>
int readPast(Translation& translation, int group) {
  // The hierarchy group is tested first, so its number is not used as an index into presentGroups.
  const bool isPresent = group == hierarchyGroup || translation.superelement.presentGroups[group];
  // An absent group has no words in the file; beginning it would meet the next one.
  if (!isPresent) {
    say(asText, "DATA GROUP $$ IS NOT PRESENT.", group);
    return 0;
  }
  GroupWords<Word> words(translation, group);
  return words.isEmpty() ? words.end("IS EMPTY.") : words.skipRest("IS IGNORED.");
}

int readPast(Translation& translation, const OldGroup& group) {
  return group.words == Words::Integers ? RESIDU(translation, group.number)
                                        : RESRDU(translation, group.number);
}

// A type from 1 on; one that is none gets the next free number, and the user is told.
int legalType(int type) {
  if (type >= 1) {
    say(asText, {" ", "SUPERELEMENT TYPE $$$$$$$ WAS FOUND ON OLD RESULTS FILE."}, type);
    return type;
  }
  say(asText, " ");
  // The count outlasts the superelement, so two illegal types in different blocks get different
  // numbers.
  const int replacement = ++TRANSLATIONMEMORY.replacedTypes;
  say(asNews,
      {"WARNING: ERROR ON OLD RESULTS FILE:", "         ILLEGAL SUPERELEMENT TYPE DETECTED.",
       "         TYPE NO. FOUND       : $$$$$$$", "         TYPE NO. IS RESET TO : $$$$$$$", " "},
      type, replacement);
  return replacement;
}

// Gives the superelement its type and the next index among those of the same type.
void placeInHierarchy(Translation& translation, int reference) {
  // RESF01 must have set the type before this.
  const int type = translation.superelement.type;
  int index = 1;
  (void)forEachRecord<HIERARCH>(
      [&](const HIERARCH& other) {  // the superelement's own is read below
        // Others of the same type with indices 1 and 3 give 4, and none gives 1. The superelement
        // itself is left out, or its own old index could raise the new one.
        if (other.reference != reference && other.type == type)
          index = std::max(index, other.index + 1);
      });
  say(asText, {"SUPERELEMENT IS GIVEN INDEX NO: $$$$$$$", " "}, index);

  const Record* found = translation.find("HIERARCH", {reference});
  if (found == nullptr) {
    translation.refuse(1, "SUPERELEMENT " + std::to_string(reference) + " IS NOT KNOWN.");
    return;
  }
  auto superelement = recordAs<HIERARCH>(*found);
  superelement.type = type;
  superelement.index = index;
  // Only type and index change; level, parent and subordinates stay as RESF00 made them.
  translation.rewrite(reference, superelement);
}

}  // namespace

int RESIDU(Translation& TRANSLATION, int IGROUP) { return readPast<int>(TRANSLATION, IGROUP); }
int RESRDU(Translation& TRANSLATION, int IGROUP) { return readPast<float>(TRANSLATION, IGROUP); }

// RESF01 must have read the first group of the block, as the marks of the groups present come from
// it.
int skipSuperelement(Translation& translation) {
  for (const OldGroup& group : oldGroups) {
    if (readPast(translation, group) != 0) return translationEnded;
  }
  return 0;
}

int RESF01(Translation& TRANSLATION, int IHREF, int& IEND) {
  // Clears the marks, counts and element numbers of the superelement before; RESF04 appends to
  // that list and relies on finding it empty.
  TRANSLATION.superelement = {};
  TranslatedSuperelement& superelement = TRANSLATION.superelement;
  IntegerGroup words(TRANSLATION, 1);
  words.skip(1);
  // A list with its length in front: the length is read first, then as many words are passed.
  words.skip(words.count(1));
  const int type = words.next();
  words.skip(1);
  IEND = words.next();
  if (!words) return translationEnded;
  // At the end of the file the type is not used and no place in the hierarchy is changed. The rest
  // of the group is not read.
  if (IEND == endOfOldFile) return 0;
  words.skip(2);
  superelement.type = legalType(type);
  placeInHierarchy(TRANSLATION, IHREF);
  // Groups are given in pairs of a number and a word that is passed over. Numbers of 0 or less
  // name no group.
  while (words.left() > 0) {
    const int group = words.next();
    words.skip(1);
    if (group <= 0) continue;
    // Only numbers of the table may be marked: SUPCON would not read any other group, and the next
    // one would be looked for in the wrong place.
    if (!isOldGroup(group))
      return words.refuse("DATA GROUP " + std::to_string(group) + " IS NOT KNOWN.");
    superelement.presentGroups[group] = true;
  }
  return words.end("IS TRANSLATED.");
}

// FEMREA also calls this to drop a file that was read in part. The hierarchy must be kept, since
// RESF01 has already entered type and index there. IDENT comes after the working file is in use,
// and FEMREA takes the type from it.
void beginSuperelement(Translation& translation) {
  releaseWorkingFile(Unsaved::Forget, Hierarchy::Keep);
  useWorkingFile("SUPCON");
  translation.store("IDENT", {4, 1, float(translation.superelement.type), 0});
  WRDATE();
}

int SUPCON(Translation& TRANSLATION, int IHREF, int& IEND) {
  if (RESF01(TRANSLATION, IHREF, IEND) != 0) return translationEnded;
  // The end of the file is no failure: the answer is 0, and the caller must look at IEND.
  if (IEND == endOfOldFile) return 0;
  beginSuperelement(TRANSLATION);
  int type = 0, filesRead = 0;
  // The Interface Files come before the groups, which then check or skip what the model has
  // already brought.
  if (FEMREA(TRANSLATION, type, filesRead) != 0) return translationEnded;
  TRANSLATION.superelement.hasModel = filesRead > 0;

  for (const OldGroup& group : oldGroups) {
    if (!TRANSLATION.superelement.presentGroups[group.number]) continue;
    int status = 0;
    // RESF08 needs the reference too and so does not fit the function type of the table.
    if (group.number == 8) {
      status = RESF08(TRANSLATION, IHREF);
    } else if (group.translate == nullptr) {
      status = readPast(TRANSLATION, group);
    } else {
      status = group.translate(TRANSLATION);
    }
    // A translation may have ended although the group answered 0, so both are tested.
    if (status != 0 || TRANSLATION.hasEnded()) return translationEnded;
  }
  // Asked after all groups, when the working file is complete.
  TRANSLATION.mayHaveLoads = TRANSLATION.mayHaveLoads || hasLoads();
  // The type is taken from IDENT, which the model Interface File may have replaced.
  if (const Record* identification = TRANSLATION.find("IDENT", {1}))
    say(asText, "SUPERELEMENT TYPE $$$$$$$$ IS TRANSLATED.", recordAs<IDENT>(*identification).type);
  return TRANSLATION.status();
}

// Keeps counts that later groups depend on: RESF10 reads as many entries as beamEntries says.
int RESF02(Translation& TRANSLATION) {
  IntegerGroup words(TRANSLATION, 2);
  TranslatedSuperelement& superelement = TRANSLATION.superelement;
  words.skip(1);
  superelement.stressEntries = words.next();
  words.skip(1);
  superelement.beamEntries = words.next();
  words.skip(7);
  superelement.combinations = words.next();
  superelement.loadCases = words.next();
  return words.skipRest("IS TRANSLATED.");
}

}  // namespace quandel
