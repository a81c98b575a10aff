-- Reads and writes JSON, which the platform speaks. Lists are tables from 1; null is nil, also within
-- them: go through such a list by its numbers, from 1 to #.
local Json = {}

local ESCAPES = { b = "\b", f = "\f", n = "\n", r = "\r", t = "\t", ['"'] = '"', ["\\"] = "\\", ["/"] = "/" }

local function skip(text, at)
    return text:find("[^%s,:]", at) or #text + 1
end

local read

local function readText(text, at)
    local parts = {}
    while true do
        local stop = text:find('["\\]', at) or error("a text has no end")
        parts[#parts + 1] = text:sub(at, stop - 1)
        if text:sub(stop, stop) == '"' then return table.concat(parts), stop + 1 end
        local letter = text:sub(stop + 1, stop + 1)
        if letter == "u" then
            local code = tonumber(text:sub(stop + 2, stop + 5), 16)
            at = stop + 6
            local low = code & 0xFC00 == 0xD800 and text:match("^\\u([dD][c-fC-F]%x%x)", at)
            if low then -- both halves of one beyond 65535
                code, at = 0x10000 + (code & 0x3FF) * 1024 + (tonumber(low, 16) & 0x3FF), at + 6
            elseif code & 0xF800 == 0xD800 then -- one half, since somebody has cut the text there
                code = 0xFFFD
            end
            parts[#parts + 1] = utf8.char(code)
        else
            parts[#parts + 1] = ESCAPES[letter]
            at = stop + 2
        end
    end
end

local function readTable(text, at, close)
    local result, place, last = {}, 0, 0
    while true do
        at = skip(text, at)
        if at > #text then error("a table has no end") end
        if text:sub(at, at) == close then
            if close == "]" and #result < last then result = { table.unpack(result, 1, last) } end -- else # ends at a null
            return result, at + 1
        end
        place = place + 1
        local key, value = place, nil
        if close == "}" then
            key, at = readText(text, at + 1)
            at = skip(text, at)
        end
        value, at = read(text, at)
        result[key] = value
        if value ~= nil then last = place end
    end
end

function read(text, at)
    local first = text:sub(at, at)
    if first == '"' then return readText(text, at + 1) end
    if first == "{" then return readTable(text, at + 1, "}") end
    if first == "[" then return readTable(text, at + 1, "]") end
    local word = text:match("^[%w%.%+%-]+", at) or error("there is no JSON at " .. at)
    local value = tonumber(word)
    if word == "true" then value = true elseif word == "false" then value = false end
    return value, at + #word
end

function Json.decode(text)
    return (read(text, skip(text, 1)))
end

-- In 14 digits, which are enough for most. What is endless, or no number at all, has no place in JSON.
local function writeNumber(number)
    if number - number ~= 0 then return "null" end
    local text = tostring(number)
    return tonumber(text) == number and text or ("%.17g"):format(number)
end

-- Whether all its names are numbers from 1 to #, unlike those of { [1001] = 5 }.
local function isList(value)
    for key in pairs(value) do
        if math.type(key) ~= "integer" or key < 1 or key > #value then return false end
    end
    return #value > 0
end

function Json.encode(value)
    if type(value) == "string" then
        return '"' .. value:gsub('[%c"\\]', function(letter) return ("\\u%04x"):format(letter:byte()) end) .. '"'
    end
    if value == nil then return "null" end
    if type(value) == "boolean" then return tostring(value) end
    if type(value) == "number" then return writeNumber(value) end
    if type(value) ~= "table" then error("JSON can't hold " .. tostring(value)) end
    local parts = {}
    if isList(value) then
        for i = 1, #value do parts[i] = Json.encode(value[i]) end
        return "[" .. table.concat(parts, ",") .. "]"
    end
    for key, item in pairs(value) do parts[#parts + 1] = Json.encode(tostring(key)) .. ":" .. Json.encode(item) end
    return "{" .. table.concat(parts, ",") .. "}"
end

return Json
