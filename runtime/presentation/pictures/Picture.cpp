/*
 * Gives the picture's members bodies that leave it untouched: saving writes nothing, loading and
 * the commands change no member, and a question about a value is answered with -1 whatever its
 * kind.
 */
#include "runtime/presentation/pictures/Picture.h"

namespace Tarnel {

void Picture::Save(SaveWriter&) const {}
void Picture::Load(SaveReader&) {}
void Picture::RestoreImage() {}
void Picture::ShowShape(const PictureShow&, bool) {}
void Picture::ShowImage(const PictureShow&) {}
void Picture::ShowText(const PictureShow&) {}
void Picture::Move(const PictureMove&) {}
void Picture::MoveExtended(const PictureMove&) {}
void Picture::Erase(const PictureErase&) {}
void Picture::FinishErase() {}
void Picture::UpdateFrame() {}
void Picture::ApplyEffect(int, int, int, int, int) {}
int32_t Picture::QueryValue(int) { return -1; }
void Picture::Draw() {}
void Picture::UpdateDrawnPlace() {}

} // namespace Tarnel
