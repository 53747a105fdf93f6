import { getFileExtensionByName } from 'corvane-spec';
import { serializeQuery } from 'corvane-utils';

/** The root-relative URL by which a mail body refers to a file in the temporary storage. */
export function buildDownloadTempUrl(
  email: string,
  fileName: string,
  location: string,
  internalLinkPathPrefix: string,
): string {
  const query = serializeQuery({
    ri: `${internalLinkPathPrefix}/internalLinks/refreshToken`,
    n: fileName,
    e: email,
    m: email,
    f: location,
    t: '2',
    ext: getFileExtensionByName(fileName),
  });
  return `/attachment/downloadex?et=normal&${query}`;
}

export const isDownloadTempUrl = (src: string, apiOrigin: string) =>
  URL.parse(src, apiOrigin)?.searchParams.get('t') === '2';
