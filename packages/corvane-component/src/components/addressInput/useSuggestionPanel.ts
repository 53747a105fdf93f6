import { isSameEmail, parseMailBoxList } from 'corvane-spec';
import { useState } from 'react';
import { type MailboxSuggestion, type SuggestionSource, toOptions } from './suggestion.ts';
import { useSuggestions } from './useSuggestions.ts';

/** What the panel under an address input offers, and whether a key would pick something there. */
export function useSuggestionPanel(
  value: string,
  {
    suggestion,
    inputOption,
    inputSeparators,
  }: {
    suggestion?: SuggestionSource;
    inputOption?: (text: string) => MailboxSuggestion | undefined;
    inputSeparators?: readonly string[];
  },
) {
  const [isWanted, setIsWanted] = useState(false);
  const [highlight, setHighlight] = useState<{ response: unknown; index: number }>();
  const text = value.trim();
  const keyword = (isWanted && text) || undefined;
  const { response, clear } = useSuggestions(suggestion?.query, keyword);

  const typedOption = keyword && inputOption?.(value);
  const suggested = toOptions(response?.suggestions ?? []);
  const options = typedOption
    ? [{ ...typedOption, value: text }, ...suggested.filter((option) => option.value !== text)]
    : suggested;
  const isShown = isWanted && options.length > 0;
  // Enter must not turn a whole address into the person who happens to be suggested first.
  const isOtherAddress =
    isShown &&
    parseMailBoxList(text, inputSeparators) !== null &&
    !options[0]?.mailboxes.some(({ addr }) => isSameEmail(addr, text));
  // With each response, the first option is highlighted again.
  const chosenIndex = highlight?.response === response ? highlight?.index : undefined;
  const highlightedIndex = chosenIndex ?? (isOtherAddress ? -1 : 0);

  return {
    options,
    /** The option that stands for the typed text itself. */
    typedOption,
    isShown,
    highlightedIndex,
    highlight: (index: number) => setHighlight({ response, index }),
    moveHighlight(step: 1 | -1) {
      const start = highlightedIndex < 0 && step < 0 ? 0 : highlightedIndex;
      setHighlight({ response, index: (start + step + options.length) % options.length });
    },
    /** Undefined for the options of an earlier keyword, which no key picks though they still show. */
    getPickable: () =>
      isShown && response?.keyword === keyword ? options[highlightedIndex] : undefined,
    open: () => setIsWanted(true),
    close: () => setIsWanted(false),
    clear,
  };
}
