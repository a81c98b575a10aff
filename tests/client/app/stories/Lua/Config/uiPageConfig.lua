return {
    [1] = { name = "ShopPage", res_path = "ShopPage", lua_class_path = "UI.ShopPage", leave = "Panel/Leave" },
    [4] = { name = "QuestionPage", res_path = "QuestionPage", lua_class_path = "UI.QuestionPage" },
}
