/*
 * Keeps the running app; a do-nothing IApp answers while none has entered.
 */
#include "client/core/IApp.h"

namespace Quillmark
{
IApp *IApp::sCurrent = nullptr;

IApp &IApp::Current()
{
    static IApp none;
    return sCurrent ? *sCurrent : none;
}

void IApp::Leave(const IApp &aApp)
{
    if (sCurrent == &aApp) sCurrent = nullptr;
}
}
