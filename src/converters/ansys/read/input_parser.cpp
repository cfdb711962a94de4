/*
 * Turns the lines of an ANSYS input into calls of handlers, which fill the stores of the model and
 * its loads. ANPARS() makes an InputParse for one file; its run() reads a line, has ANPDIR()
 * classify and split it, follows directives and slash commands itself and gives commands to
 * handleCommand(), which finds the handler by the whole name of the word. Much of the rest decides
 * how a line that is not converted is told: as harmless, or as a loss to the model. ANSREAD
 * carries what outlasts a line, such as temperatures and the node system.
 */
#include "converters/ansys/read/input_parser.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "cmdinput/interrupt_check.h"
#include "converters/ansys/element_types.h"
#include "converters/ansys/growable_store.h"
#include "converters/ansys/material_store.h"
#include "converters/ansys/read/blocked_data.h"
#include "converters/ansys/read/command_replies.h"
#include "converters/ansys/read/command_table.h"
#include "converters/ansys/read/current_element.h"
#include "converters/ansys/read/load_commands.h"
#include "converters/ansys/read/load_stores.h"
#include "converters/ansys/read/node_and_element_commands.h"
#include "converters/ansys/read/property_commands.h"
#include "converters/ansys/read/reading_state.h"
#include "converters/ansys/read/selected_components.h"
#include "converters/ansys/shared_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/number_text.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "platform/record_files.h"

namespace quandel {

// --- fields -------------------------------------------------------------------------------------

void AnsysFields::split(std::string_view text, char separator) {
  // The text is copied and changed before it is split, because the fields are views into line_: a
  // later assignment to it could leave them dangling.
  line_.assign(text);
  for (char& c : line_) {
    if (c >= 'a' && c <= 'z') c = static_cast<char>(c - 'a' + 'A');
    if (c == '\t') c = ' ';
  }
  fields_.clear();
  count_ = filled_ = 0;
  std::string_view rest = line_;
  // What stands behind the hundredth field is dropped. "N,,5," gives four fields, with a count_ of
  // 3 and a filled_ of 2; an empty text gives one empty field, so that setFirst() has something to
  // set.
  while (static_cast<int>(fields_.size()) < maximumFields) {
    const std::size_t end = rest.find(separator);
    fields_.push_back(trimmedBoth(rest.substr(0, end)));
    if (!fields_.back().empty()) {
      count_ = static_cast<int>(fields_.size());
      ++filled_;
    }
    if (end == rest.npos) return;
    rest.remove_prefix(end + 1);
  }
}

namespace {

bool isDigit(char c) { return c >= '0' && c <= '9'; }

// Not two numbers, nor an expression such as 1+3: a sign behind a digit begins an exponent only
// with three digits, which leave no room for its letter.
bool isOneNumber(std::string_view text) {
  if (text.find(' ') != text.npos) return false;
  // The search begins behind the first character, so that "-5" is one number. In "1E-3" a letter
  // stands before the sign, and it passes as well; "1.5-103" has three digits behind the sign and
  // passes as 1.5E-103, while "1-3" is refused.
  const std::size_t sign = text.find_first_of("+-", 1);
  if (sign == text.npos || !(isDigit(text[sign - 1]) || text[sign - 1] == '.')) return true;
  const std::string_view exponent = text.substr(sign + 1);
  return exponent.size() == 3 && std::ranges::all_of(exponent, isDigit);
}

}  // namespace

int AnsysNumbers::integer(int field, int blank) {
  const std::string_view text = fields_[field];
  if (text.empty()) return blank;
  int value = 0;
  if (isOneNumber(text) && TXTOI4(text, value) == 0) return value;
  // No method sets `legal` back to true, so a handler can read several fields and ask once behind
  // them.
  legal = false;
  return 0;
}

double AnsysNumbers::exactReal(int field) {
  // real() does the checks and clears `legal`. Its rounded value is the answer where no double can
  // be read, and also once an earlier field was illegal.
  const float nearest = real(field);
  double value = 0;
  return legal && TXTOR8(fields_[field], value) == 0 ? value : nearest;
}

float AnsysNumbers::real(int field, float blank) {
  const std::string_view text = fields_[field];
  if (text.empty()) return blank;
  float value = 0;
  if (isOneNumber(text) && TXTOR4(text, value) == 0) return value;
  legal = false;
  return 0;
}

// --- lines --------------------------------------------------------------------------------------

AnsysLineKind ANPLIN(std::string_view TEXT, AnsysFields& FIELDS) {
  // The length 3 takes the zero byte into the set; the literal alone would end at it.
  const std::size_t first = TEXT.find_first_not_of(std::string_view(" \t\0", 3));
  if (first == TEXT.npos) {
    FIELDS.split({});
    return AnsysLineKind::nothing;
  }
  const std::string_view text = TEXT.substr(first);
  switch (text.front()) {
    case '!':
      // The fields are emptied, or the caller would still see those of the line before.
      FIELDS.split({});
      return AnsysLineKind::comment;
    case '*':
      FIELDS.split(text.substr(1));
      return AnsysLineKind::directive;
    case '/':
      FIELDS.split(text.substr(1));
      return AnsysLineKind::slashCommand;
    default:
      FIELDS.split(TEXT);
      // A line of commas alone has fields, but none of them is filled.
      return FIELDS.count() == 0 ? AnsysLineKind::nothing : AnsysLineKind::command;
  }
}

AnsysLineKind ANPDIR(std::string_view LINE, AnsysFields& FIELDS) {
  const std::size_t comment = LINE.find('!');
  // A line with nothing but blanks before its "!" is handed on from the "!", so that it counts as
  // a comment and not as an empty line; "n,1 ! x" is cut to "n,1 ".
  const bool isComment = comment != LINE.npos && isBlank(LINE.substr(0, comment));
  return ANPLIN(isComment ? LINE.substr(comment) : LINE.substr(0, comment), FIELDS);
}

// --- commands -----------------------------------------------------------------------------------

namespace {

// Some key options take the bending or the membrane stiffness of a shell away, make hinges at the
// ends of a beam, or give a mass by its volume.
void tellOtherMeaning(int slot, int option, int value) {
  // The slot must be in range: both callers check it first.
  const AnsysElementType& type = declaredType(slot);
  if (value == 0 || option < type.otherMeanings.first || option > type.otherMeanings.last) return;
  say(asLost(1, asError),
      {type.properties == asMass
           ? "Masses of element type $$$$ are given by their volumes (KEYOPT $)."
       : option == 1 ? "Shells of element type $$$$ have only a part of their stiffness (KEYOPT $)."
                     : "Beams of element type $$$$ have hinges at one end (KEYOPT $).",
       "This is not handled."},
      slot, option);
}

int elementType(int, const AnsysFields& fields) {
  AnsysNumbers numbers(fields);
  const int slot = numbers.integer(2);
  // A blank type becomes -1 and is refused; with the usual 0 it would pass as a type.
  const int type = numbers.integer(3, -1);
  if (!numbers.legal || type < 0) return refuseCommand("ET");
  if (slot < 1 || slot > AnsysTypeSlots::maximum) {
    say(asError, "Element type number $$$$$$$$$$$ is not in range 1 - $$$$.", slot,
        AnsysTypeSlots::maximum);
    return commandError;
  }
  if (const int readAs = ansysElementType(type).readAs; readAs != 0) {
    say(asHarmless, "Ansys element type {} converted to Ansys element type {}", type, readAs);
  }
  ANSYSTYPES.type[slot] = type;
  // Fields 4, 5 and 6 are the options 1, 2 and 3: "ET,1,63,1,0,2" keeps 0 and 2, and option 1 is
  // only looked at for a meaning that is lost.
  ANSYSTYPES.keyOption2[slot] = numbers.integer(5);
  ANSYSTYPES.keyOption3[slot] = numbers.integer(6);
  ANSYSTYPES.keyOption10[slot] = 0;  // KEYOPT alone gives it
  ANSYSTYPES.count = std::max(ANSYSTYPES.count, slot);
  tellOtherMeaning(slot, 1, numbers.integer(4));
  return 0;
}

// KEYOP or KEYOPT: slot, number of the option, value.
int takeKeyOption(int, const AnsysFields& fields) {
  AnsysNumbers numbers(fields);
  const int slot = numbers.integer(2), option = numbers.integer(3), value = numbers.integer(4);
  if (!numbers.legal) return refuseCommand(fields[1]);
  // The slot is an index into the arrays of ANSYSTYPES from here on, so one out of range is passed
  // over, without a message.
  if (slot < 1 || slot > AnsysTypeSlots::maximum) return 0;
  tellOtherMeaning(slot, option, value);
  if (option == 2) ANSYSTYPES.keyOption2[slot] = value;
  if (option == 3) ANSYSTYPES.keyOption3[slot] = value;
  if (option == 10) ANSYSTYPES.keyOption10[slot] = value;
  return 0;
}

// "_LSNUM=  3": ANSYS begins its loadstep files with their number.
void takeLoadStep(std::string_view assignment) {
  AnsysFields sides;
  // "_LSNUM=  3" gives the sides "_LSNUM" and "3". A blank, a word or a number below 1 leaves the
  // load step as it is.
  sides.split(assignment, '=');
  AnsysNumbers numbers(sides);
  const int number = numbers.integer(2);
  if (sides[1] != "_LSNUM" || !numbers.legal || number < 1) return;
  ANSREAD.hasOwnNumber = true;
  startLoadStep(number);
}

struct ConvertedCommand {
  std::string_view word;
  AnsysHandler handler;
};
// handlerOf() searches by halving, so the words must stay in order; the assertion below stops the
// build when a new one is put in the wrong place.
constexpr ConvertedCommand convertedCommands[] = {
    {"ACEL", APBRAC},     {"CGLOC", APBRAC},   {"CM", APCOMP},     {"CMBLOCK", ANSBLK},
    {"D", APBNBC},        {"DOMEGA", APBRAC},  {"E", APEADD},      {"EBLOCK", ANSBLK},
    {"EN", APELEM},       {"ESEL", APSELE},    {"ESYS", APEATT},   {"ET", elementType},
    {"F", APBNLO},        {"FCUM", APFCUM},    {"LOCAL", APLOCD},  {"LSCLEAR", APLCLR},
    {"MAT", APEATT},      {"MP", APMISO},      {"MPDATA", APMATD}, {"N", APNODE},
    {"NBLOCK", ANSBLK},   {"NSEL", APSELE},    {"R", APREAL},      {"RLBLOCK", ANSBLK},
    {"SECBLOCK", ANSBLK}, {"SECDATA", APSECD}, {"SECNUM", APEATT}, {"SECOFFSET", APSECO},
    {"SECTYPE", APSECT},  {"SFBEAM", APBELO},  {"SFE", APBEUS},    {"UIMP", APUIMP},
};
static_assert(std::ranges::is_sorted(convertedCommands, {}, &ConvertedCommand::word));

AnsysHandler handlerOf(std::string_view word) {
  const auto found = std::ranges::lower_bound(convertedCommands, word, {}, &ConvertedCommand::word);
  return found != std::end(convertedCommands) && found->word == word ? found->handler : nullptr;
}

// The system in which nodes are typed. One that is defined with a command of its own is active.
int takeNodeSystem(int, const AnsysFields& fields) {
  AnsysNumbers numbers(fields);
  const int system = numbers.integer(2);
  // "CSYS,5" gives 5 and CSYS alone 0. A parameter in place of the number leaves the system
  // unknown, as CS and CLOCAL do.
  ANSREAD.nodeSystem =
      fields[1] == "CSYS" && numbers.legal ? system : AnsysReadingState::unknownSystem;
  return 0;
}

bool isLoad(AnsysHandler handler) {
  // Handlers are compared, not words, so ACEL, CGLOC and DOMEGA are all loads through APBRAC.
  // LSCLEAR is among them because behind a SOLVE it belongs to the next load case, like the loads
  // there.
  constexpr AnsysHandler loads[] = {APBNBC, APBNLO, APBELO, APBEUS, APBRAC, APLCLR};
  return std::ranges::find(loads, handler) != std::end(loads);
}

// Those that only say how others are meant, and are counted as not implemented.
AnsysHandler settingOf(std::string_view word) {
  if (word == "REAL" || word == "TYPE") return APEATT;
  if (word == "KEYOP" || word == "KEYOPT") return takeKeyOption;
  if (word == "CSYS" || word == "CS" || word == "CLOCAL") return takeNodeSystem;
  // NSEL and ESEL need no place here, since they have a handler in the table; the prefixes take
  // words such as NSLE and ESLN.
  const bool isSelection =
      word == "ALLSEL" || word == "CMSEL" || word.starts_with("NSL") || word.starts_with("ESL");
  return isSelection ? APSELE : nullptr;
}

bool isConverted(std::string_view word) {
  return handlerOf(word) != nullptr || settingOf(word) != nullptr;
}

// Commands that are not converted but change the model or its loads, unless all their numbers are
// 0: ANSYS writes the loads among them into every file.
constexpr std::string_view lossyCommands[] = {
    "AMESH",  "BF",         "BFA",     "BFBLOCK",  "BFE",      "BFEBLOCK",    "BFK",
    "BFL",    "BFSCALE",    "BFV",     "CDREAD",   "CE",       "CEINTF",      "CERIG",
    "CESGEN", "CGOMEGA",    "CGOMGA",  "CMACEL",   "CMDOMEGA", "CMGRP",       "CMOMEGA",
    "CP",     "CPINTF",     "CPLGEN",  "CPNGEN",   "CPSGEN",   "DA",          "DBLOCK",
    "DCGOMG", "DCUM",       "DDELE",   "DJ",       "DK",       "DL",          "DSCALE",
    "DSYM",   "EDELE",      "EGEN",    "EINTF",    "EKILL",    "EMID",        "EMODIF",
    "EMORE",  "ENDRELEASE", "ENGEN",   "ENORM",    "ENSYM",    "EORIENT",     "EREAD",
    "ESURF",  "ESYM",       "ETBLOCK", "ETCHG",    "FBLOCK",   "FDELE",       "FILL",
    "FJ",     "FK",         "FSCALE",  "FVMESH",   "INISTATE", "ISFILE",      "ISTRESS",
    "KMESH",  "LDREAD",     "LMESH",   "LSREAD",   "LSWRITE",  "M",           "MOVE",
    "MPAMOD", "MPCHG",      "MPDELE",  "NANG",     "NDELE",    "NGEN",        "NMODIF",
    "NREAD",  "NROTAT",     "NSCALE",  "NSYM",     "NUMCMP",   "NUMMRG",      "NUMSTR",
    "OMEGA",  "QUAD",       "RBE3",    "RMODIF",   "RMORE",    "SECFUNCTION", "SF",
    "SFA",    "SFCUM",      "SFDELE",  "SFEBLOCK", "SFEDELE",  "SFFUN",       "SFGRAD",
    "SFL",    "SFSCALE",    "TB",      "TRANSFER", "VMESH",    "VSWEEP"};

// The whole name of a command that is known here; else the word itself.
std::string_view wholeName(std::string_view word) {
  constexpr std::string_view settings[] = {"CLOCAL", "ALLSEL", "CMSEL"};
  constexpr std::size_t wholeLetters = 4;
  // Words of up to three letters come back as they are and have to match in full later. So does
  // KEYOPT, because handleCommand() asks for this very spelling.
  if (word.size() < wholeLetters || word == "KEYOPT") return word;
  const auto isIt = [&](std::string_view name) { return isSameCommand(word, name); };
  // Converted commands come first, so that a shortened word that fits several lists goes to its
  // handler.
  const auto converted = std::ranges::find_if(convertedCommands, isIt, &ConvertedCommand::word);
  if (converted != std::end(convertedCommands)) return converted->word;
  if (const std::string_view name = tableName(word); !name.empty()) return name;
  const auto setting = std::ranges::find_if(settings, isIt);
  if (setting != std::end(settings)) return *setting;
  const auto lossy = std::ranges::find_if(lossyCommands, isIt);
  return lossy != std::end(lossyCommands) ? *lossy : word;
}

bool isLoss(std::string_view word, const AnsysFields& fields) {
  if (word == "IRLF") {  // 1: inertia relief is an acceleration
    AnsysNumbers key(fields);
    // A parameter as the key may stand for 1, so it counts as a loss.
    return key.integer(2) > 0 || !key.legal;
  }
  // Stiffnesses and the added mass of a section, then scale factors, which ANSYS writes as 1.
  const bool isSectionControl = word == "SECCONTROL" || word == "SECCONTROLS";
  if (!isSectionControl && std::ranges::find(lossyCommands, word) == std::end(lossyCommands)) {
    return false;
  }
  if (word == "NUMSTR" && fields[2].starts_with("DEFA")) return false;  // as it is anyway
  constexpr int lastSectionControl = 5;
  const int last = isSectionControl ? std::min(fields.count(), lastSectionControl) : fields.count();
  AnsysNumbers numbers(fields);
  // One number other than 0 is enough, and so is a word or a parameter, whose value is not known
  // here: "OMEGA,0,0,0" is no loss, "OMEGA,0,0,314" and "DDELE,ALL" are.
  for (int field = 2; field <= last; ++field) {
    if (numbers.real(field) != 0 || !numbers.legal) return true;
  }
  return false;
}

// With the slash in front three letters are enough.
bool isSlashCommand(std::string_view word, std::string_view name) {
  // "/INP" and "/INPUT" both match INPUT, "/IN" is too short.
  return word.size() >= 3 && word.substr(0, 3) == name.substr(0, 3);
}

// Whether a line stands for others, which may make nodes and elements.
bool bringsOthers(AnsysLineKind kind, std::string_view word) {
  return kind == AnsysLineKind::directive
             ? word == "REPEAT" || word == "USE"
             : kind == AnsysLineKind::slashCommand && isSlashCommand(word, "INPUT");
}

// ANSYS reads no further.
bool endsInput(AnsysLineKind kind, const AnsysFields& fields) {
  return kind == AnsysLineKind::slashCommand &&
         (fields[1] == "EOF" || isSlashCommand(fields[1], "EXIT"));
}

void tellUnsupported(std::string_view word, bool isLost) {
  say(isLost ? asLost(1, asError) : asText, "Unsupported command $$$$$$$$$$ found", word);
}

// TREF, and BFUNIF or TUNIF. ANSYS writes a word for a temperature that was not given.
void takeTemperature(std::string_view word, const AnsysFields& fields) {
  const bool isReference = word == "TREF";
  if (!isReference && word != "TUNIF" && !(word == "BFUNIF" && firstLetters(fields[2]) == "TEMP"))
    return;
  AnsysNumbers numbers(fields);
  // "TREF,20" and "TUNIF,80" have their value in field 2, "BFUNIF,TEMP,80" in field 3. A word in
  // its place leaves the known temperatures as they were.
  const float temperature = numbers.real(word == "BFUNIF" ? 3 : 2);
  if (!numbers.legal) return;
  AnsysReadingState::Temperatures& known = ANSREAD.temperatures;
  (isReference ? known.reference : known.uniform.emplace()) = temperature;
  known.areNew = true;
}

void tellTemperatureLoad() {
  AnsysReadingState::Temperatures& known = ANSREAD.temperatures;
  // This runs behind the whole file, so the order of TREF, TUNIF and the materials in it does not
  // matter. The mark is cleared here, so that a later file without temperatures does not repeat
  // the message.
  if (!std::exchange(known.areNew, false)) return;
  const float uniform = known.uniform.value_or(known.reference);
  const auto isLoaded = [&](const AnsysMaterial& material) {
    // A material with a reference of its own is compared with that one: with TREF 20 and no TUNIF
    // the model is at 20, and a material whose own reference is 100 is loaded all the same.
    // Without materials TREF alone is compared.
    const auto own = known.ofMaterial.find(material.number);
    return uniform != (own == known.ofMaterial.end() ? known.reference : own->second);
  };
  if (MATDATA.count() > 0 ? std::ranges::any_of(MATDATA, isLoaded) : uniform != known.reference) {
    say(asLost(1), "The temperature of the whole model, {}, is a load that is not converted.",
        uniform);
  }
}

// The state of one pass through one file, so each file needs a new object. The marks are set as
// the lines go by; many are asked only at the end, when endWithFile() decides whether the file was
// cut off.
class InputParse {
 public:
  InputParse(int unit, AnsysFile kind) : unit_(unit), kind_(kind) {}
  int run();

 private:
  void followDirective();
  void passFurtherCommands();
  int handleCommand();  // outOfMemory, or 0
  int convert(std::string_view word, AnsysHandler handler);
  void noteSkippedCommand();
  void tellMissingFinish(MessageMeaning meaning) const;
  void endWithFile() const;
  void finish();

  int unit_;
  AnsysFile kind_;
  std::string line_;
  AnsysFields fields_;
  bool isSkipping_ = false;  // within *IF, *DO or *PREAD
  // Each of these messages is given once for a file, however many lines would cause it.
  bool toldSkipped_ = false, toldIndented_ = false, toldSolved_ = false;
  bool isSolved_ = false;        // what follows is another load case
  bool hasConverted_ = false;    // any command
  bool hasEarlyFinish_ = false;  // before any of these
  bool isFinished_ = false;
  bool isBehindOwnMasses_ = false;  // their heading is the line before
  bool isWritten_ = false;          // by a program: nobody types its forms of nodes and elements
  bool hasEndMark_ = false;         // FINISH, wherever it stands
  // ANSYS begins a loadstep file with /NOPR and closes it with /GOPR.
  bool isOpened_ = false, isClosed_ = false;
  bool isTyped_ = false;           // it has remarks, which no program writes there
  bool hasHeadOfProgram_ = false;  // but people put some into files that programs have written
  bool hasCommands_ = false;
};

int reportStatus(int status) {
  say(asError, "Error status = $$$$$$$$ detected", status);
  return status;
}

// There is no count of blocks within blocks: the first end ends them all.
void InputParse::followDirective() {
  const std::string_view word = fields_[1];
  if (word == "IF") {
    // One that leaves or jumps has no *ENDIF.
    const std::string_view action = fields_[fields_.count()];
    const bool isBlock =
        !action.starts_with(':') && action != "EXIT" && action != "CYCLE" && action != "STOP";
    // An *IF that jumps from within a skipped block must not end the skipping.
    isSkipping_ = isSkipping_ || isBlock;
  } else if (word == "DO" || word == "PREAD") {
    isSkipping_ = true;
  } else if (word == "ENDIF" || word == "ENDDO") {
    // *ELSE does not come here, so both branches of a block are skipped: no condition is
    // evaluated.
    isSkipping_ = false;
  } else if (word != "DIM" && word != "SET" && word != "ELSE" && word != "ELSEIF") {
    const bool isLost = bringsOthers(AnsysLineKind::directive, word);
    say(isLost ? asLost(1, asError) : asHarmless, {"Unknown preprocessor directive found", "{}"},
        line_);
  }
}

// A "$" separates commands on one line. Those behind the first are not converted.
void InputParse::passFurtherCommands() {
  const std::string_view line = fields_.text();
  // In the text of /COM and /TITLE a "$" separates nothing.
  if (line.find('$') == line.npos || fields_[1] == "COM" || fields_[1] == "TITLE") return;
  bool isLost = false;
  // With "ALLSEL$NSEL,ALL" the first round takes ALLSEL, which is no loss because run() still
  // hands it on; the second finds NSEL, which has a handler, and so the line is told.
  for (std::size_t begin = 0, end = 0; begin <= line.size(); begin = end + 1) {
    end = std::min(line.find('$', begin), line.size());
    AnsysFields command;
    const AnsysLineKind kind = ANPDIR(line.substr(begin, end - begin), command);
    const std::string_view word = wholeName(command[1]);
    takeTemperature(word, command);
    // The marks are taken from each part: a SOLVE behind a "$" also makes the later loads another
    // case.
    isSolved_ = isSolved_ || isSameCommand(word, "SOLVE");
    hasEndMark_ = hasEndMark_ || (word == "FINISH" && hasConverted_);
    const bool isMissed = isConverted(word) || isLoss(word, command) || bringsOthers(kind, word);
    isLost = isLost || (begin > 0 && isMissed);
  }
  if (isLost)
    say(asLost(1, asError), {"Several commands on a line are not converted:", "{}"}, line);
}

void InputParse::noteSkippedCommand() {
  if (toldSkipped_) return;
  toldSkipped_ = true;
  say(asLost(1, asError), "Commands between *IF and *ENDIF, *DO and *ENDDO are not converted.");
}

int InputParse::convert(std::string_view word, AnsysHandler handler) {
  // This is set before the handler answers, so a refused command also makes a later FINISH the
  // closing one.
  hasConverted_ = true;
  isWritten_ = isWritten_ || word == "NBLOCK" || word == "EBLOCK" ||
               ((word == "N" || word == "EN") && isReleaseMark(fields_[2]));
  // A "$" separates commands on one line.
  const bool isAlone = fields_.text().find('$') == std::string::npos;
  // A handler would take the text behind the "$" for part of its own fields, so the line is
  // refused as a whole.
  const int status = isAlone ? handler(unit_, fields_) : refuseCommand(word);
  ANCMDI(word, "IMPLEMENTED", status);
  if (status == 0) return 0;
  say(status > 0 ? asHarmless : asError,
      {status > 0 ? "Warning status = $$$$$$$$ when parsing "
                  : "Error status = $$$$$$$$ when parsing ",
       "$$$$$$$$$ command", "{}"},
      status, word, fields_.text());
  // The failure is told and counted by now; only a lack of memory ends the reading.
  return status == outOfMemory ? status : 0;
}

// What follows the first FINISH is not read. That is an error when it is part of the model.
void InputParse::finish() {
  isFinished_ = true;
  int status = 0;
  // The rest is read just to find how grave the loss is. A command that has a handler makes it an
  // error, and as nothing is worse the search stops there; others make it a warning, and FINISH
  // and parameters count for nothing.
  while (status != commandError && readLine(unit_, line_) == ioSuccess) {
    const AnsysLineKind kind = ANPDIR(line_, fields_);
    if (endsInput(kind, fields_)) break;
    if (kind == AnsysLineKind::command) fields_.setFirst(wholeName(fields_[1]));
    if (kind != AnsysLineKind::command || fields_[1] == "FINISH" || fields_[1].starts_with('_')) {
      continue;
    }
    status = handlerOf(fields_[1]) != nullptr ? commandError : commandWarning;
  }
  if (status != 0) {
    say(status == commandError ? asError : asHarmless,
        "Commands behind the first FINISH are not read.");
  }
  ANCMDI("FINISH", "IMPLEMENTED", status);
}

int InputParse::handleCommand() {
  const std::string_view word = wholeName(fields_[1]);
  // Handlers that compare FIELDS[1], as takeNodeSystem() does, need the whole name also where the
  // file has a shortened one.
  fields_.setFirst(word);
  hasCommands_ = true;
  hasEndMark_ = hasEndMark_ || (word == "FINISH" && hasConverted_);
  if (word.starts_with('_')) {  // a parameter
    takeLoadStep(word);
    return 0;
  }
  // The end of *PREAD comes without an asterisk, so it is a command and does not pass through
  // followDirective(). It has to be seen before the skipping below, which would swallow it.
  if (word.find("END") != word.npos && word.find("PREAD") != word.npos) {
    isSkipping_ = false;
    return 0;
  }
  isSolved_ = isSolved_ || isSameCommand(word, "SOLVE");
  if (isSkipping_) {
    if (handlerOf(word) != nullptr || settingOf(word) == APEATT || isLoss(word, fields_))
      noteSkippedCommand();
    return 0;
  }
  const bool isUnknownBlock = word.ends_with("BLOCK") && handlerOf(word) == nullptr;
  // The line itself is asked, since the fields have lost the blanks around them.
  const bool isIndented = isBlank(line_.substr(0, 1)) || line_.front() == '\t';
  if (!isIndented) {
    if (word == "FINISH") {
      if (hasConverted_) {
        finish();
      } else {  // files often begin with FINISH and /CLEAR
        hasEarlyFinish_ = true;
        ANCMDI(word, "IMPLEMENTED", 0);
      }
      return 0;
    }
    // Older files of WRITE have gravity in front of their point masses, which is no load.
    if (isBehindOwnMasses_ && line_ == "acel,0,0,9810") return 0;
    const AnsysHandler handler = handlerOf(word);
    // Loads behind a SOLVE would be mixed with those of the first case, so each is counted as an
    // error; nodes and elements still go to their handlers.
    if (isSolved_ && isLoad(handler)) {
      if (!std::exchange(toldSolved_, true)) {
        say(asError, "Loads behind the first SOLVE are not read.");
      }
      ANCMDI(word, "IMPLEMENTED", commandError);
      return 0;
    }
    if (handler != nullptr) return convert(word, handler);
    // A setting takes effect here, and all but REAL still go on to the counting below.
    if (const AnsysHandler setting = settingOf(word); setting && setting(unit_, fields_) != 0) {
      noteNotConverted();
    }
    if (word == "REAL") return 0;
    takeTemperature(word, fields_);
    if (ANCMDT(word) > 0 || word == "ALLSEL" || word == "KEYOPT") {
      ANCMDI(word, "NOT_IMPLEMENTED", 0);
      if (isLoss(word, fields_)) tellUnsupported(word, true);
      return 0;
    }
  }
  // Unknown words come here, and whatever stood behind blanks. An indented word that would have
  // had an effect is told as a loss.
  ANCMDI(word, "UNKNOWN", commandWarning);
  const bool isIndentedOne = isIndented && isConverted(word);
  tellUnsupported(word, isIndentedOne || isLoss(word, fields_));
  if (isIndentedOne && !std::exchange(toldIndented_, true))
    say(asError, "Commands behind blanks are not read.");
  // The data lines of the block are passed with it, or each would be taken for a command.
  if (isUnknownBlock) passBlock(unit_, word);
  return 0;
}

void InputParse::tellMissingFinish(MessageMeaning meaning) const {
  // A file in which nothing was converted needs no second FINISH: the one at its head will do.
  const bool isFinishThere = hasEndMark_ || (hasEarlyFinish_ && !hasConverted_);
  if (kind_ == AnsysFile::LoadStep || isFinishThere) return;
  constexpr std::string_view first = "End of file detected before reaching FINISH command";
  if (meaning.isFailure)
    say(meaning, {first, "The file may be cut off: what stood behind its last line is missing.",
                  "If another program wrote it, and it is whole, add the line FINISH."});
  else
    say(meaning, first);
}

// Whoever types commands needs no end. Files that a program writes have one, or were cut off.
void InputParse::endWithFile() const {
  if (kind_ == AnsysFile::Model) {
    // A missing FINISH is a loss only where forms were found that programs write, such as NBLOCK.
    tellMissingFinish(isWritten_ ? asLost(1, asError) : asHarmless);
  } else if (isOpened_) {
    const std::string_view first = "{} ends before its last line (/GOPR).";
    // Three signs together speak for a typed file: a remark, no head of a program and no _LSNUM.
    // Then the missing /GOPR is news and no loss.
    if (isTyped_ && !hasHeadOfProgram_ && !ANSREAD.hasOwnNumber)
      say(asNews, {first, "If that was its whole text, nothing is missing."}, finalFileName(unit_));
    else
      say(asLost(1, asError), {first, "Loads are missing, and the last one may be wrong."},
          finalFileName(unit_));
  } else if (!hasCommands_ && !isClosed_) {
    // A file that has /NOPR and /GOPR and nothing between them does not come here: it is whole,
    // though it has no loads.
    say(asLost(1, asError), "{} is empty: there are no loads.", finalFileName(unit_));
  }
}

int InputParse::run() {
  while (!isFinished_) {
    // This is asked before each line, so that the user can stop a long file.
    if (TRMNAT()) return reportStatus(-1);
    const int read = readLine(unit_, line_);
    if (read == ioEndOfFile) {
      endWithFile();
      return 0;
    }
    if (read != ioSuccess) {
      constexpr int readError = 2;
      ANEMSG(readError, "ANPARS", {});
      return reportStatus(readError);
    }
    const AnsysLineKind kind = ANPDIR(line_, fields_);
    // In a slash command a "!" can be part of a text, as in /COM, and says nothing about who wrote
    // the file.
    const bool hasRemark = kind != AnsysLineKind::slashCommand && line_.find('!') != line_.npos;
    isTyped_ = isTyped_ || hasRemark;
    hasHeadOfProgram_ = hasHeadOfProgram_ || line_.starts_with(loadstepHead);
    if (endsInput(kind, fields_)) {
      if (!isSkipping_) {
        tellMissingFinish(asHarmless);
        return 0;
      }
      noteSkippedCommand();  // whether the file goes on depends on the condition
    }
    if (kind == AnsysLineKind::directive) followDirective();
    if (kind == AnsysLineKind::slashCommand) {
      if (isSlashCommand(fields_[1], "NOPR")) isOpened_ = true;
      if (fields_[1] == "GO" || isSlashCommand(fields_[1], "GOPR")) {
        isOpened_ = false;
        isClosed_ = true;
      }
      // The fields are in capitals, and the comma makes the heading field 2: "/com, Reading Point
      // mass data".
      isBehindOwnMasses_ = fields_[1] == "COM" && fields_[2] == "READING POINT MASS DATA";
      if (bringsOthers(kind, fields_[1]))
        isSkipping_ ? noteSkippedCommand() : tellUnsupported("/INPUT", true);
    }
    // A line whose first word has a handler is left to convert(), which refuses it when it holds a
    // "$". This step comes before handleCommand(), because at FINISH that one reads the rest of
    // the file into the same line_ and fields_.
    if (!isSkipping_ && handlerOf(fields_[1]) == nullptr) passFurtherCommands();
    if (kind != AnsysLineKind::command) continue;
    if (const int status = handleCommand(); status != 0) return status;
  }
  return 0;
}

}  // namespace

int ANPARS(int UNIT, AnsysFile KIND) {
  // These marks belong to one file and are set back for each; this function leaves the rest of
  // ANSREAD as it was.
  ANSREAD.areLoadsForgotten = ANSREAD.areAccelerationsForgotten = false;
  ANSREAD.hasOwnNumber = false;
  const int status = InputParse(UNIT, KIND).run();
  // The temperatures are judged also when the reading broke off, by what was known until then.
  tellTemperatureLoad();
  return status;
}

}  // namespace quandel
