// beam_orientation.h: unit vectors, eccentricities and local axes of beams.
#pragma once
#include <span>

#include "converters/ansys/element_store.h"
#include "converters/ansys/node_axes.h"
#include "converters/ansys/read/reading_state.h"

namespace quandel {

// Both write the element's record, when it has one, and put its number into the references. All
// steps answer a status and have told a failure. SGECCN wants the element's beam property made.
[[nodiscard]] int SGUNVC(const AnsysElement& ELEMENT, AnsysElementReferences& REFERENCES);
[[nodiscard]] int SGECCN(const AnsysElement& ELEMENT, AnsysElementReferences& REFERENCES);
// Local axes of a beam from its nodes (ANSYS numbers, without the orientation node) and the unit
// vector that SGUNVC stored under TRANSFORMATION.
[[nodiscard]] int ANCTRA(int TRANSFORMATION, std::span<const int> NODES, BeamAxes& AXES);

// The end nodes of a beam. ANSYS has its middle node behind them.
std::span<const int> beamEnds(const AnsysElement& element);

// A vector of a system that is turned by these angles (THXY, THYZ, THZX, in degrees).
Vector3 alongGlobalAxes(const Vector3& angles, const Vector3& vector);
NodeAxes axesAt(const Vector3& angles);

// The x direction of a local coordinate system. False: system 0, or one that was not defined; the
// direction is then that of the global x axis.
bool GLOCDT(int SYSTEM, Vector3& DIRECTION);

}  // namespace quandel
