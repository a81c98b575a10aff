/*
 * Adds a bare ScrollRect without any list logic, as a measure of what scrolling alone costs.
 */
#include "Family.h"

// Opening only sets the content's height, 6000 for 100 rows. No row is made or written, so the
// template's single row is all there is to move.
static const bool added = Family::Add({
    .Name = "plain",
    .Template = R"({ "name": "List", "rect": { "SizeDelta": [400, 600] },
        "components": [{ "type": "Engine.RectMask" }, { "type": "Engine.ScrollRect", "Content": "@Content", "IsHorizontal": false }],
        "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0, 1], "SizeDelta": [0, 600] }, "children": [ROW] }] })",
    .RowPath = "Content/Row",
    .Class = "Engine.ScrollRect",
    .Script = R"lua(
        local content = list.Content:MakeRect()
        return function(count) content.SizeDelta = Engine.Vector2(0, count * 60) end,
               function(place) content.AnchoredPosition = Engine.Vector2(0, place) end)lua",
});
