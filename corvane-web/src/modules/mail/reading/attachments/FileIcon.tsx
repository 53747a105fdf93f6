/*
 * Draws the image for a file's type, chosen by the extension of its name alone, as a square that
 * can't be dragged.
 */
import { getFileExtensionByName } from 'corvane-spec';
import { resolveFileTypeImageSrcPath } from '#web/service/assets/index.ts';

export function FileIcon({
  fileName,
  size = 32,
  alt = '',
}: {
  fileName: string;
  size?: number;
  alt?: string;
}) {
  const src = resolveFileTypeImageSrcPath(getFileExtensionByName(fileName));
  return <img src={src} width={size} height={size} alt={alt} draggable={false} />;
}
