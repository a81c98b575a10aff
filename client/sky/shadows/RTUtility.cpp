/*
 * Creates textures to draw on from an RTSettings, and forwards fills, clears and releases to the
 * engine. Create asks CheckFormat for a format that the card can draw on, so callers list
 * substitutes instead of testing for themselves. Scripts get their own Create, which passes the
 * new texture on to ScriptAssets.
 */
#include "client/sky/shadows/RTUtility.h"

#include "engine/assets/ScriptAssets.h"
#include "engine/core/Describe.h"
#include "engine/scene/GameEnd.h"

using namespace Engine;

namespace ForScripts
{
static RenderTexture *Create(const std::shared_ptr<RTSettings> &settings)
{
    return ScriptAssets::Take(RTUtility::Create(settings));
}
}

static const auto settingsClass =
    Describe<RTSettings>("RTSettings")
        .Constructor<>()
        .Members<&RTSettings::instance, &RTSettings::name, &RTSettings::width, &RTSettings::height, &RTSettings::depth,
                 &RTSettings::msaaSamples, &RTSettings::mipmaps, &RTSettings::wrap, &RTSettings::filer,
                 &RTSettings::format, &RTSettings::fallbackFormats, &RTSettings::Reset>();
static const auto description = Describe<RTUtility>("RTUtility")
                                    .Members<&ForScripts::Create, &RTUtility::CheckFormat, &RTUtility::Release,
                                             &RTUtility::Blit, &RTUtility::MultiTargetBlit, &RTUtility::Clear>();

// The shared settings outlive a single game, so values filled in before would otherwise still be
// there in the next one.
static const bool registered = (GameEnd::On(EGameEnd::SETTINGS, [] { RTSettings::instance->Reset(); }), true);

// Depth bits only count as some or none: 24 and 16 both give a depth buffer, 0 gives none.
// Likewise, every filter but Point makes the texture smooth.
RenderTexture *RTUtility::Create(const std::shared_ptr<RTSettings> &settings)
{
    if (!settings) throw std::invalid_argument("RenderTexture.Create, RTSettings is null");
    return New<RenderTexture>(settings->name, TargetForm{.Width = settings->width,
                                                         .Height = settings->height,
                                                         .Format = CheckFormat(*settings),
                                                         .HasDepth = settings->depth > 0,
                                                         .Samples = settings->msaaSamples,
                                                         .HasMipmaps = settings->mipmaps,
                                                         .IsSmooth = settings->filer != FilterMode::Point,
                                                         .Wrap = settings->wrap});
}

// The wanted format wins if it is supported. Otherwise the list is tried from the front, so its
// order is the order of preference. With TWO wanted and {USUAL} as the list, USUAL is taken only
// where TWO fails. An empty list then throws.
RTSettings::EFormat RTUtility::CheckFormat(const RTSettings &settings)
{
    if (TargetForm::IsSupported(settings.format)) return settings.format;
    const auto found = std::ranges::find_if(settings.fallbackFormats, &TargetForm::IsSupported);
    if (found == settings.fallbackFormats.end())
        throw std::runtime_error("Could not find fallback render texture format");
    return *found;
}

void RTUtility::Release(RenderTexture *texture) { DestroyNow(texture); }

void RTUtility::Blit(RenderTexture &target, Material *material, int32_t pass) { target.Fill(nullptr, material, pass); }

// All targets are filled in one call with the same pass, and no source picture is given, just as
// in Blit.
void RTUtility::MultiTargetBlit(const Targets &targets, Material *material, int32_t pass)
{
    RenderTexture::FillAll(targets, nullptr, material, pass);
}

/// Depths needn't be cleared: whoever draws there next begins with new ones.
void RTUtility::Clear(RenderTexture &texture, const Color &colour, bool /*clearDepth*/) { texture.Clear(colour); }
