/*
 * Turns the hierarchy group of an old results file into HIERARCH records. RESF00 reads the entries
 * into a tree and then takes one of three ways: entries with places go to TreeBuilder, several
 * without places get a common top, and a single one becomes the top itself. The tree is a map
 * ordered by reference, so the records come out in rising order, and storeHierarchy relies on this
 * when it takes the last one as the largest.
 */
#include <algorithm>
#include <array>
#include <map>

#include "database/results/pointer_tables.h"
#include "database/results/superelement_selection.h"
#include "foundation/messages/message_library.h"
#include "operations/translate/group_words.h"
#include "operations/translate/old_results.h"

namespace quandel {
namespace {

using Path = std::vector<int>;  // places from the top down

// The top has an empty path and parent 0. Levels count from the bottom, where they are 1.
struct Superelement {
  Path path;
  int level = 1, index = 1, parent = 0;
  std::vector<int> subordinates;  // by place; 0: none there
};
using SuperelementTree = std::map<int, Superelement>;  // by their references

bool beginsWith(const Path& path, const Path& above) {
  return path.size() >= above.size() && std::equal(above.begin(), above.end(), path.begin());
}

// Reads the superelements of the file; answers the number of levels.
int readEntries(IntegerGroup& words, SuperelementTree& tree) {
  // The longest path gives the levels: {2, 1} lies two below the top and makes 3.
  int levels = 1;
  words.skip(2);
  // At least one entry is demanded: a group without any is refused as too short.
  do {
    words.skip(1);
    // The two are read in the order of their declaration, which is their order in the file.
    const int reference = words.next(), length = words.count(1);
    Superelement entry;
    words.append(entry.path, length);
    // Must come before the checks, as the zeros handed out after a failure would look like an
    // illegal reference.
    if (!words) break;
    // Places are used as index plus 1. An empty path passes.
    const bool hasPlaces = std::ranges::all_of(entry.path, [](int place) { return place >= 1; });
    if (reference < 1 || !hasPlaces || !tree.emplace(reference, entry).second) {
      words.refuse("SUPERELEMENT " + std::to_string(reference) + " IS ILLEGAL OR GIVEN TWICE.");
      break;
    }
    levels = std::max(levels, length + 1);
  } while (words.left() > 0);
  return levels;
}

// Superelements side by side get a top above them, which takes reference 1.
SuperelementTree underFictitiousTop(const SuperelementTree& entries) {
  SuperelementTree tree;
  tree[topSuperelement].level = 2;
  tree[topSuperelement].index = 0;
  // References 1 and 2 become 2 and 3, which keeps the first one free for the top.
  for (const auto& [reference, entry] : entries) {
    tree[reference + 1].parent = topSuperelement;
    tree[topSuperelement].subordinates.push_back(reference + 1);
  }
  return tree;
}

// Puts each superelement of the file in its place. Those in between that the places imply get the
// next free reference above the one over them.
class TreeBuilder {
 public:
  // mostPlaces limits the places of the whole tree to the words that the group had. One huge place
  // in a short group is thus refused before a list of that size is made.
  TreeBuilder(SuperelementTree& tree, int levels, std::int64_t mostPlaces)
      : tree_(tree), levels_(levels), placesLeft_(mostPlaces) {}

  // What is wrong with the places; empty when nothing is.
  std::string build() {
    for (const auto& [reference, entry] : tree_) {
      if (!references_.emplace(entry.path, reference).second)
        return "SUPERELEMENT " + std::to_string(reference) + " HAS THE PLACE OF ANOTHER ONE.";
    }
    // A missing top is added, which fails if its reference belongs to a superelement further down.
    // An existing top must have that reference.
    if (const auto [root, isNew] = references_.emplace(Path(), topSuperelement);
        root->second != topSuperelement ||
        (isNew && !tree_.emplace(topSuperelement, Superelement()).second))
      return "SUPERELEMENT 1 IS NOT THE TOP ONE.";
    // Adding to a map keeps its iterators and references valid. An added reference is above the
    // present one, so the loop gets to it and fills its places too.
    for (auto& [reference, superelement] : tree_) {  // new ones come behind
      if (!fillPlaces(reference, superelement)) return "THE PLACES OF SUPERELEMENTS ARE TOO HIGH.";
    }
    return {};
  }

 private:
  SuperelementTree& tree_;
  std::map<Path, int> references_;
  int levels_;
  std::int64_t placesLeft_;

  bool fillPlaces(int reference, Superelement& above) {
    const std::size_t depth = above.path.size();
    std::vector<int>& places = above.subordinates;
    // In the order of the map the paths below this one follow it directly, so the first that
    // begins otherwise ends the search.
    for (auto below = references_.upper_bound(above.path);
         below != references_.end() && beginsWith(below->first, above.path); ++below) {
      const int place = below->first[depth];
      if (place > placesLeft_) return false;
      // Deeper paths make room as well: {1, 3} and {2} give the top two places, the first still 0
      // because nothing stands at {1} itself.
      if (place > std::ssize(places)) places.resize(place, 0);
      if (below->first.size() == depth + 1) places[place - 1] = below->second;
    }
    if (places.empty()) return true;
    // With 3 levels the top gets 3 and a path of one place gets 2. Superelements with nothing
    // below keep the level they had.
    above.level = levels_ - int(depth);
    placesLeft_ -= std::ssize(places);
    for (int place = 1; place <= std::ssize(places); ++place) {
      int& below = places[place - 1];
      // Below level 2 lies the lowest level, where a gap stays 0. Higher up each gap is filled,
      // even if nothing hangs below it.
      if (below == 0 && above.level != 2) below = addBetween(reference, above, place);
      if (below != 0) tree_.at(below).parent = reference;
    }
    return true;
  }

  int addBetween(int reference, const Superelement& above, int place) {
    // From reference 1 and place 2 the search begins at 3, and goes to 4 if that is taken.
    int added = reference + place;
    while (tree_.contains(added)) ++added;
    Superelement& superelement = tree_[added];
    superelement.path = above.path;
    superelement.path.push_back(place);
    superelement.level = above.level - 1;
    references_.emplace(superelement.path, added);
    return added;
  }
};

std::vector<HIERARCH> recordsOf(const SuperelementTree& tree) {
  std::vector<HIERARCH> records;
  for (const auto& [reference, superelement] : tree) {
    records.push_back({.reference = reference,
                       .index = superelement.index,
                       .level = superelement.level,
                       .parent = superelement.parent,
                       .subordinates = superelement.subordinates});
  }
  return records;
}

}  // namespace

int RESF00(Translation& TRANSLATION) {
  IntegerGroup words(TRANSLATION, hierarchyGroup);
  // Must be taken before the entries are read, since left() falls with each word.
  const std::int64_t length = words.left();
  SuperelementTree tree;
  const int levels = readEntries(words, tree);
  if (!words) return translationEnded;
  if (levels > 1) {
    const std::string fault = TreeBuilder(tree, levels, length).build();
    if (!fault.empty()) return words.refuse(fault);
  } else if (tree.size() > 1) {
    tree = underFictitiousTop(tree);
    say(asText, {" ", "NOTE: FICTITIOUS HIERARCHY CREATED"});
  } else {
    tree = {{topSuperelement, Superelement()}};  // whatever its reference, it is the top
  }
  TRANSLATION.hierarchy = recordsOf(tree);
  if (storeHierarchy(TRANSLATION) != 0) return translationEnded;
  return words.end("IS TRANSLATED.");
}

int storeHierarchy(Translation& translation) {
  for (const HIERARCH& record : translation.hierarchy) translation.store(record);
  if (translation.hasEnded()) return translationEnded;
  // The hierarchy must not be empty here; RESF00 provides at least the top.
  const std::array largest = {translation.hierarchy.back().reference, 0, 0};
  if (PTAB73("HSUPTRAN", largest, 1) >= 0) return 0;
  return translation.refuse(hierarchyGroup, "POINTER TABLE HSUPTRAN CANNOT BE MADE.");
}

}  // namespace quandel
