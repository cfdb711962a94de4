// The frame of SVG documents, and the writers of numbers, colours and characters.
#include <algorithm>
#include <cstddef>

#include "foundation/utility/replaced_files.h"
#include "graphics/drivers/contract/number_formats.h"
#include "graphics/drivers/contract/output_handles.h"
#include "graphics/drivers/svg/svg_state.h"
#include "platform/byte_files.h"
#include "platform/file_names.h"

namespace quandel::svg {
namespace {

void putTitle() {
  SVLITR("<title>");
  for (const char character : SVGSTA.title) {
    if (character == '^') {
      SVGSTA.output.endLine();
    } else {
      putCharacter(static_cast<unsigned char>(character));
    }
  }
  SVLITR("</title>^");
}

void putHeader() {
  const int right = wholePart(svgSide * static_cast<float>(SVGSTA.width) /
                                  static_cast<float>(std::min(SVGSTA.width, SVGSTA.height)) +
                              0.5F);
  SVLITR(
      "<?xml version=\"1.0\" standalone=\"no\"?>^"
      "<!DOCTYPE svg PUBLIC \"-//W3C//DTD SVG 1.1//EN\"^"
      "  \"http://www.w3.org/Graphics/SVG/1.1/DTD/svg11.dtd\">^"
      "<svg width=\"");
  SVINTG(SVGSTA.width);
  SVLITR("mm\" height=\"");
  SVINTG(SVGSTA.height);
  SVLITR("mm\" version=\"1.1\"^     viewBox=\"0 0 ");
  SVINTG(right);
  SVLITR(" ");
  SVINTG(SVGSTA.top);
  SVLITR("\" preserveAspectRatio=\"none\"^     xmlns=\"http://www.w3.org/2000/svg\">^");
  putTitle();
  if (SVGSTA.background < 0) return;
  SVLITR("<rect x=\"0\" y=\"0\" width=\"");
  SVINTG(right);
  SVLITR("\" height=\"");
  SVINTG(SVGSTA.top);
  SVLITR("\" fill=");
  SVCOLR(SVGSTA.background);
  SVLITR(" />^");
}

const OutputFacts drawing{.command = "DRAWING"};
std::string pagePath() { return whereWritten(SVGSTA.fileName + SVGSTA.extension); }

// What a file loses only when it is closed counts as lost too.
void closeOwnFile() {
  const int handle = SVGSTA.output.handle();
  const bool wasWhole = outputIsOpen(handle);
  SVGSTA.output.stop();
  if (CloseFd(handle) != 0 && wasWhole) LOSTOUTPUT.pending = true;
  noteOutput(pagePath(), drawing);
}

// The last character goes through 0 to 9, A to Z, a to z.
void countUp(std::string& name) {
  const int last = static_cast<unsigned char>(name.back()), next = last + 1;
  if (last >= 128) {  // a part of a letter
    name += '0';
    return;
  }
  name.back() = next > 'z' || next == '/'  ? '0'
                : next > 'Z' && next < 'a' ? 'a'
                : next > '9' && next < 'A' ? 'A'
                                           : static_cast<char>(next);
}

// Behind a file that the caller opened come others named after it, beam-2.svg behind beam.svg:
// names that count up are likely the caller's next ones.
bool leaveCallersFile() {
  const std::string name = nameOfFile(SVGSTA.output.handle());
  if (name.empty()) return false;
  const std::size_t extension = extensionOfFile(name).size() + 1;
  const bool hasOne = extension > 1 && extension < name.size();
  SVGSTA.extension = hasOne ? name.substr(name.size() - extension) : "";
  SVGSTA.callersFile = name.substr(0, name.size() - SVGSTA.extension.size());
  SVGSTA.output.stop();
  return true;
}

// A file holds one document. A pipe takes them one after the other.
void openNextFile() {
  if (!SVGSTA.fileName.empty()) {
    closeOwnFile();
  } else if (!leaveCallersFile()) {
    return;
  }
  if (SVGSTA.callersFile.empty()) {
    countUp(SVGSTA.fileName);
    while (SVGSTA.pages.contains(SVGSTA.fileName)) SVGSTA.fileName += '0';
  } else {
    const std::size_t page = SVGSTA.pages.size() + 2;
    SVGSTA.fileName = SVGSTA.callersFile + "-" + std::to_string(page);
  }
  const int handle = createPage();
  if (handle < 0 || SVGSTA.output.start(handle) != 0) LOSTOUTPUT.pending = true;
}

}  // namespace

int createPage() {
  const std::string name = pagePath();
  // One that is open here, such as a page that the caller draws on, stays as it is.
  if (fileIsInUse(name) || !putAside(name, drawing)) return -1;
  SVGSTA.pages.insert(SVGSTA.fileName);
  return OpenOutFile(name);
}

void SVINTG(int value) { putInteger(SVGSTA.output, value); }

void SVREAL(float value, int most) { putReal(SVGSTA.output, value, most); }

void SVCOLR(int index) {
  constexpr std::string_view digits = "0123456789abcdef";
  const auto [red, green, blue] = SVGSTA.colours[index];
  SVLITR("\"#");
  for (const int part : {red, green, blue}) {
    SVGSTA.output.put(digits[part >> 4]);
    SVGSTA.output.put(digits[part & 15]);
  }
  SVLITR("\"");
}

void SVCREF(int code) {
  SVLITR("&#");
  SVINTG(code);
  SVLITR(";");
}

void putStep(int dx, int dy) {
  SVINTG(dx);
  SVGSTA.output.put(' ');
  SVINTG(-dy);
}

void putPlace(WholePoint point) { putStep(point.x, point.y - SVGSTA.top); }

void SVNEWL(std::size_t limit) {
  if (SVGSTA.output.lineLength() > limit) SVGSTA.output.endLine();
}

void putCharacter(unsigned char code) {
  constexpr unsigned char firstAfterAscii = 128;
  if (code < ' ') code = ' ';
  const bool isMarkup = code == '"' || code == '&' || code == '<' || code == '>';
  if (isMarkup || code >= firstAfterAscii) return SVCREF(code);
  SVGSTA.output.put(static_cast<char>(code));
}

void SVHEAD(int ARGUMENT) {
  const bool isFirst = !SVGSTA.documentIsOpen;
  if (!isFirst) {
    SVGSTA.output.endLine();
    SVLITR("</svg>^");
    SVGSTA.output.flush();
  }
  SVGSTA.documentIsOpen = false;
  if (ARGUMENT == endOfDocument) {
    if (!SVGSTA.output.started()) return;
    return SVGSTA.fileName.empty() ? SVGSTA.output.stop() : closeOwnFile();
  }
  if (!isFirst) openNextFile();
  putHeader();
  SVGSTA.documentIsOpen = true;
  SVGSTA.defined.clear();
}

}  // namespace quandel::svg
