#include "operations/attribute_question.h"

#include "cmdinput/choices.h"
#include "cmdinput/interrupt_check.h"
#include "cmdinput/value_readers.h"

namespace quandel {

int SELRAT(std::string_view PROMPT, int& ATYPE, int& OCC) {
  const Words menu = {"RESPONSE-FREQUENCY-NUMBER",
                      "TIME-INSTANT-NUMBER",
                      "ANGLE-NUMBER",
                      "LOAD-PARAMETER-NUMBER",
                      "WAVE-DIRECTION-NUMBER",
                      "WAVE-HEIGHT-NUMBER",
                      "EXCITATION-FREQUENCY-NUMBER",
                      "WATER-DEPTH-NUMBER",
                      "CRITICAL-LOAD-LEVEL-NUMBER",
                      "STATIC-LOADVECTOR-NUMBER",
                      "COMPONENT",
                      "MEAN-WIND-VELOCITY",
                      "WIND-DIRECTION",
                      "MEAN-VELOCITY-LEVEL",
                      "HEIGHT-EXPONENT",
                      "ALL",
                      "GROUP"};
  enum Answer { occurrence = 0, all = 16, group = 17 };
  int answer = ATYPE;
  ALTDEF();
  ALTPTI(OCC);
  ALTINT();
  NXTALT(answer, ATYPE, PROMPT, menu);
  if (TRMNAT()) return 0;
  switch (answer) {
    case occurrence:
      OCC = ALTGTI();
      break;
    case all:
      ATYPE = allAttributes;
      OCC = 0;
      break;
    case group:
      ATYPE = attributeGroup;
      OCC = 0;
      break;
    default:
      int number = OCC;
      NXTINT(number, OCC, menu[answer - 1]);
      if (TRMNAT()) return 0;
      ATYPE = answer;
      OCC = number;
      return 2;
  }
  return 1;
}

}  // namespace quandel
