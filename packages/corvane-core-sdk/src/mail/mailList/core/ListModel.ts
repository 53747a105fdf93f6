import type { BasicError } from 'corvane-err-utils';
import type { PendingChange } from '../../../events/index.ts';
import type { PagesEdit } from '../pages/types.ts';
import { HoldableModel } from './HoldableModel.ts';

export interface ListLoadState {
  isLoadingMore: boolean;
  loadingMoreError?: BasicError;
}

/** Applies to fetched rows the edits that were made since their request was sent. */
export type ReplayEdits<Item> = (items: readonly Item[]) => readonly Item[];

/** A list whose rows are edited by events, also while a response with older rows is on its way. */
export abstract class ListModel<Item, Stored, Shown = Stored> extends HoldableModel<Stored, Shown> {
  readonly #journals = new Set<PagesEdit<Item>[]>();
  /** What the service may not know yet, so that its rows lack it. */
  readonly #unconfirmedEdits = new Set<PagesEdit<Item>>();

  /** Applies an edit to the stored rows, and publishes only if it changed any. */
  protected abstract editStoredPages(edit: PagesEdit<Item>): void;

  protected readonly applyEdit = (edit: PagesEdit<Item>, pending?: PendingChange): void => {
    this.editPendingRows(edit);
    this.editStoredPages(edit);
    if (!pending) return;
    this.#unconfirmedEdits.add(edit);
    pending.onSettled(() => this.#unconfirmedEdits.delete(edit));
  };

  protected editPendingRows(edit: PagesEdit<Item>): void {
    for (const journal of this.#journals) journal.push(edit);
  }

  /** Keeps a late response from undoing a change, such as bringing back a deleted mail. */
  protected async trackEdits<Result>(
    load: (replay: ReplayEdits<Item>) => Promise<Result>,
  ): Promise<Result> {
    const journal = [...this.#unconfirmedEdits];
    this.#journals.add(journal);
    try {
      return await load((items) => journal.reduce((rows, edit) => edit([rows])[0] ?? [], items));
    } finally {
      this.#journals.delete(journal);
    }
  }
}
