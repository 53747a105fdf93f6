import queryString from 'query-string';
import {
  parseMailOpenScheme,
  TabController,
  type TabControllerOptions,
  type TabHistory,
  type TabLocation,
  type TabResolutionContext,
  type TabSnapshot,
  writeQuery,
} from '#web/service/tabs/index.ts';
import { webmailTabConfigs } from './webmailTabs.ts';

const defaultJsVersionKey = 'js-version';
const openPrefix = '/open';

/** Builds the page's tab controller. Call it once, before any feature opens a tab. */
export function initTabControllerV2({
  history,
  jsVersionKey = defaultJsVersionKey,
  snapshot,
  context,
  beforeInit,
}: {
  history: TabHistory;
  jsVersionKey?: string;
  snapshot?: TabSnapshot;
  context: TabResolutionContext;
  beforeInit?: TabControllerOptions['beforeInit'];
}): TabController {
  const modifyUrl = createUrlModifier(window.location.href, [jsVersionKey, 'oss-mode']);
  rewriteOpenComposeUrl(history);
  return new TabController(
    history,
    { tabConfigs: webmailTabConfigs, restoreFromSnapshot: snapshot, beforeInit, modifyUrl },
    context,
  );
}

/** Carries the named parameters of the page's URL into every location that the tabs write. */
export function createUrlModifier(pageUrl: string, names: readonly string[]) {
  const pageQuery = URL.parse(pageUrl)?.searchParams;
  if (!pageQuery) {
    console.error(`The page URL can't be read: ${pageUrl}`);
    return undefined;
  }
  return (location: TabLocation): TabLocation => {
    const parameters = queryString.parse(location.search, { sort: false });
    for (const name of names) {
      if (pageQuery.has(name)) parameters[name] = pageQuery.get(name);
    }
    const query = queryString.stringify(parameters, { sort: false });
    return { ...location, search: query && `?${query}` };
  };
}

function rewriteOpenComposeUrl(history: TabHistory): void {
  const { pathname, search, hash } = history.location;
  if (!pathname.startsWith(`${openPrefix}/`)) return;
  const request = parseMailOpenScheme(pathname.slice(openPrefix.length), search, hash);
  if (request.type !== 'mailCompose') return;
  history.replace({ pathname: '/compose', search: writeQuery(request.params), hash: '' });
}
