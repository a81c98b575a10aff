/*
 * Adds the list driven by ScrollViewAutoWithSubItem, in which each item has a head and nine rows
 * below it.
 */
#include "Family.h"

// A tenth of the count become items, so 100 give 10 heads and 90 rows, which makes 100 entries of
// 60 units again. The heads stay as they are, since their function is empty. Rows are numbered on
// across items: row 3 below item 2 is 2 * 9 + 3 = 21.
static const bool added = Family::Add({
    .Name = "subitems",
    .Template = R"({ "name": "List", "rect": { "SizeDelta": [400, 600] },
        "components": [{ "type": "Engine.RectMask" }, { "type": "Quillmark.Framework.UI_v2.ScrollViewAutoWithSubItem", "Content": "@View/Content", "Viewport": "@View", "ItemTemplete": "@Head", "SubItemTemplete": "@View/Content/Row" }],
        "children": [{ "name": "View", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] }, "children": [
            { "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [0, 1], "Pivot": [0, 1] }, "children": [ROW] }] },
            { "name": "Head", "rect": { "SizeDelta": [400, 60] } }] })",
    .RowPath = "View/Content/Row",
    .Class = "Quillmark.Framework.UI_v2.ScrollViewAutoWithSubItem",
    .Script = R"lua(
        return function(count)
                   list:SetUpdateFunction(function() end, function() return 9 end,
                                          function(index, below, row) write(row, index * 9 + below) end)
                   list:SetItemCount(count // 10)
               end,
               function(place) list:SetContentPosition(place) end)lua",
});
