// Graphics drivers leave memory behind. As long as their modules stay loaded the leak checker sees whose it is and
// that it is still in use.
extern "C" int dlclose(void*) { return 0; }
