import { getLocalReourceUri } from '#common/customProtocol/index.ts';

/** The pages that the application has, each a file of that name in `dist`. */
export type PageName =
  | 'index'
  | 'loginV2'
  | 'customLogin'
  | 'login'
  | 'previewEml'
  | 'preferenceWindow'
  | 'aboutWindow'
  | 'updaterWindow'
  | 'privacyPolicy'
  | 'printMailPage'
  | 'userDataMigrationWindow';

/** The URL of one of the application's pages. */
export function getPageUrl(pageName: PageName): URL {
  return new URL(getLocalReourceUri(`dist/${pageName}.html`));
}

/** Hands a page its start parameters. */
export function setAppViewParams(options: { url: URL; params: object }): URL {
  const url = new URL(options.url);
  url.searchParams.set('app-view-params', JSON.stringify(options.params));
  return url;
}
