/*
 * Gives scripts access to two sets of times and has no logic of its own. Each component makes its
 * own sets with their defaults. They are held by shared pointers, so whoever keeps a pointer sees
 * later changes to that set.
 */
#include "client/ui/widgets/FlyAnimationCurveCfg.h"

#include "engine/core/Describe.h"

using Engine::Describe;
using Currency = FlyAnimationCurveCfg::CurrencyAnimationCfg;
using Bag = FlyAnimationCurveCfg::BagAnimationCfg;

static const auto currency =
    Describe<Currency>("FlyAnimationCurveCfg.CurrencyAnimationCfg")
        .Members<&Currency::currencyIntervalTime, &Currency::baseDuration, &Currency::rectifyDuration>()
        .Constructor();
static const auto bag = Describe<Bag>("FlyAnimationCurveCfg.BagAnimationCfg")
                            .Members<&Bag::itemIntervalTime, &Bag::itemDurationTime>()
                            .Constructor();
static const auto description = Describe<FlyAnimationCurveCfg, Engine::Component>("FlyAnimationCurveCfg")
                                    .Members<&FlyAnimationCurveCfg::currencyCfg, &FlyAnimationCurveCfg::bagCfg>();
