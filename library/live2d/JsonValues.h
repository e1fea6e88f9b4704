// JSON values of the Live2D framework. Every value has all functions; those that don't fit its type return
// the caller's default, false, or the static error value.
#pragma once

#include "library/live2d/Framework.h"

#include <utility>

namespace ReRuv {

// A caller can ask for any type without checking first, since each conversion here hands back the
// caller's own default. A subclass overrides just what fits it, and has to supply GetText.
class D_JsonValue : public Live2DObject {
public:
    using Array = D_csmVector<D_JsonValue*>;
    using Map = D_csmVector<std::pair<D_csmString, D_JsonValue*>>;

    // Not const, because a type may build its text during the call. The reference points into the
    // value and ends with it.
    virtual const D_csmString& GetText() = 0;
    const char* GetTextChars() { return GetText().Chars(); }
    const char* GetTextInCharCode() { return GetText().InCharCode(); }
    const char16_t* GetTextWide() { return GetText().Wide(); }

    virtual int32_t AsInt(int32_t otherwise) const { return otherwise; }
    virtual float AsFloat(float otherwise) const { return otherwise; }
    virtual bool AsBool(bool otherwise) const { return otherwise; }
    virtual int32_t GetZero() const { return 0; }
    // A null default therefore shows that the value is no array; the same goes for AsMap.
    virtual Array* AsArray(Array* otherwise) { return otherwise; }
    virtual Map* AsMap(Map* otherwise) { return otherwise; }

    // These and `MakeError` only work while the static values exist.
    virtual const D_csmVector<D_csmString>& GetKeyList() const;
    virtual D_JsonValue& MemberByKey(const D_csmString& key);
    virtual D_JsonValue& MemberByKey(const char* key);
    virtual D_JsonValue& ElementByIndex(int32_t index); // a returned error value has the message

    virtual bool IsError() const { return false; }
    virtual bool IsNull() const { return false; }
    virtual bool IsBool() const { return false; }
    virtual bool IsFloat() const { return false; }
    virtual bool IsString() const { return false; }
    virtual bool IsArray() const { return false; }
    virtual bool IsMap() const { return false; }

    virtual bool EqualsBool(bool) const { return false; }
    virtual bool EqualsFloat(float) const { return false; }
    virtual bool EqualsInt(int32_t) const { return false; }
    virtual bool EqualsChars(const char*) const { return false; }
    virtual bool EqualsString(const D_csmString&) const { return false; }

    // Code that deletes a tree has to ask this first: a static value is a member of
    // JsonStaticValues and must not be deleted by itself.
    virtual bool IsStaticValue() const { return false; } // static values don't belong to a tree
    virtual D_JsonValue& MakeError(const char* message); // only an error stores the message

protected:
    // Storage behind GetText, which returns a reference and so needs an object that outlives the
    // call.
    D_csmString text;
};

class D_JsonBoolean : public D_JsonValue {
public:
    explicit D_JsonBoolean(bool value) : value(value) {}

    // Assigns the text anew on each call, which also drops its cached conversions. A pointer from
    // GetTextInCharCode or GetTextWide therefore ends with the next text query.
    const D_csmString& GetText() override { return text = value ? "true" : "false"; }
    bool AsBool(bool) const override { return value; }
    bool IsBool() const override { return true; }
    bool EqualsBool(bool other) const override { return value == other; }
    // True for each boolean, however it was made.
    bool IsStaticValue() const override { return true; }

private:
    bool value;
};

class D_JsonString : public D_JsonValue {
public:
    explicit D_JsonString(const D_csmString& value) { text = value; }

    const D_csmString& GetText() override { return text; }
    bool IsString() const override { return true; }
    bool EqualsChars(const char* other) const override { return text == other; }
    // Compares the hashes first and the characters only if those agree.
    bool EqualsString(const D_csmString& other) const override { return text == other; }
};

// Being a string as well, an error also answers true to IsString, and comparisons work on its
// message. Ask IsError first to tell them apart.
class D_JsonError : public D_JsonString {
public:
    // `isStatic` is false for an error that belongs to a tree and is deleted with it.
    D_JsonError(const D_csmString& message, bool isStatic) : D_JsonString(message), isStatic(isStatic) {}

    bool IsError() const override { return true; }
    bool IsStaticValue() const override { return isStatic; }
    D_JsonValue& MakeError(const char* message) override;

private:
    bool isStatic;
};

class D_JsonNullValue : public D_JsonValue {
public:
    // This name is what GetText gives for a null value, not the word "null".
    D_JsonNullValue() { text = "D_JsonNullValue"; }

    const D_csmString& GetText() override { return text; }
    bool IsNull() const override { return true; }
    bool IsStaticValue() const override { return true; }
};

// One allocation holds all the static values, so they appear and vanish together.
struct JsonStaticValues : Live2DObject {
    D_JsonBoolean yes{true}, no{false};
    // Reads "ERROR" until MakeError stores the first message.
    D_JsonError error{"ERROR", true};
    D_JsonNullValue null;
    // Stays empty; GetKeyList refers to it for values without keys.
    D_csmVector<D_csmString> noKeys;
};

void Live2D_CreateStaticValues();
// References to static values, also those held in trees, end here.
void Live2D_ReleaseStaticValues();
JsonStaticValues* Live2D_StaticValues(); // null unless they exist

} // namespace ReRuv
