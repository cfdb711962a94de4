/*
 * Turns the numeric statuses of the result data base into texts and prints error lines on behalf
 * of the routines that fail. ETXT73 looks a code up in a table, and builds a text with the number
 * for a code that has no entry. The two report functions print a status and hand it back, so a
 * caller can report and return in one statement. They share the global flag DHSPAR.IERR with the
 * storage layer: errorLine reads it through storageFailed to decide on its layout, and it stays
 * set until clearStorageError or other code resets it.
 */
#include "database/results/result_status.h"

#include <array>
#include <cstdlib>

#include "database/results/result_state.h"
#include "database/storage/error_reports.h"
#include "database/storage/storage_parameters.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "platform/number_editing.h"

namespace quandel {
namespace {

// These 27 characters and the 9 columns of the number make a text of 36 characters, which fits the
// 60 that the header promises.
constexpr std::string_view undefinedCode =
    "ERROR MESSAGE NOT DEFINED, ";  // and the code in 9 columns

// Texts of the codes 7301 to 7356; empty: not defined.
constexpr std::array<std::string_view, 56> ErrorText73Table = {
    "End of result file.",                                 // 7301
    "End of superelement.",                                // 7302
    "End of data group type.",                             // 7303
    "Data group longer than buffer.",                      // 7304
    "Reference outside pointer table.",                    // 7305
    "Record is empty or not established.",                 // 7306
    "Record is already established with same reference.",  // 7307
    "Impossible file type for operation.",                 // 7308
    "Pointer table is not established.",                   // 7309
    "Pointer table already exists.",                       // 7310
    "Scratch array not located.",                          // 7311
    "Failure to create pointer table.",                    // 7312
    "Error in allocation of pointer table.",               // 7313
    "Error writing to pointer table.",                     // 7314
    "Error writing to addressable results file.",          // 7315
    "Error writing to formatted results file.",            // 7316
    "Error writing to unformatted results file.",          // 7317
    "Error in allocation of result file record.",          // 7318
    "Writing is not allowed on this file.",                // 7319
    "",                                                    // 7320
    "Pointer table is temporary and not completed.",       // 7321
    "Failure to release pointer table.",                   // 7322
    "",                                                    // 7323
    "Error reading pointer table.",                        // 7324
    "Error reading addressable result file.",              // 7325
    "Error reading from formatted results file.",          // 7326
    "Error reading from unformatted results file.",        // 7327
    "Failure to release record.",                          // 7328
    "",                                                    // 7329
    "",                                                    // 7330
    "Unknown data group type.",                            // 7331
    "Pointer is outside record size.",                     // 7332
    "Attempt to reduce pointer table size is ignored.",    // 7333
    "Maximum number of pointer table headers exceeded.",   // 7334
    "Maximum reference value exceeded.",                   // 7335
    "Reference value is zero or negative.",                // 7336
    "Pointer table is empty or corrupted.",                // 7337
    "Wrong number of Reference values.",                   // 7338
    "Unsupported data group type.",                        // 7339
    "",                                                    // 7340
    "File does not contain result data base.",             // 7341
    "Result data with same reference already exists.",     // 7342
    "",                                                    // 7343
    "Impossible to update file key table.",                // 7344
    "Specified Reference not found.",                      // 7345
    "Result data not found.",                              // 7346
    "Result data with same reference already exists.",     // 7347
    "",                                                    // 7348
    "Error closing direct access results file.",           // 7349
    "",                                                    // 7350
    "More records with same identification.",              // 7351
    "Last record with this identification.",               // 7352
    "Record type 5 cannot be extended by PREM73.",         // 7353
    "Data precision has changed.",                         // 7354
    "",                                                    // 7355
    "Record is empty or destroyed.",                       // 7356
};

}  // namespace

// The sign is dropped for the lookup, so an error and the condition with the same number share one
// text: 7304 and -7304 both give entry 4, which is element 3 of the table.
void ETXT73(int CODE, std::string& TEXT) {
  // The absolute value is taken as a long long, because the smallest int has no positive
  // counterpart in an int.
  const long long entry = std::llabs(CODE) - 7300;
  // The caller's string may still hold an older text. Once it is empty, a single test below covers
  // both a code outside the table and a code whose table text is empty.
  TEXT.clear();
  // Entry 1 is code 7301 and entry 56 is code 7356. Code 7300 gives 0 and 7399 gives 99, so both
  // fall through to the undefined text.
  if (entry >= 1 && entry <= std::ssize(ErrorText73Table)) {
    TEXT = ErrorText73Table[entry - 1];
  }
  // The number keeps its sign here: -7399 fills the 9 columns with four blanks and five
  // characters.
  if (TEXT.empty()) TEXT = std::string(undefinedCode) + integerColumns(CODE, 9);
  // Only the negative forms, -7316 and -7317, get the cause of the failed write appended. The same
  // codes with a positive sign keep the plain table text.
  const bool isNotWritten = CODE == -formattedWriteError || CODE == -unformattedWriteError;
  if (isNotWritten && RESULTFILES.writeFailure != 0)
    TEXT += " " + std::string(trimmedBoth(IOSTXT(RESULTFILES.writeFailure)));
}

int errorReturn(std::string_view routine, int status) {
  ReportLine()
      .text(" *** ERROR RETURN FROM ")
      .text(routine)
      .text(", ERROR FLAG =")
      .integer(status, 6)
      .print();
  return status;
}

// With a storage failure the fault text moves to a second line, indented by 5, because the storage
// flag takes its place on the first. The flag is only read here, so a caller that wants to go on
// must clear it.
int errorLine(std::string_view routine, int status, std::string_view fault) {
  ReportLine line;
  line.text(" *** ERROR ").text(routine).text(", FLAG=").integer(status, 6);
  if (storageFailed()) {
    line.text(" DHS ERROR FLAG=").integer(DHSPAR.IERR, 6).print();
    ReportLine(5).text(fault).print();
  } else {
    line.text(" ").text(fault).print();
  }
  return status;
}

// Only negative values count as a failure; zero and positive values of the flag do not.
bool storageFailed() { return DHSPAR.IERR < 0; }
void clearStorageError() { DHSPAR.IERR = 0; }

}  // namespace quandel
