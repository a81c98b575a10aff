#pragma once

#include "client/ui/text/Define.h"
#include "engine/core/Maths.h"
#include "engine/text/Letters.h"

#include <memory>
#include <string>
#include <vector>

namespace Quillmark::Framework::UI
{
/// A part of a rich text, as its tag describes it.
class LabelElementBase
{
public:
    /// What click handlers get; without it, nothing can be pressed.
    std::string Params;
    Engine::Color Color;

    virtual ~LabelElementBase() = default;
    virtual Define::LabelElementType ElementType() const = 0;
    /// For the log.
    virtual const char *Name() const = 0;
    /// Applies an attribute. False if that is unknown, or no colour where one is wanted: nothing changes.
    virtual bool SetValue(std::string_view aKey, const std::string &aValue) = 0;
};
using LabelElements = std::vector<std::unique_ptr<LabelElementBase>>;

class LabelElementText : public LabelElementBase
{
public:
    std::string Content;
    std::string Type{Define::TextTypeNormal};
    /// None and 0 are those of the widget.
    std::string FontName;
    int32_t Size = 0;
    Engine::EFontStyle FontStyle = Engine::EFontStyle::NORMAL;
    bool IsSetOutline = false;
    Engine::Color OutlineColor{0, 0, 0, 1};
    /// Kept, but outlines have a width of their own.
    float OutlineDisX = -0.67f, OutlineDisY = -0.58f;

    LabelElementText() { Color = {0, 0, 0, 1}; }
    Define::LabelElementType ElementType() const override { return Define::LabelElementType::Text; }
    const char *Name() const override { return "LabelElementText"; }
    bool SetValue(std::string_view aKey, const std::string &aValue) override;
};

class LabelElementImage : public LabelElementBase
{
public:
    std::string Path;
    /// How large it is drawn; its neighbours don't mind.
    float Scale = 1, ScaleX = 1, ScaleY = 1;
    /// In parts of 100 units.
    float Size = 1, SizeX = 1, SizeY = 1;

    Define::LabelElementType ElementType() const override { return Define::LabelElementType::Image; }
    const char *Name() const override { return "LabelElementImage"; }
    bool SetValue(std::string_view aKey, const std::string &aValue) override;
};
}
