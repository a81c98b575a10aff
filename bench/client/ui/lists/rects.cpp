/*
 * Adds the list driven by ScrollViewAutoWithRectItem, whose length is set apart from its fill
 * function.
 */
#include "Family.h"

// The number of rows is set before the functions, so it is already known when they arrive. The
// first function writes a row, and the second answers 0 whatever it is asked. Scripts write
// through the row's object here, not through its parts.
static const bool added = Family::Add({
    .Name = "rects",
    .Template = R"({ "name": "List", "rect": { "SizeDelta": [400, 600] },
        "components": [{ "type": "Engine.RectMask" }, { "type": "Quillmark.Framework.UI_v2.ScrollViewAutoWithRectItem", "Content": "@View/Content", "Viewport": "@View", "mSpacingHorizontal": 0, "mSpacingVertical": 0 }],
        "children": [{ "name": "View", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] }, "children": [
            { "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [0, 1], "Pivot": [0, 1] }, "children": [ROW] }] }] })",
    .RowPath = "View/Content/Row",
    .Class = "Quillmark.Framework.UI_v2.ScrollViewAutoWithRectItem",
    .Script = R"lua(
        return function(count)
                   list:SetItemCount(count)
                   list:SetUpdateFunction(function(index, row) write(row, index) end, function() return 0 end)
               end,
               function(place) list:SetContentPosition(place) end)lua",
});
