// combination_loads.h: load combinations as load records.
#pragma once
#include "converters/deck/model_tables.h"
#include "kiftool/model_records.h"

namespace quandel::deck {

// Load records read back from the written model.
struct FemLoads {
  std::vector<BGRAV> gravity;
  std::vector<BNLOAD> node;
  std::vector<BELOAD1> element;
};

// Reads the load records of the written model back from the given unit. 0 or -1.
[[nodiscard]] int READFEMLOADS(int UNIT, FemLoads& FEMLOADS);
// Appends the SACS combinations to the model; -1 when one is made of others.
[[nodiscard]] int WRITLCOMFEM(const DeckModel& MODEL, const FemLoads& FEMLOADS);
void WRITLCOMS3D(const DeckModel& MODEL, const FemLoads& FEMLOADS);  // to the combination file

}  // namespace quandel::deck
