// static_loads.h: load cases as load records of the model: names, gravity, joint and member loads.
#pragma once
#include <string_view>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

void putLoadCaseNames(const DeckModel& MODEL);
// The log file has a warning for each load case with gravity: REMARK is its second line.
void putGravity(const DeckModel& MODEL, std::string_view REMARK);
// 0, or -1 after message 53 when a loaded joint is missing.
[[nodiscard]] int putJointLoads(const DeckModel& MODEL);
// From where the positions of member loads count: the offset ends of the member (SACS) or its
// joints (StruCAD*3D).
enum class LoadsFrom { memberEnds, joints };
void putMemberLoads(const DeckModel& MODEL, LoadsFrom from);

}  // namespace quandel::deck
