import { getRequestEffect } from 'corvane-interface';
import type { RequestClient } from 'corvane-request-routes';
import type { RequestRoutes } from 'corvane-request-routes/node';
import type { NavigationSync } from '../incrementalSync/index.ts';
import { createFolderEditSteps } from '../storageHandler/index.ts';
import { createDesktopMailListRoutes } from './desktopMailListRoutes.ts';
import { createDesktopMailReadingRoutes } from './desktopMailReadingRoutes.ts';
import { createDesktopMailSendingRoutes, type SendingHooks } from './desktopMailSendingRoutes.ts';
import { signOwnFiles } from './filesInTexts.ts';
import { createFolderRoutes } from './folderRoutes.ts';
import type { LocalMail } from './localMail.ts';
import { createRefreshRoutes, type MailFolderNotification } from './mailFolderNotification.ts';
import { createNavigationRoutes } from './navigationRoutes.ts';
import {
  createNavigationShortcutRoutes,
  type NavigationShortcutSource,
} from './navigationShortcuts.ts';
import { createReadStateRoutes } from './readStateRoutes.ts';
import { createRecipientRoutes } from './recipientRoutes.ts';

export interface DesktopRequestClientDependencies extends SendingHooks {
  accountId: string;
  serviceClient: RequestClient;
  localMail: LocalMail;
  navigation: NavigationSync;
  navigationShortcuts: NavigationShortcutSource;
  onMailFolderNotification(notification: MailFolderNotification): void;
}

/** The request client that an account's pages use: local data where it exists, else the service. */
export function createDesktopRequestClient(
  dependencies: DesktopRequestClientDependencies,
): RequestClient {
  const { accountId, serviceClient, localMail, navigation, navigationShortcuts } = dependencies;

  const requestFromService: RequestClient['request'] = async (key, parameters) => {
    const sent = serviceClient.request(key, parameters);
    // A change that is given up could still arrive, after the user has been told that it failed.
    const onlyReads = getRequestEffect(key, parameters) === 'read';
    const response = await (onlyReads ? localMail.failWhenOffline(sent) : sent);
    if (response.isOk()) localMail.writes.noteRequest(key, parameters);
    return response.applyOnOk((value) => signOwnFiles(accountId, key, value));
  };

  const desktopRoutes: Partial<RequestRoutes> = {
    ...createDesktopMailListRoutes(requestFromService, localMail),
    ...createDesktopMailReadingRoutes(requestFromService, localMail),
    ...createReadStateRoutes(requestFromService, dependencies.draftIds, localMail, navigation),
    ...createRecipientRoutes(requestFromService, localMail),
    ...createDesktopMailSendingRoutes(requestFromService, dependencies),
    ...createNavigationRoutes(requestFromService, navigation),
    ...createFolderRoutes(
      requestFromService,
      createFolderEditSteps(navigation.folderDAO),
      navigation.syncFolders,
    ),
    ...createNavigationShortcutRoutes(requestFromService, navigationShortcuts),
    ...createRefreshRoutes(requestFromService, dependencies.onMailFolderNotification),
  };

  return {
    async request(key, parameters) {
      const route = Object.hasOwn(desktopRoutes, key) ? desktopRoutes[key] : undefined;
      return route ? route(parameters) : requestFromService(key, parameters);
    },
  };
}
