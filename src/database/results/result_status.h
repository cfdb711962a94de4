// result_status.h: the statuses of the result data base, their texts, and how failures are
// reported.
//
// 0 is done. A positive status is a condition that the caller handles and that leaves the data
// base consistent; a negative one an error, already reported on the print unit.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

enum ResultStatus : int {
  endOfResults = 7301,
  endOfSuperelement = 7302,
  endOfDataGroup = 7303,
  recordLongerThanBuffer = 7304,
  referenceOutsideTable = 7305,
  recordNotEstablished = 7306,
  recordAlreadyEstablished = 7307,
  impossibleFileType = 7308,
  noPointerTable = 7309,
  pointerTableExists = 7310,
  scratchArrayNotLocated = 7311,
  pointerTableNotCreated = 7312,
  pointerTableNotAllocated = 7313,
  pointerTableNotWritten = 7314,
  recordNotWritten = 7315,
  formattedWriteError = 7316,
  unformattedWriteError = 7317,
  recordNotAllocated = 7318,
  writingNotAllowed = 7319,
  pointerTableTemporary = 7321,
  pointerTableNotReleased = 7322,
  pointerTableNotRead = 7324,
  recordNotRead = 7325,
  formattedReadError = 7326,
  unformattedReadError = 7327,
  recordNotReleased = 7328,
  unknownDataGroup = 7331,
  pointerOutsideRecord = 7332,
  tableReductionIgnored = 7333,
  tooManyPointerTables = 7334,
  referenceTooLarge = 7335,
  referenceNotPositive = 7336,
  pointerTableCorrupted = 7337,
  unsupportedDataGroup = 7339,
  noResultDataBase = 7341,
  superelementExists = 7342,
  fileKeyTableNotUpdated = 7344,
  referenceNotFound = 7345,
  resultDataNotFound = 7346,
  resultFileNotClosed = 7349,
  moreRecordsFollow = 7351,  // chained records with the same references
  lastRecordOfChain = 7352,
  chainedRecordNotExtended = 7353,
  precisionChanged = 7354,  // go on with the other family
  recordDestroyed = 7356,
  noFreeSlot = 7399,
};

// The 60-character text of a status, without trailing blanks; an undefined one shows its number.
void ETXT73(int CODE, std::string& TEXT);
inline std::string ETXT73(int CODE) {
  std::string text;
  ETXT73(CODE, text);
  return text;
}

// " *** ERROR RETURN FROM name, ERROR FLAG =" and the status in 6 columns, behind the fault lines.
// Answers the status, so that a routine can end with `return errorReturn(...)`.
int errorReturn(std::string_view routine, int status);
// " *** ERROR name, FLAG=" status, the storage layer's flag when it is negative, and the fault
// text.
int errorLine(std::string_view routine, int status, std::string_view fault);

// The storage layer's error flag: true when a call failed; clears it when asked to.
bool storageFailed();
void clearStorageError();

}  // namespace quandel
