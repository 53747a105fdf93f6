import { randomUUID } from 'node:crypto';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import type { Fields } from 'pextra-trace';
import { getLogger } from '../../monitor/logger.ts';

const logger = getLogger('main.service.pextraTrace');

const waitingLimit = 500;
const batchSize = 50;
const mergeMs = 2000;
const firstRetryMs = 5000;
const longestRetryMs = 10 * 60_000;

/** "refused" when the service will never accept the request, "failed" when it may later. */
export type Delivery = 'sent' | 'refused' | 'failed';

export interface TraceTransportOptions {
  /** Sends one request. It never rejects. */
  post: (body: string) => Promise<Delivery>;
  /** Where records last until the next start. */
  file: string;
}

export interface TraceTransport {
  add(record: Fields): void;
  /** Keeps what has not been sent for the next start. */
  dispose(): void;
}

/**
 * Sends trace records in batches and tries again until the service accepts them. Errors are written
 * to a file at once, so that one that ends the process is reported by the next. Each record has an
 * id of its own, by which the service recognises what reaches it a second time.
 */
export function createTraceTransport({ post, file }: TraceTransportOptions): TraceTransport {
  let waiting = readRecords(file);
  let isStored = waiting.length > 0;
  let retryMs = firstRetryMs;
  let timer: NodeJS.Timeout | undefined;
  let isSending = false;
  let isDisposed = false;

  function store(records: readonly Fields[]): void {
    try {
      if (records.length > 0) {
        const lines = records.flatMap((record) => encode(record) ?? []);
        writeFileSync(file, lines.join('\n'), { mode: 0o600 });
      } else if (isStored) rmSync(file, { force: true });
      isStored = records.length > 0;
    } catch (error) {
      logger.warn('unsent reports could not be stored', error);
    }
  }
  /** Once the process ends, everything else has to last as well. */
  const storeErrors = () => store(isDisposed ? waiting : waiting.filter(isLasting));

  function schedule(delayMs: number): void {
    if (isDisposed) return;
    timer ??= setTimeout(() => {
      timer = undefined;
      void sendAll();
    }, delayMs).unref();
  }

  async function sendAll(): Promise<void> {
    if (isSending) return;
    isSending = true;
    let size = batchSize;
    while (waiting.length > 0) {
      const batch = waiting.slice(0, size);
      const body = `{"records":[${batch.flatMap((record) => encode(record) ?? [])}]}`;
      const delivery = await post(body);
      if (delivery === 'failed') {
        schedule(retryMs);
        retryMs = Math.min(retryMs * 2, longestRetryMs);
        break;
      }
      retryMs = firstRetryMs;
      const isFaulty = delivery === 'refused';
      // One of them is at fault, and the others are not to suffer for it.
      size = isFaulty && batch.length > 1 ? 1 : batchSize;
      if (isFaulty && batch.length > 1) continue;
      const done = new Set(batch);
      waiting = waiting.filter((record) => !done.has(record));
      if (isStored) storeErrors();
    }
    isSending = false;
  }

  if (waiting.length > 0) schedule(mergeMs);
  return {
    add(record) {
      waiting.push({ ...record, log_id: randomUUID() });
      if (waiting.length > waitingLimit) {
        const leastImportant = waiting.findIndex((one) => !isLasting(one));
        waiting.splice(Math.max(0, leastImportant), 1);
      }
      if (isDisposed || isLasting(record)) storeErrors();
      // What is being sent takes new records along.
      if (!isSending) schedule(mergeMs);
    },
    dispose() {
      clearTimeout(timer);
      isDisposed = true;
      store(waiting);
    },
  };
}

/** Errors and crashes are reported even if the process ends now. */
const isLasting = ({ type }: Fields) => type === 'error' || type === 'custom';

function encode(record: Fields): string | undefined {
  try {
    return JSON.stringify(record);
  } catch {
    return undefined;
  }
}

function readRecords(file: string): Fields[] {
  try {
    return readFileSync(file, 'utf8').split('\n').flatMap(parseLine);
  } catch {
    return [];
  }
}

/** The process may have ended as it wrote the last line. */
function parseLine(line: string): Fields[] {
  try {
    return line ? [JSON.parse(line)] : [];
  } catch {
    return [];
  }
}
