import type { EitherResult } from 'corvane-err-utils';
import { type AccessTokenManager, ApiGatewayHttpClient } from 'corvane-httpclient';
import type { ServerEntryPoint } from 'corvane-login-sdk';
import { joinSubscriptions } from 'corvane-utils';
import type { RuntimeStartupData } from '#common/bridge/globalData.ts';
import { createGetCoreApiMailAttachmentStream } from '../attachment/index.ts';
import { createAvatarResolver } from '../avatar/index.ts';
import { getDownloadStream } from '../downloadFile/index.ts';
import {
  CoreApiHttpClientWithRequestCallback,
  DesktopWebMailServerHttpClientWithRequestCallback,
} from '../httpClient/index.ts';
import {
  createAccountMailCrypto,
  type MailCryptoFactoryDeps,
  refuseEncryptedMail,
} from '../mailCrypto/index.ts';
import { createOfflineCacheRuntime } from '../offlineCache/index.ts';
import { createServiceRequestClient } from '../requestClient/index.ts';
import type { AccountInstance, InstanceContext } from './accountInstance.ts';
import { createAccountAttachmentHandler } from './createAccountAttachmentHandler.ts';
import { createAccountMailbox } from './createAccountMailbox.ts';
import { createAccountTokens } from './createAccountTokens.ts';
import { createDecryptedMailFile } from './createDecryptedMailFile.ts';
import { createReadPicture } from './createReadPicture.ts';
import { createUploadDecrypted } from './createUploadDecrypted.ts';

/** What an account is started with, whether it comes from the service or from an earlier start. */
export interface InstanceInput {
  serverEntryPoint: ServerEntryPoint;
  mailCryptoDeps: MailCryptoFactoryDeps | undefined;
  resolveStartupData(
    accessTokenManager: AccessTokenManager,
  ): Promise<EitherResult<RuntimeStartupData>>;
}

export type AccountComponents = Pick<
  AccountInstance,
  | 'accessTokenManager'
  | 'apiGatewayHttpClient'
  | 'coreApiHttpClient'
  | 'requestClient'
  | 'mailClient'
  | 'localMailSearch'
  | 'sync'
  | 'embeddedResourceFetcher'
  | 'userAgent'
  | 'getMailAttachmentContentStream'
  | 'attachmentHandler'
  | 'avatarResolver'
  | 'offlineCache'
  | 'mailCrypto'
  | 'dispose'
> & { startupData: RuntimeStartupData };

/**
 * Builds the components of one account, each over those above it. What a component must end with
 * the account goes into `parts`, which ends the last one first, also when the start fails halfway.
 */
export async function createCorvaneAccountInstance(
  { serverEntryPoint, mailCryptoDeps, resolveStartupData }: InstanceInput,
  context: InstanceContext,
): Promise<EitherResult<AccountComponents>> {
  await using parts = new AsyncDisposableStack();
  const { accountId, parameters, dependencies, userStorage, lifecycleSignal } = context;
  const { userAgent, cookies, createAccountConnection } = dependencies;
  const connectivity = dependencies.getConnectivity(accountId);
  const { webmailServer, coreApiServer, corVaneGateway, ssoGateway } = serverEntryPoint;

  const tokens = createAccountTokens({
    parameters,
    userStorage,
    ssoGateway,
    userAgent,
    lifecycleSignal,
  });
  parts.defer(tokens.dispose);
  const { accessTokenManager } = tokens;

  const startupData = await resolveStartupData(accessTokenManager);
  if (startupData.isErr()) return startupData;

  const connection = createAccountConnection({ accountId, apiHost: webmailServer });
  parts.defer(() => connection.dispose());

  const common = { accessTokenManager, userAgent, enableTraceId: true };
  const { onRequestError, onRequestSuccess } = connection;
  const watched = { ...common, onRequestError, onRequestSuccess };
  parts.defer(() => cookies.remove(accountId));
  const webMailServerHttpClient = new DesktopWebMailServerHttpClientWithRequestCallback({
    ...watched,
    apiPrefix: webmailServer,
    session: cookies.of(accountId),
    lifecycleSignal,
    getAcceptLanguage: parameters.request.getAcceptLanguage,
  });
  const coreApiHttpClient = new CoreApiHttpClientWithRequestCallback({
    ...watched,
    apiPrefix: coreApiServer,
  });
  const apiGatewayHttpClient = new ApiGatewayHttpClient({ ...common, apiPrefix: corVaneGateway });

  const mailCrypto =
    mailCryptoDeps && createAccountMailCrypto({ ...mailCryptoDeps, apiGatewayHttpClient });

  const apiOrigin = new URL(webmailServer).origin;
  const serviceClient = createServiceRequestClient({
    webMailServerHttpClient,
    apiGatewayHttpClient,
    accessTokenManager: {
      ...accessTokenManager,
      // Offline, a renewal takes a minute to fail. What waits for it hasn't been sent yet, so that
      // even a change can safely be given up.
      getAccessToken: () => connectivity.failWhenOffline(accessTokenManager.getAccessToken()),
    },
    apiOrigin,
    userAgent,
  });
  parts.defer(serviceClient.dispose);
  parts.defer(connectivity.onConnectivityRestored(serviceClient.resendRequests));

  const downloads = { accessTokenManager, userAgent, lifecycleSignal };
  const getMailAttachmentContentStream = createGetCoreApiMailAttachmentStream({
    ...downloads,
    streamPath: serverEntryPoint.streamServer,
    cryptoDeps: mailCrypto,
  });

  const { getFolders, onMailChanged, ...mailbox } = createAccountMailbox(
    {
      serverEntryPoint,
      accessTokenManager,
      coreApiHttpClient,
      serviceClient,
      mailCrypto,
      createOutgoingFiles(findMailWithAttachment) {
        const source = {
          accountId,
          apiOrigin,
          findMailWithAttachment,
          getMailAttachmentContentStream,
        };
        return {
          readPicture: createReadPicture({
            ...source,
            download: (url) => getDownloadStream(downloads, url, apiOrigin),
          }),
          uploadDecrypted: createUploadDecrypted({ ...source, ...downloads }),
        };
      },
      onPushError: connection.onPushError,
    },
    context,
  );
  parts.defer(mailbox.dispose);

  const offlineCache = createOfflineCacheRuntime({
    ...context,
    dependency: dependencies.offlineCache,
    attachmentImportSignal: dependencies.attachmentImportSignal,
    mailItemStorage: context.storages.mailItemStorage,
    mailClient: mailbox.mailClient,
    getFolders,
    getMailAttachmentContentStream,
    onCatchUpNeeded: (listener) =>
      joinSubscriptions(onMailChanged(listener), connectivity.onConnectivityRestored(listener)),
  });
  parts.defer(offlineCache.dispose);

  const ended = parts.move();
  return startupData.applyOnOk((startupData) => ({
    ...mailbox,
    accessTokenManager,
    apiGatewayHttpClient,
    coreApiHttpClient,
    startupData,
    userAgent,
    offlineCache,
    mailCrypto,
    getMailAttachmentContentStream,
    attachmentHandler: createAccountAttachmentHandler({
      findMailWithAttachment: mailbox.mailClient.findMailWithAttachment,
      getStream: getMailAttachmentContentStream,
      getAttachmentCache: offlineCache.getAttachmentCache,
      openDecryptedMail: createDecryptedMailFile({
        findOneByItemId: mailbox.mailClient.findOneByItemId,
        decryptMail: mailCrypto?.decryptMail ?? refuseEncryptedMail,
        getMailAttachmentContentStream,
      }),
    }),
    avatarResolver: createAvatarResolver({ ...downloads, serverInfo: { apiHost: webmailServer } }),
    dispose: () => ended.disposeAsync(),
  }));
}
