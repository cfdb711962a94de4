/*
 * Writes the first and last records of a model and reads back the loads written in between.
 * Reading back rewinds the unit of the model and leaves it behind the last record, so that writing
 * can go on.
 */
#include "converters/deck/model_frame.h"

#include "converters/deck/conversion_entries.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/combination_loads.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"
#include "foundation/utility/dates_and_identification.h"
#include "platform/record_files.h"

namespace quandel::deck {

int putModelHead(const ProgramBanner& program) {
  putRecord(IDENT{.level = 1, .type = CONVERSIONRUN.superelement});
  const int unit = CONVERSIONRUN.output(Output::model).unit;
  ProgramBanner converter;
  DECKTOID(converter.name, converter.title, converter.version, converter.item4, converter.item5,
           converter.date);
  int records = 0;
  for (const ProgramBanner* banner : {&program, &std::as_const(converter)}) {
    // Both calls get the same records variable; the first failure ends the head with -1.
    const int status = PUTDATE(unit, true, banner->name, banner->version, banner->date, records);
    if (status != 0) return -1;
  }
  return 0;
}

void putModelEnd() { putRecord(fem::IEND()); }

int readLoadsBack(FemLoads& loads) {
  const int unit = CONVERSIONRUN.output(Output::model).unit;
  if (rewindUnit(unit) != ioSuccess) return -1;
  const int status = READFEMLOADS(unit, loads);
  // The step back is made even when reading failed, and its own failure outweighs the status.
  return backspaceUnit(unit) == ioSuccess ? status : -1;  // in front of the end of the file
}

}  // namespace quandel::deck
