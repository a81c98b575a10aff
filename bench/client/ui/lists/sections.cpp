/*
 * Adds the list driven by ScrollViewAutoWithSeparator, with its rows split into ten sections.
 */
#include "Family.h"

// Each section gets a tenth of the rows, so 100 make ten sections of 10. The separators are added
// to the list at each opening, which is why it is opened once per Show. UpdateItem comes last,
// when the function and all sections are in place. The texts depend on index alone and leave the
// section out.
static const bool added = Family::Add({
    .Name = "sections",
    .Template = R"({ "name": "List", "rect": { "SizeDelta": [400, 600] },
        "components": [{ "type": "Engine.RectMask" }, { "type": "Quillmark.Framework.UI_v2.ScrollViewAutoWithSeparator", "Content": "@View/Content", "Viewport": "@View", "mGroupItemCount": 1, "mSpacingHorizontal": 0, "mSpacingVertical": 0 }],
        "children": [{ "name": "View", "rect": { "AnchorMin": [0, 0], "AnchorMax": [1, 1], "SizeDelta": [0, 0] }, "children": [
            { "name": "Content", "rect": { "AnchorMin": [0, 1], "AnchorMax": [0, 1], "Pivot": [0, 1] }, "children": [ROW,
                { "name": "Separator", "rect": { "SizeDelta": [400, 30] } }] }] }] })",
    .RowPath = "View/Content/Row",
    .Class = "Quillmark.Framework.UI_v2.ScrollViewAutoWithSeparator",
    .Script = R"lua(
        return function(count)
                   list:SetUpdateFunction(function(section, index, row) write(row, index) end, false)
                   for _ = 1, 10 do list:CreateSeparator(count // 10) end
                   list:UpdateItem()
               end,
               function(place) list:SetContentPosition(place) end)lua",
});
