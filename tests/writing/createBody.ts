/*
 * Builds random HTML by recursion: blocks hold lists, quotes, boxes and tables, and these end in
 * runs of inline text. Every choice is drawn from the `random` passed in, so adding, dropping or
 * reordering a draw changes what the later ones yield. One counter, shared by all the nested
 * functions, numbers the words.
 */
import type { Random } from './random.ts';

const picture =
  '<img alt="" width="24" height="24" src="data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7">';

/** Writes a mail's body of blocks in blocks, each word of which is there once. */
export function createBody(random: Random, size: number): string[] {
  // Lives within one call, so words are unique in one body, but the next body starts again at w1.
  let count = 0;
  const word = () => `w${++count}`;
  const words = () => Array.from({ length: 1 + random.upTo(3) }, word).join(' ');

  function inline(): string {
    const text = words();
    // The options are functions so that only the picked one runs and takes numbers. `text` is
    // drawn before: if it is "w4 w5", the link's address ends in 5.
    return random.pick([
      () => text,
      () => text,
      () => `${text} <b>${word()}</b> ${word()}`,
      () => `<i>${text}</i>${word()}`,
      () => `<a href="https://example.test/${count}">${text}</a>`,
      () => `${text}&nbsp; ${word()}`,
      () => `${text} ${picture} ${word()}`,
      () => `${text}<br>${word()}`,
      () =>
        `<input type="button" class="__tervix_at_block_" title="ida@example.test" value="@${word()}">&nbsp;${text}`,
    ])();
  }

  const many = (most: number, create: () => string) =>
    Array.from({ length: 1 + random.upTo(most) }, create).join('');

  function list(depth: number): string {
    const tag = random.pick(['ul', 'ol']);
    const item = () => {
      const isNested = depth > 0 && random.chance(0.4);
      // The nested list is built before the item's own text, so numbers don't follow reading
      // order: `<li>w2<ul><li>w1</li></ul></li>`.
      const rest = isNested ? list(depth - 1) + (random.chance(0.4) ? inline() : '') : '';
      const isBlock = depth > 0 && random.chance(0.15);
      return `<li>${isBlock ? block(depth - 1) : inline()}${rest}</li>`;
    };
    return `<${tag}>${many(3, item)}</${tag}>`;
  }

  const blocks = (depth: number) => many(3, () => block(depth));

  function block(depth: number): string {
    const simple = [
      () => `<div>${inline()}</div>`,
      () => `<div>${inline()}</div>`,
      () => `<p>${inline()}</p>`,
      () => `<h2>${inline()}</h2>`,
      () => '<div><br></div>',
      () => list(2),
      () => list(2),
      () => '<hr>',
    ] as const;
    // Quotes, boxes and tables need a depth left, as they pass on one less.
    if (depth === 0) return random.pick(simple)();
    return random.pick([
      ...simple,
      () => `<blockquote>${blocks(depth - 1)}</blockquote>`,
      () =>
        `<blockquote style="margin:0 0 0 8px;border-left:1px solid #ccc">${inline()}</blockquote>`,
      () => `<div style="padding:8px;border:1px solid #ccc">${blocks(depth - 1)}</div>`,
      () => `<div class="corvane-signature">${blocks(depth - 1)}</div>`,
      () => {
        // Drawn once per table, so that all its rows have equally many cells.
        const columns = 1 + random.upTo(3);
        const cell = () => `<td>${random.chance(0.3) ? blocks(depth - 1) : inline()}</td>`;
        const row = () => `<tr>${Array.from({ length: columns }, cell).join('')}</tr>`;
        return `<table border="1"><tbody>${many(3, row)}</tbody></table>`;
      },
    ])();
  }

  return Array.from({ length: size }, () => block(2));
}
