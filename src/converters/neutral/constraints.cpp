/*
 * Reads multi-point constraints and stores them as linear dependencies between pairs of nodes.
 * NEUB14 takes one equation, marks its freedoms in the BNBCD records and gathers the coefficients
 * in the dependencies of the ReadState, where equations on the same two nodes share an entry.
 * PAGMPC turns these entries into BLDEP records, so it has to run after the last equation. What
 * cannot be held is told and counted, and reading goes on; unknown nodes and bad cards end it with
 * a status.
 */
#include "converters/neutral/constraints.h"

#include <array>
#include <string_view>
#include <vector>

#include "converters/neutral/read_state.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"

namespace quandel {
namespace {

constexpr std::string_view scratchGroup = "UNEUB14";
// Indexed by the freedom codes of BNBCD, so the order must follow them, from free to super.
constexpr std::array<std::string_view, 5> codeNames{"FREE", "FIXED", "PRESCRIBED",
                                                    "LINEAR-DEPENDENT", "SUPER"};

struct Freedom {
  int node = 0, freedom = 0;  // external; from 1
};
struct Term {
  Freedom independent;
  float factor = 0;
};

Freedom takeFreedom(CardReader& cards) {
  const int node = cards.integer();
  return {node, cards.integer()};
}

// What an equation says of one of its nodes.
struct NodeInUse {
  int internal = 0;
  BNBCD boundary;
  // Counts from 1 and checks nothing: call it only after findFreedom has set isThere.
  int& code(int freedom) { return boundary.codes[freedom - 1]; }
};

constexpr std::string_view neglected = "linear dependency specification neglected.";

// `isThere` false: the node has not this degree of freedom, which has been told.
int findFreedom(ReadState& state, const Freedom& which, NodeInUse& node, bool& isThere) {
  int status = state.findNode(which.node, scratchGroup, node.internal);
  if (status == 0) status = state.fetch({node.internal}, node.boundary);
  if (status != 0) return status;
  constexpr int mostFreedoms = 6;
  const auto freedoms = static_cast<int>(node.boundary.codes.size());
  // The node's own BNBCD decides: freedom 4 of a node with three codes is missing, and 7 is
  // refused even if the node had so many.
  isThere = which.freedom >= 1 && which.freedom <= freedoms && which.freedom <= mostFreedoms;
  if (isThere) {
    const int code = node.code(which.freedom);
    // Later messages look the code up in codeNames, which has no name outside this range.
    if (code < freeFreedom || code > superFreedom) MSGSYSERR("NEUB14");
  } else {
    say(asError, {"Node $$$$$$$$ has no dof $$,", neglected}, which.node, which.freedom);
  }
  return 0;
}

// The first line names the freedom and what it is already.
void tellAlready(std::string_view line, const Freedom& which, int code, std::string_view outcome,
                 int level) {
  say(level, {line, outcome}, which.node, which.freedom, codeNames[code]);
}

// Makes a free independent freedom a retained one; one that is fixed stays so, and one that load
// sets hold at 0 becomes so. False: it can be neither, and the term is told.
bool retain(ReadState& state, const Freedom& which, NodeInUse& node, int& status) {
  constexpr std::string_view line = "Indepedent node $$$$$$$$ dof $$ already $$$$$$$$$$$$$$$$,";
  int& code = node.code(which.freedom);
  // A super freedom is retained already. A fixed one does not move, but its term is still kept.
  if (code == superFreedom || code == fixedFreedom) return true;
  // Prescribed, but moved by no load set: it is a support, and a dependent node may follow it.
  if (code == prescribedFreedom && !state.supportsOfSets.isMoved(node.internal, which.freedom)) {
    code = fixedFreedom;
    status = state.rewrite({node.internal}, node.boundary);
    return status == 0;
  }
  // A freedom that a load set moves, or that depends on others itself, cannot carry a further one.
  if (code == prescribedFreedom || code == dependentFreedom) {
    tellAlready(line, which, code, neglected, asError);
    state.leaveOut("terms of linear dependencies");
    return false;
  }
  // Told before the change, so that the message names the old code.
  tellAlready(line, which, code, "but is now forced into SUPER.", asHarmless);
  code = superFreedom;
  status = state.rewrite({node.internal}, node.boundary);
  return status == 0;
}

NodeDependency& dependencyOf(ReadState& state, int dependentNode, int independentNode) {
  // The dependent node fills the upper 32 bits and the independent one the lower: nodes 1 and 2
  // give 4294967298. Internal numbers must not be negative, or the sign would fill the upper half.
  const auto pair =
      static_cast<std::uint64_t>(dependentNode) << 32 | static_cast<std::uint64_t>(independentNode);
  // emplace keeps the index of a known pair; for a new one the present size is the index that
  // push_back fills next. The returned reference holds only until another pair is added.
  const auto [place, isNew] = state.dependencyOfPair.emplace(pair, state.dependencies.size());
  if (isNew) state.dependencies.push_back({dependentNode, independentNode, 0, {}});
  return state.dependencies[place->second];
}

void keepTerm(ReadState& state, const Freedom& dependent, int dependentNode, const Term& term,
              int independentNode) {
  const Freedom& independent = term.independent;
  NodeDependency& pair = dependencyOf(state, dependentNode, independentNode);
  float& factor = pair.coefficients[dependent.freedom - 1][independent.freedom - 1];
  // Coefficients start at 0, so any other value means that an earlier term had the same two
  // freedoms. The later term wins; the old one counts as lost only if the values differ.
  if (factor != 0) {
    say(factor != term.factor ? asLost(0) : asHarmless,
        {"Linear dependency between dependent node $$$$$$ dof $",
         "and independent node $$$$$$$ dof $, is previously defined.",
         "Old Coeff.= $$$$G$$$, replaced with Coeff.= $$$$$G$$$"},
        dependent.node, dependent.freedom, independent.node, independent.freedom, factor,
        term.factor);
    if (factor != term.factor) state.leaveOut("terms of linear dependencies");
  }
  factor = term.factor;
  ++pair.terms;
  say(asText, "Dep node = $$$$ dof $, Indep node =$$$$ dof $, NDEP = $$$", dependentNode,
      dependent.freedom, independentNode, independent.freedom, pair.terms);
}

std::vector<Term> takeTerms(ReadState& state) {
  std::vector<Term> terms;
  for (int i = 0; i < state.HEADER.N1 && state.cards.status() == 0; ++i) {
    // Two terms stand on a card: with three terms, cards are taken at i = 0 and i = 2. The loop
    // ends at a card failure, which the caller has to look for.
    if (i % 2 == 0) state.cards.next();
    Term& term = terms.emplace_back();
    term.independent = takeFreedom(state.cards);
    term.factor = state.cards.real();
  }
  return terms;
}

}  // namespace

int NEUB14(ReadState& READ) {
  READ.cards.pass(1);  // texts
  READ.cards.next();
  const Freedom dependent = takeFreedom(READ.cards);
  const float constant = READ.cards.real();
  if (READ.cards.status() != 0) return READ.cardFailure("NEUB14", scratchGroup);
  if (constant != 0) {
    say(asLost(0), "Constant term is forced to 0.0. Old value : C0 = $$$$G$$$", constant);
    READ.leaveOut("constant terms of linear dependencies");
  }
  const int cards = READ.HEADER.KC, count = READ.HEADER.N1, implicit = READ.HEADER.N2;
  // Returns before any record is changed; the term cards are left untaken.
  if (implicit != 0) {  // it makes several freedoms dependent at once
    say(asLost(0), "Cannot translate implicit dependencies. NDT = $$$, must be 0.", implicit);
    READ.leaveOut("implicit linear dependencies");
    return 0;
  }
  // The text card and the dependent freedom take two cards, the terms one for each two: three
  // terms need 2 + 4 / 2 = 4. 1LL keeps the sum from overflowing at the largest count.
  if (count < 0 || cards != 2 + (count + 1LL) / 2) {
    say(asHarmless, "KC = $$$, does not equal 2+(NT+1)/2, NT = $$$.", cards, count);
    return READ.report(neutralReadError, "NEUB14", scratchGroup);
  }
  // Every term is read before the first record changes, so a file that breaks off here leaves the
  // model as it was.
  const std::vector<Term> terms = takeTerms(READ);
  if (READ.cards.status() != 0) return READ.cardFailure("NEUB14", scratchGroup);

  NodeInUse node;
  bool isThere = false;
  int status = findFreedom(READ, dependent, node, isThere);
  if (status != 0) return status;
  if (!isThere) {
    READ.leaveOut("linear dependencies");
    return 0;
  }
  if (int& code = node.code(dependent.freedom); code == freeFreedom) {
    code = dependentFreedom;
    // Rewritten before the terms are looked at. A term that names the dependent freedom itself
    // then finds it dependent and is refused.
    if (status = READ.rewrite({node.internal}, node.boundary); status != 0) return status;
  } else {
    tellAlready("Node $$$$$$$$ dof $$ already $$$$$$$$$$$$$$$$,", dependent, code, neglected,
                asError);
    READ.leaveOut("linear dependencies");
    return 0;
  }
  for (const Term& term : terms) {
    // Fetched anew for each term: two terms on one node must both see, and not overwrite, each
    // other's codes.
    NodeInUse other;
    if (status = findFreedom(READ, term.independent, other, isThere); status != 0) return status;
    if (!isThere)
      READ.leaveOut("terms of linear dependencies");
    else if (retain(READ, term.independent, other, status))
      keepTerm(READ, dependent, node.internal, term, other.internal);
    // retain also returns false when the rewrite failed, and only the status tells this from a
    // refused term.
    if (status != 0) return status;
  }
  return 0;
}

int PAGMPC(ReadState& READ, int& COUNT) {
  for (const NodeDependency& pair : READ.dependencies) {
    BLDEP record{pair.dependentNode, pair.independentNode, 0, {}};
    for (int i = 1; i <= std::ssize(pair.coefficients); ++i) {
      const std::size_t before = record.terms.size();
      // j steps over zero coefficients too, so it stays the number of the independent freedom. A
      // term with a factor of 0 is not stored.
      for (int j = 1; const float factor : pair.coefficients[i - 1]) {
        if (factor != 0) record.terms.push_back({i, j, factor});
        ++j;
      }
      // Counts rows and not terms: 0.5 and 3 in row 1 with 0.75 in row 2 make three terms but two
      // dependent freedoms.
      if (record.terms.size() > before) ++record.dependentFreedoms;
    }
    ++COUNT;
    if (const int status = READ.store(record); status != 0) return status;
  }
  return 0;
}

}  // namespace quandel
