import type { AccessTokenManager } from 'corvane-httpclient/accessTokenManager';
import type { RequestClient } from 'corvane-request-routes';
import type { EventBus } from '../events/eventBus.ts';
import type { ComposeHostDeps } from '../mail/compose/composeHostDeps.ts';

/** What the page supplies to build the SDK of one account. */
export interface CoreSdkHostDeps extends ComposeHostDeps {
  /** Links in mail bodies and attachment URLs are resolved against this origin. */
  apiOrigin: string;
  accessTokenManager: AccessTokenManager;
  requestClient: RequestClient;
}

/** What every operation and model of one SDK instance shares, except the models themselves. */
export interface BaseDeps
  extends Omit<
    CoreSdkHostDeps,
    'getDraftStorage' | 'getEventBackupStorage' | 'getFormBackupStorage'
  > {
  globalEventBus: EventBus;
  getApiHostPrefix(): string;
  isDisposed(): boolean;
  /** Registers a cleanup that runs when the account is released. */
  onDispose(cleanup: () => void): void;
}
