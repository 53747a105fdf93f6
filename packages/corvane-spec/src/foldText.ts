/** Letters that readers take for one another, although Unicode doesn't relate them. */
const equalLetters: Readonly<Record<string, string>> = {
  ё: 'е',
  Ё: 'Е',
  // In Turkish, "I" has this small letter.
  ı: 'i',
  đ: 'd',
  Đ: 'D',
  ł: 'l',
  Ł: 'L',
  ø: 'o',
  Ø: 'O',
};

const accentedLatin = /(?!\p{ASCII})\p{Script=Latin}/gu;
const withoutAccent = (letter: string) => letter.normalize('NFD').charAt(0);

/**
 * Writes a text as a search index wants it, which ignores case and accents itself: composed, in
 * letters of the usual width ("ＰＤＦ" becomes "PDF"), and without others that people rarely type.
 */
export function foldLetters(text: string): string {
  if (!/[^\p{ASCII}]/u.test(text)) return text;
  return text
    .normalize('NFC')
    .replace(/[ёЁıđĐłŁøØ]/g, (letter) => equalLetters[letter] ?? letter)
    .replace(/[\uff01-\uff9f]+/g, (letters) => letters.normalize('NFKC'));
}

/** A text as people compare it: without case, accents and widths. */
export function foldText(text: string): string {
  return foldLetters(text).replace(accentedLatin, withoutAccent).toLowerCase();
}

let spellings: Map<string, string> | undefined;

function findSpellings(): Map<string, string> {
  const found = new Map<string, string>();
  const others = Object.keys(equalLetters);
  // Latin letters with accents are in these two ranges.
  for (let code = 0xc0; code <= 0x1eff; code = code === 0x24f ? 0x1e00 : code + 1) {
    others.push(String.fromCharCode(code));
  }
  for (const letter of new Set(others)) {
    const folded = foldText(letter);
    if (folded !== letter) found.set(folded, (found.get(folded) ?? '') + letter);
  }
  return found;
}

/** A pattern, for the flags "iu", that finds a text in all its spellings: "zoe" finds "Zoë". */
export function toSpellingsPattern(text: string): string {
  spellings ??= findSpellings();
  return Array.from(text.normalize('NFC'), (letter) => {
    const folded = foldText(letter);
    const others = spellings?.get(folded);
    return others ? `[${folded}${others}]` : RegExp.escape(letter);
  }).join('');
}
