/** Resets the printer. Every job begins with it. */
export const INITIALISE = [0x1b, 0x40];
