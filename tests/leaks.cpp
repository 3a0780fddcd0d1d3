// Suppresses leak reports about Fontconfig, which frees its cached data in a way that the leak sanitizer
// can't detect.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig\n"; }
