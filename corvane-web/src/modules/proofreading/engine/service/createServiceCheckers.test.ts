/*
 * Checks the service checkers from the engine down to the single correction. The first group runs
 * them against a test server. Two tests then replace the client by a mock and the clock by fake
 * timers, to reach retries and timeouts without waiting. The last two groups need no service: they
 * cut texts into slices and resolve hand-made results and issues against them.
 */
import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { ProofreadingBlock, ProofreadingIssue, RequestClient } from 'corvane-request-routes';
import { observeRequests, startTestClient } from 'corvane-testing/node';
import { afterAll, afterEach, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import { EditorProofreadingCheckEngine } from '../CheckEngine.ts';
import { createParagraphSentenceChecks } from '../paragraphChecks.ts';
import { createSnapshot, rangeOf } from '../testing/createSnapshot.ts';
import type { EditorProofreadingCheckRequest } from '../types.ts';
import { createServiceCheckers } from './createServiceCheckers.ts';
import { resolveServerIssueReplacementRange } from './issueReplacementRange.ts';
import {
  mapOkServerCheckBlockResultToEditorCoordinates,
  resolveMappedOkServerCheckBlockResult,
} from './resolveServerResult.ts';
import { serviceRetryMs, serviceTimeoutMs } from './SliceRequests.ts';
import {
  createServerSlices,
  getEditorProofreadingParagraphRanges,
  getSentenceInvalidationStart,
  getSentenceSliceRanges,
} from './serverSlices.ts';

function requestFor(text: string, part = text): EditorProofreadingCheckRequest {
  return { snapshot: createSnapshot(text), range: rangeOf(text, part), scope: 'block' };
}

describe('with the service', () => {
  let test: Awaited<ReturnType<typeof startTestClient>>;
  beforeAll(async () => {
    test = await startTestClient();
  });
  // The tests of this group share one server, and a test may leave failures behind that it had
  // ordered.
  afterEach(() => test.service.control.reset({}));
  afterAll(() => test.stop());

  function startEngine() {
    const { requestClient, sent } = observeRequests(test.client);
    const service = createServiceCheckers(requestClient);
    const checkers = [service.grammar, service.clarity];
    const engine = new EditorProofreadingCheckEngine(
      checkers,
      checkers.map(({ id }) => id),
    );
    return {
      service,
      engine,
      // The range is computed from the same text as the snapshot that is put in, so it still fits,
      // and the snapshot can carry its own block id.
      checkBlocks(blocks: Record<string, string>, dropBlockIds: string[] = []) {
        const checks = Object.entries(blocks).map(([blockId, text]) => ({
          kind: 'fullBlock' as const,
          request: { ...requestFor(text), snapshot: createSnapshot(text, blockId) },
        }));
        engine.applyBlockChanges({ dropBlockIds, checks });
      },
      getSentTexts: () =>
        sent('ProofreadingCheck').flatMap(({ blocks }) => blocks.map(({ text }) => text)),
      getCorrections: () =>
        [...engine.getCandidatesByBlock().values()]
          .flat()
          .map(({ anchor, correction }) => `${anchor.original} → ${correction}`),
    };
  }

  const first = 'We could of called. The ship is late.';
  const second = 'I have question about www.firma.example in order to plan.';

  it('sends each paragraph once, and nothing when issues only move', async () => {
    const { getSentTexts, engine, checkBlocks, getCorrections } = startEngine();
    checkBlocks({ a: first, b: second });
    const corrections = ['could of → could have', 'question → a question', 'in order to → to'];
    await expect.poll(getCorrections).toEqual(corrections);
    // Both checkers need the result for each text, yet two texts are sent and not four.
    expect(getSentTexts()).toEqual([first, second]);

    engine.setEnabledCheckers(['serviceGrammar']);
    expect(getCorrections()).toEqual(corrections.slice(0, 2));
    engine.setEnabledCheckers(['serviceGrammar', 'serviceClarity']);
    await expect.poll(getCorrections).toEqual(corrections);

    // The added sentence moves the old ones by seven characters. The first check is left out, so
    // that only sentences that merely moved are applied.
    const snapshot = createSnapshot(`Hello. ${first}`, 'a');
    const [, ...unchanged] = createParagraphSentenceChecks(snapshot, { start: 0, end: 99 });
    engine.applyBlockChanges({ dropBlockIds: [], checks: unchanged });
    expect(getCorrections()).toEqual(corrections);
    // This count also covers the checker that was switched off and on again above: its issues came
    // back without a request.
    expect(getSentTexts()).toHaveLength(2);
  });

  it('sends only new text after an undo, which gives every block a new id', async () => {
    const { getSentTexts, engine, checkBlocks, getCorrections } = startEngine();
    const typed = createSnapshot('She don’t know. They was late.', 'c');
    engine.applyBlockChanges({
      dropBlockIds: [],
      checks: createParagraphSentenceChecks(typed, { start: 0, end: 99 }),
    });
    checkBlocks({ a: first });
    await expect.poll(getCorrections).toHaveLength(3);
    const sentBefore = getSentTexts();

    // Results are remembered by text and not by block, so the new ids cost nothing. Block e is
    // known too, although it was checked sentence by sentence as c and comes back as a full block.
    checkBlocks({ d: first, e: typed.text, f: 'A new line.' }, ['a', 'c']);
    await expect.poll(getSentTexts).toEqual([...sentBefore, 'A new line.']);
    await expect.poll(getCorrections).toHaveLength(3);
  });

  // The bodies sent with status 200 fail at different depths: a list of the wrong type, no list at
  // all, and a result without a hash, which is dropped and leaves its slice unanswered. As no
  // slice is handled in any of these cases, the service counts as unavailable.
  it.each([
    { status: 503 },
    { status: 200, body: { results: 'none' } },
    { status: 200, body: {} },
    { status: 200, body: { results: [{ blockId: 'a' }] } },
    'cutConnection',
    'halfJson',
  ] as const)('goes on without it, and catches up later: %o', async (failure) => {
    const { service, checkBlocks, getCorrections } = startEngine();
    test.service.control.failNext({ request: 'ProofreadingCheck', failure, times: 10 });
    checkBlocks({ a: first });
    await expect.poll(() => service.isAvailable.getValue()).toBe(false);
    expect(getCorrections()).toEqual([]);

    test.service.control.reset({});
    checkBlocks({ b: 'They was here.' });
    // The second correction is that of block a, which the test doesn't check again. Real timers
    // run here, so this isn't the retry after 60 seconds.
    await expect.poll(getCorrections).toHaveLength(2);
    expect(service.isAvailable.getValue()).toBe(true);
  });

  it('splits a long mail into requests that the service accepts', async () => {
    const { getSentTexts, checkBlocks, getCorrections } = startEngine();
    // Each text has a little over 320 characters, so fifty of them come to about 16,000. The limit
    // of 50 blocks is therefore reached before that of 20,000 characters, and 120 texts need at
    // least three requests.
    const texts = Array.from(
      { length: 120 },
      (_, index) => `They was at berth ${index}. ${'Fine. '.repeat(50)}`,
    );
    checkBlocks({ long: 'x'.repeat(30_000), ...Object.fromEntries(texts.entries()) });
    await expect.poll(getCorrections).toHaveLength(texts.length);
    // The count leaves no room for the 30,000 characters without a break, which are more than one
    // request may hold.
    expect(getSentTexts()).toHaveLength(texts.length);
  });

  it('checks a long text without a sentence end in parts, but no encoded data', async () => {
    const { getSentTexts, checkBlocks, getCorrections } = startEngine();
    // The list alone has about 13,000 characters and no end mark, only commas to cut at.
    const list = Array.from({ length: 600 }, (_, index) => `berth ${index} for a ship`).join(', ');
    checkBlocks({ list: `${list}, they was here, ${'x'.repeat(9000)} and we was there` });
    const corrections = ['was → were', 'was → were'];
    await expect.poll(getCorrections).toEqual(corrections);
    const sent = getSentTexts();
    // Joined by single spaces, the parts give back the whole text but for the 9000 encoded
    // characters. So no word is lost, repeated or cut in two.
    expect(sent.join(' ')).toBe(`${list}, they was here, and we was there`);
    expect(sent.slice(0, -2).every((text) => text.endsWith(','))).toBe(true);
  });
});

it('tries the service again after a failure, though nothing more is written', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  let isDown = true;
  // The answer repeats id and hash of each block, because a result whose hash differs from the
  // slice's is unusable. Offsets 3 to 6 are "was" in "We was late."
  const request = vi.fn(async (_name: string, { blocks }: { blocks: ProofreadingBlock[] }) =>
    isDown
      ? err({ code: GlobalErrCode.REQUEST_RESPONSE_MALFORMED, reason: 'down' })
      : ok({
          results: blocks.map(({ blockId, blockHash, range }) => ({
            blockId,
            blockHash,
            issues: [{ type: 'GRAMMAR', start: 3, end: 6, correction: 'were' }],
            checkedRanges: [range],
          })),
        }),
  );
  const { grammar, isAvailable, dispose } = createServiceCheckers({
    request,
  } as unknown as RequestClient);
  const engine = new EditorProofreadingCheckEngine([grammar], [grammar.id]);
  const check = { kind: 'fullBlock', request: requestFor('We was late.') } as const;
  engine.applyBlockChanges({ dropBlockIds: [], checks: [check] });
  // Long enough for retries that fail as well. Each failure has to set the next timer, or the
  // service would not be asked again once it is back.
  await vi.advanceTimersByTimeAsync(2 * serviceRetryMs);
  expect(isAvailable.getValue()).toBe(false);

  isDown = false;
  await vi.advanceTimersByTimeAsync(serviceRetryMs);
  expect(isAvailable.getValue()).toBe(true);
  expect([...engine.getCandidatesByBlock().values()].flat()).toMatchObject([
    { correction: 'were' },
  ]);

  isDown = true;
  // The text has to be a new one: the result for "We was late." is remembered by now and would not
  // cause a request.
  const other = { ...check, request: requestFor('They was late.') };
  engine.applyBlockChanges({ dropBlockIds: [], checks: [other] });
  // Lets the request fail first, so that a retry is pending when the checkers are disposed of. The
  // number of calls must then stay the same.
  await vi.advanceTimersByTimeAsync(1);
  dispose();
  const { length } = request.mock.calls;
  await vi.advanceTimersByTimeAsync(2 * serviceRetryMs);
  expect(request).toHaveBeenCalledTimes(length);
});

it('gives up on a service that hangs, and sends the next text', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const request = vi.fn(() => new Promise(() => undefined));
  const service = createServiceCheckers({ request } as unknown as RequestClient);
  onTestFinished(service.dispose);
  const { grammar, isAvailable } = service;
  // The four slices carry the same block id, and a request takes each id only once, so they need
  // four requests.
  const texts = ['One.', 'Two.', 'Three.', 'Four.'];
  for (const text of texts) void grammar.check(requestFor(text));
  await vi.advanceTimersByTimeAsync(serviceTimeoutMs - 1);
  expect(isAvailable.getValue()).toBe(true);
  // The queue runs a limited number of requests at a time, so at least one text still waits behind
  // those that hang.
  expect(request.mock.calls.length).toBeLessThan(texts.length);
  await vi.advanceTimersByTimeAsync(1);
  expect(isAvailable.getValue()).toBe(false);
  // The timeout has freed their places in the queue, and the waiting texts have gone out.
  expect(request).toHaveBeenCalledTimes(texts.length);
});

describe('slices', () => {
  const createSlices = (request: EditorProofreadingCheckRequest, mode: 'paragraph' | 'sentence') =>
    createServerSlices({
      request,
      mode,
      ranges:
        mode === 'paragraph'
          ? getEditorProofreadingParagraphRanges(request)
          : getSentenceSliceRanges(request),
    });

  it('are lines without blank ones, each with what is protected in it', () => {
    const request = requestFor('See {a}\n \nand {b} \uFFFC');
    const slices = createSlices(request, 'paragraph');
    // Protected ranges count from the start of their slice: {b} stands at 14 in the block and at 4
    // in its line.
    expect(slices.map(({ block }) => [block.text, block.protectedRanges])).toEqual([
      ['See {a}', [{ start: 4, end: 7, kind: 'TEXT' }]],
      [
        'and {b} \uFFFC',
        [
          { start: 4, end: 7, kind: 'TEXT' },
          { start: 8, end: 9, kind: 'OBJECT' },
        ],
      ],
    ]);
    // Results are matched to slices by block id, so two slices of one block must not share it.
    expect(new Set(slices.map(({ block }) => block.blockId)).size).toBe(2);
    // The second line starts at 10, but its guard starts at 9, so that it takes in the line break
    // before it.
    expect(slices.map(({ invalidationRange }) => invalidationRange.start)).toEqual([0, 9]);
    const [only] = createSlices(requestFor('One line'), 'paragraph');
    expect(only?.block.blockId).toBe('block');
  });

  it.each([
    ['Hello world. Next one', 'world. Next one'],
    ['你好。Next one', '。Next one'],
    ['Hello world. www.firma.example Next one', 'world. www.firma.example Next one'],
    ['Hello world, Next one', 'Next one'],
    ['One. \uFFFC Next one', 'Next one'],
    ['\uFFFC 12. Next one', 'Next one'],
  ])('are void after a change of the sentence end before them: %s', (text, guarded) => {
    // In the first row the sentence starts at 13 and its guard at 6, with the word before the dot,
    // since another word there could undo the sentence end. After a comma there is no sentence end
    // to guard, and the guard starts with the sentence itself.
    const start = getSentenceInvalidationStart(requestFor(text), rangeOf(text, 'Next one'));
    expect(text.slice(start)).toBe(guarded);
  });

  it('leave out the sentence that is being typed', () => {
    const request = { ...requestFor('One. Two. Thr'), scope: 'sentence' } as const;
    const texts = (each: EditorProofreadingCheckRequest) =>
      createSlices(each, 'sentence').map(({ block }) => block.text);
    // "Thr" has no end mark yet, so it becomes a slice only when the request asks for the trailing
    // fragment.
    expect(texts(request)).toEqual(['One.', 'Two.']);
    expect(texts({ ...request, includeTrailingSentenceFragment: true })).toHaveLength(3);
  });

  it('cover their separators only if the service examined all of their text', () => {
    const request = requestFor('One two. Three four. ');
    const slice = createSlices(request, 'sentence')[1];
    if (!slice) throw new Error('There is no second sentence.');
    const cover = (...checkedRanges: { start: number; end: number }[]) =>
      resolveMappedOkServerCheckBlockResult({
        request,
        slice,
        result: mapOkServerCheckBlockResultToEditorCoordinates({
          slice,
          result: { issues: [], checkedRanges },
        }),
      }).coverage.map(({ checkedRange }) => [checkedRange.start, checkedRange.end]);
    // The two ranges come in the wrong order but together cover all 11 characters of "Three four."
    // The entry therefore runs from 9 to 21, with the space behind the sentence.
    expect(cover({ start: 6, end: 11 }, { start: 0, end: 6 })).toEqual([[9, 21]]);
    // The slice ends at 11, so the range up to 99 is dropped rather than cut short. What remains
    // is "Three" without any separator.
    expect(cover({ start: 0, end: 5 }, { start: 3, end: 99 })).toEqual([[9, 14]]);
  });
});

describe('what a correction replaces', () => {
  // A mark that issue and correction share is cut off, as with the comma, but stays at the end of
  // a sentence. A range that starts within a word, or a correction that adds letters to the word
  // before it, is widened to the whole word. A lone comma and a part of a protected address give
  // no match.
  it.each([
    ['see teh. Now', 'teh.', 'the.', 'teh. → the.'],
    ['see teh, now', 'teh,', 'the,', 'teh → the'],
    ['see teh, now', 'teh,', 'the', 'teh, → the'],
    ['unhapy end here', 'hapy end', 'happy end', 'unhapy end → unhappy end'],
    ['see the the cat', 'the ', '', 'the  → '],
    ['in the car', ' car', 'ir car', 'the car → their car'],
    ['in the car', ' car', ' cars', ' car →  cars'],
    ['see , now', ',', ';', undefined],
    ['see www.teh.example', 'teh', 'the', undefined],
  ])('in "%s" for "%s"', (text, part, correction, expected) => {
    const request = requestFor(text);
    const [slice] = createServerSlices({
      request,
      mode: 'paragraph',
      ranges: getEditorProofreadingParagraphRanges(request),
    });
    if (!slice) throw new Error('There is no slice.');
    const issue: ProofreadingIssue = { type: 'GRAMMAR', correction, ...rangeOf(text, part) };
    const result = { issues: [issue], checkedRanges: [{ start: 0, end: text.length }] };
    const { matches } = resolveMappedOkServerCheckBlockResult({ result, request, slice });
    const [match] = matches;
    expect(match && `${match.original} → ${match.correction}`).toBe(expected);
    if (match) {
      const corrected = text.slice(0, match.start) + match.correction + text.slice(match.end);
      const { start, end } = issue;
      // Trimming and widening may change which characters are replaced, but not the text that
      // results: "unhapy end here" becomes "unhappy end here" by either range.
      expect(corrected).toBe(text.slice(0, start) + correction + text.slice(end));
    }
  });

  it('can be the whole sentence', () => {
    const text = 'One. Two three. Four';
    const issue = { type: 'CLARITY', correction: 'x', ...rangeOf(text, 'three') } as const;
    const widened = resolveServerIssueReplacementRange(issue, 'sentence', createSnapshot(text));
    // The issue covers 9 to 14, the widened range 5 to 16: it includes the space behind the dot.
    expect(widened?.expandedRange).toEqual(rangeOf(text, 'Two three. '));
  });
});
