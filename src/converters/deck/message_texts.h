// message_texts.h: the messages of the deck converter, by name.
#pragma once
#include <array>
#include <string_view>

#include "foundation/messages/message_library.h"

namespace quandel::deck {

// What goes into the fields of a message. A full stop behind a field would be taken for its decimal
// point: it stands as "{}" in the text, and is filled in.
enum class Filling { nothing, number, text, textAndStop };

// Constants of this type are inline, so a message is one object in the whole program, and the unit
// tables in deck_units.cpp can keep its address. Lines not given in the braces are string views
// without data, while a line of blanks has data and is written; a fourth line would not compile.
// Filling holds for the whole message, and no message has more than one field.
struct Message {
  MessageMeaning meaning;
  Filling filling;
  std::array<std::string_view, 3> lines;  // those without data are not written
};

// It names what was left out. The conversion counts that, and ends with the sum.
inline constexpr MessageMeaning asLoss = asLost(0, asError);

namespace messages {

// clang-format off
inline constexpr Message openingFailed{asError, Filling::nothing, {{"Error occured when opening files."}}};
inline constexpr Message mixedUnits{asError, Filling::nothing, {{"Mixing of English and SI units not supported"}}};
// Lines that begin with " - " name a step of the work. Steps can write such a line just before it
// runs the step, and writes none once an earlier step has failed, so the last one shown tells how
// far the conversion came.
inline constexpr Message sortingMaterials{asText, Filling::nothing, {{" - Sorting materials "}}};
inline constexpr Message calculatingAxes{asText, Filling::nothing, {{" - Calculating beam local axes "}}};
inline constexpr Message checkingLoads{asText, Filling::nothing, {{" - Checking loads "}}};
inline constexpr Message dividingMembers{asText, Filling::nothing, {{" - Subdividing segmented members "}}};
// One sentence over two lines: the second makes no sense alone, so their order must stay.
inline constexpr Message unsupportedUnitPair{asError, Filling::nothing, {{"Non-supported combination of length and force units has", "been selected, see documentation for available alternatives."}}};
inline constexpr Message writingJoints{asText, Filling::nothing, {{" - Writing joints"}}};
inline constexpr Message writingMembers{asText, Filling::nothing, {{" - Writing members"}}};
inline constexpr Message writingAxes{asText, Filling::nothing, {{" - Writing beam local axes"}}};
inline constexpr Message writingSections{asText, Filling::nothing, {{" - Writing beam properties"}}};
inline constexpr Message writingThicknesses{asText, Filling::nothing, {{" - Writing plate properties"}}};
inline constexpr Message writingMaterials{asText, Filling::nothing, {{" - Writing material properties"}}};
inline constexpr Message writingOffsets{asText, Filling::nothing, {{" - Writing beam eccentricities"}}};
inline constexpr Message writingReleases{asText, Filling::nothing, {{" - Writing member end releases"}}};
inline constexpr Message writingSupports{asText, Filling::nothing, {{" - Writing boundary conditions"}}};
inline constexpr Message writingLoads{asText, Filling::nothing, {{" - Writing loads"}}};
inline constexpr Message buildingCombinations{asText, Filling::nothing, {{" - Building load combinations"}}};
// Two blanks, not an empty array: a message without a line that has data would write nothing.
inline constexpr Message emptyLine{asText, Filling::nothing, {{"  "}}};
// Uses all three lines. The sentence breaks inside "unprocessed data", with a blank on both sides
// of the break, and the last line leaves a gap.
inline constexpr Message rememberCheckFile{asText, Filling::nothing, {{" Remember to inspect your check file for unprocessed ", " data and/or warnings", "   "}}};
inline constexpr Message conversionFinished{asText, Filling::nothing, {{" Conversion Finished !"}}};
inline constexpr Message differentUnits{asError, Filling::nothing, {{" Error: Different units defined on LDOPT & OPTIONS cards.", " Program cannot handle this."}}};
inline constexpr Message unitsNotGiven{asError, Filling::nothing, {{" Error: Neither LDOPT nor OPTIONS defined"}}};
// The messages about reading a kind of card come in pairs, one for the start and one for the end,
// which carries the count if it has a field.
inline constexpr Message readingJoints{asText, Filling::nothing, {{"      Reading joints"}}};
// The six $ signs are the places of the number, enough for counts up to 999999.
inline constexpr Message jointsRead{asText, Filling::number, {{"      Finished reading $$$$$$ joints"}}};
inline constexpr Message readingMembers{asText, Filling::nothing, {{"      Reading members"}}};
inline constexpr Message membersRead{asText, Filling::number, {{"      Finished reading $$$$$$ members"}}};
inline constexpr Message readingSections{asText, Filling::nothing, {{"      Reading sections"}}};
inline constexpr Message sectionsRead{asText, Filling::number, {{"      Finished reading $$$$$$ sections"}}};
inline constexpr Message readingGroups{asText, Filling::nothing, {{"      Reading grups"}}};
inline constexpr Message groupsRead{asText, Filling::number, {{"      Finished reading $$$$$$ grups"}}};
// Like thicknessesAdded, this counts what was newly defined and not cards read, so it has no
// partner that announces a start.
inline constexpr Message tubesAdded{asText, Filling::number, {{"      $$$$$$ new pipe sections defined"}}};
inline constexpr Message readingPlateGroups{asText, Filling::nothing, {{"      Reading plate grups"}}};
inline constexpr Message plateGroupsRead{asText, Filling::number, {{"      Finished reading $$$$$$ plate grups"}}};
inline constexpr Message readingPlates{asText, Filling::nothing, {{"      Reading plates"}}};
inline constexpr Message platesRead{asText, Filling::number, {{"      Finished reading $$$$$$ plates"}}};
inline constexpr Message thicknessesAdded{asText, Filling::number, {{"      $$$$$$ new plate thicknesses defined"}}};
inline constexpr Message readingLoads{asText, Filling::nothing, {{"      Reading loads"}}};
inline constexpr Message loadCasesRead{asText, Filling::number, {{"      Finished reading $$$$$$ load cases"}}};
inline constexpr Message readingCombinations{asText, Filling::nothing, {{"      Reading load combinations"}}};
inline constexpr Message combinationsRead{asText, Filling::number, {{"      Finished reading $$$$$$ load combinations"}}};
inline constexpr Message readingGroupOverrides{asText, Filling::nothing, {{"      Reading grup overrides"}}};
// The text has no field, unlike groupOverridesRead, which reports the same stage with a count.
inline constexpr Message strucadGroupOverridesRead{asText, Filling::nothing, {{"     Finished reading grup overrides"}}};
inline constexpr Message groupOfMemberNotFound{asError, Filling::text, {{" Error: GRUP NOT FOUND FOR MEMBER , $$$$$$$$$$$$ "}}};
inline constexpr Message tooManyDivisionJoints{asError, Filling::nothing, {{" Max number of joints exceeded during segmentation.", " Segmentation process aborted !"}}};
inline constexpr Message tooManyDivisionMembers{asError, Filling::nothing, {{" Max number of beams exceeded during segmentation.", " Segmentation process aborted !"}}};
inline constexpr Message crestNotUnderstood{asError, Filling::nothing, {{"Error: Crest position not understood. "}}};
// Marked asHarmless, so the neglected releases are not among the losses, which are the messages
// marked asLoss.
inline constexpr Message wrongReleases{asHarmless, Filling::number, {{"Erroneous end releases for element $$$$$$$", "Releases neglected"}}};
// The word behind NOT FOUND tells this apart from groupNotFoundForSection, whose text is otherwise
// the same.
inline constexpr Message groupNotFoundForElement{asError, Filling::text, {{" Error: GRUP NOT FOUND WRITMEM, $$$$$$$$ "}}};
inline constexpr Message groupNotFoundForSection{asError, Filling::text, {{" Error: GRUP NOT FOUND WRITSECT, $$$$$$$$ "}}};
inline constexpr Message unknownSectionKind{asError, Filling::text, {{" Error: SECTYP $$$$$$$$ not understood"}}};
inline constexpr Message jointNotFound{asError, Filling::text, {{" Error: node $$$$$$$$, coordinates not found"}}};
// The errors about a scratch file name the kind of card but not the card itself: they have no
// field, so a caller can add no value.
inline constexpr Message badCombination{asError, Filling::nothing, {{" Error: Reading LDCOMB from scratch file"}}};
inline constexpr Message loadsNotReadBack{asError, Filling::nothing, {{" Error: READING FEM LOADS FAILED"}}};
// The text says warning, but the meaning is asLoss, built from asError: the override has no group
// to go to, so it enters the sum of what was left out.
inline constexpr Message groupOfOverrideNotFound{asLoss, Filling::text, {{"Warning: GRPOV found for $$$$$$$$ but no such GRUP found"}}};
inline constexpr Message badGroupOverride{asError, Filling::nothing, {{" Error: Reading GRPOV from scratch file"}}};
inline constexpr Message badGroup{asError, Filling::nothing, {{" Error: Reading GRUP from scratch file"}}};
// The number is the limit, not the count of cards found, so the text stays right when the limit is
// changed. The same goes for the other messages about exceeded limits that have a field.
inline constexpr Message tooManyJoints{asError, Filling::number, {{" Error: Max number of JOINT cards ( $$$$$$ )   exceeded.", " Conversion failed !"}}};
inline constexpr Message badJoint{asError, Filling::nothing, {{" Error: Reading JOINT from scratch file"}}};
// Five places, one less than for joints, take limits up to 99999; DeckModel sizes its load cases
// by mostLoadCases.
inline constexpr Message tooManyLoadCases{asError, Filling::number, {{"Maximum number of allowed LOADCN cards ( $$$$$ ) exceeded"}}};
inline constexpr Message badLoad{asError, Filling::nothing, {{" Error: Reading LOAD from scratch file"}}};
inline constexpr Message tooManyMembers{asError, Filling::number, {{" Error: Max number of MEMBER cards ( $$$$$$ ) exceeded.", " Conversion failed !"}}};
inline constexpr Message badMember{asError, Filling::nothing, {{" Error: Reading MEMBER from scratch file"}}};
inline constexpr Message badPlateGroup{asError, Filling::nothing, {{" Error: Reading PGRUP from scratch file"}}};
inline constexpr Message tooManyPlates{asError, Filling::number, {{" Error: Max number of plates ( $$$$$$ ) exceeded.", " Conversion failed !"}}};
inline constexpr Message badPlate{asError, Filling::nothing, {{" Error: Reading PLATE from scratch file"}}};
inline constexpr Message badSection{asError, Filling::nothing, {{" Error: Reading SECT from scratch file"}}};
// The field holds the joint numbers of the member as one text, and "{}" right behind it is where
// the full stop goes, so the line ends as a sentence.
inline constexpr Message noMemberForLoad{asLoss, Filling::textAndStop, {{" Warning: No member match found for this load with member joint numbers $$$$$$$$$$$$$$$${}"}}};
inline constexpr Message unsupportedUnits{asError, Filling::nothing, {{" Unit specification not supported by converter."}}};
inline constexpr Message writingSets{asText, Filling::nothing, {{" - Writing sets of members"}}};
inline constexpr Message writingCombinations{asText, Filling::nothing, {{" - Writing load combinations"}}};
inline constexpr Message tooManyCombinations{asError, Filling::number, {{" Error: Max number of load combinations ($$$$$$)  exceeded.", " Conversion failed !"}}};
// This limits the basic loads inside one combination, where tooManyCombinations limits how many
// combinations there are.
inline constexpr Message tooManyComponents{asError, Filling::number, {{" Error: Max number of basic loads within a load  combination ( $$$$$$ ) exceeded.", " Conversion failed !"}}};
inline constexpr Message combinationOfCombinations{asError, Filling::nothing, {{"Error: Cannot handle recursive load combinations", "        Recommend to use Import as load combinations  option"}}};
// By its text a special character becomes _, so the name changes and nothing is reported as left
// out: asHarmless, not a loss.
inline constexpr Message specialCharacters{asHarmless, Filling::text, {{"Warning: $$$$$$$$$$$$ contains special characters that will be replaced by _ in Velto"}}};
// By its text 12A becomes _12A: the name grows by one character, where specialCharacters keeps its
// length.
inline constexpr Message startsWithDigit{asHarmless, Filling::text, {{"Warning: $$$$$$$$$$$$ starts with an integer that will be prepended with _ in Velto"}}};
inline constexpr Message readingMarineGrowth{asText, Filling::nothing, {{"      Reading marine growth overrides"}}};
inline constexpr Message marineGrowthRead{asText, Filling::number, {{"      Finished reading $$$$$$ marine growth overrides"}}};
inline constexpr Message badMarineGrowth{asError, Filling::nothing, {{" Error: Reading MGROV from scratch file"}}};
inline constexpr Message writingMarineGrowth{asText, Filling::nothing, {{" - Writing marine growth data"}}};
inline constexpr Message readingMemberOverrides{asText, Filling::nothing, {{"      Reading hydrodynamic member overrides"}}};
inline constexpr Message memberOverridesRead{asText, Filling::number, {{"      Finished reading $$$$$$ hydrodynamic member overrides"}}};
// The pair of joints identifies the member, so both go into one field. Without that member the
// override has nothing to apply to and counts as a loss.
inline constexpr Message memberOfOverrideNotFound{asLoss, Filling::text, {{"Warning: MEMOV found for node pair $$$$$$$$$$$ but no such MEMB found"}}};
inline constexpr Message badMemberOverride{asError, Filling::nothing, {{" Error: Reading MEMOV from scratch file"}}};
inline constexpr Message readingDragInertia{asText, Filling::nothing, {{"      Reading drag and inertia coefficients"}}};
inline constexpr Message dragInertiaRead{asText, Filling::number, {{"      Finished reading $$$$$$ drag and inertia coefficients"}}};
inline constexpr Message writingDragInertia{asText, Filling::nothing, {{" - Writing drag and inertia coeff lines data"}}};
inline constexpr Message groupOverridesRead{asText, Filling::number, {{"     Finished reading $$$$$$ grup overrides"}}};
inline constexpr Message tooManyMaterials{asError, Filling::number, {{" Max nmb. of materials ($$$$$$) exceeded.", " Conversion aborted !"}}};
// The one number may be that of a member or of a plate; the text does not tell which. It also
// tells what replaces the material, so it must change together with that rule.
inline constexpr Message materialNotFound{asError, Filling::number, {{" Material not found for member/plate ($$$$$$).", " First material assigned."}}};
inline constexpr Message writingConcepts{asText, Filling::nothing, {{" - Writing concepts"}}};
// This gives the sum alone; for the single members the text sends the user to the check file.
inline constexpr Message membersRemoved{asHarmless, Filling::number, {{" Warning: $$$$$$ member(s) removed (see CHK-file)"}}};
inline constexpr Message unprocessedGroupOverrides{asLoss, Filling::number, {{" Warning: $$$$$$ cases of unprocessed data on the GRPOV cards"}}};
inline constexpr Message tooManyLoads{asError, Filling::number, {{"Maximum number of allowed LOAD cards ( $$$$$ ) exceeded"}}};
inline constexpr Message tooManyAllowedMaterials{asError, Filling::number, {{"Maximum number of allowed materials ( $$$$$ ) exceeded"}}};
inline constexpr Message wishbonesDetected{asHarmless, Filling::number, {{" Info: $$$$$$ wishbone elements detected"}}};
// Here "{}" is the place of the text itself, not of a full stop: a path has no fixed length, so a
// $ field would not suit it. The stop comes with textAndStop alone.
inline constexpr Message noSacsFile{asError, Filling::text, {{"SACS input file does not exist.", "Looked for {}"}}};
inline constexpr Message readingSacs{asText, Filling::nothing, {{" Reading SACS input"}}};
inline constexpr Message sacsRead{asText, Filling::nothing, {{" Finished reading SACS input, now:"}}};
inline constexpr Message unknownUnits{asError, Filling::nothing, {{" Error: SACS units not currently handled"}}};
// Shared by the rows "MN" and "ME" of the unit table, so it cannot tell which of the two force
// units applies. The second line, a single blank, leaves a gap before what follows.
inline constexpr Message metricSacsDeck{asText, Filling::nothing, {{" SACS model in Metric units to be converted", " "}}};
inline constexpr Message englishSacsDeck{asText, Filling::nothing, {{" SACS model in English units to be converted", " "}}};
inline constexpr Message readingSacsAgain{asText, Filling::nothing, {{" Reading SACS input - 2nd pass"}}};
inline constexpr Message sacsReadAgain{asText, Filling::nothing, {{" Finished reading SACS input - 2nd pass, now:"}}};
// Text goes on behind the stop: with a group ABC the line reads "GRUP ABC. Beams with no section
// property may be created.", apart from blanks that fill the field.
inline constexpr Message noTaperedSection{asLoss, Filling::textAndStop, {{" Warning: No tapered section could be defined for GRUP $$$$$${} Beams with no section property may be created."}}};
// The milder outcome of the same failure: by the text there is a section to use, but not the
// tapered one, and so it still counts as a loss.
inline constexpr Message existingSectionUsed{asLoss, Filling::textAndStop, {{" Warning: No tapered section could be defined for GRUP $$$$$${} Existing section used."}}};
inline constexpr Message tooManyCurrents{asError, Filling::number, {{"Maximum number of allowed CURR cards ( $$$$$ ) exceeded"}}};
inline constexpr Message readingStressModifiers{asText, Filling::nothing, {{"      Reading allowable stress modifiers"}}};
inline constexpr Message stressModifiersRead{asText, Filling::number, {{"      Finished reading $$$$$$ allowable stress modifiers"}}};
inline constexpr Message badStressModifier{asError, Filling::nothing, {{" Error: Reading AMOD from scratch file"}}};
// One text for two causes, a step size of zero or a number of steps of zero; the load case is
// named, the cause is not.
inline constexpr Message noWaveSteps{asHarmless, Filling::textAndStop, {{"Warning: Zero value for step size/no.of steps value in LOADCN $$$$$$${}"}}};
// The limit holds within one load case, so a deck may have more WIND cards in all.
inline constexpr Message tooManyWindsOfCase{asError, Filling::number, {{"Maximum number of allowed WIND cards within one loading condition ( $$$$$ ) exceeded"}}};
// Three messages tell what becomes of odd wind cards. Other codes and cards without a velocity are
// skipped and count as losses, here and in windWithoutVelocity; a blank code is kept as nearly
// constant wind, so blankWindCode is harmless.
inline constexpr Message unsupportedWind{asLoss, Filling::textAndStop, {{"Warning: WIND data according to other than API 21st Edition, AP07 through AP13, ABS2 or No Height Variation found and skipped in LOADCN $$$$$$${}"}}};
inline constexpr Message tooManySeastates{asError, Filling::number, {{"Maximum number of allowed SEA cards ( $$$$$ ) exceeded"}}};
inline constexpr Message readingNonStructural{asText, Filling::nothing, {{"      Reading connected non-structural sets"}}};
inline constexpr Message nonStructuralRead{asText, Filling::number, {{"      Finished reading $$$$$$ connected non-structural sets"}}};
inline constexpr Message tooManyDummyCards{asError, Filling::number, {{"Maximum number of allowed DUMMY cards ( $$$$$ ) exceeded"}}};
// Three kinds of card share this message, so it names them all.
inline constexpr Message badNonStructural{asError, Filling::nothing, {{" Error: Reading DUMMY/KEEP/DELETE from scratch file"}}};
inline constexpr Message tooManyKeptJoints{asError, Filling::number, {{"Maximum number of allowed non-structural boundary joints ( $$$$$ ) exceeded"}}};
inline constexpr Message tooManyDeletedJoints{asError, Filling::number, {{"Maximum number of allowed non-structural definition members ( $$$$$ ) exceeded"}}};
inline constexpr Message writingNonStructural{asText, Filling::nothing, {{" - Writing connected non-structural sets"}}};
inline constexpr Message tooManyBoundaryJoints{asError, Filling::number, {{"Maximum total number of non-structural boundary joints ( $$$$$ ) exceeded"}}};
// The joint goes in as text, though the field looks like those of the limits around it: what is
// put in depends on Filling, not on the $ signs.
inline constexpr Message boundaryJointNotFound{asError, Filling::text, {{"Node corresponding to non-structural boundary joint $$$$$ not found"}}};
inline constexpr Message blankWindCode{asHarmless, Filling::textAndStop, {{"Warning: WIND data with blank Height Variation field found and made approximately constant with height in LOADCN $$$$$$${}"}}};
inline constexpr Message writingAirDrag{asText, Filling::nothing, {{" - Writing air drag coefficient data"}}};
// A missing group is a loss, while an undefined section kind in sectionNotFoundForAirDrag is
// harmless: the two differ in meaning, not just in text.
inline constexpr Message groupNotFoundForAirDrag{asLoss, Filling::text, {{" Warning: GRUP NOT FOUND - WRITAIRDRAG, $$$$$$$$ "}}};
inline constexpr Message sectionNotFoundForAirDrag{asHarmless, Filling::text, {{" Warning: SECTYP NOT DEFINED - WRITAIRDRAG, $$$$$$$ "}}};
// Two places, so the limit shown can be 99 at most.
inline constexpr Message tooManyWindShields{asError, Filling::number, {{"Maximum number of allowed wind shield zones ( $$ ) exceeded"}}};
inline constexpr Message badWindShield{asError, Filling::nothing, {{" Error: Reading WINSHL card from scratch file"}}};
inline constexpr Message readingWindShields{asText, Filling::nothing, {{"      Reading wind shield card(s)"}}};
inline constexpr Message windShieldsRead{asText, Filling::number, {{"      Finished reading $$$ wind shield card(s)"}}};
// The field takes the index of the plate, a number, and not a name. The plate is skipped, hence a
// loss.
inline constexpr Message degeneratePlate{asLoss, Filling::number, {{"Warning: PLATE with index $$$$$ is degenerate and skipped"}}};
inline constexpr Message readingAreas{asText, Filling::nothing, {{"      Reading area card(s)"}}};
inline constexpr Message areasRead{asText, Filling::number, {{"      Finished reading $$$ area card(s)"}}};
inline constexpr Message badArea{asError, Filling::nothing, {{" Error: Reading AREA from scratch file"}}};
inline constexpr Message tooManyAreas{asError, Filling::number, {{"Maximum number of allowed AREA cards ( $$$$$ ) exceeded"}}};
inline constexpr Message tooManyAreaJoints{asError, Filling::number, {{"Maximum total number of area distribution joints ( $$$$$ ) exceeded"}}};
// Four places, enough for a limit up to 9999.
inline constexpr Message tooManySegments{asError, Filling::number, {{"Maximum number of member segments ( $$$$ ) exceeded"}}};
inline constexpr Message unprocessedMemberOverrides{asLoss, Filling::number, {{" Warning: $$$$$$ cases of unprocessed data on the MEMOV cards"}}};
inline constexpr Message tooManyDepths{asError, Filling::number, {{"Maximum number of allowed DPTH cards ( $$$$$ ) exceeded"}}};
inline constexpr Message writingDirectionSets{asText, Filling::nothing, {{" - Writing directional hydro coefficient data"}}};
// The second line names the file that may lack combinations. The name is part of the text here and
// does not follow a change made where the file is written.
inline constexpr Message tooManyLoadConditions{asError, Filling::number, {{"Error: Max number of load conditions ($$$$$$)  exceeded.", "The load combination file (sacstmp_CMB.JS) may be  incomplete."}}};
inline constexpr Message windWithoutVelocity{asLoss, Filling::textAndStop, {{"Warning: WIND card with no Velocity but Pressure data found and skipped in LOADCN $$$$$$${}"}}};
inline constexpr Message badDragInertia{asError, Filling::nothing, {{" Error: Reading CDM from scratch file"}}};
inline constexpr Message writingGroundSprings{asText, Filling::nothing, {{" - Writing spring to ground"}}};
// Both cone messages are alike up to the stop; the sentence behind it tells whether the first or
// the last segment is meant.
inline constexpr Message coneAtFirstSegment{asHarmless, Filling::textAndStop, {{"Warning: Non-supported use of CON for GRUP $$$$$${} Cone defined at first segment or whole member."}}};
inline constexpr Message coneAtLastSegment{asHarmless, Filling::textAndStop, {{"Warning: Non-supported use of CON for GRUP $$$$$${} Cone defined at last member segment."}}};
inline constexpr Message badLdopt{asError, Filling::nothing, {{" Error reading LDOPT card.", " Program cannot handle this format."}}};
inline constexpr Message badOptions{asError, Filling::nothing, {{" Error reading OPTION card.", " Program cannot handle this format."}}};
// The tube is named in the field; by the text its dent data are left out, hence asLoss.
inline constexpr Message dentedTube{asLoss, Filling::text, {{"Warning: $$$$$$$$$$$$ is a dented tubular, all dent info will be skipped"}}};
inline constexpr Message noStrucadFile{asError, Filling::text, {{"StruCAD*3D input file does not exist.", "Looked for {}"}}};
inline constexpr Message readingStrucad{asText, Filling::nothing, {{" Reading StruCAD*3D input"}}};
inline constexpr Message strucadRead{asText, Filling::nothing, {{" Finished reading StruCAD*3D input, now:"}}};
// The deck messages from here on are reached through the pointers in strucadSystems, so dropping
// or renaming one breaks that table.
inline constexpr Message metricStrucadDeck{asText, Filling::nothing, {{" StruCAD*3D model in Metric units to be converted", " "}}};
inline constexpr Message usStrucadDeck{asText, Filling::nothing, {{" StruCAD*3D model in U.S. units to be converted", " "}}};
inline constexpr Message siStrucadDeck{asText, Filling::nothing, {{" StruCAD*3D model in SI units to be converted", " "}}};
// clang-format on

}  // namespace messages
}  // namespace quandel::deck
