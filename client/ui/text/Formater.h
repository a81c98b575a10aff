/*
 * Puts one interface before a label's text and colours, so that a caller need not know how its
 * letters are drawn. NormalFormater finds the label once, when it is made, and hands calls on to
 * it; ProFormater inherits this and replaces the outline and gradient calls. Ask Invalid first,
 * since text and colour calls use the label unchecked.
 */
#pragma once

#include "engine/ui/Label.h"

namespace Quillmark::UI
{
/// How a `FormatText` reaches the label on its object.
class IFormater
{
public:
    virtual ~IFormater() = default;
    virtual Engine::Color GetTextColor() const = 0;
    virtual void SetTextColor(const Engine::Color &aColor) = 0;
    virtual std::string GetText() const = 0;
    virtual void SetText(const std::string &aText) = 0;
    virtual Engine::Color GetOutlineColor() const = 0;
    /// From the top of each letter to its bottom.
    virtual void SetGradientColor(const Engine::Color &aTop, const Engine::Color &aBottom) = 0;
    virtual void ClearGradientColor() = 0;
    /// There is no label.
    virtual bool Invalid() const = 0;
};

/// Plain letters: without gradient and outline.
class NormalFormater : public IFormater
{
public:
    explicit NormalFormater(const Engine::SceneObject &aObject) : mLabel(aObject.Get<Engine::Label>()) {}

    Engine::Color GetTextColor() const override { return mLabel->Color(); }
    void SetTextColor(const Engine::Color &aColor) override { mLabel->SetColor(aColor); }
    std::string GetText() const override { return mLabel->Text(); }
    void SetText(const std::string &aText) override { mLabel->SetText(aText); }
    // Fully transparent black stands for no outline, as in ProFormater.
    Engine::Color GetOutlineColor() const override { return {0, 0, 0, 0}; }
    // Does nothing, so callers may ask for a gradient whatever the kind of label.
    void SetGradientColor(const Engine::Color &, const Engine::Color &) override {}
    void ClearGradientColor() override {}
    // Can become true later, when the label is destroyed after this was made.
    bool Invalid() const override { return !mLabel; }

protected:
    Engine::Ref<Engine::Label> mLabel;
};

/// Letters drawn from distances.
class ProFormater : public NormalFormater
{
public:
    using NormalFormater::NormalFormater;

    Engine::Color GetOutlineColor() const override;
    void SetGradientColor(const Engine::Color &aTop, const Engine::Color &aBottom) override;
    void ClearGradientColor() override;
};
}
