/** Cuts a path at its slashes and decodes each segment. */
export function resolveUriPathSegmentsWithDecode(path: string): string[] {
  const start = path.search(/[^/]/);
  if (start < 0) return [''];
  let end = path.length;
  while (path[end - 1] === '/') end -= 1;
  return path.slice(start, end).split('/').map(decodeUriSegment);
}

/** Returns a segment with a malformed escape unchanged. */
function decodeUriSegment(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}

/** Writes segments as a path in which at signs stay readable. */
export function joinUriPathSegmentsWithEncodePreserveAt(segments: readonly string[]): string {
  return segments.map((segment) => encodeURIComponent(segment).replaceAll('%40', '@')).join('/');
}
