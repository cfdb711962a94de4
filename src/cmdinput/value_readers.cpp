/*
 * Asks for an integer, a real or a text, converts the typed item and keeps the echo line such that
 * the journal can repeat the answer. The readers fill a Question and hand it to ask, which
 * prompts, fetches an item with GETPAR and takes the default, takes the item if the reader's
 * refusal function accepts it, or asks again by way of mayAskAgain and NEWTRY. They all share
 * QINSTATE: item, typed line and echo stay there between calls, so helpers such as tookDefault
 * speak of the latest request.
 */
#include "cmdinput/value_readers.h"

#include <algorithm>
#include <cmath>

#include "cmdinput/choices.h"
#include "cmdinput/command_window.h"
#include "cmdinput/input_state.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/token_reader.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/number_text.h"
#include "foundation/text/text_editing.h"
#include "foundation/text/text_fields.h"
#include "platform/number_editing.h"

namespace quandel {

namespace {

// The readers fill this by position, so the order of the fields matters. The views must outlive
// the call of ask. The two default texts differ where the short form shown would not read back as
// the same number.
struct Question {
  std::string_view prompt;
  std::string defaultText;      // as the prompt shows it
  std::string defaultToRepeat;  // as the journal needs it, to give the same value again
  std::string_view kind;        // for the window
  std::string_view wanted;      // what "GIVE" asks for
  int endIndent = 5;            // of "END COMMAND"
  InJournal empty = InJournal::AsDefault;
};

// None means that the command ended: the readers then leave the caller's value alone.
enum class Answer { None, Default, Typed };

// The frame of all readers. `refusal` takes the typed item and answers why it is refused; an empty
// text accepts it.
template <class IsEmpty, class Refusal>
Answer ask(const Question& question, IsEmpty isEmpty, Refusal refusal) {
  InputState& in = QINSTATE;
  in.DEFTXT = in.DEFOK ? question.defaultText : "?";
  WINPRM(question.prompt, "?", in.ECHOLN);
  WINVAL(in.TRMUNI, in.DEFTXT, !in.DEFOK, question.kind);
  std::string prompt;
  PRMBLD(prompt, question.prompt, in.DEFTXT, in.DEFOK);

  // Kept to be set again before each request, so that a repeated question reads its item with the
  // same case setting as the first one.
  const int letters = CASEOPTIONS.CASOPT;
  Answer answer = Answer::None;
  for (int tries = 1; answer == Answer::None;) {
    bool help = false;
    CASEOPTIONS.CASOPT = letters;
    GETPAR(prompt, help);
    if (!in.RDSTAT) break;
    const std::string item = in.ITEM;
    const bool empty = !help && isEmpty();
    // A request for help is not a try: it cannot be the last one and does not advance the count.
    const bool lastTry = !help && isLastTry(tries);
    std::string reason;
    // A blank item is an answer only while a default is allowed. Without one it is treated like a
    // missing answer: the user is told what to give and asked again.
    if (empty && in.DEFOK) {
      // The journal gets either the mark of an empty answer or the default written out, as in ",
      // 5" for an empty line with the default 5.
      if (question.empty == InJournal::Empty) {
        replaceEchoedItem({&emptyAnswer, 1});
      } else {
        FULLOG(question.defaultToRepeat);
      }
      answer = Answer::Default;
    } else if (!empty && !help) {
      // The refusal function also stores the converted value for its reader and may rewrite the
      // echo, so it is called once for an item.
      reason = refusal(item);
      if (reason.empty()) answer = Answer::Typed;
    } else if (!lastTry) {
      SHWLIN("   GIVE");
      SHWLIN("       " + std::string(question.wanted));
    }
    if (answer != Answer::None) break;
    // Takes the item out of the echo before the messages below, or ends the command after the last
    // try.
    if (!mayAskAgain(lastTry)) break;
    if (!help) ++tries;
    if (help || empty) refuseMissingAnswer(prompt);
    if (!reason.empty()) showRefusal("   ?" + item + "?  " + reason);
  }

  // Done however the loop ended: nextCharacter sees a blank while LINMOD is not 0, so
  // answersFollow would miss answers that are already on the line.
  in.LINMOD = 0;
  ALTDEF();
  if (answer == Answer::None) {
    SHWLIN(std::string(question.endIndent, ' ') + "END COMMAND");
  }
  return answer;
}

bool itemIsBlank() { return isBlank(QINSTATE.ITEM); }

// A typed pair of quotes is an answer, so the echo line tells whether there is one.
bool nothingTyped() { return QINSTATE.ITMEND <= QINSTATE.ITMBEG; }

std::string shortReal(float value, int digits) {
  constexpr int columns = 24;
  const std::string number(trimmedBoth(generalColumns(value, columns, digits)));
  // Without an "E" the whole text is mantissa: find gives npos, which min brings down to the
  // length.
  const auto exponentAt = std::min(number.find('E'), number.size());
  std::string mantissa = number.substr(0, exponentAt);
  std::string exponent = number.substr(exponentAt);
  if (exponent == "E+00") exponent.clear();
  // Drops zeros at the end but keeps one digit behind the point: "3.000000" becomes "3.0". In
  // "-1234567." nothing follows the point, so the length is the upper limit; otherwise resize
  // would append a null character.
  if (const auto point = mantissa.find('.'); point != std::string::npos) {
    mantissa.resize(
        std::min(std::max(mantissa.find_last_not_of('0') + 1, point + 2), mantissa.size()));
  }
  return mantissa + exponent;
}

// Seven digits where they give the same value again, else the nine that always do.
std::string repeatableReal(float value) {
  const std::string usual = shortReal(value, 7);
  float again = 0;
  // For 16777215 seven digits read back as another number, so the journal gets "16777215.0".
  const bool same = TXTREA(usual, again) == 0 && again == value;
  return same || !std::isfinite(value) ? usual : shortReal(value, 9);
}

std::string withoutQuotes(std::string_view quoted) {
  std::string text;
  // Leaves out the first and the last character. After a quote inside, its double is skipped:
  // '5''' gives 5'.
  for (std::size_t i = 1; i + 1 < quoted.size(); ++i) {
    text += quoted[i];
    if (quoted[i] == '\'') ++i;
  }
  return text;
}

}  // namespace

void NXTINT(int& VALUE, int DEFAULT, std::string_view PROMPT) {
  const std::string offered = std::to_string(DEFAULT);
  int typed = 0;
  const Answer answer = ask({PROMPT, offered, offered, "Integer", "<INTEGER>", 3}, itemIsBlank,
                            [&](std::string_view item) {
                              // The remaining codes, no digit and malformed, share the last text.
                              const int status = TXTINT(item, typed);
                              return status == 0    ? ""
                                     : status == -1 ? "TOO LARGE <INTEGER>"
                                     : status == -2 ? "IS <REAL>, NOT <INTEGER>"
                                                    : "ILLEGAL <INTEGER>";
                            });
  if (answer != Answer::None) VALUE = answer == Answer::Typed ? typed : DEFAULT;
}

void NXTREA(float& VALUE, float DEFAULT, std::string_view PROMPT) {
  std::string offered;
  REAFMT(offered, DEFAULT);
  float typed = 0;
  const Answer answer = ask({PROMPT, offered, repeatableReal(DEFAULT), "Real", "<REAL>"},
                            itemIsBlank, [&](std::string_view item) {
                              if (TXTREA(item, typed) != 0) return "ILLEGAL <REAL>";
                              // A real typed without a point gets one in the journal: "4" is
                              // echoed as "4.0" and "1e8" as "0.1E+09", while "4." stays as typed.
                              if (item.find('.') == std::string_view::npos)
                                FULLOG(repeatableReal(typed));
                              return "";
                            });
  if (answer != Answer::None) VALUE = answer == Answer::Typed ? typed : DEFAULT;
}

void NXTTXT(std::string& TEXT, std::string_view DEFAULT, std::string_view PROMPT, InJournal EMPTY,
            BlankText BLANK) {
  const std::string value(trimmed(DEFAULT));  // TEXT may be the same text
  std::string offered;
  TXQUOT(value, offered);
  std::string typed;
  const Answer answer =
      ask({PROMPT, offered, offered, "Text", "TEXT", 5, EMPTY},
          BLANK == BlankText::IsEmpty ? itemIsBlank : nothingTyped, [&](std::string_view item) {
            typed = trimmed(item);
            return "";
          });
  if (answer == Answer::Typed) TEXT = typed;
  // A default that came in quotes is returned without them, so the caller gets the same text as if
  // the user had typed it.
  if (answer == Answer::Default) TEXT = isQuoted(value) ? trimmed(withoutQuotes(value)) : value;
}

void NEWTRY(int ITEMS) {
  InputState& in = QINSTATE;
  // GETDON lets one call through; another one before it is set again is reported as an error.
  if (ITEMS < 1 || !in.GETDON) {
    MSGPUT(ITEMS < 1 ? "ILLEGAL PARAMETER" : "CALLED TWICE");
    MSGSYSERR("NEWTRY");
  }
  in.GETDON = false;

  std::string& echo = in.ECHOLN;
  const auto dropSeparators = [&] {
    while (echo.ends_with(' ') || echo.ends_with(',')) echo.pop_back();
  };
  // Cuts the last item off the echo. The min keeps resize from lengthening an echo that is shorter
  // already.
  echo.resize(std::min(echo.size(), static_cast<std::size_t>(in.ITMBEG)));
  dropSeparators();
  int takenBack = 1;
  // Goes back one item a turn, up to a blank or comma outside quotes, so 'A, ''B' is removed as
  // one item. If the echo runs out first, takenBack stays below ITEMS unless that was the last
  // item wanted.
  for (; takenBack < ITEMS && !echo.empty(); ++takenBack) {
    char c = ' ';
    bool inside = false;
    echo += c;
    do {
      GETCAO(c, inside);
    } while (!echo.empty() && (inside || (c != ' ' && c != ',')));
    dropSeparators();
  }

  // A default that ";" gave would be given again and again.
  const bool refusesDefault = in.DEFOK && itemIsBlank() && onlyDefaultsFollow();
  const bool cannotBeMended = refusesDefault || answersAreFixed();
  // The question cannot be put again here, so the text that ends a command takes the place of the
  // input line and the next request reads it.
  if (cannotBeMended || takenBack < ITEMS) {
    in.INPLIN = in.ABTSTR;
    in.LINPOS = 0;
    in.lineUsedUp = false;
    in.SEPCHR = ',';
    in.LINMOD = 0;
  } else {
    in.LINMOD = 2;
  }
  if (cannotBeMended) noteRefusal();
  if (mayAnswerAgain(in.TRMUNI)) stopCommandFile();
  // Marks an empty item at the end of the shortened echo, where the next one will be added.
  in.ITMBEG = in.ITMEND = static_cast<int>(echo.size());
  in.COMLIN.clear();
}

bool isLastTry(int tries) { return tries >= QINSTATE.NTRIES && !windowAnswers(QINSTATE.TRMUNI); }

bool mayAskAgain(bool lastTry) {
  InputState& in = QINSTATE;
  if (lastTry) {
    replaceEchoedItem(in.ABTSTR);
  } else {
    NEWTRY(1);
    // GETPAR exits the program when it is called without this permission.
    in.RDPERM = true;
  }
  // The assignment is intended: RDSTAT tells the callers of the reader, too, whether the command
  // goes on.
  return in.RDSTAT = !lastTry;
}

void TXTKEP() { CASEOPTIONS.CASOPT = 2; }

void SKPCMD() { QINSTATE.LINMOD = 1; }

namespace {

char nextCharacter() {  // of the line, a blank at its end
  const InputState& in = QINSTATE;
  const auto at = static_cast<std::size_t>(in.LINPOS);
  // Beyond the end, on a used-up line or with LINMOD set there is nothing to look at; the blank
  // makes answersFollow false.
  return !in.lineUsedUp && in.LINMOD == 0 && at < in.INPLIN.size() ? in.INPLIN[at] : ' ';
}

}  // namespace

bool onlyDefaultsFollow() { return nextCharacter() == QINSTATE.DEFCHR; }
bool answersFollow() { return nextCharacter() != ' ' && !onlyDefaultsFollow(); }

bool tookDefault() { return itemIsBlank(); }

bool CMDINT() { return QINSTATE.CMDCNT < 0; }

int TXTDBL(std::string_view ITEM, double& VALUE) {
  constexpr std::size_t tooLong = 100;
  constexpr int malformed = 64;
  VALUE = 0;
  // Counted without the blanks at the end, so padding does not make an item too long.
  if (trimmed(ITEM).size() >= tooLong) return malformed;
  return TXTOR8(ITEM, VALUE);
}

int TXTINT(std::string_view ITEM, int& VALUE) {
  VALUE = 0;
  double value = 0;
  const int status = TXTDBL(ITEM, value);
  if (status != 0) return status;
  const double largest = QINSTATE.BIGINT;
  // Compared as double, since converting a number outside the range of int is undefined. VALUE
  // then gets the limit with the sign of the number.
  if (std::abs(value) > largest) {
    VALUE = static_cast<int>(std::copysign(largest, value));
    return -1;
  }
  VALUE = static_cast<int>(value);
  // "2.5" leaves 2 in VALUE and answers -2, "1E3" is whole and answers 0.
  return VALUE == value ? 0 : -2;
}

int TXTREA(std::string_view ITEM, float& VALUE) {
  VALUE = 0;
  double value = 0;
  const int status = TXTDBL(ITEM, value);
  // The first conversion settles whether the text is a number; the second can still refuse one
  // such as 1E99, which a float cannot hold.
  return status != 0 ? status : TXTOR4(ITEM, VALUE);
}

// Meant for showing: seven digits may not give the same value again, for which there is
// repeatableReal.
void REAFMT(std::string& TEXT, float VALUE) { TEXT = shortReal(VALUE, 7); }

void WINVAL(int UNIT, std::string_view DEFAULTTEXT, bool NODEFAULT, std::string_view KIND) {
  constexpr std::size_t defaultField = 100;
  CommandWindowRequest& request = CMDWINREQ;
  request.valueMode = CMDWINSTATE.takesRequests(UNIT);
  // Set before the early return, so that a request for alternatives does not outlast the question
  // it belonged to.
  request.alternativesMode = false;
  if (!request.valueMode) return;
  request.kindName = KIND;
  request.defaultText = DEFAULTTEXT.substr(0, defaultField);
  // -1 stands for no default.
  request.defaultAlternative = NODEFAULT ? -1 : 0;
}

}  // namespace quandel
