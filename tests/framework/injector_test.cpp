/*
 * Checks how an injector finds, makes, shares and deletes objects. A class is looked up in the
 * scope that is asked and then in its parent, and the object is made in the scope that holds the
 * rule. Objects stay alive while others made from them need them, even if their rule has been
 * replaced. Deletion waits for releaseNow.
 */
#include "framework/injector.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/errors.h"

using namespace qor;

namespace {

struct IOptions : Releasable {
    virtual int volume() const = 0;
};
struct DefaultOptions : IOptions {
    int volume() const override { return 50; }
};
struct User {
    explicit User(Injector& in) : options(in.get<IOptions>()) {}
    IOptions& options;
};
// Needs IOptions only through User, which makes a chain of three for the error messages.
struct Profile {
    explicit Profile(Injector& in) : user(in.get<User>()) {}
    User& user;
};

}  // namespace

TEST(Injector, ScopesShadowTheirParentAndHoldersKeepWhatWasReplaced) {
    Injector app;
    app.singleton<IOptions, DefaultOptions>();
    app.singleton<User>();
    app.perRequest<IOptions, DefaultOptions>("backup");
    Injector battle(&app);

    IOptions& first = battle.get<IOptions>();
    EXPECT_EQ(&first, &app.get<IOptions>());

    // Hides the parent's rule for battle alone; the application keeps its first object.
    battle.singleton<IOptions, DefaultOptions>();
    EXPECT_NE(&battle.get<IOptions>(), &first);
    EXPECT_EQ(&battle.get<User>().options, &first);  // made where its rule stands

    battle.unmap<IOptions>();
    // The second call finds no rule in this scope and must not remove the parent's.
    battle.unmap<IOptions>();
    EXPECT_EQ(&battle.get<IOptions>(), &first);

    app.singleton<IOptions, DefaultOptions>();
    EXPECT_NE(&app.get<IOptions>(), &first);
    // The replaced options must survive this, because User still holds a reference to them.
    releaseNow();
    EXPECT_EQ(battle.get<User>().options.volume(), 50);

    // Both temporary objects live until the end of the statement, so their addresses can't be
    // equal by reuse.
    EXPECT_NE(battle.create<IOptions>("backup"), battle.create<IOptions>("backup"));
    EXPECT_TRUE(battle.has<IOptions>("backup"));
    EXPECT_FALSE(battle.has<IOptions>("persistence"));
}

TEST(Injector, ErrorsNameWhatIsMissingAndWhoNeedsIt) {
    struct Loop {
        explicit Loop(Injector& in) { in.get<Loop>(); }
    };
    Injector in;
    in.singleton<User>();
    in.singleton<Profile>();
    in.singleton<Loop>();
    in.perRequest<IOptions, DefaultOptions>("backup");
    // Returns the message of the expected error, or "none" if nothing was thrown, which then fails
    // the comparison.
    const auto error = [](auto call) -> std::string {
        try {
            call();
        } catch (const IllegalOperationError& thrown) {
            return thrown.what();
        }
        return "none";
    };
    using testing::HasSubstr;
    for (int i = 0; i < 2; ++i) {  // a failed make leaves the rule as it was
        // The message names User, which asks for the options directly, and not Profile, where the
        // request began.
        EXPECT_THAT(error([&] { in.get<Profile>(); }),
                    testing::MatchesRegex("no rule for .*IOptions, which .*User needs"));
        EXPECT_THAT(error([&] { in.get<Loop>(); }), HasSubstr("needs itself"));
    }
    EXPECT_THAT(error([&] { in.get<IOptions>("backup"); }),
                HasSubstr("IOptions \"backup\" is made for each request"));

    in.singleton<IOptions, DefaultOptions>();
    EXPECT_THAT(error([&] { in.create<IOptions>(); }), HasSubstr("one for all"));
    // The rules that failed above work now, without being mapped again.
    EXPECT_EQ(in.get<Profile>().user.options.volume(), 50);
}

TEST(Injector, ItsObjectsFallSilentAtOnceAndGoBeforeWhatTheyNeed) {
    // Static because the member functions of local classes can't use the ordinary variables of the
    // function around them.
    static std::string gone;
    static Signal<> news;
    struct Model : Listener {
        Model() { news.add(*this, &Model::hear); }
        ~Model() { gone += "model "; }
        void hear() { gone += "heard "; }
    };
    struct Call : Releasable {
        ~Call() override { gone += "call "; }
    };
    struct Service : Releasable {
        // Asking for the model here makes it a need of the service, so it has to be deleted after
        // it. The call is a member and goes right after the destructor's body.
        explicit Service(Injector& in) : call(in.create<Call>()) { in.get<Model>(); }
        ~Service() override { gone += "service "; }
        Own<Call> call;
    };
    {
        Injector in;
        in.perRequest<Call>();
        in.singleton<Model>();
        in.singletonNow<Service>();
        news();
        in.silence();
        news();
    }
    // The injector is gone, but its objects aren't deleted yet; the second news was not heard.
    EXPECT_EQ(gone, "heard ");
    releaseNow();
    EXPECT_EQ(gone, "heard service call model ");
}
