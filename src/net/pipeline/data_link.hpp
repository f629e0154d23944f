#pragma once

// Lets the data sign in and fetch its tables from the game server. The program says so once, when it starts.
void linkDataToServer();
