import { ORVIKPluginEvent, type SendEvent } from '../plugins/event.ts';
import { ORVIK, type Post } from './ORVIK.ts';

export interface OrvikInstance {
  updateUserId(userId: string): void;
  sendEvent: SendEvent;
  setCustomDimension(dimension: string, value: unknown): void;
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
  );
  return {
    updateUserId: (userId) => tracker.setConfig('uid', userId),
    sendEvent: tracker.use(ORVIKPluginEvent),
    setCustomDimension: (dimension, value) => tracker.setConfig(dimension, value),
  };
}
