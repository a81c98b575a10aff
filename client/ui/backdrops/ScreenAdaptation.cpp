/*
 * Sizes a picture each time it is enabled, by the ratio of the screen, with the covered heights
 * added, to the design size. If the picture is at least that large both ways, it keeps its own
 * size.
 */
#include "client/ui/backdrops/ScreenAdaptation.h"

#include "client/sdk/QuillMarkSDKManager.h"
#include "engine/core/Describe.h"
#include "engine/render/Screen.h"

using namespace Engine;
using SDK::QuillMarkSDKManager;

static const auto description = Describe<ScreenAdaptation, Component>("ScreenAdaptation")
                                    .Members<&ScreenAdaptation::rm, &ScreenAdaptation::mDesigned>();

void ScreenAdaptation::OnCreate()
{
    // A size that is already set is kept.
    if (rm && mDesigned == Vector2(0)) mDesigned = rm->Rect().Size();
    const int32_t top = QuillMarkSDKManager::TopDangerHeight(), bottom = QuillMarkSDKManager::BottomDangerHeight();
    Console::Error("顶部非安全区topDangerHeight = " + std::to_string(top));
    Console::Error("底部非安全区bottomDangerHeight = " + std::to_string(bottom));
    mDanger = top + bottom;
}

void ScreenAdaptation::OnEnable()
{
    if (!rm) return;
    constexpr Vector2 DESIGN(1080, 2340);
    const Vector2 screen = Screen::Size() + Vector2(0, mDanger);
    const bool isSmaller = mDesigned.x < screen.x || mDesigned.y < screen.y;
    // Width and height are scaled separately, and from the first size, so repeated enabling
    // doesn't add up. A picture of 1080 x 2340 on a screen of 1080 x 2500 with 100 covered becomes
    // 1080 x 2600.
    rm->Rect().SetSize(isSmaller ? mDesigned * screen / DESIGN : mDesigned);
}
