#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// What goes wrong with an answer.
struct ContentFault {
  int status = 0;                            // answered instead of the file; 0 is none
  std::optional<std::size_t> cutAfter = {};  // so many bytes of the file; then the connection ends
  bool isSilent = false;                     // nothing comes, or nothing more where `cutAfter` says so
  bool hasNoRanges = false;                  // sends the whole file to whoever asks for the rest
  int times = 1;                             // so many answers
};

// Plays the content server for tests and for a client without one: a folder of files over HTTP, on this machine only,
// on a thread of its own. All operations may be called from any thread.
class ContentServer {
 public:
  // Port 0 is one that the system chooses. Throws std::system_error when the port is taken.
  explicit ContentServer(std::string folder, std::uint16_t port = 0);
  ~ContentServer();

  std::string Url() const;  // without a slash at its end

  // Serves a text at a path, such as "/version", before any file.
  void Serve(std::string path, std::string text);
  // Serves the version document at "/version": for every version of the client the content comes from here, and the
  // server list at "/servers" names one group, with the game server at that port of this machine.
  void ServeVersion(std::uint16_t gameServerPort);

  // What goes wrong next with a path. The last call for it holds.
  void Fail(std::string path, ContentFault fault);

  // The paths asked for since the last time, in order; " from 100" follows where only the rest was asked for.
  std::vector<std::string> TakeRequests();

 private:
  struct State;
  class Connection;
  std::unique_ptr<State> state_;
};
