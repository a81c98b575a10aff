/*
 * Keeps pictures in the sprite of the current locale. A component enters two lists when it is
 * created: one that LocalChange walks when the locale changes, and one that ShowNew empties once a
 * frame to show first sprites. Both end in OnLocalChange, which loads the sprite for the nearest
 * page, gives it to the pictures on the object and marks the object's name with the locale.
 */
#include "client/ui/sprites/LocalizationAltas.h"

#include "client/assets/IAssetHolder.h"
#include "client/ui/sprites/AtlasSprites.h"
#include "engine/core/Console.h"
#include "engine/core/Describe.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

using namespace Engine;
using Quillmark::UI::AtlasSprites;

namespace Quillmark::Framework::AssetManager
{
static const auto description =
    Describe<LocalizationAltas, Component>("Quillmark.Framework.AssetManager.LocalizationAltas")
        .Members<&LocalizationAltas::altasName, &LocalizationAltas::picName, &LocalizationAltas::isCreateBySetImage,
                 &LocalizationAltas::originalName, &LocalizationAltas::OnLocalChange, &LocalizationAltas::LocalChange,
                 &LocalizationAltas::DestroyAll>();

namespace
{
std::vector<Ref<LocalizationAltas>> registered, created; // the latter haven't been seen yet

/// The nearest page that the object is on, or none.
Object *PageOf(const Transform &aPlace)
{
    for (const Transform *place = &aPlace; place; place = place->Parent())
        for (Component *component : place->Owner().Components())
            if (dynamic_cast<IAssetHolder *>(component)) return component;
    return nullptr;
}
}

// Initializing this constant hooks ShowNew into the frame; the comma expression then gives true.
const bool LocalizationAltas::REGISTERED = (Frame::On(EPhase::FOLLOWERS, &LocalizationAltas::ShowNew), true);

void LocalizationAltas::OnCreate()
{
    if (originalName.empty()) originalName = Owner().Name();
    registered.push_back(this);
    created.push_back(this);
}

void LocalizationAltas::ShowNew()
{
    // The list is emptied before the walk, so those still switched off can be put back into it for
    // the next frame.
    for (const Ref<LocalizationAltas> &one : std::exchange(created, {}))
    {
        if (!one) continue;
        // LocalChange reaches registered ones only. One that got its sprite before OnCreate may
        // thus show the former locale, even if whoever added it showed the first sprite.
        const bool hasMissedOne = !one->mShown.empty() && one->mShown != AtlasSprites::currentLocal; // while it was off
        if (!one->IsActive()) created.push_back(one);
        else if (!one->isCreateBySetImage || hasMissedOne) one->OnLocalChange();
    }
}

void LocalizationAltas::Forget()
{
    altasName.clear();
    picName.clear();
    // With nothing shown, ShowNew sees no missed change either.
    mShown.clear();
}

void LocalizationAltas::OnDestroy() { std::erase(registered, Ref(this)); }

void LocalizationAltas::LocalChange()
{
    // Walks a copy, so the list may change while sprites are being set.
    for (const Ref<LocalizationAltas> &one : std::vector(registered))
        if (one) one->OnLocalChange();
}

void LocalizationAltas::DestroyAll() { registered.clear(); }

void LocalizationAltas::OnLocalChange()
{
    // Empty names are no error after Forget, but they are for one that wasn't added by setting an
    // image.
    const bool isForgotten = isCreateBySetImage && altasName.empty() && picName.empty();
    if (isForgotten || !checkParameters()) return;
    if (originalName.empty()) originalName = Owner().Name(); // switched off, it isn't created yet
    Sprite *sprite = AtlasSprites::LoadAtlasSprite(altasName, picName, PageOf(Transform()));
    for (Component *component : Owner().Components())
        if (auto *picture = dynamic_cast<ShowsSprite *>(component)) picture->SetSprite(sprite);
    // Built from the original name, so that codes don't pile up: "Flag<JP>" becomes "Flag<EN>",
    // not "Flag<JP><EN>".
    Owner().SetName(originalName + "<" + AtlasSprites::currentLocal + ">");
    mShown = AtlasSprites::currentLocal;
}

bool LocalizationAltas::checkParameters() const
{
    if (altasName.empty() || picName.empty()) Console::Error(getDisPath() + " : " + altasName + " @ " + picName);
    else if (altasName.find(MARK) == altasName.npos) Console::Error(getDisPath() + " : " + altasName + " 不含 i18n.");
    else return true;
    return false;
}

std::string LocalizationAltas::getDisPath() const
{
    std::string path = Owner().Name();
    // Goes up through the parents and puts each name in front.
    for (const Engine::Transform *place = Transform().Parent(); place; place = place->Parent())
        path = place->Owner().Name() + "." + path;
    return path;
}
}
