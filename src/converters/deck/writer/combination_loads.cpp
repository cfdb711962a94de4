#include "converters/deck/writer/combination_loads.h"

#include <algorithm>
#include <span>
#include <string>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/script_names.h"
#include "platform/card_fields.h"
#include "platform/record_files.h"

namespace quandel::deck {

namespace {

constexpr int readingFailed = 55, combinationOfCombinations = 76;

// Reads records of the model, whose numbers go on over the next cards.
class RecordReader {
 public:
  explicit RecordReader(int unit) : unit_(unit) {}

  bool nextCard() {
    status_ = readLine(unit_, card_);
    return status_ == ioSuccess;
  }
  bool begins(std::string_view record) const { return card_.starts_with(record); }
  bool read(std::span<float> values) {
    constexpr std::size_t valuesOnCard = 4;
    for (std::size_t at = 0; at < values.size(); at += valuesOnCard) {
      if (at > 0 && !nextCard()) return false;
      CardFields fields(card_);
      fields.reals(9, 16, values.subspan(at, valuesOnCard));
      status_ = fields.status();
      if (status_ != ioSuccess) return false;
    }
    return true;
  }
  int status() const { return status_; }

 private:
  int unit_;
  std::string card_;
  int status_ = ioSuccess;
};

// The records of each load case, in the order in which they were read.
class LoadsByCase {
 public:
  explicit LoadsByCase(const FemLoads& loads) {  // which must outlive it
    for (const auto& one : loads.gravity) at(one.loadCase).gravity.push_back(&one);
    for (const auto& one : loads.node) at(static_cast<int>(one[0])).node.push_back(&one);
    for (const auto& one : loads.element) at(static_cast<int>(one[0])).element.push_back(&one);
  }

  // Writes those of a load case as part of another one.
  void write(int loadCase, int combination, float factor) const {
    const auto place = cases_.find(loadCase);
    if (place == cases_.end()) return;
    for (const FemLoads::Gravity* one : place->second.gravity) {
      const Vector& a = one->acceleration;
      putRecord("BGRAV", combination, 0, 0, 0, factor * a[0], factor * a[1], factor * a[2], 0);
    }
    for (const auto* one : place->second.node) put(*one, "BNLOAD", combination, factor, 6, 12);
    for (const auto* one : place->second.element) put(*one, "BELOAD1", combination, factor, 9, 15);
  }

 private:
  struct Records {
    std::vector<const FemLoads::Gravity*> gravity;
    std::vector<const std::array<float, 12>*> node;
    std::vector<const std::array<float, 16>*> element;
  };
  Records& at(int loadCase) { return cases_[loadCase]; }

  // The numbers from `first` on, up to `end`, are loads.
  template <std::size_t size>
  static void put(const std::array<float, size>& record, std::string_view name, int combination,
                  float factor, std::size_t first, std::size_t end) {
    std::array<double, size> values;
    for (std::size_t i = 0; i < size; ++i)
      values[i] = i >= first && i < end ? factor * record[i] : record[i];
    values[0] = combination;
    putRecord(name, std::span<const double>(values));
  }

  std::unordered_map<int, Records> cases_;
};

}  // namespace

int READFEMLOADS(int UNIT, FemLoads& FEMLOADS) {
  FEMLOADS = {};
  RecordReader file(UNIT);
  while (file.nextCard()) {
    bool isRead = true;
    if (file.begins("BGRAV")) {
      std::array<float, 8> values{};
      isRead = file.read(values);
      FEMLOADS.gravity.push_back({static_cast<int>(values[0]), {values[4], values[5], values[6]}});
    } else if (file.begins("BNLOA")) {
      isRead = file.read(FEMLOADS.node.emplace_back());
    } else if (file.begins("BELOA")) {
      isRead = file.read(FEMLOADS.element.emplace_back());
    }
    if (!isRead) break;
  }
  if (file.status() == ioEndOfFile) return 0;
  SACSMSG(readingFailed);
  return -1;
}

int WRITLCOMFEM(const DeckModel& MODEL, const FemLoads& FEMLOADS) {
  constexpr int longestName = 10;
  const int basic = MODEL.LCNAMES.size();
  for (int c = 1; c <= MODEL.LCOMBLIST.size(); ++c) {
    const std::string name = LEGALNAME("LCOM_", MODEL.LCOMBNAMES(c).view(), longestName);
    putNamed("TDLOAD", basic + c, name, std::max(static_cast<int>(name.size()), 8) + 1);
  }
  const LoadsByCase loads(FEMLOADS);
  for (int c = 1; c <= MODEL.LCOMBLIST.size(); ++c) {
    for (const auto& component : MODEL.LCOMBLIST(c).components) {
      const int loadCase = FINDLCINDEX(component.name, MODEL);
      if (loadCase > basic) {
        SACSMSG(combinationOfCombinations);
        return -1;
      }
      loads.write(loadCase, basic + c, component.factor);
    }
  }
  return 0;
}

void WRITLCOMS3D(const DeckModel& MODEL, const FemLoads& FEMLOADS) {
  // The records go to the combination file, through the same cards.
  std::swap(DECKUNITS.output(Output::model), DECKUNITS.output(Output::combinations));
  const LoadsByCase loads(FEMLOADS);
  for (int c = 1; c <= MODEL.LCOMBLIST.size(); ++c) {
    for (const auto& component : MODEL.LCOMBLIST(c).components) {
      loads.write(component.loadCase, c, component.factor);
    }
  }
  std::swap(DECKUNITS.output(Output::model), DECKUNITS.output(Output::combinations));
}

}  // namespace quandel::deck
