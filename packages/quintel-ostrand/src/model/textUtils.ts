const characters = new Intl.Segmenter('en', { granularity: 'grapheme' });

const isHighSurrogate = (unit: number) => unit >= 0xd800 && unit <= 0xdbff;
const isLowSurrogate = (unit: number) => unit >= 0xdc00 && unit <= 0xdfff;

/** Unlike the string's own method, also returns the whole character at its second half. */
export function codePointAt(text: string, index: number): number {
  const unit = text.charCodeAt(index);
  const isSecondHalf = isLowSurrogate(unit) && isHighSurrogate(text.charCodeAt(index - 1));
  return text.codePointAt(isSecondHalf ? index - 1 : index) ?? Number.NaN;
}

/** The end of the user-perceived character that starts at the index. */
export function nextBreak(text: string, index = 0): number {
  if (index < 0) return 0;
  if (index >= text.length - 1) return text.length;
  if (isPlain(text.charCodeAt(index)) && isPlain(text.charCodeAt(index + 1))) return index + 1;
  const [first] = characters.segment(text.slice(index));
  return index + (first?.segment.length ?? 1);
}

/** The start of the user-perceived character before the index. */
export function previousBreak(text: string, index = text.length): number {
  if (index > text.length) return text.length;
  if (index <= 1) return 0;
  const from = findCertainBreak(text, index - 1);
  if (from === index - 1) return from;
  let last = from;
  for (const segment of characters.segment(text.slice(from, index))) last = from + segment.index;
  return last;
}

/** The bounds of the user-perceived character at the offset. */
export function getCharRange(text: string, offset: number): [start: number, end: number] {
  const start = previousBreak(text, Math.min(nextBreak(text, offset), text.length));
  return [start, nextBreak(text, start)];
}

// Letters of Latin without accents, digits and ideographs never join their neighbours.
const isPlain = (unit: number) =>
  (unit >= 0x20 && unit < 0x7f) || (unit >= 0x4e00 && unit <= 0x9fff);

function findCertainBreak(text: string, index: number): number {
  let place = index;
  while (place > 0 && !(isPlain(text.charCodeAt(place - 1)) && isPlain(text.charCodeAt(place)))) {
    place -= 1;
  }
  return place;
}

const letterTypes: readonly (readonly [type: string, pattern: RegExp])[] = [
  ['space', /^[\s\u200b]/u],
  ['ideograph', /^[\p{Script=Han}々]/u],
  ['hiragana', /^\p{Script=Hiragana}/u],
  ['katakana', /^[\p{Script=Katakana}ー]/u],
  ['thai', /^[\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}]/u],
  ['letter', /^[\p{L}\p{N}\p{M}_]/u],
];

function getLetterType(letter: string): string {
  return letterTypes.find(([, pattern]) => pattern.test(letter))?.[0] ?? 'punctuation';
}

function getNextLetter(text: string, offset: number, reverse: boolean): string {
  return reverse
    ? text.slice(previousBreak(text, offset), offset)
    : text.slice(offset, offset < text.length ? nextBreak(text, offset) : offset);
}

/** In "don't" or "3.14", the sign is part of the word. */
function isInsideWord(text: string, index: number): boolean {
  const around = text.slice(index - 1, index + 2);
  return index > 0 && /^(\p{L}['’.·]\p{L}|\p{N}[',.]\p{N})$/u.test(around);
}

/** The type of the letter that a caret at the offset moves over; nothing at the text's end. */
function getNextType(text: string, offset: number, reverse: boolean): string | undefined {
  const letter = getNextLetter(text, offset, reverse);
  if (letter === '') return undefined;
  const type = getLetterType(letter);
  if (type !== 'punctuation') return type;
  return isInsideWord(text, reverse ? offset - letter.length : offset) ? 'letter' : type;
}

/** The length of the run of letters of one type that starts at the offset. */
export function getWordOffset(text: string, offset: number, reverse = false): number {
  const type = getNextType(text, offset, reverse);
  let place = offset;
  while (type && getNextType(text, place, reverse) === type) {
    const { length } = getNextLetter(text, place, reverse);
    place += reverse ? -length : length;
  }
  return Math.abs(place - offset);
}

/** The word that a double click at the offset selects. */
export function getWordRange(text: string, offset: number): [start: number, end: number] {
  const place = Math.min(offset, text.length);
  const after = getNextType(text, place, false);
  const joins = !after || getNextType(text, place, true) === after;
  return [
    place - (joins ? getWordOffset(text, place, true) : 0),
    place + getWordOffset(text, place, false),
  ];
}

/** How far a caret moves by one word: over the spaces beside it and the word behind them. */
export function getMoveWordOffset(text: string, offset: number, reverse = false): number {
  let spaces = 0;
  const place = () => (reverse ? offset - spaces : offset + spaces);
  for (
    let letter = getNextLetter(text, place(), reverse);
    letter !== '' && getLetterType(letter) === 'space';
    letter = getNextLetter(text, place(), reverse)
  ) {
    spaces += letter.length;
  }
  return spaces + getWordOffset(text, place(), reverse);
}

/** Plain line feeds and spaces, and no invisible characters that belong to no picture. */
export function normalizeText(text: string): string {
  // Most text is plain already, and pages consist of thousands of short ones.
  if (!/[\r\u00a0\u200b-\u200d]/.test(text)) return text;
  const lines = text.replace(/\r\n?/g, '\n').replaceAll('\u00a0', ' ');
  // A zero-width space parts what stands around it, so it goes after the joiners.
  const plain = /[\u200c\u200d]/.test(lines)
    ? Array.from(characters.segment(lines), ({ segment }) =>
        segment.replace(/[\u200c\u200d]+$/, ''),
      ).join('')
    : lines;
  return plain.replaceAll('\u200b', '');
}
