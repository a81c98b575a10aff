-- Pages for screens of any shape. The canvas is 1280 units wide and 720 high, or the other way round while the screen
-- stands upright: so letters and buttons are as large on both. Pages keep clear of notches.
--
--   Screen.follow(self, function(isUpright) ... end) -- at once, and when the screen is turned
--   Screen.dock(panel, 80, 96, 544) -- at the right, with so much room above and below; or so high at the foot of an upright
--                                   -- screen, and as wide as that
--   Screen.fill(picture)           -- also beside notches, from which its page keeps clear
--   Screen.write(label, text, 44)  -- in letters of that size, or smaller ones if they need more room
local Screen = { isUpright = false }

local LONG, SHORT = 1280, 720 -- units

local SDKManager, Vector2 = SDK.QuillMarkSDKManager, Engine.Vector2
local proxy = Quillmark.UI.UIProxy.Instance
local width, height, left, right -- in pixels, with those that notches take, when it was last looked at

local function fit()
    local reference = Screen.isUpright and Vector2(SHORT, LONG) or Vector2(LONG, SHORT)
    proxy.canvasScaler.Reference = reference
    proxy:ResetDanger() -- above and below
    local pixels = math.min(width / reference.x, height / reference.y) -- of a unit
    for layer = Quillmark.UI.EUILay.SCENE, Quillmark.UI.EUILay.EFFECT do
        local root = proxy:GetLayRoot(layer)
        root.OffsetMin = Vector2(left / pixels, root.OffsetMin.y)
        root.OffsetMax = Vector2(-right / pixels, root.OffsetMax.y)
    end
end

-- In every frame, by itself: players turn their phones, and pull at windows.
function Screen.update()
    local newWidth, newHeight = Engine.Screen.Width(), Engine.Screen.Height()
    local newLeft, newRight = SDKManager.LeftDangerWidth, SDKManager.RightDangerWidth
    if width == newWidth and height == newHeight and left == newLeft and right == newRight then return end
    width, height, left, right = newWidth, newHeight, newLeft, newRight
    local wasUpright = Screen.isUpright
    Screen.isUpright = width < height
    fit()
    if Screen.isUpright == wasUpright then return end
    Engine.Canvas.Update() -- those who listen ask how much room there is
    eventManager:SendEvent("screen", Screen.isUpright)
end

function Screen.follow(owner, onTurn)
    eventManager:AddListener("screen", owner, onTurn)
    onTurn(Screen.isUpright)
end

function Screen.dock(panel, top, foot, height)
    local width, isUpright = panel.SizeDelta.x, Screen.isUpright
    panel.AnchorMin = isUpright and Vector2(0.5, 0) or Vector2(1, 0)
    panel.AnchorMax = isUpright and Vector2(0.5, 0) or Vector2(1, 1)
    panel.Pivot = panel.AnchorMax
    panel.AnchoredPosition = Vector2(0, isUpright and 0 or -top)
    panel.SizeDelta = Vector2(width, isUpright and height or -top - foot)
    panel.LocalScale = Engine.Vector3(1, 1, 1) * (isUpright and SHORT / width or 1)
end

function Screen.fill(picture)
    local page = proxy:GetLayRoot(Quillmark.UI.EUILay.MAIN)
    picture.OffsetMin, picture.OffsetMax = -page.OffsetMin, -page.OffsetMax
end

-- Writes something with the label's letters, or smaller ones if its rect is too narrow for them.
function Screen.write(label, text, size)
    label.Text, label.Size = text, size
    label.Size = size * math.min(1, label.Transform.Rect.Size.x / label.PreferredWidth)
end

Screen.update()
Engine.Frame.On(Engine.EPhase.INPUT, Screen.update)

return Screen
