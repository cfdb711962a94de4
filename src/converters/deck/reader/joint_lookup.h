// joint_lookup.h: joints by name, merged joints, and what a joint name may hold.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// The row of the joint. Answers -1, after message 53, when there is none; INDEX stays then. WHERE:
// the card, member or plate that names the joint, for the user.
[[nodiscard]] int FINDJOINT(const JointName& NAME, const DeckModel& MODEL, int& INDEX,
                            std::string_view WHERE = "");
// Whether a joint card contradicts an earlier one. One that only adds a support doesn't.
bool isDefinedAgain(const DeckModel& model, const JointName& name, const Vector& at);
// The joint that stands for this one after short members were removed: itself when not merged.
int finalJoint(const DeckModel& model, int joint);
// Lists a JOINT card that has no counterpart, such as a settlement, and counts it.
void leaveOutJoint(std::string_view name, const std::array<float, 6>& numbers,
                   std::string_view word);

bool HASSPECCHR(std::string_view TEXT);               // anything but letters, digits and blanks
bool STARTDIGIT(std::string_view TEXT);               // it begins with a digit
bool INTNAMECHK(std::string_view TEXT, int& NUMBER);  // a whole number
void REPLSPECCHR(std::string& TEXT);                  // special characters become "_"

// Sets CONVERSIONRUN.JOINTALNUM from the JOINT cards.
void PRESCANJOIN();

// The axes of a member, its y and z turned about x by ANGLE, which changes from degrees to radians.
void ROTAXES(float& ANGLE, const MemberGeometry& MEMGEOM, std::array<Vector, 3>& AXES);

}  // namespace quandel::deck
