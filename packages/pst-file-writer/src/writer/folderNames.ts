import { MAXIMUM_STRING_LENGTH, toStorableLine } from '../ltp/pstString.ts';

const ROOM_FOR_NUMBER = 12;
const FIRST_NUMBER = 2;
/** Some readers skip a folder without a name, and with it all its mails. */
const SUBSTITUTE_FOR_BLANK = 'Unnamed';

/** The names of the folders below one parent; mail programs do not tell upper and lower case apart. */
export class FolderNames {
  /** Each name with the number to try first for its next namesake. */
  readonly #taken: Map<string, number>;

  constructor(...taken: string[]) {
    this.#taken = new Map(taken.map((name) => [name.toLowerCase(), FIRST_NUMBER]));
  }

  /** Takes a name as it can be stored, numbered when a sibling has it already. */
  take(wanted: string): string {
    const line = toStorableLine(wanted, MAXIMUM_STRING_LENGTH - ROOM_FOR_NUMBER);
    const base = line.trim() === '' ? SUBSTITUTE_FOR_BLANK : line;
    let name = base;
    let number = this.#taken.get(base.toLowerCase()) ?? FIRST_NUMBER;
    while (this.#taken.has(name.toLowerCase())) {
      name = `${base} (${number})`;
      number++;
    }
    this.#taken.set(name.toLowerCase(), FIRST_NUMBER);
    this.#taken.set(base.toLowerCase(), number);
    return name;
  }
}
