import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { ProofreadingBlock, RequestClient } from 'corvane-request-routes';
import { ConcurrentQueue, observable, type ReadonlyObservable } from 'corvane-utils';
import { LRUCache } from 'lru-cache';
import { z } from 'zod';
import type { EditorProofreadingServerCheckBlockResult } from './resolveServerResult.ts';

/** What the service accepts in one request. */
const maxBlocks = 50;
const maxCharacters = 20_000;
/** A request that hangs would keep all others waiting. */
export const serviceTimeoutMs = 20_000;
/** After a failure the service is tried again, also when the user writes nothing more. */
export const serviceRetryMs = 60_000;
/** Enough for a very long mail, which an undo brings back all at once. */
const maxRememberedCharacters = 4_000_000;

const offsets = { start: z.int().min(0), end: z.int().min(0) };
const issue = z.object({
  ...offsets,
  type: z.enum(['GRAMMAR', 'CLARITY']),
  correction: z.string(),
});
const blockResult = z.object({
  blockId: z.string(),
  blockHash: z.string(),
  // An issue of a kind that this client doesn't know leaves the others as they are.
  issues: z
    .array(z.unknown())
    .transform((issues) => issues.flatMap((each) => issue.safeParse(each).data ?? [])),
  checkedRanges: z.array(z.object(offsets)),
});
type BlockResult = z.output<typeof blockResult>;

const response = z.object({ results: z.array(z.unknown()) });

type SliceResult = EitherResult<EditorProofreadingServerCheckBlockResult>;

interface WaitingSlice {
  readonly block: ProofreadingBlock;
  readonly key: string;
  readonly resolve: (result: SliceResult) => void;
}

/**
 * Sends slices to the service, those of many blocks in one request, and remembers the results by
 * their text: the same sentence in another block isn't sent again.
 */
export class SliceRequests {
  /** Whether the service handled the latest request. */
  readonly isAvailable: ReadonlyObservable<boolean>;
  readonly #availability = observable(true);
  readonly #client: RequestClient;
  readonly #queue = new ConcurrentQueue();
  readonly #results = new LRUCache<string, Promise<SliceResult>>({
    maxSize: maxRememberedCharacters,
    sizeCalculation: (_result, key) => key.length,
  });
  #waiting: WaitingSlice[] = [];
  #retryTimer: ReturnType<typeof setTimeout> | undefined;
  #disposed = false;

  constructor(client: RequestClient) {
    this.#client = client;
    this.isAvailable = this.#availability;
  }

  /** Whether a slice was sent before. */
  isKnown(block: ProofreadingBlock): boolean {
    return this.#results.has(getKey(block));
  }

  check(block: ProofreadingBlock): Promise<SliceResult> {
    const key = getKey(block);
    const known = this.#results.get(key);
    if (known) return known;

    const { promise, resolve } = Promise.withResolvers<SliceResult>();
    this.#results.set(key, promise);
    if (this.#waiting.length === 0) queueMicrotask(() => this.#sendWaiting());
    this.#waiting.push({ block, key, resolve });
    return promise;
  }

  /** Drops what has not been sent. */
  dispose(): void {
    this.#disposed = true;
    clearTimeout(this.#retryTimer);
    this.#waiting = [];
    this.#queue.dispose();
  }

  #sendWaiting(): void {
    const batches = splitIntoBatches(this.#waiting);
    this.#waiting = [];
    for (const batch of batches) void this.#queue.execute(() => this.#send(batch));
  }

  async #send(batch: readonly WaitingSlice[]): Promise<void> {
    const blocks = batch.map(({ block }) => block);
    const results = readResults(await this.#request(blocks));
    let isHandled = false;
    for (const { block, key, resolve } of batch) {
      const result = results.isOk() ? results.value.get(block.blockId) : undefined;
      const isUsable = result?.blockHash === block.blockHash;
      isHandled ||= isUsable;
      if (!isUsable) this.#results.delete(key);
      if (results.isErr()) resolve(results);
      else resolve(isUsable ? ok(result) : malformed());
    }
    clearTimeout(this.#retryTimer);
    const [first] = blocks;
    if (!isHandled && first && !this.#disposed) {
      this.#retryTimer = setTimeout(() => void this.check(first), serviceRetryMs);
    }
    this.#availability.setValue(isHandled);
  }

  async #request(blocks: readonly ProofreadingBlock[]): Promise<EitherResult<unknown>> {
    const late = Promise.withResolvers<EitherResult<never>>();
    const reason = 'The proofreading service did not respond in time.';
    const timer = setTimeout(
      () => late.resolve(err({ code: GlobalErrCode.REQUEST_TIMEOUT, reason })),
      serviceTimeoutMs,
    );
    const response = this.#client.request('ProofreadingCheck', { blocks });
    const result = await Promise.race([response, late.promise]);
    clearTimeout(timer);
    return result;
  }
}

/** A result depends on nothing but the slice's text and what is protected in it. */
function getKey({ text, protectedRanges = [] }: ProofreadingBlock): string {
  return protectedRanges.length > 0 ? JSON.stringify([text, protectedRanges]) : text;
}

function splitIntoBatches(slices: readonly WaitingSlice[]): WaitingSlice[][] {
  const batches: WaitingSlice[][] = [];
  let ids = new Set<string>();
  let characters = 0;
  for (const slice of slices) {
    const { blockId, text } = slice.block;
    const batch = batches.at(-1);
    characters += text.length;
    if (batch && batch.length < maxBlocks && characters <= maxCharacters && !ids.has(blockId)) {
      batch.push(slice);
    } else {
      batches.push([slice]);
      ids = new Set();
      characters = text.length;
    }
    ids.add(blockId);
  }
  return batches;
}

/** Reads the results by their block. One that makes no sense is missing. */
function readResults(received: EitherResult<unknown>): EitherResult<Map<string, BlockResult>> {
  if (received.isErr()) return received;
  const parsed = response.safeParse(received.value);
  if (!parsed.success) return malformed(parsed.error);
  const results = parsed.data.results.flatMap((each) => blockResult.safeParse(each).data ?? []);
  return ok(new Map(results.map((each) => [each.blockId, each])));
}

function malformed(cause?: unknown) {
  return err({
    code: GlobalErrCode.REQUEST_RESPONSE_MALFORMED,
    reason: 'The proofreading service returned no usable result.',
    cause,
  });
}
