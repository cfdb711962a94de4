/*
 * Turns load combinations into plain load records: the records of each component's load case are
 * copied, multiplied by its factor and given the number of the combination. READFEMLOADS first
 * reads the records back from the written model, and LoadsByCase sorts them by load case.
 * WRITLCOMFEM then appends the copies to the model, numbered after the basic load cases, while
 * WRITLCOMS3D numbers them from 1 and sends them to the combination file.
 */
#include "converters/deck/writer/combination_loads.h"

#include <algorithm>
#include <set>
#include <span>
#include <string>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/script_names.h"
#include "converters/deck/writer/seastate_cards.h"
#include "platform/card_fields.h"
#include "platform/record_files.h"

namespace quandel::deck {

namespace {

// Reads records of the model, whose numbers go on over the next cards.
class RecordCards {
 public:
  explicit RecordCards(int unit) : unit_(unit) {}

  bool nextCard() {
    status_ = readLine(unit_, card_);
    return status_ == ioSuccess;
  }
  bool begins(std::string_view record) const { return card_.starts_with(record); }
  template <int length, class Fields>
  bool read(std::vector<Fields>& records) {
    constexpr std::size_t valuesOnCard = 4;
    // For read<8> the array has 9 numbers, the first of them 9 itself; two cards fill the other
    // eight.
    std::array<float, 1 + length> numbers{1 + length};  // the record's own length comes first
    for (std::size_t at = 1; at < numbers.size(); at += valuesOnCard) {
      // The caller has already read the card with the record's name, so only the cards after it
      // are fetched here.
      if (at > 1 && !nextCard()) return false;
      CardFields fields(card_);
      fields.reals(9, 16, std::span(numbers).subspan(at, valuesOnCard));
      status_ = fields.status();
      if (status_ != ioSuccess) return false;
    }
    // Reached only when all cards were read, so that no half-filled record gets into the list.
    unpack(numbers, records.emplace_back());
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
    // The map keeps pointers into the vectors of FemLoads, which must not change while it is in
    // use.
    for (const BGRAV& one : loads.gravity) cases_[one.loadCase].gravity.push_back(&one);
    for (const BNLOAD& one : loads.node) cases_[one.loadCase].node.push_back(&one);
    for (const BELOAD1& one : loads.element) cases_[one.loadCase].element.push_back(&one);
  }

  // Writes those of a load case as part of another one.
  void write(int loadCase, int combination, float factor) const {
    const auto place = cases_.find(loadCase);
    // A load case without records adds nothing, which is no error.
    if (place == cases_.end()) return;
    for (const BGRAV* one : place->second.gravity) {
      BGRAV record = *one;
      record.loadCase = combination;
      for (float& value : record.acceleration) value *= factor;
      putRecord(record);
    }
    for (const BNLOAD* one : place->second.node) putTimes(*one, combination, factor);
    for (const BELOAD1* one : place->second.element) putTimes(*one, combination, factor);
  }

 private:
  struct Records {
    std::vector<const BGRAV*> gravity;
    std::vector<const BNLOAD*> node;
    std::vector<const BELOAD1*> element;
  };
  template <class Load>
  static void putTimes(Load record, int combination, float factor) {
    record.loadCase = combination;
    for (float& value : record.values) value *= factor;
    putRecord(record);
  }

  std::unordered_map<int, Records> cases_;
};

}  // namespace

int READFEMLOADS(int UNIT, FemLoads& FEMLOADS) {
  FEMLOADS = {};
  RecordCards file(UNIT);
  while (file.nextCard()) {
    bool isRead = true;
    if (file.begins("BGRAV")) {
      isRead = file.read<8>(FEMLOADS.gravity);
    } else if (file.begins("BNLOA")) {
      isRead = file.read<12>(FEMLOADS.node);
    } else if (file.begins("BELOA")) {
      isRead = file.read<16>(FEMLOADS.element);
    }
    if (!isRead) break;
  }
  // The loop also ends when a card cannot be read, and the status tells the two apart.
  if (file.status() == ioEndOfFile) return 0;
  SACSMSG(messages::loadsNotReadBack);
  return -1;
}

int WRITLCOMFEM(const DeckModel& MODEL, const FemLoads& FEMLOADS) {
  constexpr int longestName = 10;
  const int basic = MODEL.LCNAMES.size();
  for (int c = 1; c <= MODEL.LCOMBLIST.size(); ++c) {
    const std::string name = LEGALNAME("LCOM_", MODEL.LCOMBNAMES(c).view(), longestName);
    // The last argument is one more than the length of the name and at least 9: LCOM_1001 with its
    // 9 characters gives 10.
    putNamed("TDLOAD", basic + c, name, std::max(static_cast<int>(name.size()), 8) + 1);
  }
  const LoadsByCase loads(FEMLOADS);
  for (int c = 1; c <= MODEL.LCOMBLIST.size(); ++c) {
    for (const auto& component : MODEL.LCOMBLIST(c).components) {
      const int loadCase = FINDLCINDEX(component.name, MODEL);
      // A number behind the basic cases is that of another combination, whose loads are not among
      // the records read back. The cards of the combinations before this one are already written
      // by then.
      if (loadCase > basic) {
        SACSMSG(messages::combinationOfCombinations);
        return -1;
      }
      loads.write(loadCase, basic + c, component.factor);
    }
  }
  return 0;
}

namespace {

// BREKA computes waves as load cases of their own: no combination of records has their loads.
void nameCombinedWaves(const DeckModel& model) {
  // The set names a load case once, however many combinations use it, and in ascending order.
  std::set<int> waves;
  for (const LoadCombination& combination : model.LCOMBLIST) {
    for (const auto& component : combination.components) {
      if (model.LOADCASES(component.loadCase).wave.accepted) waves.insert(component.loadCase);
    }
  }
  if (waves.empty()) return;
  nameLeftOut(Output::log, {"Warning: The combinations are without the loads of waves: LOADCN" +
                            namesOfCases(model, {waves.begin(), waves.end()})});
}

}  // namespace

void WRITLCOMS3D(const DeckModel& MODEL, const FemLoads& FEMLOADS) {
  nameCombinedWaves(MODEL);
  // The records go to the combination file, through the same cards.
  std::swap(CONVERSIONRUN.output(Output::model), CONVERSIONRUN.output(Output::combinations));
  const LoadsByCase loads(FEMLOADS);
  for (int c = 1; c <= MODEL.LCOMBLIST.size(); ++c) {
    for (const auto& component : MODEL.LCOMBLIST(c).components) {
      // Components have the number of their load case here, so there is no look-up by name.
      loads.write(component.loadCase, c, component.factor);
    }
  }
  std::swap(CONVERSIONRUN.output(Output::model), CONVERSIONRUN.output(Output::combinations));
}

}  // namespace quandel::deck
