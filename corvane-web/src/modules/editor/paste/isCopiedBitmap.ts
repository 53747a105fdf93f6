/**
 * Chromium makes such a file of a copied bitmap, which some programs offer beside the picture's own file
 * or beside copied text.
 */
export const isCopiedBitmap = ({ name, lastModified }: File) =>
  name === 'image.png' && Date.now() - lastModified < 1000;
