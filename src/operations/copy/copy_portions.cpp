/*
 * Copies one portion of a superelement, such as its model, its loads or a single case, from one
 * file to another, and tells which cases and loads a file holds. COPMOD runs a PortionCopier,
 * which checks the destination, walks the datatypes of the source and gives each one that belongs
 * to the portion to COPDGR, with the references to take and those to write. Data is saved once at
 * the end, and a failure goes back to what was saved before. Most functions read the file and
 * superelement that were selected last, so the order of the useSuperelement and useFiles calls
 * matters.
 */
#include "operations/copy/copy_portions.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <vector>

#include "database/results/pointer_tables.h"
#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"
#include "kiftool/groups_there.h"
#include "kiftool/record_references.h"
#include "kiftool/result_records.h"
#include "kiftool/whole_record.h"
#include "operations/copy/data_group_copy.h"
#include "operations/copy/datatype_kinds.h"
#include "operations/copy/result_case_names.h"
#include "workspace/selected_files.h"
#include "workspace/superelement_access.h"

namespace quandel {
namespace {

constexpr std::string_view portionsRoutine = "COPMOD";

int reportNoGeometry() {
  say(asError, "Model geometry is absent in destination file");
  return noGeometry;
}

// loadsPortion isn't among them: it can be renumbered too, but no room is made for it beforehand.
bool isCasePortion(CopyPortion mode) {
  return mode == resultCasePortion || mode == loadCasePortion;
}

// Whether a reference of this kind names the case of the portion.
bool isCaseKey(CopyPortion mode, const DatatypeKey& key) {
  // A wave key names the case in both kinds of portion. copyDatatype gives it the number of the
  // wave, which may differ from that of the case.
  if (mode == resultCasePortion)
    return key.kind == referenceKind::resultCase || key.kind == referenceKind::wave;
  if (mode == loadCasePortion || mode == loadsPortion)
    return key.kind == referenceKind::loadCase || key.kind == referenceKind::wave;
  return false;
}

bool belongsToPortion(const Portion& portion, const Datatype& datatype) {
  const CopyPortion mode = portion.mode;
  // What belongs to the file as a whole goes with the hierarchy and with the model alike, except
  // IEND.
  const bool isGeneral = datatype.owner == RecordOwner::File && datatype.name != "IEND";
  switch (mode) {
    case hierarchyPortion:
      return datatype.category == "HIER" || isGeneral;
    case modelPortion:
      return datatype.category == "MODL" || isGeneral;
    case loadsPortion:
      return datatype.owner == RecordOwner::LoadCase || datatype.owner == RecordOwner::Wave;
    case descriptionsPortion:
      return isResultDescription(datatype) && !MergedDefinitions::isDefinition(datatype.name);
    default:
      // For a single case the test is whether the datatype has a key that names it; the place
      // itself doesn't matter here.
      return placeOfCase(mode, datatype) >= 0;
  }
}

// Carries out one portion and is used for one run. checkDestination has to come first, since it
// may end the copy before anything is written.
class PortionCopier {
 public:
  PortionCopier(const Portion& portion, int& stored) : portion_(portion), stored_(stored) {}

  int run() {
    // The count is the caller's and runs on over several portions. It is put back together with
    // the data, or it would include records that are gone.
    const int before = stored_;
    int status = checkDestination();
    if (status == 0) status = copyDatatypes();
    // Told only after success, because a portion that is taken back leaves no references behind.
    if (status == 0) references_.missing().tell(MissingReferences::Meaning::Loss);
    if (status < 0) {  // a part of a portion is of no use
      returnToSavedData(portionsRoutine);
      stored_ = before;
    }
    return status;
  }

 private:
  // --- the destination ---

  // Without nodes in the source the superelement needs none.
  bool needsNodes() {
    // A true ServiceStatus is a failure, so a source that can't be selected counts as one without
    // nodes. The call leaves the source selected.
    return !useSuperelement(portion_.source, portion_.sourceSuperelement) &&
           filledInputGroup("GNODE") != nullptr;
  }

  int checkDestination() {
    // This must precede the selection of the destination, since it selects the source. The other
    // way round, GNODE would be looked up in the source below.
    const bool isAnything = !needsNodes();
    const ServiceStatus there =
        useSuperelement(portion_.destination, portion_.destinationSuperelement);
    // A superelement that the destination doesn't have passes here, before nodes or loads are
    // asked for.
    if (isMissing(there)) return 0;
    if (there) return reportService(portionsRoutine, there);
    const bool hasNodes = isAnything || filledInputGroup("GNODE") != nullptr;
    // Loads, descriptions and result cases need nodes in the destination if the source has them.
    // Hierarchy, model and single load cases pass without.
    switch (portion_.mode) {
      case loadsPortion:
        return hasNodes ? checkLoads() : reportNoGeometry();
      case descriptionsPortion:
      case resultCasePortion:
        return hasNodes ? 0 : reportNoGeometry();
      default:
        return 0;
    }
  }

  int checkLoads() {
    int inSource = 0, inDestination = 0;
    if (NUMLOA(portion_.source, portion_.sourceSuperelement, inSource) < 0 ||
        NUMLOA(portion_.destination, portion_.destinationSuperelement, inDestination) < 0) {
      return portionFailed;
    }
    say(asText, "Number of loadcases: $$$$$$$$,$$$$$$$$", inSource, inDestination);
    // Loads that get other numbers can stand beside those that are there. Otherwise any load in
    // the destination stops the portion: with 3 there and neither a destination case nor a table,
    // the answer is alreadyThere.
    const bool isShifted = portion_.destinationCase >= 1 || portion_.loads != nullptr;
    if (inDestination == 0 || isShifted) return 0;
    say(asLost(1), "Load data already exists (not copied).");
    return alreadyThere;
  }

  // --- the copy ---

  int copyDatatypes() {
    if (const ServiceStatus failure =
            useSuperelement(portion_.source, portion_.sourceSuperelement)) {
      // Only a superelement that is absent gets the answer noSourceData; other failures are
      // reported as those of the service.
      if (!isMissing(failure)) return reportService(portionsRoutine, failure);
      say(asError, "Model is absent in source file");
      return noSourceData;
    }
    if (const ServiceStatus failure = useFiles(portion_.source, portion_.destination))
      return reportService(portionsRoutine, failure);
    // The total includes earlier portions, so it is compared with its value at this point to see
    // whether this one stored anything. If not, there is nothing to save.
    const int before = stored_;
    std::vector<const Datatype*> there = datatypesThere(portion_.source);
    if (portion_.mode == hierarchyPortion) {  // files begin like those of the source
      there.clear();
      forEachGroupThere(portion_.source, [&](const Datatype& datatype, const DataGroup&) {
        there.push_back(&datatype);
      });
    }
    for (const Datatype* datatype : there) {
      if (!belongsToPortion(portion_, *datatype) || isLeftOut(*datatype)) continue;
      if (const int status = copyDatatype(*datatype); status < 0) return status;
    }
    if (stored_ == before) return portionCopied;
    // One save after all datatypes lets run() take back the whole portion when a later datatype
    // fails.
    const ServiceStatus failure = saveSuperelementData(portion_.destinationSuperelement);
    return failure ? reportService(portionsRoutine, failure) : int{portionCopied};
  }

  // In the model portion a datatype that the destination has filled stays as it is, so only
  // missing ones are added. In a result case RDRESCMB goes along when the case keeps its number,
  // as from 4 to 4, but not from 4 to 7.
  bool isLeftOut(const Datatype& datatype) const {
    // What the destination has was compared.
    if (portion_.mode == modelPortion && filledOutputGroup(datatype.name) != nullptr) return true;
    // A combination lists its cases by their references, which become other ones.
    const bool isRenumbered = portion_.sourceCase != portion_.destinationCase;
    if (portion_.mode != resultCasePortion || datatype.name != "RDRESCMB" || !isRenumbered)
      return false;
    if (filledInputGroup(datatype.name) != nullptr)
      say(asHarmless, "Data type         : $$$$$$$$,      not copied", datatype.name);
    return true;
  }

  int copyDatatype(const Datatype& datatype) {
    // One entry for each key of the datatype, in the order of the keys. Both lists stay empty when
    // the portion selects and renumbers nothing.
    std::vector<int> wanted, renewed;
    const bool isRenumbered = isCasePortion(portion_.mode) || portion_.loads != nullptr ||
                              (portion_.mode == loadsPortion && portion_.destinationCase > 0);
    if (isRenumbered) {
      for (const DatatypeKey& key : referenceKeys(datatype)) {
        const bool isCase = isCaseKey(portion_.mode, key);
        const bool isWave = key.kind == referenceKind::wave;
        // When case 3 keeps its number and its wave 3 becomes 6, a case key gets 3 and 3, a wave
        // key 3 and 6, and other keys 0 and 0. Without a wave number the number of the case stands
        // in.
        const auto number = [&](int ofWave, int ofCase) {
          return !isCase ? 0 : isWave && ofWave > 0 ? ofWave : ofCase;
        };
        wanted.push_back(number(portion_.sourceWave, portion_.sourceCase));
        // With a table of loads there is no single new number. The mark asNumbered refers COPDGR
        // to the table, which is passed along below.
        renewed.push_back(isCase && portion_.loads != nullptr
                              ? asNumbered
                              : number(portion_.destinationWave, portion_.destinationCase));
      }
    }
    if (const ServiceStatus failure = useFiles(portion_.source, portion_.destination)) {
      return reportService(portionsRoutine, failure);
    }
    if (isCasePortion(portion_.mode)) {
      if (const ServiceStatus failure = makeRoomForCases(datatype)) {
        const int status = reportService(portionsRoutine, failure);
        // Too large a reference gets an answer of its own, so that the caller can tell a full
        // table from other failures.
        return failure.status == -referenceTooLarge ? int{noRoomForCases} : status;
      }
    }

    int copied = 0;
    // For loads and cases the references to nodes and elements are gathered. Other portions pass
    // null, so run() has no losses to tell for them.
    const bool isOfCases = portion_.mode == loadsPortion || isCasePortion(portion_.mode);
    const int status =
        COPDGR(datatype.name, wanted.size(), wanted, renewed, portion_.source, portion_.destination,
               copied, portion_.defined, isOfCases ? &references_ : nullptr, portion_.loads);
    if (status == copyBrokenOff) return portionBrokenOff;
    if (status < 0) {
      (void)reportUnhandled("COPDGR", status);
      return portionNotUnderstood;
    }
    if (status == groupCopied) {
      stored_ += copied;
      say(asText, "Data type copied: $$$$$$$$,$$$$$$$$ instances", datatype.name, copied);
      // A table that maps 1 to 1 and 2 to 2 changes nothing, while one that maps 2 to 5 does. Only
      // then can load case numbers that aren't keys be outdated.
      const bool hasNewNumbers =
          isRenumbered && portion_.mode != resultCasePortion &&
          (portion_.loads == nullptr ? portion_.sourceCase != portion_.destinationCase
                                     : std::ranges::any_of(*portion_.loads, [](const auto& load) {
                                         return load.first != load.second;
                                       }));
      if (hasNewNumbers && hidesReferences(datatype, referenceKind::loadCase))
        say(asError, "$$$$$$$$ names load cases of other superelements by their former numbers.",
            datatype.name);
    }
    return 0;
  }

  // A table that has room for all cases of the COPY is written once, and not anew for each.
  ServiceStatus makeRoomForCases(const Datatype& datatype) const {
    const DataGroup* source = filledInputGroup(datatype.name);
    if (source == nullptr || source->references() < 1) return {};
    // The wave number counts only in tables that belong to waves; elsewhere it would make them
    // larger than needed.
    const int ofWave = datatype.owner == RecordOwner::Wave ? portion_.destinationWave : 0;
    // The highest case of the whole COPY is included, so the first case already makes room for the
    // later ones.
    const int highest = std::max({portion_.highestCase, portion_.destinationCase, ofWave});
    const DataGroup* destination = IDGW73(datatype.name).group;
    const References there = destination != nullptr ? tableExtents(*destination) : References{};
    std::array<int, 3> extents{};
    bool hasRoom = destination != nullptr;
    for (std::size_t i = 0;
         i < static_cast<std::size_t>(source->references()) && i < datatype.keys.size(); ++i) {
      const bool isCase = isCaseKey(portion_.mode, datatype.keys[i]);
      const std::int64_t needed = isCase ? highest : source->used[i];
      hasRoom = hasRoom && there[i] >= needed;
      // An extent never shrinks: with 5 by 200 there and 7 by 150 needed, the table gets 7 by 200.
      // Taking only what is needed would cut off entries that are there.
      extents[i] = std::max(there[i], needed);
    }
    if (hasRoom) return {};
    const int status = PTAB73(datatype.name, extents, source->NRTAB);
    return status < 0 ? ServiceStatus{status, "PTAB73"} : ServiceStatus{};
  }

  Portion portion_;
  int& stored_;
  IncomingReferences references_;  // to nodes and elements that the destination may lack
};

}  // namespace

// Gives the position of the case among the keys, counted from 0, or -1 when the datatype isn't of
// a case. Waves are accepted for both kinds of case, and the first key that fits decides.
int placeOfCase(CopyPortion portion, const Datatype& datatype) {
  const RecordOwner owner =
      portion == resultCasePortion ? RecordOwner::ResultCase : RecordOwner::LoadCase;
  if (!isCasePortion(portion) || (datatype.owner != owner && datatype.owner != RecordOwner::Wave))
    return -1;
  const auto keys = referenceKeys(datatype);
  const auto found =
      std::ranges::find_if(keys, [&](const DatatypeKey& key) { return isCaseKey(portion, key); });
  return found == keys.end() ? -1 : static_cast<int>(found - keys.begin());
}

bool hasCase(CopyPortion portion, int reference) {
  // A load case is there when any record tells of it.
  const auto names = [&](const Datatype& datatype) {
    // A result case exists by its entry in the list alone; data without an entry doesn't count.
    if (portion == resultCasePortion) return datatype.name == RDRESREF::datatype;
    return isLoadDatatype(datatype) ||
           (portion == loadCasePortion && datatype.name == WDRESREF::datatype);
  };
  bool isThere = false;
  // Looks into the input file and superelement that are selected, so the caller must select them
  // first. Once the case is found, the remaining groups are passed without searching their
  // records.
  forEachGroupThere(inputFile().unit, [&](const Datatype& datatype, DataGroup& group) {
    isThere = isThere || (names(datatype) && hasRecordsOf(group, reference));
  });
  return isThere;
}

std::set<int> casesWithData(int file) {
  std::set<int> cases;
  forEachGroupThere(file, [&](const Datatype& datatype, DataGroup& group) {
    const int place = placeOfCase(resultCasePortion, datatype);
    // The lists name cases whether or not these have data, so they are left out here.
    const bool isList = datatype.name == RDRESREF::datatype || datatype.name == "TDRESREF";
    if (isList || place < 0 || place >= group.references()) return;
    std::int64_t entry = nextFilledEntry(group, 1);
    while (entry > 0) {
      const std::int64_t one = entryReferences(group, entry)[place];
      cases.insert(static_cast<int>(one));
      // The first reference runs slowest.
      std::int64_t next = entry + 1;
      // When the case is the first reference, the rest of its entries can be skipped: after one of
      // case 2 the search goes on at 3, 1, 1. An entry number of 0 ends it. At any other place the
      // cases alternate, and each filled entry has to be looked at.
      if (place == 0) next = entryNumber(group, {one + 1, 1, 1});
      entry = next == 0 ? 0 : nextFilledEntry(group, next);
    }
  });
  return cases;
}

// NSTORED is added to and not set, so the caller must give it a starting value.
int COPMOD(const Portion& PORTION, int& NSTORED) { return PortionCopier(PORTION, NSTORED).run(); }

bool lacksModelData(int sourceFile, int sourceSuperelement, int destinationFile,
                    int destinationSuperelement) {
  std::vector<const Datatype*> there;
  // A destination superelement that can't be selected leaves the list empty, so any model data of
  // the source counts as lacking. The list is taken before the source is selected, which changes
  // what datatypesThere sees.
  if (!useSuperelement(destinationFile, destinationSuperelement))
    there = datatypesThere(destinationFile);
  if (useSuperelement(sourceFile, sourceSuperelement)) return false;
  return std::ranges::any_of(datatypesThere(sourceFile), [&](const Datatype* one) {
    // The search compares addresses. datatypesThere must therefore give its pointers in ascending
    // order, and the same ones for both files.
    return belongsToPortion({modelPortion}, *one) && !std::ranges::binary_search(there, one);
  });
}

// Gives the largest extent in use among the LOAD keys, not a sum: datatypes with 3 and 5 give 5.
// An absent superelement has 0 loads and is no failure. FILE and SUP stay selected afterwards.
int NUMLOA(int FILE, int SUP, int& NLOAD) {
  NLOAD = 0;
  const ServiceStatus there = useSuperelement(FILE, SUP);
  if (isMissing(there)) return 0;
  if (there) return reportService("NUMLOA", there);
  for (const Datatype& datatype : KIFDICT()) {
    if (!isLoadDatatype(datatype)) continue;
    const DataGroup* group = filledInputGroup(datatype.name);
    if (group == nullptr) continue;
    for (std::size_t i = 0; i < referenceKeys(datatype).size(); ++i) {
      if (datatype.keys[i].kind != "LOAD") continue;
      // The extent is limited before the cast, since a 64-bit value above 2147483647 wouldn't fit
      // into an int.
      NLOAD = std::max(NLOAD, static_cast<int>(std::min<std::int64_t>(group->used[i], 2147483647)));
    }
  }
  return 0;
}

}  // namespace quandel
