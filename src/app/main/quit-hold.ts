// Keeps the app alive while a window that stands in for the main one opens and closes during the start.

export interface QuitHold {
  holding: boolean;
}

export function quitUnlessHeld(holds: readonly QuitHold[], quit: () => void): void {
  if (!holds.some(hold => hold.holding)) quit();
}
