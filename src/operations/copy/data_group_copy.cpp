/*
 * Copies the records of one datatype between results files and gives their references new numbers
 * on the way. COPDGR selects both files, turns the caller's references into keys and hands over to
 * a copier that works in the precision of the source's group. The copier goes to the wanted case,
 * then filters, renews and stores, either record by record or, in single precision, in arrays of
 * many records. copyDefinitions sends a datatype whole through COPDGR if the destination has none
 * of it and no definition is renumbered; otherwise it compares and stores the definitions one by
 * one.
 */
#include "operations/copy/data_group_copy.h"

#include <algorithm>
#include <array>
#include <string>
#include <type_traits>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "database/results/pointer_tables.h"
#include "database/results/read_in_sequence.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "database/results/store_record.h"
#include "database/results/store_run.h"
#include "foundation/messages/message_library.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/whole_record.h"
#include "operations/copy/record_block.h"
#include "workspace/superelement_access.h"

namespace quandel {
namespace {

constexpr int recordsBetweenChecks = 1024;

// `references` is the count that `service` found, which disagrees with NREF. The status is
// returned too, so that callers can pass it straight on.
int reportIllegal(std::string_view name, int referenceCount, std::string_view service,
                  int references) {
  say(asError, {"Illegal NREF specified for {}", "COPDGR: NREF=$$$, while $$$$$$ says $$$"}, name,
      referenceCount, service, references);
  return copyIllegalReferences;
}

int reportDictionary(std::string_view name) {
  constexpr int unknownDatatype = -4;
  say(asError, {"Unhandled KIFTYP error occurred for {}", "COPDGR:KIFTYP, ISTAT=$$$$$"}, name,
      unknownDatatype);
  return copyDictionaryError;
}

int reportNotImplemented(std::string_view name) {
  say(asError, {"Attempted use of unimplemented feature.", "COPDGR: Data group : {}"}, name);
  return copyNotImplemented;
}

// What is asked for one reference of the records.
struct Key {
  // Counts from 1: the number is read at place - 1, and a record has it only if place is not above
  // its size.
  std::size_t place = 0;  // the record's number that holds it
  // With `wanted` 0 any reference passes and `renewal` is added to it; otherwise `renewal`
  // replaces it.
  int wanted = 0, renewal = 0;
  // When set, it goes before `wanted` and `renewal` in both the filter and the renewal.
  const std::map<int, int>* numbers = nullptr;  // of those that are wanted
};

// The new number of a reference; 0: it is not wanted. Records of one reference follow each other.
class NumberLookup {
 public:
  // Searches the map only when the reference changes, and remembers misses as well. The remembered
  // pair does not say which map it came from; that holds because findKeys gives the same map to
  // all numbered keys of a request.
  int operator()(const std::map<int, int>& numbers, int reference) {
    if (reference != latest_) {
      const auto found = numbers.find(reference);
      number_ = found == numbers.end() ? 0 : found->second;
      latest_ = reference;
    }
    return number_;
  }

 private:
  int latest_ = 0, number_ = 0;
};

// What one call of COPDGR asks for. GroupCopier keeps a reference to it, so it must outlive the
// run.
struct Request {
  std::string_view name;
  std::vector<Key> keys;  // none: all records that are new
  int source = 0, destination = 0;
  const MergedDefinitions* defined = nullptr;
  IncomingReferences* references = nullptr;
  const Datatype* datatype = nullptr;  // null: unknown
  // Records of these datatypes are merged: the count tells the new ones.
  bool countsNewOnly() const { return name == "RDNODBOC" || name == "RDNODREA"; }
};

// Chooses the storing service and the reading family by precision at compile time, so that
// GroupCopier needs one body only.
template <class Number>
struct Storing;
template <>
struct Storing<float> {
  static constexpr auto store = PRES73;
  static constexpr const ReadingFamily<float>& reading = baseReading;
};
template <>
struct Storing<double> {
  static constexpr auto store = PRES73_D;
  static constexpr const ReadingFamily<double>& reading = doubleReading;
};

// Copies in the precision that the source has.
template <class Number>
class GroupCopier {
 public:
  // `count` is the caller's NCOPY and grows during the run, so after a failure or a break it still
  // tells how far the copy came.
  GroupCopier(const Request& request, DataGroup& source, int& count)
      : request_(request), source_(source), count_(count) {}

  // Gives the source's group its reading order back however copyAll ends, so that later readers
  // find the order they had.
  int run() {
    const int order = source_.readingOrder;
    const int status = copyAll();
    source_.readingOrder = order;
    return status;
  }

 private:
  int copyAll() {
    // The first reference with a wanted number leads: reading starts at its records and ends after
    // them. For wanted {0, 3} it is the second key, and startAtReference gets reference 2 with
    // number 3.
    const auto leading =
        std::ranges::find_if(request_.keys, [](const Key& key) { return key.wanted != 0; });
    const bool isCase = leading != request_.keys.end();
    const int placed =
        isCase
            ? startAtReference(request_.name, static_cast<int>(leading - request_.keys.begin()) + 1,
                               leading->wanted)
            : SFIR73(request_.name, 0);
    // No record to start at is no error, unlike the other statuses.
    if (placed == endOfDataGroup) return nothingToCopy;
    if (placed != 0) return reportDataGroup("COPDGR", request_.name, {placed, "SFIR73"});

    // Arrays of one case are asked for only if a single reference is wanted. With two, as in {1,
    // 2, 0}, `next` stays empty below and the records are read one at a time, each tested against
    // all keys.
    const bool isOneCase = isCase && std::ranges::count_if(request_.keys, [](const Key& key) {
                                       return key.wanted != 0;
                                     }) == 1;
    const Together which = isOneCase ? Together::OfOneReference : Together::All;
    std::string name(request_.name);
    std::vector<Number> buffer;
    std::vector<float> together;
    RecordsTogether next;
    // An array raises `records` by its whole count, so the check compares with >= and sets the
    // next limit from where it stands. After an array of 3000 at the start, `records` is 3002 and
    // the next check comes at 4026.
    for (int records = 1, nextCheck = recordsBetweenChecks;; ++records) {
      if (records >= nextCheck) {
        nextCheck = records + recordsBetweenChecks;
        if (TRMNAT()) return copyBrokenOff;
      }
      // Arrays hold floats, so the double copier has only the single reading below.
      if constexpr (std::is_same_v<Number, float>) {
        if (!isCase || isOneCase) next = nextRecordsTogether(source_, which, together);
        // A count of 0 means that no array is to be had here, and the record is read singly
        // instead.
        if (next.count > 0) {
          records += next.count;
          length_ = next.length;
          // An array that does not begin with a record of the case lies behind it, which ends the
          // copy.
          if (isCase && !keepWanted(*leading, together)) break;
          keepNumbered(together);
          if (const int status = copyTogether(together); status != 0) return status;
          continue;
        }
      }
      int length = 0;
      const ReadStatus read = readWhole(Storing<Number>::reading, name, buffer, length);
      if (read.status == endOfDataGroup) break;
      if (read.status != 0)
        return reportDataGroup("COPDGR", request_.name, {read.status, read.routine});
      // A negative length would become a huge size in the cast; it counts as an empty record.
      const auto record = std::span(buffer).first(static_cast<std::size_t>(std::max(length, 0)));
      if (isCase && !isWanted(*leading, record)) break;  // the records of a case follow each other
      // Another reference that does not fit only skips the record, as fitting ones may still
      // follow within the case.
      if (!std::ranges::all_of(request_.keys,
                               [&](const Key& key) { return isWanted(key, record); }))
        continue;
      if (const int status = copy(record); status != 0) return status;
    }
    // Records that the destination had already are counted too, except for datatypes that count
    // new ones only. So groupCopied does not prove that something was written.
    return count_ == 0 ? nothingToCopy : groupCopied;
  }

  // Renewing comes first, because store takes from the record the references under which it looks
  // and writes in the destination.
  int copy(std::span<Number> record) {
    renew(record);
    if (const int prepared = prepareDestination(); prepared != 0) return prepared;
    const ServiceStatus failure = store(record);
    return failure ? reportDataGroup("COPDGR", request_.name, failure) : 0;
  }

  // --- many records, which follow each other in an array ---

  std::span<float> firstOf(std::span<float> records) const {
    // With length_ 0 each record begins with its own length: 4 1 7 8 3 2 9 is a record of four
    // numbers and one of three.
    return records.first(length_ > 0 ? length_
                                     : static_cast<std::size_t>(nearestInteger(records[0])));
  }

  // Leaves the records of the case, which come first. False: there are none.
  bool keepWanted(const Key& leading, std::vector<float>& records) {
    // Counts numbers, not records, and stops at the first record of another case. With length 3
    // and case 1 in the first place, 1 5 9 1 6 9 2 5 9 is cut to six numbers.
    std::size_t wanted = 0;
    while (wanted < records.size()) {
      const auto record = firstOf(std::span(records).subspan(wanted));
      if (!isWanted(leading, record)) break;
      wanted += record.size();
    }
    records.resize(wanted);
    return wanted > 0;
  }

  // Leaves those whose references have new numbers.
  void keepNumbered(std::vector<float>& records) {
    // Closes the gaps in place and leaves the old references for renew to replace. With length 2
    // and new numbers for 1 and 3, the array 1 10 2 20 3 30 becomes 1 10 3 30.
    const auto key =
        std::ranges::find_if(request_.keys, [](const Key& one) { return one.numbers != nullptr; });
    if (key == request_.keys.end()) return;
    std::size_t kept = 0;
    for (std::span<float> rest = records; !rest.empty();) {
      const auto record = firstOf(rest);
      rest = rest.subspan(record.size());
      if (!isWanted(*key, record)) continue;
      // As long as nothing was dropped, the record is in its place already. Later the target lies
      // before the record, so copying forwards is right even where the two overlap.
      if (record.data() != records.data() + kept)
        std::ranges::copy(record, records.begin() + static_cast<std::ptrdiff_t>(kept));
      kept += record.size();
    }
    records.resize(kept);
  }

  // Renews all records before the first is stored, then lets storeRun take as many as it can.
  // Where it takes none, one record goes through store, and the run is tried again behind it.
  int copyTogether(std::span<float> records) {
    if (records.empty()) return 0;
    for (std::span<float> rest = records; !rest.empty();) {
      const auto record = firstOf(rest);
      renew(record);
      rest = rest.subspan(record.size());
    }
    if (const int prepared = prepareDestination(); prepared != 0) return prepared;
    while (!records.empty()) {
      const std::size_t stored = storeRun(request_.name, records);
      if (stored > 0) {
        noteStored(records.first(stored));
        // The remembered references date from before the run, so the next single record must ask
        // the destination anew.
        references_ = {};
        records = records.subspan(stored);
        continue;
      }
      const auto record = firstOf(records);
      if (const ServiceStatus failure = store(record))
        return reportDataGroup("COPDGR", request_.name, failure);
      records = records.subspan(record.size());
    }
    return 0;
  }

  // `records` holds whole records that storeRun has taken. With a fixed length their number is a
  // division, 12 numbers of length 4 adding 3; otherwise they are walked through one by one.
  void noteStored(std::span<float> records) {
    if (length_ > 0 && learns()) {
      request_.references->check(*request_.datatype, records, length_);
      count_ += static_cast<int>(records.size() / length_);
      return;
    }
    for (; !records.empty(); ++count_) {
      const auto record = firstOf(records);
      learn(record);
      records = records.subspan(record.size());
    }
  }

  // --- one record ---

  template <class AnyNumber>
  bool isWanted(const Key& key, std::span<AnyNumber> record) {
    // A record too short to hold the reference does not fit, except for a key that accepts any.
    // References are stored as floating numbers, hence the rounding before they are compared.
    if (key.numbers != nullptr)
      return key.place <= record.size() &&
             numberOf_(*key.numbers, nearestInteger(record[key.place - 1])) != 0;
    return key.wanted == 0 ||
           (key.place <= record.size() && nearestInteger(record[key.place - 1]) == key.wanted);
  }
  template <class AnyNumber>
  void renew(std::span<AnyNumber> record) {
    // Keys that ask for no change are passed over, and so are places that the record does not
    // have.
    for (const Key& key : request_.keys) {
      if (key.place > record.size() ||
          (key.wanted == 0 && key.renewal == 0 && key.numbers == nullptr))
        continue;
      AnyNumber& number = record[key.place - 1];
      if (key.numbers != nullptr) {
        number = static_cast<AnyNumber>(numberOf_(*key.numbers, nearestInteger(number)));
        continue;
      }
      // Wanted 3 with renewal 8 gives 8; wanted 0 with renewal 100 turns 7 into 107.
      number = static_cast<AnyNumber>(key.wanted != 0 ? key.renewal
                                                      : nearestInteger(number) + key.renewal);
    }
    if (request_.defined != nullptr) request_.defined->repoint(request_.name, record);
  }
  bool learns() const { return request_.references != nullptr && request_.datatype != nullptr; }
  template <class AnyNumber>
  void learn(std::span<AnyNumber> record) {
    if (learns())
      request_.references->check(*request_.datatype, std::span<const AnyNumber>(record));
  }

  // The destination's group gets the references and the precision of the source's.
  int prepareDestination() {
    // Does its work once, at the first record that passed the filter, so a copy that finds nothing
    // creates no table in the destination.
    if (destination_ != nullptr) return 0;
    KnownGroup known = IDGW73(request_.name);
    if (known.group == nullptr) {
      const int status = PTAB73(request_.name, std::array{-1, -1, -1}, source_.NRTAB);
      if (status < 0) return reportDataGroup("COPDGR", request_.name, {status, "PTAB73"});
      known = IDGW73(request_.name);
    }
    destination_ = known.group;
    // Records with fewer references would take each other's places.
    if (known.references != source_.references()) {
      return reportIllegal(request_.name, source_.references(), "IDGW73", known.references);
    }
    // Without references nobody could tell which of the records are new.
    return known.references == 0 && destination_->NWTAB() > 0 ? nothingToCopy : 0;
  }

  // An entry number that is not above 0 is not read, and the record counts as absent.
  bool hasRecord(const References& references) {
    const std::int64_t entry = entryNumber(*destination_, references);
    return entry > 0 && readEntry(*destination_, entry) > 0;
  }

  // Leaves a record alone if the destination had its references before this copy, and writes it
  // otherwise. Without references nothing is asked, since prepareDestination lets only a group
  // without entries pass.
  ServiceStatus store(std::span<Number> record) {
    if (source_.references() > 0) {
      const References references =
          recordReferences<Number>(source_.references(), source_.type(), record);
      // Chained records with the same references belong together.
      if (references != references_) {
        // The destination is asked only when the references change. Otherwise the second record of
        // a chain would find the first, which this copy has just stored, and be left out as one
        // that was there.
        references_ = references;
        wasThere_ = hasRecord(references);
      }
      if (wasThere_) {
        count_ += request_.countsNewOnly() ? 0 : 1;
        return {};
      }
    }
    // Reached only by records that are to be written; those that were there have returned above
    // and are not noted in the references.
    learn(record);
    int room = record.size();
    const int status = Storing<Number>::store(request_.name, room, record, room);
    // Two statuses besides 0 count as stored and do not end the copy.
    const bool isStored =
        status == 0 || status == referenceOutsideTable || status == recordAlreadyEstablished;
    if (!isStored) return {status, "PRES73"};
    ++count_;
    return {};
  }

  const Request& request_;
  DataGroup& source_;
  DataGroup* destination_ = nullptr;
  int& count_;
  std::size_t length_ = 0;  // of each record of an array; 0: as its first number says
  NumberLookup numberOf_;
  References references_{};  // of the record stored last
  bool wasThere_ = false;    // before this copy
};

// Which numbers of the records hold their references.
int findKeys(Request& request, std::span<const int> wanted, std::span<const int> renewed,
             int referenceCount, int references, const std::map<int, int>* numbers) {
  constexpr int mostReferences = 3;
  if (referenceCount > mostReferences) return reportNotImplemented(request.name);
  // NREF must match the group exactly. For a group with three references the caller gives three,
  // with 0 for those that may be any.
  if (references != referenceCount)
    return reportIllegal(request.name, referenceCount, "IDGR73", references);
  const Datatype* datatype = datatypeNamed(request.name);
  if (datatype == nullptr) return reportDictionary(request.name);
  // keys[i] is read below for each reference, so the dictionary must know at least that many.
  if (std::ssize(datatype->keys) < referenceCount)
    return reportIllegal(request.name, referenceCount, "KIFTYP", datatype->references);
  for (std::size_t i = 0; i < static_cast<std::size_t>(referenceCount); ++i) {
    // Without a map, asNumbered is an ordinary renewal of -1, which with wanted 0 lowers the
    // reference by one.
    const bool isNumbered = numbers != nullptr && renewed[i] == asNumbered;
    request.keys.push_back({static_cast<std::size_t>(datatype->keys[i].position), wanted[i],
                            renewed[i], isNumbered ? numbers : nullptr});
  }
  return 0;
}

}  // namespace

// NCOPY is set to 0 before anything can fail. The files must be selected before the group is
// looked up, and with NREF 0 there are no keys, so that every record passes the filter.
int COPDGR(std::string_view NAME, int NREF, std::span<const int> IREF, std::span<const int> INEW,
           int SRCF, int DSTF, int& NCOPY, const MergedDefinitions* DEFINED,
           IncomingReferences* REFERENCES, const std::map<int, int>* NUMBERS) {
  NCOPY = 0;
  if (const ServiceStatus failure = useFiles(SRCF, DSTF))
    return reportDataGroup("COPDGR", NAME, failure);
  const KnownGroup known = IDGR73(NAME);
  // What the input file lacks is looked for in the output file.
  if (known.group == nullptr || known.group->IFTAB != SRCF) return groupAbsent;
  // If no definition has a new number, the copier gets null and skips the repointing of each
  // record.
  const bool isRepointed = DEFINED != nullptr && DEFINED->areRenumbered();
  Request request{
      NAME, {}, SRCF, DSTF, isRepointed ? DEFINED : nullptr, REFERENCES, datatypeNamed(NAME)};
  if (NREF > 0) {
    if (const int status = findKeys(request, IREF, INEW, NREF, known.references, NUMBERS);
        status != 0)
      return status;
  }
  DataGroup& source = *known.group;
  return source.isDouble() ? GroupCopier<double>(request, source, NCOPY).run()
                           : GroupCopier<float>(request, source, NCOPY).run();
}

namespace {

// Creates the table with the source's code if the destination has none. A reference outside the
// table counts as success, as it does in GroupCopier.
ServiceStatus storeDefinition(std::string_view name, int code, std::span<double> definition) {
  int status = IDGW73(name).group != nullptr ? 0 : PTAB73(name, std::array{-1, -1, -1}, code);
  if (status < 0) return {status, "PTAB73"};
  status = storeWhole(name, definition);
  return status == referenceOutsideTable ? ServiceStatus{} : ServiceStatus{status, "PRES73"};
}

// Reads a block from the source, then stores it with the destination selected for both reading and
// writing. Each round must therefore select the source again before it reads, and both files are
// selected as before at the end.
ServiceStatus copyDefinitionsOf(DataGroup& source, int sourceFile, int destinationFile,
                                MergedDefinitions& defined, int& copied) {
  const std::string name(source.name);
  if (const int status = SFIR73(name, 0); status != 0) return {status, "SFIR73"};
  for (RecordBlock<double> block; !block.isLast();) {
    if (const ServiceStatus failure = useFiles(sourceFile, sourceFile)) return failure;
    if (const ServiceStatus failure = block.read(name)) return failure;
    if (const ServiceStatus failure = useFiles(destinationFile, destinationFile)) return failure;
    for (std::size_t i = 0; i < block.size(); ++i) {
      const std::span<double> definition = block.record(i);
      // Comes before the comparison, so that isNew sees the definition with the numbers that it
      // would have in the destination.
      defined.repoint(name, definition);
      if (!defined.isNew(name, definition)) continue;
      if (const ServiceStatus failure = storeDefinition(name, source.NRTAB, definition))
        return failure;
      ++copied;
    }
  }
  return useFiles(sourceFile, destinationFile);
}

constexpr std::string_view copiedRecords = "Data type copied: $$$$$$$$,$$$$$$$$ instances";

}  // namespace

int copyDefinitions(int sourceFile, int destinationFile, MergedDefinitions& defined, int& copies) {
  copies = 0;
  if (const ServiceStatus failure = useFiles(sourceFile, destinationFile))
    return reportService("COPDGR", failure);
  for (const std::string_view name : MergedDefinitions::datatypes()) {
    DataGroup* source = filledInputGroup(name);
    if (source == nullptr) continue;
    const int order = source->readingOrder;
    const int before = copies;
    // Asked anew for each datatype, since the ones before it may have got new numbers.
    if (!defined.areRenumbered() && filledOutputGroup(name) == nullptr) {
      int copied = 0;  // all are new, under their own numbers
      const int status = COPDGR(name, 0, {}, {}, sourceFile, destinationFile, copied);
      // Positive statuses mean that there was nothing to bring, and the next datatype follows.
      if (status < 0) return status;
      copies += copied;
      if (copied > 0) say(asText, copiedRecords, name, copied);
      continue;
    }
    const ServiceStatus failure =
        copyDefinitionsOf(*source, sourceFile, destinationFile, defined, copies);
    // Comes before the failure is looked at, so that the order is restored either way. COPDGR does
    // the same for itself in the branch above.
    source->readingOrder = order;
    if (failure) return reportDataGroup("COPDGR", name, failure);
    if (copies > before) say(asText, copiedRecords, name, copies - before);
  }
  return 0;
}

}  // namespace quandel
