-- The sections that pages open inside themselves.
return {
    { name = "FleetSection", res_path = "ListSection", lua_class_path = "UI.FleetSection" },
    { name = "YardSection", res_path = "ListSection", lua_class_path = "UI.YardSection" },
    { name = "QuaySection", res_path = "QuaySection", lua_class_path = "UI.QuaySection" },
}
