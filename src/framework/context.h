#pragma once

#include "framework/command_map.h"
#include "framework/mediator_map.h"

namespace qor {

// A part of the program with rules of its own: the application, the menu, a battle. Its owner holds it by Own
// and starts it when its view reaches the stage. All its rules end with it, at once, also when one of its own
// commands lets it go; its objects stay until the end of the frame.
class Context : public Releasable {
public:
    explicit Context(Injector* parent = nullptr) : injector(parent) {}

    void start();
    void silence() override;

    Injector injector;
    CommandMap commands{injector};
    MediatorMap mediators{injector};

protected:
    virtual void startup() = 0;  // makes the rules
    virtual void dispose() {}  // undoes, while they still hold, what startup() and the commands did elsewhere

private:
    enum { waiting, started, ended } m_state = waiting;
};

}  // namespace qor
