#include "operations/joined_loads.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <filesystem>
#include <map>
#include <set>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "database/results/pointer_tables.h"
#include "database/results/read_in_sequence.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/replaced_files.h"
#include "kiftool/groups_there.h"
#include "kiftool/model_faults.h"
#include "kiftool/record_copy.h"
#include "kiftool/record_digest.h"
#include "kiftool/whole_record.h"
#include "operations/copy/datatype_kinds.h"
#include "platform/file_names.h"

namespace quandel {
namespace {

constexpr std::string_view routine = "LODIMP";

bool isLoad(const Datatype& datatype) {
  return isLoadDatatype(datatype) && !isTextDatatype(datatype);
}
// Masses and the like would count twice, too.
bool isJoined(const Datatype& datatype) {
  return isLoad(datatype) || (datatype.addsUp && !isTextDatatype(datatype));
}
// Supports and the like, of which a node has one.
bool isCondition(const Datatype& datatype) {
  return datatype.owner == RecordOwner::Model && !isTextDatatype(datatype) && !datatype.addsUp &&
         datatype.name.starts_with('B') && datatype.keys.front().kind == referenceKind::node;
}
bool isComparedByPlace(const Datatype& datatype) {
  return isJoined(datatype) || isCondition(datatype);
}
std::string plainName(std::string_view datatype) {
  return datatype == "BNBCD"    ? "SUPPORTS"
         : datatype == "BNMASS" ? "MASSES"
         : datatype == "BLDEP"  ? "DEPENDENCIES"
                                : std::string(datatype);
}

class LoadJoiner {
 public:
  explicit LoadJoiner(const JoinedFiles& files) : files_(files) {}

  // What the working file's current superelement has. 0, or a negative status.
  int readModel() {
    for (const int loadCase : storedReferences("TDLOAD")) parts_[{"", loadCase}].isNamed = true;
    const int status =
        forEachOfModel(isDefinition, [&](const Datatype& datatype, std::span<const float> record) {
          definitions_[definitionOf(datatype, record)].insert(digestOf(datatype.name, record));
        });
    if (status != 0) return status;
    return forEachOfModel(isJoined, [&](const Datatype& datatype, std::span<const float> record) {
      ++records_[digestOf(datatype.name, record)];
      Part& part = partOf(datatype, record);
      ++part.inModel;
      part.hasPlaces = part.hasPlaces || datatype.references > 1;
      hasLoads_ = hasLoads_ || isLoad(datatype);
    });
  }

  // Whether a record of the load file is stored right away.
  bool takes(std::string_view name, std::span<const float> record) {
    const Datatype* const datatype = datatypeNamed(trimmed(name));
    const bool belongsElsewhere = hasLoads_ && !files_.goTogether;
    if (datatype != nullptr && isCondition(*datatype)) {
      if (!belongsElsewhere) keepWaiting(*datatype, partOf(*datatype, record), record);
      return false;
    }
    if (datatype == nullptr || !isJoined(*datatype))
      return !belongsElsewhere && (datatype == nullptr || !isDefined(*datatype, record));
    Part& part = partOf(*datatype, record);
    ++part.inLoads;
    const auto same = records_.find(digestOf(datatype->name, record));
    if (same != records_.end() && same->second > 0) {
      --same->second;
      ++part.equal;
      part.isShared = true;
      hasEqualLoads_ = hasEqualLoads_ || isLoad(*datatype);
      return false;
    }
    part.isShared = part.isShared || belongsElsewhere;
    // What the model file has none of may have been taken out of it.
    const bool mayWait = part.inModel > 0 || part.isNamed || !isLoad(*datatype);
    if (!mayWait && !part.isShared) {
      ++added_;
      return true;
    }
    part.hasWaited = true;
    if (!part.isShared && !hasEqualLoads_) keepWaiting(*datatype, part, record);
    return false;
  }

  // When the load file was read to its end: what waited. 0, or a negative status.
  int addWaiting(const ResultsFile& input) {
    if (hasEqualLoads_)
      for (auto& [key, part] : parts_) part.isShared = part.isShared || part.hasWaited;
    if (waiting_.empty()) return 0;
    useWorkingFile(routine);
    std::unordered_set<std::uint64_t> places, conditions;
    const int status = forEachOfModel(isComparedByPlace,
                                      [&](const Datatype& datatype, std::span<const float> record) {
                                        places.insert(placeOf(datatype, record));
                                        if (isCondition(datatype))
                                          conditions.insert(digestOf(datatype.name, record));
                                      });
    selectFiles(routine, input, workingFile);
    if (status != 0) return status;
    forEachWaiting([&](const Waiting& one, std::span<float> record) {
      Part& part = *one.part;
      part.isShared = part.isShared || places.contains(placeOf(*one.datatype, record));
      if (isCondition(*one.datatype) && !conditions.contains(digestOf(one.datatype->name, record)))
        ++part.otherConditions;
      return 0;
    });
    return forEachWaiting([&](const Waiting& one, std::span<float> record) {
      if (one.part->isShared) return 0;
      if (!isCondition(*one.datatype)) ++added_;
      return std::min(storeWhole(one.datatype->name, record), 0);
    });
  }

  int added() const { return added_; }

  void tell() const {
    const bool isNewer = loadsAreNewer();
    std::vector<int> cases, ofLoadsAlone, ofBoth;
    std::vector<std::string> others, conditions, conditionsOfLoadsAlone;
    int equal = 0;
    const bool wasWritten = isNewer && isWrittenWithLoads();
    for (const auto& [key, part] : parts_) {
      if (part.otherConditions > 0)
        (part.isShared ? conditions : conditionsOfLoadsAlone).push_back(plainName(key.datatype));
      equal += part.equal;
      if (isLoadKey(key) && part.inModel == 0 && !part.isShared && part.inLoads > 0)
        ofLoadsAlone.push_back(key.loadCase);
      if (isLoadKey(key) && part.inModel > 0 && !part.isShared && part.inLoads > 0)
        ofBoth.push_back(key.loadCase);
      // What the newer load file lacks was taken out of it.
      const bool differs = part.equal < part.inLoads || (isNewer && part.equal < part.inModel);
      const bool hadAll = wasWritten || (isNewer && hasEqualLoads_ && part.hasPlaces);
      const bool isTakenOut = hadAll && isLoadKey(key) && part.inModel > 0 && part.inLoads == 0;
      if (!(part.isShared && differs) && !isTakenOut) continue;
      if (isLoadKey(key))
        cases.push_back(key.loadCase);
      else
        others.push_back(plainName(key.datatype));
    }
    if (!conditions.empty())
      say(files_.areTold ? asNote : asNews, {"{} AND {} DIFFER IN {}.", "{} COUNTS."}, files_.model,
          files_.loads, listed({}, conditions), files_.model);
    if (!cases.empty() || !others.empty()) {
      const MessageMeaning meaning = files_.areTold ? asNote
                                     : isNewer      ? asLost(cases.size() + others.size())
                                                    : asNews;
      say(meaning,
          {"{} AND {} DIFFER IN {}.",
           isNewer ? "{} COUNTS, THOUGH THE OTHER ONE IS NEWER." : "{} COUNTS."},
          files_.model, files_.loads, listed(cases, others), files_.model);
    }
    if (!hasEqualLoads_) conditionsOfLoadsAlone.clear();  // they were never in the model file
    const bool areAdded = hasLoads_ && (added_ > 0 || !conditionsOfLoadsAlone.empty());
    if (equal == 0 && !areAdded) return;
    constexpr std::string_view both = "THE MODEL FILE HAS LOADS AS WELL AS THE LOAD FILE {}.";
    constexpr std::string_view counts =
        "{} LOAD RECORDS ARE ADDED, {} ARE LEFT OUT: THE MODEL FILE HAS THE SAME.";
    const MessageMeaning meaning = areAdded && !files_.areTold ? asNews : asNote;
    // The model file had these, too, when it was written with the loads of the other one.
    if (hasEqualLoads_ && ofLoadsAlone.size() + conditionsOfLoadsAlone.size() > 0) {
      say(meaning, {both, counts, "ONLY THERE: {}. WHAT IS TO GO MUST BE DELETED THERE, TOO."},
          files_.loads, added_, equal, listed(ofLoadsAlone, conditionsOfLoadsAlone));
    } else if (!ofBoth.empty()) {
      say(meaning, {both, counts, "THE LOADS OF BOTH FILES ACT IN {}."}, files_.loads, added_,
          equal, listed(ofBoth, {}));
    } else {
      say(meaning, {both, counts}, files_.loads, added_, equal);
    }
  }

 private:
  // What counts as a whole: a load case, or all masses (load case 0).
  struct PartKey {
    std::string_view datatype;  // empty for loads
    int loadCase = 0;
    auto operator<=>(const PartKey&) const = default;
  };
  struct Part {
    int inModel = 0, inLoads = 0, equal = 0;
    bool isNamed = false;     // by the model file
    bool hasPlaces = false;   // there: it is more than a weight, which may be that file's own
    bool hasWaited = false;   // not all of it was stored or left out right away
    bool isShared = false;    // it counts as the model file has it
    int otherConditions = 0;  // of the load file, that the model file lacks
  };
  static bool isLoadKey(const PartKey& key) { return key.datatype.empty(); }
  static std::string listed(const std::vector<int>& cases, const std::vector<std::string>& others) {
    constexpr std::size_t most = 10;
    std::string text = cases.empty() ? "" : cases.size() == 1 ? "LOAD CASE " : "LOAD CASES ";
    for (std::size_t i = 0; i < std::min(most, cases.size()); ++i)
      text += (i == 0 ? "" : ", ") + std::to_string(cases[i]);
    if (cases.size() > most) text += " ...";
    for (const std::string& other : others) text += (text.empty() ? "" : " AND ") + other;
    return text;
  }
  Part& partOf(const Datatype& datatype, std::span<const float> record) {
    constexpr std::size_t loadCaseAt = 1;
    PartKey key{datatype.name, 0};
    if (isLoad(datatype))
      key = {"", record.size() > loadCaseAt ? nearestInteger(record[loadCaseAt]) : 0};
    if (latest_ == nullptr || latest_->first != key) latest_ = &*parts_.try_emplace(key).first;
    return latest_->second;
  }

  // The references of a record: its load case, and the node or element.
  static std::uint64_t placeOf(const Datatype& datatype, std::span<const float> record) {
    std::array<float, 8> place{};
    std::size_t count = 1;
    for (const DatatypeKey& key : datatype.keys) {
      const auto at = static_cast<std::size_t>(key.position) - 1;
      if (count < place.size() && at < record.size()) place[count++] = record[at];
    }
    return digestOf(datatype.name, place);
  }

  // A record of a load case that both files have, with nothing in common yet.
  struct Waiting {
    const Datatype* datatype = nullptr;
    Part* part = nullptr;
    std::size_t length = 0;
  };
  void keepWaiting(const Datatype& datatype, Part& part, std::span<const float> record) {
    waiting_.push_back({&datatype, &part, record.size()});
    waitingNumbers_.insert(waitingNumbers_.end(), record.begin(), record.end());
  }
  template <class Function>
  int forEachWaiting(const Function& function) {
    int status = 0;
    auto rest = std::span(waitingNumbers_);
    for (auto one = waiting_.begin(); one != waiting_.end() && status == 0; ++one) {
      status = function(*one, rest.first(one->length));
      rest = rest.subspan(one->length);
    }
    return status;
  }

  // Materials and sections, of which the file may have two with one number.
  static bool isDefinition(const Datatype& datatype) {
    return ModelFaults::kindOf(datatype.name).defines != ModelFaults::Kind::Defines::Nothing;
  }
  // All records of one number make one material, or one section: a pipe that gets other properties
  // (GBEAMG) is another one.
  static ModelFaults::Definition definitionOf(const Datatype& datatype,
                                              std::span<const float> record) {
    constexpr std::size_t numberAt = 1;
    return {std::string(datatype.keys.front().kind),
            record.size() > numberAt ? nearestInteger(record[numberAt]) : 0};
  }
  // Whether the model file has a material or section of this number, which counts.
  bool isDefined(const Datatype& datatype, std::span<const float> record) const {
    if (definitions_.empty() || !isDefinition(datatype)) return false;
    const auto found = definitions_.find(definitionOf(datatype, record));
    if (found == definitions_.end()) return false;
    if (!found->second.contains(digestOf(datatype.name, record)))
      inputFile().findings.note(Finding::DefinedTwice, datatype.name);
    return true;
  }

  // Records of the input file's current superelement.
  template <class Function>
  static int forEachOfModel(bool (*isWanted)(const Datatype&), const Function& function) {
    std::vector<float> record;
    for (const Datatype* datatype : datatypesThere(inputFile().unit)) {
      if (!isWanted(*datatype)) continue;
      if (const int status = SFIR73(datatype->name, 0); status != 0) return std::min(status, 0);
      std::string name(datatype->name);
      for (int length = 0;;) {
        const int status = readWhole(baseReading, name, record, length).status;
        if (status == endOfDataGroup) break;
        if (status != 0) return std::min(status, 0);
        function(*datatype, std::span<const float>(record).first(std::max(length, 0)));
      }
    }
    return 0;
  }

  // WRITE has put the loads of the load file into the model file, too: a load case that is missing
  // there now was taken out of it. One that was never written may have others of its own.
  bool isWrittenWithLoads() const {
    const auto isOfLoads = [](const auto& part) {
      return isLoadKey(part.first) && part.second.inLoads > 0;
    };
    const bool isShared = std::ranges::any_of(
        parts_, [&](const auto& part) { return isOfLoads(part) && part.second.isShared; });
    return files_.goTogether && (isShared || std::ranges::none_of(parts_, isOfLoads)) &&
           factsOfOutput(resolveFileName(files_.model).path).isKnown();
  }

  bool loadsAreNewer() const {
    std::error_code unknown;
    const auto timeOf = [&](const std::string& name) {
      return std::filesystem::last_write_time(resolveFileName(name).path, unknown);
    };
    const auto model = timeOf(files_.model);
    if (unknown) return false;
    const auto loads = timeOf(files_.loads);
    return !unknown && loads > model;
  }

  const JoinedFiles& files_;
  std::unordered_map<std::uint64_t, int> records_;                          // of the model file
  std::map<ModelFaults::Definition, std::set<std::uint64_t>> definitions_;  // the same
  std::map<PartKey, Part> parts_;
  std::pair<const PartKey, Part>* latest_ = nullptr;  // records of one follow each other
  std::vector<Waiting> waiting_;
  std::vector<float> waitingNumbers_;  // their records, one behind the other
  bool hasLoads_ = false;              // the model file
  bool hasEqualLoads_ = false;         // the load file: the model was written with its loads
  int added_ = 0;
};

}  // namespace

bool hasLoads() {
  bool has = false;
  forEachGroupThere(inputFile().unit, [&](const Datatype& datatype, const DataGroup&) {
    has = has || isLoad(datatype);
  });
  return has;
}

int addLoads(const ResultsFile& input, const JoinedFiles& files, int& added) {
  added = 0;
  LoadJoiner joiner(files);
  useWorkingFile(routine);
  if (const int status = joiner.readModel(); status != 0) return status;
  selectFiles(routine, input, workingFile);
  inputFile().findings.firstFile = files.model;
  RecordCopier copier(SingleFamily::Real);
  copier.choose([&](std::string_view name, std::span<const float> record) {
    return joiner.takes(name, record);
  });
  int status = 0;
  for (std::string name; status == 0;) status = copier.copyNext(name);
  if (!copiedAll(status)) return status;
  if (const int stored = joiner.addWaiting(input); stored != 0) return stored;
  joiner.tell();
  added = joiner.added();
  return status;
}

}  // namespace quandel
