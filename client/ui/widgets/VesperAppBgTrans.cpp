/*
 * Fills a loading bar a little in each frame, with the slider itself holding the current value.
 * OnCreate works out the step and the target, OnUpdate adds the step until the target is reached,
 * and setPercent writes bar and text together. setIsAutoSetPer stops or resumes the filling.
 */
#include "client/ui/widgets/VesperAppBgTrans.h"

#include "engine/core/Console.h"
#include "engine/core/Describe.h"

#include <algorithm>
#include <cstdio>
#include <random>

using namespace Engine;

namespace Quillmark::Vesper
{
static const auto description =
    Describe<VesperAppBgTrans, Component>("Quillmark.Vesper.VesperAppBgTrans")
        .Members<&VesperAppBgTrans::isShowSlider, &VesperAppBgTrans::sliderBar, &VesperAppBgTrans::percentTxt,
                 &VesperAppBgTrans::healthTipsRoot, &VesperAppBgTrans::isShowHealth, &VesperAppBgTrans::fromPercent,
                 &VesperAppBgTrans::toPercent, &VesperAppBgTrans::costFrame, &VesperAppBgTrans::setPercent,
                 &VesperAppBgTrans::getPercent, &VesperAppBgTrans::setIsAutoSetPer>()
        .Property<&VesperAppBgTrans::Existing>("Instance");

void VesperAppBgTrans::OnCreate()
{
    static std::minstd_rand random(std::random_device{}()); // no two starts are alike
    const auto jitter = [] { return std::uniform_real_distribution(-0.03f, 0.03f)(random); };
    // At least one frame, so that a costFrame of 0 doesn't divide by zero. The defaults give 0.98
    // / 60, about 0.016 a frame.
    mGapPercent = (toPercent - fromPercent) / float(std::max(costFrame, 1));
    // The jitter can outweigh the step: 0.016 - 0.03 is below 0. Then the plain step stays, as the
    // bar would never advance otherwise.
    if (const float gap = mGapPercent + jitter(); gap > 0) mGapPercent = gap;
    if (const float to = toPercent + jitter(); to > 0) toPercent = to;
    if (sliderBar) sliderBar->Owner().SetActive(isShowSlider);
    setPercent(fromPercent);
    if (healthTipsRoot) healthTipsRoot->SetActive(false);
}

void VesperAppBgTrans::OnUpdate()
{
    const float percent = getPercent();
    // The jitter can lift toPercent to 1.01, which the clamped bar never reaches; the limit of 1
    // ends the filling there.
    if (mIsAutoSetPer && percent < std::min(toPercent, 1.f)) setPercent(std::min(toPercent, percent + mGapPercent));
}

void VesperAppBgTrans::setPercent(float aPercent)
{
    if (!isShowSlider) return;
    const float percent = std::clamp(aPercent, 0.f, 1.f);
    if (sliderBar) sliderBar->SetValue(percent);
    char text[16];
    std::snprintf(text, sizeof text, percent >= 1 ? "%.0f%%" : "%.2f%%", double(percent * 100));
    if (percentTxt) percentTxt->SetText(text);
}

void VesperAppBgTrans::setIsAutoSetPer(bool aIsAuto)
{
    Console::Info("setIsAutoSetPer b");
    mIsAutoSetPer = aIsAuto;
}
}
