// primitives.h: every point that is drawn passes here: transformed, clipped, sent.
//
// The caller sets point, lineMode, flat and positionKind in KRNSTA.primitive first.
#pragma once

namespace quandel {

int PRMPRC();  // processes the point; answers the clip result of CLPSEG
int PRMPOS();  // the same for points that also move the current position
int PRMP2D();  // the same for a displacement in x and y; the current position stays

}  // namespace quandel
