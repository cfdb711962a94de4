// card_fields.h: the fields of a card, a line of text whose columns have fixed meanings.
//
// Columns count from 1, first and last included. A short line is blank behind its end. Blanks
// inside a number do not count, and a blank field is 0. A number too small for its precision is 0,
// too; one that is too large is a bad field, like any other text that is not one number. A bad
// field gives 0, and the first one is remembered, so that a card is read whole and checked once:
//
//   CardFields card(line);                       // GRUP card
//   const std::string_view name = card.text(6, 8);
//   const float diameter = card.real(18, 23), thickness = card.real(24, 29);
//   if (card.status() != ioSuccess) ...          // columns card.badFirst() to card.badLast()
#pragma once
#include <cstddef>
#include <span>
#include <string_view>
#include <vector>

#include "platform/io_status.h"

namespace quandel {

class CardFields {
 public:
  CardFields() = default;
  explicit CardFields(std::string_view line) : line_(line) {}  // the line must outlive it

  int integer(int first, int last);
  // `decimals` places the point of a number typed without one: "123" is 1.23 with 2.
  float real(int first, int last, int decimals = 0);
  double exactReal(int first, int last, int decimals = 0);  // with all its digits
  // As it stands, without the blanks at its end.
  std::string_view text(int first, int last) const;
  bool isBlank(int first, int last) const { return text(first, last).empty(); }
  // Goes on with another line; the first bad field stays remembered.
  void nextLine(std::string_view line) { line_ = line; }

  // Fields of equal width that stand side by side.
  void integers(int first, int width, std::span<int> values);
  void reals(int first, int width, std::span<float> values, int decimals = 0);

  // ioSuccess, or why the first bad field was refused, and its columns (0 when there is none).
  int status() const { return status_; }
  int badFirst() const { return badFirst_; }
  int badLast() const { return badLast_; }
  void refuse(int first, int last, int status = ioInputConversion);  // what the caller found bad

 private:
  std::string_view columns(int first, int last) const;

  std::string_view line_;
  int status_ = ioSuccess;
  int badFirst_ = 0, badLast_ = 0;
};

// A format description that tells where the fields stand, such as "(3i9,6e21.13e3)": I, F, E, D, G
// and A with a width, X, "/", repeat counts and groups, in capitals or not. It may come from a
// file.
class CardFormat {
 public:
  // False when it is malformed, has no field, other descriptors, or more than 1000 fields; it has
  // no fields then.
  [[nodiscard]] bool parse(std::string_view description);

  struct Field {
    char kind;        // I, F, E, D, G or A
    int line;         // 0 for the first one
    int first, last;  // columns
    int decimals;
  };
  std::span<const Field> fields() const { return fields_; }

  // Where reading goes on, on a new line, when more is wanted than the format has: at its
  // beginning, or at that of its last group.
  struct Repeat {
    std::size_t field = 0;
    int line = 0;
    int columnsBefore = 0;  // the group stands in column 1 then
  };
  const Repeat& repeat() const { return repeat_; }
  int lastLine() const { return lastLine_; }

 private:
  std::vector<Field> fields_;
  Repeat repeat_;
  int lastLine_ = 0;
};

// Takes the fields of a card one after the other, as a format has them. When they go on over
// several lines, the caller gives each one when it is needed:
//
//   FormattedFields card(format, line);
//   for (float& value : values) {
//     while (card.needsLine()) {
//       if (readLine(unit, line) != ioSuccess) ...
//       card.nextLine(line);
//     }
//     value = card.real();
//   }
class FormattedFields {
 public:
  FormattedFields(const CardFormat& format, std::string_view line);  // both must outlive it

  int integer();  // of an I or G field
  float real();   // of any field but A
  double exactReal();
  std::string_view text();  // of any field
  bool needsLine() const;   // the next field stands on the next line
  void nextLine(std::string_view line);

  // As CardFields; also ioFormatMismatch: a number asked from a field of another kind, and
  // ioEndOfFile: a field asked that stands on the next line.
  int status() const { return card_.status(); }
  int badFirst() const { return card_.badFirst(); }
  int badLast() const { return card_.badLast(); }

 private:
  bool take(std::string_view kinds);  // the next field, into field_

  const CardFormat& format_;
  CardFields card_;
  std::size_t next_ = 0;
  int line_ = 0;
  CardFormat::Field field_{};  // the one taken last
  bool isRepeated_ = false;
};

}  // namespace quandel
