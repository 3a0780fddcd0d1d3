#pragma once

#include <string>

namespace qor::server {

// Files in the PEM form.
struct Certificate {
    std::string chain;
    std::string key;
};

// The server's own, made at its first start: players know it by its fingerprint, so it must stay the same.
Certificate ownCertificate(const std::string& folder);

std::string fingerprint(const Certificate& certificate);

}  // namespace qor::server
