import { describe, expect, it } from 'vitest';
import {
  deserializeResult,
  err,
  GlobalErrCode,
  isDiskFull,
  keltoBlockedErrorCode,
  mayWorkLater,
  ok,
  serializeResult,
} from './index.ts';

const acrossProcesses = <T>(result: ReturnType<typeof ok<T>> | ReturnType<typeof err>) =>
  deserializeResult(structuredClone(serializeResult(result)));

describe('a result that crosses a process boundary', () => {
  it('keeps a success, and a failure with all its fields', () => {
    expect(acrossProcesses(ok(5))).toEqual(ok(5));
    const failure = err({ code: 'http:503', reason: 'Busy.', traceId: 't1', cause: '' });
    expect(acrossProcesses(failure)).toEqual(failure);
  });

  it('flattens exceptions, also one that looks like an error record', () => {
    const exception = Object.assign(new TypeError('no'), { code: 'X', reason: 'y', close: String });
    const rebuilt = acrossProcesses(err({ code: 'A', reason: 'a', cause: exception }));
    expect(rebuilt.value).toEqual({
      code: 'A',
      reason: 'a',
      cause: { name: 'TypeError', message: 'no', stack: exception.stack },
    });
  });

  it('rebuilds a chain of error records as plain records', () => {
    const chain = {
      code: 'A',
      reason: 'a',
      cause: { code: 'B', reason: 'b', cause: { code: 'C', reason: 'c' } },
    };
    expect(acrossProcesses(err(chain)).value).toEqual(chain);
  });
});

it.each([
  ['<a href="/block?x=1&amp;uuid=Ab_9-">', 'KELTO_BLOCKED:Ab_9-'],
  [`{"url": '/b?uuid=q1'}`, 'KELTO_BLOCKED:q1'],
  [`{url: '/b?uuid=q1'}`, 'KELTO_BLOCKED'],
  ['<a href="/b?UUID=q1">', 'KELTO_BLOCKED'],
  ['<a href="/b?uuid=q1/">', 'KELTO_BLOCKED'],
  [`<a href="/b?uuid=${'x'.repeat(129)}">`, 'KELTO_BLOCKED'],
  ['<a href="/1"> <a HREF = "/b?uuid=one"> <a href="/b?uuid=two">', 'KELTO_BLOCKED:one'],
])('the block page %s returns the code %s', (body, code) => {
  expect(keltoBlockedErrorCode(body)).toBe(code);
});

it.each([
  [GlobalErrCode.REQUEST_TIMEOUT, undefined, true],
  ['http:500', 500, true],
  ['http:429', 429, true],
  [GlobalErrCode.REQUEST_NOT_AUTH, 401, true],
  ['http:403', 403, false],
  ['rpc:mail.notFound', undefined, false],
  [GlobalErrCode.MAIL_GET_MAIL_DETAIL_NOT_FOUND, undefined, false],
])('a request that failed with %s, %s may work later: %s', (code, httpStatus, may) => {
  expect(mayWorkLater({ code, httpStatus, reason: '' })).toBe(may);
});

it('finds a full disk or quota behind other errors, also in a circle of causes', () => {
  expect(isDiskFull({ code: 'A', cause: { code: 'SQLITE_FULL' } })).toBe(true);
  expect(isDiskFull({ code: 'A', cause: { code: 'UNKNOWN', errno: -122 } })).toBe(true);
  const circle: { code: string; cause?: unknown } = { code: 'A' };
  circle.cause = circle;
  expect(isDiskFull(circle)).toBe(false);
});

it('keeps the values that peers and stored files know', () => {
  expect(GlobalErrCode.REQUEST_TIMEOUT).toBe('TIMEOUT');
  const values = Object.values(GlobalErrCode);
  expect(new Set(values).size).toBe(values.length);
});
