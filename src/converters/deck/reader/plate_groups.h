// plate_groups.h: plate groups by their properties.
#pragma once
#include <cmath>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

class PlateGroups {
 public:
  explicit PlateGroups(DeckModel& model) : model_(model) {
    for (int row = 1; row <= model.PGRUPLIST.size(); ++row) index(row);
  }

  // By how much properties may differ that count as the same.
  struct Tolerance {
    float thickness, youngsModulus;  // mm, N/mm2
    float density;                   // in the unit of the deck
  };

  // The first group with the same properties for which `fits` holds; 0: none.
  template <class Fits>
  int find(const PlateGroup& wanted, const Tolerance& tolerance, Fits fits) const {
    return rows_.find(wanted.thickness, halfYield(wanted), [&](int row) {
      const PlateGroup& group = model_.PGRUPLIST(row);
      const auto isClose = [&](float PlateGroup::*value, float difference) {
        return std::abs(group.*value - wanted.*value) <= difference;
      };
      return isClose(&PlateGroup::thickness, tolerance.thickness) &&
             isClose(&PlateGroup::youngsModulus, tolerance.youngsModulus) &&
             isClose(&PlateGroup::poissonsRatio, 0.001F) &&
             isClose(&PlateGroup::yieldStress, 0.1F) &&
             isClose(&PlateGroup::density, tolerance.density * model_.units.density) && fits(group);
    });
  }

  int add(const PlateGroup& group) {  // 0 when the list is full
    const int row = model_.PGRUPLIST.add(group);
    if (row != 0) index(row);
    return row;
  }

 private:
  // Half of it: two that differ by the tolerance are found for certain.
  static float halfYield(const PlateGroup& group) { return 0.5F * group.yieldStress; }
  void index(int row) {
    const PlateGroup& group = model_.PGRUPLIST(row);
    rows_.add(group.thickness, halfYield(group), row);
  }

  DeckModel& model_;
  RowsBySize rows_;
};

}  // namespace quandel::deck
