/*
 * Turns what was noted while reading into messages and empties the notes in the same step, so that
 * nothing is told twice. tellFindings works on the findings of one file slot, tellRoundedNumbers
 * on the collections in FILEKNOWLEDGE. Both end up in tellLostSteps for the time steps, which lie
 * in EXACTNUMBERS and belong to no slot; whichever of the two runs first tells them.
 */
#include "kiftool/told_findings.h"

#include <array>
#include <charconv>
#include <cmath>
#include <utility>

#include "database/results/exact_numbers.h"
#include "foundation/messages/message_library.h"
#include "foundation/utility/file_opening.h"

namespace quandel {
namespace {

// A number in as many digits as it needs, a whole one without exponent.
std::string shortest(double number, std::chars_format format = std::chars_format::general) {
  // Room for the longest fixed form: the largest double has 309 digits before the point, and the
  // smallest ones need some 340 characters behind it.
  std::array<char, 400> text;
  // to_chars writes no terminating zero, so the string is built from the start up to the returned
  // end.
  return {text.data(), std::to_chars(text.begin(), text.end(), number, format).ptr};
}
// The general form would turn 100000000 into 1e+08; the fixed one keeps the digits, so that a
// rounded number can be compared with the one on the file.
std::string whole(double number) { return shortest(number, std::chars_format::fixed); }

// What stands for a number that is too large.
std::string_view largestOf(double number) {
  // The largest float with the sign of the number, as text.
  return number < 0 ? "-3.4028235E+38" : "3.4028235E+38";
}

void tell(const FileFindings::Entry& entry, std::string_view file, const std::string& firstFile) {
  constexpr std::string_view where = "FILE NAME = {}";
  const std::string_view name = entry.datatype;
  const std::string first = shortest(entry.first);
  // The meaning depends on the count and serves the kinds where data is lost; the others have a
  // fixed, milder one.
  const MessageMeaning lost = asLost(entry.count, asError);
  switch (entry.what) {
    case Finding::UnknownRecord:
      say(lost, {"{} IS NOT A KNOWN RECORD. NOT READ: {}.", where}, name, entry.count, file);
      break;
    case Finding::UnknownKept:
      say(asHarmless, {"{} IS NOT A KNOWN RECORD. KEPT AS ON THE FILE: {}.", where}, name,
          entry.count, file);
      break;
    case Finding::NumbersBehindEnd:
      say(lost,
          {"{}: NUMBERS BEHIND THE COUNT OF THEIR RECORD ARE NOT READ.", "RECORDS: {}.", where},
          name, entry.count, file);
      break;
    case Finding::CardsMissing:
      say(lost, {"{}: RECORDS WITHOUT ALL THEIR CARDS: {}. WHAT IS MISSING IS 0.", where}, name,
          entry.count, file);
      break;
    // The second number is what a float makes of the first: 16777217 becomes 16777216, since a
    // float holds whole numbers without gaps only up to 2 to the power 24.
    case Finding::NumberNotKept:
      say(lost,
          {"{}: WHOLE NUMBERS TOO LARGE TO BE KEPT: {}.", "THE FIRST ONE, {}, BECOMES {}.", where},
          name, entry.count, whole(entry.first), whole(static_cast<float>(entry.first)), file);
      break;
    case Finding::NumberTooLarge:
      say(lost, {"{}: VALUES OUT OF RANGE: {}.", "THE FIRST ONE, {}, BECOMES {}.", where}, name,
          entry.count, first, largestOf(entry.first), file);
      break;
    case Finding::NotANumber:
      say(asNews, {"{}: VALUES THAT ARE NO NUMBERS: {}. THE FIRST ONE IS {}.", where}, name,
          entry.count, std::isnan(entry.first) ? "NaN" : "INFINITE", file);
      break;
    // The last line has a second place for the name of the earlier file. It stays empty when no
    // such file was noted.
    case Finding::DefinedTwice:
      say(asNews, {"{}: RECORDS DEFINED TWICE: {}. THE FIRST ONES COUNT.", "FILE NAME = {}{}"},
          name, entry.count, file, firstFile.empty() ? "" : ", READ BEHIND " + firstFile);
      break;
    // Here `first` is no value from the file but goes into the text as the number of characters a
    // line can have.
    case Finding::LineCut:
      say(lost, {"{}: LINES CUT: {}. THEY HAVE {} CHARACTERS AT MOST.", where}, name, entry.count,
          first, file);
      break;
    // This concerns the file as a whole, so neither datatype nor count is told.
    case Finding::NoEnd:
      say(lost, {"WARNING: INTERFACE FILE ENDS WITHOUT IEND, DATA MAY BE MISSING.", where}, file);
      break;
  }
}

void tellLostSteps(std::string_view where) {
  // The exchange leaves the shared list empty before the first message; the loop keeps the old one
  // alive until its end.
  for (const auto& [datatype, count] : std::exchange(EXACTNUMBERS.lostSteps, {})) {
    say(asLost(count, asError),
        {"{}: TIME STEPS THAT CHANGE BY MORE THAN 1 %: {}.",
         "THE TIMES ARE TOO FAR FROM 0: LET THEM BEGIN THERE.", "{}"},
        datatype, count, where);
  }
}

}  // namespace

void tellFindings(ResultFileSlot& file) {
  // Taken out before the test below, so that the notes are gone on both ways out.
  const FileFindings findings = std::exchange(file.findings, {});
  // The lost steps are dropped too. They are shared, and would otherwise be told later under the
  // name of another file.
  if (file.isReadAgain) return EXACTNUMBERS.lostSteps.clear();
  for (const FileFindings::Entry& entry : findings.entries) {
    tell(entry, finalFileName(file.unit), findings.firstFile);
  }
  tellLostSteps("FILE NAME = " + finalFileName(file.unit));
}

void tellRoundedNumbers() {
  constexpr std::string_view why = "SEVEN DIGITS OF THEM ARE KEPT.";
  std::string shortened;
  // The groups are joined by blanks into one message; the loops further down give a message for
  // each group.
  for (const std::string& group : std::exchange(FILEKNOWLEDGE.shortened, {}))
    shortened += (shortened.empty() ? "" : " ") + group;
  if (!shortened.empty())
    say(asNote, {"NOTE: NUMBERS IN THESE RECORDS HAVE MORE DIGITS: {}", "      {}"}, shortened,
        why);
  tellLostSteps(why);
  // A group needs at least one number here, as the first is read without a test. The size of its
  // collection is the count that is told.
  for (const auto& [group, numbers] : std::exchange(FILEKNOWLEDGE.rounded, {})) {
    const double first = *numbers.begin();
    say(asLost(numbers.size(), asError),
        {"{}: WHOLE NUMBERS TOO LARGE FOR THIS COMMAND: {}.", "THE FIRST ONE, {}, BECOMES {}."},
        group, numbers.size(), whole(first), whole(static_cast<float>(first)));
  }
  // These are beyond the range of a float, so they are shown in the short form: 1e+300 in fixed
  // form would take 301 digits.
  for (const auto& [group, numbers] : std::exchange(FILEKNOWLEDGE.tooLarge, {})) {
    const double first = *numbers.begin();
    say(asLost(numbers.size(), asError),
        {"{}: VALUES OUT OF RANGE FOR THIS COMMAND: {}.", "THE FIRST ONE, {}, BECOMES {}."}, group,
        numbers.size(), shortest(first), largestOf(first));
  }
}

}  // namespace quandel
