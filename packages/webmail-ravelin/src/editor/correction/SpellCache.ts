/**
 * Holds two stores in memory, with keys such as `en_word` made of language and word. Ignored words
 * are found in any case, while suggestions need the exact spelling.
 */
const ignoreCache = new Set<string>();
const suggestionCache = new Map<string, string>();

const mergeKey = (word = '', language = 'en') => `${language}_${word}`;

/** What is known of words. All editors of the page share it. */
export const SpellCache = {
  isIgnored: (word: string, language?: string) =>
    ignoreCache.has(mergeKey(word, language).toLowerCase()),

  setIgnore(word: string, language?: string): void {
    ignoreCache.add(mergeKey(word, language).toLowerCase());
  },

  getSuggestion(word: string, language?: string): string[] | undefined {
    const stored = suggestionCache.get(mergeKey(word, language));
    // Parsing gives each caller a list of its own, so changing it leaves the stored one as it was.
    return stored === undefined ? undefined : (JSON.parse(stored) as string[]);
  },

  /** An empty list changes nothing. */
  setSuggestion(word: string, suggestions?: readonly string[] | null, language?: string): void {
    if (!suggestions?.length) return;
    suggestionCache.set(mergeKey(word, language), JSON.stringify(suggestions));
  },

  removeSuggestion(word: string, language?: string): void {
    suggestionCache.delete(mergeKey(word, language));
  },
};
