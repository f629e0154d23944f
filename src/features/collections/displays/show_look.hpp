#pragma once

#include "data/types/type_row.hpp"

class Image;
class Object;
class User;

namespace Helpers {
// Puts a look in an image's place as it is when this player wears it: the dauber's moving mark, a ball of the set, his
// picture in the frame. A look without such a display shows its picture; then there is no object.
Object* showLook(const TypeRowPtr& look, Image& slot, User& who);
}  // namespace Helpers
