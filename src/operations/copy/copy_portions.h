// copy_portions.h: copies a superelement's model, loads or one of its cases.
#pragma once
#include <map>
#include <set>

#include "kiftool/datatype_dictionary.h"
#include "kiftool/merged_definitions.h"

namespace quandel {

enum CopyPortion : int {
  hierarchyPortion = 0,
  modelPortion = 1,
  loadsPortion = 2,         // with their waves; destinationCase is added to the load-case numbers
  descriptionsPortion = 3,  // what result records mean
  resultCasePortion = 4,
  loadCasePortion = 6
};
enum PortionStatus : int {
  portionCopied = 0,
  noSourceData = 1,
  alreadyThere = 2,
  noGeometry = 3,      // in the destination
  portionFailed = -1,  // a data base error; the destination is as it was
  portionNotUnderstood = -2,
  noRoomForCases = -3,   // no table holds those of this COPY: the next one would fail, too
  portionBrokenOff = -5  // by the user; the destination is as it was
};

struct Portion {
  CopyPortion mode = hierarchyPortion;
  int source = 0, sourceSuperelement = 0;  // a results file, and a superelement there
  int destination = 0, destinationSuperelement = 0;
  int sourceCase = 0, destinationCase = 0;     // references
  int highestCase = 0;                         // that the COPY will use
  const MergedDefinitions* defined = nullptr;  // with other numbers in the destination
  // resultCasePortion: the numbers of its wave; 0: that of the case
  int sourceWave = 0, destinationWave = 0;
  // loadsPortion: the load cases that come, and their numbers; null: all.
  const std::map<int, int>* loads = nullptr;
};
// Which reference of its records, from 0, tells the case that they belong to; -1: the datatype does
// not go with cases of this portion.
int placeOfCase(CopyPortion portion, const Datatype& datatype);

// Whether the input file's current superelement has a case; with loadsPortion: loads of a case.
bool hasCase(CopyPortion portion, int reference);

// The result cases of which the current superelement of a file has more than number and name: the
// top one lists those of all others.
std::set<int> casesWithData(int file);

// Copies one portion and saves the destination superelement. Records that are there stay as they
// are: whoever replaces a case makes room for it. NSTORED grows by the records copied.
[[nodiscard]] int COPMOD(const Portion& PORTION, int& NSTORED);
// Whether a superelement of the destination lacks kinds of model data that the source has: a
// portion would bring them.
bool lacksModelData(int sourceFile, int sourceSuperelement, int destinationFile,
                    int destinationSuperelement);
// The highest load-case number of a superelement.
[[nodiscard]] int NUMLOA(int FILE, int SUP, int& NLOAD);

}  // namespace quandel
