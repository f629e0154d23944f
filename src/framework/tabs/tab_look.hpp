#pragma once

class Object;

// How all tabs change: the chosen one is a page that rises from the row.
void showTab(Object* active, Object* inactive, bool isActive);
