import type { SseRequest } from 'corvane-component';
import { err } from 'corvane-err-utils';
import { DeclinedCode } from './assistantErrors.ts';

/** Asks for the user's consent before the request gets its token. */
export function requireConsent(
  confirmAi: () => Promise<boolean>,
  getHeaders: SseRequest<unknown>['getHeaders'],
): SseRequest<unknown>['getHeaders'] {
  const reason = 'The user has not agreed to use the assistant.';
  return async () => ((await confirmAi()) ? getHeaders() : err({ code: DeclinedCode, reason }));
}
