/*
 * Builds the short names of superelement files and finds the letter again in longer names.
 */
#include "kiftool/superelement_files.h"

#include "foundation/text/text_fields.h"

namespace quandel {
namespace {

constexpr char letterOf(FileOf what) { return static_cast<char>(what); }

}  // namespace

std::string superelementFile(FileOf what, int type, int reference) {
  // Only results below the top carry the hierarchy reference.
  const bool isTop = reference == topSuperelement || what != FileOf::Results;
  return letterOf(what) + std::to_string(type) + (isTop ? "" : "H" + std::to_string(reference));
}

int KIFRNM(int IHREF, int ISELTY, int LENGTH, std::string& NAME) {
  NAME.clear();
  if (IHREF < 1) return -2;
  if (ISELTY < 1) return -3;
  std::string name = superelementFile(FileOf::Results, ISELTY, IHREF);
  // With three characters R12H3 shrinks to H3. The top has no such short form, so a name too long
  // for it gives -1.
  if (std::ssize(name) > LENGTH && IHREF != topSuperelement) name = "H" + std::to_string(IHREF);
  if (std::ssize(name) > LENGTH) return -1;
  NAME = name;
  return 0;
}

std::size_t placeOfLetter(FileOf what, std::string_view name) {
  // In SHIP-T7 the last character that is no digit is the T; a digit must follow it.
  const std::size_t at = name.find_last_not_of("0123456789");
  const bool isThere = at != name.npos && at + 1 < name.size();
  return isThere && upperCase(name.substr(at, 1)).front() == letterOf(what) ? at : name.npos;
}

std::string loadFileOf(std::string_view model) {
  // T7-NEW ends in a letter, so the search from the end would miss its T.
  const bool beginsWithLetter = model.size() > 1 && (model[0] == 'T' || model[0] == 't');
  const std::size_t at = beginsWithLetter ? 0 : placeOfLetter(FileOf::Model, model);
  if (at == model.npos) return {};
  std::string name(model);
  name[at] = letterOf(FileOf::Loads);
  return name;
}

}  // namespace quandel
