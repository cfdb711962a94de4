/*
 * Puts two sets for each DUMMY structure: the nodes of its kept joints and the elements at its
 * removed ones. WRITNSTRSET first names the boundary joints if needed and makes the labels
 * distinct, then puts the KEEP sets of all structures before the first DELETE set. DeletedElements
 * finds the elements from the finished member and plate lists. They are also gathered in
 * KDDELLIST, from which WRITRESGMOD later leaves them out.
 */
#include "converters/deck/writer/non_structural_sets.h"

#include <algorithm>
#include <set>
#include <string>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/member_sets.h"
#include "converters/deck/writer/node_writer.h"
#include "foundation/text/text_fields.h"

namespace quandel::deck {

namespace {

// The joint that stands for this one in the model; 0 after a message when there is none.
int findJoint(const DeckModel& model, const Name<4>& name) {
  const int joint = model.JOINTLIST.find(JointName::right(name.view()));
  if (joint != 0) return finalJoint(model, joint);
  sayLeftOut(messages::boundaryJointNotFound, 0, name.left().view());
  return 0;
}

// Names the boundary joints when no joint has a name yet; those of areas have theirs.
void nameBoundaryJoints(const DeckModel& model) {
  constexpr std::size_t mostJoints = 5000;
  if (CONVERSIONRUN.RELTABLES % 2 == 0) putJointTableHead();
  std::set<Name<4>> taken;
  // The joints of areas are entered first, so that they are not named a second time. Left
  // alignment makes both spellings of a name equal.
  for (const Area& area : model.AREALIST) {
    for (const Name<4>& joint : area.joint) taken.insert(joint.left());
  }
  const std::size_t ofAreas = taken.size();
  for (const DummySet& set : model.DUMMYLIST) {
    for (const Name<4>& joint : set.keep) {
      if (!taken.insert(joint.left()).second) continue;
      // Subtracting the joints of areas leaves the new names alone to count towards the limit.
      if (taken.size() - ofAreas > mostJoints)
        return SACSMSG(messages::tooManyBoundaryJoints, mostJoints);
      const int row = findJoint(model, joint);
      if (row != 0) putJointName(model, row);
    }
  }
}

// Labels that occur again end in "_1", "_2" ...
std::vector<std::string> distinctLabels(const DeckModel& model) {
  std::vector<std::string> labels;
  std::set<std::string> used;
  for (int k = 1; k <= model.DUMMYLIST.size(); ++k) {
    const std::string read(model.DUMMYLIST(k).label.left().trimmed());
    int count = 0;
    for (int before = 1; before < k; ++before) {
      if (model.DUMMYLIST(before).label.left().trimmed() == read) ++count;
    }
    std::string label(model.DUMMYLIST(k).label.trimmed());
    // A first occurrence has a count of 0 and keeps its label. A repeated one starts at the number
    // of earlier rows with the same label and goes up until the result is unused.
    for (; count > 0; ++count) {
      const std::string suffix = "_" + std::to_string(count);
      constexpr std::size_t widest = 8;
      // The suffix replaces the end of the label instead of lengthening it: a second "DECK"
      // becomes "DE_1". Labels of one or two characters keep one in front of the suffix, so a
      // second "AB" becomes "A_1".
      const std::size_t room = std::max(read.size(), suffix.size() + 1);
      label = read.substr(0, std::min(room, widest) - suffix.size()) + suffix;
      if (!used.contains(label)) break;
    }
    used.insert(label);
    labels.push_back(label);
  }
  return labels;
}

// Sorts the members by joint once, so that each structure can look up its joints without going
// through the member list again. Build it only when MEMBERLIST is complete, because rows added
// later are not in the index.
class DeletedElements {
 public:
  explicit DeletedElements(const DeckModel& model)
      : model_(model), membersAt_(model.JOINTLIST.size() + 1) {
    for (int row = 1; row <= model.MEMBERLIST.size(); ++row) {
      const auto& end = model.MEMBERLIST(row).deckEnd;
      for (const int joint : {end[0], end[1]}) {
        if (joint < 1 || joint > model.JOINTLIST.size()) continue;
        std::vector<int>& members = membersAt_[joint];
        // Rows come in ascending order, so a look at the last entry is enough to keep a member
        // with both ends at one joint from being entered twice.
        if (members.empty() || members.back() != row) members.push_back(row);
      }
    }
  }

  // Beams with an end at one of the joints, then plates with a corner there.
  std::vector<int> of(const DummySet& set) const {
    std::vector<int> elements;
    std::set<int> joints;
    for (const Name<4>& name : set.remove) {
      const int joint = findJoint(model_, name);
      // A name that is not found adds 0 here. Entry 0 of the index is empty, so no member comes
      // from it.
      joints.insert(joint);
      elements.insert(elements.end(), membersAt_[joint].begin(), membersAt_[joint].end());
    }
    // Plate elements are numbered after the last member, and degenerate plates take no number.
    // With four members and three plates, the second degenerate, the others are elements 5 and 6.
    int element = model_.MEMBERLIST.size();
    for (int plate = 1; plate <= model_.PLATELIST.size(); ++plate) {
      if (model_.PLATELIST(plate).isDegenerate) continue;
      ++element;
      const auto& corner = model_.PLATELIST(plate).corner;
      const bool isTriangle = corner[3].blank() || corner[3] == "    0";
      const auto end = corner.begin() + (isTriangle ? 3 : 4);
      const auto isAtJoint = [&](const JointName& name) {
        const int joint = model_.JOINTLIST.find(name);
        // The test for 0 is needed because joints may hold a 0 from a name not found; an unknown
        // corner would otherwise match it.
        return joint != 0 && joints.contains(finalJoint(model_, joint));
      };
      if (std::any_of(corner.begin(), end, isAtJoint)) elements.push_back(element);
    }
    return elements;
  }

 private:
  const DeckModel& model_;
  std::vector<std::vector<int>> membersAt_;  // by joint; none at 0
};

}  // namespace

int WRITNSTRSET(DeckModel& MODEL) {
  if (MODEL.DUMMYLIST.empty()) return 0;
  if (CONVERSIONRUN.RELTABLES != 1) nameBoundaryJoints(MODEL);
  const std::vector<std::string> labels = distinctLabels(MODEL);
  for (int k = 1; k <= MODEL.DUMMYLIST.size(); ++k) {
    std::vector<int> nodes;
    for (const Name<4>& name : MODEL.DUMMYLIST(k).keep) {
      if (const int joint = findJoint(MODEL, name); joint != 0) nodes.push_back(joint);
    }
    // The set is put even when no joint was found, so each structure uses up a number. With NSETNO
    // at 5 and two structures, the KEEP sets are 6 and 7 and the DELETE sets 8 and 9.
    putSet(++MODEL.NSETNO, "KD_" + labels[k - 1] + "_KEEP", 16, setOfNodes, nodes);
  }
  const DeletedElements deleted(MODEL);
  for (int k = 1; k <= MODEL.DUMMYLIST.size(); ++k) {
    const std::vector<int> elements = deleted.of(MODEL.DUMMYLIST(k));
    putSet(++MODEL.NSETNO, "KD_" + labels[k - 1] + "_DELETE", 18, setOfElements, elements);
    // KDDELLIST grows over all structures and must be filled before WRITRESGMOD runs, which puts
    // no set while the list is empty.
    MODEL.KDDELLIST.insert(elements.begin(), elements.end());
    // Without elements there is nothing to warn about, though the empty set has been put.
    if (elements.empty()) continue;
    nameLeftOut(Output::log,
                {"Warning: DUMMY structures have no stiffness in SACS. The elements of "
                 "this one are ordinary ones in the model, in the set KD_" +
                 labels[k - 1] + "_DELETE."});
  }
  return 0;
}

}  // namespace quandel::deck
