// Fontconfig keeps what it has read in ways that the leak checker can't follow.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig\n"; }
