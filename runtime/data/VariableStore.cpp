#include "runtime/data/VariableStore.h"

namespace Tarnel {

void VariableStore::Reset() {}
bool VariableStore::IsIntVariable(int32_t) const { return true; }
int32_t VariableStore::GetIntVariable(int32_t, const SavedRecords*) { return 0; }
std::string VariableStore::GetStringVariable(int32_t, const SavedRecords*) { return "<<ERROR>>"; }
void VariableStore::SetIntVariable(int32_t, int32_t, const SavedRecords*) {}
void VariableStore::SetStringVariable(int32_t, std::string_view, const SavedRecords*) {}

int32_t* ResolveVariableAddress(VariableStore&, int32_t, int32_t) { return nullptr; }

void SaveVariableStore(SaveWriter&, const VariableStore&, uint32_t) {}
bool LoadVariableStore(SaveReader&, VariableStore&, uint32_t&) { return false; }

} // namespace Tarnel
