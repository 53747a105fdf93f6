/*
 * Holds the rules by which frames become the progress and final outcome of one translation. The
 * reducer is pure: it accepts segments while the phase is `streaming`, and the first closing event
 * fixes the outcome for good. The message handler keeps the current state between messages and
 * tells the transport when to stop. The stream client uses the same reducer to record a lost
 * connection.
 */
import { ok } from 'corvane-err-utils';
import {
  MAIL_TRANSLATE_INVALID_FRAME_CODE,
  type MailTranslateFrame,
  parseMailTranslateFrame,
} from './mailTranslateFrame.ts';

export const MAIL_TRANSLATE_INCOMPLETE_RESULT_CODE = 'mailTranslate:incomplete-result';

export type MailTranslateOutcome =
  | { kind: 'all' | 'connectionLost' }
  | { kind: 'partial' | 'none'; code: string }
  | { kind: 'gatewayError'; code: string; message?: string };

export interface MailTranslateState {
  phase: 'streaming' | 'completed' | 'aborted';
  requestedSegmentIds: readonly string[];
  /** Translated HTML by segment id. */
  received: ReadonlyMap<string, string>;
  outcome?: MailTranslateOutcome;
}

export type MailTranslateEvent = MailTranslateFrame | { kind: 'connectionLost' | 'invalidFrame' };

export function createMailTranslateState(ids: readonly string[]): MailTranslateState {
  return { phase: 'streaming', requestedSegmentIds: ids, received: new Map() };
}

/**
 * Comparing sizes is enough because the reducer stores only requested ids, each once. The
 * requested ids must therefore be distinct: for `a, a` the size would stop at 1 and never reach 2.
 * An error code counts only when something is missing.
 */
export function resolveCompletedOutcome(
  { received, requestedSegmentIds }: MailTranslateState,
  errorCode?: string,
): MailTranslateOutcome {
  if (received.size === requestedSegmentIds.length) return { kind: 'all' };
  // `||` also replaces an empty code, so a partial outcome does not end up without one.
  const code = errorCode || MAIL_TRANSLATE_INCOMPLETE_RESULT_CODE;
  return { kind: received.size === 0 ? 'none' : 'partial', code };
}

export function reduceMailTranslateState(
  state: MailTranslateState,
  event: MailTranslateEvent,
): MailTranslateState {
  // A finished state is final: late segments and second endings get the same object back.
  if (state.phase !== 'streaming') return state;
  const complete = (outcome: MailTranslateOutcome) =>
    ({ ...state, phase: 'completed', outcome }) as const;

  switch (event.kind) {
    case 'segment': {
      const { segmentId, translatedHtml } = event;
      const isExpected =
        !state.received.has(segmentId) && state.requestedSegmentIds.includes(segmentId);
      if (!isExpected) return state;
      // The map is copied, so states handed out earlier do not change under their readers.
      return { ...state, received: new Map(state.received).set(segmentId, translatedHtml) };
    }
    case 'completed':
      return complete(resolveCompletedOutcome(state, event.errorCode));
    case 'gatewayError':
      return complete({
        kind: 'gatewayError',
        code: event.detailErrorCode,
        message: event.message,
      });
    case 'invalidFrame':
      return complete(resolveCompletedOutcome(state, MAIL_TRANSLATE_INVALID_FRAME_CODE));
    // The outcome is `connectionLost` even if each segment had arrived, as no frame confirmed the
    // end.
    case 'connectionLost':
      return { ...state, phase: 'aborted', outcome: { kind: 'connectionLost' } };
    default:
      return state;
  }
}

/** A broken frame ends the stream; an unknown one, such as a heartbeat, is skipped. */
export function createMailTranslateMessageHandler(requestedSegmentIds: readonly string[]) {
  // The state lives in this closure, so one handler serves one stream only.
  let state = createMailTranslateState(requestedSegmentIds);
  return (data: string) => {
    const frame = parseMailTranslateFrame(data);
    if (frame.isOk()) {
      state = reduceMailTranslateState(state, frame.value);
    } else if (frame.value.code === MAIL_TRANSLATE_INVALID_FRAME_CODE) {
      state = reduceMailTranslateState(state, { kind: 'invalidFrame' });
    }
    // The result is `ok` even after a broken frame: that failure is told by the outcome, and the
    // transport's error stays reserved for the connection.
    return ok({ result: state, isFinished: state.phase !== 'streaming' });
  };
}
