/** Remembers which compose holds which server draft, so that no draft is opened twice. */
export class WebmailDraftSessionService {
  readonly #draftSessionMap = new Map<string, Set<string>>();

  register(composeId: string, draftMailId: string): void {
    const draftMailIds = this.#draftSessionMap.get(composeId) ?? new Set();
    this.#draftSessionMap.set(composeId, draftMailIds.add(draftMailId));
  }

  /** Forgets a closed compose, which would otherwise hide the next one that opens its draft. */
  unregister(composeId: string): void {
    this.#draftSessionMap.delete(composeId);
  }

  /** Oldest first. */
  listDraftMailIds(composeId: string): string[] {
    return [...(this.#draftSessionMap.get(composeId) ?? [])];
  }

  findUuidByDraftMailId(draftMailId: string): string | undefined {
    return this.#draftSessionMap.entries().find(([, ids]) => ids.has(draftMailId))?.[0];
  }
}
