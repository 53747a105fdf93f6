import { reactionMs } from 'corvane-component';
import { observable, type ReadonlyObservable } from 'corvane-utils';

/** What the Delete key acts on. */
export interface Marked<Target> {
  /** The id of the current row, or anything that tells one selection of ticked rows from another. */
  id: string;
  isRow: boolean;
  /** For a row: when it last took the place of ticked rows that have gone. */
  returnedAt?: number;
  /** The ids of the rows after this one. */
  following: readonly string[];
  /** Absent for a row that has already left the list. */
  target?: Target;
}

interface Deletion<Target> {
  id: string;
  /** The rows after this one that further presses were meant for, in their order. */
  waitingIds: readonly string[];
  /** The row that the list moved on to; null at the end of the list. */
  next?: Marked<Target> | null;
  hasEnded: boolean;
}

/**
 * The rules of the Delete key in one list:
 * - A press deletes what the user saw marked as the key went down, whatever is marked later.
 * - Further presses on a row that is on its way out are meant for the rows that the list moves on to,
 *   one each. They wait for it, and are dropped when the user goes to another row or a deletion fails.
 *   One whose row has left the list in another way isn't passed on to the row after it.
 * - Further presses on ticked rows are meant for these, and not for the row that the list then returns to.
 * - A held key deletes one row after the other, and no more once it is released.
 */
export class DeletionQueue<Target> {
  readonly #deleteTarget: (target: Target) => Promise<boolean>;
  readonly #deleting = observable(false);
  readonly #runningIds = new Set<string>();
  /** The deletion that the list is still at. */
  #latest?: Deletion<Target>;
  #isHeldOnRow = false;

  /** Resolves to whether the target was deleted. */
  constructor(deleteTarget: (target: Target) => Promise<boolean>) {
    this.#deleteTarget = deleteTarget;
  }

  /** Whether what is marked is being deleted. */
  get isDeleting(): ReadonlyObservable<boolean> {
    return this.#deleting;
  }

  press(marked: Marked<Target>, { isRepeat }: { isRepeat: boolean }): void {
    if (!isRepeat) this.#isHeldOnRow = marked.isRow;
    // The key went down on ticked rows or in another list.
    else if (!this.#isHeldOnRow) return;

    const { returnedAt = Number.NEGATIVE_INFINITY } = marked;
    if (performance.now() - returnedAt < reactionMs) {
      this.#isHeldOnRow = false;
      return;
    }
    const latest = this.#latest;
    if (marked.isRow && latest && [latest.id, latest.next?.id].includes(marked.id)) {
      if (latest.next?.id === marked.id) {
        // Another command takes it away.
        if (!marked.target) return;
        // It is marked as of this press, and not as of when the list moved on to it.
        latest.next = marked;
      }
      if (!isRepeat || latest.waitingIds.length === 0) this.#wait(latest, marked);
      this.#deleteNext();
    } else if (!this.#runningIds.has(marked.id)) {
      void this.#delete(marked, []);
    }
  }

  #wait(latest: Deletion<Target>, { id, following }: Marked<Target>): void {
    const meant = [id, ...following].find(
      (one) => one !== latest.id && !latest.waitingIds.includes(one) && !this.#runningIds.has(one),
    );
    if (meant !== undefined) latest.waitingIds = [...latest.waitingIds, meant];
  }

  /**
   * Called when the list moves on from removed rows, before their deletion ends. Returns whether the key has
   * removed one of them.
   */
  moveOn(removedIds: readonly string[], next: Marked<Target> | undefined): boolean {
    if (!this.#latest || !removedIds.includes(this.#latest.id)) return false;
    this.#latest.next = next ?? null;
    return true;
  }

  /** Called whenever another row is marked, or none, and for keys that call off waiting presses. */
  show(markedId: string | undefined): void {
    const latest = this.#latest;
    if (!latest || latest.id === markedId) return;
    const isNext = markedId !== undefined && latest.next?.id === markedId;
    if (!isNext || latest.hasEnded) this.#leave();
  }

  #leave(): void {
    this.#latest = undefined;
    this.#deleting.setValue(false);
  }

  async #delete({ id, target }: Marked<Target>, waitingIds: readonly string[]): Promise<void> {
    const deletion: Deletion<Target> = { id, waitingIds, hasEnded: false };
    if (target === undefined) return;
    this.#latest = deletion;
    this.#runningIds.add(id);
    this.#deleting.setValue(true);
    const isDeleted = await this.#deleteTarget(target);
    this.#runningIds.delete(id);
    deletion.hasEnded = true;
    if (this.#latest !== deletion) return;
    if (isDeleted && deletion.next !== undefined) {
      this.#deleting.setValue(false);
      this.#deleteNext();
    } else {
      this.#leave();
    }
  }

  #deleteNext(): void {
    const { hasEnded, next, waitingIds = [] } = this.#latest ?? {};
    if (!hasEnded || !next) return;
    const index = waitingIds.indexOf(next.id);
    if (index >= 0) void this.#delete(next, waitingIds.slice(index + 1));
  }
}
