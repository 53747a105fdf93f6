// All editors of a page, also of other copies of this library, number their nodes with one counter.
const counters = globalThis as { __ostrandKeyGen?: number };
counters.__ostrandKeyGen ||= 0;

export const keyUtils = {
  /** Returns a node key that no other node of the page has. */
  create(): string {
    const next = (counters.__ostrandKeyGen ?? 0) + 1;
    counters.__ostrandKeyGen = next;
    return String(next);
  },

  /** Keeps the counter ahead of keys that were written by another page. */
  reserve(key: string): void {
    const number = Number(key);
    if (Number.isSafeInteger(number) && number > (counters.__ostrandKeyGen ?? 0)) {
      counters.__ostrandKeyGen = number;
    }
  },

  /** Splits a leaf's key in the page, `key:offset`. */
  parse(text: string): { key: string; offset: number } {
    const [key = '', offset] = text.split(':');
    return { key, offset: Number(offset ?? 0) };
  },
};
