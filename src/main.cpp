// The program's entry.
#include <cstdio>

int main() {
  std::fputs("QUANDEL: the shell is not built yet; there is nothing to start.\n", stderr);
  return 1;
}
