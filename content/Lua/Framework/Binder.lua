-- Ties a screen to its widgets by names: what its script puts into `self.data` is seen, and presses call its functions.
-- The template says which widget shows what; docs/binding.md tells how. This is all that Lua/UI/BagPage_Binder.lua needs:
--
--   return require("Framework.Binder")
local Binder = {}

local BindId, TEXT = Quillmark.Framework.UI.BindId, Quillmark.Framework.UI.EBindType.TEXT

-- The client has a number for each name, and asks by that.
local names = setmetatable({}, { __index = function(names, id)
    local name = BindId.NameOf(id)
    names[id] = name ~= "" and name or id
    return names[id]
end })

function Binder.new(binder)
    return setmetatable({ binder = binder, kinds = {}, values = {}, item = {} }, { __index = Binder })
end

-- From now on, what is written into the data is seen at once.
function Binder:setLuaLayer(layer)
    self.layer, layer.data = layer, layer.data or {}
    local values = self.values
    for name, value in pairs(layer.data) do values[name] = value end
    for name in pairs(values) do layer.data[name] = nil end
    setmetatable(layer.data, {
        __index = values,
        __newindex = function(_, name, value)
            if values[name] == value then return end
            values[name] = value
            for kind, source in pairs(self.kinds[name] or {}) do
                self.binder:NotifyUpdateBindSource(source, value, kind)
            end
        end,
        __pairs = function() return next, values end,
    })
    eventManager:AddListener("language", self, function() self.binder:NotifyUpdateLanguage() end)
end

function Binder:getBindData(source, kind)
    local name = names[source]
    local kinds = self.kinds[name]
    if not kinds then
        kinds = {}
        self.kinds[name] = kinds
    end
    kinds[kind] = source
    return self.values[name]
end

-- The text of that name in the player's language. It is empty until all of its data is there.
local function localize(text, sources, values)
    local args = {}
    for i, source in ipairs(sources or {}) do
        args[i] = values[names[source]]
        if args[i] == nil then return "" end
    end
    local answer = HostcodeToLuaFunction.UI_FormatText(names[text], args)
    if not answer[1] then error(answer[2], 0) end
    return answer[2]
end

function Binder:getLocalizeBindData(sources, text)
    for _, source in ipairs(sources or {}) do self:getBindData(source, TEXT) end
    return localize(text, sources, self.values)
end

-- What `itemData` of the screen gives for an item: asked once each time that the item is filled.
local function dataOf(self, group, item, view, what)
    local last = self.item
    if last.view ~= view or last.group ~= group or last.number ~= item or last.asked[what] then
        last = { view = view, group = group, number = item, asked = {}, values = self.layer:itemData(group, item) or {} }
        self.item = last
    end
    last.asked[what] = true
    return last.values
end

function Binder:getSvBindData(source, group, item, view, kind)
    return dataOf(self, group, item, view, source * 4 + kind)[names[source]]
end

function Binder:getSvLocalizeBindData(sources, text, group, item, view)
    return localize(text, sources, dataOf(self, group, item, view, -text))
end

local function call(self, id, ...)
    local name = names[id]
    if not self.layer[name] then error("the screen's script has no function \"" .. name .. '"', 0) end
    self.layer[name](self.layer, ...)
end

function Binder:callBindFunc(_, id, params)
    call(self, id, params)
end

function Binder:callSvBindFunc(_, id, group, item, params)
    call(self, id, group, item, params)
end

function Binder:destroy()
    eventManager:RemoveListeners(self)
end

Binder.recyle = Binder.destroy

return Binder
