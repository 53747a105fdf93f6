import common from './common.json' with { type: 'json' };

/** The English texts of the pages; each feature adds a file of its own. */
export const en = { ...common };
