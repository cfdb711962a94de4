// Shift+Esc while a command runs. The same look keeps the windows alive.
#include "graphics/drivers/screen/screen_state.h"

namespace quandel {

bool abortIsConfirmed() {
  constexpr int yes = 0;
  if (!takeAbortKey()) return false;
  const Box question{"Abort command", "Enter YES to abort command, NO to continue", {"Yes", "No"}};
  return askBox(question) == yes;
}

int askToAbort() {
  using namespace std::chrono_literals;
  constexpr int escape = 27;
  if (!displayIsOpen()) return 0;
  const auto now = std::chrono::steady_clock::now();
  if (now - WSSTAT.lastLook < 50ms) return 0;  // long loops ask all the time
  WSSTAT.lastLook = now;
  tendWindows();
  // A click answers the question that the user sees, and none is shown now.
  std::erase_if(WSSTAT.events, [](const ScreenEvent& event) {
    return event.event.kind == WindowEvent::Kind::Press ||
           event.event.kind == WindowEvent::Kind::Release;
  });
  return abortIsConfirmed() ? escape : 0;
}

}  // namespace quandel
