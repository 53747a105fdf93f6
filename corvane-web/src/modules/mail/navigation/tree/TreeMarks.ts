/*
 * Holds which item is the tab stop, which shows the focus ring, which is dragged and which has
 * drop feedback, and writes this into the registered elements. A setter stores the new id and then
 * syncs the old and the new item, so a change touches two items at most. State is kept by id and
 * not by element, so an item that mounts again gets its marks back.
 */
import { type NavigationDropFeedback, syncRowDropFeedback } from '../drag/dropFeedback.ts';
import { getItemRow, setMark } from './treeDom.ts';

/** One tree's focus and drag state, written straight into its items so that no row re-renders. */
export class TreeMarks {
  readonly itemsByOccurrenceId = new Map<string, HTMLElement>();
  /**
   * The tab stop. It stays when the focus leaves the tree, unlike the visible focus, which is
   * cleared on blur.
   */
  #focusedId?: string;
  #focusVisibleId?: string;
  #draggingId?: string;
  #dropFeedback?: NavigationDropFeedback;

  /** Returns the function that unregisters the item. */
  register(occurrenceId: string, item: HTMLElement, parentOccurrenceId?: string): () => void {
    this.itemsByOccurrenceId.set(occurrenceId, item);
    // Out of the tab order until a sync finds that this item is the tab stop.
    item.tabIndex = -1;
    const focusedId = this.#focusedId;
    const focusVisibleId = this.#focusVisibleId;
    const draggingId = this.#draggingId;
    const dropFeedback = this.#dropFeedback;
    if (
      [focusedId, focusVisibleId, draggingId, dropFeedback?.occurrenceId].includes(occurrenceId)
    ) {
      this.#sync(occurrenceId);
    }
    return () => {
      // A replacement element may have registered under the same id already, and its entry must
      // stay.
      if (this.itemsByOccurrenceId.get(occurrenceId) === item) {
        this.itemsByOccurrenceId.delete(occurrenceId);
      }
      if (occurrenceId !== this.#focusedId) return;
      // A moved folder gets a new element; a removed one leaves the focus to its parent.
      const hadFocus = item.ownerDocument.activeElement === item;
      // Waits for the commit to finish, so that a moved item has registered its new element. An
      // element that is still connected only had its ref callback changed, and its focus is left
      // alone. Whether it had the focus is read beforehand, as removal would lose that.
      queueMicrotask(() => {
        this.ensureTabStop(parentOccurrenceId);
        if (hadFocus && !item.isConnected) this.focus(this.#focusedId);
      });
    };
  }

  /** Keeps the tree reachable by Tab when its focused item is gone. */
  ensureTabStop(preferredId: string | undefined): void {
    // Map order is the order of registration, which need not be the order on screen.
    const [firstId] = this.itemsByOccurrenceId.keys();
    // The first candidate that still has an element wins; an empty tree leaves no tab stop.
    this.setTabStop(
      [this.#focusedId, preferredId, firstId].find((id) => id && this.itemsByOccurrenceId.has(id)),
    );
  }

  focus(occurrenceId: string | undefined): void {
    // The tab stop is not set here: the tree's focus handler does that when the element receives
    // the focus.
    const item = this.#getItem(occurrenceId);
    // The item includes its children, so only its own row is scrolled into view.
    item?.focus({ preventScroll: true });
    getItemRow(item)?.scrollIntoView({ block: 'nearest' });
  }

  setTabStop(occurrenceId: string | undefined): void {
    const previousId = this.#focusedId;
    this.#focusedId = occurrenceId;
    this.#syncChange(previousId, occurrenceId);
  }

  setFocusVisible(occurrenceId: string | undefined): void {
    const previousId = this.#focusVisibleId;
    this.#focusVisibleId = occurrenceId;
    this.#syncChange(previousId, occurrenceId);
  }

  setDragging(occurrenceId: string | undefined): void {
    const previousId = this.#draggingId;
    this.#draggingId = occurrenceId;
    this.#syncChange(previousId, occurrenceId);
  }

  setDropFeedback(feedback: NavigationDropFeedback | undefined): void {
    const previousId = this.#dropFeedback?.occurrenceId;
    this.#dropFeedback = feedback;
    // Unlike the other setters, this one syncs even when the id stays the same, because the
    // feedback for one row can itself change.
    if (previousId !== feedback?.occurrenceId) this.#sync(previousId);
    this.#sync(feedback?.occurrenceId);
  }

  clearDropFeedbackOf(occurrenceId: string): void {
    // Feedback that has moved on to another item is left in place.
    if (this.#dropFeedback?.occurrenceId === occurrenceId) this.setDropFeedback(undefined);
  }

  #getItem(occurrenceId: string | undefined) {
    return occurrenceId === undefined ? undefined : this.itemsByOccurrenceId.get(occurrenceId);
  }

  #syncChange(previousId: string | undefined, nextId: string | undefined): void {
    if (previousId === nextId) return;
    this.#sync(previousId);
    this.#sync(nextId);
  }

  /**
   * Rewrites all of an item's marks from the current fields. An id without an element is skipped,
   * since registering catches up on it.
   */
  #sync(occurrenceId: string | undefined): void {
    const item = this.#getItem(occurrenceId);
    const row = getItemRow(item);
    if (!item || !row) return;
    item.tabIndex = occurrenceId === this.#focusedId ? 0 : -1;
    setMark(item, 'data-focus-visible', occurrenceId === this.#focusVisibleId);
    setMark(item, 'data-dragging', occurrenceId === this.#draggingId);
    const isDropRow = occurrenceId === this.#dropFeedback?.occurrenceId;
    syncRowDropFeedback(row, isDropRow ? this.#dropFeedback : undefined);
  }
}
