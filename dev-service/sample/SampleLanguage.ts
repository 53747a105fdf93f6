import type { Database } from 'better-sqlite3';
import { findRequestLanguage } from '../http/requestLanguage.ts';
import { openOrganisationRecords } from '../people/organisationRecords.ts';
import { type Say, sayIn } from '../texts/say.ts';
import { translateTexts } from './translateTexts.ts';

const record = 'sampleLanguage';

/** The language of the sample's texts: English, until the first sign-in chooses another. */
export class SampleLanguage {
  readonly #records;
  #chosen: string | undefined;

  constructor(database: Database) {
    this.#records = openOrganisationRecords(database);
    this.#chosen = this.#records.read(record) as string | undefined;
  }

  get isChosen(): boolean {
    return this.#chosen !== undefined;
  }

  /** Translates what the organisation's records hold as well. */
  choose(language: string): void {
    this.#chosen = language;
    this.#records.changeAll(this.translate);
    this.#records.write(record, language);
  }

  /** Puts the sample's texts in a value into the chosen language. */
  readonly translate = <Value>(value: Value): Value => translateTexts(value, this.#chosen ?? 'en');

  /** For pages that a browser requests, which names its own language and not the client's. */
  readonly sayOnPage: Say = (...text) => sayIn(this.#chosen ?? 'en')(...text);

  /** For responses to the client. Only some of its requests name a language. */
  readonly say: Say = (...text) => sayIn(findRequestLanguage() ?? this.#chosen ?? 'en')(...text);
}
