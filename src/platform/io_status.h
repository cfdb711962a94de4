// io_status.h: the codes that every call on a unit or a file answers.
#pragma once

namespace quandel {

// 0 is success. The positive codes are those whose texts IOSTXT knows.
enum IoStatus : int {
  ioEndOfFile = -1,  // nothing left to read
  ioSuccess = 0,
  ioRecordTooLong = 22,  // a record does not fit the record length
  ioBackspaceError = 23,
  ioCloseError = 28,
  ioFileNotFound = 29,
  ioOpenFailure = 30,
  ioWrongForm = 31,    // text asked of an unformatted unit, or the other way round
  ioInvalidUnit = 32,  // unit number below 0, or the unit is not open
  ioNoSuchRecord = 36,
  ioWriteError = 38,
  ioReadError = 39,
  ioBadFileName = 43,
  ioKeywordError = 45,
  ioReadOnly = 47,        // write to a file opened for reading
  ioFormatLoop = 60,      // items left, but the format takes none
  ioFormatMismatch = 61,  // an item of another type than the format wants
  ioFormatSyntax = 62,    // a format that cannot be understood
  ioOutputConversion = 63,
  ioInputConversion = 64,  // malformed number
  ioRecordTooShort = 67,   // more data asked for than the record holds
  ioAccessDenied = 600,
  ioFileExists = 601,
  ioSeveralNames = 604,  // the name fits several files that differ in the case of letters alone
  ioBadStructure = 605,  // the length marks of an unformatted record do not agree
  ioInUse = 607,         // another program writes the file
  ioNoSpace = 608,
};

}  // namespace quandel
