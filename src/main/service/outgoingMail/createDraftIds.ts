const MAX_ENTRIES = 1000;

/** A draft gets a new mail id with every save. This leads from any of its old ids to the newest. */
export function createMailIdMapStore() {
  const mappings = new Map<string, { newMailId: string; sequence: number }>();

  return {
    /** `sequence` numbers the saves, so that a late response cannot undo a newer one. */
    markNewMailId(save: { old: string; new: string; sequence: number }): void {
      const known = mappings.get(save.old);
      if (save.old === save.new || (known && known.sequence > save.sequence)) return;
      const [oldest] = mappings.keys();
      if (!known && mappings.size >= MAX_ENTRIES && oldest !== undefined) mappings.delete(oldest);
      mappings.set(save.old, { newMailId: save.new, sequence: save.sequence });
    },

    getLatestMailId(mailId: string): string {
      const visited = new Set<string>();
      let latest = mailId;
      while (true) {
        const next = mappings.get(latest)?.newMailId;
        if (next === undefined || visited.add(latest).has(next)) return latest;
        latest = next;
      }
    },
  };
}
