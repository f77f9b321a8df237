/**
 * Exports nothing by name; the empty export makes this file a module.
 */
export {};
