/*
 * Keeps account of numbered work arrays in the global table CDSLOT: who holds a slot and what for.
 * openScratchSlots has to run first, since slots start as not opened and ASCR73 hands out only
 * free ones. RSCR73 takes them back, and FSCR73 finds a slot again by owner and by the beginning
 * of its description. Owner and description pass through the same cutting and trimming when stored
 * and when searched, so that both sides compare equal.
 */
#include "database/results/scratch_slots.h"

#include "foundation/text/text_fields.h"

namespace quandel {

ScratchSlotTable CDSLOT;

namespace {

constexpr int slotCount = 99;
enum SlotState { notOpened = -2, available = 0, inUse = 1, internal = 2 };

// The number is not checked here; callers keep it within 1 to 99.
ScratchSlot& scratchSlot(int number) { return CDSLOT.slots[number]; }

void setFree(int number) { scratchSlot(number) = {available, "<NONE>", "FREE"}; }

std::string field(std::string_view text, std::size_t width) {
  return std::string(trimmed(text.substr(0, width)));
}
std::string ownerField(std::string_view text) { return field(text, 6); }
std::string descriptionField(std::string_view text) { return field(text, 50); }

}  // namespace

void openScratchSlots(int count) {
  const ScratchSlot toolkitSlot{internal, "KIFTOL", "INTERNAL KIFTOOL ARRAY"};
  for (int number = 1; number <= slotCount; ++number) {
    scratchSlot(number) = {notOpened, "", "NOT OPENED"};
    if (number <= count) setFree(number);
  }
  // Slot 10 is internal whatever the count is. These lines must follow the loop, which would
  // otherwise mark the slots as free.
  scratchSlot(10) = toolkitSlot;
  if (count >= 50) {
    for (int number = 11; number <= 44; ++number)
      scratchSlot(number) = {internal, "DARVIK", "INTERNAL DARVIK ARRAY"};
    for (int number = 45; number <= 50; ++number) scratchSlot(number) = toolkitSlot;
  } else {
    for (int number = 7; number <= 9; ++number) scratchSlot(number) = toolkitSlot;
  }
  CDSLOT.lastFound = 0;
}

int ASCR73(std::string_view OWNER, std::string_view DESCR, int& ISLOT) {
  for (int number = 1; number <= slotCount; ++number) {
    if (scratchSlot(number).state != available) continue;
    scratchSlot(number) = {inUse, ownerField(OWNER), descriptionField(DESCR)};
    ISLOT = number;
    return 0;
  }
  // ISLOT keeps its old value when nothing is free.
  return -1;
}

int RSCR73(int ISLOT) {
  if (ISLOT == -1) {
    for (int number = 1; number <= slotCount; ++number) {
      if (scratchSlot(number).state == inUse) setFree(number);
    }
    return 0;
  }
  if (ISLOT < 1 || ISLOT > slotCount) return -1;
  switch (scratchSlot(ISLOT).state) {
    case inUse:
      setFree(ISLOT);
      return 0;
    case internal:
      return -2;
    // Free slots and slots that were not opened both end here, and neither changes its state.
    default:
      return 1;
  }
}

int FSCR73(std::string_view OWNER, std::string& DESCR, int& ISLOT) {
  const std::string owner = ownerField(OWNER), beginning = descriptionField(DESCR);
  const bool hasStart = ISLOT >= 1 && ISLOT <= slotCount;
  // The search starts behind the slot found last and wraps: 0 gives 1, 5 gives 6, and 99 gives 1
  // again.
  const int start = hasStart ? ISLOT : CDSLOT.lastFound % slotCount + 1;
  // All 99 slots are tried once, the one found last at the end, so a single match is found again
  // on each call.
  for (int step = 0; step < slotCount; ++step) {
    const int number = (start - 1 + step) % slotCount + 1;
    const ScratchSlot& candidate = scratchSlot(number);
    if (candidate.state != inUse || candidate.owner != owner ||
        !candidate.description.starts_with(beginning)) {
      continue;
    }
    DESCR = candidate.description;
    ISLOT = CDSLOT.lastFound = number;
    return 0;
  }
  return 1;
}

}  // namespace quandel
