#pragma once

#include "engine/scene/Component.h"

#include <string>

namespace Quillmark::Framework::AssetManager
{
/// Gives the picture on its object the sprite of the current locale, and another one when the locale changes.
class LocalizationAltas : public Engine::Component
{
public:
    /// Behind it an atlas's name has the code of its locale.
    static constexpr std::string_view MARK = "i18n";

    std::string altasName, picName;
    /// Whoever added it shows the first sprite too.
    bool isCreateBySetImage = false;
    /// Of its object, before it got the locale behind it.
    std::string originalName;

    void OnCreate() override;
    void OnDestroy() override;

    /// Shows the sprite of the current locale.
    void OnLocalChange();
    /// The picture shows something else from now on, whatever the locale, until it gets names again.
    void Forget();
    /// All that are there.
    static void LocalChange();
    /// From then on, those that are there stay as they are.
    static void DestroyAll();

private:
    /// Before they are drawn for the first time, but once scripts have brought them to the page that keeps their atlas.
    static void ShowNew();
    static const bool REGISTERED;

    bool checkParameters() const;
    /// "Screen.Top.Flag"
    std::string getDisPath() const;

    std::string mShown; // the locale whose sprite is shown
};
}
