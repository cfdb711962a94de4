/*
 * Takes the lines ET and KEYOPT over into the table of element types, ANSYSTYPES. Both handlers
 * read all their numbers before they ask whether the line is legal, and both end in
 * setKeyOption(), which keeps option 3 and tells of options that change the stiffness or mass of
 * an element in a way that is lost.
 */
#include "converters/ansys/read/element_type_commands.h"

#include <algorithm>
#include <array>

#include "converters/ansys/element_types.h"
#include "converters/ansys/read/command_replies.h"
#include "converters/ansys/shared_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/number_text.h"

namespace quandel {

namespace {

// The slot is an index into the table and is not checked here: the callers check its range.
void setKeyOption(int slot, int option, int value) {
  if (option == 3) ANSYSTYPES.keyOption3[slot] = value;
  // Some take the bending or the membrane stiffness of a shell away, make hinges at the ends of a
  // beam, or give a mass by its volume.
  const AnsysElementType& type = declaredType(slot);
  if (value == 0 || option < type.otherMeanings.first || option > type.otherMeanings.last) return;
  sayLost(
      asError,
      {type.properties == asMass
           ? "Masses of element type $$$$ are given by their volumes (KEYOPT $)."
       : option == 1 ? "Shells of element type $$$$ have only a part of their stiffness (KEYOPT $)."
                     : "Beams of element type $$$$ have hinges at one end (KEYOPT $).",
       "This is not handled."},
      slot, option);
}

bool isLetter(char c) { return c >= 'A' && c <= 'Z'; }

// The letters of "SHELL63" can be left out. -1: it is no type.
int typeNumber(std::string_view name) {
  // "SHELL63" and "63" both give 63; "SHELL" alone leaves nothing and gives -1.
  name.remove_prefix(std::ranges::find_if_not(name, isLetter) - name.begin());
  int number = 0;
  return !name.empty() && TXTOI4(name, number) == 0 ? number : -1;
}

}  // namespace

int declareElementType(int slot, int type, std::span<const int> keyOptions) {
  if (slot < 1 || slot > AnsysTypeSlots::maximum) {
    say(asError, "Element type number $$$$$$$$$$$ is not in range 1 - $$$$.", slot,
        AnsysTypeSlots::maximum);
    return commandError;
  }
  if (const int readAs = ansysElementType(type).readAs; readAs != 0) {
    say(asWarning, "Ansys element type {} converted to Ansys element type {}", type, readAs);
  }
  // The type is kept as it was given, also when the message names another one.
  ANSYSTYPES.type[slot] = type;
  // A slot that is declared again must not keep the option of its former type.
  ANSYSTYPES.keyOption3[slot] = 0;
  ANSYSTYPES.count = std::max(ANSYSTYPES.count, slot);
  int option = 0;
  for (const int value : keyOptions) setKeyOption(slot, ++option, value);
  return 0;
}

int takeElementType(int, const AnsysFields& FIELDS) {
  AnsysNumbers numbers(FIELDS);
  const int slot = numbers.integer(2), type = typeNumber(FIELDS[3]);
  std::array<int, 6> keyOptions{};
  // Fields 4 to 9 are the options 1 to 6; blank ones are 0.
  int field = 4;
  for (int& value : keyOptions) value = numbers.integer(field++);
  if (!numbers.legal || type < 0) return refuseCommand("ET");
  return declareElementType(slot, type, keyOptions);
}

int takeKeyOption(int, const AnsysFields& FIELDS) {
  AnsysNumbers numbers(FIELDS);
  const int slot = numbers.integer(2), option = numbers.integer(3), value = numbers.integer(4);
  if (!numbers.legal) return refuseCommand(FIELDS[1]);
  // A slot out of range is passed over without a message.
  if (slot >= 1 && slot <= AnsysTypeSlots::maximum) setKeyOption(slot, option, value);
  return 0;
}

}  // namespace quandel
