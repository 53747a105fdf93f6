import type { EitherResult } from 'corvane-err-utils';
import type { AccessTokenManager } from 'corvane-httpclient/accessTokenManager';
import type { SendUpload } from 'corvane-request-routes';
import type { SystemEnvReactiveModel } from '../globalConfig/seededModels.ts';

export interface UploadCallbacks<Value> {
  onProgress?: (progress: { loaded: number; total: number }) => void;
  /** Called before each pause in which the upload waits for the connection. */
  onConnectionLost?: () => void;
  /** Called exactly once, unless the upload is cancelled. */
  onFinish: (result: EitherResult<Value>) => void;
}

export interface UploadHandle {
  cancel(): void;
}

/** Uploads a file to the account's temporary storage and reports its `tempUrl`. */
export type UploadFileToTemporaryStorage = (
  file: Blob,
  options: UploadCallbacks<string> & {
    send?: SendUpload | undefined;
    /**
     * Has the upload wait for a lost connection. Tells that from a network which doesn't let
     * the file through.
     */
    isServiceReachable?: () => Promise<boolean>;
  },
) => UploadHandle;

export interface TemporaryUploadDeps {
  apiOrigin: string;
  accessTokenManager: AccessTokenManager;
  globalConfigSDK: {
    getSystemEnvRM(): Pick<SystemEnvReactiveModel, 'value' | 'onUpdate'>;
    getLatestUserSetting(): Promise<EitherResult<{ email?: string; attachToken?: string }>>;
  };
}

export type CreateUploadFileToTemporaryStorageFn = (
  deps: TemporaryUploadDeps,
) => UploadFileToTemporaryStorage;

/** Marks a file in the temporary storage in download and preview requests. */
export const temporarySourceType = '2';
