/*
 * Reads numbered groups of integers or reals from files of fixed-length records, each group headed
 * by its number and its length in words. One set of templates serves both kinds; IntegerGroups and
 * RealGroups supply record size, conversion and the routine names for messages. INIGET sets up the
 * shared reader, then begin, header, words and end take a group through flags and counters kept
 * per file and per kind. Records pass through a buffer that the header call fills first and the
 * words call refills. Refused calls and failed reads are reported and returned as negative
 * statuses.
 */
#include "foundation/utility/grouped_reader.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

#include "foundation/utility/file_opening.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"

namespace quandel {

namespace {

constexpr std::size_t mostFiles = 5;
constexpr int recordsInBuffer = 100;

struct IntegerGroups {
  using Word = int;
  // Lengths are in words and widths in characters: 8 fields of 10 make a formatted line of 80. The
  // record length also picks the group in GroupedFile::group, so the two kinds must differ in it.
  static constexpr int recordLength = 8, fieldWidth = 10;
  static constexpr std::string_view BEGIN = "BEGIG", HEADER = "GETIGL", WORDS = "GETIG",
                                    END = "ENDIG";

  static int readField(std::string_view field, int& word) {
    std::int64_t value = 0;
    // Read in 64 bits first, so that a number beyond int shows: 2147483648 comes out of the cast
    // as -2147483648, differs from value and gives ioInputConversion.
    const int status = readInteger(field, value);
    word = static_cast<int>(value);
    return status == ioSuccess && value != word ? static_cast<int>(ioInputConversion) : status;
  }
  static std::int64_t whole(int word) { return word; }
};

struct RealGroups {
  using Word = float;
  static constexpr int recordLength = 5, fieldWidth = 16;
  static constexpr std::string_view BEGIN = "BEGRG", HEADER = "GETRGL", WORDS = "GETRG",
                                    END = "ENDRG";

  static int readField(std::string_view field, float& word) {
    double value = 0;
    int status = readReal(field, value, 8);
    if (status != ioSuccess)  // it may say that it is no number
      status = readCardField(field.data(), static_cast<int>(field.size()), value);
    word = static_cast<float>(value);
    // A finite value such as 1e39 turns infinite as a float and is refused; a field that was
    // already read as infinite or as no number is let through.
    const bool isTooLarge =
        std::isinf(word) && std::isfinite(value);  // others say that they are none
    return status == ioSuccess && isTooLarge ? static_cast<int>(ioInputConversion) : status;
  }
  // The nearest integer; 0 for what is none.
  static std::int64_t whole(float word) {
    // A NaN fails the comparison too. As a length, the resulting 0 is then refused in readHeader.
    return std::fabs(word) < 2147483648.0F ? std::llround(word) : 0;
  }
};

// The group being read from a file.
template <class Kind>
struct Group {
  // begun outlasts a header call and is cleared when endGroup succeeds; headerRead opens the way
  // to the words and is withdrawn after a failed read.
  bool begun = false, headerRead = false, wordsAsked = false;
  std::int64_t length = 0;      // with the two header words
  std::int64_t fileLength = 0;  // in whole records
  // Grows by whole records and is never below wordsHandedOut; when the two are equal, the buffer
  // is used up.
  std::int64_t wordsRead = 0;
  std::int64_t wordsHandedOut = 0;
  std::array<typename Kind::Word, Kind::recordLength * recordsInBuffer> buffer{};
};

// Both groups read from the same unit and so share its position: a group of one kind can follow
// one of the other kind once all records of the first have been read.
struct GroupedFile {
  int unit = 0;
  bool formatted = false;
  Group<IntegerGroups> integers;
  Group<RealGroups> reals;

  template <class Kind>
  Group<Kind>& group() {
    if constexpr (Kind::recordLength == IntegerGroups::recordLength) {
      return integers;
    } else {
      return reals;
    }
  }
};

struct GroupedReader {
  std::vector<GroupedFile> files;
  int messageUnit = 6;
};
GroupedReader reader;

struct Labelled {
  std::string_view label;
  std::int64_t value;
  int width = 8;
};

// " +++ ERROR RETURN FROM BEGIG:", the text right behind it, and the lines below.
void report(std::string_view routine, std::string_view text,
            std::initializer_list<Labelled> lines) {
  std::string record = " +++ ERROR RETURN FROM ";
  record += routine;
  record += ':';
  record += text;
  static_cast<void>(writeLine(reader.messageUnit, record));
  for (const Labelled& line : lines) {
    record = "           ";
    record += line.label;
    if (line.width > 0) record += integerColumns(line.value, line.width);
    static_cast<void>(writeLine(reader.messageUnit, record));
  }
}

GroupedFile* declaredFile(int number) {
  if (number < 1 || number > static_cast<int>(reader.files.size())) return nullptr;
  return &reader.files[number - 1];
}

std::int64_t declaredFiles() { return static_cast<std::int64_t>(reader.files.size()); }

// Fills the buffer from position `start` on with the next records of the group.
template <class Kind>
int readRecords(GroupedFile& file, int start, std::int64_t words) {
  Group<Kind>& group = file.group<Kind>();
  // start and words must be multiples of the record length, or the last subspan could reach past
  // the buffer. With 0 words nothing is read.
  for (std::int64_t at = start; at < start + words; at += Kind::recordLength) {
    const auto record = std::span(group.buffer).subspan(at, Kind::recordLength);
    int status = ioSuccess;
    if (file.formatted) {
      std::string line;
      status = readLine(file.unit, line);
      // A line may be shorter than its fields; padded to 80 characters, it has a substring for
      // each of them.
      line.resize(Kind::recordLength * Kind::fieldWidth, ' ');
      for (std::size_t i = 0; i < record.size() && status == ioSuccess; ++i) {
        status = Kind::readField(
            std::string_view(line).substr(i * Kind::fieldWidth, Kind::fieldWidth), record[i]);
      }
    } else {
      status = readRecord(file.unit, std::as_writable_bytes(record));
    }
    if (status != ioSuccess) return status;
    group.wordsRead += Kind::recordLength;
  }
  return ioSuccess;
}

// What follows a failed read would be taken for other words: the group cannot be read on.
template <class Kind>
void reportFailedRead(std::string_view routine, int number, GroupedFile& file, int status) {
  file.group<Kind>().headerRead = false;
  std::string reason;
  IOSTXT(status == ioEndOfFile ? 24 : status, reason);
  report(routine, " ",
         {{"GROUP CANNOT BE READ.", 0, 0},
          {reason, 0, 0},
          {"FOR FILE NUMBER (INTERNAL) :", number},
          {"FORTRAN UNIT NUMBER        :", file.unit}});
}

template <class Kind>
int beginGroup(int number) {
  GroupedFile* file = declaredFile(number);
  if (file == nullptr) {
    report(Kind::BEGIN, " ILLEGAL FILE NUMBER:" + integerColumns(number, 8), {});
    return -2;
  }
  // Forgets the last group of this kind only. The file is not moved: the next header is taken from
  // the record where reading stopped.
  file->group<Kind>() = {};
  file->group<Kind>().begun = true;
  return 0;
}

template <class Kind>
int readHeader(int number, int& groupNumber, int& length) {
  GroupedFile* file = declaredFile(number);
  if (file == nullptr) {
    report(Kind::HEADER, " ILLEGAL FILE NO.:" + integerColumns(number, 8),
           {{"MAX ALLOWED : ", declaredFiles()}});
    return -2;
  }
  Group<Kind>& group = file->group<Kind>();
  if (!group.begun) {
    report(Kind::HEADER, " NOT CALLED " + std::string(Kind::BEGIN),
           {{"FOR FILE NUMBER (INTERNAL) :", number, 6},
            {"FORTRAN UNIT               :", file->unit, 6}});
    return -1;
  }

  // The counters have to start from 0 for the new group. begun is put back at once, so a header
  // can be asked for again without another begin.
  group = {};
  group.begun = true;
  if (const int status = readRecords<Kind>(*file, 0, Kind::recordLength); status != ioSuccess) {
    reportFailedRead<Kind>(Kind::HEADER, number, *file, status);
    return -4;
  }
  const std::int64_t found = Kind::whole(group.buffer[0]);
  group.length = Kind::whole(group.buffer[1]);
  // The two header words count, so a length below 2 is impossible. The check also keeps further
  // from becoming negative.
  if (group.length < 2) {
    report(Kind::HEADER, " ",
           {{"ILLEGAL GROUP LENGTH       :", group.length},
            {"FOR FILE NUMBER (INTERNAL) :", number},
            {"FORTRAN UNIT NUMBER        :", file->unit}});
    return -5;
  }
  // Rounded up to whole records: 10 integers take (10 + 7) / 8 * 8 = 16 words in the file.
  group.fileLength =
      (group.length + Kind::recordLength - 1) / Kind::recordLength * Kind::recordLength;
  const std::int64_t bufferLength = static_cast<std::int64_t>(group.buffer.size());
  // For 1000 integers this is min(1000, 800) - 8 = 792; for 8 or fewer it is 0 and no record is
  // read.
  const std::int64_t further = std::min(group.fileLength, bufferLength) - Kind::recordLength;
  if (const int status = readRecords<Kind>(*file, Kind::recordLength, further);
      status != ioSuccess) {
    reportFailedRead<Kind>(Kind::HEADER, number, *file, status);
    return -4;
  }
  group.headerRead = true;
  group.wordsHandedOut = 2;

  // groupNumber brings the wanted number in and takes the found one out, so it is saved before it
  // is overwritten.
  const int wanted = groupNumber;
  groupNumber = static_cast<int>(found);
  length = static_cast<int>(group.length);
  if (wanted == -1 || wanted == groupNumber) return 0;
  // headerRead is set by now: despite the -3 the caller can read the group that was found.
  for (int i = 0; i < 2; ++i) static_cast<void>(writeLine(reader.messageUnit, " "));
  report(Kind::HEADER, " ",
         {{"   GROUP NOT FOUND :", wanted, 5},
          {"   GROUP FOUND WAS :", groupNumber, 5},
          {"   FOR FILE NUMBER (INTERNAL) :", number, 6},
          {"   FORTRAN UNIT               :", file->unit, 6}});
  return -3;
}

template <class Kind>
int readWords(int number, std::span<typename Kind::Word> values, int count) {
  GroupedFile* file = declaredFile(number);
  if (file == nullptr) {
    report(Kind::WORDS, " ILLEGAL FILE NUMBER:" + integerColumns(number, 8),
           {{"MAX ALLOWED :", declaredFiles()}});
    return -2;
  }
  Group<Kind>& group = file->group<Kind>();
  // Set before the checks, so that endGroup does not complain of a missing call when one was
  // refused.
  group.wordsAsked = true;
  if (!group.headerRead) {
    report(
        Kind::WORDS, " NOT CALLED " + std::string(Kind::HEADER),
        {{"FOR FILE NUMBER (INTERNAL) :", number}, {"FORTRAN UNIT NUMBER        :", file->unit}});
    return -1;
  }
  if (count < 1 || static_cast<std::size_t>(count) > values.size()) {
    report(Kind::WORDS, " ",
           {{"ILLEGAL NUMBER OF VALUES TO TRANSFER:", count},
            {"FOR FILE NUMBER (INTERNAL) :", number},
            {"FORTRAN UNIT NUMBER        :", file->unit}});
    return -3;
  }
  // Measured to the end of the last record, not to length: a group of 10 integers lets 16 - 2 = 14
  // words be read.
  const std::int64_t wordsLeft = group.fileLength - group.wordsHandedOut;
  if (count > wordsLeft) {
    report(Kind::WORDS, " ",
           {{"ATTEMPT TO READ BEYOND GROUP LIMIT.", 0, 0},
            {"FOR FILE NUMBER (INTERNAL) :", number},
            {"FORTRAN UNIT NUMBER        :", file->unit},
            {"NO. OF WORDS TO READ       :", count},
            {"NO OF WORDS LEFT IN GROUP  :", wordsLeft}});
    return -4;
  }

  const std::int64_t bufferLength = static_cast<std::int64_t>(group.buffer.size());
  for (typename Kind::Word& value : values.first(count)) {
    if (group.wordsHandedOut == group.wordsRead) {
      // Stops at the group's own records: of 1000 integers, 800 came with the header and 200 are
      // left for this refill.
      const std::int64_t next = std::min(bufferLength, group.fileLength - group.wordsRead);
      if (const int status = readRecords<Kind>(*file, 0, next); status != ioSuccess) {
        reportFailedRead<Kind>(Kind::WORDS, number, *file, status);
        return -5;
      }
    }
    // A refill starts when a multiple of the buffer size has been handed out, so word 800 is at
    // position 0 again.
    value = group.buffer[group.wordsHandedOut++ % bufferLength];
  }
  return 0;
}

template <class Kind>
int endGroup(int number) {
  GroupedFile* file = declaredFile(number);
  if (file == nullptr) {
    report(Kind::END, " ILLEGAL FILE NUMBER:" + integerColumns(number, 8), {});
    return -2;
  }
  Group<Kind>& group = file->group<Kind>();
  int status = 0;
  // A group of length 2 has no data, so it may end without any words being asked for.
  if (!group.wordsAsked && group.length >= 3) {
    report(Kind::END, " NOT CALLED " + std::string(Kind::WORDS) + '.',
           {{"FILE NUMBER (INTERNAL)  :", number}, {"FORTRAN UNIT NUMBER     :", file->unit}});
    status = -1;
  }
  // Has to match exactly: words left over and padding taken beyond length both count as
  // incomplete.
  if (group.headerRead && group.wordsHandedOut == group.length) {
    group = {};
    return status;
  }
  report(Kind::END, "",
         {{"INCOMPLETE READING FROM FILE.", 0, 0},
          {"FILE NUMBER (INTERNAL)  :", number},
          {"FORTRAN UNIT NUMBER     :", file->unit},
          {"NUMBER OF WORDS MISSING :", group.wordsHandedOut - group.length}});
  static_cast<void>(writeLine(reader.messageUnit, " "));
  // The group keeps its state, so the caller may read the rest and end it again.
  return -2;
}

}  // namespace

int INIGET(std::span<const int> UNITS, const std::vector<bool>& FORMATTED, int MESSAGEUNIT) {
  if (UNITS.empty() || UNITS.size() > mostFiles || FORMATTED.size() < UNITS.size()) {
    static_cast<void>(writeLine(
        MESSAGEUNIT,
        " +++ ERROR RETURN FROM INIGET : ILLEGAL NUMBER OF            UNITS TO INITIALIZE :" +
            integerColumns(static_cast<std::int64_t>(UNITS.size()), 6) +
            "           MAX ALLOWED IS      :" + integerColumns(mostFiles, 6)));
    return -1;
  }
  reader.messageUnit = MESSAGEUNIT;
  // Drops all progress in files declared before. Units are only noted here and must be open before
  // the first header is read.
  reader.files.assign(UNITS.size(), {});
  for (std::size_t i = 0; i < UNITS.size(); ++i) {
    reader.files[i].unit = UNITS[i];
    reader.files[i].formatted = FORMATTED[i];
  }
  return 0;
}

// The integer and real states of a file are separate, so BEGIG does not prepare it for GETRGL.
int BEGIG(int FILE) { return beginGroup<IntegerGroups>(FILE); }
int GETIGL(int FILE, int& GROUP, int& LENGTH) {
  return readHeader<IntegerGroups>(FILE, GROUP, LENGTH);
}
int GETIG(int FILE, std::span<int> VALUES, int COUNT) {
  return readWords<IntegerGroups>(FILE, VALUES, COUNT);
}
int ENDIG(int FILE) { return endGroup<IntegerGroups>(FILE); }

int BEGRG(int FILE) { return beginGroup<RealGroups>(FILE); }
int GETRGL(int FILE, int& GROUP, int& LENGTH) {
  return readHeader<RealGroups>(FILE, GROUP, LENGTH);
}
int GETRG(int FILE, std::span<float> VALUES, int COUNT) {
  return readWords<RealGroups>(FILE, VALUES, COUNT);
}
int ENDRG(int FILE) { return endGroup<RealGroups>(FILE); }

}  // namespace quandel
