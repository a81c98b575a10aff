/*
 * Turns the names that screens use for widgets into components or classes. Older names are first
 * translated to class names. A search on an object also accepts classes derived from the wanted
 * one, while a search for the class itself takes only that very name, and only if the list of
 * answered names has it. Which kinds need clearing is a separate list, matched without
 * translation.
 */
#include "client/ui/binding/BhPartable.h"

#include <algorithm>

using namespace Engine;

namespace Quillmark::UI
{
namespace
{
// The names that have an answer, each between spaces.
constexpr std::string_view TYPED =
    " AnimationCustomEvt Animator Button Canvas CanvasGroup ChatViewAdaptMobileKeyBoard Dropdown FlyAnimationCurveCfg "
    "Image InputField ItemNode LayoutElement LuaPart Outline QuillButton QuillInfiniteItemLayout QuillToggle "
    "QuillToggleGroup RadarMap RawImage RectTransform Scrollbar SdfInputField SdfTextLink SkeletonController "
    "SkeletonGraphic Slider SpriteGraphic SpriteText Text Toggle Transform TweenAlpha TweenCurve TweenParallel "
    "TweenPosition TweenRotation TweenSequence TweenValue UIEffect UIEffect3D UIEffectAnimation UIEffectAutoLoader "
    "UISortEffectComponent ";
constexpr std::string_view CLEARED = " AnimationCurveCfg Button Dropdown InputField ItemNode Outline QuillButton "
                                     "QuillToggle Slider Toggle TweenAlpha TweenPosition TweenRotation TweenScale "
                                     "TweenValue ";

// The spaces around the name keep parts of longer ones from matching: "AnimationCurveCfg" isn't
// found in TYPED, though "FlyAnimationCurveCfg" is there.
bool Has(std::string_view aNames, std::string_view aName)
{
    return aNames.find(" " + std::string(aName) + " ") != std::string_view::npos;
}

std::string_view ClassNameOf(std::string_view aTypeName)
{
    if (aTypeName == "Text" || aTypeName == "SdfLabel") return "Label";
    if (aTypeName == "InlineText") return "InlineLabel";
    if (aTypeName == "SpriteGraphic") return "Image";
    return aTypeName == "VerticalLayoutGroup" ? "VerticalGroup" : aTypeName;
}
}

Component *BhPartable::GetObjByTypeName(const SceneObject &aObject, std::string_view aTypeName)
{
    // Climbs from each component's class through its bases, so a widget derived from Label answers
    // to "Text". The first match in the object's order is taken.
    const auto isWanted = [name = ClassNameOf(aTypeName)](const Component *aOne)
    {
        const Class *type = &aOne->Type();
        while (type && type->ShortName() != name) type = type->Base;
        return type != nullptr;
    };
    const auto found = std::ranges::find_if(aObject.Components(), isWanted);
    return found == aObject.Components().end() ? nullptr : *found;
}

const Class *BhPartable::GetTypeByName(std::string_view aTypeName)
{
    // The name is checked as it was given, before translation: "SdfLabel" gets none here, although
    // GetObjByTypeName looks for a Label by it.
    if (!Has(TYPED, aTypeName)) return nullptr;
    for (const auto &[name, type] : Class::Known())
        if (type->ShortName() == ClassNameOf(aTypeName) && type->Is(ClassOf<Component>())) return type;
    return nullptr;
}

bool BhPartable::IsTypeNeedClear(std::string_view aTypeName) { return Has(CLEARED, aTypeName); }
}
