import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { IRequestError } from 'corvane-httpclient';
import {
  type AutoDiscoverRequest,
  type AutoDiscoverResponse,
  autoDiscover,
} from './autoDiscover.ts';

/** The URLs at which the parts of the service respond for one account; none is empty. */
export interface ServerEntryPoint {
  webmailServer: string;
  coreApiServer: string;
  corVaneGateway: string;
  /** Sign-in, tokens and account information. */
  ssoGateway: string;
  pushGateway: string;
  streamServer: string;
}

export interface ServerEntryPointAndConfig {
  serverEntryPoint: ServerEntryPoint;
  site: string;
  customConfig: Record<string, string>;
  /** The candidate that responded, to be queried first the next time. */
  succeededAutoDiscoverUrl: string;
}

/** The last candidate's failure, with those of all candidates in their order. */
export interface AutoDiscoverError extends IRequestError {
  allErrors?: IRequestError[];
}

/** Queries the autodiscover URLs in turn until one responds; each is queried once. */
export async function getServerEntryPointAndConfig({
  urls,
  ...request
}: AutoDiscoverRequest & { urls: readonly string[] }): Promise<
  EitherResult<ServerEntryPointAndConfig, AutoDiscoverError>
> {
  const allErrors: IRequestError[] = [];
  for (const url of new Set(urls)) {
    const response = await autoDiscover({ ...request, url });
    if (response.isOk()) return readEntryPoint(response.value, url);
    allErrors.push(response.value);
  }
  const lastError = allErrors.at(-1);
  return err(lastError ? { ...lastError, allErrors } : emptyServerUrl('No server url provided'));
}

function readEntryPoint(
  { services, site, extension }: AutoDiscoverResponse,
  succeededAutoDiscoverUrl: string,
): EitherResult<ServerEntryPointAndConfig> {
  const urls = new Map(services.map(({ service, url }) => [service, url]));
  const serverEntryPoint: ServerEntryPoint = {
    webmailServer: urls.get('webmail-server') ?? '',
    coreApiServer: urls.get('tamrix-coreapi') ?? '',
    corVaneGateway: urls.get('corvane-gateway') ?? '',
    ssoGateway: urls.get('tamrix-sso') ?? '',
    pushGateway: urls.get('tamrix-httppush') ?? '',
    streamServer: urls.get('tamrix-streamapi') ?? '',
  };
  if (Object.values(serverEntryPoint).includes('')) {
    const servers = JSON.stringify(serverEntryPoint);
    return err(emptyServerUrl(`some server url is empty. servers: ${servers}`));
  }
  return ok({ serverEntryPoint, site, customConfig: extension, succeededAutoDiscoverUrl });
}

function emptyServerUrl(reason: string): AutoDiscoverError {
  return { code: GlobalErrCode.AUTH_AUTODISCOVER_HAS_EMPTY_SERVER_URL, reason };
}
