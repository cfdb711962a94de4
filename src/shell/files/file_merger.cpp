/*
 * Merges the superelement that is being read into the working file, with the numbers of its cases
 * shifted by the offsets. MRGOFS tells the offsets and runs one FileMerger, whose mergeAll takes
 * record after record until the input ends or something stops it. Each name gets its Group once,
 * and the action in it decides in treat whether a record is stored, compared with the model that
 * is there, or left out. Records of cases gather in together_ and are stored in runs, so they have
 * to be stored before another name is dealt with. Losses are counted on the way and told at the
 * end.
 */
#include <algorithm>
#include <array>
#include <map>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "database/results/data_group_catalogue.h"
#include "database/results/fetch_record.h"
#include "database/results/interface_file_reader.h"
#include "database/results/pointer_tables.h"
#include "database/results/record_access.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/store_run.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "kiftool/groups_there.h"
#include "kiftool/merged_definitions.h"
#include "kiftool/missing_references.h"
#include "kiftool/record_comparison.h"
#include "kiftool/record_copy.h"
#include "kiftool/record_references.h"
#include "kiftool/result_records.h"
#include "kiftool/whole_record.h"
#include "shell/files/merge_files.h"
#include "shell/files/merged_model.h"
#include "workspace/file_choices.h"
#include "workspace/selected_files.h"

namespace quandel {
namespace {

// One object serves one run: its flags and counts begin empty, and nothing resets them. The
// definitions, places and differences belong to the caller and have to outlive it; what is noted
// in them stays there afterwards.
class FileMerger {
 public:
  FileMerger(const MergeOffsets& offsets, MergedDefinitions& definitions, CasePlaces& places,
             ModelDifferences& differences, ResultsFile merged)
      : offsets_(offsets),
        definitions_(definitions),
        places_(places),
        merged_(merged),
        model_(merged, differences) {}

  // Gives 0, placedElsewhere, definedTooLate or the status that ended the merge. The two refusals
  // come back before any loss is told, while an interrupted or failed merge still tells what was
  // lost up to there.
  int run() {
    const int status = mergeAll();
    if (status == placedElsewhere) return status;
    // The loads can be judged as a whole only here, since mergeNext has stored the last records
    // that waited when it met the end.
    if (status == 0 && !(places_.acceptsLoadsAlone() && areLoadsPlaced(CasePlaces::Read::Whole)))
      return placedElsewhere;
    if (status == 0 && definitions_.cameTooLate()) return definedTooLate;
    reportLosses();
    model_.finish();
    if (status == 0) references_.missing().tell(MissingReferences::Meaning::Loss);
    if (status == 0) tellIfFileGoesOn(merged_, finalFileName(merged_.unit));
    return status;
  }

 private:
  // The end of the results comes with either sign. Both are an end and not an error.
  static bool isEnd(int status) {
    return status == endOfResults || status == endOfSuperelement || status == -endOfResults;
  }

  int mergeAll() {
    constexpr std::size_t recordsBetweenChecks = 1000;
    for (std::size_t nextCheck = 0;; ++records_) {
      const int status = inDoublePrecision_ ? mergeNext(doubleReading, doubles_)
                                            : mergeNext(baseReading, singles_);
      // No failure: the loop changes the reading family and its buffer, and reads on with the
      // other one.
      if (status == precisionChanged) {
        inDoublePrecision_ = !inDoublePrecision_;
      } else if (status == endOfSuperelement && isInFront()) {
        // Only noted here. mergeNext tells model_ when a record really follows, so an end right
        // behind the block starts nothing anew.
        isBehindBlock_ = true;
      } else if (isEnd(status)) {
        if (!hasModel_) return endWithoutModel();
        WRDATE();
        return 0;
      } else if (status != 0) {
        return status;
      }
      // Batches raise records_ by many at once, so it is compared with a limit and not with
      // multiples of 1000. When a batch takes it from 990 to 1700, the user is asked then, and
      // again from 2700 on.
      if (records_ < nextCheck) continue;
      nextCheck = records_ + recordsBetweenChecks;
      if (TRMNAT()) return copyInterrupted;
    }
  }

  // Whether the loads and results may stand behind a block with the hierarchy and the list of cases
  // alone. In a model of several superelements another one may stand there.
  bool isInFront() const { return !hasCases_ && !(hasModel_ && hasList_ && places_.areSeveral()); }

  // 0 when a record was dealt with, else why there is none or why it could not be stored.
  template <class Number>
  int mergeNext(const ReadingFamily<Number>& family, std::vector<Number>& buffer) {
    int length = 0;
    const int status = readWhole(family, name_, buffer, length).status;
    name_ = trimmed(name_);
    // name_ is that of the new record already, while group_ and previousName_ still belong to
    // those that wait. They have to be stored before beginGroup changes both, and also when the
    // reading ends, fails or changes its precision, or they would be left behind.
    if (waiting_ > 0 && (status != 0 || name_ != previousName_)) {
      if (const int stored = storeWaiting(); stored != 0) return stored;
    }
    if (status != 0) return status;
    if (std::exchange(isBehindBlock_, false)) model_.beginAnew();
    if (name_ == IDENT::datatype) {
      hasModel_ = true;
      return 0;
    }
    if (name_ != previousName_) beginGroup();
    if (!hasModel_ && group_->isOfHierarchy) return 0;  // it may belong to such a block
    if (group_->isOfWave && !places_.acceptsWaves()) return placedElsewhere;
    // The exchange is reached only by groups with values, so the loads are compared once, at the
    // first of them. Records of loads that waited were stored when the name changed: the working
    // file has them by now.
    if (group_->hasValues && !std::exchange(hasValues_, true) &&
        !areLoadsPlaced(CasePlaces::Read::ToFirstValues))
      return placedElsewhere;
    const int treated = treat(std::span(buffer).first(std::max(length, 0)));
    // Worked out behind treat, because the first record of a group begins it by being stored. From
    // then on the records like it can follow in one go.
    const bool isSettled = group_->hasBegun() && group_->isOfCase &&
                           group_->action == MergeAction::Store &&
                           name_ != RBLODCMB::datatype;  // each one is asked for its place
    if (treated != 0) return treated;
    if (isCompared()) return treatAlike(length, std::span(buffer));
    return isSettled ? mergeAlike(length, std::span(buffer)) : 0;
  }

  // Nothing of the model in the file is stored that has to be compared alone.
  bool isCompared() const {
    return group_->action == MergeAction::Ignore || group_->action == MergeAction::CheckElement;
  }
  // Passes the records behind the first to treat in batches, each as long as the first. It ends
  // when no more are alike, or when treat gives something other than 0.
  template <class Number>
  int treatAlike(std::size_t length, std::span<Number> room) {
    int treated = 0;
    const auto readMore = [&]() -> std::size_t {
      if (treated != 0) return 0;
      const std::size_t count = readAlike(name_, room);
      // Only in single precision, and only when readAlike finds nothing, is the input tried as
      // cards.
      if constexpr (std::is_same_v<Number, float>) {
        if (count == 0) return readCardsAlike(name_, length, room);
      }
      return count;
    };
    while (const std::size_t count = readMore()) {
      records_ += count;
      for (std::size_t i = 0; i < count && treated == 0; ++i)
        treated = treat(room.subspan(i * length, length));
    }
    return treated;
  }

  // The records behind one that was dealt with, as far as they are like it: nothing has to be
  // settled anew. They wait to be stored together.
  int mergeAlike(std::size_t length, std::span<const float>) {
    for (;;) {
      const std::size_t before = waiting_;
      // They are read right behind those that wait already, so nothing has to be copied into
      // together_.
      const std::size_t count = readAlike(name_, std::span(together_).subspan(before));
      if (count == 0) return 0;
      records_ += count;
      const std::span<float> records = std::span(together_).subspan(before, count * length);
      waiting_ += records.size();
      for (std::size_t at = 0; at < records.size(); at += length) {
        // The first record has set the flags that treat keeps for the group. What depends on the
        // numbers is left for each one: renumbering, then repointing, and the check of the
        // references only when both are done.
        group_->renumbering.apply(records.subspan(at, length));
        if (definitions_.areRenumbered()) definitions_.repoint(name_, records.subspan(at, length));
      }
      references_.check(*group_->datatype, std::span<const float>(records), length);
      // Before the next read there has to be room for one more record. Of 12 numbers each, 682
      // records take 8184 of the first 8192 places; another one would not fit, so they are stored
      // and the room is free again.
      if (waiting_ + length <= together_.size()) continue;
      if (const int status = storeWaiting(); status != 0) return status;
    }
  }
  // In double precision each is stored by itself.
  int mergeAlike(std::size_t length, std::span<double> room) {
    // The batch overwrites the buffer of the record in front of it, which is stored by now.
    while (const std::size_t count = readAlike(name_, room)) {
      records_ += count;
      for (std::size_t i = 0; i < count; ++i) {
        const std::span<double> record = room.subspan(i * length, length);
        group_->renumbering.apply(record);
        if (definitions_.areRenumbered()) definitions_.repoint(name_, record);
        references_.check(*group_->datatype, std::span<const double>(record));
        if (const int status = store(record); status != 0) return status;
      }
    }
    return 0;
  }

  // A top superelement may be nothing but its place above the others.
  int endWithoutModel() const {
    // Records of the hierarchy are enough without an IDENT, as long as nothing came but those,
    // data of the file and lists. Other data lead to the message; an input with neither gives the
    // status alone.
    if (hasHierarchy_ && !hasMore_) return 0;
    if (hasMore_) say(asError, "ERROR: THE SUPERELEMENT IN THE FILE HAS NO IDENT RECORD.");
    return -endOfResults;
  }

  // What holds for the records of a datatype. Files may tell one case after the other: then each
  // group begins many times.
  struct Group {
    const Datatype* datatype = nullptr;  // null: unknown
    bool isCatalogued = false;
    bool isOfFile = false, isOfHierarchy = false, isOfCase = false, isOfWave = false;
    bool isList = false;  // of cases by number and name, which may be those of others
    bool isProperty = false, hasLoads = false;
    bool hasValues = false;  // of results
    MergeAction action = MergeAction::Store;
    Renumbering renumbering;
    // What the user knows of it: once, though it begins with each case.
    bool isMerged = false, isIgnored = false;
    // From then on store asks for no table, and records of a case may wait.
    bool hasBegun() const { return isMerged || isIgnored; }
  };
  // Settles once for each name what mergeNext and treat ask about its records.
  Group settled() const {
    const CataloguedGroup* const catalogued = cataloguedGroup(name_);
    // The tens digit of the code: 213 gives 1. A name that is not in the catalogue counts as 0.
    const int recordType = catalogued == nullptr ? 0 : catalogued->code / 10 % 10;
    Group group;
    group.datatype = datatypeNamed(name_);
    const auto isOf = [&](RecordOwner owner) {
      return group.datatype != nullptr && group.datatype->owner == owner;
    };
    group.isCatalogued = catalogued != nullptr;
    group.isOfCase = isOfACase(name_);
    group.isOfFile = isOf(RecordOwner::File);
    group.isOfHierarchy = isOf(RecordOwner::Hierarchy);
    group.isOfWave = isOf(RecordOwner::Wave);
    // flag2 tells lists of cases from their data: other than 0 makes a list here, and hasLoads
    // below asks for 0.
    group.isList = name_ == RDRESREF::datatype || (group.isOfCase && group.datatype->flag2 != 0);
    group.hasLoads = (isOf(RecordOwner::LoadCase) || group.isOfWave) && group.datatype->flag2 == 0;
    group.hasValues = isOf(RecordOwner::ResultCase) && group.datatype->references > 1;
    group.isProperty = group.datatype != nullptr && !group.datatype->addsUp &&
                       PropertyDifferences::isProperty(*group.datatype);
    group.action = mergeAction(name_, recordType, offsets_);
    // Only records with the action Store are renumbered by the offsets. Those with Define are
    // repointed by definitions_ instead.
    if (group.action == MergeAction::Store && group.datatype != nullptr)
      group.renumbering = Renumbering(*group.datatype, offsets_);
    return group;
  }

  // Makes group_ the one of name_. A map leaves its entries where they are, so the pointer holds
  // while others are added, and a group that begins again still knows what the user was told.
  void beginGroup() {
    previousName_ = name_;
    auto found = groups_.find(name_);
    if (found == groups_.end()) found = groups_.emplace(name_, settled()).first;
    group_ = &found->second;
    hasHierarchy_ = hasHierarchy_ || group_->isOfHierarchy;
    hasMore_ = hasMore_ || !(group_->isOfFile || group_->isOfHierarchy || group_->isList);
    const MergeAction action = group_->action;
    const bool isLeftOut = action == MergeAction::StandOnce
                               ? !recordsThere().isEmpty()
                               : action == MergeAction::Ignore || action == MergeAction::Compare;
    if (isLeftOut) announce(Outcome::Ignored);
  }

  enum class Outcome { Merged, Ignored };
  // Each outcome is told once for a name, so a group that is stored in part and found there in
  // part gives both lines. This is also what makes hasBegun true.
  void announce(Outcome outcome) {
    bool& isKnown = outcome == Outcome::Merged ? group_->isMerged : group_->isIgnored;
    if (std::exchange(isKnown, true)) return;
    // DATA and its blank take 5 of the 14 characters, so a name of eight still has a blank behind
    // it.
    say(asText, padded("DATA " + name_, 14)
                    .append(outcome == Outcome::Merged ? "IS BEING MERGED." : "WILL BE IGNORED."));
  }

  // Deals with one record as its group wants it. A return inside the switch leaves it unstored, a
  // break leads on to waiting or storing. The record is changed in place, so it is stored with its
  // new numbers.
  template <class Number>
  int treat(std::span<Number> record) {
    // Properties are compared whatever the action is, and before anything below can change their
    // numbers.
    if (group_->isProperty)
      model_.compareProperty(*group_->datatype, std::vector<float>(record.begin(), record.end()));
    switch (group_->action) {
      case MergeAction::Ignore:
      case MergeAction::CheckElement:
        model_.check(name_, std::span<const Number>(record));
        return 0;
      case MergeAction::LeaveOut:
        lose(Loss::RenumberedLoads);
        return 0;
      case MergeAction::Compare:
        findInModel(record);
        return 0;
      case MergeAction::StandOnce:
        // The answer stays the same for the whole merge: when there were none at first, the second
        // record of the file is stored like the first and not compared with it.
        if (recordsThere().isEmpty()) break;
        findInModel(record);
        return 0;
      case MergeAction::Define:
        if (isDefined(record)) {
          announce(Outcome::Ignored);
          return 0;
        }
        break;
      case MergeAction::Store:
        if (name_ == RBLODCMB::datatype) {
          // noteLoads renumbers the record itself, since it needs the numbers from before and
          // after.
          noteLoads(record);
        } else {
          group_->renumbering.apply(record);
        }
        definitions_.repoint(name_, record);
        // Asked behind the renumbering, so the case is judged by the number it will have in the
        // working file.
        if (!isPlaced<Number>(record)) return placedElsewhere;
        break;
    }
    if (group_->isOfCase) {
      (group_->isList ? hasList_ : hasCases_) = true;
      references_.check(*group_->datatype, std::span<const Number>(record));
    }
    if (group_->hasLoads) places_.namedLoads.areThere = true;
    if constexpr (std::is_same_v<Number, float>) {
      // What else is asked about a record does not depend on those in front of it.
      if (group_->hasBegun() && group_->isOfCase && group_->action == MergeAction::Store &&
          canWait(record)) {
        return wait(record);
      }
      // What waits goes first, so the records are stored in the order of the file.
      if (const int status = storeWaiting(); status != 0) return status;
    }
    return store(record);
  }

  // Not one that will be refused: the user is told which record of the file it is.
  static bool canWait(std::span<const float> record) {
    // storeWaiting steps from record to record by their first number, so that has to be the
    // length; with a 0 it would never move on. A number that is NaN fails both comparisons here
    // and keeps its record from waiting.
    const auto isReference = [](float number) {
      return number >= 1 && number < largestRecordNumber;
    };
    return record.size() > 2 && record[0] == static_cast<float>(record.size()) &&
           isReference(record[1]) && isReference(record[2]);
  }

  int wait(std::span<const float> record) {
    if (waiting_ + record.size() > together_.size()) {
      if (const int status = storeWaiting(); status != 0) return status;
      // Only a record longer than the whole room makes it grow, and nothing waits at this point.
      // The record lies in the buffer for reading, so it stays valid when together_ moves.
      together_.resize(std::max(together_.size(), record.size()));
    }
    std::ranges::copy(record, together_.begin() + static_cast<std::ptrdiff_t>(waiting_));
    waiting_ += record.size();
    return 0;
  }

  // Records of a case that wait, to be stored together.
  int storeWaiting() {
    // store, announce and lose go by name_, which may be the next record's already. It gets the
    // name of those that wait for as long as they are stored, and its own back at the end.
    const std::string next = std::exchange(name_, previousName_);
    int status = 0;
    for (auto rest = std::span(together_).first(waiting_); !rest.empty() && status == 0;) {
      // The result counts numbers, not records. With 0 the first record goes through store by
      // itself, which finds out whether its place is taken and counts the loss.
      std::size_t stored = storeRun(name_, rest);
      if (stored == 0) {
        stored = static_cast<std::size_t>(rest[0]);
        status = store(rest.first(stored));
      }
      rest = rest.subspan(stored);
    }
    // After a failure, too, nothing waits any more: the rest is dropped, and the status ends the
    // merge.
    waiting_ = 0;
    name_ = next;
    return status;
  }

  // Stores one record that has its final numbers. Where its place is taken the working file keeps
  // what it has, and only a record that says something else counts as lost.
  template <class Number>
  int store(std::span<Number> record) {
    if (!group_->hasBegun()) createTable(std::is_same_v<Number, double>);
    const int status = storeWhole(name_, record);
    const bool isThere = status == recordAlreadyEstablished;
    announce(isThere ? Outcome::Ignored : Outcome::Merged);
    if (isThere && !saysTheSame(std::span<const Number>(record))) lose(Loss::OtherRecordThere);
    return status == referenceOutsideTable || isThere ? 0 : status;
  }

  // Renumbers the loads behind a result case, and remembers what they were.
  template <class Number>
  void noteLoads(std::span<Number> record) {
    const auto loads = [&] {
      std::vector<int> numbers;
      forEachReference(*group_->datatype, record, [&](const DatatypeKey& key, Number& number) {
        if (key.kind == referenceKind::loadCase) numbers.push_back(nearestInteger(number));
      });
      return numbers;
    };
    // Both lists are taken from one record in the same order, so equal places belong together:
    // when load 3 becomes 103, former[103] is 3.
    const std::vector<int> former = loads();
    group_->renumbering.apply(record);
    const std::vector<int> renewed = loads();
    for (std::size_t i = 0; i < std::min(former.size(), renewed.size()); ++i)
      places_.namedLoads.former[renewed[i]] = former[i];
  }

  // Whether a result case has the number that others have for it.
  template <class Number>
  bool isPlaced(std::span<const Number> record) {
    const auto read = [&](auto& fields) {
      const std::vector<float> numbers(record.begin(), record.end());
      unpack(std::span(numbers), fields);
    };
    // Only RDRESREF can be refused here. RBLODCMB is just noted, and other names pass.
    if (RDRESREF one; name_ == RDRESREF::datatype) {
      read(one);
      return places_.accepts(one);
    }
    if (RBLODCMB behind; name_ == RBLODCMB::datatype) {
      read(behind);
      places_.note(behind);
    }
    return true;
  }

  // Whether load cases have the numbers that others have for them.
  bool areLoadsPlaced(CasePlaces::Read read) {
    if (!places_.compareLoads()) return true;
    const LookingIntoWorkingFile looking(merged_);
    std::vector<int> loads;
    forEachGroupThere(workingFile.unit, [&](const Datatype& datatype, const DataGroup&) {
      if (datatype.owner != RecordOwner::LoadCase) return;
      // A load case with records of several datatypes gets into the list for each of them, so
      // numbers may be repeated.
      const std::vector<int> some = storedReferences(datatype.name);
      loads.insert(loads.end(), some.begin(), some.end());
    });
    return places_.acceptsLoads(loads, read);
  }

  // The result data base knows the references of its own datatypes; of the others the dictionary
  // does.
  void createTable(bool isDouble) {
    // Only a known datatype that is neither catalogued nor in the working file gets its table
    // here. With two references it is asked for as 2, or as 202 in double precision.
    if (group_->datatype == nullptr || group_->isCatalogued || groupThere() != nullptr) return;
    constexpr std::array notKnown = {-1, -1, -1};
    (void)PTAB73(
        name_, notKnown,
        (isDouble ? 200 : 0) + group_->datatype->references);  // a failure shows when storing
  }

  // --- looking into the working file ---

  const DataGroup* groupThere() const {  // null without a table
    // The name alone is not enough, since the list can hold groups of other units.
    const auto found = std::ranges::find_if(DATAGROUPS.groups, [this](const DataGroup& group) {
      return group.IFTAB == workingFile.unit && group.name == name_;
    });
    return found == DATAGROUPS.groups.end() ? nullptr : &*found;
  }

  template <class Number>
  bool isDefined(std::span<Number> definition) {
    // This changes the caller's record as well: when the definition is new, it is stored with the
    // references it was looked up with.
    definitions_.repoint(name_, definition);
    const LookingIntoWorkingFile looking(merged_);
    return !definitions_.isNew(name_, definition);
  }

  // Files may tell the data of one node after the other: then each group begins many times.
  RecordsThere& recordsThere() {
    // Read at the first use of a name and kept, so what this merge adds later does not show in it.
    // For StandOnce, beginGroup asks before the first record of the group is stored.
    const auto [found, isNew] = there_.try_emplace(name_);
    if (isNew) {
      const LookingIntoWorkingFile looking(merged_);
      (void)found->second.read(name_);  // what is not read is not found
    }
    return found->second;
  }
  template <class Number>
  void findInModel(std::span<Number> record) {
    const std::vector<float> numbers(record.begin(), record.end());
    if (!recordsThere().find(numbers))
      lose(group_->datatype == nullptr ? Loss::UnknownDatatype : Loss::OtherModel);
  }

  // Whether the record that has the place of this one is the same.
  template <class Number>
  bool saysTheSame(std::span<const Number> record) {
    // Fetches the record with the same one, two or three references and compares it with this one
    // in single precision. Without a table, or when it can't be fetched, the answer is no, and the
    // caller counts a loss.
    const DataGroup* group = groupThere();
    if (group == nullptr) return false;
    const int references = group->references();
    const References at = recordReferences<Number>(references, group->type(), record);
    const std::array reference = {int(at[0]), int(at[1]), int(at[2])};
    const std::vector<float> numbers(record.begin(), record.end());
    const LookingIntoWorkingFile looking(merged_);
    Record there;
    const int status = references == 1 ? fetchWhole(name_, {reference[0]}, there)
                       : references == 2
                           ? fetchWhole(name_, {reference[0], reference[1]}, there)
                           : fetchWhole(name_, {reference[0], reference[1], reference[2]}, there);
    return status == 0 && sameRecord(group_->datatype, numbers, numbersOf(there));
  }

  // --- what does not come along ---

  enum class Loss { OtherRecordThere, OtherModel, UnknownDatatype, RenumberedLoads };
  // Each pair of name and reason has a count of its own, so one datatype may be told for several
  // reasons. The map puts the lines in the order of the names.
  void lose(Loss loss) { ++losses_[{name_, loss}]; }
  void reportLosses() const {
    for (const auto& [what, count] : losses_) {
      const auto& [name, loss] = what;
      // The first field takes the count and the second the name.
      constexpr std::string_view notMerged =
          "WARNING: $$$$$$$$ RECORDS OF $$$$$$$$ ARE NOT MERGED.";
      switch (loss) {
        case Loss::OtherRecordThere:
          say(asLost(count), {notMerged, "THE WORKING FILE HAS OTHERS WITH THEIR NUMBERS."}, count,
              name);
          break;
        case Loss::OtherModel:
          say(asLost(count), {notMerged, "THE MODEL IN THE WORKING FILE HAS NO SUCH RECORDS."},
              count, name);
          break;
        case Loss::UnknownDatatype:
          say(asLost(count), {notMerged, "IT IS NOT KNOWN WHAT THEIR NUMBERS REFER TO."}, count,
              name);
          break;
        case Loss::RenumberedLoads:
          say(asLost(count), {notMerged, "THE LOAD CASES IN THEM GET OTHER NUMBERS."}, count, name);
          break;
      }
    }
  }

  MergeOffsets offsets_;
  MergedDefinitions& definitions_;
  CasePlaces& places_;
  ResultsFile merged_;
  MergedModel model_;
  IncomingReferences references_;  // to nodes and elements that the working file may lack
  std::size_t records_ = 0;        // that were read
  std::vector<float> singles_;
  std::vector<double> doubles_;
  std::vector<float> together_ = std::vector<float>(8192);  // records that wait,
  std::size_t waiting_ = 0;                                 // and how many numbers they have
  // Kept from record to record, as the precision may change within a file.
  bool inDoublePrecision_ = false;

  std::string name_, previousName_;
  std::map<std::string, Group> groups_;  // by datatype
  Group* group_ = nullptr;               // of the record that was read last
  // The file, so far.
  bool hasHierarchy_ = false, hasMore_ = false, hasModel_ = false;
  // hasCases_ ends the time in which another block may follow, and hasValues_ keeps the loads from
  // being compared again with each group of results.
  bool hasList_ = false, hasCases_ = false, hasValues_ = false;
  bool isBehindBlock_ = false;
  std::map<std::string, RecordsThere> there_;
  std::map<std::pair<std::string, Loss>, int> losses_;
};

// An offset of 0 changes no number and is not told.
void reportOffset(std::string_view line, int offset) {
  if (offset > 0) say(asText, line, offset);
}

}  // namespace

// Each call begins with a new merger, while DEFINED, PLACES and DIFFERENT go on with what they
// have. Records that were stored before a refusal or a failure stay in the working file: nothing
// here takes them back.
int MRGOFS(const MergeOffsets& OFFS, int UNIT, std::string_view FORM, MergedDefinitions& DEFINED,
           CasePlaces& PLACES, ModelDifferences& DIFFERENT) {
  reportOffset("INTERNAL RESULTCASE OFFSET : $$$$$$", OFFS.resultCase);
  reportOffset("RUN NUMBER OFFSET          : $$$$$$", OFFS.run);
  if (OFFS.loads == nullptr)  // else each has its own
    reportOffset("LOCAL LOADCASE OFFSET      : $$$$$$", OFFS.loadCase);
  reportOffset("SERIES NUMBER OFFSET       : $$$$$$", OFFS.series);
  return FileMerger(OFFS, DEFINED, PLACES, DIFFERENT, {UNIT, FORM}).run();
}

}  // namespace quandel
