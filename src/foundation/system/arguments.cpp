/*
 * Reads arguments of the form /NAME=VALUE from the command line, from a string or from a section
 * of a file into one table, and looks them up by full or abbreviated name. ParseArgString splits
 * the text, StoreNamedArg matches each name against the known arguments, SetKnownArg checks the
 * value and AddArgValue stores it. A failing step leaves its text in a single pending slot, which
 * the parser reports and counts after each argument. The override flag decides whether a new value
 * replaces one already stored.
 */
#include "foundation/system/arguments.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <optional>

#include "foundation/system/system_information.h"
#include "foundation/text/text_fields.h"
#include "platform/file_names.h"
#include "platform/letters.h"
#include "platform/terminal.h"

namespace quandel {

ArgumentValues ArgValues;

namespace {

using enum KnownArgument::Type;
enum ArgInfoLevel { NothingPrinted = 0, ErrorsPrinted, AllPrinted };

constexpr std::size_t maximumArguments = 100;
constexpr std::string_view whiteSpace = " \t\n\v\f\r";

bool isWhite(char c) { return whiteSpace.find(c) != whiteSpace.npos; }

// At the end of the text this gives text.size(), not npos, and the callers' end tests rely on
// that.
std::size_t skipWhite(std::string_view text, std::size_t from) {
  return std::min(text.find_first_not_of(whiteSpace, from), text.size());
}

// Where the word that begins at `from` ends: before white space, "/" or one of `others`.
std::size_t endOfWord(std::string_view text, std::size_t from, std::string_view others = {}) {
  while (from < text.size() && !isWhite(text[from]) && text[from] != '/' &&
         others.find(text[from]) == others.npos) {
    ++from;
  }
  return from;
}

// There is one slot only: a second error set before the first is reported replaces it.
void setError(std::string text) { ArgValues.pendingError = std::move(text); }

// Reports the waiting error; answers how many there were (0 or 1).
int reportError() {
  // The count must be taken first, because FlushArgError empties the slot.
  const int errors = ArgValues.pendingError.empty() ? 0 : 1;
  FlushArgError();
  return errors;
}

int reportError(std::string text) {
  setError(std::move(text));
  return reportError();
}

void showWhenAll(const std::string& line) {
  if (ArgValues.ARGINFO == AllPrinted) showOnTerminal(line);
}

// The first three words of their own become ARG1 to ARG3.
void storePositional(std::string_view word) {
  // A fourth word is dropped without an error. The count runs on across calls, so words stored by
  // argumentLine and by ParseArgString share the three places.
  if (ArgValues.positionalCount >= 3) return;
  ArgumentValue value;
  value.name = "ARG" + std::to_string(++ArgValues.positionalCount);
  value.type = Text;
  value.text = word;
  value.hasText = true;
  AddArgValue(value);
}

// "-L" and "-LINE" stand for the line interface. Answers the length of such a beginning, or 0.
std::size_t lineOptionLength(std::string_view word) {
  // The longer spelling must be tried first, or "-LINE" would match "-L" and leave "INE" behind.
  // Only the beginning is compared, so "-LIST" gives 2 and the caller has to look at what follows.
  for (std::string_view option : {"-LINE", "-L"}) {
    if (equalIgnoringCase(word.substr(0, option.size()), option)) return option.size();
  }
  return 0;
}

// The entry that NAME names or abbreviates; a status of 0 found, 1 not given, 2 ambiguous.
const ArgumentValue* findValue(std::string_view name, int& status) {
  // FindArgName answers a position, -1 for an ambiguous name or something lower for an unknown
  // one. The pointer returned leads into the table and may dangle once another value is added.
  std::vector<std::string> names;
  for (const ArgumentValue& value : ArgValues.values) names.push_back(value.name);
  const int position = FindArgName(names, trimmed(name));
  status = position >= 0 ? 0 : position == -1 ? 2 : 1;
  return status == 0 ? &ArgValues.values[position] : nullptr;
}

// --- the shell's words ----------------------------------------------------------------------

// The value in the quotes that ParseArgString takes away; nothing when both quotes occur in it.
std::optional<std::string> inQuotes(std::string_view value) {
  // Double quotes are tried first; a value that contains them gets single ones.
  for (const char quote : {'"', '\''}) {
    if (value.find(quote) == value.npos) return quote + std::string(value) + quote;
  }
  return std::nullopt;
}

bool isInQuotes(std::string_view value) {
  if (value.size() < 2 || (value[0] != '"' && value[0] != '\'')) return false;
  // The opening quote must occur again for the first time at the very end: "a" counts as quoted,
  // "a"b" does not.
  return value.find(value[0], 1) == value.size() - 1;
}

bool needsQuotes(std::string_view value) {
  // White space or "/" would end an unquoted value early, and a leading quote would be taken for
  // an opening one. A value already in quotes is passed on as it is.
  if (value.empty() || isInQuotes(value)) return false;
  return value.find_first_of(whiteSpace) != value.npos || value.find('/') != value.npos ||
         value[0] == '"' || value[0] == '\'';
}

// Whether a word that begins with "/" leads into a folder that is there, as no argument does.
bool isInFolder(const std::string& word) {
  const std::size_t last = word.rfind('/');
  std::error_code unknown;
  // "/NAME" has its last slash at 0 and is never a path; for "/data/x" the folder "/data" is
  // looked up. The error code keeps the lookup from throwing.
  return last > 0 && last < word.npos && word.find('=') == word.npos &&
         std::filesystem::is_directory(word.substr(0, last), unknown);
}

}  // namespace

// Joins the shell's words into a line that ParseArgString can split again, restoring quotes that
// the shell has removed. The words /TITLE, = and my job become /TITLE = "my job": the first sets
// nameGiven, the second valueExpected, and the third is then quoted as the value. Words that stand
// alone are stored at once and do not appear in the line.
std::string argumentLine(const std::vector<std::string>& words) {
  std::string line;
  bool nameGiven = false;      // the word before was "/NAME": "=" may follow
  bool valueExpected = false;  // the word before ended with "="
  for (std::size_t i = 0; i < words.size(); ++i) {
    const std::string& word = words[i];
    if (word.empty() && !valueExpected) continue;
    // Only the first word or an expected value may be a file whose path begins with "/"; elsewhere
    // such a word is an argument even if a file of that name exists.
    const bool mayBePath = i == 0 || valueExpected;
    const bool named =
        word.starts_with('/') && !(mayBePath && fileExists(word)) && !isInFolder(word);
    std::size_t valueAt = 0;  // where in the word its value begins
    if (named) {
      // The value begins after "=", or at the end of the word if there is none: 3 for "/A=5", 2
      // for "/A".
      valueAt = std::min(word.find('='), word.size() - 1) + 1;
    } else if (nameGiven && word.starts_with('=')) {
      valueAt = 1;
    } else if (!valueExpected) {
      nameGiven = false;
      if (lineOptionLength(word) == 0) {
        // Stored directly, the word keeps any blanks and slashes, at which ParseArgString would
        // cut it.
        storePositional(word);
        continue;
      }
      valueAt = word.size();
    }

    std::string value = word.substr(valueAt);
    if (word.empty()) {
      value = "\"\"";  // an empty value of its own can only have been quoted
    } else if (needsQuotes(value)) {
      const std::optional<std::string> safe = inQuotes(value);
      if (!safe) {
        reportError("Cannot interpret: " + word);
        nameGiven = valueExpected = false;
        continue;
      }
      value = *safe;
    }
    if (!line.empty()) line += ' ';
    line.append(word, 0, valueAt).append(value);
    // "/A=" makes the next word its value, whereas "/A" merely allows the next word to begin with
    // "=".
    valueExpected = value.empty() && valueAt > 0 && word[valueAt - 1] == '=';
    nameGiven = named && !valueExpected && value.empty();
  }
  return line;
}

// --- reading arguments ----------------------------------------------------------------------

int ParseArgs(std::string_view PROGNAME, const std::vector<std::string>& ARGV) {
  if (!ARGV.empty()) StoreNamedArg("EXECUTABLE", ARGV[0], true);
  const std::vector<std::string> rest(ARGV.begin() + (ARGV.empty() ? 0 : 1), ARGV.end());
  // Nothing to parse is answered with -1, which must not lower the sum.
  const int errors = std::max(0, ParseArgv(rest));
  // The file comes second because the command line may name it, and because values already stored
  // then win over those in the file.
  return errors + (PROGNAME.empty() ? 0 : std::max(0, ReadArgFile(PROGNAME)));
}

int ParseArgv(const std::vector<std::string>& ARGV) {
  std::string text;
  // The words are joined unquoted, so one that contains blanks is split again unless it has been
  // through argumentLine.
  for (const std::string& word : ARGV) text += (text.empty() ? "" : " ") + word;
  const int errors = ParseArgString(text);
  // The summary is shown in addition and is not part of the number returned.
  if (errors == 1) reportError("1 error in parsing of command line arguments.");
  if (errors > 1) {
    reportError(std::to_string(errors) + " errors in parsing of command line arguments.");
  }
  return errors;
}

// Answers the number of errors, or -1 for a text that is empty or all white space. Each turn of
// the loop handles one argument and leaves `at` behind it.
int ParseArgString(std::string_view TEXT) {
  std::size_t at = skipWhite(TEXT, 0);
  if (at == TEXT.size()) return -1;
  int errors = 0;
  for (; at < TEXT.size(); at = skipWhite(TEXT, at)) {
    if (const std::size_t length = lineOptionLength(TEXT.substr(at))) {
      const std::size_t end = at + length;
      // For "-LIST" the length is 2 and an "I" follows, so it is refused and the rest of the word
      // is skipped.
      if (end == TEXT.size() || isWhite(TEXT[end])) {
        StoreNamedArg("INTERFACE", "LINE", true);
        errors += reportError();
      } else {
        errors += reportError(std::string(TEXT.substr(at, length)) + " must stand by itself.");
      }
      at = endOfWord(TEXT, end);
      continue;
    }
    if (TEXT[at] != '/') {
      const std::size_t end = endOfWord(TEXT, at);
      storePositional(TEXT.substr(at, end - at));
      errors += reportError();
      at = end;
      continue;
    }

    const std::size_t nameAt = ++at;
    at = endOfWord(TEXT, at, "=");
    const std::string name(TEXT.substr(nameAt, at - nameAt));
    if (name.empty()) {
      errors += reportError("Missing command line argument after / ");
      // For "/=5" the stray value is skipped too, or it would be stored as a word of its own. In
      // "//A" the second slash begins the next argument.
      if (at < TEXT.size() && TEXT[at] == '=') at = endOfWord(TEXT, at);
      continue;
    }
    // Looks past white space without moving `at`, so "/A = 5" is one argument while "/A /B" is two
    // without values.
    const std::size_t next = skipWhite(TEXT, at);
    if (next == TEXT.size() || TEXT[next] != '=') {
      StoreNamedArg(name, {}, false);
      errors += reportError();
      continue;
    }

    at = skipWhite(TEXT, next + 1);
    std::size_t end = endOfWord(TEXT, at);
    if (at < TEXT.size() && (TEXT[at] == '"' || TEXT[at] == '\'')) {
      // A missing closing quote lets the value run to the end of the text. In /T="a b" the quotes
      // are at 3 and 7, so the value is the 3 characters from 4, and reading goes on at 8.
      end = std::min(TEXT.find(TEXT[at], at + 1), TEXT.size());
      StoreNamedArg(name, TEXT.substr(at + 1, end - at - 1), true);
      at = std::min(end + 1, TEXT.size());
    } else if (end == at) {
      // This ends the whole parse: in "/A= /B" the second argument is not read.
      return errors + reportError("Missing value after /" + name + "= ");
    } else {
      StoreNamedArg(name, TEXT.substr(at, end - at), true);
      at = end;
    }
    errors += reportError();
  }
  return errors;
}

int ReadArgFile(std::string_view PROGNAME) {
  std::string name;
  // Without an ARGFILE value there is nothing to read, which is no error and is answered with -1.
  if (GetArgValue("ARGFILE", name) != 0) return -1;
  std::ifstream file(resolveFileName(name).path);
  // Peeking forces a first read, so a name that opens but cannot be read is reported as well. An
  // empty file passes and yields no lines.
  if (!file || (file.peek(), file.bad())) {
    return reportError("Arg. file : " + name + " not found");
  }
  showWhenAll("Reading arg. file: " + name);

  int errors = 0;
  bool sectionIsOurs = false, hasSection = false, hasLines = false;
  // While this is off, values already stored stay, so within the file the first of two equal names
  // wins as well. It has to be switched on again before returning.
  ArgValues.override = false;
  for (std::string line; std::getline(file, line);) {
    // The mark is removed only before the first line with content; left in place it would hide the
    // "[" of a section line.
    if (!hasLines && line.starts_with(byteOrderMark)) line.erase(0, byteOrderMark.size());
    if (line.ends_with('\r')) line.pop_back();
    const std::size_t first = skipWhite(line, 0);
    if (first == line.size()) continue;
    hasLines = true;
    if (line[first] == '[') {
      hasSection = true;
      // Without a closing "]" the name is the rest of the line.
      const std::string section = line.substr(first + 1, line.find(']', first) - first - 1);
      ArgValues.areForAllPrograms = equalIgnoringCase(section, "KAVEL");
      sectionIsOurs = equalIgnoringCase(section, PROGNAME) || ArgValues.areForAllPrograms;
    } else if (sectionIsOurs) {
      const std::string argument = (line[first] == '/' ? "" : "/") + line.substr(first);
      const int found = ParseArgString(argument);
      // Shows the line as context; the errors in it are already counted in `found`.
      if (found > 0) reportError("Cannot interpret: " + line);
      errors += found;
    }
  }
  if (file.bad()) errors += reportError("Cannot interpret: " + name);
  if (hasLines && !hasSection)
    errors += reportError("Arg. file : " + name + " has no line [" + std::string(PROGNAME) + "]");
  ArgValues.override = true;
  ArgValues.areForAllPrograms = false;
  return errors;
}

// Defaults do not replace what is stored, and a command line parsed later may replace them, so
// they can be added before or after it.
void AddDefaultArgs(std::string_view TEXT) {
  ArgValues.override = false;
  (void)ParseArgString(TEXT);
  ArgValues.override = true;
}

void FlushArgError() {
  // An error counts even when ARGINFO keeps it from being shown.
  if (!ArgValues.pendingError.empty()) ++ArgValues.errors;
  if (!ArgValues.pendingError.empty() && ArgValues.ARGINFO >= ErrorsPrinted) {
    showError("Cmd.Line: " + ArgValues.pendingError);
  }
  ArgValues.pendingError.clear();
}

// --- storing values -------------------------------------------------------------------------

void StoreNamedArg(std::string_view NAME, std::string_view VALUE, bool HASVALUE) {
  constexpr int ambiguous = -1;
  bool negated = false;
  const int index = FindKnownArg(NAME, negated);
  if (index >= 0) {
    SetKnownArg(index, negated, VALUE, HASVALUE);
  } else if (index == ambiguous) {
    setError("Ambiguous match: /" + std::string(NAME) + " has been ignored.");
  } else {
    // An unknown name is no error: it is kept as text under the name that was typed, for others to
    // ask for.
    AddArgValue({std::string(NAME), Text, 0, 0, std::string(VALUE), HASVALUE});
  }
}

// The names are listed first and their NO forms after them, so a position beyond the first group
// means negated, and `records` leads back to the argument. With A and a negatable B the list is A,
// B, NOB; position 2 gives index 1, negated. Negative answers are passed on.
int FindKnownArg(std::string_view NAME, bool& NEGATED) {
  const std::vector<KnownArgument>& known = KnownArg();
  std::vector<std::string> names;
  std::vector<int> records;
  for (std::size_t i = 0; i < known.size(); ++i) {
    names.emplace_back(known[i].name);
    records.push_back(static_cast<int>(i));
  }
  for (std::size_t i = 0; i < known.size(); ++i) {
    if (!known[i].negatable) continue;
    names.push_back("NO" + std::string(known[i].name));
    records.push_back(static_cast<int>(i));
  }
  const int position = FindArgName(names, NAME);
  NEGATED = position >= static_cast<int>(known.size());
  return position < 0 ? position : records[position];
}

void SetKnownArg(int INDEX, bool NEGATED, std::string_view VALUE, bool HASVALUE) {
  if (INDEX < 0 || INDEX >= static_cast<int>(KnownArg().size())) {
    return setError("SetKnownArg called with illegal index: " + std::to_string(INDEX));
  }
  const KnownArgument& known = KnownArg()[INDEX];
  const std::string name(known.name);
  const std::string typed(VALUE);
  if (NEGATED && !known.negatable) {
    return setError("Negation (/NO" + name + ") of /" + name + " is not allowed.");
  }

  ArgumentValue value{name, known.type, 0, 0, typed, HASVALUE};
  const auto refuse = [&](const std::string& wanted) {
    setError("/" + name + (HASVALUE ? "(=" + typed + ")" : "") + " must have " + wanted);
  };
  if (known.type == Switch) {
    value.integerValue = NEGATED ? 0 : 1;
    value.text = NEGATED ? "OFF" : "ON";
    value.hasText = true;
  } else if (known.type == Keyword) {
    const std::vector<std::string> keywords(known.keywords.begin(), known.keywords.end());
    if (!NEGATED && !HASVALUE) return setError("/" + name + " must have a value.");
    // A negated keyword argument takes the first keyword, so its list must not be empty.
    const int keyword = NEGATED ? 0 : FindArgName(keywords, VALUE);
    if (keyword == -1) {
      return setError("Ambiguous match: /" + name + "=" + typed + " has been ignored.");
    }
    // A word that matches no keyword is accepted: the number becomes -1 and the text stays as
    // typed.
    value.integerValue = std::max(keyword, -1);
    if (keyword >= 0) value.text = keywords[keyword];
    value.hasText = true;
  } else if (NEGATED) {
    value.text.clear();
    value.hasText = false;
  } else if (known.type == Integer) {
    int number = 0;
    if (!HASVALUE || !ParseInteger(VALUE, number)) return refuse("an integer value.");
    value.integerValue = number;
  } else if (known.type == Real) {
    if (!HASVALUE || !ParseNumber(VALUE, value.realValue)) return refuse("a numerical value.");
  } else if (known.type != File && known.type != Text) {
    return setError("Illegal argument type for: /" + name);
  }

  // Reached only when every check has passed, so a refused value leaves the earlier entry as it
  // was.
  const int position = AddArgValue(value);
  if (position >= 0 && name == "ARGINFO") {
    // The level is read back from the table, since with override off the stored entry may still be
    // the older one.
    ArgValues.ARGINFO = static_cast<int>(ArgValues.values[position].integerValue);
  }
}

// Answers the position of the entry, or -1 when the table is full. Names are compared without
// regard to case, so each occurs once, and replacing a value needs no free place.
int AddArgValue(const ArgumentValue& VALUE) {
  std::vector<ArgumentValue>& values = ArgValues.values;
  std::size_t position = 0;
  while (position < values.size() && !equalIgnoringCase(values[position].name, VALUE.name)) {
    ++position;
  }
  if (position < values.size()) {
    // The kept entry's position is returned as if the value had been stored.
    if (!ArgValues.override) return static_cast<int>(position);
    values[position] = VALUE;
  } else if (position < maximumArguments) {
    values.push_back(VALUE);
    values.back().isForAllPrograms = ArgValues.areForAllPrograms;
  } else {
    setError("Too many command line arguments. Max " + std::to_string(maximumArguments) +
             " allowed.");
    return -1;
  }
  showWhenAll("     /" + VALUE.name + " = " + (VALUE.hasText ? VALUE.text : "(Not specified)"));
  return static_cast<int>(position);
}

void SetPtrArg(std::string_view NAME, std::int64_t POINTER) {
  // The entry has a number but no text, so GetArgPtrF finds it while GetArgValue answers 1.
  AddArgValue({std::string(NAME), Integer, POINTER, 0, {}, false});
  FlushArgError();
}

// --- asking for values ----------------------------------------------------------------------

int IsArgGiven(std::string_view NAME) {
  int status = 0;
  // An argument without a value counts as given; an ambiguous abbreviation does not.
  return findValue(NAME, status) ? 1 : 0;
}

int GetArgValue(std::string_view NAME, std::string& VALUE) {
  int status = 0;
  const ArgumentValue* found = findValue(NAME, status);
  VALUE = found ? found->text : "";
  // The answer 1 covers both a name that was not given and one that was given without a value.
  return found && !found->hasText ? 1 : status;
}

int GetArgLen(std::string_view NAME, int& LEN) {
  std::string value;
  const int status = GetArgValue(NAME, value);
  // LEN keeps its old content unless the value was found.
  if (status == 0) LEN = static_cast<int>(value.size());
  return status;
}

int GetArgPtrF(std::string_view NAME, std::int64_t& POINTER) {
  int status = 0;
  const ArgumentValue* found = findValue(NAME, status);
  if (!found) return status;
  // A stored number is used directly; other types are read from their text, so an unknown /SIZE=12
  // gives 12 and /SIZE=AB gives -1.
  if (found->type == Integer) {
    POINTER = found->integerValue;
    return 0;
  }
  if (!found->hasText) return 1;
  int number = 0;
  if (!ParseInteger(found->text, number)) return -1;
  POINTER = number;
  return 0;
}

}  // namespace quandel
