// data_group_copy.h: copies records of one datatype between results files, with other references.
#pragma once
#include <map>
#include <span>
#include <string_view>

#include "kiftool/merged_definitions.h"
#include "kiftool/missing_references.h"

namespace quandel {

enum GroupCopyStatus : int {
  groupCopied = 0,
  groupAbsent = 1,
  nothingToCopy = 2,
  copyDataBaseError = -1,
  copyDictionaryError = -2,
  copyIllegalReferences = -3,
  copyNotImplemented = -4,
  copyBrokenOff = -5  // by the user
};

// Copies records of the source's current superelement to that of the destination; both are selected
// before. NREF 0 copies all records whose references are new there. Else IREF tells which records:
// a reference, or 0 for any; INEW has the new reference, or with 0 what is added to it. A record
// that the destination has under its new references stays. NCOPY: how many were copied.
// DEFINED: definitions that have other numbers in the destination; null when none has. REFERENCES:
// learns what the copied records are for. NUMBERS: what the references get whose INEW is
// asNumbered; records with others stay behind.
constexpr int asNumbered = -1;
[[nodiscard]] int COPDGR(std::string_view NAME, int NREF, std::span<const int> IREF,
                         std::span<const int> INEW, int SRCF, int DSTF, int& NCOPY,
                         const MergedDefinitions* DEFINED = nullptr,
                         IncomingReferences* REFERENCES = nullptr,
                         const std::map<int, int>* NUMBERS = nullptr);
// Brings the definitions that the destination lacks. One that has another there under its number
// gets a new one, which `defined` knows then.
[[nodiscard]] int copyDefinitions(int sourceFile, int destinationFile, MergedDefinitions& defined,
                                  int& copies);

}  // namespace quandel
