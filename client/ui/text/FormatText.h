#pragma once

#include "client/ui/text/Formater.h"
#include "engine/ui/Shadow.h"

namespace Quillmark::UI
{
enum class TextType : int32_t
{
    UIText,
    SdfText, // drawn from distances
};

/// Fills the label on its object with a text and colours that scripts know by their ids.
class FormatText : public Engine::Component
{
public:
    TextType textType = TextType::UIText;
    /// For who reads the template: the label is found on the object.
    Engine::Ref<Engine::Label> m_target, m_target_pro;
    Engine::Ref<Engine::Outline> m_outline;
    /// Of the text; "" and "0" leave it as it is.
    std::string lid;
    std::vector<std::string> args;
    /// Of the colour, and of those at the top and the bottom of each letter; below 1 they change nothing.
    int32_t cid = 0, topCid = 0, bottomCid = 0;

    /// Once by itself, but for tabs with scripts of their own, which do it.
    void Refresh();
    /// White if there is none; the message then says why.
    Engine::Color GetColor(int32_t aId, std::string &aMsg) const;
    /// Writes the text of that id into the label. If there is none, the result says why.
    bool Format(const std::string &aId, const std::vector<std::string> &aArgs, std::string &aRes);
    /// None before the first refresh.
    const std::shared_ptr<IFormater> &_formater() const { return mFormater; }

    void OnCreate() override;

private:
    std::shared_ptr<IFormater> mFormater;
};
}
