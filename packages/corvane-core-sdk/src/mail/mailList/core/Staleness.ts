/** Tracks whether a list may be out of date, even when its refreshes fail or are superseded. */
export class Staleness {
  #changes = 0;
  #refreshedChanges = 0;

  get isStale(): boolean {
    return this.#changes !== this.#refreshedChanges;
  }

  mark(): void {
    this.#changes++;
  }

  /** Returns the function to call on success. A `mark` made in the meantime stays in force. */
  beginRefresh(): () => void {
    const covered = ++this.#changes;
    return () => {
      this.#refreshedChanges = covered;
    };
  }
}
