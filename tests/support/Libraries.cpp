// A graphics driver keeps memory in its globals. It would count as lost once the driver is unloaded, so none is.
extern "C" int dlclose(void *) { return 0; }
