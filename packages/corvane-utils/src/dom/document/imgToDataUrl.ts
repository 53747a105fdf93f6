/** Renders a loaded image at its natural size into a PNG data URL; absent where that can't be. */
export function imgToDataUrl(image: HTMLImageElement): string | undefined {
  if (!image.complete) return undefined;
  const canvas = document.createElement('canvas');
  canvas.width = image.naturalWidth || image.width;
  canvas.height = image.naturalHeight || image.height;
  const context = canvas.getContext('2d');
  if (!context) return undefined;
  try {
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL('image/png');
  } catch (error) {
    // An image of another origin may be shown but not read.
    console.error('Failed to turn an image into a data URL.', error);
    return undefined;
  }
}
