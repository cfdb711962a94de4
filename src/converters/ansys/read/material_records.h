// material_records.h: the material store as records of the working data base.
#pragma once
#include "converters/ansys/element_store.h"
#include "converters/ansys/read/reading_state.h"

namespace quandel {

// All answer a status and have told a failure.
[[nodiscard]] int ANWMAT();  // the isotropic ones, under their own numbers
// An element's orthotropic material becomes one that the suite has for its type; the references
// then have its number.
[[nodiscard]] int ELMMAT(const AnsysElement& ELEMENT, AnsysElementReferences& REFERENCES);
// The isotropic copy of a material. Answers 0 made, 1 it was there, below 0 a failure.
[[nodiscard]] int WriteMisosel(int ANSYSMATERIAL, int& COPY);

// The number for a material that READ makes: `wanted`, or the next one that is free, which is told.
int freeMaterial(int wanted);

}  // namespace quandel
