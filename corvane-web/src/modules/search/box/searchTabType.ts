/** The tabs of the suggestions, in display order. */
export const searchTabTypes = ['Mail', 'Attachment', 'People', 'Calendar', 'Drive'] as const;

export type SearchTabType = (typeof searchTabTypes)[number];
