import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import { blobToDataUrl } from 'corvane-utils/dom';

/** The hosts of the online-document service. */
export interface PallDocHosts {
  /** Also matches with a tenant prefix: "acme-docs.example" for "docs.example". */
  main: string;
  others: readonly string[];
}

const defaultPallDocHosts: PallDocHosts = {
  main: 'docs.pallwick.example',
  others: ['palldoc.pallwick.example', 'pre-palldoc.pallwick.example'],
};

const requestTimeoutMs = 5 * 60_000;

function isDocumentImage(url: URL, { main, others }: PallDocHosts): boolean {
  const { hostname } = url;
  const tenant = hostname.endsWith(`-${main}`) ? hostname.slice(0, -main.length - 1) : '';
  return (
    (hostname === main || others.includes(hostname) || /^[a-z\d][a-z\d-]*$/.test(tenant)) &&
    url.protocol === 'https:' &&
    !(url.port || url.username || url.password) &&
    url.pathname.startsWith('/core/api/resources/img/')
  );
}

async function fetchAsDataUrl(src: URL): Promise<EitherResult<string>> {
  const url = new URL(src);
  // The cached response of the image element has no CORS headers and must not be reused.
  url.searchParams.set('_corvane_v_', crypto.randomUUID());
  const signal = AbortSignal.timeout(requestTimeoutMs);
  const reason = 'Could not fetch the document image.';
  try {
    const response = await fetch(url, { credentials: 'omit', signal });
    if (!response.ok) {
      return err({ code: `http:${response.status}`, reason, httpStatus: response.status });
    }
    return await blobToDataUrl(await response.blob());
  } catch (cause) {
    const code = signal.aborted
      ? GlobalErrCode.REQUEST_TIMEOUT
      : GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR;
    return err({ code, reason, cause });
  }
}

/** For an image pasted from an online document, returns a loader of its data URL. */
export function replacePallDocImageSrcAfterPaste(
  src: string,
  hosts = defaultPallDocHosts,
): false | (() => Promise<EitherResult<string>>) {
  const url = URL.parse(src);
  return url !== null && isDocumentImage(url, hosts) && (() => fetchAsDataUrl(url));
}
