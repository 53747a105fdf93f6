import { toSpellingsPattern } from 'corvane-spec';
import type { ReactNode } from 'react';

export const markOddParts = (parts: readonly string[]): ReactNode[] =>
  parts.map((part, index) =>
    index % 2 === 1 ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text have no other identity.
      <mark key={index} className="highlight">
        {part}
      </mark>
    ) : (
      part
    ),
  );

/** Wraps each occurrence of the keywords in a mark. They match as plain text, in all their spellings. */
export function highlightText(text: string, keywords: readonly string[] = []): ReactNode {
  const words = keywords.filter(Boolean).map(toSpellingsPattern);
  if (words.length === 0) return text;
  return markOddParts(text.split(new RegExp(`(${words.join('|')})`, 'iu')));
}
