#include "Family.h"

/// Opening it asks a script for each row's height.
static const bool added = Family::Add({
    .Name = "table",
    .Template = R"({ "name": "List", "rect": { "SizeDelta": [400, 600] },
        "components": [{ "type": "Engine.RectMask" }, { "type": "Engine.ScrollRect", "Content": "@Content" },
                       { "type": "Quillmark.Lobby.UI.QuillTableView" }],
        "children": [{ "name": "Content", "rect": {} }, { "name": "Rows", "active": false, "children": [ROW] }] })",
    .RowPath = "Rows/Row",
    .Class = "Quillmark.Lobby.UI.QuillTableView",
    .Script = R"lua(
        local row = list.Transform:Find("Rows/Row").Owner
        local content = list.scrollRect.Content:MakeRect()
        return function(count)
                   list:SetParam(row, count, 60, function(index, widgets) writeParts(widgets, index) end,
                                 function() return 60 end)
               end,
               function(place) content.AnchoredPosition = Engine.Vector2(0, place) end)lua",
});
