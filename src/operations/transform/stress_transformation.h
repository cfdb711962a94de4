// stress_transformation.h: turns the element stresses of a superelement into the axes of a local
// system, record by record in their place.
#pragma once
#include <span>
#include <string_view>
#include <vector>

#include "operations/transform/point_axes.h"

namespace quandel {

// Looks whether the current superelement can be transformed before anything is changed: its stress
// records and the definitions that they name. -1 after a report. `records`: how many there are.
[[nodiscard]] int checkStresses(int& records);

// Transforms the stresses of the current superelement, input and output being the same file. Result
// cases up to NRES; NPT is the highest alternative of stress points, behind which the new ones are
// numbered; ISET an element set, 0 all elements; KIND and the points as for LOCAXS, in the
// superelement's coordinates. 0, or -1 when it was broken off, or after a report when a record
// could not be read or written.
[[nodiscard]] int TRSTRS(int NRES, int NPT, int KIND, int ISET, std::span<const float> P1,
                         std::span<const float> P2, std::span<const float> P3);
// How many records a data group of the input file has, and the largest value of its first
// reference. The status is that of GNRC73, positive without such a group.
[[nodiscard]] int RECCNT(std::string_view NAME, int& NREC, int& LARGEST);
// Transforms the values of a stress record: for each of NSP points those of the components CODES,
// with ICPX 1 a real and an imaginary part of each. OUT returns the six of the tensor for each
// point, 0 where a component is missing. IDIM becomes 3 when three of the codes are cylindrical
// ones.
void TRTENS(int IELEM, int IRPA, int NSP, std::span<const int> CODES, int& IDIM, int ICPX,
            std::span<const float> VALUES, std::vector<float>& OUT, std::span<const Matrix3> TMAT);

}  // namespace quandel
