/** A call that waits for the recorder script. */
export interface QueuedCall {
  action: 'Wendrel.record';
  arguments: RecordArguments;
}

export type RecordArguments = [logKey: string, eventType: string, batch: string, method: string];

/** What the analytics service's scripts leave in the page. */
interface PageGlobals {
  Wendrel?: { record?: (...args: RecordArguments) => void; zpt_ab?: readonly string[] };
  Wendrel_queue?: QueuedCall[];
  Vintor?: {
    global?: {
      recordingContexts?: Record<
        string,
        { appKey?: string; recordingId?: string; isRecording?: boolean }
      >;
    };
  };
}

export const pageGlobals = globalThis as PageGlobals;
