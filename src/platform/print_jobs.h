// print_jobs.h: documents for the user's printer.
#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "platform/window_server.h"

namespace quandel {

std::string defaultPrinter();  // empty: there is none

// A document whose pages are drawn one after the other. One that was not sent is dropped.
class PrintJob {
 public:
  PrintJob(std::string printer, std::string title, const Paper& paper,
           std::unique_ptr<PageFile> file, std::string path);
  ~PrintJob();
  PrintJob(const PrintJob&) = delete;
  PrintJob& operator=(const PrintJob&) = delete;

  const Paper& paper() const { return paper_; }
  Canvas& page() { return file_->page(); }
  void newPage() { file_->newPage(); }
  // Hands the document to the printer. False when it refused: problem() has its words.
  bool send();
  const std::string& problem() const { return problem_; }

 private:
  std::string printer_, title_;
  Paper paper_;
  std::unique_ptr<PageFile> file_;
  std::string path_, problem_;
};

enum class PageShape { AsItIs, High, Wide };

// Null without a printer or without the module for it; the reason is in `problem`.
std::unique_ptr<PrintJob> startPrintJob(std::string_view title, std::string& problem,
                                        PageShape shape = PageShape::AsItIs);

}  // namespace quandel
