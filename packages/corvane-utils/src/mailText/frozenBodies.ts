/** Fingerprints of bodies that have frozen or crashed a page. */
const frozenBodies = new Set<string>();

const sampledLength = 100_000;

/** What differs between the forms of a body that views pass on: spaces, and the URLs of pictures. */
const varyingPart = /\s+|&nbsp;|(?<=\b(?:src|background)=)(?:"(?!data:)[^"]*"|'(?!data:)[^']*')/gi;

/** Recognises a body; different ones rarely share a fingerprint. */
export function getBodyFingerprint(html: string): string {
  const sample = html.slice(0, sampledLength).replace(varyingPart, '');
  let first = 0xdeadbeef;
  let second = 0x41c6ce57;
  for (let index = 0; index < sample.length; index++) {
    const code = sample.charCodeAt(index);
    first = Math.imul(first ^ code, 2654435761);
    second = Math.imul(second ^ code, 1597334677);
  }
  return [first, second].map((part) => (part >>> 0).toString(36)).join('');
}

/** From now on, these bodies count as too complex to render. */
export function rememberFrozenBodies(fingerprints: Iterable<string>): void {
  for (const fingerprint of fingerprints) frozenBodies.add(fingerprint);
}

export function hasFrozenPage(html: string): boolean {
  return frozenBodies.size > 0 && frozenBodies.has(getBodyFingerprint(html));
}
