#include "client/ui/binding/BhPartable.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::UI
{
namespace
{
/// What a name can be used for.
enum EUse
{
    FOUND = 1, // to find the widget
    TYPED = 2, // to learn its class
    CLEARED = 4,
};

struct PartType
{
    std::string_view Name;
    int Uses;
    /// Full, or only the last part of it; empty: the same as the name.
    std::string_view ClassName{};
    /// Once it was looked for.
    const Class *Type = nullptr;
    bool IsKnown = false;
};

PartType types[] = {
    // by name
    {"AnimationCurveCfg", CLEARED},
    {"AnimationCustomEvt", FOUND | TYPED},
    {"Animator", FOUND | TYPED, "Engine.Animator"},
    {"Button", FOUND | TYPED | CLEARED, "Engine.Button"},
    {"CLInlineText", FOUND},
    {"Canvas", FOUND | TYPED, "Engine.Canvas"},
    {"CanvasGroup", FOUND | TYPED, "Engine.CanvasGroup"},
    {"ChatViewAdaptMobileKeyBoard", FOUND | TYPED},
    {"Dropdown", FOUND | TYPED | CLEARED, "Engine.Dropdown"},
    {"FlyAnimationCurveCfg", FOUND | TYPED},
    {"FormatText", FOUND},
    {"GrayGroup", FOUND},
    {"Image", FOUND | TYPED, "Engine.Image"},
    {"InlineText", FOUND},
    {"InputField", FOUND | TYPED | CLEARED, "Engine.InputField"},
    {"ItemNode", FOUND | TYPED | CLEARED},
    {"LayoutElement", FOUND | TYPED, "Engine.LayoutElement"},
    {"LuaPart", FOUND | TYPED},
    {"Outline", FOUND | TYPED | CLEARED, "Engine.Outline"},
    {"QuillButton", FOUND | TYPED | CLEARED},
    {"QuillInfiniteItemLayout", FOUND | TYPED},
    {"QuillToggle", FOUND | TYPED | CLEARED},
    {"QuillToggleGroup", FOUND | TYPED},
    {"RadarMap", FOUND | TYPED},
    {"RawImage", FOUND | TYPED, "Engine.RawImage"},
    {"RectTransform", FOUND | TYPED, "Engine.RectTransform"},
    {"RedDot", FOUND},
    {"Scrollbar", FOUND | TYPED, "Engine.Scrollbar"},
    {"SdfInputField", FOUND | TYPED},
    {"SdfLabel", FOUND, "Engine.Label"}, // one that is drawn from distances
    {"SdfTextLink", FOUND | TYPED},
    {"SkeletonController", FOUND | TYPED},
    {"SkeletonGraphic", FOUND | TYPED},
    {"Slider", FOUND | TYPED | CLEARED, "Engine.Slider"},
    {"SpriteGraphic", FOUND | TYPED},
    {"SpriteText", FOUND | TYPED},
    {"Text", FOUND | TYPED, "Engine.Label"},
    {"Toggle", FOUND | TYPED | CLEARED, "Engine.Toggle"},
    {"Transform", FOUND | TYPED, "Engine.Transform"},
    {"TweenAlpha", FOUND | TYPED | CLEARED},
    {"TweenCurve", FOUND | TYPED},
    {"TweenParallel", FOUND | TYPED},
    {"TweenPosition", FOUND | TYPED | CLEARED},
    {"TweenRotation", FOUND | TYPED | CLEARED},
    {"TweenScale", FOUND | CLEARED},
    {"TweenSequence", FOUND | TYPED},
    {"TweenValue", FOUND | TYPED | CLEARED},
    {"UIEffect", FOUND | TYPED},
    {"UIEffect3D", FOUND | TYPED},
    {"UIEffectAnimation", FOUND | TYPED},
    {"UIEffectAutoLoader", FOUND | TYPED},
    {"UISortEffectComponent", FOUND | TYPED},
    {"VerticalLayoutGroup", FOUND, "Engine.VerticalGroup"},
};

PartType *Find(std::string_view aName)
{
    PartType *type = std::ranges::lower_bound(types, aName, {}, &PartType::Name);
    return type != std::end(types) && type->Name == aName ? type : nullptr;
}

/// None where the client doesn't have that widget.
const Class *ClassFor(PartType &aType)
{
    if (aType.IsKnown) return aType.Type;
    aType.IsKnown = true;
    aType.Type = Class::Named(aType.ClassName.empty() ? aType.Name : aType.ClassName);
    for (const auto &[name, type] : Class::Known())
        if (!aType.Type && type->ShortName() == aType.Name && type->Is(ClassOf<Component>())) aType.Type = type;
    return aType.Type;
}
}

Component *BhPartable::GetObjByTypeName(const SceneObject &aObject, std::string_view aTypeName)
{
    if (PartType *type = Find(aTypeName); type && type->Uses & FOUND)
    {
        const Class *wanted = ClassFor(*type);
        return wanted ? aObject.Get(*wanted) : nullptr;
    }
    const auto &components = aObject.Components();
    const auto found =
        std::ranges::find(components, aTypeName, [](const Component *aOne) { return aOne->Type().ShortName(); });
    return found == components.end() ? nullptr : *found;
}

std::string BhPartable::GetTypeNames(const SceneObject &aObject)
{
    std::string names;
    std::vector<const Component *> named;
    for (const PartType &type : types)
        if (const Component *component = GetObjByTypeName(aObject, type.Name))
        {
            names.append(", ").append(type.Name);
            named.push_back(component);
        }
    for (const Component *component : aObject.Components())
        if (!std::ranges::count(named, component)) names.append(", ").append(component->Type().ShortName());
    return names;
}

const Class *BhPartable::GetTypeByName(std::string_view aTypeName)
{
    PartType *type = Find(aTypeName);
    return type && type->Uses & TYPED ? ClassFor(*type) : nullptr;
}

bool BhPartable::IsTypeNeedClear(std::string_view aTypeName)
{
    const PartType *type = Find(aTypeName);
    return type && type->Uses & CLEARED;
}
}
