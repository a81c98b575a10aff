/*
 * Describes the enumerations of data binding to the engine under their full names, member by
 * member. A new enumerator has to be added to its list here as well to be described.
 */
#include "client/ui/layers/BindingKinds.h"

#include "engine/core/Describe.h"

using Engine::Describe;

namespace Quillmark::Framework::UI
{
static const auto bindTypes =
    Describe<EBindType>("Quillmark.Framework.UI.EBindType")
        .Members<EBindType::TEXT, EBindType::IMAGE, EBindType::REDDOT, EBindType::TEXT_EFFECT>();
// Numbers are not interchangeable between these enumerations: REDDOT is 3 here but 2 in EBindType,
// and IMAGE is 1 there but 0 in EAssetType.
static const auto textTypes =
    Describe<ETextType>("Quillmark.Framework.UI.ETextType")
        .Members<ETextType::TEXT, ETextType::INPUT_FILED, ETextType::RICHTEXT, ETextType::REDDOT>();
static const auto assetTypes = Describe<EAssetType>("Quillmark.Framework.UI.EAssetType")
                                   .Members<EAssetType::IMAGE, EAssetType::SKELETON, EAssetType::EFFECT>();
static const auto settingTags =
    Describe<SourceSettingTag>("Quillmark.Framework.UI.SourceSettingTag").Members<SourceSettingTag::NATIVE_SIZE>();
static const auto eventTypes =
    Describe<NativeEventType>("Quillmark.Framework.UI.NativeEventType")
        .Members<NativeEventType::NONE, NativeEventType::LAYER_BUTTON_CLICK, NativeEventType::LAYER_TOGGLE_TRUE,
                 NativeEventType::LAYER_TOGGLE_FALSE, NativeEventType::LAYER_BUTTON_EXTEND_CLICK,
                 NativeEventType::LAYER_BUTTON_EXTEND_LONG_DOWN, NativeEventType::LAYER_BUTTON_EXTEND_LONG_DOWN_END,
                 NativeEventType::LAYER_BUTTON_EXTEND_DOWN, NativeEventType::LAYER_BUTTON_EXTEND_UP>();
// COUNT, which is 4, is no purpose but one past the last; it is described all the same, so whoever
// goes through the members meets it too.
static const auto handleTypes =
    Describe<UIEventHandleType>("Quillmark.Framework.UI.UIEventHandleType")
        .Members<UIEventHandleType::NONE, UIEventHandleType::OPEN_ENTRANCE, UIEventHandleType::OPEN_FUNCTION,
                 UIEventHandleType::OPEN_LAYERFUNCTION, UIEventHandleType::COUNT>();
}
