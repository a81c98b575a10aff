-- The pages, by the numbers that open them: the template in Assets/GameResources/UI/Objtpls, and the script.
return {
    { name = "LoginPage", res_path = "LoginPage", lua_class_path = "UI.LoginPage" },
    { name = "MainPage", res_path = "MainPage", lua_class_path = "UI.MainPage" },
    { name = "SettingsPage", res_path = "SettingsPage", lua_class_path = "UI.SettingsPage" },
    { name = "PopupPage", res_path = "PopupPage", lua_class_path = "UI.PopupPage" },
    { name = "TradePage", res_path = "TradePage", lua_class_path = "UI.TradePage" },
    { name = "CaptainPage", res_path = "CaptainPage", lua_class_path = "UI.CaptainPage" },
    { name = "StoryPage", res_path = "StoryPage", lua_class_path = "UI.StoryPage" },
    { name = "GuidePage", res_path = "GuidePage", lua_class_path = "UI.GuidePage" },
    { name = "PostcardPage", res_path = "PostcardPage", lua_class_path = "UI.PostcardPage" },
    { name = "ChestPage", res_path = "ChestPage", lua_class_path = "UI.ChestPage" },
    { name = "RankPage", res_path = "RankPage", lua_class_path = "UI.RankPage" },
    { name = "BattlePage", res_path = "BattlePage", lua_class_path = "UI.BattlePage" },
    { name = "FilmPage", res_path = "FilmPage", lua_class_path = "UI.FilmPage" },
}
