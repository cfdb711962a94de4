// Shift+Esc or Ctrl-C in a window while a command runs. The same look keeps the windows alive.
#include <algorithm>

#include "graphics/drivers/screen/screen_state.h"

namespace quandel {
namespace {

// Ctrl-C needs no box, as at the terminal. It takes along what was typed before it.
bool takeTypedInterrupt() {
  using Kind = WindowEvent::Kind;
  std::deque<ScreenEvent>& events = WSSTAT.events;
  const auto last = std::find_if(events.rbegin(), events.rend(), [](const ScreenEvent& event) {
    return event.event.kind == Kind::Character && event.event.value == controlC;
  });
  if (last == events.rend()) return false;
  events.erase(std::remove_if(events.begin(), last.base(),
                              [](const ScreenEvent& event) {
                                return event.event.kind == Kind::Character ||
                                       event.event.kind == Kind::Key;
                              }),
               last.base());
  return true;
}

}  // namespace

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
  return takeTypedInterrupt() || abortIsConfirmed() ? escape : 0;
}

}  // namespace quandel
