/** The colours offered for mail tags and calendar folders, stored as exactly these strings. */
export const TagColorOptions = [
  'rgba(151, 154, 155, 0.7)',
  '#3954e4',
  '#9f786b',
  '#fb8c00',
  '#05cd99',
  '#5dbeac',
  '#0089ff',
  '#6c3bcf',
  '#ee4275',
  '#e53935',
] as const;

/** Shown for a tag that has no colour. */
export const DefaultTagColor = '#7f8c8d';
