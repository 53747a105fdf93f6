import { htmlWhiteSpace, trimCharacters } from './htmlWhiteSpace.ts';

/** One image that a source set offers. */
export interface SourceSetCandidate {
  /** Where the URL begins in the attribute value. */
  urlStart: number;
  url: string;
  /** The URL with its descriptors. */
  text: string;
}

/** Reads the candidates of a source set, as a page does when it chooses an image. */
export function parseSourceSetCandidates(value: string): SourceSetCandidate[] {
  const candidates: SourceSetCandidate[] = [];
  let cursor = 0;
  const advanceWhile = (belongs: (character: string) => boolean) => {
    while (cursor < value.length && belongs(value.charAt(cursor))) cursor++;
  };

  while (true) {
    advanceWhile((character) => character === ',' || htmlWhiteSpace.includes(character));
    if (cursor >= value.length) return candidates;

    const urlStart = cursor;
    advanceWhile((character) => !htmlWhiteSpace.includes(character));
    const url = trimCharacters(value.slice(urlStart, cursor), ',');
    if (urlStart + url.length < cursor) {
      candidates.push({ urlStart, url, text: url });
      continue;
    }

    let depth = 0;
    advanceWhile((character) => {
      if (character === '(') depth++;
      if (character === ')' && depth > 0) depth--;
      return character !== ',' || depth > 0;
    });
    candidates.push({
      urlStart,
      url,
      text: trimCharacters(value.slice(urlStart, cursor), htmlWhiteSpace),
    });
  }
}

/** Replaces the URLs of a source set; descriptors, commas and spacing stay as they are. */
export function transformSourceSetUrls(value: string, transform: (url: string) => string): string {
  let transformed = '';
  let copied = 0;
  for (const { urlStart, url } of parseSourceSetCandidates(value)) {
    transformed += value.slice(copied, urlStart) + transform(url);
    copied = urlStart + url.length;
  }
  return transformed + value.slice(copied);
}
