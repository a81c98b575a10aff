#pragma once

#include "tools/pack/MadePart.h"

/// What is wrong with a script and where, to stand behind the file's name: ":3: unexpected symbol near 'then'". Or
/// nothing.
std::string FaultInLua(std::string_view aSource);

/// Whether the source has one of these names, or a text that ends so: what comments say doesn't count.
bool Mentions(std::string_view aSource, std::initializer_list<std::string_view> aNames);

/// Notes the scripts that a sound source requires, and what the pages' lists name. Nobody can know names that are put
/// together while the game runs. What may be missing is required in a `pcall`, or behind a look at `HOSTENV_EDITOR` and
/// its like or at `LuaExist`.
///
/// Gives what looks wrong, to stand behind the file's name: of two pages with the same number, the first can't be
/// opened.
std::vector<std::string> NoteNeeds(std::string_view aSource, MadeAsset &aScript);
