/*
 * Answers questions about element types from one table. A type number goes through find, which
 * uses ELTIDX to reach its row or gives null, and null becomes status -1. Types 100 to 163 share
 * the last row; the type less 100 is a bit set of the optional nodes 21 to 26. Face and edge lists
 * hold positions in the full 27-node solid, which ELTNMP turns into the node numbers of the given
 * type. SCTPCL reads a separate table of section records.
 */
#include "foundation/elements/element_types.h"

#include <algorithm>
#include <bit>
#include <iterator>

#include "foundation/elements/element_table.h"
#include "foundation/elements/section_records.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_editing.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/units_and_flags.h"

namespace quandel {
namespace {

constexpr int firstGeneralSolid = 100;
constexpr int lastGeneralSolid = 163;
constexpr int generalSolidIndex = 71;
constexpr int firstOptionalNode = 21;  // of the general solids; 26 is the last one
constexpr int lastNode = 27;
constexpr std::string_view undefinedName = "*UNDEFINED";

static_assert(std::size(ELTTAB) == generalSolidIndex);
// Row i - 1 must hold type i, because ELTIDX uses the type as the index and ELTNAM returns the row
// found as the type.
static_assert([] {
  for (int i = 1; i < generalSolidIndex; ++i) {
    if (ELTTAB[i - 1].type != i) return false;
  }
  return true;
}());

bool isGeneralSolid(int type) { return type >= firstGeneralSolid && type <= lastGeneralSolid; }
// Bit 0 is node 21 and bit 5 is node 26: type 105 gives 5, binary 101, so nodes 21 and 23 are
// there. Only for general solids; a type below 100 would wrap round.
unsigned optionalNodes(int type) { return static_cast<unsigned>(type - firstGeneralSolid); }

const ElementType* find(int type) {
  int index = 0;
  return ELTIDX(type, index) == 0 ? &ELTTAB[index - 1] : nullptr;
}

// One fact of a type; 0 and -1 for an illegal type.
int lookUp(int type, int ElementType::*fact, int& value) {
  const ElementType* element = find(type);
  value = element ? element->*fact : 0;
  return element ? 0 : -1;
}

// List `n` of the faces or edge lines of a type.
int nodesOf(int type, int n, int count, std::span<const LocalNodes> lists,
            std::vector<int>& nodes) {
  if (count == 0) return -2;
  const bool oneForAll = static_cast<int>(lists.size()) < count;
  // With fewer lists than faces the first list serves every number, so n is replaced before the
  // range check and cannot fail it.
  if (oneForAll) n = 1;
  if (n < 1 || n > count) return -3;
  const LocalNodes& list = lists[n - 1];
  std::array<int, 9> positions{};
  std::copy_n(list.node.begin(), list.count, positions.begin());
  ELTNMP(type, std::span(positions).first(list.count), nodes);
  return 0;
}

}  // namespace

int ELTIDX(int ITYPE, int& INDEX) {
  INDEX = isGeneralSolid(ITYPE) ? generalSolidIndex : ITYPE;
  // Row 71 is reached only through types 100 to 163, so 71 itself is refused.
  if (INDEX < 1 || INDEX > generalSolidIndex || ITYPE == generalSolidIndex) {
    INDEX = 0;
    return -1;
  }
  // An undefined row keeps its INDEX but gives -1, so callers must go by the status.
  return ELTTAB[INDEX - 1].defined() ? 0 : -1;
}

int ELTNAM(int MODE, int& ITYPE, std::string& NAME) {
  if (MODE == 1) {
    const ElementType* element = find(ITYPE);
    NAME = element ? element->name : undefinedName;
    // A known type whose table name is *UNDEFINED, such as 2, gives -2 just like an illegal one.
    return NAME == undefinedName ? -2 : 0;
  }
  if (MODE == 2) {
    std::vector<std::string> names;
    for (const ElementType& element : ELTTAB) names.emplace_back(element.name);
    const int index = TXFIND(NAME, names);
    ITYPE = std::max(index, 0);
    if (index <= 0) return -3;
    if (index < generalSolidIndex) return 0;
    // The shared name does not tell which optional nodes exist, so the type without them is given
    // and status 1 marks it.
    ITYPE = firstGeneralSolid;
    return 1;
  }
  return -1;
}

int ELTCOD(int ITYPE, std::string& CODE) {
  const ElementType* element = find(ITYPE);
  CODE = element ? element->code : "NONE";
  return element ? 0 : -1;
}

int ELTNND(int ITYPE, int& NNODE) {
  const int status = lookUp(ITYPE, &ElementType::nodes, NNODE);
  // The row counts the nodes that are always there, 21; type 105 has two bits set and gives 23.
  if (isGeneralSolid(ITYPE)) NNODE += std::popcount(optionalNodes(ITYPE));
  return status;
}

int ELTDIM(int ITYPE, int& IDIM) { return lookUp(ITYPE, &ElementType::dimension, IDIM); }

int ELTCLS(int ITYPE, int& ICLASS) {
  const ElementType* element = find(ITYPE);
  ICLASS = element ? element->elementClass : 0;
  return element ? 0 : -1;
}

// Types 71 to 99 and those above 163 leave IGROUP as it was.
void ELTGRP(int ITYPE, int& IGROUP) {
  if (ITYPE < generalSolidIndex) IGROUP = ITYPE;
  if (isGeneralSolid(ITYPE)) IGROUP = firstGeneralSolid;
}

int ELTNFC(int ITYPE, int& NFACE) {
  const int status = lookUp(ITYPE, &ElementType::faceCount, NFACE);
  // An illegal type also has NFACE 0, so the status is tested first to keep -1 apart from -2.
  return status == 0 && NFACE == 0 ? -2 : status;
}

int ELTNED(int ITYPE, int& NEDGE) {
  const ElementType* element = find(ITYPE);
  NEDGE = element ? static_cast<int>(element->edges.size()) : 0;
  if (!element) return -1;
  return NEDGE == 0 ? -2 : 0;
}

void ELTMID(int ITYPE, int N, int& KIND) {
  int nodes = 0;
  // KIND carries the status first. Once it is 0 the type is legal, so find cannot give null below.
  KIND = ELTNND(ITYPE, nodes);
  if (KIND != 0) return;
  if (N < 1 || N > nodes) {
    say(asText, "ILLEGAL NODE NUMBER $$$$$$ ", N);
    KIND = -2;
    return;
  }
  KIND = find(ITYPE)->otherNodes.contains(N) ? 1 : 0;
}

int ELTFAC(int ITYPE, int N, std::vector<int>& NODES) {
  NODES.clear();
  const ElementType* element = find(ITYPE);
  return element ? nodesOf(ITYPE, N, element->faceCount, element->faces, NODES) : -1;
}

int ELTEDG(int ITYPE, int N, std::vector<int>& NODES) {
  NODES.clear();
  const ElementType* element = find(ITYPE);
  if (!element) return -1;
  // The count is the number of lists itself, so edge lines never share a list as faces can.
  return nodesOf(ITYPE, N, static_cast<int>(element->edges.size()), element->edges, NODES);
}

void ELTNMP(int ITYPE, std::span<const int> POSITIONS, std::vector<int>& NODES) {
  if (!isGeneralSolid(ITYPE)) {
    NODES.assign(POSITIONS.begin(), POSITIONS.end());
    return;
  }
  // The optional nodes that are there, and the last one behind them, are numbered on from 21.
  const unsigned present = optionalNodes(ITYPE) | 1u << 6;
  std::vector<int> numbers;
  for (int position : POSITIONS) {
    if (position < firstOptionalNode) {
      numbers.push_back(position);
      continue;
    }
    if (position > lastNode) continue;
    const unsigned bit = 1u << (position - firstOptionalNode);
    if ((present & bit) != 0) {
      // Counts the present nodes below this one. Type 132 has only bit 5 set, so position 26
      // becomes 21 and position 27 becomes 22.
      numbers.push_back(firstOptionalNode + std::popcount(present & (bit - 1)));
    }
  }
  NODES = std::move(numbers);
}

int SCTPCL(std::string_view CARD, int MAXFLD, std::vector<int>& KIND, std::vector<int>& DEFFLD,
           int& NFIELD) {
  const auto* record = std::find_if(
      std::begin(SECTIONRECORDS), std::end(SECTIONRECORDS),
      [name = trimmed(CARD)](const SectionRecord& candidate) { return candidate.name == name; });
  if (record == std::end(SECTIONRECORDS)) return -1;
  // Set before the size check, so a caller that gets -2 can read how many fields it must allow.
  NFIELD = record->fields;
  if (MAXFLD < NFIELD) return -2;
  KIND.assign(record->kinds.begin(), record->kinds.begin() + NFIELD);
  DEFFLD.assign(record->defaults.begin(), record->defaults.begin() + NFIELD);
  return 0;
}

void TYPKATID(std::string& NAME, std::string& TITLE, std::string& VERSION, std::string& ITEM4,
              std::string& ITEM5, std::string& DATE) {
  NAME = "TYPKAT";
  TITLE = "KAVEL data definitions";
  VERSION = "5.5-04";
  ITEM4.clear();
  ITEM5.clear();
  DATE = buildDateText();
}

}  // namespace quandel
