#pragma once
#include "engine/Http.h"
#include "ui/Page.h"

// For developers: tries the request engine from a page.
class TestPage : public Page {
 public:
  void OnClick();
  Task WaitForRequest(std::shared_ptr<HttpRequest> download);
  static ComponentParts Parts();
};
