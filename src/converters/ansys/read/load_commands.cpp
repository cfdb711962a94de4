/*
 * Turns the split fields of the support, force, beam load, pressure, acceleration and local system
 * commands into stored records. A handler reads its numbers through AnsysNumbers, whose legal flag
 * gathers the failures, and passes the values to a storing call, for loads under ANSREAD.loadStep.
 * It returns 0 on success and another status otherwise. Where values continue on the next line,
 * that line is taken from the unit before the numbers are judged, so that a refused command does
 * not leave it behind to be read as a command.
 */
#include "converters/ansys/read/load_commands.h"

#include <algorithm>
#include <array>
#include <string>

#include "converters/ansys/read/command_replies.h"
#include "converters/ansys/read/command_table.h"
#include "converters/ansys/read/load_stores.h"
#include "converters/ansys/read/reading_state.h"
#include "foundation/messages/message_library.h"
#include "platform/card_fields.h"
#include "platform/record_files.h"

namespace quandel {

// --- supports and node loads --------------------------------------------------------------------

namespace {

using FreedomLabels = std::array<std::string_view, 6>;

// From 1; 0: no such label.
int codeOf(std::string_view label, const FreedomLabels& labels) {
  // The whole label has to match; UY sits at index 1 and gives 2.
  const auto found = std::ranges::find(labels, label);
  return found == labels.end() ? 0 : found - labels.begin() + 1;
}

}  // namespace

// Stores the support of the first node and first label even when a range, further labels or an
// imaginary part are lost, and then returns commandError, so the record and the error exist side
// by side. An unknown label ends it before anything is stored.
int APBNBC(int, const AnsysFields& FIELDS) {
  constexpr FreedomLabels labels{"UX", "UY", "UZ", "ROTX", "ROTY", "ROTZ"};
  if (FIELDS.count() < 3) return refuseCommand("D");
  AnsysNumbers numbers(FIELDS);
  const int node = numbers.integer(2);
  const FourValues values{numbers.real(4), numbers.real(5), 0, 0};
  const int endNode = numbers.integer(6), increment = numbers.integer(7);
  if (!numbers.legal || node < 1) return refuseCommand("D");

  int result = 0;
  if (values[1] != 0) {
    say(asLost(0),
        {"D command for node $$$$$$$$ contains an imaginary DOF value.", "This is not handled."},
        node);
    result = commandError;
  }
  // An end node that is not beyond the first adds no nodes: node 12 with end node 12 passes
  // silently, and an increment alone is merely mentioned. Only a higher end node loses something.
  if (endNode > node || increment != 0) {
    say(endNode > node ? asLost(0) : asHarmless,
        {"D command for node $$$$$$$$ defines constraints for a",
         "range of nodes. This is not handled."},
        node);
    if (endNode > node) result = commandError;
  }
  if (FIELDS.count() >= 8) {
    say(asLost(0),
        {"D command for node $$$$$$$$ defines constraints for",
         "additional degrees of freedom. This is not handled."},
        node);
    result = commandError;
  }
  const bool isForAll = FIELDS[3] == "ALL";
  const int code = codeOf(FIELDS[3], labels);
  if (code == 0 && !isForAll) {
    say(asLost(0), "D command has unknown degree of freedom $$$$$$", FIELDS[3]);
    return commandError;
  }
  // A single label runs the loop once, ALL from 1 to 6. A failing call ends it, and the labels
  // stored before it stay.
  for (int i = isForAll ? 1 : code; i <= (isForAll ? 6 : code); ++i) {
    const int status = storedBy("APBNBC", "Error in UDOFRC called from $$$$$$ !!",
                                UDOFRC(ANSREAD.loadStep, node, values, i));
    if (status != 0) return status;
  }
  return result;
}

int APBNLO(int, const AnsysFields& FIELDS) {
  constexpr FreedomLabels labels{"FX", "FY", "FZ", "MX", "MY", "MZ"};
  if (FIELDS.count() < 4) return refuseCommand("F");
  AnsysNumbers numbers(FIELDS);
  const int node = numbers.integer(2);
  const float value = numbers.real(4), imaginary = numbers.real(5);
  const int endNode = numbers.integer(6);
  if (!numbers.legal || node < 1) return refuseCommand("F");
  if (FIELDS.count() >= 6) {
    say(endNode > node ? asLost(0) : asHarmless,
        {"F command for node $$$$$$$$ defines force values for a",
         "range of nodes. This is not handled."},
        node);
  }
  const int code = codeOf(FIELDS[3], labels);
  if (code == 0) {
    say(asLost(0), "F command has unknown force $$$$$$", FIELDS[3]);
    return commandError;
  }
  const int status =
      storedBy("APBNLO", "Error in UNLORC called from $$$$$$ !!",
               UNLORC(ANSREAD.loadStep, node, value, imaginary, code, imaginary != 0));
  // The force on the first node is kept, yet a higher end node still has to count as an error. A
  // failure of the storing call comes first.
  return status == 0 && endNode > node ? commandError : status;
}

int APFCUM(int, const AnsysFields& FIELDS) {
  AnsysNumbers factors(FIELDS);
  // Blank factors default to 1. The single flag below can't hold a scaled sum or replacement, so
  // other factors refuse the command.
  const bool areWhole = factors.real(3, 1) == 1 && factors.real(4, 1) == 1 && factors.legal;
  const bool isAdded = FIELDS[2] == "ADD";
  if (!areWhole || !(isAdded || FIELDS[2].empty() || firstLetters(FIELDS[2]) == "REPL")) {
    return refuseCommand("FCUM");
  }
  ANSREAD.areForcesAdded = isAdded;
  return 0;
}

// Forgets only what belongs to the current load step: FE the loads, INER the accelerations, ALL or
// a blank both. The flags record that it happened.
int APLCLR(int, const AnsysFields& FIELDS) {
  const bool isAll = FIELDS[2] == "ALL" || FIELDS[2].empty();
  if (isAll || FIELDS[2] == "FE") {
    forgetLoads(ANSREAD.loadStep);
    ANSREAD.areLoadsForgotten = true;
  }
  if (isAll || firstLetters(FIELDS[2]) == "INER") {
    forgetAccelerations(ANSREAD.loadStep);
    ANSREAD.areAccelerationsForgotten = true;
  }
  return 0;
}

// --- beam loads and pressures -------------------------------------------------------------------

namespace {

// The line behind a command with a release mark: four numbers of 16 columns, or of others with
// blanks between them. False: told.
bool readFourValues(int unit, FourValues& values) {
  std::string line;
  const auto refuse = [&](std::string_view text, int status) {
    say(asError, {text, "when reading line:", "{}"}, status, line);
    return false;
  };
  int status = readLine(unit, line);
  if (status != ioSuccess) return refuse("ERROR in external file READ = $$$$$$$$", status);

  AnsysFields words;
  words.split(line, ' ');
  // Exactly four words are read freely, whatever their columns. Numbers that fill their 16 columns
  // can touch: -1.23456789E+010-2.34567890E-001 is one word, the count falls short, and the
  // columns decide.
  if (words.filled() == static_cast<int>(values.size())) {
    AnsysNumbers numbers(words);
    std::size_t place = 0;
    for (int i = 1; i <= words.count(); ++i) {
      if (!words[i].empty()) values[place++] = numbers.real(i);
    }
    status = numbers.legal ? ioSuccess : ioInputConversion;
  } else {
    CardFields card(line);
    card.reals(1, 16, values);
    // The four fields end at column 64, so anything behind them makes the line illegal.
    if (!card.isBlank(65, line.size())) card.refuse(65, 80);
    status = card.status();
  }
  return status == ioSuccess || refuse("ERROR in internal file READ = $$$$$$$$", status);
}

// The pressures at the corners of a face. The first one stands for the others when all of them are
// blank.
FourValues cornerValues(AnsysNumbers& numbers, const AnsysFields& fields, int field) {
  const float first = numbers.real(field);
  // 5 alone gives 5, 5, 5, 5, but 5,,6 gives 5, 0, 6, 0: one further filled corner is enough for
  // the blank ones to become 0. A written 0 counts as filled.
  const bool isAlone =
      fields[field + 1].empty() && fields[field + 2].empty() && fields[field + 3].empty();
  const float blank = isAlone ? first : 0;
  return {first, numbers.real(field + 1, blank), numbers.real(field + 2, blank),
          numbers.real(field + 3, blank)};
}

}  // namespace

int APBELO(int UNIT, const AnsysFields& FIELDS) {
  if (FIELDS.count() < 5) return refuseCommand("SFBEAM");
  AnsysNumbers numbers(FIELDS);
  const int element = numbers.integer(2), loadKey = numbers.integer(3, 1);
  // With a release mark the values are on the next line, so the offsets move up from fields 9 and
  // 10 to 6 and 7.
  const bool isOnNextLine = isReleaseMark(FIELDS[5]);
  const int offsetField = isOnNextLine ? 6 : 9;
  const std::array<float, 2> offsets{numbers.real(offsetField), numbers.real(offsetField + 1)};
  FourValues values{};
  if (!isOnNextLine) {
    const float first = numbers.real(5);
    // A blank second value takes the first, so 10 alone gives 10, 10, 0, 0.
    values = {first, numbers.real(6, first), numbers.real(7), numbers.real(8)};
  } else if (!readFourValues(UNIT, values)) {
    return commandError;
  }
  if (!numbers.legal || element < 1) return refuseCommand("SFBEAM");
  if (firstLetters(FIELDS[4]) != "PRES") {
    // Zeros of another load type lose nothing, so they pass without an error.
    if (values == FourValues{}) return 0;
    say(asLost(0), "SFBEAM command has unknown surface load on beam type $$$$$$", FIELDS[4]);
    return commandError;
  }
  // A second offset of -1 marks a point load; the field behind the offsets makes them ratios.
  const bool isRatio = numbers.integer(offsetField + 2) != 0 && offsets != decltype(offsets){};
  if (isRatio || offsets[1] == -1) {
    say(asLost(0),
        {"SFBEAM command for element $$$$$$$$ has a point load or relative offsets.",
         "This is not handled."},
        element);
    return commandError;
  }
  return storedBy("APBELO", "Error in USLORC called from $$$$$$ !!",
                  USLBRC(ANSREAD.loadStep, element, values, loadKey, offsets));
}

int APBEUS(int UNIT, const AnsysFields& FIELDS) {
  constexpr int imaginaryValues = 2;
  if (FIELDS.count() < 6) return refuseCommand("SFE");
  AnsysNumbers numbers(FIELDS);
  const int element = numbers.integer(2), face = numbers.integer(3, 1);
  const int valueKey = numbers.integer(5);
  FourValues values{};
  if (!isReleaseMark(FIELDS[6])) {
    values = cornerValues(numbers, FIELDS, 6);
  } else if (!readFourValues(UNIT, values)) {
    return commandError;
  }
  if (!numbers.legal || element < 1) return refuseCommand("SFE");
  if (firstLetters(FIELDS[4]) != "PRES") {
    if (values == FourValues{}) return 0;
    say(asLost(0), "SFE command has unknown surface load type $$$$$$", FIELDS[4]);
    return commandError;
  }
  if (valueKey == imaginaryValues) {
    say(asLost(0),
        {"SFE command for element $$$$$$$$ contains imaginary values.", "This is not handled."},
        element);
    return commandError;
  }
  return storedBy("APBEUS", "Error in USLORC called from $$$$$$ !!",
                  USLORC(ANSREAD.loadStep, element, values, face));
}

// --- accelerations and local coordinate systems -------------------------------------------------

int APBRAC(int, const AnsysFields& FIELDS) {
  struct Kind {
    std::string_view command, name;  // as it is refused
    AnsysAccelerationKind kind;
    int fewestFields;
  };
  constexpr Kind kinds[] = {{"ACEL", "ACCEL", linearAcceleration, 2},
                            {"CGLOC", "CGLOC", centreOfRotation, 2},
                            {"DOMEGA", "DOMEGA", angularAcceleration, 3}};
  const auto kind = std::ranges::find(kinds, FIELDS[1], &Kind::command);
  if (kind == std::end(kinds)) {
    say(asLost(0), "Command $$$$$$$$ not supported", FIELDS[1]);
    return commandError;
  }
  AnsysNumbers numbers(FIELDS);
  // given() also counts blank fields, unlike count(): acel,,, passes and sets zeros, while acel
  // alone is refused.
  const Vector3 vector{numbers.real(2), numbers.real(3), numbers.real(4)};
  // Blank components are 0, also when all are.
  if (FIELDS.given() < kind->fewestFields || !numbers.legal) return refuseCommand(kind->name);
  // The three numbers go in twice and the kind tells where they land: CGLOC in the location, the
  // other two in the vectors.
  return storedBy("APBRAC", "Error in UACCRC called from $$$$$$ !!",
                  UACCRC(ANSREAD.loadStep, vector, vector, kind->kind));
}

int APLOCD(int, const AnsysFields& FIELDS) {
  constexpr std::array<std::string_view, 3> labels{"LOC", "ANG", "PRM"};
  // Without the mark the line is in a syntax that isn't read here. LOCAL also makes its system the
  // active one, so the system of later nodes is set to unknown.
  if (!isReleaseMark(FIELDS[2])) {
    say(asError, "Only the LOCAL,R5.0 syntax is supported!!");
    ANSREAD.nodeSystem = AnsysReadingState::unknownSystem;
    return commandError;
  }
  const auto label = std::ranges::find(labels, FIELDS[3]);
  if (label == labels.end()) {
    say(asError, "Illegal local coordinate system label $$$$$$ used!!", FIELDS[3]);
    return commandError;
  }
  AnsysNumbers numbers(FIELDS);
  const int number = numbers.integer(4), type = numbers.integer(5);
  const std::array<float, 6> values{numbers.real(6), numbers.real(7), numbers.real(8)};
  if (FIELDS.count() < 5 || !numbers.legal) return refuseCommand("LOCAL");
  // The place of the label picks the group: LOC gives systemOrigin, ANG one more, PRM two more.
  // The order of labels therefore has to follow these constants.
  return storedBy("APLOCD", "Error in ULOCRC called from $$$$$$ !!",
                  ULOCRC(number, *label, type, values, label - labels.begin() + systemOrigin));
}

}  // namespace quandel
