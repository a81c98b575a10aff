/*
 * Adds two families that share template and script and differ in the class of the list and in the
 * way it is moved.
 */
#include "Family.h"

// aMove is Lua text that becomes the body of the second function, so it can use place, list and
// count. The script keeps the parts of each row by item.Index and looks them up only once. In the
// opening function the parameter rows hides that table.
static Family Grouped(const std::string &aName, const std::string &aClass, const std::string &aMove)
{
    return {.Name = aName,
            .Template = R"({ "name": "List", "rect": { "SizeDelta": [400, 600] },
                "components": [{ "type": "Engine.RectMask" }, { "type": ")" +
                        aClass + R"(", "Content": "@Content", "IsHorizontal": false }],
                "children": [{ "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [1, 1], "Pivot": [0, 1], "SizeDelta": [0, 600] },
                    "components": [{ "type": "Engine.VerticalGroup" }],
                    "children": [{ "name": "Group", "rect": { "SizeDelta": [400, 60] }, "components": [{ "type": "Engine.VerticalGroup" }],
                        "children": [ROW] }] }] })",
            .RowPath = "Content/Group/Row",
            .Class = aClass,
            .Script = R"lua(
                local rows, count = {}, 0
                local function fill(item)
                    local row = rows[item.Index]
                    if not row then
                        row = item.Trans.Owner:Get(Quillmark.UI.LuaPart):GetLuaTableParts()
                        rows[item.Index] = row
                    end
                    writeParts(row, item.Id)
                end
                return function(rows)
                           count = rows
                           list:Refit({ list:CreateGroupInfo(0, rows, false, fill) })
                           list:Refresh(false, false, nil, nil, 0, 0, true)
                       end,
                       function(place) )lua" +
                      aMove + " end"};
}

// Moves by units from the start, so the place is handed on as it is.
static const bool grouped =
    Family::Add(Grouped("grouped", "Quillmark.Framework.UI.LayoutScrollRect", "list:ScrollTarget(place, 0)"));
// Turns units into a share that runs from 1 at the start to 0 at the end. With 100 rows the way is
// 100 * 60 - 600 = 5400, so place 0 gives 1, 2700 gives 0.5 and 5400 gives 0. It needs more than
// 10 rows, since at 10 the divisor is 0.
static const bool feed = Family::Add(Grouped("feed", "Quillmark.Framework.UI.LayoutBidirectionScrollRect",
                                             "list.VerticalPosition = 1 - place / (count * 60 - 600)"));
