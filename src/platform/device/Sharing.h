// Handing things to other programs: the clipboard, the share sheet, links and text messages.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "platform/Namespaces.h"

namespace platform {

class Clipboard {
 public:
  virtual ~Clipboard() = default;
  virtual void SetText(std::string_view text) = 0;
  virtual std::string Text() = 0;
};

class ShareSheet {
 public:
  struct File {
    std::filesystem::path path;
    std::string type;  // "text/plain"
  };
  virtual ~ShareSheet() = default;
  virtual bool Share(std::string_view subject, std::string_view text,
                     const std::vector<File>& files = {}) = 0;
};

class LinkOpener {
 public:
  virtual ~LinkOpener() = default;
  // Addresses come from servers and players: web pages only, unless the caller names the scheme that it
  // expects. Where nothing opens it, the web page `instead` is tried. False when the address is refused or
  // nothing can open either.
  bool Open(std::string_view address, std::string_view otherScheme = {}, std::string_view instead = {});

 protected:
  virtual bool Start(const std::string& address) = 0;
};

class SmsComposer {
 public:
  virtual ~SmsComposer() = default;
  // Shows a message ready to be sent. False when the number is none or there is nothing to write with.
  bool Compose(std::string_view number, std::string_view text);

 protected:
  virtual bool Start(const std::string& number, const std::string& text) = 0;
};

}  // namespace platform
