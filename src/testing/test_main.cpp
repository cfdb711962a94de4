// test_main.cpp: runs each test in a process of its own, several at a time, so that none inherits
// the state in which another one leaves the program. They are copies of this process, which takes
// long to start under the sanitizers.
//
//   quandel_tests [--jobs=N] [PATTERN] [options of GoogleTest]
//
// PATTERN chooses the tests whose name has a match of it. What a test writes is shown when it
// fails. Tests that took more than 10 s of processor time are listed. A filter of GoogleTest that
// names a single test runs it in this process, for a debugger.
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <map>
#include <regex>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

namespace {

constexpr int skipped = 77;  // the exit status of a test that found nothing to test
// For one test. It ends those that hang: none needs more than 40 s of processor time, and many may
// run beside it.
constexpr unsigned secondsAllowed = 1800;
constexpr double longTest = 10;  // seconds

// Ends this process and its copies without what the sanitizers do then, which takes them longer
// than most tests: among it they look for memory that was lost. The runs of the program itself do
// that.
void endAtOnce(int status, void* /*unused*/) {
  std::fflush(nullptr);
  _exit(status);
}

// Starts a copy of this process that runs the tests of the filter, and writes to the file.
pid_t startCopy(const std::string& filter, std::FILE* output) {
  std::fflush(nullptr);
  const pid_t copy = fork();
  if (copy != 0) return copy;
  dup2(fileno(output), STDOUT_FILENO);
  dup2(fileno(output), STDERR_FILENO);
  alarm(secondsAllowed);
  testing::GTEST_FLAG(filter) = filter;
  const bool hasFailed = RUN_ALL_TESTS() != 0;
  const bool isSkipped = testing::UnitTest::GetInstance()->skipped_test_count() > 0;
  std::exit(hasFailed ? 1 : isSkipped ? skipped : 0);
}

std::string contents(std::FILE* file) {
  std::string text(static_cast<std::size_t>(lseek(fileno(file), 0, SEEK_END)), '\0');
  std::rewind(file);
  text.resize(std::fread(text.data(), 1, text.size(), file));
  return text;
}

// A test as GoogleTest lists it: behind its name the parameter, if it has one.
std::string filterFor(const std::string& test) { return test.substr(0, test.find("  # ")); }

std::vector<std::string> chosenTests(const std::regex& pattern) {
  std::FILE* const list = std::tmpfile();
  testing::GTEST_FLAG(list_tests) = true;
  waitpid(startCopy(testing::GTEST_FLAG(filter), list), nullptr, 0);
  testing::GTEST_FLAG(list_tests) = false;
  std::istringstream lines(contents(list));
  std::fclose(list);

  std::vector<std::string> tests;
  std::string suite;  // the tests of one follow its name, which ends with "."
  for (std::string line; std::getline(lines, line);) {
    if (!line.starts_with("  ")) {
      suite = filterFor(line);
    } else if (const std::string test = suite + line.substr(2); std::regex_search(test, pattern)) {
      tests.push_back(test);
    }
  }
  return tests;
}

struct Running {
  std::string name;
  std::FILE* output;
};

double seconds(const timeval& time) { return time.tv_sec + time.tv_usec / 1e6; }

// Waits for the end of one test, and shows what it wrote when it has failed. Its exit status.
int finishOne(std::map<pid_t, Running>& running) {
  int status = 0;
  rusage used{};
  const auto ended = running.extract(wait4(-1, &status, 0, &used));
  const auto& [name, output] = ended.mapped();
  const double processor = seconds(used.ru_utime) + seconds(used.ru_stime);
  if (processor > longTest)
    std::printf("%s took %.0f s of the processor\n", name.c_str(), processor);
  const int result = WIFEXITED(status) ? WEXITSTATUS(status) : 1;
  if (result != 0 && result != skipped) {
    const std::string reason = WIFSIGNALED(status) ? strsignal(WTERMSIG(status)) : "";
    std::printf("%s%s FAILED %s\n\n", contents(output).c_str(), name.c_str(), reason.c_str());
    std::fflush(stdout);
  }
  std::fclose(output);
  return result;
}

}  // namespace

int main(int argc, char** argv) {
  on_exit(endAtOnce, nullptr);
  testing::InitGoogleTest(&argc, argv);
  const std::string filter = testing::GTEST_FLAG(filter);
  if (testing::GTEST_FLAG(list_tests) || filter.find_first_of("*?:-") == filter.npos)
    return RUN_ALL_TESTS();

  std::size_t jobs = std::max(1U, std::thread::hardware_concurrency());
  std::string pattern;
  const std::string_view option = "--jobs=";
  for (const std::string& argument : std::vector<std::string>(argv + 1, argv + argc)) {
    if (argument.starts_with(option)) {
      jobs = std::stoul(argument.substr(option.size()));
    } else {
      pattern = argument;
    }
  }

  // The runs of the whole program stand last and take longest, so they begin.
  std::vector<std::string> waiting = chosenTests(std::regex(pattern, std::regex::extended));
  const std::size_t all = waiting.size();
  std::map<pid_t, Running> running;
  std::map<int, int> results;  // how many tests ended with each exit status
  while (!waiting.empty() || !running.empty()) {
    if (waiting.empty() || running.size() >= jobs) {
      ++results[finishOne(running)];
      continue;
    }
    std::FILE* const output = std::tmpfile();
    const pid_t copy = startCopy(filterFor(waiting.back()), output);
    running[copy] = {waiting.back(), output};
    waiting.pop_back();
  }
  const std::size_t failed = all - results[0] - results[skipped];
  std::printf("%zu tests ran, %zu failed, %d skipped\n", all - results[skipped], failed,
              results[skipped]);
  return all == 0 || failed > 0 ? 1 : 0;
}
