// primitives.h: every point that is drawn passes here: transformed, clipped, sent.
//
// The caller sets point, lineMode, flat and positionKind in KRNSTA.primitive first.
#pragma once
#include <span>

#include "graphics/kernel/kernel_state.h"

namespace quandel {

int PRMPRC();  // processes the point; answers the clip result of CLPSEG
int PRMPOS();  // the same for points that also move the current position
int PRMP2D();  // the same for a displacement in x and y; the current position stays

void sendPosition(Order order, const HomogeneousPoint& point);
void sendLineMode(int mode);  // unless the device has it already
HomogeneousPoint dividedByW(const HomogeneousPoint& point);
// The next draw begins with a move to this point, which is transformed already.
void continueFrom(const HomogeneousPoint& point);
// A point with something that is no number is left out, which is reported once a picture.
bool isNumber(const HomogeneousPoint& point);
void leaveOutPoint();

// Orders that callers send by themselves draw from where LINE and its like left off, and these go
// on from there. False: it draws nothing, for its place is no number, or it is a marker outside the
// window.
[[nodiscard]] bool goToWhereOrderBegins(Order order);
// False: it is none that can be drawn to.
[[nodiscard]] bool notePosition(Order order, std::span<const float> coordinates);

}  // namespace quandel
