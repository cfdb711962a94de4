// ansys_line.h: lines of an ANSYS file, composed column by column.
//
// A number that does not fit its columns makes them wider; a fixed-point one that does not fit, or
// would lose digits, takes the E form. In a blocked form ask columnsFor before the format line is
// written.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

class AnsysOutput {
 public:
  explicit AnsysOutput(int unit) : unit_(unit) {}

  AnsysOutput& text(std::string_view text);
  AnsysOutput& text(std::string_view text, int width);          // Aw: padded or cut
  AnsysOutput& integer(int value, int width);                   // Iw
  AnsysOutput& exponent(float value, int width, int decimals);  // Ew.d
  AnsysOutput& fixed(float value, int width, int decimals);     // Fw.d
  AnsysOutput& general(float value, int width, int digits);     // Gw.d
  AnsysOutput& compact(float value, int width);                 // 6 digits without needless zeros
  AnsysOutput& exact(float value);   // in its own length, with as many digits as tell it: 9 at most
  void end();                        // writes the line
  void line(std::string_view text);  // a whole line
  int status() const { return status_; }  // of the first write that failed; writers answer it

 private:
  template <class Edit>
  void edited(int width, Edit edit);

  int unit_;
  int status_ = 0;
  std::string line_;
};

// The columns that numbers from `lowest` to `highest` need, at least `width`. `gap`: columns kept
// blank in front.
int columnsFor(int lowest, int highest, int width, int gap = 0);

}  // namespace quandel
