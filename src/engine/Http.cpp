/*
 * Carries out HTTP requests with libcurl, each on a thread of its own. The constructor starts Run,
 * which may end early through `isThere`, checks the address, borrows a loop and drives the
 * transfer until it ends or a stop is requested. Meanwhile the library calls back into Transfer,
 * which sends the data to memory or to the file. Run then judges the result and calls `accept`,
 * and the thread sets isDone_ last. Requests share only the idle loops, behind a mutex.
 */
#include "engine/Http.h"

#include <curl/curl.h>
#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <mutex>

namespace Engine {

namespace {

// Calls the library's own function for the end of a handle.
template <auto end>
struct Ends {
  // A template, because the library's functions take different pointer types: curl_free takes a
  // void*, for example, where the owner holds a char*.
  template <class Handle>
  void operator()(Handle* handle) const {
    end(handle);
  }
};

// Request threads may come here at the same time; the static runs the initialisation once and
// keeps its result, so after a failure each later request fails too.
void InitialiseOnce() {
  static const CURLcode done = curl_global_init(CURL_GLOBAL_DEFAULT);
  if (done != CURLE_OK) throw std::runtime_error("The HTTP library can't start.");
}

// A loop keeps its connections open for the next request. That spares a download of many files several ways to the
// server and back for each.
class IdleLoops {
 public:
  using Loop = std::unique_ptr<CURLM, Ends<curl_multi_cleanup>>;

  // Moves the loop out of the list, so that no two threads drive the same one. If Run throws
  // before it calls Keep, the loop is cleaned up instead of returning here.
  Loop Take() {
    const std::lock_guard lock(mutex_);
    if (loops_.empty()) return Loop(curl_multi_init());
    Loop loop = std::move(loops_.back());
    loops_.pop_back();
    return loop;
  }
  void Keep(Loop loop) {
    const std::lock_guard lock(mutex_);
    loops_.push_back(std::move(loop));
  }

 private:
  std::mutex mutex_;
  std::vector<Loop> loops_;
};

IdleLoops& Idle() {
  static IdleLoops loops;
  return loops;
}

void CheckAddress(const std::string& url) {
  const std::unique_ptr<CURLU, Ends<curl_url_cleanup>> parts(curl_url());
  const auto part = [&](CURLUPart which) {
    char* text = nullptr;
    curl_url_get(parts.get(), which, &text, 0);
    const std::unique_ptr<char, Ends<curl_free>> owner(text);
    return std::string(text ? text : "");
  };
  if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK) {
    throw std::invalid_argument(fmt::format("'{}' is no address.", url));
  }
  const std::string host = part(CURLUPART_HOST);
  if (part(CURLUPART_SCHEME) != "https" && host != "127.0.0.1" && host != "localhost" && host != "[::1]") {
    throw std::invalid_argument(fmt::format("'{}' isn't encrypted: use https.", url));
  }
}

bool IsSuccess(long status) { return status >= 200 && status < 300; }

}  // namespace

// What the library's callbacks work on. It lives on the stack of Run, and the handle holds its
// address, so it must outlive the handle.
struct HttpRequest::Transfer {
  HttpRequest& request;
  CURL* handle = nullptr;
  std::ofstream file{};
  curl_off_t kept = 0;  // bytes that the file had already
  std::uintmax_t size = 0;
  std::string failure{};

  // Returning less than count makes the library end the transfer with an error; Run then prefers
  // the text in `failure` to the library's own.
  static std::size_t OnData(char* data, std::size_t, std::size_t count, void* self) {
    return static_cast<Transfer*>(self)->Take({data, count}) ? count : 0;
  }
  static int OnProgress(void* self, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
    const auto& transfer = *static_cast<Transfer*>(self);
    // The answer to a range counts only the rest: with 300 bytes kept, 200 of 700 received give
    // 500 / 1000, or 0.5. The body of an error answer doesn't move the progress.
    if (total > 0 && transfer.failure.empty() && IsSuccess(transfer.Status())) {
      transfer.request.progress_ = static_cast<float>(transfer.kept + now) / static_cast<float>(transfer.kept + total);
    }
    return 0;
  }

  long Status() const {
    long status = 0;
    curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    return status;
  }

  // Called for each piece of the body, when the status is already known. The body of an error
  // answer goes to memory even when a file is wanted, so that it never mixes with the bytes kept
  // there.
  bool Take(std::string_view data) {
    const long status = Status();
    size += data.size();
    if (size + static_cast<std::uintmax_t>(kept) > request.query_.largest) return Refuse("The answer is too large.");
    if (request.query_.file.empty() || !IsSuccess(status)) {
      request.body_ += data;
      return true;
    }
    if (!file.is_open()) {  // a server that can't go on sends all of it again
      // Status 206 brings the bytes after those kept, so they are appended. Another success starts
      // from byte 0: the file is emptied, and `kept` must drop to 0 or size and progress would
      // count the old bytes too.
      const auto mode = status == 206 ? std::ios::app : std::ios::trunc;
      if (status != 206) kept = 0;
      file.open(request.query_.file, std::ios::binary | std::ios::out | mode);
    }
    file << data;
    return file.good() || Refuse(fmt::format("{} can't be written.", request.query_.file));
  }

  // What came is of no use, and only takes room.
  bool Refuse(std::string why) {
    failure = std::move(why);
    request.progress_ = 0;
    file.close();
    // A file left here would make the next request ask only for what follows the refused bytes.
    if (!request.query_.file.empty()) std::filesystem::remove(request.query_.file);
    return false;
  }
};

HttpRequest::HttpRequest(HttpQuery query)
    : query_(std::move(query)), thread_([this](const std::stop_token& stop) {
        try {
          Run(stop);
        } catch (const std::exception& error) {
          error_ = error.what();
          progress_ = 0;  // what came is of no use
        }
        // Must come after all results are written: the release pairs with the acquire in
        // keepWaiting, which lets the waiting thread read the error, status and body without a
        // lock.
        isDone_.store(true, std::memory_order_release);
        isDone_.notify_all();
      }) {}

// The destructor of thread_ requests a stop and joins, so this returns only when Run has ended,
// including an `accept` that is under way.
HttpRequest::~HttpRequest() = default;

void HttpRequest::Run(const std::stop_token& stop) {
  // Ends as a success with status 0 and an empty body, and without a call of `accept`.
  if (query_.isThere && query_.isThere()) {
    progress_ = 1;
    return;
  }
  InitialiseOnce();
  CheckAddress(query_.url);
  // The handle uses these up to its end.
  char reason[CURL_ERROR_SIZE] = "";
  Transfer transfer{*this};
  std::unique_ptr<curl_mime, Ends<curl_mime_free>> form;
  const std::unique_ptr<CURL, Ends<curl_easy_cleanup>> handle(curl_easy_init());
  IdleLoops::Loop loop = Idle().Take();
  transfer.handle = handle.get();
  if (!query_.file.empty() && std::filesystem::exists(query_.file)) {
    transfer.kept = static_cast<curl_off_t>(std::filesystem::file_size(query_.file));
  }

  const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(handle.get(), option, value); };
  set(CURLOPT_URL, query_.url.c_str());
  set(CURLOPT_PROTOCOLS_STR, "http,https");
  set(CURLOPT_REDIR_PROTOCOLS_STR, "https");
  set(CURLOPT_FOLLOWLOCATION, 1L);
  set(CURLOPT_MAXREDIRS, 5L);
  set(CURLOPT_NOSIGNAL, 1L);
  set(CURLOPT_QUICK_EXIT, 1L);  // whoever drops the request doesn't wait for the name server
  set(CURLOPT_CONNECTTIMEOUT, static_cast<long>(query_.silence));
  set(CURLOPT_MAXAGE_CONN, 5L);  // later a phone may have another network
  set(CURLOPT_LOW_SPEED_LIMIT, 1L);
  set(CURLOPT_LOW_SPEED_TIME, static_cast<long>(query_.silence));
  // A file may take as long as it needs while bytes keep coming; only an answer kept in memory has
  // a limit for the whole.
  if (query_.file.empty()) set(CURLOPT_TIMEOUT, 120L);
  set(CURLOPT_ERRORBUFFER, reason);
  set(CURLOPT_WRITEFUNCTION, &Transfer::OnData);
  set(CURLOPT_WRITEDATA, &transfer);
  set(CURLOPT_NOPROGRESS, 0L);
  set(CURLOPT_XFERINFOFUNCTION, &Transfer::OnProgress);
  set(CURLOPT_XFERINFODATA, &transfer);
  // Not CURLOPT_RESUME_FROM: that fails where the server sends the whole file again.
  if (transfer.kept > 0) set(CURLOPT_RANGE, fmt::format("{}-", transfer.kept).c_str());
  if (!query_.form.empty()) {
    form.reset(curl_mime_init(handle.get()));
    for (const auto& [name, value] : query_.form) {
      curl_mimepart* const part = curl_mime_addpart(form.get());
      curl_mime_name(part, name.c_str());
      curl_mime_data(part, value.data(), value.size());
    }
    set(CURLOPT_MIMEPOST, form.get());
  }

  curl_multi_add_handle(loop.get(), handle.get());
  {
    // Wakes the poll below, which could otherwise sleep for up to a second after a stop. The block
    // ends the callback before the loop is given back, so a late stop can't touch a loop that is
    // no longer ours.
    const std::stop_callback wake(stop, [&] { curl_multi_wakeup(loop.get()); });
    int running = 1;
    while (running && !stop.stop_requested()) {
      curl_multi_perform(loop.get(), &running);
      if (running) curl_multi_poll(loop.get(), nullptr, 0, 1000, nullptr);
    }
  }
  int left = 0;
  const CURLMsg* const message = curl_multi_info_read(loop.get(), &left);
  // There is no message when a stop ended the loop early. The result is copied here because the
  // message doesn't survive the removal of the handle.
  const CURLcode result = message ? message->data.result : CURLE_ABORTED_BY_CALLBACK;
  const long status = transfer.Status();
  curl_multi_remove_handle(loop.get(), handle.get());
  Idle().Keep(std::move(loop));
  status_ = static_cast<int>(status);
  // If the file already holds all 500 bytes, the range "500-" asks for nothing that exists and the
  // server answers 416. That counts as success, and `accept` judges the file.
  const bool hadAll = status == 416 && transfer.kept > 0;  // nothing is left to send
  if (result != CURLE_OK) {
    // A broken connection leaves the partial file in place, so a later request can go on from its
    // end.
    error_ = !transfer.failure.empty() ? transfer.failure : *reason ? reason : curl_easy_strerror(result);
  } else if (!IsSuccess(status) && !hadAll) {
    error_ = fmt::format("The server answered with status {}.", status);
  } else {
    // Closing writes out what is still buffered, so that `accept` finds the whole file.
    transfer.file.close();
    if (query_.accept) query_.accept(body_);
    progress_ = 1;
  }
}

}  // namespace Engine
