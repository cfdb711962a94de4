// static_loads.h: load cases as load records of the model: names, gravity, joint and member loads.
#pragma once
#include <string_view>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

void putLoadCaseNames(const DeckModel& model);
// The log file has a warning for each load case with gravity: `remark` is its second line.
void putGravity(const DeckModel& model, std::string_view remark);
// 0, or -1 after message 53 when a loaded joint is missing.
[[nodiscard]] int putJointLoads(const DeckModel& model);
// From where the positions of member loads count: the offset ends of the member (SACS) or its
// joints (StruCAD*3D).
enum class LoadsFrom { memberEnds, joints };
void putMemberLoads(const DeckModel& model, LoadsFrom from);

}  // namespace quandel::deck
