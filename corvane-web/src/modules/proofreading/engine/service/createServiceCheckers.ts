/*
 * Puts two checkers in front of one shared set of service requests, each keeping a single type of
 * issue from the answers. A check first cuts the request into lines or sentences, then asks for
 * all slices at once. Each answer is filtered by type, moved into the block's offsets and resolved
 * against its slice, and the parts are joined into one list of matches and one of coverage. The
 * choice of slices reads what the shared requests already know, so one check influences how the
 * next one cuts the same text.
 */
import { ok } from 'corvane-err-utils';
import type { ProofreadingIssue, RequestClient } from 'corvane-request-routes';
import type { ReadonlyObservable } from 'corvane-utils';
import type {
  EditorProofreadingChecker,
  EditorProofreadingCheckKind,
  EditorProofreadingCheckRequest,
} from '../types.ts';
import {
  mapOkServerCheckBlockResultToEditorCoordinates,
  resolveMappedOkServerCheckBlockResult,
} from './resolveServerResult.ts';
import { SliceRequests } from './SliceRequests.ts';
import {
  createServerSlices,
  type EditorProofreadingServerSlice,
  getEditorProofreadingParagraphRanges,
  getSentenceSliceRanges,
  splitLongSliceRange,
} from './serverSlices.ts';

/** What the service accepts at a time. */
const maxSliceCharacters = 5000;

const checkKinds: readonly EditorProofreadingCheckKind[] = [
  'sentenceCompleted',
  'paragraphCompleted',
  'fullBlock',
];

/** The service's checks, which can be switched on and off separately and share their requests. */
export interface ProofreadingServiceCheckers {
  readonly grammar: EditorProofreadingChecker;
  readonly clarity: EditorProofreadingChecker;
  /** Whether the service handled the latest request. */
  readonly isAvailable: ReadonlyObservable<boolean>;
  dispose(): void;
}

export function createServiceCheckers(client: RequestClient): ProofreadingServiceCheckers {
  const requests = new SliceRequests(client);
  const { isAvailable } = requests;
  const createChecker = (id: string, type: ProofreadingIssue['type']) => ({
    id,
    checkKinds,
    isAvailable,
    check: (request: EditorProofreadingCheckRequest) => checkWithService(requests, request, type),
  });
  return {
    grammar: createChecker('serviceGrammar', 'GRAMMAR'),
    clarity: createChecker('serviceClarity', 'CLARITY'),
    isAvailable,
    // Both checkers use these requests, so this ends them together, not one at a time.
    dispose: () => requests.dispose(),
  };
}

async function checkWithService(
  requests: SliceRequests,
  request: EditorProofreadingCheckRequest,
  type: ProofreadingIssue['type'],
): ReturnType<EditorProofreadingChecker['check']> {
  const slices = cutIntoSlices(requests, request);
  // Results keep the order of the slices, which the lookup by index below relies on.
  const results = await Promise.all(slices.map(({ block }) => requests.check(block)));
  // With no slices, `every` would be true for the empty list; testing `failure` first lets that
  // case end as a success without matches or coverage.
  const failure = results.find((result) => result.isErr());
  // What succeeded counts: a later check sends only the rest.
  if (failure && results.every((result) => result.isErr())) return failure;

  const resolved = slices.flatMap((slice, index) => {
    const result = results[index];
    if (!result?.isOk()) return [];
    const { issues, checkedRanges } = result.value;
    // The checked ranges stay whole although issues of the other type are dropped: text without an
    // issue of this type still counts as examined.
    const wanted = { checkedRanges, issues: issues.filter((issue) => issue.type === type) };
    return resolveMappedOkServerCheckBlockResult({
      result: mapOkServerCheckBlockResultToEditorCoordinates({ result: wanted, slice }),
      request,
      slice,
    });
  });
  return ok({
    matches: resolved.flatMap(({ matches }) => matches),
    coverage: resolved.flatMap(({ coverage }) => coverage),
  });
}

/**
 * Pasted text goes out in whole lines, which tells the service more, and typed text sentence by
 * sentence. An undo brings back both, so the form that was sent before decides.
 */
function cutIntoSlices(
  requests: SliceRequests,
  request: EditorProofreadingCheckRequest,
): EditorProofreadingServerSlice[] {
  const isKnown = ({ block }: EditorProofreadingServerSlice) => requests.isKnown(block);

  const lines = createServerSlices({
    request,
    ranges: request.scope === 'block' ? getEditorProofreadingParagraphRanges(request) : [],
    mode: 'paragraph',
  });
  // The length test matters because `every` is true for an empty list, which would return no
  // slices at all outside block scope.
  if (lines.length > 0 && lines.every(isKnown)) return lines;

  const sentences = createServerSlices({
    request,
    ranges: getSentenceSliceRanges(request).flatMap((range) =>
      splitLongSliceRange(request, range, maxSliceCharacters),
    ),
    mode: 'sentence',
  });
  // One line over the limit sends the entire request as sentences, even its short lines: lines of
  // 40 and 5001 characters both go out that way. A single known sentence does the same, so that
  // its earlier request can be used again.
  const isNewText =
    lines.length > 0 &&
    lines.every(({ block }) => block.text.length <= maxSliceCharacters) &&
    !sentences.some(isKnown);
  return isNewText ? lines : sentences;
}
