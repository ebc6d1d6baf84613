// The shop page is reached by its route alone.
export {};
