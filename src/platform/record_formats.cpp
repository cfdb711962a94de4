// Writing under format descriptions such as "(5X,A,I6/1X,1P,4E16.8)": parsed once, then run over
// the items.
#include <algorithm>

#include "platform/format_description.h"
#include "platform/io_status.h"
#include "platform/number_editing.h"

namespace quandel {
namespace {

// Turns a list of items into text records by walking a parsed format. editRecords parses the
// format, gives the edits to a FormatRun and hands over its records once the run has succeeded, so
// a failed call leaves the caller's vector as it was. Within a run, pass walks a list of edits,
// apply carries out one and calls pass again for a group, and writeItem puts an item into the
// columns it gets from columns(). Column, scale factor and the unfinished record are shared state
// that outlasts a single pass.
bool takesItem(const FormatEdit& edit) {
  return std::string_view("IFEDGLA").find(edit.kind) != std::string_view::npos;
}

class FormatRun {
 public:
  explicit FormatRun(std::span<const EditItem> items) : items_(items) {}

  int run(std::span<const FormatEdit> format) {
    std::span<const FormatEdit> rest = format;
    for (;;) {
      // A pass that takes no item while some are left would repeat forever. With "(I3,(1X))" and
      // two items, the second pass runs over (1X) alone, next_ stays 1, and the run ends with
      // ioFormatLoop.
      const std::size_t before = next_;
      if (!pass(rest)) break;
      if (next_ == items_.size()) break;
      if (next_ == before) return ioFormatLoop;
      // More items than the format takes: a new record, and on from the last group.
      endRecord();
      // Groups inside groups are not looked at. If the group is the second of three edits, the
      // reverse distance is 1, and last(2) keeps the group, with its repeat count, and what
      // follows it.
      const auto lastGroup = std::find_if(format.rbegin(), format.rend(),
                                          [](const FormatEdit& edit) { return edit.kind == '('; });
      if (lastGroup != format.rend()) rest = format.last(lastGroup - format.rbegin() + 1);
    }
    if (status_ == ioSuccess) endRecord();
    return status_;
  }

  std::vector<std::string>& records() { return records_; }

 private:
  // False when the run ends here: no item is left, or one is of the wrong type.
  bool pass(std::span<const FormatEdit> edits) {
    for (const FormatEdit& edit : edits)
      for (int i = 0; i < edit.repeat; ++i)
        if (!apply(edit)) return false;
    return true;
  }

  bool apply(const FormatEdit& edit) {
    if (takesItem(edit)) {
      // Running out of items leaves status_ at ioSuccess, so run still closes the record begun.
      if (next_ == items_.size()) return false;
      if (!writeItem(edit, items_[next_])) {
        status_ = ioFormatMismatch;
        return false;
      }
      ++next_;
      return true;
    }
    switch (edit.kind) {
      case '(':
        return pass(edit.group);
      case '/':
        endRecord();
        return true;
      case ':':
        return next_ < items_.size();
      case '\'':
        std::ranges::copy(edit.text, columns(edit.text.size()).begin());
        return true;
      case 'P':
        scale_ = edit.width;
        return true;
      case 'X':
        // Moves without writing: blanks appear when a later edit writes behind the gap, so
        // "(A,5X)" with "a" gives just "a".
        column_ += static_cast<std::size_t>(edit.width);
        return true;
      default:  // T
        // Columns count from 1, so T3 sets column_ to 2. The record is not shortened, and later
        // edits overwrite what stands there.
        column_ = static_cast<std::size_t>(edit.width) - 1;
        return true;
    }
  }

  bool writeItem(const FormatEdit& edit, const EditItem& item) {
    const std::size_t width = static_cast<std::size_t>(edit.width);
    const bool general = edit.kind == 'G';
    if (const auto* text = std::get_if<std::string>(&item)) {
      if (edit.kind != 'A' && !general) return false;
      std::span<char> field = columns(width > 0 ? width : text->size());
      const std::size_t shown = std::min(field.size(), text->size());
      std::fill(field.begin(), field.end(), ' ');
      // Aligned to the right: "abc" in five columns becomes "  abc", while "xyz" in two keeps its
      // beginning, "xy".
      std::copy_n(text->begin(), shown, field.end() - shown);
      return true;
    }
    if (const auto* whole = std::get_if<std::int64_t>(&item)) {
      if (edit.kind != 'I' && !general) return false;
      std::span<char> field = columns(width);
      if (edit.digits == 0 && *whole == 0 && !general)
        std::fill(field.begin(), field.end(), ' ');  // Iw.0 shows no zero
      else
        editInteger(field, *whole, general ? 0 : edit.digits);
      return true;
    }
    if (const auto* logical = std::get_if<bool>(&item)) {
      if (edit.kind != 'L' && !general) return false;
      editLogical(columns(width), *logical);
      return true;
    }
    if (edit.exponentDigits != 0) return false;  // only for reading
    const double value = std::get<double>(item);
    switch (edit.kind) {
      case 'F':
        editFixed(columns(width), value, edit.digits, scale_);
        return true;
      case 'G':
        editGeneral(columns(width), value, edit.digits, scale_);
        return true;
      case 'E':
      case 'D': {
        std::span<char> field = columns(width);
        editExponent(field, value, edit.digits, scale_);
        if (edit.kind == 'D') std::replace(field.begin(), field.end(), 'E', 'D');
        return true;
      }
      default:
        return false;
    }
  }

  // The next columns of the record, which is lengthened with blanks when it ends before them.
  std::span<char> columns(std::size_t width) {
    // Resizing may move the text, so a field is good only until the next call.
    if (record_.size() < column_ + width) record_.resize(column_ + width, ' ');
    std::span<char> field = std::span<char>(record_).subspan(column_, width);
    column_ += width;
    return field;
  }

  void endRecord() {
    records_.push_back(std::move(record_));
    // A moved-from string has no promised content. scale_ is left alone here because it holds for
    // later records too.
    record_.clear();
    column_ = 0;
  }

  std::span<const EditItem> items_;
  std::size_t next_ = 0;
  int scale_ = 0;
  int status_ = ioSuccess;
  std::string record_;
  std::size_t column_ = 0;
  std::vector<std::string> records_;
};

}  // namespace

int editRecords(std::string_view format, std::span<const EditItem> items,
                std::vector<std::string>& records) {
  std::vector<FormatEdit> edits;
  if (!parseFormat(format, edits)) return ioFormatSyntax;
  FormatRun run(items);
  const int status = run.run(edits);
  if (status != ioSuccess) return status;
  for (std::string& record : run.records()) records.push_back(std::move(record));
  return ioSuccess;
}

}  // namespace quandel
