// neutral_cards.h: reads and writes the cards of a neutral file.
//
// Fields come one behind the other, each from its own columns, so that numbers may touch each
// other. Both directions remember their first failure and do nothing more after it; a packet is
// therefore read or written in one go and checked once.
//
//   READ.cards.next();                              // (I8,6I1)
//   const int frame = READ.cards.integer(8);
//   for (int& flag : flags) flag = READ.cards.integer(1);
//   READ.cards.reals(values);                       // (5E16.9), on cards of their own
//   if (READ.cards.status() != 0) return READ.cardFailure("PAGP07", "BNLOAD");
#pragma once
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

#include "converters/neutral/neutral_types.h"
#include "platform/number_editing.h"

namespace quandel {

class CardReader {
 public:
  explicit CardReader(int unit) : unit_(unit) {}

  // The next card as a packet header. 0, endOfNeutralFile or neutralReadError.
  [[nodiscard]] int readHeader(PacketHeader& header);

  // Passes over the next packet, of which HEADER gets IT, IV and KC alone. False when there is
  // none.
  bool passPacket(PacketHeader& header);

  // Takes the next data card; its fields begin in column 1. False when there is none.
  bool next();
  // The field in the next `width` columns. Blank columns and those behind the end of a short card
  // are 0; so is everything after a failure. A number without a decimal point is what it shows.
  int integer(int width = 8);
  float real(int width = 16);
  double exactReal(int width = 16);  // with all its digits
  std::string text(int width);       // without the blanks at its end; inner and leading ones stay
  void skip(int columns);            // nX

  // Lists on cards of their own, (10I8) and (5E16.9): they begin on the next card and take at least
  // one, also for an empty list. Single fields can follow in the columns behind the last number.
  void integers(std::span<int> values);
  void reals(std::span<float> values);
  void reals(std::span<double> values);
  // Goes on where the last list of integers ended, on its card or the next one.
  void moreIntegers(std::span<int> values);

  void pass(int cards);   // drops whole cards
  bool nextIsBlank();     // looks at the next card without taking it; false at the end
  bool isCutOff() const;  // the file ends within the last card
  int taken() const { return taken_; }  // data cards since the last header

  // Of all since the last header: 0, endOfNeutralFile, or neutralReadError for a file that cannot
  // be read and for a field that is no number or too large a one.
  int status() const { return status_; }
  // Where that was, as "Line 12, columns 17 to 32: 1.2.3" (empty when all went well).
  const std::string& problem() const { return problem_; }
  long long line() const { return line_; }  // of the card in hand

 private:
  int take();  // the next card of the file, or the one that was looked at
  std::string_view field(int width);
  std::string_view shortField(std::size_t first);  // on a card that ends before or in it
  template <class Number>
  void readReals(std::span<Number> values);
  void refuse(std::string_view field, std::string_view reason);

  int unit_;
  std::string card_;
  std::size_t column_ = 0;  // from 0: where the next field begins
  bool isAhead_ = false;    // card_ was looked at and not taken
  int aheadStatus_ = 0;
  bool mayBeShort_ = false;  // the file may end within this card
  int taken_ = 0;
  int status_ = 0;
  long long line_ = 0;
  std::string problem_;
};

class CardWriter {
 public:
  explicit CardWriter(int unit) : unit_(unit) {}

  void header(const PacketHeader& header);

  // Fields of the card in hand, one behind the other, and its end.
  void integer(long long value, int width = 8);
  void real(double value);                                          // E16.9
  void real(double value, int width, int decimals, int scale = 0);  // Ew.d, kPEw.d
  void text(std::string_view text, int width);                      // left-aligned, cut
  void end();

  // Whole cards, ten integers or five reals each; an empty list is one empty card.
  void integers(std::span<const int> values);
  void reals(std::span<const float> values);
  void exactReals(std::span<const double> values);

  // The first failure as an IoStatus (platform/io_status.h): the driver asks behind each packet
  // type and ends the translation.
  int status() const { return status_; }
  // Numbers that did not fit their columns and stand there as "*": the driver reports them.
  long long unfit() const { return unfit_; }

 private:
  template <class Number>
  void writeReals(std::span<const Number> values);

  int unit_;
  std::string card_;
  int status_ = 0;
  long long unfit_ = 0;
};

// Prints on a listing under a format description (platform/number_editing.h), such as
// "(/,1X,I8,2X,A5)". Nothing when `unit` is below 1.
void printUnder(int unit, std::string_view format, std::initializer_list<EditItem> items);

}  // namespace quandel
