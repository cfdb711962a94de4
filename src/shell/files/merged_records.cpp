#include "shell/files/merged_records.h"

#include <algorithm>

#include "kiftool/datatype_dictionary.h"
#include "kiftool/merged_definitions.h"
#include "kiftool/result_records.h"

namespace quandel {
namespace {

constexpr int textType = 4, loadType = 5;

// One number of a record and what is added to it.
struct Shift {
  std::size_t field = 0;  // from 1; 0: none
  int MergeOffsets::*offset = nullptr;
  bool onlyPositive = false;
};
struct Rule {
  std::string_view name;
  Shift shifts[4] = {};
  int MergeOffsets::*listOffset =
      nullptr;  // for every third number from 5 on, as many as number 4 says
};

constexpr Rule rules[] = {
    {"RDRESREF", {{2, &MergeOffsets::resultCase}, {3, &MergeOffsets::run}}},
    {"TDRESREF", {{2, &MergeOffsets::resultCase}}},
    {"RDSERIES",
     {{2, &MergeOffsets::series},
      {3, &MergeOffsets::resultCase, true},
      {13, &MergeOffsets::abscissa},
      {14, &MergeOffsets::ordinate}}},
    {"RVABSCIS", {{2, &MergeOffsets::abscissa}}},
    {"RVORDINA", {{2, &MergeOffsets::ordinate}}},
    {"RDMLFACT", {{2, &MergeOffsets::resultCase}}},
    {"RBLODCMB", {{2, &MergeOffsets::resultCase}}, &MergeOffsets::loadCase},
    {"RDRESCMB", {{2, &MergeOffsets::resultCase}}, &MergeOffsets::resultCase},
    {"TDLOAD", {{2, &MergeOffsets::loadCase}}},
};
constexpr Rule resultValues = {"", {{2, &MergeOffsets::resultCase}}};  // all other RV datatypes
constexpr Rule loads = {"", {{2, &MergeOffsets::loadCase}}};

// What belongs to the working file's own results, and concepts.
bool isLeftOut(std::string_view name) {
  return name.starts_with("RD") || name.starts_with("RS") || name.starts_with("SCON");
}

// Waves have the numbers of their result cases. 0: the datatype has none.
std::size_t waveField(std::string_view name) {
  const Datatype* datatype = datatypeNamed(name);
  if (datatype == nullptr) return 0;
  const auto wave = std::ranges::find(datatype->keys, std::string_view("WRES"), &DatatypeKey::kind);
  return wave == datatype->keys.end() ? 0 : wave->position;
}

const Rule* ruleFor(std::string_view name, int recordType) {
  const auto known = std::ranges::find(rules, name, &Rule::name);
  if (known != std::end(rules)) return known;
  if (name.starts_with("RV")) return &resultValues;
  return recordType == loadType && !isLeftOut(name) ? &loads : nullptr;
}

}  // namespace

MergeAction mergeAction(std::string_view name, int recordType) {
  if (MergedDefinitions::isDefinition(name)) return MergeAction::Define;
  if (name == "GELMNT1") return MergeAction::CheckElement;
  if (name == "GSETMEMB") return MergeAction::Ignore;
  if (name == "DATE" || ruleFor(name, recordType) != nullptr) return MergeAction::Store;
  const bool isOther = recordType >= 2 && recordType <= textType;
  return isLeftOut(name) || isOther ? MergeAction::Ignore : MergeAction::Store;
}

bool isRenumbered(std::string_view name, int recordType) {
  return mergeAction(name, recordType) == MergeAction::Store &&
         (ruleFor(name, recordType) != nullptr || waveField(name) > 0);
}

template <class Number>
void renumberRecord(std::string_view name, int recordType, const MergeOffsets& offsets,
                    std::span<Number> record) {
  const auto add = [&](std::size_t field, int offset) {
    if (field >= 1 && field <= record.size()) record[field - 1] += offset;
  };
  const Rule* rule = ruleFor(name, recordType);
  if (rule == nullptr) return add(waveField(name), offsets.resultCase);
  // Some programs number no runs: they must not take the last one that is there.
  constexpr std::size_t runAt = 2;
  if (name == RDRESREF::datatype && offsets.resultCase > 0 && record.size() > runAt)
    record[runAt] = std::max<Number>(record[runAt], 1);
  for (const Shift& shift : rule->shifts) {
    if (shift.field == 0) break;
    const bool applies =
        !shift.onlyPositive || (shift.field <= record.size() && record[shift.field - 1] > 0);
    if (applies) add(shift.field, offsets.*shift.offset);
  }
  if (rule->listOffset == nullptr || record.size() < 4) return;
  const std::size_t count = std::max(nearestInteger(record[3]), 0);
  for (std::size_t i = 0; i < count && 3 * i + 5 <= record.size(); ++i) {
    add(3 * i + 5, offsets.*rule->listOffset);
  }
}
template void renumberRecord<float>(std::string_view, int, const MergeOffsets&, std::span<float>);
template void renumberRecord<double>(std::string_view, int, const MergeOffsets&, std::span<double>);

}  // namespace quandel
