import { takeWholeCharacters } from './takeWholeCharacters.ts';

const maxSampleLength = 1000;

/** Cuts a text down to a sample for language detection: numbers and gaps take one character each. */
export function plainTextLanguageSampler(text: string): string {
  const condensed = text.replace(/[0-9]+/g, '1').replace(/\s+/g, ' ');
  return takeWholeCharacters(condensed, maxSampleLength);
}
