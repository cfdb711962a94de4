// arguments.h: the command line and the argument file, read once and asked by name.
//
// "/NAME=value" is a named argument, unique abbreviations and "NO" forms included; a word of its
// own is a positional one (ARG1 to ARG3).
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

struct KnownArgument {
  enum Type { Switch = 1, Keyword, File, Text, Integer, Real };
  std::string_view name;
  bool negatable = false;
  int type = 0;
  std::vector<std::string_view> keywords;
};
const std::vector<KnownArgument>& KnownArg();

struct ArgumentValue {
  std::string name;
  int type = 0;
  std::int64_t integerValue = 0;
  double realValue = 0;
  std::string text;
  bool hasText = false;
  bool isForAllPrograms = false;  // it stood in the section [KAVEL] of an argument file
};
struct ArgumentValues {
  std::vector<ArgumentValue> values;  // at most 100
  int ARGINFO = 1;                    // 0 nothing is printed, 1 errors, 2 all
  bool override = true;               // off while the argument file is read
  bool areForAllPrograms = false;     // on while its section [KAVEL] is read
  int positionalCount = 0;
  std::string pendingError;
  int errors = 0;  // that were reported, or would have been
};
extern ArgumentValues ArgValues;

// The shell took the user's quotes away: puts them back round values that hold a blank or "/",
// and joins the words to the line that ParseArgString reads. A first word that does not begin
// with "/" or names an existing file is stored as ARG1 itself and left out.
std::string argumentLine(const std::vector<std::string>& words);

int ParseArgs(std::string_view PROGNAME,
              const std::vector<std::string>& ARGV);  // ARGV[0] the executable
int ParseArgv(const std::vector<std::string>& ARGV);  // the number of errors, each reported
int ParseArgString(std::string_view TEXT);            // the number of errors, -1 for a blank text
void StoreNamedArg(std::string_view NAME, std::string_view VALUE, bool HASVALUE);
int FindKnownArg(std::string_view NAME, bool& NEGATED);  // -1 ambiguous, -2 unrecognised
void SetKnownArg(int INDEX, bool NEGATED, std::string_view VALUE, bool HASVALUE);
int AddArgValue(const ArgumentValue& VALUE);  // its position, -1 when there is no room
int ReadArgFile(std::string_view PROGNAME);   // the number of errors, -1 when none was named
// Arguments that count where neither the user nor the argument file gives them.
void AddDefaultArgs(std::string_view TEXT);
void FlushArgError();
void SetPtrArg(std::string_view NAME, std::int64_t POINTER);  // a window number, not an address
int IsArgGiven(std::string_view NAME);                        // 1 or 0
// 0 found, 1 not given, 2 ambiguous.
[[nodiscard]] int GetArgValue(std::string_view NAME, std::string& VALUE);
[[nodiscard]] int GetArgLen(std::string_view NAME, int& LEN);
[[nodiscard]] int GetArgPtrF(std::string_view NAME, std::int64_t& POINTER);  // also -1: no number

}  // namespace quandel
