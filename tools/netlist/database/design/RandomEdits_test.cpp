/*
 * Puts a design through thousands of random edits and checks after each one that its networks
 * still match what its pins say. One seeded generator drives the choices, so an extra or missing
 * draw can change all later edits of that seed. Edits may be refused, and some indices and signals
 * are drawn so that they will be. The expected networks are worked out from the pins alone, and at
 * intervals the design is also written out, read back and compared. Both roots must exist before a
 * block is picked, because the block lists start from them.
 */
#include <algorithm>
#include <map>
#include <numeric>
#include <random>
#include <set>

#include "tools/netlist/database/testing/NetlistTest.h"

namespace {

// The nets as the pins say, worked out without a look at any network.
class PinNets {
public:
    // The outer leader comes to lead the inner one. If one pin has a outside and b inside, and
    // another has c outside and b inside, then b leads to a, and a to c. Only two different
    // leaders are linked, so no loop can form, which leaderOf() would never leave.
    explicit PinNets(const std::vector<RN_BLOCK*>& blocks) {
        for (const RN_BLOCK* const block : blocks) {
            for (std::uint16_t index = 0; index < block->get_pin_count(); ++index) {
                const RN_SIGNAL* const outer = leaderOf(block->get_pin(index)->get_parent_signal());
                const RN_SIGNAL* const inner = leaderOf(block->get_pin(index)->get_child_signal());
                if (outer && inner && outer != inner) joined_[inner] = outer;
            }
        }
    }

    // A signal that no pin has put under another leads itself. Null comes back as null, since the
    // constructor never enters it as a key.
    const RN_SIGNAL* leaderOf(const RN_SIGNAL* signal) const {
        while (joined_.contains(signal)) signal = joined_.at(signal);
        return signal;
    }

private:
    std::map<const RN_SIGNAL*, const RN_SIGNAL*> joined_;
};

class RandomEdits : public NetlistTest, public testing::WithParamInterface<unsigned> {
protected:
    // Checked before an edit, not during it, so a single copy or graft may still take the design
    // past it.
    static constexpr std::size_t kEnoughBlocks = 40;

    // The limit must not be zero, since it divides.
    std::size_t below(std::size_t limit) { return random_() % limit; }
    bool perhaps() { return below(2) == 0; }
    template <class Element>
    Element* anyOf(const std::vector<Element*>& elements) {
        return elements.empty() ? nullptr : elements[below(elements.size())];
    }
    // The pointer leads into name_, so it holds only until the next call.
    const char* newName() { return (name_ = "n" + std::to_string(++names_)).c_str(); }

    static std::vector<RN_BLOCK*> blocksOf(const RN_DESIGN* design) {
        auto all = design->get_log_root()->subtree();
        std::ranges::copy(design->get_phys_root()->subtree(), std::back_inserter(all));
        return all;
    }
    static std::vector<RN_SIGNAL*> signalsOf(const RN_DESIGN* design) {
        auto all = design->global_signals().elements();
        for (const RN_BLOCK* const each : blocksOf(design)) {
            std::ranges::copy(each->signals().elements(), std::back_inserter(all));
        }
        return all;
    }
    RN_BLOCK* anyBlock() { return anyOf(blocksOf(design_)); }
    RN_SIGNAL* anySignal() { return anyOf(signalsOf(design_)); }
    // May be one past the last pin: a block with three pins gives 0 to 3, and 3 is an index that
    // has to be refused.
    std::uint16_t anyPin(const RN_BLOCK* owner) {
        return static_cast<std::uint16_t>(below(owner->get_pin_count() + 1U));
    }
    bool hasRoom() const { return blocksOf(design_).size() < kEnoughBlocks; }

    // A local signal that may reach the block's pins, or now and then a global one.
    RN_SIGNAL* signalNear(RN_DESIGN* design, RN_BLOCK* near) {
        // find_global() makes the signal when the design has none of that name.
        if (below(10) == 0) return design->find_global(perhaps() ? "reset" : "clock");
        // create_conn() takes a local signal only from the block itself or from its parent, so the
        // owner is one of these two. A root has just itself.
        RN_BLOCK* const owner = near->get_parent() && perhaps() ? near->get_parent() : near;
        RN_SIGNAL* const known = anyOf(owner->signals().elements());
        return known && below(4) != 0 ? known : design->create_signal(owner, newName());
    }

    void create(RN_DESIGN* design) {
        RN_BLOCK* const parent = anyOf(blocksOf(design));
        RN_BLOCK* made = nullptr;
        if (below(3) != 0) {
            made = block(design, parent, newName(), {"A", "B", "C"});
        } else if (parent->is_physical()) {
            made = design->create_physprim(parent, RN_PRIM_TRI, RN_NO_WIDTH, newName());
        } else {
            made = design->create_logprim(parent, RN_PRIM_XOR, 2, newName());
        }
        if (!made->is_physical()) made->as_logical()->set_user(perhaps());
        made->create_prop("AREA", static_cast<int>(below(3)));
    }

    void connect(RN_DESIGN* design) {
        for (int times = 0; times < 4; ++times) {
            RN_BLOCK* const end = anyOf(blocksOf(design));
            RN_SIGNAL* const signal = signalNear(design, end);
            // A pin that already has another signal on that side loses it here, so this can take
            // networks apart as well as join them.
            design->create_conn(signal, end, anyPin(end));
        }
    }

    void disconnect() {
        RN_SIGNAL* const signal = anySignal();
        // A signal without connections gives a null one, which delete_conn() refuses.
        if (signal) design_->delete_conn(signal, anyOf(signal->conns().elements()));
    }

    void copy() {
        RN_BLOCK* const source = anyBlock();
        RN_BLOCK* const parent = anyBlock();
        // The two blocks are drawn independently, so the parent may be the source itself or lie
        // inside it. The result may be null, and then there is nothing to name.
        RN_BLOCK* const made = design_->copy_block(parent, source, perhaps(), true);
        if (made) made->set_name(newName());
    }

    void merge() {
        RN_BLOCK* const near = anyBlock();
        RN_SIGNAL* const into = signalNear(design_, near);
        // Not const, because merge_signals() takes it by reference and nulls it. It may be the
        // same signal as the other one, which a merge refuses.
        RN_SIGNAL* from = signalNear(design_, near);
        if (perhaps()) return design_->move_conns(into, from);
        design_->merge_signals(into, from, true, true);
    }

    void graft() {
        RN_DESIGN* const source = environment_.create_design("source", RN_SMALL_DESIGN);
        if (below(4) == 0) {
            source->create_logprim(nullptr, RN_PRIM_BUF, RN_NO_WIDTH, "root");
        } else {
            // Another order than in create(), so the same pin name has different indices: B is 2
            // here and 1 there.
            block(source, nullptr, "root", {"C", "A", "B"});
        }
        // create() and connect() pick from both trees, so this root has to be there first.
        source->create_phys_root();
        if (below(4) == 0) source->get_log_root()->get_pin(1)->create_prop("UNUSED", RN_PROP_NODATA);
        for (int times = 0; times < 3; ++times) {
            create(source);
            connect(source);
        }
        RN_BLOCK* const instance = design_->instantiate(anyBlock(), source, perhaps());
        instance->set_name(newName());
        for (std::uint16_t pin = 0; pin < instance->get_pin_count(); ++pin) {
            // When the parent has no signals this passes null, which create_conn() refuses, and
            // the pin gets no connection.
            design_->create_conn(anyOf(instance->get_parent()->signals().elements()), instance, pin);
            if (below(4) == 0) instance->get_pin(pin)->create_prop("INVERTED", RN_PROP_NODATA);
        }
        design_->graft(instance, source, true, false, nullptr, true);
        // The source goes at once, so the checks after this edit run without it, and nothing in
        // the design may still depend on it.
        environment_.delete_design(source);
    }

    void operateOnPins() {
        RN_BLOCK* const patient = anyBlock();
        RN_NONPRIMITIVE* const pins = patient->get_nonprimitive();
        if (!pins) return;
        if (below(4) == 0) pins->add_pin(RN_PIN_IN, newName(), perhaps());
        // Drawn after the addition, so it may hit the new pin, or an index past the last one.
        if (below(4) == 0) pins->remove_pin(anyPin(patient));
        Names order = pinsOf(patient);
        std::ranges::shuffle(order, random_);
        // The model only lends its pin order: the patient's own names, shuffled. It is deleted
        // again below, so it doesn't stay among the blocks.
        RN_BLOCK* const model = block(design_->get_log_root(), "model", order);
        EXPECT_TRUE(pins->reorder_pins(model));
        EXPECT_EQ(pinsOf(patient), order);
        design_->delete_block(model, nullptr);
    }

    void swapConnections() {
        RN_BLOCK* const swapped = anyBlock();
        std::vector<std::uint16_t> map(swapped->get_pin_count());
        std::iota(map.begin(), map.end(), 0);
        std::ranges::shuffle(map, random_);
        // The shuffled indices are a permutation, so each old pin has exactly one heir. With {2,
        // 0, 1}, pin 0 gets what pin 2 had, pin 1 what pin 0 had, and pin 2 what pin 1 had.
        EXPECT_TRUE(design_->swap_conns(swapped, map.data(), swapped->get_pin_count()));
    }

    void map() {
        RN_BASELOGBLOCK* const logical = anyOf(design_->get_log_root()->subtree())->as_logical();
        RN_BASEPHYSBLOCK* const physical = anyOf(design_->get_phys_root()->subtree())->as_physical();
        design_->set_block_phys_parent(logical, physical);
        // The index may be one past the last pin, so the map signal may be null.
        RN_MAPSIGNAL* const signal = physical->create_map_signal(anyPin(physical), newName());
        if (signal) signal->create_mapconn(logical, anyPin(logical));
    }

    // Flattening changes how pins are joined, but not which.
    void flatten() {
        RN_BLOCK* const dissolved = anyBlock();
        const auto before = partnersOfPins(dissolved);
        if (design_->eliminate_block(dissolved, true, perhaps())) {
            // The dissolved block may be gone by now. Its address is only compared with those of
            // the others, not followed.
            EXPECT_EQ(partnersOfPins(dissolved), before);
        }
    }

    // For each pin that has a signal from outside, the first such pin on the same net.
    std::map<const RN_PIN*, const RN_PIN*> partnersOfPins(const RN_BLOCK* leftOut) const {
        // Networks serve only to group the pins. The result names none of them, so it stays equal
        // when an edit replaces network objects but keeps the same pins together.
        std::map<const RN_NETWORK*, std::set<const RN_PIN*>> nets;
        for (const RN_BLOCK* const each : blocksOf(design_)) {
            for (std::uint16_t index = 0; each != leftOut && index < each->get_pin_count(); ++index) {
                const RN_PIN* const pin = each->get_pin(index);
                if (pin->get_parent_signal()) nets[pin->get_parent_signal()->get_network()].insert(pin);
            }
        }
        std::map<const RN_PIN*, const RN_PIN*> partners;
        for (const auto& [network, pins] : nets) {
            // The set orders pins by address, so the lowest stands for its net: p and q on one net
            // both give p, and r alone gives r.
            for (const RN_PIN* const pin : pins) partners[pin] = *pins.begin();
        }
        return partners;
    }

    void remove(RN_BLOCK* some) {
        // A root stays, since the block lists start at both roots.
        if (!some->get_parent()) return;
        perhaps() ? design_->delete_block(some, nullptr) : design_->empty_block(some);
    }

    void remove(RN_SIGNAL* signal) {
        if (!signal) return;
        below(3) != 0 ? design_->delete_signal(signal) : design_->delete_network(signal->get_network());
    }

    void makeGlobal(const RN_SIGNAL* signal) {
        if (signal && below(4) == 0) design_->make_global(signal->get_network())->set_name(newName());
    }

    // The source goes, and with it the map signals that stayed behind.
    void moveMapping() {
        const auto physical = design_->get_phys_root()->subtree();
        RN_BASEPHYSBLOCK* const source = anyOf(physical)->as_physical();
        RN_BASEPHYSBLOCK* const target = anyOf(physical)->as_physical();
        // A target inside the source would be deleted with it at the end, and one without pins
        // would make the draw below divide by zero.
        if (target->is_within(source) || target->get_pin_count() == 0) return;
        if (RN_PIN* const pin = source->get_pin(anyPin(source))) {
            // Kept below the target's pin count, because successorOf() treats any other number as
            // fatal.
            pin->create_prop("AXMVMAP", static_cast<int>(below(target->get_pin_count())));
        }
        EXPECT_TRUE(design_->move_mapping(target, {source}));
        design_->delete_block(source, nullptr);
    }

    // Seldom, since most of a tree goes with its root.
    void replaceRoot(RN_BLOCK* some) {
        if (below(10) != 0) return;
        if (perhaps()) {
            // The typed null picks the overload: the one for a physical parent here, the one for a
            // logical parent below.
            design_->copy_block(static_cast<RN_BASEPHYSBLOCK*>(nullptr), some, true, true);
        } else if (perhaps()) {
            design_->copy_block(static_cast<RN_BASELOGBLOCK*>(nullptr), some, true, true);
        } else {
            design_->set_block_parent(some, nullptr);
        }
    }

    void edit() {
        RN_BLOCK* const some = anyBlock();
        RN_SIGNAL* const signal = anySignal();
        // Each of the eighteen entries is about equally likely, so connect() comes up in three of
        // 18. Those that add blocks give way to disconnect() or flatten() when there is no room.
        const std::function<void()> edits[] = {
            [&] { connect(design_); },
            [&] { connect(design_); },
            [&] { connect(design_); },
            [&] { hasRoom() ? create(design_) : disconnect(); },
            [&] { hasRoom() ? copy() : disconnect(); },
            [&] { hasRoom() ? graft() : flatten(); },
            [&] { disconnect(); },
            [&] { merge(); },
            [&] { flatten(); },
            [&] { operateOnPins(); },
            [&] { swapConnections(); },
            [&] { map(); },
            [&] { design_->set_block_parent(some, anyBlock()); },
            [&] { remove(some); },
            [&] { remove(signal); },
            [&] { makeGlobal(signal); },
            [&] { moveMapping(); },
            [&] { hasRoom() ? replaceRoot(some) : disconnect(); },
        };
        edits[below(std::size(edits))]();
    }

    // Joined signals must share a network, and the equal counts then rule out networks that hold
    // too much. If a and b are joined and c is apart, one network for all three passes the first
    // check, but it is one network against two leaders.
    static void expectNetworksOfThePins(const RN_DESIGN* design) {
        const PinNets nets(blocksOf(design));
        std::set<const RN_SIGNAL*> leaders;
        std::set<const RN_NETWORK*> networks;
        for (const RN_SIGNAL* const signal : signalsOf(design)) {
            ASSERT_EQ(signal->get_network(), nets.leaderOf(signal)->get_network());
            ASSERT_TRUE(signal->get_network()->signals().l_find(signal));
            leaders.insert(nets.leaderOf(signal));
            networks.insert(signal->get_network());
        }
        ASSERT_EQ(networks.size(), leaders.size());
        // Also catches a network that the design still lists although no signal is in it.
        ASSERT_EQ(networks.size(), design->get_network_count());
    }

    // Files don't keep which of several highest signals names a network.
    std::string comparableDumpOf(RN_DESIGN* design) {
        for (RN_NETWORK* const network : design->networks()) {
            const auto depth = network->get_highest_signal()->get_depth();
            const auto isHighest = [&](const RN_SIGNAL* signal) { return signal->get_depth() == depth; };
            if (std::ranges::count_if(network->signals().elements(), isHighest) == 1) continue;
            // The name is made from the tag, so the tag has to come back from the file as well.
            network->set_name(("network " + std::to_string(network->get_tag())).c_str());
        }
        const std::string dump = sortedDumpOf(design);
        // Taken back, so that the made-up names don't stay for the edits to come.
        for (RN_NETWORK* const network : design->networks()) network->set_name(nullptr);
        return dump;
    }

    void expectToComeBackFromAFile() {
        RN_DESIGN* const again = designFrom(bytesOf(design_));
        ASSERT_TRUE(again && isSound(again));
        expectNetworksOfThePins(again);
        ASSERT_EQ(comparableDumpOf(again), comparableDumpOf(design_));
        environment_.delete_design(again);
    }

    std::mt19937 random_{GetParam()};

private:
    int names_ = 0;
    std::string name_;
};

TEST_P(RandomEdits, KeepTheDesignSoundAndItsNetworksRight) {
    const auto liveObjects = [] {
        return RN_CONN::total_count + RN_SIGNAL::total_count + RN_NETWORK::total_count +
               RN_MAPSIGNAL::total_count + RN_PIN::total_count;
    };
    // The design exists by now, so the comparison at the end relies on its having none of these
    // objects yet.
    const auto liveBefore = liveObjects();
    top_->add_pin(RN_PIN_IN, "A", false);
    design_->create_phys_root();
    for (int step = 1; step <= 3000; ++step) {
        SCOPED_TRACE(step);
        edit();
        statuses();  // many edits are refused, which is part of it
        ASSERT_TRUE(isSound(design_));
        // A fatal assertion in a helper only leaves the helper. This wrapper is what ends the
        // test.
        ASSERT_NO_FATAL_FAILURE(expectNetworksOfThePins(design_));
        rn_build_tag_caches(design_);  // which takes no tag twice
        if (step % 50 != 0) continue;
        ASSERT_NO_FATAL_FAILURE(expectToComeBackFromAFile());
        // A block that the design counts but neither tree reaches would show here.
        ASSERT_EQ(design_->get_block_count(), blocksOf(design_).size());
    }
    environment_.delete_design(design_);
    EXPECT_EQ(liveObjects(), liveBefore);
}

// The upper end is left out, so the seeds are 0 to 5.
INSTANTIATE_TEST_SUITE_P(Seed, RandomEdits, testing::Range(0U, 6U));

}  // namespace
