/*
 * Changes the numbers, load references and names that a results file keeps for its result cases.
 * The record calls take no superelement and work on the current one, so a function selects it
 * first, and what was deleted or stored is followed by saveSuperelementData. Numbers are changed
 * in place through a StoredRecord; the functions that renumber loads share one loop and differ
 * only in the rule they hand it. Names go through RENRCP, which chooses one, enters it in the
 * superelement and then brings the top one into line. The inner helpers pass a ServiceStatus up,
 * and the functions that return int report it.
 */
#include "operations/copy/result_case_names.h"

#include <algorithm>
#include <array>
#include <limits>
#include <set>

#include "database/results/delete_records.h"
#include "database/results/pointer_tables.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "database/results/text_groups.h"
#include "foundation/messages/message_library.h"
#include "kiftool/record_reader.h"
#include "kiftool/record_writer.h"
#include "kiftool/whole_record.h"
#include "operations/result_cases.h"
#include "platform/number_editing.h"

namespace quandel {
namespace {

// The ways in which a record can be missing, from its own place up to the whole data group. Where
// this is asked, they are an ordinary answer and not an error.
bool isAbsent(int status) {
  return status == referenceOutsideTable || status == recordNotEstablished ||
         status == noPointerTable || status == unknownDataGroup;
}

}  // namespace

ServiceStatus saveSuperelementData(int superelement) {
  const int status = PSEL73(superelement);
  // Only a negative status is a failure; a positive one is dropped here.
  return status < 0 ? ServiceStatus{status, "PSEL73"} : ServiceStatus{};
}

int RENRES(int FILE, int SUP, const RDRESREF& CASE) {
  StoredRecord record;
  if (const ServiceStatus failure = useSuperelement(FILE, SUP))
    return reportService("RENRES", failure);
  if (const int status = record.read("RDRESREF", CASE.reference); status != 0)
    return reportService("RENRES", {status, "GRES73"});
  record.change(3, CASE.run);
  record.change(4, CASE.number);
  // Each attribute takes three places, its code first and its number next, so the codes stand at
  // 8, 11, 14. CASE must list the attributes in the order of the record: where the codes differ,
  // the number there stays as it was.
  std::size_t at = 8;  // of the first attribute
  for (const CaseAttribute& attribute : CASE.attributes) {
    if (record.numbers().integer(at) == attribute.code) record.change(at + 1, attribute.number);
    at += 3;
  }
  return record.outcome() ? reportService("RENRES", record.outcome()) : 0;
}

int RWDREF(int FILE, int SUP, int IWRES, int ATYPE, int NEWOCC) {
  StoredRecord record;
  if (const ServiceStatus failure = useSuperelement(FILE, SUP))
    return reportService("RWDREF", failure);
  const int status = record.read("WDRESREF", IWRES);
  // Returns 1 when the load case does not exist, which is not reported. RENRES in contrast reports
  // a missing record as an error.
  if (isAbsent(status)) return 1;
  if (status != 0) return reportService("RWDREF", {status, "GRES73"});
  std::size_t at = 5;  // of the first attribute
  for (const CaseAttribute& attribute : recordAs<WDRESREF>(record.numbers()).attributes) {
    if (attribute.code == ATYPE && NEWOCC > 0) record.change(at + 1, NEWOCC);
    // The width of an attribute depends on the number at place 3: with 1 the attributes start at
    // 5, 8, 11, with 2 at 5, 10, 15. Values below 1 count as 1, so the step is never shorter than
    // three.
    at += 1 + 2 * std::max(record.numbers().integer(3), 1);
  }
  return record.outcome() ? reportService("RWDREF", record.outcome()) : 0;
}

namespace {

// Gives the load cases of a result case the numbers that RENEWED answers.
template <class Renewed>
int renumberLoads(int file, int superelement, int resultCase, const Renewed& renewed) {
  // The number of loads stands at place 4, and from 5 on each load takes three places with its
  // reference first: two loads are at 5 and 8. The answer is 2 when the result case has no such
  // record.
  constexpr std::size_t countAt = 4;
  StoredRecord record;
  if (const ServiceStatus failure = useSuperelement(file, superelement))
    return reportService("RENLOA", failure);
  const int status = record.read("RBLODCMB", resultCase);
  if (isAbsent(status)) return 2;
  if (status != 0) return reportService("RENLOA", {status, "GRES73"});
  const std::size_t length = std::max(record.numbers().length(), 0);
  std::size_t at = countAt + 1;
  // Both limits are needed: the count ends the loop before other data, and the length ends it when
  // the count promises more than the record holds.
  for (int left = record.numbers().integer(countAt); left > 0 && at <= length; --left, at += 3) {
    // The rule is called exactly once for each load, in stored order; replaceLoadNumbers relies on
    // this to pair its numbers with the loads.
    record.change(at, renewed(record.numbers().integer(at)));
  }
  return record.outcome() ? reportService("RENLOA", record.outcome()) : 0;
}

}  // namespace

int replaceLoadNumbers(int file, int superelement, int resultCase, std::span<const int> numbers) {
  // Takes one number off the front for each load. A 0 keeps the load as it is, and so does running
  // out of numbers: {7, 0} turns the loads 3, 4, 5 into 7, 4, 5.
  return renumberLoads(file, superelement, resultCase, [&](int load) {
    const int number = numbers.empty() ? 0 : numbers.front();
    if (!numbers.empty()) numbers = numbers.subspan(1);
    return number == 0 ? load : number;
  });
}

int RENLOA(int FILE, int SUP, int IRES, int OFFSET, const std::map<int, int>& OTHERS) {
  return renumberLoads(FILE, SUP, IRES, [&](int load) {
    // An entry in OTHERS replaces the offset instead of adding to it: with OFFSET 100 and 3 mapped
    // to 8, the loads 3 and 4 become 8 and 104. A negative OFFSET counts as 0.
    const auto other = OTHERS.find(load);
    return other == OTHERS.end() ? load + std::max(OFFSET, 0) : other->second;
  });
}
int renumberLoadCase(int file, int superelement, int resultCase, int loadCase, int renewed) {
  return renumberLoads(file, superelement, resultCase,
                       [&](int load) { return load == loadCase ? renewed : load; });
}

namespace {

// Of the current superelement.
int addWave(int resultCase, int wave, int superelement) {
  // The caller must have selected the superelement; the argument serves only for saving. Loads
  // that the record already has stay in front of the wave.
  RBLODCMB behind;
  const int status = RecordReader().fetch(behind, {resultCase});
  if (status != 0 && !isAbsent(status)) return reportService("RENLOA", {status, "GRES73"});
  behind.reference = resultCase;
  behind.loads.push_back({wave, 1, 0});
  RecordWriter writer;
  // A record that was found must be rewritten, one that was absent is stored as new.
  if (!(status == 0 ? writer.rewrite({resultCase}, behind) : writer.store(behind))) return -1;
  const ServiceStatus failure = saveSuperelementData(superelement);
  return failure ? reportService("RENLOA", failure) : 0;
}

}  // namespace

int nameWave(int file, int superelement, int resultCase, int wave) {
  if (const ServiceStatus failure = useSuperelement(file, superelement))
    return reportService("RENLOA", failure);
  StoredRecord record;
  int status = record.read(RBLODCMB::datatype, resultCase);
  // A result case that already has a record of loads is left alone, whether or not it names the
  // wave.
  if (status == 0) return 0;
  // From here the status speaks of the load case, so absence now means that there is no wave to
  // name. An error of the first reading skips this and is reported below.
  if (isAbsent(status)) status = record.read(WDRESREF::datatype, wave);
  if (isAbsent(status)) return 0;
  return status == 0 ? addWave(resultCase, wave, superelement)
                     : reportService("RENLOA", {status, "GRES73"});
}

int nameWavesOfOthers(int file, int superelement) {
  if (const ServiceStatus failure = useSuperelement(file, superelement))
    return reportService("RENLOA", failure);
  // Without load cases, or without any record of loads, no result case can name a wave of another.
  if (filledInputGroup(WDRESREF::datatype) == nullptr ||
      filledInputGroup(RBLODCMB::datatype) == nullptr)
    return 0;
  const std::vector<int> waves = storedReferences(WDRESREF::datatype);
  const std::set<int> areWaves(waves.begin(), waves.end());
  // `named` holds the loads that some other result case refers to, `withWave` the result cases
  // that already refer to a load case with a WDRESREF record. Both are complete before the first
  // record is changed.
  std::set<int> named, withWave;
  int status = forEachRecord<RBLODCMB>([&](const RBLODCMB& behind) {
    for (const BasicCase& load : behind.loads) {
      if (load.reference != behind.reference) named.insert(load.reference);
      if (areWaves.contains(load.reference)) withWave.insert(behind.reference);
    }
  });
  if (status < 0) return reportService("RENLOA", {status, "GREC73"});
  for (const int wave : waves) {
    RDRESREF own;
    // Wave 5 is added to result case 5 if, say, result case 12 names it, result case 5 names no
    // wave yet and is itself of a wave. The sets are asked first, so that a record is fetched only
    // for the candidates left.
    if (named.contains(wave) && !withWave.contains(wave) &&
        RecordReader().fetch(own, {wave}) == 0 && own.isOfWave())
      status = addWave(wave, wave, superelement);
    if (status < 0) return status;
  }
  return 0;
}

// --- names ----------------------------------------------------------------------------------

ServiceStatus readCaseName(int reference, CaseName& name, std::string_view group) {
  // Whatever the caller had in `name` is lost. A name that is absent returns success with `exists`
  // false, so callers must look at both.
  name = {reference, false, "", {}};
  int names = 0, lines = 0;
  const int status = GTXT73(group, std::array{reference}, 1, name.name, names,
                            std::numeric_limits<int>::max(), name.lines, lines);
  if (isAbsent(status)) return {};
  if (status != 0) return {status, "GTXT73"};
  name.exists = true;
  name.lines.resize(lines);
  return {};
}

ServiceStatus storeCaseName(const CaseName& name, std::string_view group) {
  constexpr int columns = 64;
  // An empty name is passed as no name at all, while its description lines are still stored.
  const int status = PTXT73(group, std::array{name.reference}, 1, name.name,
                            name.name.empty() ? 0 : 1, name.lines, name.lines.size(), columns);
  return status == 0 ? ServiceStatus{} : ServiceStatus{status, "PTXT73"};
}

ServiceStatus replaceCaseName(const CaseName& name) {
  // Deletes before storing, and a positive status of the deletion is no obstacle. It does not
  // save: callers do that with saveSuperelementData.
  int released = 0;
  const int status = DREC73("TDRESREF", released, std::array{name.reference}, 1);
  if (status < 0) return {status, "DREC73"};
  return storeCaseName(name);
}

ServiceStatus replaceCase(std::span<float> record) {
  int released = 0;
  // The record is its own key: the place after the first holds the reference as a float, so the
  // span needs at least two numbers. Saving is left to the caller here too.
  int status = DREC73(RDRESREF::datatype, released, std::array{nearestInteger(record[1])}, 1);
  if (status < 0) return {status, "DREC73"};
  status = storeWhole(RDRESREF::datatype, record);
  return status == 0 ? ServiceStatus{} : ServiceStatus{status, "PRES73"};
}

ServiceStatus findLoadName(int file, int load, CaseName& name) {
  name = {load, false, "", {}};
  SuperelementList there;
  ServiceStatus failure = listSuperelements(file, there);
  if (isMissing(failure)) return {};
  // The first superelement that knows the load decides. One without the name is passed over, while
  // a real error ends the search. The superelement asked last stays selected, so a caller must
  // select its own again.
  for (const int superelement : there.all()) {
    if (failure || name.exists) break;
    failure = useSuperelement(file, superelement);
    if (!failure) failure = readCaseName(load, name, "TDLOAD");
    if (isMissing(failure)) failure = {};
  }
  return failure;
}

void reportDifferentNames(std::string_view name, std::string_view nameAtTop) {
  say(asHarmless, "Resultcase has different names: {}  {}", name, nameAtTop);
}

namespace {

// A word and a number that ends in column 16.
std::string numberedName(std::string_view word, int number) {
  constexpr std::size_t columns = 16;
  // The word must be shorter than 16 characters, because the difference is unsigned. COMBINATION
  // has 11 and leaves 5 columns for the number.
  return std::string(word) + integerColumns(number, columns - word.size());
}

}  // namespace

std::string nameOfKind(const RDRESREF& one, std::size_t loads) {
  enum AnalysisType { staticAnalysis = 0, eigenvalue = 1, buckling = 9 };
  // An empty answer means that the kind of case suggests no name, so that the caller has to look
  // elsewhere.
  if (one.isCombined()) return "";
  switch (one.analysisType()) {
    case staticAnalysis:
      return loads > 1 ? numberedName("COMBINATION", one.number) : "";
    case eigenvalue: {
      std::string name = "EIGENVALUE";
      // If several response frequencies are present the last one gives the number; without one the
      // name stays plain EIGENVALUE.
      for (const CaseAttribute& attribute : one.attributes) {
        if (attribute.code == caseAttribute::responseFrequency)
          name = numberedName("EIGENVALUE", attribute.number);
      }
      return name;
    }
    case buckling:
      return numberedName("BUCKLING", one.number);
    default:
      return "";
  }
}

namespace {

ServiceStatus nameOfLoads(const RDRESREF& resultCase, const CaseName& elsewhere, CaseName& name) {
  StoredRecord loads;
  const int status = loads.read("RBLODCMB", resultCase.reference);
  if (isAbsent(status)) return {};
  if (status != 0) return {status, "GRES73"};
  const int count = loads.numbers().integer(4);
  // Several loads make a combination, named by the number of the result case. With one load its
  // own name is taken, and with none `name` stays as usualName left it.
  if (count > 1) {
    name.exists = true;
    name.name = nameOfKind(resultCase, count);
  }
  if (count != 1) return {};
  // readCaseName sets the reference to that of the load, and `elsewhere` may bring another one.
  // The result case's own is therefore kept and put back, or the name would be stored under the
  // wrong reference.
  const int reference = name.reference;
  const ServiceStatus failure = readCaseName(loads.numbers().integer(5), name, "TDLOAD");
  if (!failure && !name.exists) name = elsewhere;
  name.reference = reference;
  return failure;
}

// What a result case without a name is called; it may stay without.
ServiceStatus usualName(const RDRESREF& resultCase, const CaseName& ofLoad, CaseName& name) {
  name = {resultCase.reference, false, nameOfKind(resultCase, 0), {}};
  name.exists = !name.name.empty();
  // The kind was asked with 0 loads, so a static case always comes here without a name, and its
  // loads are read to find one. Other kinds and combined cases have no further source.
  if (!name.exists)
    return resultCase.isCombined() || resultCase.analysisType() != 0
               ? ServiceStatus{}
               : nameOfLoads(resultCase, ofLoad, name);
  for (const CaseAttribute& attribute : resultCase.attributes) {
    if (attribute.code == caseAttribute::responseFrequency && resultCase.analysisType() == 1)
      name.lines = {"FREQUENCY" + exponentColumns(attribute.value, 16, 8)};
  }
  return {};
}

// Puts a name and its description behind those that the top superelement has for the case.
void addToName(CaseName& atTop, const CaseName& name) {
  constexpr std::size_t column = 16, longestAdded = 16, longestName = 48, mostLines = 4;
  const std::size_t length = atTop.name.size();
  if (name.name.size() <= longestAdded && length <= longestName) {
    const std::size_t start = column * ((length == 0 ? 0 : (length - 1) / column) + 1) - 1;
    atTop.name.resize(start, ' ');
    atTop.name += name.name;
  }
  // The description grows even when the name was too long to add. A line that is already there is
  // not repeated, and once there are four the rest is dropped.
  for (const std::string& line : name.lines) {
    const bool isNew = std::ranges::find(atTop.lines, line) == atTop.lines.end();
    if (isNew && atTop.lines.size() < mostLines) atTop.lines.push_back(line);
  }
}

void reportName(const CaseName& name) {
  MSGPUT("Data type created TDRESREF:");
  MSGPUT("Name : " + name.name);
  for (const std::string& line : name.lines) MSGPUT("Text : " + line);
  MSGUSE(asText);
}

// Stores a name in the current superelement, whose table will need `highestIndex` places.
ServiceStatus enterName(const CaseName& name, int highestIndex, int superelement) {
  constexpr int textWithReference = 41;
  // The first name in a superelement needs its table first. It gets at least as many places as the
  // reference demands: highestIndex 20 and reference 25 give 25.
  if (IDGW73("TDRESREF").group == nullptr) {
    const int status = PTAB73("TDRESREF", std::array{std::max(highestIndex, name.reference), 0, 0},
                              textWithReference);
    if (status < 0) return {status, "PTAB73"};
  }
  if (const ServiceStatus failure = storeCaseName(name)) return failure;
  return saveSuperelementData(superelement);
}

ServiceStatus enterNameAtTop(const CaseName& name, int file, int highestIndex) {
  int top = 0;
  // This makes the top superelement the current one; nameCase selects its own again afterwards.
  if (const ServiceStatus failure = useFirstSuperelement(file, top)) return failure;
  if (hasResults(name.reference)) return {};  // it has the name of these
  CaseName atTop;
  if (const ServiceStatus failure = readCaseName(name.reference, atTop)) return failure;
  if (!atTop.exists) return enterName(name, highestIndex, top);
  // Only the names are compared, so a description that differs under the same name is not carried
  // over.
  if (atTop.name == name.name) return {};
  reportDifferentNames(name.name, atTop.name);
  addToName(atTop, name);
  if (const ServiceStatus failure = replaceCaseName(atTop)) return failure;
  return saveSuperelementData(top);
}

// The name that a case got with its results counts no longer.
ServiceStatus renameCase(const RDRESREF& resultCase, CaseName name, const CaseName& former,
                         const CaseName& ofLoad, int superelement) {
  // The former name comes first, the usual one second. If neither exists, or the case already
  // bears it, nothing is written.
  CaseName wanted = former;
  if (!wanted.exists) {
    if (const ServiceStatus failure = usualName(resultCase, ofLoad, wanted)) return failure;
  }
  if (!wanted.exists || wanted.name == name.name) return {};
  name.name = wanted.name;
  // A former name brings its description along, even an empty one. A usual name fills in its lines
  // only where the case has none of its own.
  if (former.exists || name.lines.empty()) name.lines = wanted.lines;
  if (const ServiceStatus failure = replaceCaseName(name)) return failure;
  reportName(name);
  return saveSuperelementData(superelement);
}

ServiceStatus nameCase(int file, int superelement, int caseReference, int highestIndex,
                       const CaseName& ownName, const CaseName* former, const CaseName& ofLoad) {
  if (const ServiceStatus failure = useSuperelement(file, superelement)) return failure;
  StoredRecord record;
  if (const int status = record.read("RDRESREF", caseReference); status != 0)
    return {status, "GRES73"};
  CaseName name;
  if (const ServiceStatus failure = readCaseName(caseReference, name)) return failure;
  // `former` as a null pointer means that a name already there stays. A pointer, even to a name
  // that does not exist, means that it has to be reconsidered.
  if (name.exists && former == nullptr) return {};
  RDRESREF resultCase = recordAs<RDRESREF>(record.numbers());
  resultCase.reference = caseReference;
  if (name.exists) return renameCase(resultCase, std::move(name), *former, ofLoad, superelement);
  // For a case without a name the order is: the former name; ownName if there is no talk of a
  // former one; otherwise the usual name, and ownName only if that fails. Staying without a name
  // is a valid outcome.
  if (former != nullptr && former->exists) {
    name = *former;
  } else if (ownName.exists && former == nullptr) {
    name = ownName;
  } else {
    if (const ServiceStatus failure = usualName(resultCase, ofLoad, name)) return failure;
    if (!name.exists) name = ownName;  // derived, but there is nothing better
    if (!name.exists) return {};
  }
  // The name may have been copied from another case and still carry that one's reference, which
  // would store it in the wrong place.
  name.reference = caseReference;
  if (const ServiceStatus failure = enterName(name, highestIndex, superelement)) return failure;
  reportName(name);
  // Superelement 1 passes its name no further; the names of others go to the top one as well.
  if (superelement == 1) return {};
  if (const ServiceStatus failure = enterNameAtTop(name, file, highestIndex)) return failure;
  return useSuperelement(file, superelement);
}

}  // namespace

int RENRCP(int FILE, int SUP, int IRES, int MAXIDX, const CaseName& NAME, const CaseName* FORMER,
           const CaseName& LOADNAME) {
  // Without a file the current output file is used together with its selected superelement, so the
  // SUP of the caller is then ignored.
  if (FILE <= 0) {
    FILE = outputFile().unit;
    SUP = outputFile().selectedSuperelement;
  }
  const ServiceStatus failure = nameCase(FILE, SUP, IRES, MAXIDX, NAME, FORMER, LOADNAME);
  return failure ? reportService("RENRES", failure) : 0;
}

int forgetCaseName(int file, int superelement, int resultCase) {
  int top = 0;
  if (const ServiceStatus failure = useFirstSuperelement(file, top))
    return reportService("RENRES", failure);
  // If the superelement is itself the top one it comes up twice; the second time its name is gone
  // and the loop just goes on.
  for (const int one : {top, superelement}) {
    ServiceStatus failure = useSuperelement(file, one);
    CaseName name;
    // The top one keeps its name for a case of which it has results itself, unless it is the very
    // superelement that was asked for.
    if (!failure && one != superelement && hasResults(resultCase)) continue;
    if (!failure) failure = readCaseName(resultCase, name);
    if (!failure && !name.exists) continue;
    int released = 0;
    // The minimum turns a positive answer of the deletion into 0, so that only a negative one
    // counts as a failure.
    if (!failure)
      failure = {std::min(DREC73("TDRESREF", released, std::array{resultCase}, 1), 0), "DREC73"};
    if (!failure) failure = saveSuperelementData(one);
    if (failure) return reportService("RENRES", failure);
  }
  return 0;
}

}  // namespace quandel
