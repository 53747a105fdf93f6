import type { EitherResult } from 'corvane-err-utils';
import type {
  AccessTokenManager,
  ApiGatewayHttpClient,
  WebMailServerHttpClientWithAccessToken,
} from 'corvane-httpclient';
import type { RequestKey } from 'corvane-interface';
import type { EnvironmentRelatedFile } from '../records/fileRecord.ts';
import type { RequestParameters, RequestResponse } from '../requestContracts.ts';

/** Sends one kind of request to the mail service and reads the response. */
export type RequestRoute<Key extends RequestKey> = (
  parameters: RequestParameters<Key>,
) => Promise<EitherResult<RequestResponse<Key>>>;

export type RequestRoutes = { readonly [Key in RequestKey]: RequestRoute<Key> };

/** Which of two interfaces of the service some requests take; requested at every such request. */
export interface RoutesConfig {
  /** Create and update mail groups through the API gateway. */
  enableMailGroupInfoOpenApi: boolean;
  /** Read the delivery status of each recipient through the API gateway. */
  enableMailDeliveryStatusOpenApi: boolean;
  /** List the temporary file space through the API gateway. */
  enableBigAttachItemQuery: boolean;
}

/** What the routes of one account are built over. */
export interface RequestRoutesDependencies {
  webMailServerHttpClient: Pick<WebMailServerHttpClientWithAccessToken, 'post'>;
  apiGatewayHttpClient: Pick<ApiGatewayHttpClient, 'get' | 'post'>;
  accessTokenManager: AccessTokenManager;
  /** The origin of the account's API host, without a slash at the end. */
  apiOrigin: string;
  /** For requests to the API host; the clients send their own. */
  userAgent: string;
  getRoutesConfig: () => Promise<RoutesConfig>;
  /** Opens a file that a request carries; its content is read only while it is sent. */
  openFile: (file: EnvironmentRelatedFile) => Promise<EitherResult<File>>;
}
