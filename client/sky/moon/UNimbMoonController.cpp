/*
 * Turns the sky clock's date into a day of the lunar month and puts the picture with that number
 * where shaders find it. OnUpdate compares the date taken last with the clock's, and takes the new
 * one before it looks for a picture. The loaded pictures are in one cache that all instances
 * share.
 */
#include "client/sky/moon/UNimbMoonController.h"

#include "client/sky/moon/LunarSolarConverter.h"
#include "client/sky/uNimbTimeline.h"
#include "client/sky/values/HashDataCollect.h"
#include "engine/core/Describe.h"
#include "engine/render/ShaderValues.h"
#include "engine/scene/GameEnd.h"

using namespace Engine;
using Quillmark::Framework::AssetManager::TextureCache;

static const auto description =
    Describe<UNimbMoonController, Component>("UNimbMoonController")
        .Members<&UNimbMoonController::m_MoonTexDir, &UNimbMoonController::m_CurTexName, &UNimbMoonController::m_Year,
                 &UNimbMoonController::m_Month, &UNimbMoonController::m_Day, &UNimbMoonController::Init,
                 &UNimbMoonController::UpdateMoonTexture, &UNimbMoonController::IsTimeStateDirty,
                 &UNimbMoonController::GetTextureFromCache, &UNimbMoonController::releaseAssetReference>();
static const bool registered = (GameEnd::On(EGameEnd::ASSETS, &UNimbMoonController::releaseAssetReference), true);

TextureCache UNimbMoonController::mTextureDict;

void UNimbMoonController::TakeDate()
{
    const uNimbTimeline *clock = uNimbTimeline::instance.Get();
    if (!clock) return;
    m_Year = clock->Year();
    m_Month = clock->Month();
    m_Day = clock->Day();
}

void UNimbMoonController::Init()
{
    if (!uNimbTimeline::instance) return;
    TakeDate();
    ShaderValues::Tell(Bind(this, &UNimbMoonController::UpdateMoonTexture));
}

// Without a clock this is true in every frame, so UpdateMoonTexture then runs each time with the
// stored date.
bool UNimbMoonController::IsTimeStateDirty() const
{
    const uNimbTimeline *clock = uNimbTimeline::instance.Get();
    return !clock || clock->Day() != m_Day || clock->Month() != m_Month || clock->Year() != m_Year;
}

void UNimbMoonController::UpdateMoonTexture()
{
    const Lunar lunar = LunarSolarConverter::SolarToLunar({m_Day, m_Month, m_Year});
    // For 18 February 2019, with new year on the 5th, the lunar day is 14 and the name "moon_14".
    m_CurTexName = "moon_" + std::to_string(lunar.lunarDay);
    const std::string path = m_MoonTexDir + m_CurTexName + ".png";
    // Only the last path that failed is remembered. A new date gives another path, which is tried,
    // and a success empties mMissing.
    if (path == mMissing) return;
    Texture *texture = GetTextureFromCache(path);
    mMissing = texture ? "" : path;
    if (texture) ShaderValues::Global.Textures[HashDataCollect::UNimbMoonSampler] = texture;
}

void UNimbMoonController::OnUpdate()
{
    if (!IsTimeStateDirty()) return;
    TakeDate();
    UpdateMoonTexture();
}

Texture *UNimbMoonController::GetTextureFromCache(const std::string &path) { return mTextureDict.Load(path); }

void UNimbMoonController::releaseAssetReference() { mTextureDict.ReleaseAll(); }
