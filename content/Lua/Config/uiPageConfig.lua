-- The pages, by the numbers that open them: the template in Assets/GameResources/UI/Objtpls, and the script.
return {
    [1] = { name = "LoginPage", res_path = "LoginPage", lua_class_path = "UI.LoginPage" },
    [2] = { name = "MainPage", res_path = "MainPage", lua_class_path = "UI.MainPage" },
    [3] = { name = "SettingsPage", res_path = "SettingsPage", lua_class_path = "UI.SettingsPage" },
    [4] = { name = "PopupPage", res_path = "PopupPage", lua_class_path = "UI.PopupPage" },
    [5] = { name = "TradePage", res_path = "TradePage", lua_class_path = "UI.TradePage" },
    [6] = { name = "CaptainPage", res_path = "CaptainPage", lua_class_path = "UI.CaptainPage" },
    [7] = { name = "StoryPage", res_path = "StoryPage", lua_class_path = "UI.StoryPage" },
    [8] = { name = "GuidePage", res_path = "GuidePage", lua_class_path = "UI.GuidePage" },
    [9] = { name = "PostcardPage", res_path = "PostcardPage", lua_class_path = "UI.PostcardPage" },
    [10] = { name = "ChestPage", res_path = "ChestPage", lua_class_path = "UI.ChestPage" },
    [11] = { name = "RankPage", res_path = "RankPage", lua_class_path = "UI.RankPage" },
    [12] = { name = "BattlePage", res_path = "BattlePage", lua_class_path = "UI.BattlePage" },
    [13] = { name = "FilmPage", res_path = "FilmPage", lua_class_path = "UI.FilmPage" },
}
