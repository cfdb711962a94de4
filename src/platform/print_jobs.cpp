/*
 * Prints through the system's own commands: lpstat names the default printer, and lp takes the
 * finished file. startPrintJob looks for the desktop module and a printer, creates an empty
 * temporary file and has the module make a page file on it; the PrintJob then owns both the page
 * file and the path. The pages must be finished before lp reads them, so send() comes after all
 * drawing. The destructor removes the temporary file whether or not it was sent. Failures travel
 * as text, in `problem` at the start and in problem() later.
 */
#include "platform/print_jobs.h"

#include <fcntl.h>
#include <langinfo.h>
#include <locale.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <vector>

extern char** environ;

namespace quandel {

namespace {

struct ProgramAnswer {
  int status = -1;  // its exit code; -1 when it could not be started
  std::string text;
};

// Runs a program of the PATH in plain English and takes what it says. No shell is asked: titles and
// names are only words.
ProgramAnswer ask(std::vector<std::string> words) {
  ProgramAnswer answer;
  std::array<int, 2> ends{};
  // Both ends close themselves when the other program starts. Only the copies made by dup2 below
  // stay open there, so the reader meets the end as soon as the program is done with them.
  if (pipe2(ends.data(), O_CLOEXEC) != 0) return answer;
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  // A program that asks a question gets an end of file at once instead of waiting at the terminal.
  posix_spawn_file_actions_addopen(&actions, 0, "/dev/null", O_RDONLY, 0);
  posix_spawn_file_actions_adddup2(&actions, ends[1], 1);
  // Errors share the pipe with the output, so a refusal that lp writes to stderr arrives in the
  // same text.
  posix_spawn_file_actions_adddup2(&actions, ends[1], 2);

  std::vector<char*> arguments, environment;
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  std::string plain = "LC_ALL=C";
  // LC_ALL outranks LANG and the other LC_ variables, so replacing this one is enough for the
  // wording that defaultPrinter searches for. The old entry is left out, as with two of them the
  // wrong one could count.
  for (char** one = environ; *one; ++one)
    if (std::strncmp(*one, "LC_ALL=", 7) != 0) environment.push_back(*one);
  environment.push_back(plain.data());
  environment.push_back(nullptr);

  pid_t process = -1;
  // The error number is the return value here, not errno.
  const int failure =
      posix_spawnp(&process, arguments[0], &actions, nullptr, arguments.data(), environment.data());
  posix_spawn_file_actions_destroy(&actions);
  // This has to come before the reading: while this process keeps the writing end, read() would
  // not report the end.
  close(ends[1]);
  if (failure == 0) {
    std::array<char, 1024> piece;
    // The pipe is emptied before waitpid. A program with more to say than the pipe holds would
    // otherwise block while this one waits for it.
    for (ssize_t got; (got = read(ends[0], piece.data(), piece.size())) > 0;)
      answer.text.append(piece.data(), static_cast<std::size_t>(got));
    // A program ended by a signal leaves the status at -1, so it counts as failed like one that
    // never started.
    int status = 0;
    if (waitpid(process, &status, 0) == process && WIFEXITED(status))
      answer.status = WEXITSTATUS(status);
  } else {
    answer.text = words[0] + ": " + std::strerror(failure);
  }
  close(ends[0]);
  while (answer.text.ends_with('\n')) answer.text.pop_back();
  return answer;
}

// That of the user's country, less a margin that printers can't reach.
Paper usualPaper() {
  constexpr int margin = 5, dotsPerInch = 600;
  int width = 210, height = 297;
#ifdef _NL_PAPER_WIDTH
  // The empty name takes the locale from the user's environment. When that one is not installed
  // the result is null and A4 stays.
  if (locale_t local = newlocale(LC_PAPER_MASK, "", nullptr)) {
    // These two are numbers in the place of texts.
    const auto number = [&](nl_item item) {
      return static_cast<int>(reinterpret_cast<std::intptr_t>(nl_langinfo_l(item, local)));
    };
    const int ownWidth = number(_NL_PAPER_WIDTH), ownHeight = number(_NL_PAPER_HEIGHT);
    // One odd value discards both, so width and height are not mixed from two papers.
    if (ownWidth >= 50 && ownWidth < 2000 && ownHeight >= 50 && ownHeight < 2000) {
      width = ownWidth;
      height = ownHeight;
    }
    freelocale(local);
  }
#endif
  Paper paper;
  paper.widthMm = width - 2 * margin;
  paper.heightMm = height - 2 * margin;
  // A4 keeps 200 x 287 mm inside the margins: 200 * 600 / 25.4 gives 4724 dots, 287 mm gives 6779,
  // both rounded down.
  paper.width = static_cast<int>(paper.widthMm * dotsPerInch / 25.4);
  paper.height = static_cast<int>(paper.heightMm * dotsPerInch / 25.4);
  return paper;
}

}  // namespace

std::string defaultPrinter() {
  // "system default destination: laser"
  const ProgramAnswer answer = ask({"lpstat", "-d"});
  const std::size_t colon = answer.text.find("destination: ");
  if (answer.status != 0 || colon == std::string::npos) return "";
  // 13 is the length of "destination: ". The name ends at the first blank or line end, or with the
  // text.
  const std::string name = answer.text.substr(colon + 13);
  return name.substr(0, name.find_first_of(" \n"));
}

PrintJob::PrintJob(std::string printer, std::string title, const Paper& paper,
                   std::unique_ptr<PageFile> file, std::string path)
    : printer_(std::move(printer)),
      title_(std::move(title)),
      paper_(paper),
      file_(std::move(file)),
      path_(std::move(path)) {}

PrintJob::~PrintJob() {
  // The page file goes first, so that whatever its end still does with the path happens before the
  // name is removed.
  file_.reset();
  (void)unlink(path_.c_str());
}

bool PrintJob::send() {
  if (!file_->finish()) {
    problem_ = "The pages could not be written to " + path_;
    return false;
  }
  // Behind "--" a path is not taken for an option. Blanks and semicolons in the title need no
  // quotes, since each word is an argument of its own.
  const ProgramAnswer answer = ask({"lp", "-d", printer_, "-t", title_, "--", path_});
  if (answer.status == 0) return true;
  problem_ = answer.text;
  return false;
}

std::unique_ptr<PrintJob> startPrintJob(std::string_view title, std::string& problem,
                                        PageShape shape) {
  const DesktopModule* module = desktopModule();
  if (!module) {
    problem = desktopModuleProblem();
    return nullptr;
  }
  std::string printer = defaultPrinter();
  if (printer.empty()) {
    problem = "There is no default printer.";
    return nullptr;
  }
  const char* folder = std::getenv("TMPDIR");
  std::string path = std::string(folder && *folder ? folder : "/tmp") + "/quandel-print-XXXXXX";
  // mkstemp writes the real name over the X's, so `path` is right only after this call. The checks
  // above come first because their early returns then leave no file behind.
  const int file = mkstemp(path.data());  // the user's own: nobody else reads it
  if (file < 0) {
    problem = path + ": " + std::strerror(errno);
    return nullptr;
  }
  close(file);
  Paper paper = usualPaper();
  const bool isWide = paper.width > paper.height;
  // Dots and millimetres are swapped together to stay in step: for Wide, 4724 x 6779 becomes 6779
  // x 4724. A square sheet counts as not wide, and swapping it changes nothing.
  if ((shape == PageShape::High && isWide) || (shape == PageShape::Wide && !isWide)) {
    std::swap(paper.width, paper.height);
    std::swap(paper.widthMm, paper.heightMm);
  }
  return std::make_unique<PrintJob>(std::move(printer), std::string(title), paper,
                                    module->newPageFile(path, title, paper), path);
}

}  // namespace quandel
