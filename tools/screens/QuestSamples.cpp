/*
 * Shows quests, missions, achievements and tutorial steps. Enter signs in, changes the page and
 * waits for it; then a quest or step is looked up and handed to the page or to a widget. Quests
 * are searched in the player's own data, so signing in has to come first, while tutorial steps
 * come from a table.
 */
#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/PlayerState.h"
#include "protocol/Quests.h"
#include "screens/quests/QuestPage.h"
#include "tables/TutorialInfoTable.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"

// Quests, missions, achievements and the tutorial of a character of some weeks, who plays on the stand-in server.

namespace {

PageManager& Enter(std::string page) {
  SignInAtServer(2);
  PageManager& pages = *Global::PageManager();
  pages.Transition(std::move(page));
  RunUntil([&] { return !pages.IsChangingPage(); });
  return pages;
}

// The id must be in the player's list, as the search result is used directly.
QuestRecord FindQuest(int id) {
  const auto& quests = Global::DataManager()->GameDataTable()->m_t_quest_List;
  return *std::ranges::find(quests, id, [](const auto& quest) { return quest->id; });
}

template <int quest>
void ShowQuestInfo() {
  Enter("QuestPage");
  CastTo<QuestPage>(Global::PageManager()->CurrentPage())->OnQuestInformation(FindQuest(quest));
}

template <int quest>
void ShowConversation() {
  // Enter runs before FindQuest, since C++ evaluates the object of a call before its arguments
  // from C++17 on. The quest list is therefore searched after signing in.
  Enter("LobbyPage").AddWidget("Widgets/QuestWidget", FindQuest(quest));
}

template <int step>
void ShowTutorial() {
  Enter("LobbyPage").AddWidget("Widgets/TutorialWidget", TBL::TutorialInfoTable::TutorialStep::Find(step));
}

const AddSamples samples{{"quests", [] { Enter("QuestPage"); }, true},
                         {"quest", ShowQuestInfo<201>, true},
                         {"quest-done", ShowQuestInfo<103>, true},
                         {"quest-offer", ShowConversation<202>, true},
                         {"quest-thanks", ShowConversation<107>, true},
                         {"missions", [] { Enter("ContentsMissionPage"); }, true},
                         {"achievements", [] { Enter("AchievementPage"); }, true},
                         {"tutorial-talk", ShowTutorial<201>, true},
                         {"tutorial-point", ShowTutorial<203>, true}};

}  // namespace
