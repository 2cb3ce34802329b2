#pragma once
#include "base/DateTime.h"
#include "base/Value.h"
#include "engine/Event.h"
#include "protocol/Items.h"
#include "tools/screens/Samples.h"

#include <functional>
#include <initializer_list>
#include <memory>
#include <string_view>

// What samples show: a character with things and companions, in a lobby or a battle.

// All samples belong to a character of level 24.
void SignInForSamples();
// What a character begins with.
void GiveItems();
// What a player has after some weeks, with this character.
void GiveParty(int character);
// What the stand-in server takes for now: a Wednesday, unless a sample sets it before it signs in.
extern DateTime today;
// A character of some weeks, with a stand-in server that answers what screens ask.
void SignInAtServer(int character = 1);
// To a page and a widget over it, until the server has told them everything.
void GoTo(std::string page, const Value& data = {}, const char* widget = nullptr, const Value& shown = {});
// Both.
void OpenAtServer(std::string page, const Value& data = {}, const char* widget = nullptr, const Value& shown = {});
void RunUntil(const std::function<bool()>& isSo);
void WaitAtServer(const std::function<bool()>& isSo);  // the server's clock goes on only here

std::shared_ptr<Database::game::t_inventory> Item(int id, int count, int level = 0,
                                                  std::initializer_list<int> gems = {});

// A panel in the middle of the screen, for parts that no screen of their own has.
Ref<SceneObject> MakePanel(std::string_view layout);
void OpenInLobby(const char* widget, const Value& data = {});
// Over a battlefield, with the player's party, which has fought. `prepared` runs before the widget opens.
void OpenInBattle(const char* widget, Value data, Callback<> prepared = {});
