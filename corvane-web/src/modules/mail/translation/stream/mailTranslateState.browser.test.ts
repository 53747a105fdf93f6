/*
 * Checks how frames add up to an outcome and how rejected requests get their code. Frames are fed
 * as raw text through the real message handler, so parsing and reducing are tested together.
 */
import { expect, it } from 'vitest';
import {
  MAIL_TRANSLATE_INVALID_FRAME_CODE as invalid,
  resolveMailTranslateHttpError,
} from './mailTranslateFrame.ts';
import {
  createMailTranslateMessageHandler,
  MAIL_TRANSLATE_INCOMPLETE_RESULT_CODE as incomplete,
} from './mailTranslateState.ts';

/**
 * The translation defaults to the id itself, which keeps the expected maps short.
 */
const segment = (segmentId: string, translatedHtml = segmentId) =>
  JSON.stringify({ segment: { segmentId, translatedHtml } });
const completed = (code?: string) => JSON.stringify({ completed: code ? { error: { code } } : {} });
const gatewayError = JSON.stringify({ detailErrorCode: 'quota', message: 'Used up' });

function receive(frames: string[]) {
  // Each call starts a new handler that expects exactly `a` and `b`; only the result after the
  // last frame is returned.
  const handle = createMailTranslateMessageHandler(['a', 'b']);
  return frames.map((frame) => handle(frame).value).at(-1);
}

// An undefined outcome means that the stream must still be open. Once both segments are in, the
// code `x` no longer matters and the outcome is `all`.
it.each([
  ['a heartbeat', [segment('a'), '{}'], undefined],
  ['an error after all segments', [segment('a'), segment('b'), completed('x')], { kind: 'all' }],
  ['an early end', [segment('a'), completed()], { kind: 'partial', code: incomplete }],
  ['an error before any segment', [completed('busy')], { kind: 'none', code: 'busy' }],
  ['a broken frame', [segment('a'), '{"segment'], { kind: 'partial', code: invalid }],
  ['a gateway error', [gatewayError], { kind: 'gatewayError', code: 'quota', message: 'Used up' }],
])('resolves the outcome after %s', (_name, frames, outcome) => {
  const last = receive(frames);
  expect(last?.result.outcome).toEqual(outcome);
  expect(last?.isFinished).toBe(outcome !== undefined);
});

// The second `a` is repeated and `z` was not requested. `completed` then ends the stream with one
// of two segments, so `b` comes too late.
it('ignores repeated, unrequested and late segments', () => {
  const last = receive([
    segment('a'),
    segment('a', 'again'),
    segment('z'),
    completed(),
    segment('b'),
  ]);
  expect(last?.result.received).toEqual(new Map([['a', 'a']]));
});

it.each([
  [403, gatewayError, 'rpc:quota'],
  [502, '<html>Bad gateway</html>', 'http:502'],
])('maps a rejection with status %i', (status, responseText, code) => {
  expect(resolveMailTranslateHttpError({ status, responseText }).code).toBe(code);
});
