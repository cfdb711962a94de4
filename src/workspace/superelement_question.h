// superelement_question.h: which superelement of the input file a command works on.
#pragma once
#include <string_view>
#include <vector>

namespace quandel {

struct SuperelementTable {
  std::vector<int> references;  // in the hierarchy, by their keys; a file without one has 0 alone
  int status = 0;  // not 0: of the service that failed. GESLST and KIFLST have told the user why
  std::string_view service;
};
// The first-level superelements, shown on the unit as a table of keys; as messages below unit 0.
SuperelementTable showSuperelements(int unit);

// The key that is offered: that of the superelement `named` after which the file is called, else 1.
int usualKey(const SuperelementTable& table, int named);
void tellOtherName(int reference, int named);  // when another one was chosen

// Asks for one of them by its key until there is such a one. Answers its reference, or -1 when the
// user ended the command.
int askSuperelement(const SuperelementTable& table, int named = 0,
                    std::string_view prompt = "Select one Superelement (Give Key)",
                    std::string_view refusal = "Key values must be in range 1 - $$$$");

}  // namespace quandel
