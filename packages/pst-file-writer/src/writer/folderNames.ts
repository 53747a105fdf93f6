import { MAXIMUM_STRING_LENGTH, toStorableLine } from '../ltp/pstString.ts';

const ROOM_FOR_NUMBER = 12;

/** The names of the folders below one parent; mail programs do not tell upper and lower case apart. */
export class FolderNames {
  readonly #taken: Set<string>;

  constructor(...taken: string[]) {
    this.#taken = new Set(taken.map((name) => name.toLowerCase()));
  }

  /** Takes a name as it can be stored, numbered when a sibling has it already. */
  take(wanted: string): string {
    const base = toStorableLine(wanted, MAXIMUM_STRING_LENGTH - ROOM_FOR_NUMBER);
    let name = base;
    let number = 2;
    while (this.#taken.has(name.toLowerCase())) {
      name = `${base} (${number})`;
      number++;
    }
    this.#taken.add(name.toLowerCase());
    return name;
  }
}
