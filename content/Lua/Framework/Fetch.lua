-- Reads assets while the game goes on, so that no frame waits for what it shows:
--
--   fetch({ "Chart/Chart.objtpl", "Chart/pictures.asset" }, function() ... end)
--
-- It calls back once all are there, and at once if it has none to read. What is made of them then keeps them loaded.
local AssetMgr = Quillmark.Framework.AssetManager.AssetMgr
local Frame, INPUT = Engine.Frame, Engine.EPhase.INPUT

local URGENT = 4

return function(paths, onFetched)
    if #paths == 0 then return onFetched() end
    local references = {}
    local function finish()
        Frame.Off(INPUT, finish)
        onFetched()
        for _, reference in ipairs(references) do reference:Dispose() end
    end
    for _, path in ipairs(paths) do
        AssetMgr.Instance:LoadAssetAsync(path, function(reference)
            table.insert(references, reference)
            -- What is made at a frame's beginning, as after a tap, moves before it is first drawn.
            if #references == #paths then Frame.On(INPUT, finish) end
        end, URGENT)
    end
end
