import { GlobalErrCode } from './globalErrCode.ts';

const urlValue = /(?:href\s*=\s*|['"]url['"]\s*:\s*)['"]([^'"]+)['"]/gi;
const blockIdentifier = /[?&](?:amp;)?uuid=([A-Za-z0-9_-]{1,128})(?=[&#\s]|$)/;

/**
 * The error code for a body that is the anti-bot gateway's block page, with the identifier that
 * support requests when the page carries one.
 */
export function keltoBlockedErrorCode(body: string): string {
  for (const [, url = ''] of body.matchAll(urlValue)) {
    const identifier = blockIdentifier.exec(url)?.[1];
    if (identifier) return `${GlobalErrCode.KELTO_BLOCKED}:${identifier}`;
  }
  return GlobalErrCode.KELTO_BLOCKED;
}
