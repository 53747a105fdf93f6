import { getFileExtensionByName } from 'corvane-spec';
import { resolveFileTypeImageSrcPath } from '#web/service/assets/index.ts';

/** A background, because an `img` starts a load of its own in each row that scrolls in. */
export function DriveFileIcon({ fileName, isDir }: { fileName: string; isDir?: boolean }) {
  const src = resolveFileTypeImageSrcPath(isDir ? 'folder' : getFileExtensionByName(fileName));
  const background = `url("${src}") center / contain no-repeat`;
  return <span style={{ flex: 'none', width: 24, height: 24, background }} />;
}
