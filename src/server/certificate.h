#pragma once

#include <string>

namespace qor::server {

// Paths of PEM files.
struct Certificate {
    std::string chain;
    std::string key;
};

// Returns the server's self-signed certificate. It is created only once, because games check its fingerprint.
Certificate ownCertificate(const std::string& folder);

std::string fingerprint(const Certificate& certificate);

}  // namespace qor::server
