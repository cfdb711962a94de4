#include "graphics/kernel/graphics_errors.h"
#include "graphics/kernel/kernel_state.h"
#include "graphics/plov.h"
namespace quandel {
void CSIZES(float WIDTH, float HEIGHT) {
  if (!ENTCHK(190, EntryState::any)) return;
  KRNSTA.character.width = WIDTH;
  KRNSTA.character.height = HEIGHT;
  KRNSTA.character.sizeSet = true;
}
}  // namespace quandel
