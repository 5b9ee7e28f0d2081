// Read by the leak sanitizer. A graphics driver is unloaded before leaks are counted, and what it never gave back is
// not ours: its frames then belong to no known module.
extern "C" const char* __lsan_default_suppressions() { return "leak:<unknown module>\n"; }
