/*
 * Adds the list driven by QuillInfiniteItemLayout, which is scrolled by moving its content
 * directly.
 */
#include "Family.h"

// The row lies below an inactive object, so it serves as a pattern and is not shown itself. One
// call of fill may bring several rows, whose keys are turned into numbers before writeParts
// calculates with them.
static const bool added = Family::Add({
    .Name = "grid",
    .Template = R"({ "name": "List", "rect": { "SizeDelta": [400, 600] },
        "components": [{ "type": "Engine.RectMask" }, { "type": "Engine.ScrollRect", "Content": "@Content" },
                       { "type": "Quillmark.UI.QuillInfiniteItemLayout", "cellSizeWidth": 400, "cellSizeHeight": 60, "spacingHeight": 0 }],
        "children": [{ "name": "Content", "rect": {} }, { "name": "Rows", "active": false, "children": [ROW] }] })",
    .RowPath = "Rows/Row",
    .Class = "Quillmark.UI.QuillInfiniteItemLayout",
    .Script = R"lua(
        local row = list.Transform:Find("Rows/Row").Owner
        local content = list.scrollRect.Content:MakeRect()
        local function fill(param)
            for index, widgets in pairs(param.tblParts) do writeParts(widgets, tonumber(index)) end
        end
        return function(count) list:SetParam(row, fill, count) end,
               function(place) content.AnchoredPosition = Engine.Vector2(0, place) end)lua",
});
