/*
 * Collects pipes, and general beams whose inertias show no preferred direction, into one set of
 * section numbers.
 */
#include "converters/round_sections.h"

#include "foundation/sections/beam_sections.h"
#include "kiftool/model_records.h"
#include "kiftool/record_reader.h"

namespace quandel {

std::unordered_set<int> sectionsThatBendAlike() {
  std::unordered_set<int> sections{0};
  const auto addPipe = [&](const GPIPE& pipe) { sections.insert(pipe.number); };
  const auto addGeneral = [&](const GBEAMG& beam) {
    const auto& has = beam.properties;
    // Equal inertias are not enough: a product of inertia would still make two directions at 45
    // degrees differ. The comparison is exact, without a tolerance.
    if (has[inertiaY] == has[inertiaZ] && has[productOfInertia] == 0) sections.insert(beam.number);
  };
  (void)forEachRecord<GPIPE>(addPipe);  // sections that can't be read are told elsewhere
  (void)forEachRecord<GBEAMG>(addGeneral);
  return sections;
}

}  // namespace quandel
