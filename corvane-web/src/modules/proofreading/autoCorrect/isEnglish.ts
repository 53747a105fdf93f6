import lande from 'lande';

/** Enough to tell the language, and quick to read however long the paragraph is. */
const sampleLength = 300;
/** Fewer words are often the same in several languages, such as "was", "we are" and "so i". */
const minWordCount = 3;
const minProbability = 0.7;

/** Whether a text is English beyond doubt. */
export function isEnglish(text: string): boolean {
  const sample = text.slice(0, sampleLength);
  if ((sample.match(/[\p{L}'’]+/gu)?.length ?? 0) < minWordCount) return false;
  const [best] = lande(sample);
  return best !== undefined && best[0] === 'eng' && best[1] > minProbability;
}
