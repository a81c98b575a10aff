-- The sections that pages open inside themselves, by their numbers.
return {
    [1] = { name = "FleetSection", res_path = "FleetSection", lua_class_path = "UI.FleetSection" },
    [2] = { name = "YardSection", res_path = "YardSection", lua_class_path = "UI.YardSection" },
    [3] = { name = "TownSection", res_path = "TownSection", lua_class_path = "UI.TownSection" },
    [4] = { name = "QuaySection", res_path = "QuaySection", lua_class_path = "UI.QuaySection", needs = {
        "Scene/Quay.objtpl", "Scene/Sailor.objtpl", "Scene/Cat.objtpl",
        "Models/quay.glb", "Models/captain.glb", "Models/sailor.glb",
    } },
    [5] = { name = "ChartSection", res_path = "ChartSection", lua_class_path = "UI.ChartSection", needs = {
        "Chart/Chart.objtpl", "Chart/Fog.objtpl", "Chart/pictures.asset",
    } },
    -- in the town
    [6] = { name = "StoresSection", res_path = "StoresSection", lua_class_path = "UI.StoresSection" },
    [7] = { name = "RanksSection", res_path = "RanksSection", lua_class_path = "UI.RanksSection" },
    [8] = { name = "TalkSection", res_path = "TalkSection", lua_class_path = "UI.TalkSection" },
    [9] = { name = "LogSection", res_path = "LogSection", lua_class_path = "UI.LogSection" },
}
