#pragma once

// Plays advertisements. Whatever must not be interrupted by one holds them back: no placement is available while any
// hold exists.
class AdPlayer {
public:
    static void PauseSet();
    static void PauseRemove();  // once for each hold
    static bool Paused();
};
