// file_findings.h: what the records of an Interface File say that could not be taken over as it
// stands. Readers and writers note it by datatype; kiftool/told_findings.h tells the user.
#pragma once
#include <cstdint>
#include <limits>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

enum class Finding {
  UnknownRecord,     // nobody knows how its numbers stand: it was passed over,
  UnknownKept,       // or stored as its count says
  NumbersBehindEnd,  // on the cards of a record, whose count leaves them out
  CardsMissing,      // at the end of a record: what they had is 0
  NumberNotKept,     // a whole number that single precision does not have
  NumberTooLarge,    // the largest one stands for it now
  NotANumber,        // NaN or infinity, taken over as it is
  DefinedTwice,      // the first record counts
  LineCut,           // a text line of more than 64 characters
  NoEnd,             // the file ended without IEND
};

struct FileFindings {
  struct Entry {
    Finding what;
    std::string datatype;
    std::int64_t count = 0;
    double first = 0;  // number that the finding is about
  };
  std::vector<Entry> entries;
  std::string firstFile;  // whose records came into the same superelement before

  void note(Finding what, std::string_view datatype, std::int64_t count = 1, double first = 0) {
    for (Entry& entry : entries) {
      if (entry.what != what || entry.datatype != datatype) continue;
      entry.count += count;
      return;
    }
    entries.push_back({what, std::string(datatype), count, first});
  }
};

// What the layers above give and take.
struct FileKnowledge {
  // Whether a datatype that the catalogue lacks has a meaning; until it is given, all have.
  bool (*isDatatype)(std::string_view name) = nullptr;
  // User's numbers, by data group, that a data base file has in double precision and that a command
  // took in single precision, which does not have them.
  std::map<std::string, std::set<double>> rounded;
  // Values of either kind of file that are larger than a record in single precision can hold.
  std::map<std::string, std::set<double>> tooLarge;
  // Data groups in single precision that took numbers of more than seven digits.
  std::set<std::string> shortened;
};
inline FileKnowledge FILEKNOWLEDGE;

// What is read while it lives is compared in single precision, and goes nowhere.
class ComparesInSinglePrecision {
 public:
  ComparesInSinglePrecision() = default;
  ComparesInSinglePrecision(const ComparesInSinglePrecision&) = delete;
  ComparesInSinglePrecision& operator=(const ComparesInSinglePrecision&) = delete;
  ~ComparesInSinglePrecision() {
    FILEKNOWLEDGE.rounded.swap(rounded_);
    FILEKNOWLEDGE.tooLarge.swap(tooLarge_);
  }

 private:
  std::map<std::string, std::set<double>> rounded_ = FILEKNOWLEDGE.rounded;
  std::map<std::string, std::set<double>> tooLarge_ = FILEKNOWLEDGE.tooLarge;
};

// Numbers that an array could not take as they are.
struct UnfitNumbers {
  std::int64_t tooLarge = 0, tooSmall = 0, notFinite = 0;
  double firstTooLarge = 0, firstNotFinite = 0;

  bool changed() const { return tooLarge + tooSmall > 0; }
  void add(const UnfitNumbers& more) {
    if (tooLarge == 0) firstTooLarge = more.firstTooLarge;
    if (notFinite == 0) firstNotFinite = more.firstNotFinite;
    tooLarge += more.tooLarge;
    tooSmall += more.tooSmall;
    notFinite += more.notFinite;
  }
};

// A number in the precision of an array. One that is too large becomes the largest one, one that is
// too small 0.
template <class Number>
Number inPrecision(double value, UnfitNumbers& unfit) {
  constexpr double largest = std::numeric_limits<double>::max();
  const auto number = static_cast<Number>(value);
  if (!(number - number == 0)) {  // NaN or infinite
    if (!(value - value == 0)) {
      if (unfit.notFinite++ == 0) unfit.firstNotFinite = value;
      return number;
    }
    if (unfit.tooLarge++ == 0) unfit.firstTooLarge = value;
    return value < 0 ? -std::numeric_limits<Number>::max() : std::numeric_limits<Number>::max();
  }
  if (number == 0 && value != 0) ++unfit.tooSmall;
  if (sizeof(Number) == sizeof(double) && (value == largest || value == -largest)) {
    if (unfit.tooLarge++ == 0) unfit.firstTooLarge = value;  // it was larger on its card
  }
  return number;
}

}  // namespace quandel
