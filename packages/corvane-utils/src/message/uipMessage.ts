import { type BasicError, isBasicErrorType } from 'corvane-err-utils';

interface UIPMessageBase {
  service: string;
  /** The time of sending, in milliseconds since 1970. */
  timestamp: number;
}

interface UIPInvocation extends UIPMessageBase {
  type: 'invoke';
  callId: string;
  method: string;
  payload: unknown;
}

interface UIPSuccess extends UIPMessageBase {
  type: 'result';
  callId: string;
  success: true;
  data: unknown;
}

interface UIPFailure extends UIPMessageBase {
  type: 'result';
  callId: string;
  success: false;
  error: BasicError;
}

/** A caller looks for the service, which says that it is ready; then come calls and results. */
export type UIPMessage =
  (UIPMessageBase & { type: 'discover' | 'ready' }) | UIPInvocation | UIPSuccess | UIPFailure;

/** Carries whole messages between a caller and a callee, by whatever way. */
export interface UIPTransport {
  send: (message: UIPMessage) => void;
  /** Calls the listener with each incoming message; returns an unsubscribe function. */
  onMessage: (listener: (message: unknown) => void) => () => void;
}

/** Whether a value that came from outside is a message for a service. */
export function isUIPMessageOf(service: string, value: unknown): value is UIPMessage {
  if (typeof value !== 'object' || value === null) return false;
  const message: Record<string, unknown> = { ...value };
  if (message.service !== service) return false;
  switch (message.type) {
    case 'discover':
    case 'ready':
      return true;
    case 'invoke':
      return typeof message.callId === 'string' && typeof message.method === 'string';
    case 'result':
      return (
        typeof message.callId === 'string' &&
        (message.success === true || isBasicErrorType(message.error))
      );
    default:
      return false;
  }
}
