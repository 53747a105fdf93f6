/**
 * A transparent pixel, the source of every editor image whose content is still being read or
 * uploaded. Compare with it to tell such an image from real content.
 */
export const imageUploadPlaceholder =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVQYV2NgYAAAAAMAAWgmWQ0AAAAASUVORK5CYII=';
