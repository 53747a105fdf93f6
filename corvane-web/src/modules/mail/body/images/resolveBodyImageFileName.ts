import { getFileExtensionByName, isImageExtension } from 'corvane-spec';
import { mailAttachmentDownloadProtocol } from '#common/customProtocol/index.ts';

function decodeName(name: string): string {
  try {
    return decodeURIComponent(name);
  } catch {
    return '';
  }
}

const extensions = new Map([
  ['jpeg', 'jpg'],
  ['svg+xml', 'svg'],
  ['x-icon', 'ico'],
  ['avif', 'avif'],
]);

/** A sender chooses the name, but what is saved is always a picture. */
export function resolveBodyImageFileName(image: {
  src: string;
  alt?: string;
  baseUrl: string;
}): string {
  const name = findName(image);
  const type = /^data:image\/([\w+.-]+)/i.exec(image.src)?.[1]?.toLowerCase();
  const extension = getFileExtensionByName(name)?.toLowerCase();
  const own = (type && extensions.get(type)) ?? (isImageExtension(type) ? type : 'png');
  const isRight = type ? extension === own : isImageExtension(extension);
  return isRight ? name : `${name}.${own}`;
}

function findName(image: { src: string; alt?: string; baseUrl: string }): string {
  const url = URL.parse(image.src, image.baseUrl);
  if (url && url.protocol !== 'data:') {
    const given = url.searchParams.get(
      url.protocol === mailAttachmentDownloadProtocol ? 'name' : 'n',
    );
    if (given) return given;
    const lastSegment = decodeName(url.pathname.split('/').at(-1) ?? '');
    if (getFileExtensionByName(lastSegment)) return lastSegment;
  }
  return image.alt?.trim() || 'image';
}
