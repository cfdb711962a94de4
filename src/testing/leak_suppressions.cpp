// The address sanitizer's leak check passes over what fontconfig never frees, and over a lost
// connection to a display, which Xlib can't close any more.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig\nleak:libX11\nleak:libxcb\n";
}
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }
