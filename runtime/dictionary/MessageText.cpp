/*
 * Picks the column of a text's table row by the index of the language object that lives now:
 * English without one, an error text for an index other than 0 or 1.
 */
#include "runtime/dictionary/MessageText.h"

namespace Tarnel {
namespace {

const MessageLanguage* current = nullptr;

} // namespace

MessageLanguage::MessageLanguage() { current = this; }
MessageLanguage::~MessageLanguage() { current = nullptr; }

std::string_view GetMessageText(MessageKey key) {
    const MessageRow& row = MessageTable[key.row];
    const int language = current ? current->index.load() : 1;
    return language == 0 ? row.japanese : language == 1 ? row.english : "<ERROR STRING>";
}

} // namespace Tarnel
