// Comes before all precompiled headers: without this, each source would compile the standard library's Bessel functions
// and their like anew, which nobody here uses.
#include <cstddef>
#undef _GLIBCXX_USE_STD_SPEC_FUNCS
