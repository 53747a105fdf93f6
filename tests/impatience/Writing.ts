import type { WrittenMail } from './screen.ts';

export type TypedField = 'to' | 'subject' | 'body';
type Field = TypedField | 'files';

/** Without what is between the words, as the caret can be behind a space. */
export const readField = (mail: WrittenMail, field: Field): string =>
  [mail[field]].flat().join(' ').replaceAll(/\s+/gu, ' ');

/** A mail that the user writes: what was typed for it, and what stood in it at each Send. */
export class Writing {
  readonly name: string;
  /** The command and the mail that it was opened for. */
  readonly origin?: string;
  /** Known once its page shows. */
  composeId?: string;
  /** Each run of words that was typed without leaving the field, and the names of its files. */
  readonly typed: { field: Field; text: string }[] = [];
  readonly sends: WrittenMail[] = [];
  /** The user has written it to its end, or clicked there: the caret is behind this word. */
  caretWord?: string;
  /** The user has closed it without saving. */
  isDiscarded = false;

  constructor(name: string, origin?: string) {
    this.name = name;
    this.origin = origin;
  }

  /** Notes what is typed behind the caret's word, and returns the field and what it has there then. */
  typeOn(text: string): { field: Field; text: string } | undefined {
    const word = this.caretWord;
    const run = this.typed.find((one) => word && findWords(one.text).includes(word));
    if (!word || !run) return undefined;
    const expected = `${word} ${text}`;
    run.text = run.text.replace(word, expected);
    this.caretWord = findWords(text).at(-1);
    return { field: run.field, text: expected };
  }

  /** Takes what was typed for another mail, which has turned out to be this one. */
  join({ typed, caretWord }: Writing): void {
    this.typed.push(...typed);
    this.caretWord = caretWord;
  }

  /** Whether the mail has any text that was typed for this one. */
  isIn(mail: WrittenMail): boolean {
    const own = this.#listWords();
    return listWritten(mail).some((word) => own.has(word));
  }

  #listWords(): Set<string> {
    return new Set(this.typed.flatMap(({ text }) => findWords(text)));
  }

  /** Returns what stood in the mail at its last Send, but hasn't left with it. */
  findLost(delivered: WrittenMail): string[] {
    const sent = this.sends.at(-1);
    const arrived = `${delivered.subject} ${delivered.body}`;
    const words = sent ? `${sent.subject} ${sent.body}`.split(' ') : [];
    return words.filter((word) => !arrived.includes(word));
  }

  /** Returns what is missing in all versions of a mail, or stands there although typed elsewhere. */
  compare(versions: readonly WrittenMail[], allWords: readonly string[]): string[] {
    const read = (field: Field) => versions.map((mail) => readField(mail, field)).join(' ');
    const missing = this.typed
      .filter(({ field, text }) => !this.isDiscarded && !read(field).includes(text))
      .map(
        ({ field, text }) => `“${text}” isn't in the ${field} of ${this.name}: “${read(field)}”`,
      );
    const own = this.#listWords();
    const foreign = versions
      .flatMap(listWritten)
      .filter((word) => allWords.includes(word) && !own.has(word))
      .map((word) => `“${word}” was typed elsewhere, but stands in ${this.name}`);
    return [...missing, ...foreign];
  }
}

/** The words in a mail, but not in what it quotes, such as a reply that was sent before. */
function listWritten(mail: WrittenMail): string[] {
  const [body = ''] = mail.body.split('-----');
  return findWords(
    Object.values({ ...mail, body })
      .flat()
      .join(' '),
  );
}

/** The words of this test, each of which is typed once. */
export const findWords = (text: string): string[] => text.match(/\bq\d+[a-z]+\b/g) ?? [];
