/*
 * Owns the static JSON values and gives the default answers of D_JsonValue, which refer to them.
 */
#include "library/live2d/JsonValues.h"

namespace ReRuv {
namespace {

constexpr const char* TypeMismatch = "D_JsonError:type mismatch";

std::unique_ptr<JsonStaticValues> statics;

} // namespace

void Live2D_CreateStaticValues() { statics = std::make_unique<JsonStaticValues>(); }
void Live2D_ReleaseStaticValues() { statics.reset(); }
JsonStaticValues* Live2D_StaticValues() { return statics.get(); }

const D_csmVector<D_csmString>& D_JsonValue::GetKeyList() const { return statics->noKeys; }

// Leads to the other overload, so a type with members needs to override only that one.
D_JsonValue& D_JsonValue::MemberByKey(const D_csmString& key) { return MemberByKey(key.Chars()); }
// The null value's MakeError ignores the message and just returns the error value.
D_JsonValue& D_JsonValue::MemberByKey(const char*) { return statics->null.MakeError(TypeMismatch); }
D_JsonValue& D_JsonValue::ElementByIndex(int32_t) { return statics->error.MakeError(TypeMismatch); }

D_JsonValue& D_JsonValue::MakeError(const char*) { return statics->error; }

D_JsonValue& D_JsonError::MakeError(const char* message) {
    // Replaces the previous message, so a shared error tells only of the latest one.
    text = message;
    return *this;
}

} // namespace ReRuv
