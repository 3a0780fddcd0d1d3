#include "base/release.h"

#include <vector>

namespace qor {
namespace {

std::vector<Releasable*>& letGo() {
    static auto* list = new std::vector<Releasable*>;  // outlives every static object that lets go
    return *list;
}

}  // namespace

Releasable::~Releasable() { forget(); }

void Releasable::forget() {
    if (m_self) *m_self = nullptr;
    m_self.reset();
}

void Release::operator()(Releasable* object) const {
    object->silence();
    object->forget();
    letGo().push_back(object);
}

void releaseNow() {
    std::vector<Releasable*> objects;
    objects.swap(letGo());
    for (const Releasable* object : objects) {
        delete object;
        releaseNow();  // its parts, before what they may need
    }
}

}  // namespace qor
