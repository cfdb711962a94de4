// node_writer.h: the nodes of the model, and what other writers say about them.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// GNODE, TDNODE and GCOORD of every joint, and the joint table of the check file.
void WRITJOINT(const DeckModel& MODEL);
// Names the joints of the AREA cards when WRITJOINT named none. 0, or that of an unreadable name.
[[nodiscard]] int WRITAREAJNT(const DeckModel& MODEL);

// The number that users see: the joint's name, or its position when names are no numbers.
int externalNode(const DeckModel& model, int joint);
void putJointTableHead();
// TDNODE of a joint with its row in the joint table; nothing for a name of 5 characters. The name
// of the node has 8 columns from WRITJOINT, 9 from the writers that name some joints only.
void putJointName(const DeckModel& model, int joint, int nameColumns = 9);

}  // namespace quandel::deck
