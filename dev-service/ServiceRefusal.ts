import { type Say, sayIn } from './texts/say.ts';

/** A request that the service understands and refuses, with a code and a sentence for the user. */
export class ServiceRefusal extends Error {
  readonly code: string;
  /** The sentence in another language. */
  readonly tell: (say: Say) => string;

  /** The values fill `{0}`, `{1}`… in the text. */
  constructor(code: string, text: string, ...values: string[]) {
    super(sayIn('en')(text, ...values));
    this.code = code;
    this.tell = (say) => say(text, ...values);
  }
}
