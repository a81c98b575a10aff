-- A film before all else. "Skip" or a key ends it, and the game goes on at once if there is no such film, or a damaged
-- one.
--
--   FilmPage.show("ending.mp4", function() ... end) -- calls back when it is over, just before it fades away
--   FilmPage.open(function() ... end)               -- the same with the game's opening film, over which its name appears
local Day = require("Game.Day")
local Harbour = require("Game.Harbour")
local Language = require("Game.Language")
local Loading = require("Framework.Loading")
local Screen = require("Framework.Screen")
local Volume = require("Game.Volume")
local openPage = require("Framework.Pages").open
local Frame, INPUT = Engine.Frame, Engine.EPhase.INPUT
local movies = Quillmark.GD.Video.VideoPlayManager.GetInstance()
local pages = Quillmark.UI.UIItemManager.Ins

local FilmPage = {}

local NARROWEST = 1 -- times as wide as high: where a screen is narrower, dark bars remain
local FADE = 0.6    -- seconds in which it appears
local TITLE = 15.6  -- seconds until the name of the game appears over the opening film
local KEYS = { Engine.EKey.ENTER, Engine.EKey.SPACE, Engine.EKey.ESCAPE, Engine.EKey.JOYSTICK_A }

-- Nobody sees or hears the world behind it.
local function rest(isResting)
    Day.rest(isResting)
    Harbour.rest(isResting)
    Volume.apply(Volume.MUSIC, isResting)
end

function FilmPage.show(file, onEnd, title)
    openPage("FilmPage", { file = file, onEnd = onEnd, title = title }, Quillmark.UI.EUILay.PLOT)
end

function FilmPage.open(onEnd)
    FilmPage.show("opening.mp4", onEnd, TITLE)
end

function FilmPage:Init(page, widgets)
    Language.write(widgets)
    local param = page:GetParam()
    self.page, self.widgets, self.onEnd, self.title = page, widgets, param.onEnd, param.title
    widgets.leave.onClick:Add(function() self:leave() end)
    self.film = movies:InitAndPlay(param.file, function() self:leave() end, nil, widgets.picture)
    self.follow = function() self:update() end
    Frame.On(INPUT, self.follow) -- in every frame, also while the game is halted
    self:update()
end

-- Once it fills the screen, nothing behind it needs to be drawn.
function FilmPage:appear(seconds)
    self.widgets.all.Alpha = math.min(1, seconds / FADE)
    if self.isAlone or seconds < FADE then return end
    self.isAlone = true
    rest(true)
    Loading.leave()
end

function FilmPage:update()
    local picture = self.widgets.picture.Transform
    Screen.fill(picture)
    local bars = math.max(0, picture.Size.y - picture.Size.x / NARROWEST)
    picture.SizeDelta = picture.SizeDelta - Engine.Vector2(0, bars)
    local player = self.film:GetMediaPlayer()
    local seconds = player and player.Seconds or 0
    if not self.closeTime then self:appear(seconds) end
    self.film:SetVolum(self.widgets.all.Alpha * Volume.of(Volume.MUSIC) / 100)
    if self.title and seconds >= self.title then
        self.title = nil
        self.widgets.title:Play(true, "", true)
    end
    for _, key in ipairs(KEYS) do
        if Engine.Input.WentKeyDown(key) then self:leave() end
    end
    if self.closeTime and Engine.Time.UnscaledNow() >= self.closeTime then
        self.closeTime = math.huge
        pages:ClosePage(self.page.Id)
    end
end

function FilmPage:leave()
    if self.closeTime then return end
    self.closeTime = Engine.Time.UnscaledNow() + 0.05 -- once what comes next is complete
    rest(false)
    if self.onEnd then self.onEnd() end
end

function FilmPage:DoDestroy()
    Frame.Off(INPUT, self.follow)
    if not self.closeTime then rest(false) end -- somebody else has closed it
    movies:Destroy(self.film)
end

return FilmPage
