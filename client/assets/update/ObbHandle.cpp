#include "client/assets/update/ObbHandle.h"

#include "client/assets/update/AndroidAppBundleHandleSub.h"
#include "client/assets/update/ObbLayer.h"
#include "client/assets/update/ObbLayer800M.h"

namespace Quillmark::Game
{
bool ObbHandle::CheckObb()
{
    if (ObbLayer::ShowObbLayer() || ObbLayer800M::ShowObbLayer800M()) return true;
    AndroidAppBundleHandleSub::CheckObbPath();
    return false;
}
}
