import { getFileExtensionByName } from 'corvane-spec';
import { mailAttachmentDownloadProtocol } from '#common/customProtocol/index.ts';

function decodeName(name: string): string {
  try {
    return decodeURIComponent(name);
  } catch {
    return '';
  }
}

export function resolveBodyImageFileName(image: {
  src: string;
  alt?: string;
  baseUrl: string;
}): string {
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
