/** Marks the styles that invert a body. */
export const inversionAttribute = 'data-mail-inversion';
/** Has the colour that is behind an image or a background picture. */
export const backdropAttribute = 'data-mail-backdrop';
