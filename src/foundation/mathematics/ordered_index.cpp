// The index is a B+-tree. All entries stand in its leaves, in ascending order of key and sequence
// word; an inner node holds for each child the first key and sequence word below it. The first
// child of a node is never compared: whatever came down to the node and is below its second child
// belongs there.
#include "foundation/mathematics/ordered_index.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace quandel {
namespace {

// A leaf may stay full until the next insertion into it; an inner node is split at once when it
// gets this many entries.
constexpr int nodeCapacity = 22;
// BTRFST starts its walk behind a key made wholly of this word.
constexpr int lowestKeyWord = -2147483647;
constexpr int anySequence = 0;
constexpr int afterAll = -1;
constexpr int beforeAll = -2;

// How the search side compares with an entry: -1 smaller, 0 equal, 1 larger.
int compare(std::span<const int> entryKey, int entrySequence, std::span<const int> key,
            int sequence) {
  // The first differing word decides, as a signed integer; the sequence matters only between equal
  // keys. The searched key must have at least as many words as the entry's.
  for (std::size_t i = 0; i < entryKey.size(); ++i) {
    if (key[i] != entryKey[i]) return key[i] < entryKey[i] ? -1 : 1;
  }
  if (sequence == anySequence || sequence == entrySequence) return 0;
  if (sequence == afterAll) return 1;
  if (sequence == beforeAll) return -1;
  return sequence < entrySequence ? -1 : 1;
}

class OrderedIndex {
 public:
  // The way from the root to a leaf. Positions count from 1; 0 in a leaf: before its first entry.
  struct Step {
    int node;
    int position;
  };
  // Only the first `depth` steps are set, at(0) being the root. They name nodes by number, so a
  // move of the node storage does not harm them.
  struct Path {
    std::array<Step, 32> steps;
    int depth = 0;
    bool found = false;
    Step& leaf() { return steps[depth - 1]; }
    Step& at(int level) { return steps[level]; }
  };

  OrderedIndex(int keyWords, int recordWords, bool unique)
      : keyWords_(std::max(keyWords, 0)),
        recordWords_(std::max(recordWords, 0)),
        unique_(unique),
        nodeWords_(2 + nodeCapacity * (keyWords_ + 1 + std::max(recordWords_, 1))) {
    // The first node gets number 0, the root, as an empty leaf. With 2 key words and 1 record word
    // a node takes 2 + 22 * 4 = 90 words, enough for either kind of node.
    newNode(1);
  }

  std::size_t keyWords() const { return static_cast<std::size_t>(keyWords_); }

  // Goes down to the leaf in which the searched entry stands or would stand. Sequence 0 is
  // searched as afterAll, so the path ends at the last entry of the key, and `found` then needs
  // equal key words only.
  Path descend(std::span<const int> key, int sequence) {
    Path path;
    const int search = sequence == anySequence ? afterAll : sequence;
    for (int node = root;;) {
      const bool leaf = level(node) == 1;
      // The last entry that is not above what is searched.
      int below = leaf ? 0 : 1;
      int above = count(node) + 1;
      // Entry `below` is not above the search and entry `above` is; the starting bounds themselves
      // are never compared. With 5 entries in a leaf it starts at 0 and 6 and looks at 3 first.
      while (above - below > 1) {
        const int middle = (below + above) / 2;
        if (compare(keyOf(node, middle), sequenceOf(node, middle), key, search) < 0) {
          above = middle;
        } else {
          below = middle;
        }
      }
      path.at(path.depth++) = {node, below};
      if (leaf) {
        path.found =
            below > 0 && compare(keyOf(node, below), sequenceOf(node, below), key, sequence) == 0;
        return path;
      }
      node = child(node, below);
    }
  }

  bool insert(std::span<const int> key, std::span<const int> record) {
    for (;;) {
      // After a split the way down is searched again, since entries have moved; the second round
      // finds room.
      Path path = descend(key, anySequence);
      if (path.found && unique_) return false;
      const Step leaf = path.leaf();
      if (count(leaf.node) < nodeCapacity) {
        // After entries 1, 2 and 3 of a key the next gets 4. Position 0 occurs only in the
        // leftmost leaf, whose lower bound is never compared, so the parents need no change.
        const int sequence = path.found ? sequenceOf(leaf.node, leaf.position) + 1 : 1;
        std::span<int> entry = openGap(leaf.node, leaf.position + 1);
        std::copy_n(key.begin(), keyWords_, entry.begin());
        entry[keyWords()] = sequence;
        std::copy_n(record.begin(), recordWords_, entry.begin() + keyWords_ + 1);
        return true;
      }
      // A split takes at most one new node per level and one more when the root is divided: at
      // depth 3 up to 4.
      makeRoomForNodes(path.depth + 1);  // so that running out of memory changes nothing
      split(path);
    }
  }

  // Moves to the entry behind the path's position; false at the end of the index.
  bool advance(Path& path) {
    while (path.depth > 0 && path.leaf().position >= count(path.leaf().node)) --path.depth;
    if (path.depth == 0) return false;
    ++path.leaf().position;
    while (level(path.leaf().node) > 1) {
      const int next = child(path.leaf().node, path.leaf().position);
      path.at(path.depth++) = {next, 1};
    }
    return true;
  }

  void remove(std::span<const int> key, int sequence) {
    Path path = descend(key, sequence);
    if (!path.found) return;
    int depth = path.depth - 1;
    // Takes the entry out of the leaf, then each emptied node out of its parent. Nodes that keep
    // an entry are not merged with others.
    for (;; --depth) {
      const Step step = path.at(depth);
      closeGap(step.node, step.position);
      if (count(step.node) > 0) break;
      if (depth == 0) {
        // The last entry is gone. The root becomes a leaf again, so that its entries get the
        // length of leaf entries.
        level(root) = 1;
        return;
      }
      freeNodes_.push_back(step.node);
    }
    // A new first entry is the new lower bound of its node.
    for (; depth > 0 && path.at(depth).position == 1; --depth) {
      const std::span<int> first = entry(path.at(depth).node, 1);
      const Step parent = path.at(depth - 1);
      // Key and sequence only: the child number behind them stays.
      std::copy_n(first.begin(), keyWords_ + 1, entry(parent.node, parent.position).begin());
    }
  }

  // Copies no more than the spans hold; an empty key span leaves the key out.
  void read(Step place, std::span<int> key, int& sequence, std::span<int> record) {
    const std::span<int> from = entry(place.node, place.position);
    std::copy_n(from.begin(), std::min(key.size(), keyWords()), key.begin());
    sequence = from[keyWords()];
    std::copy_n(from.begin() + keyWords_ + 1,
                std::min(record.size(), static_cast<std::size_t>(recordWords_)), record.begin());
  }

 private:
  static constexpr int root = 0;  // stays at its place: it grows by giving its entries to children

  // Spans and references into a node hold only until newNode enlarges words_, which may move
  // everything.
  std::span<int> words(int node) {
    const auto length = static_cast<std::size_t>(nodeWords_);
    return std::span<int>(words_).subspan(static_cast<std::size_t>(node) * length, length);
  }
  int& level(int node) { return words(node)[0]; }
  int& count(int node) { return words(node)[1]; }
  // The level decides the length, so it must be set before entries are reached.
  int entryWords(int node) { return keyWords_ + 1 + (level(node) == 1 ? recordWords_ : 1); }
  std::span<int> entry(int node, int position) {
    const int length = entryWords(node);
    return words(node).subspan(2 + (position - 1) * length, length);
  }
  std::span<int> keyOf(int node, int position) { return entry(node, position).first(keyWords()); }
  int sequenceOf(int node, int position) { return entry(node, position)[keyWords()]; }
  int child(int node, int position) { return entry(node, position)[keyWords() + 1]; }

  int newNode(int nodeLevel) {
    int node;
    if (!freeNodes_.empty()) {
      node = freeNodes_.back();
      freeNodes_.pop_back();
    } else {
      node = nodes_++;
      words_.resize(static_cast<std::size_t>(nodes_) * static_cast<std::size_t>(nodeWords_));
    }
    level(node) = nodeLevel;
    count(node) = 0;
    return node;
  }
  void makeRoomForNodes(int number) {
    const std::size_t needed =
        static_cast<std::size_t>(nodes_ + number) * static_cast<std::size_t>(nodeWords_);
    if (needed > words_.capacity()) words_.reserve(std::max(needed, words_.capacity() * 3 / 2));
  }

  std::span<int> openGap(int node, int position) {
    const int length = entryWords(node);
    const auto all = words(node).begin() + 2;
    const int used = count(node)++;
    // Backward, because the target overlaps the end of the source. The caller makes sure that the
    // node is not full.
    std::copy_backward(all + (position - 1) * length, all + used * length,
                       all + (used + 1) * length);
    return entry(node, position);
  }
  void closeGap(int node, int position) {
    const int length = entryWords(node);
    const auto all = words(node).begin() + 2;
    std::copy(all + position * length, all + count(node) * length, all + (position - 1) * length);
    --count(node);
  }
  void moveEntries(int from, int first, int number, int to) {
    const int length = entryWords(from);
    std::copy_n(words(from).begin() + 2 + (first - 1) * length, number * length,
                words(to).begin() + 2);
    count(to) = number;
  }
  void link(int parent, int position, int node) {
    const std::span<int> target = openGap(parent, position);
    std::copy_n(entry(node, 1).begin(), keyWords_ + 1, target.begin());
    target[keyWords() + 1] = node;
  }

  // Splits the path's leaf, and the nodes above it that are full then.
  void split(Path path) {
    // Keys that come in ascending order fill their nodes.
    bool atEnd = true;
    for (int i = 0; i < path.depth; ++i) {
      atEnd = atEnd && path.at(i).position == count(path.at(i).node);
    }
    for (int depth = path.depth - 1;; --depth) {
      const int node = path.at(depth).node;
      const int all = count(node);
      // A full node of 22 keeps 21 when the new entry goes behind everything; otherwise each half
      // gets 11.
      const int keep = atEnd ? all - 1 : (all + 1) / 2;
      const int right = newNode(level(node));
      moveEntries(node, keep + 1, all - keep, right);
      if (depth == 0) {
        const int left = newNode(level(node));
        moveEntries(node, 1, keep, left);
        // Only after the entries have moved: link then writes entries of an inner node, whose
        // length may differ.
        ++level(root);
        count(root) = 0;
        link(root, 1, left);
        link(root, 2, right);
        return;
      }
      count(node) = keep;
      const Step parent = path.at(depth - 1);
      link(parent.node, parent.position + 1, right);
      // Inner nodes are never left full, so the link above always finds a free place.
      if (count(parent.node) < nodeCapacity) return;
    }
  }

  int keyWords_;
  int recordWords_;
  bool unique_;
  int nodeWords_;
  int nodes_ = 0;
  std::vector<int> words_;  // node after node: level, number of entries, entries
  std::vector<int> freeNodes_;
};

std::vector<std::unique_ptr<OrderedIndex>> indexes;  // by handle, from 1

OrderedIndex* indexOf(int handle) {
  if (handle < 1 || static_cast<std::size_t>(handle) > indexes.size()) return nullptr;
  return indexes[handle - 1].get();
}

}  // namespace

void BTRINI(int& HANDLE, int NKEY, int NREC, bool UNIQUE, bool /*KEEPCAPACITY*/) {
  auto index = std::make_unique<OrderedIndex>(NKEY, NREC, UNIQUE);
  // The place of a freed index is taken first, so a handle kept after BTRFRE may come to mean
  // another index.
  auto place = std::find(indexes.begin(), indexes.end(), nullptr);
  if (place == indexes.end()) place = indexes.emplace(place);
  *place = std::move(index);
  HANDLE = static_cast<int>(place - indexes.begin()) + 1;
}

void BTRINS(int HANDLE, std::span<const int> KEY, std::span<const int> RECORD, int& INSERTED) {
  OrderedIndex* index = indexOf(HANDLE);
  INSERTED = index && index->insert(KEY, RECORD) ? 1 : 0;
}

void BTRFND(int HANDLE, std::span<const int> KEY, int& SEQUENCE, std::span<int> RECORD,
            bool& FOUND) {
  FOUND = false;
  OrderedIndex* index = indexOf(HANDLE);
  if (!index) return;
  // Negative words count as 0 here, so callers do not reach the special searches. When nothing is
  // found RECORD stays as it was.
  SEQUENCE = std::max(SEQUENCE, anySequence);
  OrderedIndex::Path path = index->descend(KEY, SEQUENCE);
  FOUND = path.found;
  if (FOUND) index->read(path.leaf(), {}, SEQUENCE, RECORD);
}

void BTRFST(int HANDLE, std::span<int> KEY, int& SEQUENCE, std::span<int> RECORD, bool& FOUND) {
  std::fill(KEY.begin(), KEY.end(), lowestKeyWord);
  SEQUENCE = anySequence;
  BTRNXT(HANDLE, KEY, SEQUENCE, RECORD, FOUND);
}

void BTRNXT(int HANDLE, std::span<int> KEY, int& SEQUENCE, std::span<int> RECORD, bool& FOUND) {
  FOUND = false;
  OrderedIndex* index = indexOf(HANDLE);
  if (!index) return;
  // KEY and SEQUENCE are the position of the walk, and the entry they name need not exist any
  // more. Sequence 0 passes over all entries of KEY.
  OrderedIndex::Path path = index->descend(KEY, std::max(SEQUENCE, anySequence));
  FOUND = index->advance(path);
  if (FOUND) index->read(path.leaf(), KEY, SEQUENCE, RECORD);
}

void BTRDEL(int HANDLE, std::span<const int> KEY, int SEQUENCE) {
  if (OrderedIndex* index = indexOf(HANDLE)) index->remove(KEY, SEQUENCE);
}

void BTRFRE(int& HANDLE) {
  if (indexOf(HANDLE)) indexes[HANDLE - 1].reset();
  HANDLE = 0;
}

void BTRDSC(int HANDLE, std::span<const int> KEY, int SEQUENCE, int& NODE, int& POSITION,
            bool& FOUND) {
  NODE = POSITION = 0;
  FOUND = false;
  OrderedIndex* index = indexOf(HANDLE);
  if (!index) return;
  // Unlike BTRFND this passes the special sequences on: -2 leads to the place before the first
  // entry of KEY, with FOUND false. NODE counts from 1, 0 meaning no index.
  OrderedIndex::Path path = index->descend(KEY, SEQUENCE);
  NODE = path.leaf().node + 1;
  POSITION = path.leaf().position;
  FOUND = path.found;
}

void BTRCMP(std::span<const int> ENTRYKEY, int ENTRYSEQ, std::span<const int> KEY, int SEQUENCE,
            int& RESULT) {
  RESULT = compare(ENTRYKEY, ENTRYSEQ, KEY, SEQUENCE);
}

}  // namespace quandel
