/*
 * Hands the loads of a divided member to its segments. LoadsByMember records once where the loads
 * of each member stand. SEGLOADS then builds a DividedMember from the segment rows and moves those
 * loads one after the other. A point load goes to one segment, while a distributed load may be
 * split: its own entry keeps the first piece and the others are appended to the same load case.
 * Each added piece is counted against the limit first.
 */
#include "converters/deck/reader/segment_loads.h"

#include <cmath>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/load_matching.h"
#include "converters/deck/run_state.h"

namespace quandel::deck {

namespace {

// The divided member. Segment k, from 1, runs from position k - 1 to position k.
class DividedMember {
 public:
  // Lengths of 3000 and 2000 give the positions 0, 3000 and 5000. There must be at least one
  // segment, as the first and the last are read here.
  DividedMember(DeckModel& model, LoadsByMember& loads, std::span<const int> segments)
      : model_(model), loads_(loads), segment_(segments), count_(segments.size()) {
    position_.push_back(0);
    for (const int row : segments) {
      position_.push_back(position_.back() + loadedMember(model, row).length);
    }
    const LoadedMember first = loadedMember(model, segments.front());
    const LoadedMember last = loadedMember(model, segments.back());
    start_ = first.flexibleStart;
    // The flexible end is measured from the start of the last segment. With 1900 on that segment
    // of 2000 it lies at 5000 - 2000 + 1900 = 4900.
    end_ = position_.back() - last.length + last.flexibleEnd;
  }

  bool move(const LoadsByMember::Place& place) {
    loadCase_ = &model_.LOADCASES(place.loadCase);
    // Places count loads from 1, the vector from 0. The load is kept as an index because append
    // can make the vector move its elements.
    row_ = place.load - 1;
    Load& load = loadCase_->loads[row_];
    switch (load.kind) {
      case LoadKind::concentrated:
        movePoint(load, load.value[loadStart]);
        return true;
      case LoadKind::moment:
        movePoint(load, load.value[momentPosition]);
        return true;
      case LoadKind::distributed:
        // Start and length both at zero mean the whole member, whose load runs between its
        // flexible ends.
        return std::lround(load.value[loadStart]) == 0 && std::lround(load.value[loadLength]) <= 0
                   ? spreadOverAll()
                   : spreadOverPart();
      default:
        return true;
    }
  }

 private:
  void standOn(Load& load, int segment) const { load.member = segment_[segment - 1]; }

  // Changes the position in place to one measured from the start of its segment: 3500 becomes 500
  // on the second segment. A point within the tolerance behind a joint stays on the segment before
  // it.
  void movePoint(Load& load, float& position) const {
    constexpr float tolerance = 0.001F;
    int segment = 1;  // a position behind the end is on the last one
    while (segment < count_ && position > position_[segment] + tolerance) ++segment;
    standOn(load, segment);
    position -= position_[segment - 1];
  }

  // Adds a load from the start of a segment on; length 0: to its end.
  void append(int segment, float length, float from, float to) {
    // A copy, so that the new load inherits whatever is not set here, and because push_back may
    // move the original.
    Load load = loadCase_->loads[row_];
    standOn(load, segment);
    load.value[loadStart] = 0;
    load.value[loadLength] = length;
    load.value[loadIntensity] = from;
    load.value[loadEndIntensity] = to;
    loadCase_->loads.push_back(load);
  }

  bool spreadOverAll() {
    if (!loads_.grow(count_ - 1)) return false;
    // Both intensities are taken before the first piece overwrites its end value.
    const float start = loadCase_->loads[row_].value[loadIntensity];
    const float end = loadCase_->loads[row_].value[loadEndIntensity];
    const auto intensityBehind = [&](int segment) {
      if (segment == count_) return end;
      // With 10 to 20 from 0 to 5000, the joint at 3000 has t = 0.6 and 16. The first segment gets
      // 10 to 16, the second 16 to 20.
      const float t = (position_[segment] - start_) / (end_ - start_);
      return (1 - t) * start + t * end;
    };
    Load& first = loadCase_->loads[row_];
    standOn(first, 1);
    first.value[loadEndIntensity] = intensityBehind(1);
    for (int k = 2; k <= count_; ++k) append(k, 0, intensityBehind(k - 1), intensityBehind(k));
    return true;
  }

  bool spreadOverPart() {
    // With a joint at 3000, a load that begins at 2990 or later starts on the next segment, and
    // one that ends at 3010 or earlier does not reach it.
    constexpr float shortest = 10;  // no load is divided for a shorter piece on a segment
    constexpr float rounding = 0.05F;
    Load& load = loadCase_->loads[row_];
    const bool beginsWithMember = std::lround(load.value[loadStart]) == 0;
    const float from = beginsWithMember ? start_ : load.value[loadStart];
    // A length of about zero means up to the flexible end of the whole member.
    const float length = load.value[loadLength] < 0.01F ? end_ - from : load.value[loadLength];
    const float to = from + length;
    int first = 1;
    while (first < count_ && position_[first] - shortest <= from) ++first;
    int last = first;
    while (last < count_ && to > position_[last] + shortest) ++last;

    standOn(load, first);
    // A start of 0 stays 0 on the first segment; other starts are measured from the segment on
    // which the load now begins.
    load.value[loadStart] = beginsWithMember && first == 1 ? 0 : from - position_[first - 1];
    if (first == last) {
      if (last < count_) load.value[loadLength] = length;  // 0 would leave out a last short segment
      return true;
    }
    if (!loads_.grow(last - first)) return false;
    const float start = load.value[loadIntensity], end = load.value[loadEndIntensity];
    const auto intensityBehind = [&](int segment) {
      // A load from 1000 to 4000 with 6 to 12 has t = 2000 / 3000 at the joint 3000, hence 10. The
      // pieces are 6 to 10 from 1000 to the end of the first segment, and 10 to 12 over 1000 of
      // the second.
      const float t = (position_[segment] - from) / length;
      return (1 - t) * start + t * end;
    };
    load.value[loadLength] = 0;
    load.value[loadEndIntensity] = intensityBehind(first);
    for (int k = first + 1; k < last; ++k) {
      append(k, 0, intensityBehind(k - 1), intensityBehind(k));
    }
    // An end this close to the joint is taken as the joint, so the last piece gets the full length
    // of its segment.
    const bool endsWithSegment = std::abs(to - position_[last]) < rounding;
    append(last, (endsWithSegment ? position_[last] : to) - position_[last - 1],
           intensityBehind(last - 1), end);
    return true;
  }

  DeckModel& model_;
  LoadsByMember& loads_;
  const std::span<const int> segment_;  // their rows
  const int count_;
  std::vector<float> position_;
  float start_ = 0, end_ = 0;     // of what loads on the whole member cover
  LoadCase* loadCase_ = nullptr;  // of the load being moved
  std::size_t row_ = 0;
};

}  // namespace

// Members count from 1, so there is one entry more than members and entry 0 stays empty. Loads
// without a member are counted but get no place.
LoadsByMember::LoadsByMember(const DeckModel& model) : places_(model.MEMBERLIST.size() + 1) {
  for (int i = 1; i <= model.LOADCASES.size(); ++i) {
    const std::vector<Load>& loads = model.LOADCASES(i).loads;
    count_ += loads.size();
    for (std::size_t k = 0; k < loads.size(); ++k) {
      if (loads[k].member > 0) places_[loads[k].member].push_back({i, static_cast<int>(k) + 1});
    }
  }
}

bool LoadsByMember::grow(int loads) {
  count_ += loads;
  if (count_ <= mostLoads) return true;
  SACSMSG(messages::tooManyLoads, mostLoads);
  return false;
}

int SEGLOADS(DeckModel& MODEL, LoadsByMember& LOADS, std::span<const int> SEGMENTS) {
  DividedMember member(MODEL, LOADS, SEGMENTS);
  // The moves append to the load cases but leave the places alone, so this list does not change
  // during the loop. After -1 the loads moved so far stay moved.
  for (const LoadsByMember::Place& place : LOADS.of(SEGMENTS.front())) {
    if (!member.move(place)) return -1;
  }
  return 0;
}

}  // namespace quandel::deck
