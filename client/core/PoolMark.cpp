/*
 * Logs a repeated return and gives the false that `Rest` passes on.
 */
#include "client/core/PoolMark.h"

#include "client/core/Log.h"

namespace Quillmark::Pool
{
bool PoolMark::ReportResting()
{
    Framework::Log::Warn("an object was given back to its pool twice: the second time is ignored");
    return false;
}
}
