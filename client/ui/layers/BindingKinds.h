#pragma once

#include <cstdint>

namespace Quillmark::Framework::UI
{
/// What a source of data is shown as.
enum class EBindType : int32_t
{
    TEXT,
    IMAGE,
    REDDOT,
    TEXT_EFFECT,
};

/// What a text is written into.
enum class ETextType : int32_t
{
    TEXT,        // a label
    INPUT_FILED, // an input field
    RICHTEXT,    // a `QMRichText`
    REDDOT,      // a label with a number, whose parent is seen only while that is above 0
};

/// What a bound asset is. (Messages of the protocol know another enumeration of this name.)
enum class EAssetType : int32_t
{
    IMAGE,
    SKELETON,
    EFFECT,
};

/// Bits of what else happens when an asset is shown.
enum class SourceSettingTag : uint32_t
{
    NATIVE_SIZE = 1, // the image takes the size of its sprite
};

/// What can happen to a bound object.
enum class NativeEventType : int32_t
{
    NONE,
    LAYER_BUTTON_CLICK,
    LAYER_TOGGLE_TRUE,
    LAYER_TOGGLE_FALSE,
    // Of a `UIButtonExtension`:
    LAYER_BUTTON_EXTEND_CLICK, // but not at the end of a long press
    LAYER_BUTTON_EXTEND_LONG_DOWN,
    LAYER_BUTTON_EXTEND_LONG_DOWN_END,
    LAYER_BUTTON_EXTEND_DOWN,
    LAYER_BUTTON_EXTEND_UP,
};

/// What a call is for. It makes no difference to the call; without a purpose there is none.
enum class UIEventHandleType : int32_t
{
    NONE,
    OPEN_ENTRANCE,
    OPEN_FUNCTION,
    OPEN_LAYERFUNCTION,
    COUNT,
};
}
