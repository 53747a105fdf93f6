import { ORVIKPluginEvent, type SendEvent } from '../plugins/event.ts';
import { ORVIK, type Post } from './ORVIK.ts';

export interface OrvikInstance {
  updateUserId(userId: string): void;
  sendEvent: SendEvent;
  setCustomDimension(dimension: string, value: unknown): void;
  /** Takes the batches of another tracker that has ended. They leave with the next one of its own. */
  keep(batches: readonly string[]): void;
  /** Stops sending. Returns the batches that are left, for the next process. */
  dispose(): string[];
}

export interface OrvikOptions {
  pid: string;
  userType: string;
  /** Nothing is sent before these are known: the user, if absent. */
  requiredFields?: readonly string[];
  env: 'dev' | 'prod';
  debug: boolean;
  /** Where batches go. */
  endpointUrl: string;
  post: Post;
  /** Batches that an earlier process has left. */
  unsent?: readonly string[];
}

/** Creates a tracker for the main process. */
export function createOrvikInstance({
  pid,
  userType,
  requiredFields = ['uid'],
  env,
  debug,
  endpointUrl,
  post,
  unsent,
}: OrvikOptions): OrvikInstance {
  const tracker = new ORVIK(
    {
      pid,
      user_type: userType,
      requiredFields,
      env,
      debug,
      endpoint: new URL(endpointUrl).origin,
      endpoint_url: endpointUrl,
    },
    post,
    unsent,
  );
  return {
    updateUserId: (userId) => tracker.setConfig('uid', userId),
    sendEvent: tracker.use(ORVIKPluginEvent),
    setCustomDimension: (dimension, value) => tracker.setConfig(dimension, value),
    keep: (batches) => tracker.keep(batches),
    dispose: () => tracker.dispose(),
  };
}
