import { join, resolve } from 'node:path';
import { corvanedesktopresProtocol } from '#common/customProtocol/index.ts';
import type { DesktopHost, HostSession, SchemeResponse } from '../host/index.ts';
import { nodeFetch } from '../service/httpClient/nodeFetch.ts';
import { isInside } from '../utils/isInside.ts';

const outsidePrefix = `${corvanedesktopresProtocol}://outside/`;
const allowedResourceRoots: ReadonlySet<string> = new Set(['dist', 'resources']);

/** An accepted request for one of the application's own files. */
export interface ResourceRequest {
  pathname: string;
  /** The folder below the application's own that the path belongs to. */
  root: string;
}

/** Reads the URL of an application file; anything that could lead elsewhere is refused. */
export function parseLocalResourceRequest(url: string): ResourceRequest | undefined {
  const prefix = `${corvanedesktopresProtocol}://`;
  if (!url.startsWith(prefix)) return undefined;
  // Parsing a URL removes dot-dot segments, so they are looked for in the text as it came.
  const rawPath = url.slice(prefix.length).split(/[?#]/, 1)[0] ?? '';
  const segments = rawPath
    .replace(/%2e/gi, '.')
    .replace(/%2f|%5c/gi, '/')
    .split(/[/\\]/);
  if (segments.includes('..') || !URL.canParse(url)) return undefined;
  const { protocol, username, password, port, host, pathname } = new URL(url);
  const isPlain = protocol === `${corvanedesktopresProtocol}:` && !username && !password && !port;
  return isPlain && allowedResourceRoots.has(host) ? { pathname, root: host } : undefined;
}

/** The file that a request names, if it lies below its root. */
export function resolveLocalResourcePath(
  applicationPath: string,
  { pathname, root }: ResourceRequest,
): string | undefined {
  const rootPath = join(applicationPath, root);
  const path = resolve(rootPath, `.${pathname}`);
  return path === rootPath || isInside(path, rootPath) ? path : undefined;
}

/** Where the development server has a resource. */
export function resolveDevServerResourceUrl(options: {
  resourceRequest: ResourceRequest;
  devServerOrigin: string;
}): string {
  const { pathname, root } = options.resourceRequest;
  return `${options.devServerOrigin}/${root}${pathname}`;
}

/** Where the application's files come from. */
export interface ResourceSource {
  applicationPath: string;
  devServerOrigin?: string | undefined;
  /** The URLs of scripts and style sheets of others, by the name that pages load them under. */
  outsideFiles?: Readonly<Record<string, string | undefined>>;
}

/** Lets the pages of a storage partition load the application's files. */
export function registerCorvaneDesktopResProtocol(
  session: HostSession,
  source: ResourceSource,
): void {
  session.handleScheme(corvanedesktopresProtocol, ({ url }) => {
    if (url.startsWith(outsidePrefix)) {
      const name = url.slice(outsidePrefix.length);
      return fetchOutsideFile(source.outsideFiles?.[name], name);
    }
    const resourceRequest = parseLocalResourceRequest(url);
    if (!resourceRequest) return { refused: true };
    const { applicationPath, devServerOrigin } = source;
    if (devServerOrigin) {
      const { search } = new URL(url);
      return fetchFromDevServer(
        resolveDevServerResourceUrl({ resourceRequest, devServerOrigin }) + search,
      );
    }
    const file = resolveLocalResourcePath(applicationPath, resourceRequest);
    return file ? { file } : { refused: true };
  });
}

/**
 * Pages run no scripts but those of their own origin, so this process hands over what the edition
 * names. The page checks the digest.
 */
async function fetchOutsideFile(url: string | undefined, name: string): Promise<SchemeResponse> {
  const target = url === undefined ? null : URL.parse(url);
  const isSafe = target?.protocol === 'https:' || target?.hostname === '127.0.0.1';
  if (!target || !isSafe) return { refused: true };
  const response = await nodeFetch(target.href, {
    method: 'GET',
    signal: AbortSignal.timeout(30_000),
    credentials: 'omit',
  });
  if (!response.ok) return { refused: true };
  const contentType = name.endsWith('.css') ? 'text/css' : 'text/javascript';
  return { contentType, body: new Uint8Array(await response.arrayBuffer()) };
}

/** Hands the development server's response on, so that pages keep their origin and their bridge. */
async function fetchFromDevServer(url: string): Promise<SchemeResponse> {
  const response = await fetch(url);
  return {
    status: response.status,
    contentType: response.headers.get('content-type') ?? 'application/octet-stream',
    body: new Uint8Array(await response.arrayBuffer()),
  };
}

/** The storage partition of that name, whose pages can load the application's files as well. */
export function createIsolatedRendererSession(
  host: Pick<DesktopHost, 'session'>,
  source: ResourceSource,
  partition: string,
): HostSession {
  const session = host.session(partition);
  // A second registration changes nothing.
  registerCorvaneDesktopResProtocol(session, source);
  return session;
}
