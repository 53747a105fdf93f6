import { ORVIKPluginEvent, type SendEvent } from '../plugins/event.ts';
import { ORVIK } from './ORVIK.ts';

export interface OrvikEventSender {
  sendEvent: SendEvent;
  updateUserId(userId: string): void;
  setCustomDimension(dimension: string, value: unknown): void;
  /** Returns the batches that were not sent, for a process that outlives the page. */
  takeUnsent(): string[];
}

export interface EventSenderOptions {
  pid: string;
  userType: string;
  /** Nothing is sent before these are known. */
  requiredFields: readonly string[];
  env: 'dev' | 'prod';
  debug: boolean;
  version: string;
  pageId: string;
  /** The identifier that the analytics service has assigned to this tracker. */
  logKey: string;
}

/** Creates the page's tracker. `configure` can register further plug-ins before anything is logged. */
export function createOrvikEventSender(
  { pid, userType, requiredFields, env, debug, version, pageId, logKey }: EventSenderOptions,
  configure?: (tracker: ORVIK) => void,
): OrvikEventSender {
  const tracker = new ORVIK(
    {
      pid,
      user_type: userType,
      requiredFields: [...requiredFields],
      env,
      debug,
      version,
      page_id: pageId,
    },
    logKey,
  );
  configure?.(tracker);
  return {
    sendEvent: tracker.use(ORVIKPluginEvent),
    updateUserId: (userId) => tracker.setConfig('uid', userId),
    setCustomDimension: (dimension, value) => tracker.setConfig(dimension, value),
    takeUnsent: () => tracker.takeUnsent(),
  };
}
