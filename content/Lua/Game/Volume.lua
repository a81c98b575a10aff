-- How loud the player wants the music and the sounds, from 0 to 100. The sound banks go by the same names.
local Volume = { MUSIC = "Music_Volume", SOUND = "Sound_Volume" }

function Volume.of(what)
    return Engine.Preferences.GetInt(what, 100)
end

function Volume.set(what, volume)
    Engine.Preferences.SetInt(what, math.floor(volume))
    Volume.apply(what)
end

function Volume.apply(what, isSilent)
    SoundManager.Instance:SetMusicRTPCValue(what, isSilent and 0 or Volume.of(what))
end

return Volume
