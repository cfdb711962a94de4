/*
 * Decides whether a model or its loads in a source and a destination file agree, so that COPY can
 * tell what it may add. VERMOD and VERLOA select both superelements and walk through the datatype
 * dictionary; for each datatype that takes part, VERDGR compares one data group, first by its
 * number of records and then record by record. The outcome of each group is weighed by kind: some
 * differences end the walk, some only give a warning, and groups absent in the destination are
 * gathered. Both files share one current selection, so the code switches between them and leaves
 * the source selected after a comparison.
 */
#include "operations/copy/data_group_compare.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <string>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "database/results/fetch_record.h"
#include "database/results/pointer_tables.h"
#include "database/results/read_in_sequence.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/merged_definitions.h"
#include "kiftool/model_records.h"
#include "kiftool/property_differences.h"
#include "kiftool/record_references.h"
#include "kiftool/whole_record.h"
#include "operations/copy/copy_settings.h"
#include "operations/copy/datatype_kinds.h"
#include "operations/copy/record_block.h"
#include "workspace/superelement_access.h"

namespace quandel {
namespace {

constexpr int loadMode = 10;

// Analyses of a model may have different supports, and sets tell nothing of results or loads.
bool isSet(std::string_view name) { return name == GSETMEMB::datatype; }
// For these groups a difference in a model gives a warning and the comparison goes on; for loads
// the exception does not hold.
bool mayDiffer(std::string_view name) {
  return name == "BNBCD" || name == "RDNODREA" || name == "RDNODBOC" || isSet(name);
}

// A difference counts only when it exceeds both limits. With absolute 0.01 and relative 0.001,
// source 100.05 against destination 100 is allowed: 0.05 is above 0.01 but below 100 * 0.001 =
// 0.1. The relative limit is measured on the destination, so swapping the files can change the
// answer. With both limits 0, any difference counts.
struct Tolerances {
  float absolute = 0, relative = 0;
  bool allow(float source, float destination) const {
    const float difference = std::abs(source - destination);
    return !(difference - absolute > 0 && difference - std::abs(destination) * relative > 0);
  }
};

// A group without a pointer table, or one the file does not know, is no error here: the status
// becomes 0, and run goes by the count.
int countRecords(std::string_view name, int& count) {
  const GroupSize size = groupSize(name);
  count = size.records;
  const bool isMissing = size.status == noPointerTable || size.status == unknownDataGroup;
  return isMissing ? 0 : size.status;
}

class GroupComparison {
 public:
  GroupComparison(std::string_view name, std::span<const int> keys, int source, int destination,
                  Tolerances tolerances, int mode)
      : name_(name),
        keys_(keys),
        source_(source),
        destination_(destination),
        tolerances_(tolerances),
        mode_(mode) {}

  // The destination is counted first and the source second, so that the early answers below leave
  // the source selected.
  int run() {
    if (const ServiceStatus failure = useFiles(destination_, destination_)) return fail(failure);
    if (const int status = countRecords(name_, inDestination_); status != 0)
      return fail({status, "GNRC73"});
    if (const ServiceStatus failure = useFiles(source_, source_)) return fail(failure);
    if (const int status = countRecords(name_, inSource_); status != 0)
      return fail({status, "GNRC73"});

    // The switch is asked before the counts are looked at, so a group that is switched off answers
    // notVerified even if a file lacks it.
    int isOn = 1;
    VERSWT(2, name_, isOn);
    if (isOn == 0) return report("WARNING: Data type verification is switched off", 1, notVerified);
    if (inSource_ == 0) return inDestination_ > 0 ? absentInSource : absentInBoth;
    if (inDestination_ == 0) return absentInDestination;
    // Unequal counts settle the matter without reading a record, except for definitions, which are
    // looked up one by one.
    if (inSource_ != inDestination_ && !mayLackSome())
      return report("Number of instances not identical", 1, different);
    // Without key positions no record can be looked up in the destination, so equal counts are all
    // that is asked for. compareDatatypes uses this for properties.
    if (keys_.empty())
      return report("Checked only number of instances (not contents)", asNote, identical);
    const int status = compareRecords();
    (void)useFiles(source_, source_);  // it was selected before
    return status;
  }

 private:
  // Walks through the source in blocks and looks up each record in the destination. The first
  // record that differs ends the walk, so at most one violation is reported per group.
  int compareRecords() {
    if (const int status = SFIR73(name_, 0); status == noPointerTable) {
      return report("Data type is absent in SOURCE", 1, absentInSource);
    } else if (status != 0) {
      return fail({status, "SFIR73"});
    }
    int verified = 0;
    for (RecordBlock<float> block; !block.isLast();) {
      // Reading a block needs the source selected and the lookups need the destination, hence two
      // switches per block instead of two per record.
      if (const ServiceStatus failure = useFiles(source_, source_)) return fail(failure);
      if (const ServiceStatus failure = block.read(name_)) return fail(failure);
      if (const ServiceStatus failure = useFiles(destination_, destination_)) return fail(failure);
      for (std::size_t i = 0; i < block.size(); ++i, ++verified) {
        const int status = compare(block.record(i));
        if (status != identical) return status;
      }
      // An interrupt is noticed between blocks, so the current block is always compared to its
      // end.
      if (TRMNAT()) return comparisonFailed;
    }
    say(asText, "Verification of:  $$$$$$$$,$$$$$$$$ instances: OK", name_, verified);
    return identical;
  }

  // Places count from 1 and include the length: place 2 is record[1], the first number behind it.
  // A key position outside the record gives reference 0.
  int compare(std::span<const float> record) {
    std::array<int, 3> references{};
    for (std::size_t i = 0; i < std::min(keys_.size(), references.size()); ++i) {
      const std::size_t place = keys_[i];
      references[i] = place >= 1 && place <= record.size() ? nearestInteger(record[place - 1]) : 0;
    }
    int status = fetch(references);
    // A definition missing in the destination is no difference; for other groups it is one even
    // though the counts agreed, since other references may fill the same number of records.
    if (status == referenceOutsideTable || status == recordNotEstablished) {
      if (mayLackSome()) return identical;
      return report("Record not present in Destination", detailLevel(), different);
    }
    if (status != 0) return fail({status, "GRES73"});
    // Behind the length; zeros at the end mean nothing.
    const std::span<const float> there = numbersOf(there_);
    // The loop runs to the end of the longer record and starts behind the length, so lengths may
    // differ: source {3, 5, 7} and destination {4, 5, 7, 0} agree, because place 4 compares a
    // filled-in 0 with 0.
    for (std::size_t i = 2; i <= std::max(record.size(), there.size()); ++i) {
      const float value = i <= record.size() ? record[i - 1] : 0;
      if (value == there_.number(i)) continue;
      // References must be equal even where the tolerance would allow the difference. Source 101
      // and destination 102 differ by 1, which a relative tolerance of 0.01 allows (1.02), yet as
      // node numbers they are a violation.
      if (!tolerances_.allow(value, there_.number(i)) ||
          isReference(i <= record.size() ? record : there, i))
        return reportViolation(references, i, value);
    }
    return identical;
  }

  // Measures may differ a little; the next node is another one.
  bool isReference(std::span<const float> record, std::size_t place) const {
    const Datatype* datatype = datatypeNamed(name_);
    // Nodes hold numbers and freedoms, the data of elements nothing but references.
    return datatype == nullptr || name_ == GNODE::datatype || name_ == GELREF1::datatype ||
           refersAt(*datatype, record, place - 1);
  }

  // Records with the same references are compared one after the other.
  int fetch(const std::array<int, 3>& references) {
    const bool isNext = references == references_;
    references_ = references;
    if (isNext) {
      const DataGroup* group = IDGR73(name_).group;
      // The chain in the destination has ended while the source still has a record; compare treats
      // that as a missing record.
      if (group == nullptr || group->IPSEQ == 0) return recordNotEstablished;
      std::string name(name_);
      int length = 0;
      const ReadStatus read = readWhole(baseReading, name, chained_, length);
      there_ = Record(std::max(length, 0));
      std::copy_n(chained_.begin(), there_.capacity(), there_.cells().begin());
      return read.status;
    }
    // The count is at least 1 here, because run answers earlier when there are no keys.
    const int count = keys_.size();
    const int status =
        count == 1   ? fetchWhole(name_, {references[0]}, there_)
        : count == 2 ? fetchWhole(name_, {references[0], references[1]}, there_)
                     : fetchWhole(name_, {references[0], references[1], references[2]}, there_);
    // Both chain answers mean that a record was found, so they count as success.
    return status == moreRecordsFollow || status == lastRecordOfChain ? 0 : status;
  }

  // What results mean: COPY brings what is missing, and each file may have its own.
  bool mayLackSome() const { return MergedDefinitions::isDefinition(name_); }
  // Sets how loudly a difference is told: plain text for loads, harmless for groups that may
  // differ, an error for the rest of the model.
  int detailLevel() const {
    if (mode_ == loadMode) return asText;
    return mayDiffer(name_) ? asHarmless : asError;
  }

  // Selects the source again first, since a failure can occur while the destination is selected.
  int fail(const ServiceStatus& failure) {
    (void)useFiles(source_, source_);
    return reportDataGroup("VERDGR", name_, failure);
  }

  // Hands the outcome back so that a caller can report and return in one statement.
  int report(std::string_view text, MessageMeaning meaning, int outcome) const {
    say(meaning,
        {"Verification of   : $$$$$$$$, ({},{}) instances (source,dest.)",
         "                  : {}"},
        name_, inSource_, inDestination_, text);
    return outcome;
  }

  int reportViolation(const std::array<int, 3>& references, std::size_t place, float value) const {
    (void)report("Relative tolerance violation", detailLevel(), different);
    for (std::size_t i = 0; i < std::min(keys_.size(), references.size()); ++i) {
      say(asText, "                  : Reference key $$ : {}", i + 1, references[i]);
    }
    say(asText,
        {"                  : Field $$$, Source value = {}",
         "                  :            Dest. value  = {}"},
        place, value, there_.number(place));
    say(asText, "Verification of data type is stopped.");
    return different;
  }

  // The name and the keys are views and must outlive the object; VERDGR builds it and runs it
  // within one statement.
  std::string_view name_;
  std::span<const int> keys_;
  int source_, destination_;
  Tolerances tolerances_;
  int mode_;
  int inSource_ = 0, inDestination_ = 0;
  std::vector<float> buffer_, chained_;
  Record there_;
  std::array<int, 3> references_{};  // of the record compared last
};

// --- whole models and loads -----------------------------------------------------------------

// What sets the comparison of models and that of loads apart.
struct Subject {
  int mode;
  bool (*takesPart)(const Datatype&);
  std::string_view differenceIn, difference;
  int differenceLevel;
  std::string_view same, notInDestination, notInSource, notInBoth;
  bool wantsAll = false;  // also the supports and sets of the source
};
constexpr Subject model{0,
                        isModelDatatype,
                        "Data group not identical : $$$$$$$$ ",
                        "Source & destination models are not identical",
                        2,
                        "Source & destination models are identical",
                        "Model is absent in destination file",
                        "Model is absent in source file",
                        "Model is absent in source & destination files"};
// With loadMode the exception for groups that may differ does not apply, so loads that differ end
// the comparison as different.
constexpr Subject loads{loadMode,
                        isLoadDatatype,
                        "Different loads in: $$$$$$$$ ",
                        "Source & destination loads are different",
                        0,
                        "Source & destination loads are identical",
                        "Loads are absent in destination file",
                        "Loads are absent in source file",
                        "No loads in source & destination files"};

// Answers different at the first difference that matters, absentInDestination if only groups are
// lacking there, and otherwise identical, even after warnings. A negative outcome of a group is
// handed up at once.
int compareDatatypes(const Subject& subject, int sourceFile, int destinationFile,
                     Tolerances tolerances) {
  // Tells a destination that lacks some groups from one without the model: if GNODE is identical
  // and GCOORD absent, the missing names are listed; if nothing is identical, the model itself is
  // called absent.
  bool hasSome = false;
  std::string missing;
  for (const Datatype& datatype : KIFDICT()) {
    if (isTextDatatype(datatype) || !subject.takesPart(datatype)) continue;
    // Other materials and sections are no other model: they are counted here, and compared later.
    const bool isProperty = PropertyDifferences::isProperty(datatype) && !mayDiffer(datatype.name);
    std::vector<int> places;
    for (const DatatypeKey& key : referenceKeys(datatype)) {
      // Properties pass no places, which makes VERDGR compare only their counts.
      if (!isProperty) places.push_back(key.position);
    }
    const int outcome =
        VERDGR(datatype.name, datatype.references, places, sourceFile, destinationFile,
               tolerances.absolute, tolerances.relative, subject.mode);
    if (outcome < 0) return outcome;
    hasSome = hasSome || outcome == identical;
    if (outcome == identical || outcome == absentInBoth || outcome == notVerified) continue;
    const bool isAbsent = outcome == absentInDestination || outcome == absentInSource;
    // Definitions absent on either side are no obstacle, as COPY brings them.
    if (isAbsent && MergedDefinitions::isDefinition(datatype.name)) continue;
    // Sets that one file lacks matter only when everything of the source is wanted.
    if (isAbsent && isSet(datatype.name) && !subject.wantsAll) continue;
    // Properties with unequal counts, or absent in the source, are passed over unless all is
    // wanted; those absent in the destination still go into the missing list.
    if (isProperty && outcome != absentInDestination && !subject.wantsAll) continue;
    if (outcome == absentInDestination) {
      missing += (missing.empty() ? "" : " ") + std::string(datatype.name);
    } else if (subject.mode != loadMode && mayDiffer(datatype.name)) {
      const bool areSets = isSet(datatype.name);
      say(asHarmless, "Warning: {} not identical", areSets ? "Sets" : "Boundary conditions");
      // This applies only where both files hold the group with different contents; where the
      // source has none, nothing of it is left uncopied.
      if (subject.wantsAll && (areSets || datatype.name == "BNBCD") && outcome != absentInSource)
        say(asError, "NOT COPIED: The destination keeps its {}.",
            areSets ? "sets" : "boundary conditions");
    } else {
      say(subject.differenceLevel, subject.differenceIn, datatype.name);
      say(subject.differenceLevel, subject.difference);
      if (subject.mode != loadMode)
        say(asError, {"To copy all the same:", "SET COPY VERIFICATION {} OFF END"}, datatype.name);
      return different;
    }
  }
  if (missing.empty()) {
    say(asText, subject.same);
    return identical;
  }
  if (hasSome) {
    say(asHarmless, {"The destination file lacks:", "{}"}, missing);
  } else {
    say(asHarmless, subject.notInDestination);
  }
  return absentInDestination;
}

// The source is selected last, so it is the current one afterwards. A missing superelement is an
// answer and not a failure: it decides which file is said to lack the model or the loads. Any
// other failure is reported and ends the comparison.
int compareSuperelements(const Subject& subject, int sourceFile, int sourceSuperelement,
                         int destinationFile, int destinationSuperelement, Tolerances tolerances) {
  const ServiceStatus destination = useSuperelement(destinationFile, destinationSuperelement);
  const ServiceStatus source = useSuperelement(sourceFile, sourceSuperelement);
  for (const ServiceStatus& answer : {destination, source}) {
    if (answer && !isMissing(answer)) return reportService({}, answer);
  }
  const auto exists = [](const ServiceStatus& answer) { return answer.status == 0; };
  if (exists(source) && exists(destination)) {
    return compareDatatypes(subject, sourceFile, destinationFile, tolerances);
  }
  say(asHarmless, exists(source)        ? subject.notInDestination
                  : exists(destination) ? subject.notInSource
                                        : subject.notInBoth);
  return exists(source) ? absentInDestination : exists(destination) ? absentInSource : absentInBoth;
}

}  // namespace

int VERDGR(std::string_view NAME, int NREF, std::span<const int> KPOS, int SRCF, int DSTF,
           float ABSTOL, float RELTOL, int MODE) {
  // Takes at most NREF positions and no more than KPOS holds: NREF 1 with three positions uses the
  // first, and a negative NREF uses none, which leaves only the counts to compare.
  const auto keys = KPOS.first(std::min(KPOS.size(), static_cast<std::size_t>(std::max(NREF, 0))));
  return GroupComparison(NAME, keys, SRCF, DSTF, {ABSTOL, RELTOL}, MODE).run();
}

int VERMOD(int SRCF, int SRCSUP, int DSTF, int DSTSUP, float ABSTOL, float RELTOL, bool WANTSALL) {
  // Works on a copy because the shared model description is constant and WANTSALL holds for this
  // call alone.
  Subject wanted = model;
  wanted.wantsAll = WANTSALL;
  return compareSuperelements(wanted, SRCF, SRCSUP, DSTF, DSTSUP, {ABSTOL, RELTOL});
}
int VERLOA(int SRCF, int SRCSUP, int DSTF, int DSTSUP, float ABSTOL, float RELTOL) {
  return compareSuperelements(loads, SRCF, SRCSUP, DSTF, DSTSUP, {ABSTOL, RELTOL});
}

}  // namespace quandel
