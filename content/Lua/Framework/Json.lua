-- Reads and writes JSON, which the platform speaks. Lists are tables from 1; null is nil.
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
            if code >= 0xD800 and code < 0xDC00 then -- the first half of one beyond 65535
                code = 0x10000 + (code - 0xD800) * 1024 + tonumber(text:sub(at + 2, at + 5), 16) - 0xDC00
                at = at + 6
            end
            parts[#parts + 1] = utf8.char(code)
        else
            parts[#parts + 1] = ESCAPES[letter]
            at = stop + 2
        end
    end
end

local function readTable(text, at, close)
    local result = {}
    while true do
        at = skip(text, at)
        if at > #text then error("a table has no end") end
        if text:sub(at, at) == close then return result, at + 1 end
        local key, value = #result + 1, nil
        if close == "}" then
            key, at = readText(text, at + 1)
            at = skip(text, at)
        end
        value, at = read(text, at)
        result[key] = value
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

function Json.encode(value)
    if type(value) == "string" then
        return '"' .. value:gsub('[%c"\\]', function(letter) return ("\\u%04x"):format(letter:byte()) end) .. '"'
    end
    if type(value) ~= "table" then return tostring(value) end
    local parts = {}
    for _, item in ipairs(value) do parts[#parts + 1] = Json.encode(item) end
    if #parts > 0 then return "[" .. table.concat(parts, ",") .. "]" end
    for key, item in pairs(value) do parts[#parts + 1] = Json.encode(key) .. ":" .. Json.encode(item) end
    return "{" .. table.concat(parts, ",") .. "}"
end

return Json
