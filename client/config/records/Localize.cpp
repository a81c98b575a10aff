/*
 * Describes four text records during static initialization; only LocalizeUi has a member to list,
 * while the other three are empty structs and get just a name and a constructor.
 */
#include "client/config/records/Localize.h"

#include "engine/core/Describe.h"

using Engine::Describe;

namespace Quillmark::Game::Config
{
static const auto pages =
    Describe<LocalizeUi>("Quillmark.Game.Config.LocalizeUi").Members<&LocalizeUi::Text>().Constructor();
static const auto game = Describe<LocalizeGame>("Quillmark.Game.Config.LocalizeGame").Constructor();
static const auto items = Describe<LocalizeItem>("Quillmark.Game.Config.LocalizeItem").Constructor();
static const auto skills = Describe<LocalizeSkill>("Quillmark.Game.Config.LocalizeSkill").Constructor();
}
