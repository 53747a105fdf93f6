import type { WrittenMail } from './screen.ts';

export type Field = 'to' | 'subject' | 'body';

/** A mail that the user writes: what was typed for it, and what stood in it at each Send. */
export class Writing {
  readonly name: string;
  /** Known once its page shows. */
  composeId?: string;
  /** Each run of words that was typed without leaving the field. */
  readonly typed: { field: Field; text: string }[] = [];
  readonly sends: WrittenMail[] = [];

  constructor(name: string) {
    this.name = name;
  }

  /** Returns what stood in the mail at its last Send, but hasn't left with it. */
  findLost(delivered: WrittenMail): string[] {
    const sent = this.sends.at(-1);
    const arrived = `${delivered.subject} ${delivered.body}`;
    const words = sent ? `${sent.subject} ${sent.body}`.split(' ') : [];
    return words.filter((word) => !arrived.includes(word));
  }

  /** Returns what is missing in a mail, or stands in it although it was typed elsewhere. */
  compare({ to, subject, body }: WrittenMail, allWords: readonly string[]): string[] {
    const texts = { to: to.join(' '), subject, body };
    const missing = this.typed
      .filter(({ field, text }) => !texts[field].includes(text))
      .map(
        ({ field, text }) => `“${text}” isn't in the ${field} of ${this.name}: “${texts[field]}”`,
      );
    const own = new Set(this.typed.flatMap(({ text }) => findWords(text)));
    const foreign = findWords(Object.values(texts).join(' '))
      .filter((word) => allWords.includes(word) && !own.has(word))
      .map((word) => `“${word}” was typed elsewhere, but stands in ${this.name}`);
    return [...missing, ...foreign];
  }
}

/** The words of this test, each of which is typed once. */
export const findWords = (text: string): string[] => text.match(/\bq\d+[a-z]+\b/g) ?? [];
