-- The sections that pages open inside themselves.
return {
    { name = "FleetSection", res_path = "FleetSection", lua_class_path = "UI.FleetSection" },
    { name = "YardSection", res_path = "YardSection", lua_class_path = "UI.YardSection" },
    { name = "TownSection", res_path = "TownSection", lua_class_path = "UI.TownSection" },
    { name = "QuaySection", res_path = "QuaySection", lua_class_path = "UI.QuaySection" },
    { name = "ChartSection", res_path = "ChartSection", lua_class_path = "UI.ChartSection" },
    -- in the town
    { name = "StoresSection", res_path = "StoresSection", lua_class_path = "UI.StoresSection" },
    { name = "RanksSection", res_path = "RanksSection", lua_class_path = "UI.RanksSection" },
    { name = "TalkSection", res_path = "TalkSection", lua_class_path = "UI.TalkSection" },
    { name = "LogSection", res_path = "LogSection", lua_class_path = "UI.LogSection" },
}
