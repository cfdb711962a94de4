/*
 * Follows the links between superelements in the HIERARCH records, upwards by parent and downwards
 * by subordinates. Upward walks give the route from the top and the superelements above a list;
 * the downward walk of GESLST sorts them into those of level 1 and those between. KIFLST prints a
 * table with the routes in it and can then select a superelement. A damaged file may link
 * superelements in a ring, so every walk has a limit or remembers where it has been.
 */
#include "kiftool/superelement_lists.h"

#include <algorithm>
#include <cstdlib>
#include <set>
#include <string_view>
#include <unordered_map>

#include "database/results/fetch_record.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "kiftool/damaged_data.h"
#include "kiftool/record_reader.h"
#include "kiftool/whole_record.h"
#include "kiftool/work_array_sort.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"

namespace quandel {
namespace {

int readSuperelement(int reference, HIERARCH& superelement) {
  return RecordReader().fetch(superelement, {reference});
}

// A group that cannot be sized counts as empty, which callers treat as no hierarchy.
int hierarchySize() {
  const GroupSize size = groupSize("HIERARCH");
  return size.status == 0 ? size.records : 0;
}

// ---- The printed table

class TablePrinter {
 public:
  // A negative unit sends the lines to the messages and not to a file.
  explicit TablePrinter(int unit) : unit_(unit) {}
  bool isMessage() const { return unit_ < 0; }
  void line(std::string_view text) const {
    if (!isMessage()) {
      (void)writeLine(unit_, text);
      return;
    }
    say(asText, "{}", text);
  }
  void rule() const { line(" " + std::string(75, '-')); }

 private:
  int unit_;
};

struct Row {
  int key = 0;
  std::string type, index, reference, text;
};

void printRow(const TablePrinter& printer, const Row& row) {
  printer.line(" " + integerColumns(row.key, 4) + " !" + rightAligned(row.type, 5) + " ! " +
               rightAligned(row.index, 5) + " !" + rightAligned(row.reference, 5) + " ! " +
               row.text);
}

// Finds the way from the top to superelements. Each parent is read once.
class Routes {
 public:
  // The places to follow, or the superelements themselves; 0 or a failure.
  int find(int reference, int parent, bool asPlaces, std::vector<int>& route) {
    route.clear();
    if (reference == topSuperelement) return 0;
    // A parent of 0 means that the caller does not know it, which costs one more read.
    if (parent == 0) {
      HIERARCH superelement;
      if (const int status = readSuperelement(reference, superelement); status != 0) return status;
      parent = superelement.parent;
    }
    // In a sound hierarchy the way is not longer than the list of superelements.
    for (int left = std::max(size_, 1); left > 0; --left) {
      const Parent* above = nullptr;
      if (const int status = read(parent, above); status != 0) {
        route.clear();
        return status;
      }
      const auto place = above->places.find(reference);
      if (place == above->places.end()) break;
      // The way is gathered from below and turned round at the end. If 1 has the subordinates 2
      // and 3, and 3 has 5 and 6, the way to 6 is 2, 2 as places and 3, 6 as superelements.
      route.push_back(asPlaces ? place->second : reference);
      if (parent == topSuperelement) break;
      reference = parent;
      parent = above->parent;
    }
    std::ranges::reverse(route);
    return 0;
  }

 private:
  struct Parent {
    int parent = 0;
    std::unordered_map<int, int> places;  // of its subordinates, from 1
  };

  int read(int reference, const Parent*& found) {
    // The entry is made before the record is read. It must go again when the read fails, or the
    // next call would take the empty entry for a parent without subordinates.
    const auto [entry, isNew] = parents_.try_emplace(reference);
    found = &entry->second;
    if (!isNew) return 0;
    HIERARCH superelement;
    if (const int status = readSuperelement(reference, superelement); status != 0) {
      parents_.erase(entry);
      return status;
    }
    entry->second.parent = superelement.parent;
    // Every entry of the list takes a place, also a 0, so the places agree with the record.
    for (int place = 1; const int subordinate : superelement.subordinates)
      entry->second.places.emplace(subordinate, place++);
    return 0;
  }

  int size_ = hierarchySize();
  std::unordered_map<int, Parent> parents_;
};

// The places to follow from the top, "+" in front when the superelement has data on the file.
std::string routeColumn(Routes& routes, const HIERARCH& superelement, bool isSaved, bool& hasData) {
  constexpr std::size_t shownPlaces = 16;
  std::vector<int> route;
  const int status = routes.find(superelement.reference, superelement.parent, true, route);
  if (status != 0) return " RETRACK ERROR = " + integerColumns(status, 5);
  std::string text;
  for (std::size_t i = 0; i < std::min(route.size(), shownPlaces); ++i)
    text += integerColumns(route[i], 3);
  // The route of the top is empty; one blank makes room for its sign.
  text.resize(std::max<std::size_t>(text.size(), 1), ' ');
  // Another model may have one of the same reference.
  const bool isOnFile = hasSuperelement(superelement.reference, isSaved ? 0 : superelement.type);
  // The flag gathers over all rows of the table and is never set back.
  hasData = hasData || isOnFile;
  // A first place of three digits leaves no blank for the sign.
  if (text[0] == ' ') text.erase(0, 1);
  // Places 2 and 2 give "+ 2  2", and a first place of 100 gives "+100".
  text.insert(0, 1, isOnFile ? '+' : '-');
  return text;
}

}  // namespace

int KIFRUT(int IHREF, int IHPREF, int IOPT, std::vector<int>& ROUTE) {
  return Routes().find(IHREF, IHPREF, IOPT == 0, ROUTE);
}

int LFINDN(int IVAL, std::span<const int> LIST) {
  // Places count from 1, so 0 is free to mean not found; of equal values the first counts.
  const auto found = std::ranges::find(LIST, IVAL);
  return found == LIST.end() ? 0 : static_cast<int>(found - LIST.begin()) + 1;
}

int GESLST(int IHA, std::vector<int>& LIST, std::vector<int>* BETWEEN) {
  LIST.clear();
  std::vector<int> between;
  // Counts how many superelements may still be met. With 3 in the file, two subordinates bring it
  // to 2 and 1; a third would bring it to 0 and is refused.
  int left = hierarchySize();
  if (left == 0) return 0;

  constexpr std::size_t deepest = 100;
  const auto fail = [&LIST](int reference, int status) {
    LIST.clear();
    say(asError, "ERROR RETURN FROM GESLST, IHA = $$$$$$$ ", reference);
    return status;
  };
  // The superelements on the way down, each with its next subordinate.
  struct Step {
    HIERARCH superelement;
    std::size_t next = 0;
  };
  std::vector<Step> way(1);
  // A single superelement must be the top, so IHA is not looked at.
  const int first = left == 1 ? topSuperelement : IHA;
  if (const int status = readSuperelement(first, way.back().superelement); status != 0)
    return fail(first, status);
  if (left == 1 || way.back().superelement.level == 1) LIST.push_back(first);
  if (left == 1) return 0;
  while (!way.empty()) {
    Step& step = way.back();
    if (step.next == step.superelement.subordinates.size()) {
      way.pop_back();
      continue;
    }
    // The step moves on before a new one is added, because growing the vector may move its
    // elements and leave this reference invalid.
    const int subordinate = step.superelement.subordinates[step.next++];
    if (subordinate == 0) continue;
    // Each is met once, unless the hierarchy runs in a ring.
    if (--left <= 0 || way.size() > deepest) return fail(subordinate, -referenceNotFound);
    Step& below = way.emplace_back();
    if (const int status = readSuperelement(subordinate, below.superelement); status != 0)
      return fail(subordinate, status);
    (below.superelement.level == 1 ? LIST : between).push_back(subordinate);
  }
  // LIST keeps the order of the walk; only the superelements between are sorted.
  std::ranges::sort(between);
  if (BETWEEN != nullptr) *BETWEEN = std::move(between);
  return 0;
}

std::vector<int> superelementsAbove(std::span<const int> list) {
  // The set sorts the result and also ends each climb: once a parent is in it, the way above has
  // been followed already. The top is left out.
  std::set<int> above;
  HIERARCH superelement;
  for (const int reference : list) {
    int status = readSuperelement(reference, superelement);
    // Each is met once, also where the hierarchy runs in a ring.
    while (status == 0 && superelement.parent > topSuperelement &&
           above.insert(superelement.parent).second)
      status = readSuperelement(superelement.parent, superelement);
  }
  return {above.begin(), above.end()};
}

int KIFLST(int IUNIT, std::span<const int> LIST, bool SELECT) {
  const TablePrinter printer(IUNIT);
  if (printer.isMessage()) printer.line(" ");
  printer.rule();
  printer.line("    SUPERELEMENT     ! FILE ! RETRACKING ROUTE OR");
  printer.line("  KEY ! TYPE ! INDEX ! REF. ! DESCRIPTIVE TEXT    ");
  printer.rule();

  // Without a hierarchy the table gets one row, with the type from the third number of IDENT.
  if (LIST.empty()) {
    Record identification;
    const bool isKnown = fetchWhole("IDENT", {1}, identification) == 0;
    const std::string type = isKnown ? std::to_string(identification.integer(3)) : "?";
    printRow(printer, {1, type, "?", "-", "INPUT FILE OR DIRECT ANALYSIS"});
  }
  Routes routes;
  bool hasData = false;
  int key = 0;
  for (const int reference : LIST) {
    constexpr int rowsBetweenRules = 22;
    HIERARCH superelement;
    const int status = readSuperelement(reference, superelement);
    // The sign is made negative whatever it was, so every status but 0 reaches the check as a
    // failure.
    if (!isUsable(-std::abs(status), "HIERARCH", reference)) return -1;
    ++key;
    // The rule comes before rows 22, 44 and so on, and only in a file.
    if (!printer.isMessage() && key % rowsBetweenRules == 0) printer.rule();
    const bool isTyped = superelement.type >= 1;
    printRow(printer, {key, isTyped ? std::to_string(superelement.type) : "?",
                       isTyped ? std::to_string(superelement.index) : "?",
                       std::to_string(superelement.reference),
                       routeColumn(routes, superelement, SELECT, hasData)});
  }
  int first = 0;
  // Selection waits until the table is done, as only then is it known whether any row had data.
  if (SELECT && hasData && !isUsable(-std::abs(CSEL73(first)), "SUPERELEMENT", first)) return -1;
  printer.rule();
  return 0;
}

int hierarchyType(int hierarchy) {
  HIERARCH superelement;
  (void)readSuperelement(hierarchy, superelement);
  return superelement.type;
}

int identifiedType() {
  // The type starts at 0 and the status is dropped, so the number itself is all a caller learns.
  IDENT identification{.type = 0};
  (void)RecordReader().fetch(identification, {1});
  return identification.type;
}

}  // namespace quandel
