/*
 * Lets a pool of effects take turns on free cells. showIndex is the next to come and hideIndex the
 * next to go, both running round the pool in the same order, while animPos holds the cell of each
 * effect that is there. The battle's events just switch play; derived classes look at it, call
 * ShowSome and HideSome in each frame, and supply the effects themselves.
 */
#include "client/world/battle/SeaEffect.h"

#include "client/world/battle/Props.h"
#include "engine/core/Describe.h"
#include "engine/core/Time.h"

using namespace Engine;

static const auto description =
    Describe<SeaEffect, Component>("SeaEffect")
        .Members<&SeaEffect::moveManager, &SeaEffect::effectInterval, &SeaEffect::animDuration, &SeaEffect::offsetZ,
                 &SeaEffect::interateCount, &SeaEffect::play, &SeaEffect::Count, &SeaEffect::RandomPosition,
                 &SeaEffect::Clear>();

void SeaEffect::OnStart()
{
    if (!moveManager) Console::Warn(ToText() + " needs a moveManager, whose cells it appears on");
    Listen(EventManager::EventType::BattleStart, Bind(this, &SeaEffect::Begin));
    Listen(EventManager::EventType::BattleEnd, Bind(this, &SeaEffect::End));
}

std::optional<int32_t> SeaEffect::TakeCell(int32_t aEffect)
{
    if (aEffect < 0 || aEffect >= Count()) return std::nullopt;
    // Its former cell is given up first, so it may get the same one again. If no cell is free, the
    // effect is left without any.
    animPos.erase(aEffect);
    std::vector<int32_t> cells = moveManager ? moveManager->RandomEffectRange() : std::vector<int32_t>();
    for (const auto &[effect, cell] : animPos) std::erase(cells, cell);
    if (cells.empty()) return std::nullopt;
    return animPos[aEffect] = cells[Props::Any(cells.size())];
}

Vector3 SeaEffect::RandomPosition(int32_t aEffect)
{
    const std::optional<int32_t> cell = TakeCell(aEffect);
    // A cell is found only with a moveManager, so it needs no check here.
    return cell ? moveManager->GetRealPosition(*cell) : Vector3(0);
}

void SeaEffect::Clear()
{
    animPos.clear();
    hideIndex = showIndex; // the next that comes is the next to go, and not at once
    hideElapse = showElapse;
}

void SeaEffect::ShowSome()
{
    if (showElapse >= effectInterval)
    {
        showElapse = 0;
        for (int32_t i = 0; i < interateCount; ++i)
            if (!ShowNext()) break;
    }
    showElapse += Time::Delta();
}

void SeaEffect::HideSome()
{
    if (hideElapse >= animDuration)
    {
        // Not back to 0: from now on some go at each interval. With an interval of 0.5 and a
        // duration of 1, some come at about 0.5, 1 and 1.5 seconds, and some go at about 1, 1.5
        // and 2.
        hideElapse = animDuration - effectInterval;
        for (int32_t i = 0; i < interateCount; ++i)
            if (!HideNext()) break;
    }
    hideElapse += Time::Delta();
}

bool SeaEffect::ShowNext()
{
    if (Count() <= 0) return false;
    showIndex %= Count(); // scripts may have taken some effects away
    // An effect whose turn has come but which is still there ends the round. Its turn is kept and
    // tried again at the next interval, as it is when no cell is free.
    if (animPos.contains(showIndex)) return false;
    const std::optional<int32_t> cell = TakeCell(showIndex);
    if (!cell) return false;
    // An effect that isn't found still keeps its cell and its turn, so that coming and going stay
    // in step.
    if (Engine::Transform *effect = Find(showIndex))
    {
        const Vector3 place = moveManager->GetRealPosition(*cell);
        effect->SetPosition({place.x, effect->Position().y, place.z + offsetZ});
        Show(showIndex);
    }
    showIndex = (showIndex + 1) % Count();
    return true;
}

bool SeaEffect::HideNext()
{
    if (Count() <= 0) return false;
    hideIndex %= Count();
    // If the next to go isn't there, nothing has come since, and hideIndex waits for it.
    if (!animPos.erase(hideIndex)) return false;
    Hide(hideIndex);
    hideIndex = (hideIndex + 1) % Count();
    return true;
}
