/*
 * Stores materials, real constants and beam or shell sections from their commands. MP, UIMP and
 * MPDATA differ in where their fields stand, so each fills a PropertyLine and leaves the decision
 * about the label to storeProperty. Real constants may come in several lines that add to one set.
 * Section commands depend on order: APSECT makes a section current, and APSECD and APSECO then
 * change that section in the store directly.
 */
#include "converters/ansys/read/property_commands.h"

#include <algorithm>
#include <span>
#include <utility>

#include "converters/ansys/material_store.h"
#include "converters/ansys/read/command_replies.h"
#include "converters/ansys/read/command_table.h"
#include "converters/ansys/read/reading_state.h"
#include "converters/ansys/real_constant_store.h"
#include "foundation/messages/message_library.h"

namespace quandel {

// --- materials ----------------------------------------------------------------------------------

namespace {

// The command names the line when it is refused, the handler when the store fails. The six values
// are the most that one line brings, from a typed MPDATA, and readValues does not check this limit
// itself.
struct PropertyLine {
  std::string_view command, handler;
  std::string_view label;
  int material = 0;
  int start = 1;  // the place of the first value
  std::array<float, 6> values{};
  int valueCount = 0;
  bool areCoefficients = false;  // of a polynomial of the temperature, not a value for each one
};

void readValues(AnsysNumbers& numbers, int first, int last, PropertyLine& line) {
  for (int field = first; field <= last; ++field) {
    line.values[line.valueCount++] = numbers.real(field);
  }
}

// Answers commandError when the property changes with the temperature: the first value is taken.
int tellTemperatures(const PropertyLine& line, float first) {
  // For coefficients a constant property has zeros behind the first: 210,0,0 is constant. For
  // values at temperatures it repeats the first: 210,210 is constant, while 210,0 is not.
  const float same = line.areCoefficients ? 0.0F : first;
  // On a line that starts at place 1 the first value is the reference itself and is left out. On a
  // later line each value is compared. At least one value must have been read, or subspan(1) would
  // reach past the end.
  const auto further =
      std::span(line.values).first(line.valueCount).subspan(line.start > 1 ? 0 : 1);
  if (std::ranges::all_of(further, [&](float value) { return value == same; })) return 0;
  say(asLost(0), "Temperature dependence of $$$$$$ is not converted, material $$$$$$$$$$",
      line.label, line.material);
  return commandError;
}

// Poisson's ratios across the thickness of a shell, which no element needs.
bool isWithoutUse(std::string_view label) { return label == "PRYZ" || label == "PRXZ"; }

// Of heat, electricity, magnetism, fluids and contact, and names that Workbench gives materials.
bool isNotStructural(std::string_view label) {
  constexpr std::string_view labels[] = {
      "BVIS", "C",    "CREF", "CSAT", "CVH",  "DXX",  "DYY",  "DZZ",  "EMIS", "ENTH",
      "HF",   "KXX",  "KYY",  "KZZ",  "LSSM", "LSST", "MGXX", "MGYY", "MGZZ", "MU",
      "MURX", "MURY", "MURZ", "PERX", "PERY", "PERZ", "QRAT", "RSVX", "RSVY", "RSVZ",
      "SBKX", "SBKY", "SBKZ", "SONC", "VISC", "UMID", "UVID"};
  return std::ranges::find(labels, label) != std::end(labels);
}

// The order of the checks decides what is told. Labels without use and those that aren't
// structural are sorted out before the numbers are looked at, so an unreadable thermal value
// raises no error. An unknown label is told before a bad number.
int storeProperty(const PropertyLine& line, const AnsysNumbers& numbers) {
  if (isWithoutUse(line.label)) return 0;
  // The reference temperature is kept apart by material, not in a slot of the material record.
  if (line.label == "REFT" && numbers.legal) {
    ANSREAD.temperatures.ofMaterial[line.material] = line.values[0];
    return 0;
  }
  if (isNotStructural(line.label)) {
    // exchange sets the flag and answers its old value, so the message comes once however many
    // such properties follow.
    if (!std::exchange(ANSREAD.toldOtherProperties, true)) {
      say(asHarmless, {"Thermal, electric and magnetic properties of materials are passed over,",
                       "and so are names that other programs gave them."});
    }
    return 0;
  }
  const auto label = std::ranges::find(materialLabels, line.label);
  if (label == materialLabels.end()) {
    say(asError, "Illegal material label $$$$$$ used!!", line.label);
    return commandError;
  }
  if (!numbers.legal || line.material < 1) return refuseCommand(line.command);
  const int place = label - materialLabels.begin();
  // A line that starts behind place 1 continues a property whose slot already has a name. Its
  // values are only compared with the stored first one and never replace it. Without an earlier
  // line, its own first value is stored.
  if (const AnsysMaterial* const stored = FMATRC(line.material);
      line.start > 1 && stored != nullptr && !stored->slots[place].name.empty()) {
    return tellTemperatures(line, stored->slots[place].values[0]);  // values of a line before
  }
  // The slot index counts from 0, the store's argument from 1.
  const int status = storedBy(line.handler, "Error in UMATRC called from $$$$$$ !!",
                              UMATRC(line.material, line.label, line.values, place + 1));
  return status != 0 ? status : tellTemperatures(line, line.values[0]);
}

}  // namespace

int APMISO(int, const AnsysFields& FIELDS) {
  if (FIELDS.count() < 4) return 0;
  AnsysNumbers numbers(FIELDS);
  PropertyLine line{.command = "MP", .handler = "APMISO", .label = firstLetters(FIELDS[2])};
  line.areCoefficients = true;
  line.material = numbers.integer(3, 1);
  // Fields 4 to 8 hold up to five coefficients, beginning with the constant one.
  readValues(numbers, 4, std::min(FIELDS.count(), 8), line);
  return storeProperty(line, numbers);
}

int APUIMP(int, const AnsysFields& FIELDS) {
  constexpr int properties = 3;
  int result = 0;
  // Label i stands in field 3 + i and its value three fields further on: the second label is in
  // field 4, its value in field 7.
  for (int i = 0; i < properties; ++i) {
    if (FIELDS[3 + i].empty()) continue;
    // Made anew for each property, so that one unreadable value refuses its own property and not
    // the ones after it. The last failure is what the command answers.
    AnsysNumbers numbers(FIELDS);
    PropertyLine line{.command = "UIMP", .handler = "APUIMP", .label = firstLetters(FIELDS[3 + i])};
    line.material = numbers.integer(2, 1);
    readValues(numbers, 6 + i, 6 + i, line);
    const int status = storeProperty(line, numbers);
    if (status != 0) result = status;
  }
  return result;
}

int APMATD(int, const AnsysFields& FIELDS) {
  // A marked line has its label, material, start and values two fields later: values begin at
  // field 7 instead of 5.
  const int further = isReleaseMark(FIELDS[2]) ? 2 : 0;  // fields: the mark and a length
  if (FIELDS.count() < 5 + further) return 0;
  AnsysNumbers numbers(FIELDS);
  PropertyLine line{
      .command = "MPDATA", .handler = "APMATD", .label = firstLetters(FIELDS[2 + further])};
  line.material = numbers.integer(3 + further);
  line.start = numbers.integer(4 + further, 1);
  int last = std::min(FIELDS.count(), further > 0 ? 9 : 10);
  // The length tells how many values there are: the others on the line only fill it.
  if (const int length = further > 0 ? numbers.integer(3) : 0; length >= line.start) {
    // With start 4 and length 5, only places 4 and 5 are real, so last is 7 + 1 = 8 and field 9 is
    // left out. A length below the start is not used.
    last = std::min(last, 7 + (length - line.start));
  }
  readValues(numbers, 5 + further, last, line);
  return storeProperty(line, numbers);
}

// --- real constants -----------------------------------------------------------------------------

int APREAL(int, const AnsysFields& FIELDS) {
  if (FIELDS.count() < 2) return refuseCommand("R");
  AnsysNumbers numbers(FIELDS);
  if (!isReleaseMark(FIELDS[2])) {
    const int number = numbers.integer(2);
    if (!numbers.legal) return refuseCommand("R");
    // Typed sets are not read: the number is needed only to tell which one is lost.
    say(asLost(0),
        {"This R command has an invalid CD syntax.", "The data of real constant $$$$$$ are lost."},
        number);
    return commandError;
  }
  constexpr int firstValue = 6, mostFields = 8;
  if (FIELDS.count() < firstValue || FIELDS.count() > mostFields) return refuseCommand("R");
  if (FIELDS[4] != "LOC") {
    say(asLost(0), "R command has unknown data type $$$$$$", FIELDS[4]);
    return commandError;
  }
  RealConstantSet set;
  // A blank number becomes -1 and is refused below, while 0 is a legal set number.
  set.number = numbers.integer(3, -1);
  set.kind = readRealConstants;
  set.code = readSetCode;
  // Lines of one set follow each other, so the values stored so far are the base for this line.
  if (const RealConstantSet* const stored = GRCREC(set.number, set.kind)) {
    set.values = stored->values;
  }
  const int start = numbers.integer(5);
  const int last = FIELDS.count();
  // The sum is the place of the last value: start 4 with values in fields 6 to 8 gives 4 + 8 - 6 =
  // 6. Testing it before the resize keeps a wild start from asking for a huge set.
  if (!numbers.legal || set.number < 0 || start < 1 ||
      start + last - firstValue > usualRealConstants) {
    return refuseCommand("R");
  }
  std::size_t place = start - 1;
  // Never shrinks the set, so a line for places 1 to 3 that comes again keeps places 4 and up.
  // Places that no line has given are 0.
  set.values.resize(std::max(set.values.size(), place + (last - 5)));
  for (int field = firstValue; field <= last; ++field) set.values[place++] = numbers.real(field);
  // Asked a second time, because the values were read after the first test.
  if (!numbers.legal) return refuseCommand("R");
  // Kept for the message, since the set is moved away in the next call.
  const int number = set.number;
  const int status = URCREC(std::move(set));
  if (status != 0) {
    say(asHarmless, "Error in call to URCREC of real constant $$$$$$", number);
  }
  return status;
}

// --- beam sections ------------------------------------------------------------------------------

namespace {

// Pipes and shells are known by the type alone, whatever the subtype says. The others go by the
// subtype, and plainSet is the answer for one that isn't in the table.
int sectionCode(std::string_view type, std::string_view subtype) {
  constexpr std::pair<std::string_view, int> codes[] = {
      {"I", sectionI},          {"L", sectionL},
      {"CHAN", sectionChannel}, {"CTUB", sectionPipe},
      {"HREC", sectionBox},     {"QUAD", sectionBar},
      {"T", sectionT},          {"RECT", sectionRectangle},
  };
  if (type == "PIPE") return sectionOfPipe;
  if (type == "SHEL") return sectionOfShell;
  const auto found =
      std::ranges::find(codes, firstLetters(subtype), &std::pair<std::string_view, int>::first);
  return found == std::end(codes) ? int{plainSet} : found->second;
}

// Looks at the first character alone and expects capitals. It tells a word from a number such as
// 1.5 or -2.
bool isWord(std::string_view text) { return !text.empty() && text[0] >= 'A' && text[0] <= 'Z'; }

}  // namespace

// Null means that the error has been told, so callers just return commandError.
RealConstantSet* currentSection(std::string_view handler) {
  if (GCURSC() == 0) {
    say(asError, "Error in $$$$$$$: No current section", handler);
    return nullptr;
  }
  RealConstantSet* const section = GRCREC(GCURSC(), readSection);
  if (section == nullptr) say(asError, "Error in GRCREC called from $$$$$$ !!", handler);
  return section;
}

// The layer is collected first and added as a whole, so an unreadable number leaves the section
// without half a layer.
bool addLayer(RealConstantSet& section, AnsysNumbers& numbers, int field) {
  std::array<float, valuesOfLayer> layer{};
  for (float& value : layer) value = numbers.real(field++);
  if (numbers.legal) section.values.insert(section.values.end(), layer.begin(), layer.end());
  return numbers.legal;
}

int APSECT(int, const AnsysFields& FIELDS) {
  // Comes before any return, so that after a refused SECTYPE the data lines find no current
  // section and can't change the one defined before.
  SCURSC(0);
  if (FIELDS.count() < 3) return 0;
  AnsysNumbers numbers(FIELDS);
  RealConstantSet section;
  section.number = numbers.integer(2);
  if (section.number == 0) {
    // Number 0 asks for a free one: the search begins behind the highest number that GMXSCN tells
    // and passes over numbers that sections have already.
    section.number = GMXSCN() + 1;
    while (GRCREC(section.number, readSection) != nullptr) ++section.number;
  }
  if (!numbers.legal || section.number < 1) return refuseCommand("SECTYPE");
  const std::string_view type = firstLetters(FIELDS[3]), subtype = FIELDS[4];
  section.kind = readSection;
  section.code = sectionCode(type, subtype);
  section.name = FIELDS[5];
  const bool isSupported = section.code != plainSet;
  if (!isSupported) {
    say(asError, "Unsupported section type used $$$$$$ !!", subtype.empty() ? type : subtype);
  }
  const int number = section.number;
  // The old record is replaced as a whole, so layers and offsets of the earlier definition don't
  // mix with the new ones.
  if (RealConstantSet* const stored = GRCREC(number, readSection)) {
    *stored = std::move(section);  // defined anew
  } else if (const int status = storedBy("APSECT", "Error in PRCREC called from $$$$$$ !!",
                                         PRCREC(std::move(section)));
             status != 0) {
    return status;
  }
  // An unsupported section becomes current too, although the command answers an error. Its SECDATA
  // and SECOFFSET lines then have a section to go to and raise no further error about a missing
  // one.
  SCURSC(number);
  return isSupported ? 0 : commandError;
}

int APSECD(int, const AnsysFields& FIELDS) {
  if (FIELDS.count() < 2) return 0;
  RealConstantSet* const section = currentSection("APSECD");
  if (section == nullptr) return commandError;
  AnsysNumbers numbers(FIELDS);
  // Each SECDATA line of a shell adds one layer, so the order of the lines is the order of the
  // layers. For other sections a line replaces the values given before.
  if (section->code == sectionOfShell) {
    return addLayer(*section, numbers, 2) ? 0 : refuseCommand("SECDATA");
  }
  std::vector<float> values;
  for (int field = 2; field <= FIELDS.count(); ++field) values.push_back(numbers.real(field));
  if (!numbers.legal) return refuseCommand("SECDATA");
  section->values = std::move(values);
  return 0;
}

namespace {

// Where a beam has its nodes: the whole word; empty: none that ANSYS knows.
std::string_view nodePlace(std::string_view word) {
  constexpr std::string_view places[] = {"USER", "ORIGIN", "CENTROID", "SHRC"};
  const auto found = std::ranges::find_if(
      places, [&](std::string_view place) { return isSameCommand(word, place); });
  return found == std::end(places) ? std::string_view{} : *found;
}

}  // namespace

int APSECO(int, const AnsysFields& FIELDS) {
  const std::string_view word = FIELDS[2], place = nodePlace(word);
  const bool movesNode = !place.empty() && place != "CENTROID";
  // A short line that moves nothing is accepted without a current section. One that does move the
  // node goes on, so that currentSection tells what is missing.
  if (FIELDS.count() < 4 && !movesNode && GCURSC() == 0) return 0;
  RealConstantSet* const section = currentSection("APSECO");
  if (section == nullptr) return commandError;
  // Offsets of a pipe stand where others have the word for the place.
  const bool hasLocation = section->code != sectionOfPipe || isWord(word);
  // With a word the offsets are in fields 3 and 4. For a pipe, the line SECOFFSET,1,2 has none, so
  // field 2 is taken and the offsets become 0, 1, 2.
  const int field = hasLocation ? 3 : 2;
  AnsysNumbers numbers(FIELDS);
  const Vector3 offsets{0, numbers.real(field), numbers.real(field + 1)};
  if (!numbers.legal) return refuseCommand("SECOFFSET");
  const bool isOfBeam = section->code != sectionOfShell;
  // Only beams are held to the known places. A shell's word is stored as it was given, and an
  // empty word passes for both.
  if (isOfBeam && hasLocation && !word.empty() && place.empty()) {
    say(asLost(0), "SECOFFSET command has unknown location {}", word);
    return commandError;
  }
  // Reached after the checks, so a refused command leaves the text and offsets of the section as
  // they were. Offsets of a pipe without a word count as USER.
  section->offsetText = !hasLocation ? "USER" : isOfBeam ? place : word;
  section->offsets = offsets;
  return 0;
}

}  // namespace quandel
