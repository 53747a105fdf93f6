import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { withoutQuery } from 'corvane-httpclient';
import { BridgeFragment } from 'desktop-bridge';
import type { ShellContract } from '#common/bridge/shell.ts';
import type { DesktopHost } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import { messageOf } from '../utils/exceptions.ts';

const logger = getLogger('main.utils.shell');
/** The kinds of link that leave the application, from mails and everywhere else. */
const openedProtocols: ReadonlySet<string> = new Set(['http:', 'https:', 'pallwick:']);

/** Opens a link of a page with the system's program for it, if it is of a kind that is safe to open. */
export async function openInBrowser(
  host: Pick<DesktopHost, 'openExternal'>,
  url: string,
): Promise<EitherResult<undefined>> {
  const address = JSON.stringify(withoutQuery(url));
  logger.debug(`open url : ${address}`);
  const parsed = URL.parse(url);
  const protocol = parsed?.protocol;
  const fail = (reason: string) =>
    err({ code: GlobalErrCode.WINDOW_MANAGER_OPEN_EXTERNAL_URL_ERROR, reason });
  if (!parsed || !protocol || !openedProtocols.has(protocol)) {
    if (protocol) logger.warn(`unexpect protocol in ${address}`);
    else logger.error(`parse protocol failed. url: ${address}`);
    return fail(`${address} is no web URL`);
  }
  try {
    // Other programs can find another host in the raw text, as in "https://a.example\\@b.example".
    await host.openExternal(parsed.href);
    return ok();
  } catch (exception) {
    // The query of a sign-in URL holds the state of the attempt.
    const reason = messageOf(exception).replace(url, withoutQuery(url));
    logger.error('open url failed', reason);
    return fail(reason);
  }
}

export function createShellFragment(
  host: Pick<DesktopHost, 'openExternal'>,
): BridgeFragment<ShellContract> {
  return new BridgeFragment('shell', {
    openInBrowser: async (_event, url) => void (await openInBrowser(host, url)),
  });
}
