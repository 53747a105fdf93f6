import { getEditorProofreadingTriggerFromInputEvent } from '../engine/inputTrigger.ts';
import type { EditorProofreadingTrigger } from '../engine/types.ts';
import type {
  EditorProofreadingEditorContext,
  EditorProofreadingSnapshotRequest,
  EditorProofreadingTextIndex,
} from '../runtime/types.ts';
import type { RoosterProofreadingTextAdapter } from './RoosterProofreadingTextAdapter.ts';
import type { EditorProofreadingEditorEvent } from './types.ts';

/** A pause after which the user has probably stopped writing for a moment. */
export const PARAGRAPH_SETTLED_DELAY = 1200;

/** Several events lead to one reading; the strongest reason counts. */
const triggersByStrength: readonly EditorProofreadingTrigger[] = [
  'idle',
  'wordBoundary',
  'sentenceBoundary',
  'paragraphBoundary',
  'paragraphSettled',
  'initial',
  'contentChanged',
];

/** Reading waits for a gap between the keys, since it takes some milliseconds in a long mail. */
const readDelayMs = 200;
/** Whoever types without a pause still sees issues. */
const maxReadDelayMs = 1500;

/** Auto-correct works in a new paragraph only once it was read, so these don't wait for a gap. */
const urgentTriggers: readonly EditorProofreadingTrigger[] = ['initial', 'paragraphBoundary'];

type PendingSource = 'input' | 'editor';

interface PendingSnapshotRequest extends EditorProofreadingSnapshotRequest {
  readonly source: PendingSource;
}

/** Turns what happens in the editor into few requests to read its text. */
export class RoosterProofreadingEventBridge implements EditorProofreadingEditorContext {
  readonly #textAdapter: RoosterProofreadingTextAdapter;
  readonly #onAuthoritativeTextIndexRead: (() => void) | undefined;
  readonly #listeners = new Set<(request: EditorProofreadingSnapshotRequest) => void>();
  #pendingSnapshotRequest: PendingSnapshotRequest | undefined;
  #pendingSince = 0;
  #cancelPendingSnapshotRead: (() => void) | undefined;
  #cancelParagraphSettledNotification: (() => void) | undefined;
  #isComposing = false;

  constructor(
    textAdapter: RoosterProofreadingTextAdapter,
    onAuthoritativeTextIndexRead?: () => void,
  ) {
    this.#textAdapter = textAdapter;
    this.#onAuthoritativeTextIndexRead = onAuthoritativeTextIndexRead;
  }

  getTextIndex(): EditorProofreadingTextIndex {
    const textIndex = this.#textAdapter.getTextIndex();
    this.#onAuthoritativeTextIndexRead?.();
    return textIndex;
  }

  subscribe(listener: (request: EditorProofreadingSnapshotRequest) => void): () => void {
    this.#listeners.add(listener);
    return () => {
      this.#listeners.delete(listener);
    };
  }

  queueEditorEvent(event: EditorProofreadingEditorEvent): void {
    const trigger = event.type === 'modelChanged' ? event.trigger : 'idle';
    this.#queue({ trigger, source: 'editor' });
  }

  /** For each input of the user, also during the composition of a character. */
  queueInputEvent(event: Event): void {
    const trigger = getEditorProofreadingTriggerFromInputEvent(event);
    this.#queue({ trigger, captureParagraphReviewTarget: true, source: 'input' });
    this.scheduleParagraphSettledNotification();
  }

  queueInitialRead(): void {
    this.#queue({ trigger: 'initial', source: 'editor' });
  }

  /** Reading the editor could disturb an input method, so it waits for the end. */
  setComposing(isComposing: boolean): void {
    this.#isComposing = isComposing;
    if (!isComposing && this.#pendingSnapshotRequest) this.#scheduleRead();
  }

  flushPendingSnapshotRequest(): void {
    const pending = this.#pendingSnapshotRequest;
    this.#cancelPendingSnapshotRead?.();
    this.#cancelPendingSnapshotRead = undefined;
    this.#pendingSnapshotRequest = undefined;
    if (!pending) return;
    const { trigger, captureParagraphReviewTarget } = pending;
    this.#notify({
      trigger,
      ...(captureParagraphReviewTarget && { captureParagraphReviewTarget }),
    });
  }

  scheduleParagraphSettledNotification(): void {
    this.#cancelParagraphSettledNotification?.();
    const timer = setTimeout(() => {
      this.#cancelParagraphSettledNotification = undefined;
      if (this.#isComposing) this.scheduleParagraphSettledNotification();
      else this.#notify({ trigger: 'paragraphSettled' });
    }, PARAGRAPH_SETTLED_DELAY);
    this.#cancelParagraphSettledNotification = () => clearTimeout(timer);
  }

  /** Drops what is due, but keeps the subscribers. */
  cancelPendingSnapshotRequest(): void {
    this.#cancelPendingSnapshotRead?.();
    this.#cancelPendingSnapshotRead = undefined;
    this.#pendingSnapshotRequest = undefined;
    this.#cancelParagraphSettledNotification?.();
    this.#cancelParagraphSettledNotification = undefined;
  }

  dispose(): void {
    this.cancelPendingSnapshotRequest();
    this.#listeners.clear();
  }

  #notify(request: EditorProofreadingSnapshotRequest): void {
    for (const listener of [...this.#listeners]) listener(request);
  }

  #queue(next: PendingSnapshotRequest): void {
    const pending = this.#pendingSnapshotRequest;
    if (!pending) this.#pendingSince = performance.now();
    const isStronger =
      !pending ||
      triggersByStrength.indexOf(next.trigger) > triggersByStrength.indexOf(pending.trigger);
    const captures = next.captureParagraphReviewTarget ?? pending?.captureParagraphReviewTarget;
    this.#pendingSnapshotRequest = {
      trigger: isStronger ? next.trigger : pending.trigger,
      source: next.source === 'input' || pending?.source === 'input' ? 'input' : 'editor',
      ...(captures && { captureParagraphReviewTarget: captures }),
    };
    // The caret moves with each key, which is no reason to wait longer.
    if (!pending || next.source === 'input' || isStronger) this.#scheduleRead();
  }

  #scheduleRead(): void {
    this.#cancelPendingSnapshotRead?.();
    const waited = performance.now() - this.#pendingSince;
    const trigger = this.#pendingSnapshotRequest?.trigger;
    const isUrgent = trigger !== undefined && urgentTriggers.includes(trigger);
    const delay = isUrgent ? 0 : Math.max(Math.min(readDelayMs, maxReadDelayMs - waited), 0);
    const timer = setTimeout(() => {
      // The end of the composition schedules the reading again.
      if (!this.#isComposing) this.flushPendingSnapshotRequest();
    }, delay);
    this.#cancelPendingSnapshotRead = () => clearTimeout(timer);
  }
}
