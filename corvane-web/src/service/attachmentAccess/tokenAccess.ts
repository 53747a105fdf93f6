import type { CoreSdkHostDeps, ServerAbility } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  type AttachmentReference,
  resolveAttachmentDownloadUrl,
  serializeQuery,
} from 'corvane-utils';
import { readResourceAsDataUrl } from '../accountResources/readDataUrl.ts';
import type { AttachmentResourceAccessor } from './AttachmentResourceAccessor.ts';

const copyTimeoutMs = 30_000;

interface Authorization {
  accessTokenManager: { getAccessToken(): Promise<EitherResult<string>> };
  serverAbility: Partial<ServerAbility> & {
    enableClientTempAuth?: boolean;
    getMailConfidentialMailAttachmentTempDownloadUrl?: boolean;
  };
}

type BodyResourceAccessor = Omit<AttachmentResourceAccessor, 'getAccessibleUrl'>;

const isHttp = ({ protocol }: URL) => protocol === 'http:' || protocol === 'https:';
const isOnOrigin = (src: string, origin: string) =>
  URL.parse(src, origin)?.origin === new URL(origin).origin;

/** Signs the time with the access token, which itself never appears in a URL. */
async function getTempAuthorizedUrl(url: URL, deps: Authorization): Promise<EitherResult<string>> {
  const token = await deps.accessTokenManager.getAccessToken();
  if (token.isErr()) return token;
  const encode = (text: string) => new TextEncoder().encode(text);
  const algorithm = { name: 'HMAC', hash: 'SHA-256' };
  const key = await crypto.subtle.importKey('raw', encode(token.value), algorithm, false, ['sign']);
  const time = String(Date.now());
  const signature = new Uint8Array(await crypto.subtle.sign('HMAC', key, encode(time)));
  const hex = Array.from(signature, (byte) => byte.toString(16).padStart(2, '0')).join('');
  const signed = new URL(url);
  signed.search += `${url.search ? '&' : ''}tt=${time}.${hex}`;
  return ok(signed.href);
}

/** For a page without the desktop's attachment scheme: it reads from the service directly. */
export function getTokenBaseAttachmentResourceAccessor(
  deps: Authorization & {
    apiHostPrefix: string;
    internalLinkPathPrefix: string;
    userEmail: string;
    requestClient: CoreSdkHostDeps['requestClient'];
  },
) {
  const { serverAbility, apiHostPrefix, internalLinkPathPrefix, userEmail, requestClient } = deps;

  async function getAccessibleUrl(attachment: AttachmentReference): Promise<EitherResult<string>> {
    if (serverAbility.enableClientTempAuth) {
      const url = resolveAttachmentDownloadUrl({
        attachment,
        apiHostPrefix,
        internalLinkPathPrefix,
        paramsSerializer: serializeQuery,
      });
      return getTempAuthorizedUrl(new URL(url), deps);
    }
    const { attachmentId, objectId, owner } = attachment;
    const delegate = attachment.clientExtraInfo?.confidentialityDelegate;
    if (delegate && serverAbility.getMailConfidentialMailAttachmentTempDownloadUrl) {
      return requestClient.request('MailGetConfidentialAttachmentDownloadUrl', {
        attachmentId,
        ownerEmail: owner,
        ownerMailId: objectId,
        receiverEmail: delegate.owner,
        receiverMailId: delegate.mailId,
      });
    }
    const mail = await requestClient.request('GatewayLoadMail', {
      access: { accessTarget: userEmail },
      param: { mailId: objectId, fields: ['stableMimeId'] },
    });
    if (mail.isErr()) return mail;
    const stableMimeId = mail.value.data?.mailItems?.stableMimeId;
    if (stableMimeId)
      return requestClient.request('GetMailAttachmentDownloadUrl', { attachmentId, stableMimeId });
    return err({
      code: GlobalErrCode.ATTACHMENT_RESOLVE_NO_AUTH_DOWNLOAD_URL_ERROR_LOAD_MAIL_NO_STABLEMIMEID,
      reason:
        'resolve mail attachment noAuth downloadUrl failed. [GatewayLoadMail] rpc response data no stableMimeId.',
    });
  }

  const bodyResources: BodyResourceAccessor = {
    isEmbeddedAttachmentSrc: (src) => isOnOrigin(src, apiHostPrefix),
    getAccessibleUrlFromEmbeddedAttachmentSrc: async ({ src }) =>
      serverAbility.enableClientTempAuth
        ? getTempAuthorizedUrl(new URL(src, apiHostPrefix), deps)
        : ok(src),
  };
  return { getAccessibleUrl, ...bodyResources };
}

type ReadDeps = Authorization & { attachmentResourceAccessor: BodyResourceAccessor };

export function isAccountHttpAttachment(src: string, apiOrigin: string): boolean {
  const url = URL.parse(src, apiOrigin);
  return (
    url !== null &&
    isHttp(url) &&
    isOnOrigin(src, apiOrigin) &&
    url.pathname.startsWith('/attachment/')
  );
}

/** The URL for a read that the page starts itself, such as copying an image. */
export async function resolveAccountEmbeddedAttachmentUrl(
  src: string,
  deps: ReadDeps & { apiHostPrefix: string },
): Promise<EitherResult<string>> {
  const { attachmentResourceAccessor: accessor, apiHostPrefix, serverAbility } = deps;
  const url = new URL(src, apiHostPrefix);
  if (!isHttp(url)) return accessor.getAccessibleUrlFromEmbeddedAttachmentSrc({ src });
  if (!isOnOrigin(src, apiHostPrefix)) return ok(src);
  if (url.searchParams.has('tt')) url.searchParams.delete('tt');
  if (accessor.isEmbeddedAttachmentSrc(url.href)) {
    return accessor.getAccessibleUrlFromEmbeddedAttachmentSrc({ src: url.href });
  }
  return serverAbility.enableClientTempAuth ? getTempAuthorizedUrl(url, deps) : ok(url.href);
}

/** A response that was cached for display may lack the headers of a cross-origin read. */
export function withoutCachedResponse(src: string, apiOrigin: string): string {
  const url = new URL(src, apiOrigin);
  if (isHttp(url)) url.searchParams.set('_corvane_v_', `${Date.now()}-${Math.random()}`);
  return url.href;
}

/** Reads an image as a data URL. Only the account's own images are read with its authorization. */
export function createReadBrowserCopyImage({
  apiOrigin,
  ...deps
}: ReadDeps & { apiOrigin: string }) {
  const isHostResource = (src: string) =>
    /^(?!(?:https?|blob|data):)[a-z][a-z\d+.-]*:/i.test(src) &&
    deps.attachmentResourceAccessor.isEmbeddedAttachmentSrc(src);

  return async (src: string, signal: AbortSignal): Promise<EitherResult<string>> => {
    const read = (url: string) => readResourceAsDataUrl(url, { signal, timeoutMs: copyTimeoutMs });
    if (!isAccountHttpAttachment(src, apiOrigin) && !isHostResource(src)) return read(src);
    const resolved = await resolveAccountEmbeddedAttachmentUrl(src, {
      ...deps,
      apiHostPrefix: apiOrigin,
    });
    return resolved.isErr() ? resolved : read(withoutCachedResponse(resolved.value, apiOrigin));
  };
}
