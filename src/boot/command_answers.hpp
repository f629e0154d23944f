#pragma once

// Lets commands ask the player and use the features above them. The start-up says so once.
void answerCommands();
