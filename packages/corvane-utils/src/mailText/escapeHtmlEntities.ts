const references: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  "'": '&#39;',
  '"': '&quot;',
};

/** Escapes the five characters that have a meaning in HTML. */
export function escapeHtmlEntities(text: string): string {
  return text.replace(/[&<>'"]/g, (character) => references[character] ?? character);
}
