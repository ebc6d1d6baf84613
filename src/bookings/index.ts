/**
 * Makes this a module that exports nothing of its own.
 */
export {};
