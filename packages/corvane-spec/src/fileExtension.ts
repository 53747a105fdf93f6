/** Extensions of image files, in lower case. */
export const IMAGE_EXTENSIONS: ReadonlySet<string> = new Set([
  'jpg',
  'jpeg',
  'png',
  'gif',
  'bmp',
  'tif',
  'tiff',
  'heic',
  'heif',
  'webp',
  'svg',
  'ico',
]);

/** The extension of a file name, without the dot and in its own letter case. */
export function getFileExtensionByName(name: string): string | undefined {
  return /\.([\w\s%]+)$/.exec(name)?.[1];
}

/** Whether an extension, in any letter case, is that of an image. */
export function isImageExtension(extension: string | undefined): boolean {
  return extension !== undefined && IMAGE_EXTENSIONS.has(extension.toLowerCase());
}
