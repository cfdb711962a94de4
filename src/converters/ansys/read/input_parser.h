// input_parser.h: reads an ANSYS input file line by line and hands each command to its handler.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

// A line, in capitals and without its comment, split at its commas. An empty field between two
// commas is a field. Fields are views into the table's own line: it can't be copied.
class AnsysFields {
 public:
  static constexpr int maximumFields = 100;

  AnsysFields() = default;
  AnsysFields(const AnsysFields&) = delete;
  AnsysFields& operator=(const AnsysFields&) = delete;

  void split(std::string_view text, char separator = ',');
  int count() const { return count_; }    // up to the last field that is not blank
  int filled() const { return filled_; }  // fields that are not blank; header rules count these
  int given() const { return fields_.size(); }  // also blank ones at the end
  // From 1, without blanks around it; empty behind the last one.
  std::string_view operator[](int field) const {
    return field >= 1 && field <= count_ ? fields_[field - 1] : std::string_view{};
  }
  const std::string& text() const { return line_; }
  void setFirst(std::string_view name) { fields_.front() = name; }  // a text that stays

 private:
  std::string line_;
  std::vector<std::string_view> fields_;
  int count_ = 0, filled_ = 0;
};

// What a handler answers: 0, or above 0 for a warning, below 0 for an error (nothing or not all was
// taken over; the handler has told why). Both are counted, and the parse goes on with the next
// line; only outOfMemory ends it. A handler of a command whose data follow leaves the file behind
// them, also after an error. FIELDS[1] is the command word.
using AnsysHandler = int (*)(int UNIT, const AnsysFields& FIELDS);
constexpr int commandWarning = 1;
constexpr int commandError = -1;

// Number fields for handlers: a blank one is `blank`, any other text that is no number (a word, an
// expression, a parameter) makes `legal` false and the line is to be refused.
class AnsysNumbers {
 public:
  explicit AnsysNumbers(const AnsysFields& fields) : fields_(fields) {}
  int integer(int field, int blank = 0);  // a whole number, also one written as a real
  float real(int field, float blank = 0.0F);
  double exactReal(int field);  // with all its digits
  bool legal = true;

 private:
  const AnsysFields& fields_;
};

enum class AnsysLineKind { nothing, comment, directive, slashCommand, command };
// Classifies a line and splits it. Of a directive FIELDS[1] is its word without the "*".
AnsysLineKind ANPLIN(std::string_view TEXT, AnsysFields& FIELDS);
// The same without the comment at its end.
AnsysLineKind ANPDIR(std::string_view LINE, AnsysFields& FIELDS);

// Reads up to FINISH or the end of the file. Answers 0; -1 the user interrupted, 2 a read error, or
// outOfMemory. Commands that were refused are counted, not answered. Of a file that was written to
// its end the last line tells it: one that lacks it is told, and counted.
enum class AnsysFile { Model, LoadStep };
[[nodiscard]] int ANPARS(int UNIT, AnsysFile KIND = AnsysFile::Model);

}  // namespace quandel
