-- The small pictures that captains put into their talk by codes such as "[smile]". UI/emoji.asset lists them.
local assets = Quillmark.Framework.AssetManager.AssetMgr.Instance
local manager = SpriteInfoManager.Instance

local SIZE = 22

local list = assets:LoadAssetSync("UI/emoji.asset", 2).Asset
manager:LoadFromJson(list, assets:LoadAssetSync("UI/emoji.spriteatlas", 2).Asset)

local Emoji = { all = list.list }

function Emoji.picture(info)
    return manager:GetSprite(info.name)
end

-- For a `SpriteText`, with tags for the codes.
function Emoji.write(text)
    return manager:ConvertShowText(text, SIZE)
end

return Emoji
