/*
 * Judges how well a mail survived being passed on, from the layouts measured before and after.
 * Unreadable letters and the typed ones are dropped first, then the original text is searched in
 * the copy, which ties each letter to its counterpart by index. Lost text, pictures or backdrops
 * decide the verdict at once; otherwise the largest shift or change of size does, and changed
 * colours matter only when the places agree.
 */
import type { MailLayout } from './layoutPage.ts';

export const verdicts = ['equal', 'slightly off', 'broken', 'lost or unreadable'] as const;

export interface Comparison {
  verdict: (typeof verdicts)[number];
  reason: string;
}

/**
 * In pixels, and inclusive: a distance of 4 is still equal, one of 24 still slightly off.
 */
const equalWithin = 4;
const slightWithin = 24;
/** Typed by the benchmark, and no part of the mail. */
export const typedLetter = 'Ж';

type Letter = MailLayout['letters'][number];

function filterLetters(
  { text, letters, ...rest }: MailLayout,
  isKept: (letter: Letter, character: string | undefined) => boolean,
): MailLayout {
  // Text and letters share their indexes, so both are rebuilt from the same kept entries.
  const kept = [...letters.entries()].filter(([index, letter]) => isKept(letter, text[index]));
  return {
    ...rest,
    text: kept.map(([index]) => text[index]).join(''),
    letters: kept.map(([, letter]) => letter),
  };
}

/**
 * Linearises the sRGB channels and weighs them: white gives 1, black 0. An alpha value is ignored.
 */
function readLuminance(color: string): number {
  const [red = 0, green = 0, blue = 0] = (color.match(/[\d.]+/g) ?? []).map((value) => {
    const share = Number(value) / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function readContrast({ color, background }: Letter): number | undefined {
  if (!background) return undefined;
  // Sorted by luminance, so the order of the two colours doesn't matter: black on white gives 1.05
  // / 0.05 = 21, equal colours give 1.
  const [dark = 0, light = 0] = [color, background].map(readLuminance).sort((a, b) => a - b);
  return (light + 0.05) / (dark + 0.05);
}

/** Compares a mail with its copy at the end of another one. */
export function compareLayouts(shown: MailLayout, received: MailLayout): Comparison {
  // Nobody can read text in the colour of its background, and it isn't passed on.
  const isReadable = (letter: Letter) => (readContrast(letter) ?? 21) > 1.1;
  const original = filterLetters(shown, isReadable);
  const copy = filterLetters(
    received,
    (letter, character) => character !== typedLetter && isReadable(letter),
  );
  // The mail stands at the end, so the last match counts. For a mail without letters this is the
  // length of the copy, and the first picture becomes the target.
  const start = copy.text.lastIndexOf(original.text);
  if (start < 0) {
    const end = [...original.text].findIndex(
      (_, index) => !copy.text.includes(original.text.slice(Math.max(0, index - 12), index + 1)),
    );
    return {
      verdict: 'lost or unreadable',
      reason: `text at "${original.text.slice(end - 12, end + 12)}"`,
    };
  }
  // With 5 pictures in the copy and 2 in the original, the last 2 are compared.
  const pictures = copy.pictures.slice(copy.pictures.length - original.pictures.length);
  const missing = original.pictures.find(({ source }, index) => pictures[index]?.source !== source);
  if (missing)
    return { verdict: 'lost or unreadable', reason: `picture ${missing.source.slice(-40)}` };
  const backdrop = original.backdrops.find((url) => !copy.backdrops.includes(url));
  if (backdrop) return { verdict: 'broken', reason: `backdrop ${backdrop.slice(-40)}` };

  const origin = { from: original.letters[0] ?? original.pictures[0], to: copy.letters[start] };
  const target = original.letters[0] ? origin.to : pictures[0];
  if (!origin.from || !target) return { verdict: 'equal', reason: 'empty' };
  // The copy may start further down, but x stays 0, so an indent counts as a shift.
  const moved = { x: 0, y: target.y - origin.from.y };
  let worst = { distance: 0, reason: '' };
  let recolored = 0;
  const note = (distance: number, reason: string) => {
    if (distance > worst.distance) worst = { distance, reason };
  };
  for (const [index, from] of original.letters.entries()) {
    const to = copy.letters[start + index];
    if (!to) continue;
    const place = `"${original.text.slice(index, index + 16)}"`;
    const contrast = readContrast(to) ?? 21;
    if (contrast < 1.5 && (readContrast(from) ?? 21) > 2) {
      return { verdict: 'lost or unreadable', reason: `${place} ${to.color} on ${to.background}` };
    }
    if (to.color !== from.color || to.background !== from.background) recolored++;
    note(Math.abs(to.x - from.x - moved.x), `x ${place}`);
    note(Math.abs(to.y - from.y - moved.y), `y ${place}`);
  }
  for (const [index, from] of original.pictures.entries()) {
    const to = pictures[index];
    if (!to) continue;
    const place = from.source.slice(-24);
    note(Math.abs(to.x - from.x - moved.x), `x ${place}`);
    note(Math.abs(to.y - from.y - moved.y), `y ${place}`);
    // A picture 10 px wider and 5 px lower in height counts as 15 px, which is slightly off.
    note(Math.abs(to.width - from.width) + Math.abs(to.height - from.height), `size ${place}`);
  }
  const reason = `${Math.round(worst.distance)} px ${worst.reason}`;
  if (worst.distance > slightWithin) return { verdict: 'broken', reason };
  if (worst.distance > equalWithin) return { verdict: 'slightly off', reason };
  if (recolored > 0)
    return { verdict: 'slightly off', reason: `${recolored} letters in other colours` };
  return { verdict: 'equal', reason };
}
