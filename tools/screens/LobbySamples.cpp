/*
 * Shows the lobby by day and by night, and with menus, widgets or a character model over it. The
 * player's data comes from GiveParty, directly or through OpenInLobby, and then a transition to
 * the page is started. The functions here don't wait for it: what needs the finished page runs in
 * a coroutine that first waits for the change, or in a callback handed to the transition. No
 * sample here signs in at the server, so extra rows are put straight into the player table.
 */
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/graphics/Camera.h"
#include "network/NetworkManager.h"
#include "player/ContentsManager.h"
#include "player/NotificationManager.h"
#include "protocol/Mail.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "protocol/Quests.h"
#include "screens/lobby/HudWidget.h"
#include "screens/lobby/LobbyPage.h"
#include "tables/EventSystemTable.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"

namespace {

using namespace Database::game;

// The clock is set before GiveParty, which reckons the last change of stamina back from the
// present time. The other way round, that time would belong to the old clock.
void GoToLobby(int hour) {
  Global::NetworkManager()->SetNow(DateTime(2026, 12, 23, hour, 20).Ticks());
  GiveParty(2);
  Global::PageManager()->Transition("LobbyPage");
}
void ShowLobbyByDay() { GoToLobby(1); }
void ShowLobbyByNight() { GoToLobby(4); }

// With its panels open, and marks on its buttons.
void ShowLobbyMenus() {
  GoToLobby(1);
  const auto mail = std::make_shared<t_mail_box>();
  mail->uid = 1;
  // In the list before Notify is called, so that the mail is already there when marks are worked
  // out.
  Global::DataManager()->GameDataTable()->m_t_mail_box_List = std::vector{mail};
  Global::NotificationManager()->Notify({});
  // The lambda captures nothing and has to stay so: it is gone after this statement, while the
  // coroutine can go on.
  Global::StartCoroutine([]() -> Task {
    co_await Until([] { return !Global::PageManager()->IsChangingPage(); });
    CastTo<LobbyPage>(Global::PageManager()->CurrentPage())->_eventButtonUIModule->OnClick();
    Global::PageManager()->GetWidget<HudWidget>("Widgets/HudWidget")->SetPageShortCutState(true);
  }());
}

// The player has touched the hero.
void ShowCheer() {
  GoToLobby(4);
  Global::StartCoroutine([]() -> Task {
    co_await Until([] { return !Global::PageManager()->IsChangingPage(); });
    co_await Seconds(1.7);
    // Worked out after the waits, so that it fits where the hero and the camera are by then. The
    // point lies 0.9 above the hero's position, and its depth is dropped for the pointer.
    const Vector3 hero = Camera::Main()->WorldToScreenPoint(FindObject("Stand0")->Position() + Vector3{0, 0.9f, 0});
    PointerEvent click;
    click.kind = PointerKind::Click;
    click.pressPosition = {hero.x, hero.y};
    CastTo<LobbyPage>(Global::PageManager()->CurrentPage())->OnPointer(click);
  }());
}

// On the third day.
void ShowCalendar() {
  OpenInLobby("Widgets/LoginEventWidget", TBL::EventSystemTable::EventScheduler::Find(1100));
  const auto days = std::make_shared<t_event_system_login_reward>();
  days->event_group_id = 10020;
  // Two are counted, which leaves the third as the next.
  days->reward_count = 2;
  Global::DataManager()->GameDataTable()->m_t_event_system_login_reward_List = std::vector{days};
  Global::ContentsManager()->Event_id_list = std::vector{3};
}
void ShowLevelRewards() {
  OpenInLobby("Widgets/LevelUpEventWidget");
  const auto taken = std::make_shared<t_event_system_level_up_reward>();
  taken->index = 1;
  Global::DataManager()->GameDataTable()->m_t_event_system_level_up_reward_List = std::vector{taken};
}
void ShowLevelUp() { OpenInLobby("Widgets/LevelUpWidget"); }
void ShowOptions() { OpenInLobby("Widgets/AccountOptionWidget"); }
void ShowPotions() { OpenInLobby("Widgets/InGameItemSettingWidget"); }
void ShowWhoIsHere() { OpenInLobby("Widgets/CharaterInfoWindow"); }

void OpenModel() {
  CharacterRequest request;
  request.id = 2;
  request.level = 5;
  // The character arrives through this callback, as the coroutine need not be finished when it has
  // been started. It is made active before its host goes to the widget.
  const CharacterManager::Give show{Global::CharacterManager(), [](const Ref<Character>& character) {
                                      SetActive(character, true);
                                      Global::PageManager()->AddWidget("Widgets/DetailViewerWidget", character->Host());
                                    }};
  Global::StartCoroutine(Global::CharacterManager()->GetCharacterObject(request, show));
}
void ShowModel() {
  GiveParty(2);
  // OpenModel is handed over, not called, so the transition decides when the character is fetched.
  Global::PageManager()->Transition("LobbyPage", true, {Global::PageManager(), OpenModel});
}

const AddSamples samples{{"lobby-day", ShowLobbyByDay, true},
                         {"lobby-night", ShowLobbyByNight, true},
                         {"lobby-menus", ShowLobbyMenus, true},
                         {"cheer", ShowCheer, true},
                         {"model", ShowModel, true},
                         {"calendar", ShowCalendar, true},
                         {"level-rewards", ShowLevelRewards, true},
                         {"level-up", ShowLevelUp, true},
                         {"options", ShowOptions, true},
                         {"who", ShowWhoIsHere, true},
                         {"potions", ShowPotions, true}};

}  // namespace
