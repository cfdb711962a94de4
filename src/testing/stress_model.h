// stress_model.h: an Interface File with results, for runs and commands.
#pragma once
#include <string>

#include "testing/cards.h"

namespace quandel {

// Plates with stresses of two result cases: some blocks of a data base.
inline std::string stressModel(double stress) {
  constexpr int elements = 400;
  std::string text = card("IDENT", {1, 1, 3, 0});
  for (int n = 1; n <= 4; ++n) text += card("GNODE", {1.0 * n, 1.0 * n, 6, 123456});
  for (int n = 1; n <= 4; ++n)
    text += card("GCOORD", {1.0 * n, n == 2 || n == 3 ? 1.0 : 0.0, n > 2 ? 1.0 : 0.0, 0});
  text += card("MISOSEL", {1, 2.1E11, 0.3, 7850, 0, 1.2E-5}) + card("GELTH", {1, 0.01});
  for (const double load : {1, 2}) text += card("RDRESREF", {10, load, 1, load, 1, 0, 0, 0, 0, 0});
  text += card("RDSTRESS", {9, 1, 6, 1, 2, 3, 4, 5, 6});
  for (int e = 1; e <= elements; ++e)
    text += card("GELMNT1", {100.0 + e, 1.0 * e, 24, 0, 1, 2, 3, 4});
  for (int e = 1; e <= elements; ++e)
    text += card("GELREF1", {1.0 * e, 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0});
  for (int e = 1; e <= elements; ++e)
    text += card("RDPOINTS", {13, 1, 1.0 * e, 0, 24, 1, 10101, 0, 0, 1, 7, 1.0 * e, 2});
  for (const double load : {1, 2}) {
    for (int e = 1; e <= elements; ++e)
      text += card("RVSTRESS", {11, load, 1.0 * e, 1, 1, stress * load, e * load, 0, 0, 0, 3});
  }
  return text + endCard();
}

}  // namespace quandel
