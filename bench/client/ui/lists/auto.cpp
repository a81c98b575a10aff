/*
 * Adds the list driven by ScrollViewAuto to the families, with one item to a group and no spacing.
 */
#include "Family.h"

// fill also tells the list where to end: with 100 rows, index 99 is written and answers true,
// while 100 answers false and leaves the row alone. length is set before the list gets the
// function, so any call from there on sees the new number.
static const bool added = Family::Add({
    .Name = "auto",
    .Template = R"({ "name": "List", "rect": { "SizeDelta": [400, 600] },
        "components": [{ "type": "Engine.RectMask" }, { "type": "Quillmark.Framework.UI_v2.ScrollViewAuto", "Content": "@View/Content", "Viewport": "@View", "mGroupItemCount": 1, "mSpacingHorizontal": 0, "mSpacingVertical": 0 }],
        "children": [{ "name": "View", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] }, "children": [
            { "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [0, 1], "Pivot": [0, 1] }, "children": [ROW] }] }] })",
    .RowPath = "View/Content/Row",
    .Class = "Quillmark.Framework.UI_v2.ScrollViewAuto",
    .Script = R"lua(
        local length = 0
        local function fill(index, row)
            if index < length then write(row, index) end
            return index < length
        end
        return function(count)
                   length = count
                   list:SetUpdateFunction(fill, true)
               end,
               function(place) list:SetContentPosition(place) end)lua",
});
