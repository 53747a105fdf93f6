import { withoutQuery } from 'corvane-httpclient';
import { BridgeFragment } from 'desktop-bridge';
import type { ShellContract } from '#common/bridge/shell.ts';
import type { DesktopHost } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';

const logger = getLogger('main.utils.shell');
const protocols: ReadonlySet<string> = new Set(['http:', 'https:', 'pallwick:']);

/** Opens a link of a page with the system's program for it, if it is of a kind that is safe to open. */
export async function openInBrowser(
  host: Pick<DesktopHost, 'openExternal'>,
  url: string,
): Promise<void> {
  const address = JSON.stringify(withoutQuery(url));
  logger.debug(`open url : ${address}`);
  const protocol = URL.parse(url)?.protocol;
  if (!protocol) logger.error(`parse protocol failed. url: ${address}`);
  else if (!protocols.has(protocol)) logger.warn(`unexpect protocol in ${address}`);
  else await host.openExternal(url).catch((error) => logger.error('open url failed', error));
}

export function createShellFragment(
  host: Pick<DesktopHost, 'openExternal'>,
): BridgeFragment<ShellContract> {
  return new BridgeFragment('shell', { openInBrowser: (_event, url) => openInBrowser(host, url) });
}
