/*
 * Shows a facial expression by choosing, at each update, one picture from the set texID and
 * putting it on the drawable's material under mainTex. The position within the set comes from
 * animitionID, from 0 to 1.
 */
#include "client/sky/values/FacialControl.h"

#include "engine/core/Describe.h"
#include "engine/render/Drawable.h"

#include <algorithm>

using namespace Engine;
using Sets = SDFacial::BxpressionTextures;

static const auto description =
    Describe<FacialControl, Component>("FacialControl")
        .Members<&FacialControl::bxpressionTextures, &FacialControl::mainTex, &FacialControl::mouthTex,
                 &FacialControl::animitionID, &FacialControl::texID, &FacialControl::facialTex,
                 &FacialControl::SetCharacterFacial>();

void FacialControl::OnEnable()
{
    facialTex.clear();
    if (!bxpressionTextures) return;
    int32_t number = 0;
    // The order gives the numbers that texID means: 0 is normalTex, 1 is ATextures and 7 is
    // GTextures.
    for (const auto set : {&Sets::normalTex, &Sets::ATextures, &Sets::BTextures, &Sets::CTextures, &Sets::DTextures,
                           &Sets::ETextures, &Sets::FTextures, &Sets::GTextures})
        facialTex[number++] = *bxpressionTextures.*set;
}

void FacialControl::OnUpdate()
{
    if (!bxpressionTextures) return;
    if (facialTex.empty()) OnEnable(); // a script has given it its pictures only now
    SetCharacterFacial(animitionID);
}

void FacialControl::SetCharacterFacial(float keyFrame)
{
    // The inner max keeps the upper bound at 0 when there are no sets, as clamp needs bounds in
    // order.
    texID = std::clamp(texID, 0, std::max(int32_t(facialTex.size()) - 1, 0));
    const auto set = facialTex.find(texID);
    auto *renderer = Owner().Get<Drawable>();
    if (set == facialTex.end() || set->second.empty() || !renderer) return;
    const float part = keyFrame > 0 ? std::min(keyFrame, 1.0f) : 0; // 0 also for what is no number
    // Rounds down: of five pictures, 0.5 shows index 2 and 0.99 still index 3, so the last appears
    // only at 1.
    renderer->OwnMaterial()->Textures.Set(mainTex, set->second[size_t(part * float(set->second.size() - 1))]);
}
