/*
 * Settles prefix, name and status of a file in this order, each from the command line or by a
 * question that offers the current value. One value on the command line is enough to suppress the
 * questions, unless the entry status is NO-PROMPT. The result is 0 even when the user ended the
 * command, so the caller learns of that from TRMNAT.
 */
#include "cmdinput/file_dialogue.h"

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/questions.h"
#include "foundation/system/arguments.h"
#include "foundation/text/text_editing.h"
#include "foundation/text/text_fields.h"

namespace quandel {

namespace {

struct GivenValue {
  std::string text;
  bool given = false;
};

}  // namespace

int FILDLG(std::string_view LABEL, std::string& PREFIX, std::string& NAME, std::string& STATUS,
           bool& FROMCOMMANDLINE) {
  constexpr std::size_t longestValue = 512;
  constexpr int doesNotFit = -4;
  FROMCOMMANDLINE = false;
  GivenValue prefix, name, status;
  for (auto [key, value] : {std::pair{"PREFIX", &prefix}, {"NAME", &name}, {"STATUS", &status}}) {
    value->given = GetArgValue(key, value->text) == 0;
    if (!value->given) continue;
    FROMCOMMANDLINE = true;
    // Returns before a field is changed, but FROMCOMMANDLINE is already true.
    if (value->text.size() > longestValue) return doesNotFit;
  }
  // This is a view into STATUS and must not be used once STATUS has been assigned below.
  const std::string_view entryStatus = trimmed(STATUS);
  const bool alwaysAsk = entryStatus == "NO-PROMPT";
  // Values of the command line still replace the current ones in settle, but then serve only as
  // defaults of the questions.
  if (alwaysAsk) FROMCOMMANDLINE = false;

  const std::string label(isBlank(LABEL) ? "Database File" : trimmed(LABEL));
  // False when the user ended the command.
  const auto settle = [&](std::string& field, const GivenValue& value) {
    if (trimmed(field) == "_NOT_ASK_") return true;
    if (value.given && (FROMCOMMANDLINE || alwaysAsk)) field = value.text;
    if (FROMCOMMANDLINE) return true;
    return &field == &PREFIX ? askFilePrefix(field, field, label + " Prefix")
                             : askFileName(field, field, label + " Name");
  };
  if (!settle(PREFIX, prefix) || !settle(NAME, name)) return 0;
  if (alwaysAsk || entryStatus == "_NOT_ASK_") return 0;

  const Words choices = {"OLD", "NEW"};
  // An entry status other than NEW counts as OLD.
  int choice = entryStatus == "NEW" ? 2 : 1;
  if (FROMCOMMANDLINE) {
    // The program's own start asks for whatever is there.
    if (status.given && equalIgnoringCase(trimmed(status.text), "UNKNOWN")) {
      STATUS = "UNKNOWN";
      return 0;
    }
    // A status that fits neither word, or both, keeps the choice made on entry; "/STATUS=N" finds
    // NEW, number 2.
    const int found = status.given ? TXFIND(status.text, choices) : 0;
    if (found > 0) choice = found;
  } else {
    NXTALT(choice, choice, label + " Status", choices);
    if (TRMNAT()) return 0;
  }
  STATUS = choices[choice - 1];
  return 0;
}

}  // namespace quandel
