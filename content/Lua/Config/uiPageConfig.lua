-- The pages, by the numbers that open them: the template in Assets/GameResources/UI/Objtpls, and the script.
-- Below `leave` is the button that leaves the page, which Framework/Back.lua presses for the back key. From the captain's
-- desk, that leads to the settings, and there is the way out.
-- Whatever the game, 4 is the page for messages, also the client's own.
return {
    [1] = { name = "LoginPage", res_path = "LoginPage", lua_class_path = "UI.LoginPage" },
    [2] = { name = "MainPage", res_path = "MainPage", lua_class_path = "UI.MainPage", leave = "Top/Settings" },
    [3] = { name = "SettingsPage", res_path = "SettingsPage", lua_class_path = "UI.SettingsPage", leave = "Panel/Buttons" },
    [4] = { name = "PopupPage", res_path = "PopupPage", lua_class_path = "UI.PopupPage", leave = "Panel/Buttons" },
    [5] = { name = "TradePage", res_path = "TradePage", lua_class_path = "UI.TradePage", leave = "Panel/Close" },
    [6] = { name = "CaptainPage", res_path = "CaptainPage", lua_class_path = "UI.CaptainPage", leave = "Panel/Close" },
    [7] = { name = "StoryPage", res_path = "StoryPage", lua_class_path = "UI.StoryPage", leave = "Skip" },
    [8] = { name = "GuidePage", res_path = "GuidePage", lua_class_path = "UI.GuidePage" },
    [9] = { name = "PostcardPage", res_path = "PostcardPage", lua_class_path = "UI.PostcardPage", leave = "" },
    [10] = { name = "ChestPage", res_path = "ChestPage", lua_class_path = "UI.ChestPage", leave = "Panel/Take" },
    [11] = { name = "RankPage", res_path = "RankPage", lua_class_path = "UI.RankPage", leave = "Panel/Leave" },
    [12] = { name = "BattlePage", res_path = "BattlePage", lua_class_path = "UI.BattlePage", leave = "All/Leave" },
    [13] = { name = "FilmPage", res_path = "FilmPage", lua_class_path = "UI.FilmPage" },
}
