/*
 * Turns chunks of HTML into open, text and close callbacks, where an element's open and close
 * share one generated id. The calls must run in the order init, write, end: without a tokenizer,
 * before init or after end, write does nothing. During a run a stack pairs each close with its
 * open, a counter mutes everything within skipped tags, and a remembered name catches a tag that
 * was cut off.
 */
import { type ParserOptions, Parser as Tokenizer } from 'htmlparser2';
import { v1 as createUuid } from 'uuid';
import { SerializerError } from '../errors.ts';
import { toStyleObject } from './htmlNodes.ts';
import type { HtmlCallbacks, HtmlParser, ParsedAttributes } from './htmlReader.ts';

interface OpenElement {
  name: string;
  attributes: ParsedAttributes;
  id: string;
}

/** Reads HTML as a stream, without a page. */
export class Parser implements HtmlParser {
  readonly skipTags: readonly string[] = [
    'head',
    'style',
    'script',
    'title',
    'template',
    'noscript',
  ];
  #tokenizer: Tokenizer | null = null;

  init(callbacks: HtmlCallbacks, options: ParserOptions = {}): void {
    const stack: OpenElement[] = [];
    /** How many skipped elements are open: a title in a head ends no head. */
    let skipped = 0;
    /** HTML that ends within a tag gets a close for it, too. */
    let incomplete: string | null = null;
    this.#tokenizer = new Tokenizer(
      {
        onopentagname: (name) => {
          incomplete = name;
        },
        onopentag: (name, given) => {
          incomplete = null;
          // Counting before the check mutes the skipped element itself. For a title in a head the
          // counter goes 1, 2, then back to 1 and 0, and only then are callbacks made again.
          if (this.skipTags.includes(name)) skipped += 1;
          if (skipped > 0) return;
          const attributes = { ...given, styleObj: toStyleObject(given.style) };
          const element = { name, attributes, id: createUuid() };
          callbacks.onOpenTag(name, attributes, element.id);
          stack.push(element);
        },
        ontext: (text) => {
          if (skipped === 0 && text !== '') callbacks.onText(text);
        },
        onclosetag: (name) => {
          // The name is still set only if the tag's attributes never ended. No open was reported,
          // so its close must not reach the stack.
          if (incomplete === name) {
            incomplete = null;
            return;
          }
          if (this.skipTags.includes(name)) {
            skipped = Math.max(skipped - 1, 0);
            return;
          }
          if (skipped > 0) return;
          // The tokenizer reports a close for elements such as br as well, so each reported open
          // has an entry to take off here.
          const element = stack.pop();
          if (element?.name !== name) {
            throw new SerializerError(
              'htmlparser2',
              `htmlparser2 did not close tag ${name} correctly`,
            );
          }
          callbacks.onCloseTag(name, element.attributes, element.id);
        },
      },
      options,
    );
  }

  write(chunk: string): void {
    this.#tokenizer?.write(chunk);
  }

  end(): void {
    this.#tokenizer?.end();
    this.#tokenizer = null;
  }
}
