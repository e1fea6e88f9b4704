// A list that reuses a few of its removed nodes, so that steady use allocates no memory. It has no lock.
#pragma once

#include <algorithm>
#include <list>

namespace ReRuv {

template <class Object>
class ObjectList {
public:
    using Node = typename std::list<Object>::iterator;

    Node Append(Object object) {
        if (spare.empty()) spare.emplace_back();
        const Node node = spare.begin();
        objects.splice(objects.end(), spare, node);
        *node = std::move(object);
        return node;
    }

    Object Remove(Node node) {
        Object object = std::move(*node);
        if (spare.size() < MostSpareNodes)
            spare.splice(spare.begin(), objects, node);
        else
            objects.erase(node);
        return object;
    }

    void Clear() {
        objects.clear();
        spare.clear();
    }

    Node Head() { return objects.begin(); }
    bool IsEmpty() const { return objects.empty(); }
    bool Contains(const Object& object) const { return std::ranges::find(objects, object) != objects.end(); }

private:
    static constexpr size_t MostSpareNodes = 10;
    std::list<Object> objects, spare;
};

} // namespace ReRuv
