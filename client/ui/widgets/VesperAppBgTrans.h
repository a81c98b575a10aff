#pragma once

#include "client/core/SingletonMono.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"

namespace Quillmark::Vesper
{
/// The picture in front of a game that loads: its bar fills by itself, nearly to the end, until a script knows better.
class VesperAppBgTrans : public Framework::SingletonMono<VesperAppBgTrans>
{
public:
    /// Otherwise there is no bar, and nothing moves it.
    bool isShowSlider = true;
    Engine::Ref<Engine::Slider> sliderBar;
    Engine::Ref<Engine::Label> percentTxt;
    /// Hidden at first.
    Engine::Ref<Engine::SceneObject> healthTipsRoot;
    /// For scripts alone.
    bool isShowHealth = true;

    /// From where to where the bar fills, and in how many frames; each start is a little different.
    float fromPercent = 0, toPercent = 0.98f;
    int32_t costFrame = 60;

    /// From 0 to 1.
    void setPercent(float aPercent);
    float getPercent() const { return sliderBar ? sliderBar->Value() : 0; }
    void setIsAutoSetPer(bool aIsAuto);

    void OnCreate() override;
    void OnUpdate() override;

private:
    float mGapPercent = 0;
    bool mIsAutoSetPer = true;
};
}
