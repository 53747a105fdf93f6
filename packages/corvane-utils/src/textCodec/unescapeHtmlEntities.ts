const characters: Record<string, string> = {
  '&amp;': '&',
  '&lt;': '<',
  '&gt;': '>',
  '&#39;': "'",
  '&quot;': '"',
};

/** Turns back what `escapeHtmlEntities` wrote; other character references stay. */
export function unescapeHtmlEntities(text: string): string {
  return text.replace(
    /&(?:amp|lt|gt|#39|quot);/g,
    (reference) => characters[reference] ?? reference,
  );
}
