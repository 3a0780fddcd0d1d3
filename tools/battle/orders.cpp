/*
 * Turns the text of an order into an operation for the dispatcher, and reads files of such texts.
 * giveOrder() creates an OrderParser for each order, which takes the words off one stream from
 * left to right, looks up what they name and checks whether the player may do it. A failed check
 * throws Refused, which giveOrder() returns as text, so a refused order never reaches the
 * dispatcher. readOrders() checks only the ticks; wrong words show up when the order is given.
 */
#include "tools/battle/orders.h"

#include <sstream>

#include "base/errors.h"
#include "base/files.h"
#include "lockstep/orders.h"
#include "world/config/entity_factory.h"
#include "world/map/map_logic.h"
#include "world/upgrades/rpg_logic.h"

namespace qor {
namespace {

// Leaves any depth of parser calls at once. giveOrder() catches only this type, so other errors
// pass through to its caller.
struct Refused : Error {
    using Error::Error;
};

class OrderParser {
public:
    OrderParser(const std::string& words, Player& player) : m_words(words), m_player(player) {}

    std::shared_ptr<IOperation> read() {
        const std::string verb = next<std::string>("an order");
        std::shared_ptr<IOperation> operation = make(verb);
        std::string rest;
        // Checked after make(), because only make() knows how many words an order has. It must
        // therefore leave the stream usable, or a leftover word would go unnoticed.
        if (m_words >> rest) throw Refused("'" + rest + "' is one word too many");
        return operation;
    }

private:
    std::shared_ptr<IOperation> make(const std::string& verb) {
        // Shared by all parsers, so the orders of both players in a duel get different ids. A
        // refused order uses up a number, too.
        static int lastId = 0;
        const std::string id = "order" + std::to_string(++lastId);
        Owner& owner = m_player._getOwner();
        if (verb == "build") {
            BaseEntityFactory& tower = factory(true);
            const GridPoint at = cell();
            const BuildPlace place = owner._getLogicalWorld()._checkBuildPlace(tower, at);
            if (place == BuildPlace::BLOCKING) throw Refused("it would block the opponent's path");
            if (place != BuildPlace::FREE) throw Refused("it can't be built there");
            return std::make_shared<OperationTowerBuild>(owner, at, tower, id);
        }
        if (verb == "produce") return std::make_shared<OperationProduceUnit>(owner, factory(false), id);
        if (verb == "pause") return std::make_shared<OperationProducePause>(number());
        if (verb == "resume") return std::make_shared<OperationProduceResume>(number());
        if (verb == "cancel") return std::make_shared<OperationProduceCancel>(number());
        if (verb == "sell") return std::make_shared<OperationSellEntity>(tower());
        if (verb == "mode") {
            // A separate statement, because C++ doesn't fix the order in which arguments are
            // evaluated, and the cell must be read before the mode.
            Entity& toggled = tower();
            return std::make_shared<OperationTowerToggleMode>(toggled, number(), id);
        }
        if (verb == "upgrade") {
            Entity& upgraded = tower();
            int index = 0;
            // The number is optional and 0 if none can be read. The failed read must be cleared
            // for the check in read(): "upgrade 3 4 now" is then refused because of "now".
            if (!(m_words >> index)) m_words.clear();
            if (!upgraded._canBeUpgraded()) throw Refused("it is being upgraded");
            return std::make_shared<OperationBuyUpgrade>(upgraded, index, id);
        }
        if (verb == "buy") return std::make_shared<OperationUpgradePurchase>(upgrade(), owner);
        if (verb == "send") return send(id);
        throw Refused("there is no order '" + verb + "'");
    }

    template <class T>
    T next(const char* what) {
        T value;
        // Also refuses a word of the wrong type, such as a name where a number belongs.
        if (!(m_words >> value)) throw Refused(std::string(what) + " is missing");
        return value;
    }
    int number() { return next<int>("a number"); }
    GridPoint cell() {
        const int x = number();
        return {x, number()};
    }

    BaseEntityFactory& factory(bool towers) {
        const auto name = next<std::string>("a name");
        BaseEntityFactory* found = m_player._getEntityFactoryByFactoryName(name);
        if (!found || found->isTowerFactory() != towers) throw Refused("there is no '" + name + "'");
        if (!found->_canBeOrdered()) throw Refused(name + " is locked");
        if (m_player._getOwner().isMakingLike(*found))
            throw Refused("a unit or tower of the same group is being built");
        return *found;
    }

    Entity& tower() {
        const GridPoint at = cell();
        // A tower that is sold but still in the list doesn't count.
        for (Entity* standing : m_player._getOwner()._getTowers())
            if (standing->_getGridTile()->position == at && !standing->_isSold()) return *standing;
        throw Refused("the player has no tower there");
    }

    RpgUpgradeBacis& upgrade() {
        const auto group = next<std::string>("a group"), item = next<std::string>("an item");
        const RpgLogic& rpg = m_player._getRpgLogic();
        const RpgUpgradeGroup* chain = rpg._getUpgradeGroupById(group);
        // Only the current upgrade of a group is for sale, so naming another item of the group is
        // refused.
        RpgUpgradeBacis* current = chain ? chain->_getCurrentUpgrade() : nullptr;
        if (!current || current->id != item) throw Refused("this upgrade isn't for sale");
        if (current->locked) throw Refused("this upgrade is locked");
        if (!rpg._canBuyUpgrade(*current)) throw Refused("this upgrade is too expensive");
        return *current;
    }

    std::shared_ptr<IOperation> send(const std::string& id) {
        const int portal = number();
        if (portal < 0 || portal >= static_cast<int>(m_player._getPortals().size()))
            throw Refused("there is no such portal");
        // Amounts of a kind that is named twice add up: "Tank 2 Tank 3" asks for 5. The loop ends
        // at "via" or at the end of the text.
        std::map<std::string, int> wanted;
        std::string word;
        while (m_words >> word && word != "via") wanted[word] += number();
        std::vector<GridPoint> cells;
        // An x without a y is refused by number(). The loop ends with a failed read, which has to
        // be cleared for the check in read(). Without "via" nothing is left to read, and `cells`
        // stays empty.
        for (int x; m_words >> x;) cells.push_back({x, number()});
        m_words.clear();

        UnitAmounts units;
        int sum = 0;
        for (const auto& kind : m_player._getUnitFactories()) {
            const std::string& name = kind->_getFactoryName();
            const int there = m_player._getContainer(name)->_count();
            // Sends no more than the base holds: 5 wanted and 3 there gives 3. Kinds that the
            // order doesn't name get an entry with 0.
            units.emplace_back(name, std::min(wanted[name], there));
            sum += units.back().second;
        }
        if (sum == 0) throw Refused("there are no such units in the base");
        return std::make_shared<OperationPortalSend>(
            m_player._getOwner(), portal, units, routeThrough(*m_player._getPortals()[portal], cells), id);
    }

    std::istringstream m_words;
    Player& m_player;
};

}  // namespace

std::string giveOrder(const std::string& words, Player& player, Dispatcher& dispatcher) {
    try {
        dispatcher._acceptOperation(*OrderParser(words, player).read());
        return {};
    } catch (const Refused& reason) {
        return reason.what();
    }
}

std::multimap<int, std::string> readOrders(const std::string& path) {
    std::istringstream file(readTextFile(path));
    std::multimap<int, std::string> orders;
    std::string line;
    for (int number = 1; std::getline(file, line); ++number) {
        std::istringstream words(line);
        std::string first;
        if (!(words >> first) || first[0] == '#') continue;
        int tick = 0;
        std::istringstream digits(first);
        // eof() shows that the whole word was read: "600" passes, but "600k" stops before the k
        // and is an error.
        if (!(digits >> tick) || !digits.eof() || tick < 0)
            throw DataError(path + ":" + std::to_string(number) + ": '" + first + "' isn't a tick");
        std::string order;
        std::getline(words >> std::ws, order);
        orders.emplace(tick, order);
    }
    return orders;
}

bool canBuildOn(const Player& player, const BaseEntityFactory& factory, GridPoint cell) {
    const GridTileDefinition& tile =
        player._getOwner()._getLogicalWorld()._getMapLogic()._getMapObjectByPosition(cell);
    // Asks only the tile, so a locked factory isn't noticed here, unlike in giveOrder().
    return tile._canBuild(player._getMapPosition(), factory._getProductionInfo().buildBit);
}

}  // namespace qor
