import { inEachCase } from './Condition.ts';

const separator = /[<\n]/;

/** Like SQLite's LIKE, which ignores the case of ASCII letters only. */
const foldCase = (text: string) => text.replace(/[A-Z]+/g, (letters) => letters.toLowerCase());

/**
 * A substring index. It cuts texts at tags and line ends and keeps each distinct passage once, with
 * the ids of the texts that hold it: mail repeats itself in quotes, signatures and addresses.
 */
export class PassageIndex {
  readonly #passages = new Map<string, { folded: string; ids: number[] }>();

  static canFind(keyword: string): boolean {
    return !separator.test(keyword);
  }

  add(id: number, text: string): void {
    for (const part of text.split(separator)) {
      const known = this.#passages.get(part);
      if (known) {
        if (known.ids.at(-1) !== id) known.ids.push(id);
      } else {
        // A copy, because a slice would keep its whole text in memory.
        const passage = Buffer.from(part).toString();
        this.#passages.set(passage, { folded: foldCase(passage), ids: [id] });
      }
    }
  }

  /** Sets `hits[id]` to 1 for each text that holds the keyword. */
  mark(keyword: string, hits: Uint8Array): void {
    const wanted = inEachCase(keyword).map(foldCase);
    for (const { folded, ids } of this.#passages.values()) {
      if (wanted.some((each) => folded.includes(each))) for (const id of ids) hits[id] = 1;
    }
  }
}
