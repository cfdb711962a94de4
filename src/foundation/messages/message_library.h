// message_library.h: every report to the user is built line by line in one buffer, its "$" fields
// are filled in order, and it is written with a level.
#pragma once
#include <array>
#include <concepts>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>
#include <vector>

namespace quandel {

// The levels of messages. Those above the highest one of the library are shown like it.
enum MessageLevel : int {
  asText = 0,
  asHarmless = 1,  // a warning that changes nothing
  asError = 2,     // the command has failed
  asFault = 3,
  asMisuse = 5
};

// What a message means for the command that gives it. A level alone tells it, too.
struct MessageMeaning {
  constexpr MessageMeaning(int stars) : level(stars), isFailure(stars >= asError) {}
  int level;                    // how many stars it has
  bool isFailure;               // the command has not done all that it was asked for
  int lost = 0;                 // how many things it names that were lost, left out or changed
  bool isReason = true;         // why a command failed: it stands on standard error then
  bool isForEverybody = false;  // stands there, whatever becomes of the command
};

// say(asLost(3), ...): three things were lost, left out or changed. The message is all that is
// needed: it counts them, and an unattended run ends with status 1. asLost(0) names what the sum of
// the command counts, or tells that sum. `level`: the stars of a warning or of an error.
constexpr MessageMeaning asLost(std::integral auto things, MessageLevel level = asHarmless) {
  MessageMeaning meaning(level);
  meaning.isFailure = true;
  meaning.lost = static_cast<int>(things);
  return meaning;
}
// A warning that explains nothing when its command fails.
inline constexpr MessageMeaning asNote = [] {
  MessageMeaning meaning(asHarmless);
  meaning.isReason = false;
  return meaning;
}();
// A warning that changes nothing, with the stars of an error.
inline constexpr MessageMeaning asLoudWarning = [] {
  MessageMeaning meaning(asError);
  meaning.isFailure = false;
  return meaning;
}();
// A warning that somebody must see who finds nothing but standard error in the morning.
inline constexpr MessageMeaning asNews = [] {
  MessageMeaning meaning(asHarmless);
  meaning.isForEverybody = true;
  return meaning;
}();

// Things that messages told as lost since this mark. What gathers others: converters/loss_sum.h.
class LossMark {
 public:
  int count() const { return told_ - begun_; }

 private:
  friend void writeMessage(MessageMeaning meaning, int box);
  inline static int told_ = 0;
  int begun_ = told_;
};

// The message under construction and the library's settings.
struct MessageBuffer {
  static constexpr int maximumLines = 24;
  static constexpr int lineLength = 80;
  int LUNIT = 0;    // listing unit; 0 or below: no listing copy
  int ECHOON = 0;   // journal echo switch
  int NLINES = 0;   // lines in use
  int SCANPOS = 1;  // where the next "$" field is sought, over all lines
  int NSTARS = 0;   // star columns in front of each line
  int MSTARU = 0;   // highest level
  int DEFLEVEL = 0;
  int ECHOLEVEL = 0;               // lowest level echoed; -1: all
  std::array<int, 11> LEVELOFF{};  // how often each level is switched off
  int IWAR = 0;                    // lowest warning level
  int IERR = 0;                    // lowest error level
  std::string text = std::string(maximumLines * lineLength, ' ');  // line 1 first
  bool initialised = false;
  bool abortArmed = true;
  int fatalExits = 0;  // how often a fatal exit began: more than 1 is one within another
  MessageMeaning beingWritten = -1;  // of the message whose lines go out just now; -1: none
  // Of a line that takes several of the buffer, for standard error: all with the first of them, and
  // nothing with the others.
  std::optional<std::string> wholeLine = {};
  std::size_t kind = 0;  // tells messages apart that differ in more than numbers and names
  std::string line(int number) const;  // from 1, without trailing blanks
};
extern MessageBuffer MSGCOM;

// --- building -------------------------------------------------------------------------------

// Adds a line; one longer than 80 characters goes on in lines that begin with "& ".
void MSGPUT(std::string_view TEXT);
// Append to the last line after NBLANK blanks, breaking at a blank when the line is full.
void MSGADDTXT(int NBLANK, std::string_view TEXT);
void MSGADDINT(int NBLANK, int IVALUE);
void MSGADDREA(int NBLANK, float VALUE, std::string_view FORM, int NDIG);
// Fill the next "$" field; "*" when the value is too wide; appended when no field is left.
void MSGSETINT(int IVALUE);
void MSGSETTXT(std::string_view TEXT);
void MSGSETREA(float VALUE);
// Finds the next "$" field: its line, first column, width, decimals and form I, F, E, G (blank:
// none).
void FINDLC(int& LINE, int& COL, int& WIDTH, int& NDEC, char& FORM);
// Appends an integer to a text of the caller's, after NBLANK blanks.
void MSGCATINT(std::string& TEXT, int NBLANK, int IVALUE);
// Integer to text: JUST C, R, Z (zeros in front) fill NWIDTH columns, L takes what it needs.
void MSGINTTXT(int IVALUE, std::string_view JUST, std::string& TEXT, int NWIDTH, int& NCHAR);
// Length without trailing blanks and NULs.
int MSGLENTRM(std::string_view TEXT);
// Takes the first line out of the buffer; N is its length, -1 when the buffer is empty.
void MSGGETLIN(std::string& LINE, int& N);
// Adds the text of an input/output status as a line.
void MSGOPR(int IOSTAT);
void MSGCLEAR();

// --- writing --------------------------------------------------------------------------------

// Starts the library. Values that do not fit each other are mended, also in the caller's variables.
void MELDIN(int LUNIT, int& NSTARS, int& MSTARU);
void MSGICK(int ICODE);             // 0: initialised; else ends the program when it is not
void MSGJNLSET(int ON, int LEVEL);  // journal echo and its lowest level
void MSGSEV(int IERR, int IWAR);    // lowest error and warning level
void MSGLVL(std::string_view OPTION, int LEVEL);  // "OFF", "ON", "RESET" of the levels 0 to LEVEL
// Writes the buffered message with a level and empties the buffer.
void MSGUSE(int ISEV);
void writeMessage(MessageMeaning meaning, int box = 0);  // 100: in a box, too; 110: as a help text
// The same for a text of one line that needs no buffer: commands on thousands of cases say many.
// False when it does, and nothing is written.
[[nodiscard]] bool showPlainLine(MessageMeaning meaning, std::string_view text);

// A value that say() puts into a message.
class MessageValue {
 public:
  MessageValue(std::integral auto value) : value_(static_cast<long long>(value)) {}
  MessageValue(float value) : value_(value) {}
  MessageValue(double value) : value_(static_cast<float>(value)) {}
  MessageValue(std::string_view text) : value_(text) {}
  MessageValue(const std::string& text) : value_(std::string_view(text)) {}
  MessageValue(const char* text) : value_(std::string_view(text)) {}

  // As it fills a "$" field of this form (I, F, E, G): as many columns, "*" when it is too wide.
  std::string inColumns(std::size_t width, char form, int decimals) const;
  std::string plain() const;  // in its own length

 private:
  std::variant<long long, float, std::string_view> value_;
};

// A whole message in one statement: say(asError, "NODE {} IS NOT DEFINED.", node). The values go
// into the text in their order: "{}" takes a value in its own length, a field like "$$$$$" or
// "$$$.$$" in as many columns, or as whole numbers and texts need. Values that are left over follow
// the last line, each after a blank. Several lines stand in braces: say(asHarmless, {"FIRST {}",
// "SECOND"}, value). Nothing is sought in the values themselves, so they may come from any file.
void say(MessageMeaning meaning, std::span<const std::string_view> lines,
         std::span<const MessageValue> values);
template <class... Values>
void say(MessageMeaning meaning, std::initializer_list<std::string_view> lines,
         const Values&... values) {
  const std::initializer_list<MessageValue> all{MessageValue(values)...};
  say(meaning, std::span(lines.begin(), lines.size()), std::span(all.begin(), all.size()));
}
template <class... Values>
void say(MessageMeaning meaning, std::string_view line, const Values&... values) {
  say(meaning, std::initializer_list<std::string_view>{line}, values...);
}

// A command that has the same to say of thousands of elements shows it ten times. Further warnings
// and errors that differ in nothing but numbers and names go to the message log alone.
struct RepeatedMessages {
  static constexpr int mostShown = 10;
  struct Suppressed {
    std::size_t kind = 0;
    MessageMeaning meaning = asText;
    std::vector<std::string> lines;  // of the first one that was not shown
  };
  std::unordered_map<std::size_t, int> counts;  // by kind
  std::vector<Suppressed> suppressed;
};
extern RepeatedMessages REPEATEDMESSAGES;

// Tells how many messages were not shown, and counts afresh: at the end of a command and before the
// program ends.
void tellRepeatedMessages();

// Reports a misuse of the library and ends the program, unless NAME "NO ABORT" came just before.
void MSGILLUSE(std::string_view NAME, std::string_view TEXT, int IVALUE);
void reportMisuse(std::string_view routine, std::string_view text, int value);  // and goes on
// The fatal exit of every routine that meets an impossible state. Ends the program with status 1.
[[noreturn]] void MSGSYSERR(std::string_view NAME);
// Writes a line on the listing unit, when that is open.
void MSGLST(std::string_view TEXT);

void MELDINID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE);

}  // namespace quandel
