// transformations.h: matrices, and the way from user coordinates to the device.
#pragma once
#include <array>
#include <optional>

#include "graphics/kernel/kernel_state.h"

namespace quandel {

HomogeneousPoint VECMAT(const HomogeneousPoint& V, const TransformMatrix& M);  // M v
TransformMatrix MATPRD(const TransformMatrix& P, const TransformMatrix& Q);    // Q acts first
std::optional<TransformMatrix> MATINV(const TransformMatrix& M);               // none: singular
void TRNPNT();  // transforms the current point of KRNSTA.primitive
// The rotation that lays this direction onto the z axis; the identity after error 113.
TransformMatrix PLNROT(float NX, float NY, float NZ);
TransformMatrix DEVMAT();  // window coordinates to the raster of the current device

// A point against the window: bit values 1 x too small, 2 too large, 4 and 8 for y, 16 and 32 for z
// (unless the window is 2-D). 0 is inside.
int WINOUT(const HomogeneousPoint& POINT);
// Moves A along the segment to B onto the boundary that the highest bit of CODE names.
void WINCUT(HomogeneousPoint& A, const HomogeneousPoint& B, int CODE);

}  // namespace quandel
