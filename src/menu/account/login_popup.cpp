/*
 * Lets the player log in with name and password, or go on to registration. confirm() checks that
 * both fields are filled before it calls the account. A refusal comes back through the account's
 * signal, and explain() shows it in the form's two alert texts.
 */
#include <climits>

#include "base/texts.h"
#include "display/stage.h"
#include "menu/main_menu.h"
#include "messages/refusals.h"

namespace qor {
namespace {

constexpr MenuPlace FORM{{100, 160}, {100, 160}, {100, 160}, {228, 160}},
    INVITATION{{540, 160}, {540, 160}, {540, 160}, {668, 160}},
    REGISTRATION{{606, 380}, {606, 380}, {606, 380}, {734, 380}},
    BACK{{100, 480}, {100, 480}, {100, 480}, {228, 480}},
    CONFIRM{{310, 480}, {310, 480}, {310, 480}, {438, 480}};

constexpr double REASON_HEIGHT = 80;  // height of the reason for a refused login

}  // namespace

class LoginPopup : public MenuScreen {
public:
    explicit LoginPopup(QORMainMenu& menu)
        : MenuScreen(menu),
          m_form(makeSymbol("login_form")),
          m_name(findTextField(*m_form, "_text1")),
          m_password(findTextField(*m_form, "_text2")),
          m_aboutName(findTextField(*m_form, "_alertText1")),
          m_aboutPassword(findTextField(*m_form, "_alertText2")) {
        addOwned(make<FilledRectangle>(0xCC000000));
        addAt(*m_form, FORM.current());
        addOwnedAt(makeSymbol("registration_panel"), INVITATION.current());
        addButton(LARGE_BUTTON, "Registration", REGISTRATION,
                  [&menu] { menu._showPopup(newRegistrationPopup(menu)); });
        addButton(SMALL_BUTTON, "Back", BACK, [&menu] { menu._showPopup(nullptr); });
        addButton(MEDIUM_BUTTON, "Login", CONFIRM, [this] { confirm(); });

        m_name.setText(menu.online.account._lastName());
        m_name.keyDown.add(*this, &LoginPopup::onNameKey);
        m_password.keyDown.add(*this, &LoginPopup::onPasswordKey);
        menu.online.account._refused.add(*this, &LoginPopup::explain);
        m_aboutPassword.setMultiline(m_aboutPassword.width(), REASON_HEIGHT);
        // The focus belongs to the stage, so it can't be set before the popup is added.
        addedToStage.add(*this, &LoginPopup::begin);
        menu.online.tracker._trackPageview("/menu/login");
    }

private:
    // With the last name filled in, only the password is left to type.
    void begin() { write(m_name.text().empty() ? m_name : m_password); }
    void write(TextField& field) { stage()->input.focus(&field); }

    void onNameKey(KeyEvent& event) {
        if (event.code == Key::ENTER) write(m_password);
    }
    void onPasswordKey(KeyEvent& event) {
        // Enter doesn't confirm while the name is empty, but leads back to it.
        if (event.code == Key::ENTER) _isNullOrEmpty(m_name.text()) ? write(m_name) : confirm();
    }

    void confirm() {
        stage()->input.focus(nullptr);
        const bool hasName = !_isNullOrEmpty(m_name.text()), hasPassword = !_isNullOrEmpty(m_password.text());
        m_aboutName.setText(hasName ? "" : "required");
        m_aboutPassword.setText(hasPassword ? "" : "required");
        // The name is handled second, so that it gets the focus if both fields are empty.
        if (!hasPassword) write(m_password);
        if (!hasName) write(m_name);
        if (hasName && hasPassword) m_menu.online.account._login(m_name.text(), m_password.text());
    }

    void explain(const Account::Refusal& refusal) {
        if (refusal.code == ResultCode::wrongLogin) {
            m_aboutName.setText(WRONG_LOGIN);
            m_aboutPassword.setText(WRONG_LOGIN);
            write(m_password);
            m_password.select(0, INT_MAX);  // typing replaces the wrong password
        }
        // These specific reasons are searched first, whatever the result code is, and the first
        // match ends the function.
        for (const std::string& reason : refusal.reasons)
            if (reason == NOT_ACTIVATED)
                return m_aboutName.setText("account is not activated, click link in email");
        for (const std::string& reason : refusal.reasons) {
            // The text after BANNED is split at the last colon. If BANNED had 7 characters and
            // "mod:spam" followed, the colon would be at 10 and `why` would be 11: the name has 11
            // - 1 - 7 = 3 characters, and the explanation starts at 11. If `why` equals
            // BANNED.size(), the last colon belongs to BANNED itself, and the reason is skipped.
            const size_t why = reason.rfind(':') + 1;
            if (!reason.starts_with(BANNED) || why == BANNED.size()) continue;
            m_aboutName.setText("ban by: " + reason.substr(BANNED.size(), why - 1 - BANNED.size()));
            return m_aboutPassword.setText("reason: " + reason.substr(why));
        }
        // Other codes get no general text here. A wrong login has already been explained above.
        if (refusal.code != ResultCode::refused && refusal.code != ResultCode::notAuthenticated) return;
        m_aboutName.setText("refused by the server");
        if (!refusal.reasons.empty()) m_aboutPassword.setText("reason: " + refusal.reasons.front());
    }

    // m_form must be declared before the references, which point to fields inside it.
    Own<Clip> m_form;
    TextField &m_name, &m_password, &m_aboutName, &m_aboutPassword;
};

Own<MenuScreen> newLoginPopup(QORMainMenu& menu) { return make<LoginPopup>(menu); }

}  // namespace qor
