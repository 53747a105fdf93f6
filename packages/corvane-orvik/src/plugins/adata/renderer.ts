export interface AdataSettings {
  /** The hosts that renderers may come from. */
  rendererHosts: readonly string[];
  /** The digest of each known renderer, by its URL. */
  renderers: Readonly<Record<string, string>>;
  /** Where the analytics tools may show the page in a frame. */
  containerOrigins: readonly string[];
  extensionOrigin: string;
}

/** What the renderer reads. */
export const pageFlags = globalThis as {
  _orvik_autolog_adata_loader_?: boolean;
  _orvik_autolog_adata_plugin_loader_?: boolean;
  _orvik_autolog_adata_plugin_version?: string;
};

const rendererPath = /^\/orvik\/tracker-plugin-adata\/\d+\.\d+\.\d+\/(?:plugin-)?renderer\.js$/;

export function isValidUrl(
  url: unknown,
  { rendererHosts }: Pick<AdataSettings, 'rendererHosts'>,
): url is string {
  const parsed = typeof url === 'string' ? URL.parse(url) : null;
  // A URL that the browser reads differently from how it is written isn't one of ours.
  return (
    parsed?.protocol === 'https:' &&
    rendererHosts.includes(parsed.host) &&
    rendererPath.test(parsed.pathname) &&
    url === `https://${parsed.host}${parsed.pathname}`
  );
}

/** Loads a renderer that the settings know. One that differs from its digest doesn't run. */
export function insertRenderer(url: unknown, settings: AdataSettings): boolean {
  const integrity =
    isValidUrl(url, settings) && new Map(Object.entries(settings.renderers)).get(url);
  if (!integrity) return false;
  pageFlags._orvik_autolog_adata_plugin_version = '3';
  const script = document.createElement('script');
  Object.assign(script, { crossOrigin: 'anonymous', integrity, src: url });
  document.body.append(script);
  return true;
}
