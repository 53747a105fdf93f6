/**
 * For the C library of the main process, which reads them before any of our code runs. By default,
 * each of its threads gets memory of its own to allocate from, and keeps megabytes of it unused.
 */
export const launchVariables = { MALLOC_ARENA_MAX: '1' };
