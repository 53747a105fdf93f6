const longestWord = 4000;

/** Chinese and Japanese have no spaces, but hardly a sentence without one of these. */
const words = /[^\s、。，]+/g;

/**
 * Puts spaces into words that are too long for anyone to need whole. The browser takes quadratic time and
 * memory to wrap a word, so that one of 20,000 letters can crash the window.
 */
export function breakLongWords(text: string): string {
  if (text.length <= longestWord) return text;
  return text.replace(words, (word) =>
    word.length > longestWord ? word.replace(/.{500}/gu, '$& ') : word,
  );
}
