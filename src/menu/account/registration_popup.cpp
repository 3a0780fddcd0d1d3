/*
 * Registers a new account. confirm() checks the four fields on this machine and marks the wrong
 * ones; the account gets the data only if nothing is wrong. If the server refuses, explain() turns
 * the reasons it knows into the same marks and reports them to the page view counter. mark() also
 * moves the focus, so both methods go through the fields from the bottom to the top.
 */
#include <regex>

#include "base/texts.h"
#include "display/stage.h"
#include "menu/main_menu.h"
#include "messages/refusals.h"

namespace qor {
namespace {

constexpr MenuPlace FORM{{230, 90}, {230, 90}, {230, 90}, {358, 90}},
    BACK{{230, 490}, {230, 490}, {230, 490}, {358, 490}},
    REGISTER{{604, 490}, {604, 490}, {604, 490}, {732, 490}};

// The values follow the form from top to bottom. They index `wrong` in confirm(), and number()
// adds 1 to get the form's names: NAME belongs to "_text1" and "_alertText1".
enum Field { NAME, EMAIL, PASSWORD, PASSWORD_AGAIN };
constexpr Field FIELDS[] = {NAME, EMAIL, PASSWORD, PASSWORD_AGAIN};

constexpr int MAX_EMAIL = 254;
constexpr const char* FAULT = "RegistrationFault";  // reported to the page view counter

// Where to show the server's reasons for refusing a registration. The form's lowest fields come first: the
// field that is marked last gets the focus, and that should be the topmost one.
struct {
    std::string_view reason;
    Field field;
    const char* text;
} constexpr REFUSALS[] = {
    {INVALID_PASSWORD, PASSWORD, "invalid"}, {INVALID_EMAIL, EMAIL, "invalid"},
    {EMAIL_TAKEN, EMAIL, "duplicate email"}, {INVALID_NAME, NAME, "invalid"},
    {NAME_TAKEN, NAME, "duplicate"},
};

bool isName(const std::string& text) {
    static const std::regex NAMES("[A-Za-z0-9]{5,25}");
    // The size is tested first, so a very long text never reaches the regular expression. "Abc12"
    // is a name; "Abc1" is too short.
    return text.size() <= 25 && std::regex_match(text, NAMES);
}

bool isEmail(const std::string& text) {
    // After the @ come pieces that end in a dot, then an ending. In "a.bc.org" the pieces are "a."
    // and "bc.", and "org" is the ending; a text without a dot there is refused. After an opening
    // bracket, exactly three numbers with dots come before the ending.
    static const std::regex ADDRESSES(
        "[A-Za-z0-9_+.-]+@"
        "(\\[([0-9]{1,3}\\.){3}|([A-Za-z0-9-]+\\.)+)"
        "([A-Za-z]{2,63}|[0-9]{1,3})\\]?");
    return text.size() <= MAX_EMAIL && std::regex_match(text, ADDRESSES);
}

}  // namespace

class RegistrationPopup : public MenuScreen {
public:
    explicit RegistrationPopup(QORMainMenu& menu)
        : MenuScreen(menu), m_form(makeSymbol("registration_form")) {
        addOwned(make<FilledRectangle>(0xCC000000));
        addAt(*m_form, FORM.current());
        addButton(SMALL_BUTTON, "Back", BACK, [&menu] {
            menu.online.tracker._trackEvent(FAULT, "Leave", "BackButtonClicked");
            menu._showPopup(newLoginPopup(menu));
        });
        addButton(MEDIUM_BUTTON, "Register", REGISTER, [this] { confirm(); });
        menu.online.account._refused.add(*this, &RegistrationPopup::explain);
        for (const Field field : FIELDS) input(field).keyDown.add(*this, &RegistrationPopup::onKey);
        addedToStage.add(*this, &RegistrationPopup::begin);
        menu.online.tracker._trackPageview("/menu/register");
    }

private:
    TextField& input(Field field) const { return findTextField(*m_form, "_text" + number(field)); }
    const std::string& written(Field field) const { return input(field).text(); }

    void begin() { write(NAME); }
    void write(Field field) { stage()->input.focus(&input(field)); }
    void onKey(KeyEvent& event) {
        if (event.code != Key::ENTER) return;
        // Enter leads to the next field, for example from EMAIL (1) to PASSWORD (2).
        // PASSWORD_AGAIN isn't in the list, so there Enter confirms.
        for (const Field field : {NAME, EMAIL, PASSWORD})
            if (event.currentTarget == &input(field)) return write(static_cast<Field>(field + 1));
        confirm();
    }

    // Marks the field as wrong and focuses it. An empty `text` removes the mark.
    void mark(Field field, const char* text) {
        findTextField(*m_form, "_alertText" + number(field)).setText(text);
        dynamic_cast<Clip&>(*m_form->child("_alert" + number(field))).showFrame(*text ? 2 : 1);
        if (*text) write(field);
    }
    static std::string number(Field field) { return std::to_string(field + 1); }

    void confirm() {
        stage()->input.focus(nullptr);
        const std::string &password = written(PASSWORD), &again = written(PASSWORD_AGAIN);
        // The texts must be in the order of Field; an empty one means that the field is right.
        const char* const wrong[] = {
            isName(written(NAME)) ? "" : "min 5 letters and numbers",
            isEmail(written(EMAIL)) ? "" : "invalid email",
            _isNullOrEmpty(password) ? "required" : "",
            _isNullOrEmpty(again) ? "required"
            : again != password   ? "doesn't match"
                                  : "",
        };
        bool isRight = true;
        // The first wrong field must be marked last, to get the focus.
        for (auto field = std::rbegin(FIELDS); field != std::rend(FIELDS); ++field) {
            // Right fields are passed too, which removes their marks from an earlier attempt.
            mark(*field, wrong[*field]);
            isRight &= !*wrong[*field];
        }
        if (isRight) m_menu.online.account._register(written(NAME), password, written(EMAIL));
    }

    void explain(const Account::Refusal& refusal) {
        AnalyticsTracker& tracker = m_menu.online.tracker;
        if (!refusal.reasons.empty())
            tracker._trackEvent(FAULT, "InvalidInputTotal", std::to_string(refusal.reasons.size()));
        for (const std::string& reason : refusal.reasons) tracker._trackEvent(FAULT, "InvalidInput", reason);
        // Other codes count as shown, so they don't get the general mark at the end.
        bool isShown = refusal.code != ResultCode::refused && refusal.code != ResultCode::notAuthenticated;
        for (const auto& [reason, field, text] : REFUSALS) {
            // A reason that isn't in REFUSALS only reaches the counter. If that is true of all
            // reasons, a refusal is shown at the name field.
            if (!std::ranges::count(refusal.reasons, reason)) continue;
            mark(field, text);
            isShown = true;
        }
        if (!isShown) mark(NAME, "refused by the server");
    }

    Own<Clip> m_form;
};

Own<MenuScreen> newRegistrationPopup(QORMainMenu& menu) { return make<RegistrationPopup>(menu); }

}  // namespace qor
