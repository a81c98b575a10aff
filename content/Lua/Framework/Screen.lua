-- Pages for screens of any shape. The canvas is as large as Resources/start.scene says, and turned while the screen stands
-- upright: so letters and buttons are as large on both. Pages keep clear of notches.
--
--   Screen.follow(self, function(isUpright) ... end) -- at once, and when the screen gets another shape
--   Screen.dock(panel, 80, 96, 544) -- at the right, with so much room above and below; or so high at the foot of an upright
--                                   -- screen, and as wide as that
--   Screen.fill(picture)           -- also beside notches, from which its page keeps clear
--   Screen.write(label, text, 44)  -- in letters of that size, or smaller ones if they need more room
local Screen = { isUpright = false }

local SDKManager, Vector2 = SDK.QuillMarkSDKManager, Engine.Vector2
local proxy = Quillmark.UI.UIProxy.Instance
local width, height, left, right -- in pixels, with those that notches take, when it was last looked at
local canvas                     -- its size, which scripts may set

local function fit()
    local scaler = proxy.canvasScaler
    canvas = scaler.Reference
    if (canvas.x < canvas.y) ~= Screen.isUpright then canvas = Vector2(canvas.y, canvas.x) end
    scaler.Reference = canvas
    proxy:ResetDanger() -- above and below
    local pixels = math.min(width / canvas.x, height / canvas.y) -- of a unit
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
    local isSame = width == newWidth and height == newHeight and left == newLeft and right == newRight
    if isSame and canvas == proxy.canvasScaler.Reference then return end
    width, height, left, right = newWidth, newHeight, newLeft, newRight
    Screen.isUpright = width < height
    fit()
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
    panel.LocalScale = Engine.Vector3(1, 1, 1) * (isUpright and proxy.canvasScaler.Reference.x / width or 1)
end

function Screen.fill(picture)
    Screen.update() -- the platform may just have told of notches
    local page = proxy:GetLayRoot(Quillmark.UI.EUILay.MAIN)
    picture.OffsetMin, picture.OffsetMax = -page.OffsetMin, -page.OffsetMax
end

-- Writes something with the label's letters, or smaller ones if its rect is too narrow for them.
function Screen.write(label, text, size)
    label.Text, label.Size = text, size
    if label.PreferredWidth <= label.Transform.Rect.Size.x then return end
    Engine.Layout.ArrangeMarked() -- a new row has no width yet, and others may grow with their text
    local room = label.Transform.Rect.Size.x
    if room <= 0 then return end -- it is hidden
    label.Size = size * math.min(1, room / label.PreferredWidth)
    -- Letters are whole pixels wide.
    while label.PreferredWidth > room and label.Size > 1 do label.Size = label.Size - 1 end
end

Screen.update()
Engine.Frame.On(Engine.EPhase.INPUT, Screen.update)

return Screen
