/*
 * Decides what becomes of each record of a merged file and moves the numbers in it behind those of
 * the working file. mergeAction chooses by datatype and record type, and looks at the offsets only
 * to see whether numbers change at all. For the numbers there are two ways with the same result:
 * renumberRecord looks up the references of one record, while Renumbering works out fixed places
 * once and then only adds. Both take their offsets from the table `shifts`, so a kind of reference
 * that is missing there keeps its numbers.
 */
#include "shell/files/merged_records.h"

#include <algorithm>

#include "database/results/data_group_catalogue.h"
#include "kiftool/property_differences.h"
#include "kiftool/record_references.h"
#include "kiftool/result_records.h"

namespace quandel {
namespace {

// The offset is a pointer to a member, so one constant table serves whatever MergeOffsets is
// passed in.
struct Shift {
  std::string_view kind;
  int MergeOffsets::*offset;
};
constexpr Shift shifts[] = {
    {referenceKind::resultCase, &MergeOffsets::resultCase},
    {referenceKind::wave, &MergeOffsets::resultCase},  // its load case goes as far
    {referenceKind::loadCase, &MergeOffsets::loadCase},
    {referenceKind::run, &MergeOffsets::run},
    {referenceKind::series, &MergeOffsets::series},
    {referenceKind::abscissa, &MergeOffsets::abscissa},
    {referenceKind::ordinate, &MergeOffsets::ordinate},
};

// The order of the tests matters: an element is checked whatever its record type, and a chained
// record is compared before its datatype is asked for anything else.
MergeAction actionForModel(const Datatype& datatype, int recordType) {
  if (datatype.name == GELMNT1::datatype) return MergeAction::CheckElement;
  if (recordType == chainedType) return MergeAction::Compare;
  const bool isStored = beginsWithCount(recordType) && !PropertyDifferences::isProperty(datatype) &&
                        datatype.name != GSETMEMB::datatype && !datatype.name.starts_with("SCON");
  return isStored ? MergeAction::Store : MergeAction::Ignore;
}

}  // namespace

MergeAction mergeAction(std::string_view name, int recordType, const MergeOffsets& offsets) {
  const Datatype* datatype = datatypeNamed(name);
  if (datatype == nullptr) {
    // It is not known what its numbers refer to. Where nothing gets new ones they stay right.
    return offsets == MergeOffsets{} ? MergeAction::StandOnce : MergeAction::Compare;
  }
  // Asked before the owner, so that it wins over storing. Without an offset or a map the load
  // cases keep their numbers, and the record takes the usual way below.
  if ((offsets.loadCase > 0 || offsets.loads != nullptr) &&
      hidesReferences(*datatype, referenceKind::loadCase))
    return MergeAction::LeaveOut;
  switch (datatype->owner) {
    case RecordOwner::File:
      return name == "DATE" ? MergeAction::Store : MergeAction::Ignore;
    case RecordOwner::Definition:
      return MergeAction::Define;
    case RecordOwner::Hierarchy:
      return recordType == textType ? MergeAction::Ignore : MergeAction::Store;
    default:
      break;
  }
  if (datatype->keys.empty()) return MergeAction::StandOnce;
  return datatype->owner == RecordOwner::Model ? actionForModel(*datatype, recordType)
                                               : MergeAction::Store;
}

bool isOfACase(std::string_view name) {
  const Datatype* datatype = datatypeNamed(name);
  if (datatype == nullptr) return false;
  using enum RecordOwner;
  constexpr RecordOwner owners[] = {LoadCase, ResultCase, Wave, Series};
  return std::ranges::find(owners, datatype->owner) != std::end(owners);
}

template <class Number>
void renumberRecord(const Datatype& datatype, const MergeOffsets& offsets,
                    std::span<Number> record) {
  // The run is raised before anything is added: with 200 runs present, 0 becomes 1 and then 201,
  // behind the last one.
  if (datatype.name == RDRESREF::datatype && offsets.resultCase > 0) giveRun(record);
  forEachReference(datatype, record, [&](const DatatypeKey& key, Number& number) {
    // Compared while the number is still that of the merged file. `laterBy` comes on top of the
    // usual offset: with laterFrom 2, laterBy 500 and offset 10, case 2 becomes 512 and case 1
    // becomes 11.
    const bool isLater =
        offsets.laterFrom > 0 && number >= offsets.laterFrom &&
        (key.kind == referenceKind::resultCase || key.kind == referenceKind::wave ||
         (offsets.areWaves && key.kind == referenceKind::loadCase));
    if (isLater) number += offsets.laterBy;
    // The map takes the place of the load case offset, so the return keeps the table below from
    // adding that as well.
    if (key.kind == referenceKind::loadCase && offsets.loads != nullptr) {
      const auto renewed = offsets.loads->find(nearestInteger(number));
      number = renewed != offsets.loads->end() ? static_cast<Number>(renewed->second)
                                               : number + offsets.furtherLoad;
      return;
    }
    for (const Shift& shift : shifts) {
      if (shift.kind == key.kind) number += offsets.*shift.offset;
    }
  });
}

// Most records have each reference at a fixed place, which gets the same offset in all of them.
Renumbering::Renumbering(const Datatype& datatype, const MergeOffsets& offsets)
    : datatype_(&datatype),
      offsets_(offsets),
      isSettled_(offsets.laterFrom <= 0),
      needsRun_(datatype.name == RDRESREF::datatype && offsets.resultCase > 0) {
  // Keys and cross references count alike. The datatype is kept by its address and must outlive
  // this object.
  for (const auto keys : {datatype.keys, datatype.crossReferences}) {
    for (const DatatypeKey& key : keys) {
      const auto shift = std::ranges::find(shifts, key.kind, &Shift::kind);
      if (shift == std::end(shifts) || key.position < 1) continue;
      // One reference that repeats, hangs on a condition or needs the map sends all records of the
      // datatype to renumberRecord, and `places_` is then not used. Kinds without a shift were
      // skipped above and can't cause this.
      isSettled_ = isSettled_ && key.step == 0 && key.conditionAt == 0 &&
                   (offsets.loads == nullptr || key.kind != referenceKind::loadCase);
      const int offset = offsets.*shift->offset;
      // Positions count from 1; `apply` subtracts one and passes over places beyond the end of a
      // short record.
      if (offset != 0) places_.push_back({static_cast<std::size_t>(key.position), offset});
    }
  }
}

// The template's body is in this source alone, and the header declares these two as extern.
// Another number type needs a line in both.
template void renumberRecord<float>(const Datatype&, const MergeOffsets&, std::span<float>);
template void renumberRecord<double>(const Datatype&, const MergeOffsets&, std::span<double>);

}  // namespace quandel
