-- The first screen: content/Assets/GameResources/UI/Welcome.objtpl.
local Welcome = {}

local GREEN, YELLOW, RED = Engine.Color(0.55, 0.9, 0.6), Engine.Color(1, 0.82, 0.4), Engine.Color(0.93, 0.42, 0.42)

local HARBOURS = {
    { name = "Port Hesper  晚星港", about = "Calm waters, 312 captains", medal = "lighthouse", light = GREEN },
    { name = "Anchor's Rest  归锚湾", about = "Calm waters, 148 captains", medal = "anchor", light = GREEN },
    { name = "Stonewatch  石望城", about = "Busy quays, 871 captains", medal = "tower", light = YELLOW },
    { name = "Far Bearing  远向", about = "New: opened today  新开", medal = "compass", light = GREEN },
    { name = "Pearl Shallows  珍珠浅滩", about = "Busy quays, 790 captains", medal = "shell", light = YELLOW },
    { name = "Cape Ember  烬角", about = "Full to the last berth", medal = "mountain", light = RED },
    { name = "Lantern Quay  灯火码头", about = "Calm waters, 95 captains", medal = "lighthouse", light = GREEN },
    { name = "Old Customs House  旧税关", about = "Calm waters, 201 captains", medal = "tower", light = GREEN },
}

local rows = {}

local function sprite(name)
    return Quillmark.Framework.AssetManager.AssetMgr.GetAssetSprite("UI/ui.png[" .. name .. "]", nil)
end

local function choose(index)
    for i, row in ipairs(rows) do row:ShowOn(i == index) end
    Engine.Preferences.SetInt("harbour", index)
end

-- Calls onSail with the captain's name once the player is ready.
function Welcome.open(onSail)
    local screen = ResourceManager.AssetManager.instance:SyncLoadObj("UI/Welcome.objtpl").Transform
    local list = screen:Find("Panel/List/View/Rows")
    local sample = list:Find("Row").Owner
    for i, harbour in ipairs(HARBOURS) do
        local row = Engine.SceneObject.Copy(sample, list).Transform
        row:Find("Medal").Owner:Get(Engine.Image).Sprite = sprite(harbour.medal)
        row:Find("Name").Owner:Get(Engine.Label).Text = harbour.name
        row:Find("About").Owner:Get(Engine.Label).Text = harbour.about
        row:Find("Light").Owner:Get(Engine.Image).Color = harbour.light
        row.Owner.Active = true
        rows[i] = row.Owner:Get(Engine.Toggle)
        rows[i].OnChanged:Add(function() choose(i) end)
    end
    choose(Engine.Preferences.GetInt("harbour", 1))

    local captain = screen:Find("Panel/Captain").Owner:Get(Engine.InputField)
    captain.Text = Engine.Preferences.GetText("captain", "")
    screen:Find("Panel/Sail").Owner:Get(Engine.Button).OnClick:Add(function()
        if captain.Text == "" then return captain:Activate() end
        Engine.Preferences.SetText("captain", captain.Text)
        screen:Find("Panel").Owner.Active = false
        local farewell = screen:Find("Farewell").Owner
        farewell:Get(Engine.Label).Text = "Fair winds, " .. captain.Text .. "!  一帆风顺"
        farewell.Active = true
        onSail()
    end)
end

return Welcome
