/** The colours that mail tags and calendar folders can have, stored as exactly these texts. */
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
];
