import { getFileExtensionByName } from 'corvane-spec';
import { resolveFileTypeImageSrcPath } from '#web/service/assets/index.ts';

export function DriveFileIcon({ fileName, isDir }: { fileName: string; isDir?: boolean }) {
  const src = resolveFileTypeImageSrcPath(isDir ? 'folder' : getFileExtensionByName(fileName));
  return <img src={src} alt="" width={24} height={24} draggable={false} />;
}
