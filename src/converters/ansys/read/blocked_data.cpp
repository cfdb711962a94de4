/*
 * Reads the blocks of an ANSYS file: a head, a format (layers have none) and lines with data.
 * ANSBLK picks a reader by the command; this checks the head, pulls lines from a Block and puts
 * what it builds into the stores. The Block alone moves the file and decides where the data end.
 * When a line is refused the rest of the block is passed over, so that the parser does not take
 * data for commands. Nodes and elements end at a mark, the others after the announced number of
 * items.
 */
#include "converters/ansys/read/blocked_data.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "cmdinput/interrupt_check.h"
#include "converters/ansys/component_store.h"
#include "converters/ansys/element_store.h"
#include "converters/ansys/node_store.h"
#include "converters/ansys/read/command_replies.h"
#include "converters/ansys/read/property_commands.h"
#include "converters/ansys/real_constant_store.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"
#include "platform/record_files.h"

namespace quandel {

namespace {

// Letters begin a command, numbers data. A number too wide for its columns may be a row of "*".
bool beginsCommand(std::string_view text) {
  const auto isLetter = [](char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); };
  // The text must not be empty. "*GET" is a command, "*****" is data.
  const char first = text.front();
  return isLetter(first) || first == '/' || first == '_' ||
         (first == '*' && text.size() > 1 && isLetter(text[1]));
}

// "UX   12  0.5": labels in columns, as blocks of supports may have them. Fields of a command have
// commas between them.
bool hasColumns(std::string_view text) {
  // The text must have passed beginsCommand, which keeps this first part from being empty.
  // "D,12,UX" has no blank before its comma and stays a command.
  const std::string_view first = trimmedBoth(text.substr(0, text.find_first_of(",!")));
  return first.front() != '/' && first.front() != '*' && first.find(' ') != first.npos;
}

// The line "N,R5.3,LOC,-1" behind the nodes.
bool closesNodes(std::string_view line, AnsysFields& fields) {
  fields.split(line.substr(0, line.find('!')));
  AnsysNumbers numbers(fields);
  return fields[1] == "N" && numbers.integer(4) == -1;
}

// The lines of one block. What ends it is a step of its own: a mark, the number of its items, or
// the next command, which is left for the parser.
class Block {
 public:
  // next() leaves reading once and does not return to it, so further calls read nothing. brokenOff
  // means that a message has been given.
  enum End { reading, atMark, atCommand, brokenOff, interrupted };

  Block(int unit, std::string_view command, bool hasEndMark)
      : unit_(unit), command_(command), hasEndMark_(hasEndMark) {}

  const std::string& line() const { return line_; }
  End end() const { return end_; }
  std::string_view command() const { return command_; }

  bool next();  // the next line with data; false: the block has ended
  void mayHaveLabels() { hasLabels_ = true; }
  bool readFormat(CardFormat& format);
  // The block is given up: the file then stands behind its data. All answer commandError.
  int skip();
  int refuseHeader(std::string_view text) {
    say(asError, text);
    return skip();
  }
  // Fewer data came than were announced.
  int endTooEarly() const {
    // An interruption is no error, and a broken file has been told already; what is left is a mark
    // or a command in place of data.
    if (end_ == interrupted) return 0;
    if (end_ != brokenOff) say(asError, "Data of $$$$$$$$ are not complete", command_);
    return commandError;
  }
  int refuseLine(int status) {
    // The message comes first, as skip() replaces the line that it quotes.
    tellLine("ERROR in internal file READ = $$$$$$$$", status);
    return skip();
  }

 private:
  void tellLine(std::string_view text, int status) const {
    say(asError, {text, "when reading line:", "{}"}, status, line_);
  }

  int unit_;
  std::string_view command_;
  bool hasEndMark_, hasLabels_ = false;
  std::string line_, before_;
  AnsysFields fields_;
  End end_ = reading;
};

bool Block::next() {
  while (end_ == reading) {
    if (TRMNAT()) {
      end_ = interrupted;
      break;
    }
    // The last line is kept while the next one is read. When that fails it is put back, so that
    // the message shows where the file broke off.
    std::swap(before_, line_);
    if (const int status = readLine(unit_, line_); status != ioSuccess) {
      std::swap(before_, line_);
      tellLine("ERROR in external file READ = $$$$$$$$", status);
      end_ = brokenOff;
      break;
    }
    const std::string_view text = trimmedBoth(line_);
    if (text.empty() || text.front() == '!') continue;
    // The mark is -1 alone or before a blank; -12 and -1.5 are data.
    if (hasEndMark_ && text.starts_with("-1") && (text.size() == 2 || text[2] == ' ')) {
      end_ = atMark;
    } else if (beginsCommand(text) && !(hasLabels_ && hasColumns(text))) {
      // The closing N command belongs to the block and is used up. Another command is put back by
      // one record, so that the parser still finds it.
      end_ = hasEndMark_ && closesNodes(text, fields_) ? atMark : atCommand;
      if (end_ == atCommand && backspaceUnit(unit_) != ioSuccess) {
        tellLine("ERROR in external file READ = $$$$$$$$", ioBackspaceError);
        end_ = brokenOff;
      }
    } else {
      return true;
    }
  }
  return false;
}

int Block::skip() {
  while (next()) {
  }
  return commandError;
}

bool Block::readFormat(CardFormat& format) {
  // The format is the next line that is neither empty nor a comment. A false answer has been told,
  // except for an interruption.
  if (!next()) {
    (void)endTooEarly();
    return false;
  }
  if (format.parse(trimmedBoth(line_.substr(0, line_.find('!'))))) return true;
  (void)refuseLine(ioFormatSyntax);
  return false;
}

std::size_t fieldsOfFirstLine(const CardFormat& format) {
  return std::ranges::count(format.fields(), 0, &CardFormat::Field::line);
}

// What the head of a block announces, and what came.
class BlockItems {
 public:
  explicit BlockItems(const AnsysFields& fields) {
    constexpr int highestField = 4, countField = 5;
    AnsysNumbers numbers(fields);
    highestOrCount_ = numbers.integer(highestField);
    count_ = numbers.integer(countField);
  }
  void add(int number) {
    ++read_;
    highest_ = std::max(highest_, number);
  }
  int read() const { return read_; }
  int announced() const { return count_ > 0 ? count_ : highestOrCount_; }
  // One number alone may also be the highest one of an item.
  bool areMissing() const {
    // With 900 in field 4 and no count, 300 items up to number 900 are complete, as 900 was the
    // highest number. With 300 there, 299 items up to 299 are not.
    return read_ < announced() && (count_ > 0 || highest_ < highestOrCount_);
  }
  bool areAll() const { return announced() > 0 && !areMissing(); }

 private:
  int highestOrCount_ = 0, count_ = 0, read_ = 0, highest_ = 0;
};

// How a block ended whose mark should have come: an interrupted one is no error of its command, nor
// is one without its mark that has all items.
int endOfMarkedBlock(const Block& block, const BlockItems& items, std::string_view unexpected) {
  // Only a block that came to a mark or a command is judged by its count; an interrupted one falls
  // through to 0.
  const bool isCounted = block.end() == Block::atMark || block.end() == Block::atCommand;
  if (isCounted && items.areMissing()) {
    say(asLost(0, asError), "Data of {} are not complete: it has {} of {}.", block.command(),
        items.read(), items.announced());
    return commandError;
  }
  if (block.end() == Block::brokenOff) return commandError;
  // Nothing is missing at this point, so areAll() fails only when the head announced no number.
  // Without that and without a mark, the end is uncertain and gets a warning.
  if (block.end() != Block::atCommand || items.areAll()) return 0;
  say(asHarmless, unexpected);
  return commandWarning;
}

// Only blocks with the key word SOLID have the fields that are known here.
bool hasSolidHeader(const AnsysFields& fields, int& fieldCount) {
  AnsysNumbers numbers(fields);
  fieldCount = numbers.integer(2);
  if (fields[3] != "SOLID") say(asError, "Only blocks with SOLID are read: CDWRITE writes them.");
  return fields[3] == "SOLID" && numbers.legal && fieldCount >= 0;
}

// --- nodes --------------------------------------------------------------------------------------

int readNodes(int unit, const AnsysFields& fields) {
  Block block(unit, fields[1], true);
  int fieldCount = 0;
  if (!hasSolidHeader(fields, fieldCount)) return block.refuseHeader("Error in NBLOCK");
  CardFormat format;
  if (!block.readFormat(format)) return commandError;
  BlockItems items(fields);
  while (block.next()) {
    FormattedFields card(format, block.line());
    AnsysNode node;
    node.number = card.integer();
    items.add(node.number);
    for (int& value : node.solidModel) value = card.integer();
    // All that the line has: rotation angles may stand behind the announced fields.
    std::array<double, 3> place{};
    for (double& value : place) {
      // Fields that the line is too short for stay 0. Places are read in double precision, for
      // setPlace to split.
      if (!card.needsLine()) value = card.exactReal();
    }
    setPlace(node, place);
    for (float& value : node.angles) {
      if (!card.needsLine()) value = card.real();
    }
    if (card.status() != ioSuccess || node.number < 1) {
      return block.refuseLine(card.status() != ioSuccess ? card.status() : int{ioInputConversion});
    }
    if (const int status = UNBREC(node); status != 0) return status;
  }
  return endOfMarkedBlock(block, items, "Unexpected terminations of node-block");
}

// --- elements -----------------------------------------------------------------------------------

constexpr std::size_t attributeCount = 11;
constexpr std::size_t nodeCountItem = 8;  // from 0

// Reads the lines on which the nodes of a large element go on.
void passFurtherNodes(Block& block, std::size_t items, int announced) {
  // With 19 items on a line and 20 nodes, 11 + 20 = 31 items are needed: the first line has 19,
  // and one more makes 38 and ends the loop.
  const std::size_t all = attributeCount + std::max(announced, 0);
  for (std::size_t read = items; read < all && block.next(); read += items) {
  }
}

int putElement(const AnsysElement& element) {
  AnsysElement* const stored = GEBREC(element.number);
  // An element with too many nodes goes to PEBREC even when its number is stored, so that it does
  // not replace the stored one here.
  const bool isRefused = element.nodeCount > AnsysElement::maximumNodes;
  if (stored == nullptr || isRefused) return PEBREC(element);
  *stored = element;
  ANSCOM.lastElement = element.number;
  return 0;
}

int readElements(int unit, const AnsysFields& fields) {
  constexpr int usualFieldCount = 19;
  Block block(unit, fields[1], true);
  int fieldCount = 0;
  if (!hasSolidHeader(fields, fieldCount)) return block.refuseHeader("Error in EBLOCK");
  if (fieldCount == 0) fieldCount = usualFieldCount;
  CardFormat format;
  if (!block.readFormat(format)) return commandError;
  // The smaller count is taken, so that an element's items stay within the first line of the
  // format: 19 announced with (15i9) give 15.
  std::vector<int> items(std::min<std::size_t>(fieldCount, fieldsOfFirstLine(format)));
  // At least one node field must follow the 11 attributes; the span of nodes and the ninth item
  // below rely on it.
  if (items.size() <= attributeCount) return block.refuseHeader("Error in EBLOCK");

  int result = 0;
  BlockItems elements(fields);
  while (block.next()) {
    FormattedFields card(format, block.line());
    for (int& item : items) item = card.integer();
    if (card.status() != ioSuccess) return block.refuseLine(card.status());
    AnsysElement element;
    element.setAttributes(std::span(items).first(attributeCount));
    elements.add(element.number);
    const auto nodes = std::span(items).subspan(attributeCount);
    for (std::size_t i = 0; i < nodes.size(); ++i) {
      if (nodes[i] <= 0) continue;
      // The count is the place of the last node given: 5, 6, 0, 8 make 4. Places beyond the array
      // are counted but not stored.
      element.nodeCount = i + 1;
      if (i < element.nodes.size()) element.nodes[i] = nodes[i];
    }
    // More nodes than the first line holds go on below. Those lines have to be used up here, or
    // they would be read as elements; their nodes are not stored.
    if (const int announced = items[nodeCountItem]; announced > static_cast<int>(nodes.size())) {
      element.nodeCount = announced;
      passFurtherNodes(block, items.size(), announced);
    }
    const int status = putElement(element);
    // Lack of memory ends the reading. Another refusal is remembered while the next elements are
    // still read, and it outranks the way the block ends.
    if (status == outOfMemory) return status;
    if (status != 0) result = commandError;
  }
  const int end = endOfMarkedBlock(block, elements, "Unexpected terminations of element-block");
  return result != 0 ? result : end;
}

// --- real constants -----------------------------------------------------------------------------

int readSets(int unit, const AnsysFields& fields) {
  Block block(unit, fields[1], false);
  AnsysNumbers numbers(fields);
  // No mark is expected: the number of sets ends the block, and with 0 sets only the two formats
  // are read.
  const int sets = numbers.integer(2);
  if (fields.filled() < 5 || !numbers.legal) {
    say(asError, "Error in $$$$$$$$ header", fields[1]);
    return block.skip();
  }
  CardFormat firstFormat, nextFormat;
  // The first format is for the line that begins a set, the second for the lines that go on with
  // its values, and they stand in this order.
  if (!block.readFormat(firstFormat) || !block.readFormat(nextFormat)) return commandError;
  for (int i = 0; i < sets; ++i) {
    if (!block.next()) return block.endTooEarly();
    FormattedFields first(firstFormat, block.line());
    RealConstantSet set;
    set.number = first.integer();
    set.kind = readRealConstants;
    set.code = readSetCode;
    const int announced = first.integer();
    int status = first.status();
    if (status == ioSuccess && announced < 0) status = ioInputConversion;
    // A negative count is refused through the status; the 0 keeps it from turning into a huge
    // size.
    const std::size_t count = std::max(announced, 0);
    while (status == ioSuccess && set.values.size() < count && !first.needsLine()) {
      set.values.push_back(first.real());
      status = first.status();
    }
    // With six values on the first line and seven on each next one, 14 values need two lines more:
    // 6 + 7 + 1.
    while (status == ioSuccess && set.values.size() < count) {
      if (!block.next()) return block.endTooEarly();
      FormattedFields next(nextFormat, block.line());
      while (set.values.size() < count && !next.needsLine()) set.values.push_back(next.real());
      status = next.status();
    }
    if (status != ioSuccess) return block.refuseLine(status);
    // A set is stored when it is complete, so a refused line leaves no part of it behind.
    if (status = URCREC(std::move(set)); status != 0) return status;
  }
  return 0;
}

// --- components ---------------------------------------------------------------------------------

int readComponent(int unit, const AnsysFields& fields) {
  Block block(unit, fields[1], false);
  AnsysNumbers numbers(fields);
  const int count = numbers.integer(4);
  const std::string_view kind = fields[3].substr(0, 4);
  if (fields.filled() < 4 || !numbers.legal || count < 0 || (kind != "NODE" && kind != "ELEM")) {
    say(asError, "Error in $$$$$$$$ header", fields[1]);
    return block.skip();
  }
  CardFormat format;
  if (!block.readFormat(format)) return commandError;
  AnsysComponent component{std::string(fields[2]), std::string(kind), {}};
  // 13 members at 8 to a line take two lines, and the inner loop stops after 5 on the second. A
  // count of 0 reads no line but still records the component.
  while (component.members.size() < static_cast<std::size_t>(count)) {
    if (!block.next()) return block.endTooEarly();
    FormattedFields card(format, block.line());
    while (component.members.size() < static_cast<std::size_t>(count) && !card.needsLine()) {
      component.members.push_back(card.integer());
    }
    if (card.status() != ioSuccess) return block.refuseLine(card.status());
  }
  return PCMREC(std::move(component));
}

// --- layers of shells ---------------------------------------------------------------------------

int readLayers(int unit, const AnsysFields& firstFields) {
  Block block(unit, firstFields[1], false);
  RealConstantSet* const section = currentSection("ANSBLK");
  if (section == nullptr) return block.skip();
  if (section->code != sectionOfShell) {  // cells of a beam section, which SECTYPE refused
    (void)block.skip();
    return 0;
  }
  AnsysNumbers announced(firstFields);
  const int layers = announced.integer(2);
  if (!announced.legal || layers < 1) return block.refuseHeader("Error in SECBLOCK");
  AnsysFields fields;
  for (int i = 0; i < layers; ++i) {
    if (!block.next()) return block.endTooEarly();
    std::string line(trimmedBoth(block.line()));
    if (line.find(',') == line.npos) {
      const auto areBlanks = [](char a, char b) { return a == ' ' && b == ' '; };
      // Runs of blanks become one comma: "0.5   1  45" is split as "0.5,1,45". A line that has
      // commas is left as it is.
      line.erase(std::unique(line.begin(), line.end(), areBlanks), line.end());
      std::ranges::replace(line, ' ', ',');
    }
    fields.split(line);
    AnsysNumbers numbers(fields);
    // Layers go straight into the current section, so those before a refused line stay in it.
    if (!addLayer(*section, numbers, 1)) return block.refuseLine(ioInputConversion);
  }
  return 0;
}

}  // namespace

void passBlock(int unit, std::string_view command) {
  Block block(unit, command, false);
  // Lines such as "UX   12  0.5" count as data here, so the skipping does not stop at the first
  // label. The command that ends the block is put back.
  block.mayHaveLabels();
  (void)block.skip();
}

int ANSBLK(int UNIT, const AnsysFields& FIELDS) {
  const std::string_view command = FIELDS[1];
  // Holds for an unknown command, whose lines are not passed over here.
  int status = commandError;
  if (command == "NBLOCK") {
    status = readNodes(UNIT, FIELDS);
  } else if (command == "EBLOCK") {
    status = readElements(UNIT, FIELDS);
  } else if (command == "RLBLOCK") {
    status = readSets(UNIT, FIELDS);
  } else if (command == "CMBLOCK") {
    status = readComponent(UNIT, FIELDS);
  } else if (command == "SECBLOCK") {
    status = readLayers(UNIT, FIELDS);
  } else {
    say(asText, "UNKNOW BLOCK FOUND !!!");
  }
  if (status == outOfMemory) say(asError, "ERROR status detected = $$$$$$$$", status);
  return status;
}

}  // namespace quandel
