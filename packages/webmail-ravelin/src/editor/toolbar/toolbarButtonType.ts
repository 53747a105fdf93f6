export const toolbarButtonType = {
  NORMAL: 'NORMAL',
  SEPARATOR: 'SEPARATOR',
  /** Folds other buttons into one. */
  COLLAPSE: 'COLLAPSE',
} as const;
