#pragma once

#include "engine/scene/Component.h"

#include <memory>

/// How rewards fly to their counters: times, in seconds, for the scripts that let them.
class FlyAnimationCurveCfg : public Engine::Component
{
public:
    struct CurrencyAnimationCfg
    {
        float currencyIntervalTime = 0.5f, baseDuration = 0.5f, rectifyDuration = 0.05f;
    };
    struct BagAnimationCfg
    {
        float itemIntervalTime = 0.2f, itemDurationTime = 0.2f;
    };

    std::shared_ptr<CurrencyAnimationCfg> currencyCfg = std::make_shared<CurrencyAnimationCfg>();
    std::shared_ptr<BagAnimationCfg> bagCfg = std::make_shared<BagAnimationCfg>();
};
