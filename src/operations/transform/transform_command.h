// transform_command.h: TRANSFORM: element stresses in the axes of a local system.
#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

// What one TRANSFORM command leaves to the next.
struct TransformSettings {
  int systemKind = 0;                     // SystemKind
  std::array<float, 3> P1{}, P2{}, P3{};  // as for LOCAXS
  bool isTopLevel = false;        // the points are given in the axes of the top superelement
  bool isReferenceGiven = false;  // this run's journal tells whose axes they are
  std::string setName;
  int setChosenIn = 0;             // the model for which the last TRANSFORM had a set
  std::vector<int> superelements;  // to be transformed; empty: not chosen yet
  // Where they were chosen: they are given up for another model.
  int chosenIn = 0;
  std::vector<int> chosenFrom;
  int pointKind = 0;  // that SELKND was asked for last

  bool operator==(const TransformSettings&) const = default;
};
extern TransformSettings TRANSFORMSETTINGS;

// The TRANSFORM command. 0 done or ended by the user, -1 refused.
[[nodiscard]] int TRMAIN();
// Type of a superelement as "T5" and its index; "SEL" and 0 when it has no type. The status is
// always 0.
[[nodiscard]] int GSUPID(int IHREF, std::string& NAME, int& INDEX);
// FOUND: 1 when SET has selected results of a kind for "GAUSSIAN", "ELEMENT" or "NODAL" points;
// another text stands for those asked for last. Of "AVERAGED-SURFACE" it is their number, at
// least 1.
void SELKND(std::string_view POINTKIND, std::string_view RESKIND, int& FOUND);

}  // namespace quandel
