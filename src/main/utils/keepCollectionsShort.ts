import { setFlagsFromString } from 'node:v8';

/**
 * Keeps V8's space for new objects at a few megabytes. It would grow to 32, and clearing it would
 * then hold the event loop for up to 100 ms on a busy machine. Only the start is faster with room.
 */
export const keepCollectionsShort = () => setFlagsFromString('--semi-space-growth-factor=1');
