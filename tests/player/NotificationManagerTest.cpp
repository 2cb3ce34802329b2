/*
 * Checks how an event given by name and a list of loose arguments reaches the open screens: in
 * which order, with which values, and what the caller gets back when it can't be delivered.
 * Screens write what they hear into the shared list heard, which the fixture clears for each test
 * and which must be cleared again between two events.
 */
#include "player/NotificationManager.h"

#include "tests/core/Boot.h"

namespace {

std::vector<std::string> heard;

class Screen : public EventHanlder {
 public:
  EventHandlerOrder order = EventHandlerOrder::Default;
  // Switched off as soon as this screen hears a login, which closes another screen in the middle
  // of a dispatch. It stays null in screens that close nothing.
  Ref<SceneObject> closes;

  EventHandlerOrder GetOrder() const override { return order; }
  void OnSdkG3dLogin(int code, const std::string& data, bool changeUID) override {
    heard.push_back(fmt::format("{}: {} {} {}", Host()->Name(), code, data, changeUID));
    SetActive(closes, false);
  }
  void OnCSChangeGameDataTable(const ChangedNames& names) override {
    heard.push_back(fmt::format("{}: {}", Host()->Name(), fmt::join(names, ",")));
  }
};

Ref<Screen> Open(const char* name, EventHanlder::EventHandlerOrder order) {
  const Ref<SceneObject> object = SceneObject::CreateOutside(name);
  const Ref<Screen> screen = object->Add<Screen>();
  screen->order = order;
  const Ref<SceneObject> trees[] = {object};
  World::Current().Enter(trees);
  return screen;
}

}  // namespace

class NotificationManagerTest : public BootTest {
 protected:
  NotificationManagerTest() {
    RegisterComponent<Screen>();
    Boot();
    heard.clear();
  }
  static std::string Notify(std::string_view name, const std::vector<NotificationManager::Argument>& args) {
    return Global::NotificationManager()->NotifyToEventHandler(name, args);
  }
};

TEST_F(NotificationManagerTest, PagesHearBeforeWidgetsAndHiddenOnesNot) {
  using enum EventHanlder::EventHandlerOrder;
  Open("widget", Widget);
  const auto other = Open("other", Default), page = Open("page", Page);
  SetActive(Open("hidden", Page), false);
  page->closes = other->Host();  // it still hears the event that is on its way, if it exists
  EXPECT_EQ(Notify("OnSdkG3dLogin", {7, std::string("Mina"), true}), "");
  EXPECT_EQ(heard, (Lines{"page: 7 Mina true", "widget: 7 Mina true", "other: 7 Mina true"}));
  heard.clear();
  EXPECT_EQ(Notify("OnCSChangeGameDataTable", {ChangedNames{"m_t_player", "m_t_guild"}}), "");
  // Only two hear it now: the login handler of page switched off other, which is skipped from the
  // next event on.
  EXPECT_EQ(heard, (Lines{"page: m_t_player,m_t_guild", "widget: m_t_player,m_t_guild"}));
}

TEST_F(NotificationManagerTest, WhatNobodyCanHearIsToldToTheCaller) {
  // With no screen open the answer speaks of a zero count, whatever the arguments. Once a page is
  // open, one argument too few and an unknown name give the same answer, "not find method".
  EXPECT_NE(Notify("OnSdkG3dShare", {1, std::string()}).find("zero count"), std::string::npos);
  Open("page", EventHanlder::EventHandlerOrder::Page);
  EXPECT_NE(Notify("OnSdkG3dShare", {1}).find("not find method"), std::string::npos);
  EXPECT_NE(Notify("OnRain", {}).find("not find method"), std::string::npos);
}
