#include "Family.h"

static const bool added = Family::Add({
    .Name = "grouped",
    .Template = R"({ "name": "List", "rect": { "SizeDelta": [400, 600] },
        "components": [{ "type": "Engine.RectMask" }, { "type": "Quillmark.Framework.UI.LayoutScrollRect", "Content": "@Content", "IsHorizontal": false }],
        "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0, 1], "SizeDelta": [0, 600] },
            "components": [{ "type": "Engine.VerticalGroup" }],
            "children": [{ "name": "Group", "rect": { "SizeDelta": [400, 60] }, "components": [{ "type": "Engine.VerticalGroup" }],
                "children": [ROW] }] }] })",
    .RowPath = "Content/Group/Row",
    .Class = "Quillmark.Framework.UI.LayoutScrollRect",
    .Script = R"lua(
        local rows = {}
        local function fill(item)
            local row = rows[item.Index]
            if not row then
                row = item.Trans.Owner:Get(Quillmark.UI.LuaPart):GetLuaTableParts()
                rows[item.Index] = row
            end
            writeParts(row, item.Id)
        end
        return function(count)
                   list:Refit({ list:CreateGroupInfo(0, count, false, fill) })
                   list:Refresh(false, false, nil, nil, 0, 0, true)
               end,
               function(place) list:ScrollTarget(place, 0) end)lua",
});
