import { useEffect, useEffectEvent, useState } from 'react';
import type { MailboxSuggestion, SuggestionSource } from './suggestion.ts';

/** How long suggestions stay once there is nothing to search for. */
const ClearingDelay = 200;

interface Outcome {
  keyword: string;
  suggestions: readonly MailboxSuggestion[];
}

/** What the source suggests for a keyword; until it has responded, what it suggested before. */
export function useSuggestions(
  query: SuggestionSource['query'] | undefined,
  keyword: string | undefined,
) {
  const [response, setResponse] = useState<Outcome>();
  const request = useEffectEvent((requested: string) => query?.(requested));

  useEffect(() => {
    if (keyword === undefined) {
      // Some input methods empty the text for a moment while a suggestion is being clicked.
      const clearing = setTimeout(() => setResponse(undefined), ClearingDelay);
      return () => clearTimeout(clearing);
    }
    let isLatest = true;
    request(keyword)?.then((suggestions) => {
      if (isLatest) setResponse({ keyword, suggestions });
    });
    return () => {
      isLatest = false;
    };
  }, [keyword]);

  return { response, clear: () => setResponse(undefined) };
}
