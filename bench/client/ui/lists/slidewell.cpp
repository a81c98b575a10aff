/*
 * Adds the list driven by QuillEnhanceScrollView on top of a ScrollRect and a Slidewell.
 */
#include "Family.h"

// The row is switched off and serves as a pattern. Pattern and callback are set while the script
// runs, so the measured opening consists of SetParam alone.
static const bool added = Family::Add({
    .Name = "slidewell",
    .Template = R"({ "name": "List", "rect": { "SizeDelta": [400, 600] },
        "components": [{ "type": "Engine.RectMask" }, { "type": "Engine.ScrollRect" },
            { "type": "SlidewellUI.Slidewell.Slidewell" },
            { "type": "Framework.UI.Component.V2.QuillEnhanceScrollView", "CellViewSize": 60 }],
        "children": [ROW] })",
    .RowPath = "Row",
    .Class = "Framework.UI.Component.V2.QuillEnhanceScrollView",
    .Script = R"lua(
        local row = Engine.SceneObject.Find("Canvas/List/Row")
        row.Active = false
        list:SetProtos({ row })
        list:SetFillItemCallback(function(widgets, last, index) writeParts(widgets, index) end)
        return function(count) list:SetParam(count) end,
               function(place) list:SetScrollPosition(place) end)lua",
});
