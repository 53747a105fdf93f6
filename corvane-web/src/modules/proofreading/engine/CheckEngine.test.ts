/*
 * Drives the check engine with checkers whose answers the tests hold back, so that edits, failures
 * and switches can happen while a request is open. A test sends block checks, answers the recorded
 * requests through `finish`, and then reads the candidates that the engine keeps for each block.
 * The later groups call the helpers for merging checks and for recognising paragraphs directly,
 * without an engine. Nearly all texts use "teh" as the one mistake, so an expected issue is simply
 * its start offset.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { observable } from 'corvane-utils';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { EditorProofreadingCheckEngine } from './CheckEngine.ts';
import { EDITOR_PROOFREADING_CHECK_KIND_SCOPE } from './checkKinds.ts';
import { mergePendingCheck } from './mergePendingCheck.ts';
import {
  createParagraphSentenceChecks,
  resolveLatestParagraphBlock,
  shouldRebuildIdentityReplacementBlock,
} from './paragraphChecks.ts';
import { createSnapshot, rangeOf } from './testing/createSnapshot.ts';
import type {
  EditorProofreadingBlockCheck,
  EditorProofreadingChecker,
  EditorProofreadingCheckerResult,
  EditorProofreadingCheckKind,
  EditorProofreadingCheckRequest,
} from './types.ts';

// The engine pauses by this clock, which the tests don't depend on.
beforeEach(() => {
  // Only `performance` is faked. `finish` waits on a real `setTimeout`, which would never fire if
  // the timers were faked as well.
  vi.useFakeTimers({ toFake: ['performance'] });
});
afterEach(() => {
  vi.useRealTimers();
});

/** Finds "teh" in the requested range, which it covers. */
function findTeh({ snapshot, range }: EditorProofreadingCheckRequest) {
  // The search runs on the slice, so its indexes need `range.start` added to become offsets in the
  // block. The word boundaries matter too: "tehx" and "tehm" are no matches.
  const text = snapshot.text.slice(range.start, range.end);
  return ok<EditorProofreadingCheckerResult>({
    coverage: [{ checkedRange: range, invalidationRange: range }],
    matches: Array.from(text.matchAll(/\bteh\b/g), ({ index }) => ({
      type: 'GRAMMAR',
      start: range.start + index,
      end: range.start + index + 3,
      original: 'teh',
      correction: 'the',
    })),
  });
}

/** A checker whose results the test sends, by default in the order of the requests. */
function createManualChecker(
  id: string,
  checkKinds: EditorProofreadingCheckKind[] = ['fullBlock'],
) {
  // Holds only requests without an answer, because `finish` takes a run out before resolving it.
  // An empty list therefore means that the engine is waiting for nothing.
  const runs: {
    request: EditorProofreadingCheckRequest;
    resolve: (result: EitherResult<EditorProofreadingCheckerResult>) => void;
  }[] = [];
  const isAvailable = observable(true);
  const checker: EditorProofreadingChecker = {
    id,
    checkKinds,
    isAvailable,
    check: (request) => new Promise((resolve) => runs.push({ request, resolve })),
  };
  return {
    checker,
    runs,
    isAvailable,
    // Throws when no request is open, so a plain call also asserts that the engine has sent
    // something. Requests that the engine sends in response to the answer are in `runs` when this
    // returns.
    async finish(result?: EitherResult<EditorProofreadingCheckerResult>, index = 0) {
      const [run] = runs.splice(index, 1);
      if (!run) throw new Error('Nothing is being checked.');
      run.resolve(result ?? findTeh(run.request));
      // A timer fires after the queued promise callbacks, which gives the engine time to take in
      // the result before the test looks at it.
      await new Promise((resolve) => setTimeout(resolve));
    },
  };
}

function checkOf(
  text: string,
  kind: EditorProofreadingCheckKind = 'fullBlock',
  part = text,
  blockId?: string,
): EditorProofreadingBlockCheck {
  // Each call builds a new snapshot, so two checks of the same text share no object and can be
  // matched only by their content. Without `part` the range is the whole text.
  const snapshot = createSnapshot(text, blockId);
  const scope = EDITOR_PROOFREADING_CHECK_KIND_SCOPE[kind];
  return { kind, request: { snapshot, range: rangeOf(text, part), scope } };
}

function setUp(...checkers: EditorProofreadingChecker[]) {
  const engine = new EditorProofreadingCheckEngine(
    checkers,
    checkers.map(({ id }) => id),
  );
  const listener = vi.fn();
  engine.subscribe(listener);
  return {
    engine,
    listener,
    check: (...checks: EditorProofreadingBlockCheck[]) =>
      engine.applyBlockChanges({ dropBlockIds: [], checks }),
    drop: (...dropBlockIds: string[]) => engine.applyBlockChanges({ dropBlockIds, checks: [] }),
    getStarts: () =>
      [...engine.getCandidatesByBlock().values()].flat().map(({ anchor }) => anchor.start),
  };
}

describe('the check engine', () => {
  it('finds an issue again when a letter typed right behind it is deleted', async () => {
    const { checker, finish } = createManualChecker('a');
    const { check, getStarts } = setUp(checker);
    // The third text equals the first, yet it needs an answer of its own: `finish` would throw if
    // the engine had not sent it again.
    for (const [text, starts] of [
      ['See teh', [4]],
      ['See tehx', []],
      ['See teh', [4]],
    ] as const) {
      check(checkOf(text));
      await finish();
      expect(getStarts()).toEqual(starts);
    }
  });

  it('moves issues with their text, and sends nothing twice', async () => {
    const { checker, runs, finish } = createManualChecker('a', ['fullBlock', 'changedRange']);
    const { engine, check, getStarts, listener } = setUp(checker);
    check(checkOf('See teh cat.'));
    await finish();
    expect(getStarts()).toEqual([4]);
    expect(listener).toHaveBeenCalledTimes(1);
    const [before] = engine.getCandidatesByBlock().get('block') ?? [];

    // Four characters were put in front, so the issue moves from 4 to 8 and keeps its id, while
    // its hash becomes that of the new text. The changed range holds only words that were checked
    // before, so nothing is sent.
    expect(check(checkOf('Oh. See teh cat.', 'changedRange', 'See teh cat.'))).toBe(true);
    const [after] = engine.getCandidatesByBlock().get('block') ?? [];
    expect(after).toMatchObject({
      id: before?.id,
      anchor: { start: 8, blockHash: createSnapshot('Oh. See teh cat.').hash },
    });
    expect(runs).toEqual([]);

    // The letter changes the word itself, so the issue has to go at once, before the new request
    // is answered.
    check(checkOf('Oh. See tehm cat.', 'changedRange', 'tehm'));
    expect(getStarts()).toEqual([]);
    expect(runs).toHaveLength(1);
  });

  it('carries late results over to the text of the moment', async () => {
    const { checker, finish } = createManualChecker('a');
    const { check, getStarts } = setUp(checker);
    check(checkOf('See teh cat. And teh dog.'));
    // This checker doesn't take `wordCompleted`, so these two edits send nothing and only move the
    // text on under the open request.
    check(checkOf('Oh, see teh cat. And teh dog.', 'wordCompleted'));
    check(checkOf('Oh, see teh cat. And the dog.', 'wordCompleted'));
    await finish();
    // The whole range between the two edits has changed since the request.
    expect(getStarts()).toEqual([]);

    check(checkOf('See teh cat. And teh dog.', 'fullBlock', undefined, 'other'));
    // Here the only edit is behind both words, so the late result keeps its offsets 4 and 17.
    check(checkOf('See teh cat. And teh dog. Bye', 'wordCompleted', 'Bye', 'other'));
    await finish();
    expect(getStarts()).toEqual([4, 17]);
  });

  it('ignores results for dropped blocks, disabled checkers and a disposed engine', async () => {
    const { checker, finish } = createManualChecker('a');
    const { engine, check, drop, listener } = setUp(checker);
    check(checkOf('teh cat'));
    // No result has arrived yet, so dropping the block changes nothing that is shown, and the
    // return value says so.
    expect(drop('block')).toBe(false);
    await finish();
    check(checkOf('teh cat'));
    engine.setEnabledCheckers([]);
    listener.mockClear();
    await finish();
    // Switching the checker on again must send the block once more, or the last `finish` would
    // have no request to answer. That answer then reaches an engine that is disposed.
    engine.setEnabledCheckers(['a']);
    engine.dispose();
    await finish();
    expect(engine.getCandidatesByBlock().size).toBe(0);
    expect(check(checkOf('teh cat'))).toBe(false);
  });

  it('leaves a paragraph alone once it is a quote', async () => {
    const { checker, runs, finish } = createManualChecker('a');
    const { check, getStarts } = setUp(checker);
    const { kind, request } = checkOf('teh cat');
    check({ kind, request });
    await finish();
    // The text stays the same and only kind and hash differ. The issue must vanish because of the
    // kind alone, and the quote must not be sent.
    const quote = { ...request.snapshot, kind: 'quote', hash: 'quote' } as const;
    expect(check({ kind, request: { ...request, snapshot: quote } })).toBe(true);
    expect([getStarts(), runs]).toEqual([[], []]);
  });

  it('keeps one pending check, and skips it if the run covered its range', async () => {
    const { checker, runs, finish } = createManualChecker('a', ['fullBlock', 'wordCompleted']);
    const { check } = setUp(checker);
    // The second check waits behind the first. The full run covers "teh" as well, so the waiting
    // check is dropped when the result arrives.
    check(checkOf('teh cat'), checkOf('teh cat', 'wordCompleted', 'teh'));
    expect(runs).toHaveLength(1);
    await finish();
    expect(runs).toHaveLength(0);

    // The reverse order: a run over "sat" doesn't cover the block, so the waiting full check still
    // goes out, with the range 0 to 12.
    check(checkOf('teh cat sat.', 'wordCompleted', 'sat'), checkOf('teh cat sat.'));
    await finish();
    expect(runs.map(({ request }) => request.range)).toEqual([{ start: 0, end: 12 }]);
  });

  it('shows the same issue of two checkers once, and drops it in both', async () => {
    const first = createManualChecker('a');
    const second = createManualChecker('b');
    const { engine, check, getStarts, listener } = setUp(first.checker, second.checker);
    check(checkOf('teh cat'));
    await first.finish();
    await second.finish();
    expect(getStarts()).toEqual([0]);

    // The issue stays visible with only the second checker on, so the engine must have kept that
    // checker's own copy behind the one it showed.
    engine.setEnabledCheckers(['b']);
    const [candidate] = engine.getCandidatesByBlock().get('block') ?? [];
    expect(candidate?.anchor.start).toBe(0);
    engine.setEnabledCheckers(['a', 'b']);
    await first.finish();

    listener.mockClear();
    expect(engine.dropEquivalentCandidates('unknown')).toBe(false);
    // The id was read while only "b" was on. If just that copy were dropped, the equal one from
    // "a" would show up in its place.
    expect(engine.dropEquivalentCandidates(candidate?.id ?? '')).toBe(true);
    expect(getStarts()).toEqual([]);
    expect(listener).toHaveBeenCalledTimes(1);
  });

  it('sends what a failed service has missed once it works again', async () => {
    const { checker, runs, finish, isAvailable } = createManualChecker('a');
    const { check, getStarts } = setUp(checker);
    check(
      checkOf('teh cat', 'fullBlock', undefined, 'one'),
      checkOf('teh dog', 'fullBlock', undefined, 'two'),
    );
    // The first answer serves block "one" and the error hits block "two", so only "two" is still
    // owed a check when the service returns.
    await finish();
    await finish(err({ code: 'DOWN', reason: 'Down.' }));
    isAvailable.setValue(false);
    expect(runs).toHaveLength(0);
    isAvailable.setValue(true);
    expect(runs.map(({ request }) => request.snapshot.blockId)).toEqual(['two']);
    await finish();
    expect(getStarts()).toEqual([0, 0]);
  });

  it('takes no result that does not fit the text', async () => {
    const { checker, finish } = createManualChecker('a');
    const { check, getStarts } = setUp(checker);
    const text = 'teh www.teh.example cat';
    check(checkOf(text));
    const match = { type: 'GRAMMAR', correction: 'the' } as const;
    // Each match breaks one rule: the original differs from the text, the word lies inside a web
    // address, the end is beyond the 23 characters, or the invalidation range starts at 21 and so
    // leaves out the match's start at 20. The coverage runs past the end as well.
    await finish(
      ok({
        coverage: [
          { checkedRange: { start: 0, end: 99 }, invalidationRange: { start: 0, end: 99 } },
        ],
        matches: [
          { ...match, start: 0, end: 3, original: 'the' },
          { ...match, start: 8, end: 11, original: 'teh' },
          { ...match, start: 20, end: 90, original: 'cat' },
          {
            ...match,
            start: 20,
            end: 23,
            original: 'cat',
            invalidationRange: { start: 21, end: 23 },
          },
        ],
      }),
    );
    expect(getStarts()).toEqual([]);
  });

  /** Types, deletes and restores at random while results arrive late and out of order. */
  it('keeps every issue on its words', async () => {
    // A fixed seed makes each run take the same steps, so a failure can be repeated. The products
    // stay far below the limit of exact integers.
    let seed = 7;
    const random = (limit: number) => {
      seed = (seed * 48_271) % 2_147_483_647;
      return seed % limit;
    };
    const { checker, runs, finish } = createManualChecker('a', ['fullBlock', 'changedRange']);
    const { engine, check } = setUp(checker);
    const pieces = ['teh ', 'cat ', '. ', 'x', ' ', 'www.a.example ', '\n', '\uFFFC'];
    const texts = ['See teh cat. And teh dog sat.'];
    let shown = 0;
    for (let step = 0; step < 600; step += 1) {
      const text = texts.at(-1) ?? '';
      const start = random(text.length + 1);
      // One step in ten goes back to an earlier text. The others cut up to three characters and
      // insert a piece; four of the twelve indexes are beyond the list and insert nothing, which
      // makes a pure deletion.
      const next =
        random(10) === 0
          ? (texts[random(texts.length)] ?? '')
          : text.slice(0, start) + (pieces[random(12)] ?? '') + text.slice(start + random(4));
      texts.push(next);
      check(checkOf(next, random(2) ? 'fullBlock' : 'changedRange'));
      if (runs.length > 0 && random(3) === 0) await finish(undefined, random(runs.length));
      // Checked after each step, not just at the end: an issue may be missing while results are
      // late, but one that is shown must sit on "teh" and carry the newest hash.
      for (const { anchor } of engine.getCandidatesByBlock().get('block') ?? []) {
        shown += 1;
        expect(next.slice(anchor.start, anchor.end)).toBe('teh');
        expect(anchor.blockHash).toBe(createSnapshot(next).hash);
      }
    }
    // Guards against an empty success, since the assertions in the loop don't run when no issue is
    // shown.
    expect(shown).toBeGreaterThan(100);

    // An answer can make the engine send a waiting check, so this repeats until nothing is open.
    // The appended "teh" then gives the final comparison at least one issue to find.
    while (runs.length > 0) await finish();
    const last = `${texts.at(-1)} end teh.`;
    check(checkOf(last));
    while (runs.length > 0) await finish();
    const found = engine.getCandidatesByBlock().get('block') ?? [];
    const isProtected = createSnapshot(last).protectedRanges ?? [];
    // Ranges exclude their end, so a word that only touches a protected range is still expected.
    const expected = Array.from(last.matchAll(/\bteh\b/g), ({ index }) => index).filter(
      (index) => !isProtected.some(({ start, end }) => index < end && index + 3 > start),
    );
    expect(found.map(({ anchor }) => anchor.start)).toEqual(expected);
  });
});

describe('merging a pending check', () => {
  const text = 'One two three four.';
  const merge = (first: EditorProofreadingBlockCheck, second: EditorProofreadingBlockCheck) => {
    const { kind, request } = mergePendingCheck(first, second);
    const { start, end } = request.range;
    return [kind, request.scope, request.snapshot.text.slice(start, end)];
  };

  it('never weakens it', () => {
    expect(merge(checkOf(text), checkOf(text, 'wordCompleted', 'two'))).toEqual([
      'fullBlock',
      'block',
      text,
    ]);
    // The range 0 to 7 is "One two". Merging it with "three" gives 0 to 13, and the sentence kind
    // outlasts the word kind.
    const [review] = createParagraphSentenceChecks(createSnapshot(text), { start: 0, end: 7 });
    if (!review) throw new Error('There is nothing to review.');
    expect(merge(review, checkOf(text, 'wordCompleted', 'three'))).toEqual([
      'sentenceCompleted',
      'sentence',
      'One two three',
    ]);
    // The merged range also takes in "three", which neither check named: one check has one range,
    // so it has to span the gap.
    expect(
      merge(checkOf(text, 'wordCompleted', 'two'), checkOf(text, 'changedRange', 'four')),
    ).toEqual(['changedRange', 'changedRange', 'two three four']);
  });

  it('moves the older range to the newer text first', () => {
    // Nine characters are added in front, so "three" moves from 8 to 17 and joins "four" at 23 to
    // 27. With the old offset the range would begin before "One".
    const newer = checkOf(`Oh dear. ${text}`, 'changedRange', 'four');
    expect(merge(checkOf(text, 'changedRange', 'three'), newer)[2]).toBe('three four');
  });
});

describe('a paragraph under a new id', () => {
  const old = createSnapshot('Same text.', 'old');
  const previous = new Map([['old', old]]);
  const one = createSnapshot('Same text.', 'one');
  const two = createSnapshot('Same text.', 'two');
  const caret = { blockId: 'old', blockHash: old.hash, range: { start: 0, end: 10 } };

  it('is found again unless there are several like it', () => {
    const resolve = (...blocks: (typeof one)[]) =>
      resolveLatestParagraphBlock(
        caret,
        previous,
        new Map(blocks.map((block) => [block.blockId, block])),
        false,
      )?.blockId;
    // An id that still exists wins. Otherwise a single block with the same content is taken, while
    // two equal ones leave the choice open and give nothing, as does an empty map.
    expect([resolve(old), resolve(one), resolve(one, two), resolve()]).toEqual([
      'old',
      'one',
      undefined,
      undefined,
    ]);
  });

  it('is checked as a whole if its text is unchanged', () => {
    const changed = createSnapshot('Other text.', 'one');
    const isRebuilt = (block: typeof one, trigger: 'idle' | 'contentChanged') =>
      shouldRebuildIdentityReplacementBlock(block, undefined, previous, ['old'], trigger);
    // Both conditions are needed: the text must equal that of the removed block "old", and the
    // trigger must be `idle`. The same text under `contentChanged` is not rebuilt.
    expect([
      isRebuilt(one, 'idle'),
      isRebuilt(changed, 'idle'),
      isRebuilt(one, 'contentChanged'),
    ]).toEqual([true, false, false]);
  });
});
