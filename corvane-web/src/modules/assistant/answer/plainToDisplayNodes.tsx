import type { ReactNode } from 'react';

/** A plain answer line by line. */
export function plainToDisplayNodes(text: string): ReactNode[] {
  const lines = text.split(/\r\n|\n|\r/);
  return lines.flatMap((line, index) => {
    const isLast = index === lines.length - 1;
    // biome-ignore lint/suspicious/noArrayIndexKey: Lines have no other identity.
    return [...(line ? [line] : []), ...(isLast ? [] : [<br key={`br-${index}`} />])];
  });
}
