#pragma once

#include <string>

namespace qor::server {

// Paths of PEM files.
struct Certificate {
    std::string chain;
    std::string key;
};

// Returns the server's self-signed certificate. It is created once, as players recognise its fingerprint.
Certificate ownCertificate(const std::string& folder);

std::string fingerprint(const Certificate& certificate);

}  // namespace qor::server
