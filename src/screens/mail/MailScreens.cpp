/*
 * Registers the mail components, each paired with the base type it extends, from the list's rows
 * to the button with the mark.
 */
#include "screens/ScreenTypes.h"
#include "screens/mail/MailContentsWidget.h"
#include "screens/mail/MailWindowWidget.h"

void RegisterMailScreens() {
  RegisterComponent<MailListElement, DynamicListElement>();
  RegisterComponent<MailWindowGrid, DynamicListGrid>();
  RegisterComponent<MailWindowWidget, Widget>();
  RegisterComponent<MailContentsWidget, Widget>();
  RegisterComponent<MailButton, EventHanlder>();
}
